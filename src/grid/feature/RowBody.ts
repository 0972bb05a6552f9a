import { define } from '../../core/class/define';
import { id as makeId } from '../../core/lang';
import { markup } from '../../core/text/markup';
import type { Model } from '../../data/model/Model';
import { fly } from '../../dom/lookups';
import { selectorOf } from '../../view/items';
import type { HeaderContainer } from '../header/HeaderContainer';
import type { RowSynchronizer } from '../locking/RowSynchronizer';
import type { TablePanel } from '../panel/TablePanel';
import type { RowExpander } from '../plugin/RowExpander';
import type { RowValues, TableValues } from '../view/cellValues';
import type { TableView } from '../view/TableView';
import type { ChainTemplate } from '../view/templateChains';
import { Feature, type FeatureOptions } from './Feature';

export interface RowBodyOptions extends FeatureOptions {
  /** Puts the bodies above the cells. */
  bodyBefore: boolean;
  /** Class of all bodies, unless a record's data names others. */
  rowBodyCls: string;
  /**
   * Answers what a record's body is made of: `rowBody`, which is markup, and if need be `rowBodyCls`, `rowBodyDivCls`,
   * `rowBodyColspan` and the like.
   */
  getAdditionalData:
    | ((this: any, data: any, recordIndex: number, record: any, rowValues: RowValues) => object | undefined)
    | null;
}

export interface RowBody extends Omit<RowBodyOptions, keyof FeatureOptions> {}

const joinClasses = (...classes: unknown[]) => classes.filter(Boolean).join(' ');

/** Gives each record a second row below its cells, or above them, for whatever needs more room. */
export class RowBody extends Feature {
  static {
    define(this, 'Dova.grid.feature.RowBody', {
      alias: 'feature.rowbody',
      rowBodyCls: 'w-grid-row-body',
      rowBodyHiddenCls: 'w-grid-row-body-hidden',
      innerSelector: '.w-grid-rowbody',
      rowBodyTdSelector: 'td.w-grid-cell-rowbody',
      eventPrefix: 'rowbody',
      eventSelector: 'tr.w-grid-rowbody-tr',
      bodyBefore: false,
      getAdditionalData: null,
      keepsContent: false,
    });
  }

  declare rowBodyHiddenCls: string;
  declare innerSelector: string;
  declare rowBodyTdSelector: string;
  /** Class of this feature's bodies, which tells them from those of others. */
  declare rowIdCls: string;
  /** Whether somebody else fills the bodies, which then stay as they are when their records change. */
  declare keepsContent: boolean;
  /** The plug-in that opens and closes the bodies. */
  declare rowExpander?: RowExpander;

  constructor(options?: Partial<RowBodyOptions>) {
    super(options);
  }

  override construct(config?: any): void {
    super.construct(config);
    this.rowIdCls ??= makeId(null, 'w-rowbody-');
  }

  override init(grid: TablePanel): void {
    const { view } = this;
    grid.variableRowHeight = view.variableRowHeight = true;
    view.rowBodyFeature = this;
    view.addCls('w-grid-with-bodies');
    this.eventSelector += selectorOf(this.rowIdCls);
    this.mon(view.headerCt, 'columnschanged', this.onColumnsChanged, this);
    view.addTpl({ priority: 100, fn: writePass }).rowBody = this;
    view.addRowTpl({ priority: 100, fn: writeRow, syncContent, beginRowSync }).rowBody = this;
    super.init(grid);
  }

  // ---- What the bodies hold

  /** Adds what a record's body is made of to the values that it is written from. */
  setupRowData(record: Model, recordIndex: number, rowValues: RowValues): void {
    Object.assign(rowValues, this.getAdditionalData?.(record.data, recordIndex, record, rowValues));
  }

  /** Values of a body that has nothing of its own. */
  resetRowData(rowValues: RowValues): void {
    const hasSpacer = this.hasSpacer();
    Object.assign(rowValues, {
      rowBody: '',
      rowBodyCls: this.rowBodyCls,
      rowBodyDivCls: '',
      rowBodyColspan: this.getColspan(),
      rowIdCls: this.rowIdCls,
      addSpacerCell: hasSpacer,
      spacerCellCls: hasSpacer ? 'w-grid-cell w-grid-row-expander-spacer w-grid-cell-special' : '',
      ariaRowAttr: '',
      ariaCellAttr: '',
      ariaCellInnerAttr: '',
    });
  }

  /** Whether the bodies leave room below the column that opens and closes them. */
  hasSpacer(): boolean {
    return !!this.rowExpander && this.rowExpander.expanderColumn?.getView() === this.view;
  }

  private getColspan(): number {
    return this.view.getGridColumns().length - (this.hasSpacer() ? 1 : 0);
  }

  // ---- Their elements

  /** The body of a record that is drawn. */
  getSelectedRow(view: TableView, record: Model): HTMLElement | null {
    return this.findBody(view.getNode(record));
  }

  findBody(item: HTMLElement | null): HTMLElement | null {
    // Bodies may have other grids inside.
    const rows: Iterable<HTMLElement> = (item as HTMLTableElement | null)?.tBodies[0]?.rows ?? [];
    return [...rows].find((row) => row.matches(this.eventSelector as string)) ?? null;
  }

  onColumnsChanged(_headerCt?: HeaderContainer): void {
    const colspan = this.getColspan();
    for (const item of this.view.all.slice()) {
      const cell = this.findBody(item)?.querySelector<HTMLTableCellElement>(this.rowBodyTdSelector);
      if (cell) {
        cell.colSpan = colspan;
      }
    }
  }
}

/** Tells the grid whether the cells below its first column stand in its way. */
function writePass(this: ChainTemplate, out: unknown[], values: TableValues, parent?: TableValues): void {
  const feature: RowBody = this.rowBody;
  if (feature.rowExpander) {
    values.view.grid.toggleCls('w-grid-hide-row-expander-spacer', !feature.hasSpacer());
  }
  this.nextTpl.applyOut(values, out, parent);
}

function writeRow(this: ChainTemplate, out: unknown[], values: RowValues, parent?: TableValues): void {
  const feature: RowBody = this.rowBody;
  if (feature.disabled) {
    this.nextTpl.applyOut(values, out, parent);
    return;
  }
  const { view, record, recordIndex } = values;
  if (feature.bodyBefore) {
    // The title of a group brings it as well.
    if (!values.isFirstRow) {
      view.renderColumnSizer(values, out);
    }
  } else {
    this.nextTpl.applyOut(values, out, parent);
  }
  feature.resetRowData(values);
  feature.setupRowData(record, recordIndex, values);
  // Of two attributes with one name the first counts.
  out.push(
    markup`<tr class="${joinClasses('w-grid-rowbody-tr', values.rowBodyCls, values.rowIdCls)}" ${values.ariaRowAttr} role="${view.rowAriaRole}">`,
    values.addSpacerCell ? markup`<td class="${values.spacerCellCls}" role="presentation"></td>` : '',
    markup`<td class="w-grid-td w-grid-cell-rowbody" colspan="${values.rowBodyColspan}" ${values.ariaCellAttr} role="${view.cellAriaRole}">`,
    markup`<div class="${joinClasses('w-grid-rowbody', values.rowBodyDivCls)}" ${values.ariaCellInnerAttr}>`,
    values.rowBody ?? '',
    '</div></td></tr>',
  );
  if (feature.bodyBefore) {
    this.nextTpl.applyOut(values, out, parent);
  }
}

function syncContent(this: ChainTemplate, item: HTMLElement, freshItem: HTMLElement): void {
  const feature: RowBody = this.rowBody;
  const body = feature.findBody(item);
  const fresh = feature.findBody(freshItem);
  if (!body || !fresh) {
    return;
  }
  if (feature.keepsContent) {
    body.className = fresh.className;
  } else {
    fly(body, '_rowBody').syncContent(fresh);
    feature.view.toggleCellTabbability(body.querySelector(feature.rowBodyTdSelector) as HTMLElement);
  }
}

function beginRowSync(this: ChainTemplate, rowSync: RowSynchronizer): void {
  rowSync.add('rowBody', this.rowBody.eventSelector as string);
}
