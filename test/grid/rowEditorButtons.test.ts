/*
 * Checks in a real browser how the buttons of a row editor work, look and keep in sight. Two tests
 * do without a grid: makeEditor gives a plain panel a stub plugin that logs its calls, so that
 * button presses show up as log entries. The others start the rowediting plugin in a grid, then
 * move the edited row or empty its field, and look at what can still be seen and clicked.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Panel, RowEditorButtons } from '../../src';
import { makeGrid, makeStore } from './support';

/** A form with two fields, and the buttons that belong to it. */
function makeEditor(options: object = {}) {
  const log: string[] = [];
  const editor: any = new Panel({
    renderTo: document.body,
    width: 300,
    height: 40,
    layout: 'hbox',
    items: [
      { wtype: 'textfield', itemId: 'first' },
      { wtype: 'textfield', itemId: 'last' },
    ],
  });
  const editingPlugin = {
    completeEdit: () => log.push('complete'),
    cancelEdit: () => log.push('cancel'),
  };
  // Set before the buttons are made, so that they find the plugin and the texts on the editor. The
  // options come last and can add to the defaults or replace them.
  Object.assign(
    editor,
    { editingPlugin, saveBtnText: 'Update', cancelBtnText: 'Cancel', buttonUI: 'default' },
    options,
  );
  const buttons: any = new RowEditorButtons({ rowEditor: editor, renderTo: editor.el });
  return { editor, buttons, log };
}

test('the buttons end the edit, and the Tab key goes round', async () => {
  const { editor, buttons, log } = makeEditor();
  const [update, cancel] = buttons.items.items;
  expect([update.text, cancel.text, update.getWidth() === cancel.getWidth()]).toEqual([
    'Update',
    'Cancel',
    true,
  ]);
  // The click logs "complete" and leaves the focus on Update, so Tab reaches Cancel and Enter
  // presses it.
  await userEvent.click(update.el.dom);
  await userEvent.keyboard('{Tab}{Enter}');
  expect(log).toEqual(['complete', 'cancel']);
  cancel.focus();
  await userEvent.keyboard('{Tab}');
  await expect.poll(() => document.activeElement).toBe(editor.down('#first').inputEl.dom);
  update.focus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.poll(() => document.activeElement).toBe(editor.down('#last').inputEl.dom);
  buttons.destroy();
  editor.destroy();
});

test('they hang below the editor or stand on it', () => {
  const { editor, buttons } = makeEditor({ updateButtonDisabled: true });
  expect(buttons.down('#update').disabled).toBe(true);
  const look = () => [buttons.el.dom.style.top, buttons.el.dom.style.bottom, buttons.uiCls];
  buttons.setButtonPosition('top');
  const [, distance] = look();
  expect(look()).toEqual(['', distance, ['top']]);
  // The editor is 40 pixels high, so a bottom offset above 37 lifts the buttons to about its upper
  // edge.
  expect(Number.parseFloat(distance)).toBeGreaterThan(37);
  buttons.setButtonPosition('bottom');
  expect(look()).toEqual([distance, '', ['bottom']]);
  expect(buttons.el.dom.className).not.toMatch(/-top\b/);
  buttons.destroy();
  editor.destroy();
});

test('they stay in sight when others move the row to the lower edge', async () => {
  const data = Array.from({ length: 12 }, (_, id) => ({ id, name: id, note: id % 3 }));
  const store = makeStore('', { data, groupField: 'note' });
  const grid = makeGrid({
    store,
    height: 280,
    features: [{ ftype: 'grouping' }],
    columns: [{ dataIndex: 'name', editor: 'textfield' }],
    plugins: ['rowediting'],
  });
  const { editingPlugin, view } = grid;
  editingPlugin.startEdit(store.getById(0), 0);
  // Group 0 holds the records 0, 3, 6 and 9. The new value sends record 0 on to group 1 while its
  // edit is open.
  store.getById(0).set('note', 1, { commit: true });
  const { dom } = editingPlugin.editor.floatingButtons.el;
  const distance = () => view.el.dom.getBoundingClientRect().bottom - dom.getBoundingClientRect().bottom;
  await expect.poll(distance).toBeGreaterThan(-1);
});

test('they come back with a row that others have moved out of sight, which leaves the page as high as it is', async () => {
  const data = Array.from({ length: 60 }, (_, id) => ({ id, name: id, place: id }));
  const store = makeStore('', { data, sorters: 'place' });
  const columns = [{ dataIndex: 'name', editor: 'textfield' } as const];
  const grid = makeGrid({ store, columns, plugins: ['rowediting'], bufferedRenderer: false });
  const { scrollHeight } = document.documentElement;
  grid.editingPlugin.startEdit(store.getById(3), 0);
  // 50.5 sorts between 50 and 51, which takes the edited row from the fourth place to far below
  // the visible part.
  store.getById(3).set('place', 50.5, { commit: true });
  expect(document.documentElement.scrollHeight).toBe(scrollHeight);
  // Typing works just if the field has kept the focus; End puts the caret behind the "3", which
  // gives "3x".
  await userEvent.keyboard('{End}x');
  await userEvent.click(grid.editingPlugin.editor.down('#update').el.dom);
  expect(store.getById(3).get('name')).toBe('3x');
});

test('a list of errors beside the last row can be read', async () => {
  const columns = [{ dataIndex: 'name', editor: { wtype: 'textfield', allowBlank: false } } as const];
  const grid = makeGrid({
    store: makeStore('ab'),
    columns,
    height: null,
    width: 150,
    plugins: ['rowediting'],
  });
  grid.editingPlugin.startEdit(1, 0);
  await userEvent.keyboard('{Delete}{Backspace}');
  const { editor } = grid.editingPlugin;
  await expect.poll(() => editor.tooltip?.isVisible()).toBe(true);
  const { left, top } = editor.tooltip.el.dom.querySelector('li').getBoundingClientRect();
  // The topmost element at a point within the first error must belong to the tooltip, so this
  // fails if something covers or clips it.
  expect(editor.tooltip.el.dom.contains(document.elementFromPoint(left + 2, top + 5))).toBe(true);
});
