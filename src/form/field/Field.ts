import type { Component } from '../../component/Component';
import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import type { Field as RecordField } from '../../data/field/Field';
import type { Model } from '../../data/model/Model';
import type { Labelable } from '../Labelable';
import { isValidQuietly } from '../quietly';
import type { LateEntry } from './LateEntry';

/**
 * What handlers of any field's events get. Events that only fields have say the same of the field for all of them: so
 * compilers know the handlers' arguments in configs without a type key, too.
 */
export interface FieldEvents<F = Host> {
  change: [field: F, value: any, old: any];
  dirtychange: [field: Host, dirty: boolean];
  validitychange: [field: Host, valid: boolean];
}

export interface FieldOptions {
  /** Under which the value is sent. */
  name: string;
  value: any;
  /** What is wrong with the value in the eyes of others, usually bound: a message; null or true for nothing. */
  validation: string | boolean | null;
  /** The record's field that judges the value. */
  validationField: RecordField | null;
  /** False keeps the value from being sent. */
  submitValue: boolean;
  validateOnChange: boolean;
  /** Events after which the view model gets what people enter. */
  valuePublishEvent: string | string[];
  /** False keeps forms and other owners from treating the component as a field. */
  isFormField: boolean;
  /** True for the same in a single place. */
  excludeForm: boolean;
}

type Host = Component & Field;

/** What makes a text count that people are typing: they leave the field, or press something beside it, or a key. */
export type SettledBy = 'leave' | 'press' | KeyboardEvent['key'];

/** Whether a binding is for the value. Sliders with several thumbs have values. */
const isForValue = (name: string) => name === 'value' || name === 'values';

export interface Field extends FieldOptions {
  getValidation(): FieldOptions['validation'];
  setValidation(validation: FieldOptions['validation']): this;
  getValidationField(): RecordField | null;
  /** Called when the field has come to another form, or has left one. */
  syncFormId?(): void;
}

/**
 * What makes a component a field: a value that forms read, check, reset and send. It asks nothing about how people
 * see or enter it.
 */
export class Field extends Base {
  static {
    define(this, 'Dova.form.field.Field', {
      mixinId: 'field',
      config: { validation: null, validationField: null },
      isFormField: true,
      disabled: false,
      submitValue: true,
      validateOnChange: true,
      valuePublishEvent: 'change',
      suspendCheckChange: 0,
      dirty: false,
    });
  }

  /** The value right after construction. */
  declare initialValue: any;
  /** The value that counts as unchanged, and to which `reset` returns. */
  declare originalValue: any;
  /** The value that the last check has seen. */
  declare lastValue: any;
  /** While above 0, changes go unnoticed. */
  declare suspendCheckChange: number;
  declare dirty: boolean;
  /** What was last told of the validity; absent until then and after `reset`. */
  declare wasValid?: boolean;
  declare wasDirty?: boolean;
  /** The record that `validationField` belongs to. */
  declare _ownerRecord?: Model;
  /** Set on fields that edit a column's cells. */
  declare isEditorComponent?: boolean;
  declare dataIndex?: string;

  /** To be called by the host's `initComponent`. */
  initField(this: Host): void {
    const events = [this.valuePublishEvent].flat();
    // Listeners of the application find the value in the view model.
    const first = { priority: 1000 };
    this.initValue();
    for (const event of events) {
      this.on(event, this.publishValue, this, first);
    }
    if (!events.includes('change')) {
      this.on('change', this.publishGivenValue, this, first);
    }
  }

  initValue(this: Host): void {
    if (this.value !== undefined) {
      this.suspendCheckChange++;
      try {
        this.setValue(this.value);
      } finally {
        this.suspendCheckChange--;
      }
    }
    const value = this.getValue();
    this.initialValue = value;
    this.originalValue = value;
    this.lastValue = value;
  }

  cleanupField(): void {
    this._ownerRecord = undefined;
  }

  getName(): string {
    return this.name;
  }

  /** The name under which records have the value. */
  getFieldIdentifier(): string {
    return this.isEditorComponent ? (this.dataIndex as string) : this.name;
  }

  // ---- The value

  getValue(): any {
    return this.value;
  }

  setValue(this: Host, value: any): unknown {
    this.value = value;
    this.checkChange();
    return this;
  }

  isEqual(a: any, b: any): boolean {
    return String(a) === String(b);
  }

  /** Whether two values look alike; nothing looks like the empty text. */
  isEqualAsString(a: any, b: any): boolean {
    return String(a ?? '') === String(b ?? '');
  }

  didValueChange(value: any, old: any): boolean {
    return !this.isEqual(value, old);
  }

  /** Lets one check follow all changes that the function makes. */
  batchChanges(this: Host, change: () => void): void {
    this.suspendCheckChange++;
    try {
      change();
    } finally {
      this.suspendCheckChange--;
    }
    this.checkChange();
  }

  /** Tells of a value that isn't the one last seen. */
  checkChange(this: Host): void {
    if (this.suspendCheckChange || this.destroying || this.destroyed) {
      return;
    }
    const value = this.getValue();
    const old = this.lastValue;
    if (this.didValueChange(value, old) && !this.destroyed) {
      this.lastValue = value;
      this.fireEvent('change', this, value, old);
      if (!this.destroyed) {
        this.onChange(value, old);
      }
    }
  }

  onChange(this: Host, _value: any, _old: any): void {
    if (this.validateOnChange) {
      this.validate();
    }
    if (!this.destroyed) {
      this.checkDirty();
    }
  }

  /** Hands a valid value to the view model. */
  publishValue(this: Host): void {
    // Checks cost something, so they wait until somebody wants to know.
    if (this.rendered && (this.reference || this.getBind()?.value) && !this.getErrors().length) {
      this.publishState('value', this.getValue());
    }
  }

  /** What a program sets doesn't wait for an event of those who enter something. */
  publishGivenValue(this: Host): void {
    if (!this.isEntering()) {
      this.publishValue();
    }
  }

  // ---- While people enter something. Editors and forms also take fields that know nothing of this.

  /** Whether people are in the middle of the change that is being told. */
  isEntering(): boolean {
    return false;
  }

  /** Has what is typed count. */
  settleDraft(_by: SettledBy): void {}

  /** Has the text become a value, since people have left it. */
  assertValue(): void {}

  /** Whether an entry is still to become a value. Until then, news of the record are handed to `takeNews`. */
  hasOpenEntry(): boolean {
    return false;
  }

  /** Takes the value that the record has got from elsewhere. It counts if the entry comes to nothing. */
  takeNews(_value: unknown): void {}

  /** What has been entered and waits for a server to say what it stands for. */
  getOpenEntries(): LateEntry[] {
    return [];
  }

  /** Leaves these entries to somebody else, since the field is about to have another value. */
  handOver(): LateEntry[] {
    return [];
  }

  /** Has people go on with an entry of which the server knew nothing. */
  takeBack(_entry: LateEntry): void {}

  // ---- Differences from the original

  isDirty(this: Host): boolean {
    const { value, values } = this.getBind() ?? {};
    const isBrought = !!(value ?? values)?.syncing;
    return !this.disabled && !isBrought && !this.isEqual(this.getValue(), this.originalValue);
  }

  getDirty(): boolean {
    return this.dirty;
  }

  checkDirty(this: Host): void {
    const dirty = this.isDirty();
    if (dirty !== this.wasDirty) {
      this.dirty = dirty;
      this.wasDirty = dirty;
      this.fireEvent('dirtychange', this, dirty);
      if (!this.destroyed) {
        this.onDirtyChange(dirty);
      }
    }
  }

  onDirtyChange(_dirty: boolean): void {}

  /** Makes the present value the one that counts as unchanged. */
  resetOriginalValue(this: Host, _fromSibling?: boolean): void {
    this.originalValue = this.getValue();
    this.checkDirty();
  }

  /** What a binding has brought is the original. */
  afterBind(this: Host, name: string): void {
    if (isForValue(name)) {
      this.resetOriginalValue(true);
    }
  }

  /** So is what has been saved, unless people have gone on typing. */
  afterBindSave(this: Host, name: string): void {
    const value = this.getBind()?.[name]?.getValue();
    if (isForValue(name) && this.mergeValue(this.getValue(), value) === value) {
      this.resetOriginalValue(true);
    }
  }

  beforeReset(): void {}

  reset(this: Host): void {
    this.beforeReset();
    this.setValue(this.originalValue);
    if (!this.destroyed) {
      this.clearInvalid();
      // What is found next is told whatever it was before.
      this.wasValid = undefined;
    }
  }

  resetToInitialValue(this: Host): void {
    const { originalValue } = this;
    this.originalValue = this.initialValue;
    try {
      this.reset();
    } finally {
      this.originalValue = originalValue;
    }
  }

  // ---- Checks

  /** What is wrong with a value, as markup; by default with the field's own. */
  getErrors(this: Host, value: any = this.getValue()): string[] {
    const errors: string[] = [];
    const validationField = this.getValidationField();
    const validation = this.getValidation();
    if (validationField && !this.isUnread()) {
      const { name, type } = validationField;
      const record = this._ownerRecord;
      // What the record would get. Of an empty field that is its text: validators take null for a missing value.
      const given = this.mergeValue(value, record?.get(name), type) ?? value;
      const result = validationField.validate(given, null, null, record);
      if (result !== true) {
        errors.push(result);
      }
    }
    if (validation && validation !== true) {
      errors.push(validation);
    }
    return errors;
  }

  isValid(this: Host): boolean {
    return !!this.disabled || !this.getErrors().length;
  }

  validate(this: Host): boolean {
    return this.checkValidityChange(this.isValid());
  }

  checkValidityChange(this: Host, isValid: boolean): boolean {
    const { wasValid } = this;
    if (isValid !== wasValid) {
      this.wasValid = isValid;
      this.fireEvent('validitychange', this, isValid);
      if (wasValid === false && !this.destroyed) {
        // The value is the same, but nobody has heard of it as long as it was wrong.
        this.publishGivenValue();
      }
    }
    return isValid;
  }

  /** Other rules apply, such as another limit: what counted as wrong may be right. A field without a mark gets none. */
  onRulesChange(this: Host & Labelable): void {
    if (this.wasValid === false) {
      this.checkValidityChange(this.hasActiveError() ? this.isValid() : isValidQuietly(this));
    }
  }

  /** Takes the field of a record, which is to judge the value, with the record. */
  setValidationField<T extends Host>(this: T, field: RecordField | null, record?: Model): T {
    this.validationField = field;
    this._ownerRecord = record;
    return this;
  }

  updateValidation(
    this: Host,
    _validation: FieldOptions['validation'],
    old: FieldOptions['validation'],
  ): void {
    if (old) {
      this.validate();
    }
  }

  markInvalid(_errors: string | readonly string[]): void {}
  clearInvalid(): void {}

  // ---- For forms

  /** What is sent, by name; null for nothing. */
  getSubmitData(this: Host): Record<string, any> | null {
    return this.disabled || !this.submitValue ? null : { [this.getName()]: String(this.getValue()) };
  }

  /** What records get, by name; null for nothing. */
  getModelData(this: Host, _includeEmptyText?: boolean, isSubmitting?: boolean): Record<string, any> | null {
    return this.disabled || (isSubmitting ? !this.submitValue : this.isUnread())
      ? null
      : { [this.getFieldIdentifier()]: this.getValue() };
  }

  /** Whether the field shows a text that is no value. It leaves records as they are. */
  isUnread(): boolean {
    return false;
  }

  /**
   * What takes the place of a former value, maybe in a field of a record, which has a type. The former one stays as it is
   * while the field shows the same.
   */
  mergeValue(this: Host, value: any, former: any, _type?: string): any {
    return this.isEqual(value, former) ? former : value;
  }

  /** Whether the field sends files. */
  isFileUpload(): boolean {
    return false;
  }

  /** Lends the input that holds the files. */
  extractFileInput(): HTMLInputElement | null {
    return null;
  }
}
