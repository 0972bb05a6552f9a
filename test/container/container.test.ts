import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Action,
  Component,
  ComponentManager,
  type ComponentOptions,
  Container,
  type ContainerOptions,
  Dova,
  define,
  type Item,
  type Layouts,
  Monitor,
} from '../../src';

declare module '../../src/component/widgets' {
  interface Widgets {
    testfield: { type: Component; options: ComponentOptions };
    testkey: { type: Component; options: ComponentOptions };
    testbar: { type: Container; options: ContainerOptions };
  }
}

const ids = (container: any) => container.items.items.map((each: any) => each.itemId).join(' ');
const item = (itemId: string, more: object = {}): Item => ({
  wtype: 'component',
  itemId,
  html: itemId,
  ...more,
});

test('items come, move and go, with events that can stop them', () => {
  const box = new Container({
    renderTo: document.body,
    defaultType: 'component',
    defaults: { cls: 'given', flex: 1 },
    items: [{ itemId: 'a', html: 'a', flex: 2 }, null, item('b')],
  });
  const seen: string[] = [];
  for (const name of ['add', 'remove', 'childmove']) {
    box.on(name, (_box: unknown, each: any) => void seen.push(`${name} ${each.itemId}`));
  }
  expect([box.down('#a').flex, box.down('#b').flex, box.down('#b').hasCls('given')]).toEqual([2, 1, true]);
  expect(box.add([item('c')]).length).toBe(1);
  const d = box.add(0, item('d'));
  expect([ids(box), box.el.dom.textContent]).toEqual(['d a b c', 'dabc']);
  box.move(d, 10);
  box.moveBefore(d, box.down('#b'));
  expect([ids(box), box.el.dom.textContent]).toEqual(['a d b c', 'adbc']);
  box.on('beforeremove', (_box: unknown, each: any) => each.itemId !== 'a');
  box.remove('a');
  const kept = box.remove('d', false);
  box.remove('b');
  expect([ids(box), kept.destroyed, kept.el.dom.isConnected]).toEqual(['a c', false, false]);
  box.add(kept);
  expect(box.el.dom.textContent).toBe('acd');
  expect(seen).toEqual(['add c', 'add d', 'childmove d', 'childmove d', 'remove d', 'remove b', 'add d']);
  expect(box.removeAll().length).toBe(2);
  expect(ids(box)).toBe('a');
});

test('an item added to another container leaves the first', () => {
  const [from, to] = [new Container({ items: [item('x')] }), new Container({ renderTo: document.body })];
  const x = from.down('#x');
  to.add(x);
  expect([from.items.length, x.ownerCt, to.el.dom.textContent]).toEqual([0, to, 'x']);
  // Where somebody is against that, it stays.
  to.on('beforeremove', () => false);
  from.add(x);
  expect([from.items.length, x.ownerCt, to.el.dom.textContent]).toEqual([0, to, 'x']);
});

test('two items with one item id both stay, and both go', () => {
  const box = new Container({ renderTo: document.body, items: [item('x'), item('x')] });
  expect(box.items.length).toBe(2);
  const nodes = box.items.items.map((each: any) => each.el.dom);
  box.destroy();
  expect(nodes.some((node: Node) => node.isConnected)).toBe(false);
});

test('one layout run sizes a nested tree, and the content sizes its containers', () => {
  const box = new Container({
    renderTo: document.body,
    width: 300,
    padding: 10,
    border: 1,
    style: { borderStyle: 'solid' },
    items: [
      item('a', { height: 40 }),
      {
        wtype: 'container',
        itemId: 'inner',
        items: [item('b', { height: 20, margin: 5 }), item('c', { width: 100, height: 30 })],
      },
    ],
  });
  const sizes = Object.fromEntries(
    ['#a', '#inner', '#b', '#c'].map((id) => [id, Object.values(box.down(id).getSize()).join('x')]),
  );
  expect(sizes).toEqual({ '#a': '278x40', '#inner': '278x60', '#b': '268x20', '#c': '100x30' });
  expect(box.getHeight()).toBe(122);
  expect(box.layoutCounter).toBe(1);
  box.down('#c').setHeight(50);
  expect([box.getHeight(), box.down('#inner').getHeight()]).toEqual([142, 80]);
});

test('suspended layouts wait, and one run follows them', () => {
  const box = new Container({ renderTo: document.body, items: [item('a')] });
  const before = box.layoutCounter;
  Dova.batchLayouts(() => {
    box.add(item('b'));
    box.add(item('c'));
    box.down('#a').setHeight(33);
  });
  expect([box.layoutCounter - before, box.down('#a').getHeight()]).toEqual([1, 33]);
});

test('a handler that throws in a layout leaves the page able to lay out', () => {
  const box = new Component({ renderTo: document.body, width: 100, height: 10 });
  box.on(
    'resize',
    () => {
      throw new Error('no');
    },
    null,
    { single: true },
  );
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  box.setWidth(150);
  expect(reported).toHaveBeenCalledOnce();
  reported.mockRestore();
  box.setWidth(200);
  expect(box.getWidth()).toBe(200);
});

test('layouts that handlers ask for join the run, and those without end are cut off', () => {
  const box = new Component({ renderTo: document.body, width: 100, height: 10 });
  box.on('resize', () => void (box.getWidth() < 110 && box.setWidth(box.getWidth() + 1)));
  box.setWidth(105);
  expect(box.getWidth()).toBe(110);
});

test('scrolling content gets its room, less the scroll bar', () => {
  const box = new Container({
    renderTo: document.body,
    width: 200,
    height: 100,
    scrollable: 'y',
    items: [item('a', { height: 60 }), item('b', { height: 60 })],
  });
  const { width } = Dova.getScrollbarSize();
  expect(box.down('#a').getWidth()).toBe(200 - width);
  box.setScrollY(15);
  expect(box.el.dom.scrollTop).toBe(15);
  box.down('#b').hide();
  expect(box.down('#a').getWidth()).toBe(200);
});

test('a disabled container takes its fields along, and gives back those it took', () => {
  define('Test.Field', {
    extend: 'Dova.Component',
    wtype: 'testfield',
    isFormField: true,
    autoEl: 'input',
    maskOnDisable: true,
  });
  const box = new Container({
    renderTo: document.body,
    items: [
      { wtype: 'testfield', itemId: 'a' },
      { wtype: 'testfield', itemId: 'b', disabled: true },
    ],
  });
  box.disable();
  expect([box.down('#a').disabled, box.down('#b').disabled]).toEqual([true, true]);
  box.enable();
  expect([box.down('#a').disabled, box.down('#b').disabled]).toEqual([false, true]);
});

test('actions change all components made from them', () => {
  define('Test.Push', {
    extend: 'Dova.Component',
    wtype: 'testpush',
    setText(this: any, text: string) {
      this.update(text);
    },
  });
  const save = new Action({ text: 'Save' });
  const box = new Container({
    renderTo: document.body,
    actions: { save },
    defaultActionType: 'testpush',
    items: ['@save'],
  });
  expect(() => box.add('@print')).toThrow('no action named "print"');
  save.setText('Saved');
  expect(box.el.dom.textContent).toBe('Saved');
  save.setHidden(true);
  expect(box.items.first().hidden).toBe(true);
  const glyphs: string[] = [];
  for (const name of ['setIconGlyph', 'setGlyph']) {
    save.addComponent({ on() {}, [name]: (glyph: string) => void glyphs.push(`${name} ${glyph}`) });
  }
  save.setIconGlyph('x');
  expect(glyphs).toEqual(['setIconGlyph x', 'setGlyph x']);
});

test('an action is found from the menus of buttons, too', () => {
  const view = new Container({
    actions: { save: { text: 'Save' } },
    items: [{ wtype: 'button', menu: [{ text: 'More', menu: ['@save'] }] }],
  });
  expect(view.down('button').menu.items.first().menu.items.first().text).toBe('Save');
  view.destroy();
});

test('a container may read texts among its items as it likes', () => {
  define('Test.Line', {
    extend: 'Dova.container.Container',
    defaults: { cls: 'given' },
    lookupComponent(this: any, item: any) {
      return this.callParent([item === '-' ? { wtype: 'component', autoEl: 'hr' } : item]);
    },
  });
  const line = Dova.create('Test.Line', {
    renderTo: document.body,
    items: [{ wtype: 'component', itemId: 'a' }, '-'],
  });
  expect([line.down('#a').hasCls('given'), line.items.last().el.dom.tagName]).toEqual([true, 'HR']);
});

test('a monitor tells of matching components at any depth, as they come and go', () => {
  const seen: string[] = [];
  const box = new Container({
    items: [{ wtype: 'panel', itemId: 'deep', items: [item('a', { isField: true })] }],
  });
  const monitor = new Monitor({
    selector: '[isField]',
    addHandler: (each: any) => void seen.push(`+${each.itemId}`),
    removeHandler: (each: any) => void seen.push(`-${each.itemId}`),
    invalidateHandler: () => void seen.push('!'),
  });
  monitor.bind(box);
  box.down('#deep').addDocked(item('b', { isField: true }));
  box.add({ wtype: 'container', itemId: 'late', items: [item('c', { isField: true })] });
  expect(monitor.getItems().length).toBe(3);
  box.remove('deep', false);
  expect(seen).toEqual(['+a', '+b', '+c', '-b', '-a', '!']);
  box.destroy();
  expect(seen.length).toBe(6);
});

test('arrow keys move among the children of a focusable container, and Tab leaves it', async () => {
  define('Test.Key', {
    extend: 'Dova.Component',
    wtype: 'testkey',
    autoEl: 'button',
    focusable: true,
    tabIndex: 0,
  });
  define('Test.Bar', {
    extend: 'Dova.container.Container',
    wtype: 'testbar',
    mixins: { focusablecontainer: 'Dova.util.FocusableContainer' },
    defaultType: 'testkey',
  });
  const view = new Container({
    renderTo: document.body,
    items: [
      { wtype: 'testkey', itemId: 'before' },
      {
        wtype: 'testbar',
        itemId: 'bar',
        items: [{ itemId: 'a', disabled: true }, { itemId: 'b' }, { itemId: 'c' }],
      },
      { wtype: 'testkey', itemId: 'after' },
    ],
  });
  const active = () => ComponentManager.getActiveComponent()?.itemId;
  view.down('#before').focus();
  await userEvent.tab();
  expect(active()).toBe('b');
  await userEvent.keyboard('{ArrowRight}');
  expect(active()).toBe('c');
  await userEvent.keyboard('{ArrowRight}');
  expect(active()).toBe('b');
  await userEvent.keyboard('{ArrowLeft}');
  await userEvent.tab();
  expect(active()).toBe('after');
  await userEvent.tab({ shift: true });
  expect(active()).toBe('c');
  view.down('#c').disable();
  expect(active()).toBe('bar');
  await userEvent.keyboard('{ArrowLeft}');
  expect(active()).toBe('b');
});

test('a disabled container keeps the focus from others until it is enabled', () => {
  const field = (itemId: string) => item(itemId, { focusable: true, tabIndex: 0 });
  const view = new Container({
    renderTo: document.body,
    items: [field('before'), { wtype: 'container', itemId: 'inner', items: [field('a'), field('b')] }],
  });
  view.down('#b').focus();
  view.down('#inner').disable();
  expect(view.query('component').some(({ hasFocus }: any) => hasFocus)).toBe(false);
  view.down('#inner').enable();
  expect(view.down('#b').hasFocus).toBe(true);
});

const places = (view: any) =>
  view.items.items.map((each: any) =>
    each.hidden ? 'hidden' : [...each.el.getOffsetsTo(view.el), each.getWidth(), each.getHeight()],
  );

test('a container shows the same whether it began with its layout or changed to it', () => {
  const layouts: (keyof Layouts)[] = [
    'hbox',
    'vbox',
    'auto',
    'fit',
    'column',
    'anchor',
    'absolute',
    'table',
    'form',
    'border',
    'card',
    'center',
  ];
  const make = (layout: keyof Layouts) =>
    new Container({
      renderTo: document.body,
      width: 300,
      height: 100,
      layout,
      tabGuard: true,
      items: [item('a', { region: 'center', x: 20, y: 10 }), item('b', { region: 'west', width: 50 })],
    });
  const expected = new Map(layouts.map((layout) => [layout, places(make(layout))]));
  for (const from of layouts.filter((layout) => layout !== 'card')) {
    for (const to of layouts) {
      const view = make(from);
      view.setLayout(to);
      expect(places(view), `${from} to ${to}`).toEqual(expected.get(to));
      view.destroy();
    }
  }
});

test('an item takes the size that its new container gives it', () => {
  const line = new Container({
    renderTo: document.body,
    width: 300,
    layout: 'hbox',
    items: [item('a', { flex: 1 })],
  });
  const plain = new Container({ renderTo: document.body, width: 500 });
  const moved = line.down('#a');
  plain.add(moved);
  expect(moved.getWidth()).toBe(500);
  line.add(moved);
  expect(moved.getWidth()).toBe(300);
});

test('an item that fills its container keeps its limits', () => {
  const view = new Container({ renderTo: document.body, width: 500, items: [item('a', { maxWidth: 80 })] });
  const a = view.down('#a');
  expect([a.getWidth(), a.lastBox.width]).toEqual([80, 80]);
  a.setMaxWidth(null);
  expect(a.getWidth()).toBe(500);
});
