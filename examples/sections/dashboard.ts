import './dashboard.scss';
import './demo.scss';
import { Dashboard, LocalStorageProvider, StateManager } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Panels and windows';
export const title = 'Dashboard';
export const summary =
  'Drag panels by their titles: into a column, or to its edge for a new one. The arrangement is there again the next time.';

/** What there is to tell today. `views` are saved with the arrangement, and would show the figures of the first visit. */
const figures = {
  orders: { figure: '184', note: '12 more than yesterday' },
  returns: { figure: '7', note: 'All of them lamps' },
  stock: { figure: '4,120', note: '31 articles run low' },
};

const figure = (name: keyof typeof figures, title: string, iconCls: string) => ({
  viewTemplate: {
    title,
    iconCls,
    height: 130,
    bodyCls: 'demo-figure',
    bind: { html: `<strong>{${name}.figure}</strong><span>{${name}.note:htmlEncode}</span>` },
  },
});

/** What each kind of panel shows, by a template for its config. What `views` says fills the braces, but not those in `bind`. */
const parts = {
  orders: figure('orders', 'Orders today', 'w-icon-box'),
  returns: figure('returns', 'Returns', 'w-icon-undo'),
  stock: figure('stock', 'In stock', 'w-icon-search'),
  list: {
    // Its slots are for the records of the store. Who lists exceptions has to name "bind", too.
    viewTemplateOptions: { excludeProperties: ['itemTpl', 'bind'] },
    viewTemplate: {
      title: '{title}',
      iconCls: 'w-icon-truck',
      height: 190,
      scrollable: 'y',
      items: [
        {
          wtype: 'dataview',
          ariaLabel: '{title}',
          itemTpl: '<span>{place:htmlEncode}</span><span>{due:htmlEncode}</span>',
          itemCls: 'demo-line',
          store: {
            fields: ['place', 'due'],
            data: [
              { place: 'Bremen', due: '8:30' },
              { place: 'Kassel', due: '10:00' },
              { place: 'Trier', due: '13:15' },
              { place: 'Lübeck', due: '16:00' },
            ],
          },
        },
      ],
    },
  },
};

const views = [
  { type: 'orders', columnIndex: 0 },
  { type: 'returns', columnIndex: 0 },
  { type: 'list', columnIndex: 1, title: 'Deliveries' },
  { type: 'stock', columnIndex: 2 },
];

export function render(host: HTMLElement) {
  const former = StateManager.getProvider();
  StateManager.setProvider(new LocalStorageProvider());
  const isNarrow = host.offsetWidth < 600;
  const dashboard = new Dashboard({
    renderTo: host,
    id: isNarrow ? 'demo-figures-narrow' : 'demo-figures',
    stateful: true,
    height: 540,
    border: false,
    maxColumns: isNarrow ? 1 : 4,
    columnWidths: isNarrow ? [1, 1, 1] : [0.3, 0.4, 0.3],
    parts,
    defaultContent: views,
    viewModel: { data: figures },
  });
  const observer = new ResizeObserver(() => dashboard.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    dashboard.destroy();
    StateManager.setProvider(former);
  };
}
