import type { Action } from '../container/Action';
import type { Container } from '../container/Container';
import { Base } from '../core/class/Base';
import { create, define, override } from '../core/class/define';
import { join } from '../core/class/join';
import { checkOptions } from '../core/class/optionCheck';
import type { AnyClass } from '../core/class/types';
import { isDevelopment } from '../core/development';
import {
  batchLayouts,
  destroy,
  firstId,
  isNumber,
  isString,
  id as makeId,
  tell,
  validIdRe,
} from '../core/lang';
import { Dova } from '../core/namespace';
import { type Listeners, Observable } from '../core/Observable';
import { onReady } from '../core/ready';
import type { DovaElement } from '../dom/DovaElement';
import { get, getBody } from '../dom/lookups';
import { Positionable } from '../dom/Positionable';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import { Animate } from '../fx/Animate';
import type { Context } from '../layout/Context';
import type { LayoutItemOptions } from '../layout/types';
import { Accessible, type AccessibleOptions } from './Accessible';
import { Bindable, type BindableOptions } from './Bindable';
import { ComponentDelegation } from './ComponentDelegation';
import { ComponentManager } from './ComponentManager';
import { ElementContainer } from './ElementContainer';
import { Floating, type FloatingOptions } from './Floating';
import { Focusable, type FocusableOptions } from './Focusable';
import { Inheritable } from './Inheritable';
import { Keyboard, type KeyboardOptions } from './Keyboard';
import { type Content, content } from './members/content';
import { type DragResize, dragResize } from './members/dragResize';
import { componentListeners } from './members/elementListeners';
import { type Hierarchy, hierarchy } from './members/hierarchy';
import { type LayoutRequests, layoutQueue, layoutRequests } from './members/layoutRequests';
import { type Masking, masking } from './members/masking';
import { type Plugins, plugins } from './members/plugins';
import { type Position, position } from './members/position';
import { type Scrolling, scrolling } from './members/scrolling';
import { type Sizing, sizing } from './members/sizing';
import { type Styling, styling } from './members/styling';
import { type Visibility, visibility } from './members/visibility';
import { ProtoElement } from './ProtoElement';
import type { PluginConfig } from './pluginTypes';
import { Renderable } from './Renderable';
import type { ResponsiveOptions } from './Responsive';
import { Stateful, type StatefulOptions } from './Stateful';

/** Arguments of the events of an element, which components pass on: `click: { element: 'el', fn: 'onClick' }`. */
type ElementEvents = Record<
  | 'click'
  | 'dblclick'
  | 'contextmenu'
  | 'mousedown'
  | 'mousemove'
  | 'mouseup'
  | 'mouseover'
  | 'mouseout'
  | 'mouseenter'
  | 'mouseleave'
  | 'wheel'
  | 'keydown'
  | 'keypress'
  | 'keyup'
  | 'input'
  | 'change'
  | 'scroll'
  | 'tap'
  | 'doubletap'
  | 'longpress'
  | 'touchstart'
  | 'touchmove'
  | 'touchend',
  any[]
>;

/** Events of any component with the arguments that handlers get. Each subclass extends the list for its own. */
export interface ComponentEvents extends ElementEvents {
  beforerender: [component: Component];
  render: [component: Component];
  afterrender: [component: Component];
  boxready: [component: Component, width: number, height: number];
  resize: [component: Component, width: number, height: number, oldWidth?: number, oldHeight?: number];
  move: [component: Component, x: number, y: number];
  beforeshow: [component: Component];
  show: [component: Component];
  beforehide: [component: Component];
  hide: [component: Component];
  enable: [component: Component];
  disable: [component: Component];
  activate: [component: Component];
  deactivate: [component: Component];
  tofront: [component: Component, zIndex: number];
  zindexchange: [component: Component, zIndex: number];
  added: [component: Component, owner: Container, position: number];
  removed: [component: Component, owner: Container];
  focus: [component: Component, event: DovaEvent];
  blur: [component: Component, event: DovaEvent];
  focusenter: [component: Component, event: DovaEvent];
  focusleave: [component: Component, event: DovaEvent];
  beforestatesave: [component: Component, state: Record<string, any>];
  statesave: [component: Component, state: Record<string, any>];
  beforestaterestore: [component: Component, state: Record<string, any>];
  staterestore: [component: Component, state: Record<string, any>];
  beforedestroy: [component: Component];
  destroy: [component: Component];
}

/** What any component can be configured with. Every option is a member of the instance, too. */
export interface ComponentOptions
  extends AccessibleOptions,
    BindableOptions,
    FloatingOptions,
    FocusableOptions,
    KeyboardOptions,
    LayoutItemOptions,
    ResponsiveOptions,
    StatefulOptions {
  id: string;
  /** Names the component among its siblings. */
  itemId: string;
  /** The component that this one belongs to without being its item. */
  ownerCmp: any;
  listeners: Listeners<ComponentEvents> | null;
  /** Names of events that owners fire again. */
  bubbleEvents?: string | readonly string[];
  /** A plug-in, its config or its type key, or a list of them. */
  plugins: PluginConfig | readonly PluginConfig[] | null;
  /** Methods that take the place of the class's in this one instance; they reach those by `callParent`. */
  whooks: Record<string, any>;

  cls: string | string[] | null;
  baseCls: string;
  componentCls: string;
  userCls: string | string[] | null;
  disabledCls: string;
  overCls: string;
  /** Class for the element that the component is rendered into. */
  ctCls: string;
  style: string | Record<string, string | number> | null;
  /** The look, by the name that the theme has for it. */
  ui: string;
  uiCls: string[];

  width: number | string | null;
  height: number | string | null;
  minWidth: number | null;
  minHeight: number | null;
  maxWidth: number | null;
  maxHeight: number | null;
  x: number;
  y: number;
  /** The place in the page, where `x` and `y` don't say one. */
  pageX?: number;
  pageY?: number;
  margin: number | string | boolean;
  padding: number | string | boolean;
  border: number | string | boolean;
  /** Which dimensions follow the content where no layout sets them: 1 the width, 2 the height, true both. */
  shrinkWrap: number | boolean;
  /** The size is up to style sheets. */
  liquidLayout: boolean;
  componentLayout: any;
  deferLayouts: boolean;

  hidden: boolean;
  hideMode: 'display' | 'visibility' | 'offsets' | 'clip';
  /** Where showing grows from and hiding shrinks to: an element or a component. */
  animateTarget: any;
  autoShow: boolean;
  disabled: boolean;
  maskOnDisable: boolean;
  /** Name of the member whose element a mask covers. */
  maskElement: string | null;
  /** Stays visible when the owner collapses. */
  collapseImmune: boolean;

  /** The element, or its tag. */
  autoEl: string | Record<string, any>;
  /** Markup, or a description of it. Texts that people have typed must be encoded. */
  html: string | object | null;
  /** Writes `data` as markup: a template, its text, or its lines. */
  tpl: any;
  tplWriteMode: 'overwrite' | 'append' | 'insertFirst' | 'insertBefore' | 'insertAfter';
  data: any;
  /** An element of the page that moves into the component, or its id. */
  contentEl: any;
  /** Fetches the content: a URL is the least. */
  loader: any;
  /** An element of the page that becomes the component's own, or its id. */
  el: any;
  /** Element, or its id, into which the component is rendered at once. */
  renderTo: any;
  /** The same at the first `show`; true for the page's body. */
  autoRender: any;
  renderTpl: any;
  renderData: Record<string, any>;
  renderSelectors: Record<string, string>;
  childEls: any;

  draggable: boolean | object;
  droppable: boolean;
  resizable: boolean | object;
  /** The sides that can be dragged: "all", or some of "n e s w ne nw se sw". */
  resizeHandles: string;
  /** True for both directions, "x" or "y" for one, or options of the scroller. */
  scrollable: boolean | 'x' | 'y' | 'horizontal' | 'vertical' | 'both' | object | null;
  touchAction: Record<string, any> | null;

  /** Draws the frame that the theme has for the component. */
  frame: boolean;
  /** For the fields below: whether models validate them. */
  modelValidation: boolean;
  preventRegister: boolean;
  preserveElOnDestroy: boolean;
}

type Blocks = Content &
  DragResize &
  Hierarchy &
  LayoutRequests &
  Masking &
  Plugins &
  Position &
  Scrolling &
  Sizing &
  Styling &
  Visibility;

export interface Component
  extends ComponentOptions,
    Blocks,
    Inheritable,
    Floating,
    Positionable,
    Observable,
    ComponentDelegation,
    Bindable,
    Animate,
    ElementContainer,
    Renderable,
    Stateful,
    Focusable,
    Accessible,
    Keyboard {
  readonly wtype: string;
  /** All type keys of the class and its ancestors. */
  readonly wtypes: string[];
  readonly wtypesChain: string[];
  readonly wtypesMap: Record<string, true>;
  listeners: any;
  plugins: any;
  /** The scroller, once there is one. */
  scrollable: any;
  getScrollable(): any;
  setScrollable(scrollable: any): this;
  getData(): any;
  setData(data: any): this;
  getMinWidth(): number | null;
  setMinWidth(width: number | null): this;
  getMinHeight(): number | null;
  setMinHeight(height: number | null): this;
  getMaxWidth(): number | null;
  setMaxWidth(width: number | null): this;
  getMaxHeight(): number | null;
  setMaxHeight(height: number | null): this;
  getTouchAction(): Record<string, any> | null;
  setTouchAction(actions: Record<string, any> | null): this;

  // Methods that answer the component itself, so that calls can be chained
  show(animateTarget?: any, callback?: ((this: any) => unknown) | null, scope?: any): this;
  hide(animateTarget?: any, callback?: ((this: any) => unknown) | null, scope?: any): this;
  showAt(x: any, y?: any, animate?: any): this;
  showBy(target: any, position?: string, offsets?: any): this;
  setVisible(visible: boolean): this;
  setHidden(hidden: boolean): this;
  enable(silent?: boolean, fromParent?: boolean): this;
  disable(silent?: boolean, fromParent?: boolean): this;
  setDisabled(disabled: boolean): this;
  setSize(width: any, height?: any): this;
  setWidth(width: number | string | null | undefined): this;
  setHeight(height: number | string | null | undefined): this;
  setPosition(x: any, y?: any, animate?: any): this;
  setBox(box: any, animate?: any): this;
  setDock(dock: ComponentOptions['dock']): this;
  addCls(...names: any[]): this;
  removeCls(...names: any[]): this;
  toggleCls(name: string, state?: boolean): this;
  setStyle(name: any, value?: any): this;
  toFront(preventFocus?: boolean): this;
  toBack(): this;
  center(): this;
  alignTo(target: any, position?: string, offsets?: any, animate?: any): this;
  animate(options: any): this;
  stopAnimation(): this;

  // Where mixins and blocks differ
  getBubbleTarget(): any;
  initEvents(): void;
  initInheritedState(state: any, inner?: any): void;
}

/** Members with what a rendered component has made for itself. */
const ownedNames = ['loadMask', 'dd', 'resizer', 'proxy', 'proxyWrap', 'resizerComponent'] as const;

/** Base of everything that people see and use. */
export class Component extends Base {
  static {
    join(
      this,
      content,
      componentListeners,
      dragResize,
      hierarchy,
      layoutRequests,
      masking,
      plugins,
      position,
      scrolling,
      sizing,
      styling,
      visibility,
    );
    define(this, 'Dova.Component', {
      alternateClassName: 'Dova.AbstractComponent',
      wtype: ['component', 'box'],
      mixins: {
        inheritable: Inheritable,
        floating: Floating,
        positionable: Positionable,
        observable: Observable,
        componentDelegation: ComponentDelegation,
        bindable: Bindable,
        animate: Animate,
        elementCt: ElementContainer,
        renderable: Renderable,
        state: Stateful,
        focusable: Focusable,
        accessible: Accessible,
        keyboard: Keyboard,
      },
      $configPrefixed: false,
      $configStrict: false,
      clearPropertiesOnDestroy: 'async',
      isComponent: true,
      config: {
        data: null,
        maxHeight: null,
        maxWidth: null,
        minHeight: null,
        minWidth: null,
        scrollable: null,
      },
      renderConfig: { touchAction: null },
      childEls: {
        frameTable: { frame: true },
        frameTL: { frame: 'tl' },
        frameTC: { frame: 'tc' },
        frameTR: { frame: 'tr' },
        frameML: { frame: 'ml' },
        frameBody: { frame: 'mc' },
        frameMR: { frame: 'mr' },
        frameBL: { frame: 'bl' },
        frameBC: { frame: 'bc' },
        frameBR: { frame: 'br' },
      },
      baseCls: 'w-component',
      validIdRe,
      borderBoxCls: 'w-border-box',
      rootCls: 'w-body',
      scrollerCls: 'w-scroll-scroller',
      disabledCls: 'w-item-disabled',
      userCls: null,
      ui: 'default',
      uiCls: [],
      hidden: false,
      hideMode: 'display',
      disabled: false,
      disabling: false,
      maskOnDisable: true,
      maskElement: null,
      masked: false,
      autoShow: false,
      autoRender: false,
      shrinkWrap: 2,
      liquidLayout: false,
      deferLayouts: false,
      componentLayout: 'autocomponent',
      floating: false,
      toFrontOnShow: true,
      defaultAlign: 'c-c',
      alignTarget: null,
      draggable: false,
      resizeHandles: 'all',
      tplWriteMode: 'overwrite',
      frameSize: null,
      frame: false,
      weight: null,
      allowDomMove: true,
      contentPaddingProperty: 'padding',
      horizontalPosProp: 'left',
      manageLayoutScroll: true,
      defaultBindProperty: 'html',
      synthetic: false,
      rendered: false,
      layoutSuspendCount: 0,
      suspendLayout: false,
      _isLayoutRoot: false,
      componentLayoutCounter: 0,
      pluginsInitialized: false,
      hierarchyEventSource: GlobalEvents,
      $eventOptions: { ...Observable.prototype.$eventOptions, delegate: true, element: true },
      deprecated: {
        5: {
          methods: {
            addClass(this: Component, ...names: any[]) {
              return this.addCls(...names);
            },
            removeClass(this: Component, ...names: any[]) {
              return this.removeCls(...names);
            },
            doComponentLayout(this: Component) {
              this.updateLayout();
              return this;
            },
            forceComponentLayout(this: Component) {
              this.updateLayout();
            },
            setDocked(this: Component, dock: ComponentOptions['dock']) {
              return this.setDock(dock);
            },
          },
        },
      },
    });
    if (isDevelopment) {
      (this as AnyClass).onExtended((cls: AnyClass, body: object) =>
        checkOptions(Object.getPrototypeOf(cls), { ...body }, cls.$className || 'A class without a name'),
      );
    }
    Object.defineProperties(this, {
      pendingLayouts: { get: () => layoutQueue.pendingLayouts },
      runningLayoutContext: { get: () => layoutQueue.runningLayoutContext },
      layoutSuspendCount: { get: () => layoutQueue.layoutSuspendCount },
    });
  }

  declare static readonly pendingLayouts: Context | null;
  declare static readonly runningLayoutContext: Context | null;
  declare static readonly layoutSuspendCount: number;

  static AUTO_ID = firstId + 1000;
  static readonly DIRECTION_TOP = 'top';
  static readonly DIRECTION_RIGHT = 'right';
  static readonly DIRECTION_BOTTOM = 'bottom';
  static readonly DIRECTION_LEFT = 'left';
  static readonly VERTICAL_DIRECTION_Re = /^(?:top|bottom)$/;
  static readonly INVALID_ID_CHARS_Re = /[.,\s]/g;
  static readonly ariaHighContrastModeCls = 'w-aria-highcontrast';
  static readonly hierarchyEventSource: Observable = GlobalEvents;
  static readonly updateLayout = layoutQueue.updateLayout;
  static readonly flushLayouts = layoutQueue.flushLayouts;
  static readonly suspendLayouts = layoutQueue.suspendLayouts;
  static readonly resumeLayouts = layoutQueue.resumeLayouts;
  static readonly cancelLayout = layoutQueue.cancelLayout;

  declare readonly isComponent: true;
  declare id: string;
  declare el: DovaElement;
  declare rendered: boolean;
  declare hidden: boolean;
  declare disabled: boolean;
  /** The container. Of which class it is depends on that of the component. */
  // biome-ignore lint/plugin/declared-any: owners of any class
  declare ownerCt: any;
  declare hasListeners: Record<string, number>;
  /** Whether the id is a generated one, which the next visit of the page won't have. */
  declare autoGenId?: boolean;
  /** Holds classes and styles until there is an element; null from then on. */
  declare protoEl: ProtoElement;
  /** The action that the component was made from. */
  declare baseAction?: Action;
  /** The container that makes the component, while it does. */
  declare $initParent?: Component | null;
  /** The owner with which the component is being destroyed. */
  declare goesWith?: Component | null;
  declare isDestroying: boolean;
  /** Listeners for elements that rendering will bring. */
  declare afterRenderEvents?: Record<string, any[]> | null;
  declare initialCls: ComponentOptions['cls'];
  declare initialStyle: ComponentOptions['style'];
  declare borderBoxCls: string;
  declare rootCls: string;
  declare scrollerCls: string;
  declare contentPaddingProperty: string;
  declare horizontalPosProp: 'left' | 'right';

  static fromElement(node: any, limit?: any, selector?: string): any {
    return ComponentManager.fromElement(node, limit, selector);
  }

  constructor(options?: Partial<ComponentOptions>, ...more: any[]) {
    super(options, ...more);
  }

  override construct(given?: any, ..._more: any[]): void {
    const config = this.readConfig(given);
    this.initialConfig = config;
    this.getId();
    if (isDevelopment) {
      checkOptions(this.self, config, `${this.id} (${this.$className})`);
    }
    this.protoEl = new ProtoElement();
    this.beforeInitConfig(config);
    this.initConfig(config);
    if (!this.getScrollable()) {
      this.readOldScrollOptions();
    }
    if (this.whooks) {
      const { whooks } = this;
      delete (this as Partial<Component>).whooks;
      override(this, whooks);
    }
    this.setupProtoEl();
    this.renderData ??= {};
    this.initComponent();
    if (isDevelopment && !this.pluginsInitialized) {
      console.warn(
        `${this.id} (${this.$className}): its initComponent doesn't call that of the parent class`,
      );
    }
    if (!this.preventRegister) {
      ComponentManager.register(this);
    }
    this.initStateful();
    this.addStateEvents('resize');
    this.tellController('init');
    for (const plugin of this.plugins ?? []) {
      this.initPlugin(plugin);
    }
    if (this.loader) {
      this.loader = this.getLoader();
    }
    if (this.disabled) {
      this.disabled = false;
      this.disable(true);
    }
    if (this.renderTo) {
      this.render(this.renderTo);
    }
    if (this.autoShow && !this.$initParent) {
      this.show();
    }
    this.baseAction?.addComponent(this);
  }

  /** Called before any option is applied. */
  beforeInitConfig(_config?: any): void {}

  /** The config from whatever is given: a config, a component, an action, an element or its id. */
  private readConfig(given: any = {}): any {
    if (given.initialConfig) {
      if (given.isAction) {
        this.baseAction = given;
      }
      return given.initialConfig;
    }
    const config =
      isString(given) || given.tagName || given.dom
        ? { applyTo: given, id: isString(given) ? given : (given.id ?? given) }
        : given;
    if (config.cmpCls) {
      console.warn('Dova.Component: cmpCls has been deprecated. Please use componentCls.');
      const { cmpCls, ...rest } = config;
      return { ...rest, componentCls: cmpCls };
    }
    return config;
  }

  /** Called once the options are there. Subclasses make their parts here, then call this. */
  initComponent(): void {
    if (this.plugins) {
      this.plugins = this.constructPlugins();
    }
    this.pluginsInitialized = true;
    // Plug-ins may have decided on them.
    const { width, height } = this;
    if (width != null || height != null) {
      this.setSize(width, height);
    }
    this.initListeners();
    if (this.focusable) {
      this.initFocusable();
    }
  }

  /** What the method names of listeners are looked up on. */
  resolveListenerScope(scope?: any, method?: string): any {
    return Bindable.prototype.resolveListenerScope.call(this, scope, method);
  }

  // ---- Ids and configs

  getId(): string {
    const id = this.id ?? this.initialConfig?.id;
    if (id == null) {
      const prefix = this.wtype?.replace(Component.INVALID_ID_CHARS_Re, '-') ?? 'dova-comp';
      this.id = `${prefix}-${++Component.AUTO_ID}`;
      this.autoGenId = true;
    } else {
      this.id = id;
    }
    return this.id;
  }

  getItemId(): string {
    return this.itemId ?? this.id;
  }

  cloneConfig(overrides: any = {}): any {
    const id = overrides.id ?? makeId(null, 'dova-');
    return new this.self({ ...this.initialConfig, ...overrides, id });
  }

  getLoader(): any {
    const { loader } = this;
    if (!loader) {
      return null;
    }
    if (!loader.isLoader) {
      return create('Dova.ComponentLoader', { ...loader, target: this });
    }
    loader.setTarget(this);
    return loader;
  }

  /** What is saved of a stateful component: the sizes that people have changed. Subclasses add to it. */
  getState(): Record<string, any> | null {
    let state: Record<string, any> | null = null;
    for (const name of ['width', 'height', 'flex']) {
      state = this.addPropertyToState(state, name);
    }
    return state;
  }

  /** Adds a value that differs from what was configured to a state record, which is made when needed. */
  addPropertyToState(state: any, name: string, ...given: [value?: any]): any {
    if (given.length || Object.hasOwn(this, name)) {
      const value = given.length ? given[0] : (this as any)[name];
      if (value !== this.initialConfig[name]) {
        return { ...state, [name]: value };
      }
    }
    return state;
  }

  // ---- The element

  setupProtoEl(): void {
    const { protoEl, cls, style } = this;
    protoEl.addCls(this.initCls());
    if (cls) {
      this.initialCls = cls;
      protoEl.addCls(cls);
    }
    if (style) {
      this.initialStyle = style;
      protoEl.setStyle(style);
    }
  }

  initCls(): string[] {
    const { baseCls, componentCls } = this;
    const classes = [baseCls];
    const { targetCls } = this.getComponentLayout();
    if (targetCls) {
      classes.push(targetCls);
    }
    if (componentCls) {
      classes.push(componentCls);
    } else {
      this.componentCls = baseCls;
    }
    return classes;
  }

  /** Writes the styles that options stand for, on the element or on what stands in for it. */
  initStyles(target: any): void {
    const { padding, margin, border, cls, style, x, y, width, height } = this;
    if (padding != null) {
      const isManaged = (this as any).layout?.managePadding && this.contentPaddingProperty === 'padding';
      target.setStyle('padding', isManaged ? 0 : this.unitizeBox(padding === true ? 5 : padding));
    }
    if (margin != null) {
      target.setStyle('margin', this.unitizeBox(margin === true ? 5 : margin));
    }
    if (border != null) {
      this.setBorder(border, target);
    }
    if (cls) {
      if (cls !== this.initialCls) {
        target.addCls(cls);
      }
      this.cls = null;
      this.initialCls = null;
    }
    if (style) {
      if (style !== this.initialStyle) {
        target.setStyle(style);
      }
      this.style = null;
      this.initialStyle = null;
    }
    const inPixels = (value: any) => (isNumber(value) ? `${value}px` : value);
    if (x != null) {
      target.setStyle(this.horizontalPosProp, inPixels(x));
    }
    if (y != null) {
      target.setStyle('top', inPixels(y));
    }
    if (!this.ownerCt || this.floating) {
      if (Dova.scopeCss) {
        target.addCls(this.rootCls);
      }
      target.addCls(this.borderBoxCls);
    }
    if (this.liquidLayout || !this.frameSize) {
      if (width != null) {
        target.setStyle('width', inPixels(width));
      }
      if (height != null) {
        target.setStyle('height', inPixels(height));
      }
    }
  }

  /** Takes an element as the component's own. Subclasses may have chosen its wrapper before. */
  wrapPrimaryEl(node: any): void {
    this.el = this.el?.isElement ? this.el : get(node);
    this.el.component = this;
    if (this.floating) {
      this.initFloating();
    }
  }

  // ---- The end

  override destroy(): void {
    if (this.destroyed || this.destroying) {
      return;
    }
    if (
      this.hasListeners.beforedestroy &&
      this.fireEvent('beforedestroy', this) === false &&
      !this.isTornDown()
    ) {
      return;
    }
    this.destroying = true;
    this.isDestroying = true;
    if (this.floating && this.rendered) {
      // While the parts are still there: a dialog that closes gives the focus back.
      this.revertFocus();
    }
    this.releaseAll();
    this.clearListeners();
    this.clearManagedListeners();
    this.destroying = false;
    this.isDestroying = false;
    super.destroy();
    this.destroyComponentDelegation();
  }

  /** Has each class release what it holds, also when one that an application has derived from it fails in that. */
  private releaseAll(): void {
    let members = this;
    while (members && this.componentLayout !== null) {
      if (Object.hasOwn(members, 'doDestroy')) {
        tell(members.doDestroy, this);
      }
      members = Object.getPrototypeOf(members);
    }
  }

  /** Whether an owner is being destroyed: listeners can't keep the component then. */
  private isTornDown(): boolean {
    return !!this.goesWith || !!this.getRefOwner()?.destroying;
  }

  beforeDestroy(): void {}
  onDestroy(): void {}

  /** Releases everything in order. Subclasses release their own things first. */
  doDestroy(): void {
    const owner = this.floatParent ?? this.ownerCt;
    const { rendered, zIndexManager } = this;
    if (this.floating) {
      this.floatParent = null;
      if (zIndexManager && !zIndexManager.destroyed) {
        zIndexManager.unregister(this);
      }
    }
    this.removeBindings();
    tell(this.beforeDestroy, this);
    this.destroyBindable();
    if (owner?.remove && !owner.destroyed) {
      owner.remove(this, false);
    }
    this.stopAnimation();
    if (this.loader?.getTarget?.() === this) {
      // A loader that refreshes the component every so often would go on.
      this.loader = destroy(this.loader);
    }
    if (rendered) {
      for (const name of ownedNames) {
        if (this[name]) {
          this[name] = destroy(this[name]);
        }
      }
      destroy(this.scrollable, this.contentEl);
    }
    this.focusableContainer?.onFocusableChildDestroy(this);
    if (this.focusable) {
      this.destroyFocusable();
    }
    destroy(
      this.componentLayout?.isLayout ? this.componentLayout : null,
      this.loadMask,
      this.floatingDescendants,
    );
    tell(this.onDestroy, this);
    destroy(this.plugins);
    if (rendered) {
      layoutQueue.cancelLayout(this, true);
    }
    this.componentLayout = null;
    if (this.hasListeners.destroy) {
      this.fireEvent('destroy', this);
    }
    if (!this.preventRegister) {
      ComponentManager.unregister(this);
    }
    this.destroyStateful();
    if (this.floating) {
      this.onFloatDestroy();
    }
    if (rendered) {
      this.releaseElements();
    }
  }

  private releaseElements(): void {
    const { el, renderSelectors } = this;
    this._keyMapListener?.destroy();
    ElementContainer.prototype.destroy.call(this as never);
    const members = this as Record<string, any>;
    for (const name in renderSelectors) {
      members[name] = members[name]?.isElement ? destroy(members[name]) : null;
    }
    el.component = null;
    if (!this.preserveElOnDestroy) {
      const owner = this.goesWith;
      el.destroy(!!owner?.rendered && !owner.preserveElOnDestroy && owner.el.contains(el));
    }
    this.rendered = false;
  }
}

Object.assign(Dova, {
  suspendLayouts: layoutQueue.suspendLayouts,
  resumeLayouts: layoutQueue.resumeLayouts,
});

// What is as wide as the page has no owner that would lay it out anew.
GlobalEvents.on('resize', () => {
  batchLayouts(() => {
    for (const each of ComponentManager.getAll()) {
      if (each.rendered && !each.ownerCt && !each.floating && each.getSizeModel().width.natural) {
        each.updateLayout();
      }
    }
  });
});

onReady(() => {
  if (Dova.supports.HighContrastMode) {
    getBody().addCls(Component.ariaHighContrastModeCls);
  }
});
