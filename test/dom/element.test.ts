import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Dova, DovaElement, fly, GlobalEvents, get, getBody, Layer, Offset, Region } from '../../src';
import { elementCache } from '../../src/dom/nodeRecords';
import { parseAlignment } from '../../src/dom/Region';
import { show } from '../support/stage';

test('a node has one wrapper, found by node, id or wrapper', () => {
  const stage = show('<p id="constructor">one</p><form id="f"><input name="id"></form>');
  expect(get(stage.dom)).toBe(stage);
  expect(get('constructor').dom.textContent).toBe('one');
  expect(get('f').id).toBe('f');
  expect(get('nowhere')).toBe(null);
  expect(fly(stage.dom)).toBe(stage);
  expect(fly(stage.dom.firstChild.firstChild)).toBe(null);
});

test('a wrapper that has lost its id to another leaves that one alone', () => {
  const old = get(show('<i id="x"></i>').dom.firstChild);
  old.dom.remove();
  document.body.insertAdjacentHTML('beforeend', '<b id="x"></b>');
  const fresh = get('x');
  expect(fresh).not.toBe(old);
  old.collect();
  expect(elementCache.x).toBe(fresh);
  fresh.destroy();
  expect(elementCache.x).toBeUndefined();
});

test('a node that gets another id keeps its wrapper, with its listeners', () => {
  const p = get(show('<p id="x"></p>').dom.firstChild);
  const seen: string[] = [];
  p.on('click', () => seen.push('first'));
  p.dom.id = 'y';
  get('y').on('click', () => seen.push('second'));
  p.dom.click();
  expect([seen, get('y') === p, 'x' in elementCache]).toEqual([['first', 'second'], true, false]);
});

test('destroying an element that holds the focus survives a handler that removes it too', () => {
  const stage = show('<div id="box"><input id="in"></div>');
  const box = get('box');
  get('in').focus();
  box.dom.addEventListener('focusout', () => box.dom.remove());
  box.destroy();
  expect(stage.dom.innerHTML).toBe('');
  expect(box.destroyed).toBe(true);
});

test('classes are written once, whoever changes them', () => {
  const stage = show('<p class="a b"></p>');
  const p = get(stage.dom.firstChild);
  p.addCls(['b', 'c']).removeCls('a').replaceCls('c', 'd e').toggleCls('f', 1).toggleCls('f', 0);
  expect(p.dom.className).toBe('b d e');
  expect(p.hasCls('constructor')).toBe(false);
  p.dom.classList.add('mine');
  expect(p.addCls('g').dom.className).toBe('b d e mine g');
  p.dom.className = 'z';
  expect([p.hasCls('z'), p.hasCls('b')]).toEqual([true, false]);
});

test('sizes, boxes and styles', () => {
  const stage = show(
    '<div id="b" style="position:absolute;left:10px;top:20px;width:100px;height:50px;padding:3px 4px;border:1px solid"></div>',
  );
  const box = get('b');
  stage.setStyle({ position: 'absolute', left: '5px', top: '7px' });
  expect(box.getBox()).toEqual({ x: 15, y: 27, width: 110, height: 58, right: 125, bottom: 85 });
  expect(box.getSize(true)).toEqual({ width: 100, height: 50 });
  expect(box.getBorderPadding()).toEqual({ beforeX: 5, afterX: 5, beforeY: 4, afterY: 4 });
  expect(box.getLocalXY()).toEqual([10, 20]);
  // As animations leave it: the browser rounds these a little.
  box.setStyle({ left: '13.299px', top: '41.777px' });
  box.setXY([100, 100]);
  expect([box.getXY(), box.dom.style.left]).toEqual([[100, 100], '95px']);
  box.setBox({ x: 30, y: 30, width: 20 });
  expect(box.getWidth()).toBe(30);
  expect(box.setHeight(null).dom.style.height).toBe('');
  expect(box.getOffsetsTo(stage)).toEqual([25, 23]);
  expect(box.getStyle(['padding-top', 'border-left-width'])).toEqual({
    'padding-top': '3px',
    'border-left-width': '1px',
  });
  box.setStyle('--gap', 3);
  expect([box.getStyle('--gap'), box.dom.style.getPropertyValue('--gap')]).toEqual(['3', '3']);
  box.setStyle('box-sizing', 'border-box').setVertical(90);
  expect(box.setSize(60, 90).getSize()).toEqual({ width: 60, height: 90 });
  box.setHorizontal();
  expect(box.getSize()).toEqual({ width: 90, height: 60 });
});

test.each([
  ['tl-bl', [100, 120], 'below, left edges in line'],
  ['tr-br', [150, 120], 'below, right edges in line'],
  ['l-r', [200, 95], 'to the right'],
  ['c-c', [125, 95], 'over it'],
])('alignTo %s puts the element %3$s', (position, expected) => {
  show(
    '<div id="t" style="position:absolute;left:100px;top:100px;width:100px;height:20px"></div>' +
      '<div id="m" style="position:absolute;width:50px;height:30px"></div>',
  );
  expect(get('m').alignTo('t', position).getXY()).toEqual(expected);
});

test.each<[string, Region, string, object]>([
  ['under a wide target in its own middle', new Region(0, 800, 20, 0), 'tl-bl', { x: 45, y: 28 }],
  ['under a narrow target in the middle of that', new Region(0, 40, 20, 20), 'tl-bl', { x: 25, y: 28 }],
  ['on the corner nearest to a point beside it', new Region(0, 300, 20, 300), 'tl-bl', { x: 300, y: 28 }],
  ['beside a high target', new Region(0, 20, 400, 0), 'l-r', { x: 28, y: 195 }],
])('the arrow of an aligned region stands %s', (_case, target, align, anchor) => {
  const region = new Region(0, 100, 50, 0);
  const options = { align: parseAlignment(align), target };
  expect(region.alignTo({ ...options, anchorSize: [10, 8] }).anchor).toMatchObject(anchor);
  expect(region.alignTo({ ...options, anchorSize: new Offset(10, 8) }).anchor).toMatchObject(anchor);
});

test('an aligned element goes to the other side when there is no room, and keeps the target free', () => {
  show(
    '<div id="t" style="position:fixed;left:100px;bottom:10px;width:100px;height:20px"></div>' +
      '<div id="m" style="position:absolute;width:50px;height:60px"></div>',
  );
  const [menu, target] = [get('m'), get('t')];
  menu.alignTo(target, 'tl-bl?');
  expect(menu.getBottom()).toBe(target.getTop());
});

test('showing and hiding in each way', () => {
  const p = get(show('<p style="display:inline">x</p>').dom.firstChild);
  expect(p.hide().isVisible()).toBe(false);
  expect(p.dom.style.visibility).toBe('hidden');
  p.show().setVisibilityMode(DovaElement.DISPLAY);
  expect(p.hide().dom.style.display).toBe('none');
  expect(p.show().dom.style.display).toBe('inline');
  expect(p.hide('offsets').hasCls('w-hidden-offsets')).toBe(true);
  expect(p.show().isVisible(true)).toBe(true);
  for (const way of ['show', 'fadeIn'] as const) {
    const made = getBody().appendChild(DovaElement.create({ text: 'x', hidden: true }));
    expect([made.isVisible(), made[way]().isVisible()]).toEqual([false, true]);
    made.destroy();
  }
});

test('a show ends a hide that is under way, and each element has its own', async () => {
  const stage = show('<p>x</p><p>y</p>');
  const [first, second] = stage.dom.children;
  const called: string[] = [];
  const look = () => [first, second].map((node) => [fly(node).isVisible(), fly(node).getStyle('opacity')]);
  fly(first).hide({ duration: 30, callback: () => called.push('hidden') });
  fly(second).hide({ duration: 30, callback: () => called.push('hidden') });
  fly(first).show();
  expect([called.length, look()[0]]).toEqual([1, [true, '1']]);
  await expect.poll(() => called.length).toBe(2);
  expect(look()).toEqual([
    [true, '1'],
    [false, '1'],
  ]);
});

test('a mask covers the content and takes it out of the tab order, for each owner in turn', async () => {
  const stage = show('<button id="a">a</button><button id="b" tabindex="3">b</button>');
  stage.mask('Loading');
  stage.mask();
  expect(stage.isMasked()).toBe(true);
  expect(stage.findTabbableElements()).toEqual([]);
  stage.unmask();
  expect(get('a').isTabbable()).toBe(false);
  stage.unmask();
  expect(stage.findTabbableElements().map(({ id }: Element) => id)).toEqual(['a', 'b']);
  stage.saveTabbableState();
  stage.unmask();
  expect(get('a').isTabbable()).toBe(false);
  stage.restoreTabbableState();
  expect(get('b').dom.tabIndex).toBe(3);
});

test('clicks arrive on what has taken the place of covered content', () => {
  const stage = show('<i>old</i>');
  const clicked: string[] = [];
  stage.on('click', (_event: unknown, node: HTMLElement) => void clicked.push(node.id), null, {
    delegate: 'li',
  });
  stage.mask('Loading');
  stage.setHtml('<li id="new">new</li>');
  stage.unmask();
  get('new').dom.click();
  expect([clicked, stage.dom.className]).toEqual([['new'], '']);
});

test('a layer takes over the node of another wrapper and carries a shadow', () => {
  const old = get(show('<div id="l" style="width:40px;height:30px"></div>').dom.firstChild);
  const layer = new Layer({ shadow: true, hideMode: 'offsets' }, old.dom);
  expect([old.dom, get('l')]).toEqual([null, layer]);
  expect(layer.shadow?.el.getSize()).toEqual({ width: 40, height: 30 });
  layer.setSize(60, 30);
  expect(layer.shadow?.el.getWidth()).toBe(60);
  for (const move of [
    () => layer.setXY([20, 30]),
    () => layer.setBox({ x: 70, y: 40, width: 50, height: 20 }),
  ]) {
    move();
    expect(layer.shadow?.el.getXY()).toEqual(layer.getXY());
  }
  layer.hide();
  expect([layer.shadow?.el, layer.hasCls('w-hidden-offsets')]).toEqual([null, true]);
});

test('an anchored element follows the window until it or its target goes', () => {
  const stage = show('<div id="t">t</div><i></i><i></i>');
  const [m, other] = stage.query('i');
  const before = GlobalEvents.hasListeners.resize ?? 0;
  m.id = 'm';
  fly(m).anchorTo(get('t'), 'tl-bl');
  fly(other).addCls('other');
  expect(GlobalEvents.hasListeners.resize).toBe(before + 1);
  get('t').setHeight(50);
  GlobalEvents.fireEvent('resize');
  expect([get('m').getY(), other.style.top]).toEqual([get('t').getBottom(), '']);
  const { top } = m.style;
  get('t').destroy();
  GlobalEvents.fireEvent('resize');
  expect(m.style.top).toBe(top);
  get('m').collect();
  expect(GlobalEvents.hasListeners.resize ?? 0).toBe(before);
});

test('text selection stops at what is not selectable', async () => {
  show('<p class="w-unselectable">no <b class="w-selectable">yes</b></p>');
  const allowed = (selector: string) => {
    const text = document.querySelector(selector)?.firstChild as Text;
    return text.dispatchEvent(new Event('selectstart', { bubbles: true, cancelable: true }));
  };
  expect([allowed('p'), allowed('b')]).toEqual([false, true]);
  expect(getBody().hasCls('w-body')).toBe(true);
  expect(Dova.getScrollbarSize().width).toBeGreaterThan(0);
  await userEvent.click(document.body);
});
