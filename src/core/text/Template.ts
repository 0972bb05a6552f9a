import type { ElementLike } from '../../dom/lookups';
import { Base } from '../class/Base';
import { define } from '../class/define';
import { apply, isArray, isPlainObject } from '../lang';
import { Dova } from '../namespace';
import type { Scope } from './expressions';
import { compileTemplate, type Render } from './templateCompiler';
import { type ParseOptions, parseTemplate } from './templateParser';

export interface TemplateOptions {
  /** A colon in a slot is part of its name. */
  disableFormats?: boolean;
  /** Compiles at construction. */
  compiled?: boolean;
  /** The output is markup, so what formatters answer is encoded, but for that of the template's own members. */
  encodesFormats?: boolean;
  /** A slot whose path leads nowhere is an error. */
  strict?: boolean;
  /** Statements that run first and declare what the template's code uses. */
  definitions?: string;
  priority?: number;
  /** Takes the place of the text. */
  fn?: (out: unknown[], values: any, parent?: any) => void;
  [member: string]: any;
}

/** Markup with slots for values and formatters. */
export class Template extends Base {
  static {
    define(this, 'Dova.Template', {
      isTemplate: true,
      disableFormats: false,
      compiled: false,
      encodesFormats: false,
      strict: false,
      definitions: '',
    });
  }

  declare readonly isTemplate: true;
  declare html: string;
  declare disableFormats: boolean;
  declare compiled: boolean;
  declare encodesFormats: boolean;
  declare strict: boolean;
  declare definitions: string | string[];
  declare fn?: TemplateOptions['fn'];
  declare private render?: Render;

  /** Takes texts, or a list of them; the last may be an object of options and of members that the text calls. */
  override construct(...parts: any[]): void {
    const texts: string[] = [];
    for (const part of parts.flat()) {
      if (isPlainObject(part)) {
        apply(this, part);
      } else if (part != null) {
        texts.push(String(part));
      }
    }
    this.html = texts.join('');
    if (this.compiled) {
      this.compile();
    }
  }

  /** The template that a member of an object holds; a definition there is made into one, once. */
  static getTpl(owner: any, name: string): Template | undefined {
    const held = owner[name];
    if (!held || held.isTemplate) {
      return held;
    }
    const template = new (Dova.XTemplate as typeof Template)(...(isArray(held) ? held : [held]));
    // What a class holds serves all its instances.
    let holder = owner;
    while (!Object.hasOwn(holder, name) && Object.getPrototypeOf(holder)) {
      holder = Object.getPrototypeOf(holder);
    }
    Object.defineProperty(holder, name, {
      value: template,
      writable: true,
      configurable: true,
      enumerable: true,
    });
    return template;
  }

  getParseOptions(): ParseOptions {
    return { disableFormats: this.disableFormats, tags: false };
  }

  compile(): this {
    const definitions = isArray(this.definitions) ? this.definitions.join('\n') : this.definitions;
    this.render = compileTemplate(parseTemplate(this.html, this.getParseOptions()), definitions, this.strict);
    return this;
  }

  apply(values?: any, parent?: any): string {
    return this.applyOut(values, [], parent).join('');
  }

  applyTemplate(values?: any, parent?: any): string {
    return this.apply(values, parent);
  }

  /** Appends the output to a list. */
  applyOut<T extends unknown[]>(values: any, out: T, parent?: any): T {
    if (this.fn) {
      this.fn(out, values, parent);
      return out;
    }
    if (!this.render) {
      this.compile();
    }
    const scope: Scope = { values, parent, xindex: 1, xcount: 1, key: undefined, out, template: this };
    (this.render as Render)(scope);
    return out;
  }

  append(target: ElementLike, values?: any, returnElement?: boolean): any {
    return this.insert('beforeend', target, values, returnElement);
  }

  insertFirst(target: ElementLike, values?: any, returnElement?: boolean): any {
    return this.insert('afterbegin', target, values, returnElement);
  }

  insertBefore(target: ElementLike, values?: any, returnElement?: boolean): any {
    return this.insert('beforebegin', target, values, returnElement);
  }

  insertAfter(target: ElementLike, values?: any, returnElement?: boolean): any {
    return this.insert('afterend', target, values, returnElement);
  }

  /** Puts the output in place of the element's content. */
  overwrite(target: ElementLike, values?: any, returnElement?: boolean): any {
    const node = nodeOf(target);
    node.innerHTML = this.apply(values);
    return answer(node.firstElementChild, returnElement);
  }

  private insert(where: InsertPosition, target: ElementLike, values: any, returnElement?: boolean): any {
    const node = nodeOf(target);
    node.insertAdjacentHTML(where, this.apply(values));
    const added = {
      beforeend: node.lastElementChild,
      afterbegin: node.firstElementChild,
      beforebegin: node.previousElementSibling,
      afterend: node.nextElementSibling,
    };
    return answer(added[where], returnElement);
  }
}

function nodeOf(target: any): Element {
  return typeof target === 'string' ? (document.getElementById(target) as Element) : (target.dom ?? target);
}

const answer = (node: Element | null, asWrapper?: boolean) => (asWrapper && node ? Dova.get(node) : node);
