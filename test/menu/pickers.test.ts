/*
 * Opens colour and date menus from a button and drives them with mouse and keyboard. `open`
 * renders the button, clicks it and hands back the menu that the button made from its config, so
 * the tests can reach the picker inside. The last two menus are built directly, and the very last
 * is never shown.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  Button,
  type ButtonOptions,
  type ColorMenu,
  DateMenu,
  type DateMenuOptions,
  MenuManager,
} from '../../src';

const open = async (menu: ButtonOptions['menu']) => {
  const button = new Button({ renderTo: document.body, text: 'Choose', menu });
  await userEvent.click(button.el.dom);
  return { button, menu: button.menu as any };
};

test('a picked colour closes all menus', async () => {
  const [onMenu, handler] = [vi.fn(), vi.fn()];
  const { menu } = await open({
    items: [
      {
        text: 'Label',
        menu: { wtype: 'colormenu', value: 'FF0000', handler, cls: 'mine', listeners: { select: onMenu } },
      },
    ],
  });
  await userEvent.keyboard('{ArrowDown}{ArrowRight}');
  const submenu: ColorMenu = menu.items.first().menu;
  const { picker } = submenu;
  // The value reaches the picker, but the class from the menu's config does not.
  expect([
    submenu.isVisible(),
    picker.getValue(),
    picker.hasCls('w-menu-color-item'),
    picker.hasCls('mine'),
  ]).toEqual([true, 'FF0000', true, false]);
  await userEvent.click(picker.el.dom.querySelector('.color-3366FF'));
  // Listener and handler both receive the picker rather than the menu. The empty list proves that
  // the parent menu closed along with the submenu.
  expect([onMenu.mock.calls, handler.mock.calls, MenuManager.visible]).toEqual([
    [[picker, '3366FF']],
    [[picker, '3366FF']],
    [],
  ]);
});

test('a date menu leaves all keys but Esc to its picker', async () => {
  const select = vi.fn();
  const { button, menu } = await open({
    wtype: 'datemenu',
    reference: 'due',
    minDate: new Date(2024, 2, 4),
    value: new Date(2024, 2, 15),
    hideOnClick: false,
    listeners: { select },
  });
  const { picker }: DateMenu = menu;
  expect([picker.minDate, picker.reference, menu.ariaEl.dom.getAttribute('aria-label')]).toEqual([
    new Date(2024, 2, 4),
    null,
    'Date picker',
  ]);
  picker.focus();
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{Enter}');
  // Months count from zero, so the start is 15 March: right makes it the 16th, down adds a week
  // and gives the 23rd. `hideOnClick: false` keeps the menu open after Enter.
  expect([select.mock.calls, menu.isVisible()]).toEqual([[[picker, new Date(2024, 2, 23)]], true]);
  await userEvent.keyboard('{Escape}');
  expect([menu.isVisible(), document.activeElement]).toEqual([false, button.getFocusEl().dom]);

  // Also where nobody can take the focus
  const alone = new DateMenu();
  alone.showAt(10, 10);
  alone.picker.focus();
  await userEvent.keyboard('{Escape}');
  expect(alone.isVisible()).toBe(false);
});

test('a whole config for the picker stands for the menu’s own', () => {
  const options: Partial<DateMenuOptions> = {
    minDate: new Date(),
    pickerId: 'due',
    pickerCfg: { startDay: 1 },
  };
  const { picker } = new DateMenu(options);
  // `minDate` is undefined because `pickerCfg` replaces the options set on the menu, while
  // `pickerId` still gets through.
  expect([picker.id, picker.startDay, picker.minDate]).toEqual(['due', 1, undefined]);
});
