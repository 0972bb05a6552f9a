/*
 * Measures a grid with check box, progress bar and button columns against a list made by hand,
 * over the same 100,000 rows. The first part scrolls both through the same places, with one more
 * kind of column at each turn; the second flips the whole check box column. The store and the list
 * live through the whole run, while each grid is destroyed before the next is made. The list keeps
 * 25 lines in the page and refills them from its scroll listener.
 */
import '../../src/grid/buffered/BufferedRenderer';
import { GridPanel, Store } from '../../src';
import { compare } from '../compare';

const rowHeight = 24;
const rows = Array.from({ length: 100_000 }, (_, id) => ({
  id,
  name: `name ${id}`,
  paid: true,
  sent: (id % 11) / 10,
}));
const store: any = new Store({ fields: ['id', 'name', 'paid', 'sent'], data: rows });

const makeGrid = (columns: object[]): any =>
  new GridPanel({
    renderTo: document.body,
    store,
    width: 600,
    height: 600,
    columns: [{ text: 'Name', dataIndex: 'name', width: 200 }, ...columns],
  });

/** The same by hand: as many rows as can be seen, whose parts are used again. */
const count = Math.ceil(570 / rowHeight) + 1;
const table = document.createElement('div');
const line =
  '<div class="line"><div></div><div><span class="w-grid-checkcolumn"></span></div><div><div class="w-progress"><div class="w-progress-bar"></div></div></div><div><button></button></div></div>';
table.innerHTML = `<style>
  .range { width: 600px; height: 570px; overflow: auto } .range > div { height: ${rows.length * rowHeight}px }
  .line { display: flex; height: ${rowHeight}px } .line > div { width: 140px; overflow: hidden }
</style><div class="range"><div><div>${line.repeat(count)}</div></div></div>`;
document.body.append(table);
const range = table.querySelector('.range') as HTMLElement;
const body = range.firstElementChild?.firstElementChild as HTMLElement;
/**
 * The matches come in document order, not in the order of the selectors, so the parts of a line
 * are text, check box, bar and button, just as the scroll listener takes them apart.
 */
const parts = [...body.children].map((each) => [
  ...each.querySelectorAll<HTMLElement>('.line > :first-child, .w-grid-checkcolumn, .w-progress-bar, button'),
]);
range.addEventListener('scroll', () => {
  // Stops at the last full window: with 25 lines the highest first row is 99,975, so rows[first +
  // index] exists for every line. A scrollTop of 96,000 gives row 4,000.
  const first = Math.min(Math.floor(range.scrollTop / rowHeight), rows.length - count);
  for (let index = 0; index < count; index++) {
    const { name, paid, sent } = rows[first + index] as (typeof rows)[0];
    const [text, check, bar, button] = parts[index] as HTMLElement[];
    (text as HTMLElement).textContent = name;
    check?.classList.toggle('w-grid-checkcolumn-checked', paid);
    (bar as HTMLElement).style.width = `${sent * 100}%`;
    (button as HTMLElement).textContent = name;
  }
  body.style.transform = `translateY(${first * rowHeight}px)`;
});

/** Scrolls to so many places, each of which is drawn at once. */
const scroll = (node: HTMLElement, step: number) => () => {
  for (let jump = 1; jump <= 20; jump++) {
    node.scrollTop = jump * step * rowHeight;
    // The browser sends its own scroll event only later, so one is sent by hand to get the drawing
    // done inside the measured call. Reading offsetHeight then forces the layout.
    node.dispatchEvent(new Event('scroll'));
    node.offsetHeight;
  }
  // Back at the top, the next run starts where this one did.
  node.scrollTop = 0;
  node.dispatchEvent(new Event('scroll'));
};

const check = { wtype: 'checkcolumn', text: 'Paid', dataIndex: 'paid', headerCheckbox: true };
const bar = { wtype: 'widgetcolumn', text: 'Sent', dataIndex: 'sent', widget: { wtype: 'progress' } };
const button = { wtype: 'widgetcolumn', text: 'Name', dataIndex: 'name', widget: { wtype: 'button' } };

for (const [name, columns] of [
  ['check boxes', [check]],
  ['check boxes and bars', [check, bar]],
  ['check boxes, bars and buttons', [check, bar, button]],
] as const) {
  const grid = makeGrid([...columns]);
  const { dom } = grid.view.el;
  for (const [way, step] of [
    ['far jumps', 4000],
    ['turns of the wheel', 4],
  ] as const) {
    compare(`20 ${way} over 100,000 rows with ${name}`, {
      ours: scroll(dom, step),
      reference: scroll(range, step),
      rounds: 7,
    });
  }
  grid.destroy();
}

const grid = makeGrid([check]);
const [, column] = grid.getColumns();
compare('all 100,000 unchecked and checked by the header', {
  ours() {
    column.toggleAll();
    column.toggleAll();
  },
  reference() {
    // Goes through false and then true, so the rows end as they began, with paid true. The data of
    // all 100,000 rows is written, but only the 25 boxes in the page.
    for (const paid of [false, true]) {
      for (const row of rows) {
        row.paid = paid;
      }
      for (const box of body.querySelectorAll('.w-grid-checkcolumn')) {
        box.classList.toggle('w-grid-checkcolumn-checked', paid);
      }
    }
  },
  rounds: 3,
});
grid.destroy();
store.destroy();
table.remove();
