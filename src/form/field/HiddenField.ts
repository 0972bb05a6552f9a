import { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import { BaseField, type BaseFieldOptions } from './BaseField';

/** Sends a value that people don't see. */
export class HiddenField extends BaseField {
  static {
    define(this, 'Dova.form.field.Hidden', {
      alternateClassName: 'Dova.form.Hidden',
      wtype: ['hidden', 'hiddenfield'],
      inputType: 'hidden',
      isTextInput: false,
      hidden: true,
      hideLabel: true,
      focusable: false,
      ariaRole: 'presentation',
    });
  }

  constructor(options?: Partial<BaseFieldOptions>) {
    super(options);
  }

  override initComponent(): void {
    this.formItemCls += '-hidden';
    super.initComponent();
  }

  override initEvents(): void {
    Component.prototype.initEvents.call(this);
  }

  override isEqual(a: any, b: any): boolean {
    return this.isEqualAsString(a, b);
  }

  // A hidden field has neither a size nor a place, nor anything to mark.

  override setSize(): this {
    return this;
  }

  override setWidth(): this {
    return this;
  }

  override setHeight(): this {
    return this;
  }

  override setPosition(): this {
    return this;
  }

  override setPagePosition(): this {
    return this;
  }

  override markInvalid(_errors?: unknown): void {}
  override clearInvalid(): void {}
}

declare module '../../component/widgets' {
  interface Widgets {
    hiddenfield: { type: HiddenField; options: BaseFieldOptions };
    hidden: Widgets['hiddenfield'];
  }
}
