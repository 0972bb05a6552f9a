import { Base } from '../core/class/Base';
import { create, define, override } from '../core/class/define';
import { join } from '../core/class/join';
import { destroy, isNumber, isString, id as makeId, validIdRe } from '../core/lang';
import { Dova } from '../core/namespace';
import { type Listeners, Observable } from '../core/Observable';
import { onReady } from '../core/ready';
import { get, getBody } from '../dom/lookups';
import { Positionable } from '../dom/Positionable';
import { GlobalEvents } from '../event/GlobalEvents';
import { Animate } from '../fx/Animate';
import type { Context } from '../layout/Context';
import { Accessible } from './Accessible';
import { Bindable } from './Bindable';
import { ComponentDelegation } from './ComponentDelegation';
import { ComponentManager } from './ComponentManager';
import { ElementContainer } from './ElementContainer';
import { Floating } from './Floating';
import { Focusable } from './Focusable';
import { Inheritable } from './Inheritable';
import { Keyboard } from './Keyboard';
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
import { Renderable } from './Renderable';
import { Stateful } from './Stateful';

/** What any component can be configured with. Every option is a member of the instance, too. */
export interface ComponentOptions {
  id: string;
  /** Names the component among its siblings. */
  itemId: string;
  cls: string;
  baseCls: string;
  componentCls: string;
  userCls: string | null;
  style: string | Record<string, string | number>;
  /** The look, by the name that the theme has for it. */
  ui: string;
  width: number | string;
  height: number | string;
  minWidth: number | null;
  minHeight: number | null;
  maxWidth: number | null;
  maxHeight: number | null;
  x: number;
  y: number;
  margin: number | string | boolean;
  padding: number | string | boolean;
  border: number | string | boolean;
  /** Which dimensions follow the content where no layout sets them: 1 the width, 2 the height. */
  shrinkWrap: number | boolean;
  hidden: boolean;
  hideMode: 'display' | 'visibility' | 'offsets' | 'clip';
  disabled: boolean;
  /** Markup, or a description of it. Texts that people have typed must be encoded. */
  html: string | object;
  tpl: any;
  data: any;
  renderTo: any;
  autoRender: any;
  autoShow: boolean;
  floating: boolean | { cls?: string };
  draggable: boolean | object;
  resizable: boolean | object;
  scrollable: boolean | string | object | null;
  plugins: any;
  listeners: Listeners;
  controller: any;
  viewModel: any;
  /** Expressions by config name. One without a name feeds `html`, so record values in it are markup as well. */
  bind: any;
  reference: string;
  keyMap: Record<string, any>;
  ariaRole: string;
  ariaLabel: string;
  flex: number;
  region: string;
  dock: string;
  weight: number | null;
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

/** Methods that mixins bring and subclasses extend. */
interface Hooks {
  beforeRender(): void;
  onRender(container?: any, position?: any): void;
  afterRender(): void;
  finishRenderChildren(): void;
  initRenderData(): Record<string, any>;
  setupRenderTpl(tpl: any): void;
  getFocusEl(): any;
  onFocusEnter(event: any): void;
  onFocusLeave(event: any): void;
}

export interface Component extends Blocks, Hooks {
  /** Config objects may carry members of their own. */
  [member: string]: any;
}

/** Members with what a rendered component has made for itself. */
const ownedNames = ['loadMask', 'dd', 'resizer', 'proxy', 'proxyWrap', 'resizerComponent'];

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
            setDocked(this: Component, dock: string) {
              return this.setDock(dock);
            },
          },
        },
      },
    });
    Object.defineProperties(this, {
      pendingLayouts: { get: () => layoutQueue.pendingLayouts },
      runningLayoutContext: { get: () => layoutQueue.runningLayoutContext },
      layoutSuspendCount: { get: () => layoutQueue.layoutSuspendCount },
    });
  }

  declare static readonly pendingLayouts: Context | null;
  declare static readonly runningLayoutContext: Context | null;
  declare static readonly layoutSuspendCount: number;

  static AUTO_ID = 1000;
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
  declare el: any;
  declare rendered: boolean;
  declare hidden: boolean;
  declare disabled: boolean;
  declare ownerCt: any;
  declare hasListeners: Record<string, number>;

  static fromElement(node: any, limit?: any, selector?: string): any {
    return ComponentManager.fromElement(node, limit, selector);
  }

  override construct(given?: any): void {
    const config = this.readConfig(given);
    this.initialConfig = config;
    this.getId();
    this.protoEl = new ProtoElement();
    this.beforeInitConfig(config);
    this.initConfig(config);
    if (!this.getScrollable()) {
      this.readOldScrollOptions();
    }
    if (this.whooks) {
      const { whooks } = this;
      delete this.whooks;
      override(this, whooks);
    }
    this.setupProtoEl();
    this.renderData ??= {};
    this.initComponent();
    if (!this.preventRegister) {
      ComponentManager.register(this);
    }
    this.initStateful();
    this.addStateEvents('resize');
    this.getController()?.init?.(this);
    for (const plugin of this.plugins ?? []) {
      this.initPlugin(plugin);
    }
    this.loader = this.getLoader();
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
    this.plugins = this.constructPlugins();
    const { width, height, listeners } = this;
    if (width != null || height != null) {
      this.setSize(width, height);
    }
    if (listeners) {
      this.on(listeners);
      this.listeners = null;
    }
    if (this.focusable) {
      this.initFocusable();
    }
  }

  /** What the method names of listeners are looked up on. */
  resolveListenerScope(scope?: any): any {
    return Bindable.prototype.resolveListenerScope.call(this, scope);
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

  /** Adds a value that differs from what was configured to a state record, which is made when needed. */
  addPropertyToState(state: any, name: string, ...given: [value?: any]): any {
    if (given.length || Object.hasOwn(this, name)) {
      const value = given.length ? given[0] : this[name];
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
      const isManaged = this.layout?.managePadding && this.contentPaddingProperty === 'padding';
      target.setStyle('padding', isManaged ? 0 : this.unitizeBox(padding === true ? 5 : padding));
    }
    if (margin != null) {
      target.setStyle('margin', this.unitizeBox(margin === true ? 5 : margin));
    }
    if (border != null) {
      this.setBorder(border, target);
    }
    if (cls && cls !== this.initialCls) {
      target.addCls(cls);
    }
    if (style && style !== this.initialStyle) {
      target.setStyle(style);
    }
    this.cls = null;
    this.initialCls = null;
    this.style = null;
    this.initialStyle = null;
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
    this.doDestroy();
    this.clearListeners();
    this.clearManagedListeners();
    this.destroying = false;
    this.isDestroying = false;
    super.destroy();
    this.destroyComponentDelegation();
  }

  /** Whether an owner is being destroyed, which takes the component along whoever is against it. */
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
    this.beforeDestroy();
    this.destroyBindable();
    if (owner?.remove && !owner.destroyed) {
      owner.remove(this, false);
    }
    this.stopAnimation();
    if (this.loader?.getTarget?.() === this) {
      // It may refresh the component for ever.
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
    this.onDestroy();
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
    for (const name in renderSelectors) {
      this[name] = this[name]?.isElement ? destroy(this[name]) : null;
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

onReady(() => {
  if (Dova.supports.HighContrastMode) {
    getBody().addCls(Component.ariaHighContrastModeCls);
  }
});
