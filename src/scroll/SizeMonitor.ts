/*
 * Ties a callback to the "resize" event of one element: setting the element adds refresh as the
 * listener, and destroy takes it off again.
 */
import { define } from '../core/class/define';
import { Evented } from '../core/Evented';
import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';

/** Calls back when an element's size changes. */
export class SizeMonitor extends Evented {
  static {
    define(this, 'Dova.util.SizeMonitor', {
      config: { element: null, callback: null, scope: null, args: null },
    });
  }

  declare getElement: () => DovaElement;
  declare getCallback: () => ((...args: any[]) => unknown) | null;
  declare getScope: () => unknown;
  declare getArgs: () => any[] | null;

  applyElement(element: DovaElement | Node | string): DovaElement {
    return get(element);
  }

  updateElement(element: DovaElement | null): void {
    element?.on('resize', this.refresh, this);
  }

  refresh(): void {
    // Without a scope the callback runs on the monitor itself, without args it gets none, and
    // without a callback nothing happens.
    this.getCallback()?.apply(this.getScope() ?? this, this.getArgs() ?? []);
  }

  override destroy(): void {
    this.getElement()?.un('resize', this.refresh, this);
    super.destroy();
  }
}
