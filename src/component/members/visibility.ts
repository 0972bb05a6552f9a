/*
 * Shows, hides, enables and disables a component, with the events, focus, layout and covers that
 * go with it. `show` and `hide` check owners, layouts and vetoes, then pass to `onShow` and
 * `afterShow`, or to `onHide`, which either finish at once or animate a ghost and finish when it
 * ends. `animatedGhost` tells which animation is current, so that a later call can overtake an
 * earlier one. Disabling keeps apart what was asked of the component itself and what came from its
 * owner. Only the outermost disabled component that masks gets a cover, and enabling it hands
 * covers down to those still disabled.
 */
import { resumeLayouts, suspendLayouts, tell } from '../../core/lang';
import { getActiveElement } from '../../dom/elementTabOrder';
import { get } from '../../dom/lookups';
import { GlobalEvents } from '../../event/GlobalEvents';
import type { Component } from '../Component';

interface State {
  /** While disabling goes on, its own calls are silent. */
  disabling: boolean;
  disableOnRender?: boolean;
  /** Whether the component was disabled before its owner was. */
  savedDisabled?: boolean;
  /** What keeps people from using the element. */
  disabledBy?: 'property' | 'mask' | null;
  /** Set by layouts that show one item at a time. */
  hiddenByLayout?: boolean | null;
  /** What stands in for the component while it is animated, and its box. */
  animatedGhost: Component | null;
  ghostBox: any;
  maximized?: boolean;
}

/** The component that another one is shown in; what floats for one can be seen without it. */
const shownIn = ({ ownerCt, floatParent, floating, ownerCmp }: Component): any =>
  ownerCt ?? floatParent ?? (floating ? null : ownerCmp);

export type Visibility = typeof visibility & State;

type Callback = ((this: any) => unknown) | null;

/** Elements that can be disabled themselves. */
const disabledRe = /^(?:button|input|select|textarea|optgroup|option|fieldset)$/i;
/** Elements that can hold no cover. */
const nonMaskableRe = /^(?:input|select|textarea|optgroup|option|table)$/i;

/** Showing and hiding, enabling and disabling. */
export const visibility = {
  disabledRe,
  nonMaskableRe,
  _showContext: { show: true },

  // Empty hook that `show` calls on a rendered component while layouts are still suspended, before
  // `onShow`.
  beforeShow(this: Component): void {},
  // Empty hook for when a `beforeshow` listener returns false; `hidden` is unchanged then.
  onShowVeto(this: Component): void {},

  /** Shows the component: from an element's place if it can be animated, and once its owners can be seen. */
  show(this: Component, animateTarget?: any, callback?: Callback, scope?: any): any {
    const { rendered, floating } = this;
    if (floating) {
      // While hidden, the component hears nothing of its owners.
      this.hierarchicallyHidden = this.isHierarchicallyHidden();
      if (rendered) {
        this.leaveDetachedBody();
      }
    }
    // The component can't be seen yet, so the wish is kept in `pendingShow` and no event is fired.
    // The animation target is dropped, only callback and scope are kept. A later `hide` clears the
    // wish.
    if (this.hierarchicallyHidden || (floating && this.ownerCt?.rendered === false)) {
      this.pendingShow = callback ? [null, callback, scope] : true;
      this.syncHierarchyEvents();
      return this;
    }
    // Already visible: neither `beforeshow` nor `show` is fired and the callback isn't called. A
    // floating component is still placed again and may come to the front.
    if (rendered && this.isVisible()) {
      if (floating) {
        this.onFloatShow();
        if (this.toFrontOnShow) {
          this.toFront();
        }
      }
      return this;
    }
    if (this.fireEvent('beforeshow', this) === false) {
      this.onShowVeto();
      return this;
    }
    // A `beforeshow` listener may have destroyed the component.
    if (this.destroyed) {
      return this;
    }
    this.hidden = false;
    delete this.getInherited().hidden;
    if (rendered && floating) {
      this.syncHierarchyEvents();
    }
    this.focusableContainer?.beforeFocusableChildShow(this);
    suspendLayouts();
    let isSuspended = true;
    // Gives back the suspension exactly once, whichever path gets here first. The call in
    // `finally` does nothing after a normal show, but keeps the count balanced when rendering or
    // `beforeShow` throws.
    const resume = (flush?: boolean) => {
      if (isSuspended) {
        isSuspended = false;
        resumeLayouts(flush);
      }
    };
    try {
      if (!rendered && (this.autoRender || floating)) {
        this.doAutoRender();
      }
      if (this.rendered) {
        this.beforeShow();
        // Comes before `onShow`, so that the suspension made here doesn't hold back the layout
        // that `onShow` asks for.
        resume();
        this.onShow(animateTarget, callback, scope);
        if (!this.destroyed) {
          this.afterShow(animateTarget, callback, scope);
        }
      } else {
        // Not every layout has rendered what was hidden.
        this.ownerCt?.updateLayout?.();
      }
    } finally {
      resume(true);
    }
    return this;
  },

  // The element is shown before the layout is updated, and fitting or constraining comes last,
  // when the size is known. The layout may destroy the component, hence the check in between.
  onShow(this: Component, _animateTarget?: any, _callback?: Callback, _scope?: any): void {
    this.setAriaState('hidden', false);
    if (this.floating) {
      this.leaveCorner();
    }
    this.el.show();
    if (!this.skipLayout) {
      this.updateLayout({ isRoot: false, context: this._showContext });
    }
    if (this.floating && !this.destroyed) {
      if (this.maximized) {
        this.fitContainer();
      } else if (this.constrain && this.componentLayoutCounter) {
        this.doConstrain();
      }
    }
  },

  // Without a `ghost` method or a visible target the show is completed at once. Otherwise a ghost
  // grows from the target's box to the component's own, and the callback and the component's
  // `show` event wait for its end, while the global `show` event is fired before the ghost starts.
  afterShow(this: Component, animateTarget?: any, callback?: Callback, scope?: any): void {
    const from = (this as any).ghost ? this.getAnimateTarget(animateTarget) : null;
    if (!from) {
      this.onShowComplete(callback, scope);
      if (!this.destroyed) {
        this.fireHierarchyEvent('show');
      }
      return;
    }
    // A hide may still be animating; the component has to be back in its place before its box is
    // measured.
    this.stopGhost();
    const [x, y] = this.el.getXY();
    const box = { x, y, width: this.el.dom.offsetWidth, height: this.el.dom.offsetHeight };
    const { x: fromX, y: fromY, width, height } = from.getBox();
    this.fireHierarchyEvent('show');
    const ghost = (this as any).ghost();
    ghost.el.stopAnimation();
    // Keeps the ghost out of sight until the animation puts it at the target's position.
    ghost.setX(-10_000);
    this.ghostBox = box;
    this.animatedGhost = ghost;
    ghost.el.animate({
      from: { x: fromX, y: fromY, width, height },
      to: box,
      listeners: {
        afteranimate: () => {
          // The component may have been hidden meanwhile.
          if (this.animatedGhost === ghost && !this.destroying && !this.destroyed && !this.hidden) {
            this.animatedGhost = null;
            // The animation sized the ghost's element directly, so the size that its layout
            // remembers no longer holds.
            delete ghost.componentLayout.lastComponentSize;
            (this as any).unghost();
            this.ghostBox = null;
            this.onShowComplete(callback, scope);
          }
        },
      },
    });
  },

  // Runs the callback before the `show` event, the reverse of `afterHide`. Either may destroy the
  // component, so that is checked after each.
  onShowComplete(this: Component, callback?: Callback, scope?: any): void {
    if (this.floating) {
      this.onFloatShow();
    }
    tell(callback, scope ?? this);
    if (this.destroyed) {
      return;
    }
    this.fireEvent('show', this);
    if (!this.destroyed) {
      this.focusableContainer?.onFocusableChildShow(this);
      delete this.hiddenByLayout;
    }
  },

  // Takes back a waiting show first, even if nothing else happens here. A component that isn't
  // rendered is only marked as hidden: it fires no `hide` event and the callback isn't called.
  hide(this: Component, animateTarget?: any, callback?: Callback, scope?: any): any {
    this.pendingShow = null;
    // A truthy answer means that the owner's layout has dealt with the request.
    if (this.ownerLayout?.allowItem?.(this, false)) {
      return this;
    }
    if (this.rendered && !this.isVisible()) {
      if (this.floating) {
        this.syncHierarchyEvents();
      }
      return this;
    }
    // A veto counts only while the owners can be seen; under a hidden owner the component is
    // marked as hidden all the same.
    const vetoed = this.hasListeners.beforehide && this.fireEvent('beforehide', this) === false;
    if (!vetoed || this.hierarchicallyHidden) {
      this.hidden = true;
      this.getInherited().hidden = true;
      this.focusableContainer?.beforeFocusableChildHide(this);
      this.fireHierarchyEvent('beforehide');
      if (this.rendered) {
        this.onHide(animateTarget, callback, scope);
      }
      if (this.floating && !this.destroyed) {
        this.syncHierarchyEvents();
      }
    }
    return this;
  },

  onHide(this: Component, animateTarget?: any, callback?: Callback, scope?: any): void {
    if (!this.destroying && !this.destroyed) {
      this.setAriaState('hidden', true);
    }
    // Focus is given back while the element is still displayed, before it or its ghost goes away.
    this.revertFocus();
    const to = (this as any).ghost ? this.getAnimateTarget(animateTarget) : null;
    // Undoes a show that is still animating, so that the ghost made below starts from the
    // component in its proper place.
    this.stopGhost();
    if (!to) {
      this.el.hide();
      if (this.floating) {
        this.moveToCorner();
      }
      this.afterHide(callback, scope);
      return;
    }
    const { x, y, width, height } = to.getBox();
    const ghost = (this as any).ghost();
    // Read before the ghost shrinks to the target's box, and given back to the ghost's element at
    // the end, so that its next use doesn't start with the shrunken size.
    const size = this.getSize();
    ghost.el.stopAnimation();
    this.animatedGhost = ghost;
    ghost.el.animate({
      to: { x, y, width, height },
      listeners: {
        afteranimate: () => {
          // Does nothing if a show has overtaken the hide: then `stopGhost` has cleared
          // `animatedGhost`, or another ghost is in it.
          if (this.animatedGhost === ghost && !this.destroying && !this.destroyed && this.hidden) {
            this.animatedGhost = null;
            delete ghost.componentLayout.lastComponentSize;
            (this as any).unghost(false);
            ghost.el.setSize(size);
            this.afterHide(callback, scope);
          }
        },
      },
    });
  },

  /** Ends an animation of a show or hide that is overtaken by the other: the component is in its place again. */
  stopGhost(this: Component): void {
    const { animatedGhost } = this;
    if (animatedGhost) {
      // Cleared before the animation is stopped: should stopping call `afteranimate`, the handler
      // finds that its ghost is no longer current and completes nothing.
      this.animatedGhost = null;
      animatedGhost.el.stopAnimation();
      (this as any).unghost(true, false);
    }
  },

  // The owner's layout is updated first, then the page and the component's listeners are told, and
  // the callback comes last. It is left out if a listener has destroyed the component.
  afterHide(this: Component, callback?: Callback, scope?: any): void {
    delete this.getInherited().topmostFocusEvent;
    this.hiddenByLayout = null;
    if (this.ownerLayout) {
      this.updateLayout({ isRoot: false });
    }
    this.focusableContainer?.onFocusableChildHide(this);
    this.fireHierarchyEvent('hide');
    this.fireEvent('hide', this);
    if (!this.destroyed) {
      tell(callback, scope ?? this);
    }
  },

  /** Tells the whole page, when somebody listens. */
  fireHierarchyEvent(this: Component, name: string): void {
    if (GlobalEvents.hasListeners[name]) {
      GlobalEvents.fireEvent(name, this);
    }
  },

  /** The element that showing grows out of and hiding shrinks to; null when people can't see it. */
  getAnimateTarget(this: Component, given?: any): any {
    // A target given with the call wins over the configured one. It may be a component, whose
    // element is used, or anything that `get` can look up. With null as the answer, showing and
    // hiding go on without animation.
    const target = given ?? this.animateTarget;
    const element = target?.isComponent ? target.getEl() : get(target);
    return element?.dom?.isConnected && element.isVisible(true) ? element : null;
  },

  // Roles listed in `ariaStaticRoles` get no state attributes.
  setAriaState(this: Component, name: 'hidden' | 'disabled', value: boolean): void {
    if (!this.ariaStaticRoles[this.ariaRole as string]) {
      this.ariaEl?.dom?.setAttribute(`aria-${name}`, String(value));
    }
  },

  // Takes `showAt([10, 20], options)` as well as `showAt(10, 20, options)`; in the array form the
  // second argument holds the options.
  showAt(this: Component, x: any, y?: any, animate?: any): any {
    const [left, top, options] = Array.isArray(x) ? [x[0], x[1], y] : [x, y, animate];
    this.clearAlignEl();
    // There is no element to move yet, so the position is left in `x` and `y` before `show`
    // renders the component.
    if (!this.rendered && (this.autoRender || this.floating)) {
      this.x = left;
      this.y = top;
      return this.show();
    }
    if (this.floating) {
      this.setPosition(left, top, options);
    } else {
      this.setPagePosition(left, top, options);
    }
    return this.show();
  },

  // Does nothing for a component that doesn't float, or without a target: it isn't even shown. The
  // alignment is kept in fields, with the component's defaults for what is left out, and
  // `onFloatShow` is called for the placing.
  showBy(this: Component, target: any, position?: string, offsets?: any): any {
    if (this.floating && target) {
      this._lastAlignTarget = target.isComponent ? target : get(target);
      this._lastAlignToPos = position ?? this.defaultAlign;
      this._lastAlignToOffsets = offsets ?? this.alignOffset;
      if (this.rendered && this.isVisible()) {
        this.onFloatShow();
      }
      this.show();
    }
    return this;
  },

  /** Where one item shows at a time, another one may be seen without being the one that is. */
  setVisible(this: Component, visible: boolean): any {
    if (!visible) {
      return this.hide();
    }
    return this.ownerLayout?.allowItem?.(this, true) ? this : this.show();
  },

  setHidden(this: Component, hidden: boolean): any {
    return this.setVisible(!hidden);
  },

  // A component that isn't rendered is never visible, though `isHidden` may be false for it.
  // Owners are looked at only with `deep`.
  isVisible(this: Component, deep?: boolean): boolean {
    return !this.hidden && this.rendered && !this.destroyed && !(deep && this.isHierarchicallyHidden());
  },

  isHidden(this: Component): boolean {
    return this.hidden;
  },

  /** Whether an owner hides the component, or has it collapsed. */
  isHierarchicallyHidden(this: Component): boolean {
    // Climbs from owner to owner. A child that isn't immune to collapsing ends the climb with the
    // collapsed state of its owner. An immune one is hidden by a collapsed owner unless its own
    // `collapseImmune` is true; then the search goes on above. So such a child in a collapsed
    // panel, itself in an open and visible container, comes out as not hidden.
    let child: any = this;
    for (let parent = shownIn(child); parent; parent = shownIn(parent)) {
      const state = parent.getInherited();
      if (state.hidden) {
        return true;
      }
      if (child.getInherited().collapseImmune) {
        if (parent.collapsed && child.collapseImmune !== true) {
          return true;
        }
      } else {
        return !!state.collapsed;
      }
      child = parent;
    }
    return false;
  },

  /** Marks the component as hidden or shown, for layouts that do the rest themselves. */
  setHiddenState(this: Component, hidden: boolean): void {
    const state = this.getInherited();
    this.hidden = hidden;
    if (hidden) {
      state.hidden = true;
    } else {
      delete state.hidden;
    }
    if (this.floating) {
      this.syncHierarchyEvents();
    }
    this.zIndexManager?.onComponentShowHide(this);
  },

  // ---- Enabling and disabling

  disable(this: Component, silent?: boolean, fromParent?: boolean): any {
    const state = this.getInherited();
    // Only a direct call leaves a mark of the component's own. If an owner disabled it first,
    // calling `disable()` still records the mark but fires no second event, and the component
    // stays disabled when the owner is enabled again.
    if (!fromParent) {
      state.disabled = true;
      this.savedDisabled = true;
    }
    // Set before `onDisable` runs, so that components below can find that a cover above them
    // exists.
    if (this.maskOnDisable) {
      state.disableMask = true;
    }
    if (!this.disabled) {
      // The search for another place for the focus passes over this component.
      this.disabling = true;
      try {
        this.focusableContainer?.beforeFocusableChildDisable(this);
        this.addCls(this.disabledCls);
        if (this.rendered) {
          this.onDisable();
        } else {
          // There is no element to work on yet; `enable` removes this note again.
          this.disableOnRender = true;
        }
      } finally {
        this.disabling = false;
      }
      this.disabled = true;
      if (silent !== true) {
        this.fireEvent('disable', this);
      }
      this.focusableContainer?.onFocusableChildDisable(this);
    }
    return this;
  },

  enable(this: Component, silent?: boolean, fromParent?: boolean): any {
    const state = this.getInherited();
    if (!fromParent) {
      delete state.disabled;
      this.savedDisabled = false;
    }
    // Has to go before `onEnable`, which gives covers to items below: they would otherwise still
    // find this component's mark and stay without.
    if (this.maskOnDisable) {
      delete state.disableMask;
    }
    // When the call comes from the owner, a component that is marked as disabled in its own right
    // stays so.
    if (this.disabled && !(fromParent && state.disabled)) {
      this.focusableContainer?.beforeFocusableChildEnable(this);
      delete this.disableOnRender;
      this.removeCls(this.disabledCls);
      if (this.rendered) {
        this.onEnable();
      }
      this.disabled = false;
      // It is usable again, yet an owner is masked, so it has to count among what that mask
      // covers.
      if (this.rendered && this.getInheritedConfig('masked', true)) {
        this.joinCovered();
      }
      if (silent !== true) {
        this.fireEvent('enable', this);
      }
      this.focusableContainer?.onFocusableChildEnable(this);
      this.reclaimFocus();
    }
    return this;
  },

  // Deals with the focus before the element is covered. Which way depends on whether the component
  // can take focus itself, holds it somewhere inside, or only has the active element within it.
  onDisable(this: Component): void {
    if (this.focusable) {
      this.disableFocusable();
    } else if (this.containsFocus) {
      // While a form is being saved, nobody means to type elsewhere.
      this.passFocusOn(null);
    } else if (this.el.contains(getActiveElement())) {
      // It is only on its way here.
      this.passFocusOn();
    }
    this.setAriaState('disabled', true);
    this.coverDisabled();
  },

  onEnable(this: Component): void {
    if (this.focusable) {
      this.enableFocusable();
    }
    this.setAriaState('disabled', false);
    // Kept in a local, because the field is reset before the items are looked at. It must be null
    // by then, as `coverDisabled` does nothing while it is set.
    const { disabledBy } = this;
    if (disabledBy === 'property') {
      this.el.dom.disabled = false;
    }
    this.coverDisabledPart(false);
    this.disabledBy = null;
    // If this component had no cover of its own, nothing was uncovered by enabling it and the
    // items need nothing.
    if (disabledBy) {
      this.coverDisabledItems();
    }
  },

  /** Keeps people from using the component's element: unless an owner's cover does so already. */
  coverDisabled(this: Component): void {
    if (!this.maskOnDisable || this.disabledBy || this.getInheritedConfig('disableMask', true)) {
      return;
    }
    const { nodeName } = this.el.dom;
    // Form controls are switched off by their own `disabled` property. Of the rest, elements that
    // can hold no cover, such as a table, get neither, and `disabledBy` stays empty.
    if (disabledRe.test(nodeName)) {
      this.el.dom.disabled = true;
      this.disabledBy = 'property';
    } else if (!nonMaskableRe.test(nodeName)) {
      this.disabledBy = 'mask';
      this.coverDisabledPart(true);
    }
  },

  /** Gives those below that are still disabled a cover of their own, now that this one's is gone. */
  coverDisabledItems(this: Component): void {
    // An item that was disabled in its own right gets a cover and the search stops there, as that
    // cover serves what is below it. Through the others it goes on downwards, so a disabled field
    // in an enabled panel is still found.
    for (const item of this.getRefItems?.() ?? []) {
      if (item.rendered && item.disabled && item.savedDisabled) {
        item.coverDisabled?.();
      } else {
        item.coverDisabledItems?.();
      }
    }
  },

  setDisabled(this: Component, disabled: boolean): any {
    return disabled ? this.disable() : this.enable();
  },

  isDisabled(this: Component): boolean {
    return this.disabled;
  },
};
