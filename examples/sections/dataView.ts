import './dataView.scss';
import { Panel, type SelectionMode, Store, type View } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Lists and trees';
export const order = 1;
export const title = 'Data view';
export const summary =
  'Records as cards. Click them, or move with the arrow keys; Ctrl and Shift choose several. The side shows the last one.';

const names = [
  'Desk lamp',
  'Shelf board',
  'Coat rack',
  'Door stop',
  'Floor lamp',
  'Hooks, set of 4',
  'Drawer <small>',
  'Mirror',
  'Bench',
  'Stool',
  'Side table',
  'Wall clock',
  'Basket',
  'Plant stand',
];

const articles = names.map((name, index) => ({
  id: index + 1,
  name,
  shelf: `${'ABC'[index % 3]}${10 + index}`,
  price: 9.5 + ((index * 37) % 11) * 12.25,
  stock: (index * 29) % 60,
}));

const modes: Record<SelectionMode, string> = {
  SINGLE: 'One',
  SIMPLE: 'Each click',
  MULTI: 'Several',
};

export function render(host: HTMLElement) {
  const isNarrow = host.offsetWidth < 600;
  const store = new Store({ fields: ['id', 'name', 'shelf', 'price', 'stock'], data: articles });

  const panel = new Panel({
    renderTo: host,
    title: 'Articles',
    height: 480,
    layout: 'border',
    viewModel: { data: { article: null } },
    tbar: [
      ...Object.entries(modes).map(([mode, text]) => ({
        text,
        toggleGroup: 'selection-mode',
        allowDepress: false,
        pressed: mode === 'MULTI',
        toggleHandler: (_button: unknown, pressed: boolean) => {
          if (pressed) {
            cards.setSelectionModel({ mode: mode as SelectionMode, allowDeselect: true });
          }
        },
      })),
      '->',
      {
        iconCls: 'w-icon-ascending',
        tooltip: 'Sort by name',
        ariaLabel: 'Sort by name',
        handler: () => store.sort('name'),
      },
      {
        iconCls: 'w-icon-subtract',
        tooltip: 'Sell one of each',
        ariaLabel: 'Sell one of each',
        handler: () => {
          for (const article of cards.getSelection()) {
            article.set('stock', Math.max(0, article.get('stock') - 1));
          }
        },
      },
    ],
    items: [
      {
        wtype: 'dataview',
        itemId: 'cards',
        region: 'center',
        ariaLabel: 'Articles',
        cls: 'demo-cards',
        scrollable: 'y',
        store,
        multiSelect: true,
        bind: { selection: '{article}' },
        itemCls: 'w-dataview-item demo-card-item',
        // What an item shows is markup: names might have some in them.
        itemTpl: '<strong>{name:htmlEncode}</strong><span>{stock} in stock</span>',
        emptyText: 'No articles',
      },
      {
        region: isNarrow ? 'south' : 'east',
        width: 240,
        height: 140,
        border: false,
        bodyPadding: '12 var(--w-inset)',
        bodyCls: 'demo-detail',
        bind: { data: '{article}' },
        tpl: [
          '<tpl if="id"><h2>{name:htmlEncode}</h2><dl>',
          '<dt>Shelf</dt><dd>{shelf:htmlEncode}</dd><dt>Price</dt><dd>{price:currency("€")}</dd>',
          '</dl><tpl else>Choose an article.</tpl>',
        ],
      },
    ],
  });
  const cards = panel.down('#cards') as View;
  const observer = new ResizeObserver(() => panel.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    panel.destroy();
    store.destroy();
  };
}
