/*
 * Writes a column's date values as text in one format, which is settled in initComponent and then
 * read whenever a cell is rendered.
 */
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { DateUtil } from '../../core/text/DateUtil';
import { Format } from '../../core/text/Format';
import { Column, type ColumnOptions } from './Column';
import { contentUpdater } from './contentUpdater';

export interface DateColumnOptions extends ColumnOptions {
  /** How the dates are written; by default that of all dates when the column is made. */
  format: string;
}

/**
 * Merged with the class below, this types `format` on instances without a class field, which could
 * reset what the base constructor has assigned.
 */
export interface DateColumn extends Omit<DateColumnOptions, keyof ColumnOptions> {}

/** Shows dates in a format. */
export class DateColumn extends Column {
  static {
    join(this, contentUpdater);
    define(this, 'Dova.grid.column.Date', {
      alternateClassName: 'Dova.grid.DateColumn',
      wtype: 'datecolumn',
      isDateColumn: true,
      defaultFilterType: 'date',
      producesHTML: false,
    });
  }

  declare readonly isDateColumn: true;

  constructor(options?: Partial<DateColumnOptions>) {
    super(options as Partial<ColumnOptions>);
  }

  override initComponent(): void {
    // An empty string counts as no format here, too. Later changes of the default don't reach a
    // column that has passed this line.
    this.format ||= DateUtil.defaultFormat;
    super.initComponent();
  }

  override defaultRenderer(value: unknown): string {
    return Format.date(value, this.format);
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    datecolumn: { type: DateColumn; options: DateColumnOptions };
  }
}
