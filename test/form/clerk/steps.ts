import { cdp, userEvent } from 'vitest/browser';
import { DateUtil } from '../../../src';
import { clock } from '../../support/clock';
import { mouse } from '../../support/pointer';
import { toText } from './Ledger';
import type { Scene } from './Scene';
import { carriers, cities, countries, insurers, kinds, pick, type Random } from './screen';

const press = (keys: string) => userEvent.keyboard(keys);

/** Clicks an element, unless something lies over it. */
async function click(element: Element): Promise<boolean> {
  const { left, top, width, height } = element.getBoundingClientRect();
  const isFree = element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
  if (isFree) {
    await mouse.press({ dom: element });
    await mouse.release({ dom: element });
  }
  return isFree;
}

async function goTo(scene: Scene, name: string): Promise<boolean> {
  const [input] = scene.inputsOf(name);
  return !!input && (document.activeElement === input || (await click(input)));
}

/** Texts that can be typed, and what they stand for. */
const texts: Record<string, (random: Random) => [text: string, value: unknown]> = {
  customer(random) {
    const text = pick(random, ['Firma', 'Hotel Adler', 'X']) + random(100);
    return [text, text];
  },
  note(random) {
    const text = `call ${random(100)}`;
    return [text, text];
  },
  pieces(random) {
    const number = random(2000);
    return [String(number), number];
  },
  net(random) {
    const number = random(20000) / 4;
    return [String(number), number];
  },
  due(random) {
    const date = new Date(2026, random(12), 1 + random(28));
    return [DateUtil.format(date, pick(random, ['m/d/Y', 'm/d/Y', 'n/j/y', 'Y-m-d'])), date];
  },
  at(random) {
    const time = new Date(2008, 0, 1, random(24), 5 * random(12));
    return [DateUtil.format(time, pick(random, ['g:i A', 'g:i A', 'H:i'])), time];
  },
};

/** Texts that stand for nothing, and what they stand for while they are being typed. */
const nonsense: Record<string, [text: string, ...values: unknown[]]> = {
  pieces: ['12..5', 1, 12],
  net: ['12..5', 1, 12],
  due: ['soon'],
  at: ['soon'],
  insurer: ['Nobody'],
  country: ['Nowhere'],
};

/** What there is to choose from. Cities belong to a country. */
const choices: Record<string, (order: any) => { id: unknown; name: string }[]> = {
  carrier: () => carriers,
  insurer: () => insurers,
  country: () => countries,
  city: (order) => cities.filter(({ country }) => country === order.get('country')),
};

/** Somebody else changes an order, though not what the clerk is at. */
function change(scene: Scene, own?: string): void {
  const { random, store, ledger, deeds } = scene;
  const order = random(2) ? scene.order : store.getAt(random(store.getCount()));
  const name = pick(random, [...Object.keys(texts), 'carrier', 'insurer']);
  const value = choices[name] ? pick(random, choices[name](order)).id : texts[name]?.(random)[1];
  if (name !== own && !ledger.isOpen(order, name)) {
    deeds.push(`(others set ${name} of ${order.id} to ${toText(value)})`);
    order.set(name, value);
    scene.note(order, name);
  }
}

/** Types as fast as scanners, or as slowly as people who look for each key. Others are at work at the same time. */
async function type(scene: Scene, text: string, name: string): Promise<void> {
  const { random, deeds } = scene;
  if (!random(8)) {
    deeds.push(`pastes "${text}"`);
    await (cdp() as any).send('Input.insertText', { text });
    return;
  }
  const pause = pick(random, [0, 0, 2, 20, 60, 120, 600]);
  const interruption = random(3) ? -1 : random(text.length);
  deeds.push(`types "${text}"${pause ? `, a key each ${pause} ms` : ''}`);
  for (const [index, key] of (pause || interruption >= 0 ? [...text] : [text]).entries()) {
    if (index === interruption) {
      deeds.push(`before key ${index + 1}`);
      change(scene, name);
    }
    await press(key);
    clock.pass(pause);
  }
}

async function replaceText(scene: Scene, name: string, text: string): Promise<void> {
  scene.unread.delete(name);
  await press('{Control>}a{/Control}');
  if (text) {
    await type(scene, text, name);
  } else {
    scene.deeds.push('empties it');
    await press('{Delete}');
  }
}

/** Leaves the form for the selected order, and waits until nothing is under way any more. */
export async function rest(scene: Scene): Promise<void> {
  const { grid, order, servers } = scene;
  if (order) {
    await click(grid.view.getNode(order).querySelector('.w-grid-cell'));
  }
  for (let quiet = 0, time = 0; quiet < 15 && time < 1000; time++) {
    clock.pass(100);
    quiet = servers.some((server) => server.isBusy()) ? 0 : quiet + 1;
  }
}

const ways = {
  stays: '',
  Tab: '{Tab}',
  Enter: '{Enter}',
  'Shift+Tab': '{Shift>}{Tab}{/Shift}',
  'Escape and Tab': '{Escape}{Tab}',
};

async function leave({ random, deeds }: Scene, name?: string): Promise<void> {
  // Enter belongs to a text of several lines.
  const open = Object.keys(ways).filter((each) => name !== 'note' || each !== 'Enter');
  const way = pick(random, open) as keyof typeof ways;
  const pause = pick(random, [0, 0, 10, 100, 700]);
  deeds.push(pause ? `${way}, ${pause} ms` : way);
  if (ways[way]) {
    await press(ways[way]);
  }
  clock.pass(pause);
}

const itemsOf = (field: any): HTMLElement[] =>
  field.isExpanded ? [...field.picker.el.dom.querySelectorAll('.w-boundlist-item')] : [];

/** Notes that something from a list is being entered, or nothing. */
function enterChoice(scene: Scene, name: string, id: unknown, options?: object): void {
  const { ledger, names, order } = scene;
  const [before] = ledger.inForm(order, name).outcomes;
  scene.unread.delete(name);
  ledger.enter(order, name, [id], options);
  if (name === 'country' && names.includes('city')) {
    // The cities of another country aren't those of before.
    ledger.enter(order, 'city', [null], { mayFail: before === toText(id) });
  }
}

/** What clerks do. What can't be done at the moment leaves no deeds. */
export const steps: Record<string, (scene: Scene) => Promise<void> | void> = {
  async select(scene) {
    const { random, grid, store, deeds, servers } = scene;
    const order = store.getAt(random(store.getCount()));
    if (await click(grid.view.getNode(order).querySelector('.w-grid-cell'))) {
      deeds.push(`clicks order ${order.id}`);
      if (!random(4)) {
        deeds.push('(an answer comes)');
        pick(random, servers).answerEarly();
      }
      const pause = pick(random, [5, 5, 50, 300, 1000]);
      deeds.push(`${pause} ms`);
      clock.pass(pause);
    }
  },
  async walk(scene) {
    const { random, grid, deeds } = scene;
    for (let count = 1 + random(4); count && grid.el.contains(document.activeElement); count--) {
      const key = pick(random, ['ArrowDown', 'ArrowUp']);
      const pause = pick(random, [5, 40, 40, 300]);
      await press(`{${key}}`);
      deeds.push(`${key} to order ${scene.order.id}, ${pause} ms`);
      clock.pass(pause);
    }
  },
  async write(scene) {
    const { random, ledger, deeds, order } = scene;
    const name = pick(
      random,
      scene.names.filter((each) => texts[each]),
    );
    if (!name || !(await goTo(scene, name))) {
      return;
    }
    deeds.push(`${name} of ${order.id}:`);
    const [text, value] = random(8) ? (texts[name]?.(random) ?? ['']) : ['', null];
    const { isOpen, outcomes } = ledger.inForm(order, name);
    if ((name === 'customer' || name === 'note') && text && !random(3) && !isOpen) {
      ledger.enter(order, name, [JSON.parse(outcomes[0] ?? '') + value]);
      await press('{Control>}{End}{/Control}');
      await type(scene, text, name);
    } else {
      ledger.enter(order, name, [value]);
      await replaceText(scene, name, text);
    }
    await leave(scene, name);
  },
  async writeChoice(scene) {
    const { random, deeds, order, ledger } = scene;
    const name = pick(
      random,
      scene.names.filter((each) => choices[each]),
    );
    const isUnclear = name === 'city' && ledger.inForm(order, 'country').isOpen;
    if (!name || isUnclear || !(await goTo(scene, name))) {
      return;
    }
    const isShown = !!scene.inputsOf(name)[0]?.value;
    const choice = random(8) || !isShown ? pick(random, choices[name]?.(order) ?? []) : null;
    deeds.push(`${name} of ${order.id}:`);
    enterChoice(scene, name, choice?.id ?? null, { isLookedUp: true });
    await replaceText(scene, name, choice?.name ?? '');
    await leave(scene, name);
  },
  async writeNonsense(scene) {
    const { random, deeds, order, ledger } = scene;
    const name = pick(
      random,
      scene.names.filter((each) => nonsense[each]),
    );
    if (!name || !(await goTo(scene, name))) {
      return;
    }
    const [text, ...values] = nonsense[name] ?? [''];
    deeds.push(`${name} of ${order.id}:`);
    ledger.enter(order, name, values, { mayFail: true });
    if (name === 'country' && scene.names.includes('city')) {
      ledger.enter(order, 'city', [null], { mayFail: true });
    }
    await replaceText(scene, name, text);
    scene.unread.set(name, text);
    await leave(scene, name);
  },
  /** The next order comes while the clerk is typing, who stops then. */
  async interrupt(scene) {
    const { random, deeds, order, ledger, names } = scene;
    const name = pick(
      random,
      names.filter((each) => each === 'customer' || each === 'note'),
    );
    if (!name || !(await goTo(scene, name))) {
      return;
    }
    const text = `Half${random(100)}`;
    deeds.push(`${name} of ${order.id}:`);
    // It is written as far as it has come, or not at all.
    const parts = Array.from(text, (_, index) => text.slice(0, index + 1));
    ledger.enter(order, name, parts, { mayFail: true });
    await replaceText(scene, name, text);
    scene.goOn();
    clock.pass(pick(random, [5, 60, 300]));
  },
  async check(scene) {
    const { random, deeds, order, ledger, names } = scene;
    const name = pick(
      random,
      names.filter((each) => each === 'paid' || each === 'kind'),
    );
    const inputs = name ? scene.inputsOf(name) : [];
    const index = random(inputs.length || 1);
    const input = inputs[index];
    if (input && (await click(input))) {
      const value = name === 'kind' ? kinds[index] : input.checked;
      deeds.push(`clicks ${name} of ${order.id}: ${value}`);
      ledger.enter(order, name as string, [value]);
    }
  },
  async choose(scene) {
    const { random, deeds, order, names } = scene;
    const name =
      pick(
        random,
        names.filter((each) => choices[each]),
      ) ?? '';
    const field = name && scene.fieldOf(name);
    if (!field || field.isExpanded || !(await click(field.getTrigger('picker').el.dom))) {
      return;
    }
    deeds.push(`opens the list of ${name} of ${order.id}`);
    for (let tries = 0; tries < 20 && !itemsOf(field).length; tries++) {
      clock.pass(100);
    }
    const find = (text?: string | null) =>
      [carriers, insurers, countries, cities].flat().find((each) => each.name === text);
    const items = itemsOf(field);
    const item = items.length && random(6) ? pick(random, items) : null;
    if (!item) {
      deeds.push('closes it');
      await press('{Escape}');
    } else if (random(2)) {
      const { id, name: text } = find(item.textContent) ?? {};
      // While the list is being loaded, its old items are covered.
      if (await click(item)) {
        deeds.push(`clicks ${text}`);
        enterChoice(scene, name, id);
      }
    } else {
      await press('{ArrowDown}'.repeat(1 + random(3)));
      const text = field.picker.el.dom.querySelector('.w-boundlist-item-over')?.textContent;
      deeds.push(`moves to ${text}, Enter`);
      if (text) {
        enterChoice(scene, name, find(text)?.id);
      }
      await press('{Enter}');
    }
    clock.pass(pick(random, [0, 10, 100]));
  },
  async look(scene) {
    const { random, deeds, names } = scene;
    const name = pick(
      random,
      names.filter((each) => texts[each] || choices[each]),
    );
    if (name && (await goTo(scene, name))) {
      deeds.push(`looks at ${name}`);
      clock.pass(pick(random, [0, 50, 300]));
      await leave(scene, name);
    }
  },
  async save(scene) {
    const { form, deeds, isBound } = scene;
    if (!isBound && (await click(form.down('#save').el.dom))) {
      deeds.push('clicks Save');
    }
  },
  change(scene) {
    change(scene);
    // Nobody is so quick as to do something before the form shows it.
    clock.pass(1);
  },
  wait({ random, deeds }) {
    const time = pick(random, [10, 60, 200, 600, 2000]);
    deeds.push(`waits ${time} ms`);
    clock.pass(time);
  },
};
