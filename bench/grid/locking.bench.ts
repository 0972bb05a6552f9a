/*
 * Measures what locked columns cost when 10,000 rows are scrolled through, with the same grid
 * without locked columns as the reference. Each round makes a new grid for either way, waits until
 * it is painted, scrolls it from top to bottom and destroys it. scrollThrough adds up the busy
 * time of the steps, and compareHalves collects one such sum per round for the report. The waits
 * share one message channel, so only one may be open at a time.
 */
import { Dova, GridPanel, Store } from '../../src';
import { report } from '../compare';

const count = 10_000;
const fields = ['id', 'name', 'city', 'street', 'mail', 'state', 'due', 'amount', 'net', 'tax'];
const rows = Array.from({ length: count }, (_, id) =>
  Object.fromEntries(fields.map((field, index) => [field, index ? `${field} ${id}` : id])),
);

/** A grid whose first columns are locked, with the element that scrolls it. */
function makeGrid(lockedCount: number): { grid: any; scroller: HTMLElement } {
  const grid: any = new GridPanel({
    renderTo: document.body,
    store: new Store({ fields, data: rows }) as any,
    width: 920,
    height: 600,
    columns: fields.map((dataIndex, index) => ({
      text: dataIndex,
      dataIndex,
      width: 90,
      locked: index < lockedCount,
    })),
  });
  // With locked columns a shared body does the scrolling, otherwise the view's own element.
  return { grid, scroller: (lockedCount ? grid.scrollBody : grid.view.el).dom };
}

const channel = new MessageChannel();
/** Ends behind the next frame, when it is painted. */
const painted = () =>
  new Promise<void>((done) => {
    channel.port1.onmessage = () => done();
    // The callback runs before the frame is painted; the message it posts is handled as a task of
    // its own after that.
    requestAnimationFrame(() => channel.port2.postMessage(null));
  });

/** Milliseconds that the page is busy while all rows go by, one view after the other. */
async function scrollThrough(scroller: HTMLElement, step: number): Promise<number> {
  let busy = 0;
  let start = 0;
  const note = () => {
    start ||= performance.now();
  };
  // Scroll events of elements don't bubble, so the window only hears them while they are captured.
  addEventListener('scroll', note, true);
  const end = scroller.scrollHeight - scroller.clientHeight;
  // Each step must really move the scroller. Without a scroll event start would stay 0, and the
  // whole time since the page was opened would be added. As top grows and stays below end, that
  // doesn't happen.
  for (let top = step; top < end; top += step) {
    start = 0;
    scroller.scrollTop = top;
    await painted();
    busy += performance.now() - start;
  }
  removeEventListener('scroll', note, true);
  return busy;
}

async function compareHalves(name: string, views: number, aim?: number): Promise<void> {
  const times = { ours: [] as number[], reference: [] as number[] };
  for (let round = 0; round < 5; round++) {
    for (const [way, lockedCount] of [
      ['ours', 2],
      ['reference', 0],
    ] as const) {
      const { grid, scroller } = makeGrid(lockedCount);
      await painted();
      await painted();
      times[way].push(await scrollThrough(scroller, views * scroller.clientHeight));
      const { view } = lockedCount ? grid.normalGrid : grid;
      // Makes sure that rows near the end were really drawn. Jumps by 20 views may stop far above
      // them, so only the run by single views is checked.
      if (!view.getRow(count - 5) && views === 1) {
        throw new Error('the last rows are missing');
      }
      grid.destroy();
    }
  }
  report(name, times, aim);
}

console.log(
  `  "by hand" is the same grid without locked columns; scroll bars take ${Dova.getScrollbarSize().width} px`,
);
await compareHalves('10,000 rows scrolled through', 1, 1.5);
await compareHalves('10,000 rows in jumps by 20 views', 20);
