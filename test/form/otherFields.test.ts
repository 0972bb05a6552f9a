import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, DisplayField, FileField, type HiddenField } from '../../src';

test('a display field shows text, markup if asked to, or what its renderer makes, and is no input', () => {
  const shown = (options: object) => {
    const field = new DisplayField({ renderTo: document.body, fieldLabel: 'Due', ...options });
    const { dom } = field.inputEl;
    const before = dom.innerHTML;
    field.setValue(field.value);
    return [before, dom.innerHTML];
  };
  const [bold, encoded] = ['<b>1</b>', '&lt;b&gt;1&lt;/b&gt;'];
  expect([{ value: 0 }, { value: false }, { value: null }, { value: bold }].map(shown)).toEqual([
    ['0', '0'],
    ['false', 'false'],
    ['', ''],
    [encoded, encoded],
  ]);
  expect(shown({ value: bold, htmlEncode: false })).toEqual([bold, bold]);
  expect(shown({ value: 5, renderer: (value: number) => `<i>${value} €</i>` })).toEqual([
    '<i>5 €</i>',
    '<i>5 €</i>',
  ]);
  const field = new DisplayField({ renderTo: document.body, fieldLabel: 'Due', allowBlank: false } as object);
  field.setInputWidth(70);
  field.setValue('x');
  expect([field.isDirty(), field.validate(), field.getSubmitData(), field.inputEl.getWidth()]).toEqual([
    false,
    true,
    null,
    70,
  ]);
  expect([field.labelEl.dom.hasAttribute('for'), field.inputEl.dom.tabIndex]).toEqual([false, -1]);
});

test('a hidden field sends its value and has no place on the page', () => {
  const view = new Container({
    renderTo: document.body,
    layout: 'hbox',
    items: [{ wtype: 'hidden', name: 'id', value: 5, width: 100 }],
  });
  const field = view.items.first() as HiddenField;
  const log: unknown[] = [];
  field.on('change', () => log.push('change'));
  field.setValue('5');
  field.markInvalid('No');
  expect([log, field.getSubmitData(), view.getHeight(), field.getActiveErrors()]).toEqual([
    [],
    { id: '5' },
    0,
    [],
  ]);
});

const file = (name: string) => new File(['a,b'], name, { type: 'text/csv' });
const makeFile = (options: object = {}) =>
  new FileField({ renderTo: document.body, name: 'list', fieldLabel: 'List', accept: '.csv', ...options });

test('a file field shows the chosen file, and only the file is sent', async () => {
  const field = makeFile();
  const log: unknown[] = [];
  field.on('change', (_field: unknown, value: string) => log.push(value));
  field.setValue('other.csv');
  expect([
    field.getValue(),
    field.inputEl.dom.name,
    field.fileInputEl.dom.name,
    field.getSubmitData(),
  ]).toEqual(['', '', 'list', null]);
  await userEvent.upload(field.fileInputEl.dom, file('orders.csv'));
  expect([log, field.inputEl.dom.value, field.isDirty()]).toEqual([['orders.csv'], 'orders.csv', true]);
  const { id } = field.fileInputEl.dom;
  field.reset();
  expect([field.getValue(), field.fileInputEl.dom.files.length, field.isDirty(), field.dirty]).toEqual([
    '',
    0,
    false,
    false,
  ]);
  expect([field.fileInputEl.dom.id, field.fileInputEl.dom.accept]).toEqual([id, '.csv']);
  await userEvent.upload(field.fileInputEl.dom, file('again.csv'));
  expect(log).toEqual(['orders.csv', 'again.csv']);
  // Who takes each file at once makes room for the next, which may be the same.
  field.on('change', () => field.reset());
  for (const name of ['again.csv', 'again.csv']) {
    await userEvent.upload(field.fileInputEl.dom, file(name));
  }
  expect([log.splice(2), field.inputEl.dom.value]).toEqual([['again.csv', 'again.csv'], '']);
});

test('the input with the file can be lent', async () => {
  const field = makeFile();
  await userEvent.upload(field.fileInputEl.dom, file('orders.csv'));
  const lent = field.extractFileInput();
  expect([lent.files?.[0]?.name, field.fileInputEl.dom.files.length, field.getValue()]).toEqual([
    'orders.csv',
    0,
    'orders.csv',
  ]);
  field.restoreInput(lent);
  expect([field.fileInputEl.dom, field.el.dom.querySelectorAll('[type=file]').length]).toEqual([lent, 1]);
  await userEvent.upload(lent, file('next.csv'));
  expect(field.getValue()).toBe('next.csv');
});

test('Tab finds a file field whose file was taken while something covered it', async () => {
  const field = makeFile();
  field.setLoading(true);
  field.reset();
  field.setLoading(false);
  await userEvent.tab();
  expect(document.activeElement).toBe(field.fileInputEl.dom);
});

test('while its dialog is open a file field keeps the focus', async () => {
  const field = makeFile();
  const log: string[] = [];
  for (const event of ['focus', 'blur', 'focusleave']) {
    field.on(event, () => void log.push(event));
  }
  const { dom } = field.fileInputEl;
  await userEvent.tab();
  expect([document.activeElement, log]).toEqual([dom, ['focus']]);
  // The dialog takes the window's focus, and gives it back.
  const press = (key: string) =>
    dom.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, keyCode: 32 }));
  press(' ');
  dom.dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
  expect(log).toEqual(['focus']);
  dom.dispatchEvent(new FocusEvent('focusin', { bubbles: true }));
  // No dialog has come of this one.
  press(' ');
  dom.blur();
  expect(log).toEqual(['focus', 'blur', 'focusleave']);
  field.disable();
  expect([dom.disabled, field.button.disabled]).toEqual([true, true]);
});

test('a file field can be a button alone', () => {
  const field = makeFile({ buttonOnly: true, fieldLabel: undefined, buttonText: 'Choose' });
  expect([field.inputWrap.isVisible(), field.getWidth()]).toEqual([false, field.button.getWidth()]);
});
