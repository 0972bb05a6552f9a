/*
 * Draws each value as an upright line of fixed length, whose height in the chart shows the value.
 * onUpdate prepares the bounds, the spacing and the length of the lines, and renderRegion relies
 * on all three when it draws a single mark, plain or highlighted. Gaps leave their place empty.
 */
import { define } from '../core/class/define';
import { BarBase } from './BarBase';
import { findBounds, isPresent } from './chartValues';
import type { RegionFields, SparklineOptions } from './Sparkline';

export interface SparklineDiscreteOptions extends SparklineOptions {
  /** Of each mark, in pixels; "auto" is a part of the chart's height at its first drawing. */
  lineHeight: number | 'auto';
  /** Of marks whose value is below the threshold. */
  thresholdColor: string | null;
  thresholdValue: number;
  chartRangeMin: number | null;
  chartRangeMax: number | null;
  /** Cuts off what lies outside the range, instead of widening that. */
  chartRangeClip: boolean;
}

export interface SparklineDiscrete extends Omit<SparklineDiscreteOptions, keyof SparklineOptions> {}

/** A short upright mark for each value, higher up for higher ones. */
export class SparklineDiscrete extends BarBase {
  static {
    define(this, 'Dova.sparkline.Discrete', {
      wtype: 'sparklinediscrete',
      cachedConfig: {
        lineHeight: 'auto',
        thresholdColor: null,
        thresholdValue: 0,
        chartRangeMin: null,
        chartRangeMax: null,
        chartRangeClip: false,
        tipTpl: '{prefix}{value:this.writeNumber}{suffix}',
      },
    });
  }

  declare private min: number;
  declare private range: number;
  /** Pixels from mark to mark. */
  declare private interval: number;

  constructor(options?: Partial<SparklineDiscreteOptions>) {
    super(options);
  }

  private read<K extends keyof SparklineDiscreteOptions>(name: K): SparklineDiscreteOptions[K] {
    return this.getConfig(name);
  }

  override applyValues(values: unknown): (number | null)[] {
    return this.takeNumbers(values);
  }

  override onUpdate(): void {
    const { width, height, values } = this;
    const [min, max] = findBounds(((values ?? []) as (number | null)[]).filter(isPresent), {
      min: this.read('chartRangeMin'),
      max: this.read('chartRangeMax'),
      clip: this.read('chartRangeClip'),
    });
    this.min = min;
    this.range = max - min;
    this.totalBarWidth = width / (values?.length || 1);
    // Rounded down so that marks stand on whole pixels: 30 values in a width of 100 give a
    // totalBarWidth of 3.33 but an interval of 3, and the last mark stands at 87.
    this.interval = Math.floor(this.totalBarWidth);
    if (this.read('lineHeight') === 'auto') {
      // Stores the number in place of "auto", so renderRegion can calculate with it. Later updates
      // find a number and leave it alone, even if the height has changed.
      (this as any)._lineHeight = Math.round(height * 0.3);
    }
  }

  override renderRegion(index: number, highlighted?: boolean): void {
    const { canvas, min, range, interval } = this;
    const given = this.values?.[index] as number | null;
    if (given == null) {
      return;
    }
    // Matters when chartRangeClip is set, since the bounds otherwise take in all the values. The
    // threshold below is compared with this limited value, while getRegionFields reports the given
    // one.
    const value = Math.min(Math.max(given, min), min + range);
    const lineHeight = this.read('lineHeight') as number;
    const room = this.height - lineHeight;
    // Equal values lie in the middle.
    const top = Math.round(room - room * (range ? (value - min) / range : 0.5));
    const thresholdColor = this.read('thresholdColor');
    const color =
      thresholdColor && value < this.read('thresholdValue') ? thresholdColor : this.getLineColor();
    const x = index * interval;
    canvas
      .drawLine(x, top, x, top + lineHeight, highlighted ? this.calcHighlightColor(color) : color)
      .append();
  }

  override getRegionFields(index: number): RegionFields {
    const value = this.values?.[index];
    return { isNull: value == null, value, offset: index };
  }
}

declare module '../component/widgets' {
  interface Widgets {
    sparklinediscrete: { type: SparklineDiscrete; options: SparklineDiscreteOptions };
  }
}
