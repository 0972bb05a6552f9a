import type { Container } from '../container/Container';
import { Monitor } from '../container/Monitor';
import { tellEntry } from '../core/app/entry';
import { ClassManager } from '../core/class/ClassManager';
import { define } from '../core/class/define';
import type { MixedCollection } from '../core/collection/MixedCollection';
import { destroy, isBoolean, isEmpty, isString, resumeLayouts, suspendLayouts, tell } from '../core/lang';
import { ObjectUtil } from '../core/ObjectUtil';
import { type Listeners, Observable } from '../core/Observable';
import type { Model } from '../data/model/Model';
import { Reader } from '../data/reader/Reader';
import type { Store } from '../data/store/Store';
import type { ReaderConfig } from '../data/types';
import type { AnyField } from './AnyField';
import type { Action, ActionOptions } from './action/Action';
import { fieldSelector } from './FieldAncestor';
import type { Field } from './field/Field';
import { mergeValues, type NamedValue, readErrors, toRecordValue, withoutAside } from './formValues';
import { isValidQuietly } from './quietly';

type Values = Record<string, any>;

type FieldValue = NamedValue & { field: AnyField };

interface LoadedValue {
  value: unknown;
  /** What the fields made of it. */
  shown: Map<AnyField, unknown>;
  /** Whether the record has had another one from the form since. */
  isReplaced?: boolean;
}

export interface BasicFormEvents {
  /** Can keep the action from running. */
  beforeaction: [form: BasicForm, action: Action];
  actioncomplete: [form: BasicForm, action: Action];
  actionfailed: [form: BasicForm, action: Action];
  /** Whether all fields are valid has changed. */
  validitychange: [form: BasicForm, valid: boolean];
  errorchange: [form: BasicForm, field: any, error: string];
}

export interface BasicFormOptions {
  /** Where the form is sent to, and its values come from. */
  url: string | null;
  /** By which it is sent: POST, if nothing is said. */
  method: string | null;
  /** Sent with every request. */
  baseParams: Values | null;
  /** Seconds. */
  timeout: number | null;
  /** Sends a JSON body in place of parameters. */
  jsonSubmit: boolean;
  /** Sends the form as browsers do, which leads to another page. */
  standardSubmit: boolean;
  /** Makes loaded values the ones that `reset` returns to. */
  trackResetOnLoad: boolean;
  /** Reads what the server answers to a load, if it isn't `{ success, data }`. */
  reader: ReaderConfig | null;
  /** Reads what it answers to a submission, if it isn't `{ success, errors }`. */
  errorReader: ReaderConfig | null;
  /** Remote methods, or their names, by which the form is loaded and sent. */
  api: { load?: unknown; submit?: unknown; prefix?: string } | null;
  /** Names of the parameters in the order in which the remote method that loads takes them. */
  paramOrder: string | readonly string[] | null;
  paramsAsHash: boolean;
  /** Goes along with calls of remote methods. */
  metadata: any;
  /** Stands over the form while it waits, when an action asks for that without saying more. */
  waitTitle: string;
}

export interface BasicForm extends Omit<BasicFormOptions, 'reader' | 'errorReader'> {
  reader: Reader | null;
  errorReader: Reader | null;
}

/** The fields below a container as one form: checks, loads, resets and sends them. */
export class BasicForm extends Observable {
  static {
    define(this, 'Dova.form.Basic', { waitTitle: 'Please Wait...' });
  }

  declare owner: Container;
  declare destroying: boolean;
  /** What was last told of the validity. */
  declare wasValid?: boolean;
  declare private monitor: Monitor | null;
  declare private record?: Model | null;
  /** Where that record was. */
  declare private store?: Store | null;
  /** By name, what the record had when it was loaded. */
  declare private loaded?: Map<string, LoadedValue> | null;
  /** One that was found to be invalid. As long as it is, nobody needs to ask the others. */
  declare private invalidField?: AnyField | null;
  declare private isChecking?: boolean;
  /** @internal Those that haven't been answered, in their order. */
  declare loads: Set<Action>;
  /** The action that people were last told to wait for. */
  declare private awaited?: Action;

  constructor(
    owner?: Container,
    options?: Partial<BasicFormOptions> & { listeners?: Listeners<BasicFormEvents> },
  ) {
    super(owner, options);
  }

  override construct(owner: Container, options?: object): void {
    this.owner = owner;
    this.loads = new Set();
    super.construct(options);
    if (isString(this.paramOrder)) {
      this.paramOrder = this.paramOrder.split(/[\s,|]+/);
    }
    for (const name of ['reader', 'errorReader'] as const) {
      if (this[name]) {
        this[name] = Reader.create(this[name], 'json');
      }
    }
    this.monitor = new Monitor({
      selector: fieldSelector,
      addHandler: this.onFieldAdd,
      removeHandler: this.onFieldRemove,
      invalidateHandler: this.onContainerRemove,
      scope: this,
    });
    this.monitor.bind(owner);
    owner.on('errorchange', this.onFieldErrorChange, this);
  }

  // ---- Fields

  /** The form's fields in their order. */
  getFields(): MixedCollection {
    const monitor = this.monitor as Monitor;
    if (!monitor.items) {
      for (const panel of [this.owner, ...this.owner.query('panel')]) {
        // An accordion has a say on its headers before they are made.
        if (panel.header?.items && panel.ownerLayout?.type !== 'accordion') {
          panel.initHeader();
        }
      }
    }
    return monitor.getItems();
  }

  private onFieldAdd(field: AnyField): void {
    // The field may stand anywhere among the others.
    this.monitor?.invalidateItems();
    field.on({ validitychange: this.onFieldValidityChange, disable: this.onFieldDisable, scope: this });
  }

  /** Whoever needn't fill in a field any more may be done. A form that is disabled as a whole stays what it is. */
  private onFieldDisable(field: AnyField): void {
    if (this.wasValid === false && !this.owner.getInheritedConfig('disabled')) {
      // When it is enabled again it tells whether it is valid, also if nobody has been there yet.
      field.wasValid ??= true;
      // Another one may be about to take its place.
      queueMicrotask(() => this.destroyed || this.checkValidity());
    }
  }

  private onFieldRemove(field: AnyField): void {
    field.un({ validitychange: this.onFieldValidityChange, disable: this.onFieldDisable, scope: this });
    this.checkValidity();
  }

  /** Fields that go with their container don't say so one by one. */
  private onContainerRemove(): void {
    this.monitor?.invalidateItems();
    this.checkValidity();
  }

  /** The field of an id or a name. */
  findField(id: string): any {
    return this.getFields().findBy((field) => field.id === id || field.getFieldIdentifier() === id);
  }

  /** Calls back for each field, with one layout at the end. */
  private eachField(call: (field: AnyField) => void): void {
    suspendLayouts();
    try {
      for (const field of this.getFields().items.slice()) {
        if (!field.destroyed) {
          // Whatever has led to it, it isn't the fields that people are at.
          tellEntry(null, () => call(field));
        }
      }
    } finally {
      resumeLayouts(true);
    }
  }

  // ---- Checks

  /** Checks all fields and marks those that are invalid. */
  isValid(): boolean {
    let isValid = true;
    this.isChecking = true;
    try {
      this.eachField((field) => {
        if (!isSwitchedOff(field) && !field.validate()) {
          isValid = false;
          this.invalidField = field;
        }
      });
    } finally {
      this.isChecking = false;
    }
    this.tellValidity(isValid);
    return isValid;
  }

  /** The same without marking any. */
  hasInvalidField(): boolean {
    const { invalidField } = this;
    const fields = this.getFields();
    const isInvalid = (field: AnyField) => !isSwitchedOff(field) && !isValidQuietly(field);
    if (!invalidField || !fields.containsKey(invalidField.id) || !isInvalid(invalidField)) {
      this.invalidField = fields.findBy(isInvalid);
    }
    return !!this.invalidField;
  }

  /** Looks whether a form that was invalid still is, or with `anew` whether that of any has changed. */
  checkValidity(anew?: boolean): void {
    const isKnown = anew ? this.wasValid !== undefined : this.wasValid === false;
    if (isKnown && !this.isChecking && !this.destroying && !this.owner.destroying) {
      this.tellValidity(!this.hasInvalidField());
    }
  }

  private tellValidity(isValid: boolean): void {
    if (isValid !== this.wasValid) {
      this.wasValid = isValid;
      this.fireEvent('validitychange', this, isValid);
    }
  }

  private onFieldValidityChange(field: AnyField, isValid: boolean): void {
    if (this.isChecking || isSwitchedOff(field)) {
      return;
    }
    if (!isValid) {
      this.invalidField = field;
    }
    if (isValid !== this.wasValid) {
      this.tellValidity(isValid && !this.hasInvalidField());
    }
  }

  private onFieldErrorChange(field: AnyField, error: string): void {
    if (this.hasListeners['errorchange'] && field.isFormField && !field.excludeForm) {
      this.fireEvent('errorchange', this, field, error);
    }
  }

  /** Marks the fields that the errors name: `{ town: 'Where to?' }`, or a list of `{ field, message }`. */
  markInvalid(errors: unknown): void {
    const messages = readErrors(errors);
    suspendLayouts();
    try {
      for (const [name, list] of messages) {
        const field = this.findField(name);
        // People see a group of boxes as one field.
        const target = field?.isCheckbox ? (field.up('checkboxgroup') ?? field) : field;
        if (target) {
          target.markInvalid(list);
          keepMarks(target);
        }
      }
    } finally {
      resumeLayouts(true);
    }
  }

  clearInvalid(): void {
    this.eachField((field) => field.clearInvalid());
  }

  // ---- Values

  isDirty(): boolean {
    return this.getFields().items.some((field) => field.isDirty());
  }

  reset(): void {
    this.eachField((field) => field.reset());
  }

  /** Gives the fields their values by name; those without one keep what they have. */
  setValues(values: Values): void {
    this.assign(
      (name) => Object.hasOwn(values, name),
      (name) => values[name],
    );
  }

  private assign(has: (name: string) => boolean, read: (name: string, field: AnyField) => unknown): void {
    const isNamed = (field: Field) => !!field.getFieldIdentifier() && has(field.getFieldIdentifier());
    this.eachField((field) => {
      if (isNamed(field)) {
        const value = read(field.getFieldIdentifier(), field);
        field.setValue(field.isRadio ? toChoice(field, value) : value);
      }
    });
    if (this.trackResetOnLoad) {
      this.eachField((field) => {
        // A group has what its boxes have been given, and boxes of one name are all among the fields.
        if (isNamed(field) || field.getBoxes?.().some(isNamed)) {
          field.resetOriginalValue(true);
        }
      });
    }
  }

  /** The record that was loaded last. If its store has been loaded anew, that is the one which has come in its place. */
  getRecord(): Model | null {
    const { record, store } = this;
    const current = record && store && !store.destroyed ? store.getById(record.id) : null;
    return current ?? record ?? null;
  }

  /** Shows what the record has under the fields' names. Other fields stay as they are. */
  loadRecord(record: Model): void {
    const store = record.findStore() as Store | null;
    const { record: former, store: formerStore } = this;
    const isOfOneList = former?.self === record.self && (!store || !formerStore || store === formerStore);
    const has = (name: string) => hasValue(record, name);
    this.record = record;
    this.store = store;
    this.clearInvalid();
    if (isOfOneList && former.id !== record.id) {
      // A row that comes without a value doesn't have that of the one before. Listeners may bring another.
      this.assign(
        (name) => !has(name) && hasValue(former, name),
        (_name, field) => (field.isRadio ? null : field.initialValue),
      );
    }
    this.assign(has, (name) => record.getGiven(name));
    const named = this.getFields().items.filter((field) => has(field.getFieldIdentifier()));
    const names = Map.groupBy(named, (field) => field.getFieldIdentifier() as string);
    this.loaded = new Map(
      [...names].map(([name, fields]) => {
        const value = record.get(name);
        const shown = new Map(fields.map((field) => [field, field.mergeValue(field.getValue(), value)]));
        return [name, { value, shown }];
      }),
    );
  }

  /**
   * Writes the values under those names that the record has, by default the one loaded last. In that one a value stays
   * that nobody has changed here, however its field shows it.
   */
  updateRecord(record: Model | null = this.getRecord()): void {
    if (!record) {
      return;
    }
    // What somebody is typing counts, as far as it is a value already.
    const drafting = this.getFields().items.find(({ draft }) => draft);
    drafting?.settleDraft('press');
    const loaded = record === this.record || record === this.getRecord() ? this.loaded : null;
    const data = this.readData();
    const isShown = ({ name, field }: FieldValue) => !!loaded?.get(name)?.shown.has(field);
    const shownNames = new Set(data.filter(isShown).map(({ name }) => name));
    // What another field shows, or what the record has, however this one shows it.
    const isKnown = ({ name, field: { initialConfig } }: FieldValue) =>
      shownNames.has(name) || (initialConfig.value !== undefined && initialConfig.value === record.get(name));
    // A field that has come later counts with what it has brought along.
    const isMeant = (given: FieldValue) =>
      !loaded ||
      !hasValue(record, given.name) ||
      isShown(given) ||
      given.field.isDirty() ||
      (!given.isAside && (given.isChecked ?? !(isKnown(given) || isEmpty(given.value))));
    const names = Map.groupBy(data.filter(isMeant), ({ name }) => name);
    const values: Values = {};
    for (const [name, given] of names) {
      const before = loaded?.get(name);
      if (before && given.every(({ field }) => shows(field, before))) {
        if (before.isReplaced) {
          values[name] = before.value;
        }
      } else if (hasValue(record, name)) {
        const current = record.get(name);
        const type = record.getField(name)?.type;
        const merge = (former: unknown, each: FieldValue) => each.field.mergeValue(each.value, former, type);
        const merged = given.map((each) => ({ ...each, value: merge(current, each) }));
        const parts = withoutAside(given).filter(({ value }) => !isEmpty(value));
        // A day and a time in two fields are one date.
        values[name] =
          type === 'date' && parts.length
            ? parts.reduce(merge, current)
            : toRecordValue(merged, current, /^bool/.test(type ?? ''));
        if (before) {
          before.isReplaced = true;
        }
      }
    }
    record.set(values);
    for (const field of this.getFields().items) {
      const name = field.getFieldIdentifier();
      const before = loaded?.get(name);
      for (const entry of (hasValue(record, name) && field.getOpenEntries?.()) || []) {
        // What the record has to be saved without as yet.
        entry.hold(record);
        entry.onceAnswered(() => entry.record && record.set(name, entry.mergeInto(record.get(name))));
        if (before) {
          before.isReplaced = true;
        }
      }
    }
  }

  /** What the fields give to records. */
  private readData(): FieldValue[] {
    return this.readFields((field) => field.getModelData());
  }

  private readFields(read: (field: AnyField) => Values | null, dirtyOnly?: boolean): FieldValue[] {
    return this.getFields().items.flatMap((field) => {
      const values = dirtyOnly && !field.isDirty() ? null : read(field);
      const more: Omit<FieldValue, 'name' | 'value'> = { field, isAside: !field.submitValue };
      if (field.isCheckbox) {
        more.box = field.isRadio ? 'radio' : 'check';
        more.isChecked = field.getValue();
        more.formId = field.getFormId();
      }
      return Object.entries(values ?? {}).map(([name, value]) => ({ name, value, ...more }));
    });
  }

  /**
   * The values by name, where several fields share one as a list. They are the texts that are sent, or with
   * `useDataValues` what records get. `includeEmptyText` false leaves fields out that show their empty text alone.
   */
  getValues(asString: true, ...more: boolean[]): string;
  getValues(
    asString?: false,
    dirtyOnly?: boolean,
    includeEmptyText?: boolean,
    useDataValues?: boolean,
    isSubmitting?: boolean,
  ): Values;
  getValues(
    asString?: boolean,
    dirtyOnly?: boolean,
    includeEmptyText?: boolean,
    useDataValues?: boolean,
    isSubmitting?: boolean,
  ): Values | string {
    const given = this.readFields((field) => {
      if (includeEmptyText === false && field.emptyText && field.getRawValue() === '') {
        return null;
      }
      return useDataValues ? field.getModelData(includeEmptyText, isSubmitting) : field.getSubmitData();
    }, dirtyOnly);
    const values = mergeValues(given);
    return asString ? ObjectUtil.toQueryString(values) : values;
  }

  // ---- Actions

  /** Whether people are told to wait for an action. */
  get isWaiting(): boolean {
    return !!this.awaited?.isRunning;
  }

  /** Whether files are sent. Where nothing else calls for an upload, those that are chosen do. */
  hasUpload(isChosen?: boolean): boolean {
    return this.getFields().items.some(
      (field) => field.isFileUpload() && (!isChosen || !!field.getRawValue()),
    );
  }

  /** Checks the form and sends it. */
  submit(options: Partial<ActionOptions> & { standardSubmit?: boolean } = {}): this {
    const { standardSubmit = this.standardSubmit, ...rest } = options;
    return this.doAction(
      standardSubmit ? 'standardsubmit' : this.api?.submit ? 'directsubmit' : 'submit',
      rest,
    );
  }

  /** Fetches values for the fields. */
  load(options?: Partial<ActionOptions>): this {
    return this.doAction(this.api?.load ? 'directload' : 'load', options);
  }

  /**
   * Runs an action, or makes one by its name: "submit", "load" or one of the application's own. While the form waits, it
   * isn't sent: a second click on a button beside it would save everything twice.
   */
  doAction(given: string | Action, options?: Partial<ActionOptions>): this {
    const action: Action = isString(given)
      ? ClassManager.instantiateByAlias(`formaction.${given}`, { ...options, form: this })
      : given;
    if (this.isWaiting && /submit$/.test(action.type)) {
      return this;
    }
    if (this.fireEvent('beforeaction', this, action) !== false && !this.destroyed) {
      action.run();
      if (action.waitMsg && action.isRunning && !this.destroyed) {
        this.awaited = action;
        this.owner.setLoading(isString(action.waitMsg) ? action.waitMsg : this.waitTitle);
      }
    }
    return this;
  }

  /** Called by each action when it ends. */
  afterAction(action: Action, success: boolean): void {
    action.isRunning = false;
    if (action === this.awaited) {
      this.owner.setLoading(false);
    }
    if (success && action.reset) {
      this.reset();
    }
    tell(success ? action.success : action.failure, action.scope, [this, action], this.owner);
    if (!this.destroyed) {
      this.fireEvent(success ? 'actioncomplete' : 'actionfailed', this, action);
    }
  }

  override destroy(): void {
    const { owner } = this;
    if (!this.destroyed) {
      this.destroying = true;
      this.monitor = destroy(this.monitor);
      owner.un('errorchange', this.onFieldErrorChange, this);
      this.record = null;
      this.store = null;
      this.loaded = null;
      super.destroy();
      this.destroying = false;
    }
  }
}

/** Whether a field lies in a set whose check box says that it isn't wanted. */
function isSwitchedOff(field: AnyField): boolean {
  let owner = field.ownerCt;
  while (owner && !(owner.checkboxToggle && owner.collapsed)) {
    owner = owner.ownerCt;
  }
  return !!owner;
}

/** Leaving a field doesn't take away what others have said of its value, only changing it does. */
function keepMarks(field: AnyField): void {
  if (field.validateOnBlur) {
    field.validateOnBlur = false;
    const end = () => {
      field.validateOnBlur = true;
    };
    field.on({ change: end, errorchange: end, single: true });
  }
}

/** What a radio button gets of a value for all of its name: by itself, true would check each in turn, yes or no. */
function toChoice(radio: AnyField, value: unknown): unknown {
  const texts = [value, isBoolean(value) ? Number(value) : value].map(String);
  const isMeant = ({ inputValue }: any) => texts.includes(String(inputValue));
  const hasButton = radio.getSiblings(true).some(isMeant);
  if (isBoolean(value)) {
    return hasButton ? isMeant(radio) : value;
  }
  // A choice that has no button is none, not the one of the record before.
  return hasButton ? value : null;
}

const hasValue = (record: Model, name: string) => !!record.getField(name) || Object.hasOwn(record.data, name);

/** Whether a field still has what it has made of a record's value. A store may since have told it the value's type. */
function shows(field: AnyField, { shown }: LoadedValue): boolean {
  const before = shown.get(field);
  const value = field.mergeValue(field.getValue(), before);
  return shown.has(field) && (value === before || String(value ?? '') === String(before ?? ''));
}
