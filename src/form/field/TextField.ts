import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { supports } from '../../core/env/environment';
import { isPlainObject, merge } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import { htmlEncode } from '../../core/StringUtil';
import { Format } from '../../core/text/Format';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import { CompositeElement } from '../../dom/CompositeElement';
import type { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import type { Trigger, TriggerOptions } from '../trigger/Trigger';
import { BaseField, type BaseFieldEvents, type BaseFieldOptions } from './BaseField';
import type { InputData } from './inputMarkup';
import { matches, textErrors } from './textErrors';
import { type TextFocus, textFocus } from './textFocus';
import { type TextGrowth, textGrowth } from './textGrowth';
import { type TextTriggers, textTriggers } from './textTriggers';
import { VTypes } from './VTypes';

export interface TextFieldEvents<F = TextField>
  extends Omit<BaseFieldEvents<F>, 'keydown' | 'keyup' | 'keypress'> {
  /** With `enableKeyEvents`. */
  keydown: [field: TextField, event: DovaEvent];
  keyup: [field: TextField, event: DovaEvent];
  keypress: [field: TextField, event: DovaEvent];
  autosize: [field: TextField, size: number];
}

/** A trigger's config. Those of other types have options of their own. */
export type TriggerConfig = Partial<TriggerOptions> & { [option: string]: any };

export interface TextFieldOptions extends BaseFieldOptions {
  listeners: Listeners<TextFieldEvents> | null;
  /** Small buttons by name. They join those of the class; null takes one of them away. */
  triggers: Record<string, TriggerConfig | null> | null;
  hideTrigger: boolean;
  /** Class of the one trigger of fields that have one without saying more of it. */
  triggerCls: string;
  repeatTriggerClick: boolean;
  /** False keeps people from typing; they can still use the triggers. */
  editable: boolean;

  allowBlank: boolean;
  /** Whether blanks alone are a text. */
  allowOnlyWhitespace: boolean;
  /** Goes on checking a missing value. */
  validateBlank: boolean;
  blankText: string;
  minLength: number;
  minLengthText: string;
  maxLength: number;
  maxLengthText: string;
  /** Lets nobody type beyond `maxLength`. */
  enforceMaxLength: boolean;
  /** Answers true, or what is wrong as markup: texts that people have typed must be encoded. */
  validator: ((this: any, value: any) => true | string) | null;
  /** Name of a check in `VTypes`. */
  vtype: string | null;
  vtypeText: string;
  regex: RegExp | null;
  regexText: string;
  /** What each typed character must match. */
  maskRe: RegExp | null;
  disableKeyFilter: boolean;
  /** Characters that vanish from the text. */
  stripCharsRe: RegExp | null;

  /** Shown while there is no text. */
  emptyText: string | null;
  emptyCls: string;
  /** Shows the empty text by an element of the field's own. */
  simulatePlaceholder: boolean;
  requiredCls: string;
  selectOnFocus: boolean;
  enableKeyEvents: boolean;
  /** Makes the field as wide as its text. */
  grow: boolean;
  growMin: number;
  growMax: number;
  /** Room for what is typed next. */
  growAppend: string;
  /** Characters for which there is room. */
  size: number;
}

export interface TextField
  extends Omit<TextFieldOptions, keyof BaseFieldOptions | 'triggers'>,
    TextGrowth,
    TextTriggers,
    Omit<TextFocus, keyof BaseField> {
  triggers: Record<string, Trigger> | null;
  getTriggers(): Record<string, Trigger> | null;
  setTriggers(triggers: TextFieldOptions['triggers']): this;
  getHideTrigger(): boolean;
  setHideTrigger(hide: boolean): this;
  getEditable(): boolean;
  setEditable(editable: boolean): this;
}

const unlimited = Number.MAX_VALUE;

/** A line of text. */
export class TextField extends BaseField {
  static {
    join(this, textErrors, textFocus, textGrowth, textTriggers);
    define(this, 'Dova.form.field.Text', {
      alternateClassName: ['Dova.form.TextField', 'Dova.form.Text'],
      wtype: 'textfield',
      config: {
        triggers: { $value: {}, lazy: true, merge: mergeTriggers },
      },
      cachedConfig: { hideTrigger: false },
      renderConfig: { editable: { $value: true, cached: true } },
      childEls: ['triggerWrap', 'inputWrap', 'placeholderLabel'],
      allowBlank: true,
      allowOnlyWhitespace: true,
      validateBlank: false,
      blankText: 'This field is required',
      minLength: 0,
      minLengthText: 'The minimum length for this field is {0}',
      maxLength: unlimited,
      maxLengthText: 'The maximum length for this field is {0}',
      regexText: '',
      emptyText: '',
      emptyCls: 'w-form-empty-field',
      placeholderCoverCls: 'w-placeholder-label',
      requiredCls: 'w-form-required-field',
      growMin: 30,
      growMax: 800,
      growAppend: 'W',
      growCls: 'w-form-text-grow',
      ariaRole: 'textbox',
      repeatTriggerClick: false,
      orderedTriggers: [],
      triggerWrapCls: 'w-form-trigger-wrap',
      triggerWrapFocusCls: 'w-form-trigger-wrap-focus',
      triggerWrapInvalidCls: 'w-form-trigger-wrap-invalid',
      inputWrapCls: 'w-form-text-wrap',
      inputWrapFocusCls: 'w-form-text-wrap-focus',
      inputWrapInvalidCls: 'w-form-text-wrap-invalid',
      fieldBodyCls: 'w-form-text-field-body',
      needArrowKeys: true,
      preSubTpl: new XTemplate({ fn: openWraps }),
      postSubTpl: new XTemplate({ fn: closeWraps }),
      deprecated: {
        5: {
          methods: {
            getTriggerWidth(this: TextField): number {
              return this.triggerEl.elements.reduce((sum: number, each: any) => sum + each.getWidth(), 0);
            },
          },
        },
      },
    });
  }

  /** Holds the input and the triggers. */
  declare triggerWrap: DovaElement;
  declare inputWrap: DovaElement;
  /** There if `simulatePlaceholder` is on. */
  declare placeholderLabel: DovaElement;
  /** In the order in which they stand. */
  declare orderedTriggers: readonly Trigger[];
  /** The elements that look different while there is no text. */
  declare emptyClsElements: DovaElement[];
  declare emptyUICls: string;
  declare fieldFocusCls: string;
  declare defaultBodyWidth?: number;
  /** Keeps owners that move the focus by arrow keys from taking them. */
  declare needArrowKeys: boolean;
  declare placeholderCoverCls: string;
  declare growCls: string;
  declare triggerWrapCls: string;
  declare triggerWrapFocusCls: string;
  declare triggerWrapInvalidCls: string;
  declare inputWrapCls: string;
  declare inputWrapFocusCls: string;
  declare inputWrapInvalidCls: string;
  /** The text that the field has its size for. */
  declare grownFor?: string;
  declare hadFocus?: boolean;
  /** Whether a window has come up in the middle of an entry, so that people may come back to go on. */
  declare isInterrupted?: boolean;
  /** Whether somebody has said what to select since the field got the focus. */
  declare isCaretSet?: boolean;
  /** For the one trigger that `triggerCls` asks for. */
  declare onTrigger1Click?: (...args: any[]) => void;

  constructor(options?: Partial<TextFieldOptions>) {
    super(options as Partial<BaseFieldOptions>);
  }

  override initComponent(): void {
    const { size, emptyCls, ui } = this;
    if (this.allowOnlyWhitespace === false) {
      this.allowBlank = false;
    }
    if (size) {
      this.defaultBodyWidth = size * 6.5 + 20;
    }
    this.onTrigger1Click ??= this.onTriggerClick;
    this.fieldFocusCls = `${this.baseCls}-focus`;
    this.emptyUICls = `${emptyCls} ${emptyCls}-${ui}`;
    super.initComponent();
    // Made now, when all options are there.
    this.getTriggers();
    if (this.readOnly) {
      this.setReadOnly(true);
    }
    this.addStateEvents('change');
  }

  // ---- Rendering

  override getSubTplData(renderData: Record<string, any>): InputData {
    const { emptyText, allowBlank, maxLength } = this;
    const data = super.getSubTplData(renderData);
    const isEmpty = !!emptyText && !data.value;
    const given = this.subTplData ?? {};
    Object.assign(
      data,
      {
        triggers: this.orderedTriggers,
        maxLength: this.enforceMaxLength && maxLength !== unlimited ? maxLength : undefined,
        readOnly: this.readOnly || !this.editable,
        placeholder: this.usesPlaceholderLabel() ? undefined : emptyText,
        fieldCls: `${this.fieldCls}${allowBlank ? '' : ` ${this.requiredCls}`}${isEmpty ? ` ${this.emptyUICls}` : ''}`,
      },
      given,
    );
    if (data.inputElAriaAttributes) {
      data.inputElAriaAttributes['aria-required'] = !allowBlank;
    }
    return data;
  }

  /** Whether an element of the field's own shows the empty text. */
  usesPlaceholderLabel(): boolean {
    return !!this.simulatePlaceholder || !supports.Placeholder;
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    this.invokeTriggers('onFieldRender');
  }

  override afterRender(): void {
    this.emptyClsElements = [this.inputEl];
    this.autoSize();
    super.afterRender();
    this.invokeTriggers('afterFieldRender');
  }

  override initEvents(): void {
    const { inputEl, vtype } = this;
    super.initEvents();
    if (!this.maskRe && vtype && !this.disableKeyFilter) {
      this.maskRe = VTypes[`${vtype}Mask`];
    }
    if (this.selectOnFocus) {
      inputEl.on('mousedown', this.onMouseDown, this);
    }
    if (this.maskRe) {
      inputEl.on('keypress', this.filterKeys, this);
    }
    if (this.enableKeyEvents) {
      inputEl.on({
        keydown: this.onKeyDown,
        keyup: this.onKeyUp,
        keypress: this.onKeyPress,
        scope: this,
      });
    }
  }

  override getTdType(): string {
    return 'textfield';
  }

  get inputCell(): DovaElement {
    return this.inputWrap;
  }

  /** All triggers' elements. */
  get triggerEl(): CompositeElement {
    return new CompositeElement(this.orderedTriggers.map((each) => each.el).filter(Boolean));
  }

  // ---- The text

  /** Line breaks, which inputs drop, make no difference. */
  override isEqual(a: any, b: any): boolean {
    const toLine = (value: any) => String(value ?? '').replace(/[\r\n]/g, '');
    return toLine(a) === toLine(b);
  }

  override setValue(...args: any[]): any {
    super.setValue(...args);
    this.refreshEmptyText();
    return this;
  }

  /** Takes the characters out that don't belong into the text, also where people see it. */
  override processRawValue(text: any): any {
    const { stripCharsRe } = this;
    if (!stripCharsRe || typeof text !== 'string') {
      return text;
    }
    const pattern = stripCharsRe.global ? stripCharsRe : new RegExp(stripCharsRe, `${stripCharsRe.flags}g`);
    const cleaned = text.replace(pattern, '');
    if (cleaned !== text && !this.isComposing) {
      this.setRawValue(cleaned);
      if (this.lastValue === text) {
        this.lastValue = cleaned;
      }
    }
    return cleaned;
  }

  override onChange(value: any, old: any): void {
    super.onChange(value, old);
    if (!this.destroyed) {
      this.autoSize();
    }
  }

  /** Whatever holds the state, and whoever asks for the value to be saved, a password has no place there. */
  override getStateful(): TextFieldOptions['stateful'] {
    const stateful = super.getStateful();
    return stateful && this.inputType === 'password'
      ? { ...(stateful as object), value: false, rawValue: false }
      : stateful;
  }

  override getState(): Record<string, any> | null {
    return this.addPropertyToState(super.getState(), 'value', this.getValue());
  }

  override applyState(state: any): void {
    super.applyState(state);
    if (state && 'value' in state && this.inputType !== 'password') {
      this.setValue(state.value);
    }
  }

  // ---- The empty text

  getEmptyText(): string | null {
    return this.emptyText;
  }

  setEmptyText(text?: string | null): this {
    const emptyText = text || '';
    const { placeholderLabel, inputEl } = this;
    this.emptyText = emptyText;
    if (placeholderLabel) {
      placeholderLabel.dom.textContent = emptyText;
    } else if (inputEl) {
      inputEl.set({ placeholder: emptyText || undefined });
    }
    this.refreshEmptyText();
    return this;
  }

  /** Whether there is nothing to see in the field. */
  isBlank(): boolean {
    return !this.inputEl.dom.value;
  }

  /** Marks the field as empty, or not. */
  refreshEmptyText(): void {
    const { inputEl, placeholderLabel, emptyText } = this;
    if (!this.rendered || !inputEl) {
      return;
    }
    const isEmpty = this.isBlank();
    placeholderLabel?.setDisplayed(isEmpty);
    for (const element of this.emptyClsElements ?? []) {
      element.toggleCls(this.emptyUICls, isEmpty && !!emptyText);
    }
  }

  // ---- Keys

  override onFieldMutation(event: DovaEvent): void {
    this.refreshEmptyText();
    super.onFieldMutation(event);
  }

  /** Lets only those characters through that the text may have. */
  filterKeys(event: DovaEvent): void {
    const isShortcut = (event.ctrlKey && !event.altKey) || event.isSpecialKey();
    if (!isShortcut && this.maskRe && !matches(this.maskRe, String.fromCharCode(event.getCharCode()))) {
      event.stopEvent();
    }
  }

  onKeyDown(event: DovaEvent): any {
    this.fireEvent('keydown', this, event);
  }

  onKeyUp(event: DovaEvent): any {
    this.fireEvent('keyup', this, event);
  }

  onKeyPress(event: DovaEvent): void {
    this.fireEvent('keypress', this, event);
  }

  // ---- States

  override setReadOnly(readOnly?: boolean): void {
    super.setReadOnly(readOnly);
    if (this.rendered) {
      this.setReadOnlyAttr(this.readOnly || !this.editable);
    }
    if (!this.destroyed) {
      this.syncTriggers();
    }
  }

  updateEditable(editable: boolean, _old?: boolean): void {
    this.setReadOnlyAttr(!editable || this.readOnly);
  }

  setReadOnlyAttr(readOnly: boolean): void {
    const { inputEl } = this;
    if (inputEl) {
      inputEl.dom.readOnly = readOnly;
      if (!this.ariaStaticRoles[this.ariaRole]) {
        inputEl.dom.setAttribute('aria-readonly', readOnly);
      }
    }
  }

  override toggleInvalidCls(isInvalid: boolean): void {
    super.toggleInvalidCls(isInvalid);
    this.triggerWrap?.toggleCls(this.triggerWrapInvalidCls, isInvalid);
    this.inputWrap?.toggleCls(this.inputWrapInvalidCls, isInvalid);
  }

  override doDestroy(): void {
    this.invokeTriggers('destroy');
    super.doDestroy();
  }
}

/** Configs of triggers added to those of the class, one by one and option by option. */
function mergeTriggers(value: any, inherited: any): any {
  if (!isPlainObject(value) || !isPlainObject(inherited)) {
    return value;
  }
  const merged = merge({}, inherited, value);
  for (const id of Object.keys(merged)) {
    if (!merged[id]) {
      delete merged[id];
    }
  }
  return merged;
}

const twin = (cls: string, ui: string) => `${cls} ${cls}-${ui}`;

function openWraps(out: string[], data: InputData): void {
  const { $comp: field, cmpId, ui, childElCls, ariaEl } = data;
  const role = ariaEl === 'triggerWrap' ? Format.attributes(data.ariaElAttributes) : ' role="presentation"';
  out.push(
    markup`<div id="${cmpId}-triggerWrap" data-ref="triggerWrap"${role} class="${twin(field.triggerWrapCls, ui)}${childElCls}">`,
    markup`<div id="${cmpId}-inputWrap" data-ref="inputWrap" role="presentation" class="${twin(field.inputWrapCls, ui)}${childElCls}">`,
  );
}

function closeWraps(out: string[], data: InputData): void {
  const { $comp: field, cmpId, id, ui, triggers } = data;
  if (field.usesPlaceholderLabel()) {
    const hidden = field.getRawValue() ? ' w-hidden-display' : '';
    out.push(
      markup`<label id="${cmpId}-placeholderLabel" data-ref="placeholderLabel" for="${id}" class="${twin(field.placeholderCoverCls, ui)}${hidden}">`,
      htmlEncode(field.emptyText),
      '</label>',
    );
  }
  out.push('</div>');
  for (const trigger of triggers ?? []) {
    out.push(trigger.renderTrigger(data));
  }
  out.push('</div>');
}

declare module '../../component/widgets' {
  interface Widgets {
    textfield: { type: TextField; options: TextFieldOptions };
  }
}
