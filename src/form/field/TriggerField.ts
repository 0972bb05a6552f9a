import { define } from '../../core/class/define';
import type { AnyClass } from '../../core/class/types';
import { emptyFn } from '../../core/lang';
import { TextField, type TextFieldOptions } from './TextField';

/** A text field with one button; newer code names its triggers. */
export class TriggerField extends TextField {
  static {
    define(this, 'Dova.form.field.Trigger', {
      alternateClassName: ['Dova.form.TriggerField', 'Dova.form.TwinTriggerField', 'Dova.form.Trigger'],
      wtype: ['trigger', 'triggerfield'],
      triggerCls: 'w-form-arrow-trigger',
      inheritableStatics: { warnDeprecated: emptyFn },
      onClassExtended: (subclass: AnyClass) => subclass.warnDeprecated(),
    });
  }

  /** Called for each instance and each subclass; a page that wants to get rid of them may say so here. */
  declare static warnDeprecated: () => void;

  override construct(config?: any): void {
    (this.self as typeof TriggerField).warnDeprecated();
    super.construct(config);
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    triggerfield: { type: TriggerField; options: TextFieldOptions };
    trigger: Widgets['triggerfield'];
  }
}
