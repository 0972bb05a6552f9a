/*
 * Checks how form fields behave inside the code that uses them: editors, records bound through
 * view models, subclasses, and containers that hand down defaults. In the bound tests `notify`
 * brings the record's value into the field first; from then on input travels the other way, past
 * the validators or the `convert` of the model. Real keys and focus are used where leaving a field
 * or typing in it matters, and `setValue` where it doesn't. Work that comes with a delay is
 * awaited with `clock.pass` or `expect.poll`.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component, Container, define, Editor, Format, type Item, type Model } from '../../src';
import { clock } from '../support/clock';

beforeEach(clock.stop);

test('an editor around a field completes on Enter, gives up on Esc, and leaves pickers their own Esc', async () => {
  const text = new Component({ renderTo: document.body, html: 'Kassel', width: 200 });
  const log: unknown[] = [];
  // Each call puts a new editor over the same element, so it begins with the text that the call
  // before has left there.
  const edit = async (field: any, keys: string) => {
    const editor = new Editor({ field, updateEl: true } as object);
    editor.on('complete', (_editor: unknown, ...values: unknown[]) => log.push(values));
    editor.on('canceledit', () => log.push('canceled'));
    editor.startEdit(text.el);
    await userEvent.keyboard(keys);
    clock.pass(30);
    return editor;
  };
  // `selectOnFocus` lets the typed text replace "Kassel" instead of joining it. `complete` then
  // reports the new value and the former one, and `updateEl` writes "Ulm" to the element.
  await edit({ wtype: 'textfield', selectOnFocus: true }, 'Ulm{Enter}');
  // The "!" has changed the field before Esc, so an element that still has "Ulm" proves that a
  // canceled edit writes nothing.
  await edit({ wtype: 'textfield' }, '!{Escape}');
  expect([log, text.el.dom.textContent]).toEqual([[['Ulm', 'Kassel'], 'canceled'], 'Ulm']);

  define('Dova.test.Towns', {
    extend: 'Dova.form.field.Picker',
    alias: 'widget.testtowns',
    createPicker: () => new Component({ floating: true, hidden: true, height: 50 }),
  });
  // The arrow key opens the picker, so the first Esc closes that and must not end the edit. The
  // second finds no open picker and cancels the editor.
  const editor = await edit({ wtype: 'testtowns' }, '{ArrowDown}{Escape}');
  expect([editor.editing, editor.field.isExpanded]).toEqual([true, false]);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => editor.editing).toBe(false);
});

test('a bound record judges its value where models validate', () => {
  const Order = define(null, {
    extend: 'Dova.data.Model',
    fields: [{ name: 'town', validators: { type: 'presence', message: 'Where to?' } }],
  }) as unknown as typeof Model;
  const order = new Order({ town: 'Kassel' });
  const view = new Container({
    renderTo: document.body,
    modelValidation: true,
    viewModel: { data: { order } },
    items: [{ wtype: 'textfield', bind: '{order.town}' }],
  });
  const [field] = view.items.items;
  view.getViewModel().notify();
  expect([field.getValue(), field.isValid()]).toEqual(['Kassel', true]);
  // An empty town breaks the presence rule: the field shows the model's message, and the record
  // keeps "Kassel" because an invalid value isn't passed on to it.
  field.setValue('');
  expect([field.getActiveErrors(), order.get('town')]).toEqual([['Where to?'], 'Kassel']);
  field.setValue('Ulm');
  expect(order.get('town')).toBe('Ulm');
});

test('it judges what it would get, however fields show that', async () => {
  const { decimalSeparator } = Format;
  Format.decimalSeparator = ',';
  const store = [
    [1, 'Ulm'],
    [2, 'Kiel'],
  ];
  // With a decimal comma, "100,5" has to be judged as 100.5, which is above 99.5, and "Kiel" as
  // its id 2, which [1, 3] lacks. February 1, 2026 is a Sunday, the day after it a Monday. In the
  // last case the record has its date as text, so the matcher must get a text that begins with the
  // year, not a Date.
  const cases: [field: object, value: unknown, validator: unknown, text: string, wrong: string][] = [
    [{ wtype: 'numberfield' }, 5.25, { type: 'range', min: 1, max: 99.5 }, '7,5', '100,5'],
    [{ wtype: 'numberfield' }, 1, { type: 'inclusion', list: [1, 2.5] }, '2,5', '3'],
    [
      { wtype: 'combobox', store, forceSelection: true },
      1,
      { type: 'inclusion', list: [1, 3] },
      'Ulm',
      'Kiel',
    ],
    [
      { wtype: 'datefield' },
      new Date(2026, 0, 1),
      (value: Date) => value.getDay() !== 0 || 'Closed',
      '2/2/2026',
      '2/1/2026',
    ],
    [{ wtype: 'datefield' }, '2026-01-01', { type: 'format', matcher: /^2026-/ }, '2/2/2026', '2/2/2027'],
  ];
  try {
    for (const [field, value, validators, text, wrong] of cases) {
      const Thing = define(null, {
        extend: 'Dova.data.Model',
        fields: [{ name: 'value', validators }],
      }) as any;
      const thing = new Thing({ value });
      const view = new Container({
        renderTo: document.body,
        modelValidation: true,
        viewModel: { data: { thing } },
        items: [{ ...field, bind: '{thing.value}' }] as Item[],
      });
      const [input] = view.items.items;
      view.getViewModel().notify();
      const seen = [input.isValid()];
      for (const each of [text, wrong]) {
        await userEvent.fill(input.inputEl.dom, each);
        await userEvent.keyboard('{Tab}');
        seen.push(input.isValid());
      }
      expect(seen, `${value} ${text}`).toEqual([true, true, false]);
      view.destroy();
    }
  } finally {
    // `Format` is shared with the tests below, so the separator has to come back even if a case
    // fails.
    Format.decimalSeparator = decimalSeparator;
  }
});

test('a field of an application has a value only while it is valid', () => {
  const Checked = define(null, {
    extend: 'Dova.form.field.Text',
    getValue(this: any) {
      // `isValid` must not ask `getValue` for the value to judge, or the two would call each other
      // without end.
      return this.isValid() ? this.callParent() : null;
    },
  }) as any;
  const field = new Checked({ renderTo: document.body, allowBlank: false });
  expect(field.getValue()).toBe(null);
  field.setValue('Ulm');
  expect(field.getValue()).toBe('Ulm');
  field.destroy();
});

test('what a record makes of a text shows when people leave it, not while they type', async () => {
  const Order = define(null, {
    extend: 'Dova.data.Model',
    fields: [{ name: 'town', convert: (text: string) => text.trim() }],
  }) as unknown as typeof Model;
  const order = new Order({ town: 'Bad' });
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { order } },
    items: [{ wtype: 'textfield', bind: '{order.town}' }],
  });
  const [field] = view.items.items;
  const { dom } = field.inputEl;
  view.getViewModel().notify();
  // The record makes "Bad" of "Bad ". If that came back into the input now, typing "Ems " would
  // give "BadEms ".
  await userEvent.type(dom, ' ');
  await expect.poll(() => field.lastValue).toBe('Bad ');
  clock.pass(30);
  await userEvent.keyboard('Ems ');
  await expect.poll(() => order.get('town')).toBe('Bad Ems');
  clock.pass(30);
  expect(dom.value).toBe('Bad Ems ');
  // Others may change the value all the time. What is typed counts.
  order.set('town', 'Ulm');
  view.getViewModel().notify();
  expect(dom.value).toBe('Bad Ems ');
  // Leaving the field shows what the record has made of the text: the last space goes, and the
  // typed town has won over the "Ulm" set meanwhile.
  dom.blur();
  expect([dom.value, order.get('town')]).toEqual(['Bad Ems', 'Bad Ems']);
});

test('owners give defaults to the fields below that say nothing themselves', () => {
  const Form = define(null, {
    extend: 'Dova.container.Container',
    initInheritedState(state: any) {
      (this as any).callParent([state]);
      state.fieldDefaults = { labelWidth: 50, msgTarget: 'under', name: 'x' };
    },
  });
  const form = new Form({
    renderTo: document.body,
    items: [
      { wtype: 'textfield', fieldLabel: 'A' },
      { wtype: 'textfield', fieldLabel: 'B', labelWidth: 80 },
    ],
  });
  // Labels are 5 wider than their `labelWidth`: the inherited 50 gives 55, and B's own 80 gives
  // 85. The error elements show that `msgTarget` arrives too, while `name` must not be inherited,
  // or both fields would share one.
  expect(
    form.items.items.map((field: any) => [field.labelEl.getWidth(), !!field.errorEl, field.name === 'x']),
  ).toEqual([
    [55, true, false],
    [85, true, false],
  ]);
});
