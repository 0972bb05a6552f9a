import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, define } from '../../src';
import { outline } from '../support/outline';

document.body.style.setProperty('--w-scroller-size', '20px');

/** Five items of 80 pixels; the buttons at both ends take 20 pixels each. */
const bar = (layout: object = {}, more: object = {}): any =>
  new Container({
    renderTo: document.body,
    id: 'bar',
    width: 240,
    height: 30,
    layout: { type: 'hbox', overflowHandler: 'scroller', ...layout },
    items: ['a', 'b', 'c', 'd', 'e'].map((itemId) => ({
      wtype: 'component',
      itemId,
      width: 80,
      height: 30,
    })),
    ...more,
  });
const [start, end] = ['#bar-before-scroller', '#bar-after-scroller'].map(
  (selector) => () => document.querySelector(selector) as HTMLElement,
) as [() => HTMLElement, () => HTMLElement];
const places = (view: any) =>
  outline(view)
    .match(/-?\d+(?=,)/g)
    ?.join(' ');
/** Whether the line can go back, and on. */
const ways = () => [start(), end()].map((button) => !button.classList.contains('w-box-scroller-disabled'));

test('buttons and the wheel scroll a line that is too long, up to its ends', async () => {
  const view = bar({ pack: 'end' });
  const handler = view.layout.getOverflowHandler();
  const seen: unknown[] = [];
  handler.on('scroll', (_handler: unknown, position: number) => seen.push(position));
  // With the items at the end, those before the start would be out of reach.
  expect([places(view), ...ways()]).toEqual(['20 100 180 260 340', false, true]);
  expect(view.hasCls('w-container-default-scroller')).toBe(true);
  await userEvent.click(end());
  await userEvent.click(end());
  expect([places(view), ...ways()]).toEqual(['-20 60 140 220 300', true, true]);
  handler.scrollTo(1000);
  expect([places(view), ...ways()]).toEqual(['-180 -100 -20 60 140', true, false]);
  handler.scrollTo(1000);
  await userEvent.click(start());
  const wheel = new WheelEvent('wheel', { deltaY: -100, bubbles: true, cancelable: true });
  view.layout.innerCt.dom.dispatchEvent(wheel);
  expect([wheel.defaultPrevented, handler.getScrollPosition() < 180]).toEqual([true, true]);
  handler.scrollTo(-5);
  expect([places(view), ...ways()]).toEqual(['20 100 180 260 340', false, true]);
  expect(seen.slice(0, 4)).toEqual([20, 40, 200, 180]);
});

test('the buttons follow when the browser scrolls to what gets the focus', async () => {
  const view = bar();
  const last = view.down('#e').el.dom;
  last.tabIndex = 0;
  last.focus();
  await expect.poll(ways).toEqual([true, false]);
});

test('a handler describes its controls once, however it comes and goes', () => {
  const described: string[] = [];
  define('Test.Overflow', {
    extend: 'Dova.layout.container.boxOverflow.None',
    alias: 'box.overflow.test',
    type: 'test',
    getSuffixConfig(this: any) {
      described.push(this.layout.owner.id);
      return { id: `${this.layout.owner.id}-more`, html: 'more' };
    },
  });
  const shown = () => document.querySelectorAll('#bar-more').length;
  const view = bar({ overflowHandler: 'test' });
  expect(shown()).toBe(1);
  view.layout.setOverflowHandler('scroller');
  expect(shown()).toBe(0);
  view.layout.setOverflowHandler('test');
  expect(shown()).toBe(1);
  view.destroy();
  expect(described).toEqual(['bar', 'bar']);
});

test('a line keeps its place through layouts, and goes back when it fits', () => {
  const view = bar();
  const handler = view.layout.getOverflowHandler();
  handler.scrollTo(200);
  view.setWidth(300);
  expect([handler.getScrollPosition(), ...ways()]).toEqual([140, true, false]);
  view.setWidth(240);
  expect([handler.getScrollPosition(), ...ways()]).toEqual([140, true, true]);
  view.setWidth(400);
  expect([places(view), start().offsetWidth, view.hasCls('w-container-default-scroller')]).toEqual([
    '0 80 160 240 320',
    0,
    false,
  ]);
  view.setWidth(240);
  expect([places(view), ...ways()]).toEqual(['20 100 180 260 340', false, true]);
});

test('an item comes into view by the shortest way', () => {
  const view = bar();
  const handler = view.layout.getOverflowHandler();
  const positions = ['b', 'c', 'd', 'b', 'e', 'c', 'a', 'none'].map((id) => {
    handler.scrollToItem(id);
    return handler.getScrollPosition();
  });
  expect(positions).toEqual([0, 40, 120, 80, 200, 160, 0, 0]);
  expect(handler.getItemVisibility('c')).toEqual({
    hiddenStart: false,
    hiddenEnd: true,
    fullyVisible: false,
  });
});

test('an animated scroll takes its time, and no orders meanwhile', async () => {
  const view = bar({ overflowHandler: { type: 'scroller', scrollDuration: 30 } });
  const handler = view.layout.getOverflowHandler();
  handler.scrollTo(100, true);
  handler.scrollTo(20);
  await expect.poll(() => handler.getScrollPosition()).toBe(100);
  await expect.poll(() => handler.scrolling).toBe(false);
  handler.scrollTo(20);
  expect(handler.getScrollPosition()).toBe(20);
});

test('handlers come, turn with the line and go', () => {
  const view = bar({ overflowHandler: null });
  const { layout } = view;
  expect(start()).toBe(null);
  layout.setOverflowHandler('scroller');
  view.updateLayout();
  expect(places(view)).toBe('20 100 180 260 340');
  const handler = layout.getOverflowHandler();
  layout.setOverflowHandler({ type: 'scroller', scrollIncrement: 50 });
  expect([layout.getOverflowHandler() === handler, handler.scrollIncrement]).toEqual([true, 50]);
  layout.setVertical(true);
  view.setSize(80, 100);
  expect(outline(view).split('\n').slice(0, 2)).toEqual(['a 0,20 80x30', 'b 0,50 80x30']);
  expect([start().offsetHeight, end().offsetTop]).toEqual([20, 80]);
  layout.setOverflowHandler('none');
  view.updateLayout();
  expect([start(), handler.destroyed, outline(view).split('\n')[0]]).toEqual([null, true, 'a 0,0 80x30']);
});

test('the owner says how many items are hidden, when that changes', () => {
  const view = bar({ overflowHandler: 'none' });
  const seen: unknown[] = [];
  view.on('overflowchange', (before: number, after: number, hidden: any[]) =>
    seen.push([before, after, hidden.map((each) => each.itemId).join()]),
  );
  view.down('#b').hide();
  view.updateLayout();
  view.down('#d').hide();
  expect(seen).toEqual([
    [undefined, 1, 'b'],
    [1, 2, 'b,d'],
  ]);
});
