import { EventListeners, type Handler, type Listener, type ListenerOptions } from '../core/EventListeners';
import type { DovaEvent } from '../event/DovaEvent';
import type { DomPublisher } from '../event/publisher/DomPublisher';
import type { DovaElement } from './DovaElement';
import { listening, recordOf } from './nodeRecords';

interface Way {
  /** On the element's own node, not at the document. */
  direct: boolean;
  /** On the way down to the target. */
  capture: boolean;
}

/** The listeners of one event of one element, and their connection to the publisher that brings it. */
export class ElementEventListeners extends EventListeners {
  constructor(
    readonly element: DovaElement,
    name: string,
    private readonly publisher: DomPublisher,
  ) {
    super(element, name);
  }

  override add(fn: Handler, scope?: any, options?: ListenerOptions, ...more: any[]): boolean {
    const added = super.add(fn, scope, options, ...more);
    if (added) {
      recordOf(this.element.dom)[listening] = this.element;
      const listener = this.find(fn, scope, options) as Listener;
      this.publisher.subscribe(this.element, this.name, !this.isDirect(listener), !!listener.options.capture);
    }
    return added;
  }

  override drop(listener: Listener): void {
    super.drop(listener);
    this.release(listener);
  }

  override clear(): void {
    const { list } = this;
    super.clear();
    for (const listener of list) {
      this.release(listener);
    }
  }

  /** The same handler may listen twice, for different descendants. */
  override find(fn: Handler, scope: any, options?: ListenerOptions): Listener | undefined {
    const { observable } = this;
    return this.list.find(
      (each) =>
        each.fn === fn &&
        (each.scope ?? observable) === (scope ?? observable) &&
        (!options ||
          (each.options.delegate === options.delegate && !each.options.capture === !options.capture)),
    );
  }

  private isDirect({ options }: Listener): boolean {
    const { element, name, publisher } = this;
    const { dom } = element;
    return (
      !publisher.isSynthetic(name) &&
      (options.delegated === false || name in publisher.directEvents || dom === dom.window)
    );
  }

  private release(listener: Listener): void {
    const { element, name } = this;
    if (element.dom) {
      const capture = !!listener.options.capture;
      const direct = this.isDirect(listener);
      const isShared = (each: Listener) => this.isDirect(each) && !!each.options.capture === capture;
      // One listener on the node serves all that are alike.
      if (!direct || !this.list.some(isShared)) {
        this.publisher.unsubscribe(element, name, !direct, capture);
      }
    }
  }

  /** Calls the listeners for an event that has reached the element on the given way, until one answers false. */
  dispatch(event: DovaEvent, { direct, capture }: Way): void {
    const { list, element } = this;
    for (const listener of list) {
      const { options } = listener;
      if (
        listener.removed ||
        !!options.capture !== capture ||
        this.isDirect(listener) !== direct ||
        element.isSuspended(options.type ?? event.type)
      ) {
        continue;
      }
      const target = options.delegate ? event.getTarget(options.delegate, element.dom) : event.target;
      if (!target) {
        continue;
      }
      const given = options.type ? event.translate(options.type) : event;
      if (options.stopEvent || options.preventDefault) {
        given.preventDefault();
      }
      if (options.stopEvent || options.stopPropagation) {
        given.stopPropagation();
      }
      if (!this.tell(listener, [given, target, options])) {
        return;
      }
    }
  }
}
