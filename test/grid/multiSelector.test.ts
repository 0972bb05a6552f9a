/*
 * Drives a panel of chosen records and its search popup with real mouse and key input. Two stores
 * meet here: the panel's own holds what is chosen, the search's holds what may be chosen, and the
 * boxes in the popup show where they overlap. `offers` reads the popup and `rows` reads the panel,
 * so one step can compare both sides. The tests call `open` before they use `offers` or `boxOf`,
 * because both look into the popup.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { MultiSelector, type MultiSelectorOptions } from '../../src';
import { drag } from '../support/mouse';
import { makeStore, rows } from './support';

/**
 * By default x is chosen but not offered, and a and c are offered but not chosen, so both kinds of
 * mismatch are covered. Options are spread last and replace whole entries: a test that passes
 * `search` has to bring its own store.
 */
const makeSelector = (options: Partial<MultiSelectorOptions> = {}): any =>
  new MultiSelector({
    renderTo: document.body,
    title: 'Letters',
    width: 200,
    height: 200,
    store: makeStore('bx'),
    search: { store: makeStore('abc') },
    ...options,
  });

const open = async (selector: any) => {
  await userEvent.click(selector.searchTool.el.dom);
  return selector.searchPopup;
};

/** What the search offers: " b*" is checked. */
const offers = (selector: any) => rows(selector.searchPopup.lookup('searchGrid')).trim();

/**
 * The index counts boxes as they are drawn, so it points to another record once the search is
 * filtered.
 */
const boxOf = (selector: any, index: number): HTMLElement =>
  selector.searchPopup.el.dom.querySelectorAll('.w-grid-checkcolumn')[index];

test('checking adds a record, unchecking takes it out, and the others stay', async () => {
  const selector = makeSelector();
  expect([rows(selector), selector.headerCt.getHeight()]).toEqual(['b ✖, x ✖', 0]);
  const popup = await open(selector);
  expect([offers(selector), rows(selector)]).toEqual(['a,  b*,  c', 'b ✖, x ✖']);
  await userEvent.click(boxOf(selector, 2));
  // Row 2 is c and row 1 is b: the panel goes from b, x to b, x, c and then to x, c. New records
  // join at the end.
  await userEvent.click(boxOf(selector, 1));
  expect([offers(selector), rows(selector)]).toEqual(['a,  b,  c*', 'x ✖, c ✖']);
  // Column 1 of the panel holds the ✖, and row 1 is c by now. Taking c out there has to clear its
  // box while the popup stays open.
  await userEvent.click(selector.view.getCell(1, 1).querySelector('span'));
  expect([offers(selector), rows(selector), popup.isVisible()]).toEqual(['a,  b,  c', 'x ✖', true]);
  // Only x is left, in row 0; Space on its ✖ does the same as a click and empties the panel.
  selector.getNavigationModel().setPosition(0, 1);
  await userEvent.keyboard(' ');
  expect(selector.view.el.dom.textContent).toContain('Nothing selected');
});

test('the boxes follow the records that the panel holds at the moment', async () => {
  const selector = makeSelector({ store: makeStore('ab'), search: { store: makeStore('abcdef') } });
  await open(selector);
  await userEvent.keyboard('{Escape}');
  // The popup is closed while the panel gets other records, so the boxes have to be right on the
  // next opening.
  selector.store.loadData([{ id: 'f', name: 'f' }]);
  await open(selector);
  expect(offers(selector)).toBe('a,  b,  c,  d,  e,  f*');
  await userEvent.click(boxOf(selector, 3));
  expect(rows(selector)).toBe('f ✖, d ✖');
  // This time the popup is open while the whole store is exchanged. The click on a must then reach
  // the new store, which turns c into c, a.
  selector.setStore(makeStore('c'));
  expect(offers(selector)).toBe('a,  b,  c*,  d,  e,  f');
  await userEvent.click(boxOf(selector, 0));
  expect(rows(selector)).toBe('c ✖, a ✖');
  selector.store.removeAll();
  expect(offers(selector)).toBe('a,  b,  c,  d,  e,  f');
});

test('records that the search has to load first are checked then', async () => {
  const people = makeStore('');
  const selector = makeSelector({
    search: { store: people },
    convertSelectionRecord: (record: any) => people.getById(record.id),
  });
  await open(selector);
  // The popup opened on an empty search store, so b can get its check only now. x has no
  // counterpart in the search and still stays in the panel.
  people.loadData([
    { id: 'a', name: 'a' },
    { id: 'b', name: 'b' },
  ]);
  expect([offers(selector), rows(selector)]).toEqual(['a,  b*', 'b ✖, x ✖']);
});

test('a text finds records, and what it hides stays chosen', async () => {
  const selector = makeSelector();
  const popup = await open(selector);
  const field = popup.lookup('searchField');
  expect(document.activeElement).toBe(field.inputEl.dom);
  await userEvent.keyboard('c');
  await expect.poll(() => offers(selector)).toBe('c');
  // With the text "c" a single row is left, so index 0 is c and not a.
  await userEvent.click(boxOf(selector, 0));
  expect(rows(selector)).toBe('b ✖, x ✖, c ✖');
  // Right and Left lead back to the box that was clicked, where Space unchecks c. The next Space
  // checks it again.
  await userEvent.keyboard('{ArrowRight}{ArrowLeft} ');
  expect(rows(selector)).toBe('b ✖, x ✖');
  await userEvent.keyboard(' ');
  await userEvent.click(field.getTrigger('clear').el.dom);
  await expect.poll(() => offers(selector)).toBe('a,  b*,  c*');
  expect([rows(selector), field.getTrigger('clear').isVisible()]).toEqual(['b ✖, x ✖, c ✖', false]);
  popup.lookup('searchGrid').getNavigationModel().setPosition(0, 1);
  // Moving through the rows by arrow keys must not change what is chosen.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  expect(rows(selector)).toBe('b ✖, x ✖, c ✖');
  popup.getSearchStore().loadData([{ id: 'x', name: 'x' }]);
  expect([offers(selector), rows(selector)]).toEqual(['x*', 'b ✖, x ✖, c ✖']);
});

test('the search stays open when people make it larger', async () => {
  const popup = await open(makeSelector());
  const width = popup.getWidth();
  await drag({ dom: popup.el.dom.querySelector('.w-resizable-handle-east') }, 40, 0);
  expect([popup.isVisible(), popup.getWidth()]).toEqual([true, width + 40]);
});

test('the search closes by Esc, a scroll outside, and when the focus leaves', async () => {
  const other = document.createElement('input');
  const selector = makeSelector({ fieldTitle: 'Letter' });
  expect(selector.headerCt.getHeight()).toBeGreaterThan(0);
  document.body.append(other);
  const popup = await open(selector);
  // The popup is still open after this step, which is why its position can be measured next.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(document.activeElement).toBe(selector.searchTool.el.dom);
  const { x } = popup.el.dom.getBoundingClientRect();
  expect(x).toBe(selector.el.dom.getBoundingClientRect().right);
  other.focus();
  expect(popup.isVisible()).toBe(false);
  await open(selector);
  await userEvent.keyboard('{Escape}');
  expect(popup.isVisible()).toBe(false);
  await open(selector);
  // A scroll of the popup's own rows must not close it; one of the page must.
  selector.onGlobalScroll(popup.lookup('searchGrid').view.getScrollable());
  expect(popup.isVisible()).toBe(true);
  selector.onGlobalScroll({ getElement: () => document.body });
  expect(popup.isVisible()).toBe(false);
  other.remove();
});
