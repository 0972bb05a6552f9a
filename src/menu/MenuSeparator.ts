/*
 * Draws a dividing line as a plain item, so MenuItem renders its non-breaking space without link,
 * icon or arrow.
 */
import { define } from '../core/class/define';
import { MenuItem, type MenuItemOptions } from './MenuItem';

/** A line between groups of items. */
export class MenuSeparator extends MenuItem {
  static {
    // canActivate has the last word on the focus, as MenuItem.initComponent copies it over
    // focusable.
    define(this, 'Dova.menu.Separator', {
      wtype: 'menuseparator',
      focusable: false,
      canActivate: false,
      hideOnClick: false,
      plain: true,
      text: '&#160;',
      ariaRole: 'separator',
      separatorCls: 'w-menu-item-separator',
    });
  }

  declare separatorCls: string;

  override beforeRender(): void {
    super.beforeRender();
    this.addCls(this.separatorCls);
  }
}

declare module '../component/widgets' {
  interface Widgets {
    menuseparator: { type: MenuSeparator; options: MenuItemOptions };
  }
}
