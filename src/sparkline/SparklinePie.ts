/*
 * Draws a pie in which each value takes its share of a full turn, with an optional circle around
 * it. onUpdate sets the total and the radius and empties the map of shapes, all of which
 * renderGraph needs. While drawing, renderGraph records which shape belongs to which value, and
 * getRegion reads that record to tell what the pointer is on.
 */
import { define } from '../core/class/define';
import type { Shape } from './CanvasBase';
import { type RegionFields, Sparkline, type SparklineOptions } from './Sparkline';
import { chartColors } from './SparklineBar';

export interface SparklinePieOptions extends SparklineOptions {
  /** Degrees, clockwise from the right, at which the first slice begins. */
  offset: number;
  sliceColors: readonly string[];
  /** Of a circle around the pie. */
  borderWidth: number;
  borderColor: string;
}

export interface SparklinePie extends Omit<SparklinePieOptions, keyof SparklineOptions> {}

/** A slice for each value. */
export class SparklinePie extends Sparkline {
  static {
    define(this, 'Dova.sparkline.Pie', {
      wtype: 'sparklinepie',
      cachedConfig: {
        offset: 0,
        sliceColors: chartColors,
        borderWidth: 0,
        borderColor: '#000',
        tipTpl: '&#9679; {value:this.writeNumber} ({percent:number("0.0")}%)',
      },
    });
  }

  declare private total: number;
  declare private radius: number;
  /** Indexes of the slices' values, by the ids of their shapes. */
  declare private shapes: Map<number, number>;

  constructor(options?: Partial<SparklinePieOptions>) {
    super(options);
  }

  private read<K extends keyof SparklinePieOptions>(name: K): SparklinePieOptions[K] {
    return this.getConfig(name);
  }

  override applyValues(values: unknown): (number | null)[] {
    return this.takeNumbers(values);
  }

  override onUpdate(): void {
    // Gaps count as 0, here as in renderSlice, so the slices together make up the whole turn.
    this.total = (this.values as (number | null)[]).reduce<number>((sum, value) => sum + (value ?? 0), 0);
    this.radius = Math.floor(Math.min(this.width, this.height) / 2);
    this.shapes = new Map();
  }

  override renderGraph(): boolean {
    const { canvas, radius, values } = this;
    if (!super.renderGraph()) {
      return false;
    }
    const border = this.read('borderWidth');
    if (border) {
      // A stroke lies half on each side of its circle. With a radius of 50 and a border of 4 the
      // circle is drawn at 48 and covers 46 to 50, and renderSlice gives the slices a radius of 46
      // to fit inside.
      const edge = Math.floor(radius - border / 2);
      canvas.drawCircle(radius, radius, edge, this.read('borderColor'), null, border).append();
    }
    for (let index = (values?.length ?? 0) - 1; index >= 0; index--) {
      // Gaps and zeros have no slice, and so no region either.
      if (values?.[index]) {
        this.shapes.set(this.renderSlice(index).id, index);
      }
    }
    return this.finishGraph();
  }

  private getColor(index: number): string {
    const colors = this.read('sliceColors');
    // Starts over when there are more values than colours: with 3 colours, index 4 gets the
    // second. The list must not be empty.
    return colors[index % colors.length] as string;
  }

  renderSlice(index: number, highlighted?: boolean): Shape {
    const { canvas, radius, total } = this;
    const values = this.values as (number | null)[];
    const full = 2 * Math.PI;
    // In radians. Values of 1, 1 and 2 take a quarter, a quarter and a half turn, so the third
    // slice starts at half a turn, plus the offset. A total of 0 would mean dividing by 0, so
    // sizes are then 0.
    const size = (value: number | null | undefined) => (total > 0 ? (full * (value ?? 0)) / total : 0);
    const before = values.slice(0, index).reduce<number>((sum, value) => sum + size(value), 0);
    const start = (this.read('offset') / 360) * full + before;
    const color = this.getColor(index);
    return canvas
      .drawPieSlice(
        radius,
        radius,
        radius - this.read('borderWidth'),
        start,
        start + size(values[index]),
        null,
        highlighted ? this.calcHighlightColor(color) : color,
      )
      .append();
  }

  override renderHighlight(index: number): void {
    this.renderSlice(index, true);
  }

  override getRegion(x: number, y: number): number | null {
    // The pointer's place is in CSS pixels, while shapes are looked up in device pixels: at a
    // ratio of 2, x 30 becomes 60.
    const ratio = window.devicePixelRatio || 1;
    const shape = this.canvas.getShapeAt(x * ratio, y * ratio);
    // The border circle is a shape too, but isn't in the map, so it gives null just like an empty
    // spot.
    return shape === null ? null : (this.shapes.get(shape) ?? null);
  }

  override getRegionFields(index: number): RegionFields {
    const value = (this.values as (number | null)[])[index];
    return {
      isNull: value == null,
      value,
      percent: ((value ?? 0) / this.total) * 100,
      color: this.getColor(index),
      offset: index,
    };
  }
}

declare module '../component/widgets' {
  interface Widgets {
    sparklinepie: { type: SparklinePie; options: SparklinePieOptions };
  }
}
