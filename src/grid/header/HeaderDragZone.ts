import { ComponentManager } from '../../component/ComponentManager';
import { define } from '../../core/class/define';
import type { TargetInfo } from '../../dd/DragDrop';
import { type DragData, DragZone } from '../../dd/DragSource';
import type { DovaEvent } from '../../event/DovaEvent';
import type { Column } from '../column/Column';
import type { HeaderContainer } from './HeaderContainer';
import type { DropLocation } from './HeaderDropZone';

/** A header on its way, with what the strip below the pointer has found out. */
export interface HeaderDragData extends DragData {
  ddel: HTMLElement;
  header: Column;
  dropLocation?: DropLocation;
  /** Whether the header goes to the other half of a locked panel, and to which. */
  crossPanel?: boolean;
  isLock?: boolean;
  isUnlock?: boolean;
}

/** Columns move within a panel, and between its locked and its scrolling half. */
export const getHeaderGroup = (headerCt: HeaderContainer): string =>
  `header-dd-zone-${headerCt.up('[scrollerOwner]')?.id}`;

/** Drags column headers by their titles. */
export class HeaderDragZone extends DragZone {
  static {
    define(this, 'Dova.grid.header.DragZone', {
      colHeaderSelector: '.w-column-header',
      colInnerSelector: '.w-column-header-inner',
      proxyCls: 'w-grid-col-dd',
      autoGroup: true,
      disabled: false,
    });
  }

  declare headerCt: HeaderContainer;
  declare colHeaderSelector: string;
  declare colInnerSelector: string;
  declare proxyCls: string;
  declare disabled: boolean;

  constructor(headerCt: HeaderContainer) {
    super(headerCt);
  }

  override construct(headerCt: HeaderContainer): void {
    this.headerCt = headerCt;
    super.construct(headerCt.el, { ddGroup: getHeaderGroup(headerCt), scrollEl: headerCt.el });
  }

  protected override createProxy(): any {
    const proxy = super.createProxy() as any;
    proxy.el.addCls(this.proxyCls);
    return proxy;
  }

  enable(): void {
    this.disabled = false;
  }

  disable(): void {
    this.disabled = true;
  }

  /** The header that is pressed, a group's by its title. The edges are for resizing. */
  override getDragData(event: DovaEvent): HeaderDragData | false {
    const { headerCt, colHeaderSelector, colInnerSelector } = this;
    const node = event.getTarget(colHeaderSelector, headerCt.el);
    const header = node && (ComponentManager.fromElement(node) as Column);
    // Beside groups, headers are higher than their titles.
    const isOnTitle = header && (!header.isGroupHeader || event.getTarget(colInnerSelector, node));
    const isFree = isOnTitle && header.draggable && !headerCt.dragging;
    if (!isFree || header.isAtStartEdge(event) || header.isAtEndEdge(event)) {
      return false;
    }
    const ddel = document.createElement('div');
    ddel.setAttribute('role', 'presentation');
    ddel.innerHTML = header.text;
    return { ddel, header };
  }

  override onBeforeDrag(): boolean {
    return !this.headerCt.dragging && !this.disabled;
  }

  override onInitDrag(x: number, y: number): unknown {
    const { headerCt } = this;
    headerCt.dragging = true;
    headerCt.hideMenu();
    return super.onInitDrag(x, y);
  }

  override onDragDrop(event: DovaEvent | undefined, about: TargetInfo): void {
    this.headerCt.dragging = false;
    super.onDragDrop(event, about);
  }

  override afterRepair(): void {
    super.afterRepair();
    this.headerCt.dragging = false;
  }

  /** Where the header is by now: a drop is shown by the way there. */
  override getRepairXY(_event?: DovaEvent, data?: DragData | null): readonly number[] | false {
    const header = data?.header;
    return header && !header.destroyed ? header.getXY() : false;
  }
}
