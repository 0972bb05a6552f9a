export { MenuManager } from './Manager';
export { Menu, type MenuEvents, type MenuGiven, type MenuOptions } from './Menu';
export { MenuBar, type MenuBarOptions } from './MenuBar';
export { MenuCheckItem, type MenuCheckItemEvents, type MenuCheckItemOptions } from './MenuCheckItem';
export { MenuItem, type MenuItemEvents, type MenuItemOptions } from './MenuItem';
export { MenuSeparator } from './MenuSeparator';
export { ColorMenu, type ColorMenuOptions, DateMenu, type DateMenuOptions } from './pickers';
