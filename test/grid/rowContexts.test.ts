/*
 * Tests the widgets a grid manages for its rows: they are bound to a row's record, and other rows
 * take them over when that row goes. placeButtons asks for one widget per drawn row and puts it
 * into the first cell; the test then follows which button serves which row.
 */
import { expect, test } from 'vitest';
import { ViewModel } from '../../src';
import { makeGrid, makeStore } from './support';

/** Puts a button into each row, as columns with widgets do. */
function placeButtons(grid: any, config: object): any[] {
  const { view } = grid;
  return view.all.slice().map((item: HTMLElement) => {
    const widget = grid.createManagedWidget('key', { wtype: 'button', ...config }, view.getRecord(item));
    // A widget taken over from another row is already rendered, so its element is just moved.
    if (widget.rendered) {
      item.querySelector('td')?.append(widget.el.dom);
    } else {
      widget.render(item.querySelector('td'));
    }
    return widget;
  });
}

test('widgets of rows that go serve the rows that come', () => {
  const viewModel = new ViewModel({ data: { unit: 'pcs' } });
  const grid = makeGrid({ store: makeStore('abc'), viewModel });
  const { store, view } = grid;
  const config = { bind: { text: '{record.name} {recordIndex} {unit}' } };
  const texts = (buttons: any[]) => {
    // Pending changes of bindings are delivered by notify, so the texts are up to date when they
    // are read.
    viewModel.notify();
    return buttons.map((button) => button.text).join(', ');
  };
  const before = placeButtons(grid, config);
  expect(texts(before)).toBe('a 0 pcs, b 1 pcs, c 2 pcs');
  expect(view.getRefItems().filter((item: any) => item.isButton)).toEqual(before);
  before[0].focus();
  store.removeAt(0);
  expect([
    before[0].hidden,
    before[0].el.dom.isConnected,
    document.activeElement === before[0].el.dom,
  ]).toEqual([true, false, false]);
  store.add({ id: 'd', name: 'd' });
  const after = placeButtons(grid, config);
  // The button of the removed a now serves d, while b keeps its own although its index has gone
  // from 1 to 0.
  expect([after[2] === before[0], after[0] === before[1], after[2].hidden]).toEqual([true, true, false]);
  expect(texts(after)).toBe('b 0 pcs, c 1 pcs, d 2 pcs');
  view.refresh();
  expect(new Set(placeButtons(grid, config))).toEqual(new Set(before));
  expect(grid.getManagedWidgets('key').length).toBe(3);
  grid.destroyManagedWidgets('key');
  expect([before.every((button) => button.destroyed), grid.getManagedWidgets('key')]).toEqual([true, []]);
  expect(texts(placeButtons(grid, config))).toBe('b 0 pcs, c 1 pcs, d 2 pcs');
});
