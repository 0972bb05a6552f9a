/*
 * Renders a button as two sibling elements, an anchor for the main part and a span for the arrow,
 * so that each can have its own focus, label and click. A click is sorted by the element it
 * belongs to: the arrow's goes to the menu and then to the arrow handler, any other toggles the
 * button and runs the main handler. Whether the arrow is a tab stop depends on the disabled state,
 * `split` and `tabIndex`, which later changes bring together in `syncArrowTab`. Focus that moves
 * from one part to the other counts neither as entering the button nor as leaving it.
 */
import { setTip } from '../component/tip';
import { define } from '../core/class/define';
import { callback, isObject } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { DomHelper } from '../dom/DomHelper';
import type { DovaElement } from '../dom/DovaElement';
import type { DovaEvent } from '../event/DovaEvent';
import { Button, type ButtonEvents, type ButtonOptions } from './Button';

export interface SplitButtonEvents extends ButtonEvents {
  arrowclick: [button: SplitButton, event: DovaEvent];
}

export interface SplitButtonOptions extends ButtonOptions {
  listeners: Listeners<SplitButtonEvents> | null;
  /** Called with the button and the event when the arrow is clicked. */
  arrowHandler: ButtonOptions['handler'];
}

/**
 * Merges with the class below, which gives `arrowHandler` a type without creating a field.
 */
export interface SplitButton extends Pick<SplitButtonOptions, 'arrowHandler'> {}

interface FocusMove {
  fromElement: any;
  toElement: any;
}

/**
 * A button with a second one at its end, which opens the menu. Both take the focus. What surrounds them has no role,
 * since assistive technology knows no button inside another.
 */
export class SplitButton extends Button {
  static {
    define(this, 'Dova.button.Split', {
      alternateClassName: 'Dova.SplitButton',
      wtype: 'splitbutton',
      childEls: ['arrowEl'],
      isSplitButton: true,
      split: true,
      arrowCls: 'split',
      autoEl: { tag: 'span', unselectable: 'on' },
      ariaEl: 'btnWrap',
    });
  }

  /**
   * `declare` emits no field. A real one would be initialised after `super()` returns and
   * overwrite whatever had been set by then.
   */
  declare readonly isSplitButton: true;
  declare arrowEl: DovaElement;

  constructor(options?: Partial<SplitButtonOptions>) {
    super(options);
  }

  // ---- Rendering

  override renderWrap(values: Record<string, any>, content: string): string {
    const { id, ui, btnWrapCls, splitCls, childElCls, ariaAttributes } = values;
    const wrap = {
      tag: 'a',
      id: `${id}-btnWrap`,
      'data-ref': 'btnWrap',
      unselectable: 'on',
      cls: `${btnWrapCls} ${btnWrapCls}-${ui} ${splitCls}${childElCls}`,
      html: content,
      ...ariaAttributes,
      ...this.getAnchorAttributes(),
    };
    // The anchor attributes are spread last, so their `tabindex`, `href` and `target` win over
    // equal names in `ariaAttributes`.
    return DomHelper.markup([wrap, this.describeArrow(values)]);
  }

  private describeArrow({ id, tabIndex, arrowElCls }: Record<string, any>): Record<string, any> {
    const { arrowTooltip: tip, arrowVisible, hidden, disabled } = this;
    // A tooltip may be a string or an object with a text. Either `'More'` or `{ text: 'More' }`
    // gives the label "More"; without a text the arrow is labelled by the element with the
    // button's own id.
    const label = isObject(tip) ? (tip as { text?: string }).text : tip;
    return {
      tag: 'span',
      id: `${id}-arrowEl`,
      'data-ref': 'arrowEl',
      'data-componentid': id,
      cls: `${arrowElCls}${arrowVisible ? '' : ' w-hidden-display'}`,
      role: 'button',
      hidefocus: 'on',
      unselectable: 'on',
      tabindex: arrowVisible ? tabIndex : null,
      'aria-hidden': !!hidden,
      'aria-disabled': !!disabled,
      'aria-label': label || null,
      'aria-labelledby': label ? null : id,
      ...this.getMenuAria(),
    };
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    if (this.arrowTooltip) {
      setTip(this.arrowEl, this.arrowTooltip, this.tooltipType);
    }
  }

  override getMenuAriaEl(): DovaElement {
    // Sends later menu updates to the element whose markup got the same attributes in
    // `describeArrow`.
    return this.arrowEl;
  }

  // ---- Clicks

  override isWithinTrigger(event: DovaEvent): boolean {
    // Goes by the element instead of comparing coordinates as the base button does, so the result
    // doesn't hang on where the pointer is.
    return event.within(this.arrowEl, false, true);
  }

  override onClick(event?: DovaEvent): void {
    // Comes before the disabled check, so it also happens for a disabled button.
    this.doPreventDefault(event);
    if (this.disabled) {
      return;
    }
    // A call without an event counts as a click on the main part.
    if (event && this.isWithinTrigger(event)) {
      event.preventDefault();
      this.maybeShowMenu(event);
      this.fireArrowHandler(event);
    } else {
      this.doToggle();
      // Toggling can run listeners, and one of them may have destroyed the button.
      if (!this.destroyed) {
        this.fireHandler(event);
      }
    }
  }

  /**
   * Checks `destroyed` twice, because showing the menu may end the button's life and so may a
   * listener of `arrowclick`.
   */
  private fireArrowHandler(event: DovaEvent): void {
    if (!this.destroyed) {
      this.fireEvent('arrowclick', this, event);
    }
    if (!this.destroyed) {
      callback(this.arrowHandler, this.scope ?? this, [this, event], 0, this);
    }
  }

  setArrowHandler(handler: SplitButtonOptions['arrowHandler'], scope?: any): void {
    this.arrowHandler = handler;
    // The scope is kept on the button itself. Without a new one the current scope stays, and with
    // none at all the handler runs on the button.
    this.scope = scope ?? this.scope;
  }

  // ---- The arrow

  override _addSplitCls(): void {
    super._addSplitCls();
    this.arrowEl.setDisplayed(true);
    // `toggleArrow` sets `split` before it calls this; otherwise the arrow would get no tab stop
    // here.
    this.syncArrowTab(!this.disabled);
  }

  override _removeSplitCls(): void {
    super._removeSplitCls();
    this.arrowEl.setDisplayed(false);
    // `split` is still true at this point, since the class names to remove are derived from it, so
    // the tab stop has to be refused explicitly.
    this.syncArrowTab(false);
  }

  /**
   * With `split` true and a `tabIndex` of 0, true gives 0 and false gives null. A hidden arrow
   * gets null either way, so enabling the button doesn't bring it back into the tab order.
   */
  private syncArrowTab(isStop: boolean): void {
    this.arrowEl?.set({ tabindex: isStop && this.split ? this.tabIndex : null });
  }

  override onDisable(): void {
    super.onDisable();
    this.syncArrowTab(false);
    this.arrowEl.set({ 'aria-disabled': true });
  }

  override onEnable(): void {
    super.onEnable();
    this.syncArrowTab(true);
    this.arrowEl.set({ 'aria-disabled': false });
  }

  override onShow(...args: any[]): void {
    super.onShow(...args);
    this.arrowEl.set({ 'aria-hidden': false });
  }

  override onHide(...args: any[]): void {
    super.onHide(...args);
    this.arrowEl?.set({ 'aria-hidden': true });
  }

  // ---- Focus: moves between the two parts stay within the button

  override getFocusEl(): any {
    // This is the anchor, so `syncAnchor` finds the element it expects and keeps updating it.
    return this.btnWrap;
  }

  override getFocusClsEl(): any {
    // The focus classes depend on which part has the focus, so `handleFocusEvent` sets them on the
    // outer element itself.
    return null;
  }

  override setTabIndex(tabIndex: number, element?: any): void {
    super.setTabIndex(tabIndex, element);
    // Has to follow the base method, as it reads `this.tabIndex` again.
    this.syncArrowTab(!this.disabled);
  }

  private isInnerMove({ fromElement, toElement }: FocusMove): boolean {
    const parts = [this.btnWrap.dom, this.arrowEl.dom];
    // Both ends must be parts of this button: anchor to arrow is an inner move, a text field to
    // arrow is not.
    return parts.includes(fromElement) && parts.includes(toElement);
  }

  override isFocusing(move: FocusMove): boolean {
    return !!this.focusable && !this.isInnerMove(move);
  }

  override isBlurring(move: FocusMove): boolean {
    return !!this.focusable && !this.isInnerMove(move);
  }

  override handleFocusEvent(move: any): void {
    // Both classes are toggled each time, so the one for the part that isn't focused is taken
    // away.
    this.el.toggleCls(this._focusCls, move.toElement === this.btnWrap.dom);
    this.el.toggleCls(this._arrowFocusCls, move.toElement === this.arrowEl.dom);
    super.handleFocusEvent(move);
  }

  override handleBlurEvent(move: any): void {
    this.el.removeCls([this._focusCls, this._arrowFocusCls]);
    super.handleBlurEvent(move);
  }
}

declare module '../component/widgets' {
  interface Widgets {
    splitbutton: { type: SplitButton; options: SplitButtonOptions };
  }
}
