import { ComponentManager } from '../component/ComponentManager';
import { Widget, type WidgetOptions } from '../component/Widget';
import { Config } from '../core/class/Config';
import { Configurator } from '../core/class/Configurator';
import { define } from '../core/class/define';
import type { AnyClass } from '../core/class/types';
import { isArray, isNumber } from '../core/lang';
import { Color } from '../core/text/Color';
import { writeNumber } from '../core/text/readNumber';
import { XTemplate } from '../core/text/XTemplate';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import type { ToolTip } from '../tip/ToolTip';
import type { CanvasBase } from './CanvasBase';
import { CanvasCanvas } from './CanvasCanvas';
import { toNumber } from './chartValues';
import { redrawQueue } from './redrawQueue';
import { getTip, hideTip, showTip } from './regionTip';

/** What a tip tells of a region; the kinds of charts add their own members. */
export interface RegionFields {
  isNull?: boolean;
  prefix?: string;
  suffix?: string;
  [field: string]: unknown;
}

/** What a template of tips is made of: its text, and functions that the text calls. */
type TipTemplate = XTemplate | string | readonly [text: string, ...members: (string | object)[]];

export interface SparklineOptions extends WidgetOptions {
  /** Numbers, or texts of numbers. What can't be read as one is a gap. */
  values: readonly unknown[] | null;
  /** The main colour. */
  lineColor: string;
  /** Of the region under the pointer; by default its own colour, made lighter by `highlightLighten`. */
  highlightColor: string | null;
  highlightLighten: number;
  disableHighlight: boolean;
  disableTooltips: boolean;
  /** Ignores the pointer, which saves memory. */
  disableInteraction: boolean;
  /** Template of a line in the tip. `{value:this.writeNumber}` has the decimal mark of the language. */
  tipTpl: TipTemplate | null;
  tooltipPrefix: string;
  tooltipSuffix: string;
  /** Leaves out lines without a value. */
  tooltipSkipNull: boolean;
  /** Makes the whole text of a tip, which is markup. */
  tooltipFormatter:
    | ((chart: Sparkline, same: Sparkline, fields: RegionFields | RegionFields[]) => string)
    | null;
  /** Chooses and orders the lines of the tip by a member of theirs, whose name is in `tooltipFormatFieldlistKey`. */
  tooltipFormatFieldlist: readonly string[] | null;
  tooltipFormatFieldlistKey: string;
  /** Reads styles once for many charts. */
  measurer: { getCachedStyle(element: Element, name: string): string } | null;
  defaultPixelsPerValue: number;
  tagValuesAttribute: string;
  enableTagOptions: boolean;
  enableHighlight: boolean;
}

export interface Sparkline extends Omit<SparklineOptions, keyof WidgetOptions> {
  getValues(): any[] | null;
  setValues(values: readonly unknown[] | null): this;
  getLineColor(): string;
  getHighlightColor(): string | null;
  getHighlightLighten(): number;
  getTipTpl(): XTemplate | null;
  getTooltipPrefix(): string;
  getTooltipSuffix(): string;
  getTooltipSkipNull(): boolean;
}

/** Apply hooks that also order a redraw. */
const chained = new WeakSet<object>();

/** A chart as small as a word. This class draws nothing itself. */
export class Sparkline extends Widget {
  static {
    define(this, 'Dova.sparkline.Base', {
      wtype: 'sparkline',
      defaultBindProperty: 'values',
      element: {
        tag: 'canvas',
        reference: 'element',
        width: 0,
        height: 0,
        listeners: { mouseenter: 'onMouseEnter', mouseleave: 'onMouseLeave', mousemove: 'onMouseMove' },
      },
      config: { values: null },
      cachedConfig: {
        baseCls: 'w-sparkline',
        lineColor: '#157fcc',
        highlightColor: null,
        highlightLighten: 0.1,
        tooltipSkipNull: true,
        tooltipPrefix: '',
        tooltipSuffix: '',
        disableTooltips: false,
        disableInteraction: false,
        tipTpl: null,
        defaultPixelsPerValue: 3,
        tagValuesAttribute: 'values',
        enableTagOptions: false,
        enableHighlight: true,
      },
      disabled: false,
    });
  }

  static readonly sparkLineTipClass = 'w-sparkline-tip-target';
  static readonly processRedrawQueue = redrawQueue.process;
  static readonly constructTip = getTip;

  static get tooltip(): ToolTip {
    return getTip();
  }

  /** What the chart draws on. */
  declare canvas: CanvasBase;
  declare width: number;
  declare height: number;
  /** Where the pointer is while it is over the chart. */
  declare currentPageXY: [x: number, y: number] | null;
  declare disabled: boolean;
  declare private lastEvent: DovaEvent;

  constructor(options?: Partial<SparklineOptions>) {
    super(options);
  }

  /** A new value of any of a chart's own options has it drawn anew. */
  static onClassCreated(cls: AnyClass): void {
    const members = cls.prototype;
    const general = new Set(Configurator.of(Widget as unknown as AnyClass).names());
    for (const name of Configurator.of(cls).names()) {
      const { apply } = Config.get(name).names;
      const own = members[apply];
      if (general.has(name) || name === 'tipTpl' || chained.has(own)) {
        continue;
      }
      const value = function (this: Sparkline, given: unknown, old: unknown) {
        return this.applyConfigChange(own ? own.call(this, given, old) : given);
      };
      chained.add(value);
      Object.defineProperty(members, apply, { value, writable: true, configurable: true });
    }
  }

  override construct(config: any = {}): void {
    this.canvas = new CanvasCanvas(this);
    // Hooks of options ask for plain ones, which would come after them.
    Object.assign(this, config);
    if (config.values && !isArray(config.values)) {
      this.values = null;
    }
    super.construct(config);
    if (!this.getConfig('disableTooltips')) {
      this.element.addCls(Sparkline.sparkLineTipClass);
    }
  }

  // ---- Options

  /** Orders a redraw and lets the value pass, so it can serve as an apply hook. */
  applyConfigChange<T>(value: T): T {
    redrawQueue.add(this);
    return value;
  }

  applyValues(values: unknown, old: readonly unknown[] | null): readonly unknown[] | null {
    if (!isArray(values)) {
      return null;
    }
    const isSame = old?.length === values.length && values.every((value, index) => value === old[index]);
    return isSame ? old : values;
  }

  updateValues(values: readonly unknown[] | null): void {
    this.values = values;
  }

  /** For charts that need numbers: an empty list disables them. */
  protected takeNumbers(values: unknown): (number | null)[] {
    const numbers = isArray(values) ? this.normalizeValues(values) : [];
    this.disabled = !numbers.length;
    return numbers;
  }

  applyTipTpl(given: TipTemplate | null): XTemplate | null {
    return given && !(given instanceof XTemplate)
      ? new XTemplate(...[given].flat(), { encodesFormats: true, writeNumber })
      : (given as XTemplate | null);
  }

  override updateWidth(width: any): void {
    super.updateWidth(width);
    if (isNumber(width)) {
      this.resize(width, this.height);
      const { measurer, element } = this;
      if (!this.height && measurer) {
        const { parentNode } = element.dom;
        const read = (name: string) => Number.parseInt(measurer.getCachedStyle(parentNode, name), 10);
        // A height of "normal" is no number.
        this.setHeight(read('line-height') || read('font-size') || null);
      }
    }
  }

  override updateHeight(height: any): void {
    super.updateHeight(height);
    if (isNumber(height)) {
      this.resize(this.width, height);
    }
  }

  /** Sizes that a layout gives count like configured ones. */
  override afterComponentLayout(width?: number, height?: number): void {
    super.afterComponentLayout();
    if (isNumber(width) && isNumber(height)) {
      this.resize(width, height);
    }
  }

  private resize(width: number, height: number): void {
    const { canvas } = this;
    this.width = width;
    this.height = height;
    if (
      isNumber(width) &&
      isNumber(height) &&
      (canvas.pixelWidth !== width || canvas.pixelHeight !== height)
    ) {
      canvas.setWidth(width);
      canvas.setHeight(height);
      redrawQueue.add(this);
    }
  }

  // ---- Values

  /** A number, or null for what can't be read as one. */
  normalizeValue(value: unknown): number | null {
    return toNumber(value);
  }

  normalizeValues(values: readonly unknown[]): (number | null)[] {
    return values.map((value) => this.normalizeValue(value));
  }

  // ---- Drawing

  redraw(): void {
    const { canvas } = this;
    if (this.destroyed) {
      return;
    }
    canvas.onOwnerUpdate();
    if (this.values && canvas.pixelWidth && canvas.pixelHeight) {
      this.onUpdate();
      if (this.renderGraph()) {
        return;
      }
    }
    // What was there belongs to former values.
    canvas.reset();
    hideTip(this);
  }

  /** Called before each drawing, to calculate what follows from values, options and size. */
  onUpdate(): void {}

  /** Draws. Charts first ask this one whether they may, and answer whether they did. */
  renderGraph(): boolean {
    return !this.disabled;
  }

  /** Charts call this last: it adds what the pointer brings about, then paints. */
  protected finishGraph(): true {
    if (this.currentPageXY) {
      this.updateDisplay();
    }
    if (!this.destroyed) {
      this.canvas.render();
    }
    return true;
  }

  calcHighlightColor(color: string): string {
    const highlightColor = this.getHighlightColor();
    const lighten = this.getHighlightLighten();
    return highlightColor ?? ((lighten && Color.fromString(color)?.lighten(lighten).toHex()) || color);
  }

  // ---- The region under the pointer

  /** A value's index or another key of what lies under a point of the chart. */
  getRegion(_x: number, _y: number): any {
    return undefined;
  }

  isValidRegion(region: any, values: readonly unknown[]): boolean {
    return region < values.length;
  }

  getRegionFields(_region: any): RegionFields | RegionFields[] {
    return [];
  }

  renderHighlight(_region: any): void {}

  /** Charts whose regions follow each other count them from where reading begins. */
  protected fromStart(x: number): number {
    return this.canvas.rtl ? this.width - x : x;
  }

  updateDisplay(): void {
    const { values, element, currentPageXY } = this;
    let text = '';
    if (values?.length && currentPageXY) {
      const [left, top] = element.getXY();
      const [x, y] = [currentPageXY[0] - left, currentPageXY[1] - top];
      if (x >= 0 && y >= 0 && x < this.width && y < this.height) {
        const region = this.getRegion(x, y);
        if (region != null && this.isValidRegion(region, values)) {
          if (!this.disableHighlight) {
            this.renderHighlight(region);
          }
          text = this.getRegionTooltip(region);
        }
        this.fireEvent('sparklineregionchange', this);
      }
    }
    if (this.destroyed) {
      return;
    }
    if (text && !this.getConfig('disableTooltips')) {
      showTip(this, text, this.lastEvent);
    } else {
      hideTip(this);
    }
  }

  /** Markup. */
  getRegionTooltip(region: any): string {
    const fields = this.getRegionFields(region);
    const { tooltipFormatter, tooltipFormatFieldlist: order, tooltipFormatFieldlistKey: key } = this;
    if (tooltipFormatter) {
      return tooltipFormatter(this, this, fields);
    }
    const template = this.getTipTpl();
    if (!template) {
      return '';
    }
    const all = [fields].flat() as RegionFields[];
    const lines =
      order && key
        ? order.flatMap<RegionFields>((each) => all.findLast((line) => line[key] === each) ?? [])
        : all;
    return lines
      .filter(({ isNull }) => !isNull || !this.getTooltipSkipNull())
      .map((line) =>
        template.apply({ ...line, prefix: this.getTooltipPrefix(), suffix: this.getTooltipSuffix() }),
      )
      .join('<br>');
  }

  onMouseEnter(event: DovaEvent): void {
    this.onMouseMove(event);
  }

  onMouseMove(event: DovaEvent): void {
    if (!this.getConfig('disableInteraction')) {
      this.lastEvent = event;
      this.currentPageXY = event.getXY();
      this.redraw();
    }
  }

  onMouseLeave(): void {
    if (this.currentPageXY) {
      this.currentPageXY = null;
      this.redraw();
      hideTip(this);
    }
  }

  /** A chart that is taken away tells of no leaving pointer. */
  override detachFromBody(): void {
    this.currentPageXY = null;
    hideTip(this);
    super.detachFromBody();
  }

  override destroy(): void {
    if (!this.destroyed) {
      redrawQueue.remove(this);
      hideTip(this);
    }
    super.destroy();
  }
}

let density = window.devicePixelRatio;
GlobalEvents.on('resize', () => {
  if (density !== window.devicePixelRatio) {
    density = window.devicePixelRatio;
    // Who magnifies the page gets sharp charts again.
    for (const node of document.querySelectorAll('.w-sparkline')) {
      redrawQueue.add(ComponentManager.fromElement(node));
    }
  }
});

declare module '../component/widgets' {
  interface Widgets {
    sparkline: { type: Sparkline; options: SparklineOptions };
  }
}
