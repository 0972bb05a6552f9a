/*
 * Checks the hbox and vbox layouts, first the functions that divide a length into whole pixels,
 * then real containers whose items are compared by position and size. The container tests cover
 * fixed, flexed and percentage sizes, alignment, wrapping text, scroll bars, splitters and
 * collapsing. Several of them change a view and then go back to an earlier size or state, to show
 * that a layout doesn't depend on what was there before. Expected numbers include the measured
 * width of a scroll bar, so they hold for various bar widths.
 */
import { describe, expect, test } from 'vitest';
import { Container, Dova } from '../../src';
import { compareFlexed, shareByFlex, shareByFraction } from '../../src/layout/container/boxSpace';
import { outline } from '../support/outline';

const item = (itemId: string, more: object = {}) => ({ wtype: 'component', itemId, ...more });
const box = (itemId: string, layout: object | string, items: object[], more: object = {}) => ({
  wtype: 'container',
  itemId,
  layout,
  items,
  ...more,
});
const show = (config: object): any => new Container({ renderTo: document.body, ...config });
/** What a scroll bar takes. */
const bar = Dova.getScrollbarSize().width;

describe('shares of a length', () => {
  // A row of the third column is flex, minimum and maximum. In the first case 101 / 4 gives 25,
  // then 76 / 3 gives 25 again, and the last item takes the remaining 51.
  test.each([
    ['the smaller flexes first, the last takes the rest', 101, [[1], [1], [2]], [25, 25, 51]],
    ['a maximum cuts, and leaves the rest to others', 100, [[1, 0, 30], [1]], [30, 70]],
    ['a minimum holds, and takes from others', 150, [[1, 100], [1, 50], [1]], [100, 50, 0]],
    [
      'a minimum counts before a maximum that nobody reaches',
      300,
      [
        [2, 0, 400],
        [1, 200],
      ],
      [100, 200],
    ],
    ['no room', 0, [[1], [1]], [0, 0]],
  ])('by flex: %s', (_name, room, given, sizes) => {
    const items = given.map(([flex = 0, min, max]) => ({ flex, min, max }));
    // The rows already stand in the order that sharing expects, so sorting must leave them alone.
    // In the case with 300, flex alone would give 200 and 100, but the minimum of 200 turns that
    // round.
    expect(items.toSorted(compareFlexed)).toEqual(items);
    expect(shareByFlex(room, items)).toEqual(sizes);
  });

  // A spare pixel goes to the first part, so 101 becomes 51 and 50. Fractions that don't add up to
  // 1 leave the rest free. 0.7 + 0.1 + 0.2 falls just short of 1 in floating point, which must not
  // cost a pixel.
  test.each([
    [101, [0.5, 0.5], [51, 50]],
    [190, [0.5], [95]],
    [100, [0.333, 0.333, 0.334], [34, 33, 33]],
    [10, [0.7, 0.1, 0.2], [7, 1, 2]],
  ])('by fractions: %i', (length, fractions, sizes) => {
    expect(shareByFraction(length, fractions)).toEqual(sizes);
  });
});

test('nested lines fill a window of any size', () => {
  const view = show({
    width: 400,
    height: 200,
    layout: { type: 'vbox', align: 'stretch' },
    items: [
      box('bar', { type: 'hbox', align: 'middle', padding: 4 }, [
        item('save', { width: 50, height: 20 }),
        item('fill', { flex: 1 }),
        item('find', { width: '25%', height: 16, margin: '0 0 0 6' }),
      ]),
      box(
        'main',
        { type: 'hbox', align: 'stretch' },
        [
          box('list', { type: 'vbox', align: 'stretch' }, [
            item('a', { height: 90 }),
            item('b', { height: 90 }),
          ]),
          item('text', { flex: 2, margin: 5 }),
        ].map((each, index) => (index ? each : { ...each, flex: 1, scrollable: 'y' })),
        { flex: 1 },
      ),
      box('foot', { type: 'hbox', pack: 'end' }, [item('ok', { width: 60, height: 24 })]),
    ],
  });
  // The bar is 20 + 2 * 4 high and the foot 24, so main gets 148. There 400 less the margins of
  // text is 390, shared 1 to 2 as 130 and 260. The 25% of find come from 400 - 8 - 6 = 386, which
  // gives 97. The list holds 180 in 148, so a scroll bar narrows its items.
  expect(outline(view)).toBe(`\
bar 0,0 400x28
  save 4,4 50x20
  fill 54,14 239x0
  find 299,6 97x16
main 0,28 400x148
  list 0,28 130x148
    a 0,28 ${130 - bar}x90
    b 0,118 ${130 - bar}x90
  text 135,33 260x138
foot 0,176 400x24
  ok 340,176 60x24`);
  view.setSize(700, 300);
  // With 248 the list holds both items, so they get the full 230 without a bar.
  expect(outline(view)).toBe(`\
bar 0,0 700x28
  save 4,4 50x20
  fill 54,14 464x0
  find 524,6 172x16
main 0,28 700x248
  list 0,28 230x248
    a 0,28 230x90
    b 0,118 230x90
  text 235,33 460x238
foot 0,276 700x24
  ok 640,276 60x24`);
  // Back at the old size the scroll bar has to return and take its room again.
  view.setSize(400, 200);
  expect(view.down('#a').getWidth()).toBe(130 - bar);
});

/**
 * A flex of 0 counts as none, so the width of 40 stays.
 */
const a = item('a', { width: 40, height: 10, flex: 0 });
const b = item('b', { width: 20, height: 30, margin: '0 5' });
// Together a and b take 40 + 20 + 2 * 5 = 70 of the 200. Centered, the line starts at 65, and b
// follows at 65 + 40 + 5 = 110.
test.each([
  ['center', { align: 'middle', pack: 'center' }, 'a 65,35 40x10, b 110,25 20x30'],
  ['end, inside padding', { align: 'bottom', pack: 'end', padding: 5 }, 'a 125,65 40x10, b 170,45 20x30'],
  ['stretched', { align: 'stretch', padding: '5 0' }, 'a 0,5 40x70, b 45,5 20x70'],
  ['as tall as the tallest', { align: 'stretchmax' }, 'a 0,0 40x30, b 45,0 20x30'],
  ['turned', { vertical: true, align: 'right', pack: 'end' }, 'a 160,40 40x10, b 175,50 20x30'],
])('items in line: %s', (_name, layout, expected) => {
  const view = show({ width: 200, height: 80, layout: { type: 'hbox', ...layout }, items: [a, b] });
  expect(outline(view).replaceAll('\n', ', ')).toBe(expected);
});

test('a line that holds its items decides no sizes, and grows and shrinks with them', () => {
  const view = show({
    floating: true,
    layout: { type: 'vbox', align: 'stretch' },
    padding: 3,
    items: [
      item('a', { flex: 1, width: 40, height: 10 }),
      item('b', { width: 60, height: '50%' }),
      item('half', { width: '50%', height: 10 }),
    ],
  });
  view.show();
  // There is no height to share yet, so the flexed a falls back to its own 10 and the 50% of b to
  // 0. The widest fixed item, b with 60, decides the width, and half gets 30 of it.
  expect(outline(view)).toBe('a 3,3 60x10\nb 3,13 60x0\nhalf 3,13 30x10');
  expect(view.getSize()).toEqual({ width: 66, height: 26 });
  view.down('#b').setSize(80, 20);
  expect(view.getSize()).toEqual({ width: 86, height: 46 });
  view.setHeight(60);
  // Now there is a height: 60 less the padding of 6, the 20 of b and the 10 of half leaves 24 for
  // a.
  expect(outline(view)).toBe('a 3,3 80x24\nb 3,27 80x20\nhalf 3,47 40x10');
});

test('texts are measured in one line, unless the layout or a limit across makes them wrap', () => {
  const text = 'some words that are longer than the line';
  const view = show({
    width: 150,
    height: 60,
    layout: { type: 'vbox', constrainAlign: true, padding: 5 },
    items: [item('long', { html: text, margin: 5 }), item('short', { html: 'word' })],
  });
  const [long, short] = [view.down('#long'), view.down('#short')];
  const line = short.getHeight();
  // 150 less the padding and the margins of the long text leaves 130, so it wraps, and the short
  // one starts 5 below it.
  expect([long.getWidth(), long.getHeight() > line, short.getY() - long.getY()]).toEqual([
    130,
    true,
    long.getHeight() + 5,
  ]);
  view.getLayout().setConstrainAlign(false);
  view.updateLayout();
  // Without the limit the text runs past the container in a single line.
  expect([long.getWidth() > 150, long.getHeight()]).toEqual([true, line]);
});

test('scroll bars take their room from the line, on each side that needs one', () => {
  const view = show({
    width: 100,
    height: 100,
    scrollable: true,
    layout: { type: 'hbox', align: 'stretch' },
    items: [item('a', { flex: 1, minWidth: 40 }), item('b', { flex: 1, minHeight: 60 })],
  });
  const { dom } = view.el;
  const scrolls = () => [dom.scrollWidth > dom.clientWidth, dom.scrollHeight > dom.clientHeight];
  expect([outline(view), ...scrolls()]).toEqual(['a 0,0 50x100\nb 50,0 50x100', false, false]);
  // b needs at least 60 of height and has 50, so a vertical bar appears and takes its width from
  // what a and b share.
  view.setHeight(50);
  const half = Math.max(40, Math.floor((100 - bar) / 2));
  expect([outline(view), ...scrolls()]).toEqual([
    `a 0,0 ${half}x50\nb ${half},0 ${100 - bar - half}x60`,
    false,
    true,
  ]);
  // a needs 40 but there are only 30, so b gets nothing and a horizontal bar appears, which makes
  // a lower by its thickness. b stays at its minimum.
  view.setWidth(30);
  expect([outline(view), ...scrolls(), view.tooNarrow]).toEqual([
    `a 0,0 40x${50 - bar}\nb 40,0 0x60`,
    true,
    true,
    true,
  ]);
  // Both bars must vanish together, neither being kept only because the other one takes room.
  view.setSize(100, 100);
  expect([outline(view), ...scrolls()]).toEqual(['a 0,0 50x100\nb 50,0 50x100', false, false]);
});

test('a line as wide as its items has room for the bar that scrolls it', () => {
  const view = show({
    floating: true,
    height: 50,
    scrollable: 'y',
    layout: 'hbox',
    items: [item('a', { width: 40, height: 80 })],
  });
  view.show();
  const { clientWidth, clientHeight } = view.el.dom;
  // The vertical bar is added to the width of the item. Otherwise it would cover part of the 40
  // and cause a horizontal bar, which would show in clientHeight.
  expect([view.getWidth(), clientWidth, clientHeight]).toEqual([40 + bar, 40, 50]);
});

test('partners become equally tall, as long as both are there', () => {
  // Within this test bar is a line of items and not the scroll bar's width. The two name each
  // other by id.
  const bar = (id: string, stretchMaxPartner: string, height: number) =>
    box(id, { type: 'hbox', align: 'stretchmax' }, [item(`${id}1`, { width: 10, height })], {
      id,
      stretchMaxPartner,
    });
  const view = show({
    width: 100,
    layout: { type: 'vbox', align: 'stretch' },
    items: [bar('left', 'right', 20), bar('right', 'left', 35)],
  });
  const heights = () => ['#left1', '#right1'].map((id) => view.down(id).getHeight());
  expect(heights()).toEqual([35, 35]);
  // A hidden partner no longer counts, so left returns to the 20 of its own item.
  view.down('#right').hide();
  expect(heights()[0]).toBe(20);
  view.down('#right').show();
  view.down('#right1').setHeight(25);
  expect(heights()).toEqual([25, 25]);
});

test('splitters stand only between items that are there', () => {
  const view = show({
    width: 300,
    height: 20,
    layout: { type: 'hbox', align: 'stretch' },
    items: [
      item('a', { flex: 1, split: true }),
      item('b', { flex: 1, split: true }),
      item('c', { flex: 1, split: 'after' }),
      item('d', { width: 50 }),
    ],
  });
  // Cuts position and size from each line, so that only the names and the bars of the splitters
  // remain.
  const line = () =>
    outline(view)
      .replace(/ .*\n?/g, ' ')
      .trim();
  const seen = [line()];
  for (const [id, isShown] of [
    ['d', false],
    ['a', false],
    ['d', true],
    ['c', false],
  ] as const) {
    view.down(`#${id}`).setVisible(isShown);
    seen.push(line());
  }
  // A splitter from split: true stands before its item, one from 'after' behind it. That of a has
  // nothing before it and stays hidden, and there is none between b and c.
  expect(seen).toEqual(['a | b c | d', 'a | b c', 'b c', 'b c | d', 'b d']);
  const { splitter } = view.down('#b');
  view.remove('b');
  // Three items had a splitter, visible or not, so two remain without b.
  expect([splitter.destroyed, view.query('splitter').length]).toEqual([true, 2]);
});

test('items that nobody has asked to be laid out keep their sizes, unless the document shows others', () => {
  const view = show({
    width: 300,
    layout: { type: 'vbox', align: 'stretch' },
    items: [
      item('a', { html: 'some words that need one line or more' }),
      box('line', 'hbox', [item('b', { html: 'one' }), item('c', { width: 20, height: 10 })]),
    ],
  });
  const [words, one, next] = ['#a', '#b', '#c'].map((id) => view.down(id));
  const [height, width] = [words.getHeight(), one.getWidth()];
  const resized: number[] = [];
  words.on('resize', (_words: unknown, newWidth: number) => void resized.push(newWidth));
  view.setWidth(301);
  view.setWidth(100);
  expect(words.getHeight()).toBeGreaterThan(height);
  // The line below has moved down with the wrapped text, and each new width was reported once.
  expect([view.down('#line').getY() - view.getY(), resized]).toEqual([words.getHeight(), [301, 100]]);
  // These changes bypass the components, so only the next layout can notice them, by comparing
  // with the document.
  one.el.dom.textContent = 'longer';
  words.el.dom.style.fontSize = '30px';
  next.width = 30;
  view.updateLayout();
  expect(one.getWidth()).toBeGreaterThan(width);
  // Texts get whole pixels.
  const needed = (component: any, name: 'width' | 'height') =>
    Math.ceil(component.el.dom.getBoundingClientRect()[name]);
  expect([next.getX() - view.getX(), next.getWidth()]).toEqual([needed(one, 'width'), 30]);
  expect(view.getHeight()).toBe(needed(words, 'height') + needed(one, 'height'));
});

test('a size that was found out stays when it becomes the configured one', () => {
  const view = show({ width: 300, layout: 'hbox', items: [item('a', { html: 'word' })] });
  const word = view.down('#a');
  const { width, height } = word.lastBox;
  // The size is the same as before, but it must now count as configured, or the longer text below
  // would change it.
  word.setSize(width, height);
  word.el.dom.textContent = 'a longer text';
  expect([word.getWidth(), word.getHeight()]).toEqual([width, height]);
});

test('what a line has written leaves with the item', () => {
  const view = show({ width: 100, layout: 'hbox', items: [a, b] });
  const taken = view.down('#b');
  // The layout places items itself and counts their margins in, so it clears the margin on the
  // element. It has to write it back when the item leaves.
  expect(taken.el.dom.style.margin).toBe('0px');
  view.remove(taken, false);
  const { left, top, margin } = taken.el.dom.style;
  expect([left, top, margin, taken.hasCls('w-box-item')]).toEqual(['', '', '0px 5px', false]);
  taken.destroy();
});

test('a panel that collapses along the line gives up its share, and gets it back', () => {
  const view = show({
    width: 50,
    height: 100,
    layout: 'vbox',
    items: [item('a', { flex: 3 }), item('b', { flex: 1 })],
  });
  const panel = view.down('#a');
  const saved: Record<string, unknown> = {};
  // A plain component has none of these, so they stand in for a panel that collapses upwards. The
  // memento notes only the first property it is told to capture, and puts it back on restore.
  Object.assign(panel, {
    collapsedVertical: () => true,
    collapsedHorizontal: () => false,
    collapseMemento: {
      capture: ([name]: [string]) => {
        saved[name] = panel[name];
      },
      restore: () => Object.assign(panel, saved),
    },
  });
  view.layout.beginCollapse(panel);
  view.updateLayout();
  // Without its flex a has no share, so b takes the whole 100. Once restored, 3 to 1 gives b 25
  // again.
  expect(view.down('#b').getHeight()).toBe(100);
  view.layout.beginExpand(panel);
  view.updateLayout();
  expect(view.down('#b').getHeight()).toBe(25);
});

test.each([
  ['a box in a box', { layout: 'vbox', items: [box('inner', 'hbox', [])] }],
  ['a line with an overflow menu', { layout: { type: 'hbox', overflowHandler: 'menu' } }],
  ['a container in the middle', { layout: 'center', items: [box('inner', 'center', [])] }],
])('widgets have the width of their own in %s', (_name, config: any) => {
  const widgets = ['textfield', 'displayfield', 'progressbar', 'htmleditor', 'grid'];
  // The centered container is tried with the first two widgets only, and without a neighbor to
  // measure against.
  for (const wtype of config.layout === 'center' ? widgets.slice(0, 2) : widgets) {
    const widget = {
      wtype,
      ...(wtype === 'displayfield' ? { value: 'Some words' } : {}),
      ...(wtype === 'grid' ? { columns: [{ width: 170, text: 'a' }], store: [{ id: 1 }] } : {}),
    };
    const view = show({ width: 900, ...config });
    // The widget goes into the inner box if there is one, otherwise into the view itself.
    const line = view.down('#inner') ?? view;
    const [first, next] = line.add([widget, ...(config.layout === 'center' ? [] : [item('next')])]);
    expect(first.getWidth(), wtype).toBeGreaterThan(60);
    // A widget measured too narrow would overflow its own element, and one whose width was
    // misjudged would not meet the next item.
    expect(first.el.dom.scrollWidth, wtype).toBeLessThanOrEqual(first.getWidth());
    if (next) {
      expect(next.getX() - first.getX(), wtype).toBe(first.getWidth());
    }
  }
});
