import './dashboard.scss';
import './demo.scss';
import { Dashboard, LocalStorageProvider, StateManager } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Panels and windows';
export const title = 'Dashboard';
export const summary =
  'Drag panels by their titles: into a column, or to its edge for a new one. The arrangement is there again the next time.';

/** What each kind of panel shows, by a template for its config. What `views` says fills the braces, but not those in `bind`. */
const parts = {
  figure: {
    viewTemplate: {
      title: '{title}',
      iconCls: '{iconCls}',
      height: 130,
      bodyCls: 'demo-figure',
      html: '<strong>{figure}</strong><span>{note}</span>',
    },
  },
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
          itemTpl: '<span>{place}</span><span>{due}</span>',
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
  {
    type: 'figure',
    columnIndex: 0,
    title: 'Orders today',
    iconCls: 'w-icon-box',
    figure: '184',
    note: '12 more than yesterday',
  },
  {
    type: 'figure',
    columnIndex: 0,
    title: 'Returns',
    iconCls: 'w-icon-undo',
    figure: '7',
    note: 'All of them lamps',
  },
  { type: 'list', columnIndex: 1, title: 'Deliveries' },
  {
    type: 'figure',
    columnIndex: 2,
    title: 'In stock',
    iconCls: 'w-icon-search',
    figure: '4,120',
    note: '31 articles run low',
  },
];

export function render(host: HTMLElement) {
  const former = StateManager.getProvider();
  StateManager.setProvider(new LocalStorageProvider());
  const isNarrow = host.offsetWidth < 600;
  const dashboard = new Dashboard({
    renderTo: host,
    id: isNarrow ? 'demo-board-narrow' : 'demo-board',
    stateful: true,
    height: 540,
    border: false,
    maxColumns: isNarrow ? 1 : 4,
    columnWidths: isNarrow ? [1, 1, 1] : [0.3, 0.4, 0.3],
    parts,
    defaultContent: views,
  });
  const observer = new ResizeObserver(() => dashboard.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    dashboard.destroy();
    StateManager.setProvider(former);
  };
}
