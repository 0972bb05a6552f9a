/*
 * Checks toasts from sliding in to being destroyed: where they stand, how they stack, how wide
 * they get, and what keeps or dismisses them. Most tests use still, which makes a toast without
 * animation or timer at the lower right unless told otherwise, so that positions can be compared
 * at once through topOf. Where pointer and delay work together, the clock is stopped and time is
 * passed by hand.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Component, Dova, Toast, type ToastOptions, toast, WindowManager } from '../../src';
import { clock } from '../support/clock';
import { mouse } from '../support/pointer';

const still = (options: Partial<ToastOptions> = {}): any =>
  toast({ html: 'Saved', animate: false, autoClose: false, align: 'br', ...options });
const topOf = (each: any) => each.el.dom.getBoundingClientRect().top;

test('a toast slides in, stays a while and fades, without ever having the focus', async () => {
  clock.stop();
  const field = new Component({ renderTo: document.body, autoEl: 'input', focusable: true });
  field.el.focus();
  const each = Dova.toast('Order 1 is <b>saved</b>.', 'Orders', 'br', 'w-icon-success');
  Object.assign(each, { slideInDuration: 100, hideDuration: 50, autoCloseDelay: 1000 });
  const seen: string[] = [];
  each.on({ hide: () => void seen.push('hide'), close: () => void seen.push('close') });
  expect([each.body.dom.textContent, each.title, each.el.dom.getAttribute('role')]).toEqual([
    'Order 1 is saved.',
    'Orders',
    'alert',
  ]);
  // It comes from below, and the page doesn't get longer by that.
  expect(topOf(each)).toBeGreaterThanOrEqual(innerHeight - 10);
  expect(document.documentElement.scrollHeight).toBeLessThanOrEqual(innerHeight);
  // The toast comes to rest 10 pixels above the lower edge: with a page of 700 and a toast of 50
  // that is 640.
  await expect.poll(() => topOf(each)).toBe(innerHeight - 10 - each.getHeight());
  await expect.poll(() => each.destroyed).toBe(true);
  expect([seen, document.activeElement]).toEqual([['hide', 'close'], field.el.dom]);
});

test('toasts of one place stand one behind the other, and close up when one goes', () => {
  const [first, second, third] = [still(), still(), still()];
  const other = still({ align: 'tl' });
  const tops = [first, second, third].map(topOf);
  // The toasts are equally high, so their upper edges are one height and the gap of 6 apart. The
  // one at the upper left belongs to another stack and doesn't count.
  expect(tops[0] - tops[1]).toBe(first.getHeight() + 6);
  expect(topOf(other)).toBe(10);
  second.close();
  expect([second.destroyed, topOf(first), topOf(third)]).toEqual([true, tops[0], tops[1]]);
  first.update('Saved<br>again');
  // The second line makes the first toast higher. Its lower edge stays in place, so it grows
  // upwards and pushes the third up with it.
  expect([topOf(first) + first.getHeight(), topOf(first) - topOf(third)]).toEqual([
    innerHeight - 10,
    third.getHeight() + 6,
  ]);
  first.setTitle('Orders');
  expect([topOf(first) + first.getHeight(), topOf(first) - topOf(third)]).toEqual([
    innerHeight - 10,
    third.getHeight() + 6,
  ]);
  first.destroy();
  expect(topOf(third)).toBe(tops[0]);
});

test('a toast stays in sight when the window gets smaller', async () => {
  const { innerWidth: width, innerHeight: height } = window;
  const [first, second] = [still(), still()];
  await page.viewport(width - 200, height - 200);
  try {
    await expect.poll(() => topOf(first)).toBe(innerHeight - 10 - first.getHeight());
    // Both names are read anew here, after the page has changed. The second toast keeps the gap of
    // 6 to the first and 30 pixels to the right edge.
    expect([topOf(second), second.el.getX()]).toEqual([
      topOf(first) - 6 - second.getHeight(),
      innerWidth - 30 - second.getWidth(),
    ]);
  } finally {
    await page.viewport(width, height);
  }
});

test('a toast stands at its anchor, or at the page when that has gone', () => {
  const anchor = new Component({ renderTo: document.body, width: 400, height: 300 });
  const there = still({ anchor: anchor.id, align: 'tl' });
  expect([there.el.getXY(), anchor.el.getXY()]).toEqual([
    [30, 10],
    [0, 0],
  ]);
  const below = still({ anchor, align: 'tl' });
  anchor.destroy();
  there.close();
  // With its anchor destroyed, the remaining toast moves up to the page's corner once the one
  // before it closes. An id that no component has leads to the page as well.
  expect([below.el.getXY(), still({ anchor: 'nobody', align: 'tl' }).el.getXY()]).toEqual([
    [30, 10],
    [30, 10],
  ]);
  // At the page it stands with the others that do.
  const unseen = still({ anchor: new Component(), align: 'tl' });
  // An anchor that was never rendered also means the page. There the toast for "nobody" already
  // stands, so this one comes below it, after 10, one height and the gap of 6.
  expect(topOf(unseen)).toBe(10 + unseen.getHeight() + 6);
});

test('a toast is as wide as its title, and long texts go on in the next line', () => {
  const titled = still({ html: '1', title: 'No connection' });
  const { textEl } = titled.header.getTitle();
  expect(textEl.dom.scrollWidth).toBeLessThanOrEqual(textEl.dom.clientWidth);
  // An icon takes room from the text, so the height has to be right both with and without one.
  for (const iconCls of [null, 'w-icon-info']) {
    const long = still({ html: 'Saved once more. '.repeat(40), iconCls });
    // The limit is 400, or on a narrow page its width less 30 on either side. A width that is
    // given, like 500 below, goes beyond it.
    expect(long.getWidth()).toBe(Math.min(400, innerWidth - 60));
    expect(long.body.dom.scrollHeight).toBe(long.body.dom.clientHeight);
  }
  expect(still({ width: 500 }).getWidth()).toBe(500);
});

test('the pointer or a click keeps a toast, a press elsewhere hides it', async () => {
  clock.stop();
  const close = { autoClose: true, autoCloseDelay: 1000 };
  const hovered = still(close);
  await mouse.move(hovered.el, { pressed: false });
  // This is longer than the delay of 1000, but the pointer on the toast holds it. As the time is
  // up by then, it goes as soon as the pointer leaves.
  clock.pass(1100);
  expect(!!hovered.destroyed).toBe(false);
  await mouse.move([5, 5], { pressed: false });
  expect(hovered.destroyed).toBe(true);
  const clicked = still({ ...close, stickOnClick: true, closeOnMouseDown: true });
  await mouse.move(clicked.el, { pressed: false });
  clock.pass(1100);
  // Its time is up by now.
  await mouse.press(clicked.body);
  await mouse.release(clicked.body);
  await mouse.move([5, 5], { pressed: false });
  clock.pass(1100);
  // The click has made it stay, so neither the pointer's leaving nor another full delay hides it.
  // A press elsewhere still does, because of closeOnMouseDown.
  expect(!!clicked.destroyed).toBe(false);
  await mouse.press([5, 5]);
  await mouse.release([5, 5]);
  expect(clicked.destroyed).toBe(true);
});

test('a toast that somebody keeps from hiding can be seen again', async () => {
  const each: any = new Toast({ html: 'x', hideDuration: 30, slideInDuration: 10, autoClose: false }).show();
  const refuse = vi.fn(() => false);
  // With destroyable, on returns an object whose destroy takes the listener away again.
  const veto = each.on({ beforehide: refuse, destroyable: true });
  each.hide();
  each.hide();
  await expect.poll(() => refuse.mock.calls.length).toBe(1);
  // The refusal must leave the toast fully opaque, and not faded by the attempt to hide it.
  expect([each.isVisible(), getComputedStyle(each.el.dom).opacity]).toEqual([true, '1']);
  veto.destroy();
  each.hide();
  await expect.poll(() => each.destroyed).toBe(true);
});

test('a toast over a modal window leaves that the active one', () => {
  const window = Dova.Msg.alert('T', 'text');
  const { activeElement } = document;
  const each = still();
  expect([WindowManager.getActive(), document.activeElement]).toEqual([window, activeElement]);
  // The styles are strings, and as text "9" would be greater than "10", so they are compared as
  // numbers.
  expect(Number(each.el.dom.style.zIndex)).toBeGreaterThan(Number(window.el.dom.style.zIndex));
});
