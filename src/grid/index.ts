import './ColumnComponentLayout';
import './ColumnLayout';
import './view/TableLayout';
import './view/TableScroller';

export { BufferedRenderer, type BufferedRendererOptions } from './buffered/BufferedRenderer';
export { CellContext } from './CellContext';
export { ColumnManager } from './ColumnManager';
export { ActionColumn, type ActionColumnOptions, type ActionItem } from './column/ActionColumn';
export { ActionProxy } from './column/ActionProxy';
export { BooleanColumn, type BooleanColumnOptions } from './column/BooleanColumn';
export { CheckColumn, type CheckColumnEvents, type CheckColumnOptions } from './column/CheckColumn';
export {
  type CellField,
  type CellRenderer,
  Column,
  type ColumnEvents,
  type ColumnItem,
  type ColumnOptions,
} from './column/Column';
export { DateColumn, type DateColumnOptions } from './column/DateColumn';
export { NumberColumn, type NumberColumnOptions } from './column/NumberColumn';
export { RowNumberer, type RowNumbererOptions } from './column/RowNumberer';
export { TemplateColumn, type TemplateColumnOptions } from './column/TemplateColumn';
export { WidgetColumn, type WidgetColumnOptions } from './column/WidgetColumn';
export { CellEditing, type CellEditingOptions } from './editing/CellEditing';
export { CellEditor, type CellEditorOptions } from './editing/CellEditor';
export {
  Editing as GridEditing,
  type EditingContext,
  type EditingEvents,
  type EditingOptions,
} from './editing/Editing';
export { RowEditing, type RowEditingOptions } from './editing/RowEditing';
export { RowEditor, type RowEditorOptions } from './editing/RowEditor';
export {
  type ButtonPosition,
  RowEditorButtons,
  type RowEditorButtonsOptions,
} from './editing/RowEditorButtons';
export { AbstractSummary, type AbstractSummaryOptions } from './feature/AbstractSummary';
export { Feature, type FeatureOptions } from './feature/Feature';
export { Grouping, type GroupingOptions, GroupingSummary } from './feature/Grouping';
export { GroupStore } from './feature/GroupStore';
export { RowBody, type RowBodyOptions } from './feature/RowBody';
export { Summary, type SummaryOptions } from './feature/Summary';
export type { FeatureConfig, FeatureTypes } from './feature/types';
export { BooleanFilter, type BooleanFilterOptions } from './filters/BooleanFilter';
export {
  ColumnFilter,
  type ColumnFilterConfig,
  type ColumnFilterOptions,
  type ColumnFilterTypes,
} from './filters/ColumnFilter';
export { DateFilter, type DateFilterOptions } from './filters/DateFilter';
export { Filters, type FiltersOptions } from './filters/Filters';
export { ListFilter, type ListFilterOptions } from './filters/ListFilter';
export { NumberFilter, type NumberFilterOptions } from './filters/NumberFilter';
export { SingleFilter } from './filters/SingleFilter';
export { StringFilter, type StringFilterOptions } from './filters/StringFilter';
export { TriFilter } from './filters/TriFilter';
export { GridViewDropZone } from './GridViewDropZone';
export {
  HeaderContainer,
  type HeaderContainerEvents,
  type HeaderContainerOptions,
} from './header/HeaderContainer';
export { HeaderDragZone } from './header/HeaderDragZone';
export { HeaderDropZone } from './header/HeaderDropZone';
export { Lockable, type LockingPanel } from './locking/Lockable';
export { LockingHeader } from './locking/LockingHeader';
export { LockingView } from './locking/LockingView';
export type { LockableOptions } from './locking/options';
export { RowSynchronizer } from './locking/RowSynchronizer';
export { MultiSelector, type MultiSelectorOptions } from './MultiSelector';
export { MultiSelectorSearch, type MultiSelectorSearchOptions } from './MultiSelectorSearch';
export { NavigationModel as GridNavigationModel } from './NavigationModel';
export { GridPanel, type GridPanelOptions } from './panel/GridPanel';
export { TablePanel, type TablePanelEvents, type TablePanelOptions } from './panel/TablePanel';
export { GridClipboard } from './plugin/GridClipboard';
export { GridDragDrop } from './plugin/GridDragDrop';
export { HeaderReorderer } from './plugin/HeaderReorderer';
export { HeaderResizer } from './plugin/HeaderResizer';
export { RowExpander, type RowExpanderOptions } from './plugin/RowExpander';
export { RowWidget, type RowWidgetOptions } from './plugin/RowWidget';
export {
  PropertyGrid,
  type PropertyGridEvents,
  type PropertyGridOptions,
  type PropertyOptions,
} from './property/PropertyGrid';
export { PropertyHeader } from './property/PropertyHeader';
export { PropertyReader, PropertyRecord, PropertyStore } from './property/PropertyStore';
export { RowContext } from './RowContext';
export { Cells } from './selection/Cells';
export { Columns } from './selection/Columns';
export type { Extension } from './selection/extension';
export { Replicator } from './selection/Replicator';
export { Rows } from './selection/Rows';
export { SelectionExtender, type SelectionExtenderOptions } from './selection/SelectionExtender';
export { SpreadsheetModel, type SpreadsheetModelOptions } from './selection/SpreadsheetModel';
export type { Actionable } from './view/actionableMode';
export type { CellValues } from './view/cellValues';
export { TableView, type TableViewEvents, type TableViewOptions } from './view/TableView';
