import { DateUtil } from '../../../src';

/** What a field may hold in the end. Usually that is one value. */
interface Entry {
  outcomes: string[];
  /** What it might have held before the last entry. */
  former: string[];
  /** Whether that may still be on its way. */
  isOpen: boolean;
  /** Whether a server has to be asked what it stands for. */
  isLookedUp: boolean;
  /** Whether it is also right if the former value stays. */
  mayFail?: boolean;
  /** Whether a server has failed: as long as the text stands there, it may still be asked again. */
  isDoubtful?: boolean;
  /** What a form had when it began to show the record. */
  loaded?: string;
}

/** What somebody enters, and whether it is also right if the former value stays. */
export interface Entered {
  values: unknown[];
  mayFail?: boolean;
  isLookedUp?: boolean;
}

type Entries = Map<string, Entry>;

/** A date is the same however a record has it. */
export function toText(value: unknown): string {
  const date = typeof value === 'string' && /^\d{4}-\d\d-\d\dT/.test(value) ? new Date(value) : value;
  return date instanceof Date ? DateUtil.format(date, 'Y-m-d H:i') : JSON.stringify(value ?? null);
}

const unite = (...lists: string[][]): string[] => [...new Set(lists.flat())];

const certain = (value: unknown): Entry => ({
  outcomes: [toText(value)],
  former: [],
  isOpen: false,
  isLookedUp: false,
});

const readEntries = (record: any, names: string[]): Entries =>
  new Map(names.map((name) => [name, certain(record.get(name))]));

/** Others change what there is while somebody enters something else. */
function replaceFormer(entry: Entry, former: string[]): void {
  entry.former = former;
  if (entry.mayFail || entry.isDoubtful) {
    entry.outcomes = unite(entry.outcomes, former);
  }
}

/** Keeps what has been entered for each record, and what stands in a form that is still to be saved. */
export class Ledger {
  private readonly records: Map<unknown, Entries>;
  private drafts: Entries = new Map();

  constructor(
    private readonly store: any,
    private readonly names: string[],
    /** Whether what is entered into the form goes to its record at once. */
    private readonly isBound: boolean,
  ) {
    this.records = new Map(store.getRange().map((record: any) => [record.id, readEntries(record, names)]));
  }

  /** What the form should hold in a field while it shows a record. */
  inForm(record: any, name: string): Entry {
    return (this.isBound ? this.records.get(record.id) : this.drafts)?.get(name) as Entry;
  }

  isOpen(record: any, name: string): boolean {
    return !!this.records.get(record.id)?.get(name)?.isOpen;
  }

  /** The form shows another record from now on. */
  show(record: any): void {
    this.drafts = readEntries(record, this.names);
    for (const entry of this.drafts.values()) {
      entry.loaded = entry.outcomes[0];
    }
  }

  enter(record: any, name: string, { values, isLookedUp = false, mayFail = false }: Entered): void {
    const entry = this.inForm(record, name);
    const former = entry.isOpen ? unite(entry.outcomes, entry.former) : entry.outcomes;
    const outcomes = unite(this.read(record, name, values), mayFail ? former : []);
    Object.assign(entry, { outcomes, former, isOpen: true, isLookedUp, mayFail, isDoubtful: false });
  }

  /** The record may have to make something else of a value, such as 0 of nothing. */
  private read(record: any, name: string, values: unknown[]): string[] {
    return values.map((value) => toText(new record.self({ [name]: value }).get(name)));
  }

  /** Somebody settles an entry as far as it has come. Answers what puts it back to what it is about to become. */
  settle(record: any, name: string, { values, mayFail }: Entered): () => void {
    const entry = this.inForm(record, name);
    const { outcomes, former } = entry;
    entry.outcomes = unite(this.read(record, name, values), mayFail ? former : []);
    return () => {
      entry.former = unite(entry.outcomes, former);
      entry.outcomes = outcomes;
    };
  }

  /** Somebody elsewhere has changed a record. What is being typed there wins in the end. */
  change(record: any, name: string, isTyped: boolean): void {
    const entries = this.records.get(record.id);
    const entry = entries?.get(name);
    if (entry && isTyped && this.isBound) {
      replaceFormer(entry, [toText(record.get(name))]);
    } else {
      entries?.set(name, certain(record.get(name)));
    }
  }

  /** A server tells what it has. That holds for all that is neither being typed nor an unsaved change that is kept. */
  reload(
    rows: Record<string, any>[],
    keepsChanges: boolean,
    isTyped: (id: unknown, name: string) => boolean,
  ): void {
    for (const row of rows) {
      const record = this.store.getById(row['id']);
      for (const [name, entry] of this.records.get(row['id']) ?? []) {
        const told = this.read(record, name, [row[name]]);
        const isChanged = record.isModified(name);
        if (isTyped(row['id'], name) || (entry.isLookedUp && entry.isOpen && !isChanged)) {
          // What is typed may have begun with an unsaved change.
          replaceFormer(entry, keepsChanges && isChanged ? unite(entry.former, told) : told);
        } else if (!isChanged && !entry.isOpen) {
          entry.outcomes = told;
        } else if (!keepsChanges || !isChanged) {
          entry.outcomes = unite(entry.outcomes, told);
        }
      }
    }
  }

  /** What has been entered into the form since it shows the record is now the record's, or will be if all is right. */
  save({ id }: { id: unknown }, mayFail = false): void {
    const entries = this.records.get(id);
    for (const [name, entry] of this.drafts) {
      if (entry.isOpen) {
        // Who enters what was there before changes nothing, though others may have.
        const isSame = entry.outcomes.includes(entry.loaded ?? '');
        const others = isSame || mayFail ? (entries?.get(name)?.outcomes ?? []) : [];
        entries?.set(name, { ...entry, outcomes: unite(entry.outcomes, others) });
      }
    }
  }

  /** What waits for a server, or is entered in this field, may come to nothing: then the former value stays. */
  doubt(field?: string): void {
    for (const entries of [this.drafts, ...this.records.values()]) {
      for (const [name, entry] of entries) {
        if (entry.isOpen && (field ? name === field : entry.isLookedUp)) {
          entry.outcomes = unite(entry.outcomes, entry.former);
          entry.isDoubtful = true;
        }
      }
    }
  }

  /** What a record may have in a field. */
  getOutcomes(id: unknown, name: string): string[] {
    return this.records.get(id)?.get(name)?.outcomes ?? [];
  }

  /** Tells if a record has something else than it should have by now. */
  findFault(id: unknown, name: string): string | undefined {
    const outcomes = this.getOutcomes(id, name);
    const value = toText(this.store.getById(id).get(name));
    return outcomes.includes(value)
      ? undefined
      : `${name} of ${id} is ${value} instead of ${outcomes.join(' or ')}`;
  }

  /** Tells what has changed though nobody has entered it and, once all is `settled`, which entries are missing. */
  findFaults(settled: boolean): string[] {
    const faults: (string | undefined)[] = [];
    for (const [id, entries] of this.records) {
      const record = this.store.getById(id);
      for (const [name, entry] of entries) {
        if (settled || !entry.isOpen) {
          faults.push(this.findFault(id, name));
        }
        if (settled && !entry.isDoubtful) {
          Object.assign(entry, certain(record.get(name)));
        }
      }
    }
    return faults.filter((fault) => fault !== undefined);
  }
}
