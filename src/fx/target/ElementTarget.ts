/*
 * Reads and writes the animated values of an element. Names in the two tables go through the
 * element's own methods, others through its styles. setAttr passes each value through setElVal, so
 * replacing that one method changes how steps are drawn.
 */
import { define } from '../../core/class/define';
import { id as makeId } from '../../core/lang';
import { getDom } from '../../dom/lookups';
import { Target, type Update, type ValueList } from './Target';

const readers: Record<string, (element: any) => number> = {
  x: (element) => element.getX(),
  y: (element) => element.getY(),
  width: (element) => element.getWidth(),
  height: (element) => element.getHeight(),
  scrollTop: (element) => element.getScrollTop(),
  scrollLeft: (element) => element.getScrollLeft(),
};

/**
 * Has the same names as the readers, so that a value is written in the terms it was read in.
 */
const writers: Record<string, (element: any, value: any) => void> = {
  x: (element, value) => element.setX(value),
  y: (element, value) => element.setY(value),
  width: (element, value) => element.setWidth(value),
  height: (element, value) => element.setHeight(value),
  scrollTop: (element, value) => element.setScrollTop(value),
  scrollLeft: (element, value) => element.setScrollLeft(value),
};

/** An element as the target of an animation. */
export class ElementTarget extends Target {
  static {
    define(this, 'Dova.fx.target.Element', { type: 'element' });
  }

  declare readonly type: string;

  override getId(): string {
    return makeId(getDom(this.target));
  }

  getElVal(element: any, name: string, value?: any): any {
    // A given 0 is kept, as only null and undefined fall through to the reader and then to the
    // style.
    return value ?? readers[name]?.(element) ?? element.getStyle(name);
  }

  setElVal(element: any, name: string, value: any): void {
    // The element may lose its node while the animation still runs; its steps are then ignored.
    if (!element.dom) {
      return;
    }
    const write = writers[name];
    if (write) {
      write(element, value);
    } else {
      element.setStyle(name, value);
    }
  }

  override getAttr(name: string, value?: any): ValueList {
    return [[this.target, this.getElVal(this.target, name, value)]];
  }

  override setAttr(updates: readonly Update[]): void {
    for (const { attrs } of updates) {
      for (const name of Object.keys(attrs)) {
        for (const [element, value] of attrs[name] as ValueList) {
          this.setElVal(element, name, value);
        }
      }
    }
  }

  override resolve(element: any, name: string, value: any): any {
    // Finds what a value amounts to by trying it out: width "50%" in a parent 400 wide reads back
    // as 200. The old inline value returns before the browser can paint, so the trial is not seen.
    const inline = element.getStyle(name, true);
    element.setStyle(name, value);
    const resolved = this.getElVal(element, name);
    element.setStyle(name, inline);
    return resolved;
  }
}
