/*
 * Checks how a date field turns text into dates and back, which days it accepts, and how its
 * calendar works with the focus, the keyboard, forms, view models and grid cells. Text goes
 * through the field's formats to a date, or stays as invalid text; leaving the field writes the
 * date in its own format. The calendar takes its limits from the field and hands the chosen day
 * back to it. Most expectations therefore look at the text, the value and the place of the focus
 * together.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Checkbox,
  Container,
  DateField,
  type DateFieldOptions,
  DateUtil,
  FormPanel,
  GridPanel,
  type Item,
  type Model,
  Store,
  TabPanel,
} from '../../src';
import { clock } from '../support/clock';

/**
 * Each change is kept as a pair of new and old value, so a test can tell how often the field spoke
 * as well as what it said.
 */
function make(options: Partial<DateFieldOptions> = {}) {
  const changes: unknown[][] = [];
  const field = new DateField({ renderTo: document.body, ...options });
  field.on('change', (_field, value, old) => void changes.push([value, old]));
  return { field, changes };
}

const thisYear = new Date().getFullYear();
/**
 * Months count from 1 here, unlike in `Date`: `day(2024, 1, 5)` is the 5th of January. Without a
 * time the result is local midnight.
 */
const day = (year: number, month: number, date: number, ...time: number[]) =>
  new Date(year, month - 1, date, ...time);

test.each([
  ['01/05/2024', day(2024, 1, 5)],
  ['1/5/24', day(2024, 1, 5)],
  ['2024-01-05', day(2024, 1, 5)],
  // A part beyond its range is a mistake, not a later date.
  ['31/12/2024', null],
  ['02/30/2024', null],
  ['abc', null],
])('"%s" is read', (text, date) => {
  const { field } = make();
  field.setRawValue(text);
  // Text that can't be read is the value itself, so nothing that was typed gets lost; the error
  // tells it apart from a date.
  expect(field.getValue()).toEqual(date ?? text);
  const message = `${text} is not a valid date - it must be in the format 12/31/${thisYear}`;
  expect(field.getErrors()).toEqual(date ? [] : [message]);
  // Without strict parsing the parts roll over: month 31 of 2024 is two years and seven months on,
  // which makes July 12, 2026.
  expect(make({ useStrict: false }).field.parseDate('31/12/2024')).toEqual(day(2026, 7, 12));
});

// Parts that the text lacks are filled in: the year becomes the current one, and the day becomes
// the first of the month.
test.each([
  ['d/m/Y', '1/3/26', day(2026, 3, 1)],
  ['d/m/Y', '1/3', day(thisYear, 3, 1)],
  ['d/m/Y', '0103', day(thisYear, 3, 1)],
  ['d/m/Y', '2026-03-01', day(2026, 3, 1)],
  ['m/Y', '03/27', day(2027, 3, 1)],
  ['m/Y', '11/2026', day(2026, 11, 1)],
])('where dates are shown as %s, "%s" is read like them', (format, text, date) => {
  const { field } = make({ format });
  field.setRawValue(text);
  expect(field.getValue()).toEqual(date);
});

test('a date that a field has been given, or has told, is changed by nobody else', () => {
  const given = day(2026, 3, 1);
  const { field } = make({ value: given });
  // Setting the same date again must not make the field keep the caller's object either. Both
  // objects are then altered, the one handed in and the one handed out, and the field still has
  // March 1.
  field.setValue(given);
  given.setDate(2);
  field.getValue().setDate(3);
  expect(field.getValue()).toEqual(day(2026, 3, 1));
});

test('what people type becomes a date, and is shown as one when they leave', async () => {
  clock.stop();
  const { field, changes } = make({ format: 'd.m.Y', altFormats: 'j.n|Y-m-d' });
  await userEvent.type(field.inputEl.dom, '2024-01-05');
  // One change from null to the full date is expected: the beginnings of the text, such as
  // `2024-0`, must not be told as values of their own.
  await expect.poll(() => changes).toEqual([[day(2024, 1, 5), null]]);
  await userEvent.tab();
  // Leaving rewrites the text from the alternative format to `d.m.Y`. The date is the same, so no
  // second change is told.
  expect([field.getRawValue(), field.getSubmitValue(), changes.length]).toEqual([
    '05.01.2024',
    '05.01.2024',
    1,
  ]);
  await userEvent.type(field.inputEl.dom, 'x');
  await userEvent.tab();
  // Unreadable text is left as it was typed and counts as a change, since the value is now that
  // text.
  expect([field.getRawValue(), changes.length, field.isValid()]).toEqual(['05.01.2024x', 2, false]);
});

test.each([
  ['datefield', '2026-07-07', '07/07/2026'],
  ['datefield', '2026-07-07T14:30:00', '07/07/2026'],
  ['datefield', day(2026, 7, 7).toISOString(), '07/07/2026'],
  ['datefield', 'soon', 'soon'],
  ['timefield', '14:30:00', '2:30 PM'],
  ['timefield', '14:30:00.000', '2:30 PM'],
  ['timefield', '2026-07-07T14:30:00', '2:30 PM'],
  ['timefield', 'late', 'late'],
])('a %s shows "%s", as servers and records have it, and leaves it alone', (wtype, due, shown) => {
  const form = new FormPanel({ renderTo: document.body, items: [{ wtype, name: 'due' } as Item] });
  const [field] = form.items.items;
  const [record] = new Store({ fields: ['id'], data: [{ due }] }).getRange() as [Model];
  // Rows whose text comes back unchanged are those that can't be read, and just these must be
  // invalid.
  const isRead = shown !== due;
  form.getForm().loadRecord(record);
  expect([field.getRawValue(), field.isValid()]).toEqual([shown, isRead]);
  form.getForm().updateRecord();
  // The record keeps its string, such as `2026-07-07T14:30:00`, although the field shows less than
  // that. Writing the shown text back would lose the time and make the record dirty.
  expect([record.get('due'), record.dirty]).toEqual([due, false]);
});

test('who presses Enter right after the last digit sends the date that stands there', () => {
  const { field } = make({ name: 'day', value: day(2026, 1, 1) });
  const { dom } = field.inputEl;
  dom.value = '02/03/2026';
  dom.dispatchEvent(new InputEvent('input', { bubbles: true }));
  // Nothing waits between the input event and this look, so the getters must read the text as it
  // stands rather than rely on a delayed check.
  expect([field.getSubmitData(), field.getValue(), field.isDirty()]).toEqual([
    { day: '02/03/2026' },
    day(2026, 2, 3),
    true,
  ]);
});

test('the time of a date stays until its text is changed', async () => {
  // The text shows no time, so 15:30 can't be read back from it. The field has to keep the
  // original date beside its text.
  const { field, changes } = make({ value: day(2024, 1, 5, 15, 30), submitFormat: 'Y-m-d H:i' });
  expect([field.getValue(), field.isDirty(), field.getSubmitValue()]).toEqual([
    day(2024, 1, 5, 15, 30),
    false,
    '2024-01-05 15:30',
  ]);
  await userEvent.type(field.inputEl.dom, '{ArrowLeft}');
  await userEvent.tab();
  // An arrow key and a blur leave the text alone, so it must not be parsed again: that would turn
  // 15:30 into midnight.
  expect([field.getValue(), changes]).toEqual([day(2024, 1, 5, 15, 30), []]);
  await userEvent.fill(field.inputEl.dom, '01/06/2024');
  await userEvent.tab();
  // New text does replace the whole date, time included. The reset below brings back 15:30 with
  // the first value.
  expect(changes).toEqual([[day(2024, 1, 6), day(2024, 1, 5, 15, 30)]]);
  field.reset();
  expect(field.getValue()).toEqual(day(2024, 1, 5, 15, 30));
});

test('limits count by the day, and disabled days are told', () => {
  const { field } = make({
    minValue: day(2024, 1, 1, 15),
    maxValue: '01/31/2024',
    disabledDays: [0, 6],
    disabledDates: ['01/1[56]', day(2024, 1, 17)],
    disabledDatesText: 'Closed on {0}',
  });
  const errors = (text: string) => field.getErrors(text).join('; ');
  expect(errors('12/29/2023')).toBe('The date in this field must be equal to or after 01/01/2024');
  expect([errors('01/01/2024'), errors('01/31/2024')]).toEqual(['', '']);
  expect(errors('02/01/2024')).toBe('The date in this field must be equal to or before 01/31/2024');
  // January 6, 2024 is a Saturday, day 6 of `disabledDays`. The 16th matches the pattern
  // `01/1[56]`, and the 17th is given as a date; both put their text into `{0}`.
  expect([errors('01/06/2024'), errors('01/16/2024'), errors('01/17/2024')]).toEqual([
    'Disabled',
    'Closed on 01/16/2024',
    'Closed on 01/17/2024',
  ]);
  field.setDisabledDates(null);
  expect([errors('01/16/2024'), errors('')]).toEqual(['', '']);
  const withHours = make({ format: 'm/d/Y H:i', maxValue: day(2024, 1, 31) }).field;
  // The latest day is given as midnight, but 15:00 on that day is still within the limit.
  expect(withHours.getErrors('01/31/2024 15:00')).toEqual([]);
  expect(make({ allowBlank: false }).field.getErrors()).toEqual(['This field is required']);
});

test('where only months are shown, that of the earliest day can be chosen', () => {
  const { field } = make({ format: 'm/Y', minValue: day(2026, 3, 15) });
  // `03/2026` is read as March 1, which lies before March 15. The limit has to be compared by
  // month here, or the month of the earliest day could never be chosen.
  expect(['02/2026', '03/2026'].map((text) => field.getErrors(text).length)).toEqual([1, 0]);
});

test('nothing is wrong yet with an empty field whose days are open', async () => {
  const { field } = make({ allowBlank: false });
  const other = new Checkbox({ renderTo: document.body, margin: '300 0 0 0' });
  await userEvent.click(field.getTrigger('picker').el.dom);
  // The click puts the focus into the calendar, which still belongs to the field. The check for an
  // empty field has to wait until the focus leaves both.
  expect([field.isExpanded, field.hasActiveError()]).toEqual([true, false]);
  await userEvent.click(other.inputEl.dom);
  expect([field.isExpanded, field.hasActiveError()]).toEqual([false, true]);
});

test('the picker chooses among the field’s days', async () => {
  const select = vi.fn();
  const { field } = make({
    value: day(2024, 3, 15),
    minValue: day(2024, 3, 4),
    disabledDates: ['03/25'],
    disabledDatesText: 'Closed on {0}',
    listeners: { select },
  });
  // The label has to match in full, so `March 3` does not find March 30.
  const cell = (label: string): HTMLElement =>
    field.picker?.eventEl.dom.querySelector(`[aria-label="${label}"]`);
  const state = () => [field.getRawValue(), field.isExpanded, document.activeElement === field.inputEl.dom];
  const trigger = field.getTrigger('picker').el.dom;

  await userEvent.click(trigger);
  expect([field.picker?.hasFocus, cell('March 3').dataset['qtip'], cell('March 25').dataset['qtip']]).toEqual(
    [true, 'The date in this field must be equal to or after 03/04/2024', 'Closed on 03/25/2024'],
  );
  await userEvent.click(cell('March 12').firstElementChild as Element);
  expect([...state(), select.mock.calls]).toEqual(['03/12/2024', false, true, [[field, day(2024, 3, 12)]]]);

  // Space shows the highlighted date, and brings the former one back.
  await userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}{ArrowRight} ');
  expect(state()).toEqual(['03/13/2024', true, false]);
  await userEvent.keyboard(' ');
  expect(state()).toEqual(['03/12/2024', true, false]);
  await userEvent.keyboard('{ArrowLeft}{Escape}');
  expect(state()).toEqual(['03/12/2024', false, true]);

  // The calendar exists already, so new limits have to reach it as well: March 18 is now too
  // early, and March 25 is open again.
  field.setMinValue(day(2024, 3, 20));
  field.setDisabledDates([]);
  await userEvent.click(trigger);
  expect([cell('March 18').dataset['qtip'], cell('March 25').dataset['qtip']]).toEqual([
    'The date in this field must be equal to or after 03/20/2024',
    undefined,
  ]);
  // Tab chooses on its way, but not what can't be chosen.
  await userEvent.tab();
  expect([field.getRawValue(), field.isExpanded, field.containsFocus]).toEqual(['03/12/2024', false, false]);
});

test('another day is chosen for the time that shows', async () => {
  const { field } = make({ format: 'd.m.Y H:i', value: day(2024, 3, 5, 14, 30) });
  const select = vi.fn();
  field.on('select', select);
  field.focus();
  await userEvent.keyboard('{ArrowDown}{ArrowRight} ');
  expect(field.getRawValue()).toBe('06.03.2024 14:30');
  await userEvent.keyboard('{ArrowRight}{Enter}');
  // Space has shown March 6 without firing `select`; the one call comes from Enter. Both days keep
  // the 14:30 of the field.
  expect([field.getRawValue(), select.mock.calls]).toEqual([
    '07.03.2024 14:30',
    [[field, day(2024, 3, 7, 14, 30)]],
  ]);
  // A picker of the application's own may choose the time as well.
  field.picker.fireEvent('select', field.picker, day(2024, 3, 8, 16));
  // This date brings its own hour, so 16:00 replaces the 14:30 that days from the calendar had
  // kept.
  expect(field.getRawValue()).toBe('08.03.2024 16:00');
});

test('a bound date reaches the view model when it is chosen or left', async () => {
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { due: day(2024, 3, 15) } },
    items: [{ wtype: 'datefield', bind: '{due}' }],
  });
  const [field] = view.items.items;
  const model = view.getViewModel();
  // Bindings are delivered with `notify`, so the field has no text to compare before this call.
  model.notify();
  expect(field.getRawValue()).toBe('03/15/2024');
  await userEvent.fill(field.inputEl.dom, '3/16/24');
  await userEvent.tab();
  expect(DateUtil.format(model.get('due'), 'Y-m-d')).toBe('2024-03-16');
});

test('the picker closes when its field goes out of sight by code, and the focus stays with what shows', () => {
  const tabs = new TabPanel({
    renderTo: document.body,
    height: 100,
    items: [
      { title: 'a', items: [{ wtype: 'datefield' }] },
      { title: 'b', items: [{ wtype: 'textfield', itemId: 'other' }] },
    ],
  });
  const [date] = tabs.query('datefield');
  date.focus();
  date.expand();
  // The focus is inside the calendar when the tab changes. Closing usually returns it to the
  // date's input, but that is hidden by then, so it must stay in the new tab.
  date.picker.focus();
  tabs.setActiveTab(1);
  expect([date.isExpanded, date.picker.isVisible()]).toEqual([false, false]);
  expect(document.activeElement).toBe(tabs.query('#other')[0].inputEl.dom);
});

test('Tab leads from the open calendar to the next field', async () => {
  const items = ['datefield', 'textfield', 'textfield'].map((wtype) => ({ wtype }) as Item);
  const view = new Container({ renderTo: document.body, items });
  const [date, next] = view.items.items;
  date.focus();
  date.expand();
  await userEvent.keyboard('{Tab}');
  // A third field follows, so a Tab that counted twice would land there and fail here.
  expect([date.isExpanded, next.hasFocus]).toEqual([false, true]);
});

test('Tab leads from the open calendar of a cell to the next cell, with the day', async () => {
  const store = new Store({ fields: ['due', 'note'], data: [{ due: day(2024, 1, 5), note: '' }] });
  const grid = new GridPanel({
    renderTo: document.body,
    store,
    columns: [
      { dataIndex: 'due', editor: 'datefield' },
      { dataIndex: 'note', editor: 'textfield' },
    ],
    plugins: 'cellediting',
  });
  await userEvent.dblClick(grid.el.dom.querySelector('td'));
  // The arrows open the calendar and go from January 5 to 6. Tab takes that day into the record
  // and opens the next cell, which receives `soon`.
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{Tab}soon{Enter}');
  expect(store.getAt(0)?.getData()).toMatchObject({ due: day(2024, 1, 6), note: 'soon' });
  grid.destroy();
  store.destroy();
});
