/*
 * Holds a table of actions, each with a way to time it on a grid, a way to time it on a table made
 * by hand, and an aim. Nothing is built or timed until one of these functions is called; each call
 * then makes a new store and grid, or a new table, over the one shared array of rows. The changes
 * go through timeChange, which lets the page rest first, while "shown" times the making itself.
 */
import { Store } from '../../src';
import { timeFrame } from '../compare';
import { makeHandMade } from './handMade';
import { columnWidth, count, fields, makeGrid, makeRows, textOrder } from './largeGrid';

const rows = makeRows();
const makeStore = (): any => new Store({ fields: [...fields], data: rows });
const makeTable = () => makeHandMade(rows, fields, columnWidth, 24);

/** Times what is done to a grid or a table that stands there already, when the page has come to rest. */
const timeChange = async <T>(made: T, act: (made: T) => void) => {
  // The grid or table was made by the caller, so its own work gets 100 ms to settle and only act
  // falls into the timed frame.
  await new Promise((done) => setTimeout(done, 100));
  return timeFrame(() => act(made));
};
const inGrid = (act: (store: any) => void) => () => timeChange(makeGrid(makeStore()).getStore(), act);
const inTable = (act: (table: ReturnType<typeof makeTable>) => void) => () => timeChange(makeTable(), act);

const update = (set: (id: number, value: number) => void) => {
  for (let index = 0; index < 1000; index++) {
    // 61,803 shares no factor with 100,000, so the 1,000 ids are all different and lie far apart:
    // 0, 61803, 23606 and so on.
    set((index * 61_803) % count, index);
  }
};

export const firstActions = {
  '1,000 records updated in one batch, most of them out of sight': {
    ours: inGrid((store) => store.batch(() => update((id, value) => store.getById(id).set('amount', value)))),
    reference: inTable((table) => update((id, value) => table.update(id, 'amount', value))),
    aim: 3,
  },
  'sorted by a number': {
    ours: inGrid((store) => store.sort('amount', 'ASC')),
    reference: inTable((table) => table.show(rows.toSorted((a, b) => a.amount - b.amount))),
    aim: 2.2,
  },
  'sorted by a text': {
    ours: inGrid((store) => store.sort('name', 'ASC')),
    reference: inTable((table) => table.show(rows.toSorted((a, b) => textOrder(a.name, b.name)))),
    aim: 3,
  },
  'filtered by a text': {
    ours: inGrid((store) => store.filter('city', 'city 7')),
    reference: inTable((table) => table.show(rows.filter(({ city }) => city.startsWith('city 7')))),
    aim: 2.2,
  },
  shown: {
    // Building the store counts here as well; only the raw rows are ready beforehand.
    ours: () => timeFrame(() => makeGrid(makeStore())),
    reference: () => timeFrame(makeTable),
    aim: 4.5,
  },
};
