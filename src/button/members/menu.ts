import { cancelTip } from '../../component/tip';
import { destroy, isString, raise } from '../../core/lang';
import { registeredNames } from '../../core/registry';
import type { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import type { Menu } from '../../menu/Menu';
import type { Button } from '../Button';

export type ButtonMenu = typeof buttonMenu;

const isKey = (event?: DovaEvent) => !!event?.type.startsWith('key');

/** The menu that belongs to a button. */
export const buttonMenu = {
  getMenu(this: Button): any {
    return this.menu || null;
  },

  /** Takes a menu, a config of one, a list of items or a menu's id; null removes the menu. */
  setMenu(this: Button, given: any, destroyOld = true, initial = false): void {
    const old = initial ? null : this.menu;
    if (old) {
      this.menuListeners = destroy(this.menuListeners);
      if (old.ownerCmp === this) {
        old.ownerCmp = null;
      }
      if (destroyOld && this.destroyMenu && given !== old && given !== old.id) {
        old.destroy();
      }
    }
    this.menu = given ? registeredNames.get('Dova.menu.Manager').get(given, { ownerCmp: this }) : null;
    const { menu } = this;
    if (isString(menu)) {
      this.menu = null as never;
      raise(`No menu has the id "${menu}"`);
    }
    if (menu) {
      menu.setOwnerCmp(this, menu === given || isString(given));
      menu.menuClickBuffer = 250;
      this.menuListeners = this.mon(menu, {
        show: this.onMenuShow,
        hide: this.onMenuHide,
        destroy: this.onMenuDestroy,
        scope: this,
        destroyable: true,
      });
    }
    this.syncMenuAria();
    if (menu ? !old && this.arrowVisible : this.split) {
      this.toggleArrow(!!menu);
    }
  },

  /** The element that assistive technology knows as the menu's opener. */
  getMenuAriaEl(this: Button): DovaElement {
    return this.ariaEl;
  },

  getMenuAria(this: Button): Record<string, any> {
    const { menu } = this;
    return {
      'aria-haspopup': menu ? true : null,
      'aria-expanded': menu ? this.hasVisibleMenu() : null,
      'aria-owns': menu ? menu.id : null,
    };
  },

  syncMenuAria(this: Button): void {
    if (this.rendered) {
      this.getMenuAriaEl().set(this.getMenuAria());
    }
  },

  /** Whether the button has its menu open. Another one may have opened it, when they share it. */
  hasVisibleMenu(this: Button): boolean {
    const { menu } = this;
    return !!menu?.rendered && menu.ownerCmp === this && menu.isVisible();
  },

  maybeShowMenu(this: Button, event?: DovaEvent): void {
    const wasOpen = this.pressedWithMenu && !isKey(event);
    this.pressedWithMenu = false;
    // The press has closed the menu already; its click means no more than that.
    if (this.menu && !(event && wasOpen && !this.hasVisibleMenu())) {
      this.showMenu(event);
    }
  },

  /** What the user does to the button does to the menu: the pointer opens and closes it, keys go into it. */
  showMenu(this: Button, event?: DovaEvent): Button {
    const { menu } = this;
    if (!menu || !this.rendered) {
      return this;
    }
    if (this.tooltip && this.tooltipType !== 'title') {
      cancelTip(this.el);
    }
    if (menu.isVisible()) {
      if (isKey(event)) {
        menu.focus();
      } else {
        menu.hide();
      }
    } else if (!event || this.showEmptyMenu || menu.items.length) {
      if (menu.ownerCmp !== this) {
        // Buttons may share a menu. That the press on this one has closed it for another is no reason to wait.
        menu.setOwnerCmp(this, true);
        menu.lastHide = 0;
      }
      menu.autoFocus = isKey(event);
      menu.showBy(this.el, this.menuAlign);
    }
    return this;
  },

  hideMenu(this: Button): Button {
    if (this.hasVisibleMenu()) {
      this.menu.hide();
    }
    return this;
  },

  onMenuShow(this: Button, menu: Menu): void {
    if (menu.ownerCmp === this) {
      this.el.addCls(this._menuActiveCls);
      this.syncMenuAria();
      this.fireEvent('menushow', this, menu);
    }
  },

  onMenuHide(this: Button, menu: Menu): void {
    if (menu.ownerCmp === this) {
      this.el.removeCls(this._menuActiveCls);
      this.syncMenuAria();
      this.fireEvent('menuhide', this, menu);
    }
  },

  onMenuDestroy(this: Button): void {
    if (!this.destroying) {
      this.setMenu(null, false);
    }
  },

  // ---- The arrow

  /** The classes by which the style sheet draws the arrow. */
  getSplitCls(this: Button): string {
    const cls = `${this.baseCls}-${this.arrowCls}`;
    return this.split ? `${cls} ${cls}-${this.arrowAlign}` : '';
  },

  updateArrowVisible(this: Button, visible: boolean): void {
    if (this.rendered && (!visible || this.menu || this.isSplitButton)) {
      this.toggleArrow(visible);
    }
  },

  toggleArrow(this: Button, visible: boolean): void {
    if (visible) {
      this.split = true;
      if (this.rendered) {
        this._addSplitCls();
      }
    } else {
      if (this.rendered) {
        this._removeSplitCls();
      }
      this.split = false;
    }
    this.updateLayout();
  },

  _addSplitCls(this: Button): void {
    this.btnWrap.addCls(this.getSplitCls());
  },

  _removeSplitCls(this: Button): void {
    this.btnWrap.removeCls(this.getSplitCls());
  },
};
