/*
 * Checks the layouts from outside: containers are rendered, mostly at 600 by 400 pixels, and what
 * the browser shows is compared with expected numbers. The table tests read the rendered rows as
 * strings, the card tests look at which item is visible. Several tests change a view that is
 * already laid out (a new width, a hidden or removed item, another text), so that leftovers of the
 * earlier run would show. Light widgets go through the same layouts as components and have to end
 * at the same places.
 */
import { describe, expect, test, vi } from 'vitest';
import { type Component, Container, Dova, type Item, type LayoutConfig, RadioGroup } from '../../src';

/**
 * Items without a wtype become plain components. What stands in more comes last and wins, so that
 * height: undefined takes the fixed height away.
 */
const make = (layout: LayoutConfig, items: Item[], more: object = {}): any =>
  new Container({
    renderTo: document.body,
    width: 600,
    height: 400,
    defaultType: 'component',
    layout,
    items,
    ...more,
  });

/** Places and sizes of the items, inside the container. */
const places = (view: any) =>
  view.items.items.map((item: any) => [
    ...item.el.getOffsetsTo(view.el).map(Math.round),
    item.getWidth(),
    item.getHeight(),
  ]);
/**
 * Gives a string for each row, with a blank between cells. Blocks below each other in one cell are
 * parted by line breaks, so '0\n3\n6 1\n4' reads as two cells.
 */
const cells = (view: any) =>
  [...view.el.dom.querySelectorAll('tr')].map((row: HTMLTableRowElement) =>
    // biome-ignore lint/performance/useDomNodeTextContent: what is hidden doesn't count
    [...row.cells].map((cell) => cell.innerText.trim()).join(' '),
  );
const texts = (letters: string, more: Record<string, object> = {}) =>
  [...letters].map((letter) => ({ html: letter, itemId: letter, ...more[letter] }));

test('an item that comes back to its place has the classes of the layout again', () => {
  const view = make('hbox', texts('ab'));
  const [first] = view.items.items;
  view.remove(first, { destroy: false, detach: false });
  expect(first.hasCls('w-box-item')).toBe(false);
  view.insert(0, first);
  expect(first.hasCls('w-box-item')).toBe(true);
});

describe('one item', () => {
  // Expected are x, y, width and height. A margin comes off the share: 75% of 600 is 450, less 10
  // on both sides makes 430. What is wider than its container isn't centred beyond the edge: 700
  // in 600 starts at 0, not at -50.
  test.each<[LayoutConfig, Item, number[]]>([
    ['anchor', { anchor: '100% 50%' }, [0, 0, 600, 200]],
    ['anchor', { anchor: '-20 -100' }, [0, 0, 580, 300]],
    ['anchor', { anchor: '75%', height: 10, margin: '0 10' }, [10, 0, 430, 10]],
    ['absolute', { x: 30, y: 20, width: 50, height: 10 }, [30, 20, 50, 10]],
    ['absolute', { x: 30, y: 20, anchor: '100% 100%' }, [30, 20, 570, 380]],
    ['center', { width: 200, height: 100 }, [200, 150, 200, 100]],
    ['center', { width: 700, height: '50%' }, [0, 100, 700, 200]],
    ['fit', { margin: 5 }, [5, 5, 590, 390]],
    [{ type: 'fit' }, { maxWidth: 100 }, [0, 0, 100, 400]],
  ])('%j with %j', (layout, item, expected) => {
    expect(places(make(layout, [item]))).toEqual([expected]);
  });
});

test('anchors without a size keep the distance of the sizes configured', () => {
  // The anchor keeps the distances 500 - 450 and 300 - 250, thus 50 pixels both ways, which makes
  // 550 by 350 in a container of 600 by 400.
  const view = make('anchor', [{ width: 450, height: 250, anchor: 'right bottom' }], {
    width: 500,
    height: 300,
  });
  view.setSize(600, 400);
  expect(places(view)).toEqual([[0, 0, 550, 350]]);
});

test('columns share what fixed items leave', () => {
  // The fixed column leaves 400 of 600, half of it is 200, and the last column pays its margin of
  // 10 out of its own share. Later, with the first column hidden, the halves are shares of the
  // whole 400.
  const view = make('column', [
    { width: 200 },
    { columnWidth: 0.5 },
    { columnWidth: 0.5, margin: '0 0 0 10' },
  ]);
  const widths = () => view.items.items.map((item: any) => item.getWidth());
  expect(widths()).toEqual([200, 200, 190]);
  view.setWidth(400);
  expect(widths()).toEqual([200, 100, 90]);
  view.items.first().hide();
  expect(widths().slice(1)).toEqual([200, 190]);
});

test('table cells follow spans, hidden items and removals', () => {
  // A reaches into the second row, so D and E stand beside it there. A hidden item gives up its
  // cell, and the later ones move up.
  const view = make(
    { type: 'table', columns: 3 },
    texts('ABCDE', { A: { rowspan: 2, tdAttrs: { title: 'first' } } }),
  );
  expect(cells(view)).toEqual(['A B C', 'D E']);
  view.down('#B').hide();
  expect(cells(view)).toEqual(['A C D', 'E']);
  view.down('#B').show();
  view.remove('A');
  expect(cells(view)).toEqual(['B C D', 'E']);
  // The first cell now belongs to B and must not keep the title that came from the tdAttrs of A.
  expect(view.el.dom.querySelector('td').title).toBe('');
  expect(view.items.items.map(({ container }: Component) => container.dom)).toEqual([
    ...view.el.dom.querySelectorAll('td'),
  ]);
});

test('a checkbox group fills its columns across or down, and new items too', () => {
  const view = make('checkboxgroup', texts('0123456'), { columns: 3 });
  // Seven items go round the three columns, so item 3 stands below item 0. Down the columns, they
  // are cut into runs of three: 0 to 2, 3 to 5, and 6 alone.
  expect(cells(view)).toEqual(['0\n3\n6 1\n4 2\n5']);
  view.add({ html: '7' });
  expect(cells(view)).toEqual(['0 1 2', '3 4 5', '6 7']);
  expect(cells(make('checkboxgroup', texts('0123456'), { columns: 3, vertical: true }))).toEqual([
    '0\n1\n2 3\n4\n5 6',
  ]);
  const shared = make('checkboxgroup', texts('abc'), { columns: [100, 0.5, 0.5] });
  const widths = [...shared.el.dom.querySelectorAll('td')].map((cell) => cell.offsetWidth);
  expect(widths).toEqual([100, 250, 250]);
});

test('a checkbox group breaks labels only where it lacks room, and never lays them on each other', () => {
  const items = [{ boxLabel: 'Private person' }, { boxLabel: 'Company' }];
  // Checks at the given width that the labels don't overlap, then answers their heights. The
  // height at 500 pixels serves as that of one line, which a group without a width has to match.
  const heights = (width?: number) => {
    const group: any = new RadioGroup({ renderTo: document.body, width, items });
    const [first, second] = group.items.items.map(({ el }: any) => el.dom.getBoundingClientRect());
    expect(first.right).toBeLessThan(second.left);
    return [first.height, second.height];
  };
  const [line] = heights(500);
  expect(heights()).toEqual([line, line]);
  expect(heights(100)[0]).toBeGreaterThan(line as number);
});

test('a field that comes to a form layout is the last at once', () => {
  const view = make('form', [{ wtype: 'textfield' }, { wtype: 'textfield' }]);
  const added = view.add({ wtype: 'textfield' });
  expect(added.el.dom.nextSibling).toBeNull();
});

test('containers in table cells have the width that their items need, or that of the cell', () => {
  const field: Item = { wtype: 'textfield', anchor: '-20' };
  const view = make({ type: 'table', columns: 1 }, [
    { wtype: 'container', layout: 'anchor', items: [field] },
    { wtype: 'container', layout: 'hbox', items: [{ wtype: 'textfield', flex: 1 }] },
    { wtype: 'component', itemId: 'text', html: 'text' },
  ]);
  const widths = () => view.query('textfield').map((item: any) => item.getWidth());
  expect(widths()).toEqual([170, 170]);
  // A second run must not take the width found by the first for a given one: the anchor of -20
  // would then make 150 of 170.
  view.updateLayout();
  expect(widths()).toEqual([170, 170]);
  // The text widens the column to 300, so the anchored field gets 280 and the flexed one 300. The
  // narrow text must let both fall back.
  view.down('#text').update('<div style="width: 300px">wide</div>');
  expect(widths()).toEqual([280, 300]);
  view.down('#text').update('narrow');
  expect(widths()).toEqual([170, 170]);
});

test('panels in table cells are as high as their texts, in every width', () => {
  const show = (width: number) =>
    make(
      'auto',
      [{ wtype: 'panel', layout: { type: 'table', columns: 2 }, items: [{ html }, { html: 'x' }] }],
      {
        width,
        height: undefined,
      },
    );
  const html = 'word '.repeat(12);
  const view = show(400);
  for (const width of [200, 700]) {
    view.setWidth(width);
    // A view made anew at that width is the measure, so a height left from the width before would
    // show.
    expect(view.getHeight()).toBe(show(width).getHeight());
  }
});

test('texts that stand anywhere wrap only where their container has an edge', () => {
  const labels: Item = {
    wtype: 'container',
    layout: 'absolute',
    items: [{ wtype: 'component', x: 10, html: 'First name' }],
  };
  // The hbox gets neither a width nor a flex for the container, yet the text must be as high there
  // as in the anchor layout.
  const heightIn = (layout: LayoutConfig) => make(layout, [labels]).down('[x=10]').getHeight();
  expect(heightIn('hbox')).toBe(heightIn('anchor'));
});

const words = { wtype: 'component', html: 'word '.repeat(20) } as const;
test.each<[string, LayoutConfig, Item]>([
  ['a field container with a table', 'auto', { wtype: 'fieldcontainer', layout: 'table', items: [words] }],
  [
    'a field container with a greatest height',
    { type: 'hbox', align: 'stretch' },
    { wtype: 'fieldcontainer', maxHeight: 40, items: [words, words] },
  ],
  [
    'regions with a greatest width',
    { type: 'vbox', align: 'stretchmax' },
    { wtype: 'container', maxWidth: 100, layout: 'border', items: [{ region: 'center', items: [words] }] },
  ],
])('%s finds its size in one run', (_name, layout, item) => {
  // Spied on before the view is made, so that warnings of the first run count too. A size that
  // needed a second run to settle would show as a change of places.
  const warn = vi.spyOn(console, 'warn');
  const view = make(layout, [item], { height: undefined });
  const before = places(view);
  view.updateLayout();
  expect([places(view), warn.mock.calls]).toEqual([before, []]);
});

describe('light widgets', () => {
  const bar = (value: number, more: object = {}): Item => ({ wtype: 'progress', value, ...more });

  test('are regions like others', () => {
    const view = make('border', [
      bar(0.5, { region: 'west', width: 150, split: true }),
      { region: 'center' },
    ]);
    const [west, splitter, center] = view.items.items;
    expect([west.element.getWidth(), west.element.getHeight(), center.getX() - view.getX()]).toEqual([
      150,
      400,
      150 + splitter.getWidth(),
    ]);
    west.setSize({ width: 190 });
    // Of 600 pixels, 190 go to the west and the splitter takes its own width. Hiding the region
    // takes the splitter with it, or the center couldn't reach 600.
    expect([west.element.getWidth(), center.getWidth()]).toEqual([190, 410 - splitter.getWidth()]);
    west.hide();
    expect(center.getWidth()).toBe(600);
  });

  test.each(['container', 'tabpanel'])('are cards like others in a %s', (wtype) => {
    const cards = [{ wtype: 'component', title: 'a' }, bar(0.1, { title: 'b' }), bar(0.2, { title: 'c' })];
    const view: any = Dova.create({
      wtype,
      ...(wtype === 'container' ? { layout: 'card' } : {}),
      renderTo: document.body,
      width: 300,
      height: 200,
      items: cards,
    });
    const shown = () => view.items.items.map((card: any) => card.isVisible(true) && card.el.dom.isConnected);
    for (const index of [1, 2, 0, 1]) {
      view.getLayout().setActiveItem(index);
      expect(shown()).toEqual([0, 1, 2].map((each) => each === index));
    }
    expect(view.items.getAt(1).element.getWidth()).toBeGreaterThan(290);
  });
});

test('an unknown layout is told with its container', () => {
  expect(() => make('boarder' as never, [])).toThrow(/"\S+": there is no "layout" of the type "boarder"/);
});

describe('cards', () => {
  const deck = (more: object = {}) => make({ type: 'card', ...more }, texts('abc'));

  test('are shown one at a time, with events that can stop a switch', () => {
    const view = deck();
    const { layout } = view;
    const seen: string[] = [];
    for (const card of view.items.items) {
      for (const name of ['beforeactivate', 'activate', 'beforedeactivate', 'deactivate']) {
        card.on(name, () => void seen.push(`${name} ${card.itemId}`));
      }
    }
    expect(layout.setActiveItem('c').itemId).toBe('c');
    expect(seen).toEqual(['beforeactivate c', 'beforedeactivate a', 'deactivate a', 'activate c']);
    // On the last card next finds nothing unless told to wrap round, and an unknown name leaves
    // the active card as it is.
    expect([layout.next(), layout.next(false, true).itemId, layout.setActiveItem('none')]).toEqual([
      false,
      'a',
      false,
    ]);
    view.down('#b').on('beforeactivate', () => false);
    expect([layout.setActiveItem('b'), layout.getActiveItem().itemId]).toEqual([false, 'a']);
    view.remove('a');
    view.down('#b').clearListeners();
    expect([layout.setActiveItem('b').itemId, view.down('#b').el.isVisible()]).toEqual(['b', true]);
  });

  test('that come from elsewhere wait out of sight, and are known to be hidden by the layout', () => {
    const [view, other] = [deck(), make('auto', texts('d'))];
    const card = other.down('#d');
    view.add(card);
    const states = view.items.items.map((item: any) => [item.hidden, !!item.hiddenByLayout]);
    // The first card stays in view; b, c and the newcomer are hidden, and marked as the layout's
    // doing rather than their own.
    expect(states).toEqual([[false, false], ...Array(3).fill([true, true])]);
    expect(card.el.isVisible()).toBe(false);
    view.layout.setActiveItem(card);
    expect([card.el.isVisible(), !!card.hiddenByLayout, card.getWidth()]).toEqual([true, false, 600]);
  });

  test('that may be seen again wait for their turn, and show in the place of a hidden one', () => {
    const view = deck();
    const [a, b, c] = view.items.items;
    // The steps build on each other, so their order counts. A letter stands for a visible card and
    // the number for its distance from the top. Calling setHidden(true) on the shown card lets
    // another take over, while hide leaves the deck empty until a card is shown.
    const steps: [() => unknown, string][] = [
      [() => b.setHidden(true), 'a0'],
      [() => b.setHidden(false), 'a0'],
      [() => a.setHidden(true), 'b0'],
      [() => [a.setHidden(false), b.setHidden(true)], 'a0'],
      [() => [a.setHidden(true), b.setHidden(false)], 'b0'],
      [() => [a.setHidden(false), view.layout.setActiveItem(c)], 'c0'],
      [() => c.hide(), ''],
      [() => a.show(), 'a0'],
      [() => [a.hide(), b.show()], 'b0'],
      [() => [b.hide(), a.show()], 'a0'],
    ];
    const seen = steps.map(([step]) => {
      step();
      const shown = view.items.items.filter(({ el }: any) => el.isVisible());
      return shown.map((card: any) => `${card.itemId}${card.getY() - view.getY()}`).join(' ');
    });
    expect(seen).toEqual(steps.map(([, expected]) => expected));
  });

  test('are rendered late when asked, at their full size', () => {
    const view = deck({ deferredRender: true });
    expect(view.items.items.map((card: any) => !!card.rendered)).toEqual([true, false, false]);
    // The resize happens while a is out of sight, so a must catch up to 500 on its return. Not
    // having been active, b stays unrendered.
    view.layout.setActiveItem(2);
    view.setWidth(500);
    view.layout.setActiveItem(0);
    expect([view.down('#b').rendered, view.down('#a').getWidth(), view.down('#c').getHeight()]).toEqual([
      false,
      500,
      400,
    ]);
  });
});

test('light widgets have their margins and shares like others, and may leave', () => {
  const places = (['hbox', 'vbox', 'anchor', 'fit'] as const).map((layout) =>
    (['component', 'progress'] as const).map((wtype) => {
      const view = new Container({
        renderTo: document.body,
        width: 400,
        height: 100,
        layout,
        items: [{ wtype, width: '50%', height: 20, margin: 10 } as never],
      });
      const item = view.items.first();
      const place = [...item.el.getOffsetsTo(view.el), item.el.getWidth(), item.el.getHeight()];
      // Removed without being destroyed, so it needs its own destroy below; until then the margin
      // has to stay on its element.
      view.remove(item, false);
      expect(item.el.dom.style.marginLeft).toBe('10px');
      item.destroy();
      return place;
    }),
  );
  for (const [component, widget] of places) {
    expect(widget).toEqual(component);
  }
});
