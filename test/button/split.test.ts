/*
 * Drives a split button and a cycle button, mostly with real pointer and key input, and checks
 * what an application gets to see: handler calls, focus classes, ARIA attributes and texts.
 * Handlers push short words into a log, so an expectation covers the order of the calls as well as
 * their number. Where the log is emptied with splice(0), the next expectation covers just the
 * steps since then. The first test stops the clock and moves it by hand, because the menu reacts
 * to a key according to the time that has passed.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type Button, CycleButton, SplitButton } from '../../src';
import { clock } from '../support/clock';

test('the two parts of a split button do different things', async () => {
  clock.stop();
  const log: string[] = [];
  const button = new SplitButton({
    renderTo: document.body,
    text: 'New',
    menu: [{ text: 'a' }],
    handler: () => log.push('main'),
    arrowHandler: () => log.push('arrow'),
    listeners: { focus: () => log.push('focus'), blur: () => log.push('blur') },
  });
  const looks = () => ['w-btn-focus', 'w-arrow-focus'].map((cls) => button.hasCls(cls));

  await userEvent.click(button.btnWrap.dom);
  // The focus is in the button since the first click, so the two clicks on the arrow add no second
  // 'focus' and no 'blur'.
  await userEvent.click(button.arrowEl.dom);
  expect(button.hasVisibleMenu()).toBe(true);
  await userEvent.click(button.arrowEl.dom);
  expect(button.hasVisibleMenu()).toBe(false);
  expect(log.splice(0)).toEqual(['focus', 'main', 'arrow', 'arrow']);

  // The menu takes no key as a wish to see it again so soon.
  clock.pass(260);
  button.focus();
  await userEvent.keyboard('{Enter}');
  expect(looks()).toEqual([true, false]);
  await userEvent.keyboard('{Tab}');
  expect(looks()).toEqual([false, true]);
  // Opening by key moves the focus into the menu, which is why 'blur' is logged before 'arrow'.
  await userEvent.keyboard(' ');
  // The focus is in the menu now.
  expect(log.splice(0)).toEqual(['main', 'blur', 'arrow']);
  expect(button.getMenu().containsFocus).toBe(true);

  // Assistive technology clicks without a position.
  button.arrowEl.dom.click();
  // The click takes the focus back out of the menu, hence 'focus' before 'arrow'.
  expect(log).toEqual(['focus', 'arrow']);
});

test('both parts are buttons for assistive technology, what surrounds them is not', () => {
  const button = new SplitButton({ renderTo: document.body, text: 'New', menu: [] });
  const role = (element: any) => element.dom.getAttribute('role');
  expect([button.el, button.btnWrap, button.arrowEl].map(role)).toEqual([null, 'button', 'button']);
  const arrow = (...names: string[]) => names.map((name) => button.arrowEl.dom.getAttribute(name));
  expect(arrow('aria-owns', 'aria-labelledby', 'tabindex')).toEqual([button.getMenu().id, button.id, '0']);
  button.disable();
  // A disabled button has no tabindex at all, so null is expected here and not '-1'.
  expect(arrow('aria-disabled', 'tabindex')).toEqual(['true', null]);
  expect(button.btnWrap.dom.getAttribute('tabindex')).toBe(null);
  button.enable();
  expect(arrow('aria-disabled', 'tabindex')).toEqual(['false', '0']);
  button.setArrowVisible(false);
  expect(arrow('tabindex')).toEqual([null]);
  expect(button.arrowEl.isVisible()).toBe(false);
  button.setArrowVisible(true);
  expect(button.arrowEl.isVisible()).toBe(true);
});

test('setArrowHandler leaves the scope of the main handler alone', () => {
  const scope = {};
  const button = new SplitButton({ scope });
  button.setArrowHandler(() => {});
  expect(button.scope).toBe(scope);
});

test('a cycle button goes from item to item', async () => {
  const log: string[] = [];
  const button = new CycleButton({
    renderTo: document.body,
    showText: true,
    prependText: 'View: ',
    menu: { items: [{ text: 'List', iconCls: 'w-icon-list' }, '-'].slice(0, 1) },
    items: [{ text: 'Board', disabled: true }, { text: 'Chart' }],
    changeHandler: (_button: Button, item: any) => log.push(item.text),
  });
  // The items of the menu config come before those of the button: List is 0, Board 1, Chart 2.
  expect([button.text, button.iconCls]).toEqual(['View: List', 'w-icon-list']);
  // The first click passes over the disabled Board to Chart, the second wraps round from the end
  // to List.
  for (const text of ['Chart', 'List']) {
    await userEvent.click(button.btnWrap.dom);
    expect([button.text, button.getActiveItem().text]).toEqual([`View: ${text}`, text]);
  }
  // Checking Board a second time changes nothing, so 'Board' is logged once.
  button.getMenu().items.getAt(1).setChecked(true);
  button.getMenu().items.getAt(1).setChecked(true);
  button.setActiveItem('unknown');
  // With true as second argument the item and the text change, but changeHandler stays silent.
  button.setActiveItem(2, true);
  expect(log).toEqual(['Chart', 'List', 'Board']);
  expect(button.text).toBe('View: Chart');

  const empty = new CycleButton({ renderTo: document.body, text: 'None' });
  await userEvent.click(empty.btnWrap.dom);
  expect(empty.text).toBe('None');
});
