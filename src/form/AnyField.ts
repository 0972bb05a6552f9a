import type { Component } from '../component/Component';
import type { CheckboxGroup } from './CheckboxGroup';
import type { Field } from './field/Field';
import type { FileField } from './field/FileField';
import type { Radio } from './field/Radio';

/** Any field of a form. What forms ask of boxes, groups of boxes, texts and files is only there on these. */
export type AnyField = Component &
  Field &
  Pick<Radio, 'isCheckbox' | 'isRadio' | 'inputValue' | 'getFormId' | 'getSiblings'> &
  Pick<CheckboxGroup, 'getBoxes'> &
  Pick<
    FileField,
    | 'isTextInput'
    | 'draft'
    | 'emptyText'
    | 'readOnly'
    | 'preventMark'
    | 'validateOnBlur'
    | 'getRawValue'
    | 'setRawValue'
    | 'clearOnSubmit'
    | 'fileInputEl'
    | 'restoreInput'
  >;
