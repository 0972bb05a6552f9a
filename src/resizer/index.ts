import './SplitterTracker';
import './BorderSplitterTracker';

export { BorderSplitter } from './BorderSplitter';
export { ColumnSplitter } from './ColumnSplitter';
export { Handle, type HandleOptions } from './Handle';
export { Resizer, type ResizerEvents, type ResizerOptions } from './Resizer';
export { ResizeTracker } from './ResizeTracker';
export { Splitter, type SplitterOptions } from './Splitter';
