import { ComponentManager } from '../component/ComponentManager';
import { DelayedTask } from '../core/DelayedTask';
import type { DovaEvent } from '../event/DovaEvent';
import type { Menu } from './Menu';

export type MenuPointer = typeof menuPointer;

/** The field of a menu that people are typing in. It keeps the focus until a key or a click moves that. */
let typedField: HTMLElement | null = null;

/** What a menu makes of the pointer, and of keys that stand for a click. */
export const menuPointer = {
  /** The item that an event took place in. */
  getItemFromEvent(this: Menu, event: DovaEvent): any {
    const parent = this.layout.getRenderTarget().dom;
    let node: any = event.target;
    while (node && node.parentNode !== parent) {
      node = node.parentNode;
    }
    return node ? ComponentManager.get(node.id) : undefined;
  },

  onMouseOver(this: Menu, event: DovaEvent): void {
    const isEntering = !event.within(this.el, true, true);
    const { parentMenu, ownerCmp } = this;
    if (isEntering && parentMenu) {
      // On the way here the pointer may have crossed other items.
      parentMenu.setActiveItem(ownerCmp);
      ownerCmp.cancelDeferHide();
      parentMenu.mouseMonitor?.mouseenter?.();
      parentMenu.itemOverTask?.cancel();
    }
    if (this.disabled) {
      return;
    }
    const item = this.getItemFromEvent(event);
    if (event.pointerType === 'mouse') {
      this.itemToFocus = item;
    } else {
      this.startItemOver(event, item);
    }
    if (isEntering) {
      this.fireEvent('mouseenter', this, event);
    }
    if (!this.destroyed) {
      this.fireEvent('mouseover', this, item, event);
    }
  },

  /** A mouse that rests where a menu opens or scrolls is over an item, but has no say in where the focus goes. */
  onMouseMove(this: Menu, event: DovaEvent): void {
    const { itemToFocus } = this;
    if (itemToFocus) {
      this.itemToFocus = null;
      this.startItemOver(event, itemToFocus);
    }
  },

  startItemOver(this: Menu, event: DovaEvent, item: any): void {
    if (item) {
      this.itemOverTask ??= new DelayedTask(this.onItemOver, this);
      this.itemOverTask.delay(this.mouseLeaveDelay, null, null, [event, item]);
    }
  },

  /** Makes the item active that the pointer stays on. */
  onItemOver(this: Menu, event: DovaEvent, item: any): void {
    if (item.destroyed || item.destroying) {
      return;
    }
    const takesFocus = !typedField?.isConnected && (event.pointerType === 'mouse' || item.isMenuItem);
    if (takesFocus && !item.containsFocus && item.canFocus()) {
      item.focus();
    }
    item.expandMenu?.(event);
  },

  onInput(this: Menu, { target, browserEvent }: DovaEvent): void {
    // Boxes that are checked fire the event, too.
    if (target !== typedField && browserEvent.inputType) {
      typedField = target;
      target.addEventListener('blur', () => (typedField = null), { once: true });
    }
  },

  onMouseLeave(this: Menu, event: DovaEvent): void {
    this.itemOverTask?.cancel();
    if (!this.disabled && !this.destroyed) {
      this.fireEvent('mouseleave', this, event);
    }
  },

  onClick(this: Menu, event: DovaEvent): void {
    if (this.disabled) {
      event.stopEvent();
      return;
    }
    const item = this.getItemFromEvent(event);
    if (item?.isFollowingLink) {
      return;
    }
    let result: unknown;
    if (item?.isMenuItem) {
      if (item.menu && this.ignoreParentClicks) {
        event.stopEvent();
      } else {
        result = item.onClick(event);
      }
    }
    if (!item?.destroyed && result !== false && item?.opensMenu?.(event)) {
      // What the pointer was about to do is done by that.
      this.itemOverTask?.cancel();
      item.expandMenu(event, 0);
    }
    if (!this.destroyed) {
      this.fireEvent('click', this, item?.disabled ? undefined : item, event);
    }
  },

  /** Keeps the middle button from opening the link that every item is. */
  preventClick(this: Menu, event: DovaEvent): void {
    const item = this.getItemFromEvent(event);
    if (item?.isMenuItem && !item.href) {
      event.preventDefault();
    }
  },
};
