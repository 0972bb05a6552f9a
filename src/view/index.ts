export { AbstractView, type AbstractViewEvents, type AbstractViewOptions } from './AbstractView';
export { BoundList, type BoundListOptions, type ListField } from './BoundList';
export { BoundListKeyNav, TagKeyNav } from './BoundListKeyNav';
export { NavigationModel } from './NavigationModel';
export { NodeCache } from './NodeCache';
export { View, type ViewEvents, type ViewOptions } from './View';
export { ViewDragDrop, type ViewDragDropOptions } from './ViewDragDrop';
export { type ViewDragData, ViewDragZone, type ViewDragZoneOptions } from './ViewDragZone';
export { type DropHandlers, ViewDropZone, type ViewDropZoneOptions } from './ViewDropZone';
