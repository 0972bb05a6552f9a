import { define } from '../../core/class/define';
import { Dova } from '../../core/namespace';
import type { DovaElement } from '../../dom/Element';
import { GarbageCollector } from '../../dom/GarbageCollector';
import { Point } from '../../dom/Region';
import { DovaEvent, resolveTextNode, type Touch } from '../Event';
import type { Recognizer } from '../gesture/Recognizer';
import { DomPublisher } from './Dom';

/** One step of a pointer's way, with the nodes it was over at that moment. */
interface Step {
  event: DovaEvent;
  targets: EventTarget[];
}

const handlers: Record<string, 'onTouchStart' | 'onTouchMove' | 'onTouchEnd'> = {
  pointerdown: 'onTouchStart',
  pointermove: 'onTouchMove',
  pointerup: 'onTouchEnd',
  pointercancel: 'onTouchEnd',
};

/** Follows the pointers that are down, and lets recognizers make gestures of what they do. */
export class GesturePublisher extends DomPublisher {
  static {
    define(this, 'Dova.event.publisher.Gesture', {
      type: 'gesture',
      handledDomEvents: Object.keys(handlers),
      handledEvents: Object.keys(handlers),
      isCancelEvent: { pointercancel: true },
      mousePointerType: 'mouse',
      /** Recognizers run with the next frame, after the browser's own event. */
      async: true,
      isStarted: false,
    });
  }

  declare async: boolean;
  declare isStarted: boolean;
  declare isCancelEvent: Record<string, true>;
  declare mousePointerType: string;
  declare recognizers: Recognizer[];
  declare activeTouches: Touch[];
  declare activeTouchesMap: Record<number, Touch>;
  declare changedTouches: Touch[];
  declare private steps: Step[];
  declare private frame: number;

  override construct(): void {
    this.recognizers = [];
    this.activeTouches = [];
    this.activeTouchesMap = {};
    this.changedTouches = [];
    this.steps = [];
    this.frame = 0;
    this.handledEvents = [...this.handledEvents];
    super.construct();
  }

  override onReady(): void {
    this.recognizers.sort((a, b) => a.priority - b.priority);
  }

  setAsync(async: boolean): void {
    this.async = async;
  }

  registerRecognizer(recognizer: Recognizer): void {
    recognizer.setOnRecognized(this.onRecognized);
    recognizer.setCallbackScope(this);
    this.handledEvents = [...this.handledEvents, ...recognizer.handledEvents];
    this.registerEvents(recognizer.handledEvents);
    this.recognizers.push(recognizer);
  }

  /** Gestures come from here, not from the browser. */
  override isSynthetic(name: string): boolean {
    return !(name in handlers);
  }

  override subscribe(element: DovaElement, name: string, delegated: boolean, capture: boolean): void {
    if (name in handlers) {
      super.subscribe(element, name, delegated, capture);
    }
  }

  override unsubscribe(element: DovaElement, name: string, delegated: boolean, capture: boolean): void {
    if (name in handlers) {
      super.unsubscribe(element, name, delegated, capture);
    }
  }

  override doDelegatedEvent(browserEvent: PointerEvent, callAfter = true): DovaEvent | undefined {
    const { type } = browserEvent;
    // Pointers move all the time, mostly for nobody.
    if (type === 'pointermove' && !this.isBusy() && this.delegatedListeners[type] === 1) {
      return undefined;
    }
    const event = new DovaEvent(browserEvent);
    const targets = this.getPropagatingTargets(event.target);
    this.publish(type, targets, event);
    if (event.button < 1 && (type === 'pointerdown' || this.isBusy())) {
      this.takeStep({ event, targets });
    }
    if (callAfter) {
      this.afterEvent(event);
    }
    return event;
  }

  private isBusy(): boolean {
    return this.isStarted || this.steps.length > 0;
  }

  private takeStep(step: Step): void {
    const { steps } = this;
    const last = steps.at(-1)?.event;
    const { event } = step;
    const isSameMove =
      last?.type === 'pointermove' &&
      event.type === last.type &&
      event.browserEvent.pointerId === last.browserEvent.pointerId;
    if (isSameMove) {
      steps[steps.length - 1] = step;
    } else {
      steps.push(step);
    }
    if (!this.async) {
      this.runSteps();
    } else {
      this.frame ||= requestAnimationFrame(() => this.runSteps());
    }
  }

  private runSteps(): void {
    this.frame = 0;
    for (let step = this.steps.shift(); step; step = this.steps.shift()) {
      this[handlers[step.event.type] as 'onTouchStart'](step.event, step.targets);
    }
  }

  onTouchStart(event: DovaEvent, targets: EventTarget[]): void {
    this.updateTouches(event, false, targets);
    if (!this.isStarted) {
      this.isStarted = true;
      this.invokeRecognizers('onStart', event);
      if (Dova.enableGarbageCollector) {
        GarbageCollector.pause();
      }
    }
    this.invokeRecognizers('onTouchStart', event);
  }

  onTouchMove(event: DovaEvent, targets: EventTarget[]): void {
    if (!this.isStarted) {
      return;
    }
    if (event.pointerType === this.mousePointerType && event.buttons === 0) {
      // The button went up where the page couldn't see it.
      this.onTouchEnd(event.chain({ type: 'pointerup', button: 0 }), targets);
      return;
    }
    this.updateTouches(event, false, targets);
    if (this.changedTouches.length) {
      this.invokeRecognizers('onTouchMove', event);
    }
  }

  onTouchEnd(event: DovaEvent, targets: EventTarget[]): void {
    if (!this.isStarted) {
      return;
    }
    this.updateTouches(event, true, targets);
    this.invokeRecognizers(event.type in this.isCancelEvent ? 'onTouchCancel' : 'onTouchEnd', event);
    if (!this.activeTouches.length) {
      this.isStarted = false;
      this.invokeRecognizers('onEnd', event);
      if (Dova.enableGarbageCollector) {
        GarbageCollector.resume();
      }
    }
  }

  updateTouches(event: DovaEvent, isEnd: boolean, targets: EventTarget[]): void {
    const { activeTouches, activeTouchesMap } = this;
    this.changedTouches = [];
    for (const given of event.browserEvent.changedTouches ?? [event.browserEvent]) {
      const identifier: number = given.identifier ?? given.pointerId ?? 1;
      let touch = activeTouchesMap[identifier];
      if (!touch) {
        touch = { identifier, target: resolveTextNode(given.target), targets } as Touch;
        activeTouchesMap[identifier] = touch;
        activeTouches.push(touch);
      }
      if (isEnd) {
        delete activeTouchesMap[identifier];
        activeTouches.splice(activeTouches.indexOf(touch), 1);
      }
      touch.pageX = given.pageX;
      touch.pageY = given.pageY;
      touch.point = new Point(given.pageX, given.pageY);
      this.changedTouches.push(touch);
    }
    event.touches = activeTouches.slice();
    event.changedTouches = this.changedTouches;
  }

  invokeRecognizers(step: string, event: DovaEvent): void {
    for (const recognizer of this.recognizers) {
      if (step === 'onStart') {
        recognizer.isActive = true;
      }
      if (recognizer.isActive && (recognizer as any)[step]?.(event) === false) {
        recognizer.isActive = false;
      }
    }
  }

  /** A recognizer has seen its gesture: tells the elements that all its touches are on. */
  onRecognized(name: string, event: DovaEvent, info: Record<string, unknown> = {}): void {
    const { changedTouches } = this;
    const [first] = changedTouches as [Touch];
    const chained = event.chain({ ...info, type: name, target: first.target, isStopped: false });
    this.publish(name, this.getCommonTargets(changedTouches.map(({ targets }) => targets)), chained);
  }

  getCommonTargets(chains: EventTarget[][]): EventTarget[] {
    const [first = [], ...others] = chains;
    let common = 0;
    while (
      common < first.length &&
      others.every((other) => other.at(-1 - common) === first.at(-1 - common))
    ) {
      common++;
    }
    return first.slice(first.length - common);
  }

  /** Gives the running sequence to a drag: no recognizer gets more of it. */
  claim(): void {
    for (const recognizer of this.recognizers) {
      if (recognizer.isActive) {
        recognizer.reset();
        recognizer.isActive = false;
      }
    }
  }

  override reset(): void {
    this.activeTouches = [];
    this.activeTouchesMap = {};
    this.changedTouches = [];
    this.steps = [];
    this.isStarted = false;
    for (const recognizer of this.recognizers) {
      recognizer.reset();
      recognizer.isActive = false;
    }
  }
}

export const gestures = new GesturePublisher();
GesturePublisher.instance = gestures;
