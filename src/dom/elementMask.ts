import { isString } from '../core/lang';
import type { DovaElement } from './DovaElement';
import { get } from './lookups';
import { recordOf } from './nodeRecords';

export type ElementMask = typeof elementMask;

const isBody = (dom: any) => dom === document.body;

/** Covers over an element's content. */
export const elementMask = {
  /** Covers the content, with a message when one is given, and takes it out of the tab order. Answers the cover. */
  mask(this: DovaElement, message?: string | null, messageCls?: string, _height?: number): DovaElement {
    const { dom } = this;
    const record = recordOf(dom);
    if (!isBody(dom) || !this.isStyle('position', 'static')) {
      this.addCls('w-masked-relative');
    }
    record.maskEl?.destroy();
    const inner = { role: 'presentation' };
    const maskEl = this.createChild({
      role: 'presentation',
      cls: `w-mask w-border-box${isBody(dom) ? ' w-mask-fixed' : ''}`,
      children: [
        {
          ...inner,
          cls: `w-mask-msg${messageCls ? ` ${messageCls}` : ''}`,
          children: [
            {
              ...inner,
              cls: 'w-mask-msg-inner',
              children: [{ ...inner, cls: 'w-mask-msg-text', html: message ?? '' }],
            },
          ],
        },
      ],
    });
    record.maskEl = maskEl;
    this.addCls('w-masked');
    maskEl.setDisplayed(true);
    const box = get(maskEl.dom.firstChild);
    box.setDisplayed(isString(message));
    if (isString(message)) {
      box.center(this);
    }
    record.maskCount = (record.maskCount ?? 0) + 1;
    this.saveTabbableState({ skipSelf: isBody(dom), excludeRoot: maskEl.dom });
    return maskEl;
  },

  /** Takes the cover away. As many calls as there were of `mask` give the tab stops back. */
  unmask(this: DovaElement): void {
    const { dom } = this;
    const record = dom && recordOf(dom);
    if (!record?.maskCount) {
      return;
    }
    if (record.maskEl) {
      record.maskEl.destroy();
      record.maskEl = null;
      this.removeCls(['w-masked', 'w-masked-relative']);
    }
    record.maskCount--;
    this.restoreTabbableState(isBody(dom));
  },

  isMasked(this: DovaElement, deep?: boolean): boolean {
    const { maskEl, maskMsg } = this.getData(true) ?? {};
    if (maskEl?.isVisible()) {
      maskMsg?.center(this);
      return true;
    }
    const parent = deep ? this.dom.parentNode : null;
    return parent?.nodeType === 1 ? get(parent).isMasked(true) : false;
  },
};

/** Covers the page's inline frames, which else swallow a drag. */
export function maskIframes(): void {
  for (const frame of document.querySelectorAll('iframe')) {
    get(frame.parentNode).mask().setStyle('backgroundColor', 'transparent');
  }
}

export function unmaskIframes(): void {
  for (const frame of document.querySelectorAll('iframe')) {
    get(frame.parentNode).unmask();
  }
}
