import { afterEach } from 'vitest';
import { GridPanel, type GridPanelOptions, Store } from '../../src';

const stores: any[] = [];
const grids: any[] = [];

/** A store of records with a letter each, which is the id too, and its place in the alphabet. */
export function makeStore(letters = 'abcde', config: Record<string, unknown> = {}): any {
  const data = [...letters].map((name) => ({ id: name, name, place: name.charCodeAt(0) - 96 }));
  const store = new Store({ fields: ['id', 'name', 'place', 'note'], data, ...config });
  stores.push(store);
  return store;
}

/** A store of so many records, which are named by their ids from 1 on. */
export function makeNumbers(count: number): any {
  const store = makeStore('');
  store.loadData(Array.from({ length: count }, (_, index) => ({ id: index + 1, name: index + 1 })));
  return store;
}

/** Columns for the letters and their places, 100 pixels wide. */
export const twoColumns = () => [
  { text: 'Name', dataIndex: 'name', itemId: 'name' },
  { text: 'Place', dataIndex: 'place', itemId: 'place' },
];

export function makeGrid(options: Partial<GridPanelOptions> = {}): any {
  const grid = new GridPanel({
    renderTo: document.body,
    store: makeStore(),
    columns: twoColumns(),
    width: 300,
    height: 200,
    ...options,
  });
  grids.push(grid);
  return grid;
}

/** The rows as they are in the document, each with its cells' texts: "a 1, b 2*" with the second one selected. */
export function rows({ view }: any): string {
  return view.all
    .slice()
    .map((item: HTMLElement) => {
      const cells = [...item.querySelectorAll(view.cellSelector)].map(({ textContent }) => textContent);
      return cells.join(' ') + (item.classList.contains(view.selectedItemCls) ? '*' : '');
    })
    .join(', ');
}

/** The visible headers with their widths: "Name 100, Place 100". */
export const headers = ({ headerCt }: any): string =>
  headerCt
    .getVisibleGridColumns()
    .map((column: any) => `${column.text} ${column.getWidth()}`)
    .join(', ');

/** Cells of the first row with their widths, which are those of the headers. */
export const cellWidths = ({ view }: any): number[] =>
  [...view.all.first(true).querySelectorAll(view.cellSelector)].map((cell: any) => cell.offsetWidth);

/** Collects the names of events, with what `describe` makes of their arguments. */
export function listen(
  source: any,
  names: readonly string[],
  describe: (...args: any[]) => string = () => '',
): string[] {
  const log: string[] = [];
  for (const name of names) {
    source.on(name, (...args: any[]) => {
      const more = describe(...args);
      log.push(more ? `${name} ${more}` : name);
    });
  }
  return log;
}

afterEach(() => {
  // Halves of locked grids go with these, not one after the other.
  for (const each of [...grids.splice(0), ...stores.splice(0)]) {
    each.destroy();
  }
});
