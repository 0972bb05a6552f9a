import { Widget, type WidgetOptions } from '../component/Widget';
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import { isArray } from '../core/lang';
import { Format } from '../core/text/Format';
import type { DovaElement } from '../dom/DovaElement';
import { get, getDoc } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { nearest } from './sliderValues';
import { isPress, moveThumb, type Track, track } from './track';

export interface SliderWidgetOptions extends WidgetOptions {
  /** A number, or a list with one for each thumb. */
  value: number | number[] | null;
  minValue: number;
  maxValue: number;
  vertical: boolean;
  /** Whether a press on the track moves the nearest thumb there. */
  clickToChange: boolean;
  /** Whether `value` waits for the end of a drag. */
  publishOnComplete: boolean;
  /** Decimals, steps and their start: see the slider field. */
  decimalPrecision: number;
  increment: number;
  zeroBasedSnapping: boolean;
  /** Whether thumbs take their time to a new value. */
  animate: boolean | object;
  /** What assistive technology calls the slider. */
  ariaLabel: string | null;
}

export interface SliderWidget
  extends Omit<SliderWidgetOptions, keyof WidgetOptions | 'value' | keyof Track>,
    Track {
  setValue(value: SliderWidgetOptions['value']): this;
  setMinValue(value: number): this;
  setMaxValue(value: number): this;
  setVertical(vertical: boolean): this;
  getClickToChange(): boolean;
  setClickToChange(click: boolean): this;
  getAriaLabel(): string | null;
  setAriaLabel(label: string | null): this;
  getPublishOnComplete(): boolean;
  setPublishOnComplete(publish: boolean): this;
}

/** A slider that is light enough for every row of a grid. */
export class SliderWidget extends Widget {
  static {
    join(this, track);
    define(this, 'Dova.slider.Widget', {
      wtype: 'sliderwidget',
      cachedConfig: { vertical: false },
      config: {
        ariaLabel: null,
        clickToChange: true,
        ui: 'widget',
        minValue: 0,
        maxValue: 100,
        publishOnComplete: true,
        value: 0,
      },
      twoWayBindable: 'value',
      publishes: 'value',
      defaultBindProperty: 'value',
      decimalPrecision: 0,
      increment: 0,
      zeroBasedSnapping: false,
      animate: false,
      thumbCls: 'w-slider-thumb',
      horizontalProp: 'left',
      element: {
        reference: 'element',
        cls: 'w-slider',
        role: 'slider',
        listeners: {
          mousedown: 'onMouseDown',
          tap: 'onMouseDown',
          dragstart: 'stopDragEvent',
          drag: 'stopDragEvent',
          dragend: 'stopDragEvent',
        },
        children: [
          {
            reference: 'endEl',
            cls: 'w-slider-end',
            children: [{ reference: 'innerEl', cls: 'w-slider-inner' }],
          },
        ],
      },
    });
  }

  declare endEl: DovaElement;
  declare thumbCls: string;
  /** The thumbs' elements, and their values. */
  declare thumbs?: DovaElement[];
  declare private thumbValues?: number[];
  /** A value beyond the limits. These may come later. */
  declare private wanted: SliderWidgetOptions['value'];
  /** How thumbs get to a new `value`, if not as `animate` says. */
  declare animateOnSetValue?: boolean;
  /** From the pointer to the middle of the dragged thumb. */
  declare pointerOffset: [x: number, y: number];
  declare disabled?: boolean;
  /** The thumb that is dragged, its value before, and whether it has moved. */
  declare private dragged?: { index: number; value: number; hasMoved: boolean } | null;

  constructor(options?: Partial<SliderWidgetOptions>) {
    super(options);
  }

  // ---- Options

  updateVertical(vertical: boolean, old?: boolean): void {
    this.element.replaceCls(`w-slider-${old ? 'vert' : 'horz'}`, `w-slider-${vertical ? 'vert' : 'horz'}`);
    this.syncThumbs(old ? 'bottom' : this.horizontalProp);
  }

  override updateHeight(height: any): void {
    super.updateHeight(height);
    this.endEl.setStyle('height', '100%');
    this.innerEl.setStyle('height', '100%');
  }

  applyValue(value: SliderWidgetOptions['value']): number | number[] {
    const given = isArray(value) ? value : [value];
    this.wanted = given.some((each) => this.findBeyond(each) !== null) ? value : null;
    this.removeThumbs(Math.max(given.length, 1));
    this.setThumbValue(given, this.isConfiguring ? false : this.animateOnSetValue);
    // A listener may have been against it.
    const result = this.getValue();
    const old = this.isConfiguring ? undefined : (this as Record<string, any>)['_value'];
    return String(old) === String(result) && isArray(old) === isArray(result) ? old : result;
  }

  updateValue(value: number | number[]): void {
    this.publishState('value', value);
  }

  updateAriaLabel(label: string | null): void {
    this.element.set({ 'aria-label': label });
  }

  updateMinValue(minValue: number): void {
    this.element.set({ 'aria-valuemin': minValue });
    this.onLimitChange();
  }

  updateMaxValue(maxValue: number): void {
    this.element.set({ 'aria-valuemax': maxValue });
    this.onLimitChange();
  }

  private onLimitChange(): void {
    // While the options are applied, `value` is still to come.
    if (!this.isConfiguring) {
      this.followLimits(() => this.setValue(this.wanted ?? this.getValue()));
      this.syncThumbs();
    }
  }

  // ---- Values

  /** The value of one thumb, by its index; without, that of the only one, or a list. */
  getValue(index?: number): any {
    const values = this.getValues();
    return index !== undefined ? values[index] : values.length === 1 ? values[0] : values;
  }

  getValues(): number[] {
    return (this.thumbValues ?? []).slice();
  }

  /** Moves a thumb without a change of `value`; with a list in place of the index it moves all. */
  setThumbValue(index: number | readonly unknown[], value?: unknown, animate?: unknown): this {
    if (isArray(index)) {
      index.forEach((each, position) => void this.setThumbValue(position, each, value));
      return this;
    }
    const position = index as number;
    const thumb = this.getThumb(position);
    const values = this.thumbValues as number[];
    const old = values[position] as number;
    const next = this.normalizeValue(value);
    const isSilent = this.isConfiguring;
    if (next === old || (!isSilent && this.fireEvent('beforechange', this, next, old, thumb) === false)) {
      return this;
    }
    if (this.destroyed) {
      return this;
    }
    values[position] = next;
    this.element.dom.setAttribute('aria-valuenow', String(next));
    this.element.dom.setAttribute('aria-valuetext', String(next));
    this.moveThumb(thumb, this.calculateThumbPosition(next), animate ?? this.animate);
    if (!isSilent) {
      this.fireEvent('change', this, next, thumb);
    }
    return this;
  }

  // ---- Thumbs

  getThumbs(): DovaElement[] {
    return this.thumbs ?? [];
  }

  /** A thumb's element, which is made when it is needed first: at the lowest value. */
  getThumb(index: number): DovaElement {
    this.thumbs ??= [];
    this.thumbValues ??= [];
    for (let next = this.thumbs.length; next <= index; next++) {
      const node = document.createElement('div');
      node.className = this.thumbCls;
      node.setAttribute('data-thumbIndex', String(next));
      this.innerEl.dom.appendChild(node);
      const thumb = get(node) as DovaElement;
      thumb.skipGarbageCollection = true;
      thumb.setTouchAction(this.getVertical() ? { panY: false } : { panX: false });
      this.thumbs.push(thumb);
      this.thumbValues.push(this.getMinValue());
      this.moveThumb(thumb, 0, false);
      this.thumbStack = undefined;
    }
    return this.thumbs[index] as DovaElement;
  }

  private removeThumbs(start: number): void {
    const surplus = this.thumbs?.splice(start) ?? [];
    if (surplus.length) {
      this.thumbValues?.splice(start);
      this.thumbStack = undefined;
      for (const thumb of surplus) {
        thumb.destroy();
      }
    }
  }

  getThumbPositionStyle(): string {
    return this.getVertical() ? 'bottom' : this.horizontalProp;
  }

  moveThumb(thumb: DovaElement, percent: number, animate?: unknown): void {
    moveThumb(thumb, this.getThumbPositionStyle(), percent, animate);
  }

  /** Brings all thumbs to the places of their values, and takes away the style that has placed them until now. */
  private syncThumbs(formerStyle?: string): void {
    this.getThumbs().forEach((thumb, index) => {
      if (formerStyle) {
        thumb.setStyle(formerStyle, '');
      }
      this.moveThumb(thumb, this.calculateThumbPosition(this.thumbValues?.[index] as number), false);
    });
  }

  getNearest(trackpoint: number): DovaElement | undefined {
    return this.getThumbs()[nearest(this.getValues(), this.reversePixelValue(trackpoint))];
  }

  // ---- Pointer

  onMouseDown(event: DovaEvent): void {
    if (this.disabled || event.button > 0) {
      return;
    }
    const index = this.getThumbs().findIndex((thumb) => event.within(thumb, false, true));
    if (index >= 0) {
      if (event.type !== 'tap') {
        this.startDrag(index, event);
      }
    } else if (this.getClickToChange() && isPress(event)) {
      this.onClickChange(this.getTrackpoint(event.getXY()));
    }
  }

  onClickChange(trackpoint: number): void {
    const thumb = this.getNearest(trackpoint);
    if (thumb) {
      const value = Format.round(this.reversePixelValue(trackpoint), this.decimalPrecision);
      this.setValueAt(this.getThumbs().indexOf(thumb), value);
    }
  }

  /** Changes `value` in the place of one thumb. */
  private setValueAt(index: number, value: number): void {
    const values = this.getValues();
    this.setValue(values.length > 1 ? values.with(index, value) : value);
  }

  private startDrag(index: number, event: DovaEvent): void {
    const thumb = this.getThumb(index);
    const [x, y] = thumb.getXY();
    const [pointerX, pointerY] = event.getXY();
    // No owner that can be dragged goes along.
    (event.parentEvent ?? event).dragTracked = true;
    this.endDrag();
    this.dragged = { index, value: this.getValue(index), hasMoved: false };
    this.animateOnSetValue = false;
    this.pointerOffset = [
      Math.floor(x + thumb.getWidth() / 2) - pointerX,
      Math.floor(y + thumb.getHeight() / 2) - pointerY,
    ];
    this.promoteThumb(thumb);
    this.holdTrackBox(true);
    getDoc().on(this.dragListeners);
  }

  private endDrag(): void {
    if (this.dragged) {
      this.dragged = null;
      this.animateOnSetValue = undefined;
      this.holdTrackBox(false);
      getDoc().un(this.dragListeners);
    }
  }

  private get dragListeners(): object {
    return {
      mousemove: this.onMouseMove,
      mouseup: this.onMouseUp,
      touchcancel: this.onDragCancel,
      selectstart: this.stopSelection,
      scope: this,
      capture: true,
    };
  }

  private stopSelection(event: DovaEvent): void {
    event.stopEvent();
  }

  /** The value that the pointer drags a thumb to. */
  private getDraggedValue(event: DovaEvent): number {
    const [x, y] = event.getXY();
    const [offsetX, offsetY] = this.pointerOffset;
    return this.reversePixelValue(this.getTrackpoint([x + offsetX, y + offsetY]));
  }

  onMouseMove(event: DovaEvent): void {
    const { dragged } = this;
    if (dragged) {
      dragged.hasMoved = true;
      if (this.getPublishOnComplete()) {
        this.setThumbValue(dragged.index, this.getDraggedValue(event), false);
      } else {
        this.setValueAt(dragged.index, this.getDraggedValue(event));
      }
    }
  }

  /** A click that moves nothing leaves the value as it is, though the pointer is hardly ever in the very middle. */
  onMouseUp(event: DovaEvent): void {
    const { dragged } = this;
    if (dragged?.hasMoved) {
      this.setValueAt(dragged.index, this.getDraggedValue(event));
    }
    this.endDrag();
  }

  /** The finger scrolls instead. */
  private onDragCancel(): void {
    const { dragged } = this;
    this.endDrag();
    if (dragged) {
      this.setValueAt(dragged.index, dragged.value);
    }
  }

  stopDragEvent(event: DovaEvent): void {
    event.stopPropagation();
  }

  override destroy(): void {
    this.endDrag();
    this.removeThumbs(0);
    super.destroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    sliderwidget: { type: SliderWidget; options: SliderWidgetOptions };
  }
}
