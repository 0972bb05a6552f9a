import { afterEach, beforeAll, beforeEach, expect, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { registeredNames } from '../../src/core/registry';
import '../../theme/base/index.scss';

/** How many listen to each event of the page. */
function countGlobalListeners(): Record<string, number> {
  const events: Record<string, { list: unknown[] }> = registeredNames.get('Dova.GlobalEvents')?.events ?? {};
  const counts = Object.entries(events).map(([name, { list }]) => [name, list.length] as const);
  return Object.fromEntries(counts.filter(([, count]) => count));
}

const getComponents = (): any[] => registeredNames.get('Dova.ComponentManager')?.getAll() ?? [];

let listenersBefore: Record<string, number>;

// Files share a page, and the one before has left the pointer anywhere.
beforeAll(() => userEvent.hover(document.documentElement, { position: { x: 999, y: 699 }, force: true }));

beforeEach(() => {
  listenersBefore = countGlobalListeners();
});

// What a test has made goes with it, and takes its listeners along.
afterEach(() => {
  vi.useRealTimers();
  registeredNames.get('Dova.tip.QuickTipManager')?.destroy();
  for (const component of getComponents()) {
    if (!component.destroyed) {
      component.destroy();
    }
  }
  expect(getComponents().map(({ id }) => id)).toEqual([]);
  expect(countGlobalListeners()).toEqual(listenersBefore);
});
