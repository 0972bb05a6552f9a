/*
 * Holds the keyboard handling of menus as functions that run with a Menu as this. The key map is
 * built first, and its handlers then move the focus among the items, pass Enter and Space on as
 * clicks, or cross between menus. Crossing relies on parentMenu and ownerCmp, which MenuItem sets
 * by the time it shows a submenu.
 */
import { FocusableContainer } from '../component/FocusableContainer';
import type { DovaElement } from '../dom/DovaElement';
import type { DovaEvent } from '../event/DovaEvent';
import type { KeyNav } from '../event/KeyNav';
import { keyCodes } from '../event/keyCodes';
import type { Menu } from './Menu';

export type MenuKeys = typeof menuKeys;

/** What a menu makes of the keyboard. */
export const menuKeys = {
  createFocusableContainerKeyNav(this: Menu, element: DovaElement): KeyNav {
    // In an object literal super would look in Object.prototype, so the method to build on is
    // called by name.
    const keyNav = FocusableContainer.prototype.createFocusableContainerKeyNav.call(this, element) as KeyNav;
    const { map } = keyNav;
    map.processEvent = this.processKeyEvent;
    map.processEventScope = this;
    keyNav.addBindings({ esc: this.onEscapeKey });
    map.addBinding({
      key: /[\p{L}\p{N}]/u,
      shift: false,
      ctrl: false,
      alt: false,
      fn: (_key: number, event: DovaEvent) => this.onShortcutKey(event),
    });
    return keyNav;
  },

  /** Esc closes the menu from fields in it, too, which have the other keys to themselves. */
  processKeyEvent(this: Menu, event: DovaEvent): DovaEvent {
    return event.getKey() === keyCodes.ESC
      ? event.chain({ target: this.el.dom, isTranslation: true })
      : event;
  },

  onEscapeKey(this: Menu, event?: DovaEvent): void {
    if (this.floating) {
      event?.stopEvent();
      this.hide();
    }
  },

  onFocusableContainerTabKey(this: Menu, event: DovaEvent): boolean {
    if (!this.floating) {
      return true;
    }
    if (event.shiftKey) {
      event.preventDefault();
    } else {
      // From there the browser goes on.
      this.returnFocus();
    }
    this.hide();
    return true;
  },

  onFocusableContainerEnterKey(this: Menu, event: DovaEvent): void {
    this.onClick(event);
  },

  onFocusableContainerSpaceKey(this: Menu, event: DovaEvent): void {
    this.onClick(event);
  },

  onFocusableContainerLeftKey(this: Menu, event: DovaEvent): void {
    const { parentMenu, ownerCmp } = this;
    event.preventDefault();
    if (parentMenu?.isMenuBar) {
      parentMenu.goBeside(ownerCmp, event, false);
    } else if (parentMenu) {
      // The focus leaves first, so that the menu is not hidden around it.
      ownerCmp.focus();
      this.hide();
    }
  },

  onFocusableContainerRightKey(this: Menu, event: DovaEvent): void {
    event.preventDefault();
    const item = this.getFocusableFromEvent(event);
    if (item?.menu) {
      item.expandMenu(event, 0);
      return;
    }
    // Climbs to the menu that hangs directly from a bar. From Recent inside File it stops at
    // File's menu, and the bar goes on from File to the item beside it. Without a bar the climb
    // ends at a menu with no parent, and nothing happens.
    let menu: Menu = this;
    while (menu.parentMenu && !menu.parentMenu.isMenuBar) {
      menu = menu.parentMenu;
    }
    menu.parentMenu?.goBeside(menu.ownerCmp, event, true);
  },

  /** Goes from an item to the one beside it. An open menu stays behind, and the next one opens. */
  goBeside(this: Menu, item: any, event: DovaEvent, forward: boolean): void {
    // Read before the focus moves, because an item that loses the focus sets about hiding its
    // submenu.
    const isOpen = item?.menu?.isVisible();
    const next = this.findNextFocusableChild({ child: item ?? null, step: forward });
    next?.focus();
    if (isOpen) {
      // Comes after focus(), since expandMenu does nothing for an item that is not active.
      next?.expandMenu?.(event, 0);
    }
  },

  moveChildFocus(this: Menu, event: DovaEvent, forward: boolean): any {
    const child = this.getFocusableFromEvent(event) ?? null;
    const next = this.findNextFocusableChild({ child, step: forward });
    next?.focus();
    return next;
  },

  /** Goes to the next item that begins with a letter or digit. */
  onShortcutKey(this: Menu, event: DovaEvent): void {
    const { key, metaKey } = event.browserEvent;
    const items = this.items.items.filter(({ text }: any) => text);
    // The search starts behind the last focused item and wraps round. In Copy, Cut, Paste with
    // Copy focused, the order is Cut, Paste, Copy, so C goes to Cut and, pressed again, back to
    // Copy. With no such item indexOf gives -1, and the search starts at the top.
    const start = items.indexOf(this.lastFocusedChild) + 1;
    const inOrder = [...items.slice(start), ...items.slice(0, start)];
    // The key binding sets no condition for Meta, so combinations with it are left to the browser
    // here.
    const found = metaKey
      ? null
      : inOrder.find((item) => startsWith(item, key) && this.canActivateItem(item));
    if (found) {
      event.preventDefault();
      found.focus();
    }
  },
};

/** What people see counts, not the markup. */
const startsWith = ({ textEl, el }: any, character: string): boolean =>
  (textEl ?? el).dom.textContent.trimStart().toUpperCase().startsWith(character.toUpperCase());
