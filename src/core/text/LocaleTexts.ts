import type {
  AbstractView,
  BasicForm,
  BooleanColumn,
  BooleanFilter,
  CheckboxGroup,
  ColorMenu,
  ComboBox,
  DateField,
  DateFilterOptions,
  DateMenu,
  DatePicker,
  FieldSet,
  FileField,
  Filters,
  GridDragDrop,
  Grouping,
  HeaderContainer,
  HtmlEditor,
  ListFilter,
  Lockable,
  MenuCheckItem,
  MessageBox,
  MonthPicker,
  MultiSelector,
  MultiSelectorSearch,
  NumberColumn,
  NumberField,
  NumberFilterOptions,
  PagingToolbar,
  Panel,
  PropertyHeader,
  RadioGroup,
  RowEditing,
  RowEditor,
  StringFilter,
  Tab,
  TextField,
  TimeField,
  TimePicker,
  TreeViewDragDrop,
} from '../..';
import type { BaseField } from '../../form/field/BaseField';

type Some<Class, Name extends keyof Class> = Partial<Pick<Class, Name>>;
type Texts<Name extends string> = Partial<Record<Name, string>>;
type BoundTexts = 'minOnlyMessage' | 'maxOnlyMessage' | 'bothMessage';

/** Title and text of each button's tip. */
type ButtonTips = Record<
  | 'bold'
  | 'italic'
  | 'underline'
  | 'increasefontsize'
  | 'decreasefontsize'
  | 'backcolor'
  | 'forecolor'
  | 'justifyleft'
  | 'justifycenter'
  | 'justifyright'
  | 'insertunorderedlist'
  | 'insertorderedlist'
  | 'createlink'
  | 'sourceedit',
  readonly [title: string, text: string]
>;

/**
 * The members that languages replace, by class. Characters stand for themselves: no references such as "&#160;".
 * What `applyLocale` derives from the rest of a language is named only where it differs.
 */
export interface LocaleTexts {
  'data.validator.Bound'?: Texts<'emptyMessage'>;
  'data.validator.Email'?: Texts<'message'>;
  'data.validator.Exclusion'?: Texts<'message'>;
  'data.validator.Format'?: Texts<'message'>;
  'data.validator.Inclusion'?: Texts<'message'>;
  'data.validator.Length'?: Texts<BoundTexts>;
  'data.validator.Presence'?: Texts<'message'>;
  'data.validator.Range'?: Texts<BoundTexts | 'nanMessage'>;
  'data.validator.Validator'?: Texts<'message'>;

  'panel.Panel'?: Some<Panel, 'closeToolText' | 'collapseToolText' | 'expandToolText'>;
  'panel.Pinnable'?: Texts<'pinnedTip' | 'unpinnedTip'>;
  'window.Window'?: Texts<'closeToolText' | 'minimizeToolText' | 'maximizeToolText' | 'restoreToolText'>;
  'resizer.Splitter'?: Texts<'resizeText'>;
  ProgressBar?: Texts<'ariaLabel'>;
  'tab.Tab'?: Some<Tab, 'closeText'>;
  'menu.CheckItem'?: Some<MenuCheckItem, 'submenuText'>;
  'menu.ColorPicker'?: Some<ColorMenu, 'ariaLabel'>;
  'menu.DatePicker'?: Some<DateMenu, 'ariaLabel'>;
  'window.MessageBox'?: Some<MessageBox, 'buttonText'>;
  'layout.container.boxOverflow.Menu'?: Texts<'triggerText'>;
  'toolbar.Paging'?: Some<
    PagingToolbar,
    | 'beforePageText'
    | 'afterPageText'
    | 'firstText'
    | 'prevText'
    | 'nextText'
    | 'lastText'
    | 'refreshText'
    | 'displayMsg'
    | 'emptyMsg'
  >;

  'view.AbstractView'?: Some<AbstractView, 'loadingText'>;
  'view.View'?: Some<AbstractView, 'emptyText'>;
  'view.MultiSelector'?: Some<MultiSelector, 'emptyText' | 'removeRowTip' | 'addToolText'>;
  'view.MultiSelectorSearch'?: Some<MultiSelectorSearch, 'searchText' | 'noResultsText'>;
  'tree.plugin.TreeViewDragDrop'?: Some<TreeViewDragDrop, 'dragText'>;
  'selection.CheckboxModel'?: Texts<
    'headerAriaLabel' | 'headerSelectText' | 'headerDeselectText' | 'rowSelectText' | 'rowDeselectText'
  >;

  'form.Basic'?: Some<BasicForm, 'waitTitle'>;
  'form.CheckboxGroup'?: Some<CheckboxGroup, 'blankText'>;
  'form.RadioGroup'?: Some<RadioGroup, 'blankText'>;
  'form.FieldSet'?: Some<FieldSet, 'descriptionText' | 'expandText'>;
  'form.FieldContainer'?: Texts<'ariaErrorText'>;
  'form.field.Base'?: Some<BaseField, 'invalidText' | 'ariaErrorText'>;
  'form.field.Text'?: Some<
    TextField,
    'blankText' | 'minLengthText' | 'maxLengthText' | 'regexText' | 'emptyText'
  >;
  'form.field.Number'?: Some<
    NumberField,
    'minText' | 'maxText' | 'nanText' | 'negativeText' | 'decimalPrecision'
  >;
  'form.field.ComboBox'?: Some<ComboBox, 'loadErrorText'>;
  'form.field.Date'?: Some<
    DateField,
    | 'format'
    | 'altFormats'
    | 'startDay'
    | 'formatText'
    | 'invalidText'
    | 'minText'
    | 'maxText'
    | 'disabledDaysText'
    | 'disabledDatesText'
    | 'ariaFormat'
    | 'ariaMinText'
    | 'ariaMaxText'
    | 'ariaDisabledDaysText'
    | 'ariaDisabledDatesText'
  >;
  'form.field.Time'?: Some<
    TimeField,
    'format' | 'altFormats' | 'formatText' | 'invalidText' | 'minText' | 'maxText'
  >;
  'form.field.File'?: Some<FileField, 'buttonText'>;
  'form.field.Tag'?: Texts<
    | 'ariaHelpText'
    | 'ariaHelpTextEditable'
    | 'ariaSelectedText'
    | 'ariaDeselectedText'
    | 'ariaNoneSelectedText'
    | 'ariaSelectedListLabel'
    | 'ariaAvailableListLabel'
  >;
  'form.field.VTypes'?: Texts<'emailText' | 'urlText' | 'alphaText' | 'alphanumText'>;
  'form.field.HtmlEditor'?: Some<HtmlEditor, 'createLinkText' | 'fontText'> & {
    buttonTips?: Partial<ButtonTips>;
  };

  'picker.Date'?: Some<
    DatePicker,
    | 'format'
    | 'startDay'
    | 'todayText'
    | 'todayTip'
    | 'minText'
    | 'maxText'
    | 'disabledDaysText'
    | 'disabledDatesText'
    | 'prevText'
    | 'nextText'
    | 'monthYearText'
    | 'monthYearFormat'
    | 'ariaTitleDateFormat'
    | 'ariaMinText'
    | 'ariaMaxText'
    | 'ariaDisabledDaysText'
    | 'ariaDisabledDatesText'
  >;
  'picker.Month'?: Some<MonthPicker, 'okText' | 'cancelText'>;
  'picker.Time'?: Some<TimePicker, 'format'>;

  'grid.header.Container'?: Some<HeaderContainer, 'sortAscText' | 'sortDescText' | 'columnsText'>;
  'grid.locking.Lockable'?: Some<Lockable, 'lockText' | 'unlockText'>;
  'grid.feature.Grouping'?: Some<Grouping, 'groupByText' | 'showGroupsText' | 'expandTip' | 'collapseTip'>;
  'grid.property.HeaderContainer'?: Some<
    PropertyHeader,
    'nameText' | 'valueText' | 'trueText' | 'falseText' | 'dateFormat'
  >;
  'grid.RowEditor'?: Some<RowEditor, 'saveBtnText' | 'cancelBtnText' | 'errorsText' | 'dirtyText'>;
  'grid.plugin.DragDrop'?: Some<GridDragDrop, 'dragText'>;
  'grid.plugin.RowEditing'?: Some<RowEditing, 'formAriaLabel'>;
  'grid.column.Column'?: Texts<'dirtyText' | 'checkedText' | 'uncheckedText' | 'partlyCheckedText'>;
  'grid.column.Boolean'?: Some<BooleanColumn, 'trueText' | 'falseText' | 'undefinedText'>;
  'grid.column.Number'?: Some<NumberColumn, 'format'>;
  'grid.filters.Filters'?: Some<Filters, 'menuFilterText'>;
  'grid.filters.filter.Boolean'?: Some<BooleanFilter, 'yesText' | 'noText'>;
  'grid.filters.filter.Date'?: Some<DateFilterOptions, 'fields' | 'dateFormat'>;
  'grid.filters.filter.List'?: Some<ListFilter, 'loadingText'>;
  'grid.filters.filter.Number'?: Some<NumberFilterOptions, 'emptyText' | 'fields'>;
  'grid.filters.filter.String'?: Some<StringFilter, 'emptyText'>;

  'sparkline.Box'?: { fieldTexts?: Record<'lq' | 'med' | 'uq' | 'lo' | 'ro' | 'lw' | 'rw', string> };
  'sparkline.Bullet'?: Texts<'targetText' | 'performanceText' | 'rangeText'>;
  'sparkline.TriState'?: Texts<'winText' | 'drawText' | 'lossText'>;
}
