import { define } from '../../core/class/define';
import { Dova } from '../../core/namespace';
import type { DovaElement } from '../../dom/DovaElement';
import { GarbageCollector } from '../../dom/GarbageCollector';
import { Point } from '../../dom/Region';
import { DovaEvent, type Touch } from '../DovaEvent';
import type { Recognizer, RecognizerStep } from '../gesture/Recognizer';
import { DomPublisher } from './DomPublisher';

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

export interface GesturePublisher {
  getAsync(): boolean;
  setAsync(async: boolean): this;
}

/** Follows the pointers that are down, and lets recognizers make gestures of what they do. */
export class GesturePublisher extends DomPublisher {
  static {
    define(this, 'Dova.event.publisher.Gesture', {
      $configPrefixed: false,
      config: {
        /** Recognizers run with the next frame, after the browser's own event. */
        async: true,
      },
      type: 'gesture',
      handledDomEvents: Object.keys(handlers),
      isCancelEvent: { touchcancel: true, pointercancel: true },
      mousePointerType: 'mouse',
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
  /** What recognizers have still to see, in the order it happened. */
  declare private steps: Step[];
  declare private frame: number;

  override construct(): void {
    this.recognizers = [];
    this.activeTouches = [];
    this.activeTouchesMap = {};
    this.changedTouches = [];
    this.steps = [];
    this.frame = 0;
    this.initConfig();
    super.construct();
    this.registerEvents(this.handledDomEvents);
  }

  override onReady(): void {
    this.recognizers.sort((a, b) => a.priority - b.priority);
  }

  updateAsync(async: boolean): void {
    if (!async) {
      this.runSteps();
    }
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
    // Listeners may change the document, so the nodes are taken first.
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
    const { type, browserEvent } = step.event;
    const isSameMove =
      type === 'pointermove' && last?.type === type && last.browserEvent.pointerId === browserEvent.pointerId;
    if (isSameMove) {
      steps[steps.length - 1] = step;
    } else {
      steps.push(step);
    }
    if (this.async) {
      this.frame ||= requestAnimationFrame(() => this.runSteps());
    } else {
      this.runSteps();
    }
  }

  private runSteps(): void {
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    for (let step = this.steps.shift(); step; step = this.steps.shift()) {
      const handler = handlers[step.event.type] as 'onTouchStart';
      this[handler](step.event, step.targets);
    }
  }

  onTouchStart(event: DovaEvent, targets: EventTarget[]): void {
    this.updateTouches(event, false, targets);
    if (!this.isStarted) {
      this.setStarted(true);
      this.invokeRecognizers('onStart', event);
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
    if (!this.changedTouches.length) {
      return;
    }
    this.invokeRecognizers(event.type in this.isCancelEvent ? 'onTouchCancel' : 'onTouchEnd', event);
    if (!this.activeTouches.length) {
      this.setStarted(false);
      this.invokeRecognizers('onEnd', event);
      // The touched elements may leave the page.
      this.changedTouches = [];
    }
  }

  /** Elements aren't collected while a sequence runs, since its gestures are to reach them. */
  private setStarted(isStarted: boolean): void {
    this.isStarted = isStarted;
    if (Dova.enableGarbageCollector) {
      GarbageCollector[isStarted ? 'pause' : 'resume']();
    }
  }

  updateTouches(event: DovaEvent, isEnd: boolean, targets: EventTarget[]): void {
    const { activeTouches, activeTouchesMap } = this;
    const { target, pageX, pageY, browserEvent } = event;
    const identifier: number = browserEvent.pointerId ?? 1;
    let touch = activeTouchesMap[identifier];
    if (!touch && event.type === 'pointerdown') {
      touch = { identifier, target, targets } as Touch;
      activeTouchesMap[identifier] = touch;
      activeTouches.push(touch);
    }
    if (touch) {
      Object.assign(touch, { pageX, pageY, point: new Point(pageX, pageY) });
      if (isEnd) {
        delete activeTouchesMap[identifier];
        activeTouches.splice(activeTouches.indexOf(touch), 1);
      }
    }
    // A pointer that went down elsewhere, or only hovers, has no part in the sequence.
    this.changedTouches = touch ? [touch] : [];
    event.touches = activeTouches.slice();
    event.changedTouches = this.changedTouches;
  }

  invokeRecognizers(step: RecognizerStep, event: DovaEvent): void {
    for (const recognizer of this.recognizers) {
      if (step === 'onStart') {
        recognizer.isActive = true;
      }
      if (recognizer.isActive && recognizer[step](event) === false) {
        recognizer.isActive = false;
      }
    }
  }

  /** A recognizer has seen its gesture: tells the elements that all its touches are on. */
  onRecognized(name: string, event: DovaEvent, info?: Record<string, unknown>): void {
    const touches = event.changedTouches as Touch[];
    const chained = event.chain({ ...info, type: name, target: touches[0]?.target, isStopped: false });
    this.publish(name, this.getCommonTargets(touches.map(({ targets }) => targets)), chained);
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
    this.runSteps();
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
    if (this.isStarted) {
      this.setStarted(false);
    }
    for (const recognizer of this.recognizers) {
      recognizer.reset();
      recognizer.isActive = false;
    }
  }
}

export const gestures = new GesturePublisher();
GesturePublisher.instance = gestures;
