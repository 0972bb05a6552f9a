import { Plugin } from '../../component/Plugin';
import type { ItemDefaults, Items } from '../../component/widgets';
import { define } from '../../core/class/define';
import type { Container } from '../Container';

/** Gives a container its items only when it is about to be rendered. */
export class LazyItems extends Plugin {
  static {
    define(this, 'Dova.plugin.LazyItems', { alias: 'plugin.lazyitems' });
  }

  declare cmp: Container;
  /** Configs of the items, until the container has them. */
  declare items: Items<ItemDefaults> | null;
  /** Makes the items at once, though they are added late. */
  declare eagerInstantiation?: boolean;

  override init(container: Container): void {
    super.init(container);
    this.cmp = container;
    if (this.items && this.eagerInstantiation) {
      this.items = container.prepareItems(this.items);
    }
    const { beforeRender } = container;
    container.beforeRender = () => {
      this.beforeComponentRender();
      beforeRender.call(container);
    };
  }

  beforeComponentRender(): void {
    const { items } = this;
    if (items) {
      this.items = null;
      this.cmp.add(items);
    }
  }
}
