/*
 * Compares a grid of 100,000 records with the table made by hand: showing, scrolling, sorting,
 * filtering, updating, then many columns and memory. After the first part, one grid and one
 * hand-made table are kept for everything up to the updates, so each part has to undo its sorting,
 * filter or scroll position for the next. Scrolling is timed in real frames, the changes by a
 * forced layout. The kept pair is gone before the wide tables and the memory are measured.
 */
import { Store } from '../../src';
import { compare, report, retained } from '../compare';
import { makeHandMade } from './handMade';
import { columnWidth, fields, makeGrid, makeRows, textOrder } from './largeGrid';

const rows = makeRows();
/**
 * Measured on a grid with a single row, so that the table by hand gets rows of the same height and
 * both scroll over the same distance.
 */
const rowHeight = (() => {
  const grid = makeGrid(new Store({ fields, data: rows.slice(0, 1) }));
  const { offsetHeight } = grid.view.all.first(true);
  grid.destroy();
  return offsetHeight;
})();

/** Compares showing tables, each of which goes before the next one comes. */
function compareShowing(name: string, ours: () => any, reference: () => HTMLElement, aim?: number): void {
  // Holds the removal of what was shown last. It runs in prepare, apart from the two measured
  // functions, and once more at the end for the last one.
  let leave = () => {};
  compare(name, {
    prepare: () => leave(),
    ours() {
      const grid = ours();
      grid.el.dom.offsetHeight;
      leave = () => grid.destroy();
    },
    reference() {
      const table = reference();
      table.offsetHeight;
      leave = () => table.remove();
    },
    rounds: 25,
    aim,
  });
  leave();
}

compareShowing(
  '100,000 records shown',
  () => makeGrid(new Store({ fields, data: rows })),
  () => makeHandMade(rows, fields, columnWidth, rowHeight).table,
  3,
);

/**
 * The store and the hand-made table get rows of their own. What hand.update writes therefore
 * doesn't reach the store's records, nor the array rows that serves as the unsorted list below.
 */
const store: any = new Store({ fields, data: makeRows() });
const grid = makeGrid(store);
const { view } = grid;
const hand = makeHandMade(makeRows(), fields, columnWidth, rowHeight);

// ---- Scrolling, in frames

const channel = new MessageChannel();
/** Ends behind the next frame, when it is painted. */
const painted = () =>
  new Promise<void>((done) => {
    channel.port1.onmessage = () => done();
    requestAnimationFrame(() => channel.port2.postMessage(null));
  });

/** Milliseconds that the page is busy with a new scroll position, until it is painted. */
async function scrollTo(element: HTMLElement, top: number): Promise<number> {
  let start = 0;
  const note = () => {
    // Keeps the first scroll event only, so the wait for the frame isn't counted. The new position
    // must differ from the old one, or no event comes and start stays 0.
    start ||= performance.now();
  };
  addEventListener('scroll', note, true);
  element.scrollTop = top;
  await painted();
  removeEventListener('scroll', note, true);
  return performance.now() - start;
}

async function compareScrolling(name: string, steps: number, distance: number, aim?: number): Promise<void> {
  const times = { ours: [] as number[], reference: [] as number[] };
  for (let round = 0; round < 5; round++) {
    for (const [way, element] of [
      ['ours', view.el.dom],
      ['reference', hand.scroller],
    ] as const) {
      element.scrollTop = 0;
      await painted();
      await painted();
      await painted();
      for (let step = 1; step <= steps; step++) {
        times[way].push(await scrollTo(element, step * distance));
      }
    }
    // Proves that both tables show the right row at the end and not an empty space. The first
    // column is the id, which equals the row's index: 200 jumps by 490 rows end at row 98,000, so
    // both must show 98000.
    const first = Math.floor(hand.scroller.scrollTop / rowHeight);
    if (view.getRow(first)?.cells[0].textContent !== String(first) || hand.firstText() !== String(first)) {
      throw new Error(`row ${first} isn't there`);
    }
  }
  report(name, times, aim);
}

await compareScrolling('a jump by 490 rows, 200 of them', 200, 490 * rowHeight, 1.5);
await compareScrolling('a turn of the wheel by three rows', 100, 3 * rowHeight);
// The updates below go to the first records, which are in sight only at the top.
view.el.dom.scrollTop = hand.scroller.scrollTop = 0;
await painted();
await painted();

// ---- Changes

let round = 0;
for (const [name, field, aim] of [
  ['a number', 'amount', 2],
  ['a text', 'name', 3],
] as const) {
  compare(`sorted by ${name}`, {
    prepare() {
      // Back to the order of ids, or later runs would sort what is sorted already.
      store.sort('id', 'ASC');
      hand.show(rows);
    },
    ours() {
      store.sort(field, 'ASC');
      view.el.dom.offsetHeight;
    },
    reference() {
      const isText = field === 'name';
      // toSorted makes a new array, so rows keeps its order for the next prepare.
      hand.show(rows.toSorted((a, b) => (isText ? textOrder(a[field], b[field]) : a[field] - b[field])));
      hand.table.offsetHeight;
    },
    rounds: 7,
    aim,
  });
}
// The last runs sorted by name, a field that the updates below write to.
store.getSorters().clear();

compare('filtered', {
  prepare() {
    store.clearFilter();
    hand.show(rows);
  },
  ours() {
    // Amounts lie between 0 and 96, so about 41 percent of the records stay.
    store.filter({ id: 'amount', property: 'amount', operator: '<', value: 40 });
    view.el.dom.offsetHeight;
  },
  reference() {
    hand.show(rows.filter(({ amount }) => amount < 40));
    hand.table.offsetHeight;
  },
  rounds: 7,
  aim: 2,
});
store.clearFilter();
hand.show(rows);

const names = fields.slice(1);
const compareUpdates = (name: string, records: number, distance: number, aim?: number) => {
  // Goes through the records first and then on to the next field. With 20 records, update 37
  // writes the city of id 17, and the cells get new values several times over; with 1,000 records
  // each one gets a new name once. The round in the value makes it differ from what is there.
  const change = (set: (id: number, field: string, value: unknown) => void) => {
    round++;
    for (let update = 0; update < 1000; update++) {
      set(
        (update % records) * distance,
        names[Math.floor(update / records) % 9] as string,
        `${round}-${update}`,
      );
    }
  };
  compare(name, {
    ours() {
      change((id, field, value) => store.getById(id).set(field, value));
      view.el.dom.offsetHeight;
    },
    reference() {
      // update can be passed on bare, since it works on the variables around it and not on this.
      change(hand.update);
      hand.table.offsetHeight;
    },
    aim,
  });
};
compareUpdates('1,000 cells in sight updated', 20, 1, 2);
compareUpdates('1,000 records updated, 25 of them in sight', 1000, 1);

grid.destroy();
hand.table.remove();
store.destroy();

// ---- Many columns, and memory

const wideFields = Array.from({ length: 100 }, (_, index) => `field${index}`);
const wideRows = Array.from({ length: 1000 }, (_, id) => ({
  id,
  ...Object.fromEntries(wideFields.map((name, index) => [name, id + index])),
}));
const wideStore: any = new Store({ fields: ['id', ...wideFields], data: wideRows });
compareShowing(
  '100 columns shown',
  () => makeGrid(wideStore, wideFields),
  () => makeHandMade(wideRows, wideFields, columnWidth, rowHeight).table,
);
wideStore.destroy();

/**
 * Both callbacks make their own rows, so the records count on both sides.
 */
const held = [
  retained(() => makeGrid(new Store({ fields, data: makeRows() }))),
  retained(() => makeHandMade(makeRows(), fields, columnWidth, rowHeight)),
].map((size) => size / 1024);
console.log(
  `  held by a grid of 100,000 records: ${held[0]?.toFixed()} MB, by hand ${held[1]?.toFixed()} MB, ratio ${(
    (held[0] as number) / (held[1] as number)
  ).toFixed(2)} (aim 1.3)`,
);
