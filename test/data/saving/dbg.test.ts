/*
 * Lets a random user edit, add, move and delete records in two stores over one `Table`, and
 * expects stores and table to agree in the end. For each seed the first store is loaded, 200 steps
 * mix user actions with saves and server answers, and then all is saved and compared. The title
 * isn't only a label: `OWN` gives both stores one model, and `SHARE` leaves a moved record in
 * both.
 */
import { expect, test } from 'vitest';
import { define } from '../../../src/core';
import { Store } from '../../../src/data';
import { numbersFrom } from '../../support/random';
import { Table } from './Table';
import { TableProxy } from './TableProxy';

const fields: any[] = [{ name: 'id', type: 'int' }, 'key', 'name', 'city', { name: 'stock', type: 'int' }, 'version'];
test.each([
  ['one proxy', {}, {}, true],
  ['OWN one proxy', {}, {}, true],
  ['OWN one proxy, auto', {autoSync: true}, {}, true],
  ['SHARE one proxy', {}, {}, true],
  ['SHARE one proxy auto', {autoSync: true}, {}, true],
  ['SHARE two proxies', {}, {}, false],
  ['two proxies', {}, {}, false],
  ['one proxy, auto', { autoSync: true }, {}, true],
  ['one proxy, single', {}, { batchActions: false }, true],
  ['two proxies, auto', { autoSync: true }, {}, false],
])('moves %s', (title, config, options, isShared) => {
  const own: any = title.startsWith('OWN') ? define(null as any, { extend: 'Dova.data.Model', fields } as any) : null;
  const share = title.startsWith('SHARE');
  const bad: string[] = [];
  for (let seed = 1; seed <= 200; seed++) {
    const random = numbersFrom(seed);
    const table = new Table(Array.from({ length: 20 }, (_, i) => ({ id: i + 1, key: `k${i}`, name: `n${i}`, city: 'Ulm', stock: i, version: 1 })), random);
    const make = () => new TableProxy({ table, random, ...options });
    const proxies: any[] = [make()];
    // There are two entries even for one proxy, so `proxies[random(2)]` works in either case.
    proxies.push(isShared ? proxies[0] : make());
    const stores: any[] = proxies.map((proxy) => new Store({ ...(own ? { model: own } : { fields }), proxy, pageSize: 0, ...config } as object));
    own?.setProxy(proxies[0]);
    const answerAll = () => { while (proxies.some((p) => !p.isIdle())) { for (const p of proxies) p.step(); } };
    // The first load must not fail, or both stores would start empty; the second one does anyway.
    proxies[0].isHealthy = true;
    stores[0].load();
    answerAll();
    proxies[0].isHealthy = false;
    const entered = new Map<string, any>();
    let open = 0;
    for (let step = 0; step < 200; step++) {
      const [from, to] = random(2) ? stores : [stores[1], stores[0]];
      const record = from.getAt(random(from.getCount() || 1));
      // 0 and 1 edit, 2 adds, 3 and 4 move, 5 deletes, 6 saves, 7 to 9 let a proxy step. Without a
      // record, an action that needs one falls through to the last branch: 4 on an empty store is
      // a step, too.
      const action = random(10);
      if (action < 2 && record) {
        record.set('name', `v${step}`);
        entered.set(record.get('key'), { name: `v${step}` });
      } else if (action === 2) {
        const row = { key: `new${step}`, name: 'new', city: 'Bonn' };
        from.add(row);
        entered.set(row.key, { name: 'new' });
      } else if (action < 5 && record) {
        if (!share) from.remove(record);
        if (!to.contains(record)) to.insert(0, record);
      } else if (action === 5 && record) {
        if (share) { from.remove(record); to.remove(record); } else if (random(2)) from.remove(record); else record.erase();
        entered.set(record.get('key'), null);
      } else if (action === 6) {
        open++;
        from.sync({ callback: () => open-- });
      } else {
        proxies[random(2)].step();
      }
    }
    // This spares only requests that the server has not worked on. A refusal that is on its way
    // back still arrives, and what it refused needs a later round.
    for (const p of proxies) p.isHealthy = true;
    for (let round = 0; round < 4; round++) { for (const s of stores) s.sync(); answerAll(); }
    const onServer = new Map([...table.rows.values()].map((row) => [row.key, row]));
    const shown = [...new Set(stores.flatMap((s) => s.getRange()))].map((r: any) => `${r.id} ${r.get('key')} ${r.get('name')}`).sort();
    const saved = [...table.rows.values()].map((r) => `${r.id} ${r.key} ${r.name}`).sort();
    const wrong = [...entered].filter(([key, row]) => row ? onServer.get(key)?.name !== row.name : onServer.has(key));
    const text = JSON.stringify([table.faults, open, stores.map((s) => s.needsSync), wrong, shown.filter((x) => !saved.includes(x)), saved.filter((x) => !shown.includes(x))]);
    if (text !== '[[],0,[false,false],[],[],[]]') bad.push(`${seed} ${text.slice(0, 400)}`);
    for (const s of stores) s.destroy();
  }
  // Shows three failing seeds at most, and then their number, so `['0']` means that none failed.
  expect(bad.slice(0, 3).concat(String(bad.length))).toEqual(['0']);
});
