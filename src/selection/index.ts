export { DataViewModel, type DataViewModelOptions } from './DataViewModel';
export { SelectionModel, type SelectionModelOptions } from './SelectionModel';
export type { Navigation, SelectionEvents, SelectionMode } from './types';
