import { define } from '../core/class/define';
import { writeNumber } from '../core/text/readNumber';
import type { DovaEvent } from '../event/DovaEvent';
import { Tip, type TipOptions } from '../tip/Tip';
import type { MultiSlider } from './MultiSlider';
import type { Thumb } from './Thumb';

type Side = 'top' | 'bottom' | 'left' | 'right';

export interface SliderTipOptions extends TipOptions {
  /** The side of the thumb; by default above it, and on the left where the slider is vertical. */
  position: Side | '';
  /** Points of tip and thumb that meet, if not those of the side. */
  align: string | null;
  offsets: [x: number, y: number] | null;
}

export interface SliderTip extends Omit<SliderTipOptions, keyof TipOptions> {}

const sides: Record<Side, { offsets: [x: number, y: number]; align: string }> = {
  top: { offsets: [0, -10], align: 'b-t?' },
  bottom: { offsets: [0, 10], align: 't-b?' },
  left: { offsets: [-10, 0], align: 'r-l?' },
  right: { offsets: [10, 0], align: 'l-r?' },
};

/** Shows the value of a thumb while it is dragged. A plug-in of the slider. */
export class SliderTip extends Tip {
  static {
    define(this, 'Dova.slider.Tip', {
      wtype: 'slidertip',
      config: { minWidth: 10 },
      isSliderTip: true,
      position: '',
      align: null,
      offsets: null,
    });
  }

  declare readonly isSliderTip: true;

  constructor(options?: Partial<SliderTipOptions>) {
    super(options as Partial<TipOptions>);
  }

  init(slider: MultiSlider): void {
    this.position ||= slider.vertical ? 'left' : 'top';
    const { align, offsets } = sides[this.position];
    this.align ??= align;
    this.offsets ??= offsets;
    slider.on({
      dragstart: this.onSlide,
      drag: this.onSlide,
      dragend: () => void this.hide(),
      destroy: () => this.destroy(),
      scope: this,
    });
  }

  onSlide(_slider: MultiSlider, _event: DovaEvent, thumb: Thumb): void {
    this.update(this.getText(thumb));
    this.show();
    this.alignTo(thumb.el, this.align as string, this.offsets);
  }

  /** Markup. */
  getText(thumb: Thumb): string {
    return String(writeNumber(thumb.value));
  }
}

declare module '../component/widgets' {
  interface Widgets {
    slidertip: { type: SliderTip; options: SliderTipOptions };
  }
}
