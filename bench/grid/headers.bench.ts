/*
 * Compares the headers of a grid with 100 columns and 25 rows to flex boxes whose widths come from
 * one style rule per column. Four things are measured in turn: dragging a column's edge, moving
 * the pointer over the headers, moving a column, and opening the header menu. One grid and one
 * table serve all of them, so each part works on what the earlier parts left. Pointer input is
 * made up by send, and reading offsetHeight forces the layout into the measured time.
 */
import { GridPanel, Store } from '../../src';
import { compare } from '../compare';

const count = 100;
const rowCount = 25;
const indexes = Array.from({ length: count }, (_, index) => index);

const store: any = new Store({
  fields: ['id', 'name'],
  data: Array.from({ length: rowCount }, (_, id) => ({ id, name: `name ${id}` })),
});
const grid: any = new GridPanel({
  renderTo: document.body,
  store,
  width: 920,
  height: 600,
  columns: indexes.map((index) => ({ text: `${index}`, dataIndex: 'name', width: 100 })),
});
grid.headerCt.resizer.setDynamic(true);

/** The same by hand: flex boxes, and a rule for the width of each column. */
const table = document.createElement('div');
const line = (make: (index: number) => string) =>
  `<div class="line">${indexes.map((index) => `<div class="cell c${index}">${make(index)}</div>`).join('')}</div>`;
table.innerHTML = `<style>.line { display: flex } .cell { flex: none; padding: 4px 8px }</style>
  ${line(String)}${Array.from({ length: rowCount }, (_, id) => line(() => `name ${id}`)).join('')}`;
document.body.append(table);
const sheet = new CSSStyleSheet();
// 84 px and the padding of 8 px on both sides make 100 px, the width of the grid's columns. The
// rules are written in the order of the columns, so rules[0] belongs to the first one.
sheet.replaceSync(indexes.map((index) => `.c${index} { width: 84px }`).join('\n'));
document.adoptedStyleSheets.push(sheet);
const rules = [...sheet.cssRules] as CSSStyleRule[];

const send = (node: Element, type: string, clientX: number) =>
  node.dispatchEvent(
    new PointerEvent(type, {
      bubbles: true,
      cancelable: true,
      pointerType: 'mouse',
      buttons: type === 'pointerup' ? 0 : 1,
      clientX,
      clientY: 12,
    }),
  );

const [first] = grid.getColumns();
compare('one of 100 columns dragged to 100 widths', {
  ours() {
    // One pixel inside the right border, where the pointer takes hold of the edge. It is read anew
    // in each run, since the run before may have left another width.
    const edge = first.el.dom.getBoundingClientRect().right - 1;
    send(first.titleEl.dom, 'pointerdown', edge);
    for (let step = 1; step <= 100; step++) {
      // The offsets run from 5 to 53, fall to 4 at step 50 and start over, so the width changes at
      // each step.
      send(document.body, 'pointermove', edge + (step % 50) + 4);
      grid.view.el.dom.offsetHeight;
    }
    send(document.body, 'pointerup', edge);
  },
  reference() {
    for (let step = 1; step <= 100; step++) {
      // One changed rule resizes the cell in all 26 lines.
      (rules[0] as CSSStyleRule).style.width = `${84 + (step % 50) + 4}px`;
      table.offsetHeight;
    }
  },
  rounds: 7,
  aim: 3,
});

/** The pointer's way over headers: their start, their middle, their end. */
const makeMoves = (nodes: Element[]): [Element, number][] =>
  nodes.flatMap((node) => {
    const { left, width } = node.getBoundingClientRect();
    // Ten points from one pixel inside the left border to one pixel inside the right one. A header
    // of 100 px that starts at 0 gets 1, about 11.9, and so on up to 99. With 100 headers that
    // makes the 1,000 moves, whose places are worked out before the timing.
    return Array.from({ length: 10 }, (_, step): [Element, number] => [
      node,
      left + 1 + ((width - 2) * step) / 9,
    ]);
  });
/**
 * The second child is the line of headers, because the style element comes first in the table.
 */
const [ownMoves, moves] = [
  grid.getColumns().map(({ titleEl }: any) => titleEl.dom),
  [...table.querySelectorAll('.line:nth-child(2) > .cell')],
].map(makeMoves) as [[Element, number][], [Element, number][]];
let found: Element | null = null;
table.addEventListener('pointermove', (event) => {
  const cell = (event.target as Element).closest('.cell') as HTMLElement;
  const { left, right } = cell.getBoundingClientRect();
  const isAtEdge = event.clientX - left < 4 || right - event.clientX <= 4;
  // Writes the cursor only when the answer changes. The ten points over one header change it three
  // times: on at the first point, off at the second, on again at the last.
  if (isAtEdge !== (found === cell)) {
    found = isAtEdge ? cell : null;
    cell.style.cursor = isAtEdge ? 'col-resize' : '';
  }
});
compare('1,000 moves over 100 headers', {
  ours() {
    for (const [node, x] of ownMoves) {
      send(node, 'pointermove', x);
    }
  },
  reference() {
    for (const [node, x] of moves) {
      send(node, 'pointermove', x);
    }
  },
});

const { dropZone } = grid.headerCt.reorderer;
const [source, , , target] = grid.getColumns();
compare('one of 100 columns moved there and back', {
  ours() {
    for (const pos of ['after', 'before']) {
      const header = pos === 'after' ? source : target;
      const other = pos === 'after' ? target : source;
      // The drop is called directly, with no drag before it, so the flag is set by hand.
      dropZone.valid = true;
      dropZone.onNodeDrop(null, null, null, { header, dropLocation: { pos: 'after', header: other } });
      grid.view.el.dom.offsetHeight;
    }
  },
  reference() {
    for (const [from, to] of [
      [0, 3],
      [3, 0],
    ] as const) {
      for (const row of table.querySelectorAll('.line')) {
        // The moved cell still counts while the target place is looked up, so a move to the right
        // needs one more. From 0 to 3 the cell goes before child 4 and ends up at index 3; from 3
        // to 0 it goes before child 0, which restores the order. Past the last child, null
        // appends.
        row.insertBefore(row.children[from] as Element, row.children[to + (to > from ? 1 : 0)] ?? null);
      }
      table.offsetHeight;
    }
  },
});

const items = indexes.map((index) => `<label><input type="checkbox">${index}</label>`).join('');
compare('the menu of 100 columns made and opened', {
  ours() {
    grid.headerCt.discardColumnsMenu();
    grid.headerCt.showMenuBy(null, first.el, first);
    grid.headerCt.menu.el.dom.offsetHeight;
  },
  reference() {
    const menu = document.createElement('div');
    menu.style.cssText = 'position: absolute; top: 0; left: 0; z-index: 2';
    // The 100 check boxes are parsed but hidden, so the layout leaves them out.
    menu.innerHTML = `<div>Sort</div><div>Sort</div><div hidden>${items}</div>`;
    document.body.append(menu);
    menu.offsetHeight;
    menu.remove();
  },
});

grid.destroy();
store.destroy();
table.remove();
