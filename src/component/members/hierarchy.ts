/*
 * Finds a component's relatives and keeps its links right as it enters and leaves containers. The
 * ways up follow `getRefOwner` from owner to owner, except where only containers count; the ways
 * sideways go through the items of `ownerCt`. `onAdded` sets that link before anything else, and
 * `onRemoved` clears it at the end, so listeners to both events can still use it.
 */
import type { Container } from '../../container/Container';
import { isFunction, isNumber, isString } from '../../core/lang';
import { getActiveElement } from '../../dom/elementTabOrder';
import { GlobalEvents } from '../../event/GlobalEvents';
import type { Component } from '../Component';
import { ComponentManager } from '../ComponentManager';
import { ComponentQuery } from '../ComponentQuery';

interface State {
  /** Set while the element moves from one place of the document to another. */
  isLayoutMoving?: boolean;
  isContainer?: boolean;
  getRefItems?(deep?: boolean): any[];
}

export type Hierarchy = typeof hierarchy & State;

/**
 * Anything but a string is taken for the component itself and compared by identity.
 */
const matches = (component: any, selector: any): boolean =>
  isString(selector) ? ComponentQuery.is(component, selector) : component === selector;

/** The component's relatives. */
export const hierarchy = {
  /**
   * The owner: the container, else the component that has this one as a part, else the one that it floats for. While
   * a container makes an item, the item knows it already.
   */
  getRefOwner(this: Component): any {
    return this.ownerCt ?? this.ownerCmp ?? this.floatParent ?? this.$initParent ?? null;
  },

  getBubbleTarget(this: Component): any {
    return this.getRefOwner();
  },

  is(this: Component, selector: string): boolean {
    return ComponentQuery.is(this, selector);
  },

  // Begins with the owner, not with the component. A numeric limit counts the owners to try: with
  // 2, the second is still tested and the third is not. A limit of 0 is never reached, so it
  // limits nothing. Another limit is a selector or component, which is itself tested before the
  // search ends there.
  up(this: Component, selector?: any, limit?: any): any {
    let steps = 0;
    for (let owner = this.getRefOwner(); owner; owner = owner.getRefOwner?.()) {
      // A destroyed owner ends the search, even if one further up would match.
      if (owner.destroyed) {
        return undefined;
      }
      if (!selector || matches(owner, selector)) {
        return owner;
      }
      steps++;
      if (isNumber(limit) ? steps === limit : limit && matches(owner, limit)) {
        return undefined;
      }
    }
    return undefined;
  },

  // Gives the ancestor itself or null, not a boolean.
  isDescendantOf(this: Component, ancestor: any): any {
    return this.findParentBy((owner: any) => owner === ancestor);
  },

  isAncestor(this: Component, component: Component | null | undefined): boolean {
    for (let owner = component?.getRefOwner?.(); owner; owner = owner.getRefOwner?.()) {
      if (owner === this) {
        return true;
      }
    }
    return false;
  },

  // Follows `ownerCt` alone, so unlike `isDescendantOf` it doesn't count what floats for a
  // component or is a part of one. For anything but a container the answer is false.
  isDescendant(this: Component, container: Component): boolean {
    for (let owner = container?.isContainer ? this.ownerCt : null; owner; owner = owner.ownerCt) {
      if (owner === container) {
        return true;
      }
    }
    return false;
  },

  // Ends with null when no owner passes, where `up` gives undefined.
  findParentBy(this: Component, fn: (owner: any, component: any) => unknown): any {
    for (let owner = this.getRefOwner(); owner; owner = owner.getRefOwner?.()) {
      if (fn(owner, this)) {
        return owner;
      }
    }
    return null;
  },

  // A class is compared with `self` by identity; anything else is a selector for `up`.
  findParentByType(this: Component, type: any): any {
    return isFunction(type) ? this.findParentBy(({ self }: any) => self === type) : this.up(type);
  },

  // Begins with the component itself and ends when the function returns false. Without a scope,
  // the function runs on each target in turn; given `args` take the place of the target as its
  // argument.
  bubble(this: Component, fn: (...args: any[]) => unknown, scope?: any, args?: any[]): any {
    for (let target: any = this; target; target = target.getBubbleTarget?.()) {
      if (fn.apply(scope ?? target, args ?? [target]) === false) {
        break;
      }
    }
    return this;
  },

  /** Whether an event's target, an element or a node belongs to the component or to one below it. */
  owns(this: Component, target: any): boolean {
    const component = ComponentManager.fromElement(target.isEvent ? target.target : target);
    return component === this || (!!component && this.isAncestor(component));
  },

  nextSibling(this: Component, selector?: string): any {
    return sibling(this, 1, selector);
  },

  previousSibling(this: Component, selector?: string): any {
    return sibling(this, -1, selector);
  },

  next(this: Component, selector?: string): any {
    return this.nextSibling(selector);
  },

  prev(this: Component, selector?: string): any {
    return this.previousSibling(selector);
  },

  // Searches onwards in the order of the tree: later siblings, each followed by what is below it,
  // then the same from the owner on. The component's own items are left out, and so is the owner
  // itself, as it comes before them.
  nextNode(this: Component, selector?: string, includeSelf?: boolean): any {
    if (includeSelf && this.is(selector as string)) {
      return this;
    }
    const { ownerCt } = this;
    const items = ownerCt?.items?.items ?? [];
    for (const item of items.slice(items.indexOf(this) + 1)) {
      const found = item.is(selector) ? item : item.down?.(selector);
      if (found) {
        return found;
      }
    }
    return ownerCt?.nextNode(selector) ?? null;
  },

  previousNode(this: Component, selector?: string, includeSelf?: boolean): any {
    if (includeSelf && this.is(selector as string)) {
      return this;
    }
    const { ownerCt } = this;
    const items = ownerCt?.items?.items ?? [];
    for (const item of items.slice(0, items.indexOf(this)).reverse()) {
      // Going backwards, what is below a sibling comes before the sibling itself, and the last
      // match there is the nearest. With items a1 and a2 in A, the order is a2, a1, A.
      const found = item.query?.(selector ?? '*').at(-1) ?? (item.is(selector) ? item : null);
      if (found) {
        return found;
      }
    }
    return ownerCt?.previousNode(selector) ?? null;
  },

  getWType(this: Component): string {
    return this.wtype;
  },

  getWTypes(this: Component): string {
    return this.wtypesChain.join('/');
  },

  isWType(this: Component, wtype: string, shallow?: boolean): boolean {
    return shallow ? this.wtypes.includes(wtype) : !!this.wtypesMap[wtype];
  },

  // ---- Coming and going

  onAdded(this: Component, container: Container, position?: number, instanced?: boolean): void {
    // Set first, so that listeners to `added` already find the new owner through `getRefOwner`.
    this.ownerCt = container;
    this.onInheritedAdd(this, instanced);
    if (this.hasListeners.added) {
      this.fireEvent('added', this, container, position);
    }
    this.fireHierarchyEvent('added');
    if (this.reference) {
      ComponentManager.markReferencesDirty();
    }
    if (this.rendered) {
      this.rebind();
      if (this.disabled) {
        // The cover of the former owner may have done for both.
        this.coverDisabled();
      }
    }
  },

  onRemoved(this: Component, destroying?: boolean): void {
    // Focus within the component is passed on while it still has its owner. In a mere move of the
    // element, marked by `isLayoutMoving`, it is left alone.
    if (!this.isLayoutMoving && this.el?.dom && this.el.contains(getActiveElement())) {
      this.passFocusOn();
    }
    if (GlobalEvents.hasListeners.removed) {
      GlobalEvents.fireEvent('removed', this);
    }
    if (this.hasListeners.removed) {
      this.fireEvent('removed', this, this.ownerCt);
    }
    if (!destroying) {
      this.removeBindings();
    }
    this.dropReference();
    this.onInheritedRemove(destroying);
    // The links go last, as listeners to `removed` get the owner that is being left.
    this.ownerCt = null;
    this.ownerLayout = null;
  },

  // Flags are set to true or left alone, so a component can't switch off here what the state
  // already holds. `modelValidation` differs: any value but undefined is written, even false.
  initInheritedState(this: Component, state: any, inner?: any): void {
    if (this.hidden) {
      state.hidden = true;
    }
    if (this.collapseImmune) {
      state.collapseImmune = true;
    }
    if (this.modelValidation !== undefined) {
      state.modelValidation = this.modelValidation;
    }
    if (this.savedDisabled) {
      state.disabled = true;
    }
    if (this.disabled && this.maskOnDisable) {
      state.disableMask = true;
    }
    if (this.masked) {
      state.masked = true;
    }
    this.componentLayout?.initInheritedState?.(state, inner);
  },
};

/**
 * Walks from the component's place in steps of 1 or -1: from index 2, -1 tries 1 and then 0.
 * Without an owner the list is empty, and the result is null.
 */
function sibling(component: any, step: 1 | -1, selector?: string): any {
  const items = component.ownerCt?.items?.items ?? [];
  for (let i = items.indexOf(component) + step; i >= 0 && i < items.length; i += step) {
    if (!selector || items[i].is(selector)) {
      return items[i];
    }
  }
  return null;
}
