import type { BufferedRendererOptions } from '../grid/buffered/BufferedRenderer';
import type { CellEditingOptions } from '../grid/editing/CellEditing';
import type { RowEditingOptions } from '../grid/editing/RowEditing';
import type { FiltersOptions } from '../grid/filters/Filters';
import type { RowExpanderOptions } from '../grid/plugin/RowExpander';
import type { RowWidgetOptions } from '../grid/plugin/RowWidget';
import type { TreeViewDragDropOptions } from '../tree/plugin/TreeViewDragDrop';
import type { ViewDragDropOptions } from '../view/ViewDragDrop';
import type { ClipboardOptions } from './AbstractClipboard';
import type { ResponsiveOptions } from './Responsive';
import type { Items } from './widgets';

/** What every plug-in can be configured with. */
export interface PluginOptions {
  id: string;
  disabled: boolean;
  /** Which parts of a grid with locked columns get the plug-in: the whole, one half, or each half one of its own. */
  lockableScope: 'top' | 'locked' | 'normal' | 'both';
}

/** Options of plug-ins by type key. An application's own plug-ins add theirs. */
export interface PluginTypes {
  bufferedrenderer: BufferedRendererOptions;
  cellediting: CellEditingOptions;
  clipboard: ClipboardOptions;
  gridfilters: FiltersOptions;
  gridheaderreorderer: object;
  gridheaderresizer: object;
  gridviewdragdrop: ViewDragDropOptions;
  lazyitems: { items: Items };
  mouseenter: { element: string; delegate: string; handler: any; leaveHandler: any; scope: any };
  responsive: ResponsiveOptions;
  rowediting: RowEditingOptions;
  rowexpander: RowExpanderOptions;
  rowwidget: RowWidgetOptions;
  selectionreplicator: object;
  treeviewdragdrop: TreeViewDragDropOptions;
  viewport: object;
}

/** A plug-in, its config, or its type key. */
export type PluginConfig =
  | keyof PluginTypes
  | { [K in keyof PluginTypes]: { ptype: K } & Partial<PluginOptions & PluginTypes[K]> }[keyof PluginTypes]
  | ({ ptype?: undefined; wclass: string } & Partial<PluginOptions>)
  | { init(host: any): void };
