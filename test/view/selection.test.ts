/*
 * Checks that the marks in a data view agree with its selection model while the store changes,
 * while options decide which model is made, and while one model replaces another. Most
 * expectations compare the string that look builds from the rendered nodes, such as "a b d* e", so
 * they judge the page and not just the model. The last two tests put the view into a container,
 * because there it works with a view model or a controller.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, DataViewModel, define } from '../../src';
import { look, makeStore, makeView } from './support';

test('marks follow the record, although the selection hears of changes before the view', () => {
  const store = makeStore();
  const view = makeView(store);
  view.select(store.getById('c'));
  // Removing c empties the selection, and d is selected while that removal is still being handled.
  // With c gone, d moves from index 3 to 2, hence getNode(2) below.
  view.on('selectionchange', (_model: any, records: any[]) => {
    if (!records.length) {
      view.select(store.getById('d'));
    }
  });
  store.remove(store.getById('c'));
  expect([look(view), view.getSelectedNodes()]).toEqual(['a b d* e', [view.getNode(2)]]);
  store.insert(0, store.getById('d'));
  store.getById('d').set('name', 'D');
  store.sort('id', 'DESC');
  expect(look(view)).toBe('e D* b a');
});

test('the model is made from what the view says, whatever comes first', () => {
  const store = makeStore();
  const first = store.getAt(0);
  const options = [
    { multiSelect: true, selection: first },
    { selModel: 'dataviewmodel', simpleSelect: true },
    { selectionModel: { mode: 'MULTI', deselectOnContainerClick: false }, disableSelection: true },
    { selectionModel: new DataViewModel({ mode: 'SIMPLE' }), disableSelection: true },
  ] as const;
  // The views share one store, and the expected rows match the options by position. A locked model
  // is what disableSelection comes to, whether the model is given as a config or ready made.
  const views = options.map((each) => makeView(store, each as object));
  expect(
    views.map((view) => [
      view.getSelectionModel().getSelectionMode(),
      view.getSelectionModel().isLocked(),
      view.el.dom.getAttribute('aria-multiselectable'),
      look(view),
    ]),
  ).toEqual([
    ['MULTI', false, 'true', 'a* b c d e'],
    ['SIMPLE', false, 'true', 'a b c d e'],
    ['MULTI', true, 'true', 'a b c d e'],
    ['SIMPLE', true, 'true', 'a b c d e'],
  ]);
  expect(makeView(store).el.dom.hasAttribute('aria-multiselectable')).toBe(false);
});

test('another model takes over at once, and the first lets go', async () => {
  const store = makeStore('abc');
  const view = makeView(store);
  const first = view.getSelectionModel();
  view.select(store.getById('a'));
  view.setSelectionModel({ mode: 'SIMPLE' });
  expect(look(view)).toBe('a b c');
  await userEvent.click(view.getNode(1));
  await userEvent.click(view.getNode(2));
  // The replaced model still holds a, hence its count of 1, but the view shows the marks of the
  // new model alone.
  expect([look(view), first.getCount(), view.selModel]).toEqual(['a b* c*!', 1, view.getSelectionModel()]);
  store.remove(store.getById('c'));
  expect([look(view), view.getSelection().length]).toEqual(['a b*!', 1]);
  const ready = new DataViewModel({ mode: 'MULTI', store });
  ready.select(store.getRange());
  view.setSelectionModel(ready);
  expect(look(view)).toBe('a* b*!');
  first.destroy();
});

test('the record selected last can be bound, both ways', () => {
  const store = makeStore('abc');
  const box = new Container({
    renderTo: document.body,
    referenceHolder: true,
    viewModel: { data: { letter: store.getAt(1) } },
    items: [
      {
        wtype: 'dataview',
        reference: 'list',
        itemTpl: '{name}',
        multiSelect: true,
        bind: { selection: '{letter}', store: '{store}' },
      },
      { wtype: 'component', itemId: 'text', bind: '{list.selection.id}' },
    ],
  });
  const model: any = box.getViewModel();
  const view: any = box.items.getAt(0);
  model.set('store', store);
  model.notify();
  model.notify();
  expect([look(view), (box.down('#text') as any).el.dom.textContent]).toEqual(['a b* c', 'b']);
  // With true, b stays selected beside c, and the binding carries the later of the two.
  view.select(store.getAt(2), true);
  expect(model.get('letter').id).toBe('c');
  const former = store.getById('c');
  // Loading makes another record with the id c. The binding must end up with that object, so
  // identity is compared here and not the id.
  store.loadData([{ id: 'c', name: 'C' }]);
  expect([model.get('letter') === store.getById('c'), former === store.getById('c')]).toEqual([true, false]);
  view.getSelectionModel().deselectAll();
  expect(model.get('letter')).toBe(null);
  view.on('beforeselect', () => false);
  view.setSelection(store.getAt(0));
  expect([look(view), view.selection]).toEqual(['C', null]);
});

test('method names among the options of a model are those of the view’s controller', () => {
  const seen: string[] = [];
  define('Test.ListController', {
    extend: 'Dova.app.ViewController',
    alias: 'controller.list',
    onPick: (_model: any, record: any) => void seen.push(record.id),
  });
  const store = makeStore('ab');
  const box = new Container({
    renderTo: document.body,
    controller: 'list',
    items: [
      { wtype: 'dataview', store, itemTpl: '{name}', selectionModel: { listeners: { select: 'onPick' } } },
    ],
  });
  // The number is an index, so 1 selects b. The name onPick stands in the model's listeners but is
  // looked up in the controller of the container around the view.
  (box.items.getAt(0) as any).select(1);
  expect(seen).toEqual(['b']);
});
