import type { Component } from '../../component/Component';
import { Plugin } from '../../component/Plugin';
import { define } from '../../core/class/define';
import { callback, isString } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import type { DovaElement } from '../../dom/DovaElement';
import { get } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';

/** Calls handlers when the pointer comes to, or leaves, elements inside a component. */
export class MouseEnter extends Plugin {
  static {
    define(this, 'Dova.plugin.MouseEnter', { alias: 'plugin.mouseenter', element: 'el' });
  }

  /** The element that listens, or the member of the component that holds it. */
  declare element: string | DovaElement | Element;
  /** Selector of the elements that count. */
  declare delegate?: string;
  /** Called with the event and the element: a function, or the name of a method. */
  declare handler: string | ((event: DovaEvent, element: Element) => unknown);
  declare leaveHandler?: MouseEnter['handler'];
  declare scope?: unknown;
  declare private mouseListener?: ListenerHandle;

  override init(component: Component): void {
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

  onMouseOver(event: DovaEvent): void {
    const target = event.getTarget(this.delegate);
    if (target && target !== event.getRelatedTarget(this.delegate)) {
      callback(this.handler, null, [event, target], 0, this.cmp, this.scope);
    }
  }

  onMouseOut(event: DovaEvent): void {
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
