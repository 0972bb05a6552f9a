/*
 * Changes the CSS classes, inline styles and theme look of a component, and answers which elements
 * play which part. The class and style methods work on `el` once that is a real element and on
 * `protoEl` before. A look is a class built from `baseCls` and `ui`, and `uiCls` lists the state
 * names that get extra classes in that look. `setUI` swaps the whole set, while `addClsWithUI` and
 * `removeClsWithUI` change single names through `changeUIClasses`. Class names are built from the
 * current `ui`, so old ones must be taken off before `ui` changes.
 */
import { Dova } from '../../core/namespace';
import { XTemplate } from '../../core/text/XTemplate';
import type { DovaElement } from '../../dom/DovaElement';
import type { Component, ComponentOptions } from '../Component';

interface State {
  /** The look that the element shows. */
  activeUI?: string | null;
}

export type Styling = typeof styling & State;

/**
 * Corners, edges and centre of a frame. Child elements with another `frame` value, or with none,
 * are passed over by `eachFramePart`.
 */
const frameParts = new Set(['tl', 'tc', 'tr', 'ml', 'mc', 'mr', 'bl', 'bc', 'br']);

/** Classes, styles and looks; until the component is rendered its stand-in takes them. */
export const styling = {
  addCls(this: Component, ...names: any[]): any {
    const target = (this.el?.isElement ? this.el : this.protoEl) as DovaElement;
    for (const each of names) {
      target?.addCls(each);
    }
    return this;
  },

  removeCls(this: Component, ...names: any[]): any {
    const target = (this.el?.isElement ? this.el : this.protoEl) as DovaElement;
    for (const each of names) {
      target?.removeCls(each);
    }
    return this;
  },

  hasCls(this: Component, name: string): boolean {
    return !!((this.el?.isElement ? this.el : this.protoEl) as DovaElement)?.hasCls(name);
  },

  // Without `state` the class is flipped, since the default is worked out from `hasCls` at the
  // call; an explicit true or false forces the outcome.
  toggleCls(this: Component, name: string, state = !this.hasCls(name)): any {
    return state ? this.addCls(name) : this.removeCls(name);
  },

  setStyle(this: Component, name: any, value?: any): any {
    ((this.el?.isElement ? this.el : this.protoEl) as DovaElement)?.setStyle(name, value);
    return this;
  },

  // Answers the former value, not the component, so it can't be chained. Before rendering the
  // value is only stored.
  setUserCls(this: Component, cls: ComponentOptions['userCls']): ComponentOptions['userCls'] {
    const { userCls } = this;
    if (cls !== userCls) {
      this.userCls = cls;
      if (this.rendered) {
        this.el.replaceCls(userCls, cls);
      }
    }
    return userCls;
  },

  getUserCls(this: Component): ComponentOptions['userCls'] {
    return this.userCls;
  },

  addOverCls(this: Component): void {
    if (!this.disabled) {
      this.el.addCls(this.overCls);
    }
  },

  // Unlike adding, this doesn't look at `disabled`, so a component that is disabled while it has
  // the class can still lose it.
  removeOverCls(this: Component): void {
    this.el.removeCls(this.overCls);
  },

  // ---- Looks

  /** Gives the component another look of its theme, by name. */
  setUI(this: Component, ui: string): void {
    const { activeUI } = this;
    if (ui === activeUI || this.destroyed) {
      return;
    }
    // This array stays intact below, because `changeUIClasses` puts a new one in `uiCls` instead
    // of changing the old. That is how the same names can be added again under the new look.
    const names = this.uiCls;
    if (activeUI) {
      // Must run while `this.ui` is still the old look, as both calls build the class names to
      // remove from it.
      this.removeCls(this.removeClsWithUI(names, true));
      this.removeUIFromElement();
    } else if (names.length) {
      // The names were only noted so far, with no classes made. Unless the list is emptied,
      // `addClsWithUI` would take them as present and skip them.
      this.uiCls = [];
    }
    if (ui !== this.ui) {
      this.ui = ui;
    }
    this.activeUI = ui;
    this.addUIToElement();
    if (names.length) {
      this.addCls(this.addClsWithUI(names, true));
    }
    if (this.rendered) {
      this.updateLayout();
    }
  },

  /** Adds classes in the forms that the look has for them. With `skip` they are only answered. */
  addClsWithUI(this: Component, classes: string | readonly string[], skip?: boolean): string[] {
    return changeUIClasses(this, classes, skip, true);
  },

  removeClsWithUI(this: Component, classes: string | readonly string[], skip?: boolean): string[] {
    return changeUIClasses(this, classes, skip, false);
  },

  hasUICls(this: Component, name: string): boolean {
    return this.uiCls.includes(name);
  },

  // Touches only the frame parts; the classes for the main element are returned, and the caller
  // adds them.
  addUIClsToElement(this: Component, name: string): string[] {
    eachFramePart(this, (element, part) => element.addCls(`${this.baseCls}-${this.ui}-${name}-${part}`));
    return formsOf(this, name);
  },

  removeUIClsFromElement(this: Component, name: string): string[] {
    eachFramePart(this, (element, part) => element.removeCls(`${this.baseCls}-${this.ui}-${name}-${part}`));
    return formsOf(this, name);
  },

  addUIToElement(this: Component): void {
    this.addCls(`${this.baseCls}-${this.ui}`);
    eachFramePart(this, (element, part) => element.addCls(`${this.baseCls}-${this.ui}-${part}`));
  },

  removeUIFromElement(this: Component): void {
    this.removeCls(`${this.baseCls}-${this.ui}`);
    eachFramePart(this, (element, part) => element.removeCls(`${this.baseCls}-${this.ui}-${part}`));
  },

  getTdType(this: Component): string {
    return this.wtype;
  },

  // For a `wtype` of `button` and a `ui` of `default` this gives `w-button-default-cell`.
  getTdCls(this: Component): string {
    return `w-${this.getTdType()}-${this.ui}-cell`;
  },

  // ---- Templates and elements

  getTpl(this: Component, name: string): any {
    return XTemplate.getTpl(this, name);
  },

  lookupTpl(this: Component, name: string): any {
    return this.getTpl(name);
  },

  getEl(this: Component): DovaElement {
    return this.el;
  },

  /** The element that holds the content. */
  getTargetEl(this: Component): DovaElement {
    return this.frameBody ?? this.el;
  },

  getOverflowEl(this: Component): DovaElement | null {
    return this.getTargetEl();
  },

  getContentTarget(this: Component): DovaElement {
    return this.el;
  },

  getActionEl(this: Component): DovaElement {
    return this.el;
  },

  getDragEl(this: Component): DovaElement {
    return this.el;
  },
};

/**
 * With `baseCls` `w-btn`, `ui` `small` and the name `over` the forms are `w-over`, `w-btn-over`
 * and `w-btn-small-over`.
 */
const formsOf = ({ baseCls, ui }: Component, name: string) => [
  `w-${name}`,
  `${baseCls}-${name}`,
  `${baseCls}-${ui}-${name}`,
];

/**
 * Updates `uiCls` and answers the classes that go with the names that really changed. Without an
 * active look only the names are kept and the answer is empty; `setUI` makes the classes later.
 */
function changeUIClasses(
  component: Component,
  classes: string | readonly string[],
  skip: boolean | undefined,
  adds: boolean,
): string[] {
  const held = [...component.uiCls];
  const changed: string[] = [];
  for (const name of typeof classes === 'string' ? classes.split(/\s+/) : classes) {
    const index = held.indexOf(name);
    // Skips empty names, names to add that are held already, and names to remove that aren't held.
    // If `over` is held, adding `over focus` changes only `focus`.
    if (!name || index >= 0 === adds) {
      continue;
    }
    if (adds) {
      held.push(name);
    } else {
      held.splice(index, 1);
    }
    if (component.activeUI) {
      changed.push(...(adds ? component.addUIClsToElement(name) : component.removeUIClsFromElement(name)));
    }
  }
  component.uiCls = held;
  if (skip !== true && component.activeUI) {
    if (adds) {
      component.addCls(changed);
    } else {
      component.removeCls(changed);
    }
  }
  return changed;
}

/**
 * Does nothing unless the component is rendered with a frame in a browser without rounded corners,
 * where the frame is made of separate elements.
 */
function eachFramePart(component: Component, call: (element: any, part: string) => void): void {
  if (component.rendered && component.frameSize && !Dova.supports.CSS3BorderRadius) {
    for (const { name, frame } of Object.values(component.getChildEls()) as any[]) {
      const part = (component as any)[name];
      if (frameParts.has(frame) && part) {
        call(part, frame);
      }
    }
  }
}
