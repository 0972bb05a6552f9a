import { define, GridPanel, Memory, type Operation, ResultSet, Store, StringUtil, toast } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 7;
export const title = 'Editing';
export const summary =
  'A double click, Enter or F2 edits. Tab goes on, Enter keeps what you have typed, Esc drops it. The second server is strict.';

const states = ['New', 'Packed', 'Shipped', 'On hold'];

const carriers = ['Nordfracht', 'Alpenkurier', 'Stadtbote'].map((name, index) => ({ id: index + 1, name }));

const orders = [
  ['Brinkmann Elektro', 'New', 2, new Date(2024, 4, 3), 12, true],
  ['Kita Sonnenhof', 'Packed', 1, new Date(2024, 4, 7), 3, false],
  ['Hotel Adler', 'Shipped', 3, new Date(2024, 4, 12), 40, true],
  ['Radhaus Süd', 'On hold', 1, new Date(2024, 5, 1), 7, false],
];

const articles = ['Desk lamp', 'Shelf board', 'Coat rack', 'Door stop', 'Floor lamp', 'Drawer', 'Mirror'].map(
  (name, index) => ({
    id: index + 1,
    name,
    shelf: `${'ABC'[index % 3]}${10 + index * 7}`,
    stock: (index * 29) % 60,
    cost: 4 + index * 3.5,
    price: 7.5 + index * 5.25,
    since: new Date(2023, index, 1 + index * 3),
    sold: index % 3 > 0,
    note: index % 2 ? 'Ask for the long screws' : '',
  }),
);

/** Takes its time, and sells nothing below its cost. */
class StrictServer extends Memory {
  static {
    define(this, 'Desk.StrictServer', { alias: 'proxy.strictserver', isSynchronous: false });
  }

  override update(operation: Operation) {
    setTimeout(() => {
      const loss = operation.getRecords().find(({ data }: any) => data.price < data.cost);
      if (loss) {
        this.reportFailure(operation, `“${loss.get('name')}” costs us more than that`);
      } else {
        operation.finish(new ResultSet({ records: [] }));
      }
    }, 1200);
    return operation;
  }

  override create(operation: Operation) {
    return this.update(operation);
  }
}

function makeOrders(host: HTMLElement) {
  const names = new Store({ fields: ['id', 'name'], data: carriers });
  const nameOf = (id: number): string => names.getById(id)?.get('name') ?? '';
  const store = new Store({
    fields: [
      'customer',
      'state',
      { name: 'carrier', type: 'int', allowNull: true },
      { name: 'due', type: 'date' },
      { name: 'pieces', type: 'int' },
      { name: 'paid', type: 'bool' },
    ],
    data: orders,
    autoDestroy: true,
  });
  return new GridPanel({
    renderTo: host,
    title: 'Orders, cell by cell',
    height: 210,
    margin: '0 0 16 0',
    store,
    plugins: [{ ptype: 'cellediting' }],
    columns: [
      {
        text: 'Customer',
        dataIndex: 'customer',
        flex: 1,
        minWidth: 140,
        editor: { wtype: 'textfield', allowBlank: false },
      },
      {
        text: 'State',
        dataIndex: 'state',
        width: 110,
        // What is typed replaces the state, or "Pa" would make "NewPa" of "New".
        editor: { wtype: 'combobox', store: states, forceSelection: true, selectOnFocus: true },
      },
      {
        // Orders have only its id. People see, sort and choose the name.
        text: 'Carrier',
        dataIndex: 'carrier',
        width: 130,
        renderer: (id) => StringUtil.htmlEncode(nameOf(id)),
        sorter: { property: 'carrier', transform: nameOf },
        editor: {
          wtype: 'combobox',
          store: names,
          queryMode: 'local',
          valueField: 'id',
          displayField: 'name',
          forceSelection: true,
          selectOnFocus: true,
        },
      },
      {
        wtype: 'datecolumn',
        text: 'Due',
        dataIndex: 'due',
        width: 130,
        editor: { wtype: 'datefield', selectOnFocus: true },
      },
      {
        text: 'Pieces',
        align: 'end',
        dataIndex: 'pieces',
        width: 80,
        editor: { wtype: 'numberfield', minValue: 1, selectOnFocus: true },
      },
      { wtype: 'checkcolumn', text: 'Paid', dataIndex: 'paid', width: 64 },
    ],
  });
}

function makeArticles(host: HTMLElement) {
  const store = new Store({
    fields: [
      'name',
      'shelf',
      { name: 'stock', type: 'int' },
      { name: 'cost', type: 'float' },
      { name: 'price', type: 'float' },
      { name: 'since', type: 'date' },
      { name: 'sold', type: 'bool' },
      'note',
    ],
    data: articles,
    proxy: new StrictServer(),
    autoDestroy: true,
  });
  const save = () =>
    store.sync({
      callback(operations, successful) {
        const errors = operations.map((operation) => operation.getError());
        // A server that is away gives no reason, and one that fails only a page.
        const reason = errors.find((error) => typeof error === 'string') ?? 'try again later';
        toast({
          html: successful ? 'Saved.' : StringUtil.htmlEncode(`Not saved: ${reason}.`),
          iconCls: successful ? 'w-icon-success' : 'w-icon-error',
          align: 'br',
        });
      },
    });
  const grid = new GridPanel({
    renderTo: host,
    title: 'Articles, row by row',
    height: 360,
    store,
    plugins: [{ ptype: 'rowediting', removeUnmodified: true, listeners: { edit: save } }],
    tbar: [
      {
        text: 'New article',
        iconCls: 'w-icon-add',
        handler() {
          // A filter would hide the empty row, and nothing would open.
          store.clearFilter();
          grid.editingPlugin?.startEdit(store.insert(0, {})[0], 0);
        },
      },
      {
        text: 'Undo what is not saved',
        iconCls: 'w-icon-undo',
        handler() {
          for (const record of store.getUpdatedRecords()) {
            record.reject();
          }
        },
      },
    ],
    columns: [
      {
        text: 'Article',
        dataIndex: 'name',
        width: 200,
        editor: { wtype: 'textfield', allowBlank: false },
      },
      {
        text: 'Shelf',
        dataIndex: 'shelf',
        width: 100,
        editor: {
          wtype: 'textfield',
          regex: /^[A-F]\d\d$/,
          regexText: 'A letter from A to F and two digits',
        },
      },
      { text: 'In stock', align: 'end', dataIndex: 'stock', width: 100 },
      { wtype: 'numbercolumn', text: 'Cost', align: 'end', dataIndex: 'cost', width: 100 },
      {
        wtype: 'numbercolumn',
        text: 'Price',
        align: 'end',
        dataIndex: 'price',
        width: 110,
        editor: { wtype: 'numberfield', minValue: 0, allowBlank: false, selectOnFocus: true },
      },
      {
        wtype: 'datecolumn',
        text: 'Sold since',
        dataIndex: 'since',
        width: 140,
        editor: { wtype: 'datefield', selectOnFocus: true },
      },
      { wtype: 'checkcolumn', text: 'For sale', dataIndex: 'sold', width: 90, editor: 'checkbox' },
      { text: 'Note', dataIndex: 'note', flex: 1, minWidth: 270, editor: 'textfield' },
    ],
  });
  return grid;
}

export function render(host: HTMLElement) {
  const grids = [makeOrders(host), makeArticles(host)];
  const observer = new ResizeObserver(() => {
    for (const grid of grids) {
      grid.updateLayout();
    }
  });
  observer.observe(host);
  return () => {
    observer.disconnect();
    for (const grid of grids) {
      grid.destroy();
    }
  };
}
