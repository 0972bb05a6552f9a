import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DelayedTask, Dova, FunctionUtil, TaskRunner } from '../../src/core';
import { idleHook } from '../../src/core/TaskRunner';
import { asap, defer } from '../../src/core/timers';

beforeEach(() => {
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'performance', 'requestAnimationFrame', 'Date'],
  });
});
afterEach(() => {
  vi.useRealTimers();
});

test('a delayed task is put off by each call, or keeps its first time', () => {
  const call = vi.fn();
  for (const [cancelOnDelay, time] of [
    [true, 200],
    [false, 100],
  ] as const) {
    const task = new DelayedTask(call, null, [], cancelOnDelay);
    call.mockClear();
    task.delay(100, null, null, [1]);
    vi.advanceTimersByTime(50);
    task.delay(100, null, null, [2]);
    vi.advanceTimersByTime(49);
    expect(call).not.toHaveBeenCalled();
    vi.advanceTimersByTime(time - 99);
    expect(call.mock.calls).toEqual([[2]]);
  }
});

test('deferred, buffered, throttled and frame calls', () => {
  const call = vi.fn();
  expect([defer(call, 0, null, [1]), call.mock.calls]).toEqual([0, [[1]]]);
  call.mockClear();
  const buffered = FunctionUtil.createBuffered(call, 100);
  buffered(1);
  vi.advanceTimersByTime(90);
  buffered(2);
  vi.advanceTimersByTime(100);
  expect(call.mock.calls).toEqual([[2]]);
  call.mockClear();
  const throttled = FunctionUtil.createThrottled(call, 100);
  for (let i = 0; i < 5; i++) {
    throttled(i);
    vi.advanceTimersByTime(30);
  }
  vi.advanceTimersByTime(100);
  expect(call.mock.calls).toEqual([[0], [3], [4]]);
  throttled(5);
  throttled.cancel();
  vi.advanceTimersByTime(100);
  expect(call).toHaveBeenCalledTimes(3);
  throttled(6);
  expect(call).toHaveBeenLastCalledWith(6);
  call.mockClear();
  const framed = FunctionUtil.createAnimationFrame(call);
  framed(1);
  framed(2);
  vi.advanceTimersByTime(20);
  expect(call.mock.calls).toEqual([[2]]);
});

test('calls for the next turn go through what the page installed to run them', () => {
  const calls: unknown[] = [];
  const scope = {};
  Dova.elevateFunction = (...given: unknown[]) => calls.push(given);
  try {
    asap(defer, scope, [1]);
    clearTimeout(asap(defer));
    expect(calls).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(calls).toEqual([[defer, scope, [1]]]);
  } finally {
    delete Dova.elevateFunction;
  }
});

test('tasks repeat, end, restart themselves and survive each other', () => {
  const runner = new TaskRunner();
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  const idle = vi.fn();
  idleHook.fire = idle;
  const stopped = vi.fn();
  const counted = vi.fn();
  runner.start({ run: counted, interval: 1000, duration: 5000, onStop: stopped });
  runner.start({
    run() {
      throw new Error('broken');
    },
    interval: 1500,
    repeat: 2,
  });
  const once = runner.newTask({ run: vi.fn(), interval: 1000, repeat: 1, fireIdleEvent: false });
  once.start();
  vi.advanceTimersByTime(500);
  once.start();
  vi.advanceTimersByTime(999);
  expect(once.run).not.toHaveBeenCalled();
  vi.advanceTimersByTime(10_000);
  expect([once.run, stopped, reported].map((each) => vi.mocked(each).mock.calls.length)).toEqual([1, 1, 2]);
  expect(counted.mock.calls).toEqual([[1], [2], [3], [4], [5]]);
  expect(idle).toHaveBeenCalled();

  const ownEnd = vi.fn();
  const self = runner.newTask({ run: () => self.stop(), interval: 10, repeat: 1, onStop: ownEnd });
  self.start();
  vi.advanceTimersByTime(50);
  expect(ownEnd).toHaveBeenCalledTimes(1);

  // What a task does to others that are due at the same time holds at once.
  const [putOff, dropped] = [vi.fn(), vi.fn()].map((run) => runner.newTask({ run, interval: 30, repeat: 1 }));
  runner.start({
    run() {
      putOff?.restart();
      dropped?.stop();
    },
    interval: 30,
    repeat: 1,
  });
  putOff?.start();
  dropped?.start();
  vi.advanceTimersByTime(59);
  expect(putOff?.run).not.toHaveBeenCalled();
  vi.advanceTimersByTime(100);
  expect(putOff?.run).toHaveBeenCalledTimes(1);
  expect(dropped?.run).not.toHaveBeenCalled();
  expect(vi.getTimerCount()).toBe(0);
  idleHook.fire = undefined;
  reported.mockRestore();
});
