/*
 * Drives a paging tool bar in the browser and compares what it shows with where its store stands.
 * The store owns the current page and the total; the bar listens to it, turns clicks and typed
 * numbers into page loads, and redraws when a load ends. The memory proxy answers within the call,
 * so results can be read right after a load without waiting. Only the tests that use the keyboard
 * or a menu are asynchronous.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { PagingToolbar, type PagingToolbarOptions, Panel, Store, ViewModel } from '../../src';

/**
 * Ids count from 1, so an id is also the place of its record in the whole set: the last of
 * rows(95) has the id 95.
 */
const rows = (count: number) => Array.from({ length: count }, (_, id) => ({ id: id + 1 }));

/** A store over rows that stay on the other side, ten to a page. */
function makeStore(data: object[], pageSize = 10): any {
  // A pageSize of 0 stands for one page that holds all rows, which the case with 1234 rows relies
  // on.
  return new Store({
    fields: ['id'],
    pageSize,
    proxy: { type: 'memory', enablePaging: true, data },
  });
}

/**
 * The options come last and so win over these defaults, as with the width of 250 further down.
 * displayInfo has to stay on, since state reads the item that it adds.
 */
const make = (options: Partial<PagingToolbarOptions>): any =>
  new PagingToolbar({ renderTo: document.body, width: 700, displayInfo: true, ...options });

/**
 * Takes the texts from the DOM, so that a bar that knows its numbers but doesn't draw them fails
 * too. The ids in usable keep the order of this list, whatever the order of the items.
 */
const state = (bar: any) => ({
  page: bar.getInputItem().getValue(),
  of: bar.child('#afterTextItem').el.dom.textContent,
  info: bar.child('#displayItem').el.dom.textContent,
  usable: ['first', 'prev', 'next', 'last', 'refresh'].filter((id) => !bar.child(`#${id}`).disabled),
});

test('shows where the store stands', () => {
  const store = makeStore(rows(95));
  const bar = make({ store });
  // 95 rows at ten a page make 10 pages, and the last one begins at 91. No page follows, so next
  // and last are off.
  store.loadPage(10);
  expect(state(bar)).toEqual({
    page: 10,
    of: 'of 10',
    info: 'Displaying 91 - 95 of 95',
    usable: ['first', 'prev', 'refresh'],
  });
  // Listens only after the first load, so the one entry expected below comes from the load that
  // finds nothing.
  const pages: any[] = [];
  bar.on('change', (_bar: unknown, page: object) => pages.push(page));
  store.getProxy().setData([]);
  store.loadPage(1);
  expect(state(bar)).toEqual({ page: 0, of: 'of 0', info: 'No data to display', usable: ['refresh'] });
  expect(bar.getInputItem().disabled).toBe(true);
  expect(pages).toEqual([bar.emptyPageData]);
  const whole = make({ store: makeStore(rows(1234), 0) });
  whole.store.load();
  expect(whole.getPageData()).toMatchObject({ pageCount: 1, toRecord: 1234 });
  expect(state(whole).info).toBe('Displaying 1 - 1,234 of 1,234');
});

test('has nothing to show, and nowhere to go, when its bound store is taken away', () => {
  const orders = makeStore(rows(30));
  const viewModel = new ViewModel({ data: { orders } });
  const bar = make({ viewModel, bind: '{orders}' });
  // Bindings are delivered by notify; without it the bar would still have no store when orders
  // loads.
  viewModel.notify();
  orders.load();
  viewModel.set('orders', null);
  viewModel.notify();
  expect(state(bar)).toEqual({ page: 0, of: 'of 0', info: 'No data to display', usable: ['refresh'] });
  // Page 2 of orders exists, so an unchanged currentPage shows that the bar has let go of the
  // store.
  expect([bar.moveNext(), orders.currentPage]).toEqual([false, 1]);
});

test('moves through the pages unless a listener is against it', () => {
  const store = makeStore(rows(30));
  const bar = make({ store });
  store.load();
  const asked: number[] = [];
  // Agrees to the first three questions and refuses the fourth. The moves that are impossible
  // anyway, back from page 1 and on from page 3, mustn't ask at all, so neither 0 nor 4 gets into
  // the list. The refused 1 leaves the store on page 2.
  bar.on('beforechange', (_bar: unknown, page: number) => {
    asked.push(page);
    return asked.length < 4;
  });
  expect(bar.movePrevious()).toBe(false);
  bar.child('#next').el.dom.click();
  bar.child('#last').el.dom.click();
  expect(bar.moveNext()).toBe(false);
  bar.child('#prev').el.dom.click();
  expect(bar.moveFirst()).toBe(false);
  expect(asked).toEqual([2, 3, 2, 1]);
  expect(store.currentPage).toBe(2);
  const closed = make({ store });
  // A listener may destroy the bar in the middle of a move; moveNext then still has to answer, and
  // with false.
  closed.on('beforechange', () => closed.destroy());
  expect(closed.moveNext()).toBe(false);
});

test('the typed page counts from Enter on', async () => {
  const store = makeStore(rows(200));
  const bar = make({ store });
  store.loadPage(3);
  const field = bar.getInputItem();
  field.inputEl.dom.focus();
  // Each row holds the keys, the number then shown and the page then loaded. 200 rows make 20
  // pages: Shift with an arrow goes from 3 to 13, and 99 is cut to 20. An empty or unreadable
  // entry falls back to the current page. The second 99 loads nothing new, but the field must be
  // corrected all the same.
  for (const [keys, shown, page] of [
    ['{Shift>}{ArrowUp}{/Shift}', 13, 3],
    ['{PageDown}', 12, 3],
    ['{End}', 20, 3],
    ['{ArrowUp}', 20, 3],
    ['{Enter}', 20, 20],
    ['{Home}{Enter}', 1, 1],
    ['{Backspace}{Enter}', 1, 1],
    ['2..5{Enter}', 1, 1],
    ['99{Enter}', 20, 20],
    ['99{Enter}', 20, 20],
    ['7', 7, 20],
  ] as const) {
    // With the old number selected, the keys replace it; otherwise 99 would be typed into the
    // number that is there.
    field.inputEl.dom.select();
    await userEvent.keyboard(keys);
    expect([keys, field.getValue(), store.currentPage]).toEqual([keys, shown, page]);
  }
  // Leaving the field without Enter drops the 7 and shows the current page again.
  field.inputEl.dom.blur();
  expect(field.getValue()).toBe(20);
});

test('a page that is being typed while another one comes still counts', async () => {
  const store = makeStore(rows(95));
  const bar = make({ store });
  const field = bar.getInputItem();
  store.load();
  field.inputEl.dom.focus();
  store.loadPage(2);
  // Focus alone doesn't hold the number back; only typing does. Enter ends that, so page 4 shows
  // up again at the end.
  expect(field.getValue()).toBe(2);
  await userEvent.keyboard('{Control>}a{/Control}7');
  store.loadPage(3);
  expect(field.getValue()).toBe(7);
  await userEvent.keyboard('{Enter}');
  expect(store.currentPage).toBe(7);
  store.loadPage(4);
  expect(field.getValue()).toBe(4);
});

test('when the last page goes, the one before it is loaded', () => {
  const data = rows(95);
  const store = makeStore(data);
  const bar = make({ store });
  store.loadPage(10);
  const pages: number[] = [];
  bar.on('change', (_bar: unknown, { currentPage }: any) => pages.push(currentPage));
  // What comes says that there are fewer records than before.
  store.on('load', () => store.getCount() && (store.totalCount = 80), null, { single: true, priority: 1 });
  // The listener's priority lets it lower the total before the bar looks at it. 80 rows make 8
  // pages, so page 10 is gone and the bar loads page 8, with no change event for the page in
  // between.
  store.reload();
  expect(pages).toEqual([8]);
  expect(store.currentPage).toBe(8);
  // Nor does a server send any records of a page that it doesn't have.
  store.getProxy().setData(rows(61));
  // 61 rows make 7 pages, so page 8 comes back empty and the bar goes on to page 7, which holds
  // one record.
  store.reload();
  expect([store.currentPage, state(bar).info]).toEqual([7, 'Displaying 61 - 61 of 61']);
});

test('refreshing waits for the answer, however the load ends', () => {
  const store = makeStore(rows(20));
  const bar = make({ store });
  store.load();
  const refresh = bar.child('#refresh');
  // Stops a load after the bar may have heard of it; the button mustn't stay disabled for an
  // answer that never comes.
  store.on('beforeload', () => false, null, { single: true });
  store.load();
  expect(refresh.disabled).toBe(false);
  // Called directly, because a memory proxy is done before anyone could see the button disabled.
  bar.beforeLoad();
  expect(refresh.disabled).toBe(true);
  store.fireEvent('exception');
  expect(refresh.disabled).toBe(false);
});

test('without a store of its own it follows that of its owner', () => {
  const [one, other] = [makeStore(rows(20)), makeStore(rows(40))];
  one.load();
  other.load();
  // The store is spread into the options because TypeScript doesn't check spread objects for
  // surplus properties.
  const owner: any = new Panel({
    renderTo: document.body,
    width: 500,
    ...{ store: one },
    dockedItems: [
      { wtype: 'pagingtoolbar', dock: 'bottom', prependButtons: true, items: [{ text: 'Print' }] },
    ],
  });
  const bar = owner.down('pagingtoolbar');
  expect(bar.items.getAt(0).text).toBe('Print');
  expect(bar.child('#afterTextItem').el.dom.textContent).toBe('of 2');
  owner.fireEvent('storechange', owner, other);
  expect(bar.child('#afterTextItem').el.dom.textContent).toBe('of 4');
  owner.fireEvent('storechange', owner, null);
  expect(bar.getInputItem().disabled).toBe(true);
  bar.destroy();
  // Neither the change of stores nor the end of the bar may leave a listener behind on a store
  // that lives on.
  expect(other.hasListeners.load).toBeFalsy();
});

test('what it has no room for stands in a menu', async () => {
  const store = makeStore(rows(95));
  store.load();
  const bar = make({ store, width: 250 });
  // Items that went into the menu stay in the collection but are hidden, so only the visible ones
  // are measured.
  const shown = bar.items.items.filter((item: any) => item.isVisible());
  expect(Math.max(...shown.map(({ el }: any) => el.getRight()))).toBeLessThan(bar.el.getRight());
  await userEvent.click(document.querySelector('.w-box-menu-after') as HTMLElement);
  const entries = [...document.querySelectorAll<HTMLElement>('.w-menu-item')];
  expect(entries.map((entry) => entry.textContent)).toContain('Refresh');
  await userEvent.click(entries.find((entry) => entry.textContent === 'Last Page') as HTMLElement);
  expect(store.currentPage).toBe(10);
});
