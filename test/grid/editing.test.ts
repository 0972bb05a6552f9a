/*
 * Drives the editing of a grid in a browser, mostly with a plugin that finds and stores the
 * context of an edit but opens no field. The tests follow an edit from the cell that is asked for
 * to the field of its column and the events around it. The wheel test takes the real plugins
 * instead, since it needs an input. Each test builds its own grid, so nothing is shared but the
 * two helpers at the top.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { GridEditing } from '../../src';
import { listen, makeGrid } from './support';

/** Only says what it would edit. */
class Recorder extends GridEditing {
  log: string[] = [];

  /**
   * A refusal leaves the former context in place, because it is set after both checks. Whoever
   * compares contexts over several calls has to clear it in between.
   */
  override startEdit(record: any, column: any): boolean {
    const context = this.deferStart(record, column) ? null : this.getEditingContext(record, column);
    if (!context || !this.mayEdit(context)) {
      return false;
    }
    this.context = context;
    this.editing = true;
    return true;
  }
}

/**
 * Without a context this passes on the falsy value itself, which callers turn into undefined with
 * `??`.
 */
const described = ({ context }: any) =>
  context && `${context.record.id} ${context.field} ${context.rowIdx} ${context.colIdx} ${context.value}`;

test('an edit finds the nearest cell that can be seen, and waits for the first layout', () => {
  const plugin: any = new Recorder();
  const grid = makeGrid({ plugins: [plugin], renderTo: undefined });
  expect(plugin.getEditingContext(0, 0)).toBeUndefined();
  // The call is refused before the grid is rendered but not forgotten: rendering alone then gives
  // the context of row 1, column 1.
  expect(plugin.startEdit(1, 1)).toBe(false);
  grid.render(document.body);
  expect(described(plugin)).toBe('b place 1 1 2');
  for (const [record, column, expected] of [
    [10, 7, 'e place 4 1 5'],
    [-1, 0, undefined],
    [0, 0, 'a name 0 0 a'],
  ] as const) {
    // Row -1 gets no context, so without this line the cell of the case before it, 'e place 4 1
    // 5', would still be described.
    plugin.context = null;
    plugin.startEdit(record, column);
    expect(described(plugin) ?? undefined).toBe(expected);
  }
  grid.down('#name').hide();
  plugin.startEdit(0, grid.down('#name'));
  // With the first column hidden the edit moves on to "place", whose index is now 0, as colIdx
  // counts visible columns.
  expect(described(plugin)).toBe('a place 0 0 1');
  grid.collapse(undefined, false);
  expect(plugin.startEdit(0, 0)).toBe(false);
});

test('columns make their fields from what they were given', () => {
  const columns = [
    { dataIndex: 'name', editor: { completeOnEnter: false, field: { wtype: 'textfield', name: 'own' } } },
    { dataIndex: 'place', editor: 'numberfield' },
    { dataIndex: 'note', field: { maxLength: 3 } },
    { dataIndex: 'id' },
  ];
  const grid = makeGrid({ plugins: [new Recorder()], columns: columns as never });
  const [name, place, note, id] = grid.getColumns();
  // Asked before the first getEditor(), as a configuration that no field has been made from does
  // not count.
  expect(name.hasEditor()).toBe(false);
  const fields = [name, place, note].map((column) => column.getEditor());
  // A name of the field's own wins over the dataIndex, and a field without a wtype becomes a
  // textfield.
  expect(fields.map((field) => [field.wtype, field.name, field.dataIndex, field.isEditorComponent])).toEqual([
    ['textfield', 'own', 'name', true],
    ['numberfield', 'place', 'place', true],
    ['textfield', 'note', 'note', true],
  ]);
  // What stood beside `field` moves to editorCfg, and the column's own `editor` is emptied. A
  // second getEditor() returns the same field.
  expect([fields[0].editorCfg, name.editor, name.getEditor() === fields[0]]).toEqual([
    { completeOnEnter: false },
    null,
    true,
  ]);
  expect([id.getEditor(), id.getEditor(null, 'textfield').dataIndex]).toEqual([null, 'id']);
});

test('the grid tells of edits, and listeners may be against them', () => {
  const plugin: any = new Recorder();
  const grid = makeGrid({ plugins: [plugin] });
  const events = listen(grid, ['beforeedit', 'validateedit', 'edit', 'afteredit', 'canceledit'], () => '');
  plugin.startEdit(0, 0);
  plugin.completeEdit();
  // Setting `cancel` on the context refuses the edit as well as returning false would. The log was
  // attached earlier, so it still has this second 'beforeedit', and nothing after it.
  grid.on('beforeedit', (_plugin: any, context: any) => {
    context.cancel = true;
  });
  expect(plugin.startEdit(0, 0)).toBe(false);
  expect(events.map((event) => event.trim())).toEqual(['beforeedit', 'validateedit', 'edit', 'beforeedit']);
  plugin.destroy();
  expect(grid.editingPlugin).toBe(null);
});

test.each(['cellediting', 'rowediting'] as const)(
  'by %s, the wheel is for the rows, not for a number',
  (ptype) => {
    const grid = makeGrid({
      plugins: [ptype],
      columns: [{ dataIndex: 'place', editor: 'numberfield' }] as never,
    });
    grid.findPlugin(ptype).startEdit(0, 0);
    const input = grid.el.dom.querySelector('input') as HTMLInputElement;
    input.focus();
    // It has to be cancelable, or defaultPrevented would stay false whatever the field did with
    // the wheel.
    const wheel = new WheelEvent('wheel', { deltaY: 300, bubbles: true, cancelable: true });
    input.dispatchEvent(wheel);
    expect([input.value, wheel.defaultPrevented]).toEqual(['1', false]);
  },
);

test('clicks that start an edit ask for the cell', async () => {
  const columns = [{ dataIndex: 'name', editor: 'textfield' }, { dataIndex: 'place' }];
  for (const clicksToEdit of [1, 2]) {
    const grid = makeGrid({ plugins: [new Recorder({ clicksToEdit })], columns: columns as never });
    const asked: string[] = [];
    grid.registerActionable({
      activateCell: ({ record }: any) => void asked.push(record.id),
      suspend() {},
      resume() {},
    });
    await userEvent.click(grid.view.getCell(1, 0));
    expect(asked.length).toBe(clicksToEdit === 1 ? 1 : 0);
    await userEvent.dblClick(grid.view.getCell(2, 0));
    expect(asked.at(-1)).toBe('c');
    // The second column has no editor, so the double click on row 'd' asks for nothing and 'c'
    // stays the last.
    await userEvent.dblClick(grid.view.getCell(3, 1));
    expect(asked.at(-1)).toBe('c');
    grid.destroy();
  }
});
