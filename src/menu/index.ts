export { MenuBar, type MenuBarOptions } from './Bar';
export { MenuCheckItem, type MenuCheckItemOptions } from './CheckItem';
export { MenuItem, type MenuItemOptions } from './Item';
export { MenuManager } from './Manager';
export { Menu, type MenuGiven, type MenuOptions } from './Menu';
export { ColorMenu, type ColorMenuOptions, DateMenu, type DateMenuOptions } from './pickers';
export { MenuSeparator } from './Separator';
