/*
 * Column edges are dragged with the pointer, and the widths of headers and cells are compared with
 * what the drag should give. Places are written like "a|" or "|b", and a drag is a list of offsets
 * from that edge with the button left down, so a test can look at marker lines, press Escape or
 * let go itself. A drop adds the release. The expected widths are one string for the five columns,
 * so a change in a neighbour shows up too.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mouse } from '../support/pointer';
import { cellWidths, headers, listen, makeGrid } from './support';

/** Columns a, b, the group G with c and d, and e, 100 pixels wide. */
const columns = (more: Record<string, object> = {}) => {
  const make = (text: string) => ({ text, dataIndex: 'name', width: 100, ...more[text] });
  return [make('a'), make('b'), { text: 'G', columns: [make('c'), make('d')] }, make('e')];
};

const find = ({ headerCt }: any, name: string) => headerCt.down(`gridcolumn[text=${name}]`);

/** The place of an edge: "a|" is the end of a's title, "|a" its start. */
function edge(grid: any, at: string): [number, number] {
  // The place is just inside the title, 2 pixels after its start or 3 before its end, at half its
  // height.
  const { left, right, top, height } = find(grid, at.replace('|', '')).titleEl.dom.getBoundingClientRect();
  return [at.startsWith('|') ? left + 2 : right - 3, top + height / 2];
}

async function drag(grid: any, at: string, ...offsets: number[]): Promise<void> {
  const [x, y] = edge(grid, at);
  // The pointer comes without a button first, so the header can notice the edge before the press.
  await mouse.move([x, y], { pressed: false });
  await mouse.press([x, y]);
  for (const offset of offsets) {
    await mouse.move([x + offset, y]);
  }
}

async function drop(grid: any, at: string, offset: number): Promise<void> {
  // Taken before the drag, because the edge itself may move along while dragging; the release has
  // to be counted from where the gesture began.
  const [x, y] = edge(grid, at);
  await drag(grid, at, offset / 2, offset);
  await mouse.release([x + offset, y]);
}

const all = (a: number, b: number, c: number, d: number, e: number) =>
  `a ${a}, b ${b}, c ${c}, d ${d}, e ${e}`;
const noChange = all(100, 100, 100, 100, 100);
/**
 * Of 502 pixels 500 are left for columns, so five of 100 fill the panel exactly and start out
 * unchanged.
 */
const fit = { forceFit: true, width: 502 };

// Some results are limits, not sums. 100 - 90 would be 10, but a stops at 40; with a maxWidth of
// 110 it stops there. The share of b is 600 - 400 = 200, plus 20 makes 220. Where columns fill the
// panel, b asks for 90, but c can give just 60 before it reaches 40, so b ends at 160. A fixed b
// passes the loss of 30 on to c.
test.each<[string, string, number, string, object?]>([
  ['the end of a header resizes its column', 'a|', 30, all(130, 100, 100, 100, 100)],
  ['the start of one resizes the column in front', '|b', -20, all(80, 100, 100, 100, 100)],
  ['the start of a group, too', '|G', 20, all(100, 120, 100, 100, 100)],
  ['the end of a group resizes its last column', 'G|', 20, all(100, 100, 100, 120, 100)],
  ['columns have a least width', 'a|', -90, all(40, 100, 100, 100, 100)],
  [
    'and their own limits',
    'a|',
    90,
    all(110, 100, 100, 100, 100),
    { columns: columns({ a: { maxWidth: 110 } }) },
  ],
  [
    'a share becomes a width',
    'b|',
    20,
    all(100, 220, 100, 100, 100),
    { columns: columns({ b: { width: null, flex: 1 } }), width: 602 },
  ],
  [
    'one beyond the largest width stays so',
    'a|',
    50,
    all(1200, 100, 100, 100, 100),
    { columns: columns({ a: { width: 1200 } }), width: 1400 },
  ],
  ['there is nothing in front of the first column', '|a', 130, noChange],
  ['fixed columns stay', 'a|', 30, noChange, { columns: columns({ a: { fixed: true } }) }],
  [
    'so do those that are not resizable',
    '|b',
    -30,
    noChange,
    { columns: columns({ a: { resizable: false } }) },
  ],
  ['the next column gives the width where all fill the panel', 'a|', 30, all(130, 70, 100, 100, 100), fit],
  ['and keeps the least width', 'b|', 90, all(100, 160, 40, 100, 100), fit],
  [
    'one that is fixed gives nothing',
    'a|',
    30,
    all(130, 100, 70, 100, 100),
    { ...fit, columns: columns({ b: { fixed: true } }) },
  ],
])('%s', async (_name, at, offset, expected, options = {}) => {
  const grid = makeGrid({ columns: columns(), width: 602, ...options });
  await drop(grid, at, offset);
  expect(headers(grid)).toBe(expected);
  expect(cellWidths(grid)).toEqual(grid.getVisibleColumns().map((each: any) => each.getWidth()));
  // Letting go was no click.
  expect([grid.store.getSorters().length, grid.headerCt.dragging]).toEqual([0, false]);
});

test('a single column that fills the panel has no edge to drag', async () => {
  const grid = makeGrid({ forceFit: true, columns: [{ text: 'a', dataIndex: 'name' }] });
  await drop(grid, 'a|', -50);
  expect([headers(grid), find(grid, 'a').el.dom.style.cursor]).toEqual(['a 298', '']);
});

test('a column with a share of the width takes it alike from those that fill the panel', () => {
  const c = { text: 'c', dataIndex: 'name', width: '20%', hidden: true };
  const grid = makeGrid({ ...fit, columns: [...columns().slice(0, 2), c] });
  // c takes 20% of 500, which is 100, and a and b share the other 400.
  find(grid, 'c').show();
  expect(headers(grid)).toBe('a 200, b 200, c 100');
});

test('lines show the width to come, and the cursor says where there is an edge', async () => {
  const grid = makeGrid({ columns: columns(), width: 602, title: 'Panel' });
  const [a, b] = grid.getColumns();
  const resized = listen(grid, ['columnresize'], (_headerCt, { text }, width) => `${text} ${width}`);
  const lines = () => {
    const regions = [...grid.el.dom.querySelectorAll('.w-grid-resize-marker')].map((each) =>
      each.getBoundingClientRect(),
    );
    return regions.map(({ left, top, bottom }) => [left, top, bottom]);
  };
  await mouse.move(edge(grid, '|b'), { pressed: false });
  expect([a, b].map(({ el }) => el.dom.style.cursor)).toEqual(['', 'col-resize']);
  await mouse.move(b.el, { pressed: false });
  expect(b.el.dom.style.cursor).toBe('');
  await drag(grid, 'b|', 10, 25);
  const { top } = grid.headerCt.el.getRegion();
  const { bottom } = grid.body.getRegion();
  const { left, right } = b.el.getRegion();
  // One line stands at the start of b and one where its end would be after 25 pixels. The lines
  // begin at the headers, not at the panel title, and no width has changed yet.
  expect(lines()).toEqual([
    [left - 1, top, bottom],
    [right - 1 + 25, top, bottom],
  ]);
  expect([headers(grid), grid.headerCt.dragging]).toEqual([noChange, true]);
  await userEvent.keyboard('{Escape}');
  await mouse.release(b.el);
  // Escape moves the lines out of sight to the left, and the later release neither resizes nor
  // fires columnresize.
  expect([headers(grid), lines().every(([x]) => (x as number) < 0), resized]).toEqual([noChange, true, []]);
  await drop(grid, 'b|', 25);
  expect(resized).toEqual(['columnresize b 125']);
});

test('a dynamic one follows the pointer, and goes back with Escape', async () => {
  const share = { width: null, flex: 1 };
  const grid = makeGrid({ columns: columns({ a: share, b: share, e: share }), ...fit });
  grid.headerCt.resizer.setDynamic(true);
  await drag(grid, 'a|', 10, 20, 30);
  expect([headers(grid), grid.el.dom.querySelector('.w-grid-resize-marker')]).toEqual([
    all(130, 70, 100, 100, 100),
    null,
  ]);
  // The edge has followed the pointer by 30 pixels, so 30 back from where it is now is the
  // starting point, and both columns have 100 again.
  await mouse.move([edge(grid, 'a|')[0] - 30, 10]);
  expect(headers(grid)).toBe(noChange);
  await mouse.move([edge(grid, 'a|')[0] + 20, 10]);
  await userEvent.keyboard('{Escape}');
  expect(headers(grid)).toBe(noChange);
  await mouse.release([300, 100]);
  grid.headerCt.resizer.disable();
  await drop(grid, 'a|', 30);
  expect(headers(grid)).toBe(noChange);
  grid.headerCt.resizer.enable();
  await drop(grid, 'a|', 30);
  expect(headers(grid)).toBe(all(130, 70, 100, 100, 100));
});
