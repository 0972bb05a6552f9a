import { ComponentManager } from '../../component/ComponentManager';
import { Plugin } from '../../component/Plugin';
import { ClassManager } from '../../core/class/ClassManager';
import { define } from '../../core/class/define';
import { batchLayouts, destroy } from '../../core/lang';
import { DragTracker } from '../../dd/DragTracker';
import type { DovaElement } from '../../dom/DovaElement';
import { getBody } from '../../dom/lookups';
import type { Region } from '../../dom/Region';
import type { DovaEvent } from '../../event/DovaEvent';
import type { ColumnManager } from '../ColumnManager';
import type { Column } from '../column/Column';
import type { HeaderContainer } from '../header/HeaderContainer';
import type { TablePanel } from '../panel/TablePanel';

/** A column as it was when the drag began. */
interface Former {
  column: Column;
  flex: Column['flex'];
  width: Column['width'];
}

export interface HeaderResizer {
  /** Whether the column follows the pointer. By default a line does, and the column when the pointer is let go. */
  getDynamic(): boolean;
  setDynamic(dynamic: boolean): this;
}

/** Resizes columns by the edges of their headers. */
export class HeaderResizer extends Plugin {
  static {
    define(this, 'Dova.grid.plugin.HeaderResizer', {
      alias: 'plugin.gridheaderresizer',
      config: { dynamic: false },
      colHeaderCls: 'w-column-header',
      minColWidth: 40,
      maxColWidth: 1000,
      eResizeCursor: 'col-resize',
    });
  }

  declare colHeaderCls: string;
  /** Limits of what a drag can make of a column. */
  declare minColWidth: number;
  declare maxColWidth: number;
  declare eResizeCursor: string;
  declare headerCt: HeaderContainer | null;
  /** The outermost panel, which shows the lines. */
  declare ownerGrid: TablePanel;
  declare markerOwner: TablePanel;
  declare tracker?: DragTracker | null;
  /** The column that a press would resize. */
  declare activeHd: Column | null;
  /** The column that is being resized. */
  declare dragHd: Column | null;
  /** From the pointer to the edge that it has caught. */
  declare xDelta: number;
  declare origWidth: number;
  /** What stood at the panel's element before the lines were shown. */
  declare gridOverflowSetting?: string | null;
  /** The header with the cursor. */
  declare private cursorHd: Column | null;
  /** The column that gives or takes the width, where all fill the panel together. */
  declare private nextHd: Column | null;
  declare private nextWidth: number;
  declare private former: Former[];
  /** Lies over the page during a drag, so that the cursor stays and nothing else takes notice of the pointer. */
  declare private overlay: DovaElement | null | undefined;
  /** How far the pointer was when the columns were last resized. */
  declare private doneOffset: number;

  override init(headerCt: HeaderContainer): void {
    this.headerCt = headerCt;
    if (!this.minColWidth) {
      const { minWidth } = ClassManager.get('Dova.grid.column.Column').prototype;
      (this.self as typeof HeaderResizer).prototype.minColWidth = minWidth ?? 0;
    }
    headerCt.on('render', this.afterHeaderRender, this, { single: true });
  }

  afterHeaderRender(): void {
    const headerCt = this.headerCt as HeaderContainer;
    const { el } = headerCt;
    const grid = headerCt.up('tablepanel');
    if (!grid) {
      return;
    }
    this.ownerGrid = grid.ownerGrid;
    this.markerOwner = grid.ownerGrid;
    headerCt.mon(el, 'mousemove', this.onHeaderCtMouseMove, this);
    this.tracker = new DragTracker({
      el,
      disabled: this.disabled,
      tolerance: 3,
      autoStart: 300,
      cancelOnEsc: true,
      onBeforeStart: this.onBeforeStart.bind(this),
      onStart: this.onStart.bind(this),
      onDrag: this.onDrag.bind(this),
      onEnd: this.onEnd.bind(this),
      onCancel: this.onCancel.bind(this),
    });
    headerCt.setTouchAction({ panX: false });
  }

  override enable(): void {
    super.enable();
    this.tracker?.enable();
  }

  override disable(): void {
    super.disable();
    this.tracker?.disable();
  }

  // ---- Hovering

  onHeaderCtMouseMove(event: DovaEvent): void {
    if (this.headerCt?.dragging || this.disabled) {
      this.activeHd = null;
      this.showCursor(null);
    } else if (event.pointerType !== 'touch') {
      this.findActiveHeader(event);
    }
  }

  /** Finds the column whose end the pointer is at, and shows by the cursor that there is one. */
  findActiveHeader(event: DovaEvent): Column | null {
    const node = event.getTarget(`.${this.colHeaderCls}`, this.headerCt?.el);
    const hovered = node ? (ComponentManager.fromElement(node) as Column) : null;
    const column = hovered && this.findColumnAt(hovered, event);
    this.activeHd = column && !column.fixed && column.resizable !== false ? column : null;
    this.showCursor(this.activeHd && hovered);
    return this.activeHd;
  }

  private findColumnAt(hovered: Column, event: DovaEvent): Column | null | undefined {
    const { forceFit, visibleColumnManager } = this.headerCt as HeaderContainer;
    const visible = visibleColumnManager as ColumnManager;
    if (hovered.isAtEndEdge(event)) {
      if (forceFit && visible.getColumns().length === 1) {
        return null;
      }
      return hovered.isGroupHeader ? hovered.getVisibleGridColumns().at(-1) : hovered;
    }
    return hovered.isAtStartEdge(event) ? visible.getPreviousSibling(hovered) : null;
  }

  private showCursor(column: Column | null): void {
    const { cursorHd } = this;
    if (column !== (cursorHd ?? null)) {
      this.cursorHd = column;
      if (!cursorHd?.destroyed) {
        cursorHd?.el.setStyle('cursor', '');
      }
      column?.el.setStyle('cursor', this.eResizeCursor);
    }
  }

  // ---- The drag

  onBeforeStart(event: DovaEvent): boolean {
    const headerCt = this.headerCt as HeaderContainer;
    const column = headerCt.dragging ? null : this.findActiveHeader(event);
    this.dragHd = column;
    if (!column) {
      headerCt.dragging = false;
      return false;
    }
    event.claimGesture();
    this.origWidth = column.getWidth();
    this.xDelta = column.getX() + this.origWidth - event.getXY()[0];
    this.nextHd = headerCt.forceFit ? this.findNextHeader(column) : null;
    this.nextWidth = this.nextHd?.getWidth() ?? 0;
    (this.tracker as DragTracker).constrainTo = this.getConstrainRegion();
    return true;
  }

  /** The next column that can be resized in place of the dragged one. */
  private findNextHeader(column: Column): Column | null {
    const columns = this.headerCt?.getVisibleGridColumns() ?? [];
    const isNext = (each: Column) => !each.fixed && each.resizable !== false && this.headerInSameGrid(each);
    return columns.slice(columns.indexOf(column) + 1).find(isNext) ?? null;
  }

  /** Where the pointer may go, so that the edge stays within the column's limits. */
  getConstrainRegion(): Region {
    const { minColWidth, origWidth, nextHd, xDelta } = this;
    const headerCt = this.headerCt as HeaderContainer;
    const column = this.dragHd as Column;
    let most = this.maxColWidth;
    if (nextHd) {
      most = origWidth + this.nextWidth - Math.max(minColWidth, nextHd.minWidth ?? 0);
    } else if (this.ownerGrid.getSizeModel().width.shrinkWrap) {
      most = headerCt.getWidth() - headerCt.getVisibleGridColumns().length * minColWidth;
    }
    // One beyond its limits stays as it is, until it is dragged towards them.
    const least = Math.min(Math.max(minColWidth, column.minWidth ?? 0), origWidth);
    most = Math.max(Math.min(most, column.maxWidth ?? most), origWidth);
    const region = column.el.getRegion();
    return this.adjustConstrainRegion(region, 0, most - origWidth - xDelta, 0, least - xDelta);
  }

  adjustConstrainRegion(region: Region, top: number, right: number, bottom: number, left: number): Region {
    return region.adjust(top, right, bottom, left);
  }

  headerInSameGrid(column: Column): boolean {
    return !!this.dragHd && column.isDescendantOf(this.dragHd.up('tablepanel'));
  }

  onStart(): void {
    const headerCt = this.headerCt as HeaderContainer;
    headerCt.dragging = true;
    this.doneOffset = 0;
    // Where they fill the panel together, all get new shares.
    this.former = headerCt
      .getVisibleGridColumns()
      .map((column) => ({ column, flex: column.flex, width: column.width }));
    const overlay: DovaElement = getBody().createChild({ role: 'presentation', cls: 'w-resizable-overlay' });
    overlay.setStyle({ position: 'fixed', inset: '0', cursor: this.eResizeCursor });
    this.overlay = overlay;
    if (!this.getDynamic()) {
      this.showMarkers();
    }
  }

  onDrag(): void {
    if (this.getDynamic()) {
      this.doResize();
    } else {
      const { markerOwner } = this;
      this.setMarkerX(this.getMovingMarker(markerOwner), this.calculateDragX(markerOwner));
    }
  }

  onEnd(event: DovaEvent): void {
    const headerCt = this.headerCt as HeaderContainer;
    headerCt.dragging = false;
    this.hideMarkers();
    try {
      this.doResize();
    } finally {
      this.dragHd = null;
      if (event.pointerType === 'touch') {
        this.activeHd = null;
      }
      this.showCursor(this.activeHd);
      // Letting the pointer go is a click on what lies below it.
      headerCt.blockNextEvent();
    }
  }

  /** A press that became no drag, or one that was called off. */
  onCancel(): void {
    const { headerCt, doneOffset, former } = this;
    this.hideMarkers();
    if (headerCt && !headerCt.destroying && headerCt.dragging && doneOffset) {
      batchLayouts(() => {
        for (const { column, flex, width } of former) {
          column.flex = flex;
          column.setWidth(width);
        }
      });
    }
    this.dragHd = null;
    this.activeHd = null;
    if (headerCt) {
      headerCt.dragging = false;
    }
  }

  /** Gives the column the width that the pointer stands for. */
  doResize(): void {
    const { tracker, dragHd, nextHd, nextWidth } = this;
    const [offset] = (tracker as DragTracker).getOffset('point');
    if (!dragHd || dragHd.destroyed || offset === this.doneOffset) {
      return;
    }
    this.doneOffset = offset;
    batchLayouts(() => {
      this.adjustColumnWidth(offset);
      if (nextHd && !nextHd.destroyed) {
        nextHd.setWidth(nextWidth - offset);
      }
    });
  }

  adjustColumnWidth(delta: number): void {
    (this.dragHd as Column).setWidth(this.origWidth + delta);
  }

  // ---- The lines at both edges of the column

  private showMarkers(): void {
    const { markerOwner, eResizeCursor, ownerGrid } = this;
    const headerCt = this.headerCt as HeaderContainer;
    if (ownerGrid.frame && ownerGrid.resizable) {
      // The handles at its edges let the panel show what lies outside of it.
      const { style } = ownerGrid.el.dom;
      this.gridOverflowSetting = style.overflow;
      style.overflow = 'hidden';
    }
    const top = headerCt.getY();
    const { bottom } = headerCt.up('tablepanel').body.getRegion();
    const style = {
      cursor: eResizeCursor,
      top: `${top - markerOwner.getY() - markerOwner.el.getBorderWidth('t')}px`,
      height: `${bottom - top}px`,
    };
    const left = this.getLeftMarkerX(markerOwner);
    const [first, second] = [markerOwner.getLhsMarker(), this.getMovingMarker(markerOwner)];
    first.setStyle(style);
    second.setStyle(style);
    this.setMarkerX(first, left);
    this.setMarkerX(second, left + this.origWidth);
  }

  private hideMarkers(): void {
    const { markerOwner, gridOverflowSetting, overlay } = this;
    overlay?.destroy();
    this.overlay = null;
    if (!markerOwner || markerOwner.destroying || markerOwner.destroyed) {
      return;
    }
    if (gridOverflowSetting != null) {
      this.ownerGrid.el.dom.style.overflow = gridOverflowSetting;
      this.gridOverflowSetting = null;
    }
    for (const marker of [markerOwner.lhsMarker, markerOwner.rhsMarker]) {
      if (marker) {
        this.setMarkerX(marker, -9999);
      }
    }
  }

  getMovingMarker(markerOwner: TablePanel): DovaElement {
    return markerOwner.getRhsMarker();
  }

  setMarkerX(marker: DovaElement, x: number): void {
    marker.setStyle('left', `${x}px`);
  }

  getLeftMarkerX(markerOwner: TablePanel): number {
    return this.toMarkerX(markerOwner, (this.dragHd as Column).getX());
  }

  /** Where the column's edge would be now. */
  calculateDragX(markerOwner: TablePanel): number {
    return this.toMarkerX(markerOwner, (this.tracker as DragTracker).getXY('point')[0] + this.xDelta);
  }

  /** The place of a line on the pixel in front of an edge. */
  private toMarkerX(markerOwner: TablePanel, edge: number): number {
    return edge - markerOwner.getX() - markerOwner.el.getBorderWidth('l') - 1;
  }

  override destroy(): void {
    const { headerCt } = this;
    destroy(this.tracker);
    this.tracker = null;
    headerCt?.un('render', this.afterHeaderRender, this);
    this.headerCt = null;
    super.destroy();
  }
}
