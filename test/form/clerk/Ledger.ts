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
  /** Whether a server has failed: as long as the text stands there, it may still be asked again. */
  isDoubtful?: boolean;
  /** What a form had when it began to show the record. */
  loaded?: string;
}

type Entries = Map<string, Entry>;

export const toText = (value: unknown): string =>
  value instanceof Date ? DateUtil.format(value, 'Y-m-d H:i') : JSON.stringify(value ?? null);

const unite = (...lists: string[][]): string[] => [...new Set(lists.flat())];

const readEntries = (record: any, names: string[]): Entries =>
  new Map(
    names.map((name) => [
      name,
      { outcomes: [toText(record.get(name))], former: [], isOpen: false, isLookedUp: false },
    ]),
  );

/** Keeps what has been entered for each record, and what stands in a form that is still to be saved. */
export class Ledger {
  private readonly records: Map<any, Entries>;
  private drafts: Entries = new Map();

  constructor(
    records: any[],
    private readonly names: string[],
    /** Whether what is entered into the form goes to its record at once. */
    private readonly isBound: boolean,
  ) {
    this.records = new Map(records.map((record) => [record, readEntries(record, names)]));
  }

  /** What the form should hold in a field while it shows a record. */
  inForm(record: any, name: string): Entry {
    return (this.isBound ? this.records.get(record) : this.drafts)?.get(name) as Entry;
  }

  isOpen(record: any, name: string): boolean {
    return !!this.records.get(record)?.get(name)?.isOpen;
  }

  /** The form shows another record from now on. */
  show(record: any): void {
    this.drafts = readEntries(record, this.names);
    for (const entry of this.drafts.values()) {
      entry.loaded = entry.outcomes[0];
    }
  }

  /** Somebody enters a value. With `mayFail` it is also right if the former one stays. */
  enter(record: any, name: string, values: unknown[], { isLookedUp = false, mayFail = false } = {}): void {
    const entry = this.inForm(record, name);
    const former = entry.isOpen ? unite(entry.outcomes, entry.former) : entry.outcomes;
    // The record may have to make something else of it, such as 0 of nothing.
    const texts = values.map((value) => toText(new record.self({ [name]: value }).get(name)));
    const outcomes = unite(texts, mayFail ? former : []);
    Object.assign(entry, { outcomes, former, isOpen: true, isLookedUp, isDoubtful: false });
  }

  /** Somebody elsewhere has changed a record. */
  change(record: any, name: string): void {
    const entry = { outcomes: [toText(record.get(name))], former: [], isOpen: false, isLookedUp: false };
    this.records.get(record)?.set(name, entry);
  }

  /** What has been entered into the form since it shows the record is now the record's. */
  save(record: any): void {
    const entries = this.records.get(record);
    for (const [name, entry] of this.drafts) {
      if (entry.isOpen) {
        // Who enters what was there before changes nothing, though others may have.
        const isSame = entry.outcomes.includes(entry.loaded ?? '');
        const others = isSame ? (entries?.get(name)?.outcomes ?? []) : [];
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

  /** Tells what has changed though nobody has entered it and, once all is `settled`, which entries are missing. */
  findFaults(settled: boolean): string[] {
    const faults: string[] = [];
    for (const [record, entries] of this.records) {
      for (const [name, entry] of entries) {
        const value = toText(record.get(name));
        if ((settled || !entry.isOpen) && !entry.outcomes.includes(value)) {
          faults.push(`${name} of ${record.id} is ${value} instead of ${entry.outcomes.join(' or ')}`);
        }
        if (settled && !entry.isDoubtful) {
          Object.assign(entry, { outcomes: [value], former: [], isOpen: false });
        }
      }
    }
    return faults;
  }
}
