/*
 * Checks when a tip shows and hides and where it is placed: for the mouse, for presses, for taps
 * and for calls from code. Most tests put the same small page on the stage, build a tip through
 * make with delays of 30 ms and poll its visibility. Some stop the clock before they build the tip
 * and then pass the time themselves, which lets them look at moments between two delays. The
 * positions that they expect follow from the fixed places of the boxes.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component, type DovaEvent, get, Region, Tip, ToolTip, type ToolTipOptions } from '../../src';
import { inChromium } from '../support/browser';
import { clock } from '../support/clock';
import { drag } from '../support/mouse';
import { show } from '../support/stage';
import { touch } from '../support/touch';

/**
 * What is added comes last in the style and so overrides the place and size before it.
 */
const box = (left: number, top: number, more = '') =>
  `style="position:absolute;left:${left}px;top:${top}px;width:60px;height:20px;${more}"`;
/**
 * The target reaches from 100 to 160 across and from 100 to 120 down, so its middle, where a hover
 * puts the pointer, is at 130, 110.
 */
const page = `
  <div id="target" ${box(100, 100)}><b id="inner">in</b> <i id="other">side</i></div>
  <div id="away" ${box(300, 300)}></div>`;

const hover = (id: string) => userEvent.hover(get(id).dom);
const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Short enough not to wait, long enough not to be passed by a move of the mouse. */
const make = (options: Partial<ToolTipOptions> = {}) =>
  new ToolTip({ target: 'target', html: 'Text', showDelay: 30, hideDelay: 30, ...options });
/**
 * Waiting for false passes at once while the tip has not shown yet, so a test first waits for true
 * or lets some time go by.
 */
const shows = (tip: ToolTip) => expect.poll(() => tip.isVisible());

test('a tip shows below the pointer that rests on its target, and hides when it leaves', async () => {
  show(page);
  const tip = make();
  let count = 0;
  tip.on('show', () => void count++);
  await hover('target');
  await shows(tip).toBe(true);
  // 15 pixels right of the middle of the target, and 18 below.
  expect(tip.getXY()).toEqual([145, 128]);
  // Moves between children of the target also bring events for leaving and entering. The tip has
  // to take them as staying, with no second show.
  await hover('inner');
  await hover('other');
  await wait(60);
  expect([tip.isVisible(), count]).toEqual([true, 1]);
  await hover('away');
  await shows(tip).toBe(false);
});

test('each of several targets within has the tip, the nearest first', async () => {
  // One row lies within another, and the last paragraph is no row, so it counts as leaving.
  show(`<div id="list">
    <p class="row" id="one">1 <b class="row" id="nested">nested</b></p><p class="row" id="two">2</p><p id="none">no</p>
  </div>`);
  const log: string[] = [];
  const tip = make({
    target: 'list',
    delegate: '.row',
    listeners: { hovertarget: (_tip, current, node) => void log.push(`${node.id} ${current.dom === node}`) },
  });
  await hover('one');
  await shows(tip).toBe(true);
  const before = tip.getY();
  // From here on only what needs no delay can show.
  Object.assign(tip, { showDelay: 60_000, quickShowInterval: 60_000 });
  // The pointer goes straight from one row to the next, so the visible tip has to move there
  // without any delay.
  await hover('two');
  expect(tip.getY()).toBeGreaterThan(before);
  await hover('nested');
  await hover('one');
  await hover('none');
  await shows(tip).toBe(false);
  // The tip has just hidden, which is well within the long interval for quick showing, so it is
  // back at once in spite of its delay of a minute.
  await hover('two');
  expect(tip.isVisible()).toBe(true);
  // "nested" is named alone, without the row around it, and the way back out names "one" again.
  expect(log).toEqual(['one', 'two', 'nested', 'one', 'two'].map((id) => `${id} true`));
});

// The first value is the side of the tip that has the arrow, so the tip itself goes to the
// opposite side: an arrow on top means a tip below the target.
test.each([
  ['top', 'target', { below: true, left: 100 }],
  ['left', 'target', { right: true, top: 100 }],
  ['right', 'away', { leftOf: true, top: 300 }],
  ['bottom', 'away', { above: true, left: 300 }],
  // There is no room above.
  ['bottom', 'high', { below: true, left: 100 }],
] as const)('an arrow on the %s of the tip points at %s', async (anchor, target, expected) => {
  show(`${page}<div id="high" ${box(100, 2)}></div>`);
  const tip = make({ target, anchor });
  await hover(target);
  await shows(tip).toBe(true);
  const [own, its] = [tip.getRegion(), get(target).getRegion()];
  const arrow = tip.anchorEl.getRegion();
  // Holds more than a row asks for; toMatchObject compares only the keys that the row has.
  const found = {
    below: own.top >= its.bottom,
    above: own.bottom <= its.top,
    right: own.left >= its.right,
    leftOf: own.right <= its.left,
    left: own.left,
    top: own.top,
  };
  expect(found).toMatchObject(expected);
  // It lies across the edge that faces the target.
  expect([own.contains(arrow), !!own.intersect(arrow)]).toEqual([false, true]);
  // The middle of the arrow has to lie within the target's extent along the shared edge, for
  // instance between 100 and 160 for a tip below the first box.
  const middle = [(arrow.left + arrow.right) / 2, (arrow.top + arrow.bottom) / 2] as const;
  expect(
    found.below || found.above
      ? middle[0] > its.left && middle[0] < its.right
      : middle[1] > its.top && middle[1] < its.bottom,
  ).toBe(true);
});

test('a tip never covers the pointer, in whatever corner it is', async () => {
  // Moves the target into the bottom right corner, where a tip to the right of and below the
  // pointer has no room.
  const corner = 'left:auto;top:auto;right:0;bottom:0;width:10px;height:10px';
  show(`<div id="target" ${box(0, 0, corner)}></div>`);
  const tip = make();
  await hover('target');
  await shows(tip).toBe(true);
  // If the tip lay under the pointer, that would count as leaving the target, and the tip would
  // hide after 30 ms.
  await wait(80);
  expect(tip.isVisible()).toBe(true);
  expect(tip.getRegion().right).toBeLessThanOrEqual(window.innerWidth - 5);
});

test('a press elsewhere hides the tip for a while, without enabling what others have disabled', async () => {
  show(page);
  const tip = make({ autoHide: false });
  await hover('target');
  await shows(tip).toBe(true);
  // Stands for other code that disables the tip just when the press hides it.
  tip.on('hide', () => tip.disable(), null, { single: true });
  await userEvent.click(get('away').dom);
  expect([tip.isVisible(), tip.disabled]).toEqual([false, true]);
  // By now the pause after the press is over, and its end must not undo the disabling.
  await wait(150);
  expect(tip.disabled).toBe(true);
  await hover('target');
  await wait(60);
  expect(tip.isVisible()).toBe(false);
  tip.enable();
  // The pointer is still on the target, so it has to leave before it can enter again.
  await hover('away');
  await hover('target');
  await shows(tip).toBe(true);
  // A press on the tip itself is not one elsewhere and leaves it open.
  await userEvent.click(tip.el.dom);
  expect(tip.isVisible()).toBe(true);
});

test('a press on the target keeps the tip from covering what that opens', async () => {
  // Comes before the tip is made, so that no time passes between the hover and the press unless
  // the test says so.
  clock.stop();
  show(page);
  const tip = make();
  // What is below may keep the press to itself.
  get('inner').on('mousedown', (event: DovaEvent) => event.stopEvent());
  await hover('inner');
  await userEvent.click(get('inner').dom);
  // Far more than the delay of 30 that began with the hover: the press has to have ended it.
  clock.pass(200);
  expect(tip.isVisible()).toBe(false);
  await hover('away');
  await hover('inner');
  // Exactly the delay for showing, which works again after a new visit.
  clock.pass(30);
  expect(tip.isVisible()).toBe(true);
});

test('who comes back before the tip hides keeps it', async () => {
  clock.stop();
  show(page);
  const tip = make({ target: 'stage', delegate: '#target', showDelay: 0 });
  await hover('target');
  await hover('away');
  await hover('target');
  // Hiding was due 30 ms after the pointer left. Coming back has to call that off, or the tip
  // would be gone now.
  clock.pass(100);
  expect(tip.isVisible()).toBe(true);
});

test('a component can have its tip before it is rendered', async () => {
  const target = new Component({ width: 60, height: 20, html: 'x' });
  // The component has no element yet, so the tip has to find it once the component is rendered.
  const tip = make({ target });
  target.render(document.body);
  await userEvent.hover(target.el.dom);
  await shows(tip).toBe(true);
});

test('no tip shows, or stays, for an element that is gone', async () => {
  show(`<div class="row" id="one" ${box(0, 0)}></div><div class="row" id="two" ${box(0, 50)}></div>`);
  const tip = make({ target: 'stage', delegate: '.row', autoHide: false, showDelay: 60_000 });
  await hover('one');
  get('one').dom.remove();
  // Ends the delay by hand, after the element has been taken out of the page.
  tip.showFromDelay();
  expect(tip.isVisible()).toBe(false);
  tip.showDelay = 0;
  await hover('two');
  await shows(tip).toBe(true);
  get('two').dom.remove();
  // With autoHide off, leaving would not hide the tip. It goes here because its element is no
  // longer there.
  await userEvent.hover(document.documentElement);
  await shows(tip).toBe(false);
});

test('a tip goes by itself after its time, at once or by fading, and not before a veto', async () => {
  clock.stop();
  show(page);
  const tip = make({ dismissDelay: 500, hideAction: 'fadeOut', fadeOutDuration: 2000, trackMouse: true });
  // Returning false stops the show. The handle that comes back removes this listener again.
  const veto = tip.on('beforeshow', () => false, null, { destroyable: true });
  await hover('target');
  clock.pass(60);
  expect(tip.isVisible()).toBe(false);
  veto?.destroy();
  await hover('away');
  await hover('inner');
  await shows(tip).toBe(true);
  const [x] = tip.getXY();
  await hover('other');
  expect(tip.getX()).toBeGreaterThan(x);
  // The pointer still rests on the target, so it is the dismiss delay that hides the tip.
  await shows(tip).toBe(false);
  await hover('away');
  await hover('target');
  await shows(tip).toBe(true);
  await hover('away');
  // Leaving starts the fading, during which the tip is still visible but no longer opaque.
  await expect.poll(() => Number(tip.el.getStyle('opacity'))).toBeLessThan(1);
  clock.pass(2000);
  await shows(tip).toBe(false);
  // A rest of the fading in the style would leave the tip transparent at its next show.
  expect(tip.el.dom.style.opacity).toBe('');
});

test.runIf(inChromium)('a tap shows the tip where there is no mouse, if it may', async () => {
  show(page);
  // Puts the mouse where it cannot bring the tip, so that only the tap can.
  await hover('away');
  const [tip, mute] = [make({ showOnTap: true }), make()];
  await touch([130, 110]);
  expect([tip.isVisible(), mute.isVisible()]).toEqual([true, false]);
  // Longer than the delay for hiding, as no mouse stays on the target after a tap.
  await wait(60);
  expect(tip.isVisible()).toBe(true);
  await touch([330, 310]);
  expect(tip.isVisible()).toBe(false);
});

test('code shows a tip beside an element, at a point, or for the pointer over whatever is its target now', () => {
  show(page);
  const tip = make({ anchor: 'left', autoHide: false });
  tip.show();
  const { right, top } = get('target').getRegion();
  expect([tip.getX() >= right, tip.getY()]).toEqual([true, top]);
  tip.showBy('away');
  expect(tip.getY()).toBe(300);
  tip.hide();
  // A bare point has nothing to point at, so the arrow is hidden.
  tip.showAt([20, 40]);
  expect([tip.getXY(), tip.anchorEl.isVisible()]).toEqual([[20, 40], false]);
  tip.showAt(-100, 40);
  // A place outside the window is moved back in, with 5 pixels left to the edge.
  expect(tip.getXY()).toEqual([5, 40]);
  tip.hide();

  const chart: any = make({ target: null, showDelay: 0, dismissDelay: 0 });
  const move = (pageX: number) => {
    const { dom } = get('target');
    // Code like that of a chart sets the target itself and hands over an event with just the
    // fields needed here.
    chart.target = get('target');
    chart.onTargetOver({ target: dom, relatedTarget: null, pointerType: 'mouse', getXY: () => [pageX, 105] });
  };
  move(110);
  move(120);
  // The second call counts, although its element is the same: 120 + 15 across and 105 + 18 down.
  expect(chart.getXY()).toEqual([135, 123]);
});

test('what is cut off at a region keeps its arrow within that', () => {
  show(page);
  const tip = make({ anchor: 'top' });
  tip.showBy('target');
  const { bottom } = tip.getRegion();
  tip.clipTo(new Region(0, 1000, bottom - 5, 0), 5);
  // The top inset is the region's top, 0, less that of the tip. It is negative and so leaves the
  // arrow above the tip visible. The sides are open by 100 pixels, and the last 5 at the bottom
  // are cut off.
  expect(tip.el.dom.style.clipPath).toBe(`inset(${-tip.getY()}px -100px 5px)`);
});

test('a plain tip is dragged by its title, and closing hides it', async () => {
  const tip = new Tip({ title: 'Title', html: 'Text', draggable: true, closable: true });
  tip.showAt(100, 100);
  await drag(tip.header.getTitle().el, 30, 20);
  expect(tip.getXY()).toEqual([130, 120]);
  await userEvent.click(tip.header.tools.close.el.dom);
  // Closing only hides the tip, so it can be shown again.
  expect([tip.isVisible(), tip.destroyed]).toEqual([false, false]);
});

test('a tip is as wide as its title', () => {
  const tip = make({ title: 'A title that is longer than the text', closable: true });
  tip.showAt([0, 0]);
  const { dom } = tip.header.titleCmp.textEl;
  // Nothing of the title is cut off, and the tip has not simply become very wide.
  expect([dom.scrollWidth - dom.clientWidth, tip.getWidth() < 500]).toEqual([0, true]);
});
