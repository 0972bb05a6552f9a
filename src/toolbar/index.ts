export { Breadcrumb, type BreadcrumbEvents, type BreadcrumbOptions } from './Breadcrumb';
export {
  ToolbarFill,
  ToolbarItem,
  ToolbarSeparator,
  ToolbarSpacer,
  ToolbarText,
  type ToolbarTextOptions,
} from './items';
export {
  type PageData,
  PagingToolbar,
  type PagingToolbarEvents,
  type PagingToolbarOptions,
} from './PagingToolbar';
export { Toolbar, type ToolbarOptions } from './Toolbar';
