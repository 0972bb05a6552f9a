import { vi } from 'vitest';
import { clock } from '../../support/clock';
import { numbersFrom } from '../../support/random';
import { pick } from './choices';
import { Scene } from './Scene';
import { rest, steps } from './steps';

interface Series {
  faults: string[];
  /** What was done, to be read by people. */
  log: string[];
  /** Numbers of the steps in which there was something to do. */
  done: number[];
}

/** Numbers for a step of a series. Neither seeds nor steps that follow each other choose alike. */
function numbersFor(seed: number, step: number): (below: number) => number {
  let mixed = Math.imul(seed, 0x2c1b3c6d) ^ Math.imul(step + 1, 0x297a2d39);
  mixed = Math.imul(mixed ^ (mixed >>> 15), 0x2c1b3c6d);
  return numbersFrom((mixed ^ (mixed >>> 13)) >>> 1);
}

/** Has a clerk do these steps of a series, until something is wrong. */
async function play(seed: number, numbers: readonly number[]): Promise<Series> {
  vi.useRealTimers();
  clock.stop();
  const scene = new Scene(numbersFor(seed, 0));
  const { ledger, panel, about } = scene;
  const log = [`seed ${seed}: ${about}`];
  const done: number[] = [];
  let faults: string[] = [];
  clock.pass(100);
  for (const step of numbers) {
    const { failures } = scene;
    scene.random = numbersFor(seed, step);
    scene.deeds = [];
    // There is nothing else to do before an order is selected.
    await steps[scene.order ? pick(scene.random, Object.keys(steps)) : 'select']?.(scene);
    if (scene.deeds.length) {
      done.push(step);
      log.push(scene.deeds.join(', '));
    }
    if (scene.failures > failures) {
      ledger.doubt();
    }
    faults = [...scene.faults, ...ledger.findFaults(false)];
    if (!faults.length && (step % 10 === 0 || step === numbers.at(-1))) {
      await rest(scene);
      log.push('rests');
      if (scene.failures > failures) {
        ledger.doubt();
      }
      faults = [
        ...scene.faults,
        ...scene.findUnsaved(),
        ...ledger.findFaults(true),
        ...scene.findWrongTexts(),
      ];
    }
    if (faults.length) {
      break;
    }
  }
  panel.destroy();
  return { faults, log, done };
}

const kindOf = ([fault = '']: string[]) =>
  fault.replace(/ of \d+/, '').replace(/ (is|shows|has|to) .*/, ' $1');

/** Leaves out what isn't needed for the first fault of a series. */
async function shorten(seed: number, whole: Series): Promise<Series> {
  let series = whole;
  for (let size = Math.ceil(whole.done.length / 2); size; size >>= 1) {
    for (let end = series.done.length; end > 0; end -= size) {
      const fewer = series.done.filter((_, index) => index < end - size || index >= end);
      const shorter = await play(seed, fewer);
      if (kindOf(shorter.faults) === kindOf(series.faults)) {
        series = shorter;
      }
    }
  }
  return series;
}

/** Plays a series. One that goes wrong comes back with no more steps than that takes. */
export async function playSeries(seed: number, count: number): Promise<Series> {
  const series = await play(
    seed,
    Array.from({ length: count }, (_, index) => index + 1),
  );
  return series.faults.length ? shorten(seed, series) : series;
}
