export { MultiSlider, type MultiSliderEvents, type MultiSliderOptions } from './MultiSlider';
export { Slider, type SliderOptions } from './Slider';
export { SliderTip, type SliderTipOptions } from './SliderTip';
export { SliderWidget, type SliderWidgetOptions } from './SliderWidget';
export { Thumb as SliderThumb } from './Thumb';
