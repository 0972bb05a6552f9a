import './elementScroll';
import './translatable/Translatable';

export { Scroller } from './Scroller';
export { SizeMonitor } from './SizeMonitor';
