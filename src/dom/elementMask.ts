import { isString } from '../core/lang';
import { DovaEvent } from '../event/DovaEvent';
import { keyRules, tabRules } from '../event/pageKeys';
import { isCommandKey, isTyping } from '../event/textKeys';
import type { DovaElement } from './DovaElement';
import { getActiveElement, isRunByKeys, parkFocus } from './elementTabOrder';
import { fly, get } from './lookups';
import { recordOf } from './nodeRecords';

export type ElementMask = typeof elementMask;

const isBody = (dom: any) => dom === document.body;

/** Elements that show nothing of what is put into them. */
const closedRe = /^(?:img|input|select|table|textarea)$/i;

/**
 * Puts a cover into what it covers: so it is cut off by all around that, scrolls and moves with it, and has its size.
 * Where the content scrolls as well, the cover has no end.
 */
export function layCover(cover: DovaElement, owner: DovaElement): void {
  const { dom, id } = owner;
  const onPage = isBody(dom);
  const isClosed = closedRe.test(dom.nodeName);
  const isEndless = !onPage && !isClosed && !owner.isStyle('overflow-x', 'visible');
  cover.toggleCls('w-mask-fixed', onPage);
  cover.toggleCls('w-mask-endless', isEndless);
  if (isClosed) {
    dom.style.setProperty('anchor-name', `--${id}`);
    cover.dom.style.setProperty('position-anchor', `--${id}`);
    cover.addCls('w-mask-anchored');
    dom.after(cover.dom);
  } else {
    owner.toggleCls('w-masked-relative', !onPage);
    dom.appendChild(cover.dom);
  }
}

/** Covers that say something, with what they cover and all around that which can cut it off. */
const speaking = new Map<HTMLElement, HTMLElement[]>();
const sizes = new ResizeObserver(placeMessages);

/** Keeps the message of a cover in the middle of what can be seen. */
export function showMessage({ dom: cover }: DovaElement): void {
  const frames: HTMLElement[] = cover.classList.contains('w-mask-endless') ? [] : [cover];
  for (let node = cover.parentNode; node.nodeType === 1; node = node.parentNode) {
    if (!fly(node, '_cover').isStyle('overflow-x', 'visible')) {
      frames.push(node);
    }
  }
  speaking.set(cover, frames);
  document.addEventListener('scroll', placeMessages, { capture: true, passive: true });
  for (const node of frames) {
    sizes.observe(node);
  }
  placeMessages();
}

function placeMessages(): void {
  for (const [cover, frames] of speaking) {
    if (!cover.isConnected) {
      hushMessage(cover);
      continue;
    }
    const { left, top, right, bottom } = cover.getBoundingClientRect();
    const boxes = frames.map((node) => node.getBoundingClientRect());
    const x =
      Math.max(0, ...boxes.map((box) => box.left)) + Math.min(innerWidth, ...boxes.map((box) => box.right));
    const y =
      Math.max(0, ...boxes.map((box) => box.top)) + Math.min(innerHeight, ...boxes.map((box) => box.bottom));
    const { style } = cover.firstChild as HTMLElement;
    style.translate = `${(x - left - right) / 2}px ${(y - top - bottom) / 2}px`;
  }
}

function hushMessage(cover: HTMLElement): void {
  if (speaking.delete(cover) && !speaking.size) {
    document.removeEventListener('scroll', placeMessages, { capture: true });
    sizes.disconnect();
  }
}

/** Takes a cover out again. It may have gone already, with the content that it lay over. */
export function liftCover({ dom }: DovaElement, { dom: covered }: Partial<DovaElement> = {}): void {
  const owner = dom?.parentNode ?? covered;
  dom?.remove();
  hushMessage(dom);
  if (owner && !owner.querySelector(':scope > .w-mask:not(.w-mask-anchored)')) {
    fly(owner, '_cover').removeCls('w-masked-relative');
  }
}

/** Where people go on below covers, with these covers. */
const typedUnder = new WeakMap<HTMLElement, HTMLElement[]>();
const isLaid = (cover: HTMLElement) => cover.isConnected;

/** Whether a cover leaves the focus where it is: people go on typing, and editors in frames keep their place. */
export function keepsFocus(node: any, { dom: cover }: DovaElement): boolean {
  if (!isTyping({ target: node }) && node.tagName !== 'IFRAME') {
    return false;
  }
  // An edit goes on while the rows load anew.
  if (!cover.closest('.w-grid') || !node.closest('.w-grid-editor')) {
    typedUnder.set(node, [...(typedUnder.get(node) ?? []).filter(isLaid), cover]);
  }
  return true;
}

/** Whether a key is pressed on a cover or below it. What lies around a grid can be used while that loads. */
function isUnderCover(target: any): boolean {
  const cover = target.closest?.('.w-mask');
  return cover ? !cover.closest('.w-grid') : !!typedUnder.get(target)?.some(isLaid);
}

keyRules.covered = (event) => {
  const { key, target } = event;
  if (key === 'Escape' || !isUnderCover(target)) {
    return false;
  }
  const isRun = key === ' ' && isRunByKeys(target);
  if (isRun) {
    event.preventDefault();
  }
  return isRun || isCommandKey(new DovaEvent(event));
};

tabRules.covered = (event) => {
  const target = event.target as HTMLElement;
  const covers = typedUnder.get(target)?.filter(isLaid);
  const cover = covers?.at(-1);
  if (!cover) {
    return;
  }
  const stops = get(cover.parentNode)
    .findTabbableElements({ skipSelf: true, includeSaved: true, excludeRoot: cover })
    .filter((node: HTMLElement) => fly(node, '_tabUnderCover').isFocusable());
  const place = stops.indexOf(target);
  const next: any = stops[place + (event.shiftKey ? -1 : 1)];
  if (place >= 0 && next) {
    event.preventDefault();
    typedUnder.set(next, covers as HTMLElement[]);
    next.focus();
    // As browsers do it.
    next.select?.();
  }
};

/** Covers over an element's content. */
export const elementMask = {
  /**
   * Covers the content, with a message when one is given, and takes it out of the tab order. The cover has the focus
   * meanwhile, unless somebody is typing. Answers the cover.
   */
  mask(this: DovaElement, message?: string | null, messageCls?: string, _height?: number): DovaElement {
    const { dom } = this;
    const record = recordOf(dom);
    const active = getActiveElement();
    const former = record.maskEl;
    const inner = { role: 'presentation' };
    const maskEl = this.createChild({
      role: 'presentation',
      cls: 'w-mask w-border-box',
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
    layCover(maskEl, this);
    record.maskEl = maskEl;
    this.addCls('w-masked');
    if (isString(message)) {
      showMessage(maskEl);
    } else {
      get(maskEl.dom.firstChild).setDisplayed(false);
    }
    record.maskCount = (record.maskCount ?? 0) + 1;
    // What is hidden may be shown below the cover.
    this.saveTabbableState({ skipSelf: isBody(dom), excludeRoot: maskEl.dom, includeHidden: true });
    if (!isBody(active) && dom.contains(active) && !keepsFocus(active, maskEl)) {
      record.focusUnderMask = former?.contains(active) ? record.focusUnderMask : active;
      parkFocus(maskEl.dom);
    }
    if (former) {
      liftCover(former);
      former.destroy();
    }
    return maskEl;
  },

  /** Takes the cover away. As many calls as there were of `mask` give the tab stops back. */
  unmask(this: DovaElement): void {
    const { dom } = this;
    const record = dom && recordOf(dom);
    if (!record?.maskCount) {
      return;
    }
    record.maskCount--;
    this.restoreTabbableState(isBody(dom));
    const { maskEl, focusUnderMask } = record;
    if (maskEl) {
      record.maskEl = null;
      record.focusUnderMask = null;
      if (maskEl.contains(getActiveElement())) {
        if (fly(focusUnderMask, '_unmask')?.isFocusable()) {
          focusUnderMask.focus({ preventScroll: true });
        } else {
          parkFocus(dom);
        }
      }
      liftCover(maskEl, this);
      maskEl.destroy();
      this.removeCls('w-masked');
    }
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
    get(frame.parentNode).mask().dom.style.setProperty('--w-mask-color', 'transparent');
  }
}

export function unmaskIframes(): void {
  for (const frame of document.querySelectorAll('iframe')) {
    get(frame.parentNode).unmask();
  }
}
