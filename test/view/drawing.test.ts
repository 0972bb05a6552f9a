/*
 * Puts views into the page, changes their stores and compares what is drawn with what listeners
 * were told. Expected states are mostly strings from look, which lists the item texts in document
 * order and puts a star behind a selected one. Listeners write into local arrays or counters, and
 * several tests empty or slice such a log between steps, so an expectation covers just the changes
 * since then. The steps within a test build on each other and can't be reordered.
 */
import { expect, test, vi } from 'vitest';
import { Component, Container, Dova, Panel, Store, View, widget } from '../../src';
import { SlowProxy } from '../data/support/SlowProxy';
import { look, makeStore, makeView } from './support';

/**
 * Reads the numbers from the nodes themselves, in the order of getNodes, so that items left with
 * an old number after an insert or a removal show up.
 */
const indexes = (view: any) =>
  view.getNodes().map((node: HTMLElement) => Number(node.getAttribute('data-recordIndex')));

test('items follow every change of the store, one by one', () => {
  const store = makeStore();
  const view = makeView(store);
  const told: string[] = [];
  // Builds a listener for one event name. The texts are read while the event fires, so an entry
  // shows what the nodes held at that moment and not what became of them later.
  const tell = (name: string) => (records: any[], index: number, nodes: HTMLElement[]) => {
    const texts = nodes.map(({ textContent }) => textContent).join('');
    told.push(`${name} ${records.map(({ id }) => id).join('')} at ${index}: ${texts}`);
  };
  view.on({
    itemadd: tell('add'),
    itemremove: tell('remove'),
    itemupdate: (record: any, index: number) => told.push(`update ${record.id} at ${index}`),
    refresh: () => told.push('refresh'),
  });
  store.insert(1, [{ id: 'x', name: 'x' }]);
  // The store holds a x b c d e here, so the three records form two runs: b and c at 2, e at 5.
  // The later run is told first, which keeps the index of the earlier one valid.
  store.remove([store.getById('b'), store.getById('c'), store.getById('e')]);
  // The angle brackets must come out as text. Written as markup, they would be missing from what
  // look reads.
  store.getById('a').set('name', '<A>');
  expect(look(view)).toBe('<A> x d');
  // splice(0) hands over the entries and empties the log, while the listeners keep their reference
  // to the same array.
  expect(told.splice(0)).toEqual([
    'add x at 1: x',
    'remove e at 5: e',
    'remove bc at 2: bc',
    'update a at 0',
  ]);
  store.sort('name', 'DESC');
  store.add({ id: 'm', name: 'm' });
  store.filterBy((record: any) => record.id !== 'x');
  expect([look(view), indexes(view)]).toEqual(['m d <A>', [0, 1, 2]]);
  told.length = 0;
  // The ids and texts of the entry differ on purpose: the record a has been renamed to <A>, so mda
  // stands beside md<A>.
  store.removeAll();
  expect([look(view), told]).toEqual(['', ['remove mda at 0: md<A>', 'refresh']]);
  store.add({ id: 'z', name: 'z' });
  // The log still has the two entries of removeAll, and slice(2) skips them. The first record
  // added to an empty view brings a refresh before its own itemadd.
  expect([look(view), told.slice(2)]).toEqual(['z', ['refresh', 'add z at 0: z']]);
});

test('views that are as high as they may be keep their place while they change', () => {
  const data = Array.from({ length: 50 }, (_, id) => ({ id, name: `n${id}` }));
  const column = { dataIndex: 'name' };
  for (const config of [
    { wtype: 'dataview', itemTpl: '<p>{name}</p>', scrollable: true },
    { wtype: 'grid', columns: [column] },
    { wtype: 'grid', columns: [column], bufferedRenderer: false },
  ]) {
    const store = new Store({ fields: ['name'], data });
    const view: any = widget({ renderTo: document.body, maxHeight: 150, width: 200, store, ...config });
    // A grid keeps its scroller on the inner view, a dataview has it itself.
    const scroller = (view.view ?? view).getScrollable();
    scroller.scrollTo(0, 300);
    // One change of each kind: a single item, a longer list, and a whole load. The position has to
    // survive all three.
    store.getAt(10).set('name', 'x');
    store.add({ name: 'new' });
    store.loadData(data);
    // The wtype is the message of the assertion and tells which kind of view has failed.
    expect(scroller.getElement().dom.scrollTop, config.wtype).toBe(300);
    view.destroy();
  }
});

test('a batch is drawn right, however its changes depend on each other, with one layout', () => {
  const store = makeStore('abcdefgh');
  const view = makeView(store, { height: null });
  let layouts = 0;
  // Counts on this one instance and passes the call on to the prototype, without which the real
  // work after a layout would be left out. It has to be a plain function, as an arrow function
  // would not receive the view as this.
  view.afterComponentLayout = function (this: any, ...args: any[]) {
    layouts++;
    View.prototype.afterComponentLayout.apply(this, args as any);
  };
  store.batch(() => {
    store.insert(3, { id: 'x', name: 'x' });
    // After the insert the order is a b c x d e f g h. Taking two from the front leaves c x d e f
    // g h, so h is at 6. The view must answer with that index inside the batch already.
    store.removeAt(0, 2);
    expect(view.indexOf(store.getById('h'))).toBe(6);
    store.getById('x').set('name', 'X');
    // h is in the store already, so this moves it from the end to the front instead of adding a
    // second one.
    store.insert(0, store.getById('h'));
    expect(layouts).toBe(0);
  });
  expect([look(view), indexes(view), layouts]).toEqual(['h c X d e f g', [0, 1, 2, 3, 4, 5, 6], 1]);
  const [, second] = view.getNodes();
  // The static methods find record and view from the node alone, without being told which view it
  // belongs to.
  expect([view.getRecord(second).id, View.getRecord(second).id, View.getBoundView(second)]).toEqual([
    'c',
    'c',
    view,
  ]);
  // Removal and additions fall into one batch, so the new items must not get lost with the old
  // ones.
  store.batch(() => {
    store.removeAll();
    store.add({ id: 'one', name: 'one' });
    store.add({ id: 'two', name: 'two' });
  });
  expect(look(view)).toBe('one two');
});

test('one step that replaces records replaces their items', () => {
  const store = makeStore('abcdefghij');
  const view = makeView(store);
  const told: unknown[] = [];
  view.on({
    itemremove: (records: any[], index: number) => void told.push([records.length, index]),
    itemadd: (records: any[], index: number) => void told.push([records.length, index]),
  });
  // Taken before the removal, since afterwards positions 5 and 6 belong to other records.
  const [f, g] = [store.getAt(5), store.getAt(6)];
  // Without this the view would hear of the removal and the insertion separately, and the single
  // replace event below would come on top of them.
  store.suspendEvents();
  store.removeAt(5, 2);
  const added = store.insert(
    5,
    ['x', 'y', 'z'].map((name) => ({ id: name, name })),
  );
  store.resumeEvents();
  // As stores do that show others' records in groups.
  store.fireEvent('replace', store, 5, [f, g], added);
  // Ten records less two plus three make eleven. The items behind the run are numbered anew: h
  // moves from 7 to 8.
  expect([look(view), indexes(view), told]).toEqual([
    'a b c d e x y z h i j',
    [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10],
    [
      [2, 5],
      [3, 5],
    ],
  ]);
});

test('after a load the items that go are told with their own records', () => {
  const store = makeStore('ab');
  const view = makeView(store);
  const gone: string[] = [];
  view.on('itemremove', (records: any[]) => void gone.push(...records.map(({ id }) => id)));
  store.loadData([{ id: 'x', name: 'x' }]);
  // When itemremove fires because of a load, the store has x at index 0. Looking the records up
  // there by position would report x in place of a.
  expect([gone, look(view)]).toEqual([['a', 'b'], 'x']);
});

test('a reload leaves items alone that it brings nothing for', () => {
  const proxy = new SlowProxy({
    enablePaging: false,
    // Reads names when rows are asked for, which is why it may be declared further down, as long
    // as no load comes before that.
    rows: () => [...names].map((name) => ({ id: name, name })),
  });
  let names = 'abcd';
  const store = makeStore('', { data: null, proxy });
  const view = makeView(store, { itemTpl: '<a href="#">{name}</a>', loadMask: false });
  // Asks for the rows and has the proxy answer at once, so the view can be checked as soon as this
  // returns.
  const reload = () => {
    store.reload();
    proxy.answer();
  };
  reload();
  view.getSelectionModel().select(store.getById('c'));
  const link = view.getNode(2).firstElementChild;
  link.focus();
  // Holds the elements themselves, so that a node drawn anew with the same text doesn't count as
  // kept.
  const nodes = new Set(view.getNodes());
  const gone: string[] = [];
  view.on('itemremove', (records: any[]) => void gone.push(...records.map(({ id }) => id)));
  names = 'xacdy';
  reload();
  expect([look(view), gone]).toEqual(['x a c* d y', ['b']]);
  // From abcd to xacdy, a, c and d keep their order and their elements. b goes, x and y are new.
  expect(view.getNodes().filter((node: any) => nodes.has(node)).length).toBe(3);
  // Focus is lost when its element leaves the document, so this also proves that the item of c
  // stayed in place. indexOf takes an element inside an item as well as the item.
  expect([document.activeElement, view.indexOf(link)]).toEqual([link, 2]);
  // One that takes another place is drawn there.
  names = 'yac';
  reload();
  // The log goes on from the b of the first reload. Now x and d go, and y is told too, because it
  // moves from the end to the front.
  expect([look(view), gone.join(''), document.activeElement]).toEqual(['y a c*', 'bxdy', link]);
});

test('items are new for those who hear of a refresh', () => {
  const view = makeView(makeStore('a'), { itemTpl: '<button>+1</button>' });
  const button = () => view.el.down('button').dom as HTMLButtonElement;
  let clicks = 0;
  // If a button outlived the second refresh it would carry two listeners, and one click would
  // count twice.
  view.on('refresh', () => button().addEventListener('click', () => void clicks++));
  view.refresh();
  view.refresh();
  button().click();
  expect(clicks).toBe(1);
});

test('listeners may change the store or end the view while everything is drawn', () => {
  const store = makeStore('ab');
  const view = makeView(store);
  // Adds a record in the middle of the redraw that the sort causes. With single the listener goes
  // after its first call, so it can't add n again for later removals.
  view.on('itemremove', () => void store.add({ id: 'n', name: 'n' }), null, { single: true });
  store.sort('name', 'DESC');
  expect(look(view)).toBe('n b a');
  // The view ends once while its old items are being taken away and once when the drawing is done.
  // loadData has to return normally both times.
  for (const name of ['itemremove', 'refresh']) {
    const other = makeView(store);
    other.on(name, () => other.destroy());
    store.loadData([{ id: name, name }]);
    expect(other.destroyed).toBe(true);
  }
});

test('templates get functions, associated values, and a whole view to write', () => {
  const store = makeStore('ab');
  // Gives an owner to the first record alone, so the tpl condition is met for a and not for b.
  store.getAt(0).getAssociatedData = () => ({ owner: { name: 'Ida' } });
  const view = makeView(store, {
    itemTpl: [
      '{name:this.loud}',
      '<tpl if="owner"> of {owner.name}</tpl>',
      { loud: (text: string) => `${text}!` },
    ],
  });
  // The template sees owner beside the fields, but it must not have been written into the data of
  // the record.
  expect([look(view), 'owner' in store.getAt(0).data]).toEqual(['a! of Ida b!', false]);

  // Here the template writes the whole content, and the items are the li elements within the ul.
  // Later changes must go into that list without writing the paragraph or the list a second time.
  const table = new View({
    renderTo: document.body,
    store,
    itemSelector: 'li',
    nodeContainerSelector: 'ul',
    tpl: '<p>Names</p><ul><tpl for="."><li>{name}</li></tpl></ul>',
  } as any);
  store.add({ id: 'c', name: 'c' });
  store.sort('name', 'DESC');
  store.insert(0, { id: 'd', name: 'd' });
  const { dom } = table.el;
  expect([dom.querySelectorAll('p,ul').length, look(table)]).toEqual([2, 'd c b a']);
  const item = dom.querySelector('li');
  expect([
    item.getAttribute('role'),
    table.getRecord(item).id,
    table.indexOf(dom.querySelector('li:last-child')),
  ]).toEqual(['option', 'd', 3]);
});

test('a view that cannot be seen draws once it can', () => {
  const store = makeStore('ab');
  const box = new Container({
    renderTo: document.body,
    items: [{ wtype: 'dataview', store, itemTpl: '{name}' }],
  });
  const view: any = box.items.getAt(0);
  box.hide();
  store.loadData([{ id: 'x', name: 'x' }]);
  store.add({ id: 'y', name: 'y' });
  // While hidden the view keeps its old items and just notes that it has to draw.
  expect([look(view), view.refreshNeeded]).toEqual(['a b', true]);
  box.show();
  // The first draw counts one and the load and the addition together one more, which gives 2.
  expect([look(view), view.refreshCounter]).toEqual(['x y', 2]);
  view.blockRefresh = true;
  store.removeAll();
  expect(look(view)).toBe('x y');
  view.blockRefresh = false;
  // Lifting the block draws nothing by itself in this sequence. The layout picks up the refresh
  // that was held back.
  view.updateLayout();
  expect(look(view)).toBe('');
});

test('a panel that expands shows what has changed meanwhile, in the height that it takes', async () => {
  const store = makeStore('ab');
  const view = makeView(store, { renderTo: undefined, height: undefined });
  const panel: any = new Panel({
    renderTo: document.body,
    width: 200,
    collapsible: true,
    items: [view],
    animCollapse: false,
  });
  // Measured with two items. With one left, the expanded panel must be lower by exactly one item.
  const height = panel.getHeight();
  panel.collapse();
  store.loadData([{ id: 'c', name: 'c' }]);
  panel.expand();
  expect([look(view), panel.getHeight()]).toEqual(['c', height - view.getNode(0).offsetHeight]);
  panel.collapse();
  // And what changes on the way.
  panel.expand(100);
  store.loadData([...'de'].map((id) => ({ id, name: id })));
  // Two records arrive while the panel is still opening, so the final height is that of two items
  // again and has to be waited for.
  await expect.poll(() => [look(view), panel.getHeight()]).toEqual(['d e', height]);
});

test('a refresh takes items and empty text away, nothing else', () => {
  const store = makeStore('ab');
  const view = makeView(store, { emptyText: 'No <b>names</b> here', disabled: true });
  const others = () => view.el.dom.querySelectorAll('.w-mask, .w-tab-guard').length;
  const before = others();
  // Makes sure that the selector finds something. Otherwise the comparison at the end would hold
  // with 0 on both sides.
  expect(before).toBe(2);
  store.removeAll();
  expect(view.el.dom.textContent).toBe('No names here');
  // Clearing an empty store again must not put the empty text there twice. textContent is compared
  // as a whole, so a second copy would show.
  store.removeAll();
  view.setEmptyText('Nothing');
  expect(view.el.dom.textContent).toBe('Nothing');
  store.add({ id: 'c', name: 'c' });
  expect([view.el.dom.textContent, others()]).toEqual(['c', before]);
  // Returning false cancels the refresh, so c stays drawn although the store is empty by then.
  view.on('beforerefresh', () => false, null, { single: true });
  store.loadData([]);
  expect(look(view)).toBe('c');
});

test('the empty text waits for a load, which may come without records', async () => {
  const store = makeStore('', { proxy: { type: 'memory', data: [] } });
  const view = makeView(store, { emptyText: 'None' });
  expect(view.el.dom.textContent).toBe('');
  store.load();
  expect(view.el.dom.textContent).toBe('None');
  // Without the deferral the text appears before any load.
  const other = makeView(makeStore(''), { emptyText: 'None', deferEmptyText: false });
  expect(other.el.dom.textContent).toBe('None');
});

test('another store takes the place of the first, and none leaves an empty view', () => {
  // Just the first store has autoDestroy. It ends when its view leaves it, while the second one
  // outlives setStore(null) and can be bound again later.
  const [first, second] = [makeStore('ab', { autoDestroy: true }), makeStore('xy')];
  const view = makeView(first, { deferInitialRefresh: true });
  view.setStore(second);
  expect([look(view), first.destroyed]).toEqual(['x y', true]);
  view.setStore(null);
  // The view still has a store object to ask, one that is marked as empty, instead of null.
  expect([look(view), view.getStore().isEmptyStore]).toEqual(['', true]);
  view.refresh();
  second.add({ id: 'z', name: 'z' });
  expect(look(view)).toBe('');
  view.setStore(second);
  expect(look(view)).toBe('x y z');
});

test('a store bound or left in the middle of a batch leaves the layouts of the page alone', () => {
  const [first, second] = [makeStore('ab'), makeStore('xy')];
  const view = makeView(first);
  first.beginUpdate();
  second.beginUpdate();
  // Both stores are in a batch, but the view is bound to the first alone, so the count is 1.
  expect(Component.layoutSuspendCount).toBe(1);
  view.setStore(second);
  // Leaving the first store gives its suspension back. Joining the second in mid-batch adds none.
  expect(Component.layoutSuspendCount).toBe(0);
  Dova.suspendLayouts();
  // This end has no beginning that the view took part in. If it resumed anyway, it would use up
  // the suspension made one line above, and the count would drop to 0.
  second.endUpdate();
  first.endUpdate();
  expect(Component.layoutSuspendCount).toBe(1);
  Dova.resumeLayouts(true);
  second.beginUpdate();
  view.destroy();
  // The batch is still open when the view goes, so destroy has to return the suspension. The
  // counter is shared by all components.
  expect(Component.layoutSuspendCount).toBe(0);
});

test('what comes after a first load that has failed is drawn', () => {
  const store = makeStore('', { proxy: { type: 'ajax', url: 'nowhere' } });
  // Set by hand before the view is made, so that it finds a load under way and puts off its first
  // draw.
  store.loading = true;
  const view = makeView(store);
  expect(view.refreshCounter).toBe(0);
  store.loading = false;
  // Reports the end of the load with no records and false for success. The view must stop waiting
  // all the same.
  store.fireEvent('load', store, [], false);
  store.add({ id: 'a', name: 'a' });
  expect(look(view)).toBe('a');
});

test('the scroll position stays where it is asked to', () => {
  const store = makeStore('abcdefghijklmnopqrstuvwxyz');
  const view = makeView(store, { height: 100, scrollable: true, preserveScrollOnReload: true });
  view.scrollTo(0, 120);
  store.load();
  expect(view.el.dom.scrollTop).toBe(120);
  view.saveScrollState();
  view.scrollTo(0, 0);
  view.restoreScrollState();
  expect(view.el.dom.scrollTop).toBe(120);
});

test('throttled changes are drawn together, whatever goes wrong in one view and however often they come', async () => {
  const store = makeStore('ab');
  const drawn: unknown[] = [];
  const options = { throttledUpdate: true };
  const broken = makeView(store, options);
  // Replaced after the first draw, so that creating the view succeeds and just the later updates
  // throw.
  broken.prepareData = () => {
    throw new Error('broken');
  };
  // Swallows the reported errors, which would otherwise count against the test run, and counts
  // them.
  const report = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  const view = makeView(store, options);
  view.on('itemupdate', (record: any) => void drawn.push(record.get('name')));
  let count = 0;
  const timer = setInterval(() => store.getAt(0).set('name', `${++count}`), 50);
  // Changes come every 50 ms and don't pause. A delay that started over with each change would
  // never end, so two draws prove that they get through.
  await expect.poll(() => drawn.length).toBeGreaterThan(1);
  clearInterval(timer);
  // The first value drawn is above 1 because several changes were gathered into it.
  expect([Number(drawn[0]) > 1, report.mock.calls.length > 0]).toEqual([true, true]);
  report.mockRestore();
  // What is still to come finds no view.
  view.destroy();
});
