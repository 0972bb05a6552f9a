import type { Component } from '../component/Component';
import { asap } from '../core/timers';
import { GlobalEvents } from '../event/GlobalEvents';
import { innermost } from '../event/textKeys';
import type { DovaElement } from './DovaElement';
import { get, getDom } from './lookups';
import { recordOf } from './nodeRecords';

export type ElementTabOrder = typeof elementTabOrder;

export interface TabStopOptions {
  skipSelf?: boolean;
  skipChildren?: boolean;
  /** Leaves this element out, with all in it. */
  excludeRoot?: any;
  /** Finds those too that are out of the tab order already. */
  includeSaved?: boolean;
  includeHidden?: boolean;
}

const counterName = 'data-tabindex-counter';
const valueName = 'data-tabindex-value';
const focusableTags = new Set([
  'BUTTON',
  'IFRAME',
  'EMBED',
  'INPUT',
  'OBJECT',
  'SELECT',
  'SUMMARY',
  'TEXTAREA',
  'BODY',
]);
const tabbableTags = new Set(['BUTTON', 'IFRAME', 'INPUT', 'SELECT', 'SUMMARY', 'TEXTAREA']);
const isLink = ({ tagName, href }: any) => (tagName === 'A' || tagName === 'LINK') && !!href;

/** Tells visible nodes from hidden ones, asking once for each ancestor. */
class VisibilityScan {
  private readonly answers = new Map<Node, boolean>();

  isVisible(node: any): boolean {
    if (node?.nodeType !== 1) {
      return true;
    }
    let answer = this.answers.get(node);
    if (answer === undefined) {
      answer = this.isVisible(node.parentNode) && isShown(node);
      this.answers.set(node, answer);
    }
    return answer;
  }
}

function isShown(node: Element): boolean {
  const { display, visibility } = getComputedStyle(node);
  return display !== 'none' && visibility !== 'hidden' && !node.matches('.w-hidden-offsets,.w-hidden-clip');
}

/** Whether Tab stops at a node, visible or not. */
function takesTab(node: any): boolean {
  if (!node || node.disabled) {
    return false;
  }
  const index = node.getAttribute?.('tabindex');
  const hasIndex = index !== null && index !== undefined;
  const natural = isLink(node) || node.contentEditable === 'true' || tabbableTags.has(node.tagName);
  return natural ? !hasIndex || Number(index) >= 0 : hasIndex && Number(index) >= 0;
}

/** Whether a cover over an element lies over a node, too: what floats lies above the covers of all around it. */
export function isCoveredWith(owner: Element, node: Element): boolean {
  const layer = node.closest('.w-layer, .w-fixed-layer');
  return owner.contains(node) && (!layer || layer.contains(owner));
}

/** Focus, and the stops of the Tab key. */
export const elementTabOrder = {
  isFocusable(this: DovaElement): boolean {
    const { dom } = this;
    if (!dom || dom.disabled || dom.nodeType !== 1) {
      return false;
    }
    const takesFocus =
      focusableTags.has(dom.tagName) ||
      isLink(dom) ||
      dom.hasAttribute('tabindex') ||
      dom.contentEditable === 'true';
    return takesFocus && this.isVisible(true);
  },

  isTabbable(this: DovaElement, includeHidden?: boolean): boolean {
    const { dom, component } = this;
    return (
      takesTab(dom) &&
      (!!includeHidden ||
        (this.isVisible(true) && (component as Component | null)?.isVisible(true) !== false))
    );
  },

  isInputField(this: DovaElement): boolean {
    const { tagName, type, contentEditable } = innermost(this.dom);
    return (
      ((tagName === 'INPUT' || tagName === 'TEXTAREA') && type !== 'button') ||
      contentEditable === '' ||
      contentEditable === 'true'
    );
  },

  /** The tab stops in the element, in the order of the document. */
  findTabbableElements(this: DovaElement, options: TabStopOptions = {}): HTMLElement[] {
    const { skipSelf, skipChildren, includeSaved, includeHidden } = options;
    const { dom } = this;
    const excluded = getDom(options.excludeRoot);
    if (!dom || excluded?.contains(dom)) {
      return [];
    }
    const scan = new VisibilityScan();
    const counts = (node: any) =>
      (includeSaved && node.hasAttribute?.(counterName)) ||
      (takesTab(node) && (!!includeHidden || scan.isVisible(node)));
    const found = !skipSelf && counts(dom) ? [dom] : [];
    if (!skipChildren) {
      for (const node of dom.querySelectorAll((this.self as typeof DovaElement).tabbableSelector)) {
        if (!excluded?.contains(node) && counts(node)) {
          found.push(node);
        }
      }
    }
    return found;
  },

  /**
   * Takes the element and its content out of the tab order, but nothing that floats in it. Others may do so too: each
   * gives back what it took.
   */
  saveTabbableState(this: DovaElement, options: TabStopOptions = {}): HTMLElement[] {
    const nodes = this.findTabbableElements({
      ...options,
      includeSaved: options.includeSaved ?? true,
    }).filter((node) => isCoveredWith(this.dom, node));
    for (const node of nodes) {
      const count = Number(node.getAttribute(counterName)) || 0;
      if (count > 0 && options.includeSaved === false) {
        // The element was made a stop anew by code that didn't know of its being taken out.
        node.setAttribute(valueName, node.getAttribute('tabindex') ?? 'none');
        node.setAttribute('tabindex', '-1');
      } else if (count > 0) {
        node.setAttribute(counterName, String(count + 1));
      } else {
        node.setAttribute(valueName, node.getAttribute('tabindex') ?? 'none');
        node.setAttribute('tabindex', '-1');
        node.setAttribute(counterName, '1');
      }
    }
    return nodes;
  },

  /** Undoes one save. Answers the nodes that are tab stops again. */
  restoreTabbableState(this: DovaElement, skipSelf?: boolean, skipChildren?: boolean): HTMLElement[] {
    const { dom } = this;
    if (!dom) {
      return [];
    }
    const nodes: HTMLElement[] = skipChildren
      ? []
      : [...dom.querySelectorAll(`[${counterName}]`)].filter((node) => isCoveredWith(dom, node));
    if (!skipSelf && dom.nodeType === 1) {
      nodes.unshift(dom);
    }
    const restored: HTMLElement[] = [];
    for (const node of nodes) {
      const count = Number(node.getAttribute(counterName));
      const value = node.getAttribute(valueName);
      if (count > 1) {
        node.setAttribute(counterName, String(count - 1));
      } else if (count && value !== null) {
        if (value === 'none') {
          node.removeAttribute('tabindex');
        } else {
          node.setAttribute('tabindex', value);
        }
        node.removeAttribute(counterName);
        node.removeAttribute(valueName);
        restored.push(node);
      }
    }
    return restored;
  },

  /** Focuses the element, or the node given, after the delay. The page shows it then, unless it is to stay as it is. */
  focus(this: DovaElement, delay?: number | null, node?: any, preventScroll = false): DovaElement {
    const target = getDom(node) ?? this.dom;
    if (Number(delay)) {
      setTimeout(() => {
        if (this.dom) {
          this.focus(null, target, preventScroll);
        }
      }, Number(delay));
    } else if (target) {
      GlobalEvents.fireEvent('beforefocus', target);
      target.focus?.({ preventScroll });
    }
    return this;
  },

  blur(this: DovaElement): DovaElement {
    this.dom?.blur?.();
    return this;
  },

  asyncFocus(this: DovaElement): void {
    asap(() => this.focus());
  },

  suspendFocusEvents(this: DovaElement): void {
    recordOf(this.dom).isFocusSuspended = true;
  },

  resumeFocusEvents(this: DovaElement): void {
    recordOf(this.dom).isFocusSuspended = false;
  },

  isFocusSuspended(this: DovaElement): boolean {
    return !!this.getData(true)?.isFocusSuspended;
  },

  /** Old browsers could send all mouse events to one node. */
  setCapture(this: DovaElement): void {},
};

const runnable = [
  'a[href]',
  'button',
  'input:is([type=button], [type=checkbox], [type=file], [type=radio], [type=submit])',
  'summary',
  ...['button', 'checkbox', 'link', 'menuitem', 'menuitemcheckbox', 'radio', 'switch'].map(
    (role) => `[role=${role}]`,
  ),
].join();

/** Whether Enter or Space runs or changes something in a node: whoever presses them elsewhere mustn't be led there. */
export const isRunByKeys = (node: any): boolean => !!node?.matches?.(runnable);

/** Keeps the focus in a part of the page where keys run nothing, until it goes on from there. */
export function parkFocus(node: HTMLElement): void {
  if (!node.hasAttribute('tabindex')) {
    node.tabIndex = -1;
    // There is nothing to be done here, so nothing is to be pointed out.
    node.style.outline = 'none';
    const leave = () => {
      node.style.outline = '';
      if (node.tabIndex < 0) {
        node.removeAttribute('tabindex');
      }
    };
    node.addEventListener('blur', leave, { once: true });
  }
  node.focus({ preventScroll: true });
}

/** The document's focused node, or its wrapper. */
export function getActiveElement(asWrapper?: boolean): any {
  const node = document.activeElement ?? document.body;
  return asWrapper ? get(node) : node;
}
