import { expect, test } from 'vitest';
import { getSeeds } from '../../support/random';
import { playSeries } from './series';

// VITE_FIELDS=due,carrier plays with these fields only, VITE_PLACE=cells in one place: form, cells or row.
test.each(getSeeds('1-10'))(
  'records have what a clerk has entered for them, and nothing else has changed (%i)',
  async (seed) => {
    const { faults, log } = await playSeries(seed, 60);
    expect(faults, [...log, ...faults].join('\n')).toEqual([]);
  },
);
