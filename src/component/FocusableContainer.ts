/*
 * Keeps a roving tab index for a container: the child focused last holds the active index and the
 * others the inactive one. While no child can serve as the way in, two guard elements at the
 * container's ends are tab stops instead. Setup runs after rendering and creates the key handling;
 * an arrow key then finds the current child from the event, searches for a neighbour and focuses
 * it. The child focus callbacks move the tab stop and record `lastFocusedChild`, which later
 * decides where Tab comes back in. Adding, removing, disabling or hiding children re-checks
 * whether the guards are needed.
 */
import type { Container } from '../container/Container';
import { define } from '../core/class/define';
import { Mixin } from '../core/class/Mixin';
import { isString } from '../core/lang';
import type { DovaElement } from '../dom/DovaElement';
import type { DovaEvent } from '../event/DovaEvent';
import { KeyNav } from '../event/KeyNav';
import type { Component } from './Component';
import { ComponentManager } from './ComponentManager';

/**
 * The `this` of the methods below: they run on the container they are mixed into, so they use its
 * members and the mixin's alike.
 */
type Host = Container & FocusableContainer;

export interface FocusableSearch {
  /**
   * Searched instead of the container's own children; `child` is then looked up in this list too.
   */
  items?: Component[];
  /** Where to start; without one the search starts at an end and doesn't wrap. */
  child?: Component | null;
  /**
   * Only the direction counts, not the size: true or a positive number goes forwards, false, 0 or
   * a negative number backwards. Left out, it means forwards.
   */
  step?: number | boolean;
  /** Children count that aren't rendered or visible yet. */
  beforeRender?: boolean;
}

/** Makes a container one stop of the Tab key, whose children the arrow keys reach. */
export class FocusableContainer extends Mixin {
  static {
    define(this, 'Dova.util.FocusableContainer', {
      mixinConfig: {
        id: 'focusablecontainer',
        before: {
          onAdd: 'onFocusableChildAdd',
          onRemove: 'onFocusableChildRemove',
          doDestroy: 'destroyFocusableContainer',
          onFocusEnter: 'onContainerFocusEnter',
        },
        after: {
          afterRender: 'onFocusableContainerRender',
          onFocusLeave: 'onContainerFocusLeave',
          afterShow: 'onFocusableContainerShow',
        },
      },
      isFocusableContainer: true,
      enableFocusableContainer: true,
      activeChildTabIndex: 0,
      inactiveChildTabIndex: -1,
      focusableContainerEl: 'el',
      tabGuard: true,
    });
  }

  declare enableFocusableContainer: boolean;
  declare activeChildTabIndex: number;
  declare inactiveChildTabIndex: number;
  /**
   * When set, disabled children take part in searches and in the resetting of tab indexes.
   */
  declare allowFocusingDisabledChildren?: boolean;
  /** The element that gets the keys; before rendering, the member that will hold it. */
  declare focusableContainerEl: string | DovaElement;
  /**
   * Set once a child has the focus and kept after the focus leaves, so that Tab can return to it.
   * Cleared when that child is removed.
   */
  declare lastFocusedChild?: Component | null;
  declare focusableKeyNav?: KeyNav | null;

  onFocusableContainerRender(this: Host): void {
    this.initFocusableContainer();
  }

  /** Sets the tab stops and the keys up; again when `enableFocusableContainer` has changed. */
  initFocusableContainer(this: Host, clearChildren = true): void {
    // A repeated call would otherwise leave the previous key handler on the element with nothing
    // left to destroy it.
    this.focusableKeyNav?.destroy();
    this.focusableKeyNav = null;
    if (this.enableFocusableContainer) {
      for (const child of this.getFocusables()) {
        if (child.focusable) {
          child.focusableContainer = this;
        }
      }
      this.doInitFocusableContainer(clearChildren);
      return;
    }
    // Turning the feature off gives the children back to the normal Tab order: with the defaults,
    // a child at -1 goes to 0, while one with some other index keeps it. The back reference is
    // cleared last because the test for ownership reads it.
    this.activateFocusableContainer(false);
    for (const child of this.getFocusables()) {
      if (child.focusableContainer === this && child.getTabIndex() === this.inactiveChildTabIndex) {
        child.setTabIndex(this.activeChildTabIndex);
      }
      child.focusableContainer = null;
    }
  }

  doInitFocusableContainer(this: Host, clearChildren: boolean): void {
    if (clearChildren) {
      this.clearFocusables();
    }
    // `beforeRender` skips the `isFocusable()` test, so children that can't take the focus yet are
    // enough to make the guards tab stops.
    if (this.findNextFocusableChild({ step: 1, beforeRender: true })) {
      this.activateFocusableContainer();
    } else if (this.isFocusableContainerActive()) {
      this.activateFocusableContainer(false);
    }
    const name = this.focusableContainerEl;
    // The first run replaces the member name, such as 'el', with the element held there; a later
    // run finds the element and keeps it.
    this.focusableContainerEl = isString(name) ? ((this as any)[name] as DovaElement) : name;
    this.focusableKeyNav = this.createFocusableContainerKeyNav(this.focusableContainerEl);
  }

  /** Hosts may answer null and see to the keys later. */
  createFocusableContainerKeyNav(this: Host, element: DovaElement): KeyNav | null {
    return new KeyNav(element, {
      eventName: 'keydown',
      ignoreInputFields: true,
      scope: this,
      tab: this.onFocusableContainerTabKey,
      enter: this.onFocusableContainerEnterKey,
      space: this.onFocusableContainerSpaceKey,
      up: this.onFocusableContainerUpKey,
      down: this.onFocusableContainerDownKey,
      left: this.onFocusableContainerLeftKey,
      right: this.onFocusableContainerRightKey,
    });
  }

  destroyFocusableContainer(this: Host): void {
    if (this.enableFocusableContainer) {
      this.doDestroyFocusableContainer();
    }
  }

  doDestroyFocusableContainer(this: Host): void {
    this.focusableKeyNav?.destroy();
    this.focusableKeyNav = null;
  }

  // ---- Children

  getFocusables(this: Host): Component[] {
    // Without an item collection the result is an empty array, so callers can loop or search
    // without a check.
    return this.items?.items ?? [];
  }

  getEnabledFocusables(this: Host): Component[] {
    // Doesn't ask `isFocusable()`, so hidden or unrendered children get their tab index reset as
    // well.
    return this.getFocusables().filter(
      (child) => child.focusable && (!child.disabled || this.allowFocusingDisabledChildren),
    );
  }

  clearFocusables(this: Host): void {
    for (const child of this.getEnabledFocusables()) {
      this.deactivateFocusable(child);
    }
  }

  activateFocusable(this: Host, child: Component, tabIndex = this.activeChildTabIndex): void {
    child.setTabIndex(tabIndex);
  }

  deactivateFocusable(this: Host, child: Component, tabIndex = this.inactiveChildTabIndex): void {
    child.setTabIndex(tabIndex);
  }

  /**
   * Gives the first child that can take the focus the active tab index. It neither focuses that
   * child nor resets the others.
   */
  initDefaultFocusable(this: Host): Component | null {
    const child = this.findNextFocusableChild({ step: 1 });
    if (child) {
      this.activateFocusable(child);
    }
    return child;
  }

  /**
   * Returns the nearest child that counts, or null. With children A, B, C and a start at C,
   * forwards goes from index 2 to 3, which wraps to 0 and gives A. A start that isn't in the list
   * is treated like no start at all.
   */
  findNextFocusableChild(this: Host, { items, child, step = 1, beforeRender }: FocusableSearch): any {
    const all = items ?? this.getFocusables();
    const direction = step === true || Number(step) > 0 ? 1 : -1;
    const start = child ? all.indexOf(child) : -1;
    const wraps = start >= 0;
    const counts = (candidate: Component) =>
      candidate?.focusable &&
      (!candidate.disabled || this.allowFocusingDisabledChildren) &&
      (beforeRender || candidate.isFocusable());
    // Without a start, the index begins one place outside the list, so the first step lands on an
    // end: for three children, -1 becomes 0 forwards and 3 becomes 2 backwards.
    let index = wraps ? start : direction > 0 ? -1 : all.length;
    for (let tried = 0; tried < all.length; tried++) {
      index += direction;
      if (index < 0 || index >= all.length) {
        if (!wraps) {
          return null;
        }
        index = (index + all.length) % all.length;
      }
      // Back at the start after a full round: no other child counts, and the start is never its
      // own neighbour.
      if (index === start) {
        return null;
      }
      if (counts(all[index])) {
        return all[index];
      }
    }
    return null;
  }

  // ---- Tab stops

  /** Makes the guards at both ends tab stops, which stand for the container while no child is one. */
  activateFocusableContainer(this: Host, activate = true): void {
    // Does nothing before rendering, during destruction or without guards, so callers needn't
    // check for these.
    if (this.rendered && !this.destroying && this.tabGuardBeforeEl && this.tabGuardAfterEl) {
      for (const guard of [this.tabGuardBeforeEl, this.tabGuardAfterEl]) {
        guard.set({ tabindex: activate ? this.activeChildTabIndex : undefined });
      }
      if (activate && this.getInheritedConfig('masked', true)) {
        this.joinCovered();
      }
    }
  }

  isFocusableContainerActive(this: Host): boolean {
    // Looks at the last focused child alone, not at its siblings. A focus target that is itself a
    // component is left out below, since the test is for an element.
    const lastEl = this.lastFocusedChild?.rendered ? this.lastFocusedChild.getFocusEl() : null;
    return !!(
      this.tabGuardBeforeEl?.isTabbable() ||
      this.el?.isTabbable() ||
      (lastEl && !lastEl.isComponent && lastEl.isTabbable())
    );
  }

  activateIfUnreachable(this: Host): void {
    if (!this.isFocusableContainerActive()) {
      this.activateFocusableContainer();
    }
  }

  deactivateIfEmpty(this: Host): void {
    // Children count while an owner hides the container: nobody tells it when that ends.
    const items = this.getFocusables().filter((child) => !child.hidden);
    // Filtering by each child's own `hidden` flag makes up for the visibility test that
    // `beforeRender` skips.
    if (!this.findNextFocusableChild({ items, beforeRender: true })) {
      this.activateFocusableContainer(false);
    }
  }

  onFocusableContainerShow(this: Host): void {
    if (this.enableFocusableContainer) {
      this.activateFocusableContainer();
    }
  }

  // ---- Keys

  onFocusableContainerTabKey(): boolean {
    return true;
  }

  onFocusableContainerEnterKey(): boolean {
    return true;
  }

  onFocusableContainerSpaceKey(): boolean {
    return true;
  }

  onFocusableContainerUpKey(this: Host, event: DovaEvent): any {
    // Keeps the browser from scrolling on the arrow key.
    event.preventDefault();
    return this.moveChildFocus(event, false);
  }

  onFocusableContainerDownKey(this: Host, event: DovaEvent): any {
    event.preventDefault();
    return this.moveChildFocus(event, true);
  }

  onFocusableContainerLeftKey(this: Host, event: DovaEvent): any {
    event.preventDefault();
    return this.moveChildFocus(event, false);
  }

  onFocusableContainerRightKey(this: Host, event: DovaEvent): any {
    event.preventDefault();
    return this.moveChildFocus(event, true);
  }

  getFocusableFromEvent(this: Host, event: DovaEvent): any {
    const children = this.getFocusables();
    // The target may lie deep inside a child, so this climbs from owner to owner until it meets a
    // direct child. If it meets none, the result is empty and the caller falls back on the last
    // focused child.
    let component = ComponentManager.fromElement(event.target);
    while (component && !children.includes(component)) {
      component = component.getRefOwner?.();
    }
    return component;
  }

  moveChildFocus(this: Host, event: DovaEvent, forward: boolean): any {
    // The container itself keeps the focus for a child that can't have it any more.
    const child = this.getFocusableFromEvent(event) ?? this.lastFocusedChild;
    // A container around this one moves by the same keys.
    event.stopPropagation();
    return child ? this.focusChild(child, forward) : null;
  }

  /** Focuses the child after another one: `step` is true or 1 for forwards, false or -1 for backwards. */
  focusChild(this: Host, child: Component, step: number | boolean): any {
    // Null when no other child can take the focus, which then stays where it is.
    const next = this.findNextFocusableChild({ child, step });
    next?.focus();
    return next;
  }

  // ---- Focus

  onContainerFocusEnter(this: Host, event: DovaEvent): void {
    if (!this.enableFocusableContainer || this.destroying) {
      return;
    }
    // The focus landed on the container itself, so it is handed to the first child able to take
    // it. If there is none, the guards remain tab stops. Focus that arrived in a child directly
    // needs only the guards switched off.
    if (event.toComponent === this) {
      const child = this.initDefaultFocusable();
      if (child) {
        child.focus();
        this.activateFocusableContainer(false);
      }
    } else {
      this.activateFocusableContainer(false);
    }
  }

  onContainerFocusLeave(this: Host): void {
    if (!this.enableFocusableContainer || this.destroying || this.destroyed) {
      return;
    }
    const { lastFocusedChild } = this;
    // Clears every stop first, including those given to the neighbours of a child that needs the
    // arrow keys; then just one way in is set up again.
    this.clearFocusables();
    if (lastFocusedChild && !lastFocusedChild.disabled && !lastFocusedChild.destroyed) {
      this.activateFocusable(lastFocusedChild);
    } else {
      this.activateFocusableContainer();
      this.deactivateIfEmpty();
    }
  }

  beforeFocusableChildFocus(
    this: Host,
    child: Component & { needArrowKeys?: boolean },
    _event?: DovaEvent,
  ): void {
    // Clearing has to come before activating, or the child would lose the index it just got.
    this.clearFocusables();
    this.activateFocusable(child);
    if (child.needArrowKeys) {
      this.guardFocusableChild(child);
    }
  }

  /** Lets Tab leave a child that needs the arrow keys itself. */
  guardFocusableChild(this: Host, child: Component): void {
    // With A, B, C and the focus on B, all three become tab stops. The search wraps, so for C the
    // next neighbour is A.
    for (const step of [-1, 1]) {
      const neighbour = this.findNextFocusableChild({ child, step });
      if (neighbour) {
        this.activateFocusable(neighbour);
      }
    }
  }

  afterFocusableChildFocus(this: Host, child: Component, _event?: DovaEvent): void {
    this.lastFocusedChild = child;
  }

  beforeFocusableChildBlur(_child: Component, _event: DovaEvent): void {}
  afterFocusableChildBlur(_child: Component, _event: DovaEvent): void {}

  // ---- Changes of the children

  onFocusableChildAdd(this: Host, child: Component): void {
    if (this.enableFocusableContainer) {
      this.doFocusableChildAdd(child);
    }
  }

  doFocusableChildAdd(this: Host, child: Component): void {
    if (child.focusable) {
      child.focusableContainer = this;
      // While the initial items are being created the check is left out; the setup after rendering
      // does it for all of them at once.
      if (!this.$initingItems) {
        this.activateIfUnreachable();
      }
    }
  }

  onFocusableChildRemove(this: Host, child: Component): void {
    if (this.enableFocusableContainer) {
      this.doFocusableChildRemove(child);
    }
    // Done even when the feature is off, so a removed child doesn't keep pointing to this
    // container.
    child.focusableContainer = null;
  }

  doFocusableChildRemove(this: Host, child: Component): void {
    if (child === this.lastFocusedChild) {
      this.lastFocusedChild = null;
      // The removed child may have been the way in, so the guards take over; the check below
      // withdraws them if no usable child is left.
      this.activateFocusableContainer();
    }
    if (!this.destroying) {
      this.deactivateIfEmpty();
    }
  }

  beforeFocusableChildEnable(_child: Component): void {}

  onFocusableChildEnable(this: Host, child: Component): void {
    // A child that comes back must not add a second tab stop, so it gets the inactive index,
    // unless it is the remembered one.
    if (child !== this.lastFocusedChild) {
      this.deactivateFocusable(child);
      this.activateIfUnreachable();
    }
  }

  beforeFocusableChildDisable(this: Host, child: Component): void {
    // Has to happen while the child still holds the focus. The search starts at the child and
    // wraps, so disabling the last one passes the focus to the first that can take it.
    if (child.hasFocus) {
      child.passFocusOn(this.findNextFocusableChild({ child, step: 1 }) ?? undefined);
    }
  }

  onFocusableChildDisable(this: Host, child: Component): void {
    // With the focus still inside, another child becomes the tab stop. Otherwise the guards step
    // in, but only if the disabled child was the remembered way in.
    if (this.containsFocus) {
      this.initDefaultFocusable();
    } else if (child === this.lastFocusedChild) {
      this.activateFocusableContainer();
    }
    this.deactivateIfEmpty();
  }

  beforeFocusableChildHide(this: Host, child: Component): void {
    // Hiding is handled like disabling, since either way the child can't keep the focus.
    this.beforeFocusableChildDisable(child);
  }

  onFocusableChildHide(this: Host, child: Component): void {
    this.onFocusableChildDisable(child);
  }

  beforeFocusableChildShow(_child: Component): void {}

  onFocusableChildShow(this: Host, child: Component): void {
    // A child shown while disabled is left alone here; enabling it later runs the same steps.
    if (child.focusable && !child.disabled) {
      this.onFocusableChildEnable(child);
    }
  }

  onFocusableChildMasked(_child: Component, _masked: boolean): void {}
  onFocusableChildDestroy(_child: Component): void {}
  onFocusableChildUpdate(_child: Component): void {}
}
