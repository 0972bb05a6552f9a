/*
 * Sends pointer steps and typed keys to a small stage and checks what the gestures,
 * `ClickRepeater`, `KeyMap` and `KeyNav` make of them. Pointer steps are made-up events with times
 * of their own, and recognised taps are read after an animation frame. Keys are typed through the
 * browser into a focused input, and what a key handler lets through is seen by listening on the
 * stage around it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ClickRepeater, type DovaEvent, get, KeyMap, KeyNav } from '../../src';
import { gestures } from '../../src/event/publisher/Gesture';

beforeEach(() => {
  document.body.innerHTML =
    '<div id="stage"><button id="b">x</button><button id="c">y</button><input id="in"></div>';
});

afterEach(() => {
  get('stage')?.destroy();
  document.body.innerHTML = '';
  // The recognisers outlive the stage, so what they remember of a press must not reach the next
  // test.
  gestures.reset();
});

/** A pointer's step, with a time of its own. */
function point(type: string, id: string, x: number, time: number, init: PointerEventInit = {}): void {
  const buttons = type === 'pointerup' ? 0 : 1;
  const event = new PointerEvent(type, {
    bubbles: true,
    cancelable: true,
    clientX: x,
    clientY: 5,
    buttons,
    pointerType: 'mouse',
    pointerId: 1,
    ...init,
  });
  // An own property hides the read-only `timeStamp`, so the gap between taps is the one written in
  // the test.
  Object.defineProperty(event, 'timeStamp', { value: time });
  get(id).dom.dispatchEvent(event);
}

function hear(...names: string[]): string[] {
  const seen: string[] = [];
  for (const name of names) {
    get('stage').on(name, (event: DovaEvent) => void seen.push(`${event.type} ${event.target.id}`));
  }
  return seen;
}

const frame = () => new Promise(requestAnimationFrame);

test('taps of a busy page are all recognised, though they come within one frame', async () => {
  const seen = hear('tap', 'doubletap');
  point('pointerdown', 'b', 10, 1000);
  point('pointerup', 'b', 10, 1050);
  point('pointerdown', 'b', 14, 1100);
  point('pointerup', 'b', 14, 1200);
  await frame();
  expect(seen).toEqual(['tap b', 'tap b', 'doubletap b']);
});

test('a pair on two targets is none, and its second tap may begin the next', async () => {
  const seen = hear('doubletap');
  // The tap at 1100 doesn't pair with the one on b, but it stays as the first half of a new pair,
  // which the tap at 1200 completes. Were it dropped, no double tap would come.
  for (const [id, x, time] of [
    ['b', 0, 1000],
    ['c', 20, 1100],
    ['c', 40, 1200],
  ] as const) {
    point('pointerdown', id, x, time);
    point('pointerup', id, x, time + 10);
  }
  await frame();
  expect(seen).toEqual(['doubletap c']);
});

test('a press that moves or uses another button is no tap; a drag takes all gestures', async () => {
  const seen = hear('tap');
  point('pointerdown', 'b', 10, 1);
  point('pointermove', 'b', 20, 2);
  point('pointerup', 'b', 20, 3);
  point('pointerdown', 'b', 10, 4, { button: 2 });
  point('pointerup', 'b', 10, 5, { button: 2 });
  // Lets the first two presses be judged before the claiming listener exists.
  await frame();
  get('b').on('mousemove', (event: DovaEvent) => event.claimGesture());
  point('pointerdown', 'b', 10, 6);
  // Here the press is taken up before the move, so the claim falls on a sequence that has already
  // begun.
  await frame();
  point('pointermove', 'b', 12, 7);
  point('pointerup', 'b', 12, 8);
  await frame();
  expect(seen).toEqual([]);
});

test('a held button clicks again and again, and stops when the press is cancelled', () => {
  vi.useFakeTimers();
  const others = vi.fn();
  get('b').on('mousedown', others);
  const repeater = new ClickRepeater('b', { pressedCls: 'down' });
  const clicks: number[] = [];
  const start = Date.now();
  repeater.on('click', () => void clicks.push(Date.now() - start));
  point('pointerdown', 'b', 10, 1);
  vi.advanceTimersByTime(300);
  // One click at once, one after 250 ms, then one each 20 ms: 250, 270, 290.
  expect(clicks).toEqual([0, 250, 270, 290]);
  expect(get('b').hasCls('down')).toBe(true);
  point('pointercancel', 'b', 10, 2);
  vi.advanceTimersByTime(300);
  expect([clicks.length, get('b').hasCls('down')]).toEqual([4, false]);
  repeater.disable();
  point('pointerdown', 'b', 10, 3);
  repeater.enable();
  point('pointerdown', 'b', 10, 4);
  // The press at 3 falls while the repeater is disabled and the one at 4 after it, so the four
  // clicks become five. The plain listener hears all three presses.
  expect([clicks.length, others.mock.calls.length]).toEqual([5, 3]);
  repeater.destroy();
  vi.useRealTimers();
});

test('key maps know keys by code, character and modifiers', async () => {
  const seen: string[] = [];
  const map = new KeyMap({
    target: 'in',
    binding: [
      { key: 'c', ctrl: true, fn: () => seen.push('copy') },
      { key: [38, 'q'], handler: () => seen.push('up'), defaultEventAction: 'stopEvent' },
      { key: /\d/, fn: (code: number) => seen.push(`digit ${code}`) },
    ],
  });
  get('in').focus();
  // The first c lacks Ctrl and does nothing. The up arrow matches by its code 38, and 7 matches
  // the pattern as a character, though the handler gets its code, 55.
  await userEvent.keyboard('c{Control>}c{/Control}{ArrowUp}7');
  expect(seen).toEqual(['copy', 'up', 'digit 55']);
  // Read when a key arrives, so it works on a map already in use. The target is itself an input,
  // so the next 7 is ignored.
  map.ignoreInputFields = true;
  await userEvent.keyboard('7');
  expect(seen.length).toBe(3);
  map.destroy();
});

test('key navigation stops what it handles, unless the handler says true', async () => {
  const passed: string[] = [];
  const scope = { name: 'scope' };
  const nav = new KeyNav('in', {
    scope,
    enter(this: typeof scope) {
      passed.push(this.name);
    },
    esc: () => true,
    113: { fn: () => passed.push('f2'), ctrl: true },
  });
  get('stage').on('keydown', (event: DovaEvent) => void passed.push(event.browserEvent.key));
  get('in').focus();
  await userEvent.keyboard('{Enter}{Escape}{F2}{Control>}{F2}{/Control}');
  // Enter is missing because it was stopped. Escape gets through since its handler returns true,
  // and the first F2 since its binding wants Ctrl.
  expect(passed).toEqual(['scope', 'Escape', 'F2', 'Control', 'f2']);
  nav.destroy();
});
