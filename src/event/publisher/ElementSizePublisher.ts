/*
 * Watches the nodes of subscribed elements with one ResizeObserver and compares each reported size
 * with the last one stored for that node. The comparison decides whether "painted", "resize" or
 * both are fired at the node's listeners. No listener at the document is involved.
 */
import { define } from '../../core/class/define';
import type { DovaElement } from '../../dom/DovaElement';
import { listenersAt } from '../../dom/nodeRecords';
import { DomPublisher } from './DomPublisher';

/** Tells elements that their size has changed ("resize"), and that they can be seen for the first time ("painted"). */
export class ElementSizePublisher extends DomPublisher {
  static {
    define(this, 'Dova.event.publisher.ElementSize', {
      type: 'elementSize',
      handledEvents: ['resize', 'painted'],
    });
  }

  declare private observer: ResizeObserver;
  declare private sizes: WeakMap<Element, { width: number; height: number }>;

  override construct(): void {
    this.sizes = new WeakMap();
    this.observer = new ResizeObserver((entries) => {
      for (const { target } of entries) {
        this.onSizeChange(target as HTMLElement);
      }
    });
    super.construct();
  }

  override subscribe({ dom }: DovaElement): void {
    this.observer.observe(dom);
  }

  override unsubscribe({ dom }: DovaElement, name: string): void {
    // Both events share one observation of the node, so it ends only when the other event has no
    // listeners left either.
    const other = name === 'resize' ? 'painted' : 'resize';
    if (dom && !listenersAt(dom, other)?.list.length) {
      this.observer.unobserve(dom);
      this.sizes.delete(dom);
    }
  }

  private onSizeChange(node: HTMLElement): void {
    const before = this.sizes.get(node);
    const size = { width: node.offsetWidth, height: node.offsetHeight };
    this.sizes.set(node, size);
    // A first report of 100 by 20 fires just "painted". A first report of 0 by 0 fires nothing,
    // and 100 by 20 after it fires both. A node that shrinks to 0 by 0 and grows again is told
    // "painted" once more.
    const wasSeen = !!before && (before.width > 0 || before.height > 0);
    if (!wasSeen && (size.width || size.height)) {
      const painted = listenersAt(node, 'painted');
      painted?.fire([painted.observable]);
    }
    // The browser tells the first size too, which is no change.
    if (before && (before.width !== size.width || before.height !== size.height)) {
      const resized = listenersAt(node, 'resize');
      resized?.fire([resized.observable, size]);
    }
  }
}

// Sets a static of this class itself, so `DomPublisher.instance` keeps its own publisher.
ElementSizePublisher.instance = new ElementSizePublisher();
