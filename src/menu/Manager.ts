import { ComponentManager } from '../component/ComponentManager';
import { Base } from '../core/class/Base';
import { define, instanceOf } from '../core/class/define';
import { isArray, isString } from '../core/lang';
import { getDoc, getDom } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import { keyCodes } from '../event/keyCodes';
import type { Menu } from './Menu';
import type { MenuCheckItem } from './MenuCheckItem';

/** Knows which menus are open, closes them when people press elsewhere, and keeps the groups of check items. */
class ManagerClass extends Base {
  static {
    define(this, 'Dova.menu.Manager', { alternateClassName: 'Dova.menu.MenuMgr', singleton: true });
  }

  /** The floating menus that show. */
  declare visible: Menu[];
  /** Check items by the name of their group. */
  declare groups: Record<string, MenuCheckItem[]>;

  override construct(): void {
    this.visible = [];
    this.groups = Object.create(null) as Record<string, MenuCheckItem[]>;
    GlobalEvents.on('mousedown', this.checkActiveMenus, this);
    getDoc().on('keydown', this.onKeyDown, this, { capture: true });
  }

  /**
   * A menu from its id, its config or a list of its items; `defaults` win over a config. The id of anything else is
   * answered as it is.
   */
  get(given: any, defaults?: object): any {
    if (isString(given)) {
      const component = ComponentManager.get(given);
      return component?.isMenu ? component : given;
    }
    if (given.isComponent) {
      return given;
    }
    return ComponentManager.create({ ...(isArray(given) ? { items: given } : given), ...defaults }, 'menu');
  }

  // ---- Open menus

  /** Hides all menus that float. Answers whether there was one. */
  hideAll(): boolean {
    const menus = this.visible.slice();
    for (const menu of menus) {
      if (!menu.destroyed) {
        menu.hide();
      }
    }
    return menus.length > 0;
  }

  onShow(menu: Menu): void {
    if (menu.floating && !this.visible.includes(menu)) {
      this.visible.push(menu);
    }
  }

  onHide(menu: Menu): void {
    this.visible = this.visible.filter((each) => each !== menu);
  }

  /** Hides the menus that a press is outside of. */
  checkActiveMenus(event: DovaEvent): void {
    for (const menu of this.visible.slice()) {
      if (!menu.destroyed && !menu.owns(event) && !isHeld(menu, event)) {
        menu.hide();
      }
    }
  }

  /** Esc closes a menu also while the focus is elsewhere, such as on the button that has opened it. */
  onKeyDown(event: DovaEvent): void {
    const menu = this.visible.at(-1);
    if (menu && event.getKey() === keyCodes.ESC && !this.visible.some(({ containsFocus }) => containsFocus)) {
      event.stopEvent();
      menu.hide();
    }
  }

  // ---- Groups of check items

  registerCheckable(item: MenuCheckItem): void {
    const { group } = item;
    if (group) {
      this.groups[group] = [...(this.groups[group] ?? []), item];
    }
  }

  unregisterCheckable(item: MenuCheckItem): void {
    const { group } = item;
    if (group) {
      const rest = this.groups[group]?.filter((each) => each !== item);
      if (rest?.length) {
        this.groups[group] = rest;
      } else {
        delete this.groups[group];
      }
    }
  }

  /** Of the items in a group only the last one checked stays so. */
  onCheckChange(item: MenuCheckItem, checked: boolean): void {
    const others = (checked && item.group && this.groups[item.group]) || [];
    for (const other of others) {
      if (other !== item && !other.destroyed) {
        other.setChecked(false);
      }
    }
  }
}

/** Whether what has opened the menu is pressed: it may just have done so, or will close the menu itself. */
const isHeld = ({ ownerCmp, _lastAlignTarget }: Menu, event: DovaEvent): boolean =>
  !!ownerCmp && !!getDom(_lastAlignTarget)?.contains(event.target);

export const MenuManager = instanceOf(ManagerClass);
