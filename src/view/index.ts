export { AbstractView, type AbstractViewOptions } from './AbstractView';
export { BoundList, type BoundListOptions, type ListField } from './BoundList';
export { BoundListKeyNav, TagKeyNav } from './BoundListKeyNav';
export { ViewDragDrop, type ViewDragDropOptions } from './DragDrop';
export { type ViewDragData, ViewDragZone, type ViewDragZoneOptions } from './DragZone';
export { type DropHandlers, ViewDropZone, type ViewDropZoneOptions } from './DropZone';
export { NavigationModel } from './NavigationModel';
export { NodeCache } from './NodeCache';
export { View, type ViewOptions } from './View';
