/*
 * Refuses undefined and null, and the empty text unless the config allows it.
 */
import { define } from '../../core/class/define';
import { Validator } from './Validator';

/** Wants a value. */
export class Presence extends Validator {
  static {
    define(this, 'Dova.data.validator.Presence', {
      alias: 'data.validator.presence',
      type: 'presence',
      config: { message: 'Must be present', allowEmpty: false },
    });
  }

  declare getAllowEmpty: () => boolean;

  override validate(value: unknown): true | string {
    // Nothing else counts as missing: 0, false, NaN and a text of blanks pass.
    const isMissing = value === undefined || value === null || (value === '' && !this.getAllowEmpty());
    return isMissing ? this.getMessage() : true;
  }
}
