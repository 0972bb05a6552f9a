export { Button, type ButtonEvents, type ButtonOptions } from './Button';
export { ButtonElement } from './ButtonElement';
export { CycleButton, type CycleButtonEvents, type CycleButtonOptions } from './CycleButton';
export { ButtonManager } from './Manager';
export { SegmentedButton, type SegmentedButtonEvents, type SegmentedButtonOptions } from './SegmentedButton';
export { SplitButton, type SplitButtonEvents, type SplitButtonOptions } from './SplitButton';
