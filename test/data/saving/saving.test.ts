import { expect, test } from 'vitest';
import { define } from '../../../src/core';
import { BufferedStore, Store, TreeStore } from '../../../src/data';
import { getSeeds, numbersFrom } from '../../support/random';
import { fields, makeRows, type Row, Table } from './Table';
import { TableProxy } from './TableProxy';

const seeds = getSeeds('1-15');

/** Somebody at work in a store, and the server behind it. */
class Scene {
  readonly random: (below: number) => number;
  readonly table: Table;
  readonly proxy: TableProxy;
  /** What was entered last, by the key of the row; null for removed ones. */
  readonly entered = new Map<string, Row | null>();
  /** Fields that people write in. */
  names = ['name', 'city'];
  /** Records and nodes that were removed. */
  readonly removed: any[] = [];
  store: any;
  step = 0;
  /** How often the callbacks of `sync` are still to run. */
  private open = 0;

  constructor(
    readonly seed: number,
    rows: readonly Row[],
    options?: object,
  ) {
    this.random = numbersFrom(seed);
    this.table = new Table(rows, this.random);
    this.proxy = new TableProxy({ table: this.table, random: this.random, ...options });
  }

  edit(record: any): void {
    const change = { [this.names[this.random(2)] as string]: `v${this.step}` };
    record.set(change);
    this.note(record, change);
  }

  note(record: any, change: Row): void {
    const key = record.get('key');
    this.entered.set(key, { ...this.entered.get(key), ...change });
  }

  /** What is removed may come back, before the server has heard of it or after. */
  takeBack(): any {
    const [record] = this.removed.splice(this.random(this.removed.length || 1), 1);
    if (record) {
      this.entered.set(record.get('key'), { name: record.get('name'), city: record.get('city') });
    }
    return record;
  }

  save(): void {
    this.open++;
    this.store.sync({ callback: () => this.open-- });
  }

  async answerAll(): Promise<void> {
    // Removals that are saved by themselves go once the code that runs has ended.
    for (await null; !this.proxy.isIdle(); await null) {
      this.proxy.step();
    }
  }

  /** Works on until all is saved, and compares what people see with what they have entered and what the server has. */
  async finish(reload: () => void): Promise<void> {
    const { store, table, entered, seed } = this;
    this.proxy.isHealthy = true;
    for (let round = 0; round < 3; round++) {
      store.sync();
      await this.answerAll();
    }
    expect([table.faults, this.open, store.needsSync], `seed ${seed}`).toEqual([[], 0, false]);
    expect([...store.getRejectRecords(), ...(store.getRawRemovedRecords() ?? [])]).toEqual([]);
    const onServer = new Map([...table.rows.values()].map((row) => [row.key, row]));
    const wrong = [...entered].filter(([key, row]) =>
      row ? Object.keys(row).some((name) => row[name] !== onServer.get(key)?.[name]) : onServer.has(key),
    );
    expect(
      wrong.map(([key, row]) => ({ key, entered: row, saved: onServer.get(key) })),
      `seed ${seed}`,
    ).toEqual([]);
    expect(this.compare(['key', 'name', 'city']), `seed ${seed}`).toEqual([]);
    reload();
    await this.answerAll();
    expect(this.compare(['key', 'name', 'city', 'stock', 'version']), `reloaded, seed ${seed}`).toEqual([]);
    store.destroy();
  }

  /** Tells what is shown otherwise than the server has it. */
  private compare(names: string[]): string[] {
    const show = (row?: Row) => names.map((name) => row?.[name]).join(' ');
    const pairs: string[][] = this.store
      .getRange()
      .map(({ id, data }: any) => [show(data), show(this.table.rows.get(String(id)))]);
    return pairs.filter(([shown, saved]) => shown !== saved).map((pair) => pair.join(' instead of '));
  }
}

test.each([
  ['all at once', {}, {}],
  ['each change by itself', { autoSync: true }, {}],
  ['record by record', {}, { batchActions: false }],
  ['while the server sorts and pages', { remoteSort: true, pageSize: 15 }, {}],
])('what people enter reaches the server once, sent %s', async (_, config, options) => {
  for (const seed of seeds) {
    const scene = new Scene(seed, makeRows(40), options);
    const { random, table, proxy, entered } = scene;
    const store: any = new Store({ fields, proxy, pageSize: 0, ...config } as object);
    scene.store = store;
    store.load();
    for (; scene.step < 300; scene.step++) {
      const record = store.getAt(random(store.getCount() || 1));
      const action = random(12);
      if (action < 3 && record) {
        scene.edit(record);
      } else if (action === 3) {
        const row = { key: `new${scene.step}`, name: 'new', city: 'Bonn' };
        store.insert(random(store.getCount() + 1), row);
        entered.set(row.key, row);
      } else if (action === 4 && record) {
        store.remove(record);
        scene.removed.push(record);
        entered.set(record.get('key'), null);
      } else if (action === 9 && scene.removed.length) {
        store.insert(random(store.getCount() + 1), scene.takeBack());
      } else if (action === 5) {
        scene.save();
      } else if (action === 6 && random(4) === 0) {
        scene.save();
        store.reload();
      } else if (action === 6 && store.getRemoteSort()) {
        store.sort('name', random(2) ? 'ASC' : 'DESC');
        store.flushLoad();
      } else if (action === 7 && store.getPageSize()) {
        store.loadPage(1 + random(3));
      } else if (action === 8) {
        table.changeOne();
      } else {
        proxy.step();
      }
      await null;
    }
    await scene.finish(() => store.load());
  }
});

test.each([
  ['all at once', { autoSync: false }],
  ['each change by itself', { autoSync: true }],
  ['while the list is fetched anew all the time, with rows left out', { autoSync: false }, true],
])(
  'what people change in rows that are fetched as they scroll is saved, sent %s',
  async (_, config, isLive?) => {
    for (const seed of seeds) {
      const scene = new Scene(seed, makeRows(200));
      const { random, table, proxy } = scene;
      table.isSeen = isLive ? ({ id }) => id % 17 > 0 : table.isSeen;
      const store: any = new BufferedStore({
        fields,
        proxy,
        pageSize: 10,
        leadingBufferZone: 10,
        trailingBufferZone: 0,
        defaultViewSize: 10,
        purgePageCount: 1,
        ...config,
      });
      scene.store = store;
      store.load();
      const show = (start: number) => store.getRange(start, Math.min(start + 9, store.getCount() - 1));
      for (; scene.step < 300; scene.step++) {
        const action = random(12);
        const record = store.getAt(random(store.getCount() || 1));
        if (action < 3 && record) {
          scene.edit(record);
        } else if (action < 5 && store.getCount()) {
          show(random(store.getCount()));
        } else if (action === 5) {
          scene.save();
        } else if (action === 6 && random(4) === 0) {
          store.sort('name', random(2) ? 'ASC' : 'DESC');
          store.flushLoad();
        } else if (action === 7) {
          table.changeOne();
        } else if (action === 8 && random(4) === 0) {
          scene.save();
          store[random(2) ? 'load' : 'reload']();
        } else if (action === 9 && isLive) {
          store.reload({ keepsChanges: true });
        } else {
          proxy.step();
        }
        await null;
      }
      await scene.finish(() => store.load());
    }
  },
);

test.each([
  ['removed and put into another store, each change by itself', 'move', { autoSync: true }, true],
  ['moved, and erased by their own proxy', 'erase', {}],
  ['in both stores', 'share', {}],
  ['in both, each change by itself', 'share', { autoSync: true }, true],
])('records are saved once when they are %s', async (_, way, config, hasTwoProxies?) => {
  for (const seed of seeds) {
    const scene = new Scene(seed, makeRows(20));
    const { random, table, proxy, entered } = scene;
    const proxies = [proxy, hasTwoProxies ? new TableProxy({ table, random }) : proxy];
    const model: any = define(null, { extend: 'Dova.data.Model', fields });
    model.setProxy(way === 'erase' ? proxy : null);
    const stores: any[] = proxies.map((each) => new Store({ model, proxy: each, pageSize: 0, ...config }));
    const answerAll = async () => {
      for (await null; !proxies.every((each) => each.isIdle()); await null) {
        proxies[random(2)]?.step();
      }
    };
    stores[0].loadData(makeRows(20));
    for (; scene.step < 200; scene.step++) {
      const [store, other] = random(2) ? stores : stores.toReversed();
      const record = store.getAt(random(store.getCount() || 1));
      const action = random(10);
      if (action < 2 && record) {
        scene.edit(record);
      } else if (action === 2) {
        const row = { key: `new${scene.step}`, name: 'new', city: 'Bonn' };
        store.add(row);
        entered.set(row.key, row);
      } else if (action < 5 && record && !(way === 'share' && other.contains(record))) {
        if (way !== 'share') {
          store.remove(record);
        }
        other.insert(0, record);
      } else if (action === 5 && record) {
        if (way === 'erase') {
          record.erase();
        } else {
          record.drop();
        }
        entered.set(record.get('key'), null);
      } else if (action === 6) {
        store.sync();
      } else {
        proxies[random(2)]?.step();
      }
      await null;
    }
    for (const each of proxies) {
      each.isHealthy = true;
    }
    for (let round = 0; round < 4; round++) {
      stores[round % 2].sync();
      stores[(round + 1) % 2].sync();
      await answerAll();
    }
    const show = (list: Row[]) =>
      list.map(({ id, key, name, city }) => `${id} ${key} ${name} ${city}`).sort();
    const shown = new Set<any>(stores.flatMap((store) => store.getRange()));
    const kept = [...entered].filter(([, row]) => row).map(([key]) => key);
    const saved = [...table.rows.values()];
    expect([table.faults, stores.map((store) => store.needsSync)], `seed ${seed}`).toEqual([
      [],
      [false, false],
    ]);
    expect(show([...shown].map(({ data }) => data)), `seed ${seed}`).toEqual(show(saved));
    expect(
      kept.filter((key) => !saved.some((row) => row.key === key)),
      `seed ${seed}`,
    ).toEqual([]);
    for (const store of stores) {
      store.destroy();
    }
  }
});

define('Test.NamedNode', {
  extend: 'Dova.data.TreeModel',
  identifier: 'uuid',
  fields: ['key', 'name', 'city', 'stock', 'version'],
});

define('Test.OwnNode', { extend: 'Dova.data.Model', fields: [...fields, 'text', 'icon'] });

test.each([
  ['all at once', {}, {}],
  ['each change by itself', { autoSync: true }, {}],
  ['node by node', {}, { batchActions: false }],
  ['while the server sorts', { remoteSort: true }, {}],
  ['with ids of their own', { model: 'Test.NamedNode' }, {}],
  ['with fields that nodes have, too', { model: 'Test.OwnNode' }, {}],
  ['while each answer is the whole tree', { parentIdProperty: 'parentId' }, {}],
])('trees arrive whole, sent %s', async (_, config, options) => {
  const folders = makeRows(30).map((row) => ({
    ...row,
    parentId: row.id < 6 ? 'root' : 1 + (row.id % 5),
    leaf: row.id > 5,
  }));
  for (const seed of seeds) {
    const scene = new Scene(seed, folders, options);
    const { random, table, proxy, entered } = scene;
    scene.names = 'model' in config && config.model === 'Test.OwnNode' ? ['text', 'icon'] : scene.names;
    table.isFlat = 'parentIdProperty' in config;
    const store: any = new TreeStore({ fields, proxy, root: { expanded: true }, ...config } as object);
    scene.store = store;
    for (; scene.step < 300; scene.step++) {
      const nodes: any[] = Object.values(store.byIdMap);
      const [node, other] = [nodes[random(nodes.length)], nodes[random(nodes.length)]];
      const isRoot = node === store.getRoot();
      const action = random(14);
      if (action < 2 && !isRoot) {
        scene.edit(node);
      } else if (action < 5 && other.isLoaded() && !other.isLeaf()) {
        const row = { key: `new${scene.step}`, name: 'new', city: 'Bonn', leaf: random(2) === 0 };
        other.appendChild(row);
        entered.set(row.key, row);
      } else if (action < 7 && !isRoot && other.isLoaded() && !other.isLeaf()) {
        other.appendChild(node);
      } else if (action === 7 && !isRoot && random(3) === 0) {
        const below: any[] = [];
        node.cascade((each: any) => void below.push(each));
        if (below.every((each) => each.isLeaf() || each.isLoaded())) {
          node.remove();
          if (below.length === 1) {
            scene.removed.push(node);
          }
          for (const each of below) {
            entered.set(each.get('key'), null);
          }
        }
      } else if (action === 13 && scene.removed.length && other.isLoaded() && !other.isLeaf()) {
        other.appendChild(scene.takeBack());
      } else if (action === 8) {
        scene.save();
      } else if (action === 9) {
        node.expand();
      } else if (action === 11 && random(2) === 0) {
        const keepsChanges = random(2) === 0;
        if (!keepsChanges) {
          scene.save();
        }
        store.reload({ keepsChanges });
      } else if (action === 12 && store.getRemoteSort()) {
        store.sort('name', random(2) ? 'ASC' : 'DESC');
        store.flushLoad();
      } else if (action === 10) {
        table.changeOne();
      } else {
        proxy.step();
      }
      await null;
    }
    await scene.finish(() => store.load());
  }
});
