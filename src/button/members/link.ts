import { urlAppend } from '../../core/lang';
import { ObjectUtil } from '../../core/ObjectUtil';
import { safeAddress } from '../../core/text/safeAddress';
import type { Button } from '../Button';

export type Link = typeof link;

/** A button that leads to another page. */
export const link = {
  /** The whole address; false without a link. */
  getHref(this: Button): string | false {
    const { baseParams, params } = this;
    const href = this.href && safeAddress(this.href);
    return !!href && urlAppend(href, ObjectUtil.toQueryString({ ...baseParams, ...params }));
  },

  setHref(this: Button, href?: string | null): Button {
    this.href = href ?? null;
    if (!this.configuredWithPreventDefault) {
      this.preventDefault = !href;
    }
    this.syncAnchor();
    return this;
  },

  setParams(this: Button, params?: Record<string, any> | null): Button {
    this.params = params ?? null;
    this.syncAnchor();
    return this;
  },

  /** What makes the anchor a tab stop and a link. A disabled button is neither. */
  getAnchorAttributes(this: Button, enabled?: boolean): Record<string, any> {
    const isUsable = enabled ?? !this.disabled;
    const href = isUsable && this.getHref();
    return {
      tabindex: isUsable ? this.tabIndex : null,
      href: href || null,
      target: href ? this.hrefTarget : null,
    };
  },

  /** Subclasses may have another main element, which manages its focus itself. */
  syncAnchor(this: Button, enabled?: boolean): void {
    const element = this.rendered ? this.getFocusEl() : null;
    if (element?.dom?.nodeName === 'A') {
      element.set(this.getAnchorAttributes(enabled));
    }
  },
};
