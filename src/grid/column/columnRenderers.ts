import { callback, isFunction, isString } from '../../core/lang';
import { BindParser } from '../../core/text/BindParser';
import { Format } from '../../core/text/Format';
import type { Model } from '../../data/model/Model';
import type { Column } from './Column';

/** The places of a column's value that can have a renderer each. */
export type RendererKind = 'column' | 'edit' | 'summary';

export type ColumnRenderers = typeof columnRenderers;

/** What turns a record's value into the content of a cell. */
export const columnRenderers = {
  rendererNames: { column: 'renderer', edit: 'editRenderer', summary: 'summaryRenderer' },
  formatterNames: { column: 'formatter', edit: 'editFormatter', summary: 'summaryFormatter' },

  /** Makes a function of what was configured: a formatter, a function, or the name of a method. */
  setupRenderer(this: Column, kind: RendererKind = 'column'): void {
    const members = this as Record<string, any>;
    const name = this.rendererNames[kind];
    const formatterName = this.formatterNames[kind];
    const given = members[name];
    if (members[formatterName]) {
      members[name] = this.bindFormatter(members[formatterName]);
      members[formatterName] = null;
    } else if (given) {
      const isNamed = isString(given);
      if (isNamed) {
        members[name] = this.bindRenderer(given);
        this.hasCustomRenderer = true;
      }
      if (kind === 'column') {
        // One that reads more than the value may show other fields of the record as well.
        this.hasCustomRenderer = isNamed || given.length > 1;
      }
    } else if (kind === 'column' && isFunction(this.defaultRenderer)) {
      this.renderer = this.defaultRenderer;
      this.usingDefaultRenderer = true;
    }
    if (kind === 'column' && this.updater && !this.usingDefaultRenderer && !Object.hasOwn(this, 'updater')) {
      // Column types write what they would render themselves.
      this.updater = undefined;
    }
  },

  bindFormatter(this: Column, expression: string): (value: unknown) => unknown {
    const parser = BindParser.fly(expression);
    const format = parser.compileFormat(true);
    parser.release();
    return (value) => format(value, this.rendererScope ?? this.resolveListenerScope());
  },

  bindRenderer(this: Column, method: string): (...args: unknown[]) => unknown {
    return (...args) => callback(method, this.rendererScope, args, 0, this);
  },

  /** What a record's change means for the cell: nothing, the whole row has to be drawn (1), or the cell alone (2). */
  shouldUpdateCell(this: Column, record: Model, changedFields?: readonly string[] | null): 1 | 2 | undefined {
    if (this.preventUpdate) {
      return undefined;
    }
    if (this.hasCustomRenderer) {
      return 1;
    }
    const concerns =
      !changedFields ||
      changedFields.includes(this.dataIndex as string) ||
      changedFields.includes(record.idProperty);
    return concerns ? 2 : undefined;
  },
};

/** In old applications the names of renderers are those of formatters. */
export function bindFormatRenderer(method: string): (value: unknown) => unknown {
  return (value) => (Format as unknown as Record<string, (value: unknown) => unknown>)[method]?.(value);
}
