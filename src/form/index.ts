export { Action as FormAction, type ActionOptions as FormActionOptions } from './action/Action';
export { DirectAction, DirectLoad, DirectSubmit } from './action/DirectAction';
export { Load as LoadAction } from './action/Load';
export { StandardSubmit, Submit as SubmitAction } from './action/Submit';
export { BasicForm, type BasicFormEvents, type BasicFormOptions } from './BasicForm';
export { CheckboxManager, RadioManager } from './boxManagers';
export { CheckboxGroup, type CheckboxGroupEvents, type CheckboxGroupOptions } from './CheckboxGroup';
export { FieldAncestor, type FieldAncestorOptions } from './FieldAncestor';
export { FieldContainer, type FieldContainerEvents, type FieldContainerOptions } from './FieldContainer';
export { FieldSet, type FieldSetEvents, type FieldSetOptions } from './FieldSet';
export { FormPanel, type FormPanelEvents, type FormPanelOptions } from './FormPanel';
export { BaseField, type BaseFieldEvents, type BaseFieldOptions } from './field/BaseField';
export { Checkbox, type CheckboxEvents, type CheckboxOptions } from './field/Checkbox';
export { ComboBox, type ComboBoxEvents, type ComboBoxOptions } from './field/ComboBox';
export type { QueryPlan } from './field/comboQueries';
export { DateField, type DateFieldEvents, type DateFieldOptions } from './field/DateField';
export { DisplayField, type DisplayFieldOptions } from './field/DisplayField';
export {
  Field as FormField,
  type FieldEvents as FormFieldEvents,
  type FieldOptions as FormFieldOptions,
} from './field/Field';
export { FileButton, type FileButtonEvents, type FileButtonOptions } from './field/FileButton';
export { FileField, type FileFieldOptions } from './field/FileField';
export { HiddenField } from './field/HiddenField';
export { HtmlEditor, type HtmlEditorEvents, type HtmlEditorOptions } from './field/HtmlEditor';
export { NumberField, type NumberFieldOptions } from './field/NumberField';
export { PickerField, type PickerFieldEvents, type PickerFieldOptions } from './field/PickerField';
export { Radio } from './field/Radio';
export { SpinnerField, type SpinnerFieldEvents, type SpinnerFieldOptions } from './field/SpinnerField';
export { TagField, type TagFieldEvents, type TagFieldOptions } from './field/TagField';
export { TextArea, type TextAreaOptions } from './field/TextArea';
export {
  TextField,
  type TextFieldEvents,
  type TextFieldOptions,
  type TriggerConfig,
} from './field/TextField';
export { TimeField, type TimeFieldOptions } from './field/TimeField';
export { TriggerField } from './field/TriggerField';
export { type ValidationType, VTypes } from './field/VTypes';
export { type Insertion, Labelable, type LabelableOptions } from './Labelable';
export { RadioGroup, type RadioGroupOptions } from './RadioGroup';
export { ComponentTrigger } from './trigger/ComponentTrigger';
export { SpinnerTrigger, type SpinnerTriggerOptions } from './trigger/SpinnerTrigger';
export { Trigger, type TriggerOptions } from './trigger/Trigger';
