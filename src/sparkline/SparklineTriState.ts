/*
 * Draws a bar for each value by its sign alone: positive ones in the upper half, negative ones in
 * the lower, zeros and gaps as a thin strip at the middle. onUpdate sets the distance from bar to
 * bar out of getBarWidth and the spacing, and renderRegion places bars by it. calcColor serves
 * both the bars and the fields for the tip, so the two agree.
 */
import { define } from '../core/class/define';
import { BarBase, type ColorMap } from './BarBase';
import type { RegionFields, SparklineOptions } from './Sparkline';

export interface SparklineTriStateOptions extends SparklineOptions {
  /** 0 shares the whole width out among the bars. */
  barWidth: number | null;
  barSpacing: number;
  posBarColor: string;
  negBarColor: string;
  /** Also of values that are missing. */
  zeroBarColor: string;
  colorMap: ColorMap;
  /** What the tip calls values of 1, 0 and -1. */
  winText: string;
  drawText: string;
  lossText: string;
}

export interface SparklineTriState extends Omit<SparklineTriStateOptions, keyof SparklineOptions> {
  /**
   * Declared for the type checker, as the class calls these without implementing them itself.
   */
  getBarSpacing(): number;
  getPosBarColor(): string;
  getNegBarColor(): string;
  getZeroBarColor(): string;
}

/** Won, drawn or lost: bars of one height above, on and below the middle. */
export class SparklineTriState extends BarBase {
  static {
    define(this, 'Dova.sparkline.TriState', {
      wtype: 'sparklinetristate',
      config: { colorMap: {} },
      cachedConfig: {
        barWidth: 4,
        barSpacing: 1,
        posBarColor: '#6f6',
        negBarColor: '#f44',
        zeroBarColor: '#999',
        tipTpl: [
          '&#9679; {value:this.states}',
          {
            states: (value: number) => {
              const { winText, drawText, lossText } = SparklineTriState.prototype;
              // Object keys are strings, hence the conversion. A value with no text of its own,
              // such as 5, is shown as it is.
              return { '-1': lossText, 0: drawText, 1: winText }[String(value)] ?? value;
            },
          },
        ],
      },
      winText: 'Win',
      drawText: 'Draw',
      lossText: 'Loss',
    });
  }

  constructor(options?: Partial<SparklineTriStateOptions>) {
    super(options);
  }

  override applyValues(values: unknown): (number | null)[] {
    return this.takeNumbers(values);
  }

  getBarWidth(): number {
    const count = this.values?.length ?? 1;
    // Reads the stored config directly, since this method is itself the getter and would otherwise
    // call itself. With a barWidth of 0, 10 bars and a spacing of 1 in a width of 100 get (100 -
    // 9) / 10 = 9.1 each.
    return (this as any)._barWidth || (this.width - (count - 1) * this.getBarSpacing()) / count;
  }

  override onUpdate(): void {
    this.totalBarWidth = this.getBarWidth() + this.getBarSpacing();
  }

  calcColor(value: number | null, index: number): string | null {
    const usual = value
      ? value < 0
        ? this.getNegBarColor()
        : this.getPosBarColor()
      : this.getZeroBarColor();
    // The colour by sign is only a proposal, which the colorMap can replace. If the result is
    // null, renderRegion draws no bar.
    return this.mapColor(value, index, usual);
  }

  override renderRegion(index: number, highlighted?: boolean): void {
    const { canvas, totalBarWidth } = this;
    const value = this.values?.[index] as number | null;
    const half = Math.round(canvas.pixelHeight / 2);
    // At a pixelHeight of 30 half is 15: a win starts at row 0, a loss at 15, both with a height
    // of 14, and a draw at 14 with a height of 2. The size of the value plays no part.
    const [top, height] = value ? [value < 0 ? half : 0, half - 1] : [half - 1, 2];
    const color = this.calcColor(value, index);
    if (color) {
      const shown = highlighted ? this.calcHighlightColor(color) : color;
      canvas.drawRect(index * totalBarWidth, top, this.getBarWidth() - 1, height - 1, shown, shown).append();
    }
  }

  override getRegionFields(index: number): RegionFields {
    const value = this.values?.[index] as number | null;
    return { isNull: value == null, value, color: this.calcColor(value, index), offset: index };
  }
}

/**
 * Merges into the shared Widgets interface, under the same key as the wtype given to define.
 */
declare module '../component/widgets' {
  interface Widgets {
    sparklinetristate: { type: SparklineTriState; options: SparklineTriStateOptions };
  }
}
