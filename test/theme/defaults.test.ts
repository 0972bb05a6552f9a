/*
 * Reads the same defaults under three themes, one after the other. The order counts, because an
 * import changes the defaults for good and Osprey builds on Marlin.
 */
import { expect, test } from 'vitest';
import { Dova, widget } from '../../src';

/**
 * Makes new widgets at each call, since the question is what a widget gets when created now.
 */
const read = () => ({
  splitter: widget('splitter').size,
  chosen: widget('splitter', { size: 6 }).size,
  pageNumber: widget('pagingtoolbar').down('#inputItem')?.width,
  pageButton: widget('pagingtoolbar').down('#next')?.ui,
  rowNumber: (widget('rownumberer') as any).width,
  today: (widget('datepicker', { renderTo: document.body }) as any).todayBtn.ui,
  separator: widget('menu').showSeparator,
});

test('each theme has its own defaults, and options win over them', async () => {
  const plain = read();
  expect(plain).toEqual({
    splitter: 5,
    chosen: 6,
    pageNumber: 30,
    pageButton: 'default-toolbar',
    rowNumber: 23,
    today: 'default-small',
    separator: true,
  });
  // A static import would run before the plain values are read.
  await import('../../theme/marlin/overrides');
  expect([Dova.theme.name, Dova.theme.is]).toEqual(['Marlin', { Marlin: true }]);
  const marlin = {
    ...plain,
    splitter: 8,
    pageNumber: 40,
    pageButton: 'plain-toolbar',
    rowNumber: 25,
    separator: false,
  };
  expect(read()).toEqual(marlin);
  await import('../../theme/osprey/overrides');
  expect([Dova.theme.name, Dova.theme.is]).toEqual(['Osprey', { Marlin: true, Osprey: true }]);
  // The button look and the missing separator stay as Marlin set them.
  expect(read()).toEqual({
    ...marlin,
    splitter: 10,
    pageNumber: 50,
    rowNumber: 32,
    today: 'default-toolbar-small',
  });
});
