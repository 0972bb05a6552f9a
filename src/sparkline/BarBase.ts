import { define } from '../core/class/define';
import { isArray } from '../core/lang';
import type { Shape } from './CanvasBase';
import { type RangeMapGiven, toRangeMap } from './RangeMap';
import { Sparkline } from './Sparkline';

/** Colours by the place of a value, or by the value itself. */
export type ColorMap = readonly (string | null)[] | RangeMapGiven;

/** Charts with a mark for each value, one beside the other. */
export class BarBase extends Sparkline {
  static {
    define(this, 'Dova.sparkline.BarBase', {});
  }

  /** Width of a value's region in pixels. */
  declare totalBarWidth: number;
  /** Shapes by the index of their value, of charts that answer them. */
  declare regionShapes: Record<number, Shape | Shape[]>;
  declare colorMapByIndex: readonly (string | null)[] | null;
  declare colorMapByValue: { get(value: number): string | undefined } | null;

  /** Hook of the option `colorMap`, which some of these charts have. */
  applyColorMap(map: ColorMap): ColorMap {
    const isList = isArray(map);
    this.colorMapByIndex = isList ? (map as readonly string[]) : null;
    this.colorMapByValue = isList ? null : toRangeMap(map as RangeMapGiven);
    return map;
  }

  /** The colour that the map has for a value, or the usual one. In a list of colours null stands for none. */
  protected mapColor<T>(value: number | null, index: number, usual: T): string | null | T {
    const { colorMapByIndex: colors, colorMapByValue } = this;
    const byValue = value == null ? undefined : colorMapByValue?.get(value);
    return byValue ?? (colors && index < colors.length ? (colors[index] as string | null) : usual);
  }

  override getRegion(x: number, _y: number): number | undefined {
    const index = Math.floor(this.fromStart(x) / this.totalBarWidth);
    return index >= 0 && index < (this.values?.length ?? 0) ? index : undefined;
  }

  /** Draws a value's region. Shapes that are answered instead are added and kept. */
  renderRegion(_index: number, _highlighted?: boolean): Shape | Shape[] | void {}

  override renderHighlight(index: number): void {
    this.renderRegion(index, true);
  }

  override renderGraph(): boolean {
    if (!super.renderGraph()) {
      return false;
    }
    this.regionShapes = {};
    for (let index = (this.values?.length ?? 0) - 1; index >= 0; index--) {
      const shapes = this.renderRegion(index);
      if (shapes) {
        for (const shape of [shapes].flat()) {
          shape.append();
        }
        this.regionShapes[index] = shapes;
      }
    }
    return this.finishGraph();
  }
}
