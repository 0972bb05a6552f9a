import { define } from '../core/class/define';
import { isNumber } from '../core/lang';
import { MultiSlider, type MultiSliderOptions } from './MultiSlider';
import type { Thumb } from './Thumb';

export interface SliderOptions extends MultiSliderOptions {
  value: number | null;
  /** Whether the view model gets a value when its change is complete, not at each step to it. */
  publishOnComplete: boolean;
}

export interface Slider extends Omit<SliderOptions, keyof MultiSliderOptions> {}

/** A field for a number that people choose on a track. */
export class Slider extends MultiSlider {
  static {
    define(this, 'Dova.slider.Single', {
      alternateClassName: [
        'Dova.Slider',
        'Dova.form.SliderField',
        'Dova.slider.SingleSlider',
        'Dova.slider.Slider',
      ],
      wtype: ['slider', 'sliderfield'],
      defaultBindProperty: 'value',
      publishOnComplete: true,
    });
  }

  constructor(options?: Partial<SliderOptions>) {
    super(options as Partial<MultiSliderOptions>);
  }

  override initComponent(): void {
    if (this.publishOnComplete) {
      this.valuePublishEvent = 'changecomplete';
    }
    super.initComponent();
  }

  override getValue(): number {
    return this.thumbs[0]?.value as number;
  }

  /** The value, and whether the thumb takes its time; or with the index 0 before them. */
  override setValue(...args: any[]): any {
    const [value, second] = args;
    const hasIndex = args.length > 3 || (args.length > 1 && isNumber(second));
    return hasIndex ? super.setValue(...args) : super.setValue(0, [value].flat()[0], ...args.slice(1));
  }

  override isEntering(): boolean {
    return this.dragging;
  }

  override getNearest(_trackpoint: number): Thumb | undefined {
    return this.thumbs[0];
  }
}

declare module '../component/widgets' {
  interface Widgets {
    slider: { type: Slider; options: SliderOptions };
    sliderfield: Widgets['slider'];
  }
}
