/*
 * Drives real buttons in a browser page and checks what they report, how they look and which
 * attributes they carry. `make` renders its button into the body at once, so input can reach it
 * without further steps. That input comes from `userEvent`, or from dispatched pointer events
 * where a test has to stop between down and up. Handler calls and events are mostly gathered in
 * arrays and compared whole, so their order and number count too. The second half turns to menus:
 * opening, closing, sharing and handing them over.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Button, ButtonManager, Container, Dova, Menu, Toolbar } from '../../src';
import { clock } from '../support/clock';
import { drag } from '../support/mouse';

const make = (options: Record<string, any> = {}) =>
  new Button({ renderTo: document.body, text: 'Save', ...options });

const click = (button: Button, options?: object) => userEvent.click(button.el.dom, options);
/**
 * An absent attribute comes back as null, which tells a removed attribute from an empty one.
 */
const attributes = (element: any, ...names: string[]) => names.map((name) => element.dom.getAttribute(name));

test('a click, Enter and Space run the handler once each, unless a listener is against it', async () => {
  const calls: string[] = [];
  const button = make({
    handler: (each: Button, event?: any) => calls.push(`${each.getText()} ${event?.type}`),
  });
  await click(button);
  // The right button must leave no entry: the list below has a single 'Save click' for these two
  // clicks.
  await click(button, { button: 'right' });
  button.focus();
  // The blank after {Enter} is the Space key, so this one string makes both 'Save keydown'
  // entries.
  await userEvent.keyboard('{Enter} ');
  expect(calls).toEqual(['Save click', 'Save keydown', 'Save keydown']);

  // Returning false holds back the handler, and `single` removes the listener after that one call.
  // The click after it is stopped by the disabled state instead, so the count stays at 3 through
  // both.
  button.on('click', () => false, null, { single: true });
  await click(button);
  button.disable();
  // `force` skips the driver's own checks before a click, so it is the button's state that has to
  // keep the handler from running.
  await click(button, { force: true });
  expect(calls).toHaveLength(3);
  button.enable();
  button.click();
  expect(calls.at(-1)).toBe('Save undefined');
});

test.each(['button', 'tool', 'menuitem'] as const)(
  'without a scope the handler of a %s is called for it',
  async (wtype) => {
    const seen: unknown[] = [];
    function handler(this: unknown) {
      seen.push(this);
    }
    const items = [{ wtype, text: 'Save', type: 'save', handler }] as never;
    const view = new Menu({ renderTo: document.body, floating: false, hidden: false, items });
    await userEvent.click(view.items.first().el.dom);
    expect(seen).toEqual([view.items.first()]);
  },
);

test('text, icon and glyph can change, and the place follows', () => {
  const view = new Container({
    renderTo: document.body,
    layout: 'hbox',
    items: [
      { wtype: 'button', text: 'Go' },
      { wtype: 'component', html: 'next' },
    ],
  });
  // The neighbour is the measure: in an hbox it moves right when the button grows and left when it
  // shrinks, provided the layout runs again.
  const [button, next] = view.items.items;
  const log: unknown[] = [];
  for (const name of ['textchange', 'iconchange', 'glyphchange']) {
    button.on(name, (_button: Button, ...values: unknown[]) => log.push([name, ...values]));
  }
  // Each step comes with the sign of the neighbour's shift. Swapping one icon for another gives 0,
  // as the room for it is there already; the first icon and the removal of the last one change the
  // width.
  const steps: [() => unknown, -1 | 0 | 1][] = [
    [() => button.setText('Go a long way'), 1],
    [() => button.setIconCls('w-icon-add'), 1],
    [() => button.setIconCls('w-icon-edit'), 0],
    [() => button.setGlyph('f101@Icons'), 0],
    [() => button.setIcon('a "b".png'), 0],
    [() => button.setIcon(null), -1],
    [() => button.setText(null), -1],
  ];
  for (const [change, direction] of steps) {
    const before = next.getX();
    change();
    expect(Math.sign(next.getX() - before)).toBe(direction);
  }
  // Text and icon changes give the old value first, glyph changes the new one. Seven steps make
  // eight entries, because setting an image also clears the glyph and reports that before its own
  // change.
  expect(log).toEqual([
    ['textchange', 'Go', 'Go a long way'],
    ['iconchange', '', 'w-icon-add'],
    ['iconchange', 'w-icon-add', 'w-icon-edit'],
    ['glyphchange', 'f101@Icons', null],
    ['glyphchange', null, 'f101@Icons'],
    ['iconchange', '', 'a "b".png'],
    ['iconchange', 'a "b".png', ''],
    ['textchange', 'Go a long way', ''],
  ]);
  expect(button.btnEl.hasCls('w-btn-no-text')).toBe(true);
});

test('images are drawn whatever their address holds, and a glyph in its font', () => {
  // The address holds characters that could end a CSS `url()` early. `\\` in this template is one
  // backslash; the style gives it back escaped as two, and the double quote with a backslash
  // before it.
  const image = make({ icon: `x.png?a="1\\2'3)` });
  expect(image.btnIconEl.dom.style.backgroundImage).toBe(`url("x.png?a=\\"1\\\\2'3)")`);
  // 9731 is the snowman's code point in decimal, and all that follows the @ is the font's name,
  // blank included.
  const glyph = make({ glyph: '9731@Snow Font' });
  expect(glyph.btnIconEl.dom.textContent).toBe('☃');
  // This character takes two code units in a string, so code that took just the first would draw
  // half of it.
  expect(make({ glyph: '🗑' }).btnIconEl.dom.textContent).toBe('🗑');
  expect(glyph.btnIconEl.getStyle('font-family').replaceAll('"', '')).toBe('Snow Font');
});

test('scales are part of the look', () => {
  const button = make({ ui: 'plain' });
  button.setScale('large');
  expect(button.ui).toBe('plain-large');
  expect(button.btnInnerEl.hasCls('w-btn-inner-plain-large')).toBe(true);
  expect(button.btnInnerEl.hasCls('w-btn-inner-plain-small')).toBe(false);
  expect(() => button.setScale('huge')).toThrow('scale must be an allowed scale (small, medium, large)');
  // A look named without a scale keeps the present one, so 'default' ends up as 'default-large'.
  button.setUI('default');
  expect(button.el.hasCls('w-btn-default-large')).toBe(true);
});

test('of a toggle group one button stays pressed', async () => {
  const log: string[] = [];
  const [one, two, three] = ['one', 'two', 'three'].map((text) =>
    make({
      text,
      toggleGroup: 'numbers',
      allowDepress: false,
      pressed: text === 'one',
      listeners: { toggle: (button: Button, pressed: boolean) => log.push(`${button.text} ${pressed}`) },
    }),
  ) as [Button, Button, Button];
  await click(two);
  // This would release the button if `allowDepress` were true. As it is, nothing changes and the
  // log keeps its two entries, the newly pressed button's first.
  await click(two);
  expect(log).toEqual(['two true', 'one false']);
  expect(attributes(two.el, 'aria-pressed')).toEqual(['true']);
  expect(ButtonManager.getPressed('numbers')).toBe(two);

  // `two` refuses to be released, which doesn't keep `three` from being pressed, so both are down
  // afterwards.
  two.on('beforetoggle', () => false);
  three.toggle();
  expect([one, two, three].map(({ pressed }) => pressed)).toEqual([false, true, true]);
  expect(ButtonManager.getPressed('none')).toBe(null);
});

test('bound to a record, a button is pressed where the record says so', () => {
  const view = new Container({
    renderTo: document.body,
    viewModel: { data: { order: null } },
    items: [{ wtype: 'button', text: 'Urgent', enableToggle: true, bind: { pressed: '{order.urgent}' } }],
  });
  const model = view.getViewModel();
  // The empty record comes right after an urgent one, so its false shows that a missing field
  // releases the button and doesn't just leave it as it was.
  const shown = [null, { urgent: 1 }, { urgent: 0 }, { urgent: true }, {}].map((order) => {
    model.set('order', order);
    model.notify();
    return view.down('button').pressed;
  });
  expect(shown).toEqual([false, true, false, true, false]);
});

test('a button looks pressed until the pointer is up, wherever that happens', async () => {
  const button = make();
  const looks: boolean[] = [];
  // The look is noted while the pointer is leaving, in the middle of the drag. After `drag` the
  // pointer is up, and the class is gone again.
  button.on('mouseout', () => looks.push(button.hasCls('w-btn-pressed')));
  await drag(button.el, 200, 200);
  expect(looks).toEqual([true]);
  expect(button.hasCls('w-btn-pressed')).toBe(false);

  button.el.dom.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, button: 0 }));
  expect(button.hasCls('w-btn-pressed')).toBe(true);
  // A cancelled pointer sends no pointerup, so the cancel has to end the pressed look as well,
  // even when it arrives at the document.
  document.dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
  expect(button.hasCls('w-btn-pressed')).toBe(false);
});

test('a link is followed by the browser as long as the button is enabled', async () => {
  // `params` win over `baseParams`, so a is 1 and not 2, and the query goes before the hash.
  const button = make({ href: '#there', hrefTarget: '_self', baseParams: { a: 2, b: 3 }, params: { a: 1 } });
  expect(attributes(button.el, 'href', 'target')).toEqual(['?a=1&b=3#there', '_self']);
  button.disable();
  expect(attributes(button.el, 'href', 'target', 'tabindex')).toEqual([null, null, null]);
  button.enable();
  button.baseParams = null;
  button.setParams(null);
  expect(attributes(button.el, 'href', 'target', 'tabindex')).toEqual(['#there', '_self', '0']);
  await click(button);
  expect(window.location.hash).toBe('#there');
  // Empties the hash that the click has set, without loading the page or adding to its history.
  window.history.replaceState(null, '', '#');

  button.setHref(null);
  expect(button.preventDefault).toBe(true);
  button.setParams({ a: 1 });
  expect(attributes(button.el, 'href')).toEqual([null]);
  // Records may hold what strangers have typed.
  button.setHref('javascript:alert(1)');
  expect(attributes(button.el, 'href')).toEqual([null]);
});

test('repeat clicks again while the button is held', async () => {
  const handler = vi.fn();
  const button = make({ repeat: { delay: 20, interval: 10 }, handler });
  // No pointerup follows until the end of the test, so more than three calls can come only from
  // repeating.
  button.el.dom.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, button: 0 }));
  await expect.poll(() => handler.mock.calls.length).toBeGreaterThan(3);
  document.dispatchEvent(new PointerEvent('pointerup', { bubbles: true, button: 0 }));
});

// ---- Menus

const open = { menu: [{ text: 'a' }] };

/** For a moment after it was hidden a menu takes no click as a wish to see it again. */
const longerThanAClick = 260;

test('the pointer opens and closes the menu, keys go into it', async () => {
  clock.stop();
  const button = make(open);
  const menu = button.getMenu();
  const log: string[] = [];
  button.on({ menushow: () => log.push('show'), menuhide: () => log.push('hide') });
  expect(attributes(button.el, 'aria-haspopup', 'aria-owns')).toEqual(['true', menu.id]);
  await click(button);
  expect(button.hasVisibleMenu()).toBe(true);
  expect(attributes(button.el, 'aria-expanded')).toEqual(['true']);
  await click(button);
  expect(log).toEqual(['show', 'hide']);
  // The second click has just hidden the menu. With the clock stopped, the time until it may be
  // shown again has to be passed by hand.
  clock.pass(longerThanAClick);
  button.focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(menu.containsFocus).toBe(true);
  make().focus();
  expect(menu.isVisible()).toBe(false);
  expect(button.query('menu')).toEqual([menu]);
});

test('a press that closes the menu is not followed by a click that opens it again', async () => {
  const button = make(open);
  button.showMenu();
  // Menus close when anything else is pressed.
  button.el.on('mousedown', () => button.getMenu().hide());
  // The press lasts 300 ms, more than `longerThanAClick`, so the time since hiding can't be what
  // keeps the menu closed. The button has to remember that this very press found it open.
  await click(button, { delay: 300 });
  expect(button.hasVisibleMenu()).toBe(false);
  // The listener hides the menu on this press too, but it was hidden before, so the click counts
  // as a wish to open it.
  await click(button);
  expect(button.hasVisibleMenu()).toBe(true);
});

test('an empty menu is shown only on request', async () => {
  const button = make({ menu: [] });
  await click(button);
  expect(button.hasVisibleMenu()).toBe(false);
  button.showMenu();
  expect(button.hasVisibleMenu()).toBe(true);
});

test('buttons can share a menu, and do without one that is gone', async () => {
  const menu = Dova.menu.Manager.get({ id: 'shared', items: [{ text: 'a' }] });
  const [one, two] = [make({ menu: 'shared' }), make({ menu: 'shared' })];
  await click(one);
  expect(menu.ownerCmp).toBe(one);
  // Gives, for each button, whether it has a visible menu and whether it looks active. With one
  // menu between them, only the button that opened it may say true to either.
  const isOpen = () =>
    [one, two].map((button) => [button.hasVisibleMenu(), button.hasCls('w-btn-menu-active')].join());
  expect(isOpen()).toEqual(['true,true', 'false,false']);
  await click(two);
  expect(isOpen()).toEqual(['false,false', 'true,true']);
  // The shared menu goes with this button, although `two` was the last to show it. After its next
  // click `two` has dropped the menu, along with its aria attributes and arrow.
  one.destroy();
  await click(two);
  expect(two.getMenu()).toBe(null);
  expect(attributes(two.el, 'aria-haspopup', 'aria-owns')).toEqual([null, null]);
  expect(two.btnWrap.hasCls('w-btn-arrow')).toBe(false);
  expect(() => make({ menu: 'unknown' })).toThrow('No menu has the id "unknown"');
});

test('a menu can be handed back to its button', () => {
  const button = make(open);
  const menu = button.getMenu();
  // The old menu and the new one are the same here, so clearing away the old one would destroy the
  // menu being set.
  button.setMenu(menu);
  expect([menu.destroyed, menu.ownerCmp, button.getMenu()]).toEqual([false, button, menu]);
  // The false keeps the menu alive: it loses its owner but isn't destroyed.
  button.setMenu(null, false);
  expect([menu.destroyed, menu.ownerCmp]).toEqual([false, null]);
});

test.each([
  ['an icon above the text', { iconCls: 'w-icon-add', iconAlign: 'top' }],
  ['two lines', { text: 'Save<br>all' }],
  ['an arrow below', { wtype: 'splitbutton', arrowAlign: 'bottom', menu: [] }],
])('a button is as high as what it shows, and so is its bar: %s', (_name, options) => {
  const bar: any = new Toolbar({ renderTo: document.body, items: [{ text: 'Save', ...options } as object] });
  const [button] = bar.items.items;
  const bottomOf = ({ dom }: any) => dom.getBoundingClientRect().bottom;
  // Where there is no arrow element the wrap is measured in its place. The lowest edge of the
  // three must still lie within the button.
  const bottoms = [button.btnInnerEl, button.btnIconEl, button.arrowEl ?? button.btnWrap].map(bottomOf);
  expect(Math.max(...bottoms)).toBeLessThanOrEqual(bottomOf(button.el));
  expect(bottomOf(button.el)).toBeLessThan(bottomOf(bar.el));
  // `scrollHeight` would exceed the height if the text ran over, so equal numbers mean that both
  // lines of 'Save<br>all' fit.
  expect(button.btnInnerEl.dom.scrollHeight).toBe(button.btnInnerEl.getHeight());
});

test('the pointer over the arrow is told apart', async () => {
  const button = make({ ...open, width: 200 });
  const log: string[] = [];
  button.on({ menutriggerover: () => log.push('over'), menutriggerout: () => log.push('out') });
  // Of the 200 pixels, 150 lies before the arrow and 190 on it. So the first move logs nothing,
  // the second 'over', and the third 'out', though the pointer is still on the button.
  await userEvent.hover(button.el.dom, { position: { x: 150, y: 10 } });
  await userEvent.hover(button.el.dom, { position: { x: 190, y: 10 } });
  await userEvent.hover(button.el.dom, { position: { x: 100, y: 10 } });
  expect(log).toEqual(['over', 'out']);
});

test('tips are attributes, or registered with the quick tips', () => {
  const button = make({ tooltip: 'Saves <b>all</b>' });
  expect(attributes(button.el, 'data-qtip')).toEqual(['Saves <b>all</b>']);
  // Null removes the attribute altogether, so no empty tip is left behind.
  button.setTooltip(null);
  expect(attributes(button.el, 'data-qtip')).toEqual([null]);
});
