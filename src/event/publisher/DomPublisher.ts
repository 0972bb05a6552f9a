import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import { onInternalReady } from '../../core/ready';
import { idleHook } from '../../core/TaskRunner';
import type { DovaElement } from '../../dom/DovaElement';
import { listenersAt } from '../../dom/nodeRecords';
import { DovaEvent } from '../DovaEvent';
import { GlobalEvents } from '../GlobalEvents';
import { Publisher } from './registry';

const flags = (names: string) => Object.fromEntries(names.split(' ').map((name) => [name, true as const]));

/** Events whose listeners mean to cancel the default, which the browser allows only where it is told in advance. */
const cancelable = flags('wheel touchstart touchmove');

/** Events that mean the thing below the pointer. */
const presses = flags(
  'mousedown mouseup click dblclick contextmenu pointerdown pointerup touchstart touchend tap doubletap longpress',
);
const isCovered = (node: any) => !!node.classList?.contains('w-masked-relative');

/**
 * Listens once at the document for each browser event that anybody asks for, and brings it to the elements that
 * registered for it, from its target outwards.
 */
export class DomPublisher extends Base {
  static {
    define(this, 'Dova.event.publisher.Dom', {
      type: 'dom',
      handledEvents: [],
      handledDomEvents: [],
      target: document,
      /** Events that elements listen for on their own nodes. */
      directEvents: flags(
        'mouseenter mouseleave pointerenter pointerleave load unload beforeunload error DOMContentLoaded hashchange',
      ),
      /** Events that don't bubble: the document hears them on their way down, and only their target is told. */
      captureEvents: flags(
        `focus blur scroll scrollend beforetoggle toggle close invalid ${[
          'canplay canplaythrough cuechange durationchange emptied ended loadeddata loadedmetadata loadstart pause play',
          'playing progress ratechange seeked seeking stalled suspend timeupdate volumechange waiting',
        ].join(' ')}`,
      ),
    });
  }

  static instance: DomPublisher;

  declare readonly type: string;
  declare handledEvents: readonly string[];
  declare handledDomEvents: readonly string[];
  declare target: Document;
  declare directEvents: Record<string, true>;
  declare captureEvents: Record<string, true>;
  /** Event name to the number of those who need the document-level listener. */
  declare delegatedListeners: Record<string, number>;

  override construct(): void {
    this.delegatedListeners = Object.create(null);
    this.onDelegatedEvent = this.onDelegatedEvent.bind(this);
    this.onDirectEvent = this.onDirectEvent.bind(this);
    this.onDirectCaptureEvent = this.onDirectCaptureEvent.bind(this);
    Publisher.publishers[this.type] = this;
    this.registerEvents(this.handledEvents);
    for (const name of this.handledDomEvents) {
      this.addDelegatedListener(name);
    }
    onInternalReady(this.onReady, this);
  }

  /** Whether an event is made by the framework, so that no node can deliver it directly. */
  isSynthetic(_name: string): boolean {
    return this.handledEvents.length > 0;
  }

  onReady(): void {}
  reset(): void {}

  registerEvents(names: readonly string[]): void {
    for (const name of names) {
      Publisher.publishersByEvent[name] = this;
    }
  }

  /** Starts to hear an event for an element: at the document, or on the element's own node. */
  subscribe(element: DovaElement, name: string, delegated: boolean, capture: boolean): void {
    if (delegated) {
      this.addDelegatedListener(name);
    } else {
      this.addDirectListener(name, element, capture);
    }
  }

  unsubscribe(element: DovaElement, name: string, delegated: boolean, capture: boolean): void {
    if (delegated) {
      this.removeDelegatedListener(name);
    } else {
      this.removeDirectListener(name, element, capture);
    }
  }

  addDelegatedListener(name: string): void {
    const count = this.delegatedListeners[name] ?? 0;
    this.delegatedListeners[name] = count + 1;
    if (!count) {
      this.target.addEventListener(name, this.onDelegatedEvent, this.optionsOf(name));
    }
  }

  removeDelegatedListener(name: string): void {
    const count = (this.delegatedListeners[name] ?? 0) - 1;
    if (count > 0) {
      this.delegatedListeners[name] = count;
    } else if (count === 0) {
      delete this.delegatedListeners[name];
      this.target.removeEventListener(name, this.onDelegatedEvent, this.optionsOf(name));
    }
  }

  private optionsOf(name: string): AddEventListenerOptions {
    return { capture: name in this.captureEvents, passive: name in cancelable ? false : undefined };
  }

  addDirectListener(name: string, element: DovaElement, capture: boolean): void {
    const handler = capture ? this.onDirectCaptureEvent : this.onDirectEvent;
    element.dom.addEventListener(name, handler, { capture, passive: name in cancelable ? false : undefined });
  }

  removeDirectListener(name: string, element: DovaElement, capture: boolean): void {
    element.dom?.removeEventListener(name, capture ? this.onDirectCaptureEvent : this.onDirectEvent, capture);
  }

  onDelegatedEvent(browserEvent: Event): void {
    this.doDelegatedEvent(browserEvent);
  }

  onDirectEvent(browserEvent: Event): void {
    this.publishDirect(browserEvent, false);
  }

  onDirectCaptureEvent(browserEvent: Event): void {
    this.publishDirect(browserEvent, true);
  }

  private publishDirect(browserEvent: Event, capture: boolean): void {
    const event = new DovaEvent(browserEvent);
    const node = browserEvent.currentTarget as EventTarget;
    event.setCurrentTarget(node);
    listenersAt(node, browserEvent.type)?.dispatch(event, { direct: true, capture });
    this.afterEvent(event);
  }

  doDelegatedEvent(browserEvent: Event, callAfter = true): DovaEvent | undefined {
    const event = this.publishDelegatedDomEvent(new DovaEvent(browserEvent));
    if (callAfter) {
      this.afterEvent(event);
    }
    return event;
  }

  publishDelegatedDomEvent(event: DovaEvent): DovaEvent {
    const { type, target } = event;
    this.publish(type, type in this.captureEvents ? [target] : this.getPropagatingTargets(target), event);
    return event;
  }

  /**
   * Calls the listeners of the nodes: those for the way down first, from the outside, then the others from within. What
   * is covered isn't meant by a press on the cover, nor on its border.
   */
  publish(name: string, nodes: readonly EventTarget[], event: DovaEvent): void {
    for (let i = nodes.length - 1; i >= 0 && !event.isStopped; i--) {
      this.publishTo(nodes[i] as EventTarget, name, event, true);
    }
    for (let i = 0; i < nodes.length && !event.isStopped; i++) {
      if (!(name in presses && isCovered(nodes[i]))) {
        this.publishTo(nodes[i] as EventTarget, name, event, false);
      }
    }
  }

  private publishTo(node: EventTarget, name: string, event: DovaEvent, capture: boolean): void {
    const listeners = listenersAt(node, name);
    if (listeners) {
      event.setCurrentTarget(node);
      event.delegatedTarget = node as HTMLElement;
      listeners.dispatch(event, { direct: false, capture });
    }
  }

  /** The node and its ancestors up to the document. */
  getPropagatingTargets(node: Node): EventTarget[] {
    const nodes: EventTarget[] = [];
    for (let each: Node | null = node; each; each = each.parentNode) {
      nodes.push(each);
    }
    return nodes;
  }

  /** Ends the handling of one browser event. */
  afterEvent(event: DovaEvent): void {
    if (event.type in event.mousedownEvents && !event.isStopped && GlobalEvents.hasListeners.mousedown) {
      GlobalEvents.fireMouseDown(event);
    }
    if (GlobalEvents.hasListeners.idle) {
      idleHook.fire?.();
    }
  }
}

DomPublisher.instance = new DomPublisher();
