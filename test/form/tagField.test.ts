import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Button, Container, Editor, FormPanel, Store, TagField, type TagFieldOptions } from '../../src';
import { clock } from '../support/clock';
import { makeLateStore, towns } from './lateServer';

beforeEach(clock.stop);

function make(options: Partial<TagFieldOptions> = {}): any {
  const field = new TagField({
    renderTo: document.body,
    width: 300,
    valueField: 'id',
    queryMode: 'local',
    ...options,
    store: options.store ?? new Store({ fields: ['id', 'text'], data: towns }),
  });
  return field;
}

/** The tags, "*" behind selected ones, what is typed, and the open list. */
function show({ itemList, inputEl, isExpanded, picker }: any): string {
  const mark = (cls: string, sign: string) => (node: HTMLElement) =>
    node.textContent + (node.classList.contains(cls) ? sign : '');
  const tags = [...itemList.dom.querySelectorAll('.w-tagfield-item')].map(
    mark('w-tagfield-item-selected', '*'),
  );
  const items = isExpanded ? picker.getNodes().map(mark('w-boundlist-item-over', '<')) : ['-'];
  return `${tags.join(' ')} [${inputEl.dom.value.trimStart()}] ${items.join(' ')}`;
}

async function play(field: any, steps: [keys: string, expected: string][]): Promise<void> {
  for (const [keys, expected] of steps) {
    await userEvent.keyboard(keys);
    clock.pass(30);
    await expect.poll(() => show(field), { message: keys }).toBe(expected);
  }
}

test('keys walk among the tags and remove them', async () => {
  const field = make({ value: [1, 2, 3, 4] });
  field.focus();
  await play(field, [
    ['{Delete}', 'Kassandra Kassel Kiel Köln [] -'],
    ['{Backspace}', 'Kassandra Kassel Kiel* [] -'],
    ['{ArrowLeft}', 'Kassandra Kassel* Kiel [] -'],
    ['{Delete}', 'Kassandra Kiel* [] -'],
    ['{ArrowLeft}', 'Kassandra* Kiel [] -'],
    ['{Shift>}{ArrowRight}{/Shift}', 'Kassandra* Kiel* [] -'],
    ['{Escape}', 'Kassandra Kiel [] -'],
    ['{ArrowLeft}{ArrowRight}', 'Kassandra Kiel [] -'],
    ['{ArrowLeft}x', 'Kassandra Kiel [x] -'],
    ['{Backspace}', 'Kassandra Kiel [] -'],
    ['{Control>}a{/Control}', 'Kassandra* Kiel* [] -'],
    ['{Backspace}', ' [] -'],
  ]);
  expect([field.getValue(), field.ariaErrorEl.dom.textContent]).toEqual([
    [],
    'Kassandra, Kiel removed from selection.',
  ]);
});

test('the key that erases a text stops before the tags', async () => {
  const field = make({ value: [1, 2] });
  const { dom } = field.inputEl;
  field.focus();
  await userEvent.keyboard('ab');
  for (const [text, repeat] of [
    ['a', false],
    ['', true],
    ['', true],
  ] as const) {
    const options = { key: 'Backspace', keyCode: 8, repeat, bubbles: true };
    dom.dispatchEvent(new KeyboardEvent('keydown', options));
    dom.value = text;
    dom.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }
  expect(field.getValue()).toEqual([1, 2]);
});

test('what is typed becomes tags: from the list, at a delimiter, by Enter, on leaving', async () => {
  const known = make({ value: [5] });
  known.focus();
  await play(known, [
    ['kas', 'Ulm [kas] Kassandra< Kassel'],
    ['{ArrowDown}{Enter}', 'Ulm Kassel [] Kassandra Kassel< Kiel Köln Ulm'],
    ['{Escape}', 'Ulm Kassel [] -'],
    ['3', 'Ulm Kassel [3] -'],
    [',', 'Ulm Kassel Kiel [] -'],
    ['Köln, Bonn', 'Ulm Kassel Kiel Köln [Bonn] -'],
    [',', 'Ulm Kassel Kiel Köln [] -'],
  ]);
  await userEvent.keyboard('Kassandra');
  known.collapse();
  known.inputEl.dom.blur();
  expect(show(known)).toBe('Ulm Kassel Kiel Köln Kassandra [] -');
  expect([known.getValue(), known.getSubmitValue()]).toEqual(Array(2).fill([5, 2, 3, 4, 1]));
  // Nobody would see a blank that has been left, but it would hide the empty text.
  known.focus();
  await userEvent.keyboard(' ');
  known.inputEl.dom.blur();
  expect(known.inputEl.dom.value).toBe('');

  const free = make({ createNewOnEnter: true, createNewOnBlur: true, valueField: 'text', value: 'Ulm, Aue' });
  free.focus();
  await play(free, [
    ['Bonn{Enter}', 'Ulm Aue Bonn [] -'],
    // A text is what it says, though an item begins with it, until people move to that.
    ['{Control>}a{/Control}{Delete}Ki', ' [Ki] Kiel'],
    ['{Enter}', 'Ki [] Kassandra Kassel Kiel Köln Ulm'],
    ['Ki{ArrowDown}', 'Ki [Ki] Kiel<'],
    ['{Enter}', 'Ki Kiel [] Kassandra Kassel Kiel< Köln Ulm'],
  ]);
  free.collapse();
  await userEvent.keyboard('Rom');
  free.inputEl.dom.blur();
  expect(free.getValue()).toEqual(['Ki', 'Kiel', 'Rom']);

  const single = make({ multiSelect: false, createNewOnEnter: true, valueField: 'text', value: 'Ulm' });
  single.focus();
  await play(single, [['Bonn{Enter}', 'Bonn [] -']]);
});

test('a text that isn’t a tag yet: Enter takes a known one, and a form isn’t sent with another', async () => {
  const field = make();
  field.focus();
  await play(field, [['Kiel{Escape}{Enter}', 'Kiel [] -']]);
  expect(field.validate()).toBe(true);
  await play(field, [['Bonn{Escape}{Enter}', 'Kiel [Bonn] -']]);
  expect(field.validate()).toBe(false);
});

test('a completed text goes when people take another item', async () => {
  const field = make({ typeAhead: true, typeAheadDelay: 20 });
  field.focus();
  await play(field, [
    ['k', ' [Kassandra] Kassandra< Kassel Kiel Köln'],
    ['{ArrowDown}{Tab}', 'Kassel [] -'],
  ]);
});

test('each Enter makes its own tag, and means nothing to what lies around the field', async () => {
  const sent: unknown[] = [];
  const view = new FormPanel({
    renderTo: document.body,
    referenceHolder: true,
    defaultButton: 'send',
    items: [
      {
        wtype: 'tagfield',
        store: ['Red', 'Green'],
        createNewOnEnter: true,
        queryDelay: 300,
        reference: 'codes',
      },
    ],
    buttons: [{ text: 'Send', reference: 'send', handler: () => sent.push(field.getValue()) }],
  });
  const field: any = view.lookupReference('codes');
  await userEvent.click(field.inputEl.dom);
  // Faster than the list, which is open, can be filtered
  await userEvent.keyboard('4711{Enter}4712{Enter}');
  expect([field.getValue(), sent]).toEqual([['4711', '4712'], []]);
  await userEvent.keyboard('{Escape}{Enter}');
  expect(sent).toEqual([['4711', '4712']]);
});

test('delimiters end tags however the text has come; a reset takes what is left', async () => {
  const field = make({ createNewOnBlur: true, valueField: 'text', value: 'Ulm' });
  const { dom } = field.inputEl;
  field.focus();
  // As the context menu pastes
  document.execCommand('insertText', false, 'Bonn, Kiel,Trier');
  expect(field.getValue()).toEqual(['Ulm', 'Bonn', 'Kiel', 'Trier']);
  // The next letter comes before the delimiter's key is up.
  dom.dispatchEvent(new KeyboardEvent('keydown', { key: ',', keyCode: 188, bubbles: true }));
  document.execCommand('insertText', false, 'Rom,');
  document.execCommand('insertText', false, 'P');
  dom.dispatchEvent(new KeyboardEvent('keyup', { key: ',', keyCode: 188, bubbles: true }));
  expect([field.getValue().at(-1), dom.value]).toEqual(['Rom', 'P']);
  field.reset();
  expect([field.getValue(), dom.value, field.isValid()]).toEqual([['Ulm'], '', true]);
});

test('the pointer removes and selects tags, and opens the list beside them', async () => {
  const field = make({ value: [1, 2, 3], filterPickList: true });
  const log: unknown[] = [];
  const tag = (index: number) => field.getTags()[index];
  field.on({
    select: (_field: any, records: any[]) => log.push(records.length),
    valueselectionchange: (_field: any, records: any[]) => log.push(records.map((each) => each.id)),
  });
  await userEvent.click(tag(0));
  await userEvent.keyboard('{Shift>}');
  await userEvent.click(tag(2));
  await userEvent.keyboard('{/Shift}');
  expect(show(field)).toBe('Kassandra* Kassel Kiel* [] -');
  await userEvent.click(tag(0).querySelector('.w-tagfield-item-close'));
  expect([show(field), field.getValue(), field.hasFocus]).toEqual(['Kassel Kiel* [] -', [2, 3], true]);
  await userEvent.click(field.inputEl.dom);
  expect(show(field)).toBe('Kassel Kiel [] Kassandra< Köln Ulm');
  await userEvent.keyboard('{Enter}');
  expect(show(field)).toBe('Kassel Kiel Kassandra [] Köln< Ulm');
  await userEvent.click(field.inputEl.dom);
  expect(field.isExpanded).toBe(false);
  expect(log).toEqual([[1], [1, 3], 2, [3], 2, [], 3]);
  field.setReadOnly(true);
  await userEvent.click(tag(0), { force: true });
  await userEvent.keyboard('{Backspace}');
  expect(field.getValue()).toEqual([2, 3, 1]);
});

test('Space selects while nothing is typed', async () => {
  const field = make();
  await userEvent.click(field.inputEl.dom);
  await play(field, [
    ['{ArrowDown} ', 'Kassel [] Kassandra Kassel< Kiel Köln Ulm'],
    ['a b', 'Kassel [a b] -'],
  ]);
});

test('Tab adds what people have typed for or gone to, not what stands out after a choice', async () => {
  const field = make();
  for (const [keys, expected] of [
    ['kass{Enter}{Tab}', [1]],
    ['{ArrowDown}{Tab}', [1]],
    ['{ArrowDown}{ArrowDown} {Tab}', [1, 2]],
    ['{ArrowDown}{ArrowDown}{ArrowDown}{Tab}', [1, 2, 4]],
    ['kie{Tab}', [1, 2, 4, 3]],
  ] as const) {
    field.focus();
    for (const key of keys.match(/{.*?}|./g) ?? []) {
      await userEvent.keyboard(key);
      clock.pass(30);
    }
    expect([field.getValue(), field.isExpanded], keys).toEqual([expected, false]);
  }
});

test('an input method keeps its Enter', async () => {
  const field = make({ createNewOnEnter: true, valueField: 'text' });
  const { dom } = field.inputEl;
  const press = (type: string, keyCode: number, isComposing: boolean) =>
    dom.dispatchEvent(new KeyboardEvent(type, { key: 'Enter', keyCode, isComposing, bubbles: true }));
  field.focus();
  dom.value = '京都';
  press('keydown', 229, true);
  press('keyup', 13, false);
  expect(field.getValue()).toEqual(null);
  press('keydown', 13, false);
  press('keyup', 13, false);
  expect(field.getValue()).toEqual(['京都']);
});

test('values are looked up on the server, and kept until it knows them', () => {
  const { store, server } = makeLateStore();
  const field = make({
    store,
    queryMode: 'remote',
    autoLoadOnValue: true,
    value: [1, 2],
    encodeSubmitValue: true,
  });
  const asked = () => server.asked.map(({ params }) => params.id);
  server.rows = towns.slice(0, 2);
  expect([asked(), field.getValue()]).toEqual([['1,2'], [1, 2]]);
  server.fail();
  expect([field.getSubmitData(), show(field)]).toEqual([{ [field.name]: '[1,2]' }, ' [] -']);
  expect(field.setValue([2, 1])).toBe(false);
  expect(field.setValue([1, 5])).toBe(false);
  expect(asked()).toEqual(['2,1', '1,5']);
  // The answer to the earlier one
  server.answer();
  expect([field.getValue(), show(field)]).toEqual([[1, 5], 'Kassandra [] -']);
  // What people choose meanwhile joins them.
  field.doQuery('k', true);
  server.answer('k');
  field.pickerSelectionModel.select(store.getById(2), true);
  field.collapse();
  expect(field.getValue()).toEqual([1, 5, 2]);
  server.rows = towns.slice(4);
  server.answer();
  expect([field.getValue(), show(field)]).toEqual([[1, 5, 2], 'Kassandra Ulm Kassel [] -']);
});

test.each([undefined, 'Unknown'])(
  'a value that the list has no longer outlives a choice, shown as %s',
  async (valueNotFoundText) => {
    const field = make({ value: [5, 99], forceSelection: true, valueNotFoundText });
    field.focus();
    await userEvent.keyboard('Kiel{Enter}');
    expect(field.getSubmitValue()).toEqual([5, 99, 3]);
  },
);

test('days are chosen once, whichever objects stand for them', async () => {
  vi.useRealTimers();
  const days = [new Date(2026, 2, 4), new Date(2026, 2, 5)];
  const data = days.map((day, index) => ({ day, text: ['Today', 'Tomorrow'][index] }));
  const store = new Store({ fields: [{ name: 'day', type: 'date' }, 'text'], data });
  const field = make({ store, valueField: 'day', value: days.slice(0, 1) });
  field.focus();
  await userEvent.keyboard('Tom{Enter}');
  expect(field.getValue()).toEqual(days);
});

test('a tag for what the list has no longer can be taken out of a record', async () => {
  const options = { valueField: 'id', queryMode: 'local', valueNotFoundText: 'Unknown' } as const;
  const store = { fields: ['id', 'text'], data: towns };
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { towns: [5, 99] } },
    items: [{ wtype: 'tagfield', ...options, store, bind: '{towns}' }],
  });
  const model = view.getViewModel();
  model.notify();
  const [field] = view.items.items;
  field.focus();
  await userEvent.keyboard('{Backspace}{Tab}');
  expect([show(field), model.get('towns')]).toEqual(['Ulm* [] -', [5]]);
});

test('texts that a server has to be asked for wait beside the input, in their order', async () => {
  const { store, server } = makeLateStore();
  const field = make({ store, queryMode: 'remote', minChars: 1, value: [5] });
  const close = () => field.itemList.dom.querySelector('.w-tagfield-item-close');
  // Nobody comes back from outside the page as fast as these keys.
  new Button({ renderTo: document.body });
  store.loadData(towns.slice(4));
  field.focus();
  await userEvent.keyboard('Kiel,Bonn, Kassel{Tab}{Shift>}{Tab}{/Shift}Ul');
  expect([show(field), server.open]).toEqual(['Ulm Kiel Bonn Kassel [Ul] -', ['Kiel', 'Bonn', 'Kassel']]);
  expect([field.getValue(), field.isValid()]).toEqual([[5], false]);
  server.answer('Kassel');
  await userEvent.click(close());
  server.answer('Bonn');
  server.answer('Kiel');
  expect(field.getValue()).toEqual([3, 2]);
  // What nobody knows comes back to be put right, once people have left.
  expect(show(field)).toBe('Kiel Kassel Bonn [Ul] -');
  await userEvent.keyboard('{Backspace}{Backspace}');
  field.inputEl.dom.blur();
  expect([show(field), field.getActiveErrors()]).toEqual(['Kiel Kassel [Bonn] -', [field.invalidText]]);
  // The answer has an object of its own for a tag that there is already.
  field.focus();
  await userEvent.keyboard('{Control>}a{/Control}Kiel');
  field.inputEl.dom.blur();
  server.answer('Kiel');
  expect([field.getValue(), show(field), field.isValid()]).toEqual([[3, 2], 'Kiel Kassel [] -', true]);
});

test('a text that may be new becomes a tag once the server doesn’t know it', async () => {
  const { store, server } = makeLateStore();
  const field = make({ store, queryMode: 'remote', minChars: 1, createNewOnBlur: true });
  field.focus();
  await userEvent.keyboard('Bonn');
  clock.pass(600);
  await userEvent.keyboard('{Enter}');
  server.answer('Bonn');
  field.inputEl.dom.blur();
  expect([field.getValue(), show(field)]).toEqual([['Bonn'], 'Bonn [] -']);
});

test('an edit ends with the tags that are known, and the others come when they are', async () => {
  const { store, server } = makeLateStore();
  store.loadData([towns[1], towns[4]]);
  const told: unknown[] = [];
  const editor = new Editor({
    field: { wtype: 'tagfield', store, valueField: 'id', minChars: 1 },
  });
  editor.on('complete', (_editor: unknown, value: unknown) => void told.push(value));
  editor.startEdit(document.body.appendChild(document.createElement('div')), [5]);
  await userEvent.keyboard('Kassel,Bonn,Kiel');
  editor.completeEdit();
  expect(told).toEqual([[5, 2]]);
  server.answer('Bonn');
  server.answer('Kiel');
  expect(told.at(-1)).toEqual([5, 2, 3]);
});

test('labels are texts, a single value makes one tag, and the field grows with them', async () => {
  const rows = [{ id: 1, text: '<b>1</b> & 2' }];
  const field = make({
    store: new Store({ fields: ['id', 'text'], data: rows }),
    labelTpl: '{text}!',
    tipTpl: '<i>{id}</i>',
    value: 1,
  });
  const [tag] = field.getTags();
  expect([tag.textContent, tag.dataset.qtip, field.selectedText.dom.textContent]).toEqual([
    '<b>1</b> & 2!',
    '<i>1</i>',
    'Selected <b>1</b> & 2!.',
  ]);
  expect(field.ariaList.dom.textContent).toBe('<b>1</b> & 2!');

  const single = make({ multiSelect: false, value: [1, 2, 5], emptyText: 'Town' });
  const isEmpty = () => single.placeholderLabel.isVisible();
  expect([show(single), single.getValue(), isEmpty()]).toEqual(['Ulm [] -', 5, false]);
  single.setValue(null);
  expect([show(single), single.getValue(), isEmpty()]).toEqual([' [] -', null, true]);

  const sizes: number[] = [];
  const growing = make({
    width: 200,
    growMax: 60,
    listeners: { autosize: (_field: any, size: number) => sizes.push(size) },
  });
  const flat = make({ width: 200, grow: false });
  const height = growing.getHeight();
  for (const each of [growing, flat]) {
    each.setValue([1, 2, 3, 4, 5]);
  }
  expect([growing.listWrapper.getHeight(), growing.getHeight() > height, sizes.at(-1)]).toEqual([
    60,
    true,
    growing.getHeight(),
  ]);
  expect([flat.getHeight(), flat.listWrapper.dom.style.maxHeight]).toEqual([height, '1px']);
});

test('what one field has picked is missing in its own list only, and only there', async () => {
  const store = new Store({ fields: ['id', 'text'], data: towns });
  const field = make({ store, value: [1, 2], filterPickList: true });
  expect(store.getCount()).toBe(5);
  await userEvent.click(field.inputEl.dom);
  expect(show(field)).toBe('Kassandra Kassel [] Kiel< Köln Ulm');
  await userEvent.keyboard('{Escape}');
  expect(store.getCount()).toBe(5);
  field.setValue([1, 2, 3, 4, 5]);
  await userEvent.click(field.inputEl.dom);
  expect([field.isExpanded, store.getCount()]).toEqual([false, 5]);
});

test('tags scroll in a field with a height of its own', () => {
  const field = make({ height: 40, width: 120, value: [1, 2, 3, 4, 5] });
  const { dom } = field.listWrapper;
  expect([field.bodyEl.getHeight(), dom.scrollHeight > dom.clientHeight]).toEqual([40, true]);
});

test('a field whose messages stand below it is as high as its frame', () => {
  const field = make({ fieldLabel: 'Towns', msgTarget: 'under', value: [1, 2] });
  expect(field.el.dom.offsetHeight).toBe(field.triggerWrap.dom.offsetHeight);
});
