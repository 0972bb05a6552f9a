import type { Items } from '../component/widgets';
import type { Container } from '../container/Container';
import { define } from '../core/class/define';
import { isObject } from '../core/lang';
import { RadioManager } from './boxManagers';
import { CheckboxGroup, type CheckboxGroupOptions } from './CheckboxGroup';
import type { CheckboxOptions } from './field/Checkbox';
import type { Radio } from './field/Radio';

export interface RadioGroupOptions extends Omit<CheckboxGroupOptions, 'items'> {
  items: Items<CheckboxOptions>;
  /** Keeps the buttons apart from others of their names in the form. Outside of forms they always are. */
  local: boolean;
  /** Makes the value that of the checked button alone. */
  simpleValue: boolean;
}

export interface RadioGroup extends Pick<RadioGroupOptions, 'local' | 'simpleValue'> {}

/** Radio buttons under one label, which count as one field. */
export class RadioGroup extends CheckboxGroup {
  static {
    define(this, 'Dova.form.RadioGroup', {
      wtype: 'radiogroup',
      isRadioGroup: true,
      defaultType: 'radiofield',
      groupCls: 'w-form-radio-group',
      allowBlank: true,
      blankText: 'You must select one item in this group',
      local: false,
      simpleValue: false,
      ariaRole: 'radiogroup',
    });
  }

  declare readonly isRadioGroup: true;

  constructor(options?: Partial<RadioGroupOptions>) {
    super(options as Partial<CheckboxGroupOptions>);
  }

  override initInheritedState(state: Record<string, any>, inner?: any): void {
    super.initInheritedState(state, inner);
    // Outside of forms, another group of the same names may show another record.
    const isInForm = state['formId'] || (this.rendered && this.el.dom.closest('form'));
    if (this.local || !isInForm) {
      state['formId'] = this.id;
    }
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    // A form of the page may be around it, which sends the names as they are.
    this.invalidateInheritedState();
  }

  override initRenderData(): Record<string, any> {
    const data = super.initRenderData();
    if (data['ariaAttributes']) {
      Object.assign(data['ariaAttributes'], { 'aria-required': !this.allowBlank, 'aria-invalid': false });
    }
    return data;
  }

  override getBoxes(query = '', root: Container = this): Radio[] {
    return root.query(`[isRadio]${query}`);
  }

  /** From the button that is chosen, Space chooses no other one. */
  override getDefaultFocus(): any {
    return this.getBoxes().find((radio) => radio.getValue() && radio.canFocus()) ?? super.getDefaultFocus();
  }

  // ---- The value

  override getValue(): any {
    return this.simpleValue
      ? this.getBoxes().findLast((radio) => radio.getValue())?.inputValue
      : super.getValue();
  }

  /** A choice that has no button is none, not the one of the record before. */
  override choose(value: any): void {
    const radios = this.getBoxes();
    if (this.simpleValue) {
      const wanted = radios.find(({ inputValue }) => inputValue === value);
      uncheck(wanted ? [] : radios);
      wanted?.setValue(true);
    } else if (value === null || value === '' || (isObject(value) && !Object.keys(value).length)) {
      uncheck(radios);
    } else if (isObject(value)) {
      const formId = radios[0]?.getFormId();
      for (const name of Object.keys(value)) {
        const wanted = RadioManager.getWithValue(name, value[name], formId).first();
        (wanted ?? RadioManager.getChecked(name, formId))?.setValue(!!wanted);
      }
    }
  }

  /** Names that had no choice have none again. */
  override beforeReset(): void {
    const original = this.simpleValue ? null : this.originalValue;
    if (original) {
      this.suspendCheckChange++;
      try {
        uncheck(this.getBoxes().filter((radio) => !Object.hasOwn(original, radio.getGroupName() ?? '')));
      } finally {
        this.suspendCheckChange--;
      }
    }
  }

  override isEqual(a: any, b: any): boolean {
    return this.simpleValue ? a === b : super.isEqual(a, b);
  }

  // ---- Marks

  override markInvalid(errors: string | readonly string[]): void {
    super.markInvalid(errors);
    this.setAriaInvalid(true);
  }

  override clearInvalid(): void {
    super.clearInvalid();
    this.setAriaInvalid(false);
  }

  private setAriaInvalid(isInvalid: boolean): void {
    if (this.rendered && !this.destroyed) {
      this.ariaEl.dom.setAttribute('aria-invalid', isInvalid);
    }
  }
}

function uncheck(radios: readonly Radio[]): void {
  for (const radio of radios) {
    radio.setValue(false);
  }
}

declare module '../component/widgets' {
  interface Widgets {
    radiogroup: { type: RadioGroup; options: RadioGroupOptions };
  }
}
