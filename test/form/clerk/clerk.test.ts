import { expect, test } from 'vitest';
import { playSeries } from './series';

// VITE_SEEDS=7 plays another series, VITE_SEEDS=100-400 many of them, VITE_FIELDS=due,carrier with these fields only.
const [first = 1, last = first] = (import.meta.env.VITE_SEEDS ?? '1-10').split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);

test.each(seeds)(
  'records have what a clerk has entered for them, and nothing else has changed (%i)',
  async (seed) => {
    const { faults, log } = await playSeries(seed, 60);
    expect(faults, [...log, ...faults].join('\n')).toEqual([]);
  },
);
