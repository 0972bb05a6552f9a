import { define } from '../../core/class/define';
import { destroy } from '../../core/lang';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import { CompositeElement } from '../../dom/CompositeElement';
import type { DovaElement } from '../../dom/DovaElement';
import { get } from '../../dom/lookups';
import { Trigger, type TriggerOptions } from './Trigger';

export interface SpinnerTriggerOptions extends TriggerOptions {
  upHandler: TriggerOptions['handler'];
  downHandler: TriggerOptions['handler'];
  /** Whether the upper half is written first. */
  vertical: boolean;
}

export interface SpinnerTrigger extends Omit<SpinnerTriggerOptions, keyof TriggerOptions> {}

/** Two halves: one for more, one for less. */
export class SpinnerTrigger extends Trigger {
  static {
    define(this, 'Dova.form.trigger.Spinner', {
      alias: 'trigger.spinner',
      cls: 'w-form-trigger-spinner',
      spinnerCls: 'w-form-spinner',
      spinnerUpCls: 'w-form-spinner-up',
      spinnerDownCls: 'w-form-spinner-down',
      focusCls: 'w-form-spinner-focus',
      overCls: 'w-form-spinner-over',
      clickCls: 'w-form-spinner-click',
      vertical: true,
      upEnabled: true,
      downEnabled: true,
      bodyTpl: new XTemplate({ fn: writeHalves }),
    });
  }

  declare spinnerCls: string;
  declare spinnerUpCls: string;
  declare spinnerDownCls: string;
  declare upEnabled: boolean;
  declare downEnabled: boolean;
  /** Both halves, in the order of the document. */
  declare spinnerEl: CompositeElement;
  declare upEl: DovaElement;
  declare downEl: DovaElement;

  override getBodyRenderData(): Record<string, any> {
    const { vertical, spinnerCls, spinnerUpCls, spinnerDownCls } = this;
    return {
      vertical,
      spinnerCls,
      spinnerUpCls,
      spinnerDownCls,
      upDisabledCls: this.upEnabled ? '' : `${spinnerUpCls}-disabled`,
      downDisabledCls: this.downEnabled ? '' : `${spinnerDownCls}-disabled`,
    };
  }

  override onFieldRender(): void {
    super.onFieldRender();
    const halves: Element[] = [...this.el.dom.querySelectorAll(`.${this.spinnerCls}`)];
    const [up, down] = this.vertical ? halves : halves.toReversed();
    this.spinnerEl = new CompositeElement(halves);
    this.upEl = get(up);
    this.downEl = get(down);
  }

  override getStateEl(): any {
    return this.spinnerEl;
  }

  override onClick(...args: any[]): void {
    const { field } = this;
    const event = this.clickRepeater ? args[1] : args[0];
    if (!field.readOnly && this.isFieldEnabled()) {
      if (event.within(this.upEl, false, true)) {
        this.call(this.upHandler, event);
      } else if (event.within(this.downEl, false, true)) {
        this.call(this.downHandler, event);
      }
    }
    field.inputEl?.focus();
  }

  setUpEnabled(enabled: boolean): void {
    this.upEnabled = enabled;
    this.upEl?.toggleCls(`${this.spinnerUpCls}-disabled`, !enabled);
  }

  setDownEnabled(enabled: boolean): void {
    this.downEnabled = enabled;
    this.downEl?.toggleCls(`${this.spinnerDownCls}-disabled`, !enabled);
  }

  override destroy(): void {
    this.spinnerEl = destroy(this.spinnerEl) as never;
    this.upEl = this.downEl = null as never;
    super.destroy();
  }
}

function writeHalves(out: string[], data: any): void {
  const { ui, childElCls, spinnerCls, spinnerUpCls, spinnerDownCls, upDisabledCls, downDisabledCls } = data;
  const half = (cls: string, disabledCls: string) =>
    markup`<div class="${spinnerCls} ${spinnerCls}-${ui} ${cls} ${cls}-${ui}${childElCls} ${disabledCls}"></div>`;
  const halves = [half(spinnerUpCls, upDisabledCls), half(spinnerDownCls, downDisabledCls)];
  out.push(...(data.vertical ? halves : halves.reverse()));
}
