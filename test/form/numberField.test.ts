import { expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { Container, NumberField, SpinnerField } from '../../src';
import { clock } from '../support/clock';
import { numbersFrom } from '../support/random';

const make = (options: Record<string, any> = {}) => new NumberField({ renderTo: document.body, ...options });

/** Types, leaves, and answers value and text. */
async function enter(field: NumberField, text: string): Promise<unknown[]> {
  const { dom } = field.inputEl;
  await userEvent.fill(dom, text);
  const value = field.getValue();
  dom.blur();
  return [value, dom.value, field.getValue()];
}

test.each<[string, object, string, unknown[]]>([
  ['a comma', { decimalSeparator: ',' }, '1,236', [1.24, '1,24', 1.24]],
  ['whole numbers', { allowDecimals: false }, '2.6', [3, '3', 3]],
  ['more decimals', { decimalPrecision: 4 }, '0.12345', [0.1235, '0.1235', 0.1235]],
  ['a number with a rest', {}, '12abc', [12, '12', 12]],
  ['no number', {}, 'abc', ['abc', 'abc', 'abc']],
  ['blanks', { value: 5 }, ' ', [null, '', null]],
  ['a comma instead of a point', {}, '1,5', [1.5, '1.5', 1.5]],
  ['a point instead of a comma', { decimalSeparator: ',' }, '0.125', [0.13, '0,13', 0.13]],
  ['a number in groups', {}, '-1,234,567.5', [-1234567.5, '-1234567.5', -1234567.5]],
  ['another number in groups', { decimalSeparator: ',' }, '1.234', [1234, '1234', 1234]],
  ['a weight', { decimalSeparator: ',', decimalPrecision: 3 }, '1.234 kg', [1.234, '1,234', 1.234]],
  [
    'blanks between groups',
    { decimalSeparator: ',' },
    '1 234\u00a0567,5',
    [1234567.5, '1234567,5', 1234567.5],
  ],
  ['an amount', { decimalSeparator: ',' }, '1.234,50\u00a0€', [1234.5, '1234,5', 1234.5]],
  ['an amount from elsewhere', { decimalSeparator: ',' }, '-$1,234.50', [-1234.5, '-1234,5', -1234.5]],
  ['a minus behind', { decimalSeparator: ',' }, '12,50-', [-12.5, '-12,5', -12.5]],
  ['a price without cents', { decimalSeparator: ',' }, '12,- €', [12, '12', 12]],
  ['a currency code', {}, "CHF 1'234.50", [1234.5, '1234.5', 1234.5]],
  ['a share', { decimalSeparator: ',' }, '12,5 %', [12.5, '12,5', 12.5]],
  ['wide digits', {}, '１，２３４', [1234, '1234', 1234]],
  ['an exponent', {}, '1e3', [1000, '1000', 1000]],
  ['zero', {}, '0', [0, '0', 0]],
  ['nothing', { value: 5 }, '', [null, '', null]],
])('%s is read and written as a number', async (_name, options, text, expected) => {
  expect(await enter(make(options), text)).toEqual(expected);
});

test.each(['.', ','])('with "%s" no digit that was typed gets lost', (decimalSeparator) => {
  const field = make({ decimalSeparator, decimalPrecision: 12 });
  const characters = [..."0123456789..,,'--+ e€xE", 'EUR', 'kg'];
  const random = numbersFrom(7);
  const pick = () => characters[random(characters.length)];
  // Zeros at the ends may go.
  const digitsOf = (text: string) => text.replace(/\D/g, '').replace(/^0+|0+$/g, '');
  const seen = { number: 0, text: 0 };
  for (let i = 0; i < 20_000; i++) {
    const text = Array.from({ length: 1 + random(7) }, pick).join('');
    field.setRawValue(text);
    field.assertValue();
    const value = field.getValue();
    const isNumber = typeof value === 'number';
    seen[isNumber ? 'number' : 'text']++;
    expect(field.isValid(), text).toBe(isNumber || !text.trim());
    if (!isNumber) {
      expect(field.getRawValue()).toBe(text.trim() && text);
    } else if (!/\d[.,]?e[+-]?\d/i.test(text)) {
      expect(digitsOf(field.getRawValue()), text).toBe(digitsOf(text));
      // A dash after a mark stands for the cents.
      expect(value < 0, text).toBe(value !== 0 && text.replace(/[.,]-+/, '').includes('-'));
    }
  }
  expect(Math.min(seen.number, seen.text)).toBeGreaterThan(1000);
});

test('a view model gets the number that is left of a text', async () => {
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { weight: 5 } },
    items: [{ wtype: 'numberfield', bind: '{weight}' }],
  });
  view.getViewModel().notify();
  const field = view.down('numberfield');
  await userEvent.fill(field.inputEl.dom, '12 kg');
  field.finishCheckChange();
  expect(view.getViewModel().get('weight')).toBe(5);
  field.inputEl.dom.blur();
  expect([field.getRawValue(), view.getViewModel().get('weight')]).toEqual(['12', 12]);
});

test.each<[object, unknown, string[]]>([
  [{ minValue: 0 }, '-1', ['The value cannot be negative']],
  [{ minValue: 1 }, -1, ['The minimum value for this field is 1']],
  [{ maxValue: 10 }, '11', ['The maximum value for this field is 10']],
  [{ minValue: 1 }, '<a>', ['&lt;a&gt; is not a valid number', 'The minimum value for this field is 1']],
  [{ decimalSeparator: ',' }, '1,5', []],
  [{ decimalSeparator: ',', maxValue: 0.5 }, '1,5', ['The maximum value for this field is 0,5']],
  [{ minValue: 1 }, null, []],
  [{}, ' 1e3 ', []],
  [{}, '0x10', ['0x10 is not a valid number']],
  [{ decimalSeparator: ',' }, '1,,5', ['1,,5 is not a valid number']],
])('limits %j judge %j', (options, value, errors) => {
  expect(new NumberField(options).getErrors(value)).toEqual(errors);
});

test('tablets show digits where no sign is needed', () => {
  const modes = [{ minValue: 0 }, { minValue: 1, allowDecimals: false }, {}].map((options) =>
    make(options).inputEl.dom.getAttribute('inputmode'),
  );
  expect(modes).toEqual(['decimal', 'numeric', null]);
});

test('only characters of numbers can be typed', async () => {
  const field = make({ allowExponential: false, allowDecimals: false, minValue: 0 });
  await userEvent.type(field.inputEl.dom, '-1.2e3x');
  expect(field.getValue()).toBe(123);
  const decimal = make({ allowExponential: false });
  await userEvent.type(decimal.inputEl.dom, '1,5x');
  expect([decimal.getValue(), decimal.getErrors(), decimal.getSubmitValue()]).toEqual([1.5, [], '1.5']);
  const strict = make({ autoStripChars: true, allowExponential: false });
  strict.inputEl.dom.value = '1 234.5 €';
  expect([strict.getValue(), strict.inputEl.dom.value]).toEqual([1234.5, '1234.5']);
});

test('arrow keys, halves and program step to the limits', async () => {
  clock.stop();
  const field = make({ value: 8, minValue: 1, maxValue: 10, step: 1.5 });
  const directions: string[] = [];
  let ends = 0;
  field.on('spin', (_field: unknown, direction: string) => directions.push(direction));
  field.on('spinend', () => ends++);
  const isHeld = () => field.spinUpEl.hasCls('w-form-spinner-up-disabled');
  await userEvent.type(field.inputEl.dom, '{ArrowUp}');
  expect([field.getValue(), isHeld()]).toEqual([9.5, false]);
  await userEvent.click(field.spinUpEl.dom);
  await userEvent.click(field.spinUpEl.dom);
  expect([field.getValue(), isHeld(), field.hasFocus]).toEqual([10, true, true]);
  expect(directions).toEqual(['up', 'up']);
  await expect.poll(() => ends).toBeGreaterThan(0);
  ends = 0;
  field.onSpinEnd();
  field.onSpinEnd();
  await expect.poll(() => ends).toBe(1);
  await userEvent.click(field.spinDownEl.dom);
  expect([field.getValue(), isHeld()]).toEqual([8.5, false]);

  field.setSpinUpEnabled(false);
  field.setValue(10);
  field.setValue(1);
  field.spinUp();
  expect([field.getValue(), isHeld()]).toEqual([1, true]);
  expect(field.spinDownEl.hasCls('w-form-spinner-down-disabled')).toBe(true);
});

test('steps start from 0 in an empty field, leave a text alone, and keep to the greatest length', () => {
  const field = make({ step: 5 });
  field.spinUp();
  expect(field.getValue()).toBe(5);
  field.setRawValue('abc');
  field.spinDown();
  expect(field.getValue()).toBe('abc');
  const short = make({ value: 99, enforceMaxLength: true, maxLength: 2 });
  short.spinUp();
  expect(short.getValue()).toBe(99);
  short.setReadOnly(true);
  short.spinDown();
  expect(short.getValue()).toBe(99);
});

test('the wheel spins a focused field by whole steps, unless there is something to scroll', async () => {
  const field = make({ value: 0 });
  const { left, top } = field.inputEl.dom.getBoundingClientRect();
  const frame = (window.frameElement as Element).getBoundingClientRect();
  const session = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  const wheel = (deltaY: number) =>
    session.send('Input.dispatchMouseEvent', {
      type: 'mouseWheel',
      x: frame.left + left + 5,
      y: frame.top + top + 5,
      deltaX: 0,
      deltaY,
    });
  field.focus();
  for (const delta of [-40, -40, -40, 30, 30, 30, 30]) {
    await wheel(delta);
  }
  await expect.poll(() => field.getValue()).toBe(0);
  await wheel(-300);
  await expect.poll(() => field.getValue()).toBe(3);
  document.body.insertAdjacentHTML('beforeend', '<div id="tall" style="height:3000px"></div>');
  await wheel(300);
  await expect.poll(() => window.scrollY).toBeGreaterThan(0);
  expect(field.getValue()).toBe(3);
  window.scrollTo(0, 0);
  document.getElementById('tall')?.remove();
});

test('a spinner without its trigger still steps by keys', async () => {
  const steps: string[] = [];
  const field = new SpinnerField({
    renderTo: document.body,
    triggers: { spinner: null },
    listeners: { spinup: () => steps.push('up') },
  });
  await userEvent.type(field.inputEl.dom, '{ArrowUp}');
  expect([field.orderedTriggers, steps]).toEqual([[], ['up']]);
});
