/*
 * Checks forms from plain values up to whole panels: how values of equal names merge, how they
 * turn into record data and back, which fields count as part of a form, and when its validity is
 * told. The first tests call the value functions directly with hand-made entries. The others build
 * a panel, take its form with `getForm()` and go through loading, editing, updating and resetting
 * in that order, since each step starts from what the one before left. Logs of `validitychange`
 * hold changes only, so their length matters as much as their last entry.
 */
import { describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { define, FormPanel, type FormPanelOptions, type Model } from '../../src';
import { mergeValues, readErrors, toRecordValue } from '../../src/form/formValues';

const make = (items: FormPanelOptions['items'], options: Partial<FormPanelOptions> = {}) =>
  new FormPanel({ renderTo: document.body, items, ...options });

/**
 * Mixes a typed field, one with a default and three bare names. Thus `paid` is known to be a truth
 * value, while for `call` the value that the record has must show it.
 */
const Order = define(null, {
  extend: 'Dova.data.Model',
  fields: [{ name: 'paid', type: 'bool' }, { name: 'town', defaultValue: 'Kassel' }, 'size', 'tags', 'call'],
}) as unknown as typeof Model;

/**
 * An entry without a tick has the value `null` but isn't left out, so the functions still learn
 * that a box of this name exists.
 */
const box = (name: string, inputValue: unknown, isChecked: boolean) =>
  ({ name, value: isChecked ? inputValue : null, box: 'check', isChecked }) as const;
const radio = (value: string, isChecked: boolean) =>
  ({ name: 'kind', value: isChecked ? value : null, box: 'radio', isChecked }) as const;

test('fields of one name give a list, radio buttons their choice', () => {
  const values = mergeValues([
    { name: 'tag', value: 'a' },
    { name: 'tag', value: 'b' },
    { name: 'constructor', value: 1 },
    radio('x', true),
    radio('y', false),
    box('size', 's', false),
    box('size', 'm', true),
  ]);
  // Two texts of one name make a list, and so do two boxes, even with a single tick: `['m']`.
  // Radio buttons give the bare choice. `constructor` exists on plain objects already, so a
  // careless look-up would take it for a second value of that name.
  expect(values).toEqual({ tag: ['a', 'b'], constructor: 1, kind: 'x', size: ['m'] });
});

// After the description come the entries of the boxes, the value that the record has now, whether
// its field is a truth value, and the result.
test.each([
  ['a truth value', [box('a', 'on', true)], false, false, true],
  ['a truth value that isn’t there yet', [box('a', 'on', false)], null, true, false],
  ['1 for a tick', [box('a', 'on', true)], 0, false, 1],
  ['0 for no tick', [box('a', 'on', false)], 1, false, 0],
  ['a tick where it had nothing', [box('a', 'on', true)], null, false, true],
  ['what a box stands for', [box('a', 'yes', true)], 'no', false, 'yes'],
  ['a single value', [box('a', 's', true), box('a', 'm', false)], 'm', false, 's'],
  ['a list', [box('a', 's', false), box('a', 'm', true)], ['s'], false, ['m']],
  ['nothing', [box('a', 's', false), box('a', 'm', false)], ['s'], false, []],
])('a record keeps %s', (_name, given, current, isTruth, expected) => {
  // The present value decides the shape. With `s` ticked and `m` not, a record that held `'m'`
  // gets `'s'`; with `m` ticked, one that held `['s']` gets `['m']`. A lone box of the value 'on'
  // likewise gives 1 where there was 0, and `true` where there was nothing.
  expect(toRecordValue(given, current, isTruth)).toEqual(expected);
});

test('servers name what is wrong in several ways', () => {
  const expected = { a: ['No', 'Really'], b: ['Short'] };
  // The name may stand under `id`, `field` or `name`, the text under `msg` or `message`. Two
  // entries for `a` add up to one list, and the entry for `c` is dropped because it has no text.
  const list = [
    { id: 'a', msg: 'No' },
    { field: 'a', message: 'Really' },
    { name: 'b', message: ['Short'] },
    { field: 'c' },
  ];
  // `readErrors` gives pairs of name and messages. Anything that is neither an object nor a list,
  // such as a text, gives none.
  const read = (errors: unknown) => Object.fromEntries(readErrors(errors));
  expect([read({ a: ['No', 'Really'], b: 'Short' }), read(list), read('x')]).toEqual([
    expected,
    expected,
    {},
  ]);
});

test('a form has the fields below its panel in their order, and not those that edit cells', () => {
  // The last field is blank without being allowed to, so the form could not be valid if it
  // counted.
  const view = make([
    { wtype: 'textfield', name: 'a' },
    { wtype: 'fieldset', items: [{ wtype: 'textfield', name: 'c' }] },
    { wtype: 'textfield', name: 'x', excludeForm: true, allowBlank: false },
  ]);
  const form = view.getForm();
  const names = () => form.getFields().items.map((field) => field.name);
  expect([names(), form.isValid()]).toEqual([['a', 'c'], true]);
  // `b` is made last but stands before `c`, and the form must list it there: the order is that of
  // the panel, not of arrival.
  view.items.getAt(1).insert(0, { wtype: 'container', items: [{ wtype: 'textfield', name: 'b' }] });
  expect(names()).toEqual(['a', 'b', 'c']);
  // Moves `a` behind the field set. The set is then the first item, so removing item 0 below takes
  // `b` and `c` away together.
  view.move(0, 1);
  expect(names()).toEqual(['b', 'c', 'a']);
  view.remove(view.items.getAt(0));
  expect(names()).toEqual(['a']);
});

describe('validity', () => {
  const required = (name: string) => ({ wtype: 'textfield' as const, name, allowBlank: false });

  test('is told when it changes, whatever field has changed it', async () => {
    const view = make([required('a'), { wtype: 'container', items: [required('b')] }]);
    const form = view.getForm();
    const log: unknown[] = [];
    form.on('validitychange', (_form: unknown, valid: boolean) => log.push(valid));
    // Asking with `hasInvalidField()` answers without marking: the blank fields stay free of
    // messages.
    expect([form.hasInvalidField(), view.query('[activeError]')]).toEqual([true, []]);
    const [a, b] = view.query('textfield');
    await userEvent.type(a.inputEl.dom, 'x{Tab}');
    // Filling `a` tells `false`, because `b` is still blank. The first known state is told as
    // well, not just a turn from one to the other.
    expect(log).toEqual([false]);
    await userEvent.type(b.inputEl.dom, 'x{Tab}');
    b.setValue('');
    expect([log, form.isValid(), b.getActiveErrors()]).toEqual([
      [false, true, false],
      false,
      ['This field is required'],
    ]);
    // Nobody says that a field has gone with its container.
    view.remove(view.items.last());
    // With `b` gone the filled `a` is what is left, so the form turns valid although no field has
    // changed.
    expect(log).toEqual([false, true, false, true]);
    a.setValue('');
    // `a` is blank and has just made the form invalid. A disabled field doesn't count, so
    // switching it off is enough to turn the form back.
    a.disable();
    expect([log, form.isValid()]).toEqual([[false, true, false, true, false, true], true]);
  });

  test('has nothing to do with a set that is switched off', async () => {
    const set = { wtype: 'fieldset', checkboxToggle: true, collapsed: true, items: [required('b')] } as const;
    const view = make([required('a'), set]);
    const form = view.getForm();
    const log: unknown[] = [];
    form.on('validitychange', (_form: unknown, valid: boolean) => log.push(valid));
    view.down('[name=a]').setValue('x');
    // `b` is blank and is even validated by name, yet it lies in a set that is collapsed by its
    // check box, so neither the answers nor the log show it.
    view.down('[name=b]').validate();
    expect([form.isValid(), form.hasInvalidField(), log]).toEqual([true, false, [true]]);
    const { displayEl } = view.down('fieldset').checkboxCmp;
    // Opening the set makes `b` count at once, without any change in the field itself; the second
    // click takes it out again.
    await userEvent.click(displayEl.dom);
    expect([...log, form.isValid()]).toEqual([true, false, false]);
    await userEvent.click(displayEl.dom);
    expect([...log, form.isValid()]).toEqual([true, false, true, true]);
  });

  test('comes back when a field that has to be filled in is needed no more', async () => {
    // The listener uses `view` before the statement that fills it has ended. It runs on a change
    // only, which is after that.
    const view = make([
      { wtype: 'checkbox', listeners: { change: (_box, isOn) => view.down('[name=a]').setDisabled(!isOn) } },
      { ...required('a'), disabled: true },
    ]);
    const form = view.getForm();
    // The log starts with the answer at the beginning: `true`, as the one required field is
    // disabled. The two clicks add `false` and `true`.
    const log: unknown[] = [form.isValid()];
    form.on('validitychange', (_form: unknown, valid: boolean) => log.push(valid));
    const { dom } = view.down('checkbox').inputEl;
    await userEvent.click(dom);
    await userEvent.click(dom);
    expect(log).toEqual([true, false, true]);
  });

  test('depends on a field that nobody has filled in yet, but for the time in which nobody can', async () => {
    const view = make([required('a'), required('b')]);
    const [a, b] = view.items.items;
    const log: unknown[] = [];
    view.getForm().on('validitychange', (_form: unknown, valid: boolean) => log.push(valid));
    // Filling `a` tells `false` on account of `b`, which nobody has touched.
    a.setValue('x');
    b.disable();
    // Lets pending promise callbacks run, so that the valid state in between is told before `b`
    // comes back and isn't merged with what follows. At the end `b` makes the form invalid again
    // without being marked.
    await null;
    b.enable();
    expect([log, b.hasActiveError()]).toEqual([[false, true, false], false]);
  });

  test('is found out without marks, also for fields that say nothing', () => {
    const view = make([required('a')]);
    const [field] = view.items.items;
    const form = view.getForm();
    // From here on the field fires nothing, so the form can't rely on having heard of changes and
    // has to look at the field when asked.
    field.suspendEvents();
    field.setValue('x');
    expect([form.hasInvalidField(), form.isValid()]).toEqual([false, true]);
    field.setValue('');
    // Takes the mark away, not the reason for it. The form must still find the blank field, and
    // asking mustn't bring the mark back.
    field.clearInvalid();
    expect([form.hasInvalidField(), field.hasActiveError()]).toEqual([true, false]);
    field.resumeEvents();
  });
});

describe('a record', () => {
  // One field of each sort that stores values differently: texts, single boxes, a group of radio
  // buttons, and two boxes sharing the name `tags`. `other` has no counterpart in the model, and
  // `size` appears a second time as a display field inside a set that can be switched off.
  const items = [
    { wtype: 'textfield', name: 'town' },
    { wtype: 'textfield', name: 'other', value: 'mine' },
    { wtype: 'checkbox', name: 'paid' },
    { wtype: 'checkbox', name: 'call' },
    {
      wtype: 'radiogroup',
      items: ['s', 'm'].map((inputValue) => ({ name: 'size', inputValue })),
    },
    ...['x', 'y'].map((inputValue) => ({ wtype: 'checkbox', name: 'tags', inputValue })),
    { wtype: 'fieldset', checkboxToggle: true, items: [{ wtype: 'displayfield', name: 'size' }] },
  ] as unknown as FormPanelOptions['items'];

  test.each([true, false])('comes into the fields and goes back as it was, rendered: %j', (rendered) => {
    // The panel is tried with and without elements in the page. `trackResetOnLoad` makes loaded
    // values the new originals, so the form isn't dirty after loading and `reset()` returns to the
    // record.
    const view = make(items, { trackResetOnLoad: true, renderTo: rendered ? document.body : undefined });
    const form = view.getForm();
    const data = { id: 1, paid: true, size: 'm', tags: ['y'], call: true };
    const order = new Order(data);
    form.loadRecord(order);
    expect([view.getRecord(), form.isDirty(), view.down('fieldset').collapsed]).toEqual([
      order,
      false,
      false,
    ]);
    // The record gives no town, so the model's default 'Kassel' is shown. `other` keeps the value
    // of its field, and the lone tick among `tags` is read as 'y' without a list.
    expect(form.getValues()).toMatchObject({
      town: 'Kassel',
      other: 'mine',
      paid: 'on',
      size: 'm',
      tags: 'y',
    });
    form.updateRecord();
    // Writing back without any edit must change nothing, though the form reads 'on' and 'y' where
    // the record has `true` and `['y']`. The values have to return to the types of the record.
    expect([order.dirty, order.data]).toEqual([false, { ...data, town: 'Kassel' }]);
    view.down('[name=town]').setValue('Ulm');
    view.down('[inputValue=s]').setValue(true);
    view.down('[name=paid]').setValue(false);
    view.down('[inputValue=x]').setValue(true);
    form.updateRecord(order);
    // `modified` holds the former values of what has changed. `call` was left alone and must not
    // turn up in it. The new `tags` are `['x', 'y']`, in the order of the boxes, and `other` isn't
    // written since the model has no such field.
    expect(order.modified).toEqual({ town: 'Kassel', size: 'm', paid: true, tags: ['y'] });
    expect([order.get('size'), order.get('tags'), order.get('other')]).toEqual(['s', ['x', 'y'], undefined]);
    // Goes back to what was loaded, so the choice is 'm' again, although the record has meanwhile
    // become 's'.
    form.reset();
    expect([form.isDirty(), form.getValues()['size']]).toEqual([false, 'm']);
    // The choice of one record isn't that of the next, though there may be no button for that.
    form.loadRecord(new Order({ id: 3, size: 'xl' }));
    expect(Object.keys(form.getValues())).not.toContain('size');
    // Loads the full record once more, so that the next one has a choice, tags and ticks to clear
    // away.
    form.loadRecord(order);
    form.loadRecord(new Order({ id: 2, size: null, tags: [], paid: false, call: false }));
    expect(form.getValues()).toMatchObject({ town: 'Kassel', other: 'mine' });
    expect(Object.keys(form.getValues())).not.toContain('size');
  });

  // The field is a truth value, but the buttons may stand for 1 and 0 as well as `true` and
  // `false`. The button that matches must be found either way.
  test.each([
    [true, false],
    [1, 0],
  ])('is shown by the one of two buttons, %j and %j, that says yes or no', (...choices) => {
    const radios = choices.map((inputValue) => ({ wtype: 'radio' as const, name: 'paid', inputValue }));
    const view = make(radios);
    const form = view.getForm();
    const chosen = () => view.query('radio').map((each) => each.getValue());
    // Going to and fro tries both directions from both states. In each round the record sets one
    // choice and `setValues` the opposite one.
    for (const paid of [true, false, true]) {
      form.loadRecord(new Order({ paid }));
      expect(chosen()).toEqual([paid, !paid]);
      form.setValues({ paid: !paid });
      expect(chosen()).toEqual([!paid, paid]);
    }
  });

  test('has nothing that the one before had alone', () => {
    const form = make([
      { wtype: 'textfield', name: 'phone' },
      { wtype: 'numberfield', name: 'copies', value: 1 },
    ]).getForm();
    // Neither `phone` nor `copies` is declared in the model; the data of a record may hold more
    // than its fields.
    const first = new Order({ id: 1, phone: '12', copies: 3 });
    form.loadRecord(first);
    // A part of the same, such as details that come later.
    form.loadRecord(new Order({ id: 1, copies: 4 }));
    // Both records have the id 1 and so count as the same one: the phone number that the second
    // doesn't mention stays, and the copies become 4.
    expect(form.getValues()).toEqual({ phone: '12', copies: '4' });
    form.loadRecord(first);
    const second = new Order({ id: 2 });
    form.loadRecord(second);
    // Another id means another record. What it doesn't mention goes back to the start value of the
    // field, so `copies` is 1 again and not blank.
    expect(form.getValues()).toEqual({ phone: '', copies: '1' });
    // Without an argument the record loaded last is written. The restored start values mustn't
    // count as changes to it, and the first record keeps its number.
    form.updateRecord();
    expect([second.dirty, first.get('phone')]).toEqual([false, '12']);
  });

  test('isn’t marked with what a server has said of the one before', () => {
    const form = make([{ wtype: 'textfield', name: 'town' }]).getForm();
    form.loadRecord(new Order({ town: 'Ulm' }));
    form.markInvalid({ town: 'Where is that?' });
    const field = form.findField('town');
    expect(field.getActiveErrors()).toEqual(['Where is that?']);
    // The next record has the same town. The value of the field doesn't change, so the message has
    // to be cleared by the loading itself.
    form.loadRecord(new Order({ town: 'Ulm' }));
    expect(field.getActiveErrors()).toEqual([]);
  });

  test('isn’t marked because the one before was incomplete', () => {
    // Setting a limit in the midst of loading touches `to` while it is still waiting for its own
    // value. That is the moment at which a mark could appear.
    const limit = (_from: unknown, value: Date): void => form.findField('to').setMinValue(value);
    const form = make([
      { wtype: 'datefield', name: 'from', listeners: { change: limit } },
      { wtype: 'datefield', name: 'to', allowBlank: false },
    ]).getForm();
    // Looks at the form while `to` is blank, so that it is known to be incomplete before the
    // record comes.
    expect(form.isValid()).toBe(false);
    form.loadRecord(new Order({ from: new Date(2026, 0, 1) }));
    // The mark is read before `isValid()` is asked again, so it can only stem from the loading.
    // The field is still blank and the form invalid; it just isn't shown as a mistake.
    expect(form.findField('to').hasActiveError()).toBe(false);
    expect(form.isValid()).toBe(false);
  });

  test('is valid with a value that was wrong in the one before', () => {
    const limit = (_from: unknown, value: number): void => form.findField('to').setMinValue(value);
    const heard: boolean[] = [];
    const form = make([
      { wtype: 'numberfield', name: 'from', listeners: { change: limit } },
      { wtype: 'numberfield', name: 'to' },
    ]).getForm();
    form.on('validitychange', (_form: unknown, isValid: boolean) => heard.push(isValid));
    // The limit becomes 7, so 5 is too small. The next record has the same 5 with a limit of 3:
    // the value doesn't change, yet the field has to be judged anew. The log shows that the form
    // turns valid again by itself.
    form.loadRecord(new Order({ from: 7, to: 5 }));
    expect(form.isValid()).toBe(false);
    form.loadRecord(new Order({ from: 3, to: 5 }));
    expect(heard).toEqual([true, false, true]);
  });
});

test('fields in headers and bars belong to the form, whenever those are made', () => {
  // There is no `renderTo`, so the value for `urgent` is given before the header has been
  // rendered. It mustn't be lost when the box in the header comes into being.
  const panel: any = new FormPanel({
    title: 'Order',
    header: { items: [{ wtype: 'checkbox', name: 'urgent' }] },
    items: [{ wtype: 'textfield', name: 'town' }],
  });
  panel.getForm().setValues({ town: 'Rust', urgent: true });
  panel.render(document.body);
  const values = () => panel.getForm().getValues(false, false, false, true);
  const names = () => Object.keys(values()).sort();
  expect(values()).toEqual({ town: 'Rust', urgent: 'on' });
  // `addDocked` returns a list, of which the bar is the first. Its field joins the form when the
  // bar is docked and leaves with it.
  const [bar] = panel.addDocked({ wtype: 'toolbar', items: [{ wtype: 'textfield', name: 'note' }] });
  expect(names()).toEqual(['note', 'town', 'urgent']);
  panel.removeDocked(bar);
  expect(names()).toEqual(['town', 'urgent']);
});

test('values are read as texts, as data, those that have changed, or without empty texts', () => {
  const form = make([
    { wtype: 'numberfield', name: 'count', value: 3 },
    { wtype: 'textfield', name: 'town', emptyText: 'Where to?' },
    { wtype: 'displayfield', name: 'shown', value: 'x' },
    { wtype: 'filefield', name: 'list' },
    { wtype: 'checkbox', checked: true },
  ]).getForm();
  // In order: texts by default; data, so that the count is a number; without blank values, which
  // drops `town`; changes only, of which there are none; and one query string. The empty text
  // 'Where to?' never passes for a value, and the display field, the file field and the nameless
  // box give nothing.
  expect([
    form.getValues(),
    form.getValues(false, false, true, true, true),
    form.getValues(false, false, false),
    form.getValues(false, true),
    form.getValues(true),
  ]).toEqual([{ count: '3', town: '' }, { count: 3, town: '' }, { count: '3' }, {}, 'count=3&town=']);
});

test('dates and times are sent in their format as data, too', () => {
  const at = new Date(2026, 6, 7, 14, 30);
  // Makes six fields, three of each type: with a format to send, without one, and with a format
  // but no value.
  const items = ['datefield', 'timefield'].flatMap((wtype) => [
    { wtype, name: wtype, value: at, submitFormat: wtype === 'datefield' ? 'Y-m-d' : 'H:i' },
    { wtype, name: `${wtype} without a format`, value: at },
    { wtype, name: `${wtype} without a value`, submitFormat: 'Y-m-d' },
  ]) as unknown as FormPanelOptions['items'];
  const form = make(items).getForm();
  // The last argument asks for values as they are sent, which puts `submitFormat` to use even
  // though data is wanted. Months count from 0, so month 6 gives '07'. A missing value stays
  // `null` instead of becoming an empty text.
  expect(form.getValues(false, false, true, true, true)).toEqual({
    datefield: '2026-07-07',
    'datefield without a format': at,
    'datefield without a value': null,
    timefield: '14:30',
    // Its day is none that anybody has entered.
    'timefield without a format': '2:30 PM',
    'timefield without a value': null,
  });
  // Records get dates.
  expect(form.getValues(false, false, true, true)['datefield']).toEqual(at);
});
