/*
 * Drives menu items, check items and a menu bar in a browser with keys and clicks, then reads back
 * component state, CSS classes and ARIA attributes. Where a plain menu will do, show builds it
 * with the focus inside, so that the first key press reaches an item, and hands back the item
 * instances. Listeners write to a log local to the test, and log.splice(0) reads and empties it,
 * so that the next check sees later entries alone. What comes after a delay is polled; what must
 * hold at once is checked directly.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Button,
  Container,
  DovaWindow,
  Menu,
  MenuBar,
  type MenuCheckItem,
  type MenuItem,
  ViewModel,
} from '../../src';

/**
 * A missing attribute gives null, so the tests can tell one that was removed from one that is
 * empty.
 */
const attributes = (element: any, ...names: string[]) => names.map((name) => element.dom.getAttribute(name));

/** Shows a menu with the focus in it and answers its items. */
const show = (items: any[], options: object = {}): any[] => {
  // The options are spread last and can therefore override autoFocus or the items.
  const menu = new Menu({ items, autoFocus: true, ...options });
  menu.showAt(0, 0);
  return menu.items.items;
};
const click = (item: any, options?: object) => userEvent.click(item.el.dom, options);

test('text, icon, tip and submenu can change, and bring what they need', async () => {
  const [item, other] = show([{ text: 'a' }, { text: 'b', iconCls: 'w-icon-add', iconAlign: 'right' }]);
  const log: unknown[] = [];
  // The item itself is dropped from the arguments, which leaves pairs of old and new value in the
  // log.
  item.on({
    textchange: (_item: MenuItem, ...values: unknown[]) => log.push(values),
    iconchange: (_item: MenuItem, ...values: unknown[]) => log.push(values),
  });
  expect([item.iconEl, item.arrowEl]).toEqual([null, null]);
  // Measured before the text of the first item grows: its neighbour must become wider than this
  // too, which shows that the whole menu is laid out again.
  const { width } = item.el.getSize();
  item.setText('A text that needs more room');
  expect(other.getWidth()).toBeGreaterThan(width);
  item.setIconCls('w-icon-edit');
  expect(item.iconEl.hasCls('w-icon-edit')).toBe(true);
  item.setIcon('x.png');
  expect(item.iconEl.dom.style.backgroundImage).toBe('url("x.png")');
  // The number before the @ is a decimal character code: 9731 is U+2603, the snowman. A glyph
  // takes the place of the image, so icon is empty afterwards.
  item.setGlyph('9731@Snow');
  expect([item.iconEl.dom.textContent, item.icon]).toEqual(['☃', '']);
  // Class and image keep separate old values: setIcon reports '' as the old one although an icon
  // class was set. The glyph adds no entry.
  expect(log).toEqual([
    ['a', 'A text that needs more room'],
    ['', 'w-icon-edit'],
    ['', 'x.png'],
  ]);
  item.setTooltip('Tip');
  expect(attributes(item.itemEl, 'data-qtip')).toEqual(['Tip']);

  item.setMenu([{ text: 'sub' }]);
  const menu = item.getMenu();
  expect(attributes(item.itemEl, 'aria-haspopup', 'aria-owns')).toEqual(['true', menu.id]);
  expect(item.arrowEl.hasCls('w-menu-item-arrow')).toBe(true);
  // Taking the submenu away destroys it. The arrow element stays in the item and just loses its
  // class, so arrowEl is not null again as it was at the start.
  item.setMenu(null);
  expect([menu.destroyed, item.arrowEl.hasCls('w-menu-item-arrow')]).toEqual([true, false]);
  expect(attributes(item.itemEl, 'aria-haspopup', 'aria-owns')).toEqual([null, null]);
  // A string is looked up as the id of an existing menu, and an unknown one throws instead of
  // leaving the item without a submenu.
  expect(() => item.setMenu('unknown')).toThrow('No menu has the id "unknown"');
});

test('the text stands behind the icons of the others, and leaves room for what follows it', () => {
  const sub = [{ text: 'sub' }];
  // Skips the first two classes of the text element and cuts the common prefix from the rest:
  // 'w-menu-item-indent-right-icon' becomes '-right-icon', and the bare 'w-menu-item-indent'
  // becomes ''.
  const classes = (menu: object, ...items: any[]) =>
    show(items, menu).map(({ textEl }) =>
      [...textEl.dom.classList].slice(2).map((cls) => cls.replace('w-menu-item-indent', '')),
    );
  const items = [
    { text: 'a' },
    { text: 'b', iconCls: 'x' },
    { text: 'c', iconCls: 'x', iconAlign: 'right' },
    { text: 'd', iconCls: 'x', iconAlign: 'right', menu: sub },
    { text: 'e', checked: true },
    { text: 'f', checked: true, iconCls: 'x' },
    { text: 'g', checked: true, iconCls: 'x', menu: sub },
  ];
  const right = ['-right-icon', '-right-arrow'];
  // What stands at the right edge decides the second class. An arrow wins over an icon, as in 'd',
  // and a check item with an icon shows that icon at the right, as in 'f', because the box takes
  // the left side.
  expect(classes({}, ...items)).toEqual([
    [''],
    [''],
    ['', right[0]],
    ['', right[1]],
    [''],
    ['', right[0]],
    ['', right[1]],
  ]);
  // A plain menu indents a text just where something stands before it: 'a' gets no class at all,
  // and 'c', whose icon is at the right, gets the one for the right side alone.
  expect(classes({ plain: true }, ...items)).toEqual([
    [],
    ['-no-separator'],
    [right[0]],
    ['-no-separator', right[1]],
    ['-no-separator'],
    ['-no-separator', right[0]],
    ['-no-separator', right[1]],
  ]);
  expect(classes({ showSeparator: false }, { text: 'a' })).toEqual([['-no-separator']]);
});

test('a link is followed once, by the pointer as by the keyboard, and never when disabled', async () => {
  // hideOnClick is false so that the menu is still open for the presses that come after the first.
  const [link, other] = show([
    { text: 'a', href: '#there', hideOnClick: false },
    { text: 'b', href: '#elsewhere', disabled: true, hideOnClick: false },
  ]);
  const followed: string[] = [];
  // Listens on the window, which a bubbling click reaches last, so defaultPrevented already tells
  // what the item decided. Its own preventDefault comes after that check and keeps the test page
  // from going to the address.
  const count = (event: MouseEvent) => {
    const anchor = (event.target as Element).closest('a') as HTMLAnchorElement;
    if (!event.defaultPrevented) {
      followed.push(anchor.hash);
    }
    event.preventDefault();
  };
  window.addEventListener('click', count);
  await userEvent.keyboard('{Enter}');
  await click(link);
  // Without force the click would wait for the disabled item to become enabled.
  await click(other, { force: true });
  link.setHandler((_item: MenuItem, event: any) => event.preventDefault());
  await userEvent.keyboard('{ArrowUp}{Enter}');
  window.removeEventListener('click', count);
  // One entry is from Enter and one from the click on the first link. The disabled link adds none,
  // nor does the last Enter, whose default the new handler prevents.
  expect(followed).toEqual(['#there', '#there']);
});

test('an address that is code is no link', () => {
  const [item] = show([{ text: 'a', href: 'javascript:alert(1)' }]);
  expect(item.itemEl.dom.getAttribute('href')).toBe('#');
});

test('listeners can be against what follows a click, also by destroying the item', async () => {
  const log: string[] = [];
  const handler = ({ text }: any) => log.push(text);
  // Three outcomes of a click: 'a' is vetoed by a listener that returns false, 'b' is destroyed by
  // its listener, and 'c' goes through but closes its menu 500 ms later.
  const [a, b, c] = show([
    { text: 'a', handler, hideOnClick: false, listeners: { click: () => false }, menu: [{ text: 'sub' }] },
    { text: 'b', handler, hideOnClick: false, listeners: { click: (item: any) => item.destroy() } },
    { text: 'c', handler, clickHideDelay: 500 },
  ]);
  await userEvent.keyboard('{Enter}');
  expect(a.menu.isVisible()).toBe(false);
  await click(b);
  // The log is still empty, so neither the veto nor the destroyed item let the handler run.
  expect([b.destroyed, log]).toEqual([true, []]);
  await click(c);
  // The handler of 'c' does not wait for the delayed hiding: it has run while the menu still
  // shows.
  expect([c.parentMenu.isVisible(), log]).toEqual([true, ['c']]);
  await expect.poll(() => c.parentMenu.isVisible()).toBe(false);
});

test('an item is active while the focus is in it or in its submenu', async () => {
  const log: string[] = [];
  const listeners = {
    activate: ({ text }: any) => log.push(`${text} on`),
    deactivate: ({ text }: any) => log.push(`${text} off`),
  };
  const [a] = show([
    { text: 'a', listeners, menu: [{ text: 'sub' }] },
    { text: 'b', listeners },
  ]);
  // ArrowRight moves the focus into the submenu and ArrowLeft brings it back. The log has a single
  // 'a on', so 'a' was not deactivated in between.
  await userEvent.keyboard('{ArrowRight}{ArrowLeft}');
  expect([log.splice(0), a.hasCls('w-menu-item-active')]).toEqual([['a on'], true]);
  await userEvent.keyboard('{ArrowDown}');
  expect([log, a.hasCls('w-menu-item-active')]).toEqual([['a off', 'b on'], false]);
});

// ---- Check items

test('a check item changes by click, unless somebody is against it', async () => {
  const log: unknown[] = [];
  // The braces matter: the listener returns nothing, whereas false from beforecheckchange would
  // stop the change.
  const listener = (name: string) => (_item: MenuCheckItem, checked: boolean) => {
    log.push([name, checked]);
  };
  const [item] = show([
    {
      text: 'a',
      checked: true,
      checkHandler: listener('handler'),
      listeners: { beforecheckchange: listener('before'), checkchange: listener('change') },
    },
  ]);
  const look = () => [
    item.checked,
    ...['w-menu-item-checked', 'w-menu-item-unchecked'].map((cls) => item.hasCls(cls)),
    ...attributes(item.itemEl, 'aria-checked'),
  ];
  expect(look()).toEqual([true, true, false, 'true']);
  await click(item);
  expect(look()).toEqual([false, false, true, 'false']);
  expect(log.splice(0)).toEqual([
    ['before', false],
    ['handler', false],
    ['change', false],
  ]);
  // The second argument suppresses the events, and the next call changes nothing, so the log stays
  // empty after both.
  item.setChecked(true, true);
  item.setChecked(true);
  expect([item.checked, log]).toEqual([true, []]);
  // Two separate ways to refuse a click. Changing is enabled again before the second, so there the
  // listener alone holds the state.
  item.disableCheckChange();
  await click(item);
  item.enableCheckChange();
  item.on('beforecheckchange', () => false);
  await click(item);
  expect(look()).toEqual([true, true, false, 'true']);
});

test('a window that a check item opens has the focus', async () => {
  const window = new DovaWindow({ defaultFocus: 'textfield', items: [{ wtype: 'textfield' }], x: 200 });
  const item = { wtype: 'menucheckitem', text: 'Offline', checkHandler: () => window.show() } as const;
  const button = new Button({ renderTo: document.body, text: 'File', menu: { items: [item] } });
  await userEvent.click(button.el.dom);
  await click(button.getMenu().items.getAt(0));
  // The click also closes the menu of the button, and that must not pull the focus out of the
  // window just opened.
  expect(window.down('textfield').hasFocus).toBe(true);
});

test('of a group one item is checked, wherever they are', async () => {
  const log: string[] = [];
  const make = (text: string, checked: boolean) => ({
    text,
    checked,
    group: 'sizes',
    checkHandler: (item: any, state: boolean) => log.push(`${item.text} ${state}`),
  });
  const [a, b] = show([make('a', true), make('b', true)]);
  // Both are configured as checked, but the first one keeps the state: 'b' is unchecked and its
  // handler hears of it.
  expect([a.checked, b.checked, log.splice(0)]).toEqual([true, false, ['b false']]);
  const [c] = show([make('c', false)]);
  // 'c' is in another menu, yet unchecks 'a'. Suppressing events covers 'c' alone, as the handler
  // of 'a' still runs.
  c.setChecked(true, true);
  expect(log.splice(0)).toEqual(['a false']);
  c.on('click', () => log.push('click'));
  // A click cannot uncheck the checked item of a group. It fires click and closes the menu, but no
  // handler for the state runs.
  await click(c);
  expect([log, c.checked, c.parentMenu.isVisible()]).toEqual([['click'], true, false]);
  c.destroy();
  b.setChecked(true);
  // The destroyed 'c' has left the group, so nothing but 'b' reports a change. The entry 'click'
  // is still at index 0, hence splice(1).
  expect(log.splice(1)).toEqual(['b true']);
});

test('a check item with a submenu changes by key, and then opens nothing', async () => {
  const [item] = show([{ text: 'R&amp;D', checked: false, menu: [{ text: 'sub' }] }]);
  const label = () => attributes(item.itemEl, 'aria-checked', 'aria-label');
  // With a submenu aria-checked is 'mixed' whatever the state, and the label is the text with its
  // entities decoded plus the word submenu.
  expect(label()).toEqual(['mixed', 'R&D submenu']);
  await userEvent.keyboard('{Enter}');
  expect([item.checked, item.menu.isVisible(), ...label()]).toEqual([true, false, 'mixed', 'R&D submenu']);
  item.setText('a &lt; b');
  expect(label()[1]).toBe('a < b submenu');
  // Without the submenu the real state shows in aria-checked, and the extra label goes.
  item.setMenu(null);
  expect(label()).toEqual(['true', null]);
});

test('a bound state comes from the view model, and goes back to it', async () => {
  const viewModel = new ViewModel({ data: { net: true } });
  const view = new Container({
    renderTo: document.body,
    viewModel,
    items: [{ wtype: 'button', text: 'a', menu: [{ wtype: 'menucheckitem', text: 'Net', bind: '{net}' }] }],
  });
  const button = view.items.first() as Button;
  button.showMenu();
  // Delivers the pending bindings now, so the state of the item can be read without waiting.
  viewModel.notify();
  const item = button.getMenu().items.first();
  expect([item.checked, viewModel.get('net')]).toEqual([true, true]);
  item.setChecked(false);
  expect(viewModel.get('net')).toBe(false);
});

// ---- The menu bar

test('the menus of a bar open below its items, by keys and by the pointer', async () => {
  const bar = new MenuBar({
    renderTo: document.body,
    width: 500,
    items: ['File', 'Edit', 'View'].map((text) => ({ text, menu: [{ text: `in ${text}` }] })),
  });
  const [file, edit] = bar.items.items as any[];
  const open = () => bar.items.items.filter(({ menu }: any) => menu.isVisible()).map(({ text }: any) => text);
  file.focus();
  // ArrowRight goes from File to Edit while nothing is open, and ArrowDown then opens Edit and
  // moves into its menu.
  await userEvent.keyboard('{ArrowRight}{ArrowDown}');
  expect([open(), edit.menu.containsFocus]).toEqual([['Edit'], true]);
  expect(edit.menu.getXY()).toEqual([edit.getX(), edit.el.getBottom()]);
  // Escape returns to Edit, the first ArrowLeft goes to File and the second wraps round to View,
  // where ArrowUp opens the menu as ArrowDown does.
  await userEvent.keyboard('{Escape}{ArrowLeft}{ArrowLeft}{ArrowUp}');
  expect(open()).toEqual(['View']);
  // From inside an open menu the sideways keys switch to the neighbour's menu, wrapping at both
  // ends: View to File, and back.
  await userEvent.keyboard('{ArrowRight}');
  expect([open(), file.menu.containsFocus]).toEqual([['File'], true]);
  await userEvent.keyboard('{ArrowLeft}');
  expect([open(), bar.items.last().menu.containsFocus]).toEqual([['View'], true]);
  // Opens Edit by keys, so that the pointer has an open menu to take over from when it comes to
  // File.
  await userEvent.keyboard('{Escape}{ArrowLeft}{ArrowDown}');
  await userEvent.hover(file.el.dom);
  await expect.poll(open).toEqual(['File']);
  await click(file.menu.items.first());
  expect([open(), bar.isVisible()]).toEqual([[], true]);
  // After a click the focus is still in the bar.
  await click(file);
  await expect.poll(open).toEqual(['File']);
  await userEvent.keyboard('{ArrowRight}');
  expect(open()).toEqual(['Edit']);
});
