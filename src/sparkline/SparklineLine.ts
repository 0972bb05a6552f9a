/*
 * Draws a line through the values, with an optional filled area, a band for a normal range and
 * spots on chosen values. onUpdate turns the values into points and has planLine work out the
 * geometry, and everything after that reads the stored plan: renderGraph for shapes and spots,
 * getRegion for the value under the pointer, renderHighlight for its vertex. Without a plan there
 * is no drawing, no region and no highlight.
 */
import { define } from '../core/class/define';
import type { Point } from './CanvasBase';
import { type LinePlan, type LineValues, planLine, readPoints } from './lineGeometry';
import { type RangeMapGiven, toRangeMap } from './RangeMap';
import { type RegionFields, Sparkline, type SparklineOptions } from './Sparkline';

export interface SparklineLineOptions extends SparklineOptions {
  /** Of the area below the line; false for none. */
  fillColor: string | false | null;
  lineWidth: number;
  /** Of spots; 0 for none. */
  spotRadius: number;
  /** Of the last value's spot. */
  spotColor: string | null;
  minSpotColor: string | null;
  maxSpotColor: string | null;
  /** Colours of further spots, by value. */
  valueSpots: RangeMapGiven;
  highlightSpotColor: string | null;
  highlightLineColor: string | null;
  /** Ends of a band behind the line. */
  normalRangeMin: number | null;
  normalRangeMax: number | null;
  normalRangeColor: string;
  /** Puts the band in front of the area. */
  drawNormalOnTop: boolean;
  chartRangeMin: number | null;
  chartRangeMax: number | null;
  chartRangeMinX: number | null;
  chartRangeMaxX: number | null;
  /** Cuts off what lies outside the ranges, instead of widening them. */
  chartRangeClip: boolean;
  chartRangeClipX: boolean;
}

export interface SparklineLine extends Omit<SparklineLineOptions, keyof SparklineOptions> {}

/** A line through the values, which may have gaps and places of their own. */
export class SparklineLine extends Sparkline {
  static {
    define(this, 'Dova.sparkline.Line', {
      wtype: 'sparklineline',
      cachedConfig: {
        fillColor: '#def',
        spotColor: '#f80',
        highlightSpotColor: '#5f5',
        highlightLineColor: '#f22',
        spotRadius: 1.5,
        minSpotColor: '#f80',
        maxSpotColor: '#f80',
        lineWidth: 1,
        normalRangeMin: null,
        normalRangeMax: null,
        normalRangeColor: '#ccc',
        drawNormalOnTop: false,
        chartRangeMin: null,
        chartRangeMax: null,
        chartRangeMinX: null,
        chartRangeMaxX: null,
        valueSpots: null,
        tipTpl: '&#9679; {prefix}{y:this.writeNumber}{suffix}',
      },
    });
  }

  declare private points: LineValues;
  declare private plan: LinePlan | null;

  constructor(options?: Partial<SparklineLineOptions>) {
    super(options);
  }

  private read<K extends keyof SparklineLineOptions>(name: K): SparklineLineOptions[K] {
    return this.getConfig(name);
  }

  /**
   * Converts the given map once, so that drawSpots can simply ask it for the colour of a value
   * through get.
   */
  applyValueSpots(map: RangeMapGiven): RangeMapGiven {
    return toRangeMap(map);
  }

  /** From where to where the pointer is at each value. */
  get regionMap(): LinePlan['regions'] {
    // Empty as long as there is no plan, which makes getRegion return undefined.
    return this.plan?.regions ?? [];
  }

  override onUpdate(): void {
    // The points keep one entry in x and y for each value, gaps included, so an index means the
    // same value in the points, the plan's vertices and the regions.
    this.points = readPoints(this.values ?? []);
    this.plan = planLine(this.points, {
      width: this.width,
      height: this.height,
      spotRadius: this.read('spotRadius') || 0,
      xRange: {
        min: this.read('chartRangeMinX'),
        max: this.read('chartRangeMaxX'),
        clip: !!this.chartRangeClipX,
      },
      yRange: {
        min: this.read('chartRangeMin'),
        max: this.read('chartRangeMax'),
        clip: !!this.chartRangeClip,
      },
      normalMin: this.read('normalRangeMin'),
      normalMax: this.read('normalRangeMax'),
      hasHighlightSpot: !!this.read('highlightSpotColor') && !this.read('disableInteraction'),
      hasMinSpot: !!this.read('minSpotColor'),
      hasMaxSpot: !!this.read('maxSpotColor'),
      hasEndSpot: !!this.read('spotColor'),
    });
  }

  override renderGraph(): boolean {
    const { canvas, plan } = this;
    if (!super.renderGraph() || !plan) {
      return false;
    }
    const { areas, lines, band } = plan;
    const fillColor = this.read('fillColor');
    const isBandOnTop = this.read('drawNormalOnTop');
    // Called at one of two moments, before or after the areas. The lines are drawn later in both
    // cases, so the band never hides them.
    const drawBand = () => {
      if (band) {
        const { x, y, width, height } = band;
        canvas.drawRect(x, y, width, height, null, this.read('normalRangeColor')).append();
      }
    };
    if (!isBandOnTop) {
      drawBand();
    }
    if (fillColor) {
      for (const area of areas) {
        canvas.drawShape(area, fillColor, fillColor).append();
      }
    }
    if (isBandOnTop) {
      drawBand();
    }
    for (const line of lines) {
      canvas.drawShape(line, this.getLineColor(), null, this.read('lineWidth')).append();
    }
    this.drawSpots(plan);
    return this.finishGraph();
  }

  private drawSpots({ spotRadius, vertices, lowest, highest, rowOf }: LinePlan): void {
    const { y } = this.points;
    // Skips a spot if the radius is 0, if it has no colour, or if the index has no vertex, as with
    // a gap. The callers can therefore pass on whatever they find.
    const draw = (index: number, row: number | undefined, color: string | null | undefined) => {
      const column = vertices[index]?.[0];
      if (spotRadius && color && column !== undefined && row !== undefined) {
        this.canvas.drawCircle(column, row, spotRadius, null, color).append();
      }
    };
    const valueSpots = this.read('valueSpots') as { get(value: number): string | undefined } | null;
    if (valueSpots) {
      y.forEach((value, index) => {
        if (value != null) {
          draw(index, rowOf(value), valueSpots.get(value));
        }
      });
    }
    // If the list ends in a gap, its last index has no vertex and there is no end spot; the value
    // before the gap doesn't take its place.
    draw(y.length - 1, vertices.at(-1)?.[1], this.read('spotColor'));
    // A flat line has neither a lowest nor a highest value worth marking. Otherwise indexOf finds
    // the first of equal values: 3, 1, 4, 1 gets its low spot at index 1 alone. An extreme that
    // isn't in the list gives -1, for which there is no vertex.
    if (lowest !== highest) {
      draw(y.indexOf(lowest), rowOf(lowest), this.read('minSpotColor'));
      draw(y.indexOf(highest), rowOf(highest), this.read('maxSpotColor'));
    }
  }

  // ---- The value under the pointer

  /** On the line between two regions the later one counts; beyond the last, the last. */
  override getRegion(x: number, _y: number): number | undefined {
    const place = this.fromStart(x);
    // Needs regions in ascending order. With starts at 0, 10 and 20, a place of 10 gives the
    // second region and 35 the third, as the end isn't looked at. A place before the first start
    // gives undefined.
    return this.regionMap.findLast(([start]) => start <= place)?.[2];
  }

  override getRegionFields(index: number): RegionFields {
    const { x, y } = this.points;
    return {
      isNull: y[index] == null,
      x: x[index],
      y: y[index],
      color: this.getLineColor(),
      fillColor: this.read('fillColor'),
      offset: index,
    };
  }

  /**
   * A gap has no vertex and gets no highlight. The spot and the upright line are independent: a
   * spotRadius of 0 or a missing colour drops the spot and still leaves the line, which runs from
   * the plan's top over the full height.
   */
  override renderHighlight(index: number): void {
    const { canvas, plan } = this;
    const vertex: Point | null | undefined = plan?.vertices[index];
    if (!plan || !vertex) {
      return;
    }
    const [x, y] = vertex;
    const radius = this.read('spotRadius');
    const spotColor = this.read('highlightSpotColor');
    const lineColor = this.read('highlightLineColor');
    if (radius && spotColor) {
      canvas.drawCircle(x, y, radius, null, spotColor).append();
    }
    if (lineColor) {
      canvas.drawLine(x, plan.top, x, plan.top + this.height, lineColor).append();
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    sparklineline: { type: SparklineLine; options: SparklineLineOptions };
  }
}
