/*
 * Writes a column's numbers as text in one format, for which define gets a default shared by the
 * class, so no initComponent is needed to fill it in.
 */
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { Format } from '../../core/text/Format';
import { Column, type ColumnOptions } from './Column';
import { contentUpdater } from './contentUpdater';

export interface NumberColumnOptions extends ColumnOptions {
  /** How the numbers are written, such as "0,000.00". */
  format: string;
}

export interface NumberColumn extends Omit<NumberColumnOptions, keyof ColumnOptions> {}

/** Shows numbers in a format. */
export class NumberColumn extends Column {
  static {
    join(this, contentUpdater);
    define(this, 'Dova.grid.column.Number', {
      alternateClassName: 'Dova.grid.NumberColumn',
      wtype: 'numbercolumn',
      format: '0,000.00',
      defaultFilterType: 'number',
      producesHTML: false,
    });
  }

  constructor(options?: Partial<NumberColumnOptions>) {
    // The cast changes only the type: `format` is still in the object that the base constructor
    // gets.
    super(options as Partial<ColumnOptions>);
  }

  override defaultRenderer(value: unknown): string {
    return Format.number(value, this.format);
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    /**
     * The key is the same string as the `wtype` above, so renaming one means renaming the other.
     */
    numbercolumn: { type: NumberColumn; options: NumberColumnOptions };
  }
}
