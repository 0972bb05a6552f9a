/*
 * Fills a toolbar with more items than its line has room for and checks the menu that takes the
 * rest. The layout decides which items are hidden, the menu lists them when it opens, and entries
 * and items then pass on changes in both directions. The tests work on both sides, by calls on the
 * items and by clicks and keys on the entries. The menu button is looked up at each use, by an id
 * made from that of the bar.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component, ComponentManager, define, Toolbar } from '../../src';

/** As much of a field as the menu asks for. */
class Field extends Component {
  static {
    define(this, 'Test.OverflowField', { wtype: 'overflowfield', isFormField: true, value: '', width: 100 });
  }

  /**
   * Declared without a field of its own, which could put undefined over the configured value once
   * the base constructor is done.
   */
  declare value: unknown;

  getValue(): unknown {
    return this.value;
  }

  setValue(value: unknown): void {
    // A value passed back by the other side ends here: it is the same, so there is no second
    // change event.
    if (value !== this.value) {
      const old = this.value;
      this.value = value;
      this.fireEvent('change', this, value, old);
    }
  }
}

class CheckBox extends Field {
  static {
    define(this, 'Test.OverflowCheckBox', { wtype: 'overflowcheckbox', isCheckbox: true, value: false });
  }
}
void CheckBox;

/** A bar of 330 pixels for items of 100, whose button takes 30 more. */
const make = (items: any[], options: Record<string, any> = {}): any =>
  new Toolbar({
    renderTo: document.body,
    id: 'bar',
    style: 'padding: 0',
    width: 330,
    enableOverflow: true,
    defaults: { width: 100, margin: 0 },
    items,
    ...options,
  });
const buttons = (names: string, more = {}) => names.split(' ').map((text) => ({ text, ...more }));
const trigger = (): any => ComponentManager.get('bar-menu-trigger');
const hidden = (bar: any) =>
  bar.items.items.filter((item: any) => item.hidden).map((item: any) => item.text ?? item.wtype);

/** Opens the menu and answers its entries. */
const open = (): any[] => {
  // Closed first, so that the menu goes through a new opening; its entries are read after that.
  const menu = trigger().getMenu();
  menu.hide();
  menu.lastHide = 0;
  trigger().showMenu();
  return menu.items.items;
};
const texts = () => open().map(({ text, wtype }: any) => (wtype === 'menuseparator' ? '-' : text));

test('items that a line has no room for are listed in a menu, until there is room again', async () => {
  const log: string[] = [];
  const wide = make(buttons('a'));
  expect(trigger().el.isVisible()).toBe(false);
  wide.destroy();
  const bar = make(buttons('a b c d e', { handler: ({ text }: any) => log.push(text) }));
  const seen: unknown[] = [];
  bar.on('overflowchange', (_old: unknown, count: number) => seen.push(count));
  expect([hidden(bar), trigger().isVisible()]).toEqual([['d', 'e'], true]);
  expect(trigger().el.getRight()).toBeLessThanOrEqual(bar.el.getRight());
  trigger().focus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect(log).toEqual(['e']);
  // Two items and the button make 230. At 500 the five items fit without the button, and at 130
  // one item is left beside it.
  bar.setWidth(230);
  expect([hidden(bar), texts()]).toEqual([
    ['c', 'd', 'e'],
    ['c', 'd', 'e'],
  ]);
  bar.setWidth(500);
  expect([hidden(bar), trigger().isVisible(), trigger().hasVisibleMenu()]).toEqual([[], false, false]);
  bar.setWidth(130);
  // With a gone, b moves into the one place there is, so a is hidden by itself and c, d and e by
  // the layout.
  bar.items.first().hide();
  expect(hidden(bar)).toEqual(['a', 'c', 'd', 'e']);
  expect(seen).toEqual([3, 0, 4]);
});

test('a layout that changes nothing tells nobody that items hide or show', () => {
  const bar = make(buttons('a b c d'));
  const log: string[] = [];
  for (const item of bar.items.items) {
    item.on({ hide: () => log.push(`${item.text} hides`), show: () => log.push(`${item.text} shows`) });
  }
  bar.setHeight(40);
  expect(log).toEqual([]);
  // Four items fill 400 pixels without the button, so d shows; 230 leaves room for two, which
  // hides c and d.
  bar.setWidth(400);
  bar.setWidth(230);
  expect(log).toEqual(['d shows', 'c hides', 'd hides']);
});

test('an item that is hidden for another reason meanwhile stays so', () => {
  const bar = make(buttons('a b c d e'));
  const [, , , d, e] = bar.items.items;
  // The layout has hidden d already; this call makes it hidden on its own account, so it leaves
  // the menu and stays away at 500 pixels too.
  d.hide();
  expect(texts()).toEqual(['e']);
  e.hide();
  expect(trigger().el.isVisible()).toBe(false);
  e.show();
  expect(texts()).toEqual(['e']);
  bar.setWidth(500);
  expect(hidden(bar)).toEqual(['d']);
  d.show();
  expect([hidden(bar), e.getX()]).toEqual([[], 400]);
  bar.setWidth(330);
  bar.remove(e, false);
  expect(e.hidden).toBe(false);
});

test('a button lends its menu to its entry', async () => {
  const log: string[] = [];
  const bar = make([
    ...buttons('a b c'),
    { text: 'd', id: 'd', menu: [{ text: 'sub', handler: () => log.push('sub') }] },
  ]);
  const button = ComponentManager.get('d');
  const menu = button.getMenu();
  open();
  await userEvent.keyboard('{ArrowDown}');
  trigger().getMenu().focus();
  await userEvent.keyboard('{ArrowRight}{Enter}');
  expect([log, trigger().hasVisibleMenu()]).toEqual([['sub'], false]);
  bar.setWidth(500);
  // Once there is room for d again, the button must own the same menu as before it was lent.
  expect([button.getMenu(), menu.ownerCmp]).toEqual([menu, button]);
  bar.setWidth(330);
  const [entry] = open();
  button.setMenu([{ text: 'other' }]);
  // The entry outlives the change of menu. As open() runs before entry.menu is read, the entry has
  // had its chance to take the new one.
  expect([menu.destroyed, open()[0] === entry, entry.menu]).toEqual([true, true, button.getMenu()]);
});

test('the entry of a split button does what the button does, and its arrow opens the menu', async () => {
  const log: string[] = [];
  const note = ({ text }: any) => void log.push(text);
  make([...buttons('a b c'), { wtype: 'splitbutton', text: 'd', handler: note, menu: [{ text: 'sub' }] }]);
  const [entry] = open();
  // A click on the text runs the handler and closes the menu; the one on the arrow opens the sub
  // menu without a second run.
  await userEvent.click(entry.textEl.dom);
  expect([log, trigger().hasVisibleMenu(), entry.menu.isVisible()]).toEqual([['d'], false, false]);
  open();
  await userEvent.click(entry.arrowEl.dom);
  expect([log, entry.menu.isVisible()]).toEqual([['d'], true]);
});

test('what is no entry stands in line with the others each time the menu opens', () => {
  make([...buttons('a b c d'), { wtype: 'tbtext', text: 'Page 1 of 4' }]);
  const places = () => open().map(({ el, textEl }: any) => (textEl ?? el).dom.getBoundingClientRect().x);
  // Opened twice, since an indent added at each opening would shift the second.
  expect(places()).toEqual(places());
});

test('entries and items keep in step', async () => {
  make([
    ...buttons('a b c'),
    { text: 'Bold', enableToggle: true, id: 'bold' },
    { iconCls: 'w-icon-print', tooltip: 'Print', id: 'print' },
    { wtype: 'overflowcheckbox', boxLabel: 'Net', id: 'net' },
    { wtype: 'overflowfield', value: 'x', reference: 'name', id: 'name' },
  ]);
  const [bold, print, net, name] = ['bold', 'print', 'net', 'name'].map((id) => ComponentManager.get(id));
  const entries = open();
  const [boldEntry, printEntry, netEntry, nameEntry] = entries;
  // A button that toggles and a checkbox become check items, a button without a text goes by its
  // tooltip, and another field is listed as a field of its own kind.
  expect(entries.map(({ wtype, text }) => [wtype, text])).toEqual([
    ['menucheckitem', 'Bold'],
    ['menuitem', 'Print'],
    ['menucheckitem', 'Net'],
    ['overflowfield', undefined],
  ]);
  await userEvent.click(boldEntry.el.dom);
  await userEvent.click(netEntry.el.dom);
  nameEntry.setValue('y');
  expect([bold.pressed, net.getValue(), name.getValue(), nameEntry.excludeForm]).toEqual([
    true,
    true,
    'y',
    true,
  ]);
  const seen: unknown[] = [];
  name.on('specialkey', (...args: unknown[]) => seen.push(...args, name.getValue()));
  // Set without an event. The listener must still find 'typed' in the item, so the value has to be
  // handed over before the key is passed on, with the item in place of the entry.
  nameEntry.value = 'typed';
  nameEntry.fireEvent('specialkey', nameEntry, 'Enter');
  expect(seen).toEqual([name, 'Enter', 'typed']);
  bold.on('beforetoggle', () => false, null, { single: true });
  await userEvent.click(boldEntry.el.dom);
  expect([bold.pressed, boldEntry.checked]).toEqual([true, true]);

  bold.toggle(false);
  net.setValue(false);
  name.setValue('z');
  print.setText('Print all');
  print.setIconCls('w-icon-document');
  print.disable();
  expect([boldEntry.checked, netEntry.checked, nameEntry.getValue()]).toEqual([false, false, 'z']);
  expect([printEntry.text, printEntry.iconCls, printEntry.disabled]).toEqual([
    'Print all',
    'w-icon-document',
    true,
  ]);
  print.destroy();
  expect([printEntry.destroyed, open().length]).toEqual([true, 3]);
});

test('groups are listed between lines, and gaps not at all', () => {
  const bar = make(
    [
      ...buttons('a b c'),
      '-',
      { text: 'd' },
      ' ',
      { wtype: 'segmentedbutton', width: 100, value: 0, items: buttons('one two') },
      { text: 'e' },
      '->',
      '-',
      { text: 'f' },
      { wtype: 'container', items: buttons('g h', { wtype: 'button' }) },
    ],
    { width: 340 },
  );
  // The blank and the fill leave no entry. The segmented button and the container are listed by
  // their buttons, set off by lines, and '->' with '-' after it makes one line.
  expect(texts()).toEqual(['d', '-', 'one', 'two', '-', 'e', '-', 'f', '-', 'g', 'h']);
  const two = trigger().getMenu().items.getAt(3);
  two.setChecked(true);
  two.handler(two);
  expect(bar.down('segmentedbutton').getValue()).toBe(1);
  bar.removeAll();
  bar.add([{ wtype: 'tbfill', minWidth: 400 }]);
  expect(texts()).toEqual(['<div class="w-toolbar-no-items" role="menuitem">(None)</div>']);
});

test('a line between groups goes with the second one', () => {
  const bar = make([...buttons('a b'), { wtype: 'tbseparator', width: 10 }, ...buttons('c d')]);
  // Two items, the line and the button would fit (200 + 10 + 30), but at the end of the bar the
  // line would part nothing, so it goes with c. Nor may it head the menu.
  expect([hidden(bar), texts()]).toEqual([
    ['tbseparator', 'c', 'd'],
    ['c', 'd'],
  ]);
  bar.setWidth(500);
  expect(hidden(bar)).toEqual([]);
});

test('a column overflows as well, and another handler leaves nothing behind', () => {
  const bar = make(buttons('a b c d', { height: 40 }), { vertical: true, width: undefined, height: 130 });
  expect([hidden(bar), trigger().getY() >= bar.items.getAt(1).el.getBottom()]).toEqual([['c', 'd'], true]);
  // Brings the menu and its entries into being, so that they are in the count.
  open();
  const count = ComponentManager.getCount();
  bar.layout.setOverflowHandler(null);
  // The button, its menu and two entries are gone.
  expect([hidden(bar), trigger(), ComponentManager.getCount()]).toEqual([[], undefined, count - 4]);
});
