/*
 * Checks how panels and their items share out width and height, above all when a scroll bar
 * appears. Most cases render into the page body through one helper and then compare measured
 * pixels instead of fixed layouts. Several lay out the same content twice, with and without enough
 * room, or change it and change it back, and expect the sizes to agree.
 */
import { describe, expect, test, vi } from 'vitest';
import { Container, FormPanel, type Item, Panel } from '../../src';

const fields = (count: number, more: object = {}): Item[] =>
  Array.from({ length: count }, (_, index) => ({
    wtype: 'textfield',
    fieldLabel: `Field ${index}`,
    ...more,
  }));
/**
 * The border is off unless a test sets one, so that the width of a panel is also the width of its
 * body and the numbers below come out even.
 */
const make = (config: object): any => new Panel({ renderTo: document.body, border: false, ...config });
const widthOf = (component: any): number => component.el.dom.getBoundingClientRect().width;

/** The room that a panel shows of its content, and what it would have to scroll to. */
const widthsIn = ({ body }: any): [number, number] => [body.dom.clientWidth, body.dom.scrollWidth];

describe('items get narrower with a scrolling panel', () => {
  const data = { fields: ['name'], data: [{ name: 'Rust' }] };
  const items: [string, Item][] = [
    ['field set', { wtype: 'fieldset', title: 'Set', items: fields(1, { anchor: '100%' }) }],
    ['grid', { wtype: 'grid', columns: [{ text: 'Name', dataIndex: 'name', flex: 1 }], store: data }],
    ['tabs', { wtype: 'tabpanel', items: [{ title: 'Tab', html: 'text' }] }],
    [
      'column of boxes',
      { wtype: 'panel', layout: { type: 'vbox', align: 'stretch' }, items: [{ html: 'text' }] },
    ],
  ];
  // Crosses the four items with both layouts, which makes eight cases.
  test.each(items.flatMap(([name, item]) => ['auto', 'form'].map((layout) => [name, layout, item] as const)))(
    '%s in the layout %s',
    (_name, layout, item) => {
      const view = make({ width: 900, height: 300, scrollable: true, layout, items: [item] });
      expect(widthOf(view.items.getAt(0))).toBe(900);
      // The item was 900 wide from the first layout. It has to follow down to 600 and must not
      // hold the scrolling panel open at its former width.
      view.setWidth(600);
      expect(widthOf(view.items.getAt(0))).toBe(600);
    },
  );

  test('but not than what they say', () => {
    // The markup has a width of its own, so the body shows 300 pixels and has 500 to scroll
    // through.
    const html = '<div style="width:500px">text</div>';
    const view = make({ width: 300, scrollable: true, items: [{ wtype: 'component', html }] });
    expect(widthsIn(view)).toEqual([300, 500]);
  });
});

test('titled panels stand beside the scroll bar, also when it comes only for their titles', () => {
  const parts = Array.from({ length: 4 }, () => ({
    title: 'Part',
    items: [{ wtype: 'form', items: fields(2, { anchor: '100%' }) }],
  }));
  // Without a height the panel takes what its content needs. That number is the measure for the
  // loop, where a lack of 1 must already bring the scroll bar and a lack of 0 must not.
  const height = make({ width: 600, items: parts }).getHeight();
  for (const lack of [200, 100, 10, 1, 0]) {
    const anew = make({ width: 600, height: height - lack, scrollable: true, items: parts });
    const [shown, needed] = widthsIn(anew);
    // The content has to be as wide as what is shown beside the bar, since otherwise a second bar
    // would come for the width. Less than 600 is shown exactly when some height is lacking.
    expect([needed, widthOf(anew.items.getAt(0)), shown < 600]).toEqual([shown, shown, lack > 0]);
  }
});

test.each([
  ['a row', { type: 'hbox', align: 'stretch' }],
  ['a region', 'border'],
])('a form that scrolls in %s is as wide as its fields and the bar', (_name, layout) => {
  const show = (height: number) =>
    make({
      width: 600,
      height,
      layout,
      items: [
        { wtype: 'form', region: 'west', scrollable: true, items: fields(7) },
        { wtype: 'panel', region: 'center', flex: 1 },
      ],
    });
  // The same seven fields are laid out at two heights, and at 100 they have to scroll. As
  // clientWidth leaves out the bar, equal numbers mean that the low form has grown by the bar and
  // its fields have kept their width.
  const [high, low] = [show(400).down('form'), show(100).down('form')];
  expect(widthOf(low.down('textfield'))).toBe(widthOf(high.down('textfield')));
  expect(widthsIn(low)).toEqual([widthsIn(high)[0], widthsIn(high)[0]]);
});

test('a tree without a width follows what shows in it', () => {
  const children = Array.from({ length: 12 }, (_, index) => ({ text: `Orders of day ${index}`, leaf: true }));
  const show = (expanded: boolean) =>
    make({
      width: 900,
      height: 200,
      layout: { type: 'hbox', align: 'stretch' },
      items: [
        { wtype: 'treepanel', animate: false, store: { root: { text: 'All', expanded, children } } },
        { wtype: 'panel', flex: 1 },
      ],
    }).down('treepanel');
  const [open, closed] = [show(true), show(false)];
  const widths = [widthOf(open), widthOf(closed)];
  // The two trees swap their states, so the widths are expected the other way round: the one that
  // was closed must now be as wide as the open one was, and the reverse.
  open.getRootNode().collapse();
  closed.getRootNode().expand();
  expect([widthOf(closed), widthOf(open)]).toEqual(widths);
});

test('a row is as high as a field whose label wraps', () => {
  const top = { wtype: 'textfield', labelAlign: 'top' };
  // With flex 1 and 2 in a width of 300 the fields get about 100 and 200. The long label wraps in
  // the narrow one, which then sets the height of the row.
  const items = [
    { ...top, fieldLabel: 'Date of the last order', flex: 1 },
    { ...top, fieldLabel: 'City', flex: 2 },
  ];
  const view = make({ width: 300, layout: 'anchor', items: [{ wtype: 'container', layout: 'hbox', items }] });
  const [first, second] = view.query('textfield');
  expect(first.getHeight()).toBeGreaterThan(second.getHeight());
  expect(view.getHeight()).toBe(first.getHeight());
});

test.each(['panel', 'fieldset'].flatMap((wtype) => ['stretch', 'stretchmax'].map((align) => [wtype, align])))(
  'a %s closes and opens again in a row with "%s"',
  (wtype, align) => {
    const warn = vi.spyOn(console, 'warn');
    const view = make({
      width: 600,
      layout: { type: 'hbox', align },
      items: [
        { wtype, title: 'Left', width: 200, collapsible: true, animCollapse: false, html: 'text' },
        { wtype: 'panel', title: 'Right', flex: 1, html: 'a<br>b<br>c' },
      ],
    });
    const [left] = view.items.items;
    // The height is taken from the first layout, so that opening again is measured against it and
    // not against a fixed number.
    const height = left.getHeight();
    left.collapse();
    expect(left.getHeight()).toBeLessThan(height);
    left.expand();
    expect([left.collapsed, left.getHeight()]).toEqual([false, height]);
    expect(warn).not.toHaveBeenCalled();
  },
);

test('tabs with a height but no width find both', () => {
  const warn = vi.spyOn(console, 'warn');
  // The tab panel has to find its width from this text although the text is anchored to it.
  // Neither a width near zero nor a warning is accepted.
  const text = { wtype: 'component', html: 'x y', anchor: '0 -100' };
  const view = make({
    width: 900,
    layout: 'table',
    items: [{ wtype: 'tabpanel', height: 200, items: [{ title: 'Tab', layout: 'anchor', items: [text] }] }],
  });
  expect(widthOf(view.down('component[anchor]'))).toBeGreaterThan(10);
  expect(warn).not.toHaveBeenCalled();
});

test.each(['hbox', 'vbox', 'border', 'fit', 'anchor'])(
  'a panel as wide as the page shows all of it in the layout %s',
  (layout) => {
    const items = [{ html: 'text', flex: 1, region: 'center' }];
    const view = new Panel({ renderTo: document.body, height: 200, border: false, layout, items } as object);
    // No width is configured here. An equal clientWidth shows that no vertical scroll bar takes a
    // part of the body.
    expect(widthsIn(view)[0]).toBe(widthOf(view));
    const nested = make({ width: 500, items: [{ border: false, height: 200, layout, items }] });
    expect(widthsIn(nested.items.getAt(0))[0]).toBe(500);
  },
);

test('in a page that asks how wide it is, a form answers', () => {
  const host = document.body.appendChild(document.createElement('div'));
  // A floated box is as wide as its content, while the fields are anchored to the form. The width
  // therefore has to come from the form itself and must not collapse.
  host.style.float = 'left';
  const form = new FormPanel({ renderTo: host, items: fields(2, { anchor: '100%' }) });
  expect(widthOf(form)).toBeGreaterThan(100);
  host.remove();
});

test('what a program hides or shows leaves or takes its room', () => {
  const view = new Container({
    renderTo: document.body,
    width: 300,
    layout: { type: 'table', columns: 1 },
    items: [
      { wtype: 'textfield', itemId: 'late', hidden: true },
      { wtype: 'treelist', itemId: 'list', store: { root: { expanded: true, children: [{ text: 'All' }] } } },
    ],
  } as object);
  const height = view.getHeight();
  view.down('#late')?.show();
  // The hidden field took no room at first, so showing it adds exactly its own height. Once the
  // list is hidden, the field's height is what remains.
  expect(view.getHeight()).toBe(height + view.down('#late').getHeight());
  view.down('#list')?.setHidden(true);
  expect(view.getHeight()).toBe(view.down('#late').getHeight());
});
