import { vi } from 'vitest';

/** For what waits until a page has been loaded, module by module. */
export const whileLoading = { timeout: 240_000 };

/**
 * The time of timers, in the hands of a test: however slow the machine is, a delay ends when the test says so. Frames,
 * input and the network go on by themselves. What the next test gets runs again.
 */
export const clock = {
  stop(): void {
    vi.useFakeTimers({
      toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
    });
  },
  pass(milliseconds: number): void {
    vi.advanceTimersByTime(milliseconds);
  },
};
