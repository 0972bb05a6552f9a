import { Plugin } from '../../component/Plugin';
import { define } from '../../core/class/define';

/** Gives a container its items only when it is about to be rendered. */
export class LazyItems extends Plugin {
  static {
    define(this, 'Dova.plugin.LazyItems', { alias: 'plugin.lazyitems' });
  }

  /** Configs of the items, until the container has them. */
  declare items: any;
  /** Makes the items at once, though they are added late. */
  declare eagerInstantiation?: boolean;

  override init(container: any): void {
    super.init(container);
    this.cmp = container;
    if (this.items && this.eagerInstantiation) {
      this.items = container.prepareItems(this.items);
    }
    const { beforeRender } = container;
    container.beforeRender = (...args: any[]) => {
      this.beforeComponentRender();
      beforeRender.apply(container, args);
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
