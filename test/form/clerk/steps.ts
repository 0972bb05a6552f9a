import { cdp, userEvent } from 'vitest/browser';
import { DateUtil } from '../../../src';
import { clock } from '../../support/clock';
import { mouse } from '../../support/pointer';
import { toText } from './Ledger';
import type { Scene } from './Scene';
import { extras, kinds, type Language, lists, pick, type Random, several, toExtras } from './screen';

const press = async (keys: string) => (keys ? userEvent.keyboard(keys) : undefined);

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

/** Goes to one of the fields that are meant, and answers its name. */
async function goTo(scene: Scene, isMeant: (name: string) => unknown): Promise<string | undefined> {
  const name = pick(scene.random, scene.names.filter(isMeant));
  const [input] = name ? scene.inputsOf(name) : [];
  const isThere = input && (document.activeElement === input || (await click(input)));
  if (isThere && tags.includes(name) && input.value) {
    scene.deeds.push(`leaves ${name}, where "${input.value}" is still unclear`);
    await press('{Tab}');
    return undefined;
  }
  return isThere ? name : undefined;
}

const tags = ['services', 'labels'];

/** Texts that can be typed, and what they stand for. */
const texts: Record<string, (random: Random, language: Language) => [text: string, value: unknown]> = {
  customer(random) {
    const text = pick(random, ['Firma', 'Hotel Adler', 'X']) + random(100);
    return [text, text];
  },
  note(random) {
    const text = `call ${random(100)}`;
    return [text, text];
  },
  terms(random) {
    const text = `net${random(100)}`;
    return [text, text];
  },
  pieces(random) {
    const number = random(2000);
    return [String(number), number];
  },
  net(random, { point }) {
    const number = random(20000) / 4;
    return [String(number).replace('.', point), number];
  },
  due(random, { dates }) {
    const date = new Date(2026, random(12), 1 + random(28));
    return [DateUtil.format(date, pick(random, dates)), date];
  },
  at(random, { time }) {
    const date = new Date(2008, 0, 1, random(24), 5 * random(12));
    return [DateUtil.format(date, pick(random, [time, time, 'H:i'])), date];
  },
};

/** Texts that people only add to. */
const prose = ['customer', 'note', 'terms'];

/** Texts that stand for nothing, and what they stand for while they are being typed. */
const nonsense: Record<string, [text: string, ...values: unknown[]]> = {
  pieces: ['12..5', 1, 12],
  net: ['12..5', 1, 12],
  due: ['soon'],
  at: ['soon'],
  insurer: ['Nobody'],
  country: ['Nowhere'],
};

/** Somebody else changes an order, though not what the clerk is at. */
function change(scene: Scene, own?: string): void {
  const { random, store, ledger, deeds, language } = scene;
  const order = random(2) ? scene.order : store.getAt(random(store.getCount()));
  const name = pick(random, [...Object.keys(texts), 'carrier', 'insurer', 'services', 'days']);
  const chosen = pick(random, lists[name] ?? [])?.id;
  const value = several.includes(name) ? [chosen] : (chosen ?? texts[name]?.(random, language)[1]);
  if (name !== own && !ledger.isOpen(order, name)) {
    deeds.push(`(others set ${name} of ${order.id} to ${toText(value)})`);
    order.set(name, value);
    scene.note(order, name);
  }
}

/** A list is loaded anew, whatever the clerk is at. */
function renew(scene: Scene): void {
  const { random, names, deeds } = scene;
  const name = pick(
    random,
    names.filter((each) => lists[each] && each !== 'city'),
  );
  if (name) {
    const { store } = scene.fieldOf(name);
    deeds.push(`(the list of ${name} is loaded anew)`);
    if (store.getProxy().isServer) {
      store.load();
    } else {
      store.loadData((lists[name] ?? []).map((row) => ({ ...row })));
    }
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
      (random(3) ? change : renew)(scene, name);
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

async function leave(scene: Scene, name?: string): Promise<void> {
  const { random, deeds } = scene;
  // Enter belongs to a text of several lines, and to a list that is open.
  const isTaken =
    name === 'note' ||
    name === 'terms' ||
    (tags.includes(name ?? '') && !scene.inputsOf(name as string)[0]?.value);
  const open = Object.keys(ways).filter((each) => !isTaken || each !== 'Enter');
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

const shownOut = (field: any): HTMLElement | undefined =>
  itemsOf(field).find((item) => item.matches('.w-boundlist-item-over'));

/** Waits for the list of a field, or until there is no hope. */
function awaitList(field: any, isThere: (field: any) => unknown): void {
  for (let tries = 0; tries < 20 && !isThere(field); tries++) {
    clock.pass(100);
  }
}

/** What an item of a list stands for. */
function itemValue({ language }: Scene, name: string, item?: Element): unknown {
  const text = item?.textContent;
  return name === 'at'
    ? DateUtil.parse(`2008-01-01 ${text}`, `Y-m-d ${language.time}`)
    : lists[name]?.find((each) => each.name === text)?.id;
}

/** Notes that one of these is being entered: something from a list, or nothing. Among several it joins, or leaves. */
function enterChoice(
  scene: Scene,
  name: string,
  ids: unknown[],
  options?: { mayFail?: boolean; isLookedUp?: boolean },
): void {
  const { ledger, names, order } = scene;
  const { outcomes } = ledger.inForm(order, name);
  const isUnclear = scene.unread.delete(name) || outcomes.includes(toText(ids[0]));
  const toggle = (held: unknown[], id: unknown) =>
    held.includes(id) ? held.filter((each) => each !== id) : [...held, id];
  const values = several.includes(name)
    ? outcomes.flatMap((held) => ids.map((id) => toggle(JSON.parse(held) ?? [], id)))
    : ids;
  ledger.enter(order, name, values, options);
  if (name === 'country' && names.includes('city')) {
    const city = ledger.inForm(order, 'city').outcomes.join();
    const isForeign = lists['city']?.every((each) => each.country !== ids[0] || toText(each.id) !== city);
    if (isForeign) {
      // It goes with its country, though a server may be late to tell.
      const mayFail = isUnclear || !!options?.mayFail || !!scene.fieldOf('city').store.getProxy().isServer;
      ledger.enter(order, 'city', [null], { mayFail });
    }
  }
}

/** Whether it is known what there is to choose from in a field. */
const isClear = ({ ledger, order }: Scene, name: string) =>
  lists[name] && !(name === 'city' && ledger.inForm(order, 'country').isOpen);

/** Types a whole tag, which may be a new one. */
async function writeTag(scene: Scene, name: string): Promise<void> {
  const { random, deeds, order, ledger } = scene;
  const { createNewOnBlur, createNewOnEnter } = scene.fieldOf(name);
  const held = ledger.inForm(order, name).outcomes.join();
  const open = scene
    .choicesOf(name)
    .filter((each) => !held.includes(toText(each.id)) && !held.includes(each.name));
  const isNew = (createNewOnBlur || createNewOnEnter) && !random(3);
  const text = isNew ? `new${random(1000)}` : pick(random, open)?.name;
  if (text) {
    const found = open.filter((each) => each.name === text).map(({ id }) => id);
    deeds.push(`${name} of ${order.id}:`);
    // Who is quicker than a server makes a new one.
    enterChoice(scene, name, createNewOnEnter || createNewOnBlur ? [...found, text] : found, {
      isLookedUp: true,
      mayFail: isNew && !createNewOnBlur,
    });
    await type(scene, text, name);
    await leave(scene, name);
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
    const { random, ledger, deeds, order, language } = scene;
    const name = await goTo(scene, (each) => texts[each]);
    const entry = name && ledger.inForm(order, name);
    if (!entry || (name === 'terms' && entry.isOpen)) {
      return;
    }
    deeds.push(`${name} of ${order.id}:`);
    const [text, value] =
      random(8) || name === 'terms' ? (texts[name]?.(random, language) ?? ['']) : ['', null];
    if (name === 'terms' || (prose.includes(name) && text && !random(3) && !entry.isOpen)) {
      ledger.enter(order, name, [JSON.parse(entry.outcomes[0] ?? '') + value]);
      await press('{Control>}{End}{/Control}');
      await type(scene, text, name);
    } else {
      ledger.enter(order, name, [value]);
      await replaceText(scene, name, text);
    }
    await leave(scene, name);
  },
  async writeChoice(scene) {
    const { random, deeds, order } = scene;
    const name = await goTo(scene, (each) => isClear(scene, each) && each !== 'days');
    if (name && tags.includes(name)) {
      await writeTag(scene, name);
      return;
    }
    const isEmptied = !random(8) && !!name && !!scene.inputsOf(name)[0]?.value;
    const choice = name && !isEmptied ? pick(random, scene.choicesOf(name)) : null;
    if (!name || !(choice || isEmptied)) {
      return;
    }
    deeds.push(`${name} of ${order.id}:`);
    enterChoice(scene, name, [choice?.id ?? null], { isLookedUp: true });
    await replaceText(scene, name, choice?.name ?? '');
    await leave(scene, name);
  },
  /** Types a part of a name, and takes what stands out in the list then. */
  async find(scene) {
    const { random, deeds, order } = scene;
    const name = await goTo(scene, (each) => isClear(scene, each));
    const choice = name && pick(random, scene.choicesOf(name));
    if (!choice) {
      return;
    }
    const field = scene.fieldOf(name);
    const part = choice.name.slice(0, 1 + random(3));
    deeds.push(`looks for ${name} of ${order.id}:`);
    if (!several.includes(name)) {
      await replaceText(scene, name, part);
    } else if (name === 'days' && scene.textOf(name)) {
      // In an open list the key would choose there.
      await press(field.isExpanded ? '{Escape}{End}' : '{End}');
      await type(scene, `, ${part}`, name);
    } else {
      await type(scene, part, name);
    }
    clock.pass(20);
    awaitList(field, shownOut);
    await press(pick(random, ['', '', '{ArrowDown}', '{ArrowUp}']));
    const item = shownOut(field);
    const key = pick(random, ['Enter', 'Enter', 'Tab']);
    if (tags.includes(name) && !item?.textContent?.startsWith(part)) {
      deeds.push(`doesn't find "${part}"`);
      await press('{Control>}a{/Control}{Delete}{Escape}');
      return;
    }
    if (item) {
      deeds.push(`takes ${item.textContent} by ${key}`);
      if (!several.includes(name) || !item.matches('.w-boundlist-selected')) {
        enterChoice(scene, name, [itemValue(scene, name, item)]);
      }
    } else {
      deeds.push(`finds nothing, ${key}`);
      const found = (lists[name] ?? []).filter((each) => each.name.startsWith(part)).map(({ id }) => id);
      if (name !== 'days') {
        enterChoice(scene, name, [part, ...found], { mayFail: true });
        const text = scene.textOf(name);
        // It may have been completed to what was there before.
        if (!lists[name]?.some((each) => each.name === text)) {
          scene.unread.set(name, text);
        }
      }
    }
    await press(`{${key}}`);
    clock.pass(pick(random, [0, 10, 100]));
  },
  async writeNonsense(scene) {
    const { deeds, order, ledger } = scene;
    const name = await goTo(scene, (each) => nonsense[each]);
    if (!name) {
      return;
    }
    const [text, ...values] = nonsense[name] ?? [''];
    deeds.push(`${name} of ${order.id}:`);
    ledger.enter(order, name, values, { mayFail: true });
    await replaceText(scene, name, text);
    scene.unread.set(name, text);
    await leave(scene, name);
  },
  /** The next order comes while the clerk is typing, who stops then. */
  async interrupt(scene) {
    const { random, deeds, order, ledger } = scene;
    const name = await goTo(scene, (each) => each === 'customer' || each === 'note');
    if (!name) {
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
      names.filter((each) => ['paid', 'kind', 'extras'].includes(each)),
    );
    const inputs = name ? scene.inputsOf(name) : [];
    const index = random(inputs.length || 1);
    const input = inputs[index];
    if (input && (await click(input))) {
      const chosen = extras.filter((_, position) => inputs[position]?.checked);
      const value =
        name === 'paid' ? input.checked : name === 'kind' ? kinds[index] : toExtras(chosen, scene.isBound);
      deeds.push(`clicks ${name} of ${order.id}: ${toText(value)}`);
      ledger.enter(order, name as string, [value]);
    }
  },
  async choose(scene) {
    const { random, deeds, order, names } = scene;
    const name = pick(
      random,
      names.filter((each) => isClear(scene, each) || each === 'at'),
    );
    const field = name && scene.fieldOf(name);
    const isUnclear = tags.includes(name) && scene.inputsOf(name)[0]?.value;
    if (!field || field.isExpanded || isUnclear || !(await click(field.getTrigger('picker').el.dom))) {
      return;
    }
    deeds.push(`opens the list of ${name} of ${order.id}`);
    awaitList(field, (each) => itemsOf(each).length);
    const items = itemsOf(field);
    const item = items.length && random(6) ? pick(random, items) : null;
    if (!item) {
      deeds.push('closes it');
      await press('{Escape}');
    } else if (random(2)) {
      const { textContent } = item;
      const value = itemValue(scene, name, item);
      // While the list is being loaded, its old items are covered.
      if (await click(item)) {
        deeds.push(`clicks ${textContent}`);
        enterChoice(scene, name, [value]);
      }
    } else {
      await press('{ArrowDown}'.repeat(1 + random(3)));
      const reached = shownOut(field);
      deeds.push(`moves to ${reached?.textContent}, Enter`);
      if (reached) {
        enterChoice(scene, name, [itemValue(scene, name, reached)]);
      }
      await press('{Enter}');
    }
    if (several.includes(name)) {
      await press('{Escape}');
    }
    clock.pass(pick(random, [0, 10, 100]));
  },
  async look(scene) {
    const name = await goTo(scene, (each) => texts[each] || lists[each]);
    if (name) {
      scene.deeds.push(`looks at ${name}`);
      clock.pass(pick(scene.random, [0, 50, 300]));
      await leave(scene, name);
    }
  },
  /** Takes a tag away, by key or pointer. */
  async removeTag(scene) {
    const { random, deeds, order, ledger } = scene;
    const name = await goTo(scene, (each) => tags.includes(each) && !ledger.inForm(order, each).isOpen);
    const field = name && scene.fieldOf(name);
    const closers = field?.itemList.dom.querySelectorAll('.w-tagfield-item-close') ?? [];
    if (!closers.length) {
      return;
    }
    const held: unknown[] = JSON.parse(ledger.inForm(order, name as string).outcomes[0] as string);
    if (closers.length < held.length) {
      // A server hasn't told of all.
      return;
    }
    const index = random(closers.length);
    if (random(2)) {
      deeds.push(`Backspace in ${name} of ${order.id}`);
      ledger.enter(order, name as string, [held.slice(0, -1)]);
      await press('{Backspace}');
    } else if (await click(closers[index])) {
      deeds.push(`closes tag ${index + 1} in ${name} of ${order.id}`);
      ledger.enter(order, name as string, [held.toSpliced(index, 1)]);
    }
  },
  /** Chooses a day from a month's sheet, by key or pointer. */
  async chooseDay(scene) {
    const { random, deeds, order, ledger, names } = scene;
    const field = names.includes('due') && scene.fieldOf('due');
    if (!field || field.isExpanded || !(await click(field.getTrigger('picker').el.dom))) {
      return;
    }
    deeds.push(`opens the days of ${order.id}`);
    const { picker } = field;
    const enterDay = ({ dateValue }: any) => {
      const day = new Date(dateValue);
      deeds.push(DateUtil.format(day, 'Y-m-d'));
      scene.unread.delete('due');
      ledger.enter(order, 'due', [day]);
    };
    if (random(2)) {
      const day = pick(random, picker.textNodes) as any;
      const { dateValue } = day;
      if (await click(day)) {
        enterDay({ dateValue });
      }
    } else {
      await press(pick(random, ['{ArrowLeft}', '{ArrowDown}{ArrowRight}', '{PageDown}{ArrowUp}']));
      enterDay(picker.activeCell.querySelector('.w-datepicker-date'));
      await press(pick(random, ['{Enter}', '{Tab}']));
    }
    clock.pass(pick(random, [0, 10, 100]));
  },
  /** Steps a number up and down. */
  async spin(scene) {
    const { random, deeds, order, ledger } = scene;
    const name = await goTo(
      scene,
      (each) =>
        (each === 'pieces' || each === 'net') &&
        !scene.unread.has(each) &&
        !ledger.inForm(order, each).isOpen,
    );
    if (name) {
      const number = JSON.parse(ledger.inForm(order, name).outcomes[0] as string);
      const count = 1 + random(3);
      const isUp = !!random(2);
      deeds.push(`steps ${name} of ${order.id} ${isUp ? 'up' : 'down'} ${count} times`);
      ledger.enter(order, name, [number + (isUp ? count : -count)]);
      await press((isUp ? '{ArrowUp}' : '{ArrowDown}').repeat(count));
      await leave(scene);
    }
  },
  /** Sets a slider by pointer, then by keys. */
  async slide(scene) {
    const { random, deeds, order, ledger } = scene;
    const name = await goTo(scene, (each) => each === 'discount');
    if (name) {
      await press(pick(random, ['', '{ArrowRight}', '{ArrowLeft}{ArrowLeft}', '{PageUp}']));
      const value = Number(scene.textOf(name));
      deeds.push(`slides ${name} of ${order.id} to ${value}`);
      ledger.enter(order, name, [value]);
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
  renew,
  /** Agents come and go. Orders keep those that they have. */
  retire(scene) {
    const { random, names, deeds, ledger } = scene;
    const { store } = names.includes('agent') ? scene.fieldOf('agent') : {};
    const agent = store?.getAt(random(store.getCount()));
    if (agent && random(2)) {
      deeds.push(`(agent ${agent.get('name')} leaves)`);
      ledger.doubt('agent');
      store.remove(agent);
    } else if (agent) {
      deeds.push(`(agents from ${agent.get('name')} on are hidden)`);
      ledger.doubt('agent');
      store.filter({ id: 'own', filterFn: ({ id }: any) => id <= agent.id });
    }
  },
  wait({ random, deeds }) {
    const time = pick(random, [10, 60, 200, 600, 2000]);
    deeds.push(`waits ${time} ms`);
    clock.pass(time);
  },
};
