/*
 * Spreads one animation over many elements by answering a pair for each; the inherited setAttr
 * then writes each value to its own element.
 */
import { define } from '../../core/class/define';
import { id as makeId } from '../../core/lang';
import { get } from '../../dom/lookups';
import { ElementTarget } from './ElementTarget';
import type { ValueList } from './Target';

/** Many elements as the target of one animation, each with its own values. */
export class CompositeTarget extends ElementTarget {
  static {
    define(this, 'Dova.fx.target.CompositeElement', { isComposite: true });
  }

  override getId(): string {
    // Kept on the composite, so that later targets for it answer the same id.
    this.target.id ??= makeId(null, 'dova-composite-');
    return this.target.id;
  }

  override getAttr(name: string, value?: any): ValueList {
    // Empty slots are skipped.
    return this.target.elements
      .filter(Boolean)
      .map(get)
      .map((element: any) => [element, this.getElVal(element, name, value)]);
  }
}
