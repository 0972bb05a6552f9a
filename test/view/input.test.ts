/*
 * Works views with a real pointer and keyboard and checks the events, the selection and the focus
 * that follow. In the strings from look a star follows a selected item and an exclamation mark the
 * focused one, so "a b*! c" means that b is both. Steps start from the state that the previous one
 * left, often with a range still anchored at an earlier record. Items are looked up again for each
 * action, as a change may have drawn them anew.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container, Menu, TextField, type ViewOptions } from '../../src';
import { inChromium } from '../support/browser';
import { finger } from '../support/pointer';
import { look, makeStore, makeView } from './support';

/**
 * Goes from the id through the store to the node, so the record must be in the store at that
 * moment.
 */
const itemOf = (view: any, id: string): HTMLElement => view.getNode(view.getStore().getById(id));
const click = (view: any, id: string, options?: object) => userEvent.click(itemOf(view, id), options);

/** Notes the events of a view that concern the pointer, the keyboard and the position. */
function listen(view: any, names: string[]): string[] {
  const seen: string[] = [];
  for (const name of names) {
    // The second argument tells the two kinds of events apart: with a record its id is noted,
    // otherwise the name alone. Entries stand in the order in which the events fired.
    view.on(
      name,
      (_view: any, record: any) => void seen.push(record?.isModel ? `${name} ${record.id}` : name),
    );
  }
  return seen;
}

test('the browser’s events become those of items, or of the view beside them', async () => {
  const view = makeView(makeStore('ab'), { itemTpl: '<i>{name}</i><b>!</b>', overItemCls: 'over' });
  // It may have come right below the pointer.
  await userEvent.hover(document.body, { position: { x: 500, y: 400 } });
  const seen = listen(view, [
    'itemmouseenter',
    'itemmouseleave',
    'itemmousedown',
    'itemclick',
    'containermouseover',
    'containermouseout',
    'containerclick',
  ]);
  await userEvent.hover(itemOf(view, 'a').querySelector('i') as HTMLElement);
  // Moves between two children of the same item. The browser reports this as leaving one element
  // and entering another, but for the item nothing has happened, so one itemmouseenter is
  // expected.
  await userEvent.hover(itemOf(view, 'a').querySelector('b') as HTMLElement);
  expect(seen.splice(0)).toEqual(['itemmouseenter a']);
  expect(view.highlightedItem).toBe(itemOf(view, 'a'));
  view.getStore().getById('a').set('name', 'A');
  // The change of name has drawn the item again under a resting pointer, and the class for
  // hovering must have been carried over.
  expect(itemOf(view, 'a').className).toContain('over');
  // Safari forgets what it was over, until the mouse moves there.
  await userEvent.hover(itemOf(view, 'a'));
  await click(view, 'b');
  expect(seen.splice(0)).toEqual(['itemmouseleave a', 'itemmouseenter b', 'itemmousedown b', 'itemclick b']);
  // A point below both items, inside the view. The item is left before the container is entered.
  await userEvent.click(view.el.dom, { position: { x: 100, y: 250 } });
  expect(seen).toEqual(['itemmouseleave b', 'containermouseover', 'containerclick']);
  expect(view.highlightedItem).toBe(null);
});

test('a press on a scroll bar leaves the focus where it is, and the bar to the browser', async () => {
  const view = makeView(makeStore('abcdef'), { height: 50, scrollable: true });
  const field = new TextField({ renderTo: document.body });
  field.focus();
  const presses: string[] = [];
  // Listens on the window, where events arrive after bubbling through the view, so
  // defaultPrevented shows what the view has decided.
  const note = ({ type, defaultPrevented }: Event) => presses.push(`${type} ${defaultPrevented}`);
  // One abort removes both listeners, without a removeEventListener for each.
  const end = new AbortController();
  for (const type of ['pointerdown', 'mousedown']) {
    window.addEventListener(type, note, { signal: end.signal });
  }
  await userEvent.click(view.el.dom, { position: { x: 195, y: 25 } });
  await userEvent.click(field.inputEl.dom);
  end.abort();
  // Firefox doesn't drag the bar once the first one is prevented.
  expect(presses).toEqual(['pointerdown false', 'mousedown true', 'pointerdown false', 'mousedown false']);
  expect(field.hasFocus).toBe(true);
});

test('hooks and listeners asked first keep an event from going on', async () => {
  const view = makeView(makeStore('ab'), { multiSelect: true });
  const seen = listen(view, ['itemclick', 'containerclick', 'itemdblclick']);
  // With destroyable, on returns a handle that removes the listener again.
  const allowed = view.on({ beforeitemclick: () => false, destroyable: true });
  await click(view, 'a');
  expect([seen, view.getSelection()]).toEqual([[], []]);
  allowed.destroy();
  // The hook for clicks beside the items returns false, so containerclick doesn't fire and a stays
  // selected.
  view.onContainerClick = () => false;
  await click(view, 'a');
  await userEvent.click(view.el.dom, { position: { x: 100, y: 250 } });
  expect([seen, look(view)]).toEqual([['itemclick a'], 'a*! b']);
  // The view ends inside its own click event. Whatever is left to do for that click must cope with
  // this.
  view.on('itemclick', () => view.destroy());
  await click(view, 'b');
});

/** Keys pressed one after the other, with the look of the view after each. */
const keys: [name: string, options: Partial<ViewOptions>, steps: [string, string][]][] = [
  [
    'several',
    { multiSelect: true },
    [
      ['{ArrowDown}', 'a b*! c d e'],
      ['{Shift>}{ArrowDown}{/Shift}', 'a b* c*! d e'],
      ['{Shift>}{ArrowRight}{/Shift}', 'a b* c* d*! e'],
      ['{Shift>}{ArrowUp}{ArrowUp}{ArrowLeft}{/Shift}', 'a*! b* c d e'],
      ['{Control>}{End}{/Control}', 'a* b* c d e!'],
      ['{Control>} {/Control}', 'a* b* c d e*!'],
      [' ', 'a* b* c d e!'],
      [' ', 'a b c d e*!'],
      ['{ArrowDown}', 'a*! b c d e'],
      ['{ArrowUp}', 'a b c d e*!'],
      ['{Control>}a{/Control}', 'a* b* c* d* e*!'],
      ['{Enter}', 'a b c d e*!'],
      ['{PageUp}', 'a b c d e*!'],
    ],
  ],
  [
    'one at most',
    { allowDeselect: true },
    [
      ['{ArrowDown}', 'a b*! c d e'],
      ['{Control>}{ArrowDown}{/Control}', 'a b* c! d e'],
      ['{Enter}', 'a b* c! d e'],
      [' ', 'a b c*! d e'],
      [' ', 'a b c! d e'],
      ['{Home}', 'a*! b c d e'],
    ],
  ],
  [
    'in and out',
    { simpleSelect: true },
    [
      ['{ArrowDown}', 'a b*! c d e'],
      ['{ArrowDown}{ArrowUp}', 'a b! c* d e'],
      [' ', 'a b*! c* d e'],
      ['{Control>}a{/Control}', 'a* b*! c* d* e*'],
    ],
  ],
];

// In the first row b is where the range begins. Shift with down and right stretches it to b c d.
// Three steps back lead past b to a, so the range turns round and becomes a b. Moving with Control
// leaves the selection alone, and the plain arrows go round from e to a and back.
test.each(keys)('keys move the focus and select: %s', async (_name, options, steps) => {
  const view = makeView(makeStore(), options);
  // Focusing the view goes to its first item without selecting it.
  view.focus();
  expect(look(view)).toBe('a! b c d e');
  for (const [key, expected] of steps) {
    await userEvent.keyboard(key);
    // All steps of a row run on one view, so each expected state is also the start of the next.
    // The key as message shows where a row went wrong.
    expect(look(view), key).toBe(expected);
  }
});

test('clicks select alone, more, or a range from where the last one began', async () => {
  const view = makeView(makeStore('abcdef'), { multiSelect: true });
  // Holds the named keys down during the click, releases them and returns the new state.
  const modified = async (id: string, keys = '') => {
    // Splitting an empty string gives one empty name, which the filter drops. Otherwise a plain
    // click would try to press a key without a name.
    const names = keys.split(' ').filter(Boolean);
    for (const name of names) {
      await userEvent.keyboard(`{${name}>}`);
    }
    await click(view, id);
    for (const name of names) {
      await userEvent.keyboard(`{/${name}}`);
    }
    return look(view);
  };
  expect(await modified('c')).toBe('a b c*! d e f');
  expect(await modified('e', 'Shift')).toBe('a b c* d* e*! f');
  // The range still begins at c, so it now runs from c up to a, and d and e drop out.
  expect(await modified('a', 'Shift')).toBe('a*! b* c* d e f');
  expect(await modified('f', 'Control')).toBe('a* b* c* d e f*!');
  // Control with Shift adds a range to what is there. It begins at f, the last click without
  // Shift, and so takes in e, while a to c stay.
  expect(await modified('e', 'Control Shift')).toBe('a* b* c* d e*! f*');
  expect(await modified('b')).toBe('a b*! c d e f');
  // The record where ranges began is hidden now, so that the focus has gone on to the next one.
  view.getStore().filterBy((record: any) => record.id !== 'b');
  // With b hidden the range begins at c, where the focus has gone, and ends at e.
  expect(await modified('e', 'Shift')).toBe('a c* d* e*! f');
  // A click beside the items clears the selection.
  await userEvent.click(view.el.dom, { position: { x: 100, y: 280 } });
  expect(view.getSelection()).toEqual([]);
});

test('a press moves the focus, the click that follows tells of the move', async () => {
  const view = makeView(makeStore('ab'));
  const seen: string[] = [];
  const navigation = view.getNavigationModel();
  // The event comes under the name keyEvent even when a click has caused it.
  navigation.on('navigate', ({ record, previousRecord, keyEvent }: any) => {
    seen.push(`${previousRecord?.id} to ${record.id} by ${keyEvent.type}`);
  });
  view.on('focuschange', (_model: any, former: any, record: any) => {
    seen.push(`focus ${former?.id} ${record?.id}`);
  });
  await click(view, 'b');
  await click(view, 'b');
  // The press brings focuschange, the click navigate. The second click finds the focus on b
  // already, so there is no second focuschange, but navigate fires again. Its previousRecord is
  // undefined both times.
  expect(seen).toEqual(['focus undefined b', 'undefined to b by click', 'undefined to b by click']);
  expect([navigation.getRecordIndex(), navigation.getItem().dom]).toEqual([1, itemOf(view, 'b')]);
});

test.runIf(inChromium)('a tap that removes its record selects no other in its place', async () => {
  const store = makeStore('abcd');
  // Removes b alone, so the tap on d can select normally first.
  const remove = (_view: any, record: any) => void (record.id === 'b' && store.remove(record));
  const view = makeView(store, { listeners: { itemclick: remove } });
  await finger.tap({ dom: itemOf(view, 'd') });
  await expect.poll(() => look(view)).toBe('a b c d*!');
  await finger.tap({ dom: itemOf(view, 'b') });
  // Once b is gone, c moves up to where the finger was. The selection has to stay with d.
  await expect.poll(() => look(view)).toBe('a c d*!');
});

test('a menu that opens by the right button keeps the focus', async () => {
  const menu = new Menu({ items: [{ text: 'Edit' }] });
  const view = makeView(makeStore('ab'), {
    listeners: {
      itemcontextmenu(_view, _record, _item, _index, event) {
        // Keeps the browser's own menu from opening over this one.
        event.preventDefault();
        menu.showAt(event.getXY());
      },
    },
  });
  await click(view, 'b', { button: 'right' });
  // The menu takes the focus during the event. What the view does for the rest of the click must
  // not take it back.
  expect([menu.isVisible(), menu.containsFocus]).toEqual([true, true]);
});

test('a view is one stop of the Tab key, from either side', async () => {
  const store = makeStore('abc');
  const box = new Container({
    renderTo: document.body,
    items: [
      { wtype: 'component', autoEl: 'button', html: 'before' },
      { wtype: 'dataview', store, itemTpl: '<a href="#">{name}</a>', multiSelect: true },
      { wtype: 'component', autoEl: 'button', html: 'after' },
    ],
  });
  const view: any = box.items.getAt(1);
  const [before, after] = box.el.dom.querySelectorAll('button');
  // Counts navigate events to show that coming in by Tab is none. Just the arrow key below makes
  // one.
  let moves = 0;
  view.getNavigationModel().on('navigate', () => void moves++);
  before.focus();
  await userEvent.tab();
  expect(look(view)).toBe('a! b c');
  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}');
  // One press leads out of the view, past the links in the items, which are no stops of their own.
  await userEvent.tab();
  expect(document.activeElement).toBe(after);
  await userEvent.tab({ shift: true });
  // Coming back leads to the item that was left, not to the first or the nearest link.
  expect(look(view)).toBe('a b c!');
  await userEvent.tab({ shift: true });
  expect(document.activeElement).toBe(before);
  await userEvent.tab();
  expect([look(view), moves]).toEqual(['a b c!', 1]);
  // The item that had the focus goes. Tab must still find its way out from where the focus lands.
  store.remove(store.getById('c'));
  await userEvent.tab();
  expect(document.activeElement).toBe(after);
});

test('the focus stays with its record while items are drawn anew', async () => {
  const store = makeStore();
  const view = makeView(store, { multiSelect: true });
  await click(view, 'c');
  // Must stay at 0 through every redraw below. Losing the focus and getting it back at once would
  // also be noticed here.
  let left = 0;
  view.on('focusleave', () => void left++);
  store.getById('c').set('name', 'C');
  expect(look(view)).toBe('a b C*! d e');
  store.insert(0, { id: 'x', name: 'x' });
  // Moves on from c, which shows that the keyboard position has followed the record from index 2
  // to 3.
  await userEvent.keyboard('{ArrowDown}');
  expect(look(view)).toBe('x a b C d*! e');
  store.sort('name', 'DESC');
  // In its new place, not on the neighbour's.
  store.getById('d').set('name', 'aa');
  expect(look(view)).toBe('x e C b aa*! a');
  // The load brings another record with the id d, and focus and selection pass to it.
  store.loadData([...'abdfgh'].map((name) => ({ id: name, name })));
  expect(look(view)).toBe('h g f d*! b a');
  // The next one left takes its place.
  store.remove(['h', 'f', 'd'].map((id) => store.getById(id)));
  expect(look(view)).toBe('g b! a');
  // With no item left the focus has to wait in the view, so that the next record to arrive can
  // receive it.
  store.removeAll();
  store.add({ id: 'z', name: 'z' });
  expect([look(view), left]).toEqual(['z!', 0]);
  await userEvent.tab();
  expect(left).toBe(1);
});

test('controls in items keep their keys', async () => {
  const view = makeView(makeStore('ab'), {
    multiSelect: true,
    itemTpl: '<button>{name}</button><input size="2">',
  });
  let clicks = 0;
  view.el.dom.addEventListener('click', () => void clicks++);
  const [button, field] = itemOf(view, 'b').children as unknown as HTMLInputElement[];
  button?.focus();
  expect(document.activeElement).toBe(button);
  // Enter and the space each press the button, and both clicks bubble up to the view. Had the view
  // taken the keys for itself, fewer would arrive.
  await userEvent.keyboard('{Enter} ');
  expect(clicks).toBe(2);
  await userEvent.click(field as HTMLElement);
  // The space has to end up in the field as a character instead of selecting the item.
  await userEvent.keyboard('a b');
  expect([field?.value, document.activeElement]).toEqual(['a b', field]);
});
