import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { Column, type ColumnOptions } from './Column';
import { contentUpdater } from './contentUpdater';

export interface BooleanColumnOptions extends ColumnOptions {
  /** Markup for true, for false, and for records that don't say. */
  trueText: string;
  falseText: string;
  undefinedText: string;
}

export interface BooleanColumn extends Omit<BooleanColumnOptions, keyof ColumnOptions> {}

/** Shows a boolean value as one of three texts. */
export class BooleanColumn extends Column {
  static {
    join(this, contentUpdater);
    define(this, 'Dova.grid.column.Boolean', {
      alternateClassName: 'Dova.grid.BooleanColumn',
      wtype: 'booleancolumn',
      trueText: 'true',
      falseText: 'false',
      undefinedText: '&#160;',
      defaultFilterType: 'boolean',
      producesHTML: false,
    });
  }

  constructor(options?: Partial<BooleanColumnOptions>) {
    super(options as Partial<ColumnOptions>);
  }

  override defaultRenderer(value: unknown): string {
    if (value === undefined) {
      return this.undefinedText;
    }
    return value && value !== 'false' ? this.trueText : this.falseText;
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    booleancolumn: { type: BooleanColumn; options: BooleanColumnOptions };
  }
}
