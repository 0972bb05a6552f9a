import { tellEntry } from '../core/app/entry';
import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { destroy, emptyFn, makeIdSelector } from '../core/lang';
import { NumberUtil } from '../core/NumberUtil';
import { DragTracker } from '../dd/DragTracker';
import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import type { Anim } from '../fx/Anim';
import type { MultiSlider } from './MultiSlider';
import { moveThumb } from './track';

export interface ThumbOptions {
  slider: MultiSlider;
  index: number;
  value: number;
  /** A value beyond the limits that the program has set. Limits may come later. */
  wanted: number | null;
  /** Whether the thumb can't pass its neighbours while it is dragged. */
  constrain: boolean;
  disabled: boolean;
  cls: string;
  overCls: string;
}

export interface Thumb extends ThumbOptions {}

/** What people drag along a slider's track. */
export class Thumb extends Base {
  static {
    define(this, 'Dova.slider.Thumb', {
      constrain: false,
      disabled: false,
      wanted: null,
      dragging: false,
      cls: 'w-slider-thumb',
      overCls: 'w-slider-thumb-over',
    });
  }

  declare ownerCt: MultiSlider;
  declare el?: DovaElement | null;
  declare tracker?: DragTracker | null;
  declare dragging: boolean;
  declare dragStartValue: number;
  /** From the pointer to the middle of the thumb. */
  declare pointerOffset: [x: number, y: number];
  /** The animation that brings the thumb to its value. */
  declare anim?: Anim | null;
  /** The thumb that moves instead of this one: they lay on each other, and only that one can go where the pointer goes. */
  declare private substitute?: Thumb | null;

  override construct(config: Partial<ThumbOptions>): void {
    Object.assign(this, config);
    this.ownerCt = this.slider;
  }

  // ---- The element

  getElConfig(): Record<string, any> {
    const { slider, index, cls } = this;
    return { id: `${slider.id}-thumb-${index}`, cls, role: 'presentation' };
  }

  /** Adds the thumb to a slider that is rendered. */
  render(): void {
    this.slider.innerEl.insertFirst(this.getElConfig());
    this.onRender();
  }

  /** Takes the element, which the slider may have written with its own. */
  onRender(): void {
    const { slider, disabled, value } = this;
    const { innerEl, vertical } = slider;
    const el = get(innerEl.dom.querySelector(makeIdSelector(this.getElConfig()['id']))) as DovaElement;
    this.el = el;
    el.setTouchAction(vertical ? { panY: false } : { panX: false });
    this.move(slider.calculateThumbPosition(value), false);
    if (disabled) {
      this.disable();
    }
    el.addClsOnOver(this.overCls, () => !this.disabled);
    this.tracker = new DragTracker({
      el,
      tolerance: 3,
      autoStart: 300,
      // Across the track a finger may scroll, as the element's touch action says.
      onTouchMove: emptyFn,
      onBeforeStart: (event: DovaEvent) => this.onBeforeDragStart(event),
      onStart: (event: DovaEvent) => this.onDragStart(event),
      onDrag: (event: DovaEvent) => this.onDrag(event),
      onEnd: (event: DovaEvent) => this.onDragEnd(event),
      onCancel: (event: DovaEvent) => this.onDragCancel(event),
    });
  }

  /** Brings the thumb to a place on the track, in per cent. */
  move(percent: number, animate?: unknown): void {
    const { slider, el } = this;
    if (el) {
      this.anim = moveThumb(el, slider.vertical ? 'bottom' : slider.horizontalProp, percent, animate);
      this.anim?.on('afteranimate', () => {
        this.anim = null;
      });
    }
  }

  enable(): void {
    this.disabled = false;
    this.el?.removeCls(this.slider.disabledCls);
  }

  disable(): void {
    this.disabled = true;
    this.el?.addCls(this.slider.disabledCls);
    if (this.tracker?.mouseIsDown) {
      this.tracker.endDrag({} as DovaEvent);
    }
  }

  // ---- Dragging

  private onBeforeDragStart(event: DovaEvent): boolean {
    const { disabled, el, slider } = this;
    if (disabled || !el) {
      return false;
    }
    const [x, y] = el.getXY();
    const [pointerX, pointerY] = event.getXY();
    this.pointerOffset = [
      Math.floor(x + el.getWidth() / 2) - pointerX,
      Math.floor(y + el.getHeight() / 2) - pointerY,
    ];
    slider.promoteThumb(this);
    // The slider itself doesn't hear of the press.
    slider.focus();
    return true;
  }

  private onDragStart(event: DovaEvent): void {
    const { slider } = this;
    slider.holdTrackBox(true);
    this.dragStartValue = this.value;
    this.setDragging(true);
    slider.onDragStart(this, event);
    slider.fireEvent('dragstart', slider, event, this);
  }

  private setDragging(dragging: boolean): void {
    this.dragging = dragging;
    this.slider.dragging = dragging;
    this.el?.toggleCls(`${this.cls}-drag`, dragging);
  }

  private onDrag(event: DovaEvent): void {
    const { slider, pointerOffset } = this;
    if (slider.destroyed) {
      return;
    }
    const [x, y] = event.getXY();
    const point = slider.getTrackpoint([x + pointerOffset[0], y + pointerOffset[1]]);
    const value = slider.reversePixelValue(point);
    const thumb = this.getMovingThumb(value);
    tellEntry(slider, () => slider.setValue(thumb.index, thumb.keepBetween(value), false));
    slider.fireEvent('drag', slider, event, thumb);
  }

  /** Of thumbs that lie on each other the outer one moves, as the others are held by it. */
  private getMovingThumb(value: number): Thumb {
    const { slider, dragStartValue } = this;
    const way = Math.sign(slider.normalizeValue(value) - dragStartValue);
    if (!this.substitute && this.constrain && way && this.value === dragStartValue) {
      let thumb: Thumb = this;
      let next = slider.thumbs[this.index + way];
      while (next && !next.disabled && next.value === dragStartValue) {
        thumb = next;
        next = slider.thumbs[thumb.index + way];
      }
      if (thumb !== this) {
        this.setDragging(false);
        thumb.setDragging(true);
        slider.promoteThumb(thumb);
        this.substitute = thumb;
      }
    }
    return this.substitute ?? this;
  }

  private keepBetween(value: number): number {
    const { slider, index, constrain } = this;
    return constrain
      ? NumberUtil.constrain(value, slider.thumbs[index - 1]?.value, slider.thumbs[index + 1]?.value)
      : value;
  }

  private onDragEnd(event: DovaEvent): void {
    const { slider, dragStartValue } = this;
    const thumb = this.finishDrag();
    if (slider.destroyed) {
      return;
    }
    slider.onDragEnd(thumb, event);
    slider.fireEvent('dragend', slider, event);
    if (thumb.value !== dragStartValue && !slider.destroyed) {
      slider.fireEvent('changecomplete', slider, thumb.value, thumb);
    }
  }

  /** For a press that became no drag, and for a drag that was called off: the old value comes back. */
  private onDragCancel(event: DovaEvent): void {
    const { slider, dragStartValue } = this;
    if (slider.dragging) {
      const thumb = this.finishDrag();
      if (!slider.destroying && !slider.destroyed) {
        slider.setValue(thumb.index, dragStartValue, false);
        slider.fireEvent('dragend', slider, event);
      }
    }
  }

  private finishDrag(): Thumb {
    const thumb = this.substitute ?? this;
    this.substitute = null;
    thumb.setDragging(false);
    this.slider.holdTrackBox(false);
    return thumb;
  }

  override destroy(): void {
    this.tracker = destroy(this.tracker);
    this.el?.stopAnimation();
    this.el = destroy(this.el);
    super.destroy();
  }
}
