/*
 * Checks how floating components stack, find their place, take and return the focus, and follow
 * the pointer, and goes on to load masks, saved state and widgets. `floater` makes a component of
 * a fixed size that is not on the page until it is shown. The stack with its one modal mask
 * belongs to the shared `WindowManager`, and the state provider to the shared `StateManager`, so
 * the test that swaps the provider puts the old one back.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Component,
  ComponentManager,
  Container,
  Dova,
  define,
  get,
  StateManager,
  WindowManager,
} from '../../src';
import { drag } from '../support/mouse';

/**
 * The element can take the focus itself because of its `tabIndex`. What is passed in `more` comes
 * last and wins over the defaults, the html included.
 */
const floater = (id: string, more: object = {}) =>
  new Component({
    id,
    floating: true,
    focusable: true,
    tabIndex: 0,
    width: 100,
    height: 50,
    html: id,
    ...more,
  });
/**
 * Made a number because styles are strings, and "9" would compare as greater than "10".
 */
const zIndex = (component: any) => Number(component.el.dom.style.zIndex);

test('floating components stack in the order in which people use them', () => {
  const [a, b] = [floater('a'), floater('b')];
  const seen: string[] = [];
  for (const each of [a, b]) {
    each.on({
      activate: () => void seen.push(`+${each.id}`),
      deactivate: () => void seen.push(`-${each.id}`),
    });
  }
  a.show();
  b.show();
  // Neighbours in the stack are 10 apart, which leaves room for what belongs to a component, such
  // as the mask just beneath it.
  expect(zIndex(b) - zIndex(a)).toBe(10);
  a.toFront();
  expect([zIndex(a) > zIndex(b), WindowManager.getActive()]).toEqual([true, a]);
  // Already in front, so nothing changes: the answer is false, and the list of events below has no
  // entry for it.
  expect(WindowManager.bringToFront(a)).toBe(false);
  a.hide();
  expect(WindowManager.getActive()).toBe(b);
  // Showing a gives +a, showing b gives -a +b, bringing a forward gives -b +a, and hiding a gives
  // -a +b. The old one is always told before the new one.
  expect(seen).toEqual(['+a', '-a', '+b', '-b', '+a', '-a', '+b']);
});

test('a component without a place comes to the middle, with its shadow', () => {
  const a = floater('a');
  a.show();
  const { x, y, width, height } = a.el.getBox();
  // Halves are rounded: in a window 1001 wide, a width of 100 leaves 901, and 450.5 becomes 451.
  expect([x, y]).toEqual([
    Math.round((window.innerWidth - width) / 2),
    Math.round((window.innerHeight - height) / 2),
  ]);
  expect(a.el.shadow?.el.getWidth()).toBe(100);
});

test('a modal component covers the page and keeps Tab inside', async () => {
  document.body.insertAdjacentHTML('beforeend', '<button id="page">page</button>');
  const page = get('page');
  page.focus();
  const dialog = floater('dialog', { modal: true, html: '<button id="ok">OK</button>' });
  dialog.show();
  const { mask } = WindowManager;
  // Four below the dialog but above a component one step of 10 further down, so the mask covers
  // everything but the dialog.
  expect(Number(mask.dom.style.zIndex)).toBe(zIndex(dialog) - 4);
  expect([mask.isVisible(), page.isTabbable(), get('ok').isTabbable()]).toEqual([true, false, true]);
  // The dialog itself gets the focus, not the button inside it.
  expect(document.activeElement).toBe(dialog.el.dom);
  dialog.hide();
  expect([mask.isVisible(), page.isTabbable(), document.activeElement?.id]).toEqual([false, true, 'page']);
  page.destroy();
});

test('a dialog gives the focus back when it is hidden or destroyed', () => {
  const opener = new Component({ renderTo: document.body, autoEl: 'button', html: 'Open' });
  const dialog = new Container({
    floating: true,
    modal: true,
    width: 100,
    height: 50,
    items: [{ wtype: 'component', autoEl: 'input', focusable: true, itemId: 'field' }],
  });
  // Both rounds use the same dialog, so hiding has to come first.
  for (const end of ['hide', 'destroy'] as const) {
    opener.el.focus();
    dialog.show();
    // Moves the focus on within the dialog; the way back still has to lead to the opener and not
    // to the place focused before this.
    dialog.down('#field').focus();
    dialog[end]();
    expect(document.activeElement, end).toBe(opener.el.dom);
  }
});

test('the last one to move a component decides on its place', async () => {
  const target = new Component({ renderTo: document.body, html: 'target', width: 100, height: 20 });
  const a = floater('a', { draggable: true });
  // Showing again works out the place anew, which tells whether the last placement was remembered
  // or an older one comes back.
  const placeAgain = () => {
    a.hide();
    a.show();
    return a.getXY();
  };
  a.showBy(target, 'tl-bl');
  // With 'tl-bl' the top left corner of the component meets the bottom left corner of the target,
  // which is 20 high.
  const beside = target.getXY()[1] + 20;
  expect(placeAgain()[1]).toBe(beside);
  a.hide();
  // Centering is overruled by the `showAt` that follows, and the earlier alignment must not come
  // back either.
  a.center();
  a.showAt(50, 60);
  expect([a.getXY(), placeAgain()]).toEqual([
    [50, 60],
    [50, 60],
  ]);
  a.alignTo(target, 'tl-bl');
  const [x, y] = a.getXY();
  // Dragging counts as a placement too: without that, showing the component again would put it
  // back beside the target.
  await drag(a.el, 80, 90);
  expect([a.getXY(), placeAgain()]).toEqual([
    [x + 80, y + 90],
    [x + 80, y + 90],
  ]);
});

test('what floats for a component hides and shows with it', () => {
  const owner = new Container({
    renderTo: document.body,
    items: [{ wtype: 'component', itemId: 'in', html: 'x' }],
  });
  // Being floating, the new item is placed on its own and not laid out in its owner, but it still
  // shares the owner's visibility.
  const picker = owner.add({ wtype: 'component', floating: true, html: 'pick' });
  picker.show();
  picker.alignTo(owner.down('#in'), 'tl-bl');
  expect(picker.getY()).toBe(owner.down('#in').el.getBottom());
  owner.hide();
  expect(picker.isVisible()).toBe(false);
  owner.show();
  expect(picker.isVisible()).toBe(true);
});

test('a press on a component brings it to the front', async () => {
  // They lie side by side, a from 0 to 100 and b from 200 on, so a can be pressed although b is in
  // front.
  const [a, b] = [floater('a', { x: 0, y: 0 }), floater('b', { x: 200, y: 0 })];
  a.show();
  b.show();
  await userEvent.click(a.el.dom);
  expect(WindowManager.getActive()).toBe(a);
  expect(ComponentManager.getActiveComponent()).toBe(a);
});

test('a draggable component follows the pointer, inside its region', async () => {
  const a = floater('a', { x: 10, y: 10, draggable: true, constrain: true });
  a.show();
  // After the press, events go to the body by default, so the drag has to follow moves that don't
  // hit the component. `buttons: 1` says that the main button is held.
  const press = (type: string, x: number, y: number, target: EventTarget = document.body) =>
    target.dispatchEvent(
      new PointerEvent(type, {
        bubbles: true,
        cancelable: true,
        clientX: x,
        clientY: y,
        buttons: 1,
        pointerType: 'mouse',
      }),
    );
  press('pointerdown', 20, 20, a.el.dom);
  press('pointermove', 60, 50);
  // Pressed 10 to the right of and below the corner, so the pointer at 60, 50 puts the corner at
  // 50, 40.
  expect(a.getXY()).toEqual([50, 40]);
  press('pointermove', -100, 50);
  press('pointerup', -100, 50);
  // Without the constraint x would be -100 - 10 = -110; it stops at the edge of the page instead.
  expect(a.getXY()).toEqual([0, 40]);
});

test('whoever has a component move hears when it is there, in each way', async () => {
  const component = floater('a', { x: 0, y: 0 });
  component.show();
  const seen: string[] = [];
  const note = (text: string) => () => void seen.push(text);
  component.on('move', note('move'));
  component.setPosition(40, 30, {
    duration: 20,
    callback: note('callback'),
    listeners: { afteranimate: note('end') },
  });
  // The three arrive in no order that is promised here, so they are sorted before the comparison,
  // and the poll waits until all are in.
  await expect.poll(() => seen.sort()).toEqual(['callback', 'end', 'move']);
  expect(component.getXY()).toEqual([40, 30]);
});

test('a load mask covers its component with a message, and gives everything back', () => {
  const box = new Component({
    renderTo: document.body,
    width: 200,
    height: 100,
    html: '<a href="#" id="f">x</a>',
  });
  const field = get('f');
  field.focus();
  const mask = box.setLoading('Wait');
  expect([mask.isVisible(), mask.el.dom.textContent, field.isTabbable()]).toEqual([true, 'Wait', false]);
  // The focused link lies under the mask, so the focus moves to the mask.
  expect([box.el.dom.getAttribute('aria-busy'), document.activeElement]).toEqual(['true', mask.el.dom]);
  // A second call changes the message on the mask that is there and doesn't lay another over it.
  expect(box.setLoading('Longer')).toBe(mask);
  box.setLoading(false);
  expect([mask.isVisible(), field.isTabbable(), box.isMasked()]).toEqual([false, true, false]);
  box.mask();
  // The load mask is already hidden, so hiding it again must not give Tab back while the other
  // mask still covers the box.
  mask.hide();
  expect(field.isTabbable()).toBe(false);
});

test('state comes back with the component of the same id, but no markup or methods', async () => {
  const saved: Record<string, any> = {};
  const provider = StateManager.getProvider();
  StateManager.setProvider({
    get: (name: string) => saved[name],
    set: (name: string, value: any) => void (saved[name] = value),
  } as any);
  const make = () =>
    new Component({
      id: 'kept',
      stateful: { width: true },
      saveDelay: 0,
      renderTo: document.body,
      width: 100,
    });
  const first = make();
  first.setWidth(150);
  first.destroy();
  // Only `width` is named as stateful, so nothing else is saved.
  expect(saved.kept).toEqual({ width: 150 });
  // Keys that are not stateful come back with the saved state. They have to be passed over, so the
  // element stays empty and `show` stays a method, while the saved width of 150 wins over the
  // configured 100.
  Object.assign(saved.kept, { html: '<b>planted</b>', show: 'broken' });
  const second = make();
  expect([second.getWidth(), second.el.dom.innerHTML, typeof second.show]).toEqual([150, '', 'function']);
  StateManager.setProvider(provider);
});

test('a widget that goes leaves no element behind', () => {
  // Compared with the count from before, because the cache may hold entries that have nothing to
  // do with these widgets.
  const count = () => Object.keys(Dova.cache).length;
  const before = count();
  for (const config of [{ wtype: 'progress', text: 'x' }, { wtype: 'treelist' }, { wtype: 'sliderwidget' }]) {
    Dova.widget({ ...config, renderTo: document.body } as any).destroy();
  }
  expect(count()).toBe(before);
});

test('a widget is in the document from the start and lives among components', () => {
  define('Test.Meter', {
    extend: 'Dova.Widget',
    cachedConfig: { baseCls: 'meter', barCls: 'full' },
    config: { value: 0 },
    element: {
      reference: 'element',
      children: [{ reference: 'bar', cls: 'bar', listeners: { click: 'onBar' } }],
    },
    // Gets the old class as well as the new one, so that the bar doesn't collect both.
    updateBarCls(this: any, cls: string, old?: string) {
      this.bar.replaceCls(old, cls);
    },
    updateValue(this: any, value: number) {
      this.bar.setStyle('width', `${value}%`);
    },
    onBar(this: any) {
      this.clicked = true;
    },
  });
  const box = new Container({
    renderTo: document.body,
    width: 200,
    items: [{ wclass: 'Test.Meter', itemId: 'm', height: 20, ...{ value: 30 } }],
  });
  const meter = box.down('#m');
  expect([
    meter.el.dom.parentNode.closest(`#${box.id}`) === box.el.dom,
    meter.bar.dom.style.width,
    box.getHeight(),
  ]).toEqual([true, '30%', 20]);
  meter.bar.dom.click();
  expect(meter.clicked).toBe(true);
  const other: any = Dova.create('Test.Meter', { baseCls: 'gauge', barCls: 'empty' });
  // Made after one with other classes, to show that those don't leak into the defaults of the next
  // instance.
  const third: any = Dova.create('Test.Meter', { renderTo: document.body });
  expect(
    [meter, other, third].map(({ el, bar }) => `${el.dom.className.split(' ')[0]} ${bar.dom.className}`),
  ).toEqual(['meter bar full', 'gauge bar empty', 'meter bar full']);
  third.bar.dom.click();
  // Each instance has a bar with an id of its own, so a press on one must not reach another.
  expect([third.clicked, other.clicked, third.bar.dom.id === other.bar.dom.id]).toEqual([
    true,
    undefined,
    false,
  ]);
  meter.destroy();
  // Its container has to forget a widget that is destroyed directly.
  expect(box.items.length).toBe(0);
  const row = new Container({
    renderTo: document.body,
    width: 200,
    layout: 'hbox',
    items: [
      { wclass: 'Test.Meter', width: 50 },
      { wtype: 'component', flex: 1 },
    ],
  });
  row.items.first().setWidth(80);
  // The flexible item takes what is left of 200: first 150 beside a width of 50, then 120 beside
  // 80. A widget that gets another width therefore has to set off the layout of its container.
  expect(row.items.last().getWidth()).toBe(120);
});
