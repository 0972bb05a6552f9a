import { define } from '../../core/class/define';
import { isBoolean } from '../../core/lang';
import { RadioManager } from '../boxManagers';
import { Checkbox, type CheckboxOptions } from './Checkbox';

/** A button for one choice out of several: of those of a name in a form, at most one is checked. */
export class Radio extends Checkbox {
  static {
    define(this, 'Dova.form.field.Radio', {
      alternateClassName: 'Dova.form.Radio',
      wtype: ['radiofield', 'radio'],
      isRadio: true,
      inputType: 'radio',
    });
  }

  declare readonly isRadio: true;

  constructor(options?: Partial<CheckboxOptions>) {
    super(options);
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    this.syncFormId();
    if (this.checked) {
      this.uncheckSiblings();
    }
  }

  /** Browsers let the arrow keys go from one to the next of a name, whatever form it belongs to. */
  override getInputName(): string {
    const formId = this.getFormId();
    const name = this.getGroupName() ?? this.id;
    return formId ? `${formId}-${name}` : name;
  }

  override syncFormId(): void {
    const { inputEl } = this;
    if (inputEl) {
      const name = this.getInputName();
      if (inputEl.dom.name !== name) {
        inputEl.dom.name = name;
        if (this.checked) {
          this.uncheckSiblings();
        }
      }
    }
  }

  // ---- The value

  override writeChecked(checked: boolean): void {
    super.writeChecked(checked);
    // One that is being made may belong to a form that it has yet to come to.
    if (checked && RadioManager.containsKey(this.id)) {
      this.uncheckSiblings();
    }
  }

  /** Lets the others follow the browser, which knows of one checked button of a name. */
  private uncheckSiblings(): void {
    for (const radio of this.getSiblings()) {
      if (radio.checked) {
        radio.writeChecked(false);
      }
    }
  }

  /**
   * Checks this one, or not; another value checks the one that stands for it, and nothing none. Bindings bring it to each
   * button, which answers for itself.
   */
  override setValue(value?: any): any {
    if (this.getBind()?.['value']?.syncing) {
      return super.setValue(isBoolean(this.inputValue) ? value === this.inputValue : value);
    }
    if (isBoolean(value)) {
      return super.setValue(value);
    }
    const radios = this.getSiblings(true);
    const wanted = radios.find(({ inputValue }) => String(inputValue) === String(value));
    if (wanted) {
      wanted.setValue(true);
    } else if (value == null || value === '') {
      radios.find((radio) => radio.getValue())?.setValue(false);
    }
    return this;
  }

  /** What the checked one of the name stands for, or null. */
  getGroupValue(): any {
    return this.getSiblings(true).find((radio) => radio.getValue())?.inputValue ?? null;
  }

  override onChange(checked: boolean, old: boolean): void {
    super.onChange(checked, old);
    if (checked && !this.destroyed) {
      for (const radio of this.getSiblings()) {
        radio.checkChange();
      }
    }
  }

  override getSubmitValue(): any {
    return this.getValue() ? this.inputValue : null;
  }

  /** Two buttons may stand for yes and no. */
  override isTruth(value: unknown): boolean {
    return !isBoolean(this.inputValue) && super.isTruth(value);
  }

  /** Where another button has taken over, that one tells. */
  override publishStanding(): void {
    if (this.getValue() || this.getGroupValue() === null) {
      super.publishStanding();
    }
  }

  // ---- Buttons of one name

  override getManager(): typeof RadioManager {
    return RadioManager;
  }

  override getSiblings(withThis?: boolean): Radio[] {
    const radios = RadioManager.find(this.getGroupName(), this.getFormId());
    return withThis ? (radios.length ? radios : [this]) : radios.filter((radio) => radio !== this);
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    radio: { type: Radio; options: CheckboxOptions };
    radiofield: Widgets['radio'];
  }
}
