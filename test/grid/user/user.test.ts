import { expect, test, vi } from 'vitest';
import { Dova } from '../../../src';
import { getSeeds, numbersFrom } from '../../support/random';
import { findFaults } from './faults';
import { makeScene, pick, type Scene } from './panels';
import { steps } from './steps';
import { findTypingFaults, startTyping, takeStep } from './typing';
import { editInUpheaval } from './upheaval';

const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

/** Seeds that follow each other would choose alike. */
const randomFrom = (seed: number) => numbersFrom(Math.imul(seed, 0x2c1b3c6d) >>> 1);

/** Has somebody take some steps, each of which says what it was. Nothing may be wrong after any of them. */
async function play(
  { panel }: Scene,
  count: number,
  take: () => Promise<string>,
  findMore: () => string[] = () => [],
): Promise<void> {
  const warn = vi.spyOn(console, 'warn');
  const log: string[] = [];
  for (let step = 0; step < count; step++) {
    const hadFocus = panel.el.contains(document.activeElement);
    log.push(await take());
    await frame();
    // Headers, cells and scroll bars are together once all of them have come to rest.
    await expect.poll(() => Dova.isScrolling).toBe(false);
    const faults = () => [...findMore(), ...findFaults(panel)];
    await expect.poll(faults, { message: log.join('\n') }).toEqual([]);
    const keepsFocus = hadFocus && !/Tab/.test(`${log.at(-1)}`) && panel.isVisible() && !panel.collapsed;
    expect(keepsFocus && document.activeElement === document.body, log.join('\n')).toBe(false);
  }
  // Before its halves, which can't do without each other.
  panel.destroy();
  expect(warn).not.toHaveBeenCalled();
}

test.each([26, 44, 54, 122, 163, 204, 207, 208])(
  'whatever people do with a grid, it shows its records (%i)',
  async (seed) => {
    const scene = makeScene(randomFrom(seed));
    await play(scene, 20, async () => {
      const name = pick(scene.random, Object.keys(steps));
      return `${name} ${await steps[name]?.(scene)}`;
    });
  },
);

test.each([3, 4, 16, 24, 31, 43, 57, 65])(
  'whatever happens to the rows, what is typed arrives (%i)',
  async (seed) => {
    const scene = makeScene(randomFrom(seed), 'cellediting');
    const typist = startTyping(scene);
    await play(
      scene,
      25,
      () => takeStep(typist),
      () => findTypingFaults(typist),
    );
  },
);

test.each(getSeeds('1-6'))(
  'whatever an edit sets off, the focus is where people go on (%i)',
  async (seed) => {
    const scene = makeScene(randomFrom(seed), 'cellediting');
    const faults: string[] = [];
    await play(
      scene,
      8,
      async () => {
        const step = await editInUpheaval(scene);
        faults.push(...step.faults);
        return step.story;
      },
      () => faults,
    );
  },
);
