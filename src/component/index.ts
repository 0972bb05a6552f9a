import './ViewDomain';
import './Identifiable';
import './StyleCacher';
import './laterFonts';
import './Responsive';

export { AbstractClipboard, type ClipboardFormat, type ClipboardOptions } from './AbstractClipboard';
export { Component, type ComponentEvents, type ComponentOptions } from './Component';
export { ComponentDragger } from './ComponentDragger';
export { ComponentLoader } from './ComponentLoader';
export { ComponentManager } from './ComponentManager';
export { ComponentQuery } from './ComponentQuery';
export { FocusableContainer } from './FocusableContainer';
export { LoadMask, type LoadMaskOptions } from './LoadMask';
export { Plugin } from './Plugin';
export { PluginManager } from './PluginManager';
export type { PluginConfig, PluginOptions, PluginTypes } from './pluginTypes';
export { Queryable } from './Queryable';
export { Widget, type WidgetOptions } from './Widget';
export {
  type ConfigOf,
  type Item,
  type ItemDefaults,
  type ItemHandler,
  type Items,
  type Widgets,
  widget,
} from './widgets';
export { WindowManager, ZIndexManager } from './ZIndexManager';
