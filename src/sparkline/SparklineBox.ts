/*
 * Draws the spread of a list of numbers as a box plot lying on its side and lists its figures in
 * the tip. Values become numbers or null when they are set; before each drawing `onUpdate`
 * condenses them into `statistics`, which both the picture and the tip fields read. `renderGraph`
 * maps values to x positions, appends the shapes from back to front and leaves the painting to
 * `finishGraph`. Without numbers or statistics it answers false, and the base class then empties
 * the canvas and hides the tip.
 */
import { define } from '../core/class/define';
import { type BoxStatistics, describeBox } from './boxStatistics';
import { findBounds, isPresent } from './chartValues';
import { type RegionFields, Sparkline, type SparklineOptions } from './Sparkline';

export interface SparklineBoxOptions extends SparklineOptions {
  /** The values are the quartiles, whiskers and outliers themselves, from left to right. */
  raw: boolean;
  boxLineColor: string;
  boxFillColor: string;
  whiskerColor: string;
  medianColor: string;
  showOutliers: boolean;
  /** How many times the distance of the quartiles a value may lie outside them without being an outlier. */
  outlierIQR: number;
  outlierLineColor: string;
  outlierFillColor: string;
  /** Of outliers. */
  spotRadius: number;
  /** A value marked with a cross. */
  target: number | null;
  targetColor: string;
  chartRangeMin: number | null;
  chartRangeMax: number | null;
  /** What the tip calls the parts, by their short names. */
  fieldTexts: Record<string, string>;
}

/**
 * Merges with the class of the same name, so the options are typed as its members.
 */
export interface SparklineBox extends Omit<SparklineBoxOptions, keyof SparklineOptions> {}

/** How values are spread: the middle half as a box, whiskers to the rest, circles for what lies far out. */
export class SparklineBox extends Sparkline {
  static {
    define(this, 'Dova.sparkline.Box', {
      wtype: 'sparklinebox',
      cachedConfig: {
        raw: false,
        boxLineColor: '#000',
        boxFillColor: '#cdf',
        whiskerColor: '#000',
        outlierLineColor: '#333',
        outlierFillColor: '#fff',
        medianColor: '#f00',
        showOutliers: true,
        outlierIQR: 1.5,
        spotRadius: 1.5,
        target: null,
        targetColor: '#4a2',
        chartRangeMin: null,
        chartRangeMax: null,
        tipTpl: [
          '{field:this.fields}: {value:this.writeNumber}',
          { fields: (field: string) => SparklineBox.prototype.fieldTexts[field] },
        ],
      },
      tooltipFormatFieldlistKey: 'field',
      fieldTexts: {
        lq: 'Lower Quartile',
        med: 'Median',
        uq: 'Upper Quartile',
        lo: 'Left Outlier',
        ro: 'Right Outlier',
        lw: 'Left Whisker',
        rw: 'Right Whisker',
      },
    });
  }

  /**
   * Null when there is nothing to describe; drawing and tip both check for that.
   */
  declare private statistics: BoxStatistics | null;

  constructor(options?: Partial<SparklineBoxOptions>) {
    super(options);
  }

  private read<K extends keyof SparklineBoxOptions>(name: K): SparklineBoxOptions[K] {
    return this.getConfig(name);
  }

  override applyValues(values: unknown): (number | null)[] {
    // Gives a list even for null, and an empty one disables the chart. The code below can
    // therefore treat `values` as numbers with gaps.
    return this.takeNumbers(values);
  }

  override onUpdate(): void {
    this.statistics = describeBox(this.values as (number | null)[], {
      raw: this.read('raw'),
      showOutliers: this.read('showOutliers'),
      outlierRange: this.read('outlierIQR'),
    });
  }

  override renderGraph(): boolean {
    const { canvas, statistics, height } = this;
    // The base class answers for `disabled`. Statistics are checked as well, because `describeBox`
    // may give none.
    if (!super.renderGraph() || !statistics) {
      return false;
    }
    const { leftWhisker, rightWhisker, leftOutlier, rightOutlier } = statistics;
    const [lower, median, upper] = statistics.quartiles;
    const radius = this.read('spotRadius');
    // Room at both ends, so that a circle on the outermost value isn't cut off: a radius of 1.5
    // takes 2 pixels.
    const margin = this.read('showOutliers') ? Math.ceil(radius) : 0;
    const [min, max] = findBounds((this.values as (number | null)[]).filter(isPresent), {
      min: this.read('chartRangeMin'),
      max: this.read('chartRangeMax'),
      clip: true,
    });
    // Pixels for a step of 1 in value. The added 1 avoids a division by zero when all values are
    // equal. With width 100, margin 2 and values from 1 to 10, a step is 96 / 10 = 9.6, so 1 lies
    // at x 2 and 10 at 88.4.
    const unit = (this.width - 2 * margin) / (max - min + 1);
    const place = (value: number) => (value - min) * unit + margin;
    const { round } = Math;
    // Takes unrounded positions and rounds both ends to whole pixels, so callers needn't.
    const line = (x1: number, y1: number, x2: number, y2: number, color: string) =>
      canvas.drawLine(round(x1), round(y1), round(x2), round(y2), color).append();

    // An outlier gets a circle only when it lies beyond its whisker; a missing one or one within
    // becomes null and is skipped.
    for (const outlier of [
      leftOutlier !== undefined && leftOutlier < leftWhisker ? leftOutlier : null,
      rightOutlier !== undefined && rightOutlier > rightWhisker ? rightOutlier : null,
    ]) {
      if (outlier !== null) {
        const colors = [this.read('outlierLineColor'), this.read('outlierFillColor')] as const;
        canvas.drawCircle(place(outlier), height / 2, radius, ...colors).append();
      }
    }
    // Comes before whiskers, median and target, since its fill would cover what was painted
    // earlier. It leaves a tenth of the height free above and below: in a height of 20 it starts
    // at 2 and is 16 high.
    canvas
      .drawRect(
        round(place(lower)),
        round(height * 0.1),
        round((upper - lower) * unit),
        round(height * 0.8),
        this.read('boxLineColor'),
        this.read('boxFillColor'),
      )
      .append();
    // Each whisker is a line at half height up to its edge of the box, and an upright at its end
    // over the middle half of the height, from 5 to 15 in a height of 20.
    for (const [whisker, quartile] of [
      [leftWhisker, lower],
      [rightWhisker, upper],
    ] as const) {
      line(place(whisker), height / 2, place(quartile), height / 2, this.getLineColor());
      line(place(whisker), height / 4, place(whisker), height - height / 4, this.read('whiskerColor'));
    }
    line(place(median), height * 0.1, place(median), height * 0.9, this.read('medianColor'));
    const target = this.read('target');
    if (target) {
      // The arms of the cross are as long as the rounded radius, so 1.5 gives 2 pixels to each
      // side of the centre.
      const [x, size] = [place(target), Math.ceil(radius)];
      line(x, height / 2 - size, x, height / 2 + size, this.read('targetColor'));
      line(x - size, height / 2, x + size, height / 2, this.read('targetColor'));
    }
    // Has to be last, because it paints the shapes collected so far.
    return this.finishGraph();
  }

  /** The whole chart is one region. */
  override getRegion(): number {
    return 1;
  }

  override getRegionFields(): RegionFields[] {
    if (!this.statistics) {
      return [];
    }
    const { quartiles, leftOutlier, rightOutlier, leftWhisker, rightWhisker } = this.statistics;
    const [lq, med, uq] = quartiles;
    // The keys are the short names under which the template finds its texts in `fieldTexts`, and
    // by which `tooltipFormatFieldlist` can choose lines. Their order here is that of the lines in
    // the tip unless such a list is given.
    const values = { lq, med, uq, lo: leftOutlier, ro: rightOutlier, lw: leftWhisker, rw: rightWhisker };
    // Figures that are undefined, such as an outlier that doesn't exist, get no line.
    return Object.entries(values)
      .filter(([, value]) => value !== undefined)
      .map(([field, value]) => ({ field, value }));
  }
}

declare module '../component/widgets' {
  interface Widgets {
    sparklinebox: { type: SparklineBox; options: SparklineBoxOptions };
  }
}
