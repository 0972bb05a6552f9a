/*
 * Moves, sizes, animates and detaches real components in a browser page, then compares what they
 * report with the rectangles the browser draws. Positions come in two kinds, relative to the page
 * and relative to the owner, and the numbers follow from where the owner lies. Checks that depend
 * on the page's own resize or on an animation are polled, while the others read the result
 * straight after the call.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Component, ComponentManager, Container, Panel } from '../../src';

/**
 * The options passed in are spread last, so they replace the defaults of 100 by 50.
 */
const box = (more: object = {}) =>
  new Component({ renderTo: document.body, width: 100, height: 50, html: 'x', ...more });

/**
 * Reads the drawn rectangle in viewport coordinates, independent of what the component remembers
 * about itself.
 */
const bounds = (component: any) => {
  const { left, top, width, height } = component.el.dom.getBoundingClientRect();
  return [left, top, width, height];
};

test('places are those of the owner, or of the page, and can be set back as they are read', () => {
  const owner = new Container({
    renderTo: document.body,
    width: 300,
    height: 200,
    style: 'position:absolute;left:40px;top:30px',
  });
  const tip = owner.add({ wtype: 'component', floating: true, width: 50, height: 20, x: 10, y: 5 });
  tip.show();
  expect([tip.getPosition(), tip.getPosition(true)]).toEqual([
    [50, 35],
    [10, 5],
  ]);
  const moves: unknown[] = [];
  tip.on('move', (_tip: unknown, ...xy: number[]) => void moves.push(xy));
  // The owner lies at 40,30, so 10,5 inside it is 50,35 on the page. Page position 60,40 then
  // becomes 20,10, and an undefined x keeps the 20 while y goes to 0.
  tip.setPosition(tip.getPosition(true));
  tip.setPagePosition(60, 40);
  tip.setPosition(undefined, 0);
  expect([moves, tip.getPosition()]).toEqual([
    [
      [10, 5],
      [20, 10],
      [20, 0],
    ],
    [60, 30],
  ]);
});

test('a constrained component stays inside its region, however it is moved or sized', () => {
  const a = box({ floating: true, constrain: true, constrainTo: undefined, x: 0, y: 0 });
  a.show();
  // Left stops at 0. The lower limit depends on the page height, so y is checked against the drawn
  // top and then against the larger of body and window.
  a.setPosition(-50, 5000);
  const bottom = document.body.getBoundingClientRect().bottom;
  expect([a.x, a.y, bounds(a)]).toEqual([0, a.y, [0, a.y, 100, 50]]);
  expect(a.y + 50).toBeLessThanOrEqual(Math.max(bottom, window.innerHeight));
  a.setPosition(document.body.clientWidth - 100, 0);
  // With its right edge already at the page's edge, growing from 100 to 200 has to shift the
  // component left.
  a.setWidth(200);
  expect(a.getX() + 200).toBe(document.body.clientWidth);
});

test('a constrained component that floats in a container stays in that one, wherever it lies', () => {
  const owner = new Container({
    renderTo: document.body,
    width: 300,
    height: 200,
    style: 'position:absolute;left:40px;top:30px',
  });
  const tip: any = owner.add({
    wtype: 'component',
    floating: true,
    constrain: true,
    width: 50,
    height: 20,
    x: 10,
    y: 5,
  });
  tip.show();
  const places = [bounds(tip)];
  // The moves build on each other inside an owner that spans 40 to 340 and 30 to 230. Asking for
  // 280 leaves 50 too few, so x becomes 250, drawn at 290; doubling the width then pushes it to
  // 240.
  for (const move of [
    () => tip.setBox(tip.getBox()),
    () => tip.setPosition(undefined, 8),
    () => tip.setPosition(-50, 500),
    () => tip.setPosition(280, 0),
    () => tip.setWidth(100),
    () => tip.fitContainer(),
  ]) {
    move();
    places.push(bounds(tip));
  }
  expect(places).toEqual([
    [50, 35, 50, 20],
    [50, 35, 50, 20],
    [50, 38, 50, 20],
    [40, 210, 50, 20],
    [290, 30, 50, 20],
    [240, 30, 100, 20],
    [40, 30, 300, 200],
  ]);
});

test('what is as wide as the page follows it', async () => {
  const { innerWidth, innerHeight } = window;
  const panel: any = new Panel({ renderTo: document.body, title: 'T', html: 'text' });
  const width = panel.getWidth();
  await page.viewport(innerWidth - 100, innerHeight);
  try {
    const isFilled = () => panel.header.getWidth() === panel.el.dom.clientWidth;
    await expect.poll(() => panel.getWidth() < width && isFilled()).toBe(true);
  } finally {
    // Restored even when the poll fails, so the narrower window does not outlast this test.
    await page.viewport(innerWidth, innerHeight);
  }
});

test('a box is set at once, and dimensions without a size follow the content', () => {
  const a = box({ style: 'position:absolute' });
  a.setBox({ x: 20, y: 10, width: 80, height: null });
  expect(bounds(a).slice(0, 3)).toEqual([20, 10, 80]);
  expect(a.getHeight()).toBeLessThan(50);
  expect(a.getBox()).toEqual(expect.objectContaining({ x: 20, y: 10, width: 80 }));
});

test('an animated box leads to the size of the content where it names none', async () => {
  const a = box({ style: 'position:absolute', height: 50 });
  const seen: number[] = [];
  a.setBox(
    { x: 20, y: 10, width: 80, height: null },
    { duration: 60, callback: () => void seen.push(a.getHeight()) },
  );
  expect(a.getHeight()).toBe(50);
  await expect.poll(() => seen.length).toBe(1);
  const height = a.getHeight();
  expect([bounds(a).slice(0, 3), height < 50, seen]).toEqual([[20, 10, 80], true, [height]]);
  // Two lines give twice the height, which shows that the animation left no fixed height behind.
  a.update('x<br>x');
  expect(a.getHeight()).toBe(2 * height);
});

test('a component parked outside the document comes back as it was', () => {
  const a = box();
  a.detachFromBody();
  a.setHeight(70);
  expect([a.isDetached, a.el.dom.isConnected]).toEqual([true, false]);
  // The element has to be in the document again before reattachToBody and the layout, which then
  // applies the 70 set while it was away.
  document.body.append(a.el.dom);
  a.reattachToBody();
  a.updateLayout();
  expect([a.isDetached, a.getHeight()]).toEqual([false, 70]);
});

test('an animated component lays its content out for the larger size, and gets everything back', async () => {
  const a = new Container({
    renderTo: document.body,
    width: 100,
    height: 50,
    style: 'position:absolute;overflow:visible',
    constrain: true,
    layout: 'fit',
    items: [{ wtype: 'component', html: 'x' }],
  });
  const ends: string[] = [];
  const to = { width: 300 };
  a.animate({ to, duration: 60, callback: () => void ends.push('grown') });
  // The item has its final 300 at once, while the container is still growing and its constrain is
  // switched off.
  expect([a.items.first().getWidth(), a.getWidth() < 300, a.constrain]).toEqual([300, true, false]);
  await expect.poll(() => ends).toEqual(['grown']);
  expect([a.getWidth(), a.constrain, a.el.dom.style.overflow, to]).toEqual([
    300,
    true,
    'visible',
    { width: 300 },
  ]);

  a.setMaxWidth(350);
  a.animate({ to: { width: 500 }, duration: 1000, callback: () => void ends.push('stopped') });
  a.animate({ to: { opacity: 0.5 }, duration: 1000, concurrent: true });
  // Stopping calls the callback synchronously and restores constrain and overflow, though two
  // animations were running together.
  a.stopAnimation();
  expect([ends, a.constrain, a.el.dom.style.overflow]).toEqual([['grown', 'stopped'], true, 'visible']);
  a.destroy();
});

test('nobody is active after the active component has gone', () => {
  const a = box({ autoEl: 'button', focusable: true });
  a.focus();
  expect(ComponentManager.getActiveComponent()).toBe(a);
  a.destroy();
  expect(ComponentManager.getActiveComponent()).toBe(null);
});

test('a new share of the room shows at once', () => {
  const view = new Container({
    renderTo: document.body,
    width: 300,
    layout: 'hbox',
    defaultType: 'component',
    items: [{ flex: 1 }, { flex: 1 }],
  });
  // No layout is requested here; 300 split 2 to 1 must read 200 and 100 directly.
  view.items.items[0].setFlex(2);
  expect(view.items.items.map((item: any) => item.getWidth())).toEqual([200, 100]);
});
