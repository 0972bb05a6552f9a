/*
 * Feeds pointer steps to the gesture recognisers and to `ClickRepeater`, and checks which taps,
 * presses and clicks come out. Most steps are made-up events with chosen times; tests that need
 * real fingers run in Chromium. The recognisers are shared by the tests and work in step with
 * animation frames, so a test either waits for a frame or switches that off. Fake timers stand in
 * where a result depends on waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ClickRepeater, type DovaEvent, get } from '../../src';
import { DoubleTap } from '../../src/event/gesture/DoubleTap';
import { gestures } from '../../src/event/publisher/GesturePublisher';
import { inChromium } from '../support/browser';
import { clock } from '../support/clock';
import { touch } from '../support/touch';

beforeEach(() => {
  document.body.innerHTML = `<div id="stage" style="position:absolute;left:0;top:0">
    <button id="b" style="width:100px;height:100px">b</button><button id="c">c</button>
    <div style="height:2000px"></div>
  </div>`;
});

afterEach(() => {
  vi.useRealTimers();
  get('stage')?.destroy();
  document.body.innerHTML = '';
  // Some tests end with a pointer still down, as the one for long presses does. Without the reset,
  // that sequence would run on into the next test.
  gestures.reset();
});

/** A pointer's step, with a time of its own. */
function point(type: string, id: string, x: number, time: number, init: PointerEventInit = {}): void {
  // `init` is spread last, so a test can replace any of the defaults, such as the button or the
  // kind of pointer.
  const event = new PointerEvent(type, {
    bubbles: true,
    cancelable: true,
    clientX: x,
    clientY: 5,
    buttons: type === 'pointerup' ? 0 : 1,
    pointerType: 'mouse',
    pointerId: 1,
    ...init,
  });
  // `timeStamp` can't be set through the constructor and is read-only, so an own property hides
  // it. Distances in time then don't depend on how fast the test runs.
  Object.defineProperty(event, 'timeStamp', { value: time });
  get(id).dom.dispatchEvent(event);
}

function press(id: string, x: number, time: number, init?: PointerEventInit): void {
  point('pointerdown', id, x, time, init);
  point('pointerup', id, x, time + 10, init);
}

function hear(...names: string[]): string[] {
  const seen: string[] = [];
  for (const name of names) {
    // Listening on the stage shows that gestures bubble, and the target's id tells where they were
    // made.
    get('stage').on(name, (event: DovaEvent) => void seen.push(`${event.type} ${event.target.id}`));
  }
  return seen;
}

/**
 * Pointer steps wait for an animation frame before they are recognised. This one is asked for
 * after them, so its callback comes later.
 */
const frame = () => new Promise(requestAnimationFrame);

test.runIf(inChromium)('fingers and the mouse make taps, and two of them a double tap', async () => {
  clock.stop();
  const seen = hear('tap', 'doubletap', 'singletap');
  // The test changes the very recogniser that the page uses, so the old limit is kept and put back
  // once both fingers are done.
  const pairs = gestures.recognizers.find((each) => each instanceof DoubleTap) as DoubleTap;
  const { maxDuration } = pairs;
  // However slow the fingers are here.
  pairs.maxDuration = 60_000;
  await touch([50, 50]);
  await touch([52, 50]);
  pairs.maxDuration = maxDuration;
  await expect.poll(() => seen).toEqual(['tap b', 'tap b', 'doubletap b']);
  seen.length = 0;
  await userEvent.click(get('c').dom);
  await expect.poll(() => seen).toEqual(['tap c', 'singletap c']);
});

test('taps of a busy page are all recognised, though they come within one frame', async () => {
  const seen = hear('tap', 'doubletap');
  press('b', 10, 1000);
  press('b', 14, 1100);
  await frame();
  expect(seen).toEqual(['tap b', 'tap b', 'doubletap b']);
  // What a listener does to the document doesn't change who hears of the tap.
  get('c').on('mouseup', () => get('c').dom.remove());
  press('c', 10, 2000);
  await frame();
  expect(seen.at(-1)).toBe('tap c');
});

const longTap = (id: string, x: number, time: number) => {
  point('pointerdown', id, x, time);
  point('pointerup', id, x, time + 400);
};
/**
 * The 8 pixels on the way are enough to make this no tap.
 */
const swipe = (id: string, x: number, time: number) => {
  point('pointerdown', id, x, time);
  point('pointermove', id, x + 8, time + 5);
  point('pointerup', id, x + 8, time + 10);
};

// A row holds a name, the steps and the events they must give. A press that fails to complete a
// pair can begin the next: with b pressed at 0, 60 and 62, the first two are too far apart, and
// the last two make the double tap. Pairs 100 ms apart count, while one 400 ms apart doesn't.
test.each<[string, [typeof press, id: string, x: number, time: number][], string[]]>([
  [
    'two targets',
    [
      [press, 'b', 0, 1000],
      [press, 'c', 20, 1100],
    ],
    [],
  ],
  [
    'two targets, and the second again',
    [
      [press, 'b', 0, 1000],
      [press, 'c', 20, 1100],
      [press, 'c', 40, 1200],
    ],
    ['doubletap c'],
  ],
  [
    'one place, then another twice',
    [
      [press, 'b', 0, 1000],
      [press, 'b', 60, 1100],
      [press, 'b', 62, 1200],
    ],
    ['doubletap b'],
  ],
  [
    'a swipe between',
    [
      [press, 'b', 0, 1000],
      [swipe, 'b', 0, 1050],
      [press, 'b', 60, 1100],
    ],
    [],
  ],
  [
    'too long a time',
    [
      [press, 'b', 0, 1000],
      [press, 'b', 0, 1400],
    ],
    [],
  ],
  ['a long press', [[longTap, 'b', 0, 1000]], ['singletap b']],
])('pairs of taps: %s', (_name, steps, expected) => {
  // These timers are never moved on, so a `singletap` that waits for one can't appear. The long
  // press gets its own without waiting.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const seen = hear('doubletap', 'singletap');
  // Steps are now handled while they are dispatched, so the loop needs no frames. The setting is
  // shared, and is put back before the expectation, which may throw.
  gestures.setAsync(false);
  for (const [step, id, x, time] of steps) {
    step(id, x, time);
  }
  gestures.setAsync(true);
  expect(seen).toEqual(expected);
});

test('no tap comes of a press that moves, of other buttons, or of one that a drag has taken', async () => {
  const seen = hear('tap', 'longpress');
  swipe('b', 10, 1);
  press('b', 10, 4, { button: 2 });
  // The swipe and the right button must be dealt with before the listener below is added, or its
  // claim could hide a wrong tap of theirs.
  await frame();
  get('b').on('mousemove', (event: DovaEvent) => event.claimGesture());
  point('pointerdown', 'b', 10, 6);
  // Just 2 pixels, against the 8 of a swipe, so here it is the claim that has to prevent the tap.
  point('pointermove', 'b', 12, 7);
  point('pointerup', 'b', 12, 8);
  await frame();
  expect(seen).toEqual([]);
});

test('a sequence ends with a button released out of sight, and survives a listener that fails', async () => {
  const report = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  get('b').on('tap', () => {
    throw new Error('no');
  });
  point('pointerdown', 'b', 10, 1);
  await frame();
  expect(gestures.isStarted).toBe(true);
  // A pen that only hovers has no part in it.
  point('pointermove', 'c', 12, 2, { buttons: 0, pointerType: 'pen', pointerId: 7 });
  await frame();
  expect(gestures.activeTouches.map(({ target }) => target.id)).toEqual(['b']);
  // A mouse that moves with no button down must have been released where the page couldn't see it.
  // That counts as the release: the tap is told, its listener throws, and the sequence must be
  // cleared all the same.
  point('pointermove', 'b', 12, 3, { buttons: 0 });
  await frame();
  expect([gestures.isStarted, gestures.activeTouches]).toEqual([false, []]);
  expect(report).toHaveBeenCalledOnce();
  report.mockRestore();
});

test('a press that stays is a long one', async () => {
  const seen = hear('longpress');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  point('pointerdown', 'b', 10, 1);
  // Animation frames are left real, so this still resolves. The press has to be taken up in a
  // frame before there is a timer to move on.
  await frame();
  vi.advanceTimersByTime(1000);
  expect(seen).toEqual(['longpress b']);
});

test('a held button clicks again and again while the pointer is over it', () => {
  // This fakes `Date` too, so the times noted below are exact.
  vi.useFakeTimers();
  const repeater = new ClickRepeater('b', { pressedCls: 'down' });
  const seen: string[] = [];
  const start = Date.now();
  for (const name of ['mousedown', 'click', 'mouseup']) {
    repeater.on(name, () => void seen.push(`${name} ${Date.now() - start}`));
  }
  point('pointerdown', 'b', 10, 1);
  vi.advanceTimersByTime(280);
  // The first repeat comes after 250 ms and the next 20 ms later; the one due at 290 is beyond the
  // 280 that have passed.
  expect(seen.splice(0)).toEqual(['mousedown 0', 'click 0', 'click 250', 'click 270']);
  point('pointerout', 'b', 10, 2, { relatedTarget: get('c').dom });
  vi.advanceTimersByTime(100);
  expect([seen.length, get('b').hasCls('down')]).toEqual([0, false]);
  point('pointerover', 'b', 10, 3);
  expect(get('b').hasCls('down')).toBe(true);
  // Released over another element, the press must still end. Both entries carry 280 + 100 = 380,
  // and the 100 ms that follow add no click.
  point('pointerup', 'c', 10, 4);
  vi.advanceTimersByTime(100);
  expect([seen, get('b').hasCls('down')]).toEqual([['click 380', 'mouseup 380'], false]);
  repeater.destroy();
});

test('a repeater ends its press when the pointer moves without a button', async () => {
  const repeater = new ClickRepeater('b', { delay: 20 });
  let clicks = 0;
  repeater.on('click', () => clicks++);
  const tell = (type: string, buttons: number) =>
    get('b').dom.dispatchEvent(new PointerEvent(type, { bubbles: true, buttons, pointerType: 'mouse' }));
  tell('pointerdown', 1);
  tell('pointermove', 1);
  await expect.poll(() => clicks).toBeGreaterThan(1);
  tell('pointermove', 0);
  // Zero means that no further click is waiting.
  expect(repeater.timer).toBe(0);
  repeater.destroy();
});

test('an accelerating repeater starts slowly and ends fast', () => {
  vi.useFakeTimers();
  const clicks: number[] = [];
  const start = Date.now();
  const repeater = new ClickRepeater('b', {
    accelerate: true,
    handler: () => clicks.push(Date.now() - start),
  });
  point('pointerdown', 'b', 10, 1);
  vi.advanceTimersByTime(12_100);
  // `slice(1)` shifts the list by one, so `clicks[i]` is the click before `time`. Clicks at 0,
  // 400, 719 and 986 give 400, 319 and 267.
  const waits = clicks.slice(1).map((time, i) => time - (clicks[i] as number));
  expect(waits.slice(0, 3)).toEqual([400, 319, 267]);
  expect(waits.at(-1)).toBe(10);
  repeater.destroy();
});

test.runIf(inChromium)(
  'a finger clicks on a repeater when it is lifted, or held there; a swipe only scrolls',
  async () => {
    clock.stop();
    const others = vi.fn();
    get('b').on('mousedown', others);
    const repeater = new ClickRepeater('b');
    const clicks = vi.fn();
    repeater.on('click', clicks);
    // The finger travels 80 pixels upwards. The plain listener hears its press, but the repeater
    // must not click.
    await touch([50, 90], [50, 70], [50, 40], [50, 10]);
    expect([clicks.mock.calls.length, others.mock.calls.length]).toEqual([0, 1]);
    await userEvent.hover(get('c').dom);
    await userEvent.hover(get('b').dom);
    expect(clicks).toHaveBeenCalledTimes(0);
    await touch([50, 50]);
    expect(clicks).toHaveBeenCalledTimes(1);
    point('pointerdown', 'b', 10, 1, { pointerType: 'touch' });
    // Just past the first wait of 250 ms, so the click comes while the finger is down. Lifting it
    // must not add a second one, hence 2 in total.
    clock.pass(260);
    point('pointerup', 'b', 10, 2, { pointerType: 'touch' });
    expect(clicks).toHaveBeenCalledTimes(2);
    clicks.mockClear();
    others.mockClear();
    repeater.setDisabled(true);
    await userEvent.click(get('b').dom);
    repeater.setDisabled(false);
    await userEvent.click(get('b').dom);
    // The plain listener hears both presses; the repeater misses the one made while it was
    // disabled.
    expect([clicks.mock.calls.length, others.mock.calls.length]).toEqual([1, 2]);
    // The button goes away in the middle of its own click, and the repeater must still be able to
    // finish and be destroyed afterwards.
    repeater.on('click', () => void get('b').destroy());
    await userEvent.click(get('b').dom);
    repeater.destroy();
  },
);
