import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type DovaEvent, GlobalEvents, get, getDoc } from '../../src';

function show(markup: string): any {
  document.body.innerHTML = `<div id="stage">${markup}</div>`;
  return get('stage');
}

afterEach(() => {
  get('stage')?.destroy();
  document.body.innerHTML = '';
});

test('a press reaches listeners under the name they asked for, from within', async () => {
  const stage = show('<button id="b"><i>x</i></button>');
  const seen: string[] = [];
  const note = (name: string) => (event: DovaEvent, target: Element) =>
    void seen.push(
      `${name} ${event.type} ${event.parentEvent?.type} ${target.tagName} ${(event.currentTarget as Element).id}`,
    );
  stage.on('mousedown', note('stage'));
  stage.on('mousedown', note('first'), null, { capture: true });
  get('b').on('mousedown', note('button'));
  get('b').on('click', (event: DovaEvent) => seen.push(`${event.type} ${event.pointerType}`));
  await userEvent.click(document.querySelector('i') as Element);
  expect(seen).toEqual([
    'first mousedown pointerdown I stage',
    'button mousedown pointerdown I b',
    'stage mousedown pointerdown I stage',
    'click mouse',
  ]);
});

test('stopping a translated event stops it for all, and the page still hears of the press, once', async () => {
  const stage = show('<button id="b">x</button>');
  let outer = 0;
  let global = 0;
  stage.on('mousedown', () => outer++);
  get('b').on('mousedown', (event: DovaEvent) => void event.stopEvent().stopPropagation());
  const handle = GlobalEvents.on('mousedown', () => global++, null, { destroyable: true });
  await userEvent.click(get('b').dom);
  expect([outer, global]).toEqual([0, 1]);
  await userEvent.click(stage.dom);
  expect([outer, global]).toEqual([1, 2]);
  handle?.destroy();
});

test('delegates, direct listeners, removal by the name given, handles', async () => {
  const stage = show('<ul><li id="a"><i>1</i></li><li id="b">2</li></ul>');
  const seen: string[] = [];
  const onItem = (_event: unknown, item: Element) => void seen.push(item.id);
  const direct = () => void seen.push('direct');
  stage.on('click', onItem, null, { delegate: 'li' });
  stage.on('mousedown', direct, null, { delegated: false });
  await userEvent.click(document.querySelector('i') as Element);
  expect(seen).toEqual(['direct', 'a']);
  stage.un('mousedown', direct);
  stage.un('click', onItem);
  await userEvent.click(get('b').dom);
  expect(seen.length).toBe(2);
  expect(stage.hasListeners.click ?? 0).toBe(0);
});

test('a listener on the document can keep a wheel from scrolling', async () => {
  const stage = show('<div style="height:3000px">long</div>');
  const handle = getDoc().on('mousewheel', (event: DovaEvent) => event.preventDefault(), null, {
    destroyable: true,
  });
  const wheel = new WheelEvent('wheel', { deltaY: 100, bubbles: true, cancelable: true });
  stage.dom.dispatchEvent(wheel);
  expect(wheel.defaultPrevented).toBe(true);
  handle.destroy();
});

test('an element tells of its new size, and of the first time it can be seen', async () => {
  const stage = show('<div id="box" style="width:100px;height:10px;display:none"></div>');
  const box = get('box');
  const seen: string[] = [];
  box.on({
    painted: () => seen.push('painted'),
    resize: (_el: unknown, size: any) => seen.push(`${size.width}`),
  });
  await new Promise(requestAnimationFrame);
  box.setDisplayed('block');
  await expect.poll(() => seen[0]).toBe('painted');
  box.setWidth(70);
  await expect.poll(() => seen.at(-1)).toBe('70');
  expect(stage.dom).toBeTruthy();
});

test('focus tells whom it leaves, enters and moves in; moves made meanwhile follow whole', async () => {
  show('<div id="a"><input id="x"></div><div id="b"><input id="y"><input id="z"></div>');
  const seen: string[] = [];
  for (const id of ['stage', 'a', 'b']) {
    for (const type of ['focusenter', 'focusleave', 'focusmove']) {
      get(id).on(type, (event: DovaEvent) => void seen.push(`${id} ${type.slice(5)} ${event.target.id}`));
    }
  }
  const focused: string[] = [];
  const handle = GlobalEvents.on('focus', ({ toElement }: any) => void focused.push(toElement.id), null, {
    destroyable: true,
  });
  get('x').focus();
  seen.length = 0;
  get('a').on('focusleave', () => void get('z').focus(), null, { single: true });
  await userEvent.tab();
  expect(seen).toEqual(['a leave x', 'b enter y', 'stage move y', 'b move z', 'stage move z']);
  expect(focused).toEqual(['x', 'y', 'z']);
  expect(document.activeElement?.id).toBe('z');
  handle?.destroy();
});

test('a focusleave that is stopped keeps the rest quiet', () => {
  show('<input id="x"><input id="y">');
  get('x').focus();
  let heard = 0;
  get('x').on('focusleave', (event: DovaEvent) => void event.stopPropagation());
  get('y').on('focusenter', () => heard++);
  get('y').focus();
  expect(heard).toBe(0);
});
