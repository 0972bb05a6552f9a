import { Base } from '../core/class/Base';
import { define, instanceOf } from '../core/class/define';
import type { ListenerHandle } from '../core/Observable';
import type { DovaElement } from '../dom/DovaElement';
import { get, getDoc } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { DragDropManager } from './DragDropManager';

/** How an element scrolls during a drag; `ddScrollConfig` of the element has its own. */
export interface ScrollOptions {
  /** Pixels from the upper and the lower edge in which it does; a negative number never lets it. */
  vthresh: number;
  /** The same from the left and the right edge. */
  hthresh: number;
  /** Pixels of a step. */
  increment: number;
  /** Milliseconds between the steps: by default 50, and 400 for animated ones. */
  frequency: number;
  animate: boolean;
  /** Where a press has to begin, if more than the element itself belongs together. */
  pressedIn?: DovaElement;
}

interface Registration {
  element: any;
  /** A zone that is dragged from and one that is dropped on may share an element. */
  count: number;
}

export interface ScrollManagerClass extends ScrollOptions {}

/** The sign of the way to go at a place between two edges. */
function directionAt(at: number, start: number, end: number, threshold: number): -1 | 0 | 1 {
  const [fromStart, fromEnd] = [at - start, end - at];
  if (Math.min(fromStart, fromEnd) > threshold) {
    return 0;
  }
  return fromStart < fromEnd ? -1 : 1;
}

/** Scrolls registered elements while something is dragged near their edges, or a press that began in them is held. */
export class ScrollManagerClass extends Base {
  static {
    define(this, 'Dova.dd.ScrollManager', {
      singleton: true,
      vthresh: 25,
      hthresh: 25,
      increment: 20,
      animate: false,
      timer: 0,
    });
  }

  declare private elements: Map<Node, Registration>;
  declare private pressListener?: ListenerHandle | null;
  declare private moveListeners?: ListenerHandle | null;
  declare private press: DovaEvent | null;
  declare private move: DovaEvent | null;
  declare private timer: number;

  override construct(): void {
    this.elements = new Map();
  }

  register(given: any): void {
    for (const each of [given].flat()) {
      const element = get(each);
      const registration = this.elements.get(element.dom) ?? { element, count: 0 };
      registration.count++;
      this.elements.set(element.dom, registration);
    }
    this.pressListener ??= getDoc().on({
      pointerdown: { fn: this.onPress, capture: true },
      translate: false,
      scope: this,
      destroyable: true,
    });
  }

  unregister(given: any): void {
    for (const each of [given].flat()) {
      // The element itself may be gone already.
      const [node, registration] =
        [...this.elements].find(
          ([dom, { element }]) => dom === each || element === each || dom === each?.dom,
        ) ?? [];
      if (node && registration && --registration.count === 0) {
        this.elements.delete(node);
      }
    }
    if (!this.elements.size) {
      this.stop();
      this.pressListener?.destroy();
      this.pressListener = null;
    }
  }

  private onPress(event: DovaEvent): void {
    this.stop();
    this.press = event;
    this.moveListeners = getDoc().on({
      pointermove: this.onMove,
      pointerup: this.stop,
      pointercancel: this.stop,
      translate: false,
      scope: this,
      destroyable: true,
    });
  }

  private stop(): void {
    clearTimeout(this.timer);
    this.timer = 0;
    this.press = null;
    this.move = null;
    this.moveListeners?.destroy();
    this.moveListeners = null;
  }

  private onMove(event: DovaEvent): void {
    this.move = event;
    if (!this.timer) {
      this.scheduleStep();
    }
  }

  private scheduleStep(): void {
    const next = this.findStep();
    if (next) {
      const { animate, frequency = animate ? 400 : 50 } = next.options;
      this.timer = window.setTimeout(() => this.takeStep(), frequency);
    }
  }

  private takeStep(): void {
    this.timer = 0;
    const next = this.findStep();
    if (next) {
      const { node, x, y, options } = next;
      const { increment, animate } = options;
      node.scrollBy({
        left: x * increment,
        top: y * increment,
        behavior: animate ? 'smooth' : 'instant',
      });
      this.scheduleStep();
    }
  }

  /** The innermost element around the pointer that has to scroll now, and which way. */
  private findStep(): { node: Element; x: number; y: number; options: ScrollOptions } | null {
    const { move } = this;
    if (!move) {
      return null;
    }
    const { clientX, clientY } = move;
    for (let each: any = document.elementFromPoint(clientX, clientY); each; each = each.parentNode) {
      const element = this.elements.get(each)?.element;
      if (element && this.follows(element)) {
        const options: ScrollOptions = { ...this.getDefaults(), ...element.ddScrollConfig };
        const isPage = each === document.body || each === document.documentElement;
        const node: Element = isPage ? (document.scrollingElement as Element) : each;
        const { clientWidth, clientHeight } = document.documentElement;
        const box = isPage
          ? { left: 0, top: 0, right: clientWidth, bottom: clientHeight }
          : each.getBoundingClientRect();
        const x = directionAt(
          clientX,
          Math.max(box.left, 0),
          Math.min(box.right, clientWidth),
          options.hthresh,
        );
        const y = directionAt(
          clientY,
          Math.max(box.top, 0),
          Math.min(box.bottom, clientHeight),
          options.vthresh,
        );
        const step = {
          x: canScroll(node.scrollLeft, node.scrollWidth - node.clientWidth, x) ? x : 0,
          y: canScroll(node.scrollTop, node.scrollHeight - node.clientHeight, y) ? y : 0,
        };
        if (step.x || step.y) {
          return { node, ...step, options };
        }
      }
    }
    return null;
  }

  private getDefaults(): ScrollOptions {
    const { vthresh, hthresh, increment, frequency, animate } = this;
    return { vthresh, hthresh, increment, frequency, animate };
  }

  /** Whether what the pointer does concerns an element: a drag does, and a press of its own that nobody has taken. */
  private follows(element: any): boolean {
    const { press, move } = this;
    if (DragDropManager.dragCurrent) {
      return DragDropManager.dragThreshMet;
    }
    if (!press || !move || press.dragTracked || press.pointerType !== 'mouse' || move.buttons === 0) {
      return false;
    }
    const area: DovaElement = element.ddScrollConfig?.pressedIn ?? element;
    const distance = Math.max(Math.abs(move.clientX - press.clientX), Math.abs(move.clientY - press.clientY));
    return distance > DragDropManager.clickPixelThresh && area.dom.contains(press.target);
  }
}

const canScroll = (position: number, end: number, direction: number): boolean =>
  direction < 0 ? position > 0 : direction > 0 && position < Math.floor(end);

export type ScrollManager = ScrollManagerClass;
export const ScrollManager = instanceOf(ScrollManagerClass);
