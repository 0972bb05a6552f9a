import { DateUtil } from '../../../src';
import { Ledger, toText } from './Ledger';
import type { Server } from './Server';
import { type Language, lists, makeScreen, type Random, several, toChosen } from './screen';

const read = (text: string) => (/^\d{4}-/.test(text) ? DateUtil.parse(text, 'Y-m-d H:i') : JSON.parse(text));

/** The text that fields show for a value, as `toText` has it. */
function displayOf(name: string, text: string, { date, time, point }: Language): string {
  const value: any = read(text);
  const nameOf = (id: unknown) => lists[name]?.find((each) => each.id === id)?.name;
  return value instanceof Date
    ? DateUtil.format(value, name === 'at' ? time : date)
    : lists[name]
      ? [value ?? []]
          .flat()
          .map((id) => nameOf(id) ?? (several.includes(name) ? id : ''))
          .join(', ')
      : typeof value === 'number'
        ? String(value).replace('.', point)
        : String((name === 'extras' ? toChosen(value) : value) ?? '');
}

/** A clerk at a screen, and what should come of it. */
export class Scene {
  readonly panel: any;
  readonly grid: any;
  readonly form: any;
  readonly store: any;
  readonly servers: Server[];
  readonly names: string[];
  readonly isBound: boolean;
  readonly language: Language;
  readonly about: string;
  readonly ledger: Ledger;
  /** Made anew for each step, so that steps can be left out without a change of the others. */
  random: Random;
  /** What has been done in this step, to be read by people. */
  deeds: string[] = [];
  /** The order that the form shows. */
  private shown: any = null;
  /** How many requests had failed when it came. */
  private failuresBefore = 0;
  /** Fields that others have changed since, which only bound ones show. */
  private readonly outdated = new Set<string>();
  /** Texts that stand for nothing, which may stay in their fields. */
  readonly unread = new Map<string, string>();

  constructor(random: Random) {
    this.random = random;
    const { panel, grid, form, store, servers, names, isBound, enterGoesOn, language, about } = makeScreen(
      (below) => this.random(below),
    );
    this.panel = panel;
    this.grid = grid;
    this.form = form;
    this.store = store;
    this.servers = servers;
    this.names = names;
    this.isBound = isBound;
    this.language = language;
    this.about = about;
    this.ledger = new Ledger(store.getRange(), Object.keys(store.getAt(0).data).slice(1), isBound);
    grid.on('selectionchange', () => this.show(this.order));
    form.down('#save').on('click', () => this.save());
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
    if (order && order !== this.shown) {
      if (this.isServerBusy()) {
        this.ledger.doubt();
      }
      this.shown = order;
      this.failuresBefore = this.failures;
      this.outdated.clear();
      this.unread.clear();
      if (!this.isBound) {
        this.form.getForm().loadRecord(order);
        this.ledger.show(order);
      }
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

  private save(): void {
    const form = this.form.getForm();
    if (!this.isBound && this.shown && form.isValid()) {
      this.deeds.push('(saved)');
      form.updateRecord();
      this.ledger.save(this.shown);
    }
  }

  fieldOf(name: string): any {
    return this.form.getForm().findField(name);
  }

  /** What there is to choose from. Cities belong to a country, and agents come and go. */
  choicesOf(name: string): readonly { id: unknown; name: string }[] {
    const field = this.fieldOf(name);
    const isHere = (record: any) => !!record && field.isInStore(record);
    return (lists[name] ?? []).filter(
      ({ id, country }) =>
        (!country || country === this.order.get('country')) &&
        (field.queryMode !== 'local' || isHere(field.store.getById(id))),
    );
  }

  /** The inputs of a field. A group of buttons has several. */
  inputsOf(name: string): HTMLInputElement[] {
    const field = this.fieldOf(name);
    return field.getBoxes?.().map((box: any) => box.inputEl.dom) ?? [field.inputEl.dom];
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

  /** Others have changed an order. */
  note(order: any, name: string): void {
    this.ledger.change(order, name);
    if (order === this.shown && this.isBound) {
      this.unread.delete(name);
    } else if (order === this.shown) {
      this.outdated.add(name);
    }
  }

  /** Tells which fields show something else than they hold. */
  findWrongTexts(): string[] {
    const { shown, names, ledger, failures, failuresBefore, outdated } = this;
    const faults: string[] = [];
    for (const name of shown ? names : []) {
      const { store, forceSelection } = this.fieldOf(name);
      const isMissing = store?.getProxy().isServer && (failures > failuresBefore || store.hasPendingLoad());
      if (!isMissing && !outdated.has(name)) {
        const outcomes = this.isBound ? [toText(shown.get(name))] : ledger.inForm(shown, name).outcomes;
        const unread = this.unread.get(name);
        const held = outcomes.map((outcome) => displayOf(name, outcome, this.language));
        // Combo boxes may go back to what there was before.
        const texts = unread === undefined ? held : lists[name] ? [unread, ...held] : [unread];
        const names = this.choicesOf(name).map((each) => each.name);
        if (lists[name] && texts.some((text) => !names.includes(text))) {
          // What nobody can choose isn't shown any more.
          texts.push('');
        }
        const text = this.textOf(name);
        const isNothing = text === '' && texts.includes('0');
        // What is still being looked up isn't wrong yet.
        const mustBeMarked = text === unread && forceSelection !== false && !(lists[name] && failures);
        if (mustBeMarked && !this.isMarked(name)) {
          faults.push(`${name} of ${shown.id} isn't marked, though nobody can read "${text}"`);
        } else if (!texts.includes(text) && !isNothing) {
          faults.push(`${name} of ${shown.id} shows "${text}" instead of "${texts.join('" or "')}"`);
        }
      }
    }
    return faults;
  }
}
