/*
 * Checks the selection model apart from any grid: which events fire in which order, what a refusal
 * does, and how the selection follows its store. A helper logs the events of a DataViewModel as
 * text, and take hands out and clears that log. The tests go from single to multiple selection,
 * then to listeners that destroy the model, changes of the store, a set owned by the caller,
 * stores that load by pages, and the options.
 */
import { expect, test } from 'vitest';
import {
  Bag,
  BufferedStore,
  Collection,
  DataViewModel,
  type DataViewModelOptions,
  SelectionModel,
} from '../../src';
import { makeStore } from '../view/support';

const eventNames = [
  'beforeselect',
  'select',
  'beforedeselect',
  'deselect',
  'selectionchange',
  'lastselectedchanged',
];

const idsOf = (model: any): string =>
  model
    .getSelection()
    .map(({ id }: any) => id)
    .sort()
    .join('');

/** A model with the events that it has fired since they were last taken. */
function makeModel(
  store: any,
  options: Partial<DataViewModelOptions> = {},
): { model: any; take: () => string[] } {
  const model: any = new DataViewModel({ store, ...options });
  const seen: string[] = [];
  for (const name of eventNames) {
    // Some events carry one record and others a list; flat brings both to a list, and an empty one
    // leaves the bare event name.
    model.on(name, (_model: any, records: any) => {
      seen.push(
        `${name} ${[records]
          .flat()
          .map(({ id }) => id)
          .join('')}`.trim(),
      );
    });
  }
  return { model, take: () => seen.splice(0) };
}

test('one record at most: the new one is asked for first, then the old one leaves', () => {
  const store = makeStore();
  const { model, take } = makeModel(store);
  const [a, b] = store.getRange();
  model.select(a);
  take();
  model.select(b);
  // The change is told once, when the old record is out and the new one in.
  expect(take()).toEqual([
    'beforeselect b',
    'beforedeselect a',
    'deselect a',
    'select b',
    'selectionchange b',
  ]);
  // Either refusal is enough: whether b may not go or a may not come, b stays selected.
  for (const name of ['beforedeselect', 'beforeselect']) {
    const veto = model.on({ [name]: () => false, destroyable: true });
    model.select(a);
    expect([idsOf(model), model.getLastSelected(), take().includes('selectionchange a')]).toEqual([
      'b',
      b,
      false,
    ]);
    veto.destroy();
  }
  // Of a list, a model for one record takes the first.
  model.select(store.getRange(0, 2));
  expect(idsOf(model)).toBe('a');
  take();
  model.select(b, false, true);
  expect([idsOf(model), take()]).toEqual(['b', []]);
  // A locked model ignores these calls, and doDeselect says so with false.
  model.setLocked(true);
  model.deselectAll();
  model.select(0);
  expect([idsOf(model), model.doDeselect(b)]).toEqual(['b', false]);
  model.destroy();
});

test('several records: each is asked for, and one event follows them all', () => {
  const store = makeStore();
  const { model, take } = makeModel(store, { mode: 'multi' });
  const [a, b, c, d] = store.getRange();
  const veto = model.on({ beforeselect: (_model: any, record: any) => record !== b, destroyable: true });
  model.select([a, b, c]);
  expect([idsOf(model), take().at(-1)]).toEqual(['ac', 'selectionchange ac']);
  // The list replaces a and c. As b is refused, the last selected is d, though b stood last.
  model.select([d, b]);
  expect([idsOf(model), model.getLastSelected()]).toEqual(['d', d]);
  veto.destroy();
  model.selectAll();
  take();
  const keep = model.on({ beforedeselect: (_model: any, record: any) => record !== c, destroyable: true });
  // False says that one of the records, c, was refused; a and d have gone all the same.
  expect([model.doDeselect([a, c, d]), idsOf(model)]).toEqual([false, 'bce']);
  model.select([a]);
  // Somebody was against what had to go first.
  expect([idsOf(model), model.getLastSelected()]).toEqual(['c', c]);
  keep.destroy();
  // A range takes records or positions, in either direction: d is at 3, so this covers 1 to 3.
  // True keeps what is selected.
  model.selectRange(d, 1, true);
  expect([idsOf(model), model.isRangeSelected(1, 3), model.isRangeSelected(0, 3)]).toEqual([
    'bcd',
    true,
    false,
  ]);
  // Ends outside the store are cut off: -5 to 1 becomes 0 to 1, which replaces the rest.
  model.selectRange(-5, 1);
  expect(idsOf(model)).toBe('ab');
  model.deselectRange(0, 99);
  expect([model.hasSelection(), model.getLastSelected(), model.getSelectionStart()]).toEqual([
    false,
    null,
    null,
  ]);
  model.destroy();
});

test('listeners may end the model at any point', () => {
  const store = makeStore();
  for (const name of eventNames.slice(0, 5)) {
    const model: any = new DataViewModel({ store, mode: 'MULTI' });
    // With a and b selected, choosing b to d makes a leave and c and d join, so each of the five
    // events has occasion to fire.
    model.select([0, 1].map((index) => store.getAt(index)));
    model.on(name, () => model.destroy());
    model.select(store.getRange(1, 3));
    expect(model.destroyed, name).toBe(true);
    model.destroy();
  }
});

test('a selection stays right while its store changes', () => {
  const store = makeStore('abcdef');
  const { model, take } = makeModel(store, { mode: 'MULTI' });
  model.select(['b', 'd', 'e'].map((id) => store.getById(id)));
  take();

  // Being filtered out isn't being removed: b stays selected and no event fires.
  store.filterBy((record: any) => record.id !== 'b');
  store.sort('name', 'DESC');
  // An edit that moves the record within the store.
  store.getById('d').set('name', 'zz');
  expect([idsOf(model), take()]).toEqual(['bde', []]);
  store.clearFilter();

  store.remove(store.getById('e'));
  expect(take()).toEqual(['beforedeselect e', 'deselect e', 'selectionchange bd']);
  expect(model.getLastSelected().id).toBe('d');

  // A new id must not lose the record: it still counts as selected, and the count stays 2.
  store.getById('d').set('id', 'new');
  expect([model.isSelected(store.getById('new')), model.getCount()]).toEqual([true, 2]);

  // Loading brings new records under known ids. The selection takes over the new object, drops b,
  // which isn't there any more, and tells of it by one change, without asking and without deselect
  // events.
  store.loadData([{ id: 'new' }, { id: 'x' }]);
  expect([model.getSelection(), take()]).toEqual([
    [store.getById('new')],
    ['selectionchange new', 'lastselectedchanged new'],
  ]);
  store.removeAll();
  expect([model.hasSelection(), take()]).toEqual([false, ['selectionchange']]);
  model.destroy();
});

test('records may outlive their time in the store, unless a program empties that', () => {
  const store = makeStore('abc');
  const { model, take } = makeModel(store, { mode: 'MULTI', pruneRemoved: false });
  model.select(store.getRange(0, 1));
  take();
  store.remove(store.getById('a'));
  store.loadData([{ id: 'z' }]);
  expect([idsOf(model), take()]).toEqual(['ab', []]);
  // Turning pruneRemoved off covers remove and loadData, but removeAll empties the selection even
  // so.
  store.removeAll();
  expect([idsOf(model), take()]).toEqual(['', ['selectionchange']]);
  model.destroy();
});

test('the set may belong to somebody else, who hears only of changes', () => {
  const store = makeStore('abc');
  const selected: any = new Collection({ rootProperty: 'data' });
  const { model } = makeModel(store, { mode: 'SIMPLE', selected });
  const heard: string[] = [];
  selected.on('endupdate', () => {
    heard.push(`${model.refreshing ? 'same ' : ''}${idsOf(model)} ${model.getLastSelected()?.id}`);
  });
  model.select(store.getById('a'));
  model.select(store.getById('c'), true);
  model.refresh();
  expect(heard.splice(0)).toEqual(['a a', 'ac c']);
  // The ids are the same but the records are new, so the set is updated once, with refreshing set
  // so that a listener can tell.
  store.loadData([{ id: 'a' }, { id: 'c' }]);
  model.refresh();
  expect(heard.splice(0)).toEqual(['same ac c']);
  // Both records are selected already, so just the deselection is heard.
  model.selectAll();
  model.deselectAll();
  expect(heard).toEqual([' undefined']);
  heard.length = 0;
  model.select(store.getRange());
  heard.length = 0;
  // The value of a field isn't to be emptied when its store changes.
  model.destroy();
  expect(heard).toEqual([]);
});

test('a store with pages is selected as far as it is here', () => {
  const store: any = new BufferedStore({
    fields: ['id'],
    pageSize: 10,
    leadingBufferZone: 10,
    defaultViewSize: 10,
    proxy: { type: 'memory', enablePaging: true, data: Array.from({ length: 500 }, (_, id) => ({ id })) },
  } as any);
  store.load();
  const { model } = makeModel(store, { mode: 'MULTI' });
  // Counted from here on, after the first load, so that a request made by selectAll would show.
  let requests = 0;
  store.on('beforeprefetch', () => void requests++);
  model.selectAll();
  expect([model.getCount(), requests]).toEqual([store.data.getCount(), 0]);
  expect(model.getCount()).toBeGreaterThan(0);
  // Ids 10 to 19 make up page 2, so 13 goes with its page.
  store.data.removeAtKey(2);
  expect(model.isSelected({ id: 13 })).toBe(false);
  model.destroy();
  store.destroy();
});

// The counts are those after sorting and after filtering. Ids 1 and 2 are still in the sorted
// list, but not among those over 40.
test.each([
  [true, [2, 0]],
  [false, [2, 2]],
])(
  'a list that the server sorts keeps what is selected, one that it filters unless pruned (%s)',
  (pruneRemoved, counts) => {
    const data = Array.from({ length: 50 }, (_, id) => ({ id }));
    const store: any = new BufferedStore({
      fields: ['id'],
      proxy: { type: 'memory', enablePaging: true, data },
    } as object);
    store.load();
    const { model } = makeModel(store, { mode: 'MULTI', pruneRemoved });
    model.select([store.getAt(1), store.getAt(2)]);
    store.sort('id', 'DESC');
    const sorted = model.getCount();
    store.filter({ property: 'id', operator: '>', value: 40 });
    expect([sorted, model.getCount()]).toEqual(counts);
    model.destroy();
    store.destroy();
  },
);

test('options say what the set is and which modes there are', () => {
  // The set is a Bag unless it is to be ordered, which takes a Collection. Modes are accepted in
  // lower case, an unknown one becomes SINGLE, and simple turns allowDeselect on.
  const of = (options: object): any => new SelectionModel(options);
  const models = [of({}), of({ ordered: true, mode: 'simple' }), of({ mode: 'odd', allowDeselect: false })];
  expect(
    models.map(({ selected, selectionMode, allowDeselect }) => [selected.self, selectionMode, allowDeselect]),
  ).toEqual([
    [Bag, 'SINGLE', undefined],
    [Collection, 'SIMPLE', true],
    [Bag, 'SINGLE', false],
  ]);
  for (const model of models) {
    model.destroy();
  }
});
