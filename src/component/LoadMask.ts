import { define } from '../core/class/define';
import { Dova } from '../core/namespace';
import type { ListenerHandle } from '../core/Observable';
import { StoreHolder } from '../core/StoreHolder';
import { Format } from '../core/text/Format';
import { XTemplate } from '../core/text/XTemplate';
import type { StoreConfig } from '../data/types';
import type { DovaElement } from '../dom/DovaElement';
import { keepsFocus, layCover, liftCover, showMessage } from '../dom/elementMask';
import { getActiveElement } from '../dom/elementTabOrder';
import { get } from '../dom/lookups';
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
      tabIndex: -1,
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
  /** The part of the target that is covered, where it isn't all of it, nor its content. */
  declare coveredEl: DovaElement | null;
  declare private isTelling?: boolean;
  /** Tab stops in the part that is covered. */
  declare private coveredStops?: Node[];
  declare private proxyListener?: ListenerHandle;
  declare maskEl: DovaElement;
  declare msgEl: DovaElement;
  declare msgWrapEl: DovaElement;
  declare msgTextEl: DovaElement;

  constructor(options: Partial<LoadMaskOptions>);
  constructor(target: any, options: Partial<LoadMaskOptions>);
  constructor(...args: any[]) {
    super(...args);
  }

  override construct(first: any, second?: any): void {
    const config = second ? { ...second, target: first } : first;
    const { target, store } = config;
    this.isElement = !target.isComponent;
    super.construct({ ...config, target: this.isElement ? get(target) : target, hidden: true });
    if (!this.isElement) {
      // An owner, though no container of items: the mask is seen, and goes, with it.
      this.ownerCt = target;
      this.mon(target, 'destroy', this.destroy, this);
    }
    if (store) {
      this.bindStore(store, true);
    }
  }

  override getMaskTarget(): any {
    const { target } = this;
    return this.isElement ? target : (this.getCoveredPart() ?? target.getMaskTarget() ?? target.el);
  }

  private getCoveredPart(): DovaElement | null {
    return this.coveredEl ?? (this.useTargetEl ? this.target.getTargetEl() : null);
  }

  /** The component or element that the mask lies over. */
  getOwner(): any {
    return this.target;
  }

  override getRefOwner(): any {
    return this.isElement ? null : this.target;
  }

  override initRenderData(): Record<string, any> {
    const { msg, msgCls, msgWrapCls } = this;
    return { ...super.initRenderData(), msg: msg ?? '', msgCls, msgWrapCls };
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    this.maskEl = this.el;
    for (const each of [this.el, this.msgWrapEl, this.msgEl, this.msgTextEl]) {
      // They are out of the document while nothing is covered.
      each.skipGarbageCollection = true;
    }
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

  // ---- Loads

  bindStore(given: any, initial?: boolean): any {
    const store = given ? Dova.data.StoreManager.lookup(given) : null;
    const proxy = store?.getProxy?.();
    StoreHolder.prototype.bindStore.call(this, store, initial);
    this.proxyListener?.destroy();
    this.proxyListener =
      proxy && !proxy.isSynchronous
        ? proxy.on({ exception: this.onLoad, scope: this, destroyable: true })
        : undefined;
    // A store may be loading when it comes, or when it goes.
    if (store?.isLoading()) {
      this.onBeforeLoad();
    } else if (this.loading && !this.destroying) {
      this.onLoad();
    }
    return this;
  }

  getStoreListeners(store: any): object {
    const loads = store.getProxy?.()?.isSynchronous
      ? {}
      : // Behind all other listeners, which may veto the load.
        { beforeload: { fn: this.onBeforeLoad, priority: -1000 }, load: this.onLoad };
    return {
      ...loads,
      cachemiss: this.onBeforeLoad,
      cachefilled: { fn: this.onCacheFilled, buffer: 100 },
      destroy: this.onLoad,
    };
  }

  /** Rows have come, though a view that has been scrolled on may wait for others by now. */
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
    if (target.destroyed) {
      // Elements don't tell when they go.
      this.destroy();
    } else if (!this.disabled) {
      this.loading = true;
      if (this.isElement || target.componentLayoutCounter) {
        this.show();
      } else {
        this.mon(target, 'boxready', this.maybeShow, this, { single: true });
      }
    }
  }

  maybeShow(): void {
    if (this.loading) {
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
    const { target } = this;
    if (this.isElement) {
      this.hidden = false;
      target.mask(this.useMsg ? this.msg : null, this.msgCls);
      this.fireEvent('show', this);
      return this;
    }
    if (!target.rendered) {
      this.onBeforeLoad();
      return this;
    }
    if (!this.rendered) {
      this.render(this.getMaskTarget());
    }
    return super.show(...args);
  }

  override beforeShow(): void {
    layCover(this.el, this.getMaskTarget());
  }

  override afterShow(...args: any[]): void {
    super.afterShow(...args);
    this.loading = true;
    if (!this.isTelling) {
      this.isTelling = true;
      this.tellTarget(true);
    }
    this.syncMaskState();
  }

  /** Shows the text, and takes the focus out of what is covered, unless somebody is typing there. */
  syncMaskState(): void {
    const { msg, useMsg, el, target } = this;
    if (!this.isVisible()) {
      return;
    }
    this.msgWrapEl.setDisplayed(useMsg);
    if (useMsg) {
      this.msgTextEl.setHtml(msg ?? '');
      showMessage(el);
      this.ariaEl.dom.setAttribute('aria-valuetext', msg ?? '');
    }
    // Readers need a name for it, whether people see the text or not.
    this.ariaEl.dom.setAttribute('aria-label', Format.htmlDecode(Format.stripTags(msg ?? '')));
    if (this.shim || Dova.useShims) {
      el.enableShim(null, true);
    } else {
      el.disableShim();
    }
    const active = getActiveElement();
    if ((this.getCoveredPart() ?? target.el).contains(active) && !keepsFocus(active, el)) {
      this.cancelFocus();
      // To scroll to the mask, which covers all of the content, would move that.
      this.getFocusEl()?.focus(null, null, true);
    }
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
    return super.hide(...args);
  }

  override afterHide(...args: any[]): void {
    liftCover(this.el, this.container);
    super.afterHide(...args);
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

  /** Where only a part is covered, the rest keeps its tab stops: people may be typing there. */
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
    if (this.rendered) {
      if (!this.target.destroying) {
        this.revertFocus();
      }
      liftCover(this.el);
    }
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
