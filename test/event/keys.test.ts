/*
 * Types keys, or dispatches made-up key events, and checks which bindings of `KeyMap` and `KeyNav`
 * answer and what becomes of the event afterwards. Handlers and outer listeners write into the
 * shared list `seen`, which is renewed for each test. The input lies inside the stage, so a
 * listener on the stage shows whether a key was stopped on its way up.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type DovaEvent, get, KeyMap, KeyNav, Observable } from '../../src';

let seen: unknown[];

beforeEach(() => {
  // The `tabindex` lets the stage take the focus, so keys can also be typed outside the input.
  document.body.innerHTML = '<div id="stage" tabindex="0"><input id="in"></div>';
  seen = [];
});

afterEach(() => {
  get('stage').destroy();
});

/**
 * The `void` matters: a handler's false or true has a meaning here, so a noting handler returns
 * neither.
 */
const note = (what: string) => () => void seen.push(what);

test('key maps know keys by code, character and modifiers', async () => {
  const map = new KeyMap({
    target: 'in',
    binding: [
      { key: 'c', ctrl: true, fn: note('copy') },
      { key: [38, 'q'], handler: note('up') },
      { key: /\d/, fn: (code: number, event: DovaEvent) => seen.push(code, event.type) },
      { key: 'b', alt: false, shift: true, fn: note('shift b') },
    ],
  });
  // Delete is typed below as well: its code, 46, is that of the full stop.
  map.addBinding({ key: 't%.', fn: note('never') });
  get('in').focus();
  // Codes of keys without a character are those of characters: F5 has that of "t", Left that of "%".
  await userEvent.keyboard('c{Control>}c{/Control}{ArrowUp}Q7{F5}{ArrowLeft}{Delete}');
  await userEvent.keyboard('b{Shift>}b{Alt>}b{/Alt}{/Shift}');
  // Capital Q matches 'q', hence the second 'up'. Of the three b's, the plain one lacks Shift and
  // the last has Alt, which the binding rules out.
  expect(seen.splice(0)).toEqual(['copy', 'up', 'up', 55, 'keydown', 'shift b']);
  map.ignoreInputFields = true;
  await userEvent.keyboard('7');
  get('stage').focus();
  map.destroy();
  await userEvent.keyboard('7');
  expect(seen).toEqual([]);
});

test('AltGr writes: only who asks for Alt too gets its keys', () => {
  // The event below is what AltGr with Q gives on some keyboards: the character @ with code 81,
  // and both Ctrl and Alt set. A binding for Ctrl alone or for the bare code must not take it for
  // a shortcut, while the character itself still matches.
  const binding = [
    { key: 'q', ctrl: true, fn: note('ctrl') },
    { key: 81, fn: note('code') },
    { key: '@', fn: note('at') },
    { key: 'q', ctrl: true, alt: true, fn: note('both') },
  ];
  const map = new KeyMap({ target: 'in', binding });
  const init = { bubbles: true, key: '@', keyCode: 81, ctrlKey: true, altKey: true };
  get('in').dom.dispatchEvent(new KeyboardEvent('keydown', init));
  expect(seen).toEqual(['at', 'both']);
  map.destroy();
});

test('a handler that answers false ends what else the element does with the event', async () => {
  const map = new KeyMap({ target: 'in', priority: 1, binding: { key: 'x', fn: () => false } });
  get('in').on('keydown', (event: DovaEvent) => void seen.push(event.browserEvent.key));
  get('stage').on('keydown', note('stage'));
  get('in').focus();
  await userEvent.keyboard('xy');
  // For x the map comes first and its false keeps the input's own listener out, yet the event
  // still climbs to the stage. For y both are heard.
  expect(seen).toEqual(['stage', 'y', 'stage']);
  map.destroy();
});

test('key events tell keys from characters, and of no pointer', async () => {
  get('in').on('keypress', (event: DovaEvent) =>
    seen.push([event.browserEvent.key, event.isSpecialKey(), event.isNavKeyPress(), event.pointerType]),
  );
  get('in').focus();
  // As character codes these are 46, 45, 39, 37 and 40, which as key codes mean Delete, Insert,
  // Right, Left and Down. A keypress must not mistake them for those keys.
  await userEvent.keyboard(".-'%({Enter}");
  const characters = [...".-'%("].map((key) => [key, false, false, undefined]);
  expect(seen).toEqual([...characters, ['Enter', true, true, undefined]]);
});

test('elements make key maps for themselves', async () => {
  const one = get('stage').addKeyListener({ key: 13, shift: true }, note('enter'));
  const two = get('stage').addKeyMap({ key: 'x', fn: note('x'), ignoreInputFields: true });
  get('in').focus();
  // The first x is typed in the input, which this map ignores although it listens on the stage.
  // The first Enter lacks Shift.
  await userEvent.keyboard('x{Enter}{Shift>}{Enter}{/Shift}');
  get('stage').focus();
  await userEvent.keyboard('x');
  expect(seen).toEqual(['enter', 'x']);
  one.destroy();
  two.destroy();
});

test('key navigation calls handlers in their scope, and tells the event what it is to', async () => {
  const scope = { name: 'scope' };
  const nav = new KeyNav('in', {
    scope,
    defaultEventAction: 'stopEvent',
    enter(this: typeof scope, event: DovaEvent) {
      seen.push(this.name, event.type);
    },
    esc: () => true,
    down: { handler: note('down'), defaultEventAction: 'preventDefault' },
    113: { fn: note('f2'), ctrl: true },
  });
  get('stage').on('keydown', (event: DovaEvent) => {
    seen.push(`${event.browserEvent.key} ${event.browserEvent.defaultPrevented}`);
  });
  get('in').focus();
  await userEvent.keyboard('{Enter}{Escape}{ArrowDown}{F2}');
  // Enter was stopped by the common action. The down arrow has its own, which prevents the default
  // but lets the event climb, hence "true". Escape passes untouched because its handler returned
  // true.
  expect(seen.splice(0)).toEqual([
    ...['scope', 'keydown', 'Escape false', 'down', 'ArrowDown true', 'F2 false'],
  ]);
  await userEvent.keyboard('{Control>}{F2}{/Control}');
  expect(seen.splice(0)).toEqual(['Control false', 'f2']);
  nav.disable();
  // Added while disabled, the binding must stay silent until the navigation is enabled: the first
  // a reaches the stage, the second is handled and stopped.
  nav.addBindings({ A: note('a') });
  await userEvent.keyboard('a');
  nav.setDisabled(false);
  await userEvent.keyboard('a');
  expect(seen).toEqual(['a false', 'a']);
  nav.destroy();
});

test('the keys of a view come with its own event, and can be held back', () => {
  const view = new Observable();
  // Has just what a key map needs of an event. Its target is a real input, so `ignoreInputFields`
  // applies to it.
  const key = (keyCode: number) => ({
    isEvent: true,
    target: get('in').dom,
    browserEvent: {},
    getKey: () => keyCode,
  });
  const nav: KeyNav = new KeyNav({
    target: Object.assign(view, { isComponent: true }),
    eventName: 'itemkeydown',
    ignoreInputFields: true,
    // Asked first, so that it can let keys of fields through.
    processEvent(this: KeyNav, _view: unknown, item: string, event: unknown) {
      // Set before the map looks at the key, so it holds for this very event: 'edited' lets the
      // arrow through, 'row' has it ignored.
      this.map.ignoreInputFields = item !== 'edited';
      return item && event;
    },
    up: note('up'),
  });
  view.fireEvent('itemkeydown', view, 'edited', key(38));
  view.fireEvent('itemkeydown', view, 'row', key(38));
  view.fireEvent('itemkeydown', view, '', key(38));
  expect(seen).toEqual(['up']);
  nav.destroy();
  expect(view.hasListeners.itemkeydown).toBe(undefined);
});

test('a handler may end the map that called it', async () => {
  const map = new KeyMap({
    target: 'in',
    binding: [
      { key: 27, fn: () => map.destroy() },
      { key: 27, fn: note('never') },
    ],
  });
  get('in').focus();
  await userEvent.keyboard('{Escape}{Escape}');
  expect(seen).toEqual([]);
});
