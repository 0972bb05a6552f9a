import { Plugin } from '../../component/Plugin';
import { define } from '../../core/class/define';
import { callback, isString } from '../../core/lang';
import { get } from '../../dom/lookups';

/** Calls handlers when the pointer comes to, or leaves, elements inside a component. */
export class MouseEnter extends Plugin {
  static {
    define(this, 'Dova.plugin.MouseEnter', { alias: 'plugin.mouseenter', element: 'el' });
  }

  /** The element that listens, or the member of the component that holds it. */
  declare element: any;
  /** Selector of the elements that count. */
  declare delegate?: string;
  declare handler: any;
  declare leaveHandler: any;
  declare scope: any;
  declare private mouseListener: any;

  override init(component: any): void {
    super.init(component);
    this.cmp = component;
    const { element, leaveHandler } = this;
    const listeners = {
      mouseover: this.onMouseOver,
      ...(leaveHandler ? { mouseout: this.onMouseOut } : {}),
      scope: this,
      destroyable: true,
    };
    this.mouseListener = isString(element)
      ? component.on({ ...listeners, element })
      : get(element).on(listeners);
  }

  onMouseOver(event: any): void {
    const target = event.getTarget(this.delegate);
    if (target && target !== event.getRelatedTarget(this.delegate)) {
      callback(this.handler, null, [event, target], 0, this.cmp, this.scope);
    }
  }

  onMouseOut(event: any): void {
    const target = event.getTarget(this.delegate);
    if (target && target !== event.getRelatedTarget(this.delegate)) {
      callback(this.leaveHandler, null, [event, target], 0, this.cmp, this.scope);
    }
  }

  override destroy(): void {
    super.destroy();
    this.mouseListener?.destroy();
  }
}
