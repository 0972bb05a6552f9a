import { define } from '../class/define';
import { Template } from './Template';
import type { ParseOptions } from './templateParser';

/** What components take for a template: its text, or the lines of it, behind which an object can bring functions. */
export type TemplateSource = XTemplate | string | readonly (string | object)[];

/** A template with conditions, loops and code. */
export class XTemplate extends Template {
  static {
    define(this, 'Dova.XTemplate', {});
  }

  override getParseOptions(): ParseOptions {
    return { disableFormats: this.disableFormats };
  }
}
