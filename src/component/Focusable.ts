import type { Container } from '../container/Container';
import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { DelayedTask } from '../core/DelayedTask';
import { tell } from '../core/lang';
import { Dova, extendRoot } from '../core/namespace';
import { asap } from '../core/timers';
import type { DovaElement } from '../dom/DovaElement';
import { getActiveElement, isCoveredWith, isRunByKeys, parkFocus } from '../dom/elementTabOrder';
import { fly } from '../dom/lookups';
import { DovaEvent } from '../event/DovaEvent';
import { keyRules } from '../event/pageKeys';
import { isTyping } from '../event/textKeys';
import type { Component } from './Component';
import { ComponentManager } from './ComponentManager';
import type { FocusableContainer } from './FocusableContainer';
import type { LoadMask } from './LoadMask';
import { restoreTabStops } from './tabStops';

interface FocusMove {
  event: DovaEvent;
  fromElement: HTMLElement | null;
  toElement: HTMLElement | null;
}

/** One delayed request for the whole page: a newer one takes the place of the pending one. */
extendRoot({ focusTask: new DelayedTask() });

/** The element that the focus is being given back to. */
let returnsTo: Node | null = null;

interface WaitingFocus {
  /** What had the focus until it was disabled. */
  node: HTMLElement;
  /** Where the focus waits. */
  place: HTMLElement;
  disabled: Component;
  since: number;
  /** How many fields further people mean to be by now. */
  steps: number;
}

let waiting: WaitingFocus | null = null;

/** For so long, in milliseconds, Tab doesn't lead out of what is disabled: a form that is being saved, say. */
const shortWhile = 3000;

keyRules.disabled = (event) => {
  if (event.key !== 'Tab' || !waiting) {
    return false;
  }
  const { node, place, disabled, since } = waiting;
  const isShort = Date.now() - since < shortWhile;
  if (!isShort || !disabled.isContainer || !isTyping({ target: node }) || getActiveElement() !== place) {
    return false;
  }
  event.preventDefault();
  waiting.steps += event.shiftKey ? -1 : 1;
  return true;
};

/** Whether an element of the page has the focus, or had it: while the page lacks it, the body stands for that. */
const isElsewhere = (node: HTMLElement | null | undefined): node is HTMLElement =>
  !!node && node !== document.body;

/** The node that takes the focus for a component, or for what it names in its place. */
function focusNodeOf(component: any): any {
  const focusEl = component.getFocusEl?.();
  return focusEl?.isComponent && focusEl !== component ? focusNodeOf(focusEl) : focusEl?.dom;
}

export interface FocusableOptions {
  focusable: boolean;
  tabIndex: number;
  /** Class for the look while focused, as the theme names it. */
  focusCls: string;
  /** Hiding the component doesn't give the focus back. */
  preventRefocus: boolean;
}

/** Taking the keyboard focus, and giving it back. */
export class Focusable extends Base {
  static {
    define(this, 'Dova.util.Focusable', {
      mixinId: 'focusable',
      focusable: false,
      hasFocus: false,
      focusCls: 'focus',
    });
  }

  declare hasFocus: boolean;
  /** Whether the focus is in the component or below it. */
  declare containsFocus?: boolean;
  /** The element that takes the focus, once it is known. */
  declare focusEl?: DovaElement | null;
  /** The event that brought the focus in, while it is there. */
  declare focusEnterEvent?: DovaEvent | null;
  /** The event that brought it from where it is to go back to. */
  declare private focusOrigin?: DovaEvent | null;
  declare focusTask?: DelayedTask | null;
  /** Whether `blur` is at work. */
  declare blurring?: boolean;
  /** Tab stops that covers have taken, newest last. */
  declare disabledStops?: Node[][];
  /** The load masks that cover the component now. */
  declare loadMasks?: Set<LoadMask>;
  /** The owner that moves the focus among its items by arrow keys. */
  declare focusableContainer?: (Container & FocusableContainer) | null;

  initFocusable(): void {}
  enableFocusable(): void {}
  beforeBlur(_event: DovaEvent): void {}
  postBlur(_event: DovaEvent): void {}
  beforeFocus(_event: DovaEvent): void {}
  postFocus(_event: DovaEvent): void {}

  initFocusableEvents(this: Component): void {
    this.initFocusableElement();
  }

  initFocusableElement(this: Component): void {
    const focusEl = this.getFocusEl();
    if (focusEl && !focusEl.isComponent) {
      this.focusEl = focusEl;
      if (this.tabIndex != null && this.canFocus(true)) {
        this.setTabIndex(this.tabIndex, focusEl);
      }
      focusEl.dom.setAttribute('data-componentid', this.id);
    }
  }

  /** The element that takes the focus, or a component that takes it instead. */
  getFocusEl(this: Component): any {
    return this.focusEl ?? (this as { element?: DovaElement }).element ?? this.el;
  }

  getFocusClsEl(this: Component): any {
    return this.getFocusEl();
  }

  getFocusTask(this: Component): DelayedTask {
    this.focusTask ??= Dova.focusTask as DelayedTask;
    return this.focusTask;
  }

  canFocus(this: Component, skipVisibility?: boolean, includeFocusTarget?: boolean): boolean {
    const can =
      (this.focusable || this.isContainer) &&
      this.rendered &&
      !this.destroying &&
      !this.destroyed &&
      !this.disabled &&
      (skipVisibility || this.isVisible(true));
    return !!can || (!!includeFocusTarget && !!this.findFocusTarget());
  }

  isFocusable(this: Component, deep?: boolean): boolean {
    if (!this.focusable && !(this.isContainer && deep)) {
      return false;
    }
    const focusEl = this.rendered ? this.getFocusEl() : null;
    return !!focusEl && this.canFocus() && !!focusEl.isFocusable(deep);
  }

  /** Takes the focus, or hands it on when it can't. With a delay the last request of the page counts. */
  focus(
    this: Component,
    selectText?: any,
    delay?: boolean | number,
    callback?: () => void,
    scope?: any,
  ): any {
    if ((!this.focusable && !this.isContainer) || this.destroyed || this.destroying) {
      return undefined;
    }
    if (delay) {
      const wait = typeof delay === 'number' ? delay : 10;
      this.getFocusTask().delay(wait, this.focus, this, [selectText, false, callback, scope]);
      return this;
    }
    this.getFocusTask().cancel();
    if (!this.canFocus()) {
      return this.findFocusTarget()?.focus(selectText, delay, callback, scope) ?? this;
    }
    const focusEl = this.getFocusEl();
    if (focusEl?.isComponent) {
      return focusEl.focus(selectText, delay, callback, scope);
    }
    if (focusEl?.dom) {
      // What floats may not have its place yet.
      focusEl.focus(null, null, !!this.floating);
      if (selectText) {
        const field = this as { selectText?(...range: unknown[]): void };
        if (Array.isArray(selectText)) {
          field.selectText?.(...selectText);
        } else if (focusEl.dom.select) {
          focusEl.dom.select();
        } else {
          field.selectText?.();
        }
      }
      tell(callback, scope);
    }
    return this;
  }

  cancelFocus(this: Component): void {
    this.getFocusTask().cancel();
  }

  blur(this: Component): any {
    if (this.focusable && this.canFocus()) {
      this.blurring = true;
      try {
        this.getFocusEl()?.blur();
      } finally {
        delete this.blurring;
      }
    }
    return this;
  }

  // ---- What the registry tells

  handleFocusEvent(this: Component, move: FocusMove): void {
    if (this.isFocusing(move)) {
      const { event, toElement, fromElement } = move;
      this.onFocus(
        Object.assign(new DovaEvent(event), { type: 'focus', target: toElement, relatedTarget: fromElement }),
      );
    }
  }

  handleBlurEvent(this: Component, move: FocusMove): void {
    if (this.isBlurring(move)) {
      const { event, toElement, fromElement } = move;
      this.onBlur(
        Object.assign(new DovaEvent(event), { type: 'blur', target: fromElement, relatedTarget: toElement }),
      );
    }
  }

  isFocusing(this: Component, { toElement, fromElement }: FocusMove): boolean {
    const focusEl = this.rendered ? this.getFocusEl() : null;
    return !!focusEl?.dom && toElement === focusEl.dom && fromElement !== toElement;
  }

  isBlurring(this: Component, { toElement, fromElement }: FocusMove): boolean {
    const focusEl = this.rendered ? this.getFocusEl() : null;
    return !!focusEl?.dom && fromElement === focusEl.dom && fromElement !== toElement;
  }

  onFocus(this: Component, event: DovaEvent): void {
    if (!this.focusable || !this.canFocus()) {
      return;
    }
    this.beforeFocus(event);
    this.focusableContainer?.beforeFocusableChildFocus(this, event);
    this.toggleFocusCls(true);
    if (!this.hasFocus) {
      this.hasFocus = true;
      this.fireEvent('focus', this, event);
    }
    if (!this.destroyed) {
      this.postFocus(event);
      this.focusableContainer?.afterFocusableChildFocus(this, event);
    }
  }

  onBlur(this: Component, event: DovaEvent): void {
    if (!this.focusable || this.destroying) {
      return;
    }
    this.hasFocus = false;
    this.beforeBlur(event);
    this.focusableContainer?.beforeFocusableChildBlur(this, event);
    this.toggleFocusCls(false);
    this.fireEvent('blur', this, event);
    if (!this.destroyed) {
      this.postBlur(event);
      this.focusableContainer?.afterFocusableChildBlur(this, event);
    }
  }

  toggleFocusCls(this: Component, on: boolean): void {
    const { focusCls } = this;
    const element = focusCls && this.getFocusClsEl();
    if (element) {
      const classes = on ? this.addClsWithUI(focusCls, true) : this.removeClsWithUI(focusCls, true);
      element[on ? 'addCls' : 'removeCls'](classes);
    }
  }

  onFocusEnter(this: Component, event: DovaEvent): void {
    if (this.destroying || this.destroyed) {
      return;
    }
    if (this.floating && !this.zIndexManager?.isInPlace(this)) {
      this.toFront(true);
    }
    this.focusEnterEvent = event;
    // What was opened from here gives the focus back: the component goes on as if it had never left.
    const isNews = isElsewhere(event.fromElement) && event.toElement !== returnsTo;
    if (isNews || !this.focusOrigin) {
      this.handOnOrigin();
      this.noteOrigin(event);
    }
    this.containsFocus = true;
    this.fireEvent('focusenter', this, event);
  }

  onFocusLeave(this: Component, event: DovaEvent): void {
    if (this.destroying || this.destroyed) {
      return;
    }
    this.focusEnterEvent = null;
    this.containsFocus = false;
    this.fireEvent('focusleave', this, event);
  }

  // ---- Where the focus goes

  /** Has the focus go back to where an event says that it comes from. */
  noteOrigin(this: Component, event: DovaEvent): void {
    this.focusOrigin = event;
    if (this.floating) {
      // What opens a dialog may be gone when that closes.
      event.fromOwners = event.fromComponent?.ownersForFocus?.();
    }
  }

  /**
   * The component is about to go, or gets the focus from elsewhere. What floats and has the focus from here gives it
   * back to where it came from before, so that closing one dialog after the other always leads back.
   */
  private handOnOrigin(this: Component): void {
    const { focusOrigin } = this;
    if (this.floating && focusOrigin) {
      for (const each of ComponentManager.getAll()) {
        const from = each.floating && each.focusOrigin?.fromComponent;
        if (from && (from === this || this.isAncestor(from))) {
          each.focusOrigin = focusOrigin;
        }
      }
    }
  }

  /** Gives the focus back to where it came from, when the component goes out of sight with it. */
  revertFocus(this: Component): void {
    this.handOnOrigin();
    const { focusOrigin, el } = this;
    const active = getActiveElement();
    if (this.preventRefocus || !el?.contains(active)) {
      return;
    }
    if (!focusOrigin) {
      // It is only on its way here.
      this.passFocusOn();
      return;
    }
    const { relatedTarget, fromComponent, fromOwners } = focusOrigin;
    const isButton = !this.floating && isRunByKeys(active) && isRunByKeys(relatedTarget);
    // A dialog keeps the focus when only a part of it goes.
    const dialog = this.floating ? null : this.up('[floating]');
    const isStaying = isButton || (!!dialog && !dialog.el.contains(relatedTarget));
    if (
      !isStaying &&
      isElsewhere(relatedTarget) &&
      relatedTarget.isConnected &&
      fly(relatedTarget, '_revert').isFocusable()
    ) {
      returnsTo = relatedTarget;
      asap(() => {
        returnsTo = null;
      });
      fly(relatedTarget, '_revert').focus();
    } else if (!isStaying && fromComponent && !fromComponent.destroyed) {
      fromComponent.focus();
    } else if (!isStaying) {
      const owner = fromOwners?.find((each: Component) => each.isVisible(true) && !each.disabled);
      if (owner?.isFocusable()) {
        owner.focus();
      } else if (owner) {
        parkFocus(owner.el.dom);
      }
    }
    if (el.contains(getActiveElement())) {
      this.passFocusOn();
    }
  }

  /**
   * Gives the focus away, since the component can't keep it: to what is next, or to an owner. Whoever has pressed a
   * button and presses the key again means no other button.
   */
  passFocusOn(this: Component, next: Component | null = this.findFocusTarget()): void {
    const owners = this.ownersForFocus();
    const node = getActiveElement();
    // The cover of what is disabled takes the focus from all but those who type.
    const place = owners[0]?.el.dom ?? (this.disabling && isTyping({ target: node }) ? document.body : null);
    // An owner might send the focus back to what can't keep it.
    if (next && !owners.includes(next) && !isRunByKeys(node) && !isRunByKeys(focusNodeOf(next))) {
      next.focus();
    } else if (place) {
      parkFocus(place);
      waiting = this.disabling ? { node, place, disabled: this, since: Date.now(), steps: 0 } : null;
    }
  }

  /** Gives the focus back to where it was, if it still waits for that. A container is enabled before its items are. */
  reclaimFocus(this: Component): void {
    if (waiting && getActiveElement() !== waiting.place) {
      waiting = null;
    }
    const { node, steps, disabled } = waiting ?? {};
    if (node && !ComponentManager.fromElement(node)?.disabled && fly(node, '_regain').isFocusable()) {
      waiting = null;
      node.focus();
      if (steps) {
        // The fields behind it are still to be enabled.
        asap(() => {
          const stops: HTMLElement[] = disabled?.el?.findTabbableElements({ skipSelf: true }) ?? [];
          if (getActiveElement() === node) {
            stops[stops.indexOf(node) + steps]?.focus();
          }
        });
      }
    }
  }

  /** Owners that can have the focus, or hand it to what is in them, nearest first. */
  ownersForFocus(this: Component): Component[] {
    const owners: Component[] = [];
    for (let owner = this.getRefOwner?.(); owner; owner = owner.getRefOwner?.()) {
      if (
        owner.el?.dom &&
        !owner.destroying &&
        !owner.disabled &&
        !owner.disabling &&
        owner.isVisible?.(true)
      ) {
        owners.push(owner);
      }
    }
    return owners;
  }

  /** The component that should have the focus when this one can't. */
  findFocusTarget(this: Component): Component | null {
    const isGoing = (component: any) => {
      for (let each = component; each; each = each.getRefOwner?.()) {
        if (each === this || each.disabling || each.destroying) {
          return true;
        }
      }
      return false;
    };
    const active = ComponentManager.getActiveComponent();
    const place: Node = active?.el?.dom ?? document.body;
    const isNext = ({ el }: Component) =>
      !!(place.compareDocumentPosition(el.dom) & Node.DOCUMENT_POSITION_FOLLOWING);
    for (const owner of this.ownersForFocus()) {
      const candidates: any[] = (owner as Container).query?.(':canfocus()') ?? [];
      const others = candidates.filter((each) => each !== active);
      const ordered = [
        ...others.filter(isNext),
        ...others.filter((each) => !isNext(each)).reverse(),
        ...candidates.filter((each) => each === active),
      ];
      const target = ordered.find((each) => !isGoing(each) && !isRunByKeys(focusNodeOf(each)));
      if (target) {
        return target;
      }
      if (owner.focusable && owner.isFocusable()) {
        return owner;
      }
    }
    return null;
  }

  disableFocusable(this: Component): void {
    // The focus may be on its way here, when what it leaves disables this.
    if (this.hasFocus || this.containsFocus || this.el.contains(getActiveElement())) {
      this.passFocusOn();
    }
    const element = this.focusCls && this.getFocusClsEl();
    element?.removeCls(this.removeClsWithUI(this.focusCls, true));
  }

  // ---- Tab stops

  getTabIndex(this: Component): number | undefined {
    if (!this.focusable) {
      return undefined;
    }
    const focusEl = this.rendered ? this.getFocusEl() : null;
    if (focusEl?.isComponent) {
      this.tabIndex = focusEl.getTabIndex() ?? this.tabIndex;
    } else if (focusEl && !focusEl.dom.hasAttribute('data-tabindex-counter')) {
      // What covers have taken out says nothing of the component.
      this.tabIndex = focusEl.dom.getAttribute('tabindex') ?? this.tabIndex;
    }
    return this.tabIndex == null ? undefined : Number(this.tabIndex);
  }

  setTabIndex(this: Component, tabIndex: number, element?: any): void {
    if (!this.focusable) {
      return;
    }
    this.tabIndex = tabIndex;
    const focusEl = element ?? (this.rendered ? this.getFocusEl() : null);
    if (focusEl?.isComponent) {
      focusEl.setTabIndex(tabIndex);
    } else {
      focusEl?.set({ tabindex: tabIndex });
    }
  }

  disableTabbing(this: Component): void {
    const { el } = this;
    const focusEl = this.getFocusEl();
    const target = focusEl?.isComponent ? focusEl.el : focusEl;
    const stops = el?.saveTabbableState({ includeHidden: true }) ?? [];
    if (target?.dom && el && !el.contains(target)) {
      stops.push(...target.saveTabbableState({ includeHidden: true }));
    }
    this.disabledStops = [...(this.disabledStops ?? []), stops];
  }

  enableTabbing(this: Component): void {
    restoreTabStops(this.disabledStops?.pop());
  }

  /** Takes the tab stops of what has come under the covers of its owners only now. */
  joinCovered(this: Component): void {
    const found = this.el.findTabbableElements({ includeHidden: true });
    const save = () =>
      found.flatMap((node) =>
        fly(node, '_tabStops').saveTabbableState({ skipChildren: true, includeHidden: true }),
      );
    const { dom } = this.el;
    for (let owner = this.getRefOwner(); owner; owner = owner.getRefOwner?.()) {
      for (const stops of owner.disabledStops ?? []) {
        if (isCoveredWith(owner.el.dom, dom)) {
          stops.push(...save());
        }
      }
    }
    for (let node = dom.parentNode; node; node = node.parentNode) {
      for (let i = 0; i < (node._dovaData?.maskCount ?? 0); i++) {
        if (isCoveredWith(node, dom)) {
          save();
        }
      }
    }
  }

  /** Tells people and programs that the component is busy until the last mask has gone, and keeps the focus out of it. */
  updateMaskState(this: Component, masked: boolean, mask: LoadMask): void {
    const masks = (this.loadMasks ??= new Set());
    if (masked) {
      masks.add(mask);
      this.disableTabbing();
    } else {
      masks.delete(mask);
      this.enableTabbing();
    }
    this.setMasked(masks.size > 0 || (this.getMaskTarget() ?? this.el).isMasked());
    const { ariaEl } = this;
    if (ariaEl?.dom) {
      const { id } = mask.ariaEl;
      const descriptions = (ariaEl.dom.getAttribute('aria-describedby') ?? '').split(' ').filter(Boolean);
      const others = descriptions.filter((each: string) => each !== id);
      ariaEl.set({
        'aria-busy': masks.size ? 'true' : undefined,
        'aria-describedby': (masked ? [id, ...others] : others).join(' ') || undefined,
      });
    }
  }

  destroyFocusable(this: Component): void {
    this.focusEnterEvent = null;
    this.focusOrigin = null;
    this.focusTask = null;
    this.focusEl = null;
    this.ariaEl = null;
  }
}
