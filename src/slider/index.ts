export { MultiSlider, type MultiSliderEvents, type MultiSliderOptions } from './Multi';
export { Slider, type SliderOptions } from './Single';
export { Thumb as SliderThumb } from './Thumb';
export { SliderTip, type SliderTipOptions } from './Tip';
export { SliderWidget, type SliderWidgetOptions } from './Widget';
