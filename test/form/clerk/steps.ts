/*
 * Plays single actions of a clerk on the grid and its form, varied by the scene's random numbers.
 * A step looks for a field it can use, writes into deeds what it does and tells the ledger which
 * values may result. Typed entries go into the ledger before the first key, because a save or
 * another event may interrupt the typing; clicks are entered after click has answered that nothing
 * lay in the way. The steps share the scene, including its unread map of texts whose meaning isn't
 * settled. rest stands apart: it leaves the form and lets the clock run until the servers are
 * idle.
 */
import { DateUtil } from '../../../src';
import { clock } from '../../support/clock';
import { type Choice, extras, free, kinds, listOf, pick, several, toExtras } from './choices';
import { awaitList, happen, happenings } from './happenings';
import { avoids } from './known';
import { type Entered, toText } from './Ledger';
import type { Scene } from './Scene';
import { nonsense, prose, texts } from './texts';
import {
  awaitSight,
  click,
  enterField,
  goTo,
  itemsOf,
  leave,
  press,
  replaceText,
  shownOut,
  tags,
  type,
} from './typing';

/** Leaves the form for the selected order, and waits until nothing is under way any more. */
export async function rest(scene: Scene): Promise<void> {
  const { grid, servers, orderServer } = scene;
  // A mask over the page would make click refuse the cell, so it has to be gone first.
  awaitSight(scene);
  const cell = scene.order && grid.view.getNode(scene.order).querySelector('.w-grid-cell');
  if (!(await click(cell))) {
    // The grid may be scrolled to other columns.
    await click(grid.header.el.dom);
  }
  // Ends after 15 idle rounds in a row, which is 1.5 seconds on the clock, or after 1000 rounds in
  // all. One busy server sets quiet back to 0, so a request that starts late, say in round 10, is
  // waited for as well.
  for (let quiet = 0, time = 0; quiet < 15 && time < 1000; time++) {
    clock.pass(100);
    quiet = [...servers, orderServer].some((server) => server.isBusy()) ? 0 : quiet + 1;
  }
}

/** What an item of a list stands for. */
function itemValue({ language }: Scene, name: string, item?: Element): unknown {
  // Times get the fixed day 2008-01-01, the same one that texts.at uses, so that a chosen time and
  // a typed one compare as equal. Other items are found by their name; the first of that name
  // counts.
  const text = item?.textContent;
  return name === 'at'
    ? DateUtil.parse(`2008-01-01 ${text}`, `Y-m-d ${language.time}`)
    : listOf(name)?.find((each) => each.name === text)?.id;
}

/** Notes that one of these is being entered: something from a list, or nothing. Among several it joins, or leaves. */
function enterChoice(scene: Scene, name: string, ids: unknown[], options?: Omit<Entered, 'values'>): void {
  const { ledger, names, order } = scene;
  const { outcomes } = ledger.inForm(order, name);
  // The delete is wanted for its effect, too: from now on the field no longer counts as unread.
  // Its answer, whether there was such a text, makes the entry unclear, as does a value that may
  // have been there already.
  const isUnclear = scene.unread.delete(name) || outcomes.includes(toText(ids[0]));
  // With [1, 2] held, 2 gives [1] and 3 gives [1, 2, 3].
  const toggle = (held: unknown[], id: unknown) =>
    held.includes(id) ? held.filter((each) => each !== id) : [...held, id];
  // Each outcome that is possible so far is combined with each id, so two outcomes and two ids
  // give four values. Outcomes are JSON texts, and a field without a value holds null, which
  // counts as an empty list here.
  const values = several.includes(name)
    ? outcomes.flatMap((held) => ids.map((id) => toggle(JSON.parse(held) ?? [], id)))
    : ids;
  ledger.enter(order, name, { ...options, values });
  if (name === 'country' && names.includes('city')) {
    // Several possible cities are joined to one text, which then equals no single id, so an
    // uncertain city counts as foreign.
    const city = ledger.inForm(order, 'city').outcomes.join();
    // Foreign means that no city of the list both lies in the new country and is the one held. An
    // emptied country has null as its id, which makes the held city foreign as well.
    const isForeign = listOf('city')?.every((each) => each.country !== ids[0] || toText(each.id) !== city);
    if (isForeign) {
      // It goes with its country, though a server may be late to tell.
      const mayFail = isUnclear || !!options?.mayFail || !!scene.fieldOf('city').store.getProxy().isServer;
      ledger.enter(order, 'city', { values: [null], mayFail });
    }
  }
}

/** Whether it is known what there is to choose from in a field. */
const isClear = ({ ledger, order }: Scene, name: string) =>
  listOf(name) && !(name === 'city' && ledger.inForm(order, 'country').isOpen);

/** Opens what there is to choose from. In a cell there has to be a field first. */
const openList = async (scene: Scene, name: string): Promise<boolean> =>
  (scene.place === 'form' || (await enterField(scene, name))) &&
  click(scene.fieldOf(name).getTrigger('picker').el.dom);

/** Something to type into a list, as it stands there or, where any text will do, also another one. */
function pickChoice(scene: Scene, name: string): Choice | undefined {
  // One draw in three takes a free text, where the field allows it. Its id and name are the same
  // then, as the text itself becomes the value.
  const { random } = scene;
  const other = pick(random, ['Nil', 'Paid', 'sack', `Lost ${random(100)}`]);
  const isOther = free.includes(name) && !scene.fieldOf(name).forceSelection && !random(3);
  const choice = isOther ? { id: other, name: other } : pick(random, scene.choicesOf(name));
  // Numbers are found as well.
  return choice && name === 'client' && !random(2) ? { ...choice, name: String(choice.id) } : choice;
}

/** Types a whole tag, which may be a new one. */
async function writeTag(scene: Scene, name: string): Promise<void> {
  const { random, deeds, order, ledger } = scene;
  const { createNewOnBlur, createNewOnEnter } = scene.fieldOf(name);
  // The outcomes are compared as one text, by containment. Held tags have to be left out below,
  // because enterChoice would toggle them away instead of adding them.
  const held = ledger.inForm(order, name).outcomes.join();
  const open = scene
    .choicesOf(name)
    .filter((each) => !held.includes(toText(each.id)) && !held.includes(each.name));
  // In a field that can create tags, one draw in three makes up a name such as new417. Otherwise
  // an open choice is taken, and without one text stays undefined and nothing is typed.
  const isNew = (createNewOnBlur || createNewOnEnter) && !random(3);
  const text = isNew ? `new${random(1000)}` : pick(random, open)?.name;
  if (text) {
    // Empty for a made-up name that isn't in the list; then the text alone is entered as the
    // possible value.
    const found = open.filter((each) => each.name === text).map(({ id }) => id);
    deeds.push(`${name} of ${order.id}:`);
    // Who is quicker than a server makes a new one.
    enterChoice(scene, name, createNewOnEnter || createNewOnBlur ? [...found, text] : found, {
      isLookedUp: true,
      mayFail: isNew && !createNewOnBlur,
    });
    if (await type(scene, text, name)) {
      // Skipped if the typing broke off, since the clerk is no longer in the middle of this entry
      // then.
      await leave(scene, name);
    }
  }
}

/** What clerks do. What can't be done at the moment leaves no deeds. */
export const steps: Record<string, (scene: Scene) => Promise<void> | void> = {
  async select(scene) {
    const { random, grid, store, deeds, servers } = scene;
    // random(n) answers a whole number from 0 to n - 1, so it serves as an index directly.
    const order = store.getAt(random(store.getCount()));
    if (await click(grid.view.getNode(order).querySelector('.w-grid-cell'))) {
      deeds.push(`clicks order ${order.id}`);
      if (!random(4)) {
        deeds.push('(an answer comes)');
        // Lets an answer arrive right after the click, which mixes the order of replies with the
        // choice of an order.
        pick(random, servers).answerEarly();
      }
      // Two of the five draws are 5 ms, so that the next step often follows while the new order
      // may still be loading.
      const pause = pick(random, [5, 5, 50, 300, 1000]);
      deeds.push(`${pause} ms`);
      clock.pass(pause);
    }
  },
  async walk(scene) {
    const { random, grid, deeds } = scene;
    // One to four keys. The walk breaks off when the focus has left the grid or an editor has
    // opened, where arrow keys would mean something else.
    for (
      let count = 1 + random(4);
      count && grid.el.contains(document.activeElement) && !scene.editing?.editing;
      count--
    ) {
      const key = pick(random, ['ArrowDown', 'ArrowUp']);
      const pause = pick(random, [5, 40, 40, 300]);
      await press(`{${key}}`);
      // The order is read from the scene after the key, so the note names the one reached and not
      // the one where the walk began.
      deeds.push(`${key} to order ${scene.order.id}, ${pause} ms`);
      clock.pass(pause);
    }
  },
  async write(scene) {
    const { random, ledger, deeds, order, language } = scene;
    const name = await goTo(scene, (each) => texts[each]);
    // Terms are only added to, and that needs one known text to start from. An open entry has
    // none, so the step gives up.
    const entry = name && ledger.inForm(order, name);
    if (!entry || (name === 'terms' && entry.isOpen)) {
      return;
    }
    deeds.push(`${name} of ${order.id}:`);
    let isDone: boolean;
    // One draw in eight empties the field, with null as its value. Terms are exempt, as they are
    // never replaced here.
    const [text, value] =
      random(8) || name === 'terms' ? (texts[name]?.(random, language) ?? ['']) : ['', null];
    // Adding needs a settled entry, because the expected value is the old text with the new one
    // behind it: "net30" and "net5" give "net30net5". Other prose is added to in one draw of
    // three.
    if (name === 'terms' || (prose.includes(name) && text && !random(3) && !entry.isOpen)) {
      ledger.enter(order, name, { values: [JSON.parse(entry.outcomes[0] ?? '') + value] });
      // Control and End reach the end of a text of several lines, so the new text lands behind all
      // that is there.
      await press('{Control>}{End}{/Control}');
      isDone = await type(scene, text, name, { isMore: true });
    } else {
      // Has to come before the typing: a save between two keys settles this same entry in the
      // ledger.
      ledger.enter(order, name, { values: [value] });
      isDone = await replaceText(scene, name, text);
    }
    if (isDone) {
      await leave(scene, name);
    }
  },
  async writeChoice(scene) {
    const { random, deeds, order } = scene;
    // Days are left out, since their text lists several names and replacing it would be no single
    // choice; find handles them.
    const name = await goTo(scene, (each) => isClear(scene, each) && each !== 'days');
    if (name && tags.includes(name)) {
      await writeTag(scene, name);
      return;
    }
    // One draw in eight empties the field, provided that something stands in it. The test of name
    // comes before inputsOf, which needs a field.
    const isEmptied = !random(8) && !!name && !!scene.inputsOf(name)[0]?.value;
    const choice = name && !isEmptied ? pickChoice(scene, name) : null;
    if (!name || !(choice || isEmptied)) {
      return;
    }
    deeds.push(`${name} of ${order.id}:`);
    // An emptied field has no choice, so null is entered as its value.
    enterChoice(scene, name, [choice?.id ?? null], { isLookedUp: true });
    if (await replaceText(scene, name, choice?.name ?? '')) {
      await leave(scene, name);
    }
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
    // One to three letters: "Paid" gives "P", "Pa" or "Pai".
    const part = choice.name.slice(0, 1 + random(3));
    deeds.push(`looks for ${name} of ${order.id}:`);
    if (!several.includes(name)) {
      // Which item will stand out isn't known yet, so the entry starts without values and may
      // fail. The real choice is entered below, once the list has shown it.
      scene.ledger.enter(order, name, { values: [], mayFail: true });
    }
    let isDone: boolean;
    if (!several.includes(name)) {
      isDone = await replaceText(scene, name, part);
    } else if (name === 'days' && scene.textOf(name)) {
      // In an open list the key would choose there.
      await press(field.isExpanded ? '{Escape}{End}' : '{End}');
      // The comma sets the new part off from the days already there. With isMore the typing
      // doesn't pause before its first key.
      isDone = await type(scene, `, ${part}`, name, { isMore: true });
    } else {
      isDone = await type(scene, part, name);
    }
    if (!isDone) {
      return;
    }
    clock.pass(20);
    awaitList(field, shownOut);
    if (avoids('keys under a mask')) {
      awaitSight(scene);
    }
    // Half of the draws press nothing and keep the item that the list offers by itself.
    await press(pick(random, ['', '', '{ArrowDown}', '{ArrowUp}']));
    // Read after the arrow key, which may have moved to another item, and before the key that
    // takes it.
    const item = shownOut(field);
    const key = pick(random, ['Enter', 'Enter', 'Tab']);
    // In a tag field, leftover text could turn into a tag by the next key. If no item begins with
    // the part, the text is removed and nothing is entered.
    if (tags.includes(name) && !item?.textContent?.startsWith(part)) {
      deeds.push(`doesn't find "${part}"`);
      await press('{Control>}a{/Control}{Delete}{Escape}');
      return;
    }
    if (item) {
      deeds.push(`takes ${item.textContent} by ${key}`);
      // A selected item of a field for several values isn't entered: enterChoice would toggle it
      // out, while the key is expected to leave it.
      if (!several.includes(name) || !item.matches('.w-boundlist-selected')) {
        enterChoice(scene, name, [itemValue(scene, name, item)]);
      }
    } else {
      deeds.push(`finds nothing, ${key}`);
      const found = (listOf(name) ?? []).filter((each) => each.name.startsWith(part)).map(({ id }) => id);
      if (name !== 'days') {
        // Without an item in sight it is open whether the part itself stays as the value or one of
        // the names beginning with it is found, so all of these are possible.
        enterChoice(scene, name, [part, ...found], { mayFail: true });
        const text = scene.textOf(name);
        // It may have been completed to what was there before.
        if (!listOf(name)?.some((each) => each.name === text)) {
          // Keeps the text that stands there if it is no name from the list. spin and enterChoice
          // look at this map to see that a value can't be relied on.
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
    // The first element is typed; the rest are values it may pass through. "12..5" reads as 1 and
    // then as 12 before it stops making sense.
    const [text, ...values] = nonsense[name] ?? [''];
    deeds.push(`${name} of ${order.id}:`);
    ledger.enter(order, name, { values, mayFail: true });
    if (await replaceText(scene, name, text)) {
      // Must follow replaceText, which deletes the mark of the field when it begins.
      scene.unread.set(name, text);
      await leave(scene, name);
    }
  },
  async check(scene) {
    const { random, deeds, order, ledger, names } = scene;
    const name = pick(
      random,
      names.filter((each) => ['paid', 'kind', 'extras'].includes(each)),
    );
    const inputs = name ? scene.inputsOf(name) : [];
    // The 1 stands in for an empty list, so that random gets a range; input is undefined then and
    // nothing is clicked.
    const index = random(inputs.length || 1);
    const input = inputs[index];
    if (input && (await click(input))) {
      // Read after the click, which changes the checks. Boxes and extras share their order: with
      // boxes 0 and 2 checked, the first and third extras are chosen.
      const chosen = extras.filter((_, position) => inputs[position]?.checked);
      const value =
        name === 'paid' ? input.checked : name === 'kind' ? kinds[index] : toExtras(chosen, scene.isBound);
      deeds.push(`clicks ${name} of ${order.id}: ${toText(value)}`);
      ledger.enter(order, name as string, { values: [value] });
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
    // openList comes last because it acts on the page; the tests before it must have ruled the
    // field out first. Text waiting in a tag field would mix with the choice.
    if (!field || field.isExpanded || isUnclear || !(await openList(scene, name))) {
      return;
    }
    deeds.push(`opens the list of ${name} of ${order.id}`);
    awaitList(field, (each) => itemsOf(each).length);
    const items = itemsOf(field);
    // One draw in six, or an empty list, ends in closing it without a choice.
    const item = items.length && random(6) ? pick(random, items) : null;
    if (!item) {
      deeds.push('closes it');
      await press('{Escape}');
    } else if (random(2)) {
      const { textContent } = item;
      // Taken before the click, as the item may be gone or redrawn once the list has reacted.
      const value = itemValue(scene, name, item);
      // While the list is being loaded, its old items are covered.
      if (await click(item)) {
        deeds.push(`clicks ${textContent}`);
        enterChoice(scene, name, [value]);
      }
    } else {
      await press('{ArrowDown}'.repeat(1 + random(3)));
      // Read before Enter, which may close the list and leave nothing that stands out.
      const reached = shownOut(field);
      deeds.push(`moves to ${reached?.textContent}, Enter`);
      if (reached) {
        enterChoice(scene, name, [itemValue(scene, name, reached)]);
      }
      await press('{Enter}');
    }
    if (several.includes(name)) {
      // A list for several values stays open after a choice, and would lie over other fields.
      await press('{Escape}');
    }
    clock.pass(pick(random, [0, 10, 100]));
  },
  async look(scene) {
    const name = await goTo(scene, (each) => texts[each] || listOf(each));
    if (name) {
      scene.deeds.push(`looks at ${name}`);
      // No ledger entry here: going into a field and out again must not change its value.
      clock.pass(pick(scene.random, [0, 50, 300]));
      await leave(scene, name);
    }
  },
  /** Takes a tag away, by key or pointer. */
  async removeTag(scene) {
    const { random, deeds, order, ledger } = scene;
    // Only settled entries will do, as the tags left over are worked out from the first outcome
    // alone.
    const name = await goTo(scene, (each) => tags.includes(each) && !ledger.inForm(order, each).isOpen);
    const field = name && scene.fieldOf(name);
    const closers = field?.itemList.dom.querySelectorAll('.w-tagfield-item-close') ?? [];
    if (!closers.length) {
      return;
    }
    const held: unknown[] = JSON.parse(ledger.inForm(order, name as string).outcomes[0] as string);
    // With fewer marks than values, the position of a mark would no longer tell which value goes.
    if (closers.length < held.length) {
      // A server hasn't told of all.
      return;
    }
    const index = random(closers.length);
    if (random(2)) {
      deeds.push(`Backspace in ${name} of ${order.id}`);
      // Backspace in the empty input takes the last tag: [4, 7, 9] becomes [4, 7].
      ledger.enter(order, name as string, { values: [held.slice(0, -1)] });
      await press('{Backspace}');
    } else if (await click(closers[index])) {
      deeds.push(`closes tag ${index + 1} in ${name} of ${order.id}`);
      // toSpliced makes a new list without the closed position: index 0 of [4, 7, 9] leaves [7,
      // 9].
      ledger.enter(order, name as string, { values: [held.toSpliced(index, 1)] });
    }
  },
  /** Chooses a day from a month's sheet, by key or pointer. */
  async chooseDay(scene) {
    const { random, deeds, order, ledger, names } = scene;
    const field = names.includes('due') && scene.fieldOf('due');
    // The picker is tested last, because opening the list is what brings it about.
    if (!field || field.isExpanded || !(await openList(scene, 'due')) || !field.picker) {
      return;
    }
    deeds.push(`opens the days of ${order.id}`);
    const { picker } = field;
    const enterDay = ({ dateValue }: any) => {
      const day = new Date(dateValue);
      deeds.push(DateUtil.format(day, 'Y-m-d'));
      scene.unread.delete('due');
      ledger.enter(order, 'due', { values: [day] });
    };
    if (random(2)) {
      const day = pick(random, picker.textNodes) as any;
      // Kept before the click, since the sheet may reuse its elements for other days afterwards.
      const { dateValue } = day;
      if (await click(day)) {
        enterDay({ dateValue });
      }
    } else {
      await press(pick(random, ['{ArrowLeft}', '{ArrowDown}{ArrowRight}', '{PageDown}{ArrowUp}']));
      // The active day is read between the moving keys and the one that takes it.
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
      // The value after the steps is worked out from this one, so goTo leaves out fields whose
      // text is unread or whose entry is open.
      const number = JSON.parse(ledger.inForm(order, name).outcomes[0] as string);
      const count = 1 + random(3);
      const isUp = !!random(2);
      deeds.push(`steps ${name} of ${order.id} ${isUp ? 'up' : 'down'} ${count} times`);
      // 5 stepped down 3 times is expected to be 2; each key counts for one.
      ledger.enter(order, name, { values: [number + (isUp ? count : -count)] });
      await press((isUp ? '{ArrowUp}' : '{ArrowDown}').repeat(count));
      await leave(scene, name);
    }
  },
  /** Sets a slider by pointer, then by keys. */
  async slide(scene) {
    const { random, deeds, order, ledger } = scene;
    const name = await goTo(scene, (each) => each === 'discount');
    if (name) {
      // goTo may already have moved the slider by its click. The empty draw keeps that position.
      await press(pick(random, ['', '{ArrowRight}', '{ArrowLeft}{ArrowLeft}', '{PageUp}']));
      const value = Number(scene.textOf(name));
      deeds.push(`slides ${name} of ${order.id} to ${value}`);
      // The value comes from what the field shows after the keys, as the place of the click can't
      // be told in advance.
      ledger.enter(order, name, { values: [value] });
    }
  },
  async save(scene) {
    const { form, editing, deeds, isBound } = scene;
    // The button is in the form or, while a row is edited, beside its editor. Without either,
    // click gets undefined and answers false.
    const button = form?.down('#save') ?? editing?.editor?.floatingButtons?.down('#update');
    if (!isBound && (await click(button?.el.dom))) {
      deeds.push('clicks Save');
    }
  },
  happen(scene) {
    happen(scene, pick(scene.random, Object.keys(happenings)));
  },
  /** Agents come and go. Orders keep those that they have. */
  retire(scene) {
    const { random, names, deeds, ledger } = scene;
    // Without an agent field the store is undefined, and both branches below are passed over.
    const { store } = names.includes('agent') ? scene.fieldOf('agent') : {};
    const agent = store?.getAt(random(store.getCount()));
    if (agent && random(2)) {
      deeds.push(`(agent ${agent.get('name')} leaves)`);
      // The doubt is noted before the store changes, as fields may react to the change at once.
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
