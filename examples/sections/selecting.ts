import './selecting.scss';
import { GridPanel, Panel, type SelectionModelConfig, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 2;
export const title = 'Selecting and keys';
export const summary =
  'A hundred thousand rows that need no mouse. Choose what can be selected; the side says what a screen reader hears.';

const names = [
  'Desk lamp',
  'Shelf board',
  'Coat rack',
  'Door stop',
  'Floor lamp',
  'Drawer <small>',
  'Mirror',
];

const articles = Array.from({ length: 100_000 }, (_, index) => ({
  id: index + 1,
  name: `${names[(index * 5) % names.length]} ${index + 1}`,
  shelf: `${'ABCDEF'[index % 6]}${10 + ((index * 7) % 90)}`,
  stock: (index * 29) % 60,
}));

const modes = {
  'One row': { type: 'rowmodel', mode: 'SINGLE' },
  'Each click': { type: 'rowmodel', mode: 'SIMPLE' },
  'Several rows': { type: 'rowmodel', mode: 'MULTI' },
  'Check boxes': { type: 'checkboxmodel' },
  'Only check boxes': { type: 'checkboxmodel', checkOnly: true },
  'One cell': { type: 'cellmodel' },
} satisfies Record<string, SelectionModelConfig>;

const keys = {
  Arrows: 'To the next cell',
  'Home, End': 'Along the row, with Alt along all',
  'Page keys': 'As far as one can see',
  Space: 'Selects, or takes back',
  Shift: 'Selects what lies on the way',
  Ctrl: 'Moves without selecting',
  'Ctrl+A': 'Selects all',
  'Enter, F2': 'To the buttons in a cell',
  Tab: 'To the next button, or out of the grid',
  Esc: 'Back to the cells',
};

/** What a screen reader says of the focus: the column, the text, whether it is selected, and what describes it. */
function readOut(view: any): string {
  const { activeElement } = document;
  const cell = activeElement?.closest('td');
  if (!cell || cell !== activeElement) {
    return `${activeElement?.getAttribute('aria-label') ?? ''}, button`;
  }
  const isSelected = [cell, cell.parentElement].some((each) => each?.ariaSelected === 'true');
  const note = document.getElementById(cell.getAttribute('aria-describedby') ?? '');
  const { ariaLabel, text } = view.getHeaderByCell(cell);
  return [ariaLabel ?? text, cell.textContent, isSelected && 'selected', note?.textContent]
    .filter(Boolean)
    .join(', ');
}

export function render(host: HTMLElement) {
  const isNarrow = host.offsetWidth < 600;
  const store = new Store({
    fields: ['id', 'name', 'shelf', { name: 'stock', type: 'int' }],
    data: articles,
  });
  const change =
    (by: number) =>
    (_view: unknown, _row: number, _column: number, _item: unknown, _event: unknown, article: any) =>
      article.set('stock', Math.max(0, article.get('stock') + by));

  const makeGrid = (selModel: (typeof modes)[keyof typeof modes]) =>
    new GridPanel({
      store,
      selModel,
      border: false,
      ariaLabel: 'Articles',
      columns: [
        { text: 'Article', dataIndex: 'name', flex: 1, minWidth: 140 },
        { text: 'Shelf', dataIndex: 'shelf', width: 64 },
        { text: 'Stock', dataIndex: 'stock', width: 64, align: 'end' },
        {
          wtype: 'actioncolumn',
          text: 'Change',
          width: 72,
          items: [
            { iconCls: 'w-icon-subtract', altText: 'One less', tooltip: 'One less', handler: change(-1) },
            { iconCls: 'w-icon-add', altText: 'One more', tooltip: 'One more', handler: change(1) },
          ],
        },
      ],
      viewConfig: { listeners: { cellfocus: hear } },
      listeners: { cellactivate: hear, selectionchange: hear },
    });

  const panel = new Panel({
    renderTo: host,
    height: isNarrow ? 760 : 520,
    layout: 'border',
    tbar: {
      overflowHandler: 'menu',
      items: Object.entries(modes).map(([text, selModel]) => ({
        text,
        toggleGroup: 'selecting',
        allowDepress: false,
        pressed: text === 'Several rows',
        toggleHandler: (_button: unknown, pressed: boolean) => {
          if (pressed) {
            rows.removeAll();
            rows.add(makeGrid(selModel));
          }
        },
      })),
    },
    items: [
      {
        region: 'center',
        itemId: 'rows',
        layout: 'fit',
        border: false,
        items: [makeGrid(modes['Several rows'])],
      },
      {
        region: isNarrow ? 'south' : 'east',
        width: 272,
        height: 380,
        border: false,
        bodyPadding: '12 var(--w-inset)',
        bodyCls: 'demo-keys',
        html: [
          '<p role="status"><strong>Heard:</strong> <span></span></p><dl>',
          ...Object.entries(keys).map(([key, effect]) => `<dt>${key}</dt><dd>${effect}</dd>`),
          '</dl>',
        ].join(''),
      },
    ],
  });
  const rows: any = panel.down('#rows');

  /** Moves and changes of the selection go together. */
  function hear(): void {
    setTimeout(() => {
      const heard = host.querySelector('.demo-keys span');
      const grid = rows.down('grid');
      if (heard && grid?.view.el.contains(document.activeElement)) {
        heard.textContent = readOut(grid.view);
      }
    });
  }

  const observer = new ResizeObserver(() => panel.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    panel.destroy();
    store.destroy();
  };
}
