/*
 * Adds an on/off state and a check mark to a menu item. Clicks arrive in onClick, which decides
 * whether they may change the state, and changes go through setChecked, which brings classes, ARIA
 * attributes, MenuManager, bindings, handler and listeners up to date in that order. Items with a
 * group are also registered with MenuManager when they are set up, and every item is unregistered
 * on destruction.
 */
import { define } from '../core/class/define';
import { tell } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { Format } from '../core/text/Format';
import type { DovaEvent } from '../event/DovaEvent';
import { MenuManager } from './Manager';
import { type ItemPart, isKeyEvent, MenuItem, type MenuItemEvents, type MenuItemOptions } from './MenuItem';

export interface MenuCheckItemEvents extends MenuItemEvents {
  /**
   * Carries the state about to be set; a listener that answers false keeps the old one.
   */
  beforecheckchange: [item: MenuCheckItem, checked: boolean];
  checkchange: [item: MenuCheckItem, checked: boolean];
}

export interface MenuCheckItemOptions extends MenuItemOptions {
  listeners: Listeners<MenuCheckItemEvents> | null;
  checked: boolean;
  /** Of the items in a group one is checked, wherever in the page they are. */
  group: string;
  /** Called with the item and its state after each change. */
  checkHandler: string | ((this: any, item: any, checked: boolean) => unknown) | null;
  /** Whether clicks leave the state as it is. */
  checkChangeDisabled: boolean;
  showCheckbox: boolean;
  /** Read aloud for an item that has a submenu as well; {0} is its text. */
  submenuText: string;
}

export interface MenuCheckItem extends Omit<MenuCheckItemOptions, keyof MenuItemOptions> {}

/** An item that is on or off. */
export class MenuCheckItem extends MenuItem {
  static {
    define(this, 'Dova.menu.CheckItem', {
      wtype: 'menucheckitem',
      isMenuCheckItem: true,
      defaultBindProperty: 'checked',
      publishes: 'checked',
      twoWayBindable: 'checked',
      checked: false,
      hideOnClick: false,
      checkChangeDisabled: false,
      submenuText: '{0} submenu',
      showCheckbox: true,
      ariaRole: 'menuitemcheckbox',
      checkboxCls: 'w-menu-item-checkbox',
      checkedCls: 'w-menu-item-checked',
      uncheckedCls: 'w-menu-item-unchecked',
      groupCls: 'w-menu-group-icon',
      childEls: ['checkEl'],
    });
  }

  declare readonly isMenuCheckItem: true;
  declare checkboxCls: string;
  declare checkedCls: string;
  declare uncheckedCls: string;
  declare groupCls: string;

  constructor(options?: Partial<MenuCheckItemOptions>) {
    super(options);
  }

  override initComponent(): void {
    super.initComponent();
    this.checked = !!this.checked;
    if (this.group) {
      // The class default of false suits items that stand alone. In a group a click closes the
      // menu unless the item's own config says false, which is why initialConfig is read: left
      // out, it gives undefined !== false, so true.
      this.hideOnClick = this.initialConfig.hideOnClick !== false;
      MenuManager.registerCheckable(this);
    }
  }

  // ---- Rendering

  override beforeRender(): void {
    super.beforeRender();
    this.addCls(this.checked ? this.checkedCls : this.uncheckedCls);
  }

  override hasPart(part: ItemPart): boolean {
    return part === 'checkEl' ? this.showCheckbox : super.hasPart(part);
  }

  /** The check mark has the icon's place in an item with a submenu. */
  override hasIcon(): boolean {
    return !this.menu && super.hasIcon();
  }

  override describePart(part: ItemPart): Record<string, any> {
    const description = super.describePart(part);
    // The inherited classes are those of the icon, iconCls included, so they are replaced, not
    // added to. An icon on the left sends the check mark to the right: with the ui 'default' its
    // classes then begin 'w-menu-item-icon-default w-menu-item-icon-right'.
    if (part === 'checkEl') {
      const { ui, baseIconCls, group, groupCls, checkboxCls, checkChangeDisabled, disabledCls } = this;
      const hasLeftIcon = this.hasIcon() && this.iconAlign !== 'right';
      description.cls = [
        `${baseIconCls}-${ui}`,
        hasLeftIcon ? `${baseIconCls}-right` : baseIconCls,
        ...(group ? [groupCls] : []),
        checkboxCls,
        ...(checkChangeDisabled ? [disabledCls] : []),
      ].join(' ');
    }
    return description;
  }

  override getMenuAria(): Record<string, any> {
    const { menu, submenuText, checked } = this;
    // Attributes take plain text, but the item's text is markup. Tags go before entities are
    // decoded, or an encoded less-than sign could pass for the start of a tag. With a submenu,
    // 'Sort' is then labelled 'Sort submenu'.
    const text = Format.htmlDecode(Format.stripTags(this.text));
    return {
      ...super.getMenuAria(),
      'aria-checked': menu ? 'mixed' : checked,
      'aria-label': menu ? Format.format(submenuText, text) : null,
    };
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    // Of a group's items that are all configured as checked the first one rendered stays so.
    MenuManager.onCheckChange(this, this.checked);
  }

  override setText(text: string | null): void {
    // The label of an item with a submenu is made from the text, so it has to be built again.
    super.setText(text);
    this.syncMenuAria();
  }

  // ---- The state

  setChecked(given: boolean, suppressEvents?: boolean): void {
    const checked = !!given;
    // Stops if nothing would change, if a listener objects, or if a listener has destroyed the
    // item. With suppressEvents nobody is asked, and neither checkHandler nor checkchange follows.
    if (
      checked === this.checked ||
      (!suppressEvents && this.fireEvent('beforecheckchange', this, checked) === false) ||
      this.destroyed
    ) {
      return;
    }
    // Set before anybody is told, so that code called from here on finds the new state, and asking
    // for the same state again ends at the comparison above.
    this.checked = checked;
    this.removeCls([this.checkedCls, this.uncheckedCls]);
    // An item not yet rendered gets its class from beforeRender, which reads the state as it is by
    // then.
    if (this.rendered) {
      this.addCls(checked ? this.checkedCls : this.uncheckedCls);
    }
    this.syncMenuAria();
    MenuManager.onCheckChange(this, checked);
    // What is called from here on may destroy the item, so this is tested again before each
    // further step.
    if (!this.destroyed) {
      this.publishState('checked', checked);
    }
    if (!suppressEvents && !this.destroyed) {
      tell(this.checkHandler, this.scope, [this, checked], this);
      if (!this.destroyed) {
        this.fireEvent('checkchange', this, checked);
      }
    }
  }

  getChecked(): boolean {
    return this.checked;
  }

  /**
   * Stops clicks only; setChecked still works. Before rendering there is no checkEl, and
   * describePart adds the class later.
   */
  disableCheckChange(): void {
    this.checkChangeDisabled = true;
    this.checkEl?.addCls(this.disabledCls);
  }

  enableCheckChange(): void {
    this.checkChangeDisabled = false;
    this.checkEl?.removeCls(this.disabledCls);
  }

  override onClick(event: DovaEvent): unknown {
    const { menu, checked, checkEl } = this;
    // A finger on the text means the submenu.
    const isForMenu = menu && event.pointerType === 'touch' && !event.within(checkEl, false, true);
    // A checked item in a group is not switched off by a click on itself. Clicks that change
    // nothing still reach the inherited handling below.
    if (!this.disabled && !this.checkChangeDisabled && !(checked && this.group) && !isForMenu) {
      this.setChecked(!checked);
      if (this.destroyed) {
        return undefined;
      }
      // With the keyboard, an item that has a submenu only changes its state: the inherited
      // handling, with its click event and handler, is left out.
      if (menu && isKeyEvent(event)) {
        event.stopEvent();
        return false;
      }
    }
    super.onClick(event);
    return undefined;
  }

  override doDestroy(): void {
    MenuManager.unregisterCheckable(this);
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    menucheckitem: { type: MenuCheckItem; options: MenuCheckItemOptions };
  }
}
