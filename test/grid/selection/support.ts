import { mouse } from '../../support/pointer';
import { makeGrid, makeStore } from '../support';

/** A sheet with the columns a to d behind the numbers of its rows, which hold 1 a, 1 b and so on. */
export function makeSheet(selModel: object = {}, options: Record<string, any> = {}): any {
  const data = Array.from({ length: 8 }, (_, index) => ({
    id: index + 1,
    ...Object.fromEntries([...'abcd'].map((name) => [name, `${index + 1}${name}`])),
  }));
  return makeGrid({
    store: makeStore('', { fields: ['id', ...'abcd'], data }),
    columns: [...'abcd'].map((name) => ({ text: name, dataIndex: name, itemId: name, width: 60 })),
    width: 400,
    height: 300,
    selModel: { type: 'spreadsheet', ...selModel },
    ...options,
  });
}

/** What is shown as selected: rows by their ids, cells by row and column. */
export function marked({ view }: any): string {
  const { ownerGrid } = view;
  const find = (cls: string): HTMLElement[] => [...ownerGrid.el.dom.querySelectorAll(`.${cls}`)];
  const rows = find(view.selectedItemCls).map((item) => view.getRecord(item)?.id);
  const cells = find(view.selectedCellCls).map((cell) => {
    const column = view.getHeaderByCell(cell);
    return `${column.getView().getRecord(cell).id}${column.itemId ?? '#'}`;
  });
  return [...new Set(rows), ...cells].join(' ');
}

/** What the selection says that it holds, cell by cell. */
export function held(grid: any): string {
  const cells: string[] = [];
  grid
    .getSelectionModel()
    .getSelected()
    ?.eachCell(({ record, column }: any) => {
      if (column.dataIndex) {
        cells.push(`${record.id}${column.dataIndex}`);
      }
    });
  return cells.join(' ');
}

/** The cell of a record, such as "3b". The column "#" has the numbers. */
export function cellOf({ view }: any, name: string): HTMLElement {
  const column = view
    .getVisibleColumnManager()
    .getColumns()
    .find((each: any) => (name.endsWith('#') ? each.isRowNumberer : each.itemId === name.at(-1)));
  return view.getCell(view.store.getById(Number.parseInt(name, 10)), column);
}

export const middleOf = (element: Element): [x: number, y: number] => {
  const { left, top, width, height } = element.getBoundingClientRect();
  return [left + width / 2, top + height / 2];
};

/** Drags from one cell over others, with one move to each. */
export async function dragOver(grid: any, from: string, ...over: string[]): Promise<void> {
  await mouse.press(middleOf(cellOf(grid, from)));
  for (const name of over) {
    await mouse.move(middleOf(cellOf(grid, name)));
  }
  await mouse.release(middleOf(cellOf(grid, over.at(-1) as string)));
}
