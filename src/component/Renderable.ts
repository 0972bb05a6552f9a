import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import type { AnyClass, ClassBody } from '../core/class/types';
import {
  isNumber,
  isString,
  id as makeId,
  makeIdSelector,
  raise,
  resumeLayouts,
  suspendLayouts,
} from '../core/lang';
import { Dova } from '../core/namespace';
import { XTemplate } from '../core/text/XTemplate';
import { DomHelper } from '../dom/DomHelper';
import { DovaElement } from '../dom/DovaElement';
import { setUpDocument } from '../dom/documentSetup';
import { get, getBody, getDetachedBody, getDom, getElementById } from '../dom/lookups';
import type { Component } from './Component';
import { type FrameInfo, frameTableTpl, frameTpl, framing } from './framing';
import { flushRenderConfigs, makeRenderSetter, processRenderConfig } from './renderConfigs';
import { followRoom } from './room';

const staticRoles =
  'presentation article definition directory document img heading math note banner complementary contentinfo navigation search undefined null';

const boxNames = ['x', 'y', 'width', 'height'] as const;

type Framing = typeof framing;

/** A template into which components write their content. */
interface ContentTemplate extends XTemplate {
  renderContent(out: string[], values: any): void;
}

export interface Renderable extends Framing {}

/** Turns a component into elements of the document. */
export class Renderable extends Base {
  static {
    join(this, framing);
    define(this, 'Dova.util.Renderable', {
      mixinId: 'renderable',
      frameTpl,
      frameTableTpl,
      ariaEl: 'el',
      ariaUsesMainElement: true,
      _layerCls: 'w-layer',
      _fixedLayerCls: 'w-fixed-layer',
      /** Roles that say nothing of a state. */
      ariaStaticRoles: Object.fromEntries(staticRoles.split(' ').map((role) => [role, true])),
      /** 0 not rendered, 1 preparing, 2 described, 3 in the document, 4 with its content. */
      _renderState: 0,
      renderTpl: new XTemplate({
        fn(this: ContentTemplate, out: string[], values: any) {
          this.renderContent(out, values);
        },
      }),
      onClassMixedIn(host: AnyClass) {
        processRenderConfig(host, host.prototype);
        host.onExtended((subclass: AnyClass, body: ClassBody) => processRenderConfig(subclass, { ...body }));
        Object.assign(host, { processRenderConfig });
      },
    });
  }

  static readonly makeRenderSetter = makeRenderSetter;
  static readonly processRenderConfig = processRenderConfig;

  /** The element that assistive technology is told of; before rendering, the name of its member. */
  // biome-ignore lint/plugin/declared-any: an element or a name
  declare ariaEl: any;
  declare ariaRenderAttributes?: Record<string, any> | null;
  declare ariaStaticRoles: Record<string, true>;
  /** The element around the component's own. */
  declare container: DovaElement;
  /** Widths of the frame that the theme draws, if it does. */
  declare frameSize: FrameInfo | false | null;
  declare frameBody?: DovaElement | null;
  /** Whether the frame's body gets the component's height, less the frame. */
  declare _syncFrameHeight?: boolean;
  declare alwaysFramed?: boolean;
  /** Class for the element that holds the items. */
  declare layoutTargetCls?: string;
  /** Whether there are elements at both ends that hold the focus inside. */
  declare tabGuard?: boolean;
  declare ariaUsesMainElement: boolean;
  declare private _layerCls: string;
  declare private _fixedLayerCls: string;
  declare _renderState: number;
  /** From the description of the element until it is in the document. */
  declare rendering?: boolean | null;
  /** Former values of options that wait for a phase of rendering, by phase and name. */
  declare renderConfigs?: Record<number, Record<string, unknown>>;
  /** False leaves an element that was there before in its place. */
  declare allowDomMove: boolean;
  /** Whether the content has to be written into an element that was there before. */
  declare private needsRenderTpl?: boolean;
  /** Id of the markup that an element which was there before takes the place of. */
  declare private $pid?: string | null;
  declare private overflowInited?: boolean;
  declare private markupStyle?: string | Record<string, any>;

  /** Renders into an element now, before the child at a position. */
  render(this: Component, container?: any, position?: any): void {
    if (this.rendered || this.destroyed) {
      return;
    }
    setUpDocument();
    const { skipLayout } = this;
    if (this.el && !this.el.isElement) {
      this.wrapPrimaryEl(this.el);
    }
    if (!skipLayout) {
      suspendLayouts();
    }
    try {
      const target = this.initContainer(container);
      const before = this.getInsertPosition(position);
      const isPlaced = this.el ? this.adoptElement(target, before) : this.insertElement(target, before);
      if (isPlaced) {
        this.finishRender(position);
      }
    } finally {
      if (!skipLayout) {
        const isDetached = this.container === Dova.detachedBodyEl;
        resumeLayouts(!this.hidden && !isDetached);
      }
    }
  }

  insertElement(this: Component, target: any, before: any): boolean {
    const tree = this.getRenderTree();
    if (!tree) {
      return false;
    }
    const { ownerLayout } = this;
    const final = ownerLayout?.transformItemRenderTree?.(tree) ?? tree;
    const node = before ? DomHelper.insertBefore(before, final) : DomHelper.append(target, final);
    this.wrapPrimaryEl(node);
    this.cacheRefEls();
    return true;
  }

  adoptElement(this: Component, target: any, before: any): boolean {
    if (this.isRenderVetoed()) {
      return false;
    }
    this.beforeRender();
    this.needsRenderTpl = true;
    this.rendering = true;
    this._renderState = 2;
    this.initStyles(this.el);
    if (this.allowDomMove !== false) {
      target.dom.insertBefore(this.el.dom, before ?? null);
    }
    return true;
  }

  initContainer(this: Component, given?: any): any {
    let container = given;
    if (!container && this.el) {
      container = this.el.dom.parentNode;
      this.allowDomMove = false;
    }
    this.container = container?.dom ? container : get(container);
    if (given && !this.container) {
      raise(`No element "${given}" for "${this.id}"`);
    }
    return this.container;
  }

  getInsertPosition(this: Component, position?: any): any {
    return isNumber(position) ? this.container.dom.childNodes[position] : getDom(position);
  }

  doAutoRender(this: Component): void {
    if (!this.rendered) {
      const { renderTo, autoRender, floating } = this;
      this.render(
        floating ? (renderTo ?? document.body) : typeof autoRender === 'boolean' ? getBody() : autoRender,
      );
    }
  }

  // ---- The description of the element

  /** What the owner writes into its own markup; null when a listener is against it. */
  getRenderTree(this: Component): Record<string, any> | null {
    if (this.isRenderVetoed()) {
      return null;
    }
    this.beforeRender();
    this.rendering = true;
    this._renderState = 2;
    const config = this.getElConfig();
    // Strict policies drop styles from markup, so the node gets them.
    if (config.style) {
      this.markupStyle = config.style;
      config.style = undefined;
    }
    if (this.el) {
      // An element there already takes the place of this one afterwards.
      this.$pid = makeId(null, 'dova-element-');
      config.id = this.$pid;
    }
    return config;
  }

  private isRenderVetoed(this: Component): boolean {
    return (
      !!this.hasListeners.beforerender && (this.fireEvent('beforerender', this) === false || this.destroyed)
    );
  }

  beforeRender(this: Component): void {
    this._renderState = 1;
    if (this.ariaEl !== 'el') {
      this.ariaUsesMainElement = false;
    }
    this.tellController('beforeRender');
    this.initBindable();
    flushRenderConfigs(this);
    this.addCls(this.userCls);
    const { floating } = this;
    if (floating) {
      this.addCls(this.fixed ? this._fixedLayerCls : this._layerCls);
      this.addCls((floating as { cls?: string }).cls);
    }
    if (!this.frame && this.alwaysFramed) {
      this.frame = true;
    }
    const componentLayout = this.getComponentLayout();
    if (!componentLayout.initialized) {
      componentLayout.initLayout();
    }
    this.initOverflow();
    this.setUI(this.ui);
  }

  getElConfig(this: Component): Record<string, any> {
    const { autoEl, protoEl, id } = this;
    const frameInfo = this.getFrameInfo();
    const config: Record<string, any> = {
      tag: 'div',
      tpl: frameInfo ? this.initFramingTpl(frameInfo.table) : this.initRenderTpl(),
    };
    this.initStyles(protoEl);
    if (this.layoutTargetCls && !frameInfo) {
      protoEl.addCls(this.layoutTargetCls);
    }
    protoEl.writeTo(config);
    protoEl.flush();
    if (isString(autoEl)) {
      config.tag = autoEl;
    } else {
      Object.assign(config, autoEl);
    }
    if (this.ariaUsesMainElement) {
      Object.assign(config, this.getAriaRenderAttributes());
    }
    config.id = id;
    if (frameInfo) {
      config.tplData = { ...this.getFrameRenderData(), renderData: this.initRenderData() };
    } else {
      config.tplData = this.initRenderData();
    }
    if (this.ariaRenderAttributes) {
      this.ariaRenderAttributes = null;
    }
    return config;
  }

  /** Role and state for assistive technology; static roles have no state. */
  getAriaRenderAttributes(this: Component): Record<string, any> {
    const { ariaRole, ariaLabel } = this;
    if (!ariaRole) {
      return {};
    }
    const attributes: Record<string, any> = { role: ariaRole };
    if (!this.ariaStaticRoles[ariaRole]) {
      attributes['aria-hidden'] = !!this.hidden;
      attributes['aria-disabled'] = !!this.disabled;
      if (ariaLabel && !this.ariaLabelledBy) {
        attributes['aria-label'] = ariaLabel;
      }
      const { collapsible, collapsed } = this as { collapsible?: boolean; collapsed?: unknown };
      if (collapsible) {
        attributes['aria-expanded'] = !collapsed;
      }
      Object.assign(attributes, this.ariaRenderAttributes, this.ariaAttributes);
    }
    return attributes;
  }

  initRenderData(this: Component): Record<string, any> {
    const { id, ui, uiCls, baseCls, componentCls, frame, tabGuard, scrollerCls, ariaEl } = this;
    return {
      $comp: this,
      id,
      ui,
      uiCls,
      baseCls,
      componentCls,
      frame,
      hasTabGuard: !!tabGuard,
      scrollerCls,
      childElCls: this._getChildElCls(),
      ariaEl,
      ariaAttributes: this.ariaUsesMainElement ? undefined : this.getAriaRenderAttributes(),
      ...this.renderData,
    };
  }

  _getChildElCls(): string {
    return '';
  }

  initRenderTpl(this: Component): any {
    const tpl = this.getTpl('renderTpl');
    if (tpl && !tpl.renderContent) {
      this.setupRenderTpl(tpl);
    }
    return tpl;
  }

  /** Lets the template call what components write. Classes share it, so the component comes with the data. */
  setupRenderTpl(tpl: any): void {
    tpl.renderContent = (out: string[], values: any) => values.$comp.doRenderContent(out, values);
    tpl.renderBody = tpl.renderContent;
  }

  doApplyRenderTpl(this: Component, out: string[], values: any): void {
    if (!this.rendered) {
      this.initRenderTpl()?.applyOut(values.renderData, out);
    }
  }

  /** Writes the component's own content: its markup, then its template's output. */
  doRenderContent(this: Component, out: string[], _values?: any): void {
    const { html, tpl, data } = this;
    if (html || (html as unknown) === 0) {
      DomHelper.generateMarkup(html, out);
      (this as Partial<Component>).html = undefined;
    }
    if (tpl && data) {
      this.data = data.isEntity ? data.getData(true) : data;
      this.getTpl('tpl').applyOut(this.data, out);
    }
  }

  // ---- Once the element is there

  /** Binds the inserted element and does what comes after. */
  finishRender(this: Component, position?: any): void {
    if (!this.el || this.$pid) {
      this.bindInserted();
    } else if (this.needsRenderTpl) {
      const tpl = this.initRenderTpl();
      // The element for the content is made by the template.
      const target = this.frameBody ?? this.el;
      if (tpl) {
        target.dom.insertAdjacentHTML('afterbegin', tpl.apply(this.initRenderData()));
        this.cacheRefEls();
      }
    }
    const { markupStyle } = this;
    if (markupStyle) {
      this.markupStyle = undefined;
      this.el.dom.style.cssText += isString(markupStyle)
        ? markupStyle
        : DomHelper.generateStyles(markupStyle);
    }
    this.el.component = this;
    this.container ??= get(this.el.dom.parentNode);
    if (this.ctCls) {
      this.container.addCls(this.ctCls);
    }
    this.onRender(this.container, position);
    if (!this.overflowInited) {
      this.initOverflow();
    }
    this.el.setVisibilityMode((DovaElement as any)[this.hideMode.toUpperCase()]);
    if (this.overCls && !(this as { handleMouseEvents?: boolean }).handleMouseEvents) {
      this.el.hover(this.addOverCls, this.removeOverCls, this);
    }
    if (this.hasListeners.render) {
      this.fireEvent('render', this);
      if (this.destroyed) {
        return;
      }
    }
    this.afterRender();
    if (this.focusable) {
      // Coming to the front takes the focus, as early as in listeners of the next event.
      this.initFocusableElement();
    }
    if (this.hasListeners.afterrender) {
      this.fireEvent('afterrender', this);
      if (this.destroyed) {
        return;
      }
    }
    this.initEvents();
    if (this.getInheritedConfig('masked', true)) {
      this.joinCovered();
    }
    if (this.hidden) {
      this.el.hide();
    }
  }

  private bindInserted(this: Component): void {
    const id = this.$pid ?? this.id;
    const node =
      this.container?.dom.querySelector(makeIdSelector(id)) ??
      getElementById(id) ??
      // The page may not have the container of an item yet.
      this.ownerCt?.el?.dom.querySelector(makeIdSelector(id));
    if (!this.el) {
      this.wrapPrimaryEl(node);
      return;
    }
    this.$pid = null;
    if (!this.el.isElement) {
      this.wrapPrimaryEl(this.el);
    }
    const { dom } = this.el;
    node.parentNode.insertBefore(dom, node);
    dom.prepend(...node.childNodes);
    this.el.addCls(node.className);
    node.remove();
  }

  onRender(this: Component, _container?: any, _position?: any): void {
    const { scrollable } = this;
    this.applyRenderSelectors();
    if (scrollable?.isScroller) {
      scrollable.setElement(this.getOverflowEl());
    }
    this.rendering = null;
    this.rendered = true;
    this._renderState = 3;
    flushRenderConfigs(this);
    this.lastBox = null;
    for (const name of boxNames) {
      const value = this[name];
      const isPlace = name === 'x' || name === 'y';
      if (isPlace ? value != null : isNumber(value) && !this.frameSize) {
        this.lastBox ??= {};
        this.lastBox[name] = value;
      }
    }
    this.el.lastBox = this.lastBox;
  }

  applyRenderSelectors(this: Component): void {
    const { renderSelectors, el } = this;
    this.attachChildEls(el);
    const { ariaEl } = this;
    this.ariaEl = isString(ariaEl) ? ((this as any)[ariaEl] ?? el) : (ariaEl ?? el);
    for (const name in renderSelectors) {
      (this as any)[name] = el.selectNode(renderSelectors[name], false);
    }
  }

  /** Wraps every element that a template has named, so that it is found by its id. */
  cacheRefEls(this: Component, given?: any): void {
    const root = given?.dom ?? given ?? this.el.dom;
    for (const node of root.querySelectorAll('[data-ref]')) {
      get(node);
    }
  }

  afterRender(this: Component): void {
    const { contentEl, protoEl, x, y, pageX, pageY } = this;
    this.finishRenderChildren();
    this._renderState = 4;
    if (contentEl) {
      const element = get(contentEl);
      element.component = this;
      element.removeCls(['w-hidden', 'w-hidden-display', 'w-hidden-offsets']);
      this.getContentTarget().appendChild(element);
      this.contentEl = element;
    }
    if (protoEl) {
      protoEl.replay(this.el);
      this.protoEl = null as never;
    }
    if (!this.ownerCt && !this.skipLayout) {
      followRoom(this);
      this.updateLayout();
    }
    if (!(x != null && y != null) && (pageX != null || pageY != null)) {
      this.setPagePosition(pageX, pageY);
    }
    if (this.disableOnRender) {
      this.onDisable();
    }
    this.tellController('afterRender');
  }

  finishRenderChildren(this: Component): void {
    this.getComponentLayout().finishRender();
  }

  /** Places a component that floats, and says that it has its size. */
  afterFirstLayout(this: Component, width: number, height: number): void {
    let { x, y } = this;
    if (!this.ownerLayout) {
      if (this.floating && !this.preventDefaultAlign && (x == null || y == null)) {
        const target = this.alignTarget ?? this.floatParent?.getTargetEl() ?? this.container;
        const page = this.getXYInSight(target, this.defaultAlign, this.alignOffset);
        let [left, top] = page;
        if (this.floatParent) {
          const region = this.floatParent.getTargetEl().getViewRegion();
          left -= region.left;
          top -= region.top;
        } else {
          ({ x: left, y: top } = this.el.translateXY(page));
        }
        x ??= left;
        y ??= top;
      }
      if (x != null || y != null) {
        this.setPosition(x, y);
      }
    }
    if (!this.destroyed) {
      this.showMasksToCome();
      this.onBoxReady(width, height);
    }
    if (!this.destroyed) {
      this.tellController('boxReady', width, height);
    }
  }

  /** Brings a component that was parked outside the document back into it, with all that it is in. */
  ensureAttachedToBody(this: Component, runLayout?: boolean): void {
    let top = this;
    while (top.ownerCt) {
      top = top.ownerCt;
    }
    if (
      top.container === Dova.detachedBodyEl ||
      (Dova.detachedBodyEl && top.container?.dom === getDetachedBody().dom)
    ) {
      getBody().appendChild(top.el);
      top.container = getBody();
      if (runLayout) {
        top.updateLayout();
      }
      if (isNumber(top.x) || isNumber(top.y)) {
        top.setPosition(top.x, top.y);
      }
    }
  }

  /** Writes how the content overflows, once the element that scrolls is there. */
  initOverflow(this: Component): void {
    const style = this.getOverflowStyle();
    const element = this.el?.isElement ? this.getOverflowEl() : null;
    if (element) {
      if (style.overflowX || style.overflowY) {
        element.setStyle(style);
      }
      this.overflowInited = true;
    }
  }
}
