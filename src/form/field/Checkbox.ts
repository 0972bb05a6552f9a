import type { ItemHandler } from '../../component/widgets';
import { tellEntry } from '../../core/app/entry';
import { define } from '../../core/class/define';
import { isArray, isBoolean, isNumber, isString, tell } from '../../core/lang';
import { Dova } from '../../core/namespace';
import type { Listeners } from '../../core/Observable';
import { Format } from '../../core/text/Format';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import type { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import { CheckboxManager } from '../boxManagers';
import type { Insertion } from '../Labelable';
import { BaseField, type BaseFieldEvents, type BaseFieldOptions } from './BaseField';
import { Field } from './Field';
import type { InputData } from './inputMarkup';

/** Members that add markup around the box's own label. */
const boxInsertions = [
  'beforeBoxLabelTpl',
  'afterBoxLabelTpl',
  'beforeBoxLabelTextTpl',
  'afterBoxLabelTextTpl',
  'boxLabelAttrTpl',
  'inputAttrTpl',
] as const;

export interface CheckboxEvents extends Omit<BaseFieldEvents, 'change'> {
  change: [box: Checkbox, checked: boolean, old: boolean];
}

export interface CheckboxOptions
  extends BaseFieldOptions,
    Record<Exclude<(typeof boxInsertions)[number], 'inputAttrTpl'>, Insertion> {
  listeners: Listeners<CheckboxEvents> | null;
  checked: boolean;
  /** What is sent for a checked box, and by which lists of values know it. */
  inputValue: string | number | boolean;
  /** What is sent for one that isn't checked; by default nothing is. */
  uncheckedValue: string | number | boolean | null;
  /** Markup beside the box. */
  boxLabel: string | null;
  boxLabelAlign: 'before' | 'after';
  /** Called with the box and its state at each change. */
  handler: ItemHandler;
  scope: any;
  /** Names the boxes that this one belongs to, in place of the form that it is in. */
  formId: string | null;
  checkedCls: string;
}

export interface Checkbox extends Omit<CheckboxOptions, keyof BaseFieldOptions> {}

/** A box that people check. */
export class Checkbox extends BaseField {
  static {
    define(this, 'Dova.form.field.Checkbox', {
      alternateClassName: 'Dova.form.Checkbox',
      wtype: ['checkboxfield', 'checkbox'],
      isCheckbox: true,
      publishes: 'checked',
      twoWayBindable: 'checked',
      childEls: ['boxLabelEl', 'innerWrapEl', 'displayEl'],
      checked: false,
      inputValue: 'on',
      boxLabelAlign: 'after',
      formId: null,
      checkedCls: 'w-form-cb-checked',
      boxLabelCls: 'w-form-cb-label',
      noBoxLabelCls: 'w-form-cb-no-box-label',
      afterLabelCls: 'w-form-cb-after',
      wrapInnerCls: 'w-form-cb-wrap-inner',
      fieldBodyCls: 'w-form-cb-wrap',
      inputCls: 'w-form-cb',
      nativeInputCls: 'w-form-cb-input',
      focusCls: 'form-checkbox-focus',
      inputType: 'checkbox',
      isTextInput: false,
      noWrap: false,
      ariaRole: 'native',
      checkChangeEvents: [],
      changeEventName: 'change',
      stretchInputElFixed: false,
      subTplInsertions: boxInsertions,
      fieldSubTpl: new XTemplate({ fn: writeBox }),
    });
  }

  declare readonly isCheckbox: true;
  declare boxLabelEl: DovaElement;
  declare innerWrapEl: DovaElement;
  /** What the style sheet draws in the place of the input. */
  declare displayEl: DovaElement;
  declare boxLabelCls: string;
  declare noBoxLabelCls: string;
  declare afterLabelCls: string;
  declare wrapInnerCls: string;
  declare nativeInputCls: string;
  declare changeEventName: string;
  /** Holds the nameless boxes of a group together. */
  declare groupName?: string;

  constructor(options?: Partial<CheckboxOptions>) {
    super(options as Partial<BaseFieldOptions>);
  }

  override initComponent(): void {
    const { value } = this;
    if (value !== undefined) {
      this.checked = this.isChecked(value, this.inputValue);
    }
    super.initComponent();
    this.getManager().add(this as never);
  }

  /** Boxes without a name send nothing. */
  override initDefaultName(): void {}

  override initValue(): void {
    const checked = !!this.checked;
    this.initialValue = checked;
    this.originalValue = checked;
    this.lastValue = checked;
    this.setValue(checked);
  }

  // ---- Rendering

  override beforeRender(): void {
    super.beforeRender();
    // Defaults of owners may have brought one.
    this.getManager().file(this as never);
    if (this.checked) {
      this.addCls(this.checkedCls);
    }
  }

  override getSubTplData(renderData: Record<string, any>): InputData {
    const data = super.getSubTplData(renderData);
    delete data.inputElAriaAttributes?.['aria-readonly'];
    return Object.assign(
      data,
      {
        name: this.getInputName(),
        disabled: this.disabled || this.readOnly,
        checked: this.checked,
        boxLabel: this.boxLabel,
      },
      this.subTplData,
    );
  }

  /** The name by which the browser knows the input. */
  getInputName(): string {
    return this.name || this.id;
  }

  override initEvents(): void {
    const { inputEl, boxLabelEl } = this;
    super.initEvents();
    inputEl.on(this.changeEventName, this.updateValueFromDom, this, { delegated: false });
    if (Dova.isMac && (Dova.isGecko || Dova.isSafari)) {
      // There a click leaves the focus where it is.
      for (const element of [inputEl, boxLabelEl]) {
        // Without "pointerdown" no "mouseup" would come, for which others wait.
        element.on('mousedown', this.focusOnPress, this, { translate: false });
      }
    }
  }

  private focusOnPress(event: DovaEvent): void {
    this.inputEl.focus();
    event.preventDefault();
  }

  override getFocusClsEl(): DovaElement {
    return this.displayEl;
  }

  setBoxLabel(label: string | null): void {
    const { boxLabelEl } = this;
    this.boxLabel = label;
    if (boxLabelEl) {
      boxLabelEl.setHtml(label ?? '');
      boxLabelEl.toggleCls(this.noBoxLabelCls, !label);
      this.updateLayout();
    }
  }

  // ---- The value

  /** Whether a value means checked. */
  isChecked(value: unknown, inputValue: unknown): boolean {
    if (value === true || value === 'true') {
      return true;
    }
    const isPlain = isString(value) || isNumber(value);
    return isPlain && inputValue !== 'on' && (inputValue || inputValue === 0)
      ? String(value) === String(inputValue)
      : isPlain && /^(?:on|1)$/i.test(String(value));
  }

  override getValue(): boolean {
    return this.inputEl ? this.inputEl.dom.checked : !!this.checked;
  }

  override getRawValue(): boolean {
    return this.getValue();
  }

  override valueToRaw(value: any): any {
    return value;
  }

  /** Shows a state as if it had been there before. */
  override setRawValue(value: any): boolean {
    const checked = this.isChecked(value, this.inputValue);
    this.writeChecked(checked);
    this.lastValue = checked;
    return checked;
  }

  /** Shows a state; nobody is told yet. */
  writeChecked(checked: boolean): void {
    const { inputEl } = this;
    if (inputEl) {
      inputEl.dom.checked = checked;
      // Firefox restores boxes that differ from this, and tells nobody.
      inputEl.dom.defaultChecked = checked;
      this.toggleCls(this.checkedCls, checked);
    }
    this.checked = checked;
    this.rawValue = checked;
    this.value = checked;
  }

  /** Checks the box, or not. A list is for all boxes of the name: it checks those whose values it has. */
  override setValue(value?: any): any {
    if (isArray(value)) {
      const values = new Set(value.map(String));
      for (const box of this.getSiblings(true)) {
        box.setValue(values.has(String(box.inputValue)));
      }
      return this;
    }
    const { lastValue } = this;
    this.setRawValue(this.valueToRaw(value));
    this.lastValue = lastValue;
    return Field.prototype.setValue.call(this, this.checked);
  }

  setChecked(checked: boolean): this {
    return this.setValue(!!checked);
  }

  /** Takes over what people have done to the input. */
  updateValueFromDom(): void {
    this.writeChecked(this.getValue());
    tellEntry(this, () => this.checkChange());
  }

  override onChange(checked: boolean, old: boolean): void {
    tell(this.handler, this.scope, [this, checked], this, this);
    if (!this.destroyed) {
      Field.prototype.onChange.call(this, checked, old);
    }
    if (!this.destroyed && this.rendered && (this.reference || this.getBind()?.['checked'])) {
      // A listener may have changed it back.
      this.publishState('checked', this.getValue());
    }
  }

  /** Bindings get what forms give to records: what the box stands for, unless that is a truth value. */
  override publishState(property: string, value: unknown): void {
    const binding = property === 'value' && this.getBind()?.['value'];
    if (!binding || this.isTruth(binding.getValue())) {
      super.publishState(property, value);
    } else {
      this.publishStanding();
    }
  }

  /** Whether a bound value only says if the box is checked. */
  isTruth(value: unknown): boolean {
    return this.inputValue === 'on' || this.inputValue === true || isBoolean(value);
  }

  publishStanding(): void {
    super.publishState('value', this.getSubmitValue());
  }

  // ---- Boxes of one name

  getManager(): typeof CheckboxManager {
    return CheckboxManager;
  }

  /** The name that holds boxes together. */
  getGroupName(): string | undefined {
    return this.name || this.groupName;
  }

  /** Boxes of one name belong together within one form, or within a group that says so. */
  getFormId(): string | null {
    return this.formId ?? this.getInherited()['formId'] ?? null;
  }

  /** Called when the box has come to another form, or has left one. */
  override syncFormId(): void {}

  /** The other boxes of the name, or all of them. */
  getSiblings(withThis?: boolean): Checkbox[] {
    const boxes = CheckboxManager.find(this.getGroupName(), this.getFormId());
    return withThis ? (boxes.length ? boxes : [this]) : boxes.filter((box) => box !== this);
  }

  override resetOriginalValue(fromSibling?: boolean): void {
    if (!fromSibling) {
      for (const box of this.getSiblings()) {
        box.resetOriginalValue(true);
      }
    }
    Field.prototype.resetOriginalValue.call(this);
  }

  // ---- For forms

  override getSubmitValue(): any {
    return this.getValue() ? this.inputValue : (this.uncheckedValue ?? null);
  }

  override getSubmitData(): Record<string, any> | null {
    return this.name ? super.getSubmitData() : null;
  }

  override getModelData(includeEmptyText?: boolean, isSubmitting?: boolean): Record<string, any> | null {
    const data = Field.prototype.getModelData.call(this, includeEmptyText, isSubmitting);
    if (!data || this.isEditorComponent) {
      return data;
    }
    return this.name ? { [this.name]: this.getSubmitValue() } : null;
  }

  // ---- States

  override setReadOnly(readOnly?: boolean): void {
    super.setReadOnly(readOnly);
    const { inputEl } = this;
    if (inputEl) {
      inputEl.dom.disabled = this.readOnly || this.disabled;
      inputEl.dom.removeAttribute('aria-readonly');
    }
  }

  override onEnable(): void {
    super.onEnable();
    if (this.inputEl) {
      this.inputEl.dom.disabled = !!this.readOnly;
    }
  }

  override doDestroy(): void {
    this.getManager().removeAtKey(this.id);
    super.doDestroy();
  }
}

const twin = (cls: string, ui: string) => `${cls} ${cls}-${ui}`;

function writeBoxLabel(out: string[], data: InputData): void {
  const { $comp: box, ui, id, cmpId, boxLabel, childElCls } = data;
  const empty = boxLabel ? '' : ` ${box.noBoxLabelCls}`;
  out.push(
    data['beforeBoxLabelTpl'],
    markup`<label id="${cmpId}-boxLabelEl" data-ref="boxLabelEl" for="${id}"`,
    markup` class="${twin(box.boxLabelCls, ui)} ${box.boxLabelCls}-${box.boxLabelAlign}${empty}${childElCls}"`,
    data['boxLabelAttrTpl'] && ` ${data['boxLabelAttrTpl']}`,
    '>',
    data['beforeBoxLabelTextTpl'],
    boxLabel ?? '',
    data['afterBoxLabelTextTpl'],
    '</label>',
    data['afterBoxLabelTpl'],
  );
}

/** The input lies, unseen, over an element that the style sheet draws. */
function writeBox(out: string[], data: InputData): void {
  const { $comp: box, ui, id, cmpId, typeCls, inputCls, childElCls, inputAttrTpl } = data;
  const isBefore = box.boxLabelAlign === 'before';
  const classes = `${data.fieldCls} ${twin(typeCls, ui)} ${twin(inputCls as string, ui)}`;
  out.push(
    markup`<div id="${cmpId}-innerWrapEl" data-ref="innerWrapEl" role="presentation" class="${box.wrapInnerCls}">`,
  );
  if (isBefore) {
    writeBoxLabel(out, data);
  }
  out.push(
    markup`<span id="${cmpId}-displayEl" data-ref="displayEl" role="presentation"`,
    markup` class="${classes}${childElCls}${isBefore ? ` ${box.afterLabelCls}` : ''}">`,
    markup`<input type="${data.type}" id="${id}" data-ref="inputEl" name="${data.name}"`,
    inputAttrTpl ? ` ${inputAttrTpl}` : '',
    markup` value="${box.inputValue}"`,
    data.tabIdx == null ? '' : markup` tabindex="${data.tabIdx}"`,
    data.disabled ? ' disabled="disabled"' : '',
    data['checked'] ? ' checked="checked"' : '',
    Format.attributes(data.ariaElAttributes),
    Format.attributes(data.inputElAriaAttributes),
    markup` class="${box.nativeInputCls}" autocomplete="off" hidefocus="true"></span>`,
  );
  if (!isBefore) {
    writeBoxLabel(out, data);
  }
  out.push('</div>');
}

declare module '../../component/widgets' {
  interface Widgets {
    checkbox: { type: Checkbox; options: CheckboxOptions };
    checkboxfield: Widgets['checkbox'];
  }
}
