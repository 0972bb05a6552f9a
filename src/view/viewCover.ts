/*
 * Methods that run with a view as `this` and keep their state on it: the load mask, the minimum
 * height lent to it, and the scroll position. The mask's own events drive the height, raised
 * before it shows and put back when it hides. Dragging is apart from this: its CSS rules lie in
 * one style sheet shared by all views, with a map from each view to its rule.
 */
import { create } from '../core/class/define';
import type { Store } from '../data/store/Store';
import { StyleSheets } from '../dom/CSS';
import type { AbstractView } from './AbstractView';

export type ViewCover = typeof viewCover;

/** Rules for items that can be dragged, by the view. */
const dragRules = new WeakMap<AbstractView, CSSRule>();
/**
 * Made when the first view needs a rule, and kept from then on.
 */
let viewStyleSheet: CSSStyleSheet | undefined;

/** What lies over the items, and how they move under the pointer. */
export const viewCover = {
  // ---- The mask while records are on their way

  createMask(this: AbstractView, given?: any): any {
    const { store, loadingText, loadingUseMsg, loadingCls } = this;
    // No mask is made for an empty store or one that loads synchronously, as there would be no
    // wait to cover.
    if (store && !store.isEmptyStore && !store.loadsSynchronously()) {
      this.loadMask = create('Dova.LoadMask', {
        target: this,
        msg: loadingText,
        useMsg: loadingUseMsg,
        ...(loadingCls ? { msgCls: loadingCls } : {}),
        ...(typeof given === 'object' ? given : {}),
      });
      // What `given` holds is spread last above, so it wins over the view's own settings.
      this.loadMask.on({ beforeshow: this.onMaskBeforeShow, hide: this.onMaskHide, scope: this });
      this.loadMask.bindStore(store);
    }
    return this.loadMask;
  },

  setMaskBind(this: AbstractView, store: Store | null): void {
    // Until a mask exists, `loadMask` may hold just the option for one, which becomes `given`.
    // `createMask` reads `this.store`, not the argument, so the view's store has to be set before.
    if (this.rendered && this.loadMask && store && !this.loadMask.isLoadMask) {
      this.createMask(this.loadMask);
    }
    if (this.loadMask?.isLoadMask && !this.loadMask.destroyed) {
      this.loadMask.bindStore(store);
    }
  },

  /** Makes room for the mask's message. */
  onMaskBeforeShow(this: AbstractView): void {
    // With a `loadingHeight` of 200, a view 120 high gets a minimum of 200, while one 300 high is
    // left alone.
    const { loadingHeight } = this;
    if (loadingHeight && loadingHeight > this.getHeight()) {
      this.hasLoadingHeight = true;
      // Saved before `setMinHeight` is called, for `onMaskHide` to put back.
      this.oldMinHeight = this.minHeight;
      this.setMinHeight(loadingHeight);
    }
  },

  onMaskHide(this: AbstractView): void {
    // The flag limits this to a height that was really raised.
    if (this.hasLoadingHeight && !this.destroying) {
      this.hasLoadingHeight = false;
      this.setMinHeight(this.oldMinHeight ?? null);
    }
  },

  // ---- Scrolling

  onViewScroll(this: AbstractView, _scroller: unknown, x: number, y: number): void {
    this.fireEvent('scroll', this, x, y);
  },

  onViewScrollEnd(this: AbstractView, _scroller: unknown, x: number, y: number): void {
    this.fireEvent('scrollend', this, x, y);
  },

  saveScrollState(this: AbstractView): void {
    if (this.rendered) {
      this.scrollState = { top: this.getScrollY(), left: this.getScrollX() };
    }
  },

  // Goes to the position last saved, so `saveScrollState` has to come first.
  restoreScrollState(this: AbstractView): void {
    if (this.rendered) {
      this.scrollTo(this.scrollState.left, this.scrollState.top);
    }
  },

  // ---- Dragging

  /** Whether the framework drags the items, so that the browser leaves their images and links alone. */
  setItemsDraggable(this: AbstractView, draggable: boolean): void {
    // The map tells whether the rule is there, so repeating a call with the same value changes
    // nothing.
    const rule = dragRules.get(this);
    if (draggable && !rule) {
      viewStyleSheet ??= StyleSheets.createStyleSheet('', 'AbstractView');
      const selector = `#${this.id} ${this.getItemSelector()}`;
      dragRules.set(this, StyleSheets.createRule(viewStyleSheet, selector, '-webkit-user-drag:none'));
    } else if (!draggable && rule) {
      dragRules.delete(this);
      // The position is looked up now because removing other views' rules shifts those after them.
      viewStyleSheet?.deleteRule([...viewStyleSheet.cssRules].indexOf(rule));
    }
  },
};
