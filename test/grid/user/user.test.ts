import { expect, test, vi } from 'vitest';
import { Dova } from '../../../src';
import { numbersFrom } from '../../support/random';
import { findFaults } from './faults';
import { makeScene, pick } from './panels';
import { steps } from './steps';

const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

test.each([26, 44, 54, 122, 163, 204, 207, 208])(
  'whatever people do with a grid, it shows its records (%i)',
  async (seed) => {
    const warn = vi.spyOn(console, 'warn');
    // Seeds that follow each other would choose alike.
    const random = numbersFrom(Math.imul(seed, 0x2c1b3c6d) >>> 1);
    const scene = makeScene(random);
    const { panel } = scene;
    const log: string[] = [];
    for (let step = 0; step < 20; step++) {
      const hadFocus = panel.el.contains(document.activeElement);
      const name = pick(random, Object.keys(steps));
      const answer = await steps[name]?.(scene);
      log.push(`${name} ${answer}`);
      await frame();
      // Headers, cells and scroll bars are together once all of them have come to rest.
      await expect.poll(() => Dova.isScrolling).toBe(false);
      await expect.poll(() => findFaults(panel), { message: log.join('\n') }).toEqual([]);
      const keepsFocus = hadFocus && !/Tab/.test(`${answer}`) && panel.isVisible() && !panel.collapsed;
      expect(keepsFocus && document.activeElement === document.body, log.join('\n')).toBe(false);
    }
    // Before its halves, which can't do without each other.
    panel.destroy();
    expect(warn).not.toHaveBeenCalled();
  },
);
