export { CellModel } from './CellModel';
export { CheckboxModel, type CheckboxModelOptions } from './CheckboxModel';
export { DataViewModel, type DataViewModelOptions } from './DataViewModel';
export { RowModel } from './RowModel';
export { SelectionModel, type SelectionModelOptions } from './SelectionModel';
export {
  TreeModel as TreeSelectionModel,
  type TreeModelOptions as TreeSelectionModelOptions,
} from './TreeModel';
export type {
  Navigation,
  SelectionEvents,
  SelectionMode,
  SelectionModelConfig,
  SelectionModelTypes,
} from './types';
