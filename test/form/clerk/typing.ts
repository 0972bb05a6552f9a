import { cdp, userEvent } from 'vitest/browser';
import { clock } from '../../support/clock';
import { mouse } from '../../support/pointer';
import { pick, several } from './choices';
import { awaitList, happen, happenings } from './happenings';
import { avoids } from './known';
import type { Scene } from './Scene';

export const press = async (keys: string) => (keys ? userEvent.keyboard(keys) : undefined);

/** Clicks an element, unless something lies over it. */
export async function click(element: Element | null | undefined): Promise<boolean> {
  if (!element) {
    return false;
  }
  const { left, top, width, height } = element.getBoundingClientRect();
  const isFree = element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
  if (isFree) {
    await mouse.press({ dom: element });
    await mouse.release({ dom: element });
  }
  return isFree;
}

/** Fields for several values with a mark for each. */
export const tags = ['services', 'labels'];

/** The clerk goes to a field, in the cell of an order if it stands there. Answers whether he is in it. */
export async function enterField(scene: Scene, name: string): Promise<boolean> {
  const { order, editing, grid, place } = scene;
  const context = editing?.editing ? editing.context : null;
  const isOpen =
    place === 'form' ||
    (context?.record.id === order.id && (place === 'row' || context.column.dataIndex === name));
  const isInIt = () => {
    const [input] = scene.inputsOf(name);
    return !!input && document.activeElement === input;
  };
  scene.hasCome = !isOpen || !isInIt();
  if (scene.hasCome) {
    scene.typing = null;
  }
  if (isOpen && (isInIt() || (await click(scene.inputsOf(name)[0])))) {
    if (place === 'row') {
      // The browser is done with the click before people can press a key.
      await new Promise(requestAnimationFrame);
    }
    return isInIt();
  }
  const column = grid.columns.find(({ dataIndex }: any) => dataIndex === name);
  return !isOpen && (await click(grid.view.getCell(order, column))) && isInIt();
}

/** Goes to one of the fields that are meant, and answers its name. */
export async function goTo(scene: Scene, isMeant: (name: string) => unknown): Promise<string | undefined> {
  const name = pick(scene.random, scene.names.filter(isMeant));
  const isThere = name && (await enterField(scene, name));
  const text = isThere && tags.includes(name) && scene.inputsOf(name)[0]?.value;
  if (text) {
    scene.deeds.push(`leaves ${name}, where "${text}" is still unclear`);
    await press('{Tab}');
    return undefined;
  }
  return isThere ? name : undefined;
}

export const itemsOf = (field: any): HTMLElement[] =>
  field.isExpanded ? [...field.picker.el.dom.querySelectorAll('.w-boundlist-item')] : [];

export const shownOut = (field: any): HTMLElement | undefined =>
  itemsOf(field).find((item) => item.matches('.w-boundlist-item-over'));

/** The item whose text stands in the field. */
const typedItem = (scene: Scene, name: string): HTMLElement | undefined =>
  itemsOf(scene.fieldOf(name)).find((item) => item.textContent === scene.inputsOf(name)[0]?.value);

/** Waits until nothing lies over the page any more. */
export function awaitSight({ panel, orderServer }: Scene): void {
  while (orderServer.isBusy() || panel.loadMask?.isVisible()) {
    clock.pass(100);
  }
}

/** Saves by a shortcut. What stands in the field counts, as far as it has come. */
async function saveByKey(scene: Scene, name: string): Promise<void> {
  const { ledger, random, deeds, order, saves, faults } = scene;
  const key = pick(random, ['Ctrl+S', 'F9']);
  if (avoids('keys under a mask')) {
    awaitSight(scene);
  }
  const resume = scene.isTyping(order.id, name) ? ledger.settle(order, name, scene.read(name)) : () => {};
  deeds.push(`${key} at "${scene.inputsOf(name)[0]?.value}"`);
  await press(key === 'F9' ? '{F9}' : '{Control>}s{/Control}');
  if (scene.saves === saves) {
    faults.push(`${name} keeps ${key} for itself`);
  }
  resume();
}

/** Whether it can be told what a half-written text stands for. */
const isReadable = (name: string) => name !== 'terms' && !several.includes(name);

/** What may come between two keys. Answers false if nobody goes on typing then. */
const pauses: Record<string, (scene: Scene, name: string) => Promise<boolean> | boolean> = {
  wait({ random, deeds }) {
    const time = pick(random, [60, 200, 600, 2000]);
    deeds.push(`waits ${time} ms`);
    clock.pass(time);
    return true;
  },
  awaitList(scene, name) {
    const field = scene.fieldOf(name);
    if (field.store) {
      scene.deeds.push('waits for the list');
      awaitList(field, (each) => itemsOf(each).length);
    }
    return true;
  },
  async save(scene, name) {
    if (isReadable(name)) {
      await saveByKey(scene, name);
    }
    return true;
  },
  /** The next order comes: to a form, which has the text no more then. */
  goOn(scene, name) {
    const { random, order, ledger, place } = scene;
    if (isReadable(name) && place === 'form') {
      ledger.settle(order, name, scene.read(name));
      scene.typing = null;
      scene.goOn();
      clock.pass(pick(random, [5, 60, 300]));
      return false;
    }
    return true;
  },
  ...Object.fromEntries(
    Object.keys(happenings).map((key) => [
      key,
      (scene: Scene) => {
        happen(scene, key);
        return true;
      },
    ]),
  ),
};

/**
 * Types as fast as scanners, or as slowly as people who look for each key. Once the clerk may stop, while others are at
 * work. Answers false if he doesn't get to the end.
 */
export async function type(
  scene: Scene,
  text: string,
  name: string,
  { isMore = false } = {},
): Promise<boolean> {
  const { random, deeds, order } = scene;
  const isSame = scene.inputsOf(name)[0]?.value === text;
  const typing = { id: order.id, name, isSame, hasBegun: false };
  scene.typing = typing;
  if (!random(8)) {
    deeds.push(`pastes "${text}"`);
    typing.hasBegun = true;
    await (cdp() as any).send('Input.insertText', { text });
    return true;
  }
  const pace = pick(random, [0, 0, 2, 20, 60, 120, 600]);
  // What is added to a text may change as long as nobody has added anything.
  const first = isMore ? 1 : 0;
  const stop = random(2) ? first + random(text.length + 1 - first) : -1;
  deeds.push(`types "${text}"${pace ? `, a key each ${pace} ms` : ''}`);
  const keys = pace || stop >= 0 ? [...text] : [text];
  for (let index = 0; index <= keys.length; index++) {
    if (index === stop) {
      deeds.push(index < keys.length ? `before key ${index + 1}` : 'then');
      const pause = pick(random, Object.keys(pauses));
      let goesOn: Promise<boolean> | boolean = true;
      const stay = () => {
        goesOn = pauses[pause]?.(scene, name) ?? true;
      };
      // What is only looked at is there to be changed.
      if (index && pause !== 'goOn') {
        scene.disturb(name, stay);
      } else {
        stay();
      }
      if (!(await goesOn)) {
        return false;
      }
    }
    const key = keys[index];
    if (key) {
      typing.hasBegun = true;
      await press(key);
      scene.disturb(name, () => clock.pass(pace));
    }
  }
  return true;
}

/** Replaces a text. Answers false if the clerk doesn't get to the end. */
export async function replaceText(scene: Scene, name: string, text: string): Promise<boolean> {
  scene.unread.delete(name);
  if (!(text && scene.hasCome && scene.fieldOf(name).selectOnFocus)) {
    await press('{Control>}a{/Control}');
  }
  if (text) {
    return type(scene, text, name);
  }
  scene.deeds.push('empties it');
  await press('{Delete}');
  return true;
}

const keyWays: Record<string, string> = {
  Tab: '{Tab}',
  Enter: '{Enter}',
  'Shift+Tab': '{Shift>}{Tab}{/Shift}',
  'Escape and Tab': '{Escape}{Tab}',
};

/** How people go on from a field. */
const ways: Record<string, (scene: Scene, name: string) => Promise<unknown> | unknown> = {
  ...Object.fromEntries(Object.entries(keyWays).map(([key, keys]) => [key, () => press(keys)])),
  stays() {},
  'clicks on the title': ({ grid }) => click(grid.header.getTitle().el.dom),
  'clicks on its item': (scene, name) => click(typedItem(scene, name)),
  saves: (scene, name) => saveByKey(scene, name),
};

export async function leave(scene: Scene, name: string): Promise<void> {
  const { random, deeds, place } = scene;
  const isUnclear = tags.includes(name) && !!scene.inputsOf(name)[0]?.value;
  const isOpen: Record<string, boolean> = {
    // It belongs to a text of several lines, and to a list that is open.
    Enter: name !== 'note' && name !== 'terms' && (!tags.includes(name) || isUnclear),
    // In cells it gives the entry up.
    'Escape and Tab': place === 'form',
    'clicks on its item': !several.includes(name) && !!typedItem(scene, name),
    saves: isReadable(name),
  };
  const way = pick(
    random,
    Object.keys(ways).filter((each) => isOpen[each] ?? true),
  );
  const pause = pick(random, [0, 0, 10, 100, 700]);
  deeds.push(pause ? `${way}, ${pause} ms` : way);
  await ways[way]?.(scene, name);
  if (way !== 'stays') {
    scene.typing = null;
  }
  clock.pass(pause);
}
