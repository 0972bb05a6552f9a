import { FocusableContainer } from '../component/FocusableContainer';
import type { Items } from '../component/widgets';
import { Container, type ContainerEvents, type ContainerOptions } from '../container/Container';
import { ArrayUtil } from '../core/ArrayUtil';
import { define } from '../core/class/define';
import { isNumber, raise, toList } from '../core/lang';
import type { Listeners } from '../core/Observable';
import type { Button, ButtonOptions } from './Button';
import { ButtonManager } from './Manager';

export interface SegmentedButtonEvents extends ContainerEvents {
  change: [control: SegmentedButton, value: any, old: any];
  toggle: [control: SegmentedButton, button: Button, pressed: boolean];
}

export interface SegmentedButtonOptions extends Omit<ContainerOptions, 'items'> {
  items: Items<ButtonOptions>;
  listeners: Listeners<SegmentedButtonEvents> | null;
  /** Buttons are pressed independently of each other, and the value is a list. */
  allowMultiple: boolean;
  allowToggle: boolean;
  /** Whether a click releases the only pressed button. */
  allowDepress: boolean;
  /** Has a button pressed to begin with, and keeps people from releasing the last one. */
  forceSelection: boolean;
  vertical: boolean;
  /** Look of the buttons that have none of their own. */
  defaultUI: string;
  /** Value of the pressed button: its own, or its place; with `allowMultiple` a list. */
  value: any;
}

export interface SegmentedButton
  extends Omit<SegmentedButtonOptions, keyof ContainerOptions>,
    FocusableContainer {
  itemCls: string;
  getValue(): any;
  setValue(value: any): this;
  getAllowMultiple(): boolean;
  setAllowMultiple(allow: boolean): this;
  getAllowDepress(): boolean;
  setAllowDepress(allow: boolean): this;
  getForceSelection(): boolean;
  setForceSelection(force: boolean): this;
  getDefaultUI(): string;
  setDefaultUI(ui: string): this;
}

/** Buttons that are joined to one control. */
export class SegmentedButton extends Container {
  static {
    define(this, 'Dova.button.Segmented', {
      wtype: 'segmentedbutton',
      mixins: { focusablecontainer: FocusableContainer },
      config: {
        allowMultiple: false,
        allowToggle: true,
        allowDepress: false,
        forceSelection: false,
        vertical: false,
      },
      cachedConfig: { defaultUI: 'default' },
      beforeRenderConfig: { value: undefined },
      isSegmentedButton: true,
      layout: 'segmentedbutton',
      defaultType: 'button',
      defaultBindProperty: 'value',
      publishes: 'value',
      twoWayBindable: 'value',
      maskOnDisable: false,
      ariaRole: 'group',
      // The guard that makes the control a tab stop comes first.
      itemNodeOffset: 1,
      baseCls: 'w-segmented-button',
      itemCls: 'w-segmented-button-item',
      _firstCls: 'w-segmented-button-first',
      _middleCls: 'w-segmented-button-middle',
      _lastCls: 'w-segmented-button-last',
      _isApplyingValue: false,
    });
  }

  declare readonly isSegmentedButton: true;
  declare _firstCls: string;
  declare _middleCls: string;
  declare _lastCls: string;
  declare _isApplyingValue: boolean;
  /** The buttons of the values; nothing for values without one. */
  declare private chosen: (Button | undefined)[];

  constructor(options?: Partial<SegmentedButtonOptions>) {
    super(options as Partial<ContainerOptions>);
  }

  private getOrientationCls(cls: string): string {
    return `${cls}-${this.vertical ? 'vertical' : 'horizontal'}`;
  }

  override beforeRender(): void {
    this.addCls(this.getOrientationCls(this.baseCls));
    this._syncItemClasses(true);
    for (const button of this.items.items) {
      this.passUI(button);
    }
    super.beforeRender();
    if (this.value === undefined) {
      // Buttons may be pressed though no value was set.
      this.setValue(null);
    }
  }

  // ---- Buttons

  override onAdd(button: any, index?: number): void {
    button.on(this.getButtonListeners());
    if (this.allowToggle) {
      button.enableToggle = true;
      if (!this.allowMultiple) {
        button.allowDepress = this.allowDepress;
        this.moveToGroup(button, this.id);
      }
    }
    if (this.rendered) {
      this.passUI(button);
    }
    button.addCls(this.getOrientationCls(this.itemCls));
    super.onAdd(button, index);
    this.onButtonsChange(button.pressed ? button : undefined);
  }

  override onRemove(button: any, destroying: boolean): void {
    if (!destroying) {
      button.un(this.getButtonListeners());
      if (button.toggleGroup === this.id) {
        this.moveToGroup(button, null);
      }
      button.removeCls([
        this.getOrientationCls(this.itemCls),
        this._firstCls,
        this._middleCls,
        this._lastCls,
      ]);
    }
    super.onRemove(button, destroying);
    this.onButtonsChange();
  }

  override onMove(button: any, from: number, to: number): void {
    super.onMove(button, from, to);
    this.onButtonsChange();
  }

  /** Buttons have come, gone or moved. A value that is bound stays, and presses those that it finds now. */
  private onButtonsChange(added?: Button): void {
    this._syncItemClasses();
    if (this.rendered && !this.destroying) {
      this.setValue(this.getBind()?.['value'] ? this.value : this.followButtons(added));
    }
  }

  /** The value of the buttons that are pressed, which stay so wherever they are now. */
  private followButtons(added?: Button): unknown[] {
    const { chosen } = this;
    const { items } = this.items;
    const values = toList(this.value).flatMap((value, index) => {
      const button = chosen[index];
      return !button ? [value] : items.includes(button) ? [this.getButtonValue(button)] : [];
    });
    const all = added ? [this.getButtonValue(added), ...values] : values;
    return this.forceSelection && !all.length && items.length ? [this.getButtonValue(items[0])] : all;
  }

  private getButtonListeners() {
    return {
      hide: this.onButtonVisibility,
      show: this.onButtonVisibility,
      beforetoggle: this.onBeforeButtonToggle,
      toggle: this.onButtonToggle,
      scope: this,
    };
  }

  private onButtonVisibility(): void {
    this._syncItemClasses();
  }

  private moveToGroup(button: Button, name: string | null): void {
    if (button.rendered) {
      ButtonManager.unregister(button);
    }
    button.toggleGroup = name;
    if (button.rendered) {
      ButtonManager.register(button);
    }
  }

  /** Says of each visible button where it stands. */
  _syncItemClasses(force?: boolean): void {
    if (!force && !this.rendered) {
      return;
    }
    const { _firstCls, _middleCls, _lastCls } = this;
    const buttons = this.items.items.filter(({ hidden }: Button) => !hidden);
    const last = buttons.length - 1;
    buttons.forEach((button: Button, index: number) => {
      button.removeCls([_firstCls, _middleCls, _lastCls]);
      if (last > 0) {
        button.addCls(index === 0 ? _firstCls : index === last ? _lastCls : _middleCls);
      }
    });
  }

  applyDefaultUI(ui: string): string {
    return this.rendered
      ? raise('Changing the ui config of a segmented button after render is not supported.')
      : ui;
  }

  private passUI(button: Button): void {
    if (button.ui === 'default' && !Object.hasOwn(button, 'ui')) {
      button.ui = this.defaultUI;
    }
  }

  // ---- The value

  private getButtonValue(button: Button): unknown {
    return button.value ?? this.items.indexOf(button);
  }

  private findButton(value: unknown): Button | undefined {
    const { items } = this.items;
    const place = isNumber(value) ? items[value] : undefined;
    return (
      items.find((button: Button) => button.value != null && button.value === value) ??
      // Where the buttons stand for numbers, another one is no place among them.
      (isNumber(place?.value) ? undefined : place)
    );
  }

  /** Presses the buttons of a value and releases the others. */
  applyValue(given: unknown): unknown {
    const buttons: Button[] = this.items.items.slice();
    let values = this.rendered ? toList(given) : this.addPressed(buttons, toList(given));
    if (!this.allowMultiple) {
      values = values.slice(0, 1);
    }
    const chosen = values.map((value) => this.findButton(value));
    this.chosen = chosen;
    this._isApplyingValue = true;
    try {
      for (const button of buttons) {
        if (chosen.includes(button) !== !!button.pressed) {
          button.setPressed(!button.pressed);
        }
      }
    } finally {
      this._isApplyingValue = false;
    }
    const result = values.map((value, index) => chosen[index]?.value ?? value);
    return this.allowMultiple ? result : (result[0] ?? null);
  }

  /** The value to begin with: buttons that are configured as pressed come first. */
  private addPressed(buttons: readonly Button[], values: readonly unknown[]): unknown[] {
    const isNeeded = this.forceSelection && !values.some((value) => this.findButton(value));
    const pressed = buttons.filter((button) => button.pressed);
    const leading = pressed.length || !isNeeded ? pressed : buttons.slice(0, 1);
    return [...new Set([...leading.map((button) => this.getButtonValue(button)), ...values])];
  }

  updateValue(value: unknown, old: unknown): void {
    // That nothing is pressed at first mustn't overwrite what is bound.
    if (!ArrayUtil.equals(toList(value), toList(old))) {
      // What the control begins with is no change.
      if (this.rendered) {
        this.fireEvent('change', this, value, old);
      }
      if (!this.destroyed) {
        this.publishState('value', value);
      }
    }
  }

  private onBeforeButtonToggle(button: Button, pressed: boolean): boolean {
    const isLast = this.forceSelection && !pressed && button.pressed && toList(this.value).length === 1;
    return this._isApplyingValue || !isLast;
  }

  private onButtonToggle(button: Button, pressed: boolean): void {
    if (this._isApplyingValue) {
      return;
    }
    const own = this.getButtonValue(button);
    const { value } = this;
    if (this.allowMultiple) {
      const others = toList(value).filter((each) => each !== own);
      this.setValue(pressed ? [...others, own] : others);
    } else if (pressed) {
      this.setValue(own);
    } else if (value === own) {
      this.setValue(null);
    }
    if (!this.destroyed) {
      this.fireEvent('toggle', this, button, pressed);
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    segmentedbutton: { type: SegmentedButton; options: SegmentedButtonOptions };
  }
}
