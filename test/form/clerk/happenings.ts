import { clock } from '../../support/clock';
import { listOf, pick, several } from './choices';
import { avoids } from './known';
import { toText } from './Ledger';
import type { Scene } from './Scene';
import { texts } from './texts';

/** What others may set in an order. */
function pickNews({ random, language }: Scene): { name: string; value: unknown } {
  const name = pick(random, [
    ...Object.keys(texts),
    ...['carrier', 'insurer', 'client', 'state', 'urgency', 'unit', 'services', 'days'],
  ]);
  const chosen = pick(random, listOf(name) ?? [])?.id;
  const value = several.includes(name) ? [chosen] : (chosen ?? texts[name]?.(random, language)[1]);
  return { name, value };
}

/** What goes on around the clerk, whatever he is at. What can't happen at the moment leaves no deeds. */
export const happenings: Record<string, (scene: Scene) => void> = {
  /** Somebody else changes an order. */
  change(scene) {
    const { random, store, ledger, deeds } = scene;
    const order = random(2) ? scene.order : store.getAt(random(store.getCount()));
    const { name, value } = pickNews(scene);
    if (!ledger.isOpen(order, name) || scene.isTyping(order.id, name)) {
      deeds.push(`(others set ${name} of ${order.id} to ${toText(value)})`);
      order.set(name, value);
      scene.note(order, name);
    }
  },
  /** The field in which the clerk is gets another value. */
  push(scene) {
    const { typing, store, deeds, random, language } = scene;
    const { id, name = '' } = typing ?? {};
    const value = texts[name]?.(random, language)[1] ?? pick(random, listOf(name) ?? [])?.id;
    if (value !== undefined && scene.isTyping(id, name) && !several.includes(name)) {
      const order = store.getById(id);
      deeds.push(`(others set ${name} of ${id} to ${toText(value)}, too)`);
      order.set(name, value);
      scene.note(order, name);
    }
  },
  /** A list is loaded anew. */
  renew(scene) {
    const { random, names, deeds } = scene;
    const name = pick(
      random,
      names.filter((each) => listOf(each) && each !== 'city'),
    );
    if (name) {
      const { store, valueField, displayField } = scene.fieldOf(name);
      deeds.push(`(the list of ${name} is loaded anew)`);
      if (store.getProxy().isServer) {
        store.load();
      } else {
        store.loadData(
          (listOf(name) ?? []).map(({ id, name }) => ({ id, [displayField]: name, [valueField]: id })),
        );
      }
    }
  },
  /** All orders are loaded anew, of which others have changed one. */
  reload(scene) {
    const { random, orderServer, store, deeds } = scene;
    const row = pick(random, orderServer.rows);
    const { name, value } = pickNews(scene);
    const keepsChanges = !!random(4);
    deeds.push(`(the orders are loaded anew${keepsChanges ? '' : ', and changes given up'}:`);
    deeds.push(`${name} of ${row['id']} is ${toText(value)})`);
    row[name] = value;
    store.reload({ keepsChanges });
  },
  sort({ random, store, deeds }) {
    const property = pick(random, ['id', 'customer', 'pieces', 'due']);
    deeds.push(`(the orders are sorted by ${property})`);
    store.sort(property, pick(random, ['ASC', 'DESC']));
  },
  /** A cover lies over all for a while. */
  mask({ random, panel, deeds }) {
    const time = pick(random, [50, 500]);
    deeds.push(`(a mask lies over all for ${time} ms)`);
    panel.setLoading('Wait');
    window.setTimeout(() => panel.destroyed || panel.setLoading(false), time);
  },
  answer({ random, servers, deeds }) {
    deeds.push('(an answer comes)');
    pick(random, servers).answerEarly();
  },
};

export function happen(scene: Scene, key: string): void {
  if (!(scene.typing?.isSame && avoids('news for a text typed again'))) {
    happenings[key]?.(scene);
    // Nobody is so quick as to do something before the fields know of it.
    clock.pass(1);
  }
}

/** Waits for the list of a field, or until there is no hope. */
export function awaitList(field: any, isThere: (field: any) => unknown): void {
  for (let tries = 0; tries < 20 && !isThere(field); tries++) {
    clock.pass(100);
  }
}
