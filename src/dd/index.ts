export { DragTracker } from './DragTracker';
