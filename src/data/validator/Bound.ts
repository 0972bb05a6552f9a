import { define } from '../../core/class/define';
import { isDate } from '../../core/lang';
import { StringUtil } from '../../core/StringUtil';
import { Format } from '../../core/text/Format';
import { writeNumber } from '../../core/text/readNumber';
import { Validator } from './Validator';

/** Keeps a value between two bounds, either of which may be missing. */
export class Bound extends Validator {
  static {
    define(this, 'Dova.data.validator.Bound', {
      alias: 'data.validator.bound',
      type: 'bound',
      isSettingUp: false,
      config: {
        min: undefined,
        max: undefined,
        emptyMessage: 'Must be present',
        minOnlyMessage: null,
        maxOnlyMessage: null,
        bothMessage: null,
      },
    });
  }

  declare getMin: () => any;
  declare getMax: () => any;
  declare getEmptyMessage: () => string;
  declare getMinOnlyMessage: () => string | null;
  declare getMaxOnlyMessage: () => string | null;
  declare getBothMessage: () => string | null;
  declare hasMin: boolean;
  declare hasMax: boolean;
  /** The text for the bounds there are. */
  declare private boundMessage: string;
  declare private isSettingUp: boolean;

  override construct(config?: any): void {
    this.isSettingUp = true;
    super.construct(config);
    this.isSettingUp = false;
    this.configure();
  }

  override setConfig(...args: any[]): this {
    this.isSettingUp = true;
    try {
      (super.setConfig as any)(...args);
    } finally {
      this.isSettingUp = false;
    }
    this.configure();
    return this;
  }

  updateMin(): void {
    this.configure();
  }

  updateMax(): void {
    this.configure();
  }

  updateMinOnlyMessage(): void {
    this.configure();
  }

  updateMaxOnlyMessage(): void {
    this.configure();
  }

  updateBothMessage(): void {
    this.configure();
  }

  /** Prepares the text; once for several options that change together. */
  configure(): void {
    if (this.isSettingUp) {
      return;
    }
    const [min, max] = [this.getMin(), this.getMax()].map((bound) =>
      isDate(bound) ? Format.date(bound) : writeNumber(bound),
    );
    this.hasMin = min !== undefined;
    this.hasMax = max !== undefined;
    const { format } = StringUtil;
    if (this.hasMin && this.hasMax) {
      this.boundMessage = format(this.getBothMessage() ?? '', min, max);
    } else {
      this.boundMessage = this.hasMin
        ? format(this.getMinOnlyMessage() ?? '', min)
        : format(this.getMaxOnlyMessage() ?? '', max);
    }
  }

  override validate(value: any): true | string {
    const result = this.validateValue(value);
    if (result !== true) {
      return result;
    }
    const measured = this.getValue(value);
    const isOutside = (this.hasMin && measured < this.getMin()) || (this.hasMax && measured > this.getMax());
    return isOutside ? this.boundMessage : true;
  }

  validateValue(value: any): true | string {
    return value === undefined || value === null ? this.getEmptyMessage() : true;
  }

  /** What lies between the bounds. */
  getValue(value: any): any {
    return value;
  }
}

export class Length extends Bound {
  static {
    define(this, 'Dova.data.validator.Length', {
      alias: 'data.validator.length',
      type: 'length',
      config: {
        minOnlyMessage: 'Length must be at least {0}',
        maxOnlyMessage: 'Length must be no more than {0}',
        bothMessage: 'Length must be between {0} and {1}',
      },
    });
  }

  override getValue(value: any): number {
    return String(value).length;
  }
}

export class RangeValidator extends Bound {
  static {
    define(this, 'Dova.data.validator.Range', {
      alias: 'data.validator.range',
      type: 'range',
      config: {
        minOnlyMessage: 'Must be at least {0}',
        maxOnlyMessage: 'Must be no more than {0}',
        bothMessage: 'Must be between {0} and {1}',
        nanMessage: 'Must be numeric',
      },
    });
  }

  declare getNanMessage: () => string;

  override validateValue(value: any): true | string {
    const result = super.validateValue(value);
    return result === true && Number.isNaN(Number(value)) ? this.getNanMessage() : result;
  }
}
