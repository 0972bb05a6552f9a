export { Button, type ButtonOptions } from './Button';
export { ButtonElement } from './ButtonElement';
export { CycleButton, type CycleButtonOptions } from './CycleButton';
export { ButtonManager } from './Manager';
export { SegmentedButton, type SegmentedButtonOptions } from './SegmentedButton';
export { SplitButton, type SplitButtonOptions } from './SplitButton';
