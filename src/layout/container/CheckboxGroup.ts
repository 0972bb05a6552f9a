/*
 * Lays out a group's items in a table and leaves their sizes to the browser. The owner's columns
 * setting is sorted into flags first; the template then writes a single row with a cell for each
 * column, and later changes are placed item by item, adding rows and cells as needed and pruning
 * spare ones. Each layout cycle sets the widths of the table and its first row, and the
 * calculation reads back the resulting size where the container follows its content. The
 * generation of the owner's items tells whether they need placing again.
 */
import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import { isArray, resumeLayouts, suspendLayouts } from '../../core/lang';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import { DomHelper } from '../../dom/DomHelper';
import type { DovaElement } from '../../dom/DovaElement';
import type { CheckboxGroup as Owner } from '../../form/CheckboxGroup';
import type { ContainerLayoutOptions, SizePolicy } from '../types';
import { type ContainerEntry, ContainerLayout } from './ContainerLayout';
import { arrangeColumns, columnWidths } from './checkboxColumns';

/**
 * Filled across, an item has a row and a column and index 0; filled down, everything stays in row
 * 0 and the index counts within the cell.
 */
interface Place {
  row: number;
  column: number;
  /** The place in the cell, when columns are filled down. */
  index: number;
}

/** Arranges check boxes or radio buttons in columns. */
export class CheckboxGroup extends ContainerLayout {
  static {
    define(this, 'Dova.layout.container.CheckboxGroup', {
      alias: 'layout.checkboxgroup',
      type: 'checkboxgroup',
      leavesItemsToDom: true,
      autoFlex: true,
      createsInnerCt: true,
      childEls: ['innerCt'],
      lastOwnerItemsGeneration: null,
      renderTpl: new XTemplate({
        fn(this: any, out: string[], values: any) {
          const { ownerId, columns, colCls } = values;
          out.push(
            markup`<table id="${ownerId}-innerCt" data-ref="innerCt" class="w-table-plain" cellpadding="0"`,
            ` role="presentation">`,
            '<tbody role="presentation"><tr role="presentation">',
          );
          columns.forEach((_column: unknown, index: number) => {
            out.push(markup`<td class="${colCls}" valign="top" role="presentation">`);
            this.renderColumn(out, values, index);
            out.push('</td>');
          });
          out.push('</tr></tbody></table>');
        },
      }),
    });
  }

  declare owner: Owner;
  declare autoFlex: boolean;
  declare innerCt: DovaElement;
  declare columnsArray: boolean;
  declare autoColumns: boolean;
  declare vertical: boolean;
  /**
   * The generation of the owner's items at which they were last placed; renderChildren places them
   * again when the two differ.
   */
  declare lastOwnerItemsGeneration: number | null;
  /**
   * A live collection: it grows and shrinks with the table, which getRowNodeAt and pruneRows count
   * on.
   */
  declare rowNodes: HTMLCollectionOf<HTMLTableRowElement>;
  declare tBodyNode: HTMLTableSectionElement;

  override initLayout(): void {
    const { columns, vertical } = this.owner;
    this.columnsArray = isArray(columns);
    this.autoColumns = !columns || columns === 'auto';
    // A single column counts as filled down, which keeps its items in one cell instead of a row
    // each. Automatic columns are never filled down.
    this.vertical =
      !this.autoColumns && (vertical || columns === 1 || (isArray(columns) && columns.length === 1));
    super.initLayout();
  }

  override getItemSizePolicy(): SizePolicy {
    return this.autoSizePolicy;
  }

  getColumnCount(): number {
    const { columns, items } = this.owner;
    return isArray(columns) ? columns.length : this.autoColumns ? items.length : Number(columns);
  }

  // ---- Rendering

  override setupRenderTpl(tpl: any): void {
    super.setupRenderTpl(tpl);
    tpl.renderColumn = (out: string[], values: any, index: number) =>
      values.$layout.doRenderColumn(out, values, index);
  }

  override getRenderData(): Record<string, any> {
    const { owner } = this;
    const columnCount = this.getColumnCount();
    return {
      ...super.getRenderData(),
      colCls: owner.groupCls ?? '',
      columnCount,
      columns: this.getWidths(columnCount).map((width) => ({ style: `width:${width}` })),
      tableStyle: this.getTableStyle(),
    };
  }

  private getWidths(columnCount: number): string[] {
    const { columns } = this.owner;
    return columnWidths(isArray(columns) ? columns : columnCount);
  }

  /**
   * Columns of [100, 200] give a fixed table without a width, [100, 0.5] a fixed one at full
   * width, since the fraction needs a whole to be a share of. Fractions alone, as in [0.5, 0.5],
   * are treated like a plain count, and autoFlex decides.
   */
  private getTableStyle(): string {
    const { columns } = this.owner;
    if (isArray(columns)) {
      const fractions = columns.filter((width) => width < 1).length;
      if (fractions < columns.length) {
        return fractions ? 'table-layout: fixed; width: 100%;' : 'table-layout: fixed;';
      }
    }
    return this.autoFlex ? 'table-layout: auto; width: 100%;' : 'table-layout: auto;';
  }

  doRenderColumn(out: string[], { columnCount }: any, index: number): void {
    const { owner } = this;
    const { items } = owner;
    this.lastOwnerItemsGeneration = items.generation;
    for (const item of arrangeColumns<any>(items.items, columnCount, !!owner.vertical)[index] as any[]) {
      this.configureItem(item);
      if (item.rendered) {
        // The item comes from another layout and finds its place in the first run.
        this.lastOwnerItemsGeneration = null;
      } else {
        DomHelper.generateMarkup(item.getRenderTree() ?? [], out);
      }
    }
  }

  override cacheElements(): void {
    super.cacheElements();
    this.rowNodes = this.innerCt.dom.rows;
    this.tBodyNode = this.innerCt.dom.tBodies[0];
    const { tableStyle, columns } = this.getRenderData();
    this.innerCt.dom.style.cssText = tableStyle;
    [...(this.rowNodes[0]?.cells ?? [])].forEach((cell, index) => {
      cell.style.cssText = columns[index].style;
    });
  }

  override getRenderTarget(): DovaElement {
    return this.innerCt;
  }

  /**
   * Items sit in cells and not directly in the render target, so the parent says nothing;
   * renderItems compares exact places instead.
   */
  override isValidParent(): boolean {
    return true;
  }

  override renderChildren(): void {
    const { generation } = this.owner.items;
    if (this.lastOwnerItemsGeneration !== generation) {
      this.lastOwnerItemsGeneration = generation;
      this.renderItems(this.getLayoutItems());
    }
  }

  override renderItems(items: readonly Component[]): void {
    if (!items.length) {
      return;
    }
    const columnCount = this.getColumnCount();
    const rowCount = this.autoColumns ? 1 : Math.ceil(items.length / columnCount);
    suspendLayouts();
    try {
      // Going in order matters: a row is appended only when the one before exists, and a cell
      // filled down has its earlier items in place before the next index is looked up.
      items.forEach((item, index) => {
        const place = this.placeOf(index, columnCount, rowCount);
        if (!item.rendered) {
          this.renderItem(item, this.getColumnNodeAt(place), place.index);
        } else if (!this.isItemAtPosition(item, place)) {
          this.moveItem(item, this.getColumnNodeAt(place), place.index);
        }
      });
      // Only after the moves is it clear which cells have become empty.
      this.pruneRows(this.vertical ? 1 : rowCount, columnCount);
    } finally {
      resumeLayouts(true);
    }
  }

  /**
   * With seven items in three columns there are three rows. Item 4 goes to row 1, column 1 when
   * filled across; filled down, it goes to column 1 as well, at index 4 % 3 = 1 of the cell in row
   * 0.
   */
  private placeOf(item: number, columnCount: number, rowCount: number): Place {
    return {
      row: this.getRenderRowIndex(item, columnCount),
      column: this.getRenderColumnIndex(item, columnCount, rowCount),
      index: this.vertical ? item % rowCount : 0,
    };
  }

  getRenderColumnIndex(item: number, columnCount: number, rowCount: number): number {
    return this.vertical ? Math.floor(item / rowCount) : item % columnCount;
  }

  getRenderRowIndex(item: number, columnCount: number): number {
    return this.vertical ? 0 : Math.floor(item / columnCount);
  }

  isItemAtPosition(item: Component, place: Place): boolean {
    return this.getItemNodeAt(place) === this.getItemLayoutEl(item);
  }

  getItemNodeAt(place: Place): Node | null {
    return this.getColumnNodeAt(place).childNodes[place.index] ?? null;
  }

  /**
   * Adds one row at the end, so an index may be at most one past the last row.
   */
  getRowNodeAt(index: number): HTMLTableRowElement {
    const existing = this.rowNodes[index];
    if (existing) {
      return existing;
    }
    const row = this.tBodyNode.insertRow();
    row.setAttribute('role', 'presentation');
    return row;
  }

  getColumnNodeAt({ row: rowIndex, column }: Place): HTMLTableCellElement {
    const row = this.getRowNodeAt(rowIndex);
    // Cells are added up to the wanted column, so a gap before it is filled with empty ones.
    while (row.cells.length <= column) {
      const cell = row.insertCell();
      cell.className = this.owner.groupCls ?? '';
      cell.vAlign = 'top';
      cell.setAttribute('role', 'presentation');
    }
    return row.cells[column] as HTMLTableCellElement;
  }

  pruneRows(rowCount: number, columnCount: number): void {
    const { rowNodes, tBodyNode } = this;
    while (rowNodes.length > rowCount) {
      tBodyNode.deleteRow(-1);
    }
    [...rowNodes].forEach((row, index) => {
      // Besides cells beyond the column count, empty cells at the end of later rows go. The first
      // row keeps its empty cells, because beginLayoutCycle sets the column widths there.
      const isSpare = () =>
        row.cells.length > columnCount || (index > 0 && !row.cells[row.cells.length - 1]?.childNodes.length);
      while (row.cells.length && isSpare()) {
        row.deleteCell(-1);
      }
    });
  }

  // ---- Sizes

  override beginLayoutCycle(ownerContext: ContainerEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    const isFree = ownerContext.widthModel.shrinkWrap;
    const cells = [...(this.rowNodes[0]?.cells ?? [])];
    // Shares of a width that follows from them would break the labels.
    const hasWidths = isFree ? this.columnsArray : this.columnsArray || this.autoFlex;
    // A container that shrinks around its content takes widths only from a configured array;
    // otherwise autoFlex is enough to split them evenly.
    const widths = hasWidths ? this.getWidths(cells.length) : [];
    setStyle(this.innerCt.dom, isFree ? 'table-layout: auto;' : this.getTableStyle());
    cells.forEach((cell, index) => {
      const width = widths[index] ?? '';
      // A percentage is dropped while the container's width follows from the table; pixel widths
      // stay.
      setStyle(cell, width && !(isFree && width.endsWith('%')) ? `width: ${width};` : '');
    });
  }

  override calculate(ownerContext: ContainerEntry): void {
    const { widthModel, heightModel } = ownerContext;
    // Measuring before the children's sizes are in the document would give an outdated table, so
    // the run is left unfinished until then.
    if (!ownerContext.hasDomProp('containerChildrenSizeDone')) {
      this.done = false;
      return;
    }
    if (widthModel.shrinkWrap) {
      ownerContext.setContentWidth(this.measureContentWidth(ownerContext), true);
    }
    if (heightModel.shrinkWrap) {
      ownerContext.setContentHeight(this.measureContentHeight(ownerContext), true);
    }
  }

  measureContentWidth(ownerContext: ContainerEntry): number {
    const { width } = ownerContext.getEl(this.innerCt)!.getPaddingInfo();
    return this.innerCt.dom.offsetWidth + width;
  }

  measureContentHeight(ownerContext: ContainerEntry): number {
    const { height } = ownerContext.getEl(this.innerCt)!.getPaddingInfo();
    return this.innerCt.dom.offsetHeight + height;
  }
}

/** Most runs find the styles as they are, and save the browser the work. */
function setStyle({ style }: HTMLElement, text: string): void {
  // The browser returns styles in its own spelling, so the text must match that, as 'width: 50%;'
  // does with its blank and semicolon. Another spelling would be written again in each run.
  if (style.cssText !== text) {
    style.cssText = text;
  }
}

export interface CheckboxGroupLayoutOptions extends ContainerLayoutOptions {
  /** Gives columns without a width an equal share. */
  autoFlex: boolean;
}

declare module '../types' {
  interface Layouts {
    checkboxgroup: CheckboxGroupLayoutOptions;
  }
}
