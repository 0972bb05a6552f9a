import { define } from '../core/class/define';
import type { Listeners } from '../core/Observable';
import type { DovaEvent } from '../event/DovaEvent';
import type { ColorPicker, ColorPickerOptions } from '../picker/ColorPicker';
import type { DatePicker, DatePickerOptions } from '../picker/DatePicker';
import { MenuManager } from './Manager';
import { Menu, type MenuEvents, type MenuOptions } from './Menu';

interface PickerMenuEvents<Picker, Value> extends MenuEvents {
  select: [picker: Picker, value: Value];
}

interface PickerMenuOptions<Picker, Value> extends Omit<MenuOptions, 'items' | 'listeners'> {
  listeners: Listeners<PickerMenuEvents<Picker, Value>> | null;
  /** Closes all menus once something is chosen. */
  hideOnClick: boolean;
  pickerId: string | null;
}

export interface ColorMenuOptions
  extends PickerMenuOptions<ColorPicker, string>,
    Omit<ColorPickerOptions, keyof MenuOptions> {}

export interface DateMenuOptions
  extends PickerMenuOptions<DatePicker, Date>,
    Omit<DatePickerOptions, keyof MenuOptions> {
  /** The picker's whole config. Without it, the options of the menu are those of the picker, too. */
  pickerCfg: Partial<DatePickerOptions> | null;
}

/** Options that name, place or wire a menu. The picker doesn't get them. */
const menuOnly = new Set(
  `id itemId wtype wclass reference listeners plugins bind viewModel controller session publishes twoWayBindable
   stateful stateId ownerCmp floating hidden autoShow autoRender renderTo x y cls pickerId pickerCfg`.split(
    /\s+/,
  ),
);

const forPicker = (config: Record<string, any>): Record<string, any> =>
  Object.fromEntries(Object.entries(config).filter(([name]) => !menuOnly.has(name)));

/** Lets a menu have nothing but a picker, with the options that the menu itself was given. */
function holdPicker(menu: Menu & { pickerId: string | null }, item: Record<string, any>): void {
  const { pickerId } = menu;
  menu.plain = true;
  menu.showSeparator = false;
  menu.bodyPadding = 0;
  menu.items = [{ margin: 0, ...(pickerId ? { id: pickerId } : undefined), ...item }] as never;
}

/** Tells of what the picker tells, and closes the menus. */
function followPicker(menu: ColorMenu | DateMenu, wtype: string): any {
  const picker = menu.down(wtype);
  menu.relayEvents(picker, ['select']);
  if (menu.hideOnClick) {
    menu.on('select', menu.hidePickerOnSelect, menu);
  }
  return picker;
}

export interface ColorMenu extends Pick<ColorMenuOptions, 'hideOnClick' | 'pickerId'> {}

/** A menu with colours. */
export class ColorMenu extends Menu {
  static {
    define(this, 'Dova.menu.ColorPicker', {
      wtype: 'colormenu',
      hideOnClick: true,
      pickerId: null,
      ariaRole: 'dialog',
      ariaLabel: 'Color picker',
    });
  }

  declare picker: ColorPicker;

  constructor(options?: Partial<ColorMenuOptions>) {
    super(options as Partial<MenuOptions>);
  }

  override initComponent(): void {
    holdPicker(this, { ...forPicker(this.initialConfig), wtype: 'colorpicker', cls: 'w-menu-color-item' });
    super.initComponent();
    this.picker = followPicker(this, 'colorpicker');
  }

  hidePickerOnSelect(): void {
    MenuManager.hideAll();
  }
}

export interface DateMenu extends Pick<DateMenuOptions, 'hideOnClick' | 'pickerId' | 'pickerCfg'> {}

/** A menu with a month's sheet, which has all keys but Esc. */
export class DateMenu extends Menu {
  static {
    define(this, 'Dova.menu.DatePicker', {
      wtype: 'datemenu',
      hideOnClick: true,
      pickerId: null,
      enableFocusableContainer: false,
      ariaRole: 'dialog',
      ariaLabel: 'Date picker',
    });
  }

  declare picker: DatePicker;

  constructor(options?: Partial<DateMenuOptions>) {
    super(options as Partial<MenuOptions>);
  }

  override initComponent(): void {
    const own = { wtype: 'datepicker', cls: 'w-menu-date-item', border: false };
    const { pickerCfg } = this;
    holdPicker(this, pickerCfg ? { ...own, ...pickerCfg } : { ...forPicker(this.initialConfig), ...own });
    super.initComponent();
    this.picker = followPicker(this, 'datepicker');
  }

  hidePickerOnSelect(): void {
    MenuManager.hideAll();
  }

  override onEscapeKey(event?: DovaEvent): void {
    const { ownerCmp } = this;
    if (this.floating && ownerCmp?.isFocusable?.()) {
      ownerCmp.focus();
    }
    super.onEscapeKey(event);
  }
}

declare module '../component/widgets' {
  interface Widgets {
    colormenu: { type: ColorMenu; options: ColorMenuOptions };
    datemenu: { type: DateMenu; options: DateMenuOptions };
  }
}
