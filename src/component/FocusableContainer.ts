import { define } from '../core/class/define';
import { Mixin } from '../core/class/Mixin';
import { isString } from '../core/lang';
import { KeyNav } from '../event/KeyNav';
import { ComponentManager } from './ComponentManager';

export interface FocusableSearch {
  items?: any[];
  /** Where to start; without one the search starts at an end and doesn't wrap. */
  child?: any;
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
  declare allowFocusingDisabledChildren?: boolean;
  declare lastFocusedChild: any;
  declare focusableKeyNav: any;

  onFocusableContainerRender(this: any): void {
    this.initFocusableContainer();
  }

  /** Sets the tab stops and the keys up; again when `enableFocusableContainer` has changed. */
  initFocusableContainer(this: any, clearChildren = true): void {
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
    this.activateFocusableContainer(false);
    for (const child of this.getFocusables()) {
      if (child.focusableContainer === this && child.getTabIndex() === this.inactiveChildTabIndex) {
        child.setTabIndex(this.activeChildTabIndex);
      }
      child.focusableContainer = null;
    }
  }

  doInitFocusableContainer(this: any, clearChildren: boolean): void {
    if (clearChildren) {
      this.clearFocusables();
    }
    if (this.findNextFocusableChild({ step: 1, beforeRender: true })) {
      this.activateFocusableContainer();
    } else if (this.isFocusableContainerActive()) {
      this.activateFocusableContainer(false);
    }
    const name = this.focusableContainerEl;
    this.focusableContainerEl = isString(name) ? this[name] : name;
    this.focusableKeyNav = this.createFocusableContainerKeyNav(this.focusableContainerEl);
  }

  createFocusableContainerKeyNav(this: any, element: any): KeyNav {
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

  destroyFocusableContainer(this: any): void {
    if (this.enableFocusableContainer) {
      this.doDestroyFocusableContainer();
    }
  }

  doDestroyFocusableContainer(this: any): void {
    this.focusableKeyNav?.destroy();
    this.focusableKeyNav = null;
  }

  // ---- Children

  getFocusables(this: any): any[] {
    return this.items?.items ?? [];
  }

  private getEnabledFocusables(this: any): any[] {
    return this.getFocusables().filter(
      (child: any) => child.focusable && (!child.disabled || this.allowFocusingDisabledChildren),
    );
  }

  clearFocusables(this: any): void {
    for (const child of this.getEnabledFocusables()) {
      this.deactivateFocusable(child);
    }
  }

  activateFocusable(this: any, child: any, tabIndex = this.activeChildTabIndex): void {
    child.setTabIndex(tabIndex);
  }

  deactivateFocusable(this: any, child: any, tabIndex = this.inactiveChildTabIndex): void {
    child.setTabIndex(tabIndex);
  }

  initDefaultFocusable(this: any): any {
    const child = this.findNextFocusableChild({ step: 1 });
    if (child) {
      this.activateFocusable(child);
    }
    return child;
  }

  findNextFocusableChild(this: any, { items, child, step = 1, beforeRender }: FocusableSearch): any {
    const all = items ?? this.getFocusables();
    const direction = step === true || Number(step) > 0 ? 1 : -1;
    const start = child ? all.indexOf(child) : -1;
    const wraps = start >= 0;
    const counts = (candidate: any) =>
      candidate?.focusable &&
      (!candidate.disabled || this.allowFocusingDisabledChildren) &&
      (beforeRender || candidate.isFocusable());
    let index = wraps ? start : direction > 0 ? -1 : all.length;
    for (let tried = 0; tried < all.length; tried++) {
      index += direction;
      if (index < 0 || index >= all.length) {
        if (!wraps) {
          return null;
        }
        index = (index + all.length) % all.length;
      }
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
  activateFocusableContainer(this: any, activate = true): void {
    if (this.rendered && !this.destroying && this.tabGuardBeforeEl && this.tabGuardAfterEl) {
      for (const guard of [this.tabGuardBeforeEl, this.tabGuardAfterEl]) {
        guard.set({ tabindex: activate ? this.activeChildTabIndex : undefined });
      }
    }
  }

  isFocusableContainerActive(this: any): boolean {
    const lastEl = this.lastFocusedChild?.rendered ? this.lastFocusedChild.getFocusEl() : null;
    return !!(
      this.tabGuardBeforeEl?.isTabbable() ||
      this.el?.isTabbable() ||
      (lastEl && !lastEl.isComponent && lastEl.isTabbable())
    );
  }

  private activateIfUnreachable(this: any): void {
    if (!this.isFocusableContainerActive()) {
      this.activateFocusableContainer();
    }
  }

  private deactivateIfEmpty(this: any): void {
    // Children count while an owner hides the container: nobody tells it when that ends.
    const items = this.getFocusables().filter((child: any) => !child.hidden);
    if (!this.findNextFocusableChild({ items, beforeRender: true })) {
      this.activateFocusableContainer(false);
    }
  }

  onFocusableContainerShow(this: any): void {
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

  onFocusableContainerUpKey(this: any, event: any): any {
    event.preventDefault();
    return this.moveChildFocus(event, false);
  }

  onFocusableContainerDownKey(this: any, event: any): any {
    event.preventDefault();
    return this.moveChildFocus(event, true);
  }

  onFocusableContainerLeftKey(this: any, event: any): any {
    event.preventDefault();
    return this.moveChildFocus(event, false);
  }

  onFocusableContainerRightKey(this: any, event: any): any {
    event.preventDefault();
    return this.moveChildFocus(event, true);
  }

  getFocusableFromEvent(this: any, event: any): any {
    const children = this.getFocusables();
    let component = ComponentManager.fromElement(event.target);
    while (component && !children.includes(component)) {
      component = component.getRefOwner?.();
    }
    return component;
  }

  moveChildFocus(this: any, event: any, forward: boolean): any {
    const child = this.getFocusableFromEvent(event);
    // A container around this one moves by the same keys.
    event.stopPropagation();
    return child ? this.focusChild(child, forward) : null;
  }

  /** Focuses the child after another one: `step` is true or 1 for forwards, false or -1 for backwards. */
  focusChild(this: any, child: any, step: number | boolean): any {
    const next = this.findNextFocusableChild({ child, step });
    next?.focus();
    return next;
  }

  // ---- Focus

  onContainerFocusEnter(this: any, event: any): void {
    if (!this.enableFocusableContainer || this.destroying) {
      return;
    }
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

  onContainerFocusLeave(this: any): void {
    if (!this.enableFocusableContainer || this.destroying || this.destroyed) {
      return;
    }
    const { lastFocusedChild } = this;
    this.clearFocusables();
    if (lastFocusedChild && !lastFocusedChild.disabled && !lastFocusedChild.destroyed) {
      this.activateFocusable(lastFocusedChild);
    } else {
      this.activateFocusableContainer();
    }
  }

  beforeFocusableChildFocus(this: any, child: any): void {
    this.clearFocusables();
    this.activateFocusable(child);
    if (child.needArrowKeys) {
      this.guardFocusableChild(child);
    }
  }

  /** Lets Tab leave a child that needs the arrow keys itself. */
  guardFocusableChild(this: any, child: any): void {
    for (const step of [-1, 1]) {
      const neighbour = this.findNextFocusableChild({ child, step });
      if (neighbour) {
        this.activateFocusable(neighbour);
      }
    }
  }

  afterFocusableChildFocus(this: any, child: any): void {
    this.lastFocusedChild = child;
  }

  beforeFocusableChildBlur(): void {}
  afterFocusableChildBlur(): void {}

  // ---- Changes of the children

  onFocusableChildAdd(this: any, child: any): void {
    if (this.enableFocusableContainer) {
      this.doFocusableChildAdd(child);
    }
  }

  doFocusableChildAdd(this: any, child: any): void {
    if (child.focusable) {
      child.focusableContainer = this;
      if (!this.$initingItems) {
        this.activateIfUnreachable();
      }
    }
  }

  onFocusableChildRemove(this: any, child: any): void {
    if (this.enableFocusableContainer) {
      this.doFocusableChildRemove(child);
    }
    child.focusableContainer = null;
  }

  doFocusableChildRemove(this: any, child: any): void {
    if (child === this.lastFocusedChild) {
      this.lastFocusedChild = null;
      this.activateFocusableContainer();
    }
    if (!this.destroying) {
      this.deactivateIfEmpty();
    }
  }

  beforeFocusableChildEnable(): void {}

  onFocusableChildEnable(this: any, child: any): void {
    if (child !== this.lastFocusedChild) {
      this.deactivateFocusable(child);
      this.activateIfUnreachable();
    }
  }

  beforeFocusableChildDisable(this: any, child: any): void {
    if (child.hasFocus) {
      const next = this.findNextFocusableChild({ child, step: 1 }) ?? child.findFocusTarget();
      next?.focus();
    }
  }

  onFocusableChildDisable(this: any, child: any): void {
    if (child === this.lastFocusedChild) {
      this.activateFocusableContainer();
    }
    this.deactivateIfEmpty();
  }

  beforeFocusableChildHide(this: any, child: any): void {
    this.beforeFocusableChildDisable(child);
  }

  onFocusableChildHide(this: any, child: any): void {
    this.onFocusableChildDisable(child);
  }

  beforeFocusableChildShow(): void {}

  onFocusableChildShow(this: any, child: any): void {
    if (child.focusable && !child.disabled) {
      this.onFocusableChildEnable(child);
    }
  }

  onFocusableChildMasked(): void {}
  onFocusableChildDestroy(): void {}
  onFocusableChildUpdate(): void {}
}
