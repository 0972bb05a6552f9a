/*
 * Edits one cell, changes the rows as soon as the edit event comes and again a moment later, then
 * reports where the focus has ended. editInUpheaval draws both changes from upheavals, types,
 * leaves the cell by key or pointer, waits for the second change and compares the focus with the
 * rows that are left. It answers a story and a list of faults instead of throwing, and takes its
 * listener off the panel before it judges.
 */
import { userEvent } from 'vitest/browser';
import { groupingOf, halvesOf, roomOf } from './faults';
import { pick, type Scene } from './panels';
import { findCell } from './typing';

/** What may become of the rows as soon as a cell was edited, or a moment later. */
const upheavals: Record<string, (scene: Scene, record: any) => unknown> = {
  nothing: () => {},
  remove: ({ panel }, record) => (panel.isTree ? record.remove() : panel.store.remove(record)),
  filter: ({ panel }, record) => panel.store.filterBy((each: any) => each !== record),
  sort: ({ panel, random }) =>
    panel.store.sort(pick(random, ['name', 'city']), pick(random, ['ASC', 'DESC'])),
  reload({ panel: { isTree, store } }) {
    if (!isTree) {
      store.loadData(
        (store.getData().getSource?.() ?? store.getData()).getRange().map(({ data }: any) => data),
      );
    }
  },
  redraw: ({ panel }) => halvesOf(panel).map(({ view }) => view.refresh()),
  change: (_scene, record) => record.set('city', 'A'),
};

const lastKeys = ['{Enter}', '{Enter}', '{Tab}', '{Shift>}{Tab}{/Shift}', '{Escape}'];

/** The cell with the focus, or in which something has it. */
function focusedCell(panel: any): { cell: HTMLElement; record: any } | null {
  const cell = document.activeElement?.closest<HTMLElement>('.w-grid-cell');
  const view = cell && halvesOf(panel).find((half) => half.view.el.contains(cell))?.view;
  return view ? { cell, record: view.getRecord(cell) } : null;
}

/** Edits a cell, after which its row may be anywhere or gone. Answers what happened, and what is wrong. */
export async function editInUpheaval(scene: Scene): Promise<{ story: string; faults: string[] }> {
  const { panel, random } = scene;
  const { view = panel.view } = halvesOf(panel).at(-1);
  const start = findCell(scene, ['name', 'city', 'note']);
  if (!start) {
    panel.store.clearFilter();
    return { story: 'all rows again', faults: [] };
  }
  const [now, later] = [pick(random, Object.keys(upheavals)), pick(random, Object.keys(upheavals))];
  // The next row can be foretold if the edited one goes at once or stays. Sort now and remove
  // later isn't plain; remove now, or sort and then change, is.
  const isGoing = /remove|filter/;
  // Where a row has gone to before it is taken away, others follow.
  const isPlain = !groupingOf(panel) && !panel.isTree && (isGoing.test(now) || !isGoing.test(later));
  await userEvent.dblClick(start, { position: { x: 25, y: start.offsetHeight / 2 } });
  const edited = focusedCell(panel)?.record;
  if (!edited || !document.activeElement?.matches('input')) {
    return { story: `nothing to edit in ${edited?.id}`, faults: [] };
  }
  // Taken before the edit, as the rows that remain are later looked up in this order.
  const order: any[] = view.dataSource.getRange().map(({ id }: any) => id);
  const listener = panel.on({
    edit: (_plugin: any, { record }: any) => {
      upheavals[now]?.(scene, record);
      // The panel or the record may be gone when the timer fires, so both are asked first.
      setTimeout(
        () => !panel.destroyed && panel.store.contains(record) && upheavals[later]?.(scene, record),
        random(20),
      );
    },
    destroyable: true,
  });
  const text = pick(random, ['a', 'zz']);
  const key = pick(random, [...lastKeys, 'a click', 'a double click']);
  await userEvent.keyboard(text);
  const other = /click/.test(key) ? findCell(scene, ['name', 'amount', 'city']) : null;
  if (other) {
    await userEvent[key === 'a click' ? 'click' : 'dblClick'](other, {
      position: { x: 25, y: other.offsetHeight / 2 },
    });
  } else {
    await userEvent.keyboard(/click/.test(key) ? '{Enter}' : key);
  }
  // Longer than the timer of the later change, which is set to less than 20 milliseconds.
  await new Promise((done) => setTimeout(done, 40));
  listener.destroy();
  const story = `${edited.id} gets ${text} and ${key}, then ${now}, ${later}`;
  const faults: string[] = [];
  const rows = view.dataSource.getRange();
  // The first row, from the edited one on, that still exists: with a, b, c and b removed it is c,
  // and b itself if it has stayed. If none is left from there on, the focus isn't compared.
  const heir = order.slice(order.indexOf(edited.id)).find((id) => rows.some((each: any) => each.id === id));
  const focused = focusedCell(panel);
  if (rows.length && document.activeElement === document.body) {
    faults.push('nothing has the focus');
  }
  if (isPlain && key === '{Enter}' && heir && focused && focused.record?.id !== heir) {
    faults.push(`the focus is on ${focused.record?.id}, not on ${heir}`);
  }
  // Keys find the focus, wherever it is.
  await userEvent.keyboard('{Escape}{ArrowDown}{ArrowUp}');
  const found = focusedCell(panel);
  const room = roomOf(panel).getBoundingClientRect();
  const box = found?.cell.getBoundingClientRect();
  // A cell that shows by more than one pixel is enough; it needn't be wholly in sight.
  if (rows.length && !(box && box.bottom > room.top + 1 && box.top < room.bottom - 1)) {
    faults.push(`the focus is on ${document.activeElement?.className} out of sight`);
  }
  return { story, faults };
}
