/*
 * Checks what a data view does while it is covered, disabled, scrolled or made draggable. Loads
 * are acted out: a test fires `beforeload` and `load` on the store itself, or sets `loading`, and
 * then looks at the mask, the height, the focus and the items. The order of these events matters,
 * as the first shows the mask and the second takes it away.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container } from '../../src';
import { look, makeStore, makeView } from './support';

/**
 * A remote proxy makes the view expect waiting times. The tests fire the load events themselves,
 * so none of them depends on a response.
 */
const slow = { proxy: { type: 'ajax', url: '/test-server/never' } };

test('a mask covers the view while its store loads, and gets the room that it needs', () => {
  const store = makeStore('a', slow);
  // With no fixed height the view is as tall as its one item. The mask raises it to
  // `loadingHeight`, and after the load both the old height and the `minHeight` of 10 have to be
  // back.
  const view = makeView(store, { height: null, loadingText: 'Fetching', loadingHeight: 120, minHeight: 10 });
  const height = view.getHeight();
  store.fireEvent('beforeload', store);
  expect([view.loadMask.isVisible(), view.loadMask.el.dom.textContent, view.getHeight()]).toEqual([
    true,
    'Fetching',
    120,
  ]);
  store.fireEvent('load', store, [], false);
  expect([view.loadMask.isVisible(), view.getHeight(), view.minHeight]).toEqual([false, height, 10]);
});

test('there is no mask for a store that never lets one wait, until another comes', () => {
  const view = makeView(makeStore('a'));
  // `loadMask` is still the plain setting here. It becomes a component once a store with a remote
  // proxy is set.
  expect(view.loadMask).toBe(true);
  const store = makeStore('b', slow);
  view.setStore(store);
  const mask = view.loadMask;
  store.fireEvent('beforeload', store);
  expect([mask.isVisible(), view.getRefItems()]).toEqual([true, [mask]]);
  view.destroy();
  expect(mask.destroyed).toBe(true);
});

test('the mask is that of the store shown now, also when one comes or goes while it loads', () => {
  const [first, second] = [makeStore('a', slow), makeStore('b', slow)];
  // The store is loading before the view sees it, so the mask must come from this state and not
  // from an event.
  first.loading = true;
  const view = makeView(first);
  const isMasked = () => view.loadMask.isVisible();
  expect(isMasked()).toBe(true);
  view.setStore(second);
  expect(isMasked()).toBe(false);
  view.setStore(first);
  expect(isMasked()).toBe(true);
  first.loading = false;
  // In vain, so that there is no other reason to draw what it has.
  first.fireEvent('load', first, [], false);
  expect([isMasked(), look(view)]).toEqual([false, 'a']);
});

test('what is covered or disabled hears neither clicks nor keys, and is no tab stop', async () => {
  const view = makeView(makeStore('abc'));
  const stops = () => view.el.dom.parentNode.querySelectorAll('[tabindex="0"]').length;
  await userEvent.click(view.getNode(1));
  view.mask();
  // The click hits the covered view and must leave "b" selected.
  await userEvent.click(view.el.dom);
  view.unmask();
  expect(look(view)).toMatch('b*');
  view.disable();
  await userEvent.keyboard('{ArrowDown}');
  expect(look(view)).toMatch('b*');
  // Blurred first, so that the count isn't affected by an item that still has the focus.
  (document.activeElement as HTMLElement).blur();
  expect(stops()).toBe(0);
  view.enable();
  expect(stops()).toBeGreaterThan(0);
});

test('after a load the focus is where it was', () => {
  const store = makeStore('abc', slow);
  const view = makeView(store);
  view.focus();
  view.getNavigationModel().setPosition(1);
  store.fireEvent('beforeload', store);
  expect(view.loadMask.hasFocus).toBe(true);
  // "b" moves from index 1 to index 2. The focus has to follow the record, not the position.
  store.loadData([...'xab'].map((name) => ({ id: name, name })));
  store.fireEvent('load', store, [], true);
  expect(document.activeElement?.textContent).toBe('b');
});

test('the view tells how it scrolls', async () => {
  const view = makeView(makeStore('abcdefghijklmnopq'), { height: 60, scrollable: true });
  const seen: unknown[] = [];
  view.on({
    scroll: (_view: any, _x: number, y: number) => void seen.push(y),
    scrollend: () => void seen.push('end'),
  });
  view.focusNode(view.getStore().last());
  await expect.poll(() => seen.at(-1)).toBe('end');
  const { dom } = view.el;
  // The first reported position is already the lowest one, so the view jumps there without steps
  // in between.
  expect([seen[0], document.activeElement?.textContent]).toEqual([dom.scrollHeight - dom.clientHeight, 'q']);
});

// Firefox asks nobody before it drags.
test.runIf(CSS.supports('-webkit-user-drag', 'none'))(
  'the browser drags no items that the framework does, and a finger still scrolls them',
  () => {
    const box = new Container({
      renderTo: document.body,
      items: [1, 2].map(() => ({ wtype: 'dataview' as const, store: makeStore('a'), itemTpl: '{name}' })),
    });
    const [first, second] = box.items.items as any[];
    const dragOf = (view: any) => {
      const style: any = getComputedStyle(view.getNode(0));
      return [style.webkitUserDrag, style.touchAction];
    };
    // Switching off what was never on must do no harm to the switching on that follows. The second
    // view shows that its neighbour is not affected.
    first.setItemsDraggable(false);
    first.setItemsDraggable(true);
    expect([dragOf(first), dragOf(second)]).toEqual([
      ['none', 'auto'],
      ['auto', 'auto'],
    ]);
    first.setItemsDraggable(false);
    expect(dragOf(first)).toEqual(['auto', 'auto']);
  },
);
