import type { Component } from '../component/Component';
import { define } from '../core/class/define';
import { DragTracker } from '../dd/DragTracker';
import type { DovaElement } from '../dom/DovaElement';
import { maskIframes, unmaskIframes } from '../dom/elementMask';
import { getBody } from '../dom/lookups';
import { pageSize } from '../dom/pageSize';
import { type BoxLike, Region } from '../dom/Region';
import type { DovaEvent } from '../event/DovaEvent';
import { keyCodes } from '../event/keyCodes';
import { limitOf, type Splitter } from './Splitter';

/** Keys move a splitter by so many pixels at first, and after so many milliseconds by so many. */
const keySteps = { first: 1, last: 4, duration: 2000 };

/** Drags a splitter, and resizes its neighbours when it is let go. */
export class SplitterTracker extends DragTracker {
  static {
    define(this, 'Dova.resizer.SplitterTracker', { overlayCls: 'w-resizable-overlay', cancelOnEsc: true });
  }

  declare splitter: Splitter;
  declare overlayCls: string;
  /** The neighbours' boxes at the press. */
  declare prevBox: BoxLike;
  declare nextBox: BoxLike;
  /** Whether the last press has become a drag, also one that was called off. */
  declare isPull: boolean;
  declare private neighborsAtPress: [previous: Component, next: Component];
  /** Covers the page during a drag. */
  declare overlay?: DovaElement | null;
  declare lastKeyDownXY?: [number, number];
  declare private keysSince: number;

  getSplitter(): Splitter {
    return this.splitter;
  }

  /** The neighbours in sight. Splitters of hidden ones may stand between. */
  getPrevCmp(): any {
    return this.splitter.previousSibling(':not([hidden]):not([isSplitter])');
  }

  getNextCmp(): any {
    return this.splitter.nextSibling(':not([hidden]):not([isSplitter])');
  }

  // ---- The gesture

  override onBeforeStart(): unknown {
    const [previous, next] = [this.getPrevCmp(), this.getNextCmp()];
    if (!previous || !next || previous.collapsed || next.collapsed) {
      return false;
    }
    this.prevBox = previous.getEl().getBox();
    this.nextBox = next.getEl().getBox();
    this.neighborsAtPress = [previous, next];
    this.constrainTo = this.calculateConstrainRegion();
    return !!this.constrainTo;
  }

  override onMouseDown(event: DovaEvent, target?: any): void {
    this.isPull = false;
    super.onMouseDown(event, target);
    if (this.mouseIsDown) {
      maskIframes();
    }
  }

  override onStart(): void {
    this.isPull = true;
    this.createDragOverlay();
    this.splitter.addCls(`${this.splitter.baseCls}-active`);
  }

  /** Whether the neighbours are still those that were there at the press. */
  protected hasNeighbors(): boolean {
    const [previous, next] = this.neighborsAtPress;
    return this.getPrevCmp() === previous && this.getNextCmp() === next;
  }

  override onCancel(): void {
    const { splitter, startRegion } = this;
    if (splitter.hasCls(`${splitter.baseCls}-active`) && this.hasNeighbors()) {
      splitter.el.setXY([startRegion.left, startRegion.top]);
    }
  }

  /** Covers the page, so that the pointer meets nothing else on its way. */
  createDragOverlay(): void {
    const overlay = getBody().createChild({ role: 'presentation', cls: this.overlayCls, html: '&#160;' });
    this.overlay = overlay;
    overlay.unselectable();
    overlay.setSize(pageSize.getDocumentWidth(), pageSize.getDocumentHeight());
  }

  override onDrag(): void {
    const { splitter, startRegion } = this;
    if (!this.hasNeighbors()) {
      // The layout has found another place for it.
      return;
    }
    const [x, y] = this.getOffset('dragTarget');
    if (splitter.vertical) {
      splitter.el.setX(startRegion.left + x);
    } else {
      splitter.el.setY(startRegion.top + y);
    }
  }

  override onEnd(event: DovaEvent): void {
    if (this.hasNeighbors()) {
      this.performResize(event, this.getResizeOffset());
    }
  }

  override endDrag(event: DovaEvent): void {
    const { splitter } = this;
    unmaskIframes();
    this.overlay?.destroy();
    this.overlay = null;
    try {
      super.endDrag(event);
    } finally {
      splitter.removeCls(`${splitter.baseCls}-active`);
    }
  }

  getResizeOffset(): [number, number] {
    return this.getOffset('dragTarget');
  }

  // ---- Sizes

  /** Where the splitter may go, with what its neighbours can give and take. */
  calculateConstrainRegion(): Region | false {
    const { splitter, prevBox, nextBox } = this;
    const { defaultSplitMin, orientation } = splitter;
    const [previous, next] = [this.getPrevCmp(), this.getNextCmp()];
    const isVertical = orientation === 'vertical';
    const thickness = isVertical ? splitter.getWidth() : splitter.getHeight();
    const [min, max] = isVertical ? ['minWidth', 'maxWidth'] : ['minHeight', 'maxHeight'];
    const [start, size] = isVertical ? (['x', 'width'] as const) : (['y', 'height'] as const);
    const end = nextBox[start] + nextBox[size];
    const [previousMin, nextMin] = [previous, next].map((each) => limitOf(each, min) ?? defaultSplitMin) as [
      number,
      number,
    ];
    const [previousMax, nextMax] = [limitOf(previous, max), limitOf(next, max)];
    const [first, last] = [prevBox[start] + previousMin, end - nextMin];
    const farthest = (previousMax === undefined ? last : prevBox[start] + previousMax) + thickness;
    const nearest = (nextMax === undefined ? first : end - nextMax) - thickness;
    const region = (box: BoxLike, from: number, to: number) =>
      isVertical
        ? new Region(box.y, to, box.y + box.height, from)
        : new Region(from, box.x + box.width, to, box.x);
    return region(prevBox, first, farthest).intersect(region(nextBox, nearest, last));
  }

  performResize(_event: DovaEvent, offset: [number, number]): void {
    const { splitter, prevBox, nextBox } = this;
    const owner = splitter.ownerCt;
    const [name, delta] = splitter.vertical
      ? (['width', offset[0]] as const)
      : (['height', offset[1]] as const);
    const [previous, next] = [this.getPrevCmp(), this.getNextCmp()];
    const sizeOf = (item: any): number => {
      if (item === previous) {
        return prevBox[name] + delta;
      }
      return item === next ? nextBox[name] - delta : item.getEl().getSize()[name];
    };
    for (const item of [previous, next]) {
      if (!item.flex) {
        const size = sizeOf(item);
        const growth = size / item.getEl().getSize()[name];
        // Percentages stay percentages.
        item[name] = String(item[name]).endsWith('%') ? `${Number.parseFloat(item[name]) * growth}%` : size;
      }
    }
    // Shares follow the sizes. Their sum stays, so that what is out of sight, or comes later, has its share, too.
    const shared: any[] = owner.items.items.filter(({ flex, hidden }: any) => flex && !hidden);
    const sizes = shared.map((item) => Math.max(sizeOf(item), 1));
    const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
    const unit = sum(shared.map(({ flex }) => flex)) / sum(sizes);
    shared.forEach((item, index) => {
      item.flex = sizes[index]! * unit;
    });
    owner.updateLayout();
  }

  // ---- Keys

  override onResizeKeyDown(event: DovaEvent): void {
    const { splitter } = this;
    if (!this.active) {
      this.onMouseDown(event, splitter.el.dom);
      if (!this.mouseIsDown) {
        return;
      }
      this.triggerStart(event);
      this.startXY = splitter.getXY();
      this.lastKeyDownXY = [...this.startXY];
      this.keysSince = Date.now();
      splitter.el.on('keyup', this.onResizeKeyUp, this, { single: true });
    }
    const { first, last, duration } = keySteps;
    const progress = Math.min(1, (Date.now() - this.keysSince) / duration);
    const key = event.getKey();
    const direction = key === keyCodes.UP || key === keyCodes.LEFT ? -1 : 1;
    const xy = this.lastKeyDownXY as [number, number];
    const axis = splitter.vertical ? 0 : 1;
    xy[axis] = Math.round(xy[axis] + direction * (first + (last - first) * progress));
    // Kept within the limits in place, so that the way back starts there.
    this.lastXY = xy;
    this.onDrag();
    event.stopEvent();
  }

  onResizeKeyUp(event: DovaEvent): void {
    // Escape may have ended it.
    if (this.active) {
      this.onMouseUp(event);
    }
  }
}
