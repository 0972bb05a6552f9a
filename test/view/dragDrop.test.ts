/*
 * Drags items within and between data views with a simulated mouse or finger. `makeList` gives a
 * view a drag zone and a drop zone of the same group, and its drop handler changes the stores, so
 * the outcome can be read from the order of the items. A drag is a press, one or more moves and a
 * release, and the drop zone works out the target record and the side from the last point. A
 * `beforedrop` listener can refuse the drop or put it off until it calls `processDrop`.
 */
import { expect, test } from 'vitest';
import {
  type DovaEvent,
  DovaWindow,
  DropZone,
  type ViewDragData,
  ViewDragZone,
  ViewDropZone,
} from '../../src';
import { inChromium } from '../support/browser';
import { finger, mouse } from '../support/pointer';
import { look as lookAt, makeStore, makeView } from './support';

/**
 * Fixed item heights and no margin make the points and edges below predictable.
 */
const itemStyle = { itemTpl: '<div style="height:30px;width:100px">{name}</div>', style: { margin: 0 } };

/** A view to drag from and into, by the names of its records. */
function makeList(names: string, config: object = {}, zoneConfig: object = {}) {
  const view = makeView(makeStore(names), {
    ...itemStyle,
    width: 150,
    height: 200,
    selectionModel: { mode: 'MULTI' },
    ...config,
  });
  // In `dragText`, {0} becomes the number of records and {1} the plural ending. The tag in it
  // shows that the ghost displays the text as it is.
  const source = new ViewDragZone({
    view,
    ddGroup: 'letters',
    dragText: '{0} <b>letter{1}',
    animRepair: false,
  });
  const target = new ViewDropZone({
    view,
    ddGroup: 'letters',
    // Records from another view leave their store first, unless they are copied. Within one view,
    // inserting them is what moves them.
    handleNodeDrop({ view: from, records, copy }: ViewDragData, record: any, position: string | null) {
      const { store } = view;
      if (!copy && from !== view) {
        from.store.remove(records);
      }
      const dropped = copy ? records.map((each) => each.copy(null)) : records;
      // Dropping after a record means the index behind it, and without a record it is 0, as in an
      // empty view. Moving "c" behind "e" in "abcdef" gives 4 + 1 = 5 while "c" still stands at 2,
      // and `insert` has to allow for that.
      const index = record ? store.indexOf(record) + (position === 'after' ? 1 : 0) : 0;
      store.insert(index, dropped);
    },
    ...zoneConfig,
  });
  // The zones are made apart from the view, so they have to be destroyed along with it.
  view.on('destroy', () => {
    source.destroy();
    target.destroy();
  });
  return { view, source, target };
}

/** A point of an item: a share of its height from its upper edge. */
const at = (view: any, name: string, share: number): [number, number] => {
  const { left, top, height } = view.getNode(view.store.findRecord('name', name)).getBoundingClientRect();
  return [left + 20, top + height * share];
};
/** The items without the mark of the focus. */
const look = (view: any) => lookAt(view).replace('!', '');
/**
 * Names come in the order of the selection, which need not be that of the items.
 */
const selected = (view: any) =>
  view
    .getSelectionModel()
    .getSelection()
    .map((each: any) => each.get('name'))
    .join('');

test('the selected items are dragged, one that is not becomes so first; the line shows where they go', async () => {
  const { view, source, target } = makeList('abcdef');
  // Gives the status of the proxy where a drop is refused. Otherwise it gives the side, the
  // record, the distance of the line from the item's edge, and the line's width.
  const placeAt = async (name: string, share: number) => {
    await mouse.move(at(view, name, share));
    const { valid, currentPosition, overRecord, indicator } = target;
    if (!valid) {
      return source.proxy.dropStatus;
    }
    const { top, width } = indicator.el.dom.getBoundingClientRect();
    // The edge is that of the item under the pointer. Over the dragged item the target still names
    // another record, so the distance means nothing there and only the start of the text is
    // compared.
    const edge = at(view, name, currentPosition === 'after' ? 1 : 0)[1];
    return [currentPosition, overRecord?.get('name'), Math.round(top - edge), width].join(' ');
  };
  await mouse.press(at(view, 'c', 0.5));
  await mouse.move(at(view, 'c', 0.9));
  expect([selected(view), source.proxy.ghost.dom.textContent]).toEqual(['c', '1 <b>letter']);
  // The lower part of "b" means after "b", and the upper part of "d" means before "d". Both are
  // where "c" already is, so nothing would move. Exactly half counts as before.
  expect(await placeAt('b', 0.7)).toBe('w-dd-drop-nodrop');
  expect(await placeAt('d', 0.2)).toBe('w-dd-drop-nodrop');
  expect(await placeAt('b', 0.5)).toBe('before b -1 150');
  // Over what is dragged the last place stays.
  expect((await placeAt('c', 0.5)).startsWith('before b')).toBe(true);
  expect(await placeAt('e', 0.8)).toBe('after e -1 150');
  await mouse.release(at(view, 'e', 0.8));
  expect([look(view), selected(view), target.indicator.isVisible()]).toEqual(['a b d e c* f', 'c', false]);
  expect(view.el.contains(document.activeElement)).toBe(true);

  // A plain click leaves just "a" selected. Pressing on "d" with Ctrl then adds it, and both are
  // dragged.
  await mouse.press(at(view, 'a', 0.5));
  await mouse.release(at(view, 'a', 0.5));
  await mouse.press(at(view, 'd', 0.5), { ctrl: true });
  await mouse.move(at(view, 'd', 0.9));
  expect([selected(view), source.proxy.ghost.dom.textContent]).toEqual(['ad', '2 <b>letters']);
  // Below all items.
  await mouse.move([30, view.el.getBottom() - 2]);
  expect(source.proxy.dropStatus).toBe('w-dd-drop-ok');
  await mouse.release([30, view.el.getBottom() - 2]);
  expect(look(view)).toBe('b e c f a* d*');
});

test('cards are dropped before and after one another, and the line stands upright there', async () => {
  const card = '<div style="height:40px;width:50px">{name}</div>';
  // In a width of 150, two cards of 50 and a gap of 10 fit in a row, and the rows start at 0, 50
  // and 100.
  const { view, target } = makeList('abcde', {
    itemTpl: card,
    style: 'display:flex;flex-wrap:wrap;place-content:start;gap:10px',
  });
  const drop = async (name: string, x: number, y: number) => {
    const { left, top } = view.el.dom.getBoundingClientRect();
    await mouse.press(at(view, name, 0.5));
    await mouse.move([left + x - 5, top + y]);
    await mouse.move([left + x, top + y]);
    // Measured before the release, since the line is hidden after a drop.
    const line = target.indicator.el.dom.getBoundingClientRect();
    await mouse.release([left + x, top + y]);
    const place = [line.left - left, line.top - top, line.width, line.height];
    return `${look(view).replace('*', '')}: ${place.map(Math.round)}`;
  };
  // The point lies right of "d", which spans 60 to 110 in the second row. The line is 2 wide and
  // centred on that edge, so it starts at 109.
  expect(await drop('a', 145, 60)).toBe('b c d a e: 109,50,2,40');
  expect(await drop('b', 100, 5)).toBe('c b d a e: 109,0,2,40');
  // At the left edge of the view the line starts at 0 and not at -1.
  expect(await drop('e', 10, 35)).toBe('e c b d a: 0,0,2,40');
  // Beside the last one, and below all of them.
  expect(await drop('e', 100, 105)).toBe('c b d a e: 49,100,2,40');
  expect(await drop('c', 5, 180)).toBe('b d a e c: 49,100,2,40');
});

test('records go from one view to another, also into an empty one; copies leave them where they are', async () => {
  const from = makeList('ab', { height: 70, allowCopy: true });
  const to = makeList('', { height: 70 });
  const dragOver = async (name: string, options = {}) => {
    await mouse.press(at(from.view, name, 0.5), options);
    // The point is 10 to 12 below the top of the target and so in the upper half of its first
    // item. That is why the copy of "a" ends up before "b".
    await mouse.move([30, to.view.el.getY() + 10]);
    await mouse.move([30, to.view.el.getY() + 12]);
    await mouse.release([30, to.view.el.getY() + 12]);
  };
  await dragOver('b');
  expect([look(from.view), look(to.view)]).toEqual(['a', 'b']);
  await dragOver('a', { ctrl: true });
  expect([look(from.view), look(to.view)]).toEqual(['a*', 'a b']);
  // A locked target takes nothing, and "a" stays where it is.
  to.target.lock();
  await dragOver('a');
  expect(look(from.view)).toBe('a*');
});

test('a window that a drop brings up has the focus', async () => {
  const from = makeList('ab', { height: 70 });
  const to = makeList('cd', { height: 70 });
  const window = new DovaWindow({ defaultFocus: 'textfield', items: [{ wtype: 'textfield' }], x: 200 });
  // The window opens while the drop is still being handled. The view must not take the focus back
  // afterwards.
  to.view.on('drop', () => void window.show());
  await mouse.press(at(from.view, 'a', 0.5));
  await mouse.move(at(to.view, 'd', 0.7));
  await mouse.move(at(to.view, 'd', 0.8));
  await mouse.release(at(to.view, 'd', 0.8));
  expect([look(to.view), window.down('textfield').hasFocus]).toEqual(['c d a', true]);
});

test('a list stays where it is scrolled to when something is dropped on one of its items', async () => {
  const from = makeList('ab', { height: 70 });
  const view = makeView(makeStore('cdefghijklmnop'), { ...itemStyle, height: 120, scrollable: true });
  // A plain drop zone that knows nothing of the view's order, so the items stay as they are and
  // just the scrolling and the focus are tested.
  const zone = new DropZone(view.el, {
    ddGroup: 'letters',
    getTargetFromEvent: (event: DovaEvent) => view.getNode(event),
    onNodeDrop: () => true,
  });
  view.on('destroy', () => zone.destroy());
  // "g" is the fifth item, about 120 down, and so in sight at this position. Focusing it must not
  // scroll the view.
  view.el.dom.scrollTop = 100;
  await mouse.press(at(from.view, 'a', 0.5));
  await mouse.move(at(view, 'g', 0.4));
  await mouse.move(at(view, 'g', 0.5));
  await mouse.release(at(view, 'g', 0.5));
  expect([view.el.dom.scrollTop, document.activeElement]).toEqual([
    100,
    view.getNode(view.store.findRecord('name', 'g')),
  ]);
});

test('listeners may refuse a drop, decide later, and decide once', async () => {
  const { view, target } = makeList('abcd');
  const drops: unknown[] = [];
  let handlers: any;
  let answer: (given: any) => unknown = () => undefined;
  view.on({
    beforedrop: (...args: any[]) => {
      // The fifth argument holds `wait`, `cancelDrop` and `processDrop`. It is kept so that the
      // test can decide after the release.
      handlers = args[4];
      return answer(handlers);
    },
    drop: (_node: unknown, _data: unknown, record: any, position: string) =>
      void drops.push(`${position} ${record.get('name')}`),
  });
  const drop = async () => {
    await mouse.press(at(view, 'a', 0.5));
    await mouse.move(at(view, 'c', 0.8));
    // The point is in the lower part of "c", so an accepted drop puts "a" behind it.
    await mouse.release(at(view, 'c', 0.8));
    return look(view).replaceAll('*', '');
  };
  answer = () => false;
  expect(await drop()).toBe('a b c d');
  // The click that follows a release isn't meant.
  expect(selected(view)).toBe('a');
  answer = ({ cancelDrop }) => cancelDrop();
  expect(await drop()).toBe('a b c d');
  answer = () => {
    throw new Error('no');
  };
  // Keeps the error thrown on purpose from reaching the test runner, which would count it as a
  // failure. It listens in the capture phase to come before other listeners.
  const quiet = (event: Event) => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener('error', quiet, true);
  expect(await drop()).toBe('a b c d');
  window.removeEventListener('error', quiet, true);
  // A listener that throws must not leave the zone locked for later drops.
  expect(target.isLocked()).toBe(false);
  // With `wait` set, the release changes nothing. The first `processDrop` moves "a" behind "c",
  // and the second has no effect, so `drops` has one entry.
  answer = (given) => {
    given.wait = true;
  };
  expect(await drop()).toBe('a b c d');
  handlers.processDrop();
  handlers.processDrop();
  expect([look(view).replaceAll('*', ''), drops]).toEqual(['b c a d', ['after c']]);
  expect(await drop()).toBe('b c a d');
  view.store.remove(view.store.findRecord('name', 'c'));
  handlers.processDrop();
  expect([look(view).replaceAll('*', ''), drops.length]).toEqual(['b a d', 1]);
});

test('records of other pages are dropped as well, and those that a listener has put in their place', async () => {
  // Without pruning, the selection keeps records that are no longer in the store.
  const from = makeList('abc', { selectionModel: { mode: 'MULTI', pruneRemoved: false } }).view;
  const to = makeList('x').view;
  let handlers: any;
  let data: any;
  to.on('beforedrop', (_node: any, dropped: any, _record: any, _position: any, given: any) => {
    data = dropped;
    handlers = Object.assign(given, { wait: true });
  });
  const drag = async (view: any, name: string) => {
    await mouse.press(at(view, name, 0.5));
    await mouse.move(at(to, 'x', 0.2));
    await mouse.release(at(to, 'x', 0.2));
  };
  from.getSelectionModel().select([from.store.getAt(0), from.store.getAt(1)]);
  // The new page replaces "a" and "b", which stay selected. The next line adds "c" to them, so
  // dragging "c" carries all three, in that order.
  from.store.loadData(['c', 'd'].map((name) => ({ id: name, name })));
  from.getSelectionModel().select(from.store.getAt(0), true);
  await drag(from, 'c');
  handlers.processDrop();
  expect([look(from), look(to).replaceAll('*', '')]).toEqual(['d', 'a b c x']);
  await drag(makeList('y').view, 'y');
  const Letter = to.store.getModel();
  // The listener's data object is read when the drop is processed and not before, so "n" is
  // inserted in place of "y".
  data.records = [new Letter({ id: 'n', name: 'n' })];
  handlers.processDrop();
  expect(look(to).replaceAll('*', '')).toBe('a b c n x');
});

test('records of a view that is gone when the drop is decided stay away', async () => {
  const [from, to] = [makeList('ab').view, makeList('cd').view];
  let handlers: any;
  to.on('beforedrop', (...args: any[]) => {
    handlers = Object.assign(args[4], { wait: true });
  });
  await mouse.press(at(from, 'a', 0.5));
  await mouse.move(at(to, 'd', 0.2));
  await mouse.release(at(to, 'd', 0.2));
  // The source goes away between the release and the decision. `processDrop` must then neither
  // insert its records nor fail.
  from.destroy();
  handlers.processDrop();
  expect(look(to)).toBe('c d');
});

test('a disabled view takes no drops', async () => {
  const [from, to] = [makeList('ab').view, makeList('cd').view];
  to.disable();
  await mouse.press(at(from, 'a', 0.5));
  await mouse.move(at(to, 'd', 0.2));
  await mouse.release(at(to, 'd', 0.2));
  expect(look(to)).toBe('c d');
});

test('without a selection nothing can be dropped', async () => {
  const { view, source } = makeList('abc');
  // Pressing an item normally selects it first. With that refused there is nothing to carry, so
  // every place turns the drag down.
  view.on('beforeselect', () => false);
  await mouse.press(at(view, 'a', 0.5));
  await mouse.move(at(view, 'c', 0.8));
  expect([source.dragData.records, source.proxy.dropStatus]).toEqual([[], 'w-dd-drop-nodrop']);
  await mouse.release(at(view, 'c', 0.8));
  expect(look(view)).toBe('a b c');
});

// Elsewhere the fingers of a test scroll nothing.
test.runIf(inChromium)('a finger scrolls the items, and selects none', async () => {
  const { view } = makeList('abcdefghij', { scrollable: true, height: 120 });
  const [x, y] = at(view, 'c', 0.5);
  await finger.press([x, y]);
  for (const step of [20, 40, 60]) {
    await finger.move([x, y - step]);
  }
  // The listener is added before the release, so that the end of the scrolling can't be missed.
  // The position is read only when the view has come to rest.
  const rest = new Promise((done) => view.el.dom.addEventListener('scrollend', done, { once: true }));
  await finger.release();
  await rest;
  expect([view.el.dom.scrollTop > 10, selected(view)]).toEqual([true, '']);
});

test.runIf(inChromium)('a finger drags an item after resting on it', async () => {
  const { view } = makeList('abcdefghij', { scrollable: true, height: 120 });
  await finger.press(at(view, 'a', 0.5));
  // The finger has to rest before the item comes loose. Moving at once would scroll, as in the
  // test above.
  await new Promise((done) => requestAnimationFrame(() => setTimeout(done, 1100)));
  await finger.move(at(view, 'b', 0.9));
  await finger.move(at(view, 'c', 0.8));
  await finger.release();
  // Ten characters cover the first five items and the mark. The scroll position of 0 shows that
  // the moves dragged the item and didn't scroll.
  expect([look(view).slice(0, 10), view.el.dom.scrollTop]).toEqual(['b c a* d e', 0]);
});
