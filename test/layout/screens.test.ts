/*
 * Lays out screens built from seeds and looks for faults in them, then changes such screens step
 * by step. After a step the view must keep its places when laid out again, and must match a view
 * made anew from the config that was changed along with it. A seed decides both the screen and its
 * steps, so a failure can be repeated.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { DovaWindow, Panel } from '../../src';
import { numbersFrom } from '../support/random';
import { findDifference, findFaults, makeScreen, placesOf } from './screens';
import { changeScreen, makeCramped } from './steps';

// Room for all that is in them, so that nothing has a reason to be cut off.
beforeAll(() => page.viewport(2600, 2200));
afterAll(() => page.viewport(1000, 700));

/**
 * Works on a copy, because the same config is printed on failure and used for a second view. The
 * element to render to is added after copying, as elements can't be cloned.
 */
const show = (config: Record<string, any>): any =>
  config.wtype === 'window'
    ? new DovaWindow(structuredClone(config)).show()
    : new Panel({ ...structuredClone(config), renderTo: document.body });

test('random screens show all their widgets, each in its place, where it stays', () => {
  const warn = vi.spyOn(console, 'warn');
  for (let seed = 1; seed <= 60; seed++) {
    const config = makeScreen(numbersFrom(seed));
    const view = show(config);
    expect(findFaults(view), `screen ${seed}: ${JSON.stringify(config)}`).toEqual([]);
    view.destroy();
  }
  expect(warn).not.toHaveBeenCalled();
});

/** Without the tabs, which stay where people have scrolled them, and what an owner hides. */
const steadyPlacesOf = (view: any) => placesOf(view).filter((place) => !/ > tab \d+:| 0 0$/.test(place));

test('a screen looks the same however it came about', { timeout: 300_000 }, () => {
  const warn = vi.spyOn(console, 'warn');
  for (let seed = 1; seed <= 120; seed++) {
    const random = numbersFrom(seed);
    const screen = makeCramped(random, makeScreen(random));
    const view = show(screen);
    const history = [`screen ${seed} is made`];
    for (let count = 0; count < 10; count++) {
      history.push(changeScreen(random, view, screen));
      const places = steadyPlacesOf(view);
      view.updateLayout();
      expect(
        findDifference(places, steadyPlacesOf(view)),
        `${history.join(', ')}, laid out again`,
      ).toBeNull();
      // The new view has to stand where the old one stood, so the old one gives up its room until
      // the comparison is done.
      view.el.dom.style.display = 'none';
      const anew = show(screen);
      expect(findDifference(steadyPlacesOf(anew), places), `${history.join(', ')}, made anew`).toBeNull();
      anew.destroy();
      view.el.dom.style.display = '';
    }
    view.destroy();
  }
  expect(warn).not.toHaveBeenCalled();
});
