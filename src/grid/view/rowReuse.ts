import { tell } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import { getActiveElement } from '../../dom/elementTabOrder';
import { elementCache, type RecordedNode } from '../../dom/nodeRecords';
import { type ItemNode, linkedRecords, linkRecords } from '../../view/items';
import type { Column } from '../column/Column';
import type { TableView } from './TableView';
import { baseSteps } from './templateChains';

export type RowReuse = typeof rowReuse;

/** What most cells of a column have in common. */
interface CellPattern {
  column: Column;
  isText: boolean;
  cls: string;
  /** Markup behind the cell's classes, and that of the element inside it. */
  attributes: string;
  inner: string;
  attributeCount: number;
  innerCls: string | undefined;
  innerCount: number;
}

const hasMarkup = /[<&]/;
/** Where a cell's classes begin in its markup. */
const classStart = '<td class="'.length;

/** Showing other records in the rows that are there, which takes a fraction of the time that new ones take. */
export const rowReuse = {
  /** Whether items are nothing but a row of cells that the view has drawn itself. */
  hasBaseRows(this: TableView): boolean {
    const { rowTpl, cellTpl, tpl } = this;
    let inner = rowTpl.nextTpl;
    while (inner?.leavesRecords) {
      inner = inner.nextTpl;
    }
    return (
      !this.headerFns &&
      !this.footerFns &&
      tpl.fn === baseSteps.tpl.fn &&
      rowTpl.fn === baseSteps.outerRowTpl.fn &&
      inner.fn === baseSteps.rowTpl.fn &&
      cellTpl.fn === baseSteps.cellTpl.fn
    );
  },

  /** Whether, moreover, all cells are texts. */
  hasPlainRows(this: TableView): boolean {
    return (
      this.hasBaseRows() && this.getGridColumns().every(({ renderer, updater }) => !renderer && !updater)
    );
  },

  /** Whether the items can show other records: there is nothing in them that belongs to one, such as the focus. */
  canReuseRows(this: TableView): boolean {
    // What has taken the focus for a moment, such as a mask, gives it back to the element that had it.
    const isFocused = this.cellFocused && getActiveElement() !== this.el.dom;
    return this.hasBaseRows() && !isFocused && !this.ownerGrid.hasRowContexts?.() && this.hasCurrentCells();
  },

  /** Whether the rows there are were drawn with the columns there are. A refresh still owed may be for others. */
  hasCurrentCells(this: TableView): boolean {
    if (this.refreshNeeded) {
      return false;
    }
    const columns = this.getGridColumns();
    const cells = this.all.first(true)?.rows[0]?.cells ?? [];
    return (
      cells.length === columns.length &&
      columns.every((column, index) => {
        const cell: HTMLElement = cells[index];
        const isCurrent = cell.getAttribute('data-columnid') === column.getItemId();
        return isCurrent && cell.style.width === `${column.cellWidth}px`;
      })
    );
  },

  /**
   * Has the items show so many other records, the first of which has the index. Tells of items that go and come.
   * Answers the items, or nothing when they have to be drawn.
   */
  reuseRows(this: TableView, records: readonly Model[], startIndex: number): ItemNode[] | null {
    const { all } = this;
    if (!records.length || all.getCount() !== records.length || !this.canReuseRows()) {
      return null;
    }
    const nodes: ItemNode[] = all.slice();
    this.fireItemMutationEvent('itemremove', linkedRecords(nodes), all.startIndex, nodes, this);
    if (this.destroyed || this.pass || nodes.some((node) => !node.parentNode)) {
      return null;
    }
    if (!this.rewriteItems(nodes, records, startIndex)) {
      this.leaveTabOrder(this.getNodeContainer().dom);
    }
    all.fill(nodes, startIndex);
    this.fireItemMutationEvent('itemadd', records, startIndex, nodes, this);
    return nodes;
  },

  /** Items for more records, made from one that is drawn, which takes half the time that markup takes. */
  copyItem(
    this: TableView,
    item: ItemNode,
    records: readonly Model[],
    startIndex: number,
  ): { fragment: DocumentFragment; children: ItemNode[] } {
    const fragment = document.createDocumentFragment();
    const children = records.map(() => item.cloneNode(true) as ItemNode);
    fragment.append(...children);
    if (!this.rewriteItems(children, records, startIndex)) {
      this.leaveTabOrder(fragment);
    }
    return { fragment, children };
  },

  /** Makes items those of other records. Answers whether all cells are texts. */
  rewriteItems(
    this: TableView,
    nodes: readonly ItemNode[],
    records: readonly Model[],
    startIndex: number,
  ): boolean {
    let isPlain = true;
    this.withOwnValues(() => {
      this.pass = this.beginPass();
      this.cellValues.cellRole = this.cellAriaRole;
      try {
        const patterns = this.getGridColumns().map((column, index) => this.getCellPattern(column, index));
        nodes.forEach((node, position) => {
          const record = records[position] as Model;
          this.rewriteItem(node, record, startIndex + position);
          isPlain = this.rewriteCells(node, record, startIndex + position, patterns) && isPlain;
        });
      } finally {
        this.pass = null;
      }
    });
    linkRecords(nodes, records);
    this.noteNodes(nodes);
    return isPlain;
  },

  rewriteItem(this: TableView, item: ItemNode, record: any, rowIndex: number): void {
    const isSelected = !this.panel?.disableSelection && !!this.pass?.selectionModel.isRowSelected?.(record);
    const row = (item as unknown as HTMLTableElement).rows[0] as HTMLElement;
    release(item);
    item.id = this.getRowId(record);
    item.setAttribute('data-recordId', String(record.internalId));
    this.writeIndex(item, rowIndex, row);
    let cls = this.itemCls;
    if (isSelected) {
      cls += ` ${this.selectedItemCls}`;
    }
    if (this.stripeRows && rowIndex % 2) {
      cls += ` ${this.altRowCls}`;
    }
    if (item.classList.contains(this.unseenItemCls)) {
      cls += ` ${this.unseenItemCls}`;
    }
    const own = tell(this.getRowClass, this, [record, rowIndex, null, this.dataSource]);
    setClass(item, cls);
    setClass(row, own ? `${own} w-grid-row` : 'w-grid-row');
    if (isSelected) {
      row.setAttribute('aria-selected', 'true');
    } else {
      row.removeAttribute('aria-selected');
    }
  },

  /** Answers whether all cells are texts. */
  rewriteCells(
    this: TableView,
    item: ItemNode,
    record: any,
    rowIndex: number,
    patterns: readonly CellPattern[],
  ): boolean {
    const { pass } = this;
    const row = (item as unknown as HTMLTableElement).rows[0] as HTMLElement;
    const hasMarks = record.dirty || pass?.selectsCells || pass?.position?.record?.id === record.id;
    const pieces: string[] = [];
    let isPlain = true;
    let cell = row.firstElementChild as HTMLElement;
    for (let index = 0; index < patterns.length; index++) {
      const pattern = patterns[index] as CellPattern;
      const text = pattern.isText && !hasMarks ? record.data[pattern.column.dataIndex as string] : null;
      if (text != null && text.length !== 0 && cell.className === pattern.cls) {
        const node = cell.firstChild?.firstChild as Text | null;
        if (node?.nodeType === 3 && !node.nextSibling) {
          node.data = text;
          cell = cell.nextSibling as HTMLElement;
          continue;
        }
      }
      pieces.length = 0;
      this.renderCell(pattern.column, record, rowIndex, rowIndex, index, pieces);
      const content = String(pieces.at(-2));
      const cls = readClass(pieces, pattern);
      if (cls === null || !isUsual(cell, pattern)) {
        cell = replaceCell(cell, pieces.join(''));
      } else {
        setClass(cell, cls);
        writeContent(cell.firstElementChild as HTMLElement, content);
      }
      isPlain &&= !content.includes('<');
      cell = cell.nextElementSibling as HTMLElement;
    }
    return isPlain;
  },

  getCellPattern(this: TableView, column: Column, index: number): CellPattern {
    const { opening, plainCls } = this.getCellPlan(this.pass as never, column, index);
    const innerStart = opening.indexOf('<div ');
    const attributes = opening.slice(classStart + plainCls.length, innerStart);
    const inner = opening.slice(innerStart);
    return {
      column,
      isText: !column.renderer && !column.updater,
      cls: plainCls,
      attributes,
      inner,
      // With the class and the width, which comes later.
      attributeCount: attributes.split('=').length + 1,
      innerCls: /class="(.*?)"/.exec(inner)?.[1],
      innerCount: inner.split('=').length - 1,
    };
  },
};

/** The classes of a cell from its markup; null when it has attributes of its own as well. */
function readClass(pieces: readonly string[], { cls, attributes, inner }: CellPattern): string | null {
  const [opening, innerOpening] = pieces as [string, string];
  if (pieces.length === 3) {
    return cls;
  }
  const end = opening.indexOf('"', classStart);
  return innerOpening === inner && opening.slice(end) === attributes ? opening.slice(classStart, end) : null;
}

/** Whether an element has nothing but what all cells of the column have. */
function isUsual(cell: HTMLElement, pattern: CellPattern): boolean {
  if (pattern.isText) {
    return cell.className === pattern.cls;
  }
  const content = cell.firstElementChild;
  return (
    cell.attributes.length === pattern.attributeCount &&
    cell.style.length === 1 &&
    content?.attributes.length === pattern.innerCount &&
    content.className === pattern.innerCls
  );
}

function replaceCell(cell: HTMLElement, markup: string): HTMLElement {
  const { width } = cell.style;
  const row = document.createElement('tr');
  row.innerHTML = markup;
  const fresh = row.firstElementChild as HTMLElement;
  fresh.style.width = width;
  cell.replaceWith(fresh);
  return fresh;
}

function writeContent(inner: HTMLElement, content: string): void {
  const node = inner.firstChild;
  if (hasMarkup.test(content)) {
    inner.innerHTML = content;
  } else if (node?.nodeType !== Node.TEXT_NODE || node.nextSibling) {
    inner.textContent = content;
  } else if ((node as Text).data !== content) {
    (node as Text).data = content;
  }
}

function setClass(node: HTMLElement, cls: string): void {
  if (node.className !== cls) {
    node.className = cls;
  }
}

/** Lets wrappers go that know the item by its former record. */
function release(item: ItemNode): void {
  const held = elementCache[item.id];
  if (held?.dom === item) {
    held.collect();
  } else {
    (item as RecordedNode)._dovaData = null;
  }
}
