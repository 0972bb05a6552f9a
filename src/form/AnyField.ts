import type { Component } from '../component/Component';
import type { Model } from '../data/model/Model';
import type { CheckboxGroup } from './CheckboxGroup';
import type { ComboBox } from './field/ComboBox';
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

/** The field of an editor, with what only texts and lists have. */
export type EditorField = AnyField &
  Partial<
    Pick<
      ComboBox,
      'inputEl' | 'selectOnFocus' | 'isExpanded' | 'collapse' | 'alignPicker' | 'multiSelect' | 'valueField'
    >
  > & {
    autoSize?(): void;
    findRecordByDisplay?(text: unknown): Model | false;
  };
