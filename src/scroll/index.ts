import './elementScroll';
import './translatable/Translatable';

export { LockingScroller } from './LockingScroller';
export { Scroller } from './Scroller';
export { SizeMonitor } from './SizeMonitor';
