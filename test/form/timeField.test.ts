/*
 * Tests the time field and its picker: how the list of times is built, how typed texts become
 * times, and how values reach forms, records and bindings. The field keeps its times on one fixed
 * day, 2008-01-01, so limits and values count by their time of day alone. Where a record holds a
 * full date, an edit has to put the time back on the record's own day. Typing goes through
 * `enter`, which replaces the text and leaves the field, so that the checks see the text in its
 * final format.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, DateUtil, Store, TimeField, type TimeFieldOptions, TimePicker } from '../../src';

const make = (options: Partial<TimeFieldOptions> = {}): any =>
  new TimeField({ renderTo: document.body, ...options });

const time = (value: Date | null) => value && DateUtil.format(value, 'Y-m-d H:i:s');

/** Types a text in the place of the one there is, and leaves. */
async function enter(field: any, text: string): Promise<void> {
  // `true` selects the present text, so the first key replaces it.
  field.focus(true);
  await userEvent.keyboard(text);
  // The list would offer something to those who leave by Tab.
  field.collapse();
  field.inputEl.dom.blur();
}

test('the list has the times of a day, between the limits', async () => {
  const texts = (picker: any) =>
    picker
      .getStore()
      .getRange()
      .map((record: any) => record.get('disp'));
  // Each row has the options, the number of entries, the first and the last. Steps of 15 minutes
  // give 24 * 4 = 96; steps of 7 give 206, since 205 * 7 = 1435 minutes is 11:55 PM and the next
  // would pass midnight. From 9 to 17 there are 8 * 4 + 1 = 33, though the limits lie on different
  // days.
  const lists: [object, number, string, string][] = [
    [{}, 96, '12:00 AM', '11:45 PM'],
    [{ increment: 7 }, 206, '12:00 AM', '11:55 PM'],
    [
      { format: 'H:i', minValue: new Date(2026, 5, 1, 9), maxValue: new Date(2026, 5, 2, 17) },
      33,
      '09:00',
      '17:00',
    ],
  ];
  for (const [options, count, first, last] of lists) {
    const picker = new TimePicker({ renderTo: document.body, ...options });
    expect([texts(picker).length, texts(picker)[0], texts(picker).at(-1)]).toEqual([count, first, last]);
  }
  const limit = new Date(2026, 5, 1, 16);
  const field = make({ minValue: '9:00 AM', maxValue: limit });
  field.focus();
  field.expand();
  // From 9:00 to 16:00 there are 7 * 4 + 1 = 29 times. The year shows that the field took the time
  // from the given date without moving that object to its own fixed day.
  expect([texts(field.picker).length, limit.getFullYear()]).toEqual([29, 2026]);
  // The list is open here, and a new limit has to shorten it at once.
  field.setMaxValue('10:00');
  expect(texts(field.picker)).toEqual(['9:00 AM', '9:15 AM', '9:30 AM', '9:45 AM', '10:00 AM']);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect([field.inputEl.dom.value, time(field.getValue())]).toEqual(['9:15 AM', '2008-01-01 09:15:00']);
  // With an increment of 0 the times would never advance to the end of the day, so it is refused.
  expect(() => TimePicker.createStore('H:i', 0)).toThrow();
});

test('many texts are a time, and are shown in the one format', async () => {
  const field = make();
  const cases: [text: string, shown: string, value: string | null][] = [
    ['1007', '10:07 AM', '10:07'],
    ['9', '9:00 AM', '09:00'],
    ['2:30pm', '2:30 PM', '14:30'],
    ['14:30', '2:30 PM', '14:30'],
    [' 9:30 ', '9:30 AM', '09:30'],
    ['17.45', '5:45 PM', '17:45'],
    ['25:00', '25:00', null],
    ['12:75', '12:75', null],
    ['noon', 'noon', null],
  ];
  for (const [text, shown, value] of cases) {
    await enter(field, text);
    // A text that is no time stays as typed, with a null value and an error that quotes it. The
    // input is in each comparison so that a failure names its case.
    expect([text, field.inputEl.dom.value, time(field.getValue())]).toEqual([
      text,
      shown,
      value && `2008-01-01 ${value}:00`,
    ]);
    expect(field.getActiveErrors()).toEqual(value ? [] : [`${text} is not a valid time`]);
  }
});

test('the list offers the time that the text means', async () => {
  const field = make();
  // By its letters alone, the first entry for both texts would be `12:00 AM`. The list has to go
  // by the time they mean: 12 is noon and 1 is one in the morning.
  for (const [text, shown] of [
    ['12', '12:00 PM'],
    ['1', '1:00 AM'],
  ]) {
    field.focus(true);
    await userEvent.keyboard(`${text}{Tab}`);
    expect([text, field.inputEl.dom.value]).toEqual([text, shown]);
  }
});

test('values of any day keep their time; limits are told', async () => {
  const field = make({ submitFormat: 'H:i', minValue: '9:00 AM', maxValue: '5:00 PM', name: 'at' });
  expect(field.getSubmitData()).toBe(null);
  field.setValue(new Date(2026, 2, 3, 14, 30, 20, 5));
  // The day is replaced and the seconds stay in the value, while the shown text and the submitted
  // one follow their own formats.
  expect([time(field.getValue()), field.inputEl.dom.value, field.getSubmitData()]).toEqual([
    '2008-01-01 14:30:20',
    '2:30 PM',
    { at: '14:30' },
  ]);
  await enter(field, '8:30 AM');
  expect(field.getActiveErrors()).toEqual(['The time in this field must be equal to or after 9:00 AM']);
  await enter(field, '18:00');
  expect(field.getActiveErrors()).toEqual(['The time in this field must be equal to or before 5:00 PM']);
  field.setValue('10:15');
  expect([field.isValid(), field.getSelectedRecord().get('disp')]).toEqual([true, '10:15 AM']);
});

test('times snap to those of the list', () => {
  const snapped = (increment: number, text: string) => {
    const field = make({ increment, snapToIncrement: true, value: text });
    return field.inputEl.dom.value;
  };
  // The nearest step wins: 10:07 is 7 minutes past 10:00 and 8 before 10:15. With steps of 7, ten
  // past midnight lies between 7 and 14 and is nearer to 7. For 11:58 PM the nearest would be
  // midnight of the next day, which is not in the list, so the last entry is taken.
  expect([
    snapped(15, '10:07'),
    snapped(15, '10:08'),
    snapped(7, '12:10 AM'),
    snapped(15, '11:58 PM'),
  ]).toEqual(['10:00 AM', '10:15 AM', '12:07 AM', '11:45 PM']);
});

test.each(['form', 'grid', 'binding'])('a record keeps its day, whoever edits the time: %s', async (way) => {
  // Has seconds and milliseconds that the field doesn't show, so writing back the shown text would
  // change the record.
  const moment = new Date(2024, 4, 5, 14, 37, 12, 345);
  const store = new Store({ fields: [{ name: 'start', type: 'date' }, 'end'], data: [{ start: moment }] });
  const record = store.first();
  const view: any = new Container({
    renderTo: document.body,
    viewModel: { data: { record } },
    items: [
      { wtype: 'form', items: [{ wtype: 'timefield', name: 'start' }] },
      { wtype: 'timefield', itemId: 'binding', bind: '{record.start}' },
      {
        wtype: 'grid',
        store,
        height: 200,
        plugins: [{ ptype: 'cellediting', clicksToEdit: 1 }],
        columns: [
          { dataIndex: 'start', editor: 'timefield' },
          { dataIndex: 'end', editor: 'textfield' },
        ],
      },
    ],
  });
  const form = view.down('form').getForm();
  const [cell] = view.el.dom.querySelectorAll('.w-grid-cell');
  const edit = async (keys: string) => {
    if (way === 'form') {
      form.loadRecord(record);
    }
    await userEvent.click(
      way === 'grid' ? cell : view.down(way === 'form' ? 'form timefield' : '#binding').inputEl.dom,
    );
    await userEvent.keyboard(keys);
    await userEvent.tab();
    if (way === 'form') {
      form.updateRecord();
    }
    // Runs the bindings that are still waiting, so that the record is up to date before it is
    // checked.
    view.getViewModel().notify();
  };
  // Enters and leaves without changing the text; the record must stay clean and keep its full
  // precision.
  await edit('{ArrowLeft}');
  expect([record.dirty, record.get('start')]).toEqual([false, moment]);
  await edit('{Control>}a{/Control}9:05 AM');
  expect(record.get('start')).toEqual(new Date(2024, 4, 5, 9, 5));
});

test('where only the list counts, its times can be typed in any way', async () => {
  const field = make({ format: 'H:i', forceSelection: true, value: '11:30' });
  // The rows build on each other: `815` selects 08:15, then 8:20 is a time but not one of the
  // list, so the field returns to 08:15.
  for (const [text, shown] of [
    ['815', '08:15'],
    ['8:20', '08:15'],
    ['9 pm', '21:00'],
  ] as const) {
    await enter(field, text);
    expect([text, field.inputEl.dom.value]).toEqual([text, shown]);
  }
});
