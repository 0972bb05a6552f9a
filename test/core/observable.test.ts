/*
 * Checks the event system: the order of listeners, vetoes, timing, suspension, handlers given by
 * name, and the ways events travel between objects. A listener vetoes by returning exactly false,
 * which `fireEvent` passes on, so the logging listeners may return numbers freely. `hasListeners`
 * is checked along the way, since it holds the count by which others can tell whether firing is
 * worth while. Time is faked for each test, so delays pass only when a test moves the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { define, Evented, Observable } from '../../src/core';
import { countInterest } from '../../src/core/Observable';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  // Left in place, the faked clock would stop the timers of whatever runs next.
  vi.useRealTimers();
});

test('listeners run by priority and may veto; a destroyed listener is silent', () => {
  const source = new Observable();
  const log: string[] = [];
  source.on('save', () => log.push('plain'));
  // The names of events ignore case: `SAVE`, `save` and `Save` are one event.
  source.on('SAVE', () => log.push('first'), null, { priority: 2000 });
  // `order` is also the name of a listener option; with a function as its value it is taken as an
  // event.
  source.on({ order: () => log.push('an option by its name') });
  source.fireEvent('order');
  expect(log.splice(0)).toEqual(['an option by its name']);
  // `destroyable` makes `on` return a handle that removes just these listeners.
  const handle = source.on({ save: () => log.push('last'), destroyable: true, priority: -1 });
  expect([source.fireEvent('Save'), log]).toEqual([true, ['first', 'plain', 'last']]);
  handle?.destroy();
  // Priority 1 lies between 2000 and the default, so `first` still runs and `plain` is cut off by
  // the veto. The count is 3, as `last` has gone with its handle.
  source.on('save', () => false, null, { priority: 1 });
  log.length = 0;
  expect([source.fireEvent('save'), log, source.hasListeners.save]).toEqual([false, ['first'], 3]);
  source.clearListeners();
  expect([source.fireEvent('save'), source.hasListeners.save]).toEqual([true, undefined]);
});

test('a firing keeps to the list as it stood, without those removed meanwhile', () => {
  const source = new Observable();
  const log: string[] = [];
  const second = () => log.push('second');
  source.on('go', () => {
    // Removed during the firing, `second` is not called although its turn was still to come. The
    // one added on the next line has to wait for another firing.
    source.un('go', second);
    source.on('go', () => log.push('new'));
    log.push('first');
  });
  source.on('go', second);
  source.fireEvent('go');
  expect(log).toEqual(['first']);
});

test('single, delayed, buffered and prefixed calls', () => {
  const source = new Observable();
  const log: unknown[][] = [];
  const add = (...args: unknown[]) => log.push(args);
  // `single` takes effect when the event fires, not when the delay has passed, so the second
  // firing 10 ms too early finds no listener. `args` come before the arguments of the event.
  source.on('once', add, null, { single: true, delay: 10, args: ['x'] });
  source.fireEvent('once', 1);
  source.fireEvent('once', 2);
  vi.advanceTimersByTime(20);
  expect([log, source.hasListeners.once]).toEqual([[['x', 1]], undefined]);

  log.length = 0;
  // Each firing starts the wait anew. The last comes at 200 ms and is due at 500; the loop ends at
  // 300, so 199 more are too few and one more brings the single call, with `c`.
  source.on('type', add, null, { buffer: 300 });
  for (const key of ['a', 'b', 'c']) {
    source.fireEvent('type', key);
    vi.advanceTimersByTime(100);
  }
  vi.advanceTimersByTime(199);
  expect(log).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(log).toEqual([['c']]);

  source.fireEvent('type', 'late');
  // Destroying the source drops the call that is still waiting.
  source.destroy();
  vi.advanceTimersByTime(500);
  expect(log).toHaveLength(1);
});

test('suspension nests, for all events and for single ones', () => {
  const source = new Observable();
  const heard = vi.fn();
  source.on({ a: heard, b: heard });
  source.suspendEvents();
  source.suspendEvents();
  source.resumeEvents();
  // Suspended twice and resumed once, the source is still silent, and this event is lost rather
  // than kept for later.
  source.fireEvent('a');
  source.resumeEvents();
  source.suspendEvent('a', 'b');
  source.resumeEvent('b');
  // Only `b` was resumed, so `a` stays unheard although the source as a whole is active.
  source.fireEvent('a');
  source.fireEvent('b', 1);
  expect(heard.mock.calls).toEqual([[1]]);
});

test('handlers by name are found when the event comes', () => {
  class Panel extends Evented {
    static {
      // `scope: 'this'` stands for the instance, as there is none yet when the class is defined.
      define(this, null, { config: { title: '' }, listeners: { a: 'onA', scope: 'this' } });
    }
    declare got?: string;
    onA(value: string) {
      this.got = value;
    }
  }
  const panel = new Panel();
  panel.fireEvent('a', 'x');
  const scope = { hear: vi.fn() };
  // The name is looked up on the given scope, not on the panel.
  panel.on('a', 'hear', scope);
  panel.fireEvent('a', 'y');
  expect([panel.got, scope.hear.mock.calls]).toEqual(['y', [['y']]]);
  // An event may be called like an option.
  panel.on({ order: 'hear', scope });
  panel.fireEvent('order', 'z');
  expect(scope.hear.mock.lastCall).toEqual(['z']);
  // Registering an unknown name is no error; that shows only when the event fires.
  panel.on('b', 'missing');
  const last = vi.fn();
  panel.on('b', last);
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  // Who is asked for consent and fails hasn't given it.
  panel.on('beforeb', 'missing');
  // A failing listener of a `before` event counts as a veto. For another event the error is
  // reported, the next listener runs, and the result stays true.
  expect([panel.fireEvent('beforeb'), panel.fireEvent('b'), last.mock.calls.length]).toEqual([
    false,
    true,
    1,
  ]);
  expect(String(reported.mock.calls[0])).toContain('missing');
  reported.mockRestore();
});

test('listeners of an instance, of its class and of the parents are all heard, parents first', () => {
  const seen: string[] = [];
  const tell = (text: string) => () => void seen.push(text);
  const Parent: any = define(null, { extend: 'Dova.util.Observable', listeners: { a: tell('parent') } });
  const Child = define(null, { extend: Parent, listeners: { a: tell('child'), b: tell('child b') } });
  // Null adds nothing and takes nothing away: the parent's listener is still heard.
  const Silent = define(null, { extend: Parent, listeners: null });
  for (const listeners of [{ a: tell('own') }, { b: tell('own b') }, null, undefined]) {
    const instance = new Child({ listeners });
    instance.fireEvent('a');
    instance.fireEvent('b');
    seen.push('-');
  }
  new Silent().fireEvent('a');
  expect(seen.join(' ')).toBe(
    'parent child own child b - parent child child b own b - parent child child b - parent child child b - parent',
  );
});

test('what an object listens to on others ends with it, relays included', () => {
  const store = new Observable();
  const view = new Observable();
  const heard = vi.fn(() => false);
  // Options beside the handlers hold for all of them, so `load` and `add` are each heard once at
  // most.
  view.mon(store, { load: heard, add: heard, single: true });
  const relay = view.relayEvents(store, ['beforeload']);
  view.on('beforeload', heard);
  // The veto comes from a listener on the view and travels back through the relay to the store.
  expect(store.fireEvent('beforeload', 'args')).toBe(false);
  store.fireEvent('load');
  // `load` was single and has gone; `add` and the relay are left.
  expect([heard.mock.calls, view.managedListeners?.length]).toEqual([[['args'], []], 2]);
  relay.destroy();
  expect(store.fireEvent('beforeload')).toBe(true);
  view.destroy();
  expect([store.hasListeners.add, store.hasListeners.load]).toEqual([undefined, undefined]);
  // The array gives the range of arguments to pass on: from position 1, `a` is dropped and `b`
  // remains.
  expect(new Observable({ listeners: { x: heard } }).createRelayer('x', [1])('a', 'b')).toBe(false);
  expect(heard).toHaveBeenLastCalledWith('b');
});

test('events bubble, and their vetoes come back', () => {
  const make = (parent?: Observable) =>
    new Observable({ getBubbleTarget: () => parent, bubbleEvents: parent ? ['change'] : undefined });
  const top = make();
  // Has a bubble target but names no events, and the event from below passes through it all the
  // same.
  const middle = new Observable({ getBubbleTarget: () => top });
  const low = make(middle);
  const heard = vi.fn(() => false);
  top.on('change', heard);
  // Counts 1 without a listener of its own; otherwise code that looks here before firing would
  // skip an event that `top` waits for.
  expect(low.hasListeners.change).toBe(1);
  expect([low.fireEvent('change', 5), heard.mock.calls]).toEqual([false, [[5]]]);
});

test('somebody else may want the events of all instances of a class', () => {
  class Button extends Observable {
    static {
      define(this, null, {});
    }
  }
  const button = new Button();
  button.on('other', () => {});
  // Reaches a button that exists already and has its own listeners, but not the parent class. The
  // interest is a count, so each 1 has to be matched by a -1.
  countInterest(Button, 'click', 1);
  expect([button.hasListeners.click, new Observable().hasListeners.click]).toEqual([1, undefined]);
  countInterest(Button, 'click', -1);
  expect(button.hasListeners.click).toBeUndefined();
});
