import { afterEach, expect, test } from 'vitest';
import { Component, Dashboard, type DashboardOptions, Dova, define, Panel, Part } from '../../src';
import { mouse } from '../support/pointer';

const ids = new Set<string>();
const set = Dova.state.Manager.set;
Dova.state.Manager.set = function (this: unknown, name: string, value: unknown) {
  ids.add(name);
  return set.call(this, name, value);
};

afterEach(() => {
  for (const id of ids) {
    Dova.state.Manager.clear(id);
  }
  ids.clear();
});

const parts = {
  note: { viewTemplate: { title: '{title}', html: 'Text', height: 100, animateClose: false } },
  plain: 'part',
};

/** A dashboard of notes, whose columns are given by the letters of their titles: "ab c". */
function makeDashboard(columns: string, config: Partial<DashboardOptions> = {}): any {
  return new Dashboard({
    renderTo: document.body,
    width: 800,
    height: 500,
    header: false,
    border: false,
    parts,
    defaultContent: columns
      .split(' ')
      .flatMap((letters, columnIndex) => [...letters].map((title) => ({ type: 'note', title, columnIndex }))),
    ...config,
  });
}

/** The titles of the views by columns, with the columns' widths; "/" begins a row. */
const look = (dashboard: any): string =>
  dashboard
    .getColumns()
    .map((column: any, index: number) => {
      const titles = column.items.items.map((view: any) => view.title).join('');
      const isNewRow = index > 0 && column.rowIndex !== dashboard.getColumns()[index - 1].rowIndex;
      return `${isNewRow ? '/ ' : ''}${titles}:${Math.round(column.columnWidth * 100)}`;
    })
    .join(' ');

const find = (dashboard: any, title: string) => dashboard.down(`dashboard-panel[title=${title}]`);

/** Drags a view by its title to a share of another one's box, or to a point. */
async function drag(
  dashboard: any,
  title: string,
  to: string | [number, number],
  x = 0.5,
  y = 0.5,
): Promise<void> {
  let point = to as [number, number];
  if (typeof to === 'string') {
    const { left, top, width, height } = find(dashboard, to).el.dom.getBoundingClientRect();
    point = [left + width * x, top + height * y];
  }
  await mouse.press(find(dashboard, title).header.getTitle().el);
  await mouse.move(point);
  await mouse.release(point);
}

test('views are dragged within their columns, to others and into new ones', async () => {
  const dashboard = makeDashboard('ab c');
  expect(look(dashboard)).toBe('ab:50 c:50');
  await drag(dashboard, 'a', 'b', 0.5, 0.9);
  expect(look(dashboard)).toBe('ba:50 c:50');
  await drag(dashboard, 'b', 'c', 0.5, 0.1);
  expect(look(dashboard)).toBe('a:50 bc:50');
  // To the right edge: a new column beside the other two.
  await drag(dashboard, 'b', 'c', 0.97, 0.5);
  expect(look(dashboard)).toBe('a:50 c:25 b:25');
  // The column that is left gives its width to the others of the row.
  await drag(dashboard, 'a', 'c', 0.5, 0.9);
  expect(look(dashboard)).toBe('ca:50 b:50');
  await drag(dashboard, 'b', [400, 450]);
  expect(look(dashboard)).toBe('ca:100 / b:100');
  await drag(dashboard, 'b', 'b', 0.02, 0.8);
  expect(look(dashboard)).toBe('ca:100 / b:100');
  expect(document.querySelectorAll('.w-panel-dd-spacer').length).toBe(0);
  expect(find(dashboard, 'b').el.isVisible()).toBe(true);
});

test('the only view of a column makes a new one that fills the row with its neighbour', async () => {
  const dashboard = makeDashboard('a b');
  await drag(dashboard, 'a', 'b', 0.97, 0.5);
  expect(look(dashboard)).toBe('b:50 a:50');
});

test('columns stay where they are when a dragged view makes the dashboard scroll', async () => {
  const dashboard = makeDashboard('a bc', { height: 250 });
  const b = find(dashboard, 'b');
  const [x, y] = b.getXY();
  await mouse.press(find(dashboard, 'a').header.getTitle().el);
  for (const step of [0, 1, 2]) {
    await mouse.move([x + 150, y + 80 + step]);
    expect([b.getXY(), dashboard.body.dom.scrollHeight > 250]).toEqual([[x, y], true]);
  }
  await mouse.release([x + 150, y + 82]);
  expect(look(dashboard)).toBe('bac:100');
});

test('views are dragged that no part has made; let go beside the dashboard they stay', async () => {
  const items = ['ab', 'c'].map((titles) => ({
    columnWidth: 0.5,
    items: [...titles].map((title) => ({ title, height: 100 })),
  }));
  const dashboard = makeDashboard('', { items, parts: null });
  await drag(dashboard, 'a', 'c', 0.5, 0.9);
  expect(look(dashboard)).toBe('b:50 ca:50');
  const a = find(dashboard, 'a');
  const { bottom } = dashboard.el.getRegion();
  await mouse.press(a.header.getTitle().el);
  await mouse.move(find(dashboard, 'b').el);
  await mouse.move([50, bottom + 20]);
  const holder = document.querySelector('.w-panel-dd-spacer');
  expect(holder?.nextElementSibling).toBe(a.el.dom);
  await mouse.release([50, bottom + 20]);
  expect(look(dashboard)).toBe('b:50 ca:50');
});

test('listeners refuse places, and views of nobody are refused', async () => {
  const dashboard = makeDashboard('ab c');
  const seen: string[] = [];
  for (const name of ['validatedrop', 'beforedragover', 'dragover', 'beforedrop', 'drop']) {
    dashboard.on(
      name,
      ({ panel, above }: any) => void seen.push(`${name} ${panel.title} ${above?.title ?? ''}`),
    );
  }
  await drag(dashboard, 'a', 'c', 0.5, 0.1);
  expect([...new Set(seen.splice(0))]).toEqual(
    ['validatedrop', 'beforedragover', 'dragover', 'beforedrop', 'drop'].map((name) => `${name} a c`),
  );
  dashboard.on('validatedrop', () => false);
  await drag(dashboard, 'a', 'b', 0.5, 0.1);
  expect([look(dashboard), seen.includes('drop a b')]).toEqual(['b:50 ac:50', false]);
  const other: any = new Panel({
    renderTo: document.body,
    title: 'x',
    width: 100,
    height: 60,
    draggable: { moveOnDrag: false },
  });
  await mouse.press(other.header.el);
  await mouse.move(find(dashboard, 'b').el);
  expect(other.dd.proxy.dropStatus).toBe('w-dd-drop-nodrop');
  await mouse.release(find(dashboard, 'b').el);
  expect([look(dashboard), other.el.isVisible()]).toEqual(['b:50 ac:50', true]);
});

test('a view may go while listeners are asked about its place', async () => {
  for (const name of ['validatedrop', 'beforedrop']) {
    const dashboard = makeDashboard('ab c');
    const [a, c] = ['a', 'c'].map((title) => find(dashboard, title));
    await mouse.press(a.header.el);
    dashboard.on(name, ({ panel }: any) => panel.destroy());
    await mouse.move(c.el);
    await mouse.release(c.el);
    expect([look(dashboard), document.querySelector('.w-dragging')]).toEqual(['b:50 c:50', null]);
  }
});

test('the arrangement is saved and found again, twice, with what was closed gone', async () => {
  const config = { id: 'board', stateful: true, saveDelay: 0 } as Partial<DashboardOptions>;
  const first = makeDashboard('ab c d', config);
  await drag(first, 'a', 'c', 0.5, 0.1);
  find(first, 'd').close();
  find(first, 'c').collapse(null, false);
  expect(look(first)).toBe('b:50 ac:50');
  first.getColumns()[0].columnWidth = 0.7;
  first.getColumns()[1].columnWidth = 0.3;
  first.updateLayout();
  const { id } = find(first, 'c');
  const idOfMoved = find(first, 'a').id;
  await expect.poll(() => Dova.state.Manager.get(id)?.collapsed).toBeTruthy();
  first.destroy();
  for (const _ of [1, 2]) {
    const next = makeDashboard('x', config);
    expect([look(next), find(next, 'c').id, !!find(next, 'c').collapsed]).toEqual(['b:70 ac:30', id, true]);
    expect(find(next, 'a').id).toBe(idOfMoved);
    next.destroy();
  }
  const last = makeDashboard('x', config);
  // Ids go on where they were.
  expect(last.addView({ type: 'note', title: 'new' }, 0).id).toBe('board_note_5');
  last.destroy();
});

test('views are added where they are asked for', () => {
  const dashboard = makeDashboard('a b');
  dashboard.addView({ type: 'note', title: 'c', id: 'given' }, 0, 1);
  expect(look(dashboard).replace(/:\w+/g, '').replaceAll(' /', '')).toBe('a c b');
  expect(dashboard.items.items.map(({ wtype }: any) => wtype.replace('dashboard-', '')).join(' ')).toBe(
    'column columnsplitter column columnsplitter column',
  );
  dashboard.addView({ type: 'note', title: 'd' }, 9);
  dashboard.addView({ type: 'note', title: 'e' }, 1);
  expect(look(dashboard).replace(/:\w+/g, '').replaceAll(' /', '')).toBe('a ce b d');
  const e = find(dashboard, 'e');
  dashboard.getColumns()[0].add(e);
  expect(look(dashboard).replace(/:\w+/g, '').replaceAll(' /', '')).toBe('ae c b d');
  dashboard.removeAll();
  expect(dashboard.addView({ type: 'note', title: 'f' }).title).toBe('f');
  expect(look(dashboard)).toBe('f:100');
});

test('a part may ask what a new view is to show', () => {
  define('test.AskingPart', {
    extend: 'Dova.dashboard.Part',
    alias: 'part.asking',
    viewTemplate: { title: 'For {who}' },
    displayForm(_view: unknown, _current: unknown, callback: (config: object) => void, scope: unknown) {
      callback.call(scope, { who: 'you' });
    },
  } as never);
  const dashboard = makeDashboard('a', { parts: { ...parts, ask: 'asking' } });
  dashboard.addNew('ask');
  dashboard.addNew('plain');
  expect(dashboard.query('dashboard-panel').map((view: any) => view.title)).toEqual(['a', 'For you', null]);
  expect(dashboard.getPart('ask')).toBeInstanceOf(Part);
  expect(() => dashboard.addView({ type: 'plian' })).toThrow(
    'has no part "plian". Is "plain" what you mean?',
  );
});

test('a view fades before it goes, and is covered while its content loads', async () => {
  const dashboard = makeDashboard('a b', {
    parts: { note: { viewTemplate: { title: '{title}', height: 100 } } },
  });
  const [a, b] = ['a', 'b'].map((title) => find(dashboard, title));
  const content: any = new Component({ getTitle: () => 'Loaded' } as object);
  a.add(content);
  const veto = content.on('beforeload', () => false, null, { destroyable: true });
  content.fireEvent('beforeload');
  expect(a.getLoadMask().isVisible()).toBe(false);
  veto.destroy();
  content.fireEvent('beforeload');
  expect(a.getLoadMask().isVisible()).toBe(true);
  content.fireEvent('exception');
  expect(a.getLoadMask().isVisible()).toBe(false);
  content.fireEvent('load');
  expect(a.title).toBe('Loaded');
  b.close();
  b.close();
  expect(b.destroyed).toBeFalsy();
  await expect.poll(() => b.destroyed).toBe(true);
  expect(look(dashboard)).toBe('Loaded:100');
});
