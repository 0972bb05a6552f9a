/*
 * Turns a chart's drawing requests into numbered shapes and sets the calls by which a canvas takes
 * them in. The draw methods build a `Shape` and hand it back, and nothing is placed until its
 * `append` passes it to `appendShape` of the canvas that made it. Here the calls that place,
 * replace, remove, find and paint shapes do nothing or answer null, so visible output needs a
 * subclass that overrides them.
 */
import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import type { DovaElement } from '../dom/DovaElement';
import type { Sparkline } from './Sparkline';

export type Point = readonly [x: number, y: number];
export type Paint = string | null | undefined;

/** What the kinds of shapes are drawn from, after their id. */
export interface ShapeArguments {
  /**
   * The order within each tuple matters: `make` passes the arguments on by position, with the id
   * put in front.
   */
  Shape: [id: number, points: readonly Point[], line: Paint, fill: Paint, lineWidth?: number];
  Rect: [id: number, x: number, y: number, width: number, height: number, line: Paint, fill: Paint];
  Circle: [id: number, x: number, y: number, radius: number, line: Paint, fill: Paint, lineWidth?: number];
  PieSlice: [
    id: number,
    x: number,
    y: number,
    radius: number,
    startAngle: number,
    endAngle: number,
    line: Paint,
    fill: Paint,
  ];
}

/** One request to draw something. */
export class Shape<K extends keyof ShapeArguments = keyof ShapeArguments> extends Base {
  static {
    define(this, 'Dova.sparkline.Shape', {});
  }

  declare target: CanvasBase;
  declare id: number;
  declare type: K;
  declare args: ShapeArguments[K];
  /** @internal */
  declare outline?: Path2D;

  override construct(target: CanvasBase, id: number, type: K, args: ShapeArguments[K]): void {
    this.target = target;
    this.id = id;
    this.type = type;
    this.args = args;
  }

  /** Puts the shape above those that are there. */
  append(): this {
    // The id or null that `appendShape` answers is dropped here; callers get the shape itself, so
    // they can chain or keep it.
    this.target.appendShape(this);
    return this;
  }
}

/** What a chart draws on. Shapes are collected first, then painted all at once. */
export class CanvasBase extends Base {
  static {
    define(this, 'Dova.sparkline.CanvasBase', { shapeCount: 0, pixelWidth: 0, pixelHeight: 0 });
  }

  declare owner: Sparkline;
  /** Whether the chart runs from right to left. */
  declare rtl: boolean;
  declare shapeCount: number;
  declare pixelWidth: number;
  declare pixelHeight: number;
  declare el?: DovaElement;
  declare lastShapeId: number | null;

  override construct(owner: Sparkline): void {
    this.owner = owner;
    this.lastShapeId = null;
  }

  /**
   * The conditional type cuts the leading id off the tuple, so the draw methods can't pass one of
   * their own.
   */
  private make<K extends keyof ShapeArguments>(
    type: K,
    ...args: ShapeArguments[K] extends [number, ...infer Rest] ? Rest : never
  ): Shape {
    // The count is read before it goes up, so with a count of 0 the first shape gets id 0 and the
    // next gets 1. A shape uses up its id even if it is never appended.
    const id = this.shapeCount++;
    return new Shape(this, id, type, [id, ...args]);
  }

  drawLine(x1: number, y1: number, x2: number, y2: number, line: Paint): Shape {
    // Fill and line width are left out, so both are undefined in the shape's arguments.
    return this.drawShape(
      [
        [x1, y1],
        [x2, y2],
      ],
      line,
    );
  }

  drawShape(points: readonly Point[], line: Paint, fill?: Paint, lineWidth?: number): Shape {
    return this.make('Shape', points, line, fill, lineWidth);
  }

  /** Covers one pixel more than its width and height. */
  drawRect(x: number, y: number, width: number, height: number, line: Paint, fill?: Paint): Shape {
    return this.make('Rect', x, y, width, height, line, fill);
  }

  drawCircle(x: number, y: number, radius: number, line: Paint, fill?: Paint, lineWidth?: number): Shape {
    return this.make('Circle', x, y, radius, line, fill, lineWidth);
  }

  /** Angles are in radians, clockwise from the right. */
  drawPieSlice(
    x: number,
    y: number,
    radius: number,
    startAngle: number,
    endAngle: number,
    line: Paint,
    fill: Paint,
  ): Shape {
    return this.make('PieSlice', x, y, radius, startAngle, endAngle, line, fill);
  }

  getElement(): DovaElement | undefined {
    return this.el;
  }

  getLastShapeId(): number | null {
    return this.lastShapeId;
  }

  setWidth(width: number): void {
    // Keeps the number only; the element's size isn't touched here.
    this.pixelWidth = width;
  }

  setHeight(height: number): void {
    this.pixelHeight = height;
  }

  onOwnerUpdate(): void {}
  reset(): void {}
  appendShape(_shape: Shape): number | null {
    return null;
  }
  replaceWithShape(_id: number, _shape: Shape): void {}
  replaceWithShapes(_ids: readonly number[], _shapes: readonly Shape[]): void {}
  insertAfterShape(_id: number, _shape: Shape): void {}
  removeShapeId(_id: number): void {}
  /**
   * Null stands for no shape. Compare with null rather than test for truth, as 0 is a valid id.
   */
  getShapeAt(_x: number, _y: number): number | null {
    return null;
  }
  render(): void {}
}
