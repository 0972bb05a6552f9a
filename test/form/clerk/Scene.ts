import { Ledger, toText } from './Ledger';
import type { Server } from './Server';
import { carriers, cities, countries, insurers, kinds, makeScreen, type Random } from './screen';

const lists: Record<string, readonly { id: unknown; name: string }[]> = {
  carrier: carriers,
  insurer: insurers,
  country: countries,
  city: cities,
};

/** The text that fields show for a value, as `toText` has it. */
function displayOf(name: string, text: string): string {
  if (name === 'due') {
    const [, year, month, day] = text.match(/^(\d+)-(\d+)-(\d+)/) ?? [];
    return year ? `${month}/${day}/${year}` : '';
  }
  if (name === 'at') {
    const [, hours, minutes] = text.match(/ (\d+):(\d+)$/) ?? [];
    return hours ? `${Number(hours) % 12 || 12}:${minutes} ${Number(hours) < 12 ? 'AM' : 'PM'}` : '';
  }
  const value = JSON.parse(text);
  return lists[name] ? (lists[name].find(({ id }) => id === value)?.name ?? '') : String(value ?? '');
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
    const { panel, grid, form, store, servers, names, isBound, enterGoesOn, about } = makeScreen((below) =>
      this.random(below),
    );
    this.panel = panel;
    this.grid = grid;
    this.form = form;
    this.store = store;
    this.servers = servers;
    this.names = names;
    this.isBound = isBound;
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

  /** The inputs of a field. A group of buttons has several. */
  inputsOf(name: string): HTMLInputElement[] {
    const field = this.fieldOf(name);
    return field.isRadioGroup ? field.getBoxes().map((box: any) => box.inputEl.dom) : [field.inputEl.dom];
  }

  /** What people see in a field. */
  private textOf(name: string): string {
    const inputs = this.inputsOf(name);
    if (name === 'kind') {
      return kinds[inputs.findIndex(({ checked }) => checked)] ?? '';
    }
    const [input] = inputs;
    return String(name === 'paid' ? input?.checked : input?.value);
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
      const isMissing = failures > failuresBefore && (name === 'carrier' || name === 'insurer');
      if (!isMissing && !outdated.has(name)) {
        const outcomes = this.isBound ? [toText(shown.get(name))] : ledger.inForm(shown, name).outcomes;
        const unread = this.unread.get(name);
        const held = outcomes.map((outcome) => displayOf(name, outcome));
        // Combo boxes may go back to what there was before.
        const texts = unread === undefined ? held : lists[name] ? [unread, ...held] : [unread];
        const text = this.textOf(name);
        const isNothing = text === '' && texts.includes('0');
        // What is still being looked up isn't wrong yet.
        const mustBeMarked = text === unread && !(lists[name] && failures);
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
