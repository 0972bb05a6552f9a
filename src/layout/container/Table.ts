/*
 * Lays items out in an HTML table. The visible items are given places by row and cell; the first
 * rendering describes the whole table from them, and `renderChildren` later brings the existing
 * rows and cells into line with them. The browser sizes the table, and `calculate` only reads the
 * result and publishes it where the owner shrink-wraps. After that `settle` may send containers
 * that are narrower than their cells through the layout again. Places and items are matched by
 * index, so both must come from the same filtered list.
 */
import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import type { DovaElement } from '../../dom/DovaElement';
import { fly, getDetachedBody, getDom } from '../../dom/lookups';
import type { ContextEntry } from '../ContextEntry';
import type { RenderTarget } from '../Layout';
import { SizeModel } from '../SizeModel';
import type { ContainerLayoutOptions, SizePolicy } from '../types';
import { type ContainerEntry, ContainerLayout } from './ContainerLayout';
import { type CellPlace, placeCells } from './tableCells';

type Attributes = Record<string, any>;

/** What the layout notes of items. */
interface TableItem extends ContextEntry {
  /** Width of the cell. */
  room: number;
}

/** Puts the items into the cells of a table, which sizes them. */
export class Table extends ContainerLayout {
  static {
    define(this, 'Dova.layout.container.Table', {
      alias: 'layout.table',
      alternateClassName: 'Dova.layout.TableLayout',
      type: 'table',
      leavesItemsToDom: true,
      createsInnerCt: true,
      targetCls: 'w-table-layout-ct',
      tableCls: 'w-table-layout',
      cellCls: 'w-table-layout-cell',
      childEls: ['table', 'tbody'],
      tableAttrs: null,
    });
  }

  declare columns?: number;
  declare tableAttrs: Attributes | null;
  declare trAttrs?: Attributes;
  declare tdAttrs?: Attributes;
  declare tableCls: string;
  declare cellCls: string;
  declare table: DovaElement;
  declare tbody: DovaElement;

  override getItemSizePolicy(): SizePolicy {
    return this.autoSizePolicy;
  }

  /** What a container's layout has written says nothing of the width that its items need, so that is found anew. */
  override isItemShrinkWrap(item: Component): number | boolean {
    return item.isContainer || super.isItemShrinkWrap(item);
  }

  initInheritedState(_state: any, inner: any): void {
    inner.inShrinkWrapTable = true;
  }

  /**
   * A hidden item gets no cell at all, so those after it move up. Places have to be calculated
   * anew whenever an item is shown or hidden.
   */
  override getLayoutItems(): Component[] {
    return super.getLayoutItems().filter((item) => !item.hidden);
  }

  getHiddenItems(): Component[] {
    return super.getLayoutItems().filter((item) => item.rendered && item.hidden);
  }

  calculateCells(items: readonly Component[]): CellPlace[] {
    // A column count of zero or null is passed on as undefined, just as if none had been set.
    return placeCells(items, this.columns || undefined);
  }

  // ---- Rendering

  override getRenderTree(): any[] {
    const { owner, tableAttrs, tableCls, trAttrs, tdAttrs } = this;
    const items = this.getLayoutItems();
    const rows: Attributes[] = [];
    this.calculateCells(items).forEach(({ rowIdx }, index) => {
      // The first item of a row creates it. `cn` comes after `trAttrs`, so these attributes can't
      // replace the list of cells.
      rows[rowIdx] ??= { tag: 'tr', role: 'presentation', ...trAttrs, cn: [] };
      const item = items[index];
      this.configureItem(item);
      // The later spreads win: the spans and the class of the item override those in `tdAttrs`. An
      // item that is rendered already leaves its cell empty here, and `renderChildren` moves its
      // element in.
      rows[rowIdx].cn.push({
        tag: 'td',
        role: 'presentation',
        ...tdAttrs,
        ...this.getCellAttributes(item),
        cn: item.rendered ? [] : (item.getRenderTree() ?? []),
      });
    });
    const table = {
      tag: 'table',
      id: `${owner.id}-table`,
      'data-ref': 'table',
      role: 'presentation',
      cls: tableCls,
      cellspacing: 0,
      cellpadding: 0,
      ...tableAttrs,
      cn: { tag: 'tbody', id: `${owner.id}-tbody`, 'data-ref': 'tbody', role: 'presentation', cn: rows },
    };
    return [table];
  }

  private getCellAttributes({ colspan = 1, rowspan = 1, cellCls = '' }: Component): Attributes {
    // An item with a colspan of 2 and no class of its own gives a colSpan of 2, a rowSpan of 1 and
    // the bare `cellCls`; trimming takes off the space left by the empty class.
    return { colSpan: colspan, rowSpan: rowspan, cls: `${this.cellCls} ${cellCls}`.trim() };
  }

  override renderChildren(): void {
    const items = this.getLayoutItems();
    // This collection is live: rows inserted or deleted below show in it at once, and the loop
    // that deletes surplus rows ends because of that.
    const { rows } = this.tbody.dom as HTMLTableSectionElement;
    const places = this.calculateCells(items);
    places.forEach(({ rowIdx, cellIdx }, index) => {
      const item = items[index];
      const row = rows[rowIdx] ?? this.insertRow(rowIdx);
      // Cells are reused by their position in the row, and a missing one is inserted there.
      // `insertCell` throws for an index beyond the row's length, so the places of a row must come
      // in ascending order without gaps.
      const cell = row.cells[cellIdx] ?? row.insertCell(cellIdx);
      if (!item.rendered) {
        this.renderItem(item, cell, 0);
      } else if (!this.isValidParent(item, cell, rowIdx, cellIdx)) {
        this.moveItem(item, cell, 0);
      }
      this.dressCell(cell, item);
      // At the last item of a row the cells left over from an earlier arrangement go. With a
      // `cellIdx` of 1 in a row of four cells, two are deleted from the end and two stay.
      if (places[index + 1]?.rowIdx !== rowIdx) {
        while (row.cells.length > cellIdx + 1) {
          row.deleteCell(-1);
        }
      }
    });
    // If the last place is in row 2, three rows are kept. Without items the result is -1 + 1 = 0,
    // and the body is emptied.
    const needed = (places.at(-1)?.rowIdx ?? -1) + 1;
    while (rows.length > needed) {
      this.tbody.dom.deleteRow(-1);
    }
    // This has to come last, as deleting cells and rows above may have taken the elements of
    // hidden items out of the document.
    for (const item of this.getHiddenItems()) {
      this.ensureInDocument(item.getEl());
    }
  }

  private insertRow(index: number): HTMLTableRowElement {
    const row = this.tbody.dom.insertRow(index);
    setAttributes(row, { role: 'presentation', ...this.trAttrs });
    return row;
  }

  private dressCell(cell: HTMLTableCellElement, item: Component): void {
    // Cells outlive their items: what was the last one's own must go.
    const former: string[] = (cell as any).$itemAttributes ?? [];
    for (const name of former) {
      cell.removeAttribute(name);
    }
    // The names are kept on the cell itself, because the next call may bring another item, which
    // knows nothing of them.
    (cell as any).$itemAttributes = Object.keys(item.tdAttrs ?? {});
    setAttributes(cell, {
      role: 'presentation',
      ...this.tdAttrs,
      ...item.tdAttrs,
      ...this.getCellAttributes(item),
    });
  }

  /** Brings the element of a hidden item back into the document when its cell has gone. */
  ensureInDocument(element: DovaElement): void {
    const node = getDom(element);
    if (!document.body.contains(node)) {
      getDetachedBody().dom.appendChild(node);
    }
  }

  /**
   * Without both indexes, the question is whether the item is anywhere in the table. With them,
   * its element must be a direct child of the given cell; their values play no part.
   */
  override isValidParent(item: Component, target: RenderTarget, rowIdx?: number, cellIdx?: number): boolean {
    const node = this.getItemLayoutEl(item);
    if (rowIdx === undefined || cellIdx === undefined) {
      return !!node && !!this.table?.dom.contains(node);
    }
    return node?.parentNode === getDom(target);
  }

  override getRenderTarget(): DovaElement {
    return this.table;
  }

  // ---- Sizes

  override calculate(ownerContext: ContainerEntry): void {
    const { widthModel, heightModel, targetContext, overflowAdjust } = ownerContext;
    // Until the children's sizes are in the DOM, the table's measurements would be out of date.
    // Clearing `done` tells the layout that it has to come back.
    if (!ownerContext.hasDomProp('containerChildrenSizeDone')) {
      this.done = false;
      return;
    }
    const padding = targetContext.getPaddingInfo();
    const { offsetWidth, offsetHeight } = this.table.dom;
    if (widthModel.shrinkWrap) {
      // A table 300 wide with a padding of 10 gives 310, plus what `overflowAdjust` adds. A
      // dimension that doesn't shrink-wrap is left to whoever sets it.
      ownerContext.setContentWidth(offsetWidth + padding.width + overflowAdjust.width, true);
    }
    if (heightModel.shrinkWrap) {
      ownerContext.setContentHeight(offsetHeight + padding.height + overflowAdjust.height, true);
    }
  }

  override calculateOverflow(ownerContext: ContainerEntry): boolean {
    const { widthModel, heightModel } = ownerContext;
    const { overflowX, overflowY } = this.owner.scrollFlags;
    const isFree = widthModel.shrinkWrap || heightModel.shrinkWrap;
    return isFree && this.adjustToBars(ownerContext, overflowX, overflowY);
  }

  /** Lets containers fill their cells, which may be wider than what they contain. */
  override settle({ childItems }: ContainerEntry): boolean {
    // The test also does work: it notes the room of each candidate. All candidates are measured
    // before the first is invalidated, so no reading is mixed with changes. Items with an
    // `ownSize` are passed over, so that one widened already isn't widened again.
    const narrow = (childItems as TableItem[]).filter((item) => {
      const { target, widthModel, props, ownSize } = item;
      if (ownSize || !target.isContainer || !widthModel.shrinkWrap || item.getStyle('display') !== 'block') {
        return false;
      }
      // If the cell's width is read as 200 and the item's margins take 10, the room is 190. A
      // container 150 wide is then widened, unless its own limits hold it at 150 or less.
      item.room =
        fly(this.getItemLayoutEl(target).parentNode, '_table').getWidth(true) - item.getMarginInfo().width;
      return item.constrain('width', item.room) > props.width;
    });
    for (const item of narrow) {
      const { width, height } = item.props;
      item.invalidate({ widthModel: SizeModel.calculated, after: () => item.setWidth(item.room) });
      // Keeps the size that the item had by its content, taken before the new width replaces it.
      item.ownSize = { along: height, across: width, model: SizeModel.shrinkWrap };
    }
    return narrow.length > 0;
  }
}

const properties: Record<string, string> = {
  cls: 'className',
  class: 'className',
  colSpan: 'colSpan',
  rowSpan: 'rowSpan',
};

/**
 * Names in the table above are set as DOM properties, `cls` among them, which HTML doesn't know as
 * an attribute. A style object changes just the properties it names, while a style string replaces
 * the whole attribute.
 */
function setAttributes(node: HTMLElement, attributes: Attributes): void {
  for (const name of Object.keys(attributes)) {
    const value = attributes[name];
    if (name in properties) {
      node[properties[name] as 'className'] = value;
    } else if (name === 'style' && typeof value === 'object') {
      Object.assign(node.style, value);
    } else {
      node.setAttribute(name, value);
    }
  }
}

export interface TableLayoutOptions extends ContainerLayoutOptions {
  columns: number;
  tableAttrs: Attributes | null;
  trAttrs: Attributes;
  tdAttrs: Attributes;
}

declare module '../types' {
  interface Layouts {
    table: TableLayoutOptions;
  }
}
