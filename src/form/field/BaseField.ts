import { Component, type ComponentEvents, type ComponentOptions } from '../../component/Component';
import { ComponentManager } from '../../component/ComponentManager';
import { findModalAbove } from '../../component/ZIndexManager';
import type { Binding } from '../../core/app/Binding';
import { getTeller, tellEntry } from '../../core/app/entry';
import { define } from '../../core/class/define';
import { DelayedTask } from '../../core/DelayedTask';
import { destroy, isObject, isString, makeIdSelector } from '../../core/lang';
import type { ListenerHandle, Listeners } from '../../core/Observable';
import { StringUtil } from '../../core/StringUtil';
import { XTemplate } from '../../core/text/XTemplate';
import { DomHelper } from '../../dom/DomHelper';
import type { DovaElement } from '../../dom/DovaElement';
import { getActiveElement } from '../../dom/elementTabOrder';
import { get } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';
import { GlobalEvents } from '../../event/GlobalEvents';
import { tabRules } from '../../event/pageKeys';
import { isCommandKey } from '../../event/textKeys';
import { initErrorTip, toPlainText } from '../errorTip';
import { type Insertion, Labelable, type LabelableOptions } from '../Labelable';
import type { FrameData } from '../labelFrame';
import { joinBrowserForm } from './browserForm';
import { Field, type FieldEvents, type FieldOptions, type SettledBy } from './Field';
import { type InputData, writeInput } from './inputMarkup';

export interface BaseFieldEvents<F = BaseField>
  extends Omit<ComponentEvents, keyof FieldEvents>,
    FieldEvents<F> {
  /** A key that enters no text: Enter, Esc, Tab, those that move the caret, and the like. */
  specialkey: [field: BaseField, event: DovaEvent, target?: any];
  writeablechange: [field: BaseField, readOnly: boolean];
  errorchange: [field: any, error: string];
}

export interface BaseFieldOptions extends ComponentOptions, LabelableOptions, FieldOptions {
  listeners: Listeners<BaseFieldEvents> | null;
  inputId: string;
  /** The input's "type". */
  inputType: string;
  readOnly: boolean;
  fieldCls: string;
  inputCls: string;
  fieldStyle: string | Record<string, string | number>;
  /** Further attributes of the input. */
  inputAttrTpl: Insertion;
  /** Adds to the data that the input is written from, and wins over it. */
  subTplData: Record<string, any>;
  /** What is wrong with a value when nothing says it better. */
  invalidText: string;
  dirtyCls: string;
  checkChangeEvents: readonly string[];
  /** Milliseconds from the last key until the change is told. */
  checkChangeBuffer: number;
  validateOnBlur: boolean;
  /** Format of the texts, which `formatText` explains to people. */
  format: string;
  formatText: string;
}

/**
 * A text that people are in the middle of. It belongs to the record that it was begun for, and counts in the end, whatever
 * becomes of that record meanwhile, unless it is the one again that they began with.
 */
export interface Draft {
  /** The text before they began. */
  before: string;
  /** What the view model had then, or has got since from elsewhere: it comes back if the text is no value. */
  value?: unknown;
}

/** The field in which people have typed last. */
let drafting: BaseField | null = null;
/** Whether the row of a list is being pressed, for which they may leave the field. */
let isRowPressed = false;

function settlePressed(): void {
  isRowPressed = false;
  if (drafting?.draft && !drafting.destroyed) {
    drafting.settleDraft('press');
  }
}

window.addEventListener(
  'pointerdown',
  ({ target }) => {
    if (!drafting?.draft || drafting.destroyed || drafting.isForText(target as Element)) {
      return;
    }
    const row = (target as Element).closest('[data-boundview]');
    isRowPressed = !!row && !row.contains(drafting.inputEl.dom);
    if (isRowPressed) {
      // What is entered may move the row, so its list has to hear of the press first.
      window.addEventListener('pointerup', settlePressed, { capture: true, once: true });
    } else {
      settlePressed();
    }
  },
  { capture: true, passive: true },
);

tabRules.entry = (event) => {
  const field = ComponentManager.getActiveComponent();
  if (field?.isFormField) {
    if (field === drafting && field.draft) {
      field.settleDraft('Tab');
    }
    field.lookupViewModel()?.notify();
  }
  if (findModalAbove(event.target as Node)?.is('messagebox')) {
    // What was entered has brought up a question, whose first button has the focus.
    event.preventDefault();
  }
};

/** The text that a program has written last into an input. */
const writtenTexts = new WeakMap<EventTarget, string>();

window.addEventListener(
  'beforeinput',
  (event) => {
    const { target, inputType } = event;
    if (inputType === 'historyUndo' && writtenTexts.get(target as Element) === (target as any).value) {
      // What people have done before that text, which may be of another record, would get into it.
      event.preventDefault();
    }
  },
  true,
);

// A form of the page puts its inputs back right after this event: to what their fields then stand for.
window.addEventListener('reset', (event) => {
  if (event.defaultPrevented) {
    return;
  }
  for (const field of ComponentManager.getAll()) {
    const input = field.isFormField && field.inputEl?.dom;
    if (input?.form === event.target && input.type !== 'hidden') {
      field.reset();
      input.defaultValue = input.value;
      input.defaultChecked = input.checked;
    }
  }
});

/** Members of components and mixins that fields type anew. */
type Inherited = keyof ComponentOptions | keyof Field | keyof Labelable;

export interface BaseField extends Omit<BaseFieldOptions, Inherited>, Labelable, Field {
  listeners: any;
  fieldBodyCls: string;
  /** What subclasses write around the input. */
  preSubTpl?: XTemplate;
  postSubTpl?: XTemplate;
  // What answers the field itself, for calls in a row
  setValue(...args: any[]): any;
}

/** A field whose value people enter into an element: the base of texts, boxes and sliders. */
export class BaseField extends Component {
  static {
    define(this, 'Dova.form.field.Base', {
      alternateClassName: ['Dova.form.Field', 'Dova.form.BaseField'],
      wtype: 'field',
      mixins: { labelable: Labelable, field: Field },
      publishes: ['value', 'rawValue', 'dirty'],
      twoWayBindable: 'value',
      defaultBindProperty: 'value',
      childEls: ['inputEl'],
      inputType: 'text',
      isTextInput: true,
      readOnly: false,
      readOnlyCls: 'w-form-readonly',
      fieldCls: 'w-form-field',
      dirtyCls: 'w-form-dirty',
      focusCls: 'form-focus',
      baseCls: 'w-field',
      fieldBodyCls: 'w-field-body',
      invalidText: 'The value in this field is invalid',
      subTplInsertions: ['inputAttrTpl'],
      fieldSubTpl: new XTemplate({ fn: writeInput }),
      checkChangeEvents: ['change', 'input', 'keyup'],
      checkChangeBuffer: 50,
      validateOnBlur: true,
      ariaEl: 'inputEl',
      renderAriaElements: true,
      focusable: true,
      shrinkWrap: true,
      liquidLayout: true,
      maskOnDisable: false,
      autoEl: { role: 'presentation' },
      forceValidation: false,
      hadErrorOnDisable: false,
      usesPropertychange: false,
      usesTextInput: false,
    });
  }

  declare inputEl: DovaElement;
  /** What the input shows, or will show. */
  declare rawValue: any;
  declare isTextInput: boolean;
  declare readOnlyCls: string;
  declare fieldSubTpl: XTemplate;
  declare subTplInsertions: readonly string[];
  /** Checks the value although the field is disabled. */
  declare forceValidation: boolean;
  declare hadErrorOnDisable: boolean;
  declare readonly usesPropertychange: boolean;
  declare readonly usesTextInput: boolean;
  declare draft?: Draft | null;
  /** Whether an input method is at work, which a program's writing would disturb. */
  declare isComposing?: boolean;
  /** The input's style, until it is rendered. */
  declare private inputStyle?: string;
  declare private setReadOnlyOnBoxReady?: boolean;
  declare private checkChangeTask?: DelayedTask;
  declare private bindNotifyListener?: ListenerHandle | null;
  /** Tells the field which field of a record judges the value. */
  declare private fieldBinding?: { destroy(): void } | null;

  constructor(options?: Partial<BaseFieldOptions>) {
    super(options as Partial<ComponentOptions>);
  }

  override initComponent(): void {
    super.initComponent();
    const { format, formatText } = this;
    this.initLabelable();
    this.initField();
    this.initDefaultName();
    this.addCls(`w-form-type-${this.inputType}`);
    if (this.readOnly) {
      this.addCls(this.readOnlyCls);
    }
    if (format && formatText && !this.ariaHelp) {
      this.ariaHelp = StringUtil.format(formatText, this.describeFormat());
    }
  }

  /** The format as people understand it. */
  describeFormat(): string {
    return this.format;
  }

  initDefaultName(): void {
    this.name ||= this.getInputId();
  }

  getInputId(): string {
    this.inputId ||= `${this.id}-inputEl`;
    return this.inputId;
  }

  // ---- Rendering

  override initRenderTpl(): XTemplate {
    return Object.hasOwn(this.initialConfig, 'renderTpl')
      ? super.initRenderTpl()
      : this.getTpl('labelableRenderTpl');
  }

  /** The role stands on the input, with everything that belongs to it. */
  override getAriaRenderAttributes(): Record<string, any> {
    return this.ariaUsesMainElement ? super.getAriaRenderAttributes() : {};
  }

  override initRenderData(): Record<string, any> {
    return { ...this.getLabelableRenderData(), ...super.initRenderData() };
  }

  getSubTplMarkup(renderData: FrameData): string {
    const data = this.getSubTplData(renderData);
    const out: string[] = [];
    this.inputStyle = data.fieldStyle;
    for (const name of ['preSubTpl', 'fieldSubTpl', 'postSubTpl']) {
      this.getTpl(name)?.applyOut(data, out);
    }
    return out.join('');
  }

  /** What the input and what lies around it are written from. */
  getSubTplData(renderData: Record<string, any>): InputData {
    const { inputType } = this;
    const id = this.getInputId();
    const data: InputData = {
      $comp: this,
      ui: this.ui,
      cmpId: this.id,
      id,
      name: this.name || id,
      disabled: this.disabled,
      readOnly: this.readOnly,
      value: this.getRawValue(),
      type: inputType,
      fieldCls: this.fieldCls,
      inputCls: this.inputCls,
      typeCls: `w-form-${this.isTextInput ? 'text' : inputType}`,
      fieldStyle: this.getFieldStyle(),
      childElCls: renderData.childElCls ?? '',
      tabIdx: this.tabIndex,
      ariaEl: this.ariaEl,
    };
    if (this.ariaRole) {
      this.addAriaData(data, renderData);
    }
    this.getInsertionRenderData(data, this.subTplInsertions);
    return Object.assign(data, this.subTplData);
  }

  private addAriaData(data: InputData, renderData: Record<string, any>): void {
    const { id, ariaRole, ariaLabel, format, formatText } = this;
    const role: Record<string, unknown> = {};
    if (!this.ariaStaticRoles[ariaRole]) {
      Object.assign(
        role,
        { 'aria-hidden': !!this.hidden, 'aria-disabled': !!this.disabled },
        this.getAriaAttributes(),
      );
      const input: Record<string, unknown> = {
        'aria-invalid': this.hasActiveError(),
        'aria-readonly': !!this.readOnly,
      };
      if (!role['aria-describedby']) {
        input['aria-describedby'] = `${id}-ariaStatusEl${this.ariaHelp ? ` ${id}-ariaHelpEl` : ''}`;
      }
      data.inputElAriaAttributes = input;
    }
    if (ariaRole !== 'native') {
      role['role'] = ariaRole;
    }
    if (ariaLabel) {
      role['aria-label'] = ariaLabel;
    }
    if (format && formatText && !renderData.title) {
      role['title'] = StringUtil.format(formatText, this.describeFormat());
    }
    data.ariaElAttributes = role;
  }

  override applyRenderSelectors(): void {
    super.applyRenderSelectors();
    this.inputEl ??= get(this.el.dom.querySelector(makeIdSelector(this.getInputId())));
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    if (this.inputStyle) {
      this.inputEl?.applyStyles(this.inputStyle);
      this.inputStyle = undefined;
    }
    joinBrowserForm(this);
    initErrorTip();
  }

  override initEvents(): void {
    const { inputEl } = this;
    if (inputEl) {
      const listeners: Record<string, any> = { keydown: this.fireKey, scope: this };
      for (const event of this.checkChangeEvents) {
        listeners[event] = this.onFieldMutation;
      }
      inputEl.on(listeners);
      inputEl.on({ input: this.beginDraft, keydown: this.onCommandKey, scope: this, priority: 1000 });
    }
    super.initEvents();
  }

  override onBoxReady(width: number, height: number): void {
    super.onBoxReady(width, height);
    if (this.setReadOnlyOnBoxReady) {
      this.setReadOnlyOnBoxReady = false;
      this.setReadOnly(this.readOnly);
    }
  }

  override getActionEl(): DovaElement {
    return this.inputEl ?? this.el;
  }

  override getFocusEl(): any {
    return this.inputEl;
  }

  setFieldStyle(style: BaseFieldOptions['fieldStyle']): void {
    this.inputEl?.applyStyles(style);
    this.fieldStyle = style;
  }

  getFieldStyle(): string {
    const { fieldStyle } = this;
    return isObject(fieldStyle) ? DomHelper.generateStyles(fieldStyle) : ((fieldStyle as string) ?? '');
  }

  // ---- From the value to the text and back

  getRawValue(): any {
    this.rawValue = this.inputEl ? this.inputEl.dom.value : (this.rawValue ?? '');
    return this.rawValue;
  }

  /** Shows a text. The caret stays at the text that it stands in, but nobody goes on behind a whole number or date. */
  setRawValue(given: any): any {
    const text = this.transformRawValue(given ?? '') ?? '';
    const dom = this.inputEl?.dom;
    const written = String(text);
    if (dom && dom.value !== written) {
      const { selectOnFocus } = this as { selectOnFocus?: boolean };
      const isAll = (!!selectOnFocus && !dom.value) || !isString(this.rawToValue(written));
      writeText(dom, written, isAll && !this.draft && !this.isEntering());
    }
    this.rawValue = text;
    if (this.rendered && this.reference) {
      this.publishState('rawValue', text);
    }
    return text;
  }

  /** Changes a text on its way into the input. */
  transformRawValue(text: any): any {
    return text;
  }

  valueToRaw(value: any): any {
    return String(value ?? '');
  }

  rawToValue(text: any): any {
    return text;
  }

  /** Cleans the text before it becomes a value. */
  processRawValue(text: any): any {
    return text;
  }

  getValue(): any {
    const value = this.rawToValue(this.processRawValue(this.getRawValue()));
    this.value = value;
    return value;
  }

  setValue(value?: any): any {
    this.setRawValue(this.valueToRaw(value));
    Field.prototype.setValue.call(this, value);
    this.endDraft();
    return this;
  }

  /** The text that is sent; null for nothing. */
  getSubmitValue(): any {
    return this.processRawValue(this.getRawValue());
  }

  getSubmitData(): Record<string, any> | null {
    const value = this.disabled || !this.submitValue ? null : this.getSubmitValue();
    return value === null ? null : { [this.getName()]: value };
  }

  isFileUpload(): boolean {
    return this.inputType === 'file' && !this.disabled && this.submitValue;
  }

  // ---- Typing

  /** Before anybody reads the text, and while the one before is still known. */
  private beginDraft(): void {
    if (!this.readOnly && this.isTextInput) {
      this.draft ??= { before: String(this.rawValue ?? '') };
      drafting = this;
    }
  }

  hasNewText(): boolean {
    return !!this.draft && String(this.getRawValue()) !== this.draft.before;
  }

  onFieldMutation(event: DovaEvent): void {
    if (!this.readOnly) {
      this.isComposing = !!event.browserEvent.isComposing;
      this.startCheckChangeTask();
    }
  }

  /** Looks for a change once the typing pauses, or before the view model tells of its values. */
  startCheckChangeTask(): void {
    if (this.destroying || this.destroyed) {
      // The browser has a last word when an input goes that people were in.
      return;
    }
    this.checkChangeTask ??= new DelayedTask(this.onTypingPause, this);
    this.bindNotifyListener ??= GlobalEvents.on({
      beforebindnotify: this.onTypingPause,
      scope: this,
      destroyable: true,
    }) as ListenerHandle;
    this.checkChangeTask.delay(this.checkChangeBuffer);
  }

  /** What a browser has filled in is complete, and nobody will leave the field. */
  private onTypingPause(): void {
    this.finishCheckChange();
    if (this.draft && !this.containsFocus && !this.destroyed) {
      this.completeEdit();
    }
  }

  /** Does at once what waits for the typing to pause. */
  finishCheckChange(): void {
    if (this.bindNotifyListener) {
      this.cancelCheckChange();
      tellEntry(this, () => {
        if (this.reference) {
          this.publishState('rawValue', this.getRawValue());
        }
        this.checkChange();
      });
    }
  }

  isEntering(): boolean {
    return getTeller() === this;
  }

  /** Has the view model up to date when a key runs something, such as a search or a default button. */
  private onCommandKey(event: DovaEvent): void {
    const isCombination = event.altKey !== (event.ctrlKey || event.metaKey);
    if (isCombination || event.isSpecialKey()) {
      this.finishCheckChange();
    }
    if (isCommandKey(event)) {
      this.settleDraft(event.browserEvent.key);
    }
  }

  /** @internal Whether a press has to do with the text. One beside it, such as on a tool, may run something. */
  isForText(target: Element): boolean {
    return target === this.inputEl.dom;
  }

  /** What is typed counts, unless it is given up by Escape. */
  settleDraft(by: SettledBy): void {
    this.finishCheckChange();
    if (by === 'leave' && !this.destroyed) {
      this.assertValue();
    } else if (by !== 'Escape' && !this.destroyed) {
      this.settleInPlace(by);
    }
    this.endDraft();
  }

  /** Has a text become a value for people who stay in the field: what they have typed mustn't be taken away. */
  settleInPlace(_by: SettledBy): void {}

  /** What people have typed so far is for the record that is shown now, which may have changed since they began. */
  endDraft(): void {
    if (this.draft && !this.destroyed) {
      const isNew = this.hasNewText();
      this.draft = null;
      if (isNew) {
        this.publishValue();
      }
    }
  }

  /**
   * While people type, the view model has each value that is right. One that is wrong gives way to what there was before,
   * not to what it happened to begin with.
   */
  publishValue(): void {
    const binding = this.getBind()?.['value'];
    const { draft } = this;
    if (draft && binding?.place && this.isEntering()) {
      const current = binding.place.get();
      if (!('value' in draft) || current !== binding.getValue()) {
        draft.value = current;
      }
      if (this.getErrors().length) {
        binding.setValue(draft.value);
      }
    }
    Field.prototype.publishValue.call(this);
  }

  private cancelCheckChange(): void {
    this.checkChangeTask?.cancel();
    this.bindNotifyListener = destroy(this.bindNotifyListener);
  }

  override publishState(property: string, value: unknown): void {
    const binding = property === 'value' ? this.getBind()?.['value'] : null;
    const merge = () => this.mergeValue(value, binding?.getValue(), binding?.place?.getType());
    super.publishState(property, binding ? merge() : value);
  }

  onDirtyChange(dirty: boolean): void {
    this.toggleCls(this.dirtyCls, dirty);
    if (this.rendered && this.reference) {
      this.publishState('dirty', dirty);
    }
  }

  fireKey(event: DovaEvent, target?: any): void {
    if (event.isSpecialKey()) {
      this.fireEvent('specialkey', this, event, target);
    }
  }

  override beforeBlur(event: DovaEvent): void {
    super.beforeBlur(event);
    if (isRowPressed && this.draft) {
      this.settleDraft('press');
    }
    if (this.validateOnBlur && !this.destroyed) {
      this.validate();
    }
  }

  override onFocusLeave(event: DovaEvent): void {
    super.onFocusLeave(event);
    if (!this.destroyed) {
      this.completeEdit(event);
    }
  }

  /** Called when the focus has left the field with all that belongs to it. Nothing typed waits any longer. */
  completeEdit(_event?: DovaEvent): void {
    this.settleDraft('leave');
    if (!this.destroyed) {
      this.showBound();
    }
  }

  /** What the view model has made of an entry, such as a text without blanks at its end, waits until people have left. */
  private showBound(): void {
    const binding = this.getBind()?.['value'];
    const value = binding?.isTwoWay() ? binding.getValue() : undefined;
    if (
      value !== undefined &&
      this.mergeValue(this.getValue(), value) !== value &&
      !this.getErrors().length
    ) {
      this.setValue(value);
    }
  }

  // ---- Checks and their marks

  isValid(): boolean {
    return (
      (!!this.disabled && !this.forceValidation) ||
      this.validateValue(this.processRawValue(this.getRawValue()))
    );
  }

  /** For a model's validators the text that shows the value stands for that. No others need it: `getValue` may ask here. */
  getErrors(value?: any): string[] {
    const isOwn = !!this.getValidationField() && value === this.getRawValue();
    return Field.prototype.getErrors.call(this, isOwn ? (this.getValue() ?? value) : value);
  }

  /** Checks a value, and marks the field accordingly. */
  validateValue(value: any): boolean {
    const errors = this.getErrors(value);
    if (!this.preventMark) {
      if (errors.length) {
        this.markInvalid(errors);
      } else {
        this.clearInvalid();
      }
    }
    return !errors.length;
  }

  /** Shows messages, whatever the value is. They are markup: what people have typed must be encoded in them. */
  markInvalid(errors: string | readonly string[]): void {
    if (this.destroyed) {
      return;
    }
    const before = this.getActiveError();
    this.setActiveErrors(errors);
    if (before !== this.getActiveError()) {
      this.setError(this.getActiveError());
    }
  }

  clearInvalid(): void {
    const hadError = this.hasActiveError();
    this.hadErrorOnDisable = false;
    this.unsetActiveError();
    if (hadError) {
      this.setError('');
    }
  }

  setError(error: string): void {
    const { msgTarget, inputEl } = this;
    if (!this.rendered || this.destroyed) {
      return;
    }
    if (msgTarget === 'qtip' || msgTarget === 'title') {
      const { dom } = this.getActionEl();
      dom.setAttribute(
        msgTarget === 'title' ? 'title' : 'data-errorqtip',
        msgTarget === 'title' ? toPlainText(error) : error,
      );
    }
    if (inputEl && !this.ariaStaticRoles[this.ariaRole]) {
      inputEl.dom.setAttribute('aria-invalid', !!error);
    }
  }

  renderActiveError(): void {
    const { inputEl, invalidCls, ui } = this;
    if (inputEl && invalidCls && !this.preventMark) {
      inputEl.toggleCls([`${invalidCls}-field`, `${invalidCls}-field-${ui}`], this.hasActiveError());
    }
    Labelable.prototype.renderActiveError.call(this);
  }

  // ---- States

  setReadOnly(given?: boolean): void {
    const readOnly = !!given;
    const old = this.readOnly;
    const { inputEl } = this;
    this.readOnly = readOnly;
    this.toggleCls(this.readOnlyCls, readOnly);
    if (inputEl) {
      inputEl.dom.readOnly = readOnly;
      if (!this.ariaStaticRoles[this.ariaRole]) {
        inputEl.dom.setAttribute('aria-readonly', readOnly);
      }
    } else if (this.rendering) {
      this.setReadOnlyOnBoxReady = true;
    }
    if (readOnly !== old) {
      this.fireEvent('writeablechange', this, readOnly);
    }
  }

  override onDisable(): void {
    const { inputEl } = this;
    super.onDisable();
    if (inputEl) {
      inputEl.dom.disabled = true;
    }
    if (this.hasActiveError()) {
      this.clearInvalid();
      this.hadErrorOnDisable = true;
    }
    if (this.wasValid === false) {
      this.checkValidityChange(true);
    }
  }

  override onEnable(): void {
    const { inputEl, preventMark } = this;
    super.onEnable();
    if (inputEl) {
      inputEl.dom.disabled = false;
    }
    if (this.wasValid !== undefined) {
      this.forceValidation = true;
      this.preventMark = preventMark || !this.hadErrorOnDisable;
      let isValid: boolean;
      try {
        isValid = this.isValid();
      } finally {
        this.forceValidation = false;
        this.preventMark = preventMark;
      }
      this.checkValidityChange(isValid);
    }
    this.hadErrorOnDisable = false;
  }

  // ---- Bindings

  override applyBind(
    bind: BaseFieldOptions['bind'],
    old?: Record<string, Binding> | null,
  ): Record<string, Binding> | null {
    const bindings = super.applyBind(bind, old);
    const binding = bindings?.value;
    if (binding !== old?.value && this.getInherited().modelValidation) {
      this.fieldBinding?.destroy();
      this.fieldBinding = binding?.bindValidationField?.('setValidationField', this) ?? null;
    }
    return bindings;
  }

  /** Whether people have begun a text that is still to become a value. */
  hasOpenEntry(): boolean {
    return !!this.containsFocus && this.hasNewText();
  }

  /** Until an entry has become a value, news of its record wait, unless the program answers to what has been typed. */
  override onBindNotify(name: string, value: unknown, binding: Binding): void {
    const isNews = !!binding.place?.owner?.isModel && !binding.isRenewed && !this.isEntering();
    if (name === 'value' && isNews && this.hasOpenEntry()) {
      this.takeNews(value);
    } else {
      super.onBindNotify(name, value, binding);
    }
  }

  /** What there is if the draft comes to nothing. */
  takeNews(value: unknown): void {
    if (this.draft) {
      this.draft.value = value;
    }
  }

  /** The record's own value is about to take the place of what is typed, or couldn't become a value. */
  afterBindReject(name: string): void {
    if (name === 'value') {
      this.draft = null;
    }
  }

  /** Another record comes: what is typed belongs to the one before. */
  override beforeBindMove(name: string): void {
    if (name === 'value' && this.draft) {
      this.settleDraft('press');
    }
  }

  override doDestroy(): void {
    drafting = drafting === this ? null : drafting;
    this.cancelCheckChange();
    this.fieldBinding = destroy(this.fieldBinding);
    this.cleanupField();
    super.doDestroy();
  }
}

/** Puts a text into an input. While people are in it, the caret stays before or after what it was next to. */
function writeText(dom: HTMLInputElement, text: string, isToReplace: boolean): void {
  const { value, selectionStart, selectionEnd } = dom;
  dom.value = text;
  writtenTexts.set(dom, dom.value);
  if (selectionStart == null || selectionEnd == null || getActiveElement() !== dom) {
    return;
  }
  const place = (position: number) =>
    text.endsWith(value.slice(position))
      ? text.length - (value.length - position)
      : Math.min(position, text.length);
  // Where all is selected, or would have been, they are about to write all of it.
  const isAll = isToReplace || (!!value && selectionStart === 0 && selectionEnd === value.length);
  dom.setSelectionRange(isAll ? 0 : place(selectionStart), isAll ? text.length : place(selectionEnd));
}

declare module '../../component/widgets' {
  interface Widgets {
    field: { type: BaseField; options: BaseFieldOptions };
  }
}
