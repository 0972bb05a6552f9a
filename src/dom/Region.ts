import { registerName } from '../core/registry';

export interface BoxLike {
  x: number;
  y: number;
  width: number;
  height: number;
}

type Pair = readonly number[] | { x: number; y: number };

const pairOf = (given?: Pair | null): readonly number[] =>
  given ? ('x' in given ? [given.x, given.y] : given) : [0, 0];

/** Two points that are to meet: shares of the width and height of the aligned region and of its target. */
export interface Alignment {
  mine: [x: number, y: number];
  theirs: [x: number, y: number];
  /** "?" goes to the other side of the target rather than over it; "!" may cover it. */
  constrain: '' | '?' | '!';
}

export interface AlignOptions {
  align: Alignment;
  target: Region;
  offset?: Pair | null;
  /** The region to stay in. */
  inside?: Region | null;
  /** Whether the target may be covered. */
  overlap?: boolean;
  /** Stays beside the target on the axis that it is attached on. */
  axisLock?: boolean;
  /** Width and height of an arrow between the two, as it is when it points up. */
  anchorSize?: Pair | null;
  /** The height down to which the region may shrink to fit. */
  minHeight?: number;
}

const points: Record<string, [number, number]> = {
  tl: [0, 0],
  t: [0.5, 0],
  tc: [0.5, 0],
  tr: [1, 0],
  l: [0, 0.5],
  c: [0.5, 0.5],
  r: [1, 0.5],
  bl: [0, 1],
  b: [0.5, 1],
  bc: [0.5, 1],
  br: [1, 1],
};

export const anchorShares = (point: string): [number, number] => points[point.toLowerCase()] ?? [0, 0];

/** Reads an alignment such as "tl-bl?". */
export function parseAlignment(text = 'tl-bl?'): Alignment {
  const [, mine = 'tl', theirs = 'bl', constrain = ''] =
    text.match(/^(?:([a-z]{1,2})-)?([a-z]{1,2})([?!])?$/i) ?? [];
  return {
    mine: anchorShares(mine),
    theirs: anchorShares(theirs),
    constrain: constrain as Alignment['constrain'],
  };
}

/** A rectangle in page coordinates. */
export class Region {
  readonly isRegion = true;

  constructor(
    public top: number,
    public right: number,
    public bottom: number,
    public left: number,
  ) {}

  static from({ x, y, width, height }: BoxLike): Region {
    return new Region(y, x + width, y + height, x);
  }

  get x(): number {
    return this.left;
  }

  set x(value: number) {
    this.left = value;
  }

  get y(): number {
    return this.top;
  }

  set y(value: number) {
    this.top = value;
  }

  get 0(): number {
    return this.left;
  }

  set 0(value: number) {
    this.left = value;
  }

  get 1(): number {
    return this.top;
  }

  set 1(value: number) {
    this.top = value;
  }

  get width(): number {
    return this.right - this.left;
  }

  get height(): number {
    return this.bottom - this.top;
  }

  getWidth(): number {
    return this.width;
  }

  getHeight(): number {
    return this.height;
  }

  getSize(): { width: number; height: number } {
    return { width: this.width, height: this.height };
  }

  getArea(): number {
    return this.width * this.height;
  }

  contains(other: Region): boolean {
    return (
      other.left >= this.left &&
      other.right <= this.right &&
      other.top >= this.top &&
      other.bottom <= this.bottom
    );
  }

  /** What both have in common, or false. */
  intersect(other: Region): Region | false {
    const top = Math.max(this.top, other.top);
    const right = Math.min(this.right, other.right);
    const bottom = Math.min(this.bottom, other.bottom);
    const left = Math.max(this.left, other.left);
    return bottom > top && right > left ? new Region(top, right, bottom, left) : false;
  }

  union(other: Region): Region {
    return new Region(
      Math.min(this.top, other.top),
      Math.max(this.right, other.right),
      Math.max(this.bottom, other.bottom),
      Math.min(this.left, other.left),
    );
  }

  /** Cuts off what lies outside. */
  constrainTo(other: Region): this {
    const within = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max);
    this.top = within(this.top, other.top, other.bottom);
    this.bottom = within(this.bottom, other.top, other.bottom);
    this.left = within(this.left, other.left, other.right);
    this.right = within(this.right, other.left, other.right);
    return this;
  }

  /** Moves each edge. */
  adjust(top: number, right: number, bottom: number, left: number): this {
    this.top += top;
    this.right += right;
    this.bottom += bottom;
    this.left += left;
    return this;
  }

  translateBy(x: number | { x: number; y: number }, y = 0): this {
    const [dx, dy] = typeof x === 'object' ? [x.x, x.y] : [x, y];
    return this.adjust(dy, dx, dy, dx);
  }

  copy(): Region {
    return new Region(this.top, this.right, this.bottom, this.left);
  }

  equals(other: Region): boolean {
    return (
      this.top === other.top &&
      this.right === other.right &&
      this.bottom === other.bottom &&
      this.left === other.left
    );
  }

  round(): this {
    this.top = Math.round(this.top);
    this.right = Math.round(this.right);
    this.bottom = Math.round(this.bottom);
    this.left = Math.round(this.left);
    return this;
  }

  getAnchorPoint(point: string): [number, number] {
    const [x, y] = anchorShares(point);
    return [this.left + this.width * x, this.top + this.height * y];
  }

  /** A region of this one's size, aligned. With `anchorSize` it carries `anchor`: where the arrow belongs. */
  alignTo(options: AlignOptions): AlignedRegion {
    return align(this, options);
  }
}

export type AnchorSide = 'top' | 'right' | 'bottom' | 'left';

export interface AlignedRegion extends Region {
  anchor?: {
    /** Where the arrow begins on its side, in page coordinates. */
    x: number;
    y: number;
    /** The side of the region that the arrow stands on. */
    position: AnchorSide;
    /** Odd on the left and the right side. */
    align: number;
  };
}

/** 0 top, 1 right, 2 bottom, 3 left: bit 1 tells a side from an end. */
const sides: AnchorSide[] = ['top', 'right', 'bottom', 'left'];

function align(region: Region, options: AlignOptions): AlignedRegion {
  const { target, inside, anchorSize, minHeight } = options;
  const { constrain } = options.align;
  const overlap = options.overlap ?? constrain !== '?';
  let side = attachedSide(options.align);
  let result = place(region, options.align, options, side);
  if (inside && !inside.contains(result)) {
    if (side !== null && !overlap) {
      const isVertical = side % 2 === 0;
      const flipped = flip(options.align, isVertical);
      const other = place(region, flipped, options, (side + 2) % 4);
      if (overflow(other, inside, isVertical) < overflow(result, inside, isVertical)) {
        result = other;
        side = (side + 2) % 4;
      }
      shift(result, inside, !isVertical);
      if (overflow(result, inside, true) > 0) {
        shrink(result, inside, minHeight);
      }
      if (!options.axisLock) {
        shift(result, inside, isVertical);
      }
    } else {
      shift(result, inside, true);
      shift(result, inside, false);
    }
  }
  const aligned = result as AlignedRegion;
  if (anchorSize && side !== null) {
    const [breadth = 0] = pairOf(anchorSize);
    const isVertical = side % 2 === 0;
    aligned.anchor = {
      x: isVertical ? arrowStart(result, target, breadth, 'left', 'right') : result[sides[side] as 'left'],
      y: isVertical ? result[sides[side] as 'top'] : arrowStart(result, target, breadth, 'top', 'bottom'),
      position: sides[side] as AnchorSide,
      align: side,
    };
  }
  return aligned;
}

/** Centres an arrow on what both have in common along a side, and keeps it on the region. */
function arrowStart(
  region: Region,
  target: Region,
  breadth: number,
  start: 'left' | 'top',
  end: 'right' | 'bottom',
): number {
  const middle = (Math.max(region[start], target[start]) + Math.min(region[end], target[end])) / 2;
  return Math.max(region[start], Math.min(middle - breadth / 2, region[end] - breadth));
}

/** The side of the aligned region that touches the target, when they lie beside each other. */
function attachedSide({ mine, theirs }: Alignment): number | null {
  const vertical = theirs[1] - mine[1];
  const horizontal = theirs[0] - mine[0];
  if (Math.abs(vertical) === 1) {
    return vertical === 1 ? 0 : 2;
  }
  return Math.abs(horizontal) === 1 ? (horizontal === 1 ? 3 : 1) : null;
}

function flip({ mine, theirs, constrain }: Alignment, vertical: boolean): Alignment {
  const turn = ([x, y]: [number, number]): [number, number] => (vertical ? [x, 1 - y] : [1 - x, y]);
  return { mine: turn(mine), theirs: turn(theirs), constrain };
}

function place(
  region: Region,
  { mine, theirs }: Alignment,
  options: AlignOptions,
  side: number | null,
): Region {
  const { target, anchorSize } = options;
  const [offsetX = 0, offsetY = 0] = pairOf(options.offset);
  const { width, height } = region;
  const original = attachedSide(options.align);
  // An offset away from the target still leads away from it on the other side.
  const turned = side !== null && original !== null && side !== original;
  const sign = (axis: number) => (turned && (side as number) % 2 === (axis ? 0 : 1) ? -1 : 1);
  let x = target.left + target.width * theirs[0] - width * mine[0] + offsetX * sign(0);
  let y = target.top + target.height * theirs[1] - height * mine[1] + offsetY * sign(1);
  if (anchorSize && side !== null) {
    const [, depth = 0] = pairOf(anchorSize);
    x += side === 3 ? depth : side === 1 ? -depth : 0;
    y += side === 0 ? depth : side === 2 ? -depth : 0;
  }
  return new Region(y, x + width, y + height, x);
}

function overflow(region: Region, inside: Region, vertical: boolean): number {
  return vertical
    ? Math.max(inside.top - region.top, 0) + Math.max(region.bottom - inside.bottom, 0)
    : Math.max(inside.left - region.left, 0) + Math.max(region.right - inside.right, 0);
}

/** Moves the region in as far as it can; its start goes first. */
function shift(region: Region, inside: Region, vertical: boolean): void {
  const [start, end] = vertical ? (['top', 'bottom'] as const) : (['left', 'right'] as const);
  const back = Math.max(region[end] - inside[end], 0);
  const moved = Math.max(region[start] - back, inside[start]);
  const by = moved - region[start];
  region[start] += by;
  region[end] += by;
}

function shrink(region: Region, inside: Region, minHeight?: number): void {
  const top = Math.max(region.top, inside.top);
  const bottom = Math.min(region.bottom, inside.bottom);
  if (minHeight !== undefined && bottom - top >= minHeight) {
    region.top = top;
    region.bottom = bottom;
  }
}

/** A point in page coordinates: a region without extent. */
export class Point extends Region {
  constructor(x: number, y: number) {
    super(y, x, y, x);
  }

  static fromEvent(event: any): Point {
    const { pageX, pageY } = event.changedTouches?.[0] ?? event;
    return new Point(pageX, pageY);
  }

  setPosition(x: number | readonly number[], y = 0): this {
    const [left, top] = typeof x === 'number' ? [x, y] : (x as [number, number]);
    this.left = left;
    this.right = left;
    this.top = top;
    this.bottom = top;
    return this;
  }

  isContainedBy(region: any): boolean {
    return (region.isRegion ? region : region.getRegion()).contains(this);
  }

  getDistanceTo(other: Point): number {
    return Math.hypot(this.left - other.left, this.top - other.top);
  }

  equalsPoint(other: Point): boolean {
    return this.left === other.left && this.top === other.top;
  }

  override copy(): Point {
    return new Point(this.left, this.top);
  }
}

/** A distance along both axes. */
export class Offset {
  constructor(
    public x = 0,
    public y = 0,
  ) {}

  copy(): Offset {
    return new Offset(this.x, this.y);
  }

  equals(other: Offset): boolean {
    return this.x === other.x && this.y === other.y;
  }

  isZero(): boolean {
    return this.x === 0 && this.y === 0;
  }
}

registerName('Dova.util.Region', Region);
registerName('Dova.util.Point', Point);
registerName('Dova.util.Offset', Offset);
