/*
 * Turns a list of values into bars, which may be stacked, and describes the bar under the pointer.
 * Before each drawing `onUpdate` has `planBars` work out one plan from values, range and height;
 * drawing, colours and tip fields all read that plan, so they agree on the parts of a bar. A bar's
 * index is at once its region, its place from the left and its key in the plan.
 */
import { define } from '../core/class/define';
import { isArray } from '../core/lang';
import { BarBase, type ColorMap } from './BarBase';
import { type BarPlan, placeParts, planBars } from './barGeometry';
import type { RegionFields, SparklineOptions } from './Sparkline';

export interface SparklineBarOptions extends SparklineOptions {
  barColor: string;
  negBarColor: string;
  /** Colours of the parts of a bar, in their order. */
  stackedBarColor: readonly string[];
  zeroColor: string | null;
  /** Of a line where a value is missing. */
  nullColor: string | null;
  /** Whether bars begin at 0 where the values lie on both sides of it. */
  zeroAxis: boolean;
  barWidth: number;
  barSpacing: number;
  chartRangeMin: number | null;
  chartRangeMax: number | null;
  /** Cuts off what lies outside the range, instead of widening that. */
  chartRangeClip: boolean;
  colorMap: ColorMap;
}

/**
 * Merges with the class of the same name, so the options are typed as its members.
 */
export interface SparklineBar extends Omit<SparklineBarOptions, keyof SparklineOptions> {}

export const chartColors = [
  '#3366cc',
  '#dc3912',
  '#ff9900',
  '#109618',
  '#66aa00',
  '#dd4477',
  '#0099c6',
  '#990099',
];

/** Bars above and below an axis. A value that is a list, or a text such as "1:2", is a bar of several parts. */
export class SparklineBar extends BarBase {
  static {
    define(this, 'Dova.sparkline.Bar', {
      wtype: 'sparklinebar',
      config: { colorMap: null },
      cachedConfig: {
        barColor: '#3366cc',
        negBarColor: '#f44',
        stackedBarColor: chartColors,
        zeroColor: null,
        nullColor: null,
        zeroAxis: true,
        barWidth: 4,
        barSpacing: 1,
        chartRangeMin: null,
        chartRangeMax: null,
        chartRangeClip: false,
        tipTpl: '&#9679; {prefix}{value:this.writeNumber}{suffix}',
      },
    });
  }

  declare private plan: BarPlan;

  constructor(options?: Partial<SparklineBarOptions>) {
    super(options);
  }

  private read<K extends keyof SparklineBarOptions>(name: K): SparklineBarOptions[K] {
    return this.getConfig(name);
  }

  override onUpdate(): void {
    const range = {
      min: this.read('chartRangeMin'),
      max: this.read('chartRangeMax'),
      clip: this.read('chartRangeClip'),
    };
    // The step from one bar to the next: with the defaults 4 + 1 = 5, so the bar with index 3
    // starts at x 15.
    this.totalBarWidth = this.read('barWidth') + this.read('barSpacing');
    this.plan = planBars(this.values ?? [], range, this.height, this.read('zeroAxis'));
  }

  override renderRegion(index: number, highlighted?: boolean): void {
    const { canvas, plan, totalBarWidth } = this;
    const bar = plan.bars[index] ?? [];
    const x = index * totalBarWidth;
    // Line and fill get the same colour below, and the canvas paints such a rectangle one pixel
    // larger each way. A bar width of 4 is therefore passed as 3, and a height of 1 as 0.
    const width = this.read('barWidth') - 1;
    const draw = (top: number, height: number, color: string | null) => {
      const shown = highlighted && color ? this.calcHighlightColor(color) : color;
      canvas.drawRect(x, top, width, height - 1, shown, shown).append();
    };
    // The length is checked because `every` holds for an empty list, and a bar without parts is
    // not a missing value.
    if (bar.length && bar.every((part) => part == null)) {
      const nullColor = this.read('nullColor');
      if (nullColor) {
        // A line one pixel high just above the axis, kept inside the chart when the axis is in row
        // 0.
        draw(Math.max(plan.axisRow - 1, 0), 1, nullColor);
      }
      return;
    }
    for (const part of placeParts(bar, plan)) {
      draw(part.top, part.height, this.calcColor(part.index, part.value, index));
    }
  }

  calcColor(part: number, value: number, index: number): string | null {
    const usual = this.plan.stacked
      ? this.read('stackedBarColor')
      : this.read(value < 0 ? 'negBarColor' : 'barColor');
    // A zero takes `zeroColor` if there is one, otherwise the usual colour. The result is handed
    // to `mapColor`, which has the last word.
    const color = this.mapColor(value, index, (value === 0 && this.read('zeroColor')) || usual);
    // A list of colours starts over when the parts outnumber it: with the eight of `chartColors`,
    // part 9 gets the one at index 1.
    return isArray(color) ? color[part % color.length] : (color as string | null);
  }

  /** The last part comes first, as in the picture. */
  override getRegionFields(index: number): RegionFields[] {
    // Colours are looked up before the order is reversed, while the index is still the one used in
    // drawing. `isNull` lets the tip leave out missing parts.
    return (this.plan.bars[index] ?? [])
      .map((value, part) => ({
        isNull: value == null,
        value,
        color: value == null ? null : this.calcColor(part, value, index),
        offset: index,
      }))
      .reverse();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    sparklinebar: { type: SparklineBar; options: SparklineBarOptions };
  }
}
