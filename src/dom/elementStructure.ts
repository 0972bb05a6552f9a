import { create } from '../core/class/define';
import {
  isArray,
  isFunction,
  isNumber,
  isObject,
  isPlainObject,
  isString,
  makeIdSelector,
} from '../core/lang';
import { DomHelper, type ElementSpec } from './DomHelper';
import type { DovaElement } from './DovaElement';
import { type ElementLike, fly, get, getDom } from './lookups';

export type ElementStructure = typeof elementStructure;

const isNode = (value: any) => !!value?.nodeType;
const answer = (node: any, asNode?: boolean) => (asNode ? node : node && get(node));

/** A node from a description. */
export function createElement(spec: any = {}, asNode?: boolean): any {
  if (spec.isElement) {
    return asNode ? spec.dom : spec;
  }
  if (isNode(spec)) {
    return answer(spec, asNode);
  }
  if (isString(spec)) {
    return document.createTextNode(spec);
  }
  const { tag = 'div', namespace, ...rest } = spec as ElementSpec;
  const node: any = namespace ? document.createElementNS(namespace, tag) : document.createElement(tag);
  const classes: string[] = [];
  for (const name of Object.keys(rest)) {
    const value = rest[name];
    switch (name) {
      case 'style':
        if (isString(value)) {
          node.setAttribute('style', value);
        } else {
          DomHelper.applyStyles(node, value);
        }
        break;
      case 'cls':
      case 'className':
        classes.push(...String(value ?? '').split(/\s+/));
        break;
      case 'classList':
        classes.push(...value);
        break;
      case 'text':
        node.textContent = value;
        break;
      case 'html':
        node.innerHTML = value;
        break;
      case 'hidden':
        if (value) {
          classes.push('w-hidden-display');
        }
        break;
      case 'cn':
      case 'children':
        for (const child of [value].flat()) {
          node.appendChild(createElement(child, true));
        }
        break;
      default:
        if (value != null) {
          node.setAttribute(name, value);
        }
    }
  }
  const names = classes.filter(Boolean);
  if (names.length) {
    node.setAttribute('class', names.join(' '));
  }
  return answer(node, asNode);
}

/**
 * Keeps keyboard focus on what holds it while its node is moved: the browser would else drop it. Another element has it
 * meanwhile, of which nobody hears.
 */
export function moveWithFocus(node: HTMLElement, parking: any, move: () => void): void {
  const active = document.activeElement as HTMLElement | null;
  const moves = active && active !== document.body && node.contains(active);
  if (!moves) {
    move();
    return;
  }
  const cached = fly(active, '_active');
  const parked = get(parking);
  const tabIndex = parked.dom.getAttribute('tabindex');
  cached.suspendFocusEvents();
  parked.suspendFocusEvents();
  parked.dom.setAttribute('tabindex', '-1');
  parked.dom.focus({ preventScroll: true });
  try {
    move();
  } finally {
    active.focus({ preventScroll: true });
    cached.resumeFocusEvents();
    parked.resumeFocusEvents();
    if (tabIndex === null) {
      parked.dom.removeAttribute('tabindex');
    } else {
      parked.dom.setAttribute('tabindex', tabIndex);
    }
  }
}

type Direction = 'parentNode' | 'nextSibling' | 'previousSibling';

function walk(start: any, direction: Direction, selector?: string, asNode?: boolean): any {
  for (let node = start; node; node = node[direction]) {
    if (node.nodeType === 1 && (!selector || node.matches(selector))) {
      return answer(node, asNode);
    }
  }
  return null;
}

/** Making, moving and finding nodes. */
export const elementStructure = {
  /** Appends a node, a list of them, or one made from a description. */
  appendChild(this: DovaElement, child: any, asNode?: boolean): any {
    if (isString(child) || isNode(child) || child?.isElement) {
      const node = getDom(child);
      this.dom.appendChild(node);
      return answer(node, asNode);
    }
    if (child?.length !== undefined) {
      const fragment = document.createDocumentFragment();
      for (const each of Array.from(child as ArrayLike<any>)) {
        fly(fragment, '_fragment').appendChild(each, true);
      }
      this.dom.appendChild(fragment);
      return asNode ? fragment : fly(fragment, '_fragment');
    }
    return this.createChild(child, null, asNode);
  },

  createChild(this: DovaElement, spec: any = {}, before?: any, asNode?: boolean): any {
    const node = before ? DomHelper.insertBefore(before, spec) : DomHelper.append(this.dom, spec);
    return answer(node, asNode);
  },

  insertFirst(this: DovaElement, spec: any, asNode?: boolean): any {
    if (isNode(spec) || spec?.dom) {
      const node = getDom(spec);
      this.dom.insertBefore(node, this.dom.firstChild);
      return answer(node, asNode);
    }
    return answer(DomHelper.insertFirst(this.dom, spec), asNode);
  },

  insertBefore(this: DovaElement, target: ElementLike): DovaElement {
    const node = getDom(target);
    node.parentNode.insertBefore(this.dom, node);
    return this;
  },

  insertAfter(this: DovaElement, target: ElementLike): DovaElement {
    const node = getDom(target);
    node.parentNode.insertBefore(this.dom, node.nextSibling);
    return this;
  },

  /** Puts nodes, or one from a description, beside this element. */
  insertSibling(this: DovaElement, what: any, where = 'before', asNode?: boolean): any {
    const { dom } = this;
    const after = where.toLowerCase() === 'after';
    const reference = after ? dom.nextSibling : dom;
    if (
      isArray(what) ||
      (!isString(what) && !isNode(what) && !what.dom && what.length !== undefined && !isPlainObject(what))
    ) {
      const fragment = document.createDocumentFragment();
      let result: any = null;
      for (const each of Array.from(what as ArrayLike<any>)) {
        result = fly(fragment, '_fragment').appendChild(each, isArray(what) ? asNode : asNode !== false);
      }
      dom.parentNode.insertBefore(fragment, reference);
      return result;
    }
    if (isNode(what) || what.dom) {
      const node = getDom(what);
      dom.parentNode.insertBefore(node, reference);
      return answer(node, asNode);
    }
    return answer(DomHelper[after ? 'insertAfter' : 'insertBefore'](dom, what), asNode);
  },

  insertHtml(this: DovaElement, position: string, markup: string, asWrapper?: boolean): any {
    const node = DomHelper.insertHtml(position, this.dom, markup);
    return asWrapper ? get(node) : node;
  },

  /** Puts a new element around this one, or around it within the new one's part that the selector names. */
  wrap(this: DovaElement, spec: any = { tag: 'div' }, asNode?: boolean, selector?: string): any {
    const { dom } = this;
    const wrapper = dom.parentNode ? DomHelper.insertBefore(dom, spec) : DomHelper.createDom(spec);
    const target = selector ? wrapper.querySelector(selector) : wrapper;
    moveWithFocus(dom, wrapper, () => target.appendChild(dom));
    return answer(wrapper, asNode);
  },

  /** Removes the parent and takes its place. */
  unwrap(this: DovaElement): DovaElement {
    const { dom } = this;
    const parent = dom.parentNode;
    if (!parent) {
      document.createDocumentFragment().appendChild(dom);
      return this;
    }
    const outer = parent.parentNode;
    moveWithFocus(dom, outer, () => {
      (outer ?? document.createDocumentFragment()).insertBefore(dom, outer ? parent : null);
      parent.remove?.();
    });
    return this;
  },

  boxWrap(this: DovaElement, cls = 'w-box'): any {
    const part = (name: string, child?: ElementSpec): ElementSpec => ({
      cls: `${cls}-${name}`,
      role: 'presentation',
      ...(child ? { cn: [child] } : {}),
    });
    const row = (name: string) => part(`${name}l`, part(`${name}r`, part(`${name}c`)));
    const outer = get(
      DomHelper.insertBefore(this.dom, { cls, role: 'presentation', cn: ['t', 'm', 'b'].map(row) }),
    );
    outer.dom.querySelector(`.${cls}-mc`).appendChild(this.dom);
    return outer;
  },

  /** A hidden element that lies over this one, to be dragged or animated in its place. */
  createProxy(this: DovaElement, config: any, renderTo?: ElementLike, matchBox?: boolean): any {
    const spec = isObject(config) ? config : { tag: 'div', role: 'presentation', cls: config };
    const proxy = get(renderTo ? DomHelper.append(renderTo, spec) : DomHelper.insertBefore(this.dom, spec));
    proxy.setVisibilityMode(2);
    if (matchBox !== false) {
      proxy.setBox(this.getBox());
    }
    proxy.hide();
    return proxy;
  },

  child(this: DovaElement, selector: string, asNode?: boolean): any {
    // Sees to it that the node has an id.
    get(this.dom);
    return this.selectNode(`${makeIdSelector(this.dom.id)} > ${selector}`, asNode ?? false);
  },

  down(this: DovaElement, selector: string, asNode?: boolean): any {
    return answer(this.dom.querySelector(selector), asNode);
  },

  up(this: DovaElement, selector?: string, limit?: any): any {
    return this.findParentNode(selector, limit, true);
  },

  parent(this: DovaElement, selector?: string, asNode?: boolean): any {
    return walk(this.dom.parentNode, 'parentNode', selector, asNode);
  },

  first(this: DovaElement, selector?: string, asNode?: boolean): any {
    return walk(this.dom.firstChild, 'nextSibling', selector, asNode);
  },

  last(this: DovaElement, selector?: string, asNode?: boolean): any {
    return walk(this.dom.lastChild, 'previousSibling', selector, asNode);
  },

  next(this: DovaElement, selector?: string, asNode?: boolean): any {
    return walk(this.dom.nextSibling, 'nextSibling', selector, asNode);
  },

  prev(this: DovaElement, selector?: string, asNode?: boolean): any {
    return walk(this.dom.previousSibling, 'previousSibling', selector, asNode);
  },

  /** The nearest match from this node upwards, within so many levels or below an element. */
  findParent(this: DovaElement, selector?: any, limit?: any, asWrapper?: boolean): any {
    const stop = isNumber(limit) || limit == null ? null : getDom(limit);
    let left = isNumber(limit) ? limit : stop ? Number.POSITIVE_INFINITY : 50;
    for (let node = this.dom; node?.nodeType === 1 && left > 0; node = node.parentNode, left--) {
      if (node === stop) {
        break;
      }
      if (fly(node, '_findParent').is(selector)) {
        return asWrapper ? get(node) : node;
      }
      if (node === document.documentElement) {
        break;
      }
    }
    return null;
  },

  findParentNode(this: DovaElement, selector?: any, limit?: any, asWrapper?: boolean): any {
    const parent = fly(this.dom.parentNode, '_findParentNode');
    return parent ? parent.findParent(selector, limit, asWrapper) : null;
  },

  /** The descendants that match, as one element for all of them. */
  select(this: DovaElement, selector: string, composite?: boolean): any {
    const nodes = this.query(selector);
    return create(composite ? 'Dova.dom.CompositeElement' : 'Dova.dom.CompositeElementLite', nodes);
  },

  query<T extends Element = HTMLElement>(this: DovaElement, selector: string): T[] {
    return Array.from(this.dom.querySelectorAll(selector));
  },

  /** The first descendant that matches: the bare node unless a wrapper is asked for by false. */
  selectNode(this: DovaElement, selector: string, asNode = true): any {
    return answer(this.dom.querySelector(selector), asNode);
  },

  is(this: DovaElement, selector?: string | ((node: any) => unknown)): boolean {
    const { dom } = this;
    if (!selector) {
      return true;
    }
    return dom.nodeType === 1 && (isFunction(selector) ? !!selector(dom) : dom.matches(selector));
  },

  contains(this: DovaElement, target: ElementLike): boolean {
    const node = getDom(target);
    return !!node && !!this.dom && this.dom.contains(node);
  },

  isAncestor(this: DovaElement, target: ElementLike): boolean {
    return this.contains(target);
  },

  getAttribute(this: DovaElement, name: string, namespace?: string): string | null {
    const { dom } = this;
    return namespace
      ? (dom.getAttributeNS(namespace, name) ?? dom.getAttribute(`${namespace}:${name}`))
      : dom.getAttribute(name);
  },

  /** Writes attributes; an absent value removes one. */
  set(this: DovaElement, attributes: Record<string, any>): DovaElement {
    for (const name of Object.keys(attributes)) {
      const value = attributes[name];
      if (name === 'style') {
        this.applyStyles(value);
      } else if (name === 'cls') {
        this.setCls(value);
      } else if (name === 'tabindex' && this.dom.hasAttribute('data-tabindex-counter')) {
        // Who has taken the tab stop out gives it back with this value.
        this.dom.setAttribute('data-tabindex-value', value ?? 'none');
      } else if (value == null) {
        this.dom.removeAttribute(name);
      } else {
        this.dom.setAttribute(name, value);
      }
    }
    return this;
  },

  getValue(this: DovaElement): string {
    return this.dom.value;
  },

  removeChild(this: DovaElement, child: any): DovaElement {
    this.dom.removeChild(getDom(child));
    return this;
  },
};
