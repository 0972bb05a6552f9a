import { Base } from '../core/class/Base';
import { define } from '../core/class/define';

/** Something people can do, wherever it is offered: buttons and menu items made from it change with it. */
export class Action extends Base {
  static {
    define(this, 'Dova.Action', { isAction: true });
  }

  declare readonly isAction: true;
  declare items: any[];

  override construct(config: any = {}): void {
    this.initialConfig = { ...config };
    this.items = [];
  }

  /** The component takes part in changes from now on. */
  addComponent(component: any): void {
    this.items.push(component);
    component.on('destroy', this.removeComponent, this);
  }

  removeComponent(component: any): void {
    this.items = this.items.filter((each) => each !== component);
  }

  private change(option: string, value: any, method: string, ...more: any[]): void {
    this.initialConfig[option] = value;
    for (const component of this.items) {
      component[method]?.(value, ...more);
    }
  }

  setText(text: string): void {
    this.change('text', text, 'setText');
  }

  getText(): string {
    return this.initialConfig.text;
  }

  setIconCls(cls: string): void {
    this.change('iconCls', cls, 'setIconCls');
  }

  setIconGlyph(glyph: any): void {
    this.initialConfig.glyph = glyph;
    for (const component of this.items) {
      if (component.setIconGlyph) {
        component.setIconGlyph(glyph);
      } else {
        component.setGlyph?.(glyph);
      }
    }
  }

  setDisabled(disabled: boolean): void {
    this.change('disabled', disabled, 'setDisabled');
  }

  enable(): void {
    this.setDisabled(false);
  }

  disable(): void {
    this.setDisabled(true);
  }

  isDisabled(): boolean {
    return !!this.initialConfig.disabled;
  }

  setHidden(hidden: boolean): void {
    this.initialConfig.hidden = hidden;
    for (const component of this.items) {
      component.setVisible(!hidden);
    }
  }

  show(): void {
    this.setHidden(false);
  }

  hide(): void {
    this.setHidden(true);
  }

  isHidden(): boolean {
    return !!this.initialConfig.hidden;
  }

  setHandler(handler: any, scope?: any): void {
    this.initialConfig.scope = scope;
    this.change('handler', handler, 'setHandler', scope);
  }

  each(fn: (component: any) => unknown, scope?: any): void {
    for (const component of this.items.slice()) {
      fn.call(scope ?? component, component);
    }
  }

  execute(...args: any[]): void {
    const { handler, scope } = this.initialConfig;
    handler?.apply(scope ?? this, args);
  }
}
