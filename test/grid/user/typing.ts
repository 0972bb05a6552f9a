/*
 * Plays a user who edits cells while other steps change the same grid, and keeps a model of what
 * has to come of it. startTyping copies the values of the records; takeStep draws a step, acts on
 * the grid and keeps the model up to date; findTypingFaults compares the model with the records
 * and the focused field. The Typist is the shared state: the open edit, the expected values and
 * the faults that steps have noticed themselves. Faults have to be looked for after each step,
 * since that also fills in a caret that isn't known.
 */
import { userEvent } from 'vitest/browser';
import { groupingOf, halvesOf, roomOf } from './faults';
import { pick, type Scene } from './panels';
import { steps } from './steps';

/** The cell that is being edited, and what its field has to show. */
interface Edit {
  id: number;
  field: string;
  text: string;
  /** What is selected of the text. Null allows anything, once. */
  caret: string | null;
  /** Whether somebody has typed something. */
  isTouched: boolean;
}

/** Somebody who edits cells while others change the same rows, and what has to come of it. */
export interface Typist {
  scene: Scene;
  edit: Edit | null;
  /** All values as they have to be, by the ids of their records. */
  values: Map<number, Record<string, unknown>>;
  faults: string[];
}

type Step = (typist: Typist) => Promise<unknown> | unknown;

const editable = ['name', 'city', 'note'];
const viewsOf = (panel: any): any[] => halvesOf(panel).map(({ view }) => view);

/** All records, also those that nobody sees. */
function recordsOf({ store, isTree }: any): any[] {
  // The root comes first in a cascade and isn't a row, so it is cut off. A filtered store keeps
  // all its records in the source of its data; without a source the data themselves are complete.
  const nodes: any[] = [];
  if (isTree) {
    store.getRoot().cascade((node: any) => void nodes.push(node));
  }
  return isTree ? nodes.slice(1) : (store.getData().getSource?.() ?? store.getData()).getRange();
}

/**
 * Copies, so that commit can write what is expected without touching a record.
 */
const readValues = (panel: any) =>
  new Map(recordsOf(panel).map((record) => [record.id, { ...record.getData() }] as const));

/** The fields that can be edited, in the order of their columns. */
const fieldsOf = (panel: any): string[] =>
  panel.getVisibleColumns().flatMap(({ dataIndex }: any) => (editable.includes(dataIndex) ? dataIndex : []));

/** A cell in sight of one of the columns. */
export function findCell({ panel, random }: Scene, fields: readonly string[]): HTMLElement | undefined {
  const room = roomOf(panel).getBoundingClientRect();
  const cells = fields.flatMap((field) =>
    viewsOf(panel).flatMap(({ el }): HTMLElement[] => [
      ...el.dom.querySelectorAll(`.w-grid-row .w-grid-cell[data-columnid="${field}"]`),
    ]),
  );
  const seen = cells.filter((cell) => {
    const { left, top, bottom, height } = cell.getBoundingClientRect();
    const isInside = top >= room.top && bottom <= room.bottom;
    // The callers click 25 pixels in at half height, so that very point has to belong to the cell.
    return isInside && cell.contains(document.elementFromPoint(left + 25, top + height / 2));
  });
  return seen.length ? pick(random, seen) : undefined;
}

/** The field that has the focus, and the cell that it stands in. */
function readEdit(panel: any): { input: HTMLInputElement; cell: HTMLElement | null; edit: Edit } | null {
  const input = document.activeElement as HTMLInputElement;
  const view = viewsOf(panel).find(({ el }) => el.contains(input));
  const cell = input.closest<HTMLElement>('.w-grid-cell');
  const edit = {
    id: view?.getRecord(cell)?.id,
    field: cell?.getAttribute('data-columnid') as string,
    text: input.value,
    caret: `${input.selectionStart} ${input.selectionEnd}`,
    isTouched: false,
  };
  return view && input.matches('input') ? { input, cell, edit } : null;
}

/** What is typed arrives in the record. */
function commit(typist: Typist): void {
  const { edit, values } = typist;
  // Text that nobody has typed isn't written, nor is that of a record which is gone from the
  // values. The edit ends in the model either way.
  const record = edit?.isTouched ? values.get(edit.id) : null;
  if (edit && record) {
    record[edit.field] = edit.text;
  }
  typist.edit = null;
}

function typeInto(edit: Edit, text: string): void {
  // The caret must be known here, as null can't be split. Typing replaces the selection: 'Rome'
  // with '0 4' and 'xy' becomes 'xy' with '2 2', and with '1 1' it becomes 'Rxyome' with '3 3'.
  const [start, end] = (edit.caret as string).split(' ').map(Number) as [number, number];
  edit.text = edit.text.slice(0, start) + text + edit.text.slice(end);
  edit.caret = `${start + text.length} ${start + text.length}`;
  edit.isTouched = true;
}

/** What can be done without an edit. */
const openingSteps: Record<string, Step> = {
  async open(typist) {
    const { panel } = typist.scene;
    const cell = findCell(typist.scene, editable);
    const isOpen = !!cell?.contains(document.activeElement);
    if (cell && !isOpen) {
      // Before the click, because the click takes the focus from the former field, whose text then
      // has to arrive.
      commit(typist);
      await userEvent.dblClick(cell, { position: { x: 25, y: cell.offsetHeight / 2 } });
      typist.edit = readEdit(panel)?.edit ?? null;
    }
    return typist.edit && `${typist.edit.id} ${typist.edit.field}`;
  },
  async enter(typist) {
    // Asked before commit, which clears the edit. Enter ends an open edit; without one it may open
    // the cell that has the focus.
    const isEditing = !!typist.edit;
    commit(typist);
    await userEvent.keyboard('{Enter}');
    typist.edit = (!isEditing && readEdit(typist.scene.panel)?.edit) || null;
  },
};

const typingSteps: Record<string, Step> = {
  ...openingSteps,
  async type(typist) {
    const text = pick(typist.scene.random, ['a', 'xy', 'm', 'zz top', '1']);
    typeInto(typist.edit as Edit, text);
    await userEvent.keyboard(text);
    return text;
  },
  async moveCaret({ edit }) {
    const place = Math.min(1, (edit as Edit).text.length);
    (edit as Edit).caret = `${place} ${place}`;
    await userEvent.keyboard('{Home}{ArrowRight}');
  },
  async escape(typist) {
    // There is no commit, so the values keep what they had, and text that arrives in spite of
    // Escape is found as a fault.
    typist.edit = null;
    await userEvent.keyboard('{Escape}');
  },
  async tab(typist) {
    const { panel, random } = typist.scene;
    const { id, field } = typist.edit as Edit;
    const isBack = !random(3);
    const fields = fieldsOf(panel);
    // Undefined beyond the first or last field. Where Tab leads from there isn't compared.
    const next = fields[fields.indexOf(field) + (isBack ? -1 : 1)];
    commit(typist);
    await userEvent.keyboard(isBack ? '{Shift>}{Tab}{/Shift}' : '{Tab}');
    const edit = readEdit(panel)?.edit ?? null;
    typist.edit = edit;
    // While the store has rows, the focus has to stay in one of them. The cell it reaches is
    // compared when an edit is open, a next field exists and the record is still in the store.
    if (panel.store.getCount() && !document.activeElement?.closest('.w-grid-item')) {
      typist.faults.push('Tab leads out of the rows');
    } else if (edit && next && panel.store.getById(id) && `${edit.id} ${edit.field}` !== `${id} ${next}`) {
      typist.faults.push(`Tab leads from ${id} ${field} to ${edit.id} ${edit.field}`);
    }
    return edit && `${edit.id} ${edit.field}`;
  },
  /** Goes on typing in the next cell, faster than anything is drawn. */
  async hurry(typist) {
    const { panel, random } = typist.scene;
    const { id, field } = typist.edit as Edit;
    const fields = fieldsOf(panel);
    const next = fields[fields.indexOf(field) + 1];
    // Elsewhere other rows or controls may be the next ones.
    const isPlain = !groupingOf(panel) && !panel.store.getFilters().getCount() && !panel.view.rowBodyFeature;
    const isShown = fields.includes(field) && panel.store.getById(id);
    if (!next || !isShown || !isPlain || panel.plugins.some(({ ptype }: any) => /^row/.test(ptype))) {
      return null;
    }
    const [first, second] = [pick(random, ['a', 'zz', '0']), pick(random, ['b', 'xx'])];
    // Tab leaves the field, so the first text counts as committed before the keys are sent.
    typeInto(typist.edit as Edit, first);
    commit(typist);
    await userEvent.keyboard(`${first}{Tab}${second}{Enter}`);
    const record = typist.values.get(id) as Record<string, unknown>;
    const column = panel.getColumns().find(({ dataIndex }: any) => dataIndex === next);
    // Enter commits the second text. It replaces a value that is selected on focus and otherwise
    // follows it: 'Rome' and 'xx' give 'xx' or 'Romexx'.
    record[next] = column.getEditor().selectOnFocus ? second : `${record[next]}${second}`;
    return `${first} ${second}`;
  },
  async click(typist) {
    const cell = findCell(typist.scene, ['amount', 'id']);
    if (cell) {
      commit(typist);
      await userEvent.click(cell, { position: { x: 25, y: cell.offsetHeight / 2 } });
    }
  },
};

const otherNames =
  'scroll scrollSideways sort filter group toggle hideColumn moveColumn resizeColumn lock add remove change changeMuch resize';

/** What others do meanwhile, or the user with the mouse. */
const otherSteps: Record<string, Step> = {
  ...Object.fromEntries(otherNames.split(' ').map((name) => [name, ({ scene }) => steps[name]?.(scene)])),
  changeRow({ edit, scene: { panel, random } }) {
    const field = pick(random, ['amount', ...editable]);
    const record = edit && panel.store.getById(edit.id);
    record?.set({ [field]: field === 'amount' ? random(50) : `o${random(99)}` }, { commit: !!random(2) });
    return record && `${record.id} ${field} ${record.get(field)}`;
  },
  refresh: ({ scene: { panel, random } }) => pick(random, viewsOf(panel)).refreshView(),
  reload({ scene: { panel } }) {
    if (!panel.isTree) {
      panel.store.loadData(recordsOf(panel).map((record) => ({ ...record.data })));
    }
  },
};

/** After a step of others: their values count. Only who closes the group or the node of an edit ends it. */
function takeOver(typist: Typist, isToggling: boolean): void {
  const { edit, scene } = typist;
  const { panel } = scene;
  // Read anew before the commit below, which writes the typed text into this map. In the old one
  // it would be lost.
  typist.values = readValues(panel);
  const record = edit && panel.store.getById(edit.id);
  const isShown =
    fieldsOf(panel).includes(edit?.field as string) &&
    viewsOf(panel).some(({ dataSource }) => dataSource.indexOf(record) >= 0);
  const value = record && String(record.get(edit?.field));
  // A field in which nobody has typed follows its record. The selection after that can't be
  // foretold, so null accepts what is found next.
  if (edit && record && !edit.isTouched && value !== edit.text) {
    Object.assign(edit, { text: value, caret: null });
  }
  // Toggling can take the row away and close its editor. What was typed until then has to be in
  // the record.
  if (isToggling && !isShown && !readEdit(panel)) {
    commit(typist);
  }
}

export const startTyping = (scene: Scene): Typist => ({
  scene,
  edit: null,
  values: readValues(scene.panel),
  faults: [],
});

/** Does something, and answers what it was. */
export async function takeStep(typist: Typist): Promise<string> {
  const { edit, scene } = typist;
  const isOther = !scene.random(3);
  const possible = isOther ? otherSteps : edit ? typingSteps : openingSteps;
  const name = pick(scene.random, Object.keys(possible));
  const answer = await possible[name]?.(typist);
  if (isOther) {
    takeOver(typist, name === 'toggle');
  }
  return `${name} ${answer ?? ''}`;
}

/** What is wrong with the field that is typed in, or with what has come of those before. */
export function findTypingFaults({ edit, faults, scene: { panel }, values }: Typist): string[] {
  // Goes through the records that exist, so one that has been removed is no fault.
  const wrong = recordsOf(panel).flatMap((record) =>
    [...editable, 'amount']
      .filter((field) => record.get(field) !== values.get(record.id)?.[field])
      .map((field) => `${record.id} ${field} is ${record.get(field)}, not ${values.get(record.id)?.[field]}`),
  );
  const now = readEdit(panel);
  if (!now || !edit) {
    const isSame = !now === !edit;
    return [...faults, ...wrong, ...(isSame ? [] : [edit ? 'the edit is over' : 'the edit goes on'])];
  }
  const { cell, input } = now;
  const [over, at] = [input.closest('.w-editor') as Element, cell ?? input].map((each) =>
    each.getBoundingClientRect(),
  ) as [DOMRect, DOMRect];
  // An input that stands in no cell is compared less strictly: its text and caret count once
  // somebody has typed, its cell and position don't.
  const isAway = !cell;
  edit.caret ??= now.edit.caret;
  // Each message is the key of its condition. For the position, top and bottom are added up, so a
  // limit of 4 lets the centres be 2 pixels apart: 100 to 124 against 98 to 122 gives 224 - 220 =
  // 4 and passes.
  const mistakes = {
    [`${now.edit.id} ${now.edit.field} is edited, not ${edit.id} ${edit.field}`]:
      !isAway && (now.edit.id !== edit.id || now.edit.field !== edit.field),
    [`the text is ${now.edit.text}, not ${edit.text}`]:
      now.edit.text !== edit.text && (edit.isTouched || !isAway),
    [`the caret is at ${now.edit.caret}, not ${edit.caret}`]:
      now.edit.caret !== edit.caret && (edit.isTouched || !isAway),
    'the editor stands beside its cell': !isAway && Math.abs(over.top + over.bottom - at.top - at.bottom) > 4,
  };
  return [...faults, ...wrong, ...Object.keys(mistakes).filter((text) => mistakes[text])];
}
