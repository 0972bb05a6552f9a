import { expect } from 'vitest';
import { numbersFrom } from '../../support/random';
import { makeRows, type Row, Table } from './Table';
import { TableProxy } from './TableProxy';

export interface Way {
  /** For each store the number of the table that it saves to. */
  places: readonly number[];
  /** Whether the stores of a table have one proxy. */
  isShared?: boolean;
  /** Whether proxies have an address for each action, and none for all. */
  hasApi?: boolean;
  /** Whether the stores of a table are lists that differ by their parameters, and may show the same records. */
  hasLists?: boolean;
  /** Whether one of the stores ends on the way, whatever is unsaved in it. */
  closes?: boolean;
  /** Of the proxies. */
  options?: object;
  /** Of the stores. */
  config?: object;
}

/** Stores that save to one table or to several, and somebody who moves records between them. */
export class Places {
  readonly random: (below: number) => number;
  readonly tables: Table[] = [];
  readonly proxies: TableProxy[] = [];
  readonly stores: any[];
  step = 0;
  /** What was entered last, by the key of the row; null for removed ones. */
  private readonly entered = new Map<string, Row | null>();
  private readonly removed = new Set<string>();
  private readonly known = new Set<string>();

  constructor(
    private readonly seed: number,
    private readonly way: Way,
    makeStore: (config: object, isFirst: boolean, table: Table) => any,
    adapt = (row: Row): Row => row,
  ) {
    const { places, isShared, hasApi, hasLists, options, config } = way;
    this.random = numbersFrom(seed);
    const { random, tables, proxies } = this;
    this.stores = places.map((place, list) => {
      const isFirst = !tables[place];
      const table = (tables[place] ??= new Table(makeRows(20, 'kl'[place]).map(adapt), random));
      const url = `/table${place}`;
      const address = hasApi
        ? { url: null, api: { read: url, create: url, update: url, destroy: url } }
        : { url };
      const known = proxies.find((proxy) => isShared && proxy.table === table);
      const extraParams = hasLists ? { list } : {};
      const proxy = known ?? new TableProxy({ table, random, extraParams, ...address, ...options });
      proxies.push(proxy);
      return makeStore({ proxy, ...config }, isFirst, table);
    });
  }

  pick<T>(list: readonly T[]): T {
    return list[this.random(list.length || 1)] as T;
  }

  /** The stores that have a record. */
  findHolders(record: any): any[] {
    return this.stores.filter((store) => !store.destroyed && store.contains(record));
  }

  /** The stores to work in; from some step on they are one less. */
  getOpen(): any[] {
    if (this.way.closes && this.step === 50 + (this.seed % 140)) {
      this.pick(this.stores).destroy();
      // Nobody would try again what the server refuses now.
      this.heal();
    }
    return this.stores.filter((store) => !store.destroyed);
  }

  heal(): void {
    for (const proxy of this.proxies) {
      proxy.heal();
    }
  }

  edit(record: any): void {
    const change = { [this.random(2) ? 'name' : 'city']: `v${this.step}` };
    const key = record.get('key');
    record.set(change);
    this.entered.set(key, { ...this.entered.get(key), ...change });
  }

  make(): Row {
    const row = { key: `new${this.step}`, name: 'new', city: 'Bonn' };
    this.entered.set(row.key, row);
    return row;
  }

  noteRemoval(record: any): void {
    this.removed.add(record.get('key'));
    this.entered.set(record.get('key'), null);
  }

  noteReturn(record: any): void {
    this.entered.set(record.get('key'), { name: record.get('name'), city: record.get('city') });
  }

  async answerAll(): Promise<void> {
    // Removals that are saved by themselves go once the code that runs has ended.
    for (await null; !this.proxies.every((proxy) => proxy.isIdle()); await null) {
      this.pick(this.proxies).step();
    }
  }

  /** Nothing is ever missing on the server, but for what somebody has removed. */
  check(): void {
    const { seed, step, tables, known } = this;
    const keys = new Set(tables.flatMap(({ rows }) => [...rows.values()]).map(({ key }) => key));
    for (const key of keys) {
      known.add(key);
    }
    const lost = [...known].filter((key) => !keys.has(key) && !this.removed.has(key));
    expect(lost, `lost, seed ${seed}, step ${step}`).toEqual([]);
  }

  /**
   * Saves each store once, in any order. Then each row is in one table, where it is shown, with what was entered last.
   */
  async finish(getRecords: (store: any) => any[], names: readonly string[]): Promise<void> {
    const { seed, tables, proxies, stores, entered } = this;
    const open = this.getOpen();
    this.heal();
    await this.answerAll();
    for (const store of this.random(2) ? open : open.toReversed()) {
      store.sync();
    }
    await this.answerAll();
    this.check();
    const rows = tables.flatMap((table) => [...table.rows.values()]);
    const saved = new Map(rows.map((row) => [row.key, row]));
    // A folder that didn't get all that is in it, since its store has ended, stays in the old place, too.
    const isKept = ({ leaf }: Row) => this.way.closes && leaf === false;
    const doubled = rows.filter((row) => saved.get(row.key) !== row && !isKept(row));
    expect([tables.flatMap(({ faults }) => faults), doubled], `seed ${seed}`).toEqual([[], []]);
    if (this.way.closes) {
      return;
    }
    const show = (list: readonly Row[]) => list.map((row) => names.map((name) => row[name]).join(' ')).sort();
    tables.forEach((table, place) => {
      const own = stores.filter((_, index) => proxies[index]?.table === table);
      const shown = [...new Set(own.flatMap(getRecords))].map(({ data }) => data);
      const keys = new Set(shown.map(({ key }) => key));
      const expected = [...table.rows.values()].filter(({ key }) => keys.has(key));
      expect(show(shown), `table ${place}, seed ${seed}`).toEqual(show(expected));
    });
    const wrong = [...entered].filter(([key, row]) =>
      row ? Object.keys(row).some((name) => row[name] !== saved.get(key)?.[name]) : saved.has(key),
    );
    expect(wrong, `seed ${seed}`).toEqual([]);
    expect(stores.map((store) => store.needsSync)).toEqual(stores.map(() => false));
    for (const store of stores) {
      store.destroy();
    }
  }
}
