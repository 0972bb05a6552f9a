export { BaseField, type BaseFieldEvents, type BaseFieldOptions } from './field/BaseField';
export { Field as FormField, type FieldOptions as FormFieldOptions } from './field/Field';
export { NumberField, type NumberFieldOptions } from './field/NumberField';
export { PickerField, type PickerFieldEvents, type PickerFieldOptions } from './field/PickerField';
export { SpinnerField, type SpinnerFieldEvents, type SpinnerFieldOptions } from './field/Spinner';
export { TextArea, type TextAreaOptions } from './field/TextArea';
export {
  TextField,
  type TextFieldEvents,
  type TextFieldOptions,
  type TriggerConfig,
} from './field/TextField';
export { TriggerField } from './field/TriggerField';
export { type ValidationType, VTypes } from './field/VTypes';
export { type Insertion, Labelable, type LabelableOptions } from './Labelable';
export { ComponentTrigger } from './trigger/ComponentTrigger';
export { SpinnerTrigger, type SpinnerTriggerOptions } from './trigger/SpinnerTrigger';
export { Trigger, type TriggerOptions } from './trigger/Trigger';
