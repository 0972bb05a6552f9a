/*
 * Checks a value against the configured pattern and returns true or the message; the email class
 * brings only its own pattern and message to the same check.
 */
import { define } from '../../core/class/define';
import { Validator } from './Validator';

/** Wants texts that a pattern matches. */
export class FormatValidator extends Validator {
  static {
    define(this, 'Dova.data.validator.Format', {
      alias: 'data.validator.format',
      type: 'format',
      config: { message: 'Is in the wrong format', matcher: undefined },
    });
  }

  declare getMatcher: () => RegExp | undefined;

  override validate(value: any): true | string {
    const matcher = this.getMatcher();
    if (matcher) {
      // Patterns for all matches go on where they ended the last time.
      matcher.lastIndex = 0;
    }
    // Without a matcher the test gives undefined, so the message comes back for every value. The
    // test turns values into text: null is matched as "null".
    return matcher?.test(value) || this.getMessage();
  }
}

export class Email extends FormatValidator {
  static {
    define(this, 'Dova.data.validator.Email', {
      alias: 'data.validator.email',
      type: 'email',
      config: {
        message: 'Is not a valid email address',
        matcher: /^(")?(?:[^."])(?:\.?[\w!#$%&'*+\-/=?^`{|}~])*\1@(?:\w[\w-]*\.){1,5}[A-Za-z]{2,}$/,
      },
    });
  }
}
