import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component, Container, WindowManager, ZIndexManager } from '../../src';

const zIndex = (component: any) => Number(component.el.dom.style.zIndex);

const floater = (itemId: string, more: object = {}): any =>
  new Container({
    floating: true,
    itemId,
    width: 100,
    height: 50,
    html: itemId,
    defaultType: 'component',
    ...more,
  });

const order = (manager: any) => {
  const ids: string[] = [];
  manager.eachBottomUp((each: any) => void ids.push(each.itemId));
  return ids.join(' ');
};

test('some stay on top, and what floats for another component lies above that one only', () => {
  const [a, b, tip] = [floater('a'), floater('b'), floater('tip', { alwaysOnTop: true })];
  tip.show();
  a.show();
  b.show();
  expect(order(WindowManager)).toBe('a b tip');
  const child = a.add({ floating: true, itemId: 'child', html: 'child' });
  child.show();
  expect([order(WindowManager), order(a.floatingDescendants), zIndex(child) > zIndex(a)]).toEqual([
    'b a tip',
    'child',
    true,
  ]);
  expect(zIndex(tip)).toBeGreaterThan(zIndex(child));
  b.toFront();
  expect([zIndex(b) > zIndex(child), order(WindowManager)]).toEqual([true, 'a b tip']);
  child.toFront();
  b.toBack();
  expect(order(WindowManager)).toBe('b a tip');
  tip.setAlwaysOnTop(false);
  b.setAlwaysOnTop(2);
  expect(order(WindowManager)).toBe('tip a b');
});

test('a manager that goes takes the visible ones along, the others find another', () => {
  const owner = floater('owner');
  owner.show();
  const manager = new ZIndexManager(owner);
  const [shown, hidden] = [floater('shown'), floater('hidden')];
  for (const each of [shown, hidden]) {
    each.show();
    manager.register(each);
  }
  hidden.hide();
  manager.destroy();
  expect([shown.destroyed, hidden.destroyed, hidden.zIndexManager]).toEqual([true, false, null]);
  hidden.show();
  expect(WindowManager.getActive() === hidden).toBe(true);
  owner.toFront();
  hidden.toFront();
  expect(zIndex(hidden) > zIndex(owner)).toBe(true);

  const field = owner.add({ html: 'field' });
  const picker = new Component({ floating: true, ownerCmp: field, html: 'pick' });
  picker.show();
  picker.hide();
  owner.destroy();
  picker.show();
  expect(WindowManager.getActive() === picker).toBe(true);
});

test('the whole stack can go out of sight for a while, or for good', () => {
  const [a, b] = [floater('a'), floater('b', { focusable: true, tabIndex: 0 })];
  a.show();
  b.show();
  expect(document.activeElement).toBe(b.el.dom);
  WindowManager.hide();
  expect([a.el.isVisible(), b.el.isVisible()]).toEqual([false, false]);
  WindowManager.show();
  expect([a.el.isVisible(), b.el.isVisible(), document.activeElement]).toEqual([true, true, b.el.dom]);
  WindowManager.hideAll();
  expect([a.isVisible(), b.isVisible(), WindowManager.getActive()]).toEqual([false, false, null]);
  a.show();
  expect(order(WindowManager)).toBe('a');
});

test('a press beside a modal component calls the method that it names', async () => {
  let vetoes = true;
  const dialog = floater('dialog', {
    modal: true,
    x: 200,
    y: 100,
    maskClickAction: 'hide',
    listeners: { maskclick: () => !vetoes },
  });
  dialog.show();
  const { dom } = WindowManager.mask;
  await userEvent.click(dom, { position: { x: 5, y: 5 } });
  expect(dialog.isVisible()).toBe(true);
  vetoes = false;
  await userEvent.click(dom, { position: { x: 5, y: 5 } });
  expect([dialog.isVisible(), WindowManager.mask.isVisible()]).toEqual([false, false]);
});

test('an aligned component follows its target while that scrolls, and is cut off with it', async () => {
  const view = new Container({
    renderTo: document.body,
    width: 200,
    height: 100,
    scrollable: true,
    defaultType: 'component',
    items: [{ height: 60 }, { itemId: 'target', height: 20, html: 'target' }, { height: 400 }],
  });
  const menu = new Component({ floating: true, shadow: false, width: 50, height: 60, html: 'menu' });
  menu.showBy(view.down('#target'), 'tl-bl');
  const target = view.down('#target').el;
  expect(menu.getY()).toBe(target.getBottom());
  view.setScrollY(30);
  await expect.poll(() => menu.getY()).toBe(target.getBottom());
  expect(menu.el.dom.style.clipPath).toBe('');
  view.setScrollY(75);
  await expect.poll(() => menu.getY()).toBe(target.getBottom());
  expect(menu.el.dom.style.clipPath).not.toBe('');
  view.setScrollY(0);
  await expect.poll(() => menu.el.dom.style.clipPath).toBe('');
  view.destroy();
  menu.doRealign();
  expect(menu.alignListeners).toBe(null);
});

test('centering a hidden component waits until it is shown', () => {
  const a = floater('a', { x: 0, y: 0 });
  a.show();
  a.hide();
  a.center();
  a.show();
  expect(a.getXY()).toEqual([Math.round((document.body.clientWidth - 100) / 2), expect.any(Number)]);
});
