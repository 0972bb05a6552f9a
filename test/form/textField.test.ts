/*
 * Checks the single-line text field in a real browser: the errors it reports, the characters it
 * keeps, where its caret or selection stands, how wide it grows and what it saves as state. Tests
 * drive a field by `userEvent`, by its methods or by raw DOM events, then compare its value with
 * the text in the input element. Those that change the shared `VTypes`, `Dova` or `StateManager`
 * undo this at their end, so that later tests start from the same ground.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Button, Container, Dova, GridPanel, type Item, StateManager, TextField, VTypes } from '../../src';
import { inWebKit } from '../support/browser';
import { drag } from '../support/mouse';

const make = (options: Record<string, any> = {}) => new TextField({ renderTo: document.body, ...options });
const selection = ({ inputEl }: TextField) => [inputEl.dom.selectionStart, inputEl.dom.selectionEnd];
/**
 * Gives work that a field puts off on focus the time to run. A selection read straight after
 * `focus()` might still be the one from before.
 */
const turn = () => new Promise((resolve) => setTimeout(resolve, 5));

// Each row holds a name, the options, the value and the expected messages in their order. A blank
// text that is allowed skips the other checks unless `validateBlank` is set, which is why `null`
// passes with a `minLength` of 3. A number is measured by its digits: 123 has three and exceeds 2.
test.each<[string, object, unknown, string[]]>([
  ['a missing text', { allowBlank: false, minLength: 3 }, '', ['This field is required']],
  ['blanks', { allowOnlyWhitespace: false }, '   ', ['This field is required']],
  [
    'blanks that count',
    { allowBlank: false, minLength: 4 },
    '   ',
    ['The minimum length for this field is 4'],
  ],
  ['nothing', { minLength: 3, vtype: 'email' }, null, []],
  [
    'a missing text that is checked',
    { validateBlank: true, minLength: 3, regex: /./, regexText: 'No' },
    '',
    ['No'],
  ],
  ['a number', { maxLength: 2 }, 123, ['The maximum length for this field is 2']],
  ['a pattern', { regex: /^\d+$/ }, 'a', ['The value in this field is invalid']],
  ['a type', { vtype: 'alpha', vtypeText: 'Letters!' }, '1', ['Letters!']],
  [
    'all at once',
    { validator: () => 'Mine', maxLength: 1, vtype: 'alpha' },
    '12',
    ['Mine', 'The maximum length for this field is 1', 'This field should only contain letters and _'],
  ],
])('%s is judged as the options say', (_name, options, value, errors) => {
  expect(new TextField(options).getErrors(value)).toEqual(errors);
});

test('expressions that remember their last match judge and filter each text alike', async () => {
  const field = make({ regex: /b/g, maskRe: /[ab]/g });
  // An expression with the `g` flag keeps its `lastIndex`: after matching in `ab` it stands at 2,
  // so a second plain `test` would start there, find nothing and report an error. Three equal
  // results show that each check starts from the beginning.
  expect([1, 2, 3].map(() => field.getErrors('ab').length)).toEqual([0, 0, 0]);
  await userEvent.type(field.inputEl.dom, 'aabbxab');
  expect(field.getValue()).toBe('aabbab');
});

// The lists mark the borders of each type. For `email`, a domain of six parts passes and one of
// seven fails; for `url`, `localhost` needs no dot while another bare host does, and the address
// must start the text.
test.each<[string, string[], string[]]>([
  [
    'email',
    ['user@example.com', 'office@tsv-nord.hamburg', '"a.b"@example.com', "o'neil+x@a.b.c.d.e.org"],
    ['a..b@example.com', '"a@example.com', 'a@a.b.c.d.e.f.org', 'a@org', '.a@example.com'],
  ],
  [
    'url',
    ['https://example.com', 'http://localhost', 'FTP://a.b.de/x y z'],
    ['example.com', 'http://host', 'see http://example.com'],
  ],
  ['alpha', ['aB_'], ['a1', '', 'ä']],
  ['alphanum', ['aB_1'], ['a-1', '']],
])('the type %s knows its texts', (type, right, wrong) => {
  expect(right.filter((text) => !VTypes[type](text))).toEqual([]);
  expect(wrong.filter((text) => VTypes[type](text))).toEqual([]);
});

test('applications add types, whose mask keeps other characters out', async () => {
  Object.assign(VTypes, {
    // A type's function gets the field as well as the value, so it can read options. Without a
    // `size` it wants 5 characters, and the `12` left by the mask has 2, hence the error.
    postcode: (value: string, field: TextField) => value.length === (field.size ?? 5),
    postcodeText: 'Five digits',
    postcodeMask: /\d/,
  });
  const field = make({ vtype: 'postcode' });
  await userEvent.type(field.inputEl.dom, '1a2b');
  expect([field.getValue(), field.getErrors()]).toEqual(['12', ['Five digits']]);
  // `VTypes` is one object for all fields, so the added keys must go again.
  for (const name of ['postcode', 'postcodeText', 'postcodeMask']) {
    delete VTypes[name];
  }
});

test('stripped characters vanish without moving the caret, and are no change', async () => {
  const field = make({ value: '1234', stripCharsRe: /\D/ });
  const changes: unknown[] = [];
  field.on('change', (_field: unknown, value: unknown) => changes.push(value));
  const { dom } = field.inputEl;
  await userEvent.click(dom);
  // Puts the caret between `12` and `34`. The letters and the dash typed there are stripped, and
  // the caret has to be at 2 afterwards; the later `x9` loses its `x` and gives `12934`, the one
  // change that is reported.
  dom.setSelectionRange(2, 2);
  await userEvent.keyboard('a-b');
  await expect.poll(() => dom.value).toBe('1234');
  expect([selection(field), changes]).toEqual([[2, 2], []]);
  await userEvent.keyboard('x9');
  await expect.poll(() => changes).toEqual(['12934']);
});

test('an input method is left alone while it composes', async () => {
  const field = make({ stripCharsRe: /x/ });
  const { dom } = field.inputEl;
  dom.value = 'axb';
  dom.dispatchEvent(new InputEvent('input', { bubbles: true, isComposing: true }));
  // During composition the value is already stripped, but the element keeps its raw text, since
  // rewriting it would disturb the input method. The next input event outside a composition cleans
  // the element too.
  expect([field.getValue(), dom.value]).toEqual(['ab', 'axb']);
  dom.dispatchEvent(new InputEvent('input', { bubbles: true }));
  expect([field.getValue(), dom.value]).toEqual(['ab', 'ab']);
});

test('the caret stands where people and programs put it', async () => {
  const [field, other] = [make({ value: 'hello world' }), make({ value: 'other' })];
  field.focus();
  await turn();
  // `hello world` has 11 characters, so focus by code puts the caret behind the last one.
  expect(selection(field)).toEqual([11, 11]);
  await userEvent.tab();
  await turn();
  // Safari goes on to select the text.
  expect([other.hasFocus, selection(other)]).toEqual([true, [inWebKit ? 0 : 5, 5]]);

  const { width } = field.inputEl.dom.getBoundingClientRect();
  await userEvent.click(field.inputEl.dom, { position: { x: 30, y: 10 } });
  await turn();
  const [clicked] = selection(field) as [number];
  // The width check makes sure that the click at x = 30 landed inside the field; the other two
  // show that it hit the middle of the text, not one of its ends, which the caret could reach
  // without the click.
  expect([clicked > 0, clicked < 11, width > 60]).toEqual([true, true, true]);
  await userEvent.keyboard('X');
  expect(field.getValue()).toBe(`${'hello world'.slice(0, clicked)}X${'hello world'.slice(clicked)}`);

  // Given back, say by a dialog, it is where it was.
  other.focus();
  field.focus();
  await turn();
  // Typing `X` moved the caret one place on from the click, and that place survives losing the
  // focus and getting it back.
  expect(selection(field)).toEqual([clicked + 1, clicked + 1]);

  other.focus(true);
  await turn();
  expect(selection(other)).toEqual([0, 5]);
  // An array gives a start and, optionally, an end. With the `X` the text has 12 characters, so
  // `[3]` selects from 3 to 12, and a start of 99 is cut down to 12.
  field.focus([3]);
  await turn();
  expect(selection(field)).toEqual([3, 12]);
  field.focus([99]);
  await turn();
  expect(selection(field)).toEqual([12, 12]);
});

test("code that focuses a field doesn't leave its text selected in Safari", async () => {
  const { isSafari } = Dova;
  Object.assign(Dova, { isSafari: true });
  try {
    const [field, other] = [make({ value: 'hello world' }), make({ value: 'other' })];
    for (const { dom } of [field.inputEl, other.inputEl]) {
      // As Safari does.
      dom.focus = () => {
        HTMLElement.prototype.focus.call(dom);
        // Selects the text when the selection ends at 0, that is, when nothing has placed the
        // caret yet. An element with a selection of its own, such as 1 to 3 in `other`, is left as
        // it is.
        if (!dom.selectionEnd) {
          dom.select();
        }
      };
    }
    other.selectText(1, 3);
    for (const each of [field, other]) {
      each.focus();
      await turn();
    }
    expect([selection(field), selection(other)]).toEqual([
      [11, 11],
      [1, 3],
    ]);
  } finally {
    Object.assign(Dova, { isSafari });
  }
});

test('selectOnFocus selects the text, unless somebody draws over a part of it or code selects one', async () => {
  const [field, other] = [make({ value: 'hello world', selectOnFocus: true }), make()];
  await userEvent.click(field.inputEl.dom);
  await turn();
  expect(selection(field)).toEqual([0, 11]);
  // The field has the focus already, so this click places a caret as usual and start and end are
  // equal.
  await userEvent.click(field.inputEl.dom, { position: { x: 30, y: 10 } });
  await turn();
  const [start, end] = selection(field) as [number, number];
  expect(start).toBe(end);
  other.focus();
  field.focus();
  await turn();
  expect(selection(field)).toEqual([0, 11]);
  other.focus();
  field.focus();
  // This runs before the field's deferred selection could, and the range set here must win over
  // it.
  field.inputEl.dom.setSelectionRange(2, 4);
  await turn();
  expect(selection(field)).toEqual([2, 4]);
  other.focus();
  // Draws a selection with the mouse from outside the focus. It must remain a part of the text,
  // shorter than all 11 characters.
  await drag(field.inputEl, -40, 0);
  await turn();
  const [from, to] = selection(field) as [number, number];
  expect([to > from, to - from < 11]).toEqual([true, true]);
});

test('selectOnFocus does the same in the rows of a grid, which focus a field as soon as it is pressed', async () => {
  const grid: any = new GridPanel({
    renderTo: document.body,
    store: { data: [{ count: 5 }] },
    columns: [
      {
        wtype: 'widgetcolumn',
        widget: { wtype: 'numberfield', selectOnFocus: true, bind: '{record.count}' },
      },
    ],
  });
  const [field] = grid.query('numberfield');
  await expect.poll(() => field.inputEl.dom.value).toBe('5');
  await userEvent.click(field.inputEl.dom);
  await turn();
  // If the 5 were not selected by now, the digits would join it and the value would not be 12.
  await userEvent.keyboard('12');
  expect(field.getValue()).toBe(12);
});

test('what is typed replaces the text each time that people come, wherever they have been', async () => {
  const field = make({ value: '9', selectOnFocus: true });
  const button = new Button({ renderTo: document.body, text: 'Save' });
  // The second round starts with the text and selection that the first one left, so it covers a
  // return to a field that has been used: `5` has to replace the typed `9`, not follow it.
  for (const text of ['9', '5']) {
    await userEvent.click(field.inputEl.dom);
    // A press on such a text leaves the selection where it was.
    await userEvent.click(button.el.dom);
    await userEvent.click(field.inputEl.dom);
    await userEvent.keyboard(text);
    expect(field.inputEl.dom.value).toBe(text);
  }
});

test('so it does with what comes while people are in an empty field', async () => {
  const field = make({ selectOnFocus: true });
  await userEvent.click(field.inputEl.dom);
  // The value arrives after the focus, while nothing has been typed, so it gets selected as if it
  // had been there from the start, and the `9` replaces it.
  field.setValue('38.9');
  await userEvent.keyboard('9');
  // By now they are in the middle of their own text.
  field.setValue('9.');
  // The field has been typed in since it got the focus, so `setValue` leaves the caret at the end
  // and the digits follow `9.`.
  await userEvent.keyboard('99');
  expect(field.inputEl.dom.value).toBe('9.99');
});

test.each([
  ['numberfield', 1, '5'],
  ['datefield', new Date(2026, 6, 7), '05/06/2026'],
])('and with a number or date that the program puts in before they type: %s', async (wtype, value, text) => {
  const view = new Container({ renderTo: document.body, items: [{ wtype } as Item] });
  const [field] = view.items.items;
  field.focus();
  // Enter ends the first entry without moving the focus. The second round shows that a value set
  // after it is selected again, so that typing `5` over 1 gives `5` and not `15`.
  for (const next of [text, text]) {
    field.setValue(value);
    await userEvent.keyboard(`${next}{Enter}`);
    expect(field.inputEl.dom.value).toBe(text);
  }
});

test('fields that applications write may show a number, and read texts only', () => {
  class Cents extends TextField {
    override valueToRaw(value: number | null): unknown {
      return value === null ? '' : value / 100;
    }
    /**
     * Calls a string method, so it would throw if it were handed the number that `valueToRaw`
     * returned. 1250 is shown as `12.5`, and that text read back gives 1250.
     */
    override rawToValue(text: string): number {
      return Number.parseFloat(text.replace(',', '.')) * 100;
    }
  }
  const field = new Cents({ renderTo: document.body });
  field.setValue(1250);
  expect([field.inputEl.dom.value, field.getValue()]).toEqual(['12.5', 1250]);
});

test('who reads texts in his own way has people go on behind what is there', async () => {
  class Code extends TextField {
    /**
     * The value read from `de ` is `DE`, which differs from the text in the element. The blank
     * must still be there, with the caret behind it, for the typed digits to give `DE 12`.
     */
    override rawToValue(text: string): string {
      return text.trim().toUpperCase();
    }
  }
  const field = new Code({
    renderTo: document.body,
    listeners: { focus: (each: TextField) => each.setValue('de ') },
  });
  field.focus();
  await userEvent.keyboard('12');
  expect(field.getValue()).toBe('DE 12');
});

test('elsewhere people go on behind it', async () => {
  // Beside the last click, with which this one could be taken for a double click.
  const field = make({ margin: 20, listeners: { focus: (each: TextField) => each.setValue('+49 ') } });
  await userEvent.click(field.inputEl.dom);
  await userEvent.keyboard('12');
  expect(field.inputEl.dom.value).toBe('+49 12');
  const other = make();
  other.focus();
  other.setValue('2026-');
  await userEvent.keyboard('07');
  expect(other.getValue()).toBe('2026-07');
});

test('the empty text shows while there is none', () => {
  const field = make({ emptyText: 'Customer' });
  const isMarked = () => field.inputEl.hasCls('w-form-empty-field');
  expect([field.inputEl.dom.placeholder, isMarked()]).toEqual(['Customer', true]);
  field.setValue('a');
  expect(isMarked()).toBe(false);
  field.setValue(null);
  // Called without a text, it removes both the placeholder attribute and the marking class,
  // although the field is empty again.
  field.setEmptyText();
  expect([field.inputEl.dom.hasAttribute('placeholder'), isMarked()]).toEqual([false, false]);

  const own = make({ emptyText: 'A <b>', simulatePlaceholder: true });
  // The simulated placeholder is an element of its own, so the attribute stays empty and `<b>`
  // must appear there as text, not as a tag.
  expect([own.inputEl.dom.placeholder, own.placeholderLabel.dom.textContent]).toEqual(['', 'A <b>']);
  own.setValue('a');
  expect(own.placeholderLabel.isVisible()).toBe(false);
});

test('a growing field has room for its text and the next letter, within its limits', async () => {
  const field = make({ grow: true, growMax: 200, emptyText: 'Search' });
  const sizes: number[] = [];
  field.on('autosize', (_field: unknown, size: number) => sizes.push(size));
  const fits = () => field.inputEl.dom.scrollWidth <= field.inputEl.dom.clientWidth;
  const empty = field.getWidth();
  expect(empty).toBeGreaterThan(40);
  field.setValue('A longer search');
  // The listener was added after rendering, so `sizes` holds the one growth caused by `setValue`,
  // told as the width of the body and not of the whole field.
  expect([field.getWidth() > empty, fits(), sizes]).toEqual([true, true, [field.bodyEl.getWidth()]]);
  field.setValue('A much longer search that nobody would ever type');
  // At `growMax` the field stops at 200 pixels, and the longer text scrolls inside it.
  expect([field.bodyEl.getWidth(), fits()]).toEqual([200, false]);
  expect(make({ size: 20 }).bodyEl.getWidth()).toBe(150);
});

test('state keeps what was typed, but never a password', () => {
  const options = { stateful: true, saveDelay: 0 };
  const field = make({ ...options, stateId: 'name', value: 'a' });
  field.setValue('b');
  // Nothing is awaited between the change and the end of the field, so its state has to be stored
  // by the time `destroy()` returns. The next field with this `stateId` then prefers the stored
  // `b` to its configured `a`.
  field.destroy();
  expect(make({ ...options, stateId: 'name', value: 'a' }).getValue()).toBe('b');

  // The object form asks for the value and the raw text by name, and even then a password must not
  // be stored.
  for (const stateful of [true, { value: true, rawValue: true }]) {
    const secret = make({ ...options, stateful, stateId: 'secret', inputType: 'password' });
    secret.setValue('hunter2');
    // `JSON.stringify(undefined)` gives no string to search, so an absent state is replaced by an
    // empty object.
    expect(JSON.stringify(StateManager.get('secret') ?? {})).not.toContain('hunter2');
    secret.destroy();
  }
  StateManager.clear('name');
  StateManager.clear('secret');
});

test('keys that enter no text are told of, the others on request', async () => {
  const field = make({ enableKeyEvents: true });
  const log: string[] = [];
  for (const event of ['specialkey', 'keydown', 'keypress', 'keyup']) {
    field.on(event, (_field: unknown, { browserEvent }: any) => log.push(`${event} ${browserEvent.key}`));
  }
  await userEvent.type(field.inputEl.dom, 'a{Enter}');
  // The order counts: `specialkey` comes before the `keydown` of the same press, and the letter
  // causes no `specialkey`.
  expect(log).toEqual([
    'keydown a',
    'keypress a',
    'keyup a',
    'specialkey Enter',
    'keydown Enter',
    'keypress Enter',
    'keyup Enter',
  ]);
});
