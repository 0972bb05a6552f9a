import { makeGrid } from '../support';

/** Two locked columns beside two that are wider than the rest of the panel. */
export const fourColumns = (): any[] => [
  { text: 'Name', dataIndex: 'name', itemId: 'name', width: 60, locked: true },
  { text: 'Place', dataIndex: 'place', itemId: 'place', width: 60, locked: true },
  { text: 'Id', dataIndex: 'id', itemId: 'id', width: 150 },
  { text: 'Note', dataIndex: 'note', itemId: 'note', width: 150 },
];

export const makeSplit = (options: Record<string, any> = {}): any =>
  makeGrid({ columns: fourColumns(), ...options });

/** The columns of both sides with their widths: "name 60 place 60 | id 150 note 150". */
export const sides = ({ lockedGrid, normalGrid }: any): string =>
  [lockedGrid, normalGrid]
    .map((half) =>
      half
        .getVisibleColumns()
        .map((column: any) => `${column.itemId} ${column.getWidth()}`)
        .join(' '),
    )
    .join(' | ');

// What lies at a place is asked for also while rows hear nothing of the pointer.
document.head.insertAdjacentHTML('beforeend', '<style>.w-grid-cell { pointer-events: auto }</style>');

/** What can be seen in both halves, as the texts of their first columns: "1-10 | 1-10", with "blank" for no row. */
export function seen({ lockedGrid, normalGrid, scrollBody }: any): string {
  const { top } = scrollBody.dom.getBoundingClientRect();
  return [lockedGrid, normalGrid]
    .filter((half) => half.isVisible() && !half.collapsed)
    .map((half) => {
      const { left } = half.body.dom.getBoundingClientRect();
      const texts: string[] = [];
      for (let y = 1; y < scrollBody.dom.clientHeight; y += 4) {
        const row = document
          .elementFromPoint(left + 20, top + y)
          ?.closest<HTMLTableRowElement>('.w-grid-row');
        const text = row?.cells[0]?.textContent ?? 'blank';
        if (text !== texts.at(-1)) {
          texts.push(text);
        }
      }
      return `${texts[0]}-${texts.at(-1)}`;
    })
    .join(' | ');
}

export const columnOf = (grid: any, itemId: string): any =>
  grid.getColumns().find((column: any) => column.itemId === itemId);

/** Ends when the browser has told of scrolling, and what follows is done. */
export const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
