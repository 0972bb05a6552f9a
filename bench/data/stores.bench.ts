import { BufferedStore, ResultSet, Store, TreeStore } from '../../src/data';
import { compare, retained } from '../compare';

const count = 100_000;
const fields = ['id', 'name', 'city', 'age', ...Array.from({ length: 6 }, (_, index) => `field${index}`)];
const people = ['Müller', 'van Dijk', 'Schmidt', 'Öztürk', 'O’Neill', 'Żak', 'Lenz', 'de Boer'];
const makeRows = () =>
  Array.from({ length: count }, (_, id) => {
    const row: Record<string, unknown> = {
      id,
      name: `${people[(id * 13) % people.length]} ${(id * 7919) % count}`,
      city: `city ${id % 50}`,
      age: (id * 31) % 97,
    };
    for (let index = 0; index < 6; index++) {
      row[`field${index}`] = id + index;
    }
    return row as { id: number; name: string; city: string; age: number };
  });
type Row = ReturnType<typeof makeRows>[number];
const rows = makeRows();
const byId = (list: Row[]) => new Map(list.map((row) => [row.id, row]));
const store: any = new Store({ fields });
const textOrder = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/** What a grid does first: it shows the rows at the top. */
function render(top: Record<string, unknown>[]): number {
  const cells = (row: Record<string, unknown>) => fields.map((name) => `<td>${row[name]}</td>`).join('');
  document.body.innerHTML = `<table>${top.map((row) => `<tr>${cells(row)}</tr>`).join('')}</table>`;
  return document.body.offsetHeight;
}

compare('show the first 50 of 100,000 records', {
  ours() {
    const shown: any = new Store({ fields, data: rows });
    render(shown.getRange(0, 49).map((record: any) => record.data));
    shown.destroy();
  },
  reference: () => render(rows.slice(0, 50)),
  aim: 3,
});
document.body.innerHTML = '';
compare('load 100,000 records of 10 fields', {
  ours: () => store.loadData(rows),
  reference: () => byId(rows.map((row) => ({ ...row }))),
  rounds: 7,
  aim: 3,
});
compare('filter them', {
  ours: () => store.filter({ id: 'age', property: 'age', operator: '<', value: 40 }),
  reference: () => rows.filter((row) => row.age < 40),
  rounds: 7,
  aim: 2,
});
store.clearFilter();
// What is sorted already is sorted again in no time.
const unsort = () => store.sort('id', 'ASC');
compare('sort them by a number', {
  prepare: unsort,
  ours: () => store.sort('age', 'ASC'),
  reference: () => rows.toSorted((a, b) => a.age - b.age),
  rounds: 7,
  aim: 2,
});
compare('sort them by a text', {
  prepare: unsort,
  ours: () => store.sort('name', 'ASC'),
  reference: () => rows.toSorted((a, b) => textOrder(a.name, b.name)),
  rounds: 7,
  aim: 3,
});
let round = 0;
const heard = { count: 0 };
store.on('update', () => heard.count++);
const listeners = [() => heard.count++];
const index = byId(rows.map((row) => ({ ...row })));
compare('change 1,000 records that are sorted by another field', {
  ours() {
    round++;
    for (let id = 0; id < count; id += 100) {
      store.getById(id).set('field0', round);
    }
  },
  reference() {
    round++;
    for (let id = 0; id < count; id += 100) {
      const row = index.get(id) as any;
      row.before ??= {};
      row.before.field0 ??= row.field0;
      row.field0 = round;
      for (const listener of listeners) {
        listener();
      }
    }
  },
  aim: 10,
});
store.getSorters().clear();
compare('find the places of 1,000 records after one was removed', {
  ours() {
    store.removeAt(0);
    const { items } = store.data;
    let sum = 0;
    for (let index = 0; index < 100_000; index += 100) {
      sum += store.indexOf(items[index]);
    }
    return sum;
  },
  reference() {
    const places = new Map(rows.map((row, index) => [row, index]));
    let sum = 0;
    for (let index = 0; index < 100_000; index += 100) {
      sum += places.get(rows[index] as Row) as number;
    }
    return sum;
  },
  rounds: 7,
});
store.destroy();

const held = [
  retained(() => {
    const loaded: any = new Store({ fields });
    loaded.loadData(makeRows());
    return loaded;
  }),
  retained(() => {
    const list = makeRows();
    return [list, byId(list)];
  }),
].map((size) => size / 1024);
console.log(
  `  held by 100,000 records: ${held[0]?.toFixed()} MB, by plain rows ${held[1]?.toFixed()} MB (aim 1.5)`,
);

// Ten times as many steps should take ten times as long.
const oneByOne = (what: string, steps: number, step: (id: number) => void) => {
  const start = performance.now();
  for (let id = 0; id < steps; id++) {
    step(id);
  }
  console.log(`  ${what} ${steps} one by one: ${(performance.now() - start).toFixed()} ms`);
};
for (const steps of [1000, 10_000]) {
  const tree: any = new TreeStore({ fields: ['id'], root: { expanded: true, children: [] } });
  oneByOne('append nodes,', steps, (id) => tree.getRoot().appendChild({ id, leaf: true }));
  tree.destroy();
  const list: any = new Store({ fields, data: rows.slice(0, steps) });
  list.on('update', () => list.hasChanges());
  oneByOne('change records, and ask for changes each time,', steps, (id) => list.getAt(id).set('age', -1));
  list.destroy();
}

const branch = (depth: number, path: string): object =>
  depth
    ? { id: path, children: Array.from({ length: 27 }, (_, at) => branch(depth - 1, `${path}-${at}`)) }
    : { id: path, leaf: true };
const data = branch(3, 'root');
let start = performance.now();
const tree: any = new TreeStore({ fields: ['id'], root: data });
console.log(`  fill a tree with 20,000 nodes: ${(performance.now() - start).toFixed()} ms`);
start = performance.now();
tree.getRoot().expand(true);
console.log(`  expand all of it, ${tree.getCount()} rows: ${(performance.now() - start).toFixed()} ms`);

let requests = 0;
const total = 1_000_000;
const buffered: any = new BufferedStore({
  fields: ['id'],
  pageSize: 100,
  proxy: { type: 'memory', data: [] },
});
buffered.getProxy().read = (operation: any) => {
  const { start: first, limit } = operation.initialConfig;
  requests++;
  const records = Array.from(
    { length: limit },
    (_, index) => new (buffered.getModel())({ id: first + index }),
  );
  operation.finish(new ResultSet({ records, total }));
  return operation;
};
start = performance.now();
buffered.load();
let most = 0;
for (let row = 0; row < total; row += 50) {
  buffered.getRange(row, row + 49);
  most = Math.max(most, buffered.data.length);
}
console.log(
  `  scroll through a million rows: ${(performance.now() - start).toFixed()} ms, ${requests} requests, ${most} pages held of ${buffered.data.getMaxSize()} allowed`,
);
