import { expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { Dova, DragDropManager, GridPanel, Observable, Store } from '../../src';
import { GarbageCollector } from '../../src/dom/GarbageCollector';
import { inChromium } from '../support/browser';

const session = () => cdp() as unknown as { send(method: string): Promise<void> };

/** Waits until nobody holds the things any more, and fails with the names of those that stay. */
async function expectGone(things: Record<string, WeakRef<object>>): Promise<void> {
  await expect
    .poll(async () => {
      GarbageCollector.collect();
      await session().send('HeapProfiler.collectGarbage');
      return Object.keys(things).filter((name) => things[name]?.deref());
    })
    .toEqual([]);
}

const fields = ['name', 'city'];
const data = [
  { id: 1, name: 'Adler', city: 'Trier' },
  { id: 2, name: 'Voss', city: 'Kassel' },
];
const columns = () => [
  {
    text: 'Name',
    dataIndex: 'name',
    width: 100,
    editor: 'textfield',
    filter: 'string',
    summaryType: 'count',
  },
  { text: 'City', dataIndex: 'city', width: 300, editor: 'textfield', filter: 'list' },
];
const grid = (more: object = {}) => ({
  wtype: 'grid',
  width: 300,
  height: 200,
  store: { fields, data, groupField: 'city' },
  columns: columns(),
  ...more,
});

const make = (config: object): any => Dova.widget({ renderTo: document.body, ...config } as any);

test.runIf(inChromium).each<[string, object, ((component: any) => void)?]>([
  ['grid', grid({ features: [{ ftype: 'groupingsummary' }], plugins: ['cellediting', 'gridfilters'] }), edit],
  [
    'locked grid',
    grid({ columns: columns().map((each, index) => ({ ...each, locked: !index })), plugins: ['rowediting'] }),
    edit,
  ],
  ['tree', { wtype: 'treepanel', height: 200, root: { expanded: true, children: [{ text: 'Bremen' }] } }],
  ['combo box', { wtype: 'combobox', store: ['Trier', 'Kassel'] }, (field) => field.expand()],
  ['date field', { wtype: 'datefield' }, (field) => field.expand()],
  [
    'window',
    { wtype: 'window', autoShow: true, modal: true, title: 'Order', items: [{ wtype: 'form' }] },
    (each) => each.setLoading(true),
  ],
  ['button', { wtype: 'button', menu: [{ text: 'Open' }] }, (button) => button.showMenu()],
])('nothing of a destroyed %s stays in memory', async (_name, config, use) => {
  const groups = Object.keys(DragDropManager.ids);
  const shown = () => {
    const component = make(config);
    use?.(component);
    const { dom } = component.el;
    const { store = {} } = component;
    component.destroy();
    return { component: new WeakRef(component), node: new WeakRef(dom), store: new WeakRef(store) };
  };
  await expectGone(shown());
  expect(Object.keys(DragDropManager.ids)).toEqual(groups);
});

function edit(panel: any): void {
  panel.editingPlugin.startEdit(0, 0);
}

test.runIf(inChromium)('a grid lets go of the columns and the stores that others replace', async () => {
  const panel = new GridPanel({
    ...(grid({ features: [{ ftype: 'groupingsummary' }], plugins: ['rowediting', 'gridfilters'] }) as object),
    renderTo: document.body,
  });
  const replace = () => {
    const { store } = panel;
    const [column] = panel.getColumns();
    panel.reconfigure(new Store({ fields, data, groupField: 'city', autoDestroy: true }), columns() as any);
    return { column: new WeakRef<object>(column as object), store: new WeakRef<object>(store) };
  };
  // The first store stays in the options that the grid was made with.
  replace();
  await expectGone(replace());
});

test.each<[string, () => { step: (round: number) => void; count: () => number }]>([
  [
    'listeners on objects that have gone',
    () => {
      const listener = new Observable();
      const step = () => {
        const source = new Observable();
        listener.mon(source, { load: () => {}, clear: () => {} });
        source.destroy();
      };
      return { step, count: () => listener.managedListeners?.length ?? 0 };
    },
  ],
  [
    'sums of groups that have gone',
    () => {
      const panel: any = make(grid({ features: [{ ftype: 'groupingsummary' }] }));
      const { summaryData } = panel.view.findFeature('groupingsummary');
      const step = (round: number) => panel.store.loadData([{ id: round, city: `Hall ${round}` }]);
      return { step, count: () => Object.keys(summaryData).length };
    },
  ],
  [
    'keys of a combo box that gets the focus',
    () => {
      const field: any = make({ wtype: 'combobox', store: ['Trier'] });
      const step = () => {
        field.focus();
        field.blur();
      };
      return { step, count: () => field.altArrowKeyNav.map.bindings.length };
    },
  ],
])('no more %s are kept each time', (_name, start) => {
  const { step, count } = start();
  step(1);
  const first = count();
  step(2);
  step(3);
  expect(count()).toBe(first);
});
