/*
 * Drives a real MonthPicker in the browser: a test builds one with `make`, acts on it through
 * `setValue`, clicks or keys, and reads back `activeYear`, the value, the texts or the events. A
 * value is a pair of month index and year, either of which may be null, and `activeYear` is the
 * first of the ten years on show. Cells stand row by row in the document, so an index into
 * `months.elements` or `years.elements` counts across both columns.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { MonthPicker, type MonthPickerOptions } from '../../src';
import { clock } from '../support/clock';

const make = (options: Partial<MonthPickerOptions> = {}) =>
  new MonthPicker({ renderTo: document.body, value: new Date(2024, 7, 1), ...options });

const textsOf = (picker: MonthPicker, selector: string) =>
  [...picker.el.dom.querySelectorAll(selector)].map((each) => each.textContent).join(' ');

test('months and years run down two columns', () => {
  const picker = make();
  expect(textsOf(picker, '.w-monthpicker-month')).toBe('Jan Jul Feb Aug Mar Sep Apr Oct May Nov Jun Dec');
  expect(textsOf(picker, '.w-monthpicker-year')).toBe('2020 2025 2021 2026 2022 2027 2023 2028 2024 2029');
  expect(textsOf(picker, '.w-monthpicker-selected')).toBe('Aug 2024');
});

test('the page follows the value, and the arrows turn it', async () => {
  clock.stop();
  const picker = make();
  // With the page at 2020, 2025 leaves it alone. 2026 is on that page too, yet moves its start to
  // 2022, four years before itself, and 2019 moves it to 2015 likewise.
  const pageFor = (year: number) => picker.setValue([0, year]).activeYear;
  expect([pageFor(2025), pageFor(2026), pageFor(2019)]).toEqual([2020, 2022, 2015]);
  // Two pages on and one back make ten years: 2015 becomes 2025.
  await userEvent.click(picker.nextEl.dom);
  await userEvent.click(picker.nextEl.dom);
  await userEvent.click(picker.prevEl.dom);
  expect(picker.activeYear).toBe(2025);
  expect(make({ value: null }).activeYear).toBe(new Date().getFullYear() - 4);
});

test('clicks choose, and the buttons tell of the end', async () => {
  const log: unknown[] = [];
  const picker = make({ value: null });
  for (const event of [
    'monthclick',
    'monthdblclick',
    'yearclick',
    'select',
    'okclick',
    'cancelclick',
  ] as const) {
    // The spread copies the pair as it is now, so a later choice can't alter the log;
    // `cancelclick` brings no pair.
    picker.on(event, (_picker: MonthPicker, value?: unknown[]) => log.push([event, ...(value ?? [])]));
  }
  const year = new Date().getFullYear();
  // Cell 3 ends the row of Feb and Aug, hence month 7. A double click is two clicks first, and
  // `select` follows each event.
  await userEvent.dblClick(picker.months.elements[3]);
  expect(log).toEqual([
    ['monthclick', 7, null],
    ['select', 7, null],
    ['monthclick', 7, null],
    ['select', 7, null],
    ['monthdblclick', 7, null],
    ['select', 7, null],
  ]);
  expect(picker.hasSelection()).toBe(false);
  log.length = 0;
  await userEvent.click(picker.years.elements[8]);
  await userEvent.click(picker.okBtn?.el.dom);
  await userEvent.click(picker.cancelBtn?.el.dom);
  expect([log, picker.hasSelection()]).toEqual([
    [['yearclick', 7, year], ['select', 7, year], ['okclick', 7, year], ['cancelclick']],
    true,
  ]);
});

test('keys go from cell to cell, choose, and turn the page', async () => {
  const picker = make();
  await userEvent.tab();
  // Down from Aug is Sep, and left of that Mar. In the years, PageDown leads from 2024 to 2034,
  // whose right neighbour is 2039.
  await userEvent.keyboard('{ArrowDown}{ArrowLeft}{Enter}');
  await userEvent.tab();
  await userEvent.keyboard('{PageDown}{ArrowRight} ');
  expect([picker.getValue(), textsOf(picker, '.w-monthpicker-selected')]).toEqual([[2, 2039], 'Mar 2039']);
  const chosen = vi.fn();
  picker.on('okclick', chosen);
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  expect(chosen).toHaveBeenCalledOnce();
});

test('names of months get what room they need, measured where they can be seen', () => {
  const sheet = document.createElement('style');
  sheet.textContent = '.roomy .w-monthpicker-month a { width: 34px; min-width: 0; margin: 0 12px; }';
  const host = document.createElement('div');
  host.hidden = true;
  document.head.append(sheet);
  document.body.append(host);
  const prototype = MonthPicker.prototype as { monthMargin?: number };
  // The margin is kept on the prototype, shared by all pickers, so it is cleared to force a new
  // measurement and put back whatever happens.
  const { monthMargin } = prototype;
  const options = { cls: 'roomy', measureMaxHeight: 30 };
  prototype.monthMargin = undefined;
  try {
    make({ ...options, renderTo: host });
    expect(prototype.monthMargin).toBeUndefined();
    make(options);
    expect(prototype.monthMargin).toBe(12);
    // A theme may do without.
    prototype.monthMargin = undefined;
    make({ ...options, calculateMonthMargin: () => undefined } as object);
    expect(prototype.monthMargin).toBeUndefined();
  } finally {
    prototype.monthMargin = monthMargin;
    sheet.remove();
    host.remove();
  }
});
