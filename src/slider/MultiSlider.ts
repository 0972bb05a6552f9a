/*
 * Shows a form field that holds one number for each thumb on a track, and turns clicks, keys and
 * calls to setValue into moves of those thumbs. The thumbs themselves hold the values, so the list
 * is read from them each time it is asked for. Once the thumbs exist, their changes go through
 * setThumbValue, which fits the number to the limits, lets listeners refuse it, moves the thumb
 * and tells of the change. Thumbs made before rendering are written into the field's markup and
 * take up their elements in onRender; later ones render themselves. The conversion between pixels
 * and values is joined in from track, as in SliderWidget.
 */
import type { ComponentEvents } from '../component/Component';
import { tellEntry } from '../core/app/entry';
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import { isArray, isNumber, isObject, isString } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { Format } from '../core/text/Format';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import type { DovaElement } from '../dom/DovaElement';
import type { DovaEvent } from '../event/DovaEvent';
import { keyCodes } from '../event/keyCodes';
import { BaseField, type BaseFieldEvents, type BaseFieldOptions } from '../form/field/BaseField';
import type { InputData } from '../form/field/inputMarkup';
import { SliderTip, type SliderTipOptions } from './SliderTip';
import { nearest } from './sliderValues';
import { Thumb } from './Thumb';
import { isPress, type Track, track } from './track';

export interface MultiSliderEvents
  extends Omit<BaseFieldEvents, 'change'>,
    Omit<ComponentEvents, keyof BaseFieldEvents> {
  /** False keeps the thumb where it is. */
  beforechange: [slider: MultiSlider, value: number, old: number, thumb: Thumb];
  /**
   * Comes after the thumb has its new value. Values set before rendering are stored without this
   * event.
   */
  change: [slider: MultiSlider, value: number, thumb: Thumb];
  /** A click, a key or a drag has ended with a new value. */
  changecomplete: [slider: MultiSlider, value: number, thumb: Thumb];
  /**
   * SliderTip shows its text on this and on drag, and hides on dragend, which names no thumb.
   */
  dragstart: [slider: MultiSlider, event: DovaEvent, thumb: Thumb];
  drag: [slider: MultiSlider, event: DovaEvent, thumb: Thumb];
  dragend: [slider: MultiSlider, event: DovaEvent];
}

export interface MultiSliderOptions extends BaseFieldOptions {
  listeners: Listeners<MultiSliderEvents> | null;
  /** A thumb for each. */
  values: readonly number[] | null;
  minValue: number;
  maxValue: number;
  /** Steps between the values that the slider takes; 0 for none. */
  increment: number;
  /** Counts these steps from 0 instead of from `minValue`. */
  zeroBasedSnapping: boolean;
  decimalPrecision: number;
  /** How far the arrow keys go: at least `increment`. */
  keyIncrement: number;
  /** The same for Page Up and Page Down. */
  pageSize: number;
  vertical: boolean;
  /** Whether a click on the track moves the nearest thumb there. */
  clickToChange: boolean;
  /** Whether thumbs take their time to a new value; an object has options of the animation. */
  animate: boolean | object;
  /**
   * Read when a thumb is made, in addThumb, and handed on to it.
   */
  constrainThumbs: boolean;
  /** Shows a tip beside a thumb that is dragged; an object has options of it. */
  useTips: boolean | (Partial<SliderTipOptions> & { getText?: string | ((thumb: Thumb) => string | number) });
  /** The tip's text for a thumb, or the name of the view controller's method that answers it. */
  tipText: string | ((thumb: Thumb) => string | number) | null;
}

/**
 * Merges with the class below, so options and the methods of track have types without class
 * fields, which would hide the defaults on the prototype.
 */
export interface MultiSlider
  extends Omit<MultiSliderOptions, keyof BaseFieldOptions | keyof Track | 'animate'>,
    Track {
  /** An option here, not the method of other components. */
  animate: any;
  setMinValue(value: number): this;
  setMaxValue(value: number): this;
}

/** A field for numbers that people choose on a track, with a thumb for each. */
export class MultiSlider extends BaseField {
  static {
    join(this, track);
    // checkChangeEvents is empty and checkChange does nothing, because setThumbValue reports a
    // change itself and no input element has to be watched.
    define(this, 'Dova.slider.Multi', {
      alternateClassName: 'Dova.slider.MultiSlider',
      wtype: 'multislider',
      config: { minValue: 0, maxValue: 100 },
      publishes: 'values',
      twoWayBindable: 'values',
      defaultBindProperty: 'values',
      childEls: ['endEl', 'innerEl'],
      increment: 0,
      decimalPrecision: 0,
      keyIncrement: 1,
      pageSize: 10,
      vertical: false,
      clickToChange: true,
      animate: true,
      constrainThumbs: true,
      useTips: true,
      tipText: null,
      dragging: false,
      ariaRole: 'slider',
      needArrowKeys: true,
      tabIndex: 0,
      skipLabelForAttribute: true,
      focusCls: 'slider-focus',
      horizontalProp: 'left',
      checkChangeEvents: [],
      fieldSubTpl: new XTemplate({ fn: writeSlider }),
    });
  }

  /** In the order of their indexes. */
  declare thumbs: Thumb[];
  declare endEl: DovaElement;
  declare innerEl: DovaElement;
  /**
   * While this is true, Slider answers isEntering with true.
   */
  declare dragging: boolean;
  declare needArrowKeys: boolean;

  constructor(options?: Partial<MultiSliderOptions>) {
    super(options as Partial<BaseFieldOptions>);
  }

  override initComponent(): void {
    // Each slider needs its own array, and it has to be there before initValue adds the first
    // thumb.
    this.thumbs = [];
    // With an increment of 10 and the default keyIncrement of 1, an arrow key goes 10. A step
    // smaller than the increment could be snapped back to where it began.
    this.keyIncrement = Math.max(this.increment, this.keyIncrement);
    this.extraFieldBodyCls = `w-slider-ct-${this.vertical ? 'vert' : 'horz'}`;
    super.initComponent();
    if (this.useTips) {
      this.initTip();
    }
  }

  /**
   * Adds a SliderTip unless the slider already has one among its plug-ins. The option tipText
   * counts only where useTips is not an object.
   */
  private initTip(): void {
    const { useTips, tipText } = this;
    if (this.getPlugins()?.some(({ isSliderTip }: any) => isSliderTip)) {
      return;
    }
    // A copy, so that replacing getText below leaves the caller's object as it was.
    const config: Record<string, any> = isObject(useTips) ? { ...(useTips as object) } : {};
    if (!isObject(useTips) && tipText) {
      config['getText'] = tipText;
    }
    if (isString(config['getText'])) {
      const method = config['getText'];
      // The controller is looked up each time the text is needed, so it doesn't have to exist when
      // the slider is made.
      config['getText'] = (thumb: Thumb) => (this.lookupController() as any)[method](thumb);
    }
    this.addPlugin(new SliderTip(config));
  }

  // ---- Values

  override initValue(): void {
    const { values, value, minValue } = this;
    // A list in values wins over value, and value over minValue; an empty list counts as none. So
    // values [20, 80] makes two thumbs, and value 30 makes one.
    const initial = values?.length ? values : [value ?? minValue ?? 0].flat();
    for (const each of initial) {
      this.addThumb(this.normalizeValue(each)).wanted = this.findBeyond(each);
    }
    // Two calls give two arrays, so a change to one leaves the other alone. lastValue comes from
    // getValue instead, which Slider answers with a single number.
    this.initialValue = this.getValues();
    this.originalValue = this.getValues();
    this.lastValue = this.getValue();
  }

  /**
   * Takes the value as it is, so callers pass one that already fits the limits. The index is the
   * length before the push, which keeps indexes and places in the array equal.
   */
  addThumb(value: number): Thumb {
    const { thumbs, constrainThumbs, readOnly, disabled } = this;
    const thumb = new Thumb({
      slider: this,
      index: thumbs.length,
      value,
      wanted: null,
      constrain: constrainThumbs,
      disabled: !!readOnly || !!disabled,
    });
    thumbs.push(thumb);
    // Belongs to the former set of thumbs, so it is dropped whenever one is added or taken away.
    this.thumbStack = undefined;
    // Before rendering, writeSlider writes the thumb's element with the rest of the markup.
    if (this.rendered) {
      thumb.render();
    }
    return thumb;
  }

  getThumbs(): Thumb[] {
    return this.thumbs;
  }

  override getValue(index?: number): any {
    return index === undefined ? this.getValues() : this.thumbs[index]?.value;
  }

  getValues(): number[] {
    return this.thumbs.map(({ value }) => value);
  }

  /** The value of one thumb, by its index, or a list for all. With `complete` it counts as the end of a change. */
  override setValue(...args: any[]): any {
    const [first, second, animate, complete] = args;
    // A number followed by any second argument is an index: setValue(1, 50) moves the second thumb
    // to 50. To pass animate along with a single value, put the value in a list, as in
    // setValue([50], false).
    if (isNumber(first) && args.length > 1) {
      this.setThumbValue(first, second, animate, complete);
    } else {
      this.setValues(first, second);
    }
    return this;
  }

  /**
   * Nothing stands for the lowest value, as with other fields for the empty one. Where the option `values` hasn't said how
   * many thumbs there are, each value has one.
   */
  setValues(values?: readonly number[] | number | null, animate?: unknown): this {
    // Makes a list of whatever comes: null becomes [], 50 becomes [50], and a list stays flat.
    const given = [values ?? []].flat();
    if (given.length && !this.values) {
      // With one thumb and [10, 20, 30], two thumbs are added at the lowest value and moved to 20
      // and 30 below. With [10] and three thumbs, the splice takes out the last two, which are
      // then destroyed.
      while (this.thumbs.length < given.length) {
        this.addThumb(this.minValue);
      }
      for (const thumb of this.thumbs.splice(given.length)) {
        thumb.destroy();
      }
      this.thumbStack = undefined;
    }
    const list = given.length ? given : this.thumbs.map(() => null);
    // Where the option values has fixed the number of thumbs, surplus numbers are ignored, and
    // thumbs without a number stay where they are.
    list.slice(0, this.thumbs.length).forEach((value, index) => {
      this.setThumbValue(index, value, animate);
    });
    return this;
  }

  /**
   * The way by which a thumb gets a new value. With complete, changecomplete follows, but only if
   * the value has really changed and no listener refused it.
   */
  private setThumbValue(index: number, given: unknown, animate?: unknown, complete?: boolean): void {
    const thumb = this.thumbs[index];
    const value = this.normalizeValue(given);
    if (!thumb || this.destroyed) {
      return;
    }
    // Remembers a number beyond the limits, for onLimitChange. This comes before the comparison:
    // with a maximum of 100, going from 150 to 120 leaves the thumb at 100 but changes what is
    // wanted. A completed change forgets it.
    thumb.wanted = complete ? null : this.findBeyond(given);
    if (value === thumb.value) {
      return;
    }
    if (!this.rendered) {
      thumb.value = value;
      return;
    }
    // Listeners may destroy the slider, so this is checked again after each event before anything
    // else is touched.
    if (this.fireEvent('beforechange', this, value, thumb.value, thumb) === false || this.destroyed) {
      return;
    }
    const old = thumb.value;
    thumb.value = value;
    thumb.move(this.calculateThumbPosition(value), animate ?? this.animate);
    // The slider's element has room for one current value, which is that of the first thumb.
    if (!index) {
      this.inputEl.set({ 'aria-valuenow': value });
    }
    this.fireEvent('change', this, value, thumb);
    if (!this.destroyed) {
      this.onChange(value, old);
    }
    if (complete && !this.destroyed) {
      this.fireEvent('changecomplete', this, value, thumb);
    }
  }

  /** Changes are told at once. */
  override checkChange(): void {}

  override publishValue(): void {
    super.publishValue();
    const binding = this.getBind()?.['values'];
    // Publishes only if somebody can read the value, by reference or binding, and if it has no
    // errors. The bound value is merged in, so that 150 shown as 100 isn't overwritten with 100.
    if (this.rendered && (this.reference || binding) && !this.getErrors().length) {
      this.publishState('values', this.mergeValue(this.getValues(), binding?.getValue()));
    }
  }

  /** What a thumb can't show, such as a value beyond the limits, stays as it is until that thumb is moved. */
  override mergeValue(value: any, former: any): any {
    const before = [former].flat();
    const isShown = (each: number, index: number) =>
      before[index] != null && each === this.normalizeValue(before[index]);
    // Returns the former object itself when nothing shown differs from it, so the same list isn't
    // replaced by a copy.
    if ([value].flat().every(isShown)) {
      return former;
    }
    // With a maximum of 100, a former [20, 150] and thumbs at [30, 100] give [30, 150]: the first
    // thumb was moved, the second only shows 150 as well as it can.
    return isArray(value) ? value.map((each, index) => (isShown(each, index) ? before[index] : each)) : value;
  }

  override getSubmitValue(): any {
    return this.disabled || !this.submitValue ? null : this.getValue();
  }

  override reset(): void {
    const { originalValue } = this;
    this.beforeReset();
    // originalValue is the list from initValue, which setValues takes whole. The listeners it
    // calls may destroy the slider, hence the check after it.
    this.setValues(originalValue);
    if (!this.destroyed) {
      this.clearInvalid();
      this.wasValid = undefined;
    }
  }

  // ---- Limits

  updateMinValue(minValue: number): void {
    this.onLimitChange('aria-valuemin', minValue);
  }

  updateMaxValue(maxValue: number): void {
    this.onLimitChange('aria-valuemax', maxValue);
  }

  /**
   * Fits the thumbs to a new limit. A thumb given 150 under a maximum of 100 stands at 100; when
   * the maximum becomes 200, it goes on to 150. Thumbs that want nothing else and still lie within
   * the limits keep their values.
   */
  private onLimitChange(attribute: string, limit: number): void {
    if (this.isConfiguring) {
      return;
    }
    this.followLimits(() => {
      for (const { index, value, wanted } of this.thumbs) {
        if (wanted !== null || this.findBeyond(value) !== null) {
          this.setThumbValue(index, wanted ?? value, false);
        }
      }
    });
    this.inputEl?.set({ [attribute]: limit });
    // Places depend on the limits even where values don't change: 50 is in the middle of 0 to 100,
    // but at a quarter of 0 to 200.
    this.syncThumbs();
  }

  getVertical(): boolean {
    return this.vertical;
  }

  /** Brings all thumbs to the places of their values. */
  syncThumbs(): void {
    if (this.rendered) {
      for (const thumb of this.thumbs) {
        thumb.move(this.calculateThumbPosition(thumb.value), false);
      }
    }
  }

  // ---- Rendering

  override getSubTplData(renderData: Record<string, any>): InputData {
    const { id, vertical, minValue, maxValue, thumbs, ariaLabel, fieldLabel } = this;
    const data = super.getSubTplData(renderData);
    // Attributes from the base class win over the label reference but not over the orientation and
    // values. The reference is left out only where ariaLabel is given without a fieldLabel.
    data.ariaElAttributes = {
      ...(fieldLabel || !ariaLabel ? { 'aria-labelledby': `${id}-labelEl` } : undefined),
      ...data.ariaElAttributes,
      'aria-orientation': vertical ? 'vertical' : 'horizontal',
      'aria-valuemin': minValue,
      'aria-valuemax': maxValue,
      'aria-valuenow': thumbs[0]?.value,
    };
    return Object.assign(data, this.subTplData);
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    for (const thumb of this.thumbs) {
      thumb.onRender();
    }
  }

  override initEvents(): void {
    super.initEvents();
    const { onMouseDown, onKeyDown } = this;
    this.inputEl.on({ mousedown: onMouseDown, tap: onMouseDown, keydown: onKeyDown, scope: this });
  }

  // ---- Pointer

  override onMouseDown(event: DovaEvent): void {
    if (this.disabled || event.button > 0 || !isPress(event)) {
      return;
    }
    // A press on a thumb only gives focus here. Treated as a click on the track, it would make the
    // thumb jump to the pointer.
    const isOnThumb = this.thumbs.some(({ el }) => el && event.within(el, false, true));
    this.focus();
    if (this.clickToChange && !isOnThumb) {
      this.onClickChange(this.getTrackpoint(event.getXY()));
    }
  }

  onClickChange(trackpoint: number): void {
    const thumb = this.getNearest(trackpoint);
    // If the nearest thumb is disabled the click does nothing; no other thumb takes its place.
    if (thumb && !thumb.disabled) {
      const value = Format.round(this.reversePixelValue(trackpoint), this.decimalPrecision);
      tellEntry(this, () => this.setValue(thumb.index, value, undefined, true));
    }
  }

  getNearest(trackpoint: number): Thumb | undefined {
    return this.thumbs[nearest(this.getValues(), this.reversePixelValue(trackpoint), true)];
  }

  onDragStart(_thumb: Thumb, _event: DovaEvent): void {}
  onDragEnd(_thumb: Thumb, _event: DovaEvent): void {}

  // ---- Keys

  onKeyDown(event: DovaEvent): void {
    const [thumb, ...others] = this.thumbs;
    // Worked out first, so that keys which mean nothing to the slider, such as Tab, pass through
    // untouched.
    const value = this.getKeyValue(event, thumb?.value ?? 0);
    if (value === undefined) {
      return;
    }
    if (this.disabled || others.length) {
      // Which thumb is meant can't be known; the page doesn't scroll all the same.
      event.preventDefault();
      return;
    }
    // The key is used up even where the only thumb is disabled, as in a read-only slider.
    event.stopEvent();
    if (thumb && !thumb.disabled) {
      tellEntry(this, () => this.setValue(0, value, undefined, true));
    }
  }

  /**
   * The result may lie beyond the limits: Page Up at 95 gives 105, which setThumbValue brings back
   * to a maximum of 100. Up and Right raise the value whether or not the slider is vertical, and
   * Ctrl goes straight to the limit.
   */
  private getKeyValue(event: DovaEvent, value: number): number | undefined {
    const { minValue, maxValue, keyIncrement, pageSize } = this;
    switch (event.getKey()) {
      case keyCodes.UP:
      case keyCodes.RIGHT:
        return event.ctrlKey ? maxValue : value + keyIncrement;
      case keyCodes.DOWN:
      case keyCodes.LEFT:
        return event.ctrlKey ? minValue : value - keyIncrement;
      case keyCodes.HOME:
        return minValue;
      case keyCodes.END:
        return maxValue;
      case keyCodes.PAGE_UP:
        return value + pageSize;
      case keyCodes.PAGE_DOWN:
        return value - pageSize;
      default:
        return undefined;
    }
  }

  // ---- States

  override setReadOnly(readOnly?: boolean): void {
    super.setReadOnly(readOnly);
    this.syncThumbStates(this.disabled);
  }

  override onDisable(): void {
    super.onDisable();
    this.syncThumbStates(true);
    // Without a tabindex the slider can't be reached by the Tab key while it is disabled; onEnable
    // puts it back.
    this.inputEl.set({ tabindex: null });
  }

  override onEnable(): void {
    super.onEnable();
    this.syncThumbStates(false);
    this.inputEl.set({ tabindex: this.tabIndex });
  }

  /**
   * A thumb is enabled only if the slider is neither disabled nor read-only. So enabling a
   * read-only slider leaves its thumbs disabled, and so does ending read-only on a disabled one.
   */
  private syncThumbStates(disabled: boolean): void {
    for (const thumb of this.thumbs) {
      if (disabled || this.readOnly) {
        thumb.disable();
      } else {
        thumb.enable();
      }
    }
  }

  override doDestroy(): void {
    for (const thumb of this.thumbs) {
      thumb.destroy();
    }
    super.doDestroy();
  }
}

/**
 * Nests the thumbs in innerEl, that in endEl, and that in inputEl. The tabindex is left out for a
 * disabled slider, as in onDisable, while a tabIdx of 0 is written.
 */
function writeSlider(out: string[], data: InputData): void {
  const { $comp: slider, id, cmpId, fieldCls, childElCls, tabIdx, disabled } = data;
  const way = slider.vertical ? 'vert' : 'horz';
  out.push(
    markup`<div id="${id}" data-ref="inputEl" class="w-slider ${fieldCls} w-slider-${way}${childElCls}"`,
    tabIdx == null || disabled ? '' : markup` tabindex="${tabIdx}"`,
    Format.attributes(data.ariaElAttributes),
    Format.attributes(data.inputElAriaAttributes),
    markup`><div id="${cmpId}-endEl" data-ref="endEl" class="w-slider-end" role="presentation">`,
    markup`<div id="${cmpId}-innerEl" data-ref="innerEl" class="w-slider-inner" role="presentation">`,
    ...slider.thumbs.map((thumb: Thumb) => {
      // The id comes from the thumb itself, so element and thumb agree on it.
      const { id: thumbId, cls, role } = thumb.getElConfig();
      return markup`<div id="${thumbId}" class="${cls}" role="${role}"></div>`;
    }),
    '</div></div></div>',
  );
}

declare module '../component/widgets' {
  interface Widgets {
    multislider: { type: MultiSlider; options: MultiSliderOptions };
  }
}
