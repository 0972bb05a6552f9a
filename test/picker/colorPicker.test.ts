/*
 * Checks how a colour is chosen from a sheet of swatches, by mouse, by keyboard and by code, and
 * whom the picker tells. A shared helper renders a picker with a spied handler and finds swatches
 * by the class that carries their colour. The tests then compare the picker's value, the marked
 * swatch and the calls of the handler, which don't have to change together. The last one reaches
 * the handler by name through a view controller, from a picker and from a menu.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ColorPicker, type ColorPickerOptions, Container, define, type ViewController } from '../../src';

function make(options: Partial<ColorPickerOptions> = {}) {
  const handler = vi.fn();
  const picker = new ColorPicker({ renderTo: document.body, handler, ...options });
  const swatch = (color: string): HTMLElement => picker.el.dom.querySelector(`.color-${color}`);
  // The class begins with color-, which is six letters long, so the next six are the colour. The
  // result is undefined when no swatch is marked.
  const getSelected = () => picker.el.dom.querySelector('.w-color-picker-selected')?.className.slice(6, 12);
  return { picker, handler, swatch, getSelected };
}

test('a click selects a colour, once', async () => {
  const { picker, handler, swatch, getSelected } = make({ value: '#FF0000' });
  // The value given at first loses its # and is marked, but the handler isn't called for it.
  expect([getSelected(), picker.getValue(), handler.mock.calls]).toEqual(['FF0000', 'FF0000', []]);
  await userEvent.click(swatch('3366FF'));
  await userEvent.click(swatch('3366FF'));
  // The second click on the same swatch is silent, and the hash stays empty because a swatch
  // doesn't act as a link.
  expect([getSelected(), handler.mock.calls, window.location.hash]).toEqual([
    '3366FF',
    [[picker, '3366FF']],
    '',
  ]);
  picker.allowReselect = true;
  await userEvent.click(swatch('3366FF'));
  picker.disable();
  await userEvent.click(swatch('FFFFFF'), { force: true });
  // One call is from before and one from the repeated click that is now allowed. The click on the
  // disabled picker adds none.
  expect(handler).toHaveBeenCalledTimes(2);

  // A colour without a swatch is a value all the same.
  picker.select('#123456');
  expect([getSelected(), picker.getValue()]).toEqual([undefined, '123456']);
  picker.clear();
  // Selecting by code called the handler a third time; clearing the value does not call it.
  expect([picker.getValue(), handler.mock.calls.length]).toEqual([null, 3]);
});

test('arrow keys go from swatch to swatch, eight to a row', async () => {
  const { picker, handler, swatch } = make({ value: '800000' });
  picker.focus();
  expect(document.activeElement).toBe(swatch('800000'));
  // Right and left cancel out, and two steps down less one up leave one row. So Enter falls on the
  // swatch eight places after the first.
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{ArrowDown}{ArrowLeft}{ArrowUp}{Enter}');
  expect(handler.mock.calls).toEqual([[picker, 'FF0000']]);
});

test('an editor’s colours answer to the press, and clicks lead nowhere', async () => {
  const { handler, swatch } = make({ clickEvent: 'mousedown', colors: ['ABCDEF', '012345'] });
  await userEvent.click(swatch('012345'));
  // A full click is a press and a release, but it counts once: the press chooses and the click
  // after it is ignored.
  expect([handler.mock.calls.length, window.location.hash]).toEqual([1, '']);
  // The swatch shows the colour of its hex pairs: AB is 171, CD is 205 and EF is 239.
  expect(getComputedStyle(swatch('ABCDEF').firstElementChild as Element).backgroundColor).toBe(
    'rgb(171, 205, 239)',
  );
});

test('a handler can be a method of the view controller, for menus, too', async () => {
  const onColor = vi.fn();
  const Controller = define(null, {
    extend: 'Dova.app.ViewController',
    onColor,
  } as any) as typeof ViewController;
  const view = new Container({
    renderTo: document.body,
    controller: new Controller() as any,
    items: [
      { wtype: 'colorpicker', handler: 'onColor' },
      { wtype: 'button', text: 'Colour', menu: { wtype: 'colormenu', handler: 'onColor' } as any },
    ],
  });
  const [picker, button] = view.items.items;
  picker.select('FF0000');
  button.showMenu();
  await userEvent.click(button.menu.el.dom.querySelector('.color-0000FF'));
  // The name is looked up on the controller of the view around it, also for a menu that belongs to
  // a button. The colour is the second argument in both cases.
  expect(onColor.mock.calls.map(([, color]) => color)).toEqual(['FF0000', '0000FF']);
});
