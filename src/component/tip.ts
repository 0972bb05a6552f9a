import { isObject } from '../core/lang';
import { Dova } from '../core/namespace';
import type { DovaElement } from '../dom/DovaElement';

/** Markup, or a config for the quick-tip manager. */
export type Tip = string | { text?: string; title?: string; [option: string]: unknown } | null;

/** The quick tips, as soon as the application has them. */
const quickTips = (): any => (Dova.quickTipsActive ? Dova.tip?.QuickTipManager : null);

/**
 * Gives an element its tip, in place of the former one; null takes it away. A text becomes an attribute: "data-qtip",
 * which quick tips read, or the browser's own "title" for any other type than "qtip".
 */
export function setTip(element: DovaElement, tip?: Tip, type = 'qtip'): void {
  const { dom } = element;
  const attribute = type === 'qtip' ? 'data-qtip' : 'title';
  const manager = quickTips();
  manager?.unregister(element);
  if (isObject(tip) && manager) {
    dom.removeAttribute(attribute);
    manager.register({ ...(tip as object), target: element });
    return;
  }
  const text = isObject(tip) ? (tip as { text?: string }).text : tip;
  if (text) {
    dom.setAttribute(attribute, text as string);
  } else {
    dom.removeAttribute(attribute);
  }
}

/** Keeps the tip of an element from covering what a click opens there. */
export function cancelTip(element: DovaElement): void {
  quickTips()?.getQuickTip()?.cancelShow(element);
}
