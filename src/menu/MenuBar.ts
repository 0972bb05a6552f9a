/*
 * Lays menu items out in a row that stays in place instead of floating, with their submenus
 * opening below by default. The arrow keys are turned to match: Left and Right go along the row,
 * while Up and Down open the submenu of the focused item.
 */
import { define } from '../core/class/define';
import type { DovaEvent } from '../event/DovaEvent';
import { Menu, type MenuOptions } from './Menu';

export interface MenuBarOptions extends MenuOptions {
  /** Where the items' menus open. */
  defaultMenuAlign: string;
}

export interface MenuBar extends Pick<MenuBarOptions, 'defaultMenuAlign'> {}

/** The menus of an application, side by side. */
export class MenuBar extends Menu {
  static {
    define(this, 'Dova.menu.Bar', {
      wtype: 'menubar',
      isMenuBar: true,
      floating: false,
      constrain: false,
      showSeparator: false,
      allowOtherMenus: true,
      ariaRole: 'menubar',
      ui: 'default-menubar',
      defaultMenuAlign: 'tl-bl?',
      defaultButtonUI: 'default-menubar',
      layout: { type: 'hbox', align: 'stretchmax', pack: 'start', overflowHandler: 'menu' },
    });
  }

  declare readonly isMenuBar: true;

  constructor(options?: Partial<MenuBarOptions>) {
    super(options);
  }

  /**
   * Items have their class's menuAlign of 'tl-tr?' without owning it, so hasOwn tells a configured
   * value, which is kept, from that default, which gives way to 'tl-bl?'.
   */
  override lookupComponent(given: any): any {
    const item = super.lookupComponent(given);
    if (item.isMenuItem && !Object.hasOwn(item, 'menuAlign')) {
      item.menuAlign = this.defaultMenuAlign;
    }
    return item;
  }

  /**
   * Goes through super to the inherited Right handler, since this class's own one walks to the
   * next item instead of opening the submenu.
   */
  override onFocusableContainerUpKey(event: DovaEvent): void {
    super.onFocusableContainerRightKey(event);
  }

  override onFocusableContainerDownKey(event: DovaEvent): void {
    super.onFocusableContainerRightKey(event);
  }

  override onFocusableContainerLeftKey(event: DovaEvent): void {
    event.preventDefault();
    this.goBeside(this.getFocusableFromEvent(event), event, false);
  }

  override onFocusableContainerRightKey(event: DovaEvent): void {
    event.preventDefault();
    this.goBeside(this.getFocusableFromEvent(event), event, true);
  }
}

declare module '../component/widgets' {
  interface Widgets {
    menubar: { type: MenuBar; options: MenuBarOptions };
  }
}
