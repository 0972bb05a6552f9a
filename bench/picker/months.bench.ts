/*
 * Sets paging through a `DatePicker` against filling a table by hand, 100 months a round. The
 * table is made once, and `draw` rewrites the text, label and class of its cells for the month it
 * is given.
 */
import '../../theme/base/index.scss';
import { DatePicker, DateUtil } from '../../src';
import { compare } from '../compare';

const picker = new DatePicker({ renderTo: document.body, value: new Date(2024, 0, 15) });

const { monthNames } = DateUtil;
const heading = document.createElement('div');
const table = document.createElement('table');
// Six weeks are enough for any month: at most 6 days before the first and 31 of its own make 37 of
// the 42 cells.
for (let week = 0; week < 6; week++) {
  const row = table.insertRow();
  for (let day = 0; day < 7; day++) {
    row.insertCell().append(document.createElement('div'));
  }
}
document.body.append(heading, table);

/** The same sheet: numbers, labels, and which days belong to the month. */
function draw(month: Date): void {
  // `month` has to be the first of its month, as its weekday tells how far to go back. January
  // 2024 began on a Monday, so 1 - 1 gives day 0, which is Sunday, December 31.
  const day = new Date(month.getFullYear(), month.getMonth(), 1 - month.getDay());
  heading.textContent = `${monthNames[month.getMonth()]} ${month.getFullYear()}`;
  for (const cell of table.querySelectorAll('td')) {
    const isShown = day.getMonth() === month.getMonth();
    (cell.firstChild as HTMLElement).textContent = String(day.getDate());
    cell.setAttribute(
      'aria-label',
      `${monthNames[day.getMonth()]} ${String(day.getDate()).padStart(2, '0')}`,
    );
    cell.className = `w-datepicker-cell ${isShown ? 'w-datepicker-active' : 'w-datepicker-nextday'}`;
    day.setDate(day.getDate() + 1);
  }
}

compare('100 months of a date picker, one after the other', {
  ours() {
    for (let month = 0; month < 100; month++) {
      picker.showNextMonth();
      picker.el.dom.offsetHeight;
    }
  },
  reference() {
    for (let month = 0; month < 100; month++) {
      // Months above 11 run on into later years: 99 is April 2032.
      draw(new Date(2024, month, 1));
      table.offsetHeight;
    }
  },
});
picker.destroy();
