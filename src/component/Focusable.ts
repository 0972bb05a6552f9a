import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { DelayedTask } from '../core/DelayedTask';
import { tell } from '../core/lang';
import { Dova, extendRoot } from '../core/namespace';
import { asap } from '../core/timers';
import { getActiveElement } from '../dom/elementTabOrder';
import { fly } from '../dom/lookups';
import { DovaEvent } from '../event/DovaEvent';
import { ComponentManager } from './ComponentManager';
import { restoreTabStops } from './tabStops';

interface FocusMove {
  event: DovaEvent;
  fromElement: any;
  toElement: any;
}

/** One delayed request for the whole page: a newer one takes the place of the pending one. */
extendRoot({ focusTask: new DelayedTask() });

/** The element that the focus is being given back to. */
let returnsTo: Node | null = null;

/** Whether an element of the page has the focus, or had it: while the page lacks it, the body stands for that. */
const isElsewhere = (node: any): boolean => !!node && node !== document.body;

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
  declare focusEl: any;
  /** The owner that moves the focus among its items by arrow keys. */
  declare focusableContainer: any;

  initFocusable(): void {}
  enableFocusable(): void {}
  beforeBlur(_event: DovaEvent): void {}
  postBlur(_event: DovaEvent): void {}
  beforeFocus(_event: DovaEvent): void {}
  postFocus(_event: DovaEvent): void {}

  initFocusableEvents(this: any): void {
    this.initFocusableElement();
  }

  initFocusableElement(this: any): void {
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
  getFocusEl(this: any): any {
    return this.focusEl ?? this.element ?? this.el;
  }

  getFocusClsEl(this: any): any {
    return this.getFocusEl();
  }

  getFocusTask(this: any): DelayedTask {
    this.focusTask ??= Dova.focusTask;
    return this.focusTask;
  }

  canFocus(this: any, skipVisibility?: boolean, includeFocusTarget?: boolean): boolean {
    const can =
      (this.focusable || this.isContainer) &&
      this.rendered &&
      !this.destroying &&
      !this.destroyed &&
      !this.disabled &&
      (skipVisibility || this.isVisible(true));
    return !!can || (!!includeFocusTarget && !!this.findFocusTarget());
  }

  isFocusable(this: any, deep?: boolean): boolean {
    if (!this.focusable && !(this.isContainer && deep)) {
      return false;
    }
    const focusEl = this.rendered ? this.getFocusEl() : null;
    return !!focusEl && this.canFocus() && !!focusEl.isFocusable(deep);
  }

  /** Takes the focus, or hands it on when it can't. With a delay the last request of the page counts. */
  focus(this: any, selectText?: any, delay?: boolean | number, callback?: () => void, scope?: any): any {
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
      const container = this.floating ? this.container?.dom : null;
      const scrollTop = container?.scrollTop;
      focusEl.focus();
      if (selectText) {
        if (Array.isArray(selectText)) {
          this.selectText?.(...selectText);
        } else if (focusEl.dom.select) {
          focusEl.dom.select();
        } else {
          this.selectText?.();
        }
      }
      tell(callback, scope);
      if (container) {
        container.scrollTop = scrollTop;
      }
    }
    return this;
  }

  cancelFocus(this: any): void {
    this.getFocusTask().cancel();
  }

  blur(this: any): any {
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

  handleFocusEvent(this: any, move: FocusMove): void {
    if (this.isFocusing(move)) {
      const { event, toElement, fromElement } = move;
      this.onFocus(
        Object.assign(new DovaEvent(event), { type: 'focus', target: toElement, relatedTarget: fromElement }),
      );
    }
  }

  handleBlurEvent(this: any, move: FocusMove): void {
    if (this.isBlurring(move)) {
      const { event, toElement, fromElement } = move;
      this.onBlur(
        Object.assign(new DovaEvent(event), { type: 'blur', target: fromElement, relatedTarget: toElement }),
      );
    }
  }

  isFocusing(this: any, { toElement, fromElement }: FocusMove): boolean {
    const focusEl = this.rendered ? this.getFocusEl() : null;
    return !!focusEl?.dom && toElement === focusEl.dom && fromElement !== toElement;
  }

  isBlurring(this: any, { toElement, fromElement }: FocusMove): boolean {
    const focusEl = this.rendered ? this.getFocusEl() : null;
    return !!focusEl?.dom && fromElement === focusEl.dom && fromElement !== toElement;
  }

  onFocus(this: any, event: DovaEvent): void {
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

  onBlur(this: any, event: DovaEvent): void {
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

  toggleFocusCls(this: any, on: boolean): void {
    const { focusCls } = this;
    const element = focusCls && this.getFocusClsEl();
    if (element) {
      const classes = on ? this.addClsWithUI(focusCls, true) : this.removeClsWithUI(focusCls, true);
      element[on ? 'addCls' : 'removeCls'](classes);
    }
  }

  onFocusEnter(this: any, event: any): void {
    if (this.destroying || this.destroyed) {
      return;
    }
    if (this.floating && this !== this.zIndexManager?.getActive()) {
      this.toFront(true);
    }
    this.focusEnterEvent = event;
    // What was opened from here gives the focus back: the component goes on as if it had never left.
    const isNews = isElsewhere(event.fromElement) && event.toElement !== returnsTo;
    if (isNews || !this.focusOrigin) {
      this.focusOrigin = event;
    }
    this.containsFocus = true;
    this.fireEvent('focusenter', this, event);
  }

  onFocusLeave(this: any, event: any): void {
    if (this.destroying || this.destroyed) {
      return;
    }
    this.focusEnterEvent = null;
    this.containsFocus = false;
    this.fireEvent('focusleave', this, event);
  }

  // ---- Where the focus goes

  /** Gives the focus back to where it came from, when the component goes out of sight with it. */
  revertFocus(this: any): void {
    const { focusOrigin, el } = this;
    if (this.preventRefocus || !focusOrigin || !el?.contains(getActiveElement())) {
      return;
    }
    const { relatedTarget, fromComponent } = focusOrigin;
    if (
      isElsewhere(relatedTarget) &&
      relatedTarget.isConnected &&
      fly(relatedTarget, '_revert').isFocusable()
    ) {
      returnsTo = relatedTarget;
      asap(() => {
        returnsTo = null;
      });
      fly(relatedTarget, '_revert').focus();
    } else if (fromComponent && !fromComponent.destroyed) {
      fromComponent.focus();
    }
  }

  /** The component that should have the focus when this one can't. */
  findFocusTarget(this: any): any {
    const isGoing = (component: any) => {
      for (let each = component; each; each = each.getRefOwner?.()) {
        if (each === this || each.disabling || each.destroying) {
          return true;
        }
      }
      return false;
    };
    for (let owner = this.getRefOwner?.(); owner; owner = owner.getRefOwner?.()) {
      if (owner.destroying || owner.disabled || owner.disabling || !owner.isVisible?.(true)) {
        continue;
      }
      const candidates: any[] = owner.query?.(':canfocus()') ?? [];
      const active = candidates.indexOf(ComponentManager.getActiveComponent());
      const ordered =
        active < 0
          ? candidates
          : [...candidates.slice(active + 1), ...candidates.slice(0, active).reverse(), candidates[active]];
      const target = ordered.find((each) => !isGoing(each));
      if (target) {
        return target;
      }
      if (owner.focusable && owner.isFocusable()) {
        return owner;
      }
    }
    return null;
  }

  disableFocusable(this: any): void {
    if (this.hasFocus || this.containsFocus) {
      this.findFocusTarget()?.focus();
    }
    const element = this.focusCls && this.getFocusClsEl();
    element?.removeCls(this.removeClsWithUI(this.focusCls, true));
  }

  // ---- Tab stops

  getTabIndex(this: any): number | undefined {
    if (!this.focusable) {
      return undefined;
    }
    const focusEl = this.rendered ? this.getFocusEl() : null;
    if (focusEl) {
      const index = focusEl.isComponent ? focusEl.getTabIndex() : focusEl.dom.getAttribute('tabindex');
      this.tabIndex = index ?? this.tabIndex;
    }
    return this.tabIndex == null ? undefined : Number(this.tabIndex);
  }

  setTabIndex(this: any, tabIndex: number, element?: any): void {
    if (!this.focusable) {
      return;
    }
    this.tabIndex = tabIndex;
    const focusEl = element ?? (this.rendered ? this.getFocusEl() : null);
    if (focusEl?.isComponent) {
      focusEl.setTabIndex(tabIndex);
    } else {
      focusEl?.dom?.setAttribute('tabindex', tabIndex);
    }
  }

  disableTabbing(this: any): void {
    const { el } = this;
    const focusEl = this.getFocusEl();
    const stops = el?.saveTabbableState() ?? [];
    if (focusEl?.isComponent) {
      focusEl.disableTabbing();
    } else if (focusEl && el && !el.contains(focusEl)) {
      stops.push(...focusEl.saveTabbableState({ skipChildren: true }));
    }
    this.disabledStops = [...(this.disabledStops ?? []), stops];
  }

  enableTabbing(this: any): void {
    const focusEl = this.getFocusEl();
    if (focusEl?.isComponent) {
      focusEl.enableTabbing();
    }
    restoreTabStops(this.disabledStops?.pop());
  }

  /** Tells people and programs that the component is busy, and keeps the focus out of it. */
  updateMaskState(this: any, masked: boolean, mask: any): void {
    const maskId = mask.ariaEl?.id ?? mask.el?.id;
    const dom = this.ariaEl?.dom;
    if (masked) {
      this.disableTabbing();
    } else {
      this.enableTabbing();
    }
    this.setMasked(masked);
    if (!dom) {
      return;
    }
    if (masked) {
      dom.setAttribute('aria-busy', 'true');
      this._savedAriaDescribedBy = dom.getAttribute('aria-describedby') ?? undefined;
      dom.setAttribute('aria-describedby', maskId);
    } else {
      dom.removeAttribute('aria-busy');
      if (dom.getAttribute('aria-describedby') === maskId) {
        if (this._savedAriaDescribedBy) {
          dom.setAttribute('aria-describedby', this._savedAriaDescribedBy);
        } else {
          dom.removeAttribute('aria-describedby');
        }
        this._savedAriaDescribedBy = undefined;
      }
    }
  }

  destroyFocusable(this: any): void {
    this.focusListeners?.destroy();
    for (const name of [
      'focusListeners',
      'focusEnterEvent',
      'focusOrigin',
      'focusTask',
      'focusEl',
      'ariaEl',
    ]) {
      this[name] = null;
    }
  }
}
