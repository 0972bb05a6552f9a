export { Button, type ButtonOptions } from './Button';
export { ButtonElement } from './ButtonElement';
export { CycleButton, type CycleButtonOptions } from './Cycle';
export { ButtonManager } from './Manager';
export { SegmentedButton, type SegmentedButtonOptions } from './Segmented';
export { SplitButton, type SplitButtonOptions } from './Split';
