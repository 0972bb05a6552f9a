import { afterEach, expect, test, vi } from 'vitest';
import { server, userEvent } from 'vitest/browser';
import { Dova, type DovaEvent, Glyph, get, getBody, getDoc, TouchAction } from '../../src';
import { inChromium } from '../support/browser';
import { touch } from '../support/touch';

function show(markup: string): any {
  document.body.innerHTML = `<div id="stage" style="position:absolute;left:20px;top:20px">${markup}</div>`;
  return get('stage');
}

afterEach(() => {
  vi.useRealTimers();
  get('stage')?.destroy();
});

test('the body tells style sheets of the browser', () => {
  const body = getBody();
  const engines = { chromium: ['w-chrome', 'w-webkit'], firefox: ['w-gecko'], webkit: ['w-webkit'] };
  expect(
    ['w-body', 'w-desktop', 'w-chrome', 'w-webkit', 'w-ie', 'w-gecko'].filter((cls) => body.hasCls(cls)),
  ).toEqual(['w-body', 'w-desktop', ...engines[server.browser as keyof typeof engines]]);
  expect(body.hasCls('w-touch')).toBe(Dova.supports.Touch);
});

test('text can be selected where it is said to be selectable, and in fields', async () => {
  // The styles allow all of it, so that only the guard is at work.
  show(`<style>#stage, #stage * { user-select: text !important }</style>
    <div class="w-unselectable"><span id="no">never</span><div id="yes" class="w-selectable" style="width:max-content">always</div>
    <input id="field" value="typed"></div><p id="plain">plain</p>`);
  const selected: Record<string, string> = {};
  for (const id of ['no', 'yes', 'field', 'plain']) {
    await userEvent.dblClick(get(id).dom);
    selected[id] = String(getSelection()).trim();
    getSelection()?.removeAllRanges();
  }
  expect(selected).toEqual({ no: '', yes: 'always', field: 'typed', plain: 'plain' });
});

test('behaviours listen on all elements of a selector', async () => {
  show('<a class="more" title="a@b">1</a> <a class="more">2</a>');
  const seen: string[] = [];
  const listen = (event: DovaEvent) => void seen.push(event.target.textContent);
  Dova.addBehaviors({ 'a.more@click': listen, 'a[title="a@b"]@click': listen.bind(null), nothing: listen });
  for (const node of document.querySelectorAll('a')) {
    await userEvent.click(node);
  }
  expect(seen).toEqual(['1', '1', '2']);
});

test('classes follow the pointer, the press and the focus, unless a test says no', async () => {
  const stage = show('<button id="b">b</button><button id="no">no</button>');
  const b = get('b').addClsOnOver('over').addClsOnClick('down').addClsOnFocus('focus');
  const no = get('no').addClsOnOver('over', () => false);
  const pressed: boolean[] = [];
  getDoc().on('click', () => void pressed.push(b.hasCls('down')), null, { single: true });
  b.on('mousedown', () => void pressed.push(b.hasCls('down')));
  await userEvent.click(b.dom);
  expect([pressed, b.dom.className]).toEqual([[true, false], 'over focus']);
  await userEvent.hover(no.dom);
  no.focus();
  expect([b.dom.className, no.dom.className]).toEqual(['', '']);
  expect(stage.dom.contains(no.dom)).toBe(true);
});

test('a pointer that comes back in time has not left', async () => {
  show('<button id="b">b</button><button id="c">c</button>');
  const left = vi.fn();
  const listeners = get('b').monitorMouseLeave(100, left);
  await userEvent.hover(get('b').dom);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const leave = () => get('b').dom.dispatchEvent(new PointerEvent('pointerleave'));
  const enter = () => get('b').dom.dispatchEvent(new PointerEvent('pointerenter'));
  leave();
  vi.advanceTimersByTime(90);
  enter();
  vi.advanceTimersByTime(200);
  expect(left).not.toHaveBeenCalled();
  leave();
  vi.advanceTimersByTime(100);
  expect(left).toHaveBeenCalledOnce();
  get('b').un(listeners);
  leave();
  vi.advanceTimersByTime(100);
  expect(left).toHaveBeenCalledOnce();
});

test('swallowed events reach nobody above', async () => {
  const stage = show('<input id="in">');
  const seen: string[] = [];
  for (const name of ['keydown', 'keypress', 'keyup']) {
    stage.on(name, () => void seen.push(name));
  }
  get('in').swallowEvent('keydown').swallowEvent(['keypress'], true);
  get('in').focus();
  await userEvent.keyboard('x');
  expect([seen, get('in').dom.value]).toEqual([['keyup'], '']);
});

test.runIf(inChromium)('an element says which touch gestures the browser may take', async () => {
  const stage = show('<div id="t" style="width:100px;height:100px"></div><div style="height:3000px"></div>');
  const t = get('t');
  const { style } = t.dom;
  expect(TouchAction.get(t)).toBe(null);
  t.setTouchAction({ panX: false });
  expect(TouchAction.get(t)).toEqual({ panX: false, panY: true, pinchZoom: true, doubleTapZoom: true });
  expect(style.touchAction).toBe('pan-y pinch-zoom');
  // The browser has no word for the one gesture that is left here.
  t.setTouchAction(8);
  expect(style.touchAction).toBe('none');

  const moves: string[] = [];
  for (const name of ['touchmove', 'touchcancel']) {
    stage.on(name, (event: DovaEvent) => void moves.push(event.type));
  }
  const swipe = async () => {
    moves.length = 0;
    await touch([50, 110], [50, 80]);
    return moves.at(-1);
  };
  expect(await swipe()).toBe('touchmove');
  t.setTouchAction({});
  expect([style.touchAction, TouchAction.get(t)]).toEqual(['', null]);
  expect(await swipe()).toBe('touchcancel');
  window.scrollTo(0, 0);
});

test.each<[given: string | number, codepoint: number, family: string | undefined]>([
  ['f101@Icons', 0xf101, 'Icons'],
  ['65', 65, 'Default'],
  [66, 66, 'Default'],
  ['x', 120, 'Default'],
])('the glyph %s', (given, codepoint, family) => {
  Dova.setGlyphFontFamily('Default');
  const glyph = new Glyph(given);
  expect([glyph.character, glyph.getStyle()]).toEqual([
    String.fromCodePoint(codepoint),
    { 'font-family': family },
  ]);
  expect([glyph.isEqual(Glyph.fly(given)), Glyph.fly(glyph)]).toEqual([true, glyph]);
});
