export { AbstractTreeItem, type TreeItemOptions } from './AbstractTreeItem';
export { RootTreeItem } from './RootTreeItem';
export { TreeItem } from './TreeItem';
export { type ItemClick, TreeList, type TreeListEvents, type TreeListOptions } from './TreeList';
