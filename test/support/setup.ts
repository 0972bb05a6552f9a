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

// A button on either side of the page stops who leaves it by the Tab key. Nobody goes on from there to the bars of the
// browser, from which the next test may not get the focus back. The buttons outlive the frame of a file, and so do their
// handlers.
const { body } = (window.top as Window).document;
const edge = (isAway: string) =>
  `<button data-edge style="position: absolute; opacity: 0; pointer-events: none"
    onkeydown="event.key === 'Tab' && ${isAway} && event.preventDefault()"></button>`;
if (!body.querySelector('[data-edge]')) {
  body.insertAdjacentHTML('afterbegin', edge('event.shiftKey'));
  body.insertAdjacentHTML('beforeend', edge('!event.shiftKey'));
}
// The first press of the Tab key goes to the first field.
window.focus();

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
