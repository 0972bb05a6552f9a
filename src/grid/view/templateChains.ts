import { Format } from '../../core/text/Format';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import type { Model } from '../../data/model/Model';
import type { Column } from '../column/Column';
import type { RowSynchronizer } from '../locking/RowSynchronizer';
import type { CellValues, RowValues, TableValues } from './cellValues';
import type { TableView } from './TableView';

/** One step of a chain: writes markup around what the steps behind it write, or in its place. */
export interface ChainStep {
  /** 0 or more; the highest stands outermost, the last added first among equals. */
  priority?: number;
  /**
   * The values are those of the chain, the last ones those of the block of rows. Changed cells may be written without any
   * step, so a row's class that follows from its record is up to `getRowClass`.
   */
  fn?(this: ChainTemplate, out: any[], values: any, parent?: TableValues): void;
  /** For steps without `fn`: false keeps the rest of the chain from writing. */
  before?(this: ChainTemplate, values: any, out: any[], parent?: TableValues): unknown;
  after?(this: ChainTemplate, values: any, out: any[], parent?: TableValues): void;
  /** False for a step that writes no rows of its own. */
  addsRows?: boolean;
  /** Whether the step writes nothing for the records of the store: their items are as they would be without it. */
  leavesRecords?: boolean;
  /** Brings the step's own part of an item up to date from one drawn anew; false ends the walk along the chain. */
  syncContent?(
    this: ChainTemplate,
    item: HTMLElement,
    freshItem: HTMLElement,
    columns: readonly Column[] | null,
  ): unknown;
  beginRowSync?(this: ChainTemplate, synchronizer: RowSynchronizer): void;
  /** What the functions need. */
  [more: string]: any;
}

/** A step in its chain. */
export interface ChainTemplate extends ChainStep {
  /** Nothing at the end of the chain. */
  nextTpl: ChainTemplate;
  applyOut(values: any, out: any[], parent?: TableValues): any[];
}

type ChainName = 'tpl' | 'rowTpl' | 'cellTpl';
type WrapFunction = (this: TableView, values: TableValues, out: any[], parent?: TableValues) => void;

interface State {
  rowTpl: ChainTemplate;
  cellTpl: ChainTemplate;
  outerRowTpl: ChainTemplate;
  headerFns?: WrapFunction[];
  footerFns?: WrapFunction[];
}

export type TemplateChains = typeof templateChains & State;

const { attributes } = Format;

/** Only what renderers ask for: strict pages drop styles from markup. */
const styleOf = (style: string) => (style ? markup` style="${style}"` : '');

/** The steps that every chain ends with. They are shared by all views, so they never get a step behind them. */
export const baseSteps = {
  /** The block of rows. */
  tpl: new XTemplate({
    priority: 0,
    fn(out: any[], values: TableValues, parent?: any) {
      const { view } = values;
      values.columns ??= view.getVisibleColumnManager().getColumns();
      const { columns } = values;
      values.fullWidth = view.syncColumnWidths(columns);
      values.tableCls = [];
      out.push('<div class="w-grid-item-container" role="presentation">');
      view.renderTHead(values, out, parent);
      view.renderRows(values.rows as readonly Model[], columns, values.viewStartIndex, out);
      view.renderTFoot(values, out, parent);
      out.push('</div>');
    },
  }),

  /** The element of a record's item. */
  outerRowTpl: new XTemplate({
    priority: 9999,
    fn(this: ChainTemplate, out: any[], values: RowValues, parent?: TableValues) {
      const { rowId, view, recordId, rowIndex, itemClasses, itemStyle } = values;
      out.push(
        markup`<table id="${rowId}" role="presentation" data-boundView="${view.id}" data-recordId="${recordId}" data-recordIndex="${rowIndex}" class="${itemClasses.join(' ')}" cellpadding="0" cellspacing="0"${styleOf(itemStyle)}>`,
      );
      this.nextTpl.applyOut(values, out, parent);
      out.push('</table>');
    },
  }),

  /** The row with the record's cells. */
  rowTpl: new XTemplate({
    priority: 0,
    fn(out: any[], values: RowValues) {
      const { view, record, recordIndex, rowIndex, rowClasses, rowRole, rowAttr } = values;
      const columns = values.columns as Column[];
      const own = rowClasses.length ? `${rowClasses.join(' ')} ` : '';
      const isItem = recordIndex !== -1;
      const number = isItem ? markup` aria-rowindex="${view.getRowNumber(rowIndex)}"` : '';
      const cls = isItem ? `${own}w-grid-row` : own;
      out.push(markup`<tr class="${cls}" role="${rowRole}"${number}${attributes(rowAttr)}>`);
      for (let index = 0; index < columns.length; index++) {
        view.renderCell(columns[index] as Column, record, recordIndex, rowIndex, index, out);
      }
      out.push('</tr>');
    },
  }),

  cellTpl: new XTemplate({
    priority: 0,
    fn(out: any[], values: CellValues) {
      const { column, tdCls, tdAttr, tdStyle, cellAttr, cellInnerAttr, innerCls, align, style } = values;
      const role =
        column.cellFocusable === false
          ? 'role="presentation"'
          : markup`role="${values.cellRole}" tabindex="-1"`;
      const alignCls = align && align !== 'left' ? ` w-grid-cell-align-${align}` : '';
      out.push(
        markup`<td class="${tdCls}" ${tdAttr}${attributes(cellAttr)}${styleOf(tdStyle)} ${role} data-columnid="${column.getItemId()}">`,
        markup`<div ${values.unselectableAttr} class="w-grid-cell-inner${alignCls} ${innerCls}"${styleOf(style)}${attributes(cellInnerAttr)}>`,
        values.value,
        '</div></td>',
      );
    },
  }),
};

/** Templates that features, trees and plug-ins put their own steps into. */
export const templateChains = {
  addTpl(this: TableView, step: ChainStep): ChainTemplate {
    return this.insertTpl('tpl', step);
  },

  addRowTpl(this: TableView, step: ChainStep): ChainTemplate {
    return this.insertTpl('rowTpl', step);
  },

  addCellTpl(this: TableView, step: ChainStep): ChainTemplate {
    return this.insertTpl('cellTpl', step);
  },

  /** Puts a step in front of the first one with the same priority or a lower one, and answers it as inserted. */
  insertTpl(this: TableView, chain: ChainName, given: ChainStep): ChainTemplate {
    // A template may stand in the chains of several views, in each with another step behind it.
    const step: ChainTemplate = given.isTemplate ? Object.create(given) : makeStep(this, given);
    const { priority } = step;
    let previous: ChainTemplate | null = null;
    let next = this[chain];
    while (next.nextTpl && priority !== undefined && next.priority > priority) {
      previous = next;
      next = next.nextTpl;
    }
    step.nextTpl = next;
    if (previous) {
      previous.nextTpl = step;
    } else {
      this[chain] = step;
    }
    return step;
  },

  /** The output of a step that has `before` and `after` around the rest of the chain. Runs as the step's `applyOut`. */
  tplApplyOut(this: ChainTemplate, values: any, out: any[], parent?: TableValues): any[] {
    if (this.before?.(values, out, parent) !== false) {
      this.nextTpl.applyOut(values, out, parent);
      this.after?.(values, out, parent);
    }
    return out;
  },

  /** Has a function write markup in front of the rows, whenever some are drawn. */
  addHeaderFn(this: TableView, fn: WrapFunction): void {
    this.headerFns = [...(this.headerFns ?? []), fn];
  },

  addFooterFn(this: TableView, fn: WrapFunction): void {
    this.footerFns = [...(this.footerFns ?? []), fn];
  },

  renderTHead(this: TableView, values: TableValues, out: any[], parent?: TableValues): void {
    for (const fn of this.headerFns ?? []) {
      fn.call(this, values, out, parent);
    }
  },

  renderTFoot(this: TableView, values: TableValues, out: any[], parent?: TableValues): void {
    for (const fn of this.footerFns ?? []) {
      fn.call(this, values, out, parent);
    }
  },
};

/** A template from a set of members; without `fn` it hands on to the next step. */
function makeStep(view: TableView, members: ChainStep): ChainTemplate {
  const wraps = members.before || members.after;
  return new XTemplate({
    fn(this: ChainTemplate, out: any[], values: any, parent?: TableValues) {
      this.nextTpl.applyOut(values, out, parent);
    },
    ...(wraps && !members.fn ? { applyOut: view.tplApplyOut } : {}),
    ...members,
  }) as XTemplate & ChainTemplate;
}
