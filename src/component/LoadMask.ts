import { define } from '../core/class/define';
import { Dova } from '../core/namespace';
import { StoreHolder } from '../core/StoreHolder';
import { Format } from '../core/text/Format';
import { XTemplate } from '../core/text/XTemplate';
import type { StoreConfig } from '../data/types';
import { getActiveElement } from '../dom/elementTabOrder';
import { get, getBody } from '../dom/lookups';
import { GlobalEvents } from '../event/GlobalEvents';
import { Component, type ComponentOptions } from './Component';
import { restoreTabStops } from './tabStops';

export interface LoadMaskOptions extends ComponentOptions {
  /** The component, or element, that is covered. */
  target: any;
  /** A store whose loading shows the mask. */
  store: StoreConfig;
  msg: string;
  msgCls: string;
  msgWrapCls: string;
  /** False covers without a message. */
  useMsg: boolean;
  /** Covers the element of the target's content only. */
  useTargetEl: boolean;
}

export interface LoadMask extends Omit<LoadMaskOptions, keyof ComponentOptions | 'store'>, StoreHolder {
  store: any;
}

/** Covers a component, with a message, while it waits for data. */
export class LoadMask extends Component {
  static {
    define(this, 'Dova.LoadMask', {
      wtype: 'loadmask',
      mixins: { storeholder: StoreHolder },
      isLoadMask: true,
      msg: 'Loading...',
      msgCls: 'w-mask-loading',
      msgWrapCls: 'w-mask-msg',
      useMsg: true,
      useTargetEl: false,
      coveredEl: null,
      cls: 'w-mask',
      componentCls: 'w-border-box',
      ariaRole: 'progressbar',
      focusable: true,
      tabIndex: 0,
      maskOnDisable: false,
      skipLayout: true,
      loading: false,
      childEls: ['msgWrapEl', 'msgEl', 'msgTextEl'],
      renderTpl: new XTemplate(
        '<div id="{id:htmlEncode}-msgWrapEl" data-ref="msgWrapEl" class="{msgWrapCls:htmlEncode}" role="presentation">',
        '<div id="{id:htmlEncode}-msgEl" data-ref="msgEl" class="{msgCls:htmlEncode} w-mask-msg-inner {childElCls}" role="presentation">',
        '<div id="{id:htmlEncode}-msgTextEl" data-ref="msgTextEl" class="w-mask-msg-text{childElCls}" role="presentation">{msg}</div>',
        '</div></div>',
      ),
    });
  }

  declare readonly isLoadMask: true;
  declare isElement: boolean;
  declare loading: boolean;
  /** Whether the mask lies outside its target, in the page's body. */
  declare external?: boolean;
  /** Set while the target isn't to be seen: the mask shows with it. */
  declare showNext?: boolean;
  /** The part of the target that is covered, where it isn't all of it, nor its content. */
  declare coveredEl: any;
  declare private isTelling?: boolean;
  /** Tab stops in the part that is covered. */
  declare private coveredStops?: Node[];
  declare private activeOwner: any;
  declare private floatOwner: any;
  declare private ownerListeners: any;
  declare private proxyListener: any;
  declare maskEl: any;
  declare msgEl: any;
  declare msgWrapEl: any;
  declare msgTextEl: any;

  constructor(options: Partial<LoadMaskOptions>);
  constructor(target: any, options: Partial<LoadMaskOptions>);
  constructor(...args: any[]) {
    super(...args);
  }

  override construct(first: any, second?: any): void {
    const config = second ? { ...second, target: first } : first;
    const { target, store } = config;
    this.isElement = !target.isComponent;
    if (this.isElement) {
      this.target = get(target);
      super.construct({ ...config, target: this.target, hidden: true });
      this.render(this.target);
    } else {
      super.construct({ ...config, hidden: true });
      // An owner, though no container of items: the mask shows and hides with it.
      this.ownerCt = target;
      const place = this.getMaskTarget();
      this.external = place.dom === document.body;
      this.bindComponent(target);
      this.render(place);
    }
    if (store) {
      this.bindStore(store, true);
    }
  }

  override getMaskTarget(): any {
    if (this.isElement) {
      return this.target;
    }
    return this.getCoveredPart() ?? this.target.getMaskTarget() ?? getBody();
  }

  private getCoveredPart(): any {
    return this.coveredEl ?? (this.useTargetEl ? this.target.getTargetEl() : null);
  }

  /** The component or element that the mask lies over. */
  getOwner(): any {
    return this.ownerCt ?? this.floatParent ?? this.target;
  }

  override getRefOwner(): any {
    return this.target?.isComponent ? this.target : null;
  }

  override initRenderData(): Record<string, any> {
    const { msg, msgCls, msgWrapCls } = this;
    return { ...super.initRenderData(), msg: msg ?? '', msgCls, msgWrapCls };
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    this.maskEl = this.el;
    if (container?.dom?.getAttribute('role') === 'grid') {
      this.becomeRow();
    }
  }

  /** A table has nothing but rows of cells. */
  private becomeRow(): void {
    const { el, msgWrapEl, msgEl } = this;
    for (const name of ['aria-hidden', 'aria-disabled']) {
      el.dom.removeAttribute(name);
    }
    el.set({ role: 'row' });
    msgWrapEl.set({ role: 'gridcell' });
    msgEl.set({ role: 'progressbar' });
    this.ariaEl = msgEl;
  }

  override afterRender(): void {
    super.afterRender();
    this.el.skipGarbageCollection = true;
  }

  // ---- Following the owner

  bindComponent(owner: any): void {
    this.mon(owner, 'resize', this.sizeMask, this);
    if (!this.external) {
      return;
    }
    this.mon(owner, { added: this.onOwnerAdded, removed: this.onComponentRemoved, scope: this });
    if (owner.floating) {
      this.mon(owner, { move: this.sizeMask, zindexchange: this.sizeMask, scope: this });
      this.activeOwner = owner;
    } else if (owner.ownerCt) {
      this.onComponentAdded(owner.ownerCt);
    }
    this.ownerListeners = GlobalEvents.on({
      show: this.onContainerShow,
      expand: this.onContainerExpand,
      hide: this.onContainerHide,
      collapse: this.onContainerCollapse,
      scope: this,
      destroyable: true,
    });
  }

  private onOwnerAdded(_owner: any, container: any): void {
    this.onComponentAdded(container);
  }

  onComponentAdded(container: any): void {
    this.onComponentRemoved();
    this.floatParent = container;
    const owner = container.floating ? container : container.up?.('[floating]');
    if (owner) {
      this.activeOwner = owner;
      this.mon(owner, {
        move: this.sizeMask,
        zindexchange: this.sizeMask,
        tofront: this.onOwnerToFront,
        scope: this,
      });
    } else {
      this.preventBringToFront = true;
    }
    if (this.rendered && this.isVisible() && container.ownerCt) {
      this.floatOwner = container.ownerCt;
      this.mon(this.floatOwner, 'afterlayout', this.sizeMask, this, { single: true });
    }
  }

  onComponentRemoved(): void {
    const { activeOwner, floatOwner } = this;
    if (activeOwner && activeOwner !== this.target) {
      this.mun(activeOwner, {
        move: this.sizeMask,
        zindexchange: this.sizeMask,
        tofront: this.onOwnerToFront,
        scope: this,
      });
    }
    if (floatOwner) {
      this.mun(floatOwner, 'afterlayout', this.sizeMask, this);
    }
    this.activeOwner = null;
    this.floatOwner = null;
  }

  onContainerShow(): void {
    this.onComponentShow();
  }

  onContainerExpand(): void {
    this.onComponentShow();
  }

  onContainerHide(): void {
    this.onComponentHide();
  }

  onContainerCollapse(): void {
    this.onComponentHide();
  }

  onComponentShow(): void {
    if (this.showNext && !this.isHierarchicallyHidden()) {
      this.showNext = false;
      this.show();
    }
  }

  onComponentHide(): void {
    if (this.rendered && this.isVisible() && this.isHierarchicallyHidden()) {
      this.hide();
      this.showNext = true;
    }
  }

  onOwnerToFront(_owner: any, zIndex: number): void {
    this.el.setStyle('z-index', zIndex + 1);
  }

  sizeMask(): void {
    if (!this.rendered || !this.isVisible() || this.isElement) {
      return;
    }
    if (this.external) {
      const owner = this.activeOwner ?? this.target;
      const zIndex = owner.floating ? Number(owner.el.getStyle('z-index')) : Number.NaN;
      if (!Number.isNaN(zIndex)) {
        this.el.setStyle('z-index', zIndex + 1);
      }
      this.el.setSize(this.target.el.getSize());
      this.el.alignTo(this.target.el, 'tl-tl');
    }
    this.msgWrapEl.center(this.el);
  }

  // ---- Loads

  bindStore(given: any, initial?: boolean): any {
    const store = given ? Dova.data.StoreManager.lookup(given) : null;
    const source = store?.isChainedStore ? store.getSource() : store;
    const proxy = source?.getProxy?.();
    StoreHolder.prototype.bindStore.call(this, source, initial);
    this.proxyListener?.destroy();
    this.proxyListener =
      proxy && !proxy.isSynchronous
        ? proxy.on({ exception: this.onLoad, scope: this, destroyable: true })
        : undefined;
    return this;
  }

  getStoreListeners(store: any): object {
    const loads = store.getProxy?.()?.isSynchronous
      ? {}
      : // Somebody else may still be against the load.
        { beforeload: { fn: this.onBeforeLoad, priority: -1000 }, load: this.onLoad };
    return { ...loads, cachemiss: this.onBeforeLoad, cachefilled: { fn: this.onCacheFilled, buffer: 100 } };
  }

  /** Rows have come, though whoever scrolls on may wait for others by now. */
  onCacheFilled(store: any): void {
    const { lastRequestStart, lastRequestEnd } = store;
    if (store.destroyed) {
      return;
    }
    // There may be fewer of them than before.
    const isBehind = lastRequestStart >= store.getCount();
    if (isBehind || store.rangeCached(lastRequestStart, lastRequestEnd, false)) {
      this.onLoad();
    }
  }

  onBeforeLoad(): void {
    const { target } = this;
    if (this.disabled) {
      return;
    }
    this.loading = true;
    if (this.isElement || target.componentLayoutCounter) {
      this.maybeShow();
    } else {
      this.mon(target, 'boxready', this.maybeShow, this, { single: true });
    }
  }

  maybeShow(): void {
    const { target } = this;
    if (!this.isElement && !(target.isVisible(true) && target.el.isVisible())) {
      this.showNext = true;
    } else if (this.loading) {
      this.show();
    }
  }

  onLoad(): void {
    this.loading = false;
    this.hide();
  }

  override onDisable(): void {
    super.onDisable();
    if (this.loading) {
      this.onLoad();
    }
  }

  // ---- Showing and hiding

  override show(...args: any[]): any {
    if (this.isElement) {
      this.hidden = false;
      this.target.mask(this.useMsg ? this.msg : '', this.msgCls);
      this.fireEvent('show', this);
      return this;
    }
    return super.show(...args);
  }

  override afterShow(...args: any[]): void {
    super.afterShow(...args);
    this.loading = true;
    if (!this.isTelling) {
      this.isTelling = true;
      this.tellTarget(true);
    }
    this.el.restoreTabbableState(false, true);
    this.syncMaskState();
  }

  syncMaskState(): void {
    const { msg, useMsg, el, target } = this;
    if (!this.isVisible()) {
      return;
    }
    if (useMsg) {
      this.msgTextEl.setHtml(msg ?? '');
      this.ariaEl.dom.setAttribute('aria-valuetext', msg ?? '');
    }
    // Readers need a name for it, whether people see the text or not.
    this.ariaEl.dom.setAttribute('aria-label', Format.htmlDecode(Format.stripTags(msg ?? '')));
    this.msgWrapEl.setDisplayed(useMsg);
    if (this.shim || Dova.useShims) {
      el.enableShim(null, true);
    } else {
      el.disableShim();
    }
    if ((this.getCoveredPart() ?? target.el).contains(getActiveElement())) {
      this.focus();
    }
    this.sizeMask();
  }

  override hide(...args: any[]): any {
    if (this.isElement) {
      if (!this.hidden) {
        this.hidden = true;
        this.target.unmask();
        this.fireEvent('hide', this);
      }
      return this;
    }
    this.releaseOwner();
    this.showNext = false;
    return super.hide(...args);
  }

  /** Gives the owner its tab stops back, once for each time that they were taken. */
  private releaseOwner(): void {
    if (this.isTelling) {
      this.isTelling = false;
      if (!this.target.destroyed && !this.target.destroying) {
        this.tellTarget(false);
      }
    }
  }

  /** What isn't covered goes on as before: people may be typing there. */
  private tellTarget(masked: boolean): void {
    const part = this.getCoveredPart();
    if (!part) {
      this.target.updateMaskState(masked, this);
    } else if (masked) {
      this.coveredStops = part.saveTabbableState();
      part.set({ 'aria-busy': 'true' });
    } else {
      restoreTabStops(this.coveredStops);
      part.dom?.removeAttribute('aria-busy');
    }
  }

  override doDestroy(): void {
    if (this.isElement && !this.hidden) {
      this.target.unmask();
    }
    this.releaseOwner();
    if (this.rendered && !this.target.destroying) {
      this.revertFocus();
    }
    this.ownerListeners?.destroy();
    this.ownerCt = null;
    this.bindStore(null);
    super.doDestroy();
  }
}

declare module './widgets' {
  interface Widgets {
    loadmask: { type: LoadMask; options: LoadMaskOptions };
  }
}
