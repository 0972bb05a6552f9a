import { DateUtil } from '../../../src';
import { type Choice, free, type Language, listOf, type Random, several, toChosen } from './choices';
import { type Entered, Ledger, toText } from './Ledger';
import { makeScreen, type Screen } from './screen';

const read = (text: string) => (/^\d{4}-/.test(text) ? DateUtil.parse(text, 'Y-m-d H:i') : JSON.parse(text));

/** The text that fields show for a value, as `toText` has it. */
function displayOf(name: string, text: string, { date, time, point }: Language): string {
  const value: any = read(text);
  const list = listOf(name);
  const nameOf = (id: unknown) => list?.find((each) => each.id === id)?.name;
  const isAnyText = several.includes(name) || free.includes(name);
  return value instanceof Date
    ? DateUtil.format(value, name === 'at' ? time : date)
    : list
      ? [value ?? []]
          .flat()
          .map((id) => nameOf(id) ?? (isAnyText ? id : ''))
          .join(', ')
      : typeof value === 'number'
        ? String(value).replace('.', point)
        : String((name === 'extras' ? toChosen(value) : value) ?? '');
}

export interface Scene extends Screen {}

/** A clerk at a screen, and what should come of it. */
export class Scene {
  readonly ledger: Ledger;
  /** Made anew for each step, so that steps can be left out without a change of the others. */
  random: Random;
  /** What has been done in this step, to be read by people. */
  deeds: string[] = [];
  /** What has gone wrong at once, while the clerk was at it. */
  readonly faults: string[] = [];
  /** Where somebody is typing, or about to, and whether that is just what stood there before. */
  typing: { id: unknown; name: string; isSame: boolean; hasBegun: boolean } | null = null;
  /** What a save is to bring to the server as soon as its own server has answered. */
  private unsaved: { id: unknown; name: string; outcomes: string[] }[] = [];
  /** Whether the clerk has just come to the field that he is in. */
  hasCome = false;
  /** How often something has been saved. */
  saves = 0;
  /** The number of the order that the form shows. */
  private shown: unknown = null;
  /** How many requests had failed when it came. */
  private failuresBefore = 0;
  /** Fields that others have changed since, which only bound ones show. */
  private readonly outdated = new Set<string>();
  /** Texts that stand for nothing, which may stay in their fields. */
  readonly unread = new Map<string, string>();

  constructor(random: Random) {
    this.random = random;
    const screen = makeScreen(
      (below) => this.random(below),
      () => this.save(),
    );
    Object.assign(this, screen);
    const { store, grid, names, isBound, form, enterGoesOn, orderServer, editing } = screen;
    this.ledger = new Ledger(store, Object.keys(store.getAt(0).data).slice(1), isBound);
    orderServer.on('save', () => this.faults.push(...this.findUnsaved()));
    orderServer.on('reload', (rows: any[], keepsChanges: boolean) => this.reload(rows, keepsChanges));
    if (form) {
      grid.on('selectionchange', () => this.show(this.order));
      form.down('#save').on('click', () => this.save());
    } else {
      editing.on('beforeedit', (_editing: any, { record }: any) => this.show(record));
      editing.on('edit', () => {
        if (!isBound) {
          this.ledger.save({ id: this.shown });
        }
        this.show(null);
      });
      editing.on('canceledit', () => this.show(null));
    }
    for (const name of enterGoesOn ? names : []) {
      this.fieldOf(name).on('specialkey', (_field: any, event: any, { fromBoundList }: any = {}) => {
        if (event.getKey() === event.ENTER && !fromBoundList && name !== 'note') {
          this.goOn();
        }
      });
    }
  }

  /** The selected one. */
  get order(): any {
    return this.grid.getSelection()[0];
  }

  get failures(): number {
    return this.servers.reduce((sum, { failures }) => sum + failures, 0);
  }

  isServerBusy(): boolean {
    return this.servers.some((server) => server.isBusy());
  }

  private show(order: any): void {
    if (order?.id === this.shown) {
      return;
    }
    if (this.isServerBusy()) {
      this.ledger.doubt();
    }
    this.shown = order?.id;
    this.failuresBefore = this.failures;
    this.outdated.clear();
    this.unread.clear();
    if (order && !this.isBound) {
      this.form?.getForm().loadRecord(order);
      this.ledger.show(order);
    }
  }

  /** The program shows the next order, whatever the clerk is at. */
  goOn(): void {
    const { store, grid, order, deeds, ledger } = this;
    const next = store.getAt((store.indexOf(order) + 1) % store.getCount());
    deeds.push(`(order ${next.id} comes)`);
    // What is typed in a combo box may not have been looked up yet.
    ledger.doubt();
    grid.setSelection(next);
  }

  /** Saves all that has been entered, also while somebody types. */
  private save(): void {
    const { isBound, editing, form, shown, ledger, store } = this;
    this.saves++;
    if (!isBound && form && shown && form.getForm().isValid()) {
      this.deeds.push('(saved)');
      form.getForm().updateRecord();
      ledger.save({ id: shown });
    } else if (!isBound && !form) {
      // Editors of rows see to that themselves, once all has been looked up and is right.
      ledger.save({ id: shown }, !editing.editor?.getForm().isValid() || this.isServerBusy());
    }
    const { id, name = '' } = this.typing ?? {};
    const fault = this.isTyping(id, name) && ledger.findFault(id, name);
    if (fault && this.fieldOf(name).store?.getProxy().isServer) {
      this.unsaved.push({ id, name, outcomes: ledger.getOutcomes(id, name) });
    } else if (fault) {
      this.faults.push(`${fault} when it is saved`);
    }
    store.sync();
  }

  /** Tells if a save has brought something else to the server than what stood there. */
  findUnsaved(): string[] {
    const { unsaved, orderServer, servers } = this;
    this.unsaved = [];
    const isWrong = ({ id, name, outcomes }: (typeof unsaved)[number]) =>
      !outcomes.includes(toText(orderServer.rows.find((row) => row['id'] === id)?.[name]));
    return servers.some(({ failures }) => failures)
      ? []
      : unsaved
          .filter(isWrong)
          .map(({ id, name, outcomes }) => `${name} of ${id} isn't saved as ${outcomes.join(' or ')}`);
  }

  /** The orders come from their server again. */
  private reload(rows: any[], keepsChanges: boolean): void {
    const { shown, ledger, store, names, isBound } = this;
    const row = rows.find(({ id }) => id === shown) ?? {};
    const order = store.getById(shown);
    const isNews = (name: string) => !(keepsChanges && order.isModified(name));
    const changed = order
      ? names.filter((name) => isNews(name) && toText(row[name]) !== toText(order.get(name)))
      : [];
    for (const name of changed) {
      this.noteNews(shown, name);
    }
    ledger.reload(rows, keepsChanges, (id, name) => isBound && this.isTyping(id, name));
  }

  isTyping(id: unknown, name: string): boolean {
    const { typing } = this;
    const isMeant = !!typing && typing.id === id && typing.name === name;
    return isMeant && this.inputsOf(name)[0] === document.activeElement;
  }

  fieldOf(name: string): any {
    const { form, grid, order } = this;
    return form
      ? (form.getForm().findField(name) ?? form.down(`#${name}`))
      : grid.columns.find(({ dataIndex }: any) => dataIndex === name).getEditor(order);
  }

  /** What there is to choose from. Cities belong to a country, and agents come and go. */
  choicesOf(name: string): readonly Choice[] {
    const field = this.fieldOf(name);
    const isHere = (record: any) => !!record && field.isInStore(record);
    return (listOf(name) ?? []).filter(
      ({ id, country }) =>
        (!country || country === this.order.get('country')) &&
        (field.queryMode !== 'local' || field.valueField !== 'id' || isHere(field.store.getById(id))),
    );
  }

  /** What the text of a field stands for, if it is left as it is. */
  read(name: string): Entered {
    const field = this.fieldOf(name);
    const text = this.textOf(name);
    if (!this.typing?.hasBegun) {
      // Who has only looked has entered nothing.
      return { values: [], mayFail: true };
    }
    if (!listOf(name)) {
      return field.getErrors().length ? { values: [], mayFail: true } : { values: [field.getValue()] };
    }
    if (text === '' || (free.includes(name) && !field.forceSelection)) {
      return { values: [text || null] };
    }
    // The beginning of a name, or a number, may be enough if it is meant for one alone.
    const begun = this.choicesOf(name).filter((each) => `${each.name} ${each.id}`.includes(text));
    const whole = begun.filter((each) => each.name === text);
    const isKnown = whole.length > 0 && field.store.findExact(field.displayField, text) >= 0;
    return { values: (isKnown ? whole : begun).map(({ id }) => id), mayFail: !isKnown };
  }

  /** The inputs of a field. A group of buttons has several. */
  inputsOf(name: string): HTMLInputElement[] {
    const field = this.fieldOf(name);
    return field.isSegmentedButton
      ? field.items.items.map(({ el }: any) => el.dom)
      : (field.getBoxes?.().map((box: any) => box.inputEl.dom) ?? [field.inputEl?.dom]);
  }

  /** What people see in a field. */
  textOf(name: string): string {
    const field = this.fieldOf(name);
    const [input] = this.inputsOf(name);
    const labelsOf = (selector: string) =>
      [...field.el.dom.querySelectorAll(selector)].map((each) => each.textContent).join(', ');
    switch (name) {
      case 'kind':
      case 'extras':
        if (field.isSegmentedButton) {
          return labelsOf('.w-btn-pressed');
        }
        return String(
          field
            .getBoxes()
            .filter((box: any) => box.inputEl.dom.checked)
            .map((box: any) => box.boxLabel),
        );
      case 'paid':
        return String(input?.checked);
      case 'discount':
        return String(input?.getAttribute('aria-valuenow'));
      case 'terms':
        return field.getEditorBody().innerHTML;
      default:
        return field.itemList ? labelsOf('.w-tagfield-item-text') : String(input?.value);
    }
  }

  private isMarked(name: string): boolean {
    return this.inputsOf(name)[0]?.getAttribute('aria-invalid') === 'true';
  }

  /** Has something happen around somebody who types, which is to disturb nobody. */
  disturb(name: string, happen: () => void): void {
    const [input] = this.inputsOf(name);
    const { typeAhead } = this.fieldOf(name);
    if (!input || input !== document.activeElement || !this.typing) {
      happen();
      return;
    }
    const { value, selectionStart } = input;
    happen();
    const isSame =
      input.value === value || (typeAhead && input.value.toLowerCase().startsWith(value.toLowerCase()));
    if (input !== document.activeElement) {
      this.faults.push(`${name} loses the focus to ${document.activeElement?.className || 'the page'}`);
    } else if (!isSame || input.selectionStart !== selectionStart) {
      const found = `"${input.value}" and the caret at ${input.selectionStart}`;
      this.faults.push(`${name} has ${found} instead of "${value}" and ${selectionStart}`);
    }
  }

  /** Others have changed an order. */
  note(order: any, name: string): void {
    this.ledger.change(order, name, this.isTyping(order.id, name));
    this.noteNews(order.id, name);
  }

  private noteNews(id: unknown, name: string): void {
    if (id === this.shown && !this.isBound) {
      this.outdated.add(name);
    } else if (id === this.shown && !this.isTyping(id, name)) {
      this.unread.delete(name);
    }
  }

  /** Tells which fields show something else than they hold. */
  findWrongTexts(): string[] {
    const { shown, names, ledger, failures, failuresBefore, outdated, store, place } = this;
    const faults: string[] = [];
    for (const name of shown && place === 'form' ? names : []) {
      const field = this.fieldOf(name);
      const isMissing =
        field.store?.getProxy().isServer && (failures > failuresBefore || field.store.hasPendingLoad());
      if (!isMissing && !outdated.has(name)) {
        const order = store.getById(shown);
        const outcomes = this.isBound ? [toText(order.get(name))] : ledger.inForm(order, name).outcomes;
        const unread = this.unread.get(name);
        const held = outcomes.map((outcome) => displayOf(name, outcome, this.language));
        const isList = !!listOf(name);
        // Combo boxes may go back to what there was before.
        const texts = unread === undefined ? held : isList ? [unread, ...held] : [unread];
        const choices = this.choicesOf(name).map((each) => each.name);
        if (isList && texts.some((text) => !choices.includes(text))) {
          // What nobody can choose isn't shown any more.
          texts.push('');
        }
        const text = this.textOf(name);
        const isNothing = text === '' && texts.includes('0');
        // What is still being looked up isn't wrong yet.
        const mustBeMarked = text === unread && field.forceSelection !== false && !(isList && failures);
        if (mustBeMarked && !this.isMarked(name)) {
          faults.push(`${name} of ${shown} isn't marked, though nobody can read "${text}"`);
        } else if (!texts.includes(text) && !isNothing) {
          faults.push(`${name} of ${shown} shows "${text}" instead of "${texts.join('" or "')}"`);
        }
      }
    }
    return faults;
  }
}
