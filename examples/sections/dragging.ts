import './dragging.scss';
import {
  Container,
  type Item,
  ScrollManager,
  Store,
  type ViewDragData,
  ViewDragZone,
  ViewDropZone,
} from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Components and layouts';
export const title = 'Dragging';
export const summary =
  'Drag articles between the lists, or to another place in one. Ctrl copies. Fingers rest on an article first; near its edges the page scrolls.';

const names = [
  'Desk lamp',
  'Shelf board',
  'Coat rack',
  'Door stop',
  'Floor lamp',
  'Hooks, set of 4',
  'Drawer',
  'Mirror',
  'Bench',
  'Stool',
  'Side table',
  'Wall clock',
  'Basket',
  'Plant stand',
];
const toRecord = (name: string, index: number) => ({ id: `${name}-${index}`, name });

/** Lets the records of a view be dragged, and others be dropped between them. */
function connect(view: any): { destroy(): void }[] {
  const ddGroup = 'articles';
  return [
    new ViewDragZone({ view, ddGroup, dragText: '{0} article{1}' }),
    new ViewDropZone({
      view,
      ddGroup,
      handleNodeDrop({ view: from, records, copy }: ViewDragData, next: any, position: string | null) {
        const { store } = view;
        const dropped = copy ? records.map((record) => record.copy(null)) : records;
        if (!copy && from !== view) {
          (from as any).store.remove(records);
        }
        const index = next ? store.indexOf(next) + Number(position === 'after') : 0;
        store.insert(index, dropped);
        view.getSelectionModel().select(dropped);
      },
    }),
  ];
}

export function render(host: HTMLElement) {
  const makeStore = (articles: string[]): any =>
    new Store({ fields: ['id', 'name'], data: articles.map(toRecord) });
  const stores = [makeStore([...names, ...names.slice(1)]), makeStore(['Picture frame'])];
  const list = (panelTitle: string, store: any): Item => ({
    title: panelTitle,
    columnWidth: 0.5,
    margin: '0 8 12 0',
    items: [
      {
        wtype: 'dataview',
        ariaLabel: panelTitle,
        store,
        selectionModel: { mode: 'MULTI' },
        allowCopy: true,
        minHeight: 120,
        itemCls: 'w-dataview-item demo-article',
        itemTpl: '{name:htmlEncode}',
        emptyText: '<p class="demo-article">Drop articles here.</p>',
      },
    ],
  });
  const view = new Container({
    renderTo: host,
    cls: 'demo-canvas',
    layout: 'column',
    items: [list('In stock', stores[0]), list('To order', stores[1])],
  });
  const zones = view.query('dataview').flatMap(connect);
  const page = host.closest('main') ?? host;
  ScrollManager.register(page);
  const observer = new ResizeObserver(() => view.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    ScrollManager.unregister(page);
    for (const each of [...zones, view, ...stores]) {
      each.destroy();
    }
  };
}
