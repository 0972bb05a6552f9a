import { setTip } from '../../component/tip';
import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import { Factoryable } from '../../core/class/Factoryable';
import { callback, destroy, makeIdSelector } from '../../core/lang';
import { Dova } from '../../core/namespace';
import { htmlEncode } from '../../core/StringUtil';
import { markup } from '../../core/text/markup';
import type { Template } from '../../core/text/Template';
import { XTemplate } from '../../core/text/XTemplate';
import { DovaElement } from '../../dom/DovaElement';
import { get } from '../../dom/lookups';
import { ClickRepeater } from '../../event/ClickRepeater';
import type { DovaEvent } from '../../event/DovaEvent';
import type { TextField } from '../field/TextField';

/** A function, or the name of a method of `scope` or of whoever the field's listeners belong to. */
type Handler = string | ((this: any, field: any, trigger: Trigger, event: DovaEvent) => unknown) | null;

export interface TriggerOptions {
  /** "trigger", "component" or "spinner". */
  type: string;
  cls: string;
  extraCls: string;
  /** Triggers stand in the order of their weights. */
  weight: number;
  hidden: boolean;
  /** Whether the trigger goes while the field is read-only. By default it does, unless triggers are hidden anyway. */
  hideOnReadOnly: boolean;
  handler: Handler;
  /** Called when a press ends that has called `handler` again and again. */
  endHandler: Handler;
  /** "this" stands for the field. */
  scope: any;
  /** Goes on calling `handler` while the trigger is held. */
  repeatClick: boolean;
  /** Leaves the focus where it is. */
  preventMouseDown: boolean;
  /** Focuses the field's input although the focus is in the field already. */
  focusOnMousedown: boolean;
  tooltip: string | null;
  /** With its unit. */
  width: string;
  ariaRole: string;
  bodyTpl: Template | string | string[] | null;
}

export interface Trigger extends TriggerOptions {}

/** Triggers that no pointer has come near yet, by their nodes. */
const asleep = new WeakMap<EventTarget, Trigger>();

/** Most triggers of a page are never used, so each gets its listeners when a pointer first comes to it. */
function wake({ target }: Event): void {
  for (let node = target as Node | null; node; node = node.parentNode) {
    const trigger = asleep.get(node);
    if (trigger) {
      asleep.delete(node);
      trigger.initEvents();
      return;
    }
  }
}

for (const event of ['pointerover', 'pointerdown', 'mousedown', 'click']) {
  window.addEventListener(event, wake, { capture: true, passive: true });
}

/** A small button at the end of a text field. */
export class Trigger extends Base {
  static {
    define(this, 'Dova.form.trigger.Trigger', {
      alias: 'trigger.trigger',
      factoryConfig: { defaultType: 'trigger' },
      mixins: { factoryable: Factoryable },
      isTrigger: true,
      weight: 0,
      hidden: false,
      repeatClick: false,
      preventMouseDown: true,
      focusOnMousedown: false,
      tooltip: null,
      rendered: false,
      baseCls: 'w-form-trigger',
      focusCls: 'w-form-trigger-focus',
      overCls: 'w-form-trigger-over',
      clickCls: 'w-form-trigger-click',
      renderTpl: new XTemplate({ fn: writeTrigger }),
    });
  }

  static weightComparator(a: Trigger, b: Trigger): number {
    return a.weight - b.weight;
  }

  declare static create: (config: Partial<TriggerOptions> & Record<string, any>) => Trigger;

  declare readonly isTrigger: true;
  declare field: TextField;
  /** The trigger's name in the field's `triggers`. */
  declare id: string;
  declare domId: string;
  declare el: DovaElement;
  declare rendered: boolean;
  /** Whether it is shown again once the field can be written to. */
  declare comesBack: boolean;
  declare baseCls: string;
  declare focusCls: string | string[];
  declare overCls: string | string[];
  declare clickCls: string | string[];
  declare compat4Mode?: boolean;
  declare clickRepeater?: ClickRepeater | null;
  declare renderTpl: XTemplate;

  override construct(config?: Partial<TriggerOptions>): void {
    Object.assign(this, config);
    if (this.compat4Mode) {
      const { baseCls, cls } = this;
      for (const state of ['focus', 'over', 'click'] as const) {
        this[`${state}Cls`] = [`${baseCls}-${state}`, `${cls}-${state}`];
      }
    }
  }

  // ---- Rendering, as the field does it

  renderTrigger(fieldData: Record<string, any>): string {
    const { field } = this;
    this.domId = `${field.id}-trigger-${this.id}`;
    return XTemplate.getTpl(this, 'renderTpl')!.apply({
      $trigger: this,
      ui: fieldData.ui,
      childElCls: fieldData.childElCls ?? '',
      triggerId: this.domId,
    });
  }

  renderBody(data: Record<string, any>): string {
    const tpl = XTemplate.getTpl(this, 'bodyTpl');
    return tpl ? tpl.apply(Object.assign(data, this.getBodyRenderData())) : '';
  }

  getBodyRenderData(): Record<string, any> | undefined {
    return undefined;
  }

  onFieldRender(): void {
    const node = this.field.triggerWrap.dom.querySelector(makeIdSelector(this.domId));
    this.el = get(node);
    this.el.setVisibilityMode(DovaElement.DISPLAY);
    if (this.width) {
      Object.assign(node.style, { width: this.width, minWidth: 0 });
    }
    if (this.hidden) {
      this.el.hide();
    }
    this.rendered = true;
  }

  afterFieldRender(): void {
    const { tooltip } = this;
    if (this.initEvents === Trigger.prototype.initEvents) {
      asleep.set(this.el.dom, this);
    } else {
      this.initEvents();
    }
    if (tooltip) {
      this.tooltip = null;
      this.setTooltip(tooltip);
    }
  }

  // ---- The pointer

  initEvents(): void {
    const { el, field } = this;
    const stateEl = this.getStateEl();
    stateEl.addClsOnOver(this.overCls, this.isFieldEnabled, this);
    stateEl.addClsOnClick(this.clickCls, this.isFieldEnabled, this);
    if (this.repeatClick) {
      this.clickRepeater = new ClickRepeater(el, { preventDefault: true });
      this.clickRepeater.on({
        click: this.onClick,
        mousedown: this.onClickRepeaterMouseDown,
        mouseup: this.onClickRepeaterMouseUp,
        scope: this,
      });
    } else {
      field.mon(el, { click: this.onClick, mousedown: this.onMouseDown, scope: this });
    }
  }

  onClick(...args: any[]): void {
    const { field } = this;
    const event: DovaEvent = this.clickRepeater ? args[1] : args[0];
    if (!field.readOnly && this.isFieldEnabled()) {
      this.call(this.handler, event);
    }
  }

  /** Calls a handler as the field's own listeners are called. */
  call(handler: Handler | undefined, event: DovaEvent): void {
    const { field } = this;
    callback(handler, this.scope, [field, this, event], 0, field, field);
  }

  onMouseDown(event: DovaEvent): void {
    const { field } = this;
    // A finger would bring up the keyboard of the screen.
    if (event.pointerType !== 'touch' && (this.focusOnMousedown || !field.containsFocus)) {
      if (Dova.isGecko || Dova.isSafari) {
        // These browsers would bring it to the middle, away from the pointer, so that there would be no click.
        field.inputEl.dom.scrollIntoView({ block: 'nearest', inline: 'nearest' });
      }
      field.focus();
    }
    if (this.preventMouseDown) {
      event.preventDefault();
    }
  }

  onClickRepeaterMouseDown(_repeater: ClickRepeater, event: DovaEvent): void {
    if (event.pointerType !== 'touch') {
      this.field.getFocusEl()?.focus();
    }
    event.preventDefault();
  }

  onClickRepeaterMouseUp(_repeater: ClickRepeater, event: DovaEvent): void {
    this.call(this.endHandler, event);
  }

  onFieldFocus(_event?: DovaEvent): void {
    this.getStateEl().addCls(this.focusCls);
  }

  onFieldBlur(_event?: DovaEvent): void {
    this.getStateEl().removeCls(this.focusCls);
  }

  resolveListenerScope(scope?: any): any {
    return this.field.resolveSatelliteListenerScope(this, scope);
  }

  isFieldEnabled(): boolean {
    return !this.field.disabled;
  }

  // ---- Visibility and tip

  isVisible(): boolean {
    return !this.hidden && !!this.field && this.rendered && !this.destroyed;
  }

  show(): void {
    this.hidden = false;
    this.el?.show();
  }

  /** For good, also if the field has hidden it already for as long as nobody can write to it. */
  hide(): void {
    this.hidden = true;
    this.comesBack = false;
    this.el?.hide();
  }

  setHidden(hidden: boolean): void {
    if (hidden || this.hidden) {
      this[hidden ? 'hide' : 'show']();
    }
  }

  setVisible(visible: boolean): void {
    this.setHidden(!visible);
  }

  /** Sets the tip's text; markup in it shows as it is written. */
  setTooltip(tooltip: string | null): void {
    if (tooltip !== this.tooltip) {
      this.tooltip = tooltip;
      if (this.el) {
        setTip(this.el, htmlEncode(tooltip));
      }
    }
  }

  getEl(): DovaElement | null {
    return this.el ?? null;
  }

  /** What shows whether the trigger has the focus, the pointer or a press. */
  getStateEl(): DovaElement {
    return this.el;
  }

  override destroy(): void {
    this.clickRepeater = destroy(this.clickRepeater);
    this.el = destroy(this.el) as never;
    super.destroy();
  }
}

function writeTrigger(out: string[], data: any): void {
  const { $trigger: trigger, ui, childElCls, triggerId } = data;
  const { baseCls, cls, extraCls, ariaRole } = trigger as Trigger;
  const classes = [baseCls, `${baseCls}-${ui}`, ...(cls ? [cls, `${cls}-${ui}`] : []), extraCls ?? ''];
  out.push(
    markup`<div id="${triggerId}" class="${classes.join(' ')}${childElCls}" role="${ariaRole || 'presentation'}">`,
    trigger.renderBody(data),
    '</div>',
  );
}
