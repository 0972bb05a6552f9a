/*
 * Checks in a real page how PropertyGrid turns an object's properties into rows of name and value
 * and writes what was entered back. makeProperties draws a grid over a fresh object and returns
 * the grid, that object and a log of its change events. Tests then act through keys, clicks or the
 * grid's own methods, and compare the rows, the object and the events with one another. The object
 * is changed in place, so its state after a test is part of the result.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { PropertyGrid, type PropertyGridOptions } from '../../src';
import { press } from './focus';
import { listen, rows } from './support';

/**
 * A function, because the grid writes into the object it gets. Plain objects also inherit a
 * property called constructor, so lookups by name have to tell own entries from inherited ones.
 */
const makeSource = (): Record<string, any> => ({
  value: 'A4',
  constructor: 'Voss',
  pages: 12,
  bound: true,
  printed: new Date(2024, 4, 7),
  note: null,
  size: { width: 210 },
  print() {},
});

function makeProperties(options: Partial<PropertyGridOptions> = {}) {
  // The returned source is the default one: where options bring their own, the grid works on that
  // instead and this one stays as it was.
  const source = makeSource();
  const grid: any = new PropertyGrid({
    renderTo: document.body,
    width: 300,
    height: 250,
    source,
    ...options,
  });
  const events = listen(grid, ['beforepropertychange', 'propertychange'], (_source, name, value, old) =>
    [name, old, value].join(' '),
  );
  return { grid, source, events };
}

const typeOfEditor = (grid: any, name: string) =>
  grid.valueColumn.getEditor(grid.propStore.getRec(name)).field.wtype;

test('the properties that can be edited have rows', () => {
  const { grid } = makeProperties({
    source: { ...makeSource(), '<b>': '<i>' },
    propertyNames: { pages: 'Amount of pages' },
    customRenderers: { note: (note) => `<u>${note ?? 'none'}</u>` },
  });
  // Rows follow the names shown, not the keys, so pages comes second, under A. Markup in names and
  // values appears as text, while the tags from the custom renderer take effect.
  expect(rows(grid).split(', ')).toEqual([
    '<b> <i>',
    'Amount of pages 12',
    'bound true',
    'constructor Voss',
    'note none',
    'printed 05/7/2024',
    'value A4',
  ]);
  const [nameColumn] = grid.getColumns();
  expect(nameColumn.sortState).toBe('ASC');
  grid.valueColumn.sort('DESC');
  expect(grid.store.getSorters().first().getProperty()).toBe('value');
  nameColumn.sort('DESC');
  expect(rows(grid)).toMatch(/bound true, Amount of pages 12, <b> <i>$/);
});

test('values are edited from the keyboard, and names stand for them', async () => {
  const { grid, source, events } = makeProperties();
  await userEvent.click(grid.view.getCell(0, 0));
  expect(grid.view.el.dom.querySelector('.w-grid-cell-selected').textContent).toBe('true');
  // The rows are bound, constructor, note, pages, printed and value. The number field takes the 7
  // of what is typed as x7, and Escape leaves printed as it was.
  await press(grid, [
    ['{ArrowRight}', 'constructor value'],
    ['{ArrowLeft}{ArrowLeft}', 'bound value'],
    ['{ArrowDown}{Enter}Lenz', 'input in constructor value'],
    ['{Tab}{Tab}', 'input in pages value'],
    ['x7{Enter}', 'pages value'],
    ['{End}{ArrowDown}{ArrowDown}{Enter}A5{Enter}', 'value value'],
    ['{ArrowUp}{Enter}1/2/24{Escape}', 'printed value'],
    ['{ArrowUp}{ArrowUp}{Enter}', 'input in note value'],
  ]);
  expect(document.activeElement?.getAttribute('aria-label')).toBe('note');
  expect(source).toMatchObject({ constructor: 'Lenz', pages: 7, value: 'A5', printed: new Date(2024, 4, 7) });
  expect(events.slice(0, 2)).toEqual([
    'beforepropertychange constructor Voss Lenz',
    'propertychange constructor Voss Lenz',
  ]);
  expect(grid.el.dom.querySelector('.w-grid-dirty-cell')).toBe(null);
});

test('a field stands over its cell, also when it edits another one', () => {
  const { grid } = makeProperties();
  for (const row of [5, 1, 5]) {
    grid.editingPlugin.startEdit(row);
    const [cell, field] = [grid.view.getCell(row, 1), document.activeElement as HTMLElement];
    expect(Math.abs(cell.getBoundingClientRect().top - field.getBoundingClientRect().top)).toBeLessThan(2);
  }
});

test('a boolean is chosen from two texts', async () => {
  const { grid, source } = makeProperties();
  await userEvent.click(grid.view.getCell(0, 1));
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}{Enter}');
  expect([source.bound, rows(grid).split(',')[0]]).toEqual([false, 'bound false']);
});

test('a listener can be against a change', async () => {
  const { grid, source } = makeProperties({ listeners: { beforepropertychange: () => false } });
  grid.editingPlugin.startEdit(1, 0);
  await userEvent.keyboard('Lenz{Enter}');
  grid.setProperty('pages', 7);
  expect([source.constructor, source.pages, grid.getProperty('pages')]).toEqual(['Voss', 12, 12]);
  expect(rows(grid)).toContain('constructor Voss');
});

test('properties come, change and go with those of the object', () => {
  const { grid, source } = makeProperties({ renderTo: undefined });
  grid.setProperty('pages', 7);
  // Without true as third argument, a name the object lacks is ignored; with it, as for added, the
  // property is created.
  grid.setProperty('missing', 1);
  grid.setProperty('added', 1, true);
  grid.removeProperty('bound');
  grid.removeProperty('missing');
  expect(Object.keys(source)).toEqual([
    'value',
    'constructor',
    'pages',
    'printed',
    'note',
    'size',
    'print',
    'added',
  ]);
  expect([source.pages, grid.getProperty('added'), grid.getProperty('bound')]).toEqual([7, 1, null]);
  grid.render(document.body);
  expect(grid.el.dom.querySelector('.w-grid-dirty-cell')).toBe(null);
});

test('each value has an editor of its kind, after a change of the object too', () => {
  const sourceConfig = {
    value: { type: 'number' },
    constructor: { editor: { wtype: 'textareafield' } },
    pages: { displayName: 'Pages' },
  } as const;
  const given = structuredClone(sourceConfig);
  const { grid } = makeProperties({ sourceConfig });
  const editors = () => ['value', 'constructor', 'pages', 'printed'].map((name) => typeOfEditor(grid, name));
  expect(editors()).toEqual(['numberfield', 'textareafield', 'numberfield', 'datefield']);
  const own = grid.getConfigProp('constructor', 'editor');
  expect(typeOfEditor(grid, 'constructor') && grid.getConfigProp('constructor', 'editor')).toBe(own);
  // A null tells nothing about the kind of value, so pages keeps its number field; the text set
  // next switches it to a text field.
  grid.setProperty('pages', null);
  expect(typeOfEditor(grid, 'pages')).toBe('numberfield');
  grid.setProperty('pages', 'many');
  expect(typeOfEditor(grid, 'pages')).toBe('textfield');
  // Without a second argument the former configuration stays in force: value keeps its number
  // field though it now holds a text. The null passed later drops the configuration, and the
  // editor made for constructor is destroyed with it.
  grid.setSource({ value: 'x', constructor: 1, pages: 'many', printed: null });
  expect(editors()).toEqual(['numberfield', 'textareafield', 'textfield', 'textfield']);
  grid.setSource(makeSource(), null);
  expect(editors()).toEqual(['textfield', 'textfield', 'numberfield', 'datefield']);
  expect([own.destroyed, sourceConfig]).toEqual([true, given]);
});

test('what is being typed goes to the object for which it was meant', async () => {
  const { grid, source } = makeProperties();
  const next = { constructor: 'Adler' };
  grid.editingPlugin.startEdit(1);
  await userEvent.keyboard('Le');
  // Giving the same object again leaves the open editor alone, so Le and nz add up to Lenz.
  // Another object ends the edit first, and the text lands in the old one.
  grid.setSource(source);
  await userEvent.keyboard('nz');
  grid.setSource(next);
  expect([source.constructor, next.constructor, rows(grid)]).toEqual(['Lenz', 'Adler', 'constructor Adler']);
  // The listener swaps the object in the middle of a commit: Lenz still reaches next, and the grid
  // then shows Voss from the new one.
  grid.on('propertychange', () => grid.setSource(makeSource(), {}));
  grid.editingPlugin.startEdit(0);
  await userEvent.keyboard('Lenz{Enter}');
  expect([next.constructor, grid.getProperty('constructor')]).toEqual(['Lenz', 'Voss']);
});
