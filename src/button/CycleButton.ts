import { define } from '../core/class/define';
import { isObject, tell } from '../core/lang';
import type { Listeners } from '../core/Observable';
import type { MenuCheckItem } from '../menu/MenuCheckItem';
import type { ButtonOptions } from './Button';
import { SplitButton, type SplitButtonEvents, type SplitButtonOptions } from './SplitButton';

export interface CycleButtonEvents extends SplitButtonEvents {
  change: [button: CycleButton, item: MenuCheckItem];
}

export interface CycleButtonOptions extends SplitButtonOptions {
  listeners: Listeners<CycleButtonEvents> | null;
  /** Check items to go through, after those of the menu. */
  items: any[];
  /** True shows the text of the active item. */
  showText: boolean;
  prependText: string;
  /** Shown for every item in place of its own. */
  forceIcon: string;
  forceGlyph: ButtonOptions['glyph'];
  /** Called with the button and the item when another becomes active. */
  changeHandler: ButtonOptions['handler'];
}

export interface CycleButton extends Omit<CycleButtonOptions, keyof SplitButtonOptions> {}

/** Goes through the items of its menu, one at each click. */
export class CycleButton extends SplitButton {
  static {
    define(this, 'Dova.button.Cycle', {
      alternateClassName: 'Dova.CycleButton',
      wtype: 'cycle',
      settingActive: false,
    });
  }

  /** There as soon as there are items. */
  declare activeItem: MenuCheckItem;
  declare itemCount: number;
  declare settingActive: boolean;

  constructor(options?: Partial<CycleButtonOptions>) {
    super(options);
  }

  override initComponent(): void {
    const { menu, id } = this;
    const given = [...((menu as any)?.items ?? []), ...(this.items ?? [])];
    const items = given.map((item, itemIndex) =>
      isObject(item)
        ? {
            ...(item as object),
            group: id,
            itemIndex,
            checkHandler: this.checkHandler,
            scope: this,
            checked: !!(item as { checked?: boolean }).checked,
          }
        : item,
    );
    this.menu = { ...menu, cls: 'w-cycle-menu', items } as never;
    this.itemCount = items.length;
    super.initComponent();
    this.on('click', this.toggleSelected, this);
    const active = items.findLastIndex((item) => item.checked);
    this.setActiveItem(active < 0 ? items.findIndex(isObject) : active, true);
  }

  /** The text that the button has while an item is active. */
  getButtonText(item?: MenuCheckItem): string | null {
    return item && this.showText === true ? `${this.prependText ?? ''}${item.text}` : this.text;
  }

  getActiveItem(): MenuCheckItem {
    return this.activeItem;
  }

  /** Makes an item active, by itself, its id or its index. With `suppress` nobody is told. */
  setActiveItem(given: any, suppress?: boolean): void {
    const item = given?.isComponent ? given : this.menu?.getComponent(given);
    if (!item) {
      return;
    }
    this.settingActive = true;
    try {
      this.setText(this.getButtonText(item));
      this.setIconCls(this.forceIcon || item.iconCls);
      this.setGlyph(this.forceGlyph || item.glyph);
      this.activeItem = item;
      if (!item.checked) {
        item.setChecked(true, false);
      }
      if (!suppress) {
        tell(this.changeHandler, this.scope, [this, item], this);
        if (!this.destroyed) {
          this.fireEvent('change', this, item);
        }
      }
    } finally {
      this.settingActive = false;
    }
  }

  checkHandler(item: MenuCheckItem, checked: boolean): void {
    if (checked && !this.settingActive) {
      this.setActiveItem(item);
    }
  }

  /** Goes on to the next item that can be chosen, and from the last one to the first. */
  toggleSelected(): void {
    const next = this.activeItem?.next('menucheckitem:not([disabled])') ?? this.menu?.child('menucheckitem');
    next?.setChecked(true);
  }
}

declare module '../component/widgets' {
  interface Widgets {
    cycle: { type: CycleButton; options: CycleButtonOptions };
  }
}
