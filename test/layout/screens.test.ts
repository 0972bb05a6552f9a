import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { DovaWindow, Panel } from '../../src';
import { numbersFrom } from '../support/random';
import { findFaults, makeScreen } from './screens';

// Room for all that is in them, so that nothing has a reason to be cut off.
beforeAll(() => page.viewport(2600, 2200));
afterAll(() => page.viewport(1000, 700));

test('random screens show all their widgets, each in its place, where it stays', () => {
  const warn = vi.spyOn(console, 'warn');
  for (let seed = 1; seed <= 60; seed++) {
    const config = makeScreen(numbersFrom(seed));
    const view =
      config.wtype === 'window'
        ? new DovaWindow(config).show()
        : new Panel({ ...config, renderTo: document.body });
    expect(findFaults(view), `screen ${seed}: ${JSON.stringify(config)}`).toEqual([]);
    view.destroy();
  }
  expect(warn).not.toHaveBeenCalled();
});
