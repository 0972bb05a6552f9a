import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { GlobalEvents } from '../event/GlobalEvents';
import type { Animated } from '../fx/Animate';
import { type ElementLike, get, getDoc, getDom, getWin } from './lookups';
import { recordOf } from './nodeRecords';
import { getSeenEnds } from './pageSize';
import {
  type AlignedRegion,
  type Alignment,
  anchorShares,
  type BoxLike,
  parseAlignment,
  Region,
} from './Region';

type XY = [x: number, y: number];

/** What elements and components offer that can be aligned. */
interface Host {
  el: any;
  getXY(): XY;
  setXY(xy: readonly number[], animate?: Animated): any;
  getSize(): { width: number; height: number };
  [member: string]: any;
}

/** Aligning, anchoring and constraining, for elements and components alike. */
export class Positionable extends Base {
  static {
    define(this, 'Dova.util.Positionable', { mixinId: 'positionable' });
  }

  /** Called after a change of position; components fire their events from it. */
  afterSetPosition(_x?: number, _y?: number): void {}

  convertPositionSpec(position?: string): Alignment {
    return parseAlignment(position);
  }

  /** The position in the page, or locally, of a point of the element. */
  getAnchorXY(this: Host, anchor = 'tl', local?: boolean, size?: { width: number; height: number }): XY {
    const { width, height } = size ?? this.getSize();
    const [shareX, shareY] = anchorShares(anchor);
    const [x, y] = local ? [0, 0] : this.getXY();
    return [x + Math.round(width * shareX), y + Math.round(height * shareY)];
  }

  /** The region that the element is aligned in: its own constraint, else what can be seen of the page. */
  getAlignConstraint(this: Host): Region {
    const to = this.constrainTo;
    if (to) {
      return to.isRegion ? to : get(to.el ?? to).getViewRegion();
    }
    const page = getDoc().getViewRegion();
    const [top, bottom] = getSeenEnds();
    return new Region(page.top + top, page.right, page.top + bottom, page.left);
  }

  getAlignToRegion(
    this: Host,
    target: any,
    position?: string,
    offsets?: readonly number[] | null,
    minHeight?: number,
  ): AlignedRegion {
    const align = parseAlignment(position);
    const element: Host | null = target?.isRegion ? null : get(getDom(target) ?? document);
    // Of the page that part counts which people see.
    const isPage = element?.dom === document || element?.dom === document.body;
    const region = element ? (isPage ? element.getViewRegion() : element.getRegion()) : target;
    const { width, height } = this.getSize();
    return Region.from({ x: 0, y: 0, width, height }).alignTo({
      align,
      target: region,
      offset: offsets,
      inside: align.constrain ? this.getAlignConstraint() : null,
      overlap: align.constrain !== '?',
      minHeight,
    });
  }

  getAlignToXY(this: Host, target: ElementLike, position?: string, offsets?: readonly number[] | null): XY {
    const { left, top } = this.getAlignToRegion(target, position, offsets);
    return [left, top];
  }

  /**
   * Puts the element beside another. A component as high as its content is made lower where there isn't room for it,
   * and gets its own height limit back when there is.
   */
  alignTo(
    this: Host,
    target: any,
    position?: string,
    offsets?: readonly number[] | null,
    animate?: Animated,
  ): any {
    const shrinks = !!this.isComponent && !!this.getSizeModel?.().height.shrinkWrap;
    if (shrinks && this.alignedMaxHeight !== undefined) {
      this.setMaxHeight(this.configuredMaxHeight);
      this.alignedMaxHeight = undefined;
    }
    const minHeight = shrinks ? (this.minHeight ?? 150) : undefined;
    const region = this.getAlignToRegion(target, position, offsets, minHeight);
    // First: what has to stay inside a region would be moved by its full height.
    if (shrinks && region.height < this.getSize().height) {
      this.configuredMaxHeight = this.maxHeight ?? null;
      this.alignedMaxHeight = region.height;
      this.setMaxHeight(Math.min(region.height, this.maxHeight ?? Number.POSITIVE_INFINITY));
    }
    this.setXY([region.left, region.top], animate && this.el.dom ? this.el.anim(animate) : undefined);
    return this;
  }

  /** Aligns now and after every resize of the window; when asked also while the page scrolls. */
  anchorTo(
    this: Host,
    target: any,
    position?: string,
    offsets?: readonly number[] | null,
    animate?: Animated,
    monitorScroll?: boolean | number,
    callback?: (this: any) => void,
  ): any {
    const host = this.isFly ? get(this.dom) : this;
    const action = () => {
      if (!target || target.isRegion || getDom(target)) {
        Positionable.prototype.alignTo.call(host, target, position, offsets, animate);
        callback?.call(host);
      }
    };
    const anchor = this.getAnchor();
    this.removeAnchor();
    anchor.fn = action;
    anchor.scroll = monitorScroll !== undefined && monitorScroll !== null && monitorScroll !== false;
    GlobalEvents.on('resize', action);
    if (anchor.scroll) {
      getWin().on('scroll', action, null, { buffer: typeof monitorScroll === 'number' ? monitorScroll : 50 });
    }
    action();
    return this;
  }

  getAnchor(this: Host): { fn?: () => void; scroll?: boolean } | undefined {
    const dom = this.el?.dom;
    if (!dom) {
      return undefined;
    }
    const record = recordOf(dom);
    record._anchor ??= {};
    return record._anchor;
  }

  removeAnchor(this: Host): any {
    const anchor = this.el?.dom?._dovaData?._anchor;
    if (anchor?.fn) {
      GlobalEvents.un('resize', anchor.fn);
      if (anchor.scroll) {
        getWin().un('scroll', anchor.fn);
      }
      delete anchor.fn;
    }
    return this;
  }

  /** The corrected position when the element would leave the region, else nothing. */
  calculateConstrainedPosition(
    this: Host,
    constrainTo?: Region | ElementLike,
    proposed?: readonly number[] | null,
    local?: boolean,
    proposedSize?: readonly number[] | null,
  ): XY | false {
    const target = constrainTo ?? this.constrainTo ?? this.container ?? this.el.dom.parentNode;
    const region: Region = target.isRegion ? target : get(target.el ?? target).getConstrainRegion();
    const { width, height } = proposedSize
      ? { width: proposedSize[0] as number, height: proposedSize[1] as number }
      : this.getSize();
    const origin: XY = local && !target.isRegion ? this.getLocalOrigin() : [0, 0];
    const [x = 0, y = 0] = proposed ?? (local ? this.getLocalXY() : this.getXY());
    const [pageX, pageY] = [x + origin[0], y + origin[1]];
    // The end is kept in first, so that an element too large for the region shows its start.
    const fitIn = (value: number, size: number, min: number, max: number) =>
      Math.max(Math.min(value, max - size), min);
    const fitted: XY = [
      fitIn(pageX, width, region.left, region.right),
      fitIn(pageY, height, region.top, region.bottom),
    ];
    return fitted[0] === pageX && fitted[1] === pageY
      ? false
      : [fitted[0] - origin[0], fitted[1] - origin[1]];
  }

  /** The page position that local coordinates are counted from. */
  getLocalOrigin(this: Host): XY {
    const { left, top } = this.el.translatePoints([0, 0]);
    return [-left, -top];
  }

  constrainBox<T extends Partial<BoxLike>>(this: Host, box: T): T {
    if (this.constrain || this.constrainHeader) {
      const size = box.width == null || box.height == null ? null : [box.width, box.height];
      const position = this.calculateConstrainedPosition(null, [box.x ?? 0, box.y ?? 0], false, size);
      if (position) {
        return { ...box, x: position[0], y: position[1] };
      }
    }
    return box;
  }

  center(this: Host, target?: ElementLike): any {
    return this.alignTo(target || document, 'c-c');
  }
}
