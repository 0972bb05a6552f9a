import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type Button, type Component, ComponentManager, DovaWindow, type Item, Panel } from '../../src';
import { getSeeds, numbersFrom } from '../support/random';

type Random = (below: number) => number;

const pick = <T>(random: Random, list: readonly T[]): T => list[random(list.length)] as T;

/** What a button may do to itself, or to what it is in. */
const effects: Record<string, (self: Button, random: Random) => void> = {
  nothing: () => {},
  disable: (self) => self.disable(),
  hide: (self) => self.hide(),
  destroy: (self) => self.destroy(),
  load: (self) => self.up('panel').setLoading('Saving'),
  mask: (self) => self.up('panel').mask('Saving'),
  'lock the part': (self) => self.up('panel').disable(),
  'hide the part': (self) => self.up('panel').hide(),
  'remove the part': (self) => self.up('panel').destroy(),
  'collapse the part': (self) => self.up('panel').collapse(),
  open: (_self, random) => {
    const defaultFocus = pick<any>(random, [undefined, 0, 'textfield', 'displayfield']);
    const parts = [makePart(random, 0)];
    new DovaWindow({
      defaultFocus,
      modal: !!random(2),
      width: 300,
      animateTarget: null,
      items: parts,
    }).show();
  },
  close: (self) => self.up('window')?.close(),
};

/** What may happen to a component meanwhile. */
const changes = ['disable', 'enable', 'hide', 'show', 'destroy', 'setLoading', 'mask', 'unmask'] as const;

const pressed: string[] = [];

function makePart(random: Random, depth: number): Item {
  const makeButton = () => {
    const name = pick(random, Object.keys(effects));
    return {
      text: name,
      disabled: !random(5),
      handler(self: Button) {
        pressed.push(self.id);
        effects[name]?.(self, random);
      },
    };
  };
  const bar = () => Array.from({ length: 1 + random(3) }, makeButton);
  return {
    wtype: 'panel',
    title: 'Part',
    collapsible: true,
    animCollapse: false,
    closable: !!random(2),
    ...(random(2) ? { tbar: bar() } : {}),
    ...(random(2) ? { buttons: bar() } : {}),
    items: [
      { wtype: 'textfield', disabled: !random(4) },
      { wtype: 'button', ...makeButton() },
      ...(depth ? Array.from({ length: 1 + random(2) }, () => makePart(random, depth - 1)) : []),
    ],
  };
}

const focused = (): Component | null => ComponentManager.fromElement(document.activeElement);

/** Whether the focus has gone though there is something that could have it. */
const isLost = () =>
  document.activeElement === document.body &&
  ComponentManager.getAll().some((each) => each.focusable && !each.isLoadMask && each.canFocus?.());

const countWindows = () => ComponentManager.getAll().filter((each) => each.isWindow).length;

test('no key runs a button that nobody aimed at, and the keyboard is never lost', async () => {
  for (const seed of getSeeds('1-12')) {
    const random = numbersFrom(seed);
    const page = new Panel({
      renderTo: document.body,
      width: 500,
      items: [makePart(random, 2), makePart(random, 1)],
    });
    const history: string[] = [];
    page.down('textfield:not([disabled]), button:not([disabled])').focus();
    let aim = focused();
    for (let count = 0; count < 25; count++) {
      const hadFocus = document.activeElement !== document.body;
      if (!random(3)) {
        const each = pick(random, page.query('panel, toolbar, button, textfield'));
        const change = pick(random, changes);
        each?.[change]();
        history.push(`${change} ${each?.id}`);
        expect(hadFocus && isLost(), `${seed}: ${history.join(', ')}`).toBe(false);
      }
      const key = pick(random, ['{Tab}', '{Tab}', '{Enter}', '{Enter}', ' ', '{Escape}']);
      const windows = countWindows();
      pressed.length = 0;
      history.push(`${key} on ${(focused() as any)?.text ?? ''} ${focused()?.id}`);
      await userEvent.keyboard(key);
      const told = `${seed}: ${history.join(', ')}`;
      expect(
        pressed.filter((id) => id !== aim?.id),
        told,
      ).toEqual([]);
      // Tab may lead out of the page.
      expect(hadFocus && key !== '{Tab}' && isLost(), told).toBe(false);
      // A window says itself where the focus goes, and gives it back to where it was opened.
      if (key === '{Tab}' || key === '{Escape}' || countWindows() !== windows) {
        aim = focused();
      }
    }
    for (const each of ComponentManager.getAll().filter((each) => each.isWindow)) {
      each.destroy();
    }
    page.destroy();
  }
});
