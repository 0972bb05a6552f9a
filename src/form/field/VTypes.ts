import { Base } from '../../core/class/Base';
import { define, instanceOf } from '../../core/class/define';
import type { TextField } from './TextField';

/** A check of a text. The field comes along for those that compare it with others. */
export type ValidationType = (value: string, field?: TextField) => boolean;

const email = /^("?)[^."\s](?:\.?[\w\-!#$%&'*+/=?^`{|}~])*\1@(?:\w[\w-]*\.){1,5}[A-Za-z]{2,}$/;
/** Anything may follow what makes an address. */
const url = /^(?:https?|ftp):\/\/(?:(?:[\w-]+\.)+\w{2,3}|localhost)/i;
const alpha = /^[A-Za-z_]+$/;
const alphanum = /^\w+$/;

class VTypesClass extends Base {
  static {
    define(this, 'Dova.form.field.VTypes', {
      alternateClassName: 'Dova.form.VTypes',
      singleton: true,
      email: (value: string) => email.test(value),
      emailText: 'This field should be an e-mail address in the format "user@example.com"',
      emailMask: /[\w.\-@'"!#$%&*+/=?^`{|}~]/i,
      url: (value: string) => url.test(value),
      urlText: 'This field should be a URL in the format "https://www.example.com"',
      alpha: (value: string) => alpha.test(value),
      alphaText: 'This field should only contain letters and _',
      alphaMask: /[a-z_]/i,
      alphanum: (value: string) => alphanum.test(value),
      alphanumText: 'This field should only contain letters, numbers and _',
      alphanumMask: /[a-z0-9_]/i,
    });
  }
}

/**
 * Checks that fields name in `vtype`. An application adds its own as members: the check `postcode`, its message
 * `postcodeText`, and `postcodeMask` for the characters that can be typed.
 */
export const VTypes = instanceOf(VTypesClass) as VTypesClass & Record<string, any>;
