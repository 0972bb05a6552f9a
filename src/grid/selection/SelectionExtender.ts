import { define } from '../../core/class/define';
import { destroy } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import { type RunnableTask, TaskManager } from '../../core/TaskRunner';
import { DragTracker, type DragTrackerOptions } from '../../dd/DragTracker';
import type { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import type { CellContext } from '../CellContext';
import type { TableView } from '../view/TableView';
import { type Area, type Box, boxBetween, type Extension, findArea, scrollStep } from './extension';
import type { SpreadsheetModel } from './SpreadsheetModel';

export interface SelectionExtenderOptions extends DragTrackerOptions {
  /** What can be extended: 1 columns, 2 rows, 3 both. */
  axes: number;
  /** The view of the outermost grid. */
  view: TableView;
}

/** The edge of the mask that touches the selection has no line. */
const sideClasses = ['top', 'bottom', 'left', 'right'].map((side) => `w-ssm-extender-mask-${side}`);

/**
 * The handle at the lower right corner of a selection. Dragging it marks an area beside the selection, which takes the
 * area in when the handle is let go.
 */
export class SelectionExtender extends DragTracker {
  static {
    define(this, 'Dova.grid.selection.SelectionExtender', { axes: 0 });
  }

  declare axes: number;
  declare view: TableView;
  /** The area that can be seen while the handle is dragged. */
  declare mask: DovaElement;
  /** The corners of the selection. */
  declare firstPos?: CellContext | null;
  declare lastPos?: CellContext | null;
  /** The cell under the pointer. */
  declare lastOverCell?: HTMLElement | null;
  declare extensionDescriptor?: Extension | null;
  declare scrollBy?: readonly [x: number, y: number];
  declare scrollTask?: RunnableTask | null;
  declare viewListeners?: ListenerHandle | null;
  declare gridListeners?: ListenerHandle | null;

  constructor(options: Partial<SelectionExtenderOptions>) {
    super(options);
  }

  override construct(options: Partial<SelectionExtenderOptions>): void {
    super.construct(options);
    if (this.view.rendered) {
      this.initSelectionExtender();
    } else {
      this.mon(this.view, 'render', this.initSelectionExtender, this, { single: true });
    }
  }

  initSelectionExtender(): void {
    const { view } = this;
    const { ownerGrid } = view;
    const make = (parent: DovaElement, cls: string) => {
      const element = parent.createChild({ cls, role: 'presentation', style: 'display:none' });
      element.skipGarbageCollection = true;
      return element;
    };
    this.handle = make(ownerGrid.body, 'w-ssm-extender-drag-handle');
    this.mask = make(view.el, 'w-ssm-extender-mask');
    this.initEl(view.el);
    this.mon(this.handle, 'contextmenu', (event: DovaEvent) => event.stopEvent());
    const common = { scope: this, destroyable: true };
    this.viewListeners = view.on({ scroll: this.onViewScroll, resize: this.alignHandle, ...common });
    this.gridListeners = ownerGrid.on({ columnresize: this.alignHandle, ...common });
    if (ownerGrid.lockable) {
      // Its halves tell of scrolling sideways only.
      this.mon(view.getScrollable(), 'scroll', this.onViewScroll, this);
    }
    this.alignHandle();
  }

  private getAxes(): { x: boolean; y: boolean } {
    return { x: (this.axes & 1) > 0, y: (this.axes & 2) > 0 };
  }

  // ---- The handle

  /** Takes the corners of the selection, nothing if it isn't one block. */
  setHandle(first?: CellContext | null, last?: CellContext | null): void {
    this.firstPos = first ?? null;
    this.lastPos = last ?? null;
    this.alignHandle();
  }

  /** Puts the handle on the corner, if that can be seen. */
  alignHandle(): void {
    if (!this.mask) {
      return;
    }
    const { firstPos, lastPos, handle, view } = this;
    // Other columns may have taken the places of those that were selected.
    const isThere = !!firstPos && !!lastPos?.column.getView();
    const cell: HTMLElement | false = isThere && (lastPos as CellContext).getCell(true);
    const corner = cell && findCorner(cell, this.getVisibleBox(lastPos as CellContext), this.hasWholeRows());
    if (!corner) {
      this.disable();
      return;
    }
    this.enable();
    const body = view.ownerGrid.body.dom as HTMLElement;
    const { left, top } = body.getBoundingClientRect();
    const { offsetWidth, offsetHeight } = handle.dom as HTMLElement;
    const place = (at: number, size: number, room: number) => Math.min(at - Math.ceil(size / 2), room - size);
    handle.setStyle({
      left: `${place(corner.x - left - body.clientLeft, offsetWidth, body.clientWidth)}px`,
      top: `${place(corner.y - top - body.clientTop, offsetHeight, body.clientHeight)}px`,
    });
  }

  /** Rows go on beyond the edge of the view, where everybody knows that they do. */
  private hasWholeRows(): boolean {
    const { view, firstPos, lastPos } = this;
    const columns = view.getVisibleColumnManager().getColumns();
    return firstPos?.colIdx === 0 && lastPos?.colIdx === columns.length - 1;
  }

  /** What can be seen of the view around a cell. The halves of a locked grid are higher than that. */
  private getVisibleBox({ column }: CellContext): Box {
    const outer = getInnerBox(this.view.el.dom);
    const inner = getInnerBox((column.getView() as TableView).el.dom);
    return {
      left: Math.max(outer.left, inner.left),
      top: Math.max(outer.top, inner.top),
      right: Math.min(outer.right, inner.right),
      bottom: Math.min(outer.bottom, inner.bottom),
    };
  }

  override enable(): void {
    super.enable();
    this.handle?.setDisplayed(true);
  }

  override disable(): void {
    super.disable();
    this.handle?.setDisplayed(false);
    this.mask?.setDisplayed(false);
  }

  onViewScroll(): void {
    if (!this.active) {
      this.alignHandle();
      return;
    }
    // The corner that it stood on goes away while it is being pulled.
    this.handle.setDisplayed(false);
    if (this.lastOverCell) {
      this.syncMaskOnCell(this.lastOverCell);
    }
  }

  // ---- Dragging it

  override onDrag(): void {
    const { view, lastXY } = this;
    const element: HTMLElement = view.el.dom;
    const target = this.findTarget();
    if (!element.contains(target)) {
      this.stopScrolling();
      return;
    }
    const { left, top, right, bottom } = getInnerBox(element);
    const page = {
      left: left + scrollX,
      top: top + scrollY,
      right: right + scrollX,
      bottom: bottom + scrollY,
    };
    this.scrollBy = scrollStep(lastXY, page, this.getAxes());
    if (this.scrollBy.some(Boolean)) {
      this.scrollTask ??= TaskManager.start({
        run: this.doAutoScroll,
        scope: this,
        interval: 10,
        fireIdleEvent: false,
      }) as RunnableTask;
    } else {
      this.stopScrolling();
    }
    this.moveTo(target);
  }

  /** What lies below the pointer. All events of a finger go to where it went down. */
  private findTarget(): Element | null {
    const [x, y] = this.lastXY;
    return document.elementFromPoint(x - scrollX, y - scrollY);
  }

  doAutoScroll(): void {
    if (this.scrollBy) {
      this.view.scrollBy(...this.scrollBy);
      this.moveTo(this.findTarget());
    }
  }

  private stopScrolling(): void {
    if (this.scrollTask) {
      TaskManager.stop(this.scrollTask);
      this.scrollTask = null;
    }
  }

  private moveTo(target: Element | null): void {
    const cell = target?.closest<HTMLElement>(this.view.cellSelector);
    if (cell && cell !== this.lastOverCell) {
      this.lastOverCell = cell;
      this.syncMaskOnCell(cell);
    }
  }

  /** Proposes the area up to a cell, and shows it. */
  syncMaskOnCell(cell: HTMLElement): void {
    const { view, mask, firstPos, lastPos } = this;
    const { ownerGrid } = view;
    const column = view.getHeaderByCell(cell);
    const record = column ? column.getView().getRecord(cell) : null;
    if (!record || !firstPos || !lastPos) {
      return;
    }
    const rows = [firstPos.rowIdx, lastPos.rowIdx] as [number, number];
    const columns = [firstPos.colIdx, lastPos.colIdx] as [number, number];
    const row = view.dataSource.indexOf(record);
    const columnIndex = ownerGrid.getVisibleColumnManager().getHeaderIndex(column);
    const area = row < 0 ? null : findArea({ rows, columns }, row, columnIndex, this.getAxes());
    const extension = area && this.describe(area);
    this.extensionDescriptor = extension;
    if (ownerGrid.hasListeners.selectionextenderdrag) {
      const selection = (view.getSelectionModel() as SpreadsheetModel).getSelected();
      ownerGrid.fireEvent('selectionextenderdrag', ownerGrid, selection, extension);
      if (this.destroyed) {
        return;
      }
    }
    const block = area && this.getBlockBox(rows, columns);
    mask.setDisplayed(!!block);
    if (extension && block) {
      mask.replaceCls(sideClasses, `w-ssm-extender-mask-${area.side}`);
      const box = boxBetween(area.side, block, cell.getBoundingClientRect());
      // What has scrolled away lies below the other half of a locked grid.
      const left = Math.max(box.left, this.getVisibleBox(extension.start).left);
      const right = Math.min(box.right, this.getVisibleBox(extension.end).right);
      this.placeMask({ ...box, left, right: Math.max(left, right) });
    }
  }

  private describe({ type, count, rows, columns }: Area): Extension {
    const { firstPos, lastXY } = this;
    const at = (row: number, column: number) => (firstPos as CellContext).clone().setPosition(row, column);
    return {
      type,
      start: at(rows[0], columns[0]),
      end: at(rows[1], columns[1]),
      [type]: count,
      mousePosition: [...lastXY],
    };
  }

  /** The box around the selection, as far as it is drawn. */
  private getBlockBox([first, last]: [number, number], columns: [number, number]): Box | null {
    const { view, firstPos } = this;
    const { startIndex, endIndex } = ((firstPos as CellContext).column.getView() as TableView).all;
    const rows = [first, last].map((row) => Math.max(startIndex, Math.min(row, endIndex)));
    const [start, end] = rows.map((row, index) =>
      view.getCellByPosition((firstPos as CellContext).clone().setPosition(row, columns[index]), true),
    );
    if (!start || !end) {
      return null;
    }
    const { left, top } = start.getBoundingClientRect();
    const { right, bottom } = end.getBoundingClientRect();
    return { left, top, right, bottom };
  }

  private placeMask({ left, top, right, bottom }: Box): void {
    const element: HTMLElement = this.view.el.dom;
    const box = element.getBoundingClientRect();
    this.mask.setStyle({
      left: `${left - box.left - element.clientLeft + element.scrollLeft}px`,
      top: `${top - box.top - element.clientTop + element.scrollTop}px`,
      width: `${right - left}px`,
      height: `${bottom - top}px`,
    });
  }

  override onEnd(): void {
    const { extensionDescriptor } = this;
    this.forgetDrag();
    if (extensionDescriptor) {
      this.disable();
      (this.view.getSelectionModel() as SpreadsheetModel).extendSelection(extensionDescriptor);
    }
  }

  override onCancel(): void {
    this.forgetDrag();
    this.mask?.setDisplayed(false);
    this.alignHandle();
  }

  private forgetDrag(): void {
    this.stopScrolling();
    this.extensionDescriptor = null;
    this.lastOverCell = null;
  }

  override destroy(): void {
    if (!this.destroyed) {
      const { handle, mask } = this;
      this.forgetDrag();
      this.firstPos = this.lastPos = null;
      destroy(this.viewListeners, this.gridListeners);
      super.destroy();
      destroy(handle, mask);
    }
  }
}

/** An element's box without border and scroll bars. */
function getInnerBox(element: HTMLElement): Box {
  const { left, top } = element.getBoundingClientRect();
  const [x, y] = [left + element.clientLeft, top + element.clientTop];
  return { left: x, top: y, right: x + element.clientWidth, bottom: y + element.clientHeight };
}

/** The lower right corner of a cell, null when it can't be seen. That of a whole row is at the edge then. */
function findCorner(cell: HTMLElement, box: Box, isRow: boolean): { x: number; y: number } | null {
  const { right, bottom: y } = cell.getBoundingClientRect();
  const x = isRow ? Math.min(right, box.right) : right;
  // Layouts in parts of pixels leave corners just outside.
  const isInside = x > box.left && x <= box.right + 1 && y > box.top && y <= box.bottom + 1;
  return isInside ? { x, y } : null;
}
