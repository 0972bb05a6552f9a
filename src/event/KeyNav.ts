/*
 * Turns an object whose members are named after keys into bindings of a single KeyMap, which does
 * the listening. The constructor settles the scope and the default action, then builds the map,
 * and then runs the same config through `addBindings`, which reads all three, so that order
 * matters. Bindings added later take the same path. Enabling, disabling and destroying are passed
 * on to the map.
 */
import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import type { DovaEvent } from './DovaEvent';
import { type KeyBinding, KeyMap } from './KeyMap';
import { keyCodes } from './keyCodes';

const names: Record<string, number> = {
  left: keyCodes.LEFT,
  right: keyCodes.RIGHT,
  up: keyCodes.UP,
  down: keyCodes.DOWN,
  space: keyCodes.SPACE,
  pageUp: keyCodes.PAGE_UP,
  pageDown: keyCodes.PAGE_DOWN,
  del: keyCodes.DELETE,
  backspace: keyCodes.BACKSPACE,
  home: keyCodes.HOME,
  end: keyCodes.END,
  enter: keyCodes.ENTER,
  esc: keyCodes.ESC,
  tab: keyCodes.TAB,
};

type Handler = (this: any, event: DovaEvent) => unknown;

export interface KeyNavOptions {
  target?: any;
  eventName?: string;
  /** Listens to "keydown" of the target's element, whatever `eventName` says. */
  forceKeyDown?: boolean;
  processEvent?: (this: any, ...args: any[]) => unknown;
  processEventScope?: any;
  /** What the event is told after a handler that doesn't answer true, such as "stopEvent". */
  defaultEventAction?: string | false;
  ignoreInputFields?: boolean;
  priority?: number;
  disabled?: boolean;
  scope?: any;
  /** Handlers by the name or code of their key. */
  [key: string]: any;
}

/** Handlers for the keys that people move about with. */
export class KeyNav extends Base {
  static {
    define(this, 'Dova.util.KeyNav', { alternateClassName: 'Dova.KeyNav', defaultEventAction: false });
  }

  declare map: KeyMap;
  declare scope: unknown;
  declare defaultEventAction: string | false;

  override construct(given: any, second?: KeyNavOptions): void {
    // With two arguments the first is the target and replaces any `target` in the second. The
    // spread makes a copy, so the caller's object isn't changed.
    const config: KeyNavOptions = second ? { ...second, target: given } : given;
    const { target, eventName, forceKeyDown, processEvent, processEventScope } = config;
    this.scope = config.scope ?? this;
    this.defaultEventAction = config.defaultEventAction ?? this.defaultEventAction;
    // `processEvent` runs in the scope of this object unless it has one of its own; `config.scope`
    // is for the key handlers and isn't used here.
    this.map = new KeyMap({
      target,
      eventName: forceKeyDown ? undefined : eventName,
      processEvent,
      processEventScope: processEventScope ?? this,
      ignoreInputFields: config.ignoreInputFields,
      priority: config.priority,
      disabled: config.disabled,
    });
    this.addBindings(config);
  }

  get disabled(): boolean {
    return this.map.disabled;
  }

  /** More handlers, in the form of the config. */
  addBindings(config: KeyNavOptions): void {
    const scope = config.scope ?? this.scope;
    for (const name of Object.keys(config)) {
      // A name may be a short one, a name from `keyCodes` or a string of digits: `left` gives 37,
      // `A` gives 65 and `13` gives 13. Options such as `target` match none of these and are
      // skipped, as is a key whose entry is null or false.
      const key = names[name] ?? keyCodes[name] ?? (/^\d+$/.test(name) ? Number(name) : undefined);
      const entry = config[name];
      if (key !== undefined && entry) {
        this.map.addBinding(this.bindingFor(key, typeof entry === 'function' ? { fn: entry } : entry, scope));
      }
    }
  }

  private bindingFor(key: number, entry: any, scope: unknown): KeyBinding {
    const { fn, handler, defaultEventAction } = entry;
    const call: Handler = fn ?? handler;
    // The spread comes first, so that the resolved key, action and wrapped function replace what
    // the entry says, while its other members reach the map unchanged.
    return {
      ...entry,
      key,
      defaultEventAction: defaultEventAction ?? this.defaultEventAction,
      // Drops the key code, so that a handler gets just the event. The entry's own scope goes
      // before the shared one, and the handler's answer is passed back to the map.
      fn: (_key: number, event: DovaEvent) => call.call(entry.scope ?? scope, event),
    };
  }

  enable(): void {
    this.map.enable();
  }

  disable(): void {
    this.map.disable();
  }

  setDisabled(disabled: boolean): void {
    this.map.setDisabled(disabled);
  }

  override destroy(): void {
    this.map.destroy();
    super.destroy();
  }
}
