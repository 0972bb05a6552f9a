/*
 * Builds a plain table that keeps a fixed number of row elements and moves them along with the
 * scroll position. The first drawing goes through markup; later ones only rewrite the text nodes
 * that are there. Scrolling leads through place to fill, and a new list of rows goes to fill
 * directly. All of them share shown, the rows in their present order, first, the index of the
 * topmost drawn row, and nodes, which finds the element of a drawn row by its id.
 */
import { StringUtil } from '../../src';

export type Row = Record<string, any>;

/** A table by hand that can do nothing but what is measured: it draws the visible rows, and uses their elements again. */
export function makeHandMade(rows: Row[], fields: readonly string[], width: number, rowHeight: number) {
  const header = fields.map((name) => `<div role="columnheader">${name}</div>`).join('');
  const table = document.createElement('div');
  table.innerHTML = `<style>
    .hand-row { display: flex; height: ${rowHeight}px }
    .hand-row > div { flex: none; width: ${width}px; padding: 0 8px; overflow: hidden; border-bottom: 1px solid #ddd;
      line-height: ${rowHeight - 1}px; text-overflow: ellipsis; white-space: nowrap }
    .hand-scroller { width: 920px; height: 570px; overflow: auto }
    .hand-range { overflow: hidden }</style>
    <div class="hand-row" role="row">${header}</div>
    <div class="hand-scroller"><div class="hand-range"><div class="hand-body" role="rowgroup"></div></div></div>`;
  const scroller = table.querySelector('.hand-scroller') as HTMLElement;
  const range = table.querySelector('.hand-range') as HTMLElement;
  const body = table.querySelector('.hand-body') as HTMLElement;
  const count = Math.ceil(570 / rowHeight) + 1;
  const nodes = new Map<unknown, HTMLElement>();
  let shown = rows;
  let first = 0;

  // Runs once and makes the elements that fill uses later. The table has to start with at least
  // count rows, and with text in every cell, because fill expects that many elements and a text
  // node in each cell.
  const draw = () => {
    const cells = (row: Row) =>
      fields.map((name) => `<div role="gridcell">${StringUtil.htmlEncode(row[name])}</div>`).join('');
    const top = shown.slice(first, first + count);
    body.innerHTML = top.map((row) => `<div class="hand-row" role="row">${cells(row)}</div>`).join('');
    nodes.clear();
    top.forEach((row, index) => {
      nodes.set(row.id, body.children[index] as HTMLElement);
    });
  };

  const fill = () => {
    // Without this, ids that have gone out of view would still point at elements that now show
    // other rows, and update would write into the wrong row.
    nodes.clear();
    for (let index = 0; index < count; index++) {
      const node = body.children[index] as HTMLElement;
      const row = shown[first + index];
      node.hidden = !row;
      if (row) {
        nodes.set(row.id, node);
        for (let column = 0; column < fields.length; column++) {
          // Text data is taken literally, so no encoding is needed here, unlike in the markup of
          // draw.
          (node.children[column]?.firstChild as Text).data = row[fields[column] as string];
        }
      }
    }
  };

  const place = () => {
    // The inner bound keeps the window within the list, the outer one keeps the index at 0 when
    // there are fewer rows than elements. With rows of 24 px there are 25 elements; a scrollTop of
    // 2,400 gives row 100 and a shift of 2,400 px. Movement within one row changes nothing and
    // draws nothing.
    const next = Math.max(0, Math.min(Math.floor(scroller.scrollTop / rowHeight), shown.length - count));
    if (next !== first) {
      first = next;
      fill();
      body.style.transform = `translateY(${first * rowHeight}px)`;
    }
  };

  range.style.height = `${rows.length * rowHeight}px`;
  draw();
  document.body.append(table);
  scroller.addEventListener('scroll', place);

  return {
    table,
    scroller,
    show(next: Row[]) {
      // The scroll position and first stay as they are, so the same window is filled from the new
      // list.
      shown = next;
      range.style.height = `${shown.length * rowHeight}px`;
      fill();
    },
    /** The rows are counted by their ids. */
    update(id: number, name: string, value: unknown) {
      (rows[id] as Row)[name] = value;
      // A row that isn't drawn has no entry in nodes, so only its data changes.
      const cell = nodes.get(id)?.children[fields.indexOf(name)];
      if (cell) {
        (cell.firstChild as Text).data = String(value);
      }
    },
    firstText: () => body.firstElementChild?.firstElementChild?.textContent,
  };
}
