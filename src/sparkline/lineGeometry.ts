import { isDate } from '../core/lang';
import type { Point } from './CanvasBase';
import { type ChartRange, findBounds, isPresent, toNumber } from './chartValues';

/** Where each value stands; a missing one has no `y`. */
export interface LineValues {
  x: (number | Date)[];
  y: (number | null)[];
}

/** Dates stay what they are, so that tips can show them. */
const toPlace = (value: unknown): number | Date | null =>
  isDate(value) && !Number.isNaN(value.getTime()) ? value : toNumber(value);

/** Values are numbers, or pairs of both coordinates: lists, or texts such as "2:5". */
export function readPoints(values: readonly unknown[]): LineValues {
  const points: LineValues = { x: [], y: [] };
  values.forEach((value, index) => {
    const pair = typeof value === 'string' ? value.split(':') : value;
    const isPair = Array.isArray(pair) && pair.length === 2;
    points.x.push((isPair ? toPlace(pair[0]) : null) ?? index);
    points.y.push(toNumber(isPair ? pair[1] : value));
  });
  return points;
}

export interface LineOptions {
  width: number;
  height: number;
  spotRadius: number;
  xRange: ChartRange;
  yRange: ChartRange;
  /** The band of what is normal; without an upper end it reaches the top. */
  normalMin: number | null;
  normalMax: number | null;
  hasHighlightSpot: boolean;
  hasMinSpot: boolean;
  hasMaxSpot: boolean;
  hasEndSpot: boolean;
}

export interface LinePlan {
  /** Radius of the spots; 0 where there is no room for them. */
  spotRadius: number;
  /** Pixels of each value, null for a missing one. */
  vertices: (Point | null)[];
  /** From where to where the pointer is at a value, and its index. */
  regions: [start: number, end: number, index: number][];
  areas: Point[][];
  lines: Point[][];
  band: { x: number; y: number; width: number; height: number } | null;
  top: number;
  /** Smallest and largest of the values, whatever the range. */
  lowest: number;
  highest: number;
  rowOf(y: number): number;
}

/** Calculates the whole chart; null when there is too little to draw. */
export function planLine({ x, y }: LineValues, options: LineOptions): LinePlan | null {
  const { normalMin, normalMax, hasHighlightSpot, hasMinSpot, hasMaxSpot, hasEndSpot } = options;
  const present = y.filter(isPresent);
  if (!present.length || y.length < 2) {
    return null;
  }
  const all = { min: null, max: null, clip: false };
  const [lowest, highest] = findBounds(present, all);
  const normal = [normalMin, normalMin == null ? null : normalMax].filter(isPresent);
  const [minY, maxY] = findBounds(findBounds([...present, ...normal], all), options.yRange);
  const places = x.map(Number);
  const [minX, maxX] = findBounds(places, options.xRange);
  const spanX = maxX - minX || 1;
  const spanY = maxY - minY || 1;
  const last = y.at(-1);
  const isAtEdge = (value: unknown) => value === minY || value === maxY;

  const radius = options.spotRadius;
  const spotRadius = Math.min(options.width, options.height) < 4 * radius ? 0 : radius;
  const margin = Math.ceil(spotRadius);
  const bottom = hasHighlightSpot || hasMinSpot || (hasEndSpot && last === minY) ? margin : 0;
  const top = hasHighlightSpot || hasMaxSpot || (hasEndSpot && last === maxY) ? margin : 0;
  const hasEdgeSpot = hasMinSpot || hasMaxSpot;
  const left = hasHighlightSpot || (hasEdgeSpot && isAtEdge(y[0])) ? margin : 0;
  const right = hasHighlightSpot || hasEndSpot || (hasEdgeSpot && isAtEdge(last)) ? margin : 0;
  const width = options.width - left - right;
  const height = options.height - top - bottom - 1;

  const columnOf = (index: number) => left + Math.round((((places[index] as number) - minX) * width) / spanX);
  const rowOf = (value: number) => top + Math.round(height - (height * (value - minY)) / spanY);
  const vertices: LinePlan['vertices'] = [];
  const regions: LinePlan['regions'] = [];
  const paths: Point[][] = [[]];
  let start = 0;
  y.forEach((value, index) => {
    const column = columnOf(index);
    const next = index + 1 < y.length ? columnOf(index + 1) : width;
    const end = (column + next) / 2;
    regions.push([start, end, index]);
    start = end;
    if (value == null) {
      vertices.push(null);
      paths.push([]);
      return;
    }
    const point: Point = [column, rowOf(Math.min(Math.max(value, minY), maxY))];
    const path = paths.at(-1) as Point[];
    if (!path.length) {
      // The area below the line begins here.
      path.push([column, top + height]);
    }
    path.push(point);
    vertices.push(point);
  });

  const whole = paths.filter((path) => path.length);
  const bandTop = normalMin == null ? 0 : rowOf(normalMax ?? maxY);
  return {
    spotRadius,
    vertices,
    regions,
    areas: whole.map((path) => [...path, [(path.at(-1) as Point)[0], top + height]]),
    // A value between gaps stays an upright stroke.
    lines: whole.map((path) => (path.length > 2 ? [path[1] as Point, ...path.slice(1)] : path)),
    band:
      normalMin == null
        ? null
        : {
            x: left,
            y: bandTop,
            width,
            height: Math.round((height * ((normalMax ?? maxY) - normalMin)) / spanY),
          },
    top,
    lowest,
    highest,
    rowOf,
  };
}
