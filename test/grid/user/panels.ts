/*
 * Builds a grid or a tree from random options, and returns it with functions that make further
 * columns, stores and rows to suit it. The choices come from the `random` that is passed in, so
 * the same numbers in the same order give the same panel, and a draw added in between shifts those
 * after it. What is drawn once, such as the locked side, the grouping and the editor, is shared by
 * the returned functions, so later columns and stores match the panel.
 */
import { GridPanel, Store, TreePanel } from '../../../src';

/** Answers a number from 0 up to one below the argument. */
export type Random = (below: number) => number;

/** A panel, and what it can be given anew. */
export interface Scene {
  panel: any;
  random: Random;
  makeColumns(): any[];
  makeStore(count: number): any;
  makeRows(count: number): any[];
}

/**
 * Needs at least one value. A value listed twice is drawn twice as often, as "left" is among the
 * sides.
 */
export const pick = <T>(random: Random, values: readonly T[]): T => values[random(values.length)] as T;

export const cities = ['Aue', 'Bonn', 'Celle', 'Dessau', 'Essen'];
const fields: any[] = ['id', 'name', 'city', { name: 'amount', type: 'int' }, 'note'];

const bodies: Record<string, any> = {
  none: {},
  text: { features: [{ ftype: 'rowbody', getAdditionalData: ({ name }: any) => ({ rowBody: name }) }] },
  widget: { plugins: [{ ptype: 'rowwidget', widget: { wtype: 'component', html: 'widget' } }] },
  expander: { plugins: [{ ptype: 'rowexpander', rowBodyTpl: 'about {name}' }] },
};

/** A grid or a tree with some of the options that there are. */
export function makeScene(random: Random, editedBy?: 'cellediting'): Scene {
  // Shared by all rows of the scene, so rows made later don't repeat an id.
  let lastId = 0;
  const isTree = !random(4);
  const side = pick(random, ['none', 'left', 'left', 'right']);
  const groups = isTree ? null : pick(random, [null, 'grouping', 'groupingsummary']);
  const editing = editedBy ?? pick(random, [null, 'cellediting', 'rowediting']);
  const isVaried = !random(3);
  // Without editing this is null, and the columns get no editor.
  const editor = editing && { wtype: 'textfield', selectOnFocus: !!editedBy && !random(2) };
  const sorters = editedBy ? pick(random, [[], 'name', 'city', 'note']) : [];
  const body = bodies[pick(random, ['none', 'none', 'none', 'text', 'widget', 'expander'])];

  const makeRows = (count: number) =>
    Array.from({ length: count }, () => {
      const id = ++lastId;
      return { id, name: `n${id}`, city: pick(random, cities), amount: random(50), note: `t${random(9)}` };
    });
  const makeStore = (count: number) =>
    new Store({
      fields,
      data: makeRows(count),
      autoDestroy: true,
      sorters,
      ...(groups ? { groupField: 'city' } : {}),
    });
  const makeColumns = () => {
    const locked = side !== 'none';
    // Makes rows of unequal height: an amount of 8 gives 50 pixels, one of 9 gives 18. The height
    // depends on another field than the one shown, so an edit of the amount can change it.
    const renderer = (value: string, _data: any, { data }: any) =>
      `<div style="height:${data.amount % 4 ? 18 : 50}px">${value}</div>`;
    const columns: any[] = [
      { dataIndex: 'name', width: 100, locked, editor, ...(isTree ? { wtype: 'treecolumn' } : {}) },
      { dataIndex: 'amount', width: 100, summaryType: 'sum' },
      { dataIndex: 'city', width: 150, editor },
      { dataIndex: 'note', width: 130, editor, ...(isVaried ? { variableRowHeight: true, renderer } : {}) },
      { dataIndex: 'id', width: 70, locked },
    ];
    // Text and item id both come from the field, which lets a column be found as `#amount`.
    return columns.map((column) => ({ text: column.dataIndex, itemId: column.dataIndex, ...column }));
  };

  const count = pick(random, [0, 6, 40, 300]);
  const options: any = {
    renderTo: document.body,
    title: 'Rows',
    collapsible: true,
    animCollapse: false,
    width: 500,
    // Regions need a height.
    ...(random(4) || side === 'right' ? { height: 320 } : {}),
    columns: makeColumns(),
    features: [
      ...(groups ? [{ ftype: groups, startCollapsed: !random(3), groupHeaderTpl: '{name}' }] : []),
      ...pick(random, [[], [{ ftype: 'summary' }], [{ ftype: 'summary', dock: 'bottom' }]]),
      ...(body.features ?? []),
    ],
    plugins: [
      ...(editing ? [{ ptype: editing }] : []),
      ...(random(2) ? [{ ptype: 'gridfilters' }] : []),
      ...(body.plugins ?? []),
    ],
    bufferedRenderer: random(3) > 0,
    hideHeaders: random(4) ? null : true,
    selModel: pick(random, [
      { type: 'rowmodel', mode: 'MULTI' },
      { type: 'cellmodel' },
      { type: 'checkboxmodel' },
      { type: 'spreadsheet' },
    ]),
    ...(side === 'right' ? { layout: 'border', lockedGridConfig: { region: 'east' } } : {}),
  };
  const children: any[] = [];
  for (const row of isTree ? makeRows(count) : []) {
    // The first row has no parent yet and becomes a branch without a draw. After that a 0 begins a
    // new branch, and 1 to 3 put the row as a leaf into the latest one.
    if (children.length && random(4)) {
      children.at(-1).children.push({ ...row, leaf: true });
    } else {
      children.push({ ...row, expanded: !random(2), children: [] });
    }
  }
  const root = { expanded: true, children };
  // The tree builds its store from a plain description with nested children, while the grid is
  // given a finished store. `rows` of a tree thus exist before the panel does, drawn after its
  // options.
  const panel = isTree
    ? new TreePanel({ ...options, rootVisible: false, animate: false, store: { fields, root, sorters } })
    : new GridPanel({ ...options, store: makeStore(count) });
  return { panel, random, makeColumns, makeStore, makeRows };
}
