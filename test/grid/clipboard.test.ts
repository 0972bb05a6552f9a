import { expect, test } from 'vitest';
import { server, userEvent } from 'vitest/browser';
import { BufferedStore, Format, Store } from '../../src';
import { textOf } from '../../src/grid/plugin/cellContents';
import { SlowProxy } from '../data/support/SlowProxy';
import { makeGrid, makeNumbers, makeStore, rows as rowsOf } from './support';

const columns = () => [
  { text: 'Name', dataIndex: 'name', itemId: 'name' },
  { text: 'Place', dataIndex: 'place', itemId: 'place' },
  { text: 'Note', dataIndex: 'note', itemId: 'note' },
];

function makeSheet(options: object = {}, clipboard: object = {}): any {
  return makeGrid({
    columns: columns(),
    selModel: { type: 'spreadsheet' },
    plugins: [{ ptype: 'clipboard', ...clipboard }],
    ...options,
  } as object);
}

/** The rows without their numbers and marks. */
const rows = (grid: any) =>
  rowsOf(grid)
    .replaceAll('*', '')
    .replaceAll('\u00a0', '_')
    .replace(/(^|, )\d /g, '$1');
const press = (key: 'c' | 'x' | 'v') => userEvent.keyboard(`{Control>}${key}{/Control}`);

type Cell = [row: number, column: string];

const placeOf = (grid: any, [row, itemId]: Cell) => ({ row, column: grid.headerCt.down(`#${itemId}`) });

function focus(grid: any, ...cell: Cell): void {
  const { row, column } = placeOf(grid, cell);
  grid.view.getNavigationModel().setPosition(grid.view.getPosition(grid.view.dataSource.getAt(row), column));
}

/** Selects the cells between two corners, and focuses the first one. */
function select(grid: any, from: Cell, to: Cell): void {
  focus(grid, ...from);
  grid.getSelectionModel().selectCells(placeOf(grid, from), placeOf(grid, to));
}

/** The clipboard of other programs, as a text area shows it. */
async function exchange(text?: string): Promise<string> {
  const area = document.createElement('textarea');
  document.body.append(area);
  try {
    area.value = text ?? '';
    area.select();
    await press(text === undefined ? 'v' : 'c');
    return area.value;
  } finally {
    area.remove();
  }
}

test('selected cells are copied as they look, and pasted in another grid from its focused cell on', async () => {
  const data = [
    { id: 'a', name: 'says "a"', place: 1, note: 'one\ntwo' },
    { id: 'b', name: 'b\tc', place: 2, note: null },
  ];
  const bold = (value: number) => `<b title="a > b">No. ${value}</b> &amp; more`;
  const [name, place, note] = columns();
  const from = makeSheet({
    store: makeStore('', { data }),
    columns: [name, { ...place, renderer: bold }, { wtype: 'checkcolumn', dataIndex: 'place' }, note],
  });
  select(from, [0, 'name'], [1, 'note']);
  await press('c');
  expect(await exchange()).toBe('"says ""a"""\tNo. 1 & more\t"one\ntwo"\n"b\tc"\tNo. 2 & more\t');
  const to = makeSheet();
  focus(to, 3, 'place');
  await press('v');
  // The values arrive, not what a renderer has made of them.
  expect(rows(to)).toBe('a 1 _, b 2 _, c 3 _, d says "a" 1, e b\tc 2');
});

test('sorted rows and short lines keep what is theirs when text of a spreadsheet program is pasted', async () => {
  const grid = makeSheet({ store: makeStore('abc', { sorters: 'place' }) });
  await exchange('9\t"with\nbreak"\r\n8\r\n7\tz\r\n');
  focus(grid, 0, 'place');
  await press('v');
  expect(rows(grid)).toBe('c 7 z, b 8 _, a 9 with\nbreak');
});

test('a cut empties the cells once the texts are safe, with one change for each record', async () => {
  const grid = makeSheet();
  const edits: string[] = [];
  grid.store.on('update', (_store: any, { id }: any, _operation: string, names: string[]) => {
    edits.push(`${id} ${names.join(' ')}`);
  });
  select(grid, [1, 'name'], [2, 'place']);
  await press('x');
  expect([rows(grid), edits]).toEqual([
    'a 1 _, _ _ _, _ _ _, d 4 _, e 5 _',
    ['b name place', 'c name place'],
  ]);
  focus(grid, 4, 'name');
  await press('v');
  expect(rows(grid)).toBe('a 1 _, _ _ _, _ _ _, d 4 _, b 2 _');
});

test('whole rows are pasted over others, whatever stands in front of their values', async () => {
  const grid = makeSheet();
  const { numbererColumn } = grid.getSelectionModel();
  grid.getSelectionModel().selectRows(grid.store.getAt(0));
  grid.view.getNavigationModel().setPosition(3, numbererColumn);
  await press('c');
  await press('v');
  expect(rows(grid)).toBe('a 1 _, b 2 _, c 3 _, a 1 _, e 5 _');
});

test('a copied row is pasted from its first cell on, and cells of other lists and programs from the one that was clicked', async () => {
  const grid = makeSheet({ selModel: 'rowmodel' });
  await userEvent.click(grid.view.getCell(0, 1));
  await press('c');
  await userEvent.click(grid.view.getCell(3, 1));
  await press('v');
  expect(rows(grid)).toBe('a 1 _, b 2 _, c 3 _, a 1 _, e 5 _');
  const [name, place, note] = columns();
  const other = makeSheet({ selModel: 'rowmodel', columns: [note, name, place] });
  await userEvent.click(other.view.getCell(3, 1));
  await press('v');
  expect(rows(other)).toBe('_ a 1, _ b 2, _ c 3, _ a 1, _ e 5');
  await exchange('x\ty');
  await userEvent.click(grid.view.getCell(4, 1));
  await press('v');
  expect(rows(grid)).toBe('a 1 _, b 2 _, c 3 _, a 1 _, e x y');
});

test('a range is pasted over from its first cell on, though the last one has the focus', async () => {
  const grid = makeSheet();
  await exchange('x\ty\nz\tw');
  select(grid, [1, 'name'], [3, 'place']);
  focus(grid, 3, 'place');
  await press('v');
  expect(rows(grid)).toBe('a 1 _, x y _, z w _, d 4 _, e 5 _');
  focus(grid, 4, 'name');
  await press('v');
  expect(rows(grid)).toBe('a 1 _, x y _, z w _, d 4 _, x y _');
});

test('a block fills the selected cells if it goes into them evenly', async () => {
  const grid = makeSheet();
  await exchange('x');
  select(grid, [0, 'name'], [2, 'place']);
  focus(grid, 2, 'place');
  await press('v');
  expect(rows(grid)).toBe('x x _, x x _, x x _, d 4 _, e 5 _');
  await exchange('1\n2');
  select(grid, [0, 'place'], [3, 'note']);
  await press('v');
  expect(rows(grid)).toBe('x 1 1, x 2 2, x 1 1, d 2 2, e 5 _');
  // A row goes over each of those selected, a single text only into their first cells.
  const model = grid.getSelectionModel();
  model.selectRows(grid.store.getAt(4));
  grid.view.getNavigationModel().setPosition(4, model.numbererColumn);
  await press('c');
  model.selectRows([grid.store.getAt(0), grid.store.getAt(2)]);
  grid.view.getNavigationModel().setPosition(2, model.numbererColumn);
  await press('v');
  expect(rows(grid)).toBe('e 5 _, x 2 2, e 5 _, d 2 2, e 5 _');
  await exchange('y');
  grid.view.getNavigationModel().setPosition(2, model.numbererColumn);
  await press('v');
  expect(rows(grid)).toBe('y 5 _, x 2 2, y 5 _, d 2 2, e 5 _');
});

test.each(['cellediting', 'rowediting'])(
  'where people edit cells, pasting, cutting and filling write what they could enter: %s',
  async (ptype) => {
    const data = [1, 2, 3].map((id) => ({
      id,
      name: `n${id}`,
      level: id,
      sum: id * 10,
      kind: 'a',
      paid: true,
    }));
    const grid = makeSheet({
      store: new Store({ fields: ['id', 'name', { name: 'level', type: 'int', allowNull: true }], data }),
      columns: [
        { dataIndex: 'name', itemId: 'name', editor: { allowBlank: false } },
        { dataIndex: 'level', itemId: 'level', editor: { wtype: 'numberfield', maxValue: 6 } },
        { dataIndex: 'sum', itemId: 'sum' },
        {
          dataIndex: 'kind',
          itemId: 'kind',
          editor: { wtype: 'combobox', forceSelection: true, store: ['a', 'b'] },
        },
        { wtype: 'checkcolumn', ignoreExport: false, dataIndex: 'paid', itemId: 'paid' },
      ],
      plugins: ['clipboard', 'selectionreplicator', ptype],
    });
    const [first, second, third] = grid.store.getRange();
    const values = ({ data }: any) => [data.name, data.level, data.sum, data.kind, data.paid];
    if (ptype === 'rowediting') {
      // Its form has a field for each column.
      grid.editingPlugin.startEdit(first, 0);
      grid.editingPlugin.cancelEdit();
    }
    await exchange('B\t7\t99\tz\tfalse\nC\t6\t99\tb\tfalse');
    select(grid, [0, 'name'], [0, 'name']);
    await press('v');
    expect([values(first), values(second)]).toEqual([
      ['B', 1, 10, 'a', false],
      ['C', 6, 20, 'b', false],
    ]);
    select(grid, [1, 'name'], [1, 'kind']);
    await press('x');
    expect([await exchange(), values(second)]).toEqual(['C\t6\t20\tb', ['C', null, 20, null, false]]);
    const model = grid.getSelectionModel();
    select(grid, [0, 'name'], [0, 'sum']);
    const [start, end] = [model.getCellContext(1, 1), model.getCellContext(2, 3)];
    model.extendSelection({ type: 'rows', rows: 2, start, end });
    expect([values(second), values(third)]).toEqual([
      ['B', 1, 20, null, false],
      ['B', 1, 30, 'a', true],
    ]);
    grid.on('beforeedit', (_plugin: any, { record, field }: any) => record !== third || field !== 'level');
    select(grid, [2, 'level'], [2, 'kind']);
    await press('x');
    expect(values(third)).toEqual(['B', 1, 30, null, true]);
    grid.editingPlugin.disable();
    select(grid, [0, 'name'], [0, 'level']);
    await press('x');
    expect(values(first)).toEqual(['B', 1, 10, 'a', false]);
  },
);

test('names of a list arrive as their codes, dates as they may be typed, and a day or a time leaves the rest of its date alone', async () => {
  const store = [
    ['O', 'Open'],
    ['D', 'Done'],
  ];
  const list = (more: object) => ({ wtype: 'combobox', store, ...more });
  const time = { wtype: 'datecolumn', format: 'H:i', editor: { wtype: 'timefield', format: 'H:i' } };
  const day = {
    wtype: 'datecolumn',
    format: 'd.m.Y',
    editor: { wtype: 'datefield', format: 'd.m.Y', altFormats: 'd.m.y' },
  };
  const data = [
    { id: 1, state: 'O', fixed: 'O', start: new Date(2024, 2, 2, 9), end: '2024-03-02T09:00:00' },
    { id: 2, state: 'O', fixed: 'O', start: new Date(2024, 2, 5, 10), end: '2024-03-05T10:00:00' },
  ];
  const grid = makeSheet({
    store: new Store({ fields: ['id', 'state', 'fixed', { name: 'start', type: 'date' }, 'end'], data }),
    columns: [
      { dataIndex: 'state', itemId: 'state', editor: list({}) },
      { dataIndex: 'fixed', itemId: 'fixed', editor: list({ editable: false }) },
      { ...day, dataIndex: 'start', itemId: 'day' },
      { ...time, dataIndex: 'start', itemId: 'time' },
      { ...time, dataIndex: 'end', itemId: 'end' },
    ],
    plugins: ['clipboard', 'cellediting'],
    width: 600,
  });
  const record = grid.store.getAt(1);
  const paste = async (column: string, text: string) => {
    await exchange(text);
    focus(grid, 1, column);
    await press('v');
    return Object.values(record.getData()).slice(1, 5);
  };
  const end = '2024-03-05T10:00:00';
  expect(await paste('state', 'Done\tDone')).toEqual(['D', 'D', new Date(2024, 2, 5, 10), end]);
  expect(await paste('state', 'Lost\tLost')).toEqual(['Lost', 'D', new Date(2024, 2, 5, 10), end]);
  expect(await paste('state', 'O\tO')).toEqual(['O', 'O', new Date(2024, 2, 5, 10), end]);
  for (const [text, date] of [
    ['8.3.24', 8],
    ['lost', 8],
    ['6.3.2024', 6],
  ] as const) {
    expect(await paste('day', text)).toEqual(['O', 'O', new Date(2024, 2, date, 10), end]);
  }
  expect(await paste('day', '7.3.2024\t12:15\t12:15')).toEqual([
    'O',
    'O',
    new Date(2024, 2, 7, 12, 15),
    '2024-03-05T12:15:00',
  ]);
  for (const [column, date] of [
    ['time', new Date(2024, 2, 7, 9)],
    ['day', new Date(2024, 2, 2, 9)],
  ] as const) {
    select(grid, [0, column], [0, column]);
    await press('c');
    focus(grid, 1, column);
    await press('v');
    expect(record.get('start')).toEqual(date);
  }
});

test('rows that are not drawn are copied like the others, closed groups are left out and stay whole', async () => {
  const grid = makeSheet({ store: makeNumbers(2000) });
  grid.getSelectionModel().selectAll();
  focus(grid, 0, 'name');
  await press('c');
  const lines = (await exchange()).split('\n');
  expect([lines.length, lines[0], lines[1999]]).toEqual([2000, '1\t\t', '2000\t\t']);

  const store = makeStore('abcd', { groupField: 'name' });
  const grouped = makeSheet({ store, features: [{ ftype: 'grouping' }], height: 300 });
  grouped.view.features[0].collapse('b');
  grouped.getSelectionModel().selectAll();
  focus(grouped, 0, 'place');
  await press('c');
  expect(await exchange()).toBe('a\t1\t\nc\t3\t\nd\t4\t');
  await exchange('8\n9');
  focus(grouped, 0, 'place');
  await press('v');
  expect(store.getRange().map(({ data }: any) => data.place)).toEqual(['8', 2, '9', 4]);
});

test('cells of both halves of a locked grid go together', async () => {
  const [name, place, note] = columns();
  const grid = makeSheet({ columns: [{ ...name, locked: true }, place, note], store: makeNumbers(200) });
  select(grid, [1, 'name'], [150, 'place']);
  await press('c');
  const text = await exchange();
  expect(text.split('\n').at(-1)).toBe('151\t');
  await exchange('x\ty');
  focus(grid, 2, 'name');
  await press('v');
  expect(grid.store.getAt(2).data).toMatchObject({ name: 'x', place: 'y' });
});

test('a page remembers what is copied in other formats, until another program copies', async () => {
  const remembering = { memory: 'raw', source: ['raw', 'system'] };
  const [name, place] = columns();
  const withUnit = { ...place, renderer: (value: number) => `${value} EUR` };
  const grid = makeSheet({ columns: [name, withUnit] }, remembering);
  select(grid, [0, 'place'], [1, 'place']);
  await press('c');
  focus(grid, 2, 'place');
  await press('v');
  expect(rows(grid)).toBe('a 1 EUR, b 2 EUR, c 1 EUR, d 2 EUR, e 5 EUR');
  await exchange('new');
  focus(grid, 4, 'place');
  await press('v');
  expect(rows(grid)).toBe('a 1 EUR, b 2 EUR, c 1 EUR, d 2 EUR, e new EUR');
});

/** A column for each kind of value, and one for texts. The first record is full, the second one empty. */
function makeKinds(): any {
  const due = new Date(2024, 4, 1, 14, 30);
  const filled = { id: 1, due, net: 1234.5, pieces: 1234567, done: true, paid: true, note: 'x', tax: 0.125 };
  return makeSheet({
    store: new Store({
      fields: [
        { name: 'id', type: 'int' },
        { name: 'due', type: 'date' },
        { name: 'net', type: 'float' },
        { name: 'pieces', type: 'int' },
        { name: 'done', type: 'bool' },
        'paid',
        'at',
        { name: 'note', type: 'string' },
        { name: 'tax', type: 'float', allowNull: true },
      ],
      data: [filled, { id: 2 }],
    }),
    columns: [
      { dataIndex: 'id', itemId: 'id' },
      { wtype: 'datecolumn', format: 'd.m.Y', dataIndex: 'due', itemId: 'due' },
      { dataIndex: 'net', itemId: 'net', renderer: (value: number) => `\u20ac ${value.toFixed(2)}` },
      { wtype: 'numbercolumn', format: '0,000', dataIndex: 'pieces', itemId: 'pieces' },
      { wtype: 'booleancolumn', trueText: 'Yes', falseText: 'No', dataIndex: 'done', itemId: 'done' },
      { wtype: 'checkcolumn', ignoreExport: false, dataIndex: 'paid', itemId: 'paid' },
      { dataIndex: 'note', itemId: 'note' },
      { dataIndex: 'tax', itemId: 'tax' },
      { wtype: 'datecolumn', format: 'd.m.Y, H:i', dataIndex: 'at', itemId: 'at' },
    ],
    width: 800,
  });
}

test.each([
  [',', '.'],
  ['.', ','],
])(
  'cells arrive as they were copied, with "%s" between thousands',
  async (thousandSeparator, decimalSeparator) => {
    const before = { ...Format };
    Object.assign(Format, { thousandSeparator, decimalSeparator });
    try {
      const grid = makeKinds();
      const [from, to] = grid.store.getRange();
      select(grid, [0, 'id'], [0, 'tax']);
      await press('c');
      const text = await exchange();
      focus(grid, 1, 'id');
      await press('v');
      expect(to.data).toEqual({ ...from.data, id: 2 });
      // The same text from another page: no more is known than what it shows.
      await exchange(`${text} `);
      grid.store.getAt(1).set({ due: null, net: 0, pieces: 0, done: false, note: '', tax: null });
      focus(grid, 1, 'id');
      await press('v');
      expect(to.data).toEqual({ ...from.data, id: 2, due: new Date(2024, 4, 1) });
      // What was empty empties others.
      grid.store.getAt(1).set('tax', null);
      select(grid, [1, 'tax'], [1, 'tax']);
      await press('c');
      select(grid, [0, 'tax'], [0, 'tax']);
      await press('v');
      expect(from.get('tax')).toBe(null);
      // Columns of another kind read what is shown.
      select(grid, [0, 'due'], [0, 'due']);
      await press('c');
      focus(grid, 0, 'note');
      await press('v');
      expect(from.get('note')).toBe('01.05.2024');
    } finally {
      Object.assign(Format, before);
    }
  },
);

test('texts are read as their column shows them, and change nothing where they are none', async () => {
  const grid = makeKinds();
  const record = grid.store.getAt(0);
  const { data } = record;
  const cases: [column: string, text: string, value: unknown][] = [
    ['net', '1,234,567.25', 1234567.25],
    ['net', '\u2212$5', -5],
    ['net', '(7,50 \u20ac)', -7.5],
    ['net', '1.234.567,25 \u20ac', 1234567.25],
    ['net', '12 345,6', 12345.6],
    ['net', '1.5E+3', 1500],
    ['net', 'many', 1500],
    ['net', '12 34', 1500],
    ['pieces', '7 pieces', data.pieces],
    ['pieces', '1,000', 1000],
    ['tax', '', null],
    ['due', '2.5.2024', new Date(2024, 4, 2)],
    ['due', '2024-05-03', new Date(2024, 4, 3)],
    ['due', '05/13/2024', new Date(2024, 4, 3)],
    ['at', '2.5.2024, 14:30', new Date(2024, 4, 2, 14, 30)],
    ['at', '3.5.2024', new Date(2024, 4, 3)],
    ['done', 'no', false],
    ['done', 'perhaps', false],
    ['done', 'TRUE', true],
    ['id', '99', 1],
  ];
  for (const [column, text, value] of cases) {
    focus(grid, 0, column);
    grid.plugins[0].putTextData(text ? `${text}\n` : '\t', 'text');
    expect([text, record.get(column)]).toEqual([text, value]);
  }
});

test.each([
  ['d/m/Y', '04-03-2026', null],
  ['d/m/Y', '4/3/26', null],
  ['d/m/Y', '04/03/2026', new Date(2026, 2, 4)],
  ['d/m/Y', '3/25/2026', new Date(2026, 2, 25)],
  ['M j, Y', '4/3/2026', new Date(2026, 3, 3)],
  ['Y/m/d', '2026-3-4', new Date(2026, 2, 4)],
  ['m/y', '04032026', new Date(2026, 3, 3)],
])(
  'a column that shows "%s" takes "%s" as its editor does, if that means the same day',
  (format, text, due) => {
    const grid = makeSheet({
      store: new Store({ fields: ['due'], data: [{ id: 1, due: null }] }),
      columns: [{ wtype: 'datecolumn', format, dataIndex: 'due', itemId: 'due', editor: 'datefield' }],
      plugins: ['clipboard', 'cellediting'],
    });
    focus(grid, 0, 'due');
    grid.plugins[0].putTextData(`${text}\n`, 'text');
    expect(grid.store.getAt(0).get('due')).toEqual(due);
  },
);

// WebKit itself empties the clipboard then.
test.skipIf(server.browser === 'webkit')('without a selection nothing is copied', async () => {
  const grid = makeSheet({ selModel: { mode: 'MULTI' } });
  await exchange('before');
  focus(grid, 0, 'name');
  await press('c');
  expect(await exchange()).toBe('before');
});

test('the focus decides, not the text that is marked somewhere', async () => {
  const grid = makeSheet({ selModel: { mode: 'MULTI' }, store: makeStore('abc') });
  const text = document.createElement('p');
  text.textContent = 'marked';
  document.body.append(text);
  getSelection()?.selectAllChildren(text);
  grid.getSelectionModel().select([grid.store.getAt(2), grid.store.getAt(0)]);
  focus(grid, 0, 'name');
  await press('c');
  text.remove();
  expect(await exchange()).toBe('a\t1\t\nc\t3\t');
});

test('the text of a cell is what its markup shows', () => {
  const cells = [
    ['a &lt; b', 'a < b'],
    ['&nbsp;', ''],
    ['\u00a0', ''],
    ['<i data-a="<b>">x</i>', 'x'],
    ['1 < 2 & 3', '1 < 2 & 3'],
    ['&euro;5', '€5'],
  ] as const;
  expect(cells.map(([markup]) => textOf(markup))).toEqual(cells.map(([, text]) => text));
});

test('what is pasted into a buffered list goes into rows that follow each other, also those that are to come', async () => {
  const data = Array.from({ length: 1000 }, (_, index) => ({ id: index + 1, name: 'old' }));
  const proxy = new SlowProxy({ data });
  const store: any = new BufferedStore({
    fields: ['id', 'name'],
    pageSize: 25,
    leadingBufferZone: 25,
    proxy,
  });
  const grid = makeSheet({ store, height: 300 });
  store.load();
  proxy.answerAll();
  store.prefetchPage(30);
  proxy.answerAll();
  const written = () => store.getUpdatedRecords().map(({ id }: any) => id);
  const text = Array.from({ length: 200 }, (_, index) => `new ${index + 1}`).join('\n');
  await exchange(text);
  focus(grid, 5, 'name');
  await press('v');
  expect(written()).toEqual([]);
  // Where people go meanwhile has nothing to do with it.
  focus(grid, 1, 'name');
  proxy.answerAll();
  expect(written()).toEqual(Array.from({ length: 200 }, (_, index) => index + 6));
  expect([store.getAt(5).get('name'), store.getAt(204).get('name')]).toEqual(['new 1', 'new 200']);
  // Rows that can't be fetched leave all as it was, also when they come later.
  store.commitChanges();
  focus(grid, 100, 'name');
  await press('v');
  proxy.fail();
  proxy.answerAll();
  store.prefetchRange(100, 320);
  proxy.answerAll();
  expect(written()).toEqual([]);
  grid.destroy();
  store.destroy();
});
