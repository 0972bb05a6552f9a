import type { ButtonOptions } from '../button/Button';
import type { ConfigOf, Item, Items, Widgets } from '../component/widgets';
import type { ContainerEvents, ContainerOptions } from '../container/Container';
import type { ItemCollection } from '../core/collection/MixedCollection';
import type { Listeners } from '../core/Observable';
import type { Glyph } from '../dom/Glyph';
import type { Side } from '../layout/component/dockAxes';
import type { ToolbarOptions } from '../toolbar/Toolbar';
import type { Header, HeaderOptions } from './Header';
import type { Panel } from './Panel';
import type { Rotation, TextAlign } from './Title';
import type { Tool, ToolOptions } from './Tool';

/** What handlers of a panel's events get, beside those of any container. */
export interface PanelEvents extends ContainerEvents {
  beforeclose: [panel: Panel];
  close: [panel: Panel];
  titlechange: [panel: Panel, title: string | null, old: string | null];
  iconchange: [panel: Panel, icon: string | null, old: string | null];
  iconclschange: [panel: Panel, iconCls: string | null, old: string | null];
  glyphchange: [panel: Panel, glyph: Glyph | null, old: Glyph | null];
  beforecollapse: [panel: Panel, direction: Side | undefined, animate: boolean | number];
  collapse: [panel: Panel];
  beforeexpand: [panel: Panel, animate: boolean | number];
  expand: [panel: Panel];
  /** A region begins to slide; it can be kept from sliding out. */
  beginfloat: [panel: Panel];
  endfloat: [panel: Panel];
  float: [panel: Panel];
  unfloat: [panel: Panel];
  dragstart: [dragger: any, event: any];
  drag: [dragger: any, event: any];
  dragend: [dragger: any, event: any];
  beforepinchange: [panel: Panel, pinned: boolean];
  pinchange: [panel: Panel, pinned: boolean];
}

/** A tool bar: the list of its items, its options, or one that is there already. */
export type ToolbarGiven =
  | readonly (Item<ButtonOptions> | null | undefined)[]
  | (Partial<ToolbarOptions> & { wtype?: Exclude<keyof Widgets, 'pagingtoolbar'> })
  | ConfigOf<'pagingtoolbar'>
  | { readonly isComponent: true }
  | null;

/** What a panel can be configured with. */
export interface PanelOptions extends ContainerOptions {
  listeners: Listeners<PanelEvents> | null;
  /** Markup. */
  title: string | null;
  icon: string | null;
  iconCls: string | null;
  glyph: Glyph | string | number | null;
  iconAlign: Side;
  titleAlign: TextAlign;
  /** "default" turns the title of a header at the side. */
  titleRotation: Rotation | 'default';
  headerPosition: Side;
  /** False for none at all, or options of the header, or one that is there already. */
  header: false | Partial<HeaderOptions> | Header;
  preventHeader: boolean;
  tools: (Tool | Partial<ToolOptions>)[];
  closable: boolean;
  /** Name of the method that closing calls. */
  closeAction: string;
  closeToolText: string;
  /** Width of the outer border: false for none, true for the theme's own. */
  border: boolean | number | string;
  bodyBorder: boolean | number;
  bodyPadding: boolean | number | string;
  bodyCls: string | string[];
  bodyStyle: string | Record<string, any> | (() => Record<string, any>);
  frame: boolean;
  frameHeader: boolean;
  alwaysFramed: boolean;
  overlapHeader: boolean;
  unstyled: boolean;
  /** Tool bars on the four sides, as lists of items or options. */
  tbar: ToolbarGiven;
  bbar: ToolbarGiven;
  lbar: ToolbarGiven;
  rbar: ToolbarGiven;
  /** Buttons at the foot, equally wide. */
  fbar: ToolbarGiven;
  buttons: ToolbarGiven;
  buttonAlign: 'left' | 'center' | 'right';
  minButtonWidth: number;
  dockedItems: Items | ItemCollection;
  /** Reference of the button that the Enter key clicks. */
  defaultButton: string;
  defaultButtonTarget: string;
  headerOverCls: string;
  ignoreHeaderBorderManagement: boolean;
  disableCloseToolFocus: boolean;
  manageHeight: boolean;
  /** Lets docked items decide the size too: 1 the height, 2 the width, true both. */
  shrinkWrapDock: boolean | number;
  bodyAriaRole: string;
  bodyWrapAriaRole: string;
  bodyAriaRenderAttributes: Record<string, any>;
  bodyWrapAriaRenderAttributes: Record<string, any>;

  collapsible: boolean;
  /** Whether, or towards which side, the panel starts collapsed. */
  collapsed: boolean | Side;
  collapseDirection: Side;
  /** What is left of a collapsed panel: a bar in itself, one in its place, or a line. */
  collapseMode: 'header' | 'placeholder' | 'mini';
  collapseFirst: boolean;
  collapsedCls: string;
  /** A number is the duration in milliseconds. */
  animCollapse: boolean | number;
  floatable: boolean;
  titleCollapse: boolean;
  hideCollapseTool: boolean;
  collapseToolText: string;
  expandToolText: string;
  placeholder: any;
  placeholderCollapseHideMode: number;

  simpleDrag: boolean;
  constrain: boolean;
  constrainHeader: boolean;
  constrainTo: any;
  liveDrag: boolean;
  /** For classes with the mixin `Pinnable`, which say in `updatePinned` what pinning means. */
  pinnable: boolean;
  pinnedTip: string;
  unpinnedTip: string;
}
