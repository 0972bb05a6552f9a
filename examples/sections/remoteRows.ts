import { BufferedStore, define, GridPanel, Memory, type Operation, Panel, toast } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 4;
export const title = 'Rows on a slow server';
export const summary =
  'Two hundred thousand parcels stay on their server, which sends the pages you look at. Scroll, press Alt+End, sort, search and edit while it takes its time.';

const cities = ['Aachen', 'Bremen', 'Dresden', 'Essen', 'Kiel', 'Lübeck', 'Mainz', 'Ulm', 'Zwickau'];
const states = ['Announced', 'On its way', 'Delivered', 'Sent back'];
const count = 200_000;

const makeParcels = () =>
  Array.from({ length: count }, (_, index) => ({
    id: index + 1,
    city: cities[(index * 7) % cities.length],
    state: states[(index * 13) % states.length],
    weight: ((index * 7919) % 3000) / 100,
    note: '',
  }));

const moods = {
  steady: 'Answers after a while',
  mixed: 'Answers in any order',
  slow: 'Is very slow',
  failing: 'Fails once',
};
let mood: keyof typeof moods = 'steady';

const delays = {
  steady: () => 300,
  mixed: () => 100 + Math.random() * 1200,
  slow: () => 2500,
  failing: () => 300,
};

/** Plays the server in this page. A real one takes its place by `{ type: 'ajax', url: '/parcels' }`. */
class ParcelServer extends Memory {
  static {
    define(this, 'Desk.ParcelServer', { alias: 'proxy.parcelserver', isSynchronous: false });
  }

  override read(operation: Operation) {
    setTimeout(() => {
      if (operation.aborted || this.destroyed) {
        return;
      }
      if (mood === 'failing') {
        mood = 'steady';
        this.reportFailure(operation, 'No connection');
      } else {
        super.read(operation);
      }
    }, delays[mood]());
    return operation;
  }

  override update(operation: Operation) {
    const parcels = this.getData();
    for (const { data } of operation.getRecords()) {
      Object.assign(parcels[data.id - 1], data);
    }
    return super.update(operation);
  }
}

const selections = {
  Rows: { type: 'rowmodel', mode: 'MULTI', pruneRemoved: false },
  'Check boxes': { type: 'checkboxmodel', pruneRemoved: false },
  'Cells, rows and columns': { type: 'spreadsheet', columnSelect: true, rowNumbererHeaderWidth: 72 },
};

export function render(host: HTMLElement) {
  const store = new BufferedStore({
    fields: ['id', 'city', 'state', { name: 'weight', type: 'float' }, 'note'],
    pageSize: 100,
    proxy: new ParcelServer({ data: makeParcels() }),
    autoLoad: true,
  });

  // Without any rows the grid itself says what has happened.
  const emptyText = 'No parcel to such a city';
  const failureText = `<strong>The parcels could not be loaded</strong>
    <button type="button" class="w-btn w-btn-default-small">Try again</button>`;
  store.on('load', (_store, _records, successful) => {
    panel.down('grid').setEmptyText(successful ? emptyText : failureText);
  });

  store.getProxy().on('exception', () => {
    toast({ html: 'The server gave no answer.', align: 'br', anchor: panel });
  });

  let selModel: object = selections.Rows;
  let enableLocking = false;
  const makeGrid = () =>
    new GridPanel({
      store,
      selModel: { ...selModel },
      enableLocking,
      border: false,
      ariaLabel: 'Parcels',
      emptyText,
      listeners: {
        containerclick: (_view, event) => {
          if (event.getTarget('button')) {
            store.load();
          }
        },
      },
      viewConfig: { preserveScrollOnReload: true },
      features: [{ ftype: 'grouping', groupHeaderTpl: '{name}' }],
      plugins: [
        {
          ptype: 'cellediting',
          clicksToEdit: 2,
          listeners: { edit: () => store.sync() },
        },
      ],
      columns: [
        ...('columnSelect' in selModel
          ? []
          : [{ wtype: 'rownumberer' as const, width: 72, locked: enableLocking }]),
        { text: 'Parcel', dataIndex: 'id', width: 88, locked: enableLocking },
        { text: 'City', dataIndex: 'city', width: 112 },
        { text: 'State', dataIndex: 'state', width: 120 },
        { wtype: 'numbercolumn', text: 'Weight kg', dataIndex: 'weight', width: 104, align: 'end' },
        { text: 'Note', dataIndex: 'note', minWidth: 160, flex: 1, editor: 'textfield' },
      ],
    });
  const replaceGrid = () => {
    panel.removeAll();
    panel.add(makeGrid());
  };
  const getRow = () => (panel.down('#row') as any).getValue() - 1;

  const panel = new Panel({
    renderTo: host,
    height: 520,
    layout: 'fit',
    tbar: {
      overflowHandler: 'menu',
      items: [
        {
          wtype: 'textfield',
          emptyText: 'City',
          ariaLabel: 'City begins with',
          width: 104,
          checkChangeBuffer: 300,
          listeners: {
            change: (_field, value: string) => {
              if (value) {
                store.filter({ id: 'city', property: 'city', value });
              } else {
                store.clearFilter();
              }
            },
          },
        },
        {
          wtype: 'numberfield',
          itemId: 'row',
          ariaLabel: 'Row',
          width: 128,
          value: 150_000,
          minValue: 1,
          maxValue: count,
        },
        {
          text: 'Go there',
          handler: () => panel.down('grid').ensureVisible(getRow(), { select: true, focus: true }),
        },
        {
          text: 'Write a note',
          handler: () => {
            const grid: any = panel.down('grid');
            grid.findPlugin('cellediting').startEdit(getRow(), grid.down('[dataIndex=note]'));
          },
        },
        { text: 'Reload', handler: () => store.reload() },
        '->',
        {
          text: 'Selection',
          menu: Object.entries(selections).map(([text, model]) => ({
            text,
            group: 'selection',
            checked: model === selModel,
            checkHandler: (_item: unknown, checked: boolean) => {
              if (checked) {
                selModel = model;
                replaceGrid();
              }
            },
          })),
        },
        {
          text: 'Columns',
          menu: [
            {
              text: 'Group by city',
              checked: false,
              checkHandler: (_item: unknown, checked: boolean) => store.group(checked ? 'city' : null),
            },
            {
              text: 'Keep the number in sight',
              checked: false,
              checkHandler: (_item: unknown, checked: boolean) => {
                enableLocking = checked;
                replaceGrid();
              },
            },
          ],
        },
        {
          text: 'Server',
          menu: Object.entries(moods).map(([name, text]) => ({
            text,
            group: 'mood',
            checked: name === mood,
            // A failure can be asked for again.
            handler: () => {
              mood = name as typeof mood;
            },
          })),
        },
      ],
    },
    items: [makeGrid()],
  });

  const observer = new ResizeObserver(() => panel.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    panel.destroy();
    store.destroy();
  };
}
