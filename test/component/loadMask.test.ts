import { expect, test } from 'vitest';
import { Component, ComponentManager, Container, Dova, get, LoadMask } from '../../src';

const zIndex = (component: any) => Number(component.el.dom.style.zIndex);

const makeStore = (): any =>
  Dova.create('Dova.data.Store', { fields: ['a'], proxy: { type: 'ajax', url: 'never' } });

test('a mask lies over the whole page where its owner names no place, and follows it', () => {
  const box = new Component({
    renderTo: document.body,
    width: 200,
    height: 100,
    html: 'x',
    style: 'margin:20px',
  });
  const mask = box.setLoading(true);
  const cover = () => {
    const { left, top, width, height } = mask.el.dom.getBoundingClientRect();
    return [left, top, width, height];
  };
  const own = () => {
    const { left, top, width, height } = box.el.dom.getBoundingClientRect();
    return [left, top, width, height];
  };
  expect(cover()).toEqual(own());
  box.setSize(150, 50);
  expect(cover()).toEqual(own());
  const said = ['aria-valuetext', 'aria-label'].map((name) => mask.el.dom.getAttribute(name));
  expect([mask.el.dom.textContent, ...said]).toEqual(['Loading...', 'Loading...', 'Loading...']);
});

test('a mask stays just above a floating owner, whoever comes forward', () => {
  const make = (x: number) => new Component({ floating: true, x, y: 0, width: 100, height: 50, html: 'w' });
  const [a, b] = [make(0), make(200)];
  a.show();
  b.show();
  const mask = a.setLoading(true);
  expect(zIndex(mask)).toBe(zIndex(a) + 1);
  a.toFront();
  expect(zIndex(mask)).toBe(zIndex(a) + 1);
  b.toFront();
  expect([zIndex(mask), zIndex(mask) < zIndex(b)]).toEqual([zIndex(a) + 1, true]);
  a.setPosition(30, 40);
  expect(mask.el.getXY()).toEqual([30, 40]);
});

test('a mask shows while a store loads, unless its owner is hidden', () => {
  const view = new Container({
    renderTo: document.body,
    items: [{ wtype: 'component', itemId: 'list', width: 100, height: 50 }],
  });
  const list = view.down('#list');
  const store = makeStore();
  const mask = new LoadMask({ target: list, store });
  store.fireEvent('beforeload', store);
  expect(mask.isVisible()).toBe(true);
  store.fireEvent('load', store);
  expect(mask.isVisible()).toBe(false);
  view.hide();
  store.fireEvent('beforeload', store);
  expect(mask.isVisible()).toBe(false);
  view.show();
  expect(mask.isVisible()).toBe(true);
  view.hide();
  store.fireEvent('load', store);
  view.show();
  expect(mask.isVisible()).toBe(false);
  mask.destroy();
  store.destroy();
});

test('a load that somebody is against shows no mask', () => {
  const list = new Component({ renderTo: document.body, width: 100, height: 50 });
  const store = makeStore();
  const mask = new LoadMask({ target: list, store });
  store.on('beforeload', () => false);
  store.fireEvent('beforeload', store);
  expect(mask.isVisible()).toBe(false);
  mask.destroy();
  store.destroy();
});

test('the focus comes back to the owner after the load, whether the mask hides or goes', () => {
  for (const end of ['hide', 'destroy']) {
    const box = new Component({
      renderTo: document.body,
      autoEl: 'button',
      html: 'x',
      focusable: true,
      width: 100,
      height: 30,
      maskElement: undefined,
    });
    box.el.dom.setAttribute('aria-describedby', 'help');
    box.focus();
    const mask = box.setLoading(true);
    expect([ComponentManager.getActiveComponent(), box.el.dom.getAttribute('aria-describedby')]).toEqual([
      mask,
      mask.id,
    ]);
    mask[end]();
    expect(
      [
        document.activeElement === box.el.dom,
        box.el.isTabbable(),
        box.el.dom.getAttribute('aria-describedby'),
      ],
      end,
    ).toEqual([true, true, 'help']);
    box.destroy();
  }
});

test('a mask gives back the tab stops that it took, no others, and asks for no layout', () => {
  const rows: any = new Component({
    renderTo: document.body,
    width: 200,
    height: 100,
    focusable: true,
    html: '<a href="#">one</a>',
  });
  const mask = rows.setLoading(true);
  rows.el.dom.insertAdjacentHTML('beforeend', '<p><a href="#">two</a></p>');
  const [one, two] = [...rows.el.dom.querySelectorAll('a')].map((node) => get(node));
  // Whoever renders rows may keep their links from Tab until people go into them.
  get(two.dom.parentNode).saveTabbableState();
  expect([one.isTabbable(), two.isTabbable()]).toEqual([false, false]);
  rows.setLoading(false);
  expect([one.isTabbable(), two.isTabbable()]).toEqual([true, false]);
  get(two.dom.parentNode).restoreTabbableState();
  expect(two.isTabbable()).toBe(true);
  expect(mask.componentLayoutCounter).toBe(0);
});

test('an element can have a mask, too', () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="plain" style="height:50px">x</div>');
  const plain = get('plain');
  const mask = new LoadMask({ target: plain, msg: 'Wait' });
  expect(plain.isMasked()).toBe(false);
  mask.show();
  expect(plain.isMasked()).toBe(true);
  mask.destroy();
  expect([plain.isMasked(), plain.dom.textContent]).toEqual([false, 'x']);
  plain.destroy();
});
