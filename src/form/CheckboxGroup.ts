import type { Items } from '../component/widgets';
import type { Container } from '../container/Container';
import { define } from '../core/class/define';
import { isArray, isObject, resumeLayouts, suspendLayouts } from '../core/lang';
import type { Listeners } from '../core/Observable';
import type { AnyField } from './AnyField';
import { FieldContainer, type FieldContainerEvents, type FieldContainerOptions } from './FieldContainer';
import { BaseField } from './field/BaseField';
import type { Checkbox, CheckboxOptions } from './field/Checkbox';
import { Field, type FieldEvents, type FieldOptions } from './field/Field';
import { isValidQuietly } from './quietly';

export interface CheckboxGroupEvents
  extends Omit<FieldContainerEvents, keyof FieldEvents>,
    FieldEvents<CheckboxGroup> {}

export interface CheckboxGroupOptions
  extends Omit<FieldContainerOptions, 'items' | 'listeners'>,
    FieldOptions {
  listeners: Listeners<CheckboxGroupEvents> | null;
  items: Items<CheckboxOptions>;
  /** How many columns there are, by default one for each box; or the width of each: pixels, or below 1 a share. */
  columns: number | 'auto' | readonly number[];
  /** Fills the columns from the top down. */
  vertical: boolean;
  /** Class of each column's cells. */
  groupCls: string;
  /** False asks for at least one checked box. */
  allowBlank: boolean;
  blankText: string;
  /** Nobody can change a box, also of those that are added later. */
  readOnly: boolean;
}

/** What is checked: for each name a value, or a list of them. */
export type Choice = Record<string, any>;

export interface CheckboxGroup
  extends Omit<CheckboxGroupOptions, keyof FieldContainerOptions | keyof FieldOptions>,
    Field {}

/** Check boxes under one label, which count as one field. */
export class CheckboxGroup extends FieldContainer {
  static {
    define(this, 'Dova.form.CheckboxGroup', {
      wtype: 'checkboxgroup',
      mixins: { field: Field },
      publishes: 'value',
      twoWayBindable: 'value',
      defaultBindProperty: 'value',
      defaultType: 'checkboxfield',
      layout: 'checkboxgroup',
      groupCls: 'w-form-check-group',
      allowBlank: true,
      readOnly: false,
      blankText: 'You must select at least one item in this group',
      invalidCls: 'w-form-invalid',
      defaultFocus: ':focusable',
      ariaRole: 'group',
      ariaEl: 'containerEl',
      renderAriaElements: true,
    });
  }

  declare readonly isRadioGroup?: true;

  constructor(options?: Partial<CheckboxGroupOptions>) {
    super(options as Partial<FieldContainerOptions>);
  }

  override initComponent(): void {
    super.initComponent();
    this.initField();
  }

  override initRenderData(): Record<string, any> {
    const data = super.initRenderData();
    const { id, ariaLabel } = this;
    if (data['ariaAttributes']) {
      data['ariaAttributes'] = {
        ...(ariaLabel ? {} : { 'aria-labelledby': `${id}-labelTextEl` }),
        'aria-describedby': `${id}-ariaStatusEl`,
        ...data['ariaAttributes'],
      };
    }
    return data;
  }

  // ---- Boxes

  /** The boxes below the group or another component, all or those that a selector matches. */
  getBoxes(query = '', root: Container = this): Checkbox[] {
    return root.query(`[isCheckbox]${query}`);
  }

  override onChildFieldAdd(field: AnyField & Checkbox): void {
    if (field.isCheckbox && !field.name) {
      if (this.name) {
        field.name = this.name;
      } else {
        field.groupName = this.id;
      }
      field.getManager().file(field);
    }
    super.onChildFieldAdd(field);
    if (this.readOnly) {
      field.setReadOnly(true);
    }
    field.on('change', this.onBoxChange, this);
  }

  override onChildFieldRemove(field: AnyField): void {
    super.onChildFieldRemove(field);
    field.un('change', this.onBoxChange, this);
  }

  private onBoxChange(): void {
    this.checkChange();
  }

  setReadOnly(readOnly?: boolean): void {
    this.readOnly = !!readOnly;
    for (const box of this.getBoxes()) {
      box.setReadOnly(this.readOnly);
    }
  }

  // ---- The value

  /** The boxes are fields of the form, too: what the group is made with is no change of theirs. */
  initValue(): void {
    const boxes = this.getBoxes();
    for (const box of boxes) {
      box.suspendCheckChange++;
    }
    try {
      Field.prototype.initValue.call(this);
    } finally {
      for (const box of boxes) {
        box.suspendCheckChange--;
        box.initialValue = box.originalValue = box.lastValue = box.getValue();
      }
    }
  }

  resetOriginalValue(): void {
    for (const box of this.getBoxes()) {
      box.resetOriginalValue(true);
    }
    Field.prototype.resetOriginalValue.call(this);
  }

  getValue(): any {
    const values = new Map<string, any[]>();
    for (const box of this.getBoxes()) {
      if (box.getValue()) {
        const name = box.getGroupName() as string;
        values.set(name, [...(values.get(name) ?? []), box.inputValue]);
      }
    }
    return Object.fromEntries([...values].map(([name, list]) => [name, list.length > 1 ? list : list[0]]));
  }

  /** Checks what the value names, and unchecks the rest. Null is for no choice; what is no choice changes nothing. */
  setValue(value?: Choice | null): any {
    suspendLayouts();
    try {
      this.batchChanges(() => this.choose(value ?? null));
    } finally {
      resumeLayouts(true);
    }
    return this;
  }

  choose(value: any): void {
    if (value !== null && !isObject(value) && !isArray(value)) {
      return;
    }
    for (const box of this.getBoxes()) {
      const name = box.getGroupName() as string;
      const given = isArray(value) ? value : value && Object.hasOwn(value, name) ? value[name] : null;
      const wanted = isArray(given) ? given : [given];
      box.setValue(wanted.some((each) => box.isChecked(each, box.inputValue)));
    }
  }

  override publishState(property: string, value: unknown): void {
    BaseField.prototype.publishState.call(this as never, property, value);
  }

  /** Records have a list of what is checked, unless they have the value of a group already. */
  mergeValue(value: any, former: any, type?: string): any {
    const names = new Set(this.getBoxes().map((box) => box.getGroupName()));
    const isList = isArray(former) || (former == null && type && !this.isRadioGroup && names.size === 1);
    const own = isList && isObject(value) ? Object.values(value).flat() : value;
    return this.isEqual(own, former) ? former : own;
  }

  isEqual(a: any, b: any): boolean {
    const [one, other] = [a ?? {}, b ?? {}];
    const names = Object.keys(one);
    return (
      names.length === Object.keys(other).length &&
      names.every((name) => Object.hasOwn(other, name) && String(one[name]) === String(other[name]))
    );
  }

  // ---- Checks

  getErrors(...args: any[]): string[] {
    const errors = Field.prototype.getErrors.apply(this, args as []);
    if (!this.allowBlank && !this.getBoxes().some((box) => box.getValue())) {
      errors.push(this.blankText);
    }
    return errors;
  }

  isValid(): boolean {
    return !!this.disabled || BaseField.prototype.validateValue.call(this as never, this.getValue());
  }

  markInvalid(errors: string | readonly string[]): void {
    this.setActiveErrors(errors);
  }

  clearInvalid(): void {
    this.unsetActiveError();
  }

  override onDisable(): void {
    super.onDisable();
    this.clearInvalid();
    if (this.wasValid === false) {
      this.checkValidityChange(true);
    }
  }

  override enable(silent?: boolean, fromParent?: boolean): this {
    const { disabled } = this;
    super.enable(silent, fromParent);
    if (disabled && !this.disabled && this.wasValid !== undefined) {
      this.checkValidityChange(isValidQuietly(this));
    }
    return this;
  }

  // ---- For forms, which have the boxes' values already

  getSubmitData(): null {
    return null;
  }

  getModelData(): null {
    return null;
  }

  override doDestroy(): void {
    this.cleanupField();
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    checkboxgroup: { type: CheckboxGroup; options: CheckboxGroupOptions };
  }
}
