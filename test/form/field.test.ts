import { beforeEach, expect, test } from 'vitest';
import { page, server, userEvent } from 'vitest/browser';
import {
  Checkbox,
  Container,
  define,
  FieldContainer,
  type Item,
  NumberField,
  TextArea,
  TextField,
} from '../../src';
import { clock } from '../support/clock';
import { mouse } from '../support/pointer';

const make = (options: Record<string, any> = {}) => new TextField({ renderTo: document.body, ...options });

/** What a field tells of itself, in order. */
function listen(field: any, ...events: string[]): unknown[] {
  const log: unknown[] = [];
  for (const event of events) {
    field.on(event, (_field: unknown, ...args: unknown[]) => log.push([event, ...args]));
  }
  return log;
}

beforeEach(clock.stop);

test('a burst of typing is one change, and leaving the field or asking it needs no pause', async () => {
  const field = make({ value: 'a', minLength: 3 });
  const log = listen(field, 'change', 'dirtychange', 'validitychange');
  expect([field.initialValue, field.originalValue, field.lastValue]).toEqual(['a', 'a', 'a']);
  await userEvent.type(field.inputEl.dom, 'bcd');
  expect(field.getValue()).toBe('abcd');
  await expect.poll(() => log.length).toBe(3);
  expect(log).toEqual([
    ['change', 'abcd', 'a'],
    ['validitychange', true],
    ['dirtychange', true],
  ]);

  log.length = 0;
  await userEvent.type(field.inputEl.dom, 'e{Tab}');
  expect(log).toEqual([['change', 'abcde', 'abcd']]);
  clock.pass(80);
  expect(log).toHaveLength(1);

  field.batchChanges(() => {
    field.setValue('x');
    field.setValue('xyz');
  });
  field.reset();
  expect(log.slice(1)).toEqual([
    ['change', 'xyz', 'abcde'],
    ['change', 'a', 'xyz'],
    ['validitychange', false],
    ['dirtychange', false],
  ]);
  // After a reset the validity is told anew.
  field.validate();
  expect(log.at(-1)).toEqual(['validitychange', false]);
});

test('typing that no check has seen yet is undone by a reset, and dies with the field', async () => {
  const field = make({ value: 'a' });
  const log = listen(field, 'change');
  await userEvent.type(field.inputEl.dom, 'b');
  field.reset();
  expect(field.inputEl.dom.value).toBe('a');
  await userEvent.type(field.inputEl.dom, 'c');
  field.destroy();
  clock.pass(80);
  expect(log).toEqual([]);
});

test('a listener may destroy the field in the middle of a change', () => {
  const field = make({ minLength: 2 });
  const log = listen(field, 'validitychange', 'dirtychange');
  field.on('change', () => field.destroy());
  field.setValue('a');
  expect([field.destroyed, log]).toEqual([true, []]);
});

test('what is written into a text in use leaves the caret at its place', async () => {
  const field = make({ value: 'hotel adler' });
  const { dom } = field.inputEl;
  field.on('change', (_field: unknown, value: string) => field.setValue(value.toUpperCase()));
  await userEvent.click(dom);
  dom.setSelectionRange(5, 5);
  await userEvent.keyboard('s');
  await expect.poll(() => dom.value).toBe('HOTELS ADLER');
  await userEvent.keyboard('!');
  expect(dom.value).toBe('HOTELS! ADLER');
});

test('messages show where they should, as markup or as plain text', () => {
  const errors = ['<b>First</b> &lt;3', 'Second'];
  const list = '<ul class="w-list-plain"><li><b>First</b> &lt;3</li><li>Second</li></ul>';
  const elsewhere = document.createElement('div');
  elsewhere.id = 'elsewhere';
  document.body.append(elsewhere);
  const show = (msgTarget: string) => {
    const field = make({ fieldLabel: 'A & B', msgTarget, value: 'x' });
    const log = listen(field, 'errorchange');
    const height = field.getHeight();
    field.markInvalid(errors);
    field.markInvalid(errors);
    const { inputEl, errorEl, ariaErrorEl, ariaStatusEl } = field;
    const shown = {
      tip: inputEl.dom.getAttribute('data-errorqtip'),
      title: inputEl.dom.title,
      element: errorEl?.dom.innerHTML,
      elsewhere: elsewhere.innerHTML,
      announced: ariaErrorEl.dom.textContent,
      status: ariaStatusEl.dom.textContent,
      grows: field.getHeight() > height,
      told: log.length,
    };
    field.clearInvalid();
    expect([
      field.el.hasCls('w-form-invalid'),
      inputEl.dom.getAttribute('aria-invalid'),
      ariaErrorEl.dom.textContent,
      // Readers go on telling a text that is taken away.
      ariaStatusEl.dom.textContent,
      elsewhere.innerHTML,
      field.getHeight(),
    ]).toEqual([false, 'false', '', shown.status && ' ', '', height]);
    return shown;
  };
  const quiet = { tip: null, title: '', element: undefined, elsewhere: '', grows: false, told: 1 };
  const spoken = { announced: 'Input error. First <3. Second.', status: 'First <3. Second' };
  expect(show('qtip')).toEqual({ ...quiet, ...spoken, tip: list });
  expect(show('title')).toEqual({ ...quiet, title: 'First <3\nSecond', announced: '', status: '' });
  expect(show('under')).toEqual({ ...quiet, ...spoken, element: list, grows: true });
  expect(show('side')).toEqual({ ...quiet, ...spoken, element: list });
  expect(show('none')).toEqual({ ...quiet, ...spoken });
  expect(show('elsewhere')).toEqual({ ...quiet, ...spoken, elsewhere: list });
  elsewhere.remove();
});

test('a click counts although the field that it leaves has a message now, which moves what is below', async () => {
  const field = make({ allowBlank: false, msgTarget: 'under' });
  const box = new Checkbox({ renderTo: document.body });
  const top = box.el.getY();
  for (const checked of [true, false]) {
    field.setValue('');
    field.clearInvalid();
    field.focus();
    await mouse.press(box.displayEl);
    expect([field.hasActiveError(), box.el.getY()]).toEqual([true, top]);
    await mouse.release([box.displayEl.getX() + 5, box.displayEl.getY() + 5]);
    clock.pass(0);
    expect([box.getValue(), box.el.getY() > top]).toEqual([checked, true]);
  }
  // By keys there is nothing to wait for.
  field.clearInvalid();
  field.focus();
  await userEvent.tab();
  expect(box.el.getY()).toBeGreaterThan(top);
});

test('a message stands right below the input, however long the label is', () => {
  const field = make({ fieldLabel: 'A label that needs three lines', msgTarget: 'under', labelWidth: 60 });
  field.markInvalid('Wrong');
  expect([field.errorEl.getY(), field.getHeight()]).toEqual([
    field.triggerWrap.getY() + field.triggerWrap.getHeight(),
    field.labelEl.getHeight(),
  ]);
});

test('messages given before rendering show after it, and a field that marks nothing stays unmarked', () => {
  const field = new TextField({ value: 'x' });
  field.markInvalid('Wrong');
  field.render(document.body);
  expect(field.el.hasCls('w-form-invalid')).toBe(true);
  expect(field.inputEl.dom.getAttribute('data-errorqtip')).toContain('Wrong');
  for (const msgTarget of ['under', 'side']) {
    for (const host of [new TextField({ msgTarget }), new FieldContainer({ msgTarget })]) {
      host.setActiveError('Wrong');
      host.render(document.body);
      expect([host.errorWrapEl.isVisible(), host.errorEl.dom.textContent]).toEqual([true, 'Wrong']);
    }
  }

  const quiet = make({ preventMark: true, allowBlank: false });
  expect(quiet.validate()).toBe(false);
  quiet.markInvalid('Wrong');
  expect([quiet.getActiveErrors(), quiet.el.hasCls('w-form-invalid')]).toEqual([['Wrong'], false]);
});

test('a disabled field is valid, and finds its errors again when it is enabled', () => {
  const field = make({ allowBlank: false });
  const log = listen(field, 'validitychange');
  field.validate();
  field.disable();
  expect([field.hasActiveError(), field.isDirty(), field.getSubmitData(), field.getModelData()]).toEqual([
    false,
    false,
    null,
    null,
  ]);
  expect(field.inputEl.dom.disabled).toBe(true);
  field.enable();
  expect(field.getActiveErrors()).toEqual(['This field is required']);
  expect(log.map((each: any) => each[1])).toEqual([false, true, false]);

  // Without a mark before there is none afterwards.
  field.clearInvalid();
  field.disable();
  field.enable();
  expect(field.hasActiveError()).toBe(false);
});

// Firefox does so, too, but not the names that tests look for there.
test.skipIf(server.browser === 'firefox')('a field without a label is called by its hint', () => {
  const field = make({ emptyText: 'Search' });
  const isThere = (name: string) => page.getByRole('textbox', { name, exact: true }).elements().length;
  expect(isThere('Search')).toBe(1);
  field.setFieldLabel('Town');
  expect([isThere('Town:'), isThere('Search')]).toEqual([1, 0]);
  field.setFieldLabel('');
  expect(isThere('Search')).toBe(1);
});

test('labels follow their options', () => {
  const field = make({ fieldLabel: 'Name:', labelWidth: 80 });
  const { labelEl, labelTextEl } = field;
  const left = () => field.inputEl.getX() - field.getX();
  expect([labelTextEl.dom.textContent, field.getFieldLabel(), labelEl.dom.htmlFor]).toEqual([
    'Name:',
    'Name',
    field.inputEl.id,
  ]);
  const start = left();
  expect(start).toBeGreaterThanOrEqual(85);
  field.setFieldLabel('');
  expect([left() < 5, field.hasVisibleLabel()]).toEqual([true, false]);
  field.setHideEmptyLabel(false);
  expect(left()).toBe(start);
  field.setFieldLabel('Town');
  field.setHideLabel(true);
  expect(left()).toBeLessThan(5);
  field.setHideLabel(false);
  expect([left(), labelTextEl.dom.textContent]).toEqual([start, 'Town:']);

  const top = make({ fieldLabel: 'Name', labelAlign: 'top', padding: '0 0 0 20' });
  expect([top.inputEl.getY() > top.getY() + 10, top.getX()]).toEqual([true, field.getX() + 20]);
});

test('fields in the layout "form" line up, with their messages below them', () => {
  const view = new Container({
    renderTo: document.body,
    width: 400,
    layout: 'form',
    items: [
      { wtype: 'textfield', fieldLabel: 'Name' },
      { wtype: 'textfield', fieldLabel: 'Telephone number', msgTarget: 'under' },
      { wtype: 'textfield' },
    ],
  });
  const [first, second, third] = view.items.items;
  const box = ({ triggerWrap }: any) => [triggerWrap.getX(), triggerWrap.getWidth()];
  expect(box(second)).toEqual(box(first));
  expect(box(third)).toEqual(box(first));
  const before = third.getY();
  second.markInvalid('Digits only');
  expect(second.errorEl.getX()).toBe(box(first)[0]);
  expect(third.getY()).toBeGreaterThan(before + 10);
});

test('values and their state reach the view model, and come back', async () => {
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { name: 'Ada' } },
    referenceHolder: true,
    items: [
      { wtype: 'textfield', bind: '{name}', minLength: 2 },
      { wtype: 'textfield', reference: 'town', value: 'Kassel' },
    ],
  });
  const model = view.getViewModel();
  const [name, town] = view.items.items;
  model.notify();
  expect(name.getValue()).toBe('Ada');
  await userEvent.type(name.inputEl.dom, 'm');
  // Whoever asks the model is told of the latest key.
  model.set('other', 1);
  model.bind('{other}', () => {});
  model.notify();
  expect(model.get('name')).toBe('Adam');
  name.setValue('A');
  expect(model.get('name')).toBe('Adam');
  expect(model.get('town.value')).toBe('Kassel');
  town.setValue('Ulm');
  expect([model.get('town.value'), model.get('town.dirty')]).toEqual(['Ulm', true]);
  await userEvent.type(town.inputEl.dom, 'm');
  model.set('other', 2);
  model.notify();
  expect(model.get('town.rawValue')).toBe('Ulmm');
});

const morning = new Date(2024, 5, 7, 8);
const noon = new Date(2024, 5, 7, 12);

test.each<[object, unknown, unknown]>([
  [{ wtype: 'textfield' }, 'a', 'b'],
  [{ wtype: 'datefield' }, new Date(2020, 0, 1), morning],
  // The text stays the same.
  [{ wtype: 'datefield' }, morning, noon],
  [{ wtype: 'timefield' }, morning, noon],
  [{ wtype: 'sliderfield' }, 10, 60],
])(
  'what a program sets in a bound field is in the view model as soon as anybody hears of it: %j',
  (item, from, to) => {
    const heard: unknown[] = [];
    const view = new Container({
      renderTo: document.body,
      width: 300,
      viewModel: { data: { value: from } },
      items: [
        { ...item, bind: '{value}', listeners: { change: () => heard.push(model.get('value')) } } as Item,
      ],
    });
    const model = view.getViewModel();
    const [field] = view.items.items;
    model.notify();
    heard.length = 0;
    field.setValue(to);
    // The day, too, that a field for times doesn't show
    expect([...heard, model.get('value')]).toEqual([...heard, 0].map(() => to));
    model.notify();
    // Back to what the binding has brought
    field.reset();
    expect(model.get('value')).toEqual(from);
  },
);

test('a field of an application may have several values, which are told as they are', () => {
  class Prices extends TextField {
    static {
      define(this, 'Test.Prices', { config: { values: null }, twoWayBindable: 'values' });
    }
    declare setValues: (values: object[]) => void;
    updateValues(values: object[] | null) {
      this.publishState('values', values);
    }
  }
  const view = new Container({ renderTo: document.body, viewModel: { data: { prices: [{ net: 1 }] } } });
  const field = view.add(new Prices({ bind: { values: '{prices}' } }));
  const model = view.getViewModel();
  model.notify();
  field.setValues([{ net: 2 }]);
  expect(model.get('prices')).toEqual([{ net: 2 }]);
});

test('keys that run something find in the view model what was typed before them', async () => {
  const seen: unknown[] = [];
  const look = (name: string) => () => void seen.push([name, model.get('code'), model.get('day')?.getDate()]);
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { code: '', day: null } },
    keyMap: { ENTER: { handler: look('form'), scope: 'this' }, 'CTRL+S': { handler: look('save') } } as any,
    items: [
      {
        wtype: 'textfield',
        bind: '{code}',
        keyMap: { ENTER: look('field') } as any,
        listeners: { specialkey: look('special') },
      },
      { wtype: 'datefield', bind: '{day}' },
    ],
  });
  const model = view.getViewModel();
  const [code, day] = view.items.items;
  model.notify();
  await userEvent.click(code.inputEl.dom);
  await userEvent.keyboard('4006381333931{Enter}');
  expect(seen).toEqual(['special', 'field', 'form'].map((name) => [name, '4006381333931', undefined]));
  seen.length = 0;
  await userEvent.click(day.inputEl.dom);
  await userEvent.keyboard('2/27/2024{Enter}');
  await userEvent.keyboard('{Backspace}{Backspace}{Backspace}{Backspace}2025{Control>}s{/Control}');
  expect(seen).toEqual([
    ['form', '4006381333931', 27],
    ['save', '4006381333931', 27],
  ]);
});

test('read-only fields ignore typing events but take values', async () => {
  const field = make({ value: 'a' });
  const log = listen(field, 'writeablechange', 'change');
  field.setReadOnly(true);
  field.setReadOnly(true);
  field.inputEl.dom.value = 'b';
  field.inputEl.dom.dispatchEvent(new Event('input', { bubbles: true }));
  clock.pass(80);
  expect(log).toEqual([['writeablechange', true]]);
  field.setValue('c');
  expect(log.at(-1)).toEqual(['change', 'c', 'a']);
  expect([field.inputEl.dom.readOnly, field.el.hasCls('w-form-readonly')]).toEqual([true, true]);
});

test('outside judgements count, from the second one on at once', () => {
  const field = make({ value: 'a' });
  field.setValidation('Taken');
  expect(field.hasActiveError()).toBe(false);
  field.setValidation('Still taken');
  expect(field.getActiveErrors()).toEqual(['Still taken']);
  field.setValidation(true);
  expect(field.isValid()).toBe(true);
});

test('fields send their text under a name of their own if need be', () => {
  const [field, area, number] = [
    make({ value: 'a' }),
    new TextArea({ name: 'note', value: 'a\r\nb' }),
    new NumberField({ name: 'count', value: 1.5, decimalSeparator: ',', submitLocaleSeparator: false }),
  ];
  expect(field.getSubmitData()).toEqual({ [`${field.id}-inputEl`]: 'a' });
  expect(area.getSubmitData()).toEqual({ note: 'a\nb' });
  expect([number.getSubmitData(), number.getModelData()]).toEqual([{ count: '1.5' }, { count: 1.5 }]);
  number.submitValue = false;
  expect([number.getSubmitData(), number.getModelData(), number.getModelData(false, true)]).toEqual([
    null,
    { count: 1.5 },
    null,
  ]);
});
