import type { Component } from '../component/Component';
import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { Dova } from '../core/namespace';
import type { DovaElement } from '../dom/DovaElement';
import { type ElementLike, fly, getDom } from '../dom/lookups';
import { Point } from '../dom/Region';
import type { CellContext } from '../grid/CellContext';
import { GlobalEvents } from './GlobalEvents';
import { type KeyCodes, keyCodes, keyFlags } from './keyCodes';

export interface Touch {
  identifier: number;
  target: HTMLElement;
  /** The node and its ancestors, as they were when the touch began. */
  targets: EventTarget[];
  pageX: number;
  pageY: number;
  point: Point;
}

const pressNames = /^(?:mousedown|pointerdown|touchstart)$/;
const scrollKeys = new Set([33, 34, 35, 36, 37, 38, 39, 40]);
const navigationKeys = new Set([...scrollKeys, 9, 13, 27]);

/** The parent of a text node; other nodes as they are. */
export function resolveTextNode(node: any): any {
  return node?.nodeType === 3 ? node.parentNode : node;
}

export interface DovaEvent extends KeyCodes {}

/** Input of any kind, as listeners, publishers and gestures get it. */
export class DovaEvent extends Base {
  static {
    define(this, 'Dova.event.Event', {
      alternateClassName: 'Dova.EventObject',
      isEvent: true,
      isStopped: false,
      defaultPrevented: false,
      keyFlags,
      mousedownEvents: { mousedown: true, pointerdown: true, touchstart: true },
      ...keyCodes,
    });
    Object.assign(this, keyCodes, { keyFlags, resolveTextNode });
  }

  declare readonly keyFlags: Record<string, (typeof keyFlags)[keyof typeof keyFlags] | undefined>;
  declare readonly mousedownEvents: Record<string, true>;

  declare type: string;
  // biome-ignore lint/plugin/declared-any: events of any kind
  declare browserEvent: any;
  declare target: HTMLElement;
  declare relatedTarget: HTMLElement | null;
  declare currentTarget: HTMLElement;
  declare delegatedTarget: HTMLElement;
  /** The record that this one was chained from. */
  declare parentEvent?: DovaEvent;
  declare button: number;
  declare buttons: number;
  declare ctrlKey: boolean;
  declare shiftKey: boolean;
  declare altKey: boolean;
  declare metaKey: boolean;
  declare keyCode: number;
  declare charCode: number;
  declare pageX: number;
  declare pageY: number;
  declare clientX: number;
  declare clientY: number;
  declare xy?: [number, number];
  /** "mouse", "touch" or "pen"; absent where no pointer is at work. */
  declare pointerType?: string;
  declare time: number;
  declare touches?: Touch[];
  declare changedTouches?: Touch[];
  declare isStopped: boolean;
  declare defaultPrevented: boolean;
  /** Another name for a browser's event: stopping it stops the event it stands for. */
  declare isTranslation?: boolean;
  declare private translation?: DovaEvent;

  // ---- Marks that listeners leave for those after them

  /** The view, and where in it the event took place. */
  // biome-ignore lint/plugin/declared-any: views of any class
  declare view?: any;
  // biome-ignore lint/plugin/declared-any: rows of tables, too
  declare item?: any;
  // biome-ignore lint/plugin/declared-any: records of any model
  declare record?: any;
  declare recordIndex?: number;
  /** In grids. */
  declare position: CellContext;
  /** Whether the event belongs to a field or another control in the item. */
  declare isInputFieldEvent?: boolean;
  /** What the event has been made into: that the pointer comes to an item or leaves it. */
  declare newType?: string;
  /** Whether it has opened or closed a node. */
  declare nodeToggled?: boolean;
  /** Keeps a panel open that floats over others. */
  declare doNotClose?: boolean;
  /** The components that the focus goes between. */
  declare fromComponent?: Component | null;
  /** Its owners at that time, nearest first; noted where the focus is to go back later. */
  declare fromOwners?: Component[];
  declare toComponent?: Component | null;
  declare fromElement?: HTMLElement | null;
  declare toElement?: HTMLElement | null;
  /** Keeps the event from changing a selection. */
  declare stopSelection?: boolean;
  /** Whether a key has worked the control of a cell, so that the focus needn't go there. */
  declare hasWorkedCell?: boolean;
  /** Has what is being typed count for what a key runs. */
  declare settleEntry?: () => void;
  /** The drag tracker's mark on a press that it has taken. */
  declare dragTracked?: boolean;

  /** True while Tab goes forwards, false while it goes back, absent when it is up. */
  static forwardTab: boolean | undefined;

  override construct(given: any): void {
    const event = given.isEvent ? given.browserEvent : given;
    const { type } = event;
    const isKey = type?.startsWith('key');
    const point = event.changedTouches?.[0] ?? event;
    this.browserEvent = event;
    this.type = type;
    this.target = resolveTextNode(event.target);
    this.relatedTarget = resolveTextNode(event.relatedTarget) ?? null;
    const isRight = type === 'contextmenu' || (Dova.isMac && event.ctrlKey && pressNames.test(type));
    this.button = isRight ? 2 : (event.button ?? 0);
    this.buttons = event.buttons ?? 0;
    this.ctrlKey = !!event.ctrlKey;
    this.shiftKey = !!event.shiftKey;
    this.altKey = !!event.altKey;
    this.metaKey = !!event.metaKey;
    this.keyCode = event.keyCode ?? 0;
    this.charCode = isKey ? (event.charCode ?? 0) : 0;
    this.pageX = point.pageX;
    this.pageY = point.pageY;
    this.clientX = point.clientX;
    this.clientY = point.clientY;
    if (!isKey) {
      this.pointerType = event.pointerType || (event.touches ? 'touch' : 'mouse');
    }
    this.time = event.timeStamp ?? performance.now();
  }

  get forwardTab(): boolean | undefined {
    return DovaEvent.forwardTab;
  }

  get stopped(): boolean {
    return this.isStopped;
  }

  getTarget(selector?: string, limit?: number | Node | DovaElement, asWrapper?: boolean): any {
    return find(this.target, selector, limit, asWrapper);
  }

  getRelatedTarget(selector?: string, limit?: number | Node | DovaElement, asWrapper?: boolean): any {
    return find(this.relatedTarget, selector, limit, asWrapper);
  }

  getXY(): [number, number] {
    return this.xy ?? [this.pageX, this.pageY];
  }

  getX(): number {
    return this.getXY()[0];
  }

  getY(): number {
    return this.getXY()[1];
  }

  getPoint(): Point {
    const [x, y] = this.getXY();
    return new Point(x, y);
  }

  /** Whether the target, or the related one, lies inside an element; the element itself counts when asked. */
  within(element: ElementLike, related?: boolean, allowElement?: boolean): boolean {
    const node = getDom(element);
    const target = related ? this.relatedTarget : this.target;
    return !!node && !!target && (target === node ? !!allowElement : node.contains(target));
  }

  getKey(): number {
    return this.keyCode || this.charCode || 0;
  }

  getCharCode(): number {
    return this.charCode || this.keyCode || 0;
  }

  /** Whether the key enters no text. Enter is such a key. */
  isSpecialKey(): boolean {
    const key = this.keyCode;
    if (this.type === 'keypress') {
      // The code is that of the character. Ctrl and Alt together write third characters.
      return key < keyCodes.SPACE || (this.ctrlKey && !this.altKey);
    }
    return (
      this.isNavKeyPress() ||
      key === keyCodes.BACKSPACE ||
      (key >= keyCodes.SHIFT && key <= keyCodes.CAPS_LOCK) ||
      (key >= keyCodes.PRINT_SCREEN && key <= keyCodes.DELETE)
    );
  }

  isNavKeyPress(scrollableOnly?: boolean): boolean {
    const isCharacter = this.type === 'keypress' && this.keyCode >= keyCodes.SPACE;
    return !isCharacter && (scrollableOnly ? scrollKeys : navigationKeys).has(this.keyCode);
  }

  hasModifier(): boolean {
    return this.ctrlKey || this.altKey || this.shiftKey || this.metaKey;
  }

  /** Steps that the wheel turned, positive away from the user. */
  getWheelDelta(): number {
    const { y, x } = this.getWheelDeltas();
    return y || x;
  }

  getWheelDeltas(): { x: number; y: number } {
    const { deltaX = 0, deltaY = 0, deltaMode = 0 } = this.browserEvent;
    // A step is 100 pixels of the screen, which a magnified page counts in larger ones.
    const step = deltaMode === 0 ? 100 / window.devicePixelRatio : deltaMode === 1 ? 3 : 1;
    // Adding 0 keeps a still wheel from giving -0.
    return { x: -deltaX / step + 0, y: -deltaY / step + 0 };
  }

  /** Cancels the default action; with the flag this record's own mark stays as it is. */
  preventDefault(browserOnly?: boolean): this {
    if (!browserOnly) {
      this.defaultPrevented = true;
    }
    if (this.parentEvent) {
      this.parentEvent.defaultPrevented = true;
    }
    if (this.isOnScrollbar()) {
      preventMouse();
    } else {
      this.browserEvent.preventDefault?.();
    }
    return this;
  }

  /** Whether a mouse has just been pressed on a scroll bar, or the border beside it. */
  private isOnScrollbar(): boolean {
    const { browserEvent, target } = this;
    return (
      browserEvent.type === 'pointerdown' &&
      browserEvent.pointerType === 'mouse' &&
      target.clientWidth > 0 &&
      !fly(target, '_event').getClientRegion().contains(this.getPoint())
    );
  }

  stopPropagation(): this {
    if (pressNames.test(this.type)) {
      GlobalEvents.fireMouseDown(this);
    }
    this.isStopped = true;
    if (this.isTranslation && this.parentEvent) {
      this.parentEvent.isStopped = true;
    }
    this.browserEvent.stopPropagation?.();
    return this;
  }

  stopEvent(): this {
    return this.stopPropagation().preventDefault();
  }

  /** A record that reads from this one what it doesn't set itself. */
  chain(fields: Record<string, unknown>): DovaEvent {
    const chained = Object.create(this) as DovaEvent;
    return Object.assign(chained, fields, { parentEvent: this });
  }

  /** This record under the name that listeners asked for. All of them get the same one, with each other's marks. */
  translate(type: string): DovaEvent {
    if (type === this.type) {
      return this;
    }
    if (this.translation?.type !== type || this.translation.parentEvent !== this) {
      this.translation = this.chain({ type, isTranslation: true });
    }
    return this.translation;
  }

  setCurrentTarget(node: EventTarget): void {
    this.currentTarget = node as HTMLElement;
  }

  /** Says that a drag has taken the pointer over: no gesture is to come of it any more. */
  claimGesture(): void {
    Dova.event.publisher.Gesture.instance.claim();
  }

  /** Dispatches an equal event at a node, where this one's position may have been moved to. */
  injectEvent(node: DovaElement | Node): void {
    const { browserEvent } = this;
    // The browser's own name, which the listeners at the other end are registered under.
    const { type } = browserEvent;
    const [pageX, pageY] = this.getXY();
    const { name } = browserEvent.constructor;
    // Of this page, also for an event of a frame: Firefox would add how far that has scrolled.
    const Constructor = (window as any)[name] ?? browserEvent.constructor;
    const init: Record<string, unknown> = {};
    for (const name in browserEvent) {
      init[name] = browserEvent[name];
    }
    Object.assign(init, {
      bubbles: true,
      cancelable: true,
      view: window,
      clientX: pageX - window.scrollX,
      clientY: pageY - window.scrollY,
    });
    const known = typeof browserEvent.constructor === 'function' && browserEvent.constructor !== Object;
    getDom(node).dispatchEvent(known ? new Constructor(type, init) : new MouseEvent(type, init));
  }

  clone(): DovaEvent {
    return new DovaEvent(this);
  }
}

/**
 * Keeps the press that is under way from moving the focus. A scroll bar goes along with the mouse all the same, which it
 * doesn't in every browser once "pointerdown" is prevented.
 */
function preventMouse(): void {
  const prevent = (press: Event) => press.preventDefault();
  window.addEventListener('mousedown', prevent, { capture: true, once: true });
  // It follows at once, or not at all.
  setTimeout(() => window.removeEventListener('mousedown', prevent, true));
}

function find(node: any, selector?: string, limit?: number | Node | DovaElement, asWrapper?: boolean): any {
  let found = node;
  if (selector) {
    const stop = typeof limit === 'object' ? getDom(limit) : null;
    let left = typeof limit === 'number' ? limit : Number.POSITIVE_INFINITY;
    while (found && found !== stop && left-- > 0 && !(found.nodeType === 1 && found.matches(selector))) {
      found = found.parentNode;
    }
    if (left < 0 || found === stop || found?.nodeType !== 1) {
      found = null;
    }
  }
  return found && asWrapper ? Dova.get(found) : (found ?? null);
}

for (const type of ['keydown', 'keyup'] as const) {
  document.addEventListener(
    type,
    (event) => {
      if (event.keyCode === keyCodes.TAB) {
        DovaEvent.forwardTab = type === 'keydown' ? !event.shiftKey : undefined;
      }
    },
    true,
  );
}
