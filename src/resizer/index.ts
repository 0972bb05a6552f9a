import './SplitterTracker';
import './BorderSplitterTracker';

export { BorderSplitter } from './BorderSplitter';
export { Splitter, type SplitterOptions } from './Splitter';
