/*
 * Exercises menus as a whole: moving by keys and pointer, opening and closing of cascades, size
 * and place, and what becomes an item. Most checks on behaviour compare the string that state
 * builds from the chain of visible menus and the focused component, so one value covers both.
 * makeButton supplies the usual cascade, in which Move leads to Bremen and Kassel, and Kassel to
 * Hall. Item handlers write to one log for the whole file, and itemOf finds an item by its text
 * wherever it is.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Button,
  Component,
  ComponentManager,
  Menu,
  MenuBar,
  MenuManager,
  TextField,
  Toolbar,
} from '../../src';
import { clock } from '../support/clock';

/**
 * Shared by the tests, so one that reads it takes the entries out with splice(0); what stayed
 * would turn up in a later test.
 */
const log: string[] = [];
const handler = ({ text }: any) => log.push(text);
const makeItems = (names: string) => names.split(' ').map((text) => ({ text, handler }));

/** The texts of the first items of all menus that show, and of the component that has the focus. */
const state = () => {
  // A component without a text appears by its id, and 'page' stands for no active component. With
  // no menu open the left part is empty, as in ' | After'.
  const { text, id } = ComponentManager.getActiveComponent() ?? { id: 'page' };
  return `${MenuManager.visible.map((menu) => menu.items.first().text).join(' > ')} | ${text ?? id}`;
};
/**
 * Takes the first match among all registered components, so a text must be unique among the items
 * alive at that time.
 */
const itemOf = (text: string): any =>
  ComponentManager.getAll().find((each: any) => each.isMenuItem && each.text === text);
const press = async (keys: string) => {
  await userEvent.keyboard(keys);
  return state();
};
const hover = (text: string) => userEvent.hover(itemOf(text).el.dom);

/**
 * Kassel has no handler, so opening its submenu leaves no trace in the log. Options come last and
 * can replace any of the defaults.
 */
const makeButton = (options = {}) =>
  new Button({
    renderTo: document.body,
    text: 'Order',
    menu: [
      ...makeItems('Save Send'),
      { text: 'Print', disabled: true, handler },
      { text: 'Move', handler, menu: [...makeItems('Bremen'), { text: 'Kassel', menu: makeItems('Hall') }] },
    ],
    ...options,
  });

test('keys lead through a cascade of menus and out of it', async () => {
  const button = makeButton();
  new Button({ renderTo: document.body, text: 'After' });
  button.focus();
  // Each step starts where the one before ended, so their order counts. ArrowUp from Save wraps to
  // Move, a letter jumps to the item that begins with it, ArrowLeft, Escape and Shift+Tab go back
  // one level, and Tab leaves the whole cascade for the next button.
  const steps: [string, string][] = [
    ['{ArrowDown}', 'Save | Save'],
    ['{ArrowUp}', 'Save | Move'],
    // Disabled items can be read, but do nothing.
    ['{ArrowUp}', 'Save | Print'],
    ['{Enter}', 'Save | Print'],
    ['{ArrowDown}{ArrowRight}', 'Save > Bremen | Bremen'],
    ['k{Enter}', 'Save > Bremen > Hall | Hall'],
    ['{ArrowLeft}', 'Save > Bremen | Kassel'],
    ['{Escape}', 'Save | Move'],
    ['{ArrowRight}{Shift>}{Tab}{/Shift}', 'Save | Move'],
    ['{Enter}k{ArrowRight}{Tab}', ' | After'],
  ];
  for (const [keys, expected] of steps) {
    // The keys are part of both sides, so that a failure names the step.
    expect([keys, await press(keys)]).toEqual([keys, expected]);
  }
  // The single entry comes from Enter on Move in the last step, which runs the handler and opens
  // the submenu too. Enter on the disabled Print left nothing.
  expect(log.splice(0)).toEqual(['Move']);
});

test('keys work a menu that a field opens', async () => {
  const menu = new Menu({ items: makeItems('Contains Begins') });
  const field = new TextField({
    renderTo: document.body,
    listeners: { specialkey: (_field, event) => event.getKey() === event.DOWN && menu.showBy(field) },
  });
  field.focus();
  // The first ArrowDown opens the menu at Contains, the second goes on to Begins, and Enter runs
  // that and gives the focus back to the field.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect([log.splice(0), menu.isVisible(), field.hasFocus]).toEqual([['Begins'], false, true]);
  menu.destroy();
});

test('letters and digits jump to the next item that begins so', () => {
  const menu = new Menu({
    autoFocus: true,
    items: [
      'Straße',
      'heading',
      ...['<b>Ä</b>pfel', 'Größe', 'Σ sum', '2nd', '&Auml;rger'].map((text) => ({ text })),
    ],
  });
  menu.showAt(0, 0);
  const jump = (key: string, more = {}) => {
    // The event bubbles from the focused element and is handled before dispatchEvent returns, so
    // the active component can be read right after it.
    const event = new KeyboardEvent('keydown', { key, bubbles: true, ...more });
    (document.activeElement as Element).dispatchEvent(event);
    return ComponentManager.getActiveComponent().text;
  };
  const [apples, sum, second, trouble] = ['<b>Ä</b>pfel', 'Σ sum', '2nd', '&Auml;rger'];
  // The search starts behind the current item and wraps, ignoring case, tags and entities. From
  // Äpfel the first 'ä' finds Ärger, the next comes round to Äpfel, the third is at Ärger again.
  // 'h' does not reach the heading, which is no item to go to, and a key without a match leaves
  // the focus where it is.
  expect(['ä', 'ä', 'ä', 'σ', '2', 'h', 'x'].map((key) => jump(key))).toEqual([
    trouble,
    apples,
    trouble,
    sum,
    second,
    second,
    second,
  ]);
  // A plain 'g' would go to Größe; with a modifier held, Shift included, the focus stays.
  expect(['shiftKey', 'ctrlKey', 'altKey', 'metaKey'].map((name) => jump('g', { [name]: true }))).toEqual(
    Array(4).fill(second),
  );
});

test('the pointer makes items active after a while, and can cross others on its way to a submenu', async () => {
  clock.stop();
  const button = makeButton();
  await userEvent.click(button.el.dom);
  // A click opens the menu but leaves the focus on the button, unlike ArrowDown, which moves it to
  // Save.
  expect(state()).toBe('Save | Order');
  await hover('Move');
  // Still unchanged directly after the move, since pointing takes effect with a delay.
  expect(state()).toBe('Save | Order');
  await expect.poll(state).toBe('Save > Bremen | Move');
  await hover('Send');
  // Send is active while the submenu of Move stays open for a time, so a pointer on its way there
  // may pass over it.
  await expect.poll(state).toBe('Save > Bremen | Send');
  await hover('Kassel');
  // On entering the submenu its owner Move becomes active again at once, which keeps the submenu
  // from closing. Kassel follows after its own delay.
  expect(state()).toBe('Save > Bremen | Move');
  await expect.poll(state).toBe('Save > Bremen > Hall | Kassel');
  await hover('Save');
  await expect.poll(state).toBe('Save | Save');
});

test('a mouse that rests where a menu opens leaves the focus to the keyboard', async () => {
  const page = new Component({ renderTo: document.body, height: 200 });
  const button = makeButton({ style: 'position: absolute; top: 0; left: 0' });
  // Puts the mouse where the menu will appear. A browser may report the pointer as entering an
  // element that opens under it, although nobody moved it.
  await userEvent.hover(page.el.dom, { position: { x: 40, y: 90 } });
  button.focus();
  await press('{ArrowDown}');
  // Leaves time for a delayed reaction to the pointer, which would have changed the state by then.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(state()).toBe('Save | Save');
  // One pixel of real movement is enough for the mouse to count. The menu now covers the page
  // element, so the move has to be forced.
  await userEvent.hover(page.el.dom, { position: { x: 41, y: 90 }, force: true });
  await expect.poll(state).not.toBe('Save | Save');
});

test('a click closes all menus before the handler runs, one on an item with a submenu none', async () => {
  const button = makeButton();
  const seen: string[] = [];
  // Listens on the outermost menu alone. A click that hits no enabled item comes without an item,
  // logged as 'none'.
  button.getMenu().on('click', (_menu: Menu, item: any) => seen.push(item?.text ?? 'none'));
  button.focus();
  await press('{ArrowDown}m{ArrowRight}k{ArrowRight}');
  itemOf('Hall').on('click', () => log.push(state()));
  await userEvent.click(itemOf('Hall').el.dom);
  // When the click event fires, the menus are gone and the focus is back on the button; the
  // handler comes after that.
  expect(log.splice(0)).toEqual([' | Order', 'Hall']);

  button.getMenu().lastHide = 0;
  await userEvent.click(button.el.dom);
  await userEvent.click(itemOf('Move').el.dom);
  await userEvent.click(itemOf('Print').el.dom, { force: true });
  // Hall is missing from seen because its click belongs to its own menu. Move runs its handler and
  // Print does not, and neither closes the menu.
  expect([log.splice(0), seen]).toEqual([['Move'], ['Move', 'none']]);
  expect(button.hasVisibleMenu()).toBe(true);
});

test('those who click need not wait as those who only point do', async () => {
  const bar: any = new MenuBar({ renderTo: document.body, items: [{ text: 'a', menu: makeItems('b') }] });
  const [item] = bar.items.items;
  // So long that the test would fail if the click waited for it too.
  item.menuExpandDelay = 10_000;
  await userEvent.click(item.el.dom);
  expect(item.menu.isVisible()).toBe(true);
});

test('ignoreParentClicks leaves items with a submenu nothing else to do', async () => {
  const button = makeButton();
  const menu = button.getMenu();
  menu.ignoreParentClicks = true;
  button.focus();
  await press('{ArrowDown}m');
  await userEvent.click(itemOf('Move').el.dom);
  expect(log.splice(0)).toEqual([]);
  // With the click of no effect, Enter still opens the submenu and moves into it.
  expect(await press('{Enter}')).toBe('Save > Bremen | Bremen');
});

test('a press elsewhere closes the menus, one in them or on their button does not', async () => {
  const button = makeButton();
  const page = new Component({ renderTo: document.body, height: 300 });
  button.focus();
  await press('{ArrowDown}m{ArrowRight}');
  // Sends the press without a click after it, so the change in the menus comes from the press
  // alone.
  const pressOn = (element: any) => {
    element.dom.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    return state().split(' | ')[0];
  };
  const places = [itemOf('Bremen').el, itemOf('Move').el, itemOf('Send').el, button.el, page.el];
  // The presses run in this order on what the last one left. One in the submenu or on its owner
  // changes nothing, one on Send closes the submenu, one on the button keeps the menu, and one on
  // the page closes it.
  expect(places.map(pressOn)).toEqual(['Save > Bremen', 'Save > Bremen', 'Save', 'Save', '']);
});

test('a menu that opens on the press stays open', async () => {
  const button = makeButton({ clickEvent: 'mousedown' });
  // The mousedown that opens the menu is also a press outside it, and a mouseup and click follow;
  // none of these may close it again.
  await userEvent.click(button.el.dom);
  expect(button.hasVisibleMenu()).toBe(true);
});

test('one menu shows at a time, unless it allows others', () => {
  const [one, two, three] = ['one', 'two', 'three'].map(
    (text) => new Menu({ items: [{ text }], allowOtherMenus: text === 'three' }),
  ) as [Menu, Menu, Menu];
  one.showAt(0, 0);
  two.showAt(0, 0);
  three.showAt(0, 0);
  // Showing 'two' closed 'one', while 'three' leaves 'two' open because it allows other menus.
  expect(MenuManager.visible).toEqual([two, three]);
  // hideAll answers whether there was anything to hide, hence false the second time.
  expect([MenuManager.hideAll(), MenuManager.hideAll()]).toEqual([true, false]);
});

test('Esc closes a menu that the focus has not gone to, and no more than that', async () => {
  const button = makeButton();
  const seen: string[] = [];
  document.body.addEventListener('keydown', ({ key }) => seen.push(key), { once: true });
  await userEvent.click(button.el.dom);
  // The focus is on the button and not in the menu, and Escape has to close it all the same.
  expect(await press('{Escape}')).toBe(' | Order');
});

test('a field in a menu has all keys but Esc to itself', async () => {
  const menu = new Menu({ items: [{ wtype: 'component', autoEl: 'input' }, { text: 'Save' }] });
  menu.showAt(0, 0);
  const input = menu.items.first().el.dom;
  input.focus();
  // Elsewhere in a menu 's' would jump to Save and ArrowDown would move the focus. Here both
  // characters land in the input, which keeps the focus.
  await userEvent.keyboard('s {ArrowDown}');
  expect([input.value, document.activeElement]).toEqual(['s ', input]);
  await userEvent.keyboard('{Escape}');
  expect(menu.isVisible()).toBe(false);
});

test('a field that is typed in keeps the focus from the mouse, not from a click', async () => {
  const menu = new Menu({ items: [{ wtype: 'textfield' }, { text: 'Move', menu: makeItems('Bremen') }] });
  menu.showAt(0, 0);
  const input = menu.items.first().inputEl.dom;
  await userEvent.type(input, 'a');
  await hover('Move');
  // Longer than pointing needs to make Move active, had the field not held on to the focus.
  await new Promise((resolve) => setTimeout(resolve, 200));
  // If the focus had moved, this letter would be a jump to Move and the value would still be 'a'.
  await userEvent.keyboard('m');
  expect(input.value).toBe('am');
  await userEvent.click(itemOf('Move').el.dom);
  await expect.poll(() => itemOf('Bremen').isVisible(true)).toBe(true);
});

test('a menu that is destroyed while it is open has closed', async () => {
  const toolbar = new Toolbar({ renderTo: document.body, items: [{ text: 'a', menu: [{ text: 'b' }] }] });
  const button = toolbar.items.first();
  button.showMenu();
  button.getMenu().destroy();
  // Three places remember an open menu: the manager's list, the tool bar's active button and the
  // CSS class of the button. Destroying it must clear them as hiding does.
  expect([MenuManager.visible, toolbar.activeMenuBtn, button.hasCls('w-btn-menu-active')]).toEqual([
    [],
    null,
    false,
  ]);
});

test('assistive technology opens submenus by its clicks', async () => {
  makeButton().showMenu();
  // This sends a click with no pointer events before it. It is treated like a key: the focus goes
  // into the submenu, where a mouse click would leave it on Move.
  itemOf('Move').itemEl.dom.click();
  expect(state()).toBe('Save > Bremen | Bremen');
});

test('an open menu follows the pointer along a tool bar, also back', async () => {
  const toolbar = new Toolbar({
    renderTo: document.body,
    items: ['a', 'b'].map((text) => ({ text, menu: [{ text: `in ${text}` }] })),
  });
  const [a, b] = toolbar.items.items;
  await userEvent.click(a.el.dom);
  const results: string[] = [];
  for (const button of [b, a, b]) {
    await userEvent.hover(button.el.dom);
    // Read without polling, because with a menu already open the next button takes over at once.
    // Its focus moves along with it.
    results.push(state());
  }
  expect(results).toEqual(['in b | b', 'in a | a', 'in b | b']);
});

test('a menu is as low as its place, and as high as its items again where there is room', () => {
  const menu = new Menu({ items: makeItems('a b c') });
  const tall = Array.from({ length: 100 }, (_, index) => ({ text: `Item ${index}` }));
  const button = new Button({ renderTo: document.body, text: 'Tall', menu: tall, style: 'margin-top: 50px' });
  const { clientHeight } = document.documentElement;
  const box = (each: any) => {
    const { top, bottom } = each.el.dom.getBoundingClientRect();
    return [top, bottom];
  };
  // Just five pixels are left below this point, so the menu moves up until its bottom meets the
  // edge: its top is clientHeight - height.
  menu.showAt(10, clientHeight - 5);
  const height = menu.getHeight();
  expect(box(menu)).toEqual([clientHeight - height, clientHeight]);
  // Added while the menu shows, so it must be fitted again: it now fills the window from top to
  // bottom.
  const added = menu.add(tall);
  expect(box(menu)).toEqual([0, clientHeight]);
  menu.hide();
  for (const item of added) {
    menu.remove(item);
  }
  menu.showAt(10, 20);
  // The limited height must not stick: with the extra items gone the menu has its first height
  // again, and there is room for it at 20.
  expect(box(menu)).toEqual([20, 20 + height]);

  button.showMenu();
  // A menu aligned to a button does not move up over it. It starts at the button's lower edge and
  // is cut to the space below.
  expect(box(button.getMenu())).toEqual([button.el.getBottom(), clientHeight]);
  menu.showBy(button);
  expect(box(menu)).toEqual([button.el.getBottom(), button.el.getBottom() + height]);
  // Growing while open keeps that alignment: the top stays at the button and the bottom stops at
  // the edge of the window.
  menu.add(tall);
  expect(box(menu)).toEqual([button.el.getBottom(), clientHeight]);

  menu.showAt(10, 20);
  const item = menu.insert(0, { text: 'More', menu: tall });
  menu.setActiveItem(item);
  item.expandMenu(null, 0);
  // A submenu opens beside its item, so it may use the full height of the window.
  expect(box(item.menu)).toEqual([0, clientHeight]);
});

test('items are as wide as the widest, or as a configured width', () => {
  const items = [{ text: 'a' }, '-', { text: 'a text that is longer than the least width' }];
  // Widths are rounded up, since text gives fractions of a pixel. The options may replace the
  // items as well.
  const widths = (options: object) => {
    const menu = new Menu({ items, ...options });
    menu.showAt(0, 0);
    return menu.items.items.map(({ el }: any) => Math.ceil(el.dom.getBoundingClientRect().width));
  };
  const [width, ...others] = widths({}) as [number];
  expect([width > 200, others]).toEqual([true, [width, width]]);
  // The configured width is that of the menu; two of its 402 pixels are not available to the
  // items.
  expect(widths({ width: 402 })).toEqual([400, 400, 400]);
  // A short text falls back to the least width of 120, the minWidth that items receive from their
  // menu.
  expect(widths({ items: [{ text: 'a' }] })).toEqual([120]);
});

test('texts, configs and components become items', () => {
  const menu = new Menu({
    defaults: { tabIndex: -1 },
    items: [
      { text: 'a' },
      '-',
      'separator',
      'Heading',
      { text: 'b', checked: false },
      { wtype: 'button', text: 'c' },
      new Button({ text: 'd' }),
    ],
  });
  // The defaults reach config objects and finished components, but not items made from strings,
  // whose tabIndex stays undefined. A checked property makes a check item even when it is false.
  expect(
    menu.items.items.map(({ wtype, text, minWidth, tabIndex }: any) => [wtype, text, minWidth, tabIndex]),
  ).toEqual([
    ['menuitem', 'a', 120, -1],
    ['menuseparator', '&#160;', 120, undefined],
    ['menuseparator', '&#160;', 120, undefined],
    ['menuitem', 'Heading', 120, undefined],
    ['menucheckitem', 'b', 120, -1],
    ['button', 'c', 120, -1],
    ['button', 'd', 120, -1],
  ]);
  menu.showAt(0, 0);
  const button = menu.items.last();
  // What comes back, as in the menu of a full tool bar, stands in line again.
  for (const _time of [1, 2]) {
    expect(button.hasCls('w-menu-item-cmp')).toBe(true);
    // The false keeps the button alive, so it can be added again.
    menu.remove(button, false);
    expect(button.hasCls('w-menu-item-cmp')).toBe(false);
    menu.add(button);
  }
  // The button changes menus and is destroyed before its new one, which must then not trip over an
  // item that is gone.
  menu.remove(button, false);
  const alone = new Menu({ items: [button] });
  button.destroy();
  alone.destroy();

  const other = new Menu({ id: 'other' });
  const named = (given: any) => MenuManager.get(given, { plain: true });
  // An id or a menu gives the existing menu, and a string that is no known id comes back
  // unchanged.
  expect([named('other'), named(other), named('nothing')]).toEqual([other, other, 'nothing']);
  // The second argument outranks the config: plain is true even where the config says false.
  expect([named([{ text: 'x' }]).plain, named({ plain: false }).plain]).toEqual([true, true]);
});

test('an inline menu shows at once and is one stop of the Tab key', async () => {
  const [before, menu] = [
    new Button({ renderTo: document.body, text: 'Before' }),
    new Menu({ renderTo: document.body, floating: false, items: makeItems('a b') }),
  ];
  new Button({ renderTo: document.body, text: 'After' });
  // An inline menu is not in the manager's list, so state shows nothing before the bar.
  expect([menu.isVisible(), MenuManager.visible]).toEqual([true, []]);
  before.focus();
  // Tab enters at the first item and later leaves from 'b' past the rest. Escape changes nothing,
  // as there is no open popup to close.
  expect([await press('{Tab}'), await press('{ArrowDown}{Escape}'), await press('{Tab}')]).toEqual([
    ' | a',
    ' | b',
    ' | After',
  ]);
  expect(new Menu({ renderTo: document.body, floating: false, hidden: true }).isVisible()).toBe(false);
  const disabled = new Menu({
    renderTo: document.body,
    floating: false,
    disabled: true,
    items: makeItems('c'),
  });
  const isStop = () => disabled.items.first().getFocusEl().isTabbable();
  // The items of a disabled menu drop out of the tab order and return to it on enable.
  expect(isStop()).toBe(false);
  disabled.enable();
  expect(isStop()).toBe(true);
});

test('a menu goes with its owner out of sight, unless told otherwise', async () => {
  const results = [true, false].map((hideOnParentHide) => {
    const button = new Button({
      renderTo: document.body,
      menu: { hideOnParentHide, items: [{ text: 'a' }] },
    });
    button.showMenu();
    button.hide();
    const menu = button.getMenu();
    const result = [menu.isVisible(), menu.items.first().canFocus()];
    // With hideOnParentHide false the menu is still open here, so it is closed by hand.
    menu.hide();
    return result;
  });
  expect(results).toEqual([
    [false, false],
    [true, true],
  ]);
});
