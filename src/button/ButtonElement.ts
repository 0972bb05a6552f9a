import { define } from '../core/class/define';
import { isString } from '../core/lang';
import { DovaElement } from '../dom/DovaElement';
import type { Button } from './Button';

const isSet = (size: unknown) => !!size && size !== 'auto' && Number.parseFloat(size as string) !== 0;

/** The main element of a button, whose inner elements follow when it is given a size. */
export class ButtonElement extends DovaElement {
  static {
    define(this, 'Dova.dom.ButtonElement', {});
  }

  override setStyle(name: any, value?: any): this {
    super.setStyle(name, value);
    this.syncParts(isString(name) ? { [name]: value } : name);
    return this;
  }

  /** Prepares the inner elements for a width or a height that comes from outside, or takes that back. */
  syncParts(sizes: { width?: unknown; height?: unknown }): void {
    const { btnWrap, btnEl } = (this.component ?? {}) as Partial<Button>;
    if (btnWrap && 'width' in sizes) {
      btnWrap.setStyle('table-layout', isSet(sizes.width) ? 'fixed' : '');
    }
    if (btnEl && 'height' in sizes) {
      btnEl.setStyle('height', isSet(sizes.height) ? 'auto' : '');
    }
  }
}
