/*
 * Draws a bullet chart as boxes on one scale, with the ranges at the back, then a bar for the
 * performance and an upright mark for the target. onUpdate has to run first: it works out the
 * scale and empties two maps. renderGraph then draws the parts and notes the id of each shape in
 * both maps. getRegion uses one map to get from a shape to its part, renderHighlight the other to
 * get from a part to its shape, so the two must change together.
 */
import { define } from '../core/class/define';
import type { Shape } from './CanvasBase';
import { findBounds, isPresent } from './chartValues';
import { type RegionFields, Sparkline, type SparklineOptions } from './Sparkline';

export interface SparklineBulletOptions extends SparklineOptions {
  targetColor: string;
  targetWidth: number;
  performanceColor: string;
  rangeColors: readonly string[];
  /** The value at the left edge. */
  base: number | null;
  /** What the tip calls the parts. */
  targetText: string;
  performanceText: string;
  rangeText: string;
}

/**
 * Merges with the class of the same name, so the options are typed as its properties without any
 * field being emitted for them.
 */
export interface SparklineBullet extends Omit<SparklineBulletOptions, keyof SparklineOptions> {}

/** "t0" is the target, "p1" the performance, "r2" and so on are the ranges. */
type Part = `${'t' | 'p' | 'r'}${number}`;

const indexOf = (part: Part) => Number(part.slice(1));

/** A target, what has been reached, and the ranges behind them: the values in this order. */
export class SparklineBullet extends Sparkline {
  static {
    define(this, 'Dova.sparkline.Bullet', {
      wtype: 'sparklinebullet',
      cachedConfig: {
        targetColor: '#f33',
        targetWidth: 3,
        performanceColor: '#33f',
        rangeColors: ['#d3dafe', '#a8b6ff', '#7f94ff'],
        base: null,
        tipTpl: [
          '{fieldkey:this.fields} - {value:this.writeNumber}',
          {
            // The key is the letter that getRegionFields takes from the part's name. The texts are
            // read from the prototype at each call, so one that is replaced there later still
            // shows up.
            fields: (key: string) => {
              const { targetText, performanceText, rangeText } = SparklineBullet.prototype;
              return { t: targetText, p: performanceText, r: rangeText }[key];
            },
          },
        ],
      },
      targetText: 'Target',
      performanceText: 'Performance',
      rangeText: 'Range',
    });
  }

  /**
   * Declared without being emitted: a real class field would be set to undefined once super()
   * returns, losing what the base constructor may have stored there.
   */
  declare private min: number;
  declare private range: number;
  declare private parts: Map<number, Part>;
  declare private partShapes: Map<Part, number>;

  constructor(options?: Partial<SparklineBulletOptions>) {
    super(options);
  }

  private read<K extends keyof SparklineBulletOptions>(name: K): SparklineBulletOptions[K] {
    return this.getConfig(name);
  }

  override applyValues(values: unknown): (number | null)[] {
    return this.takeNumbers(values);
  }

  override onUpdate(): void {
    const values = (this.values as (number | null)[]).filter(isPresent);
    const base = this.read('base');
    const [min, max] = findBounds(values, { min: null, max: null, clip: false });
    // Without a base the scale begins at 0, or lower if a value is negative: values from 7 to 12
    // give a min of 0 and a range of 12, values from -4 to 12 a min of -4 and a range of 16.
    this.min = base ?? Math.min(min, 0);
    this.range = max - this.min;
    this.parts = new Map();
    this.partShapes = new Map();
  }

  override renderGraph(): boolean {
    const values = this.values as (number | null)[];
    // With gaps alone findBounds returns infinite bounds, so nothing may be placed on that scale.
    if (!super.renderGraph() || !values.some(isPresent)) {
      return false;
    }
    // The ranges all start at x 0 and overlap, so a wide one that follows a narrower one covers
    // it. The performance and the target come last to stay in sight.
    for (let index = 2; index < values.length; index++) {
      this.keep(`r${index}`, this.draw(`r${index}`)?.append());
    }
    this.keep('p1', this.draw('p1')?.append());
    this.keep('t0', this.draw('t0')?.append());
    return this.finishGraph();
  }

  private keep(part: Part, shape: Shape | null | undefined): void {
    if (shape) {
      this.parts.set(shape.id, part);
      this.partShapes.set(part, shape.id);
    }
  }

  /**
   * Leaves appending to the caller, because renderHighlight needs a loose shape to put in the
   * place of another. A gap gives null, which keep passes over, so that part gets no region.
   */
  private draw(part: Part, highlighted?: boolean): Shape | null {
    const index = indexOf(part);
    if ((this.values as (number | null)[])[index] == null) {
      return null;
    }
    return index === 0
      ? this.renderTarget(highlighted)
      : index === 1
        ? this.renderPerformance(highlighted)
        : this.renderRange(index, highlighted);
  }

  /** Pixels from the left edge to a value. */
  private place(index: number): number {
    const value = (this.values as (number | null)[])[index] as number;
    // With a min of 0, a range of 12 and a width of 120, a value of 10 lies at 100. A range of 0
    // can't be divided by, so the place is then 0.
    return this.range ? (this.width * (value - this.min)) / this.range : 0;
  }

  private drawPart(
    [x, y, width, height]: [number, number, number, number],
    color: string | undefined,
    highlighted?: boolean,
  ): Shape {
    const shown = highlighted && color ? this.calcHighlightColor(color) : color;
    return this.canvas.drawRect(x, y, width, height, shown, shown);
  }

  renderRange(index: number, highlighted?: boolean): Shape {
    const width = Math.round(this.place(index)) - 1;
    return this.drawPart([0, 0, width, this.height - 1], this.read('rangeColors')[index - 2], highlighted);
  }

  renderPerformance(highlighted?: boolean): Shape {
    const { height } = this;
    const width = Math.round(this.place(1)) - 1;
    const box: [number, number, number, number] = [
      0,
      Math.round(height * 0.3),
      width,
      Math.round(height * 0.4) - 1,
    ];
    return this.drawPart(box, this.read('performanceColor'), highlighted);
  }

  renderTarget(highlighted?: boolean): Shape {
    const { height } = this;
    const width = this.read('targetWidth');
    const top = Math.round(height * 0.1);
    // Centres the mark on its value: at place 100 with a width of 3 it starts at 99, rounded from
    // 98.5.
    const x = Math.round(this.place(0) - width / 2);
    return this.drawPart([x, top, width - 1, height - 2 * top - 1], this.read('targetColor'), highlighted);
  }

  // ---- The part under the pointer

  override getRegion(x: number, y: number): Part | undefined {
    const ratio = window.devicePixelRatio || 1;
    const shape = this.canvas.getShapeAt(x * ratio, y * ratio);
    return shape == null ? undefined : this.parts.get(shape);
  }

  override isValidRegion(): boolean {
    return true;
  }

  override renderHighlight(part: Part): void {
    const old = this.partShapes.get(part);
    const shape = this.draw(part, true);
    if (old !== undefined && shape) {
      // The highlighted shape has an id of its own. Unless both maps move on to it, getRegion no
      // longer finds the part under the pointer.
      this.parts.delete(old);
      this.keep(part, shape);
      this.canvas.replaceWithShape(old, shape);
    }
  }

  override getRegionFields(part: Part): RegionFields {
    return { fieldkey: part.charAt(0), value: this.values?.[indexOf(part)], region: part };
  }
}

declare module '../component/widgets' {
  interface Widgets {
    sparklinebullet: { type: SparklineBullet; options: SparklineBulletOptions };
  }
}
