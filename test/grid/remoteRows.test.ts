/*
 * Tests what grids with remotely loaded rows do while requests are late, fail or are answered out
 * of order. makeRemote loads the start of the data; after that, scrolling, jumping, editing or
 * selecting can leave requests in proxy.waiting, which stay open until a test answers or fails
 * them. What happens between request and answer is therefore in the test's hands. The usual order
 * is to act, let a frame pass, settle the requests and then compare rows, focus, mask or
 * selection.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BufferedStore, type GridPanelOptions, Store } from '../../src';
import { SlowProxy } from '../data/support/SlowProxy';
import { makeGrid, rows, twoColumns } from './support';

const stores: any[] = [];

afterEach(() => {
  for (const store of stores.splice(0)) {
    store.destroy();
  }
});

/**
 * The timer is set inside the frame's callback, so whatever else was queued for that frame has run
 * before the promise resolves.
 */
const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

/** A grid of a thousand rows, numbered from 1, whose pages come when the test says so. */
function makeRemote(options: Partial<GridPanelOptions> = {}) {
  const data = Array.from({ length: 1000 }, (_, index) => ({
    id: index + 1,
    name: index + 1,
    place: index % 7,
  }));
  // The proxy reads this through a function, so a test can shorten rows, put others in front or
  // set a total, and later answers follow.
  const server: { rows: object[]; total?: number } = { rows: data };
  const reader = { type: 'json', rootProperty: 'rows', totalProperty: 'total' };
  const proxy = new SlowProxy({ data: () => ({ ...server }), reader });
  const store: any = new BufferedStore({
    fields: ['id', 'name', 'place'],
    pageSize: 25,
    leadingBufferZone: 0,
    proxy,
  });
  stores.push(store);
  const grid = makeGrid({ store, height: 274, scrollToLoadBuffer: 0, ...options });
  store.load();
  proxy.answerAll();
  return { store, proxy, grid, server, view: grid.view };
}

/** The first and the last row drawn whose middle can be seen, and the scroll position in rows. */
function seen({ view }: any): string {
  const { top, bottom } = view.el.dom.getBoundingClientRect();
  const names = view.all
    .slice()
    .filter((item: HTMLElement) => {
      const box = item.getBoundingClientRect();
      return (box.top + box.bottom) / 2 > top && (box.top + box.bottom) / 2 < bottom;
    })
    .map((item: HTMLElement) => view.getRecord(item).id);
  // A result such as 501 at 500 means that 500 rows lie above the upper edge and that the next one
  // has id 501: ids are one higher than positions in the store.
  return `${names[0]} at ${Math.round(view.el.dom.scrollTop / view.bufferedRenderer.rowHeight)}`;
}

async function scrollToRow({ view }: any, row: number): Promise<void> {
  view.el.dom.scrollTop = row * view.bufferedRenderer.rowHeight;
  await frame();
}

test('rows that fail to come are asked for once more, then the scroll bar goes back to those there are', async () => {
  const { proxy, grid } = makeRemote();
  await scrollToRow(grid, 500);
  // One request fails and is made again; answerAll then settles the second attempt, and the rows
  // appear as if nothing had happened.
  proxy.fail();
  proxy.answerAll();
  expect(seen(grid)).toBe('501 at 500');
  await scrollToRow(grid, 800);
  // A repeated request joins the queue again, so the loop runs until the grid gives up asking.
  while (proxy.waiting.length) {
    proxy.fail();
  }
  await frame();
  const [row, place] = seen(grid).split(' at ').map(Number) as [number, number];
  expect(row).toBe(place + 1);
  // The view has left 800 for rows it still has, those around 500. Giving up isn't final: the next
  // scroll to 800 asks again and succeeds.
  expect(place).toBeLessThan(540);
  await scrollToRow(grid, 800);
  proxy.answerAll();
  expect(seen(grid)).toBe('801 at 800');
});

test.each([
  [1, 'says so'],
  [12, 'says so'],
  [43, 'says so'],
  [60, 'says so'],
  [300, 'says so'],
  [12, 'goes on to count them'],
  [300, 'goes on to count them'],
])('others have removed %i rows, and the server %s', async (gone, answer) => {
  const { proxy, grid, server, view } = makeRemote();
  const left = 1000 - gone;
  server.rows.length = left;
  // A server that goes on counting claims rows it no longer has, so the grid has to find the real
  // end from what it receives.
  server.total = answer === 'says so' ? left : 1000;
  await scrollToRow(grid, 1000);
  // An answer can lead to further requests, so they are settled round by round. With 12 rows gone,
  // 988 are left: the last position is 987, and the first row in sight is 979 at 978, because ten
  // rows fit.
  await expect
    .poll(async () => {
      proxy.answerAll();
      await frame();
      return [view.all.endIndex, view.getRecord(view.all.last(true))?.id, seen(grid)];
    })
    .toEqual([left - 1, left, `${left - 9} at ${left - 10}`]);
  await expect.poll(() => view.loadMask.isVisible()).toBe(false);
});

test('a jump whose row comes late moves nothing once the user has gone elsewhere', async () => {
  const { proxy, grid, store } = makeRemote();
  grid.ensureVisible(700, { select: true });
  await scrollToRow(grid, 10);
  proxy.answerAll();
  expect([seen(grid), grid.getSelection().length]).toEqual(['11 at 10', 0]);
  grid.ensureVisible(300);
  grid.ensureVisible(900, { select: true });
  // The later one is answered first.
  while (proxy.waiting.length) {
    // Taking from the end of the queue lets row 900 arrive before 300. The late answer for 300
    // must not move the view away from the later jump.
    proxy.answer(proxy.waiting.length - 1);
  }
  expect(grid.getSelection()).toEqual([store.getAt(900)]);
  expect(grid.view.getRow(store.getAt(900))).toBeTruthy();
});

test('a range reaches from one end to the other, whatever has to be fetched for it', async () => {
  const { proxy, grid, store, view } = makeRemote({ selModel: { mode: 'MULTI' } });
  const scrollTo = async (row: number) => {
    await scrollToRow(grid, row);
    proxy.answerAll();
    await frame();
  };
  const click = (row: number) => userEvent.click(view.getRow(store.getAt(row)).querySelector('td'));
  const chosen = () => grid.getSelection().map(({ id }: any) => id);
  await click(2);
  // Going through far pages fills the cache, so the rows between the two ends are not all in
  // memory when Shift is used.
  for (const row of [200, 300, 400, 500, 600, 700, 800, 900]) {
    await scrollTo(row);
  }
  await userEvent.keyboard('{Shift>}');
  await click(902);
  // Nothing changes until the missing rows are there; then positions 2 to 902 are selected, ids 3
  // to 903, which makes 901.
  expect(chosen()).toEqual([3]);
  proxy.answerAll();
  expect(chosen().sort((a: number, b: number) => a - b)).toEqual(
    Array.from({ length: 901 }, (_, index) => index + 3),
  );
  await userEvent.keyboard('{/Shift}');
  // Who chooses something else meanwhile gets that alone.
  await click(901);
  // Removing one page between 302 and 901 makes the second range wait for a request. The click on
  // 304 comes before the answer and replaces that range, so the answer selects nothing more.
  store.data.removeAtKey(20);
  await scrollTo(300);
  await userEvent.keyboard('{Shift>}');
  await click(302);
  await userEvent.keyboard('{/Shift}');
  await click(304);
  proxy.answerAll();
  expect(chosen()).toEqual([305]);
});

test('a block of cells that is stretched over rows out of memory has all of them', async () => {
  const { proxy, grid, store, view } = makeRemote({ selModel: 'spreadsheet' });
  const click = (row: number) => userEvent.click(view.getRow(store.getAt(row)).querySelectorAll('td')[1]);
  await click(2);
  await scrollToRow(grid, 900);
  proxy.answerAll();
  await frame();
  await userEvent.keyboard('{Shift>}');
  await click(902);
  await userEvent.keyboard('{/Shift}');
  proxy.answerAll();
  expect(grid.getSelectionModel().getSelected().getRecords().length).toBe(901);
});

test('the mask stays until the rows looked at last have come', async () => {
  const { proxy, grid, view } = makeRemote();
  const isMasked = () => view.loadMask.isVisible();
  await scrollToRow(grid, 300);
  const first = proxy.waiting.length;
  expect(isMasked()).toBe(true);
  await scrollToRow(grid, 700);
  // As many answers as row 300 had requests, so those for row 700 are still open.
  for (let index = 0; index < first; index++) {
    proxy.answer();
  }
  await new Promise((done) => setTimeout(done, 150));
  expect(isMasked()).toBe(true);
  proxy.answerAll();
  await expect.poll(isMasked).toBe(false);
});

test('an edited row whose page has left the cache comes back with its change', async () => {
  const { proxy, grid, store } = makeRemote();
  store.getAt(3).set('name', 'changed');
  // Steps of 40 rows load page after page until the first has to leave the cache. The check for
  // undefined after the loop makes sure that it has, without which the test would prove nothing.
  for (let row = 40; row < 1000; row += 40) {
    await scrollToRow(grid, row);
    proxy.answerAll();
  }
  expect(store.getAt(3)).toBe(undefined);
  await scrollToRow(grid, 0);
  proxy.answerAll();
  expect([store.getAt(3).get('name'), rows(grid)]).toEqual(['changed', expect.stringContaining('changed')]);
});

test('a cell whose page has left the cache gets the focus back when it has been loaded again', async () => {
  const { proxy, grid, view, store } = makeRemote();
  const goTo = async (row: number) => {
    await scrollToRow(grid, row);
    proxy.answerAll();
    await expect.poll(() => view.loadMask.isVisible()).toBe(false);
    // While its cell isn't drawn, the focus waits on the header of the same column. Back at row 0
    // it moves to the cell again, hence the false expected there.
    return grid.down('#place').el.contains(document.activeElement);
  };
  await userEvent.click(view.getCell(4, 1));
  expect([await goTo(200), await goTo(400), await goTo(600), await goTo(800)]).toEqual(Array(4).fill(true));
  expect(store.getAt(4)).toBeFalsy();
  expect([await goTo(0), seen(grid)]).toEqual([false, '1 at 0']);
  expect(document.activeElement).toBe(view.getCell(4, 1));
});

test('an edit starts once its row has been loaded', async () => {
  const [name, place] = twoColumns() as any[];
  const { proxy, grid } = makeRemote({
    columns: [name, { ...place, editor: 'textfield' }],
    plugins: [{ ptype: 'cellediting' }] as never,
  });
  const plugin = grid.findPlugin('cellediting');
  plugin.startEdit(600, 1);
  // The call returns without an edit, as row 600 isn't loaded; the answer starts it later on the
  // record with id 601.
  expect(!!plugin.editing).toBe(false);
  proxy.answerAll();
  await expect.poll(() => plugin.context?.record.id).toBe(601);
  plugin.cancelEdit();
});

test('a sheet selects all rows of a scrolled store without loading them, and drops late answers', async () => {
  const { proxy, grid, view } = makeRemote({ selModel: { type: 'spreadsheet' } as never });
  const model = grid.getSelectionModel();
  const selected = () => view.el.dom.querySelectorAll(`.${view.selectedItemCls}`).length;
  await scrollToRow(grid, 500);
  proxy.answerAll();
  model.selectAll();
  // Selecting all is done without fetching, so no request waits. Rows drawn later come out marked
  // as well, as the scroll to 800 shows.
  expect([proxy.waiting.length, selected()]).toEqual([0, view.all.getCount()]);
  await scrollToRow(grid, 800);
  proxy.answerAll();
  expect([seen(grid), selected()]).toEqual(['801 at 800', view.all.getCount()]);
  model.deselectAll();
  expect([model.getCount(), selected()]).toEqual([0, 0]);
  const rows = model.ensureSelection('rows');
  rows.setRangeStart(100);
  rows.setRangeEnd(400);
  rows.addRange();
  // Positions 100 to 400 include rows not loaded yet, so the range is still pending when
  // deselectAll drops it; the answers may not bring it back.
  expect(proxy.waiting.length).toBeGreaterThan(0);
  model.deselectAll();
  proxy.answerAll();
  expect(model.getCount()).toBe(0);
});

test('a range of a sheet begins at the row selected last, however far the user has scrolled since', async () => {
  const { proxy, grid, view, store } = makeRemote({ selModel: { type: 'spreadsheet' } as never });
  const numberOf = (row: number) => view.getNode(store.getAt(row)).querySelector('.w-ssm-row-numberer-cell');
  await userEvent.click(numberOf(3));
  await scrollToRow(grid, 200);
  proxy.answerAll();
  await expect.poll(() => view.loadMask.isVisible()).toBe(false);
  await userEvent.keyboard('{Shift>}');
  await userEvent.click(numberOf(204));
  await userEvent.keyboard('{/Shift}');
  proxy.answerAll();
  const selected = grid.getSelection().map(({ id }: any) => id);
  // From position 3 to 204 there are 202 rows, with ids 4 to 205.
  expect([selected.length, selected[0], selected.at(-1)]).toEqual([202, 4, 205]);
});

test('after a sort that fails, rows and arrows are as before', async () => {
  for (const Type of [BufferedStore, Store]) {
    const data = [3, 1, 2].map((id) => ({ id, name: id }));
    const proxy = new SlowProxy({ data });
    const store: any = new Type({ fields: ['id', 'name'], proxy, remoteSort: true, remoteFilter: true });
    stores.push(store);
    const grid = makeGrid({ store });
    const [name] = grid.getColumns();
    const state = () => [rows(grid), name.sortState ?? 'none', store.getSorters().length].join(' | ');
    const sort = async (fails: boolean, clicks = 1) => {
      for (let count = 0; count < clicks; count++) {
        await userEvent.click(name.textEl.dom);
      }
      await expect.poll(() => proxy.waiting.length).toBeGreaterThan(0);
      while (proxy.waiting.length) {
        proxy[fails ? 'fail' : 'answer']();
      }
      return state();
    };
    store.load();
    proxy.answerAll();
    const empty = '3 \u00a0, 1 \u00a0, 2 \u00a0';
    const sorted = '1 \u00a0, 2 \u00a0, 3 \u00a0';
    expect(await sort(true)).toBe(`${empty} | none | 0`);
    expect(await sort(false)).toBe(`${sorted} | ASC | 1`);
    // Two clicks change the order twice before the failure; the grid goes back to the last order
    // that was really loaded, with its arrow and its one sorter.
    expect(await sort(true, 2)).toBe(`${sorted} | ASC | 1`);
    store.filter('name', 1);
    await expect.poll(() => proxy.waiting.length).toBeGreaterThan(0);
    proxy.fail();
    expect(state()).toBe(`${sorted} | ASC | 1`);
  }
});

test('a load in vain leaves the rows in sight and the focus where they are, in locked grids, too', async () => {
  const [first, second] = twoColumns();
  for (const locked of [false, true]) {
    const { proxy, store, grid } = makeRemote({ columns: [{ ...first, locked }, second] });
    const { view } = grid.getColumns()[1].getRootHeaderCt();
    const attempts: [act: () => unknown, answer: 'answerAll' | 'fail'][] = [
      [() => store.reload(), 'answerAll'],
      [() => store.reload(), 'fail'],
      [() => store.sort('place'), 'fail'],
    ];
    for (const [act, answer] of attempts) {
      await userEvent.click(view.getCell(store.getAt(3), grid.getColumns()[1]));
      act();
      while (proxy.waiting.length) {
        proxy[answer]();
      }
      await frame();
      expect(document.activeElement).toBe(view.getCell(store.getAt(3), grid.getColumns()[1]));
    }
    grid.getScrollable().scrollTo(0, 9000);
    await frame();
    proxy.answerAll();
    await frame();
    store.sort('place');
    proxy.fail();
    await frame();
    expect(grid.getScrollable().getPosition().y).toBeGreaterThan(7000);
    grid.destroy();
  }
});

test('a reload that keeps changes stays at the rows in sight, also where some have come above them', async () => {
  const { proxy, store, grid, server } = makeRemote();
  await scrollToRow(grid, 500);
  proxy.answerAll();
  await frame();
  expect(seen(grid)).toBe('501 at 500');
  store.getById(503).set('name', 7);
  // Two new records in front move the row with id 501 from position 500 to 502. The view follows
  // the row and not the position, and 503 keeps its unsaved name.
  server.rows = [...[1001, 1002].map((id) => ({ id, name: id, place: 0 })), ...server.rows];
  store.reload({ keepsChanges: true });
  proxy.answerAll();
  await frame();
  expect([seen(grid), store.getById(503).get('name')]).toEqual(['501 at 502', 7]);
});
