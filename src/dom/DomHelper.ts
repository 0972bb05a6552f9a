import { isArray, isString } from '../core/lang';
import { utility } from '../core/registry';
import { addUnits, normalize, parseStyles } from './elementStyles';
import { type ElementLike, get, getDom } from './lookups';

/** A node described: tag, classes, attributes, content. */
export type ElementSpec = Record<string, any>;

/** Members of a description that are no attributes. */
const special = new Set([
  'tag',
  'cls',
  'className',
  'children',
  'cn',
  'html',
  'style',
  'tpl',
  'tplData',
  'text',
  'hidden',
]);
const emptyTags = /^(?:area|base|br|col|embed|hr|img|input|link|meta|source|track|wbr)$/i;
const quotable: Record<string, string> = { '"': '&quot;', '<': '&lt;', '>': '&gt;' };

/** Callers may have encoded values already, so ampersands stay; what would end the attribute doesn't. */
const attributeValue = (value: unknown) =>
  String(value).replace(/["<>]/g, (character) => quotable[character] as string);

type Position = 'beforebegin' | 'afterbegin' | 'beforeend' | 'afterend';

function inserted(position: Position, node: any): any {
  return {
    beforebegin: node.previousSibling,
    afterbegin: node.firstChild,
    beforeend: node.lastChild,
    afterend: node.nextSibling,
  }[position];
}

/** Turns descriptions of nodes into markup, and markup into nodes. */
export const DomHelper = utility(
  'Dova.dom.Helper',
  {
    markup: (spec: ElementSpec | string): string =>
      isString(spec) ? spec : DomHelper.generateMarkup(spec, []).join(''),

    /** Appends the markup of a description, or of several, to a list. */
    generateMarkup(spec: any, out: string[]): string[] {
      if (isArray(spec)) {
        for (const each of spec) {
          DomHelper.generateMarkup(each, out);
        }
        return out;
      }
      if (spec == null || typeof spec !== 'object') {
        out.push(spec == null ? '' : String(spec));
        return out;
      }
      const { tag = 'div', cls = spec.className, style, children = spec.cn, html, tpl, tplData } = spec;
      out.push('<', tag);
      for (const name in spec) {
        const value = spec[name];
        if (value != null && !special.has(name) && typeof value !== 'function') {
          out.push(' ', name, '="', attributeValue(value), '"');
        }
      }
      if (cls) {
        out.push(' class="', attributeValue(isArray(cls) ? cls.join(' ') : cls), '"');
      }
      if (style) {
        out.push(' style="', attributeValue(isString(style) ? style : DomHelper.generateStyles(style)), '"');
      }
      out.push('>');
      if (!emptyTags.test(tag)) {
        if (tpl) {
          tpl.applyOut(tplData, out);
        }
        if (html != null) {
          out.push(html);
        }
        if (children) {
          DomHelper.generateMarkup(children, out);
        }
        out.push('</', tag, '>');
      }
      return out;
    },

    /** Styles as a text, or appended to a list. */
    generateStyles(styles: Record<string, any>, out?: string[], encode?: boolean): any {
      const list = out ?? [];
      for (const name in styles) {
        const value = styles[name];
        if (value != null && value !== '') {
          const property = name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
          list.push(property, ':', encode ? attributeValue(value) : String(value), ';');
        }
      }
      return out ?? list.join('');
    },

    applyStyles(target: any, given: any): void {
      const styles = typeof given === 'function' ? given() : given;
      const { style } = getDom(target);
      for (const [name, value] of Object.entries(isString(styles) ? parseStyles(styles) : (styles ?? {}))) {
        style[normalize(name)] = addUnits(value);
      }
    },

    insertHtml(position: string, target: ElementLike, markup: string): any {
      const node = getDom(target);
      const where = position.toLowerCase() as Position;
      if (node.insertAdjacentHTML) {
        node.insertAdjacentHTML(where, markup);
      } else {
        // Document fragments and texts take no markup themselves.
        const template = document.createElement('template');
        template.innerHTML = markup;
        const places = {
          beforebegin: [node.parentNode, node],
          afterbegin: [node, node.firstChild],
          beforeend: [node, null],
          afterend: [node.parentNode, node.nextSibling],
        };
        const [parent, before] = places[where];
        parent.insertBefore(template.content, before);
      }
      return inserted(where, node);
    },

    append: (target: ElementLike, spec: any, asWrapper?: boolean): any =>
      insert('beforeend', target, spec, asWrapper),
    insertFirst: (target: ElementLike, spec: any, asWrapper?: boolean): any =>
      insert('afterbegin', target, spec, asWrapper),
    insertBefore: (target: ElementLike, spec: any, asWrapper?: boolean): any =>
      insert('beforebegin', target, spec, asWrapper),
    insertAfter: (target: ElementLike, spec: any, asWrapper?: boolean): any =>
      insert('afterend', target, spec, asWrapper),

    overwrite(target: ElementLike, spec: any, asWrapper?: boolean): any {
      const node = getDom(target);
      const child = make(spec, (markup) => {
        node.innerHTML = markup;
        return node.firstChild;
      });
      return asWrapper ? get(child) : child;
    },

    createDom: (spec: any, parent?: any): any => {
      const template = document.createElement('template');
      const node = make(spec, (markup) => {
        template.innerHTML = markup;
        return template.content.firstChild;
      });
      if (parent && node) {
        getDom(parent).appendChild(node);
      }
      return node;
    },
  },
  'Dova.DomHelper',
);

function insert(position: Position, target: ElementLike, spec: any, asWrapper?: boolean): any {
  const node = make(spec, (markup) => DomHelper.insertHtml(position, target, markup));
  return asWrapper ? get(node) : node;
}

/** Has a node written, and gives it its styles afterwards: the page's policy may forbid them in markup. */
function make(spec: any, write: (markup: string) => any): any {
  if (!spec?.style || isString(spec)) {
    return write(DomHelper.markup(spec));
  }
  const { style, ...more } = spec;
  const node = write(DomHelper.markup(more));
  node.style.cssText = isString(style) ? style : DomHelper.generateStyles(style);
  return node;
}
