import { expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { Container, DragTracker, get } from '../../src';
import { inChromium } from '../support/browser';
import { drag } from '../support/mouse';
import { finger, mouse } from '../support/pointer';
import { show } from '../support/stage';
import { touch } from '../support/touch';

const names = ['mousedown', 'beforedragstart', 'dragstart', 'drag', 'mouseup', 'dragend'];

function follow(config: object): { tracker: any; seen: string[] } {
  const seen: string[] = [];
  const hooks = Object.fromEntries(
    ['onStart', 'onDrag', 'onEnd', 'onCancel'].map((name) => [name, () => void seen.push(name)]),
  );
  const listeners = Object.fromEntries(names.map((name) => [name, () => void seen.push(name)]));
  return { tracker: new DragTracker({ ...hooks, listeners, ...config } as never), seen };
}

const box =
  '<div id="box" style="position:absolute;left:50px;top:50px;width:100px;height:40px"><b id="grip">grip</b></div>';

test('a press and moves beyond the tolerance become a drag, others are called off', async () => {
  show(box);
  const { tracker, seen } = follow({ el: 'box' });
  await drag(get('box'), 20, 0);
  expect(seen).toEqual([
    'mousedown',
    'beforedragstart',
    'onStart',
    'dragstart',
    'onDrag',
    'drag',
    'onDrag',
    'drag',
    'mouseup',
    'onEnd',
    'dragend',
  ]);
  expect(tracker.getOffset()).toEqual([20, 0]);
  seen.length = 0;
  await drag(get('box'), 5, 5);
  expect(seen).toEqual(['mousedown', 'beforedragstart', 'mouseup', 'onCancel']);
  tracker.destroy();
});

test('a drag goes on over inline frames, and with a finger', async () => {
  show(`${box}<iframe style="position:absolute;left:160px;top:0;width:500px;height:300px"></iframe>`);
  const { tracker, seen } = follow({ el: 'box' });
  const count = () => seen.splice(0).filter((name) => name === 'onDrag').length;
  await drag(get('box'), 300, 50);
  expect([tracker.getOffset(), count()]).toEqual([[300, 50], 3]);
  await touch([60, 60], [80, 80], [100, 100]);
  expect([tracker.getOffset(), count()]).toEqual([[40, 40], 2]);
  tracker.destroy();
});

test.runIf(inChromium)('only the pointer that has pressed counts', async () => {
  show(box);
  const { tracker, seen } = follow({ el: 'box' });
  await finger.press([60, 60]);
  await finger.move([80, 80]);
  await mouse.move([300, 300], { pressed: false });
  expect(tracker.getOffset()).toEqual([20, 20]);
  await finger.move([90, 80]);
  await finger.release();
  expect([tracker.getOffset(), seen.at(-1)]).toEqual([[30, 20], 'dragend']);
  tracker.destroy();
});

test.runIf(inChromium)('a second finger ends the drag of the first', async () => {
  show(box);
  const { tracker, seen } = follow({ el: 'box' });
  const session = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  const { left, top } = (window.frameElement as Element).getBoundingClientRect();
  const send = (type: string, ...points: [number, number][]) =>
    session.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: points.map(([x, y], id) => ({ x: left + x, y: top + y, id })),
    });
  await send('touchStart', [60, 60]);
  await send('touchMove', [80, 60]);
  expect(tracker.active).toBe(true);
  await send('touchStart', [80, 60], [120, 60]);
  expect([tracker.active, seen.at(-1)]).toEqual([false, 'dragend']);
  await send('touchEnd');
  tracker.destroy();
});

test('a held press starts by itself, and without a tolerance at once', async () => {
  show(box);
  const started: unknown[] = [];
  const press = (type: string) =>
    get('box').dom.dispatchEvent(
      new PointerEvent(type, {
        bubbles: true,
        cancelable: true,
        clientX: 60,
        clientY: 60,
        pointerType: 'mouse',
      }),
    );
  const held = new DragTracker({
    el: 'box',
    autoStart: 30,
    onStart: (event: any) => void started.push(event.type),
  });
  press('pointerdown');
  expect(started).toEqual([]);
  await expect.poll(() => started).toEqual(['mousedown']);
  press('pointerup');
  press('pointerdown');
  press('pointerup');
  await new Promise((done) => setTimeout(done, 50));
  expect(started.length).toBe(1);
  held.destroy();
  const eager = new DragTracker({
    el: 'box',
    tolerance: 0,
    onStart: (event: any) => void started.push(event),
  });
  press('pointerdown');
  expect(started).toEqual(['mousedown', undefined]);
  eager.destroy();
});

test('anybody may be against a press, or end a drag', async () => {
  show(box);
  for (const config of [
    { onBeforeStart: () => false },
    { listeners: { mousedown: () => false } },
    { listeners: { beforedragstart: () => false } },
    { disabled: true },
  ]) {
    const { tracker, seen } = follow(config);
    tracker.initEl('box');
    await drag(get('box'), 30, 0);
    expect([seen.filter((name) => name.startsWith('on')), tracker.mouseIsDown]).toEqual([[], false]);
    tracker.destroy();
  }
  const { tracker, seen } = follow({ el: 'box' });
  tracker.on('mousemove', () => false);
  await drag(get('box'), 30, 0);
  expect(seen.filter((name) => name.startsWith('on'))).toEqual(['onStart', 'onEnd']);
  tracker.destroy();
});

test('the inner one of two trackers takes the press, and destroying it calls the drag off', async () => {
  show(box);
  const outer = follow({ el: 'box' });
  const inner = follow({ el: 'grip' });
  inner.tracker.on('drag', () => inner.tracker.destroy());
  await drag(get('grip'), 30, 0);
  expect([outer.seen, inner.seen.slice(-2)]).toEqual([[], ['onCancel', 'dragend']]);
  outer.tracker.destroy();
});

test('only what takes the press loses its selectable text', () => {
  // Chromium alone says so of what lies in such an element, too.
  const isSelectable = (id: string) => {
    let node: Element | null = get(id).dom;
    while (node && getComputedStyle(node).webkitUserSelect !== 'none') {
      node = node.parentElement;
    }
    return !node;
  };
  const selectable = (config: (grip: any) => object) => {
    const stage = show(`${box}<p id="text">text</p>`);
    const { tracker } = follow({ el: stage, ...config(stage.down('b')) });
    const answer = [isSelectable('grip'), isSelectable('text')];
    tracker.destroy();
    return answer;
  };
  expect(selectable((delegate) => ({ delegate }))).toEqual([false, true]);
  expect(selectable((handle) => ({ handle }))).toEqual([false, true]);
  expect(selectable(() => ({ delegate: 'b' }))).toEqual([true, true]);
  expect(selectable(() => ({}))).toEqual([false, false]);
});

test('positions are kept in a region: the pointer, or all that it drags', async () => {
  show(box);
  const { tracker } = follow({ el: 'box', delegate: 'b', constrainTo: get('stage') });
  get('stage').dom.style.cssText = 'position:absolute;left:0;top:0;width:200px;height:100px';
  const seen: unknown[] = [];
  tracker.on('drag', () => {
    const grip = tracker.startRegion;
    seen.push([
      tracker.getXY('point').map(Math.round),
      [Math.round(grip.right + tracker.getOffset('dragTarget')[0]), tracker.dragTarget.id],
    ]);
  });
  await drag(get('grip'), 400, 0);
  expect(seen.at(-1)).toEqual([
    [200, expect.any(Number)],
    [200, 'grip'],
  ]);
  tracker.destroy();
});

test('a view may go while its splitter is dragged, and leaves nothing behind', async () => {
  show('<p><iframe></iframe></p><div id="view"></div>');
  const items = [{ flex: 1 }, { flex: 1, split: true }].map((item) => ({ wtype: 'component', ...item }));
  const view: any = new Container({
    renderTo: 'view',
    width: 405,
    height: 50,
    layout: { type: 'hbox', align: 'stretch' },
    items,
  } as never);
  const { splitter } = view.items.last();
  splitter.tracker.on('drag', () => view.destroy());
  await drag(splitter.el, 40, 0);
  expect([view.destroyed, document.querySelectorAll('.w-mask, .w-resizable-overlay').length]).toEqual([
    true,
    0,
  ]);
});
