import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { isFunction } from '../core/lang';
import type { Component } from './Component';

export interface AccessibleOptions {
  ariaRole: string;
  ariaLabel: string;
  /** A component that says it, by reference, or several. */
  ariaLabelledBy: string | string[] | ((this: Component) => string | string[]);
  ariaDescribedBy: string | string[] | ((this: Component) => string | string[]);
  ariaAttributes: Record<string, any> | null;
}

export interface Accessible {
  setAriaAttributes(attributes: Record<string, any> | null): this;
}

/** What assistive technology is told of a component. */
export class Accessible extends Base {
  static {
    define(this, 'Dova.mixin.Accessible', {
      mixinId: 'accessible',
      config: { ariaAttributes: null },
    });
  }

  /** The elements that references name, as ids for an attribute. */
  getAriaLabelEl(this: Component, references: any): string | null {
    if (isFunction(references)) {
      return references.call(this);
    }
    const holder = this.lookupReferenceHolder();
    const ids = ([references].flat() as string[])
      .map((reference) => holder?.lookupReference(reference)?.ariaEl?.id)
      .filter(Boolean);
    return ids.length ? ids.join(' ') : null;
  }

  /** Attributes of the component's own, and the elements that label and describe it. */
  getAriaAttributes(this: Component): Record<string, any> {
    return { ...this.ariaAttributes, ...this.getAriaReferences() };
  }

  /** The elements that label and describe the component, as attributes. */
  getAriaReferences(this: Component): Record<string, string> {
    const attributes: Record<string, string> = {};
    for (const [name, references] of [
      ['aria-labelledby', this.ariaLabelledBy],
      ['aria-describedby', this.ariaDescribedBy],
    ] as const) {
      const ids = references && this.getAriaLabelEl(references);
      if (ids) {
        attributes[name] = ids;
      }
    }
    return attributes;
  }
}
