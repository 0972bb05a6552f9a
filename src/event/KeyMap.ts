import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { tell } from '../core/lang';
import { fly, get } from '../dom/lookups';
import type { DovaEvent } from './DovaEvent';
import { holdsControl } from './textKeys';

type Handler = (this: any, ...args: any[]) => unknown;

export interface KeyBinding {
  /** Key codes or characters; a pattern is tested against the key's character. */
  key: number | string | readonly (number | string)[] | RegExp;
  /** True: must be held; false: must not; absent: either. */
  shift?: boolean;
  ctrl?: boolean;
  /** Ctrl, or Command on a Mac. */
  command?: boolean;
  alt?: boolean;
  fn?: Handler;
  handler?: Handler;
  scope?: any;
  /** What the event is told after the handler, such as "stopEvent". */
  defaultEventAction?: string | false;
}

export interface KeyMapOptions extends Partial<KeyBinding> {
  target: any;
  binding?: KeyBinding | readonly KeyBinding[];
  eventName?: string;
  ignoreInputFields?: boolean;
  /** Finds the key event among the arguments of the target's event; nothing ignores the key. */
  processEvent?: Handler;
  processEventScope?: any;
  priority?: number;
  disabled?: boolean;
}

/** Calls functions for keys. */
export class KeyMap extends Base {
  static {
    define(this, 'Dova.util.KeyMap', {
      alternateClassName: 'Dova.KeyMap',
      ignoreInputFields: false,
      disabled: true,
    });
  }

  /** An element or a component. */
  // biome-ignore lint/plugin/declared-any: an element or a component
  declare target: any;
  declare bindings: KeyBinding[];
  declare eventName?: string;
  declare ignoreInputFields: boolean;
  declare processEvent?: Handler;
  declare processEventScope?: unknown;
  declare priority?: number;
  declare disabled: boolean;

  override construct(config: KeyMapOptions): void {
    const { target, binding, eventName, ignoreInputFields, processEvent, processEventScope, priority } =
      config;
    Object.assign(this, { eventName, priority, processEvent, processEventScope });
    this.ignoreInputFields = !!ignoreInputFields;
    this.target = target?.isComponent ? target : get(target);
    this.bindings = [];
    if (binding) {
      this.addBinding(binding);
    } else if (config.key !== undefined) {
      this.addBinding(config as KeyBinding);
    }
    if (!config.disabled) {
      this.enable();
    }
  }

  addBinding(binding: KeyBinding | readonly KeyBinding[]): void {
    this.bindings = [...this.bindings, ...([binding].flat() as KeyBinding[])];
  }

  enable(): void {
    if (this.disabled) {
      this.listen('on');
      this.disabled = false;
    }
  }

  disable(): void {
    if (!this.disabled) {
      this.listen('un');
      this.disabled = true;
    }
  }

  setDisabled(disabled: boolean): void {
    if (disabled) {
      this.disable();
    } else {
      this.enable();
    }
  }

  private listen(method: 'on' | 'un'): void {
    const { target, eventName, priority } = this;
    if (!target || target.destroyed) {
      return;
    }
    // A component's own events carry keys only when one of them is named; else its element is watched.
    const isOwnEvent = !target.isComponent || !!eventName;
    const receiver = isOwnEvent || !target.rendered ? target : target.el;
    const options = { priority, ...(isOwnEvent || target.rendered ? {} : { element: 'el' }) };
    receiver[method](
      eventName ?? 'keydown',
      this.handleTargetEvent,
      this,
      method === 'on' ? options : undefined,
    );
  }

  /** Calls the handlers of the key until one answers false, and passes that on. */
  handleTargetEvent(...args: any[]): false | undefined {
    const event: DovaEvent | undefined = this.processEvent
      ? this.processEvent.apply(this.processEventScope ?? this, args)
      : args.find((each) => each?.isEvent);
    if (!event || this.disabled || (this.ignoreInputFields && fly(event.target, '_keyMap')?.isInputField())) {
      return undefined;
    }
    for (const binding of this.bindings) {
      if (!this.destroyed && matches(binding, event)) {
        const { defaultEventAction } = binding;
        const fn = (binding.fn ?? binding.handler) as Handler;
        event.settleEntry?.();
        const result = tell(fn, binding.scope ?? this, [event.getKey(), event]);
        if (result !== true && defaultEventAction) {
          (event as any)[defaultEventAction]();
        }
        if (result === false) {
          return false;
        }
      }
    }
    return undefined;
  }

  override destroy(): void {
    this.disable();
    this.bindings = [];
    super.destroy();
  }
}

/** Whether AltGr writes a character, which browsers may tell of as Ctrl and Alt. */
function isWriting({ altKey, browserEvent, ctrlKey, keyCode }: DovaEvent): boolean {
  const { key = '' } = browserEvent;
  return altKey && ctrlKey && key.length === 1 && key.toUpperCase().charCodeAt(0) !== keyCode;
}

function matches(binding: KeyBinding, event: DovaEvent): boolean {
  const { key, shift, ctrl, command, alt } = binding;
  const agrees = (wanted: boolean | undefined, held: boolean) => wanted === undefined || wanted === held;
  const writes = !alt && isWriting(event);
  return (
    agrees(shift, event.shiftKey) &&
    agrees(ctrl, event.ctrlKey && !writes) &&
    agrees(command, holdsControl(event) && !writes) &&
    agrees(alt, event.altKey && !writes) &&
    isKey(key, event, writes ? 0 : event.getKey())
  );
}

function isKey(key: KeyBinding['key'], event: DovaEvent, code: number): boolean {
  // Keys without a character have a name, such as "F5".
  const { key: name = '' } = event.browserEvent;
  const character: string = name.length === 1 ? name : '';
  if (key instanceof RegExp) {
    return key.test(character);
  }
  if (typeof key === 'number') {
    return key === code;
  }
  if (typeof key === 'string') {
    // With a modifier a key may stand for another character, so letters and digits are known by their code too.
    return [...key.toUpperCase()].some(
      (each) => each === character.toUpperCase() || (/[A-Z0-9]/.test(each) && each.charCodeAt(0) === code),
    );
  }
  return key.some((each) => isKey(each, event, code));
}
