/*
 * These browser tests drive a real combo box by keys, clicks and server answers, and compare what
 * it shows with what it holds. Most build a field with make or makeRemote, change it through type,
 * and read text, selection, value and list back as one string from show. Time moves on through
 * clock.pass, so a test decides whether a delay has run out before the next key. Remote fields
 * leave their questions open until the test calls server.answer or server.fail, which lets answers
 * come late, out of order or not at all. Steps within a test build on the state before them.
 */
import { beforeEach, expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { ComboBox, type ComboBoxOptions, Container, Store } from '../../src';
import { inChromium } from '../support/browser';
import { clock } from '../support/clock';
import { makeLateStore, towns } from './lateServer';

beforeEach(clock.stop);

/**
 * A new store for each call, because queries filter it and one test inserts a record; a shared one
 * would carry that into the next field.
 */
const makeStore = () => new Store({ fields: ['id', 'text'], data: towns });

/**
 * The store comes after the spread, so an explicit undefined still falls back to a new local one,
 * while the other settings can be overridden by options.
 */
function make(options: Partial<ComboBoxOptions> = {}): any {
  const field = new ComboBox({
    renderTo: document.body,
    width: 300,
    valueField: 'id',
    queryMode: 'local',
    ...options,
    store: options.store ?? makeStore(),
  });
  return field;
}

/** A field whose server is asked from the first letter on, and at once. */
function makeRemote(options: Partial<ComboBoxOptions> = {}) {
  const { store, server } = makeLateStore();
  // The delay of 15 is shorter than the 40 that type lets pass, so a text typed with type has sent
  // its question by the time type returns.
  const field = make({ queryMode: 'remote', minChars: 1, queryDelay: 15, store, ...options });
  return { field, server, store };
}

/** Text with its selection, value, and the open list: "*" behind selected items, "<" behind the one that stands out. */
function show(field: any): string {
  // For "Kiel" with a selection from 2 to 4 this gives "Ki[el]"; a bare caret gives "[]". A closed
  // list is "-", while an open one without items is an empty string, which leaves a space at the
  // end.
  const { value, selectionStart, selectionEnd } = field.inputEl.dom;
  const text = `${value.slice(0, selectionStart)}[${value.slice(selectionStart, selectionEnd)}]${value.slice(selectionEnd)}`;
  const items = field.isExpanded
    ? field.picker
        .getNodes()
        .map(
          (node: HTMLElement) =>
            node.textContent +
            (node.classList.contains('w-boundlist-selected') ? '*' : '') +
            (node.classList.contains('w-boundlist-item-over') ? '<' : ''),
        )
        .join(' ')
    : '-';
  return `${text} ${field.getValue()} ${items}`;
}

/** Presses keys; a text comes in one go, since the pauses in it would decide on what is looked for. */
async function type(keys: string): Promise<void> {
  // Anything with a "{" goes through the keyboard as a whole, letters included, as in
  // "{Home}{Delete}u{ArrowLeft}". Plain text goes to whatever has the focus and replaces its
  // selection, so the field must be focused first.
  if (/^[^{]+$/.test(keys)) {
    document.execCommand('insertText', false, keys);
  } else {
    await userEvent.keyboard(keys);
  }
  // Long enough for the delay of 15 in makeRemote, but too short for longer ones, which tests pass
  // by hand.
  clock.pass(40);
}

test('typing narrows the list down, and keys choose from it', async () => {
  const field = make({ value: 5 });
  field.focus(true);
  // Each step starts from what the one before it left. The value is the typed text as long as no
  // record is chosen, and the id after Enter or Tab: "kas" first, then 2 for Kassel.
  const steps = [
    ['kas', 'kas[] kas Kassandra< Kassel'],
    ['{ArrowDown}', 'kas[] kas Kassandra Kassel<'],
    ['{Enter}', 'Kassel[] 2 -'],
    ['{ArrowDown}', 'Kassel[] 2 Kassandra Kassel*< Kiel Köln Ulm'],
    ['{Escape}', 'Kassel[] 2 -'],
    ['{Backspace}', 'Kasse[] Kasse Kassel<'],
    ['x', 'Kassex[] Kassex -'],
    ['{Control>}a{/Control}{Delete}', '[] null -'],
    ['ki', 'ki[] ki Kiel<'],
    ['{Tab}', 'Kiel[] 3 -'],
  ];
  for (const [keys, expected] of steps) {
    await type(keys as string);
    await expect.poll(() => show(field), { message: keys }).toBe(expected);
  }
  // Tab has moved the focus on, and the filter for "ki" is gone again: the store counts all 5
  // records, not 1.
  expect([field.hasFocus, field.getStore().getCount()]).toEqual([false, 5]);
});

test('a value that the program gives takes the list of the typed text along', async () => {
  const field = make();
  const { field: remote, server } = makeRemote({ forceSelection: true });
  for (const each of [field, remote]) {
    each.focus();
    await type('kas');
    each.setValue(null);
    if (each === remote) {
      // The answer to "kas" arrives after the value was cleared. It must neither open the list nor
      // offer a record that the Tab below could choose.
      server.answer('kas');
    }
    expect(show(each)).toBe('[] null -');
    await type('{Tab}');
    expect(each.getValue()).toBe(null);
  }
});

test('what a text finds', async () => {
  // The third entry is the list that must show, "" standing for no items. "k.+l$" finds Kassel and
  // Kiel but not Köln, which ends in "n"; the unfinished pattern "k(" leaves all five; with
  // multiSelect the part after the last comma is what counts.
  const cases: [Partial<ComboBoxOptions>, string, string][] = [
    [{}, 'k', 'Kassandra Kassel Kiel Köln'],
    [{ caseSensitive: true }, 'k', ''],
    [{ anyMatch: true }, 'l', 'Kassel Kiel Köln Ulm'],
    [{ enableRegEx: true }, 'k.+l$', 'Kassel Kiel'],
    [{ enableRegEx: true, caseSensitive: true }, 'k.+l$', ''],
    // Still being typed
    [{ enableRegEx: true }, 'k(', 'Kassandra Kassel Kiel Köln Ulm'],
    [{ multiSelect: true }, 'Ulm, ki', 'Kiel'],
  ];
  for (const [options, text, expected] of cases) {
    const field = make(options);
    // Starts from a list narrowed to Ulm, so the expected items also show that the next query
    // replaces the old filter instead of adding to it.
    field.doQuery('Ulm', false, true);
    field.setRawValue(text);
    field.doRawQuery();
    const found = field.isExpanded ? field.picker.getNodes() : [];
    expect(found.map((node: HTMLElement) => node.textContent).join(' '), text).toBe(expected);
    field.destroy();
  }
});

test('a query can be changed and called off, and is asked once', async () => {
  const field = make();
  const plans: any[] = [];
  let change: (plan: any) => unknown = () => {};
  field.on('beforequery', (plan: any) => {
    // Copies the fields before change runs, since a handler may rewrite the plan. That is why the
    // last entry below says "kix" although "kas" was looked for.
    plans.push([plan.query, plan.lastQuery, plan.forceAll, plan.rawQuery]);
    return change(plan);
  });
  const count = () => field.getStore().getCount();
  await userEvent.click(field.getTrigger('picker').el.dom);
  expect([count(), field.isExpanded]).toEqual([5, true]);
  await type('ki');
  expect(count()).toBe(1);
  change = () => false;
  await type('x');
  // A query that was called off leaves both the filter and lastQuery alone, so the next plan still
  // names "ki" as the one before.
  expect([count(), field.lastQuery]).toEqual([1, 'ki']);
  change = (plan) => {
    plan.query = 'kas';
  };
  field.doRawQuery();
  expect([count(), field.lastQuery]).toEqual([2, 'kas']);
  expect(plans).toEqual([
    ['', '', true, false],
    ['ki', '', false, true],
    ['kix', 'ki', false, true],
    ['kix', 'ki', false, true],
  ]);
});

test('Alt and the arrows open and close the list as it is', async () => {
  const { field, server } = makeRemote();
  server.rows = [];
  field.focus();
  await type('{Alt>}{ArrowUp}{ArrowDown}{/Alt}');
  // The space at the end matters: the list is open and empty. Nothing was asked, so these keys
  // show the list without a query.
  expect([show(field), server.asked]).toEqual(['[] null ', undefined]);
  await type('{Alt>}{ArrowUp}{/Alt}');
  expect(show(field)).toBe('[] null -');
});

test('a server is asked once people pause, with enough letters', async () => {
  const { store, server } = makeLateStore();
  const field = make({ queryMode: 'remote', store, queryDelay: undefined, minChars: undefined });
  // Passing undefined has the same effect as leaving the options out, so the defaults of 500 and 4
  // apply.
  expect([field.queryDelay, field.minChars]).toEqual([500, 4]);
  field.queryDelay = 100;
  field.focus();
  await type('kas');
  clock.pass(120);
  // 160 have passed by now, more than the delay of 100, so it is the three letters that hold the
  // question back.
  expect([server.asked, field.isExpanded]).toEqual([undefined, false]);
  await type('se');
  // "kasse" is long enough, but only 40 have passed since the last letter. The next 100 take it
  // over the delay, and the list opens while the question is still unanswered.
  expect(server.asked).toBe(undefined);
  clock.pass(100);
  expect([server.open, field.isExpanded]).toEqual([['kasse'], true]);
});

test('answers come late and in any order: text, caret and list stay right', async () => {
  const { field, server } = makeRemote({ value: 5, forceSelection: true });
  field.focus(true);
  await type('kas');
  await type('s');
  await type('e');
  expect(server.open).toEqual(['kas', 'kass', 'kasse']);
  await type('{ArrowLeft}{ArrowLeft}');
  // The newest question is answered first. The later answer for "kas" would bring Kassandra too,
  // and the failure for "kass" would report an error, so both have to be ignored.
  server.answer('kasse');
  expect(show(field)).toBe('kas[]se null Kassel<');
  server.answer('kas');
  server.fail('kass');
  expect(show(field)).toBe('kas[]se null Kassel<');
  // These mean the text while one is being typed.
  await type('{End}{Home}');
  expect(show(field)).toBe('[]kasse null Kassel<');
  // The list is of the past as soon as the text changes.
  await type('{End}{Backspace}{Backspace}{Enter}');
  expect(show(field)).toBe('kas[] null -');
  // Enter takes what is about to come.
  server.answer('kas');
  expect(show(field)).toBe('Kassandra[] 1 -');
});

test('searching and turning pages change neither text nor value', async () => {
  const { field, server, store } = makeRemote({ pageSize: 2, forceSelection: true, value: 5 });
  expect(field.getValue()).toBe(5);
  await userEvent.click(field.getTrigger('picker').el.dom);
  server.answer('');
  // The first page holds two records and Ulm is not among them, yet the value stays 5 despite
  // forceSelection.
  expect([field.getValue(), store.getCount()]).toEqual([5, 2]);
  await type('k');
  server.answer('k');
  await userEvent.click(field.picker.down('#next').el.dom);
  server.answer('k');
  // Four towns start with "k", so the second page of two begins with Kiel, id 3. The click on the
  // pager leaves the focus with the field.
  expect([field.inputEl.dom.value, store.getAt(0).id, field.hasFocus]).toEqual(['k', 3, true]);
  await userEvent.click(field.picker.getNode(0));
  expect(field.getValue()).toBe(3);
  field.inputEl.dom.blur();
  store.loadPage(1);
  server.answer();
  expect([field.inputEl.dom.value, field.getValue()]).toEqual(['Kiel', 3]);
  // What the store can't know yet is no wrong value either.
  field.setValue(5);
  expect([field.inputEl.dom.value, field.getValue()]).toEqual(['', 5]);
  // Until a search brings its record, or somebody loads them all.
  field.doQuery('u', true);
  server.answer('u');
  expect([field.inputEl.dom.value, field.getValue()]).toEqual(['Ulm', 5]);
});

/**
 * Has to match the field's own message word for word, as it is compared with the result of
 * getActiveErrors.
 */
const away = ['The list could not be loaded. Please try again.'];

test('the server fails: the field says so, the text stays, and the next click asks again', async () => {
  const { field, server } = makeRemote();
  const trigger = field.getTrigger('picker').el.dom;
  await userEvent.click(trigger);
  server.fail('');
  clock.pass(80);
  expect([show(field), field.getActiveErrors()]).toEqual(['[] null -', away]);
  await userEvent.click(trigger);
  server.answer('');
  // The failed query for "" doesn't count as done; otherwise this click would show an empty list
  // instead of asking again.
  expect(show(field)).toBe('[] null Kassandra< Kassel Kiel Köln Ulm');
  await type('ki');
  server.fail('ki');
  clock.pass(80);
  expect([show(field), field.getActiveErrors()]).toEqual(['ki[] ki -', away]);
  field.inputEl.dom.blur();
  expect(field.getActiveErrors()).toEqual([]);
});

test('people leave before the answer, which says what their text was', async () => {
  const { field, server } = makeRemote({ forceSelection: true, value: null });
  // No time passes between typing and leaving, so the question can't come from the typing delay:
  // the blur itself has to send it.
  const leave = async (text: string) => {
    field.focus(true);
    document.execCommand('insertText', false, text);
    field.inputEl.dom.blur();
  };
  const look = () => [field.inputEl.dom.value, field.getValue()];
  await leave('Kassel');
  // While the answer is open the field shows no error, although isValid is already false: the text
  // is not yet known to be wrong, but has no record either.
  expect([server.open, field.getActiveErrors()]).toEqual([['Kassel'], []]);
  // Nobody can send it like that.
  expect(field.isValid()).toBe(false);
  server.answer('Kassel');
  expect([look(), field.isValid(), field.isExpanded]).toEqual([['Kassel', 2], true, false]);
  // A text that nobody knows stays in sight, and says so.
  await leave('Bonn');
  server.answer('Bonn');
  expect([look(), field.getActiveErrors()]).toEqual([['Bonn', null], [field.invalidText]]);
  await leave('Ulm');
  server.fail('Ulm');
  expect([look(), field.getActiveErrors()]).toEqual([['Ulm', null], away]);
  // Nothing is typed here. Leaving again with the text whose search failed is enough to ask once
  // more, and the answer then clears the error.
  field.focus();
  field.inputEl.dom.blur();
  server.answer('Ulm');
  expect([look(), field.getActiveErrors()]).toEqual([['Ulm', 5], []]);
});

test('one search answers all who have left its text', () => {
  const { field, server } = makeRemote({ forceSelection: true, value: null });
  for (const text of ['Ulm', 'Kiel', 'Ulm']) {
    field.focus();
    field.inputEl.dom.select();
    document.execCommand('insertText', false, text);
    // Just the first text gets time to be asked for while it is typed; once a question is open,
    // the following texts are left at once.
    if (!server.open.length) {
      clock.pass(600);
    }
    field.inputEl.dom.blur();
  }
  // Ulm was left twice with Kiel in between, and this single answer still settles the field on 5.
  server.answer('Ulm');
  expect([field.getValue(), field.isValid()]).toEqual([5, true]);
});

test('a view model keeps its value until a text has its record, and doesn’t take the text away', () => {
  const { store, server } = makeLateStore();
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { town: null } },
    items: [
      { wtype: 'combobox', bind: '{town}', store, valueField: 'id', forceSelection: true, minChars: 1 },
    ],
  });
  const model = view.getViewModel();
  const field = view.down('combobox');
  // Delivers the initial null to the field before anything is typed, so that it can't arrive later
  // and wipe the text.
  model.notify();
  // The third entry is what the model must still hold while the answer is open. The second round
  // starts from 2, so a passing reset to null would show up there.
  for (const [text, id, before] of [
    ['Kassel', 2, null],
    ['Ulm', 5, 2],
  ] as const) {
    field.focus(true);
    document.execCommand('insertText', false, text);
    field.inputEl.dom.blur();
    // A pass of the bindings while the question is open: the model must not get null, and its old
    // value must not overwrite the typed text.
    model.notify();
    expect([model.get('town'), field.inputEl.dom.value]).toEqual([before, text]);
    server.answer(text);
    model.notify();
    expect([model.get('town'), field.inputEl.dom.value]).toEqual([id, text]);
  }
});

test('a key that chooses goes by the text, however fast it follows', async () => {
  const local = make({ forceSelection: true, queryDelay: 300 });
  local.focus();
  // The clock stands still during these keys, so the delay of 300 can't run out. Tab has to search
  // for "kasse" itself before it chooses.
  await userEvent.keyboard('kasse{Tab}');
  expect([local.inputEl.dom.value, local.getValue()]).toEqual(['Kassel', 2]);
  local.focus(true);
  // Opens the list first, so Enter meets items that were there before "ki" was typed and must
  // still choose Kiel.
  local.expand();
  await userEvent.keyboard('ki{Enter}');
  expect(local.getValue()).toBe(3);
  local.focus(true);
  await userEvent.keyboard('kasse{Enter}');
  expect([local.inputEl.dom.value, local.getValue(), local.isExpanded]).toEqual(['Kassel', 2, false]);
  // The text itself goes before longer ones.
  local.getStore().insert(0, { id: 9, text: 'Ulm Süd' });
  local.focus(true);
  await userEvent.keyboard('ulm{Tab}');
  expect(local.getValue()).toBe(5);

  const { field, server } = makeRemote({ queryDelay: 300 });
  await userEvent.click(field.getTrigger('picker').el.dom);
  server.answer('');
  // No answer follows this text; Kiel is found among the records that the click has already
  // loaded.
  await userEvent.keyboard('Kiel{Tab}');
  expect([field.inputEl.dom.value, field.getValue()]).toEqual(['Kiel', 3]);
});

test('Enter on a closed list takes the record of the text; one that has none is wrong for a form', async () => {
  const field = make({ forceSelection: true, value: 5 });
  const { dom } = field.inputEl;
  const enter = async (text: string) => {
    dom.focus();
    dom.select();
    await type(text);
    clock.pass(60);
    // Read before Enter, so it tells whether the field complains while the text is still being
    // typed.
    const isMarked = field.hasActiveError();
    // Escape closes the list first, so that Enter has no highlighted item to take and must go by
    // the text alone.
    await type('{Escape}{Enter}');
    return [field.getValue(), isMarked, field.validate()];
  };
  expect(await enter('Kiel')).toEqual([3, false, true]);
  // "Kie" is only the beginning of a name, so Enter gives no record: the value is null and
  // validate fails, though no error showed during typing.
  expect(await enter('Kie')).toEqual([null, false, false]);
  dom.blur();
  expect([field.getValue(), field.hasActiveError()]).toEqual([3, false]);
});

test('type-ahead completes what is typed, while people type it', async () => {
  const field = make({ typeAhead: true, typeAheadDelay: 50 });
  field.focus();
  // The completion takes its case from the record, so "ki" becomes "Ki[el]". Backspace removes the
  // selected rest, and the text must not be completed again at once.
  const steps = [
    ['ki', 'Ki[el] Kiel Kiel<'],
    ['{Backspace}', 'Ki[] Ki Kiel<'],
    ['{Home}{Delete}u{ArrowLeft}', '[]ui ui -'],
  ];
  for (const [keys, expected] of steps) {
    await type(keys as string);
    clock.pass(80);
    await expect.poll(() => show(field), { message: keys }).toBe(expected);
  }
  field.focus(true);
  // Just 40 of the 50 have passed, so the completion is still due when the list closes and the
  // focus goes. It must not change the text afterwards.
  await type('ka');
  field.collapse();
  field.inputEl.dom.blur();
  clock.pass(80);
  expect(show(field)).toBe('ka[] ka -');
});

test('a handler may end the field', async () => {
  const events = ['beforequery', 'beforeselect', 'beforedeselect', 'expand', 'change', 'collapse', 'select'];
  for (const event of events) {
    // The value 5 gives the field a record to deselect when "ki" replaces its text; without one,
    // beforedeselect would have nothing to report.
    const field = make({ value: 5, forceSelection: true });
    field.on(event, () => field.destroy());
    field.getPicker();
    field.focus(true);
    await type('ki');
    // For events that came earlier the field is gone by now, and the keys must pass without an
    // error. That destroyed is true also proves that the event was fired.
    await type('{Enter}');
    expect([event, field.destroyed]).toEqual([event, true]);
  }
});

test.runIf(inChromium)('an input method writes in peace', async () => {
  const field = make({
    typeAhead: true,
    typeAheadDelay: 60,
    store: new Store({
      fields: ['id', 'text'],
      data: [
        { id: 1, text: '京都市' },
        { id: 2, text: '京田辺' },
      ],
    }),
  });
  const session: any = cdp();
  const compose = async (text: string) => {
    await session.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
    // Longer than the type-ahead delay of 60, so a completion would have appeared by now if
    // composing did not hold it back. The list does follow the composed text.
    clock.pass(80);
  };
  field.focus();
  await compose('き');
  await compose('京');
  expect(show(field)).toBe('京[] 京 京都市< 京田辺');
  // Ends the composition with two characters that fit only the second record, so the completion
  // that follows adds exactly one selected character.
  await session.send('Input.insertText', { text: '京田' });
  // The key that has ended it comes up.
  await type('{Shift}');
  clock.pass(80);
  expect(show(field)).toBe('京田[辺] 京田辺 京田辺<');
  await type('{Enter}');
  expect(show(field)).toBe('京田辺[] 2 -');
});

test('where any text counts, one that the server doesn’t know is the value, after Enter as after Tab', async () => {
  // Runs once with a second Enter while the question is still open, and once without; the outcome
  // must be the same.
  for (const keys of ['{Enter}', '']) {
    // "Zoe" is shorter than the 4 letters needed while typing, so the question comes from Enter.
    // Without forceSelection the text stays as the value when no record is found.
    const { field, server } = makeRemote({ minChars: 4 });
    field.focus();
    await type('Zoe');
    await type(`{Enter}${keys}`);
    server.answer('Zoe');
    expect([field.getValue(), field.isValid()]).toEqual(['Zoe', true]);
    field.inputEl.dom.blur();
    expect([field.inputEl.dom.value, field.getValue(), field.getActiveErrors()]).toEqual(['Zoe', 'Zoe', []]);
  }
});
