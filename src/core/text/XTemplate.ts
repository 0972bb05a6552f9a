import { define } from '../class/define';
import { Template } from './Template';
import type { ParseOptions } from './templateParser';

/** A template with conditions, loops and code. */
export class XTemplate extends Template {
  static {
    define(this, 'Dova.XTemplate', {});
  }

  override getParseOptions(): ParseOptions {
    return { disableFormats: this.disableFormats };
  }
}
