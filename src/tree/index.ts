export { TreeViewDragDrop, type TreeViewDragDropOptions } from './plugin/TreeViewDragDrop';
export { TreeColumn, type TreeColumnOptions } from './TreeColumn';
export { TreeNavigationModel } from './TreeNavigationModel';
export { TreePanel, type TreePanelEvents, type TreePanelOptions } from './TreePanel';
export { TreeView, type TreeViewEvents, type TreeViewOptions } from './TreeView';
export { TreeViewDragZone, type TreeViewDragZoneOptions } from './TreeViewDragZone';
export { TreeViewDropZone, type TreeViewDropZoneOptions } from './TreeViewDropZone';
