import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import type { AnyClass } from '../core/class/types';
import { callback, isFunction, isString } from '../core/lang';
import { DovaEvent } from '../event/DovaEvent';
import { isTextKey, isTyping } from '../event/textKeys';
import type { Component } from './Component';
import { ComponentManager } from './ComponentManager';

/** A key with its handler. */
export interface KeyMapEntry {
  handler: any;
  scope?: any;
  /** The key as text, its modifiers always in the same order. */
  name: string;
  event: 'keydown' | 'keypress';
  keyCode?: number;
  charCode?: number;
  /** With modifiers held no character is typed, so it is the key that must match. */
  character?: string;
  ctrlKey?: boolean;
  altKey?: boolean;
  metaKey?: boolean;
  shiftKey?: boolean;
}

type KeyMapConfig = Record<string, any>;

type Flag = 'ctrlKey' | 'altKey' | 'metaKey' | 'shiftKey';
const flagOf = (word: string): Flag | undefined => DovaEvent.prototype.keyFlags[word];

export interface KeyboardOptions {
  /** Handlers by key: `{ ENTER: 'onEnter', 'CTRL+S': { handler: 'save', scope: 'controller' } }`. */
  keyMap: KeyMapConfig | null;
  keyMapEnabled: boolean | null;
  /** Name of the member whose element listens. */
  keyMapTarget: string;
}

/** Completes an entry from its key's description; false when that names no key. */
export function parseEntry(description: string, entry: KeyMapEntry): boolean {
  const text = description.toUpperCase();
  const separator = /^[A-Z]+-/.test(text) ? '-' : '+';
  const parts = text === separator ? [text] : text.split(separator);
  // A separator at the end is the key itself, as in "CTRL++".
  const key = parts.pop() || separator;
  for (const part of parts) {
    const flag = flagOf(part);
    if (flag) {
      entry[flag] = true;
    }
  }
  const modifiers = ['CTRL', 'ALT', 'META', 'SHIFT'].filter((name) => entry[flagOf(name) as 'ctrlKey']);
  entry.name = [...modifiers, key].join('+');
  const constant = (DovaEvent as any)[key];
  if (typeof constant === 'number') {
    entry.keyCode = constant;
  } else if (/^#\d+$/.test(key)) {
    entry.charCode = Number(key.slice(1));
  } else if (key.length === 1) {
    if (entry.ctrlKey || entry.altKey || entry.metaKey) {
      entry.character = key;
    } else {
      entry.charCode = description.at(-1)?.charCodeAt(0);
    }
  } else {
    entry.keyCode = Number(key);
  }
  entry.event ??= entry.charCode ? 'keypress' : 'keydown';
  return !!(entry.keyCode || entry.charCode || entry.character);
}

export function matchEntry(entry: KeyMapEntry, event: DovaEvent): boolean {
  const { keyCode, charCode, character } = entry;
  if (event.type !== entry.event) {
    return false;
  }
  const isKey = keyCode
    ? event.getKey() === keyCode && !!event.shiftKey === !!entry.shiftKey
    : charCode
      ? event.getCharCode() === charCode
      : event.browserEvent.key?.toUpperCase() === character;
  return (
    isKey &&
    !!event.ctrlKey === !!entry.ctrlKey &&
    !!event.altKey === !!entry.altKey &&
    !!event.metaKey === !!entry.metaKey
  );
}

function entryFrom(value: any, scope: any): KeyMapEntry {
  const entry = isFunction(value) || isString(value) ? { handler: value } : { handler: value.fn, ...value };
  return { scope, ...entry };
}

/** Entries by the names of their keys. As no plain object it isn't copied for each instance of a class. */
class KeyMap {
  [name: string]: KeyMapEntry | null;
}

/** Reads the handlers of a config into a map; false takes a key out. `isMixin` leaves keys alone that are there. */
function addKeys(map: KeyMap, given: KeyMapConfig, ownScope: string, isMixin?: boolean): KeyMap {
  for (const key of Object.keys(given)) {
    if (key !== 'scope') {
      const value = given[key];
      const entry = value ? entryFrom(value, given.scope ?? ownScope) : ({} as KeyMapEntry);
      const isKey = parseEntry(key, entry);
      if (entry.scope === 'controller' && ownScope === 'self') {
        entry.scope = 'self.controller';
      }
      if (!isMixin || !(entry.name in map)) {
        map[entry.name] = value && isKey ? entry : null;
      }
    }
  }
  return map;
}

/** Whether a widget of others, such as an editor with a list, has used a key, and said so by preventing the default. */
export function isUsedByOthers(event: DovaEvent): boolean {
  const isPrevented = event.browserEvent.defaultPrevented && !event.defaultPrevented;
  // Pages prevent keys in fields, too, such as Enter, which would send a form.
  return isPrevented && !ComponentManager.fromElement(event.target)?.isFormField;
}

export interface Keyboard {
  getKeyMap(): Record<string, KeyMapEntry | null> | null;
  setKeyMap(keyMap: KeyMapConfig | null): this;
  getKeyMapEnabled(): boolean | null;
  setKeyMapEnabled(enabled: boolean | null): this;
  isForeignKey(event: DovaEvent): boolean;
}

/** Handlers for keys, as a config. */
export class Keyboard extends Base {
  static {
    define(this, 'Dova.mixin.Keyboard', {
      mixinId: 'keyboard',
      config: {
        keyMap: {
          $value: null,
          merge(
            this: unknown,
            value: KeyMapConfig | null,
            inherited: KeyMapConfig | null,
            _cls: AnyClass,
            mixin?: AnyClass,
          ) {
            if (!value) {
              return mixin ? inherited : null;
            }
            // Handlers of the first map are the controller's, those that join others their component's.
            const ownScope = inherited ? 'self' : 'controller';
            return addKeys(Object.assign(new KeyMap(), inherited), value, ownScope, !!mixin);
          },
        },
        keyMapEnabled: null,
      },
      keyMapTarget: 'el',
      _keyMapReady: false,
      _keyMapListener: null,
    });
  }

  static readonly parseEntry = parseEntry;
  static readonly matchEntry = matchEntry;

  declare _keyMapListener: { destroy(): void } | null;
  /** Whether there are elements to listen on. */
  declare _keyMapReady: boolean;

  applyKeyMap(given: KeyMapConfig | null, old: KeyMap | null): KeyMap | null {
    return !given || given instanceof KeyMap
      ? given
      : addKeys(Object.assign(new KeyMap(), old), given, 'controller');
  }

  updateKeyMap(this: Component): void {
    if (this._keyMapReady) {
      this.listenForKeys();
    }
  }

  initKeyMap(this: Component): void {
    this._keyMapReady = true;
    this.listenForKeys();
  }

  private listenForKeys(this: Component): void {
    if (this.getKeyMap()) {
      this.keyMapEnabled ??= true;
    }
    this.setKeyMapListener(this.keyMapEnabled);
  }

  updateKeyMapEnabled(this: Component, enabled: boolean | null): void {
    if (this._keyMapReady) {
      this.setKeyMapListener(enabled);
    }
  }

  setKeyMapListener(this: Component, on: boolean | null): void {
    if (this._keyMapListener) {
      this._keyMapListener.destroy();
      this._keyMapListener = null;
    }
    if (on && this.getKeyMap()) {
      const member = (this as any)[this.keyMapTarget];
      const target = isFunction(member) ? member.call(this) : member;
      const listeners: Record<string, unknown> = { scope: this, destroyable: true };
      for (const entry of Object.values(this.getKeyMap() as KeyMap)) {
        if (entry) {
          listeners[entry.event] = this.onKeyMapEvent;
        }
      }
      this._keyMapListener = target.on(listeners);
    }
  }

  findKeyMapEntry(this: Component, event: DovaEvent): KeyMapEntry | null {
    const map: KeyMap = this.getKeyMap() ?? {};
    return Object.values(map).find((entry) => !!entry && matchEntry(entry, event)) ?? null;
  }

  /** Keys that edit the text of a field aren't for the components around it. */
  isForeignKey(this: Component, event: DovaEvent): boolean {
    return isTyping(event) && isTextKey(event) && ComponentManager.fromElement(event.target) !== this;
  }

  onKeyMapEvent(this: Component, event: DovaEvent): unknown {
    const entry = this.getKeyMapEnabled() && !this.isForeignKey(event) ? this.findKeyMapEntry(event) : null;
    return entry ? this.callKeyMapEntry(entry, event) : undefined;
  }

  callKeyMapEntry(this: Component, { handler, scope }: KeyMapEntry, event: DovaEvent): unknown {
    event.settleEntry?.();
    return callback(handler, scope, [event, this], 0, this);
  }
}
