import type { Items } from '../component/widgets';
import { define } from '../core/class/define';
import { isObject } from '../core/lang';
import { Dova } from '../core/namespace';
import { RadioManager } from './boxManagers';
import { CheckboxGroup, type CheckboxGroupOptions } from './CheckboxGroup';
import type { CheckboxOptions } from './field/Checkbox';
import type { Radio } from './field/Radio';

export interface RadioGroupOptions extends Omit<CheckboxGroupOptions, 'items'> {
  items: Items<CheckboxOptions>;
  /** Keeps the buttons apart from others of their names in the form. */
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
  /** Buttons that the Tab key passes while one of them has the focus. */
  declare private passedRadios?: Radio[];

  constructor(options?: Partial<RadioGroupOptions>) {
    super(options as Partial<CheckboxGroupOptions>);
  }

  override initInheritedState(state: Record<string, any>, inner?: any): void {
    super.initInheritedState(state, inner);
    if (this.local) {
      state['formId'] = this.id;
    }
  }

  override initRenderData(): Record<string, any> {
    const data = super.initRenderData();
    if (data['ariaAttributes']) {
      Object.assign(data['ariaAttributes'], { 'aria-required': !this.allowBlank, 'aria-invalid': false });
    }
    return data;
  }

  override getBoxes(query = '', root: any = this): Radio[] {
    return root.query(`[isRadio]${query}`);
  }

  // ---- The value

  override getValue(): any {
    return this.simpleValue
      ? this.getBoxes().findLast((radio) => radio.getValue())?.inputValue
      : super.getValue();
  }

  override choose(value: any): void {
    const radios = this.getBoxes();
    const wanted = this.simpleValue ? radios.find(({ inputValue }) => inputValue === value) : null;
    if (wanted) {
      wanted.setValue(true);
    } else if (value === null || value === '' || (isObject(value) && !Object.keys(value).length)) {
      uncheck(radios);
    } else if (!this.simpleValue && isObject(value)) {
      for (const name of Object.keys(value)) {
        const chosen = RadioManager.getWithValue(name, value[name], radios[0]?.getFormId());
        chosen.each((radio) => radio.setValue(true));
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

  // ---- The focus

  /** Firefox stops at each button of a name, where others stop once. */
  override onFocusEnter(event: any): void {
    super.onFocusEnter(event);
    const { toComponent } = event;
    if (Dova.isGecko && toComponent?.isRadio) {
      this.passedRadios = toComponent.getSiblings(true) as Radio[];
      for (const radio of this.passedRadios) {
        radio.disableTabbing();
      }
    }
  }

  override onFocusLeave(event: any): void {
    super.onFocusLeave(event);
    for (const radio of this.passedRadios ?? []) {
      if (!radio.destroyed) {
        radio.enableTabbing();
      }
    }
    this.passedRadios = undefined;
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
