/*
 * Builds 200 random trees of nested views and demands that a second layout, and a change of width
 * that is taken back, leave the rectangles exactly as they were. The seed drives the draws of a
 * view, so their order is part of the case: one draw more or less shifts those that follow. A
 * second, fixed case pins down which height of a wrapped text counts once its width has been
 * stretched.
 */
import { expect, test, vi } from 'vitest';
import { Container } from '../../src';
import { numbersFrom } from '../support/random';

type Random = (below: number) => number;

const aligns = ['begin', 'middle', 'end', 'stretch', 'stretchmax'];
const words = (count: number) => 'word '.repeat(count);

/** Sizes of all kinds: shares, pixels, percentages and limits. */
function makeSizes(random: Random): Record<string, unknown> {
  const [small, large] = [() => 20 + random(60), () => 40 + random(150)];
  const percentage = () => `${10 + random(80)}%`;
  const kinds = [
    { flex: 1 + random(3) },
    { width: large() },
    { height: large() },
    { width: percentage() },
    { height: percentage() },
    {},
  ];
  const limits = [
    { minWidth: small() },
    { maxWidth: large() },
    { minHeight: small() },
    { maxHeight: large() },
    { margin: random(8) },
  ];
  // The entries above have drawn their numbers even where they are not picked. A limit stays only
  // when its own draw gives 0.
  return Object.assign({}, kinds[random(kinds.length)], ...limits.filter(() => !random(7)));
}

function makeView(random: Random, depth: number): object {
  const sizes = makeSizes(random);
  // Depth falls by one for each level, so a view begun with 2 ends in leaves at 0 at the latest.
  // At 0 the condition stops before it draws a number.
  if (!depth || !random(3)) {
    return { wtype: random(4) ? 'component' : 'panel', html: words(1 + random(14)), ...sizes };
  }
  // "box" fills 6 of the 11 slots, so that boxes within boxes come up often.
  const layouts = ['auto', 'fit', 'anchor', 'center', 'absolute', ...Array(6).fill('box')];
  const name = layouts[random(layouts.length)];
  const box = { type: random(2) ? 'hbox' : 'vbox', align: aligns[random(5)], constrainAlign: !random(5) };
  const wtypes = ['container', 'container', 'panel', 'fieldset'];
  return {
    wtype: wtypes[random(wtypes.length)],
    layout: name === 'box' ? box : name,
    items: Array.from({ length: name === 'fit' || name === 'center' ? 1 : 1 + random(4) }, () =>
      makeView(random, depth - 1),
    ),
    ...sizes,
  };
}

const places = (view: Container): number[][] =>
  view.query('*').map(({ el }: any) => {
    const { left, top, width, height } = el.dom.getBoundingClientRect();
    return [left, top, width, height];
  });

test('what is laid out twice, or comes back to its size, looks the same', () => {
  const warn = vi.spyOn(console, 'warn');
  for (let seed = 1; seed <= 200; seed++) {
    const random = numbersFrom(seed);
    const width = 200 + random(500);
    const view = new Container({
      renderTo: document.body,
      width,
      height: random(2) ? 100 + random(400) : undefined,
      layout: { type: random(2) ? 'hbox' : 'vbox', align: aligns[random(5)] as 'begin' },
      items: Array.from({ length: 1 + random(4) }, () => makeView(random, 2)),
    });
    const before = places(view);
    view.updateLayout();
    expect(places(view), `view ${seed} laid out twice`).toEqual(before);
    // The detour makes the layout work with other sizes in between; anything it keeps from them
    // would show in the comparison.
    view.setWidth(width + 40);
    view.setWidth(width);
    expect(places(view), `view ${seed} back at its size`).toEqual(before);
    view.destroy();
  }
  expect(warn).not.toHaveBeenCalled();
});

test('a text that is stretched counts with the height that it has then', () => {
  const text = (itemId: string, width: number, count: number) => ({
    wtype: 'component' as const,
    itemId,
    width,
    html: words(count),
  });
  // The text "c" leaves 120 of the 500 pixels to the inner box. There "a" is widened from 34 to
  // 134, the width of "b", and so wraps into fewer lines. The outer height must be the sum of the
  // heights after that, not of the tall narrow one.
  const view = new Container({
    renderTo: document.body,
    width: 500,
    layout: { type: 'hbox', align: 'stretch' },
    items: [
      {
        wtype: 'container',
        flex: 1,
        layout: { type: 'vbox', align: 'stretchmax' },
        items: [text('a', 34, 12), text('b', 134, 10)],
      },
      text('c', 380, 1),
    ],
  });
  const [first, second] = [view.down('#a'), view.down('#b')] as any[];
  expect([first.getWidth(), first.getHeight()]).toEqual([134, second.getHeight()]);
  expect(view.getHeight()).toBe(first.getHeight() + second.getHeight());
});
