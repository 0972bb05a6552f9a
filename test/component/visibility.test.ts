import { expect, test } from 'vitest';
import { Component, Container, Dova, define, type Item, Panel } from '../../src';

const item = (itemId: string, more: object = {}): Item => ({
  wtype: 'component',
  itemId,
  html: itemId,
  ...more,
});

const box = (itemId: string, items: Item[], more: object = {}): Item => ({
  wtype: 'container',
  itemId,
  items,
  ...more,
});

/** Which components below take no input, because something covers them or they are switched off. */
const closed = (view: any): string[] =>
  view
    .query('[isFormField]')
    .filter(({ el }: any) => {
      const { left, top, width, height } = el.dom.getBoundingClientRect();
      const hit = document.elementFromPoint(left + width / 2, top + height / 2);
      return hit !== el.dom || el.dom.disabled;
    })
    .map((each: any) => each.itemId);

test('a floating component waits for its hidden owners, and hiding it calls the showing off', () => {
  const seen: string[] = [];
  const owner = new Container({ renderTo: document.body, hidden: true, items: [item('a')] });
  const picker = owner.add({
    wtype: 'component',
    floating: true,
    html: 'pick',
    listeners: { beforeshow: () => void seen.push('beforeshow'), show: () => void seen.push('show') },
  });
  picker.show(null, () => void seen.push('callback'));
  expect([seen, picker.rendered]).toEqual([[], false]);
  owner.show();
  expect(seen).toEqual(['beforeshow', 'callback', 'show']);
  owner.hide();
  expect(picker.isVisible()).toBe(false);
  picker.hide();
  owner.show();
  expect(picker.isVisible()).toBe(false);
});

test('an owner that hides takes a floating component along even if a listener is against it', () => {
  const owner = new Container({ renderTo: document.body, items: [item('a')] });
  const picker = owner.add({ wtype: 'component', floating: true, listeners: { beforehide: () => false } });
  picker.show();
  picker.hide();
  expect(picker.isVisible()).toBe(true);
  owner.hide();
  expect(picker.isVisible()).toBe(false);
  owner.show();
  expect(picker.isVisible()).toBe(true);
});

test('a floating component that its container has let go can be shown again', () => {
  const owner = new Container({ renderTo: document.body, items: [item('a')] });
  const picker: any = owner.add({ wtype: 'component', floating: true, html: 'pick' });
  picker.show();
  for (const hides of [false, true]) {
    if (hides) {
      picker.hide();
    }
    owner.remove(picker, false);
    picker.show();
    expect([picker.el.dom.isConnected, picker.el.isVisible()]).toEqual([true, true]);
    owner.add(picker);
  }
});

test('only floating components that show, or wait, listen to what happens to their owners', () => {
  const count = () => Dova.GlobalEvents.events.collapse?.list.length ?? 0;
  const before = count();
  const owner = new Container({ renderTo: document.body, items: [item('a')] });
  const picker: any = owner.add({ wtype: 'component', floating: true, html: 'pick' });
  const counts: number[] = [];
  for (const step of [
    () => picker.show(),
    () => picker.hide(),
    () => picker.show(),
    () => owner.hide(),
    () => picker.hide(),
    () => owner.show(),
    () => picker.setHiddenState(false),
    () => picker.setHiddenState(true),
  ]) {
    step();
    counts.push(count() - before);
  }
  expect(counts).toEqual([1, 0, 1, 1, 1, 0, 1, 0]);
  owner.hide();
  picker.show();
  expect(picker.isVisible()).toBe(false);
  owner.show();
  expect(picker.isVisible()).toBe(true);
});

test('who is hidden by an owner: collapsed ones count, but not for what stays visible in them', () => {
  const view = new Container({
    renderTo: document.body,
    items: [
      box('outer', [
        box('inner', [item('a'), item('tool', { collapseImmune: true })], { height: 50, width: 90 }),
      ]),
    ],
  });
  const visible = () => ['#a', '#tool'].map((each) => view.down(each).isVisible(true));
  expect(visible()).toEqual([true, true]);
  view.hide();
  expect(visible()).toEqual([false, false]);
  view.show();
  expect(visible()).toEqual([true, true]);
  const inner = view.down('#inner');
  inner.collapsed = true;
  inner.getInherited().collapsed = true;
  expect(visible()).toEqual([false, true]);
});

test('what is shown in a component that is no container is hidden with that, but not what floats for it', () => {
  const view = new Component({ renderTo: document.body, html: 'view' });
  const [part, menu] = [false, true].map(
    (floating) => new Component({ renderTo: document.body, ownerCmp: view, floating, html: 'part' }),
  );
  menu?.show();
  view.hide();
  expect([part?.isVisible(true), menu?.isVisible(true)]).toEqual([false, true]);
  part?.destroy();
});

test('a disabled owner closes all below it; those disabled on their own stay so afterwards', () => {
  const view = new Container({
    renderTo: document.body,
    width: 300,
    items: [
      item('a', { isFormField: true }),
      item('b', { isFormField: true }),
      box('inner', [
        item('c', { isFormField: true }),
        { wtype: 'component', autoEl: 'input', itemId: 'd', ...{ isFormField: true } },
      ]),
    ],
  });
  expect(closed(view)).toEqual([]);
  view.disable();
  view.down('#b').disable();
  view.down('#inner').disable();
  expect(closed(view)).toEqual(['a', 'b', 'c', 'd']);
  view.enable();
  expect(closed(view)).toEqual(['b', 'c', 'd']);
  expect(view.query('[disabled]').map((each: any) => each.itemId)).toEqual(['b', 'inner', 'c', 'd']);
  view.down('#inner').enable();
  expect(closed(view)).toEqual(['b']);
  view.down('#b').enable();
  expect(closed(view)).toEqual([]);
  expect(document.querySelectorAll('.w-mask').length).toBe(0);
});

test('a disabled component keeps its cover when it moves to another owner, and loses it when enabled', () => {
  const view = new Container({
    renderTo: document.body,
    width: 300,
    items: [box('one', [item('a', { isFormField: true })]), box('two', [item('z')])],
  });
  const a = view.down('#a');
  view.down('#one').disable();
  a.disable();
  view.down('#two').add(a);
  expect(closed(view)).toEqual(['a']);
  a.enable();
  expect(closed(view)).toEqual([]);
});

test('a component disabled before it is rendered tells nobody, and looks and acts so afterwards', () => {
  const seen: string[] = [];
  const view = new Container({
    renderTo: document.body,
    width: 300,
    items: [
      item('a', {
        disabled: true,
        isFormField: true,
        ariaRole: 'region',
        listeners: { disable: () => void seen.push('x') },
      }),
    ],
  });
  const a = view.down('#a');
  expect([
    a.el.hasCls('w-item-disabled'),
    a.el.dom.getAttribute('aria-disabled'),
    closed(view),
    seen,
  ]).toEqual([true, 'true', ['a'], []]);
  a.disable();
  a.enable();
  a.disable();
  expect(seen).toEqual(['x']);
});

test('an animated component shows and hides by its ghost, and the last wish counts', async () => {
  define('Test.Ghosted', {
    extend: 'Dova.Component',
    ghost(this: any) {
      this.ghosted ??= new Component({ floating: true, shadow: false, width: 10, height: 10 });
      this.ghosted.show();
      this.el.setVisible(false);
      return this.ghosted;
    },
    unghost(this: any, show = true) {
      this.ghosted.hide();
      if (show) {
        this.el.setVisible(true);
      }
    },
  });
  const from = new Component({ renderTo: document.body, html: 'from' });
  const seen: string[] = [];
  const panel = Dova.create('Test.Ghosted', { floating: true, width: 100, height: 50, animateTarget: from });
  panel.on({ show: () => void seen.push('show'), hide: () => void seen.push('hide') });
  panel.show();
  panel.hide();
  await expect.poll(() => seen).toEqual(['hide']);
  expect([panel.hidden, panel.el.isVisible()]).toEqual([true, false]);
  panel.show();
  await expect.poll(() => seen).toEqual(['hide', 'show']);
  expect([panel.hidden, panel.el.isVisible(), panel.ghosted.isVisible()]).toEqual([false, true, false]);
});

test('an error while showing leaves the page able to lay out', () => {
  const broken = new Component({
    floating: true,
    afterRender() {
      throw new Error('no');
    },
  } as object);
  expect(() => broken.show()).toThrow('no');
  const box = new Component({ renderTo: document.body, width: 50, html: 'x' });
  expect(box.getWidth()).toBe(50);
  box.setWidth(70);
  expect([box.getWidth(), Component.layoutSuspendCount]).toEqual([70, 0]);
});

test('what layouts hide and show themselves changes no event but the order of the floating ones', () => {
  const a = new Component({ floating: true, html: 'a' });
  const seen: string[] = [];
  a.show();
  a.on('hide', () => void seen.push('hide'));
  a.setHiddenState(true);
  expect([a.isVisible(), a.zIndexManager?.getActive(), seen]).toEqual([false, null, []]);
  a.setHiddenState(false);
  expect([a.isVisible(), a.zIndexManager?.getActive()]).toEqual([true, a]);
});

test('what is disabled stays covered after a mask, and what is masked after it was disabled', () => {
  const panel: any = new Panel({ renderTo: document.body, height: 100, items: [{ wtype: 'textfield' }] });
  const cover = () => panel.el.dom.querySelector('.w-mask')?.textContent;
  const steps = (...names: ('disable' | 'enable' | 'mask' | 'unmask')[]) =>
    names.map((name) => {
      panel[name](name === 'mask' && 'Saving');
      return cover();
    });
  expect(steps('disable', 'mask', 'unmask', 'enable')).toEqual(['', 'Saving', '', undefined]);
  expect(steps('mask', 'disable', 'enable', 'unmask')).toEqual(['Saving', 'Saving', 'Saving', undefined]);
  expect(panel.el.findTabbableElements().length).toBe(1);
});
