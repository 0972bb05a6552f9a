/*
 * Tests the rowbody feature, which gives a record's item an extra row below or above its cells,
 * and how features live and end with their grid. makeBodies builds a grid with one such feature,
 * and items turns the drawn rows into text, so that cells and bodies can be compared together.
 * getAdditionalData gets a record's data and returns the content of the body, which has to follow
 * when the record changes.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../src/grid/buffered/BufferedRenderer';
import { Feature, RowBody } from '../../src';
import { listen, makeGrid, makeStore } from './support';

const makeBodies = (feature: object, options: object = {}) =>
  makeGrid({ features: [{ ftype: 'rowbody', ...feature }], store: makeStore('abc'), ...options });

/** The rows of each record's item with the texts in them. */
const items = ({ view }: any): string[] =>
  view.all
    .slice()
    .map(({ rows }: HTMLTableElement) =>
      [...rows].map(({ cells }) => [...cells].map(({ textContent }) => textContent).join(' ')).join(' / '),
    );

test('each record has a body, which follows it', () => {
  const grid = makeBodies({
    // Without a result the body is there but empty: a 1 is followed by a slash and nothing.
    getAdditionalData: (data: any) => (data.note ? { rowBody: `<i>${data.note}</i>` } : undefined),
  });
  const { store, view } = grid;
  expect(items(grid)).toEqual(['a 1 / ', 'b 2 / ', 'c 3 / ']);
  // No column shows the field.
  store.getAt(1).set('note', 'new');
  store.insert(0, { id: 'd', name: 'd', place: 4 });
  expect(items(grid)).toEqual(['d 4 / ', 'a 1 / ', 'b 2 / new', 'c 3 / ']);
  view.refresh();
  expect(items(grid)).toEqual(['d 4 / ', 'a 1 / ', 'b 2 / new', 'c 3 / ']);
  const [cell] = view.el.query('td.w-grid-cell-rowbody');
  // The body's one cell spans the visible columns, two at first and one after place is hidden.
  expect(cell.colSpan).toBe(2);
  grid.down('#place').hide();
  expect(view.el.query('td.w-grid-cell-rowbody').map(({ colSpan }: any) => colSpan)).toEqual([1, 1, 1, 1]);
});

test('bodies can stand above the cells, which are as wide as ever, and there can be several', () => {
  const grid = makeGrid({
    store: makeStore('ab'),
    features: [
      {
        ftype: 'rowbody',
        bodyBefore: true,
        getAdditionalData: ({ place }: any) => ({ rowBody: `over ${place}` }),
      },
      {
        ftype: 'rowbody',
        getAdditionalData: ({ place }: any) => (place > 1 ? { rowBody: `under ${place}` } : {}),
      },
    ],
  });
  expect(items(grid)).toEqual(['over 1 / a 1 / ', 'over 2 / b 2 / under 2']);
  grid.store.getAt(1).set('place', 5);
  expect(items(grid)[1]).toBe('over 5 / b 5 / under 5');
  grid.down('#name').setWidth(130);
  // The body above spans both columns and comes first in the table, so the widths 130 and 100
  // can't be taken from its single cell.
  const widths = [...grid.view.getRow(0).cells].map((cell: any) => cell.offsetWidth);
  expect(widths).toEqual([130, 100]);
});

test('events in a body are those of the record, then of the feature', async () => {
  const grid = makeBodies({ getAdditionalData: () => ({ rowBody: 'text' }) });
  const log: string[] = [];
  for (const [name, source] of Object.entries({ view: grid.view, grid })) {
    for (const event of ['rowclick', 'cellclick', 'beforerowbodyclick', 'rowbodyclick']) {
      source.on(event, () => log.push(`${name} ${event}`));
    }
  }
  const feature = grid.view.findFeature('rowbody');
  const click = async (id: string) => {
    log.length = 0;
    await userEvent.click(feature.getSelectedRow(grid.view, grid.store.getById(id)));
    // The grid's rowclick is left out of the comparison. A click in a body causes no cellclick,
    // which would show up in the list.
    return [grid.getSelection()[0].id, ...log.filter((entry) => entry !== 'grid rowclick')];
  };
  expect(await click('b')).toEqual([
    'b',
    'view rowclick',
    'view beforerowbodyclick',
    'grid beforerowbodyclick',
    'view rowbodyclick',
    'grid rowbodyclick',
  ]);
  // The veto on the view stops the three events after it, but the row is selected all the same.
  grid.view.on('beforerowbodyclick', () => false);
  expect(await click('a')).toEqual(['a', 'view rowclick', 'view beforerowbodyclick']);
});

test('features are found, copied as they were made, and end with the view', () => {
  const own = new RowBody({ id: 'own' });
  const grid = makeGrid({ features: [own, 'rowbody'] });
  const log = listen(grid, ['destroy']);
  expect([grid.view.getFeature('own'), grid.view.findFeature('rowbody'), own.grid]).toEqual([own, own, grid]);
  own.bodyBefore = true;
  own.disable();
  const copy = own.clone() as RowBody;
  // The copy is made from the original configuration, so it has the id but neither the changed
  // bodyBefore nor the disabled state.
  expect([copy instanceof Feature, copy.bodyBefore, copy.disabled, copy.id]).toEqual([
    true,
    false,
    false,
    'own',
  ]);
  grid.destroy();
  expect([own.destroyed, log]).toEqual([true, ['destroy']]);
});
