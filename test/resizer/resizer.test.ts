/*
 * Drags the handles of real elements, panels and layout items, and compares the boxes before,
 * during and after. `box` makes a plain element with known geometry, `drag` moves a handle by an
 * offset, and `placeOf` reads the outcome. A function given to `drag` runs while the button is
 * still down, which is how the tests look at a drag halfway or press Escape in it. Plain elements
 * change size during the drag; the panel with a proxy changes when it is let go.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, get, Handle, Panel, Resizer } from '../../src';
import { drag } from '../support/mouse';
import { show } from '../support/stage';

/**
 * Only the first `>` is replaced, so the id and the style land in the outermost opening tag.
 */
const box = (markup: string, style = '') =>
  show(
    markup.replace(
      '>',
      ` id="box" style="position:absolute;left:100px;top:50px;width:200px;height:100px;${style}">`,
    ),
  ).down('#box');
/**
 * Elements and components both have `getBox`, so either can be passed.
 */
const placeOf = (target: any) => {
  const { x, y, width, height } = target.getBox();
  return [x, y, width, height];
};

test('an element is resized while its handles are dragged', async () => {
  const el = box('<div></div>');
  const told: unknown[] = [];
  // Only the first two arguments, width and height, are kept of what an event brings.
  const tell =
    (name: string) =>
    (_resizer: Resizer, ...size: unknown[]) =>
      void told.push([name, ...size.slice(0, 2)]);
  // Commas, semicolons and runs of spaces all separate names, and `x`, which names no handle, adds
  // none.
  const resizer = new Resizer(el, {
    handles: 'w,  n;se x',
    minHeight: 90,
    listeners: { beforeresize: tell('before'), resize: tell('resize') },
  });
  expect([...el.dom.children].map(({ id }) => id)).toEqual(
    ['west', 'north', 'southeast'].map((name) => `box-${name}-handle`),
  );
  await drag((resizer as any).west, -50, 0);
  // The height stops at 90, and as the bottom edge stays at 150, the top ends at 60 rather than
  // following the pointer.
  await drag((resizer as any).north, 0, 500);
  expect([placeOf(el), told]).toEqual([
    [50, 60, 250, 90],
    [
      ['before', 200, 100],
      ['resize', 250, 100],
      ['before', 250, 100],
      ['resize', 250, 90],
    ],
  ]);
  // A listener that returns false keeps the drag from starting, so the box stays as it was.
  resizer.on('beforeresize', () => false);
  await drag((resizer as any).southeast, 50, 50);
  expect(placeOf(el)).toEqual([50, 60, 250, 90]);
  // Sizes set by call are held to the limits as well: 90 is the configured minimum, 10,000 the
  // maximum where none is given.
  resizer.resizeTo(20_000, 10);
  expect(placeOf(el)).toEqual([50, 60, 10_000, 90]);
  resizer.destroy();
  expect(el.dom.children.length).toBe(0);
});

test('a panel gets its size once the frame is let go, and keeps it after Escape', async () => {
  const panel: any = new Panel({
    renderTo: document.body,
    floating: true,
    autoShow: true,
    x: 100,
    y: 50,
    width: 200,
    minWidth: 150,
    title: 'T',
    html: 'text',
    resizable: true,
  });
  const { height } = panel.getSize();
  const frame = () => document.querySelector('.w-resizable-proxy') as HTMLElement;
  const { resizer } = panel;
  // The frame stops at the minimum of 150 with its right edge still at 300, hence its left at 150,
  // while the panel itself is still 200 wide.
  await drag(resizer.west, 100, 0, async () => {
    expect([frame().offsetWidth, frame().offsetLeft, panel.getWidth()]).toEqual([150, 150, 200]);
  });
  expect([placeOf(panel), frame().offsetWidth]).toEqual([[150, 50, 150, height], 0]);
  // Its content goes on deciding on the other dimension.
  panel.update('text<br>text');
  expect(panel.getHeight()).toBeGreaterThan(height);
  const before = placeOf(panel);
  await drag(resizer.southeast, 50, 50, () => userEvent.keyboard('{Escape}'));
  expect([placeOf(panel), frame().offsetWidth]).toEqual([before, 0]);
  // Collapsing disables the resizer and expanding enables it again, so a collapsed panel can't be
  // dragged to a size.
  panel.collapse(null, false);
  expect(resizer.disabled).toBe(true);
  panel.expand(false);
  expect(resizer.disabled).toBe(false);
});

test('Escape takes the steps back that have been made', async () => {
  const el = box('<div></div>');
  const resizer: any = new Resizer({ el, handles: 'all' });
  // Without a proxy the element has already changed when Escape is pressed, so the whole starting
  // box has to be restored, position included.
  await drag(resizer.northwest, -50, -20, async () => {
    expect(placeOf(el)).toEqual([50, 30, 250, 120]);
    await userEvent.keyboard('{Escape}');
  });
  expect(placeOf(el)).toEqual([100, 50, 200, 100]);
  resizer.destroy();
});

test('a component inside with handles of its own is resized alone', async () => {
  const outer: any = new Container({
    renderTo: document.body,
    width: 300,
    height: 200,
    resizable: { dynamic: true },
    items: [{ wtype: 'container', itemId: 'inner', width: 100, height: 50, resizable: { handles: 's' } }],
  });
  const inner = outer.down('#inner');
  await drag(inner.resizer.south, 0, 30);
  inner.resizer.disable();
  // Without the class, only the disabled state itself is left to stop the drag. The outer resizer
  // must not take it up either, so both heights stay.
  inner.removeCls('w-resizable-disabled');
  await drag(inner.resizer.south, 0, 30);
  expect([inner.getHeight(), outer.getHeight()]).toEqual([80, 200]);
});

test('handles stay in their region, and what stands at its edge can be dragged along it', async () => {
  const panel: any = new Panel({
    floating: true,
    autoShow: true,
    constrain: true,
    x: 0,
    y: 0,
    width: 200,
    height: 100,
    resizable: true,
  });
  // The panel stands at the left edge, so there is no room to the west; the southwest handle can
  // still add its 30 pixels of height.
  await drag(panel.resizer.west, -50, 0);
  await drag(panel.resizer.southwest, 0, 30);
  expect(placeOf(panel)).toEqual([0, 0, 200, 130]);
  panel.setHeight(50);
  // At 200 by 50 the width grows four times as fast as the height, so it is the width that meets
  // the edge of the region and ends the drag.
  panel.resizer.resizeTracker.preserveRatio = true;
  await drag(panel.resizer.south, 0, 2000);
  expect([panel.getX(), panel.getWidth()]).toEqual([0, document.documentElement.clientWidth]);
});

test('an item of a row takes the size that it is dragged to, in its place', async () => {
  const row: any = new Panel({
    renderTo: document.body,
    header: false,
    border: false,
    width: 300,
    height: 50,
    layout: { type: 'hbox', align: 'stretch' },
    items: [{ flex: 1 }, { flex: 1, resizable: { handles: 'w' } }, { flex: 1 }],
  });
  const [first, second, third] = row.items.items;
  // Each item starts at 100. The dragged one shrinks to 60 and keeps that, and the other two share
  // the remaining 240.
  await drag(second.resizer.west, 40, 0);
  expect([first, second, third].map((item) => item.getWidth())).toEqual([120, 60, 120]);
  expect(second.getX()).toBe(first.getX() + 120);
});

test('an element that can hold no handles gets one around it, as long as there is a resizer', async () => {
  // A textarea can't contain handle elements. Its margin moves it to 110, 60, and the wrapper has
  // to stand exactly there.
  const el = box('<textarea></textarea>', 'margin:10px;padding:0');
  const resizer: any = new Resizer(el, { handles: 'w s' });
  const wrap = get('box-rzwrap') as any;
  expect([resizer.el, resizer.isTargetWrapped, placeOf(wrap), placeOf(el)]).toEqual([
    wrap,
    true,
    [110, 60, 200, 100],
    [110, 60, 200, 100],
  ]);
  await drag(resizer.west, -50, 0);
  await drag(resizer.south, 0, 20);
  expect([placeOf(wrap), placeOf(el)]).toEqual([
    [60, 60, 250, 120],
    [60, 60, 250, 120],
  ]);
  // Destroying the resizer takes the wrapper away and puts the element back into its old parent,
  // with the new size and its own margin.
  resizer.destroy();
  expect([el.dom.parentNode.id, placeOf(el), el.dom.style.margin]).toEqual([
    'stage',
    [60, 60, 250, 120],
    '10px',
  ]);
});

test('an image in a layout keeps its handles around it', async () => {
  const picture = { wtype: 'image', alt: 'x', width: 40, height: 40, resizable: { handles: 'e' } } as const;
  const row: any = new Container({
    renderTo: document.body,
    width: 500,
    layout: 'hbox',
    items: [{ wtype: 'component', width: 50 }, picture, { wtype: 'component', width: 20, html: 'x' }],
  });
  const [before, image, after] = row.items.items;
  // The layout moves the image, and the wrapper with its handles has to follow, or they would be
  // left behind at 50.
  before.setWidth(80);
  expect([placeOf(image), placeOf(image.resizer.el)]).toEqual([
    [80, 0, 40, 40],
    [80, 0, 40, 40],
  ]);
  await drag(image.resizer.east, 30, 0);
  before.setWidth(0);
  expect([placeOf(image), placeOf(image.resizer.el), after.getX()]).toEqual([
    [0, 0, 70, 40],
    [0, 0, 70, 40],
    70,
  ]);
});

test('a handle can be a component', () => {
  // A handle works without a resizer; its region supplies the second class.
  const handle = new Handle({ renderTo: document.body, region: 'south', handleCls: 'mine' });
  expect(['w-resizable-handle', 'w-resizable-handle-south', 'mine'].every((cls) => handle.hasCls(cls))).toBe(
    true,
  );
});

test('steps can be rationed, and none follows the last size', async () => {
  const el = box('<div></div>');
  const resizer: any = new Resizer(el, { handles: 'e', throttle: 50 });
  const setSize = vi.spyOn(el, 'setSize');
  await drag(resizer.east, 100, 0);
  // Waiting longer than the throttle of 50 gives a delayed step time to run; if one did, the last
  // width named could differ from 300.
  await new Promise((resolve) => setTimeout(resolve, 80));
  // A width that hasn't changed isn't named again.
  const widths = setSize.mock.calls.flatMap(([width]) => width ?? []);
  expect([el.getWidth(), widths.at(-1)]).toEqual([300, 300]);
  resizer.destroy();
});
