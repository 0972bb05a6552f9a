import { Base } from '../core/class/Base';
import { define, instanceOf } from '../core/class/define';
import { type ElementLike, getDom } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';

/** Data of elements that are dragged or dropped on, for zones that don't find them in another way. */
class RegistryClass extends Base {
  static {
    define(this, 'Dova.dd.Registry', { singleton: true });
  }

  declare private data: WeakMap<Node, Record<string, any>>;

  override construct(): void {
    this.data = new WeakMap();
  }

  register(element: ElementLike, data: Record<string, any> = {}): void {
    const node = getDom(element);
    this.data.set(node, { ddel: node, ...data });
  }

  unregister(element: ElementLike): void {
    this.data.delete(getDom(element));
  }

  /** What the innermost registered element around an event's target was registered with. */
  getFromEvent(event: DovaEvent): Record<string, any> | null {
    for (let node: Node | null = event.target; node; node = node.parentNode) {
      const data = this.data.get(node);
      if (data) {
        return data;
      }
    }
    return null;
  }
}

export const Registry = instanceOf(RegistryClass);
