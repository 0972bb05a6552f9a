export { MenuManager } from './Manager';
export { Menu, type MenuGiven, type MenuOptions } from './Menu';
export { MenuBar, type MenuBarOptions } from './MenuBar';
export { MenuCheckItem, type MenuCheckItemOptions } from './MenuCheckItem';
export { MenuItem, type MenuItemOptions } from './MenuItem';
export { MenuSeparator } from './MenuSeparator';
export { ColorMenu, type ColorMenuOptions, DateMenu, type DateMenuOptions } from './pickers';
