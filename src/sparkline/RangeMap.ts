import { Base } from '../core/class/Base';
import { define } from '../core/class/define';

/** Finds what belongs to a number, by the number itself ("5") or by a range that it lies in ("1:3", ":0", "10:"). */
export class RangeMap<T = string> extends Base {
  static {
    define(this, 'Dova.sparkline.RangeMap', {});
  }

  declare map: Record<string, T>;
  /** Lowest number, highest number and what belongs to them. */
  declare rangelist: [low: number, high: number, entry: T][];

  override construct(map: Record<string, T>): void {
    this.map = map;
    this.rangelist = [];
    for (const [key, entry] of Object.entries(map)) {
      const [low, high] = key.split(':');
      if (high !== undefined) {
        this.rangelist.push([
          low ? Number.parseFloat(low) : Number.NEGATIVE_INFINITY,
          high ? Number.parseFloat(high) : Number.POSITIVE_INFINITY,
          entry,
        ]);
      }
    }
  }

  /** A number's own entry comes first, then the last range that holds it. */
  get(value: number): T | undefined {
    return Object.hasOwn(this.map, value)
      ? this.map[value]
      : this.rangelist.findLast(([low, high]) => low <= value && high >= value)?.[2];
  }
}

/** Options take a map or what one is made of. */
export type RangeMapGiven = RangeMap | Record<string, string> | null;

export const toRangeMap = (given: RangeMapGiven | undefined): RangeMap | null =>
  given ? (given instanceof RangeMap ? given : new RangeMap(given)) : null;
