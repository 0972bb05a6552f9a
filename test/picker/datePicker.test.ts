/*
 * Checks the calendar sheet of a date picker: how its cells are marked, how keys, clicks, buttons
 * and the wheel move the highlight or choose a date, and how a month is picked above the days. The
 * tests keep apart the highlighted date, the picker's value and the select event, because some
 * steps change one without the others. A shared helper renders a picker at 15 March 2024 and logs
 * its events. Where today matters for the marks, the date is faked.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { DatePicker, type DatePickerOptions, DateUtil } from '../../src';
import { clock } from '../support/clock';

// Runs after a failed test as well, so a faked date can't leak into the next one.
afterEach(() => {
  vi.useRealTimers();
});

const show = (date?: Date | null) => DateUtil.format(date, 'Y-m-d');

function make(options: Partial<DatePickerOptions> = {}) {
  const log: string[] = [];
  const picker = new DatePicker({
    renderTo: document.body,
    value: new Date(2024, 2, 15, 17, 30),
    disableAnim: true,
    listeners: {
      // Only these two events are logged, so an empty log means that nothing was chosen, even if
      // the value has changed.
      select: (_picker, date) => void log.push(`select ${show(date)}`),
      tabout: () => void log.push('tabout'),
    },
    ...options,
  });
  // The focus is set before the keys are sent, since they go to whatever has it.
  const press = (keys: string) => {
    picker.focus();
    return userEvent.keyboard(keys);
  };
  // Finds a day by its label of month and day, which also tells apart equal numbers from the
  // months before and after.
  const cell = (text: string): HTMLElement =>
    picker.cells.elements.find((each) => each.getAttribute('aria-label') === text);
  return { picker, log, press, cell };
}

test('the sheet shows the month, the highlight, today and what can’t be chosen', () => {
  // Only the date is faked. Real timers go on, so the page and whatever waits for them aren't held
  // up.
  vi.useFakeTimers({ now: new Date(2024, 2, 12, 10), toFake: ['Date'] });
  const { picker, cell } = make({
    minDate: new Date(2024, 2, 4, 15),
    disabledDays: [0],
    disabledDates: ['03/2[56]'],
    disabledDatesText: 'Closed on %0',
  });
  // Gives the cell's classes without their prefix, its tip, whether it is selected and the element
  // that explains its state.
  const look = (label: string) => {
    const { className, dataset, ariaSelected } = cell(label);
    const reason = cell(label).getAttribute('aria-describedby')?.replaceAll(`${picker.id}-`, '');
    return [className.replaceAll('w-datepicker-', ''), dataset['qtip'], ariaSelected, reason];
  };
  // This day is a Sunday and also too early. The lower limit wins, for the tip as well as for the
  // reason.
  expect(look('February 25')).toEqual(['prevday disabled cell', picker.minText, 'false', 'ariaMinText']);
  // The limit is given for 15:00, but the whole day can be chosen, so the time of a limit doesn't
  // count.
  expect(look('March 4')).toEqual(['active cell', undefined, 'false', undefined]);
  expect(look('March 12')).toEqual(['active today cell', undefined, 'false', 'todayText']);
  expect(look('March 15')).toEqual(['active selected cell', undefined, 'true', undefined]);
  expect(look('March 17')).toEqual(['active disabled cell', 'Disabled', 'false', 'ariaDisabledDaysText']);
  // The pattern 03/2[56] matches 03/25/2024, and that text takes the place of %0 in the tip.
  expect(look('March 25')).toEqual([
    'active disabled cell',
    'Closed on 03/25/2024',
    'false',
    'ariaDisabledDatesText',
  ]);
  expect(look('April 6')[0]).toBe('nextday cell');
  expect([picker.monthBtn?.getText(), picker.todayBtn?.disabled, picker.activeCell]).toEqual([
    'March 2024',
    false,
    cell('March 15'),
  ]);

  // Nothing but the date is left of the time.
  expect(picker.getValue()).toEqual(new Date(2024, 2, 15));
  // The lower limit now lies a day after the faked today, so the button for today has to be
  // disabled.
  picker.setDisabledDates(null).setMinDate(new Date(2024, 2, 13));
  expect([look('March 25')[0], picker.todayBtn?.disabled]).toEqual(['active cell', true]);
  picker.disable();
  picker.enable();
  // Enabling the picker as a whole must not enable a button that is off because of the limits.
  expect(picker.todayBtn?.disabled).toBe(true);
});

test('today is marked anew in a page that stays open over midnight', async () => {
  vi.useFakeTimers({ now: new Date(2024, 2, 12, 23, 59), toFake: ['Date'] });
  const { press, cell } = make();
  vi.setSystemTime(new Date(2024, 2, 13, 0, 1));
  // Any move of the highlight is enough to set the mark for today again, from the 12th to the
  // 13th.
  await press('{ArrowRight}');
  const isMarked = (label: string) => cell(label).classList.contains('w-datepicker-today');
  expect([isMarked('March 12'), isMarked('March 13')]).toEqual([false, true]);
});

// Starts at 15 March 2024. Three weeks down is 21 days, which is 5 April. End and then PageUp goes
// from 31 March to 29 February, the last day there is. With Control, up is a year later and down a
// year earlier.
test.each([
  ['{ArrowRight}', '2024-03-16'],
  ['{ArrowDown}{ArrowDown}{ArrowDown}', '2024-04-05'],
  ['{ArrowLeft}{ArrowUp}', '2024-03-07'],
  ['{Home}{ArrowLeft}', '2024-02-29'],
  ['{End}{PageUp}', '2024-02-29'],
  ['{PageDown}', '2024-04-15'],
  ['{Control>}{ArrowUp}{/Control}', '2025-03-15'],
  ['{Control>}{ArrowDown}{ArrowRight}{/Control}', '2023-04-15'],
  ['{Control>}{PageUp}{/Control}', '2023-03-15'],
])('keys move the highlight: %s', async (keys, expected) => {
  const { picker, log, press } = make();
  await press(keys);
  // The cell shows the day without a leading zero, so 05 is compared as 5. The empty log shows
  // that moving chooses nothing.
  expect([show(picker.activeDate), picker.activeCell?.textContent, log]).toEqual([
    expected,
    String(Number(expected.slice(-2))),
    [],
  ]);
});

test('a click, Enter, Tab and the button for today choose a date; Space doesn’t', async () => {
  const handler = vi.fn();
  const { picker, log, press, cell } = make({ handler, disabledDays: [0] });
  await userEvent.click(cell('April 2').firstElementChild as Element);
  await press('{ArrowRight}{Enter}');
  await press('{ArrowRight} ');
  // Space makes 4 April the value, but no select event tells of it. The log holds only the click
  // and Enter.
  expect([show(picker.value), log]).toEqual(['2024-04-04', ['select 2024-04-02', 'select 2024-04-03']]);

  // 7 April is a Sunday and so disabled. Neither the click nor Enter on it adds to the log.
  await userEvent.click(cell('April 7').firstElementChild as Element);
  picker.update(new Date(2024, 3, 7));
  await press('{Enter}');
  expect(log.length).toBe(2);
  // On a disabled day Tab only tells that the focus leaves. On 8 April it selects the date
  // instead, and tabout isn't told.
  await press('{Tab}');
  picker.update(new Date(2024, 3, 8));
  await press('{Tab}');
  // Sundays are allowed again before the button is used, or the test would fail whenever it runs
  // on one.
  picker.setDisabledDays(null);
  await userEvent.click(picker.todayBtn?.el.dom);
  expect(log.slice(2)).toEqual(['tabout', 'select 2024-04-08', `select ${show(new Date())}`]);
  // The handler is called once for each select: two from before and two from here.
  expect(handler).toHaveBeenCalledTimes(4);
  expect(handler).toHaveBeenLastCalledWith(picker, DateUtil.clearTime(new Date()));

  picker.disable();
  // While the picker is disabled, neither a click nor the method for today may reach the handler.
  await userEvent.click(picker.cells.elements[20].firstElementChild, { force: true });
  picker.selectToday();
  expect(handler).toHaveBeenCalledTimes(4);
});

test('arrows and the wheel turn the months', async () => {
  clock.stop();
  const { picker, log } = make({ showToday: false });
  await userEvent.click(picker.prevEl.dom);
  expect(show(picker.value)).toBe('2024-02-15');
  await userEvent.click(picker.nextEl.dom);
  await userEvent.click(picker.nextEl.dom);
  expect(show(picker.value)).toBe('2024-04-15');
  // The event is made by hand so that each turn has a known direction. It bubbles, as a real one
  // would.
  const turn = (deltaY: number) =>
    picker.eventEl.dom.dispatchEvent(new WheelEvent('wheel', { deltaY, bubbles: true, cancelable: true }));
  turn(100);
  turn(100);
  turn(-100);
  // A positive delta goes a month on and a negative one back, so two on and one back lead from
  // April to May. The months turn without a select event, and without the button for today there
  // is no footer.
  expect([show(picker.value), log, picker.footerEl]).toEqual(['2024-05-15', [], null]);
});

test('a month is chosen above the days', async () => {
  const { picker, log } = make({ value: new Date(2024, 0, 31) });
  const open = async () => {
    await userEvent.click(picker.monthBtn?.btnWrap.dom);
    return picker.monthPicker as NonNullable<typeof picker.monthPicker>;
  };
  const months = await open();
  // Months count from 0, so January is 0. The month picker covers the days exactly, with the same
  // width and the same corner.
  expect([months.getValue(), months.getWidth(), months.getXY()]).toEqual([
    [0, 2024],
    picker.getWidth(),
    picker.getXY(),
  ]);
  // Neighbouring months aren't neighbours in this list: index 0 is January, 2 is February and 4 is
  // March.
  await userEvent.click(months.months.elements[2]);
  await userEvent.click(months.okBtn?.el.dom);
  // February has no 31st day.
  expect([show(picker.value), months.isVisible()]).toEqual(['2024-02-29', false]);

  await open();
  // A double click takes the month at once, without the button. The day stays at 29 and doesn't go
  // back to the 31 it was at first.
  await userEvent.dblClick(months.months.elements[0]);
  expect([show(picker.value), months.isVisible()]).toEqual(['2024-01-29', false]);
  await open();
  await userEvent.click(months.months.elements[0]);
  // Cancel drops the month that was clicked just before and leaves the value alone.
  await userEvent.click(months.cancelBtn?.el.dom);
  expect([show(picker.value), months.isVisible()]).toEqual(['2024-01-29', false]);

  // Enter means what can be seen.
  await open();
  await userEvent.click(months.months.elements[4]);
  picker.focus();
  await userEvent.keyboard('{Enter}');
  // Enter goes to the month picker while that is open and confirms March. The log is still empty,
  // as choosing a month selects no date.
  expect([show(picker.value), months.isVisible(), log]).toEqual(['2024-03-29', false, []]);

  // Arrows leave the days below alone, and Esc gives the choice up.
  await open();
  picker.focus();
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{Enter}');
  // Here Enter only marks April, which is 3, and the month picker stays open. The highlighted day
  // below is still 29 March.
  expect([months.getValue(), show(picker.getActive())]).toEqual([[3, 2024], '2024-03-29']);
  await userEvent.keyboard('{Escape}');
  expect([show(picker.value), picker.isChoosingMonth, picker.hasFocus]).toEqual(['2024-03-29', false, true]);

  // It hides with the picker, also on its way.
  picker.showMonthPicker(true);
  picker.hide();
  // Gives anything still under way time to end, since it could otherwise bring the month picker
  // back after the checks.
  await new Promise((resolve) => setTimeout(resolve, 400));
  picker.show();
  expect([months.isVisible(), months.el.isVisible()]).toEqual([false, false]);
});

test('packs replace texts, the first day of the week and what stands above the days', () => {
  const { prototype } = DatePicker;
  // The prototype is shared by all pickers, so its values are kept here and put back in the end
  // even if a check fails.
  const { startDay, getDayInitial } = prototype;
  prototype.startDay = 1;
  prototype.getDayInitial = (name) => name.slice(0, 2);
  try {
    const { picker } = make({ todayText: 'Heute, {0}', format: 'd.m.Y' });
    // A start day of 1 puts Monday first, and the replaced method cuts each name to two letters.
    expect(picker.eventEl.dom.querySelector('tr')?.textContent).toBe('MoTuWeThFrSaSu');
    // The place {0} in the text is filled with today's date in the picker's own format.
    expect(picker.todayBtn?.getText()).toBe(`Heute, ${DateUtil.format(new Date(), 'd.m.Y')}`);
  } finally {
    Object.assign(prototype, { startDay, getDayInitial });
  }
});
