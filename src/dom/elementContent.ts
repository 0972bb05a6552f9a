import { create } from '../core/class/define';
import { tell } from '../core/lang';
import type { DovaElement } from './DovaElement';
import { fly, get, getDom, takeOut } from './lookups';
import { recordOf } from './nodeRecords';

export type ElementContent = typeof elementContent;

const scripts = /<script([^>]*)>([\s\S]*?)<\/script\s*>/gi;
const attributeOf = (text: string, name: string) =>
  text.match(new RegExp(`\\b${name}\\s*=\\s*(["'])(.*?)\\1`, 'i'))?.[2];
/** How long scripts wait for their markup to come into the document. */
const waitLimit = 30_000;
/** Attributes that come from rendering and go with it. Others tell of the moment: selection, ARIA, saved tab stops. */
const renderedAttribute = /^(?:style|title|data-q\w*)$/;

function runScript(attributes: string, text: string, scope: any): void {
  const src = attributeOf(attributes, 'src');
  if (src) {
    const script = document.createElement('script');
    script.src = src;
    const type = attributeOf(attributes, 'type');
    if (type) {
      script.type = type;
    }
    document.head.append(script);
  } else if (text.trim()) {
    if (scope) {
      new Function(text).call(scope);
    } else {
      // biome-ignore lint/security/noGlobalEval: running the page's scripts is what the caller asked for.
      globalThis.eval(text);
    }
  }
}

/** What an element holds. */
export const elementContent = {
  /** Removes all children. */
  empty(this: DovaElement): DovaElement {
    const { dom } = this;
    while (dom.lastChild) {
      takeOut(dom.lastChild);
    }
    return this;
  },

  /** Replaces the content. With `loadScripts` the scripts in the markup run once it is in the document. */
  setHtml(
    this: DovaElement,
    markup: string | null | undefined,
    loadScripts?: boolean,
    callback?: (this: any) => void,
    scope?: any,
  ): DovaElement {
    const { dom } = this;
    if (!dom) {
      return this;
    }
    const html = markup ?? '';
    if (loadScripts !== true) {
      dom.innerHTML = html;
      tell(callback, this);
      return this;
    }
    const element = get(this);
    dom.innerHTML = `${html.replace(scripts, '')}<span role="presentation"></span>`;
    const marker = dom.lastChild;
    const start = Date.now();
    const timer = setInterval(() => {
      if (marker.isConnected) {
        clearInterval(timer);
        marker.remove();
        for (const [, attributes = '', text = ''] of html.matchAll(scripts)) {
          try {
            runScript(attributes, text, scope);
          } catch (error) {
            reportError(error);
          }
        }
        tell(callback, scope ?? element);
      } else if (marker.parentNode !== dom || element.dom !== dom || Date.now() - start > waitLimit) {
        clearInterval(timer);
      }
    }, 20);
    return this;
  },

  update(this: DovaElement, ...args: [any, boolean?, ((this: any) => void)?, any?]): DovaElement {
    return this.setHtml(...args);
  },

  /** Makes the content one text. */
  updateText(this: DovaElement, text: string | number | null | undefined): void {
    const { dom } = this;
    let node = dom?.firstChild;
    if (!dom) {
      return;
    }
    if (node?.nodeType !== 3 || node.nextSibling) {
      this.empty();
      node = document.createTextNode('');
      dom.appendChild(node);
    }
    node.data = text ?? '';
  },

  /** Makes the node equal to one that was rendered anew, changing only what differs. */
  syncContent(this: DovaElement, source: any): DovaElement {
    const { dom } = this;
    const from = getDom(source);
    for (const { name } of [...dom.attributes]) {
      if (renderedAttribute.test(name) && !from.hasAttribute(name)) {
        dom.removeAttribute(name);
      }
    }
    for (const { name, value } of from.attributes) {
      if (name !== 'id' && dom.getAttribute(name) !== value) {
        dom.setAttribute(name, value);
      }
    }
    syncChildren(dom, from);
    return this;
  },

  /** Removes texts of white space only, and joins those that follow each other. */
  clean(this: DovaElement, force?: boolean): DovaElement {
    const { dom } = this;
    const record = recordOf(dom);
    if (record.isCleaned && force !== true) {
      return this;
    }
    let index = 0;
    for (let node = dom.firstChild; node; ) {
      const next = node.nextSibling;
      if (node.nodeType === 3 && !/\S/.test(node.nodeValue)) {
        dom.removeChild(node);
      } else if (node.nodeType === 3 && next?.nodeType === 3) {
        const text = /\S/.test(next.nodeValue) ? next.nodeValue.trim() : '';
        const gap = text && /^\s/.test(next.nodeValue) && !/\s$/.test(node.nodeValue) ? ' ' : '';
        node.appendData(gap + text);
        dom.removeChild(next);
        continue;
      } else {
        if (node.nodeType === 1) {
          fly(node, '_clean').clean(force);
        }
        (node as { nodeIndex?: number }).nodeIndex = index++;
      }
      node = next;
    }
    record.isCleaned = true;
    return this;
  },

  clone(this: DovaElement, deep?: boolean, asNode?: boolean): any {
    const node = this.dom.cloneNode(deep);
    node.removeAttribute?.('id');
    return asNode ? node : get(node);
  },

  /** The loader that fills the element from an address. */
  getLoader(this: DovaElement): any {
    const record = recordOf(this.dom);
    record.loader ??= create('Dova.ElementLoader', { target: this });
    return record.loader;
  },

  load(this: DovaElement, options: object): DovaElement {
    this.getLoader().load(options);
    return this;
  },
};

function syncChildren(dom: any, from: any): void {
  const [own, theirs] = [dom.childNodes, from.childNodes];
  const sameKind = (index: number) =>
    own[index].nodeType === theirs[index].nodeType && own[index].tagName === theirs[index].tagName;
  if (own.length !== theirs.length || !Array.from(own, (_node, index) => sameKind(index)).every(Boolean)) {
    dom.innerHTML = from.innerHTML;
    return;
  }
  for (let i = 0; i < own.length; i++) {
    const [node, source] = [own[i], theirs[i]];
    if (node.nodeType !== 1) {
      if (node.data !== source.data) {
        node.data = source.data;
      }
    } else {
      const id = source.getAttribute('id');
      if (id && node.getAttribute('id') !== id) {
        node.setAttribute('id', id);
      }
      fly(node, '_syncContent').syncContent(source);
    }
  }
}
