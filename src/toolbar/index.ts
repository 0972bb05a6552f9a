export {
  ToolbarFill,
  ToolbarItem,
  ToolbarSeparator,
  ToolbarSpacer,
  ToolbarText,
  type ToolbarTextOptions,
} from './items';
export { Toolbar, type ToolbarOptions } from './Toolbar';
