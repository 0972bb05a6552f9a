/*
 * Looks a value up in the configured list and compares the result with a flag that the two
 * subclasses set in opposite ways.
 */
import { define } from '../../core/class/define';
import { Validator } from './Validator';

/** Wants values that are on a list, or that aren't. */
export class ListValidator extends Validator {
  static {
    define(this, 'Dova.data.validator.List', {
      alias: 'data.validator.list',
      type: 'list',
      inclusion: null,
      config: { list: null },
    });
  }

  declare inclusion: boolean | null;
  declare getList: () => readonly unknown[] | null;

  override validate(value: unknown): true | string {
    const isListed = !!this.getList()?.includes(value);
    // With inclusion false, a listed value gives true === false and so the message, an unlisted
    // one false === false and so true. Null counts as false. Without a list nothing is listed:
    // Inclusion then refuses every value and Exclusion none.
    return isListed === !!this.inclusion || this.getMessage();
  }
}

export class Inclusion extends ListValidator {
  static {
    define(this, 'Dova.data.validator.Inclusion', {
      alias: 'data.validator.inclusion',
      type: 'inclusion',
      inclusion: true,
      config: { message: 'Is not in the list of acceptable values' },
    });
  }
}

export class Exclusion extends ListValidator {
  static {
    define(this, 'Dova.data.validator.Exclusion', {
      alias: 'data.validator.exclusion',
      type: 'exclusion',
      inclusion: false,
      config: { message: 'Is a value that has been excluded' },
    });
  }
}
