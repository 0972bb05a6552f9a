import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { type TemplateSource, XTemplate } from '../../core/text/XTemplate';
import type { Model } from '../../data/model/Model';
import type { CellValues } from '../view/cellValues';
import { Column, type ColumnOptions } from './Column';
import { contentUpdater } from './contentUpdater';

export interface TemplateColumnOptions extends ColumnOptions {
  /**
   * A template, or its text, for the record's fields and the records that belong to it. It writes markup, in which
   * `{name}` stands as it is and `{name:trim}` as text.
   */
  tpl: TemplateSource;
}

export interface TemplateColumn extends Omit<TemplateColumnOptions, keyof ColumnOptions> {}

/** Shows a whole record through a template. */
export class TemplateColumn extends Column {
  static {
    join(this, contentUpdater);
    define(this, 'Dova.grid.column.Template', {
      alternateClassName: 'Dova.grid.TemplateColumn',
      wtype: 'templatecolumn',
    });
  }

  constructor(options?: Partial<TemplateColumnOptions>) {
    super(options as Partial<ColumnOptions>);
  }

  override initComponent(): void {
    const { tpl } = this;
    this.tpl = (tpl as XTemplate).compile ? tpl : new XTemplate(tpl as string);
    (this.tpl as XTemplate).encodesFormats = true;
    // Any field may be part of it.
    this.hasCustomRenderer = true;
    super.initComponent();
  }

  override defaultRenderer(_value: unknown, _cell: CellValues, record: Model): string {
    return (this.tpl as XTemplate).apply({ ...record.getAssociatedData(), ...record.data });
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    templatecolumn: { type: TemplateColumn; options: TemplateColumnOptions };
  }
}
