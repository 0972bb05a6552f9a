import { define } from '../core/class/define';
import { DovaElement } from './DovaElement';
import { type ElementLike, flyweights, getDom } from './lookups';

/** A wrapper that is pointed at one node after the other, and takes no listeners. */
export class Fly extends DovaElement {
  static {
    define(this, 'Dova.dom.Fly', {
      alternateClassName: 'Dova.dom.Element.Fly',
      isFly: true,
      validNodeTypes: { 1: true, 9: true, 11: true },
    });
  }

  declare validNodeTypes: Record<number, true>;

  override construct(node?: any): void {
    this.dom = node ?? null;
    this.el = this;
  }

  /** Points the flyweight at a node and answers it; without a node it lets go. */
  attach(target: ElementLike): this | undefined {
    const node = getDom(target);
    if (!node) {
      this.detach();
      return undefined;
    }
    this.dom = node;
    return this;
  }

  detach(): void {
    this.dom = null;
  }
}

flyweights.make = (node) => new Fly(node);
for (const name of ['addListener', 'removeListener', 'on', 'un']) {
  Object.defineProperty(Fly.prototype, name, { value: undefined, configurable: true, writable: true });
}
