import { ComponentManager } from '../../component/ComponentManager';
import { define } from '../../core/class/define';
import { destroy, resumeLayouts, suspendLayouts } from '../../core/lang';
import { DragDropManager } from '../../dd/DragDropManager';
import type { DragSource } from '../../dd/DragSource';
import { DropZone } from '../../dd/DropTarget';
import type { DovaElement } from '../../dom/DovaElement';
import { get, getBody } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';
import type { ColumnManager } from '../ColumnManager';
import type { Column } from '../column/Column';
import type { HeaderContainer } from './HeaderContainer';
import { getHeaderGroup, type HeaderDragData } from './HeaderDragZone';
import { focusByPointer } from './headerInput';

/** A place beside a header. */
export interface DropLocation {
  pos: 'before' | 'after';
  header: Column;
  node: HTMLElement;
}

/** Takes headers at new places in the strip. Two arrows show where. */
export class HeaderDropZone extends DropZone {
  static {
    define(this, 'Dova.grid.header.DropZone', {
      colHeaderCls: 'w-column-header',
      topIndicatorCls: 'w-col-move-top',
      bottomIndicatorCls: 'w-col-move-bottom',
      autoGroup: true,
      valid: false,
    });
  }

  declare headerCt: HeaderContainer;
  declare colHeaderCls: string;
  declare topIndicatorCls: string;
  declare bottomIndicatorCls: string;
  declare topIndicator: DovaElement | null;
  declare bottomIndicator: DovaElement | null;
  /** Half the width of an arrow. */
  declare indicatorXOffset: number;
  /** Whether a header can be dropped where it is now. */
  declare valid: boolean;
  declare lastTargetHeader: Column | null;
  declare lastDropPos: DropLocation['pos'] | null;
  /** Where the header was then: the strip may have scrolled. */
  declare private lastX: number;

  constructor(headerCt: HeaderContainer) {
    super(headerCt);
  }

  override construct(headerCt: HeaderContainer): void {
    this.headerCt = headerCt;
    super.construct(headerCt.el, { ddGroup: getHeaderGroup(headerCt) });
  }

  override getTargetFromEvent(event: DovaEvent): HTMLElement | null {
    return event.getTarget(`.${this.colHeaderCls}`, this.headerCt.el);
  }

  getLocation(event: DovaEvent, node: HTMLElement): DropLocation {
    const { left, right } = get(node).getRegion();
    return {
      pos: right - event.getXY()[0] <= (right - left) / 2 ? 'after' : 'before',
      header: ComponentManager.fromElement(node) as Column,
      node,
    };
  }

  // ---- On the way

  override onNodeOver(
    node: HTMLElement,
    _source: DragSource,
    event: DovaEvent,
    data: HeaderDragData,
  ): string | undefined {
    const target = ComponentManager.fromElement(node) as Column;
    if (target !== data.header && this.isAllowed(target, data)) {
      this.positionIndicator(data, node, event);
    } else {
      this.invalidateDrop();
    }
    return this.valid ? this.dropAllowed : this.dropNotAllowed;
  }

  /** Whether a header may stand beside another one at all. Notes in the data when that is in the other half. */
  private isAllowed(target: Column, data: HeaderDragData): boolean {
    const { header } = data;
    const [source, owner] = [header.ownerCt, target.ownerCt];
    data.crossPanel = false;
    data.isLock = false;
    data.isUnlock = false;
    if (source === owner) {
      return true;
    }
    if (source.sealed || owner.sealed) {
      return false;
    }
    const [from, to] = [header.up('tablepanel'), target.up('tablepanel')];
    if (from !== to) {
      data.crossPanel = true;
      data.isLock = !!to.isLocked && !from.isLocked;
      data.isUnlock = !to.isLocked && !!from.isLocked;
    }
    return !(data.isUnlock && header.lockable === false) && !(data.isLock && !header.isLockable());
  }

  positionIndicator(data: HeaderDragData, node: HTMLElement, event: DovaEvent): void {
    const location = this.getLocation(event, node);
    const { pos, header: target } = location;
    const x = target.getX();
    if (target === this.lastTargetHeader && pos === this.lastDropPos && x === this.lastX) {
      return;
    }
    this.lastTargetHeader = target;
    this.lastDropPos = pos;
    this.lastX = x;
    data.dropLocation = location;
    if (!this.isNewPlace(data.header, location)) {
      this.invalidateDrop();
      return;
    }
    for (const other of DragDropManager.getRelated(this) as any[]) {
      if (other !== this) {
        other.invalidateDrop?.();
      }
    }
    this.valid = true;
    this.showIndicators(target.el, pos === 'after');
  }

  /** Whether a header would change its place, and may. */
  private isNewPlace(header: Column, { pos, header: target }: DropLocation): boolean {
    const isBefore = pos === 'before';
    if (isBefore && !target.draggable && target.getIndex() === 0) {
      // What can't be moved away stays the first.
      return false;
    }
    const isThere = isBefore
      ? header.nextSibling(':not([hidden])') === target
      : header.previousSibling(':not([hidden])') === target;
    return !isThere && !target.isDescendantOf(header);
  }

  private showIndicators(target: DovaElement, isAfter: boolean): void {
    const [top, bottom] = [this.getTopIndicator(), this.getBottomIndicator()];
    top.setStyle('display', 'block');
    bottom.setStyle('display', 'block');
    this.indicatorXOffset = Math.floor((top.dom.offsetWidth + 1) / 2);
    const { left, right } = this.headerCt.el.getRegion();
    const side = isAfter ? 'r' : 'l';
    for (const [indicator, position] of [
      [top, `bc-t${side}`],
      [bottom, `tc-b${side}`],
    ] as const) {
      const [x, y] = indicator.getAlignToXY(target, position);
      const within = Math.max(left, Math.min(x + this.indicatorXOffset, right));
      indicator.setXY([within - this.indicatorXOffset, y]);
    }
  }

  getTopIndicator(): DovaElement {
    this.topIndicator ??= makeIndicator(this.topIndicatorCls);
    return this.topIndicator;
  }

  getBottomIndicator(): DovaElement {
    this.bottomIndicator ??= makeIndicator(this.bottomIndicatorCls);
    return this.bottomIndicator;
  }

  override onNodeOut(): void {
    this.hideIndicators();
  }

  invalidateDrop(): void {
    this.valid = false;
    this.hideIndicators();
  }

  hideIndicators(): void {
    this.topIndicator?.setStyle('display', 'none');
    this.bottomIndicator?.setStyle('display', 'none');
    this.lastTargetHeader = null;
    this.lastDropPos = null;
  }

  // ---- The drop

  /** Answers nothing: the note beside the pointer goes to the header's new place, as it does for one that stays. */
  override onNodeDrop(
    _node: HTMLElement,
    _source: DragSource,
    _event: DovaEvent,
    data: HeaderDragData,
  ): undefined {
    const { header, dropLocation, isLock, isUnlock } = data;
    const isValid = this.valid && !header.destroyed;
    this.headerCt.blockNextEvent();
    this.invalidateDrop();
    if (!isValid || !dropLocation) {
      return;
    }
    if (isLock || isUnlock) {
      const { pos, header: target } = dropLocation;
      const { ownerCt } = target;
      const index = ownerCt.items.indexOf(target) + (pos === 'after' ? 1 : 0);
      header.ownerCt.up('[scrollerOwner]')[isLock ? 'lock' : 'unlock'](header, index, ownerCt);
    } else {
      this.moveHeader(data, dropLocation);
    }
  }

  private moveHeader({ header, crossPanel }: HeaderDragData, { pos, header: target }: DropLocation): void {
    const isAfter = pos === 'after';
    const { grid } = this.headerCt;
    const visible = this.headerCt.visibleColumnManager as ColumnManager;
    const { ownerCt: source } = header;
    const { ownerCt: owner } = target;
    const root = source.getRootHeaderCt();
    const count = header.isGroupHeader ? header.getVisibleGridColumns().length : 1;
    const from = visible.getHeaderIndex(header);
    let to = visible.getHeaderIndex(this.getNestedHeader(target, isAfter)) + (isAfter ? 1 : 0);
    if (to > from) {
      // A block is told of by its first column.
      to -= count - 1;
    }
    const width = header.getWidth();
    const active = document.activeElement as HTMLElement;
    const hasFocus = header.el.dom.contains(active);
    suspendLayouts();
    try {
      root.isDDMoveInGrid = !crossPanel;
      try {
        if (header.isGroupHeader && target.isGroupHeader) {
          header.setNestedParent(target);
        }
        owner[isAfter ? 'moveAfter' : 'moveBefore'](header, target);
        root.onHeaderMoved(header, count, from, to);
      } finally {
        root.isDDMoveInGrid = false;
      }
      keepWidth(header, !!source.isGroupHeader, !!owner.isGroupHeader, width);
    } finally {
      resumeLayouts(true);
    }
    if (grid?.floated) {
      grid.updateLayout();
    }
    if (hasFocus && document.activeElement !== active) {
      // Elements that go from group to group lose it.
      focusByPointer(active);
    }
  }

  /** The outermost visible leaf column of a group, at its end or at its start. */
  getNestedHeader(header: Column, wantsLast?: boolean): Column {
    const items: Column[] = header.isGroupHeader
      ? header.items.items.filter((each: Column) => !each.hidden)
      : [];
    const next = items.at(wantsLast ? -1 : 0);
    return next ? this.getNestedHeader(next, wantsLast) : header;
  }

  override destroy(): void {
    destroy(this.topIndicator, this.bottomIndicator);
    this.topIndicator = null;
    this.bottomIndicator = null;
    super.destroy();
  }
}

const makeIndicator = (cls: string): DovaElement =>
  getBody().createChild({ role: 'presentation', cls, html: '&#160;' });

/** Shares of the width are those of columns outside of groups: a header that joins one keeps the width it has. */
function keepWidth(header: any, wasInGroup: boolean, isInGroup: boolean, width: number): void {
  if (isInGroup && !wasInGroup) {
    header.savedFlex = header.flex;
    header.setWidth(width);
  } else if (!wasInGroup && header.savedFlex) {
    header.flex = header.savedFlex;
    header.savedFlex = null;
    header.setWidth(null);
  }
}
