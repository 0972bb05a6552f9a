import type { Component } from '../../component/Component';
import { widget } from '../../component/widgets';
import { define } from '../../core/class/define';
import { destroy } from '../../core/lang';
import { Trigger } from './Trigger';

/** Holds a component, such as a button. */
export class ComponentTrigger extends Trigger {
  static {
    define(this, 'Dova.form.trigger.Component', { alias: 'trigger.component', cls: 'w-form-trigger-cmp' });
  }

  /** The component, or its config until the field is rendered. */
  declare component: Component;

  override onFieldRender(): void {
    super.onFieldRender();
    const given: any = this.component;
    if (given) {
      this.component = given.isComponent || given.isWidget ? given : widget(given);
      this.component.render(this.el);
      this.field.on({ disable: this.followField, enable: this.followField, scope: this });
      if (this.field.disabled) {
        this.followField();
      }
    }
  }

  /** Whoever can't use the field can't use what is in it. Light widgets have no such state. */
  private followField(): void {
    this.component?.[this.field.disabled ? 'disable' : 'enable']?.(false, true);
  }

  override destroy(): void {
    this.component = (this.component?.isInstance ? destroy(this.component) : null) as never;
    super.destroy();
  }
}
