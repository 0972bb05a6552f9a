import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { isArray } from '../core/lang';
import { DovaElement } from './DovaElement';
import { fly, get, getDom, removeNode } from './lookups';

/** Many nodes handled as one: element methods called here run for each of them. */
export class CompositeElementLite extends Base {
  static {
    define(this, 'Dova.dom.CompositeElementLite', {
      alternateClassName: 'Dova.CompositeElementLite',
      isComposite: true,
      isLite: true,
    });
  }

  declare readonly isComposite: true;
  declare readonly isLite: boolean;
  declare elements: any[];

  override construct(elements?: any, _root?: any): void {
    this.elements = [];
    this.add(elements);
  }

  /** Makes every element method callable on a class that has `invoke`. */
  static importElementMethods(target: { prototype: object } = CompositeElementLite): void {
    const { prototype } = DovaElement;
    for (const name in Object.getOwnPropertyDescriptors(prototype)) {
      const method = Object.getOwnPropertyDescriptor(prototype, name)?.value;
      if (typeof method === 'function' && !(name in target.prototype)) {
        Object.defineProperty(target.prototype, name, {
          value(this: CompositeElementLite, ...args: unknown[]) {
            return this.invoke(name, args);
          },
          writable: true,
          configurable: true,
        });
      }
    }
  }

  invoke(name: string, args: unknown[]): this {
    for (const item of this.elements) {
      this.getElement(item)?.[name](...args);
    }
    return this;
  }

  getElement(item: any): any {
    return fly(item, '_composite');
  }

  transformElement(item: any): any {
    return getDom(item);
  }

  getCount(): number {
    return this.elements.length;
  }

  item(index: number): any {
    const item = this.elements[index];
    return item ? this.getElement(item) : null;
  }

  first(): any {
    return this.item(0);
  }

  last(): any {
    return this.item(this.elements.length - 1);
  }

  indexOf(item: any): number {
    return this.elements.indexOf(this.transformElement(item));
  }

  contains(item: any): boolean {
    return this.indexOf(item) >= 0;
  }

  slice(start?: number, end?: number): any[] {
    return this.elements.slice(start, end);
  }

  add(elements: any): this {
    if (elements) {
      const list = isArray(elements)
        ? elements
        : elements.isComposite
          ? elements.elements
          : elements.nodeType || elements.dom
            ? [elements]
            : Array.from(elements);
      for (const each of list) {
        this.elements.push(this.transformElement(each));
      }
    }
    return this;
  }

  /** Replaces the elements, or those from an index on. */
  fill(elements: any, startIndex = 0): this {
    this.elements.length = startIndex;
    return this.add(elements);
  }

  insert(index: number, nodes: any): this {
    this.elements.splice(index, 0, ...Array.from([nodes].flat(), (node) => this.transformElement(node)));
    return this;
  }

  clear(removeDom?: boolean): void {
    if (removeDom) {
      this.elements.forEach((item) => {
        removeNode(item);
      });
    }
    this.elements = [];
  }

  removeElement(given: any, removeDom?: boolean): this {
    for (const each of [given].flat()) {
      const index = typeof each === 'number' ? each : this.indexOf(each);
      if (index >= 0) {
        const [item] = this.elements.splice(index, 1);
        if (removeDom) {
          removeNode(item);
        }
      }
    }
    return this;
  }

  /** Takes out the elements from one index to another, both included, and answers their nodes. */
  removeRange(from = 0, to = this.elements.length - 1, removeDom?: boolean): any[] {
    const removed = this.elements.splice(from, to - from + 1);
    if (removeDom) {
      removed.forEach((item) => {
        removeNode(item);
      });
    }
    return removed.map(getDom);
  }

  replaceElement(given: any, replacement: any, updateDom?: boolean): this {
    const index = typeof given === 'number' ? given : this.indexOf(given);
    if (index >= 0) {
      const old = getDom(this.elements[index]);
      this.elements[index] = this.transformElement(replacement);
      if (updateDom) {
        old.parentNode.replaceChild(getDom(replacement), old);
        removeNode(old);
      }
    }
    return this;
  }

  /** Calls the function with (element, composite, index) until it answers false. */
  each(fn: (element: any, composite: this, index: number) => unknown, scope?: any): this {
    this.elements.slice().every((item, index) => {
      const element = this.getElement(item);
      return fn.call(scope ?? element, element, this, index) !== false;
    });
    return this;
  }

  on(event: any, fn?: any, scope?: any, options?: any): this {
    for (const item of this.elements) {
      get(item).on(event, fn, scope, options);
    }
    return this;
  }

  addListener(...args: [any, any?, any?, any?]): this {
    return this.on(...args);
  }

  un(event: any, fn?: any, scope?: any): this {
    for (const item of this.elements) {
      get(item).un(event, fn, scope);
    }
    return this;
  }

  override destroy(): void {
    for (const item of this.elements) {
      get(item)?.destroy();
    }
    this.elements = [];
    super.destroy();
  }
}

/** The same with a wrapper kept for each node. */
export class CompositeElement extends CompositeElementLite {
  static {
    define(this, 'Dova.dom.CompositeElement', { alternateClassName: 'Dova.CompositeElement', isLite: false });
  }

  override getElement(item: any): any {
    return item;
  }

  override transformElement(item: any): any {
    return get(item);
  }
}

CompositeElementLite.importElementMethods();
