import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { XTemplate } from '../core/text/XTemplate';

/** A value from 0 to 1, and a template for its text. */
export class ProgressBase extends Base {
  static {
    define(this, 'Dova.ProgressBase', {
      mixinId: 'progressbase',
      config: { value: 0, textTpl: null },
    });
  }

  applyValue(value: number | null): number {
    return value || 0;
  }

  applyTextTpl(tpl: any): XTemplate | null {
    return tpl && !tpl.isTemplate ? new XTemplate(tpl) : tpl;
  }
}
