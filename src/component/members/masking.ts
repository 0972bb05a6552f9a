import { create } from '../../core/class/define';
import { isObject } from '../../core/lang';
import type { DovaElement } from '../../dom/DovaElement';
import type { Component } from '../Component';

interface State {
  masked: boolean;
  loadMask: any;
  /** What `mask` was called with, until `unmask` is. */
  maskGiven?: any[] | null;
  /** What `setLoading` was called with before there was anything to cover. */
  loadMaskToCome?: any[] | null;
}

export type Masking = typeof masking & State;

/** What a cover says, unless it was given another text for one time. */
const usualMsg = ({ initialConfig, self }: any): string => initialConfig.msg ?? self.prototype.msg;

/** Covers over the component. */
export const masking = {
  /** The element that is covered, where it isn't the component's own. */
  getMaskTarget(this: Component): DovaElement | null {
    return this.maskElement ? (this as any)[this.maskElement] : null;
  },

  /** Covers the component, as soon as it is there. Answers the cover, if there is one yet. */
  mask(this: Component, msg?: string, msgCls?: string, height?: number): any {
    if (this.destroyed) {
      return undefined;
    }
    this.coverDisabledPart(false);
    this.maskGiven = [msg, msgCls, height];
    this.setMasked(true);
    const target = this.rendered ? (this.getMaskTarget() ?? this.el) : null;
    return target?.mask(msg, msgCls, this.lastBox?.height ?? height);
  },

  unmask(this: Component): void {
    if (!this.destroyed) {
      this.maskGiven = null;
      (this.getMaskTarget() ?? this.el)?.unmask();
      this.setMasked(!!this.loadMasks?.size);
      this.coverDisabledPart(true);
    }
  },

  /** Lays the cover of a disabled component, or lifts it; as long as that of `mask` is there it does for both. */
  coverDisabledPart(this: Component, on: boolean): void {
    if (this.disabledBy === 'mask' && !this.maskGiven) {
      (this.getMaskTarget() ?? this.el)[on ? 'mask' : 'unmask']();
      this.setMasked(on || !!this.loadMasks?.size);
    }
  },

  showMasksToCome(this: Component): void {
    const { maskGiven, loadMaskToCome } = this;
    this.loadMaskToCome = null;
    if (maskGiven) {
      this.mask(...maskGiven);
    }
    if (loadMaskToCome) {
      this.setLoading(loadMaskToCome[0], loadMaskToCome[1]);
    }
  },

  setMasked(this: Component, masked: boolean): any {
    const state = this.getInherited();
    this.masked = !!masked;
    if (masked) {
      state.masked = masked;
    } else {
      delete state.masked;
    }
    this.focusableContainer?.onFocusableChildMasked(this, masked);
    return this;
  },

  isMasked(this: Component, deep?: boolean): boolean {
    const { loadMask } = this;
    return !!(
      this.masked ||
      (loadMask?.isLoadMask && loadMask.isVisible()) ||
      (deep && this.getInheritedConfig('masked'))
    );
  },

  /** Covers the component with a message while it loads; false takes the cover away. */
  setLoading(this: Component, load: any, targetEl?: boolean): any {
    if (!this.rendered || this.destroyed) {
      this.loadMaskToCome = load === false ? null : [load, targetEl];
      return this.loadMask;
    }
    if (load !== false) {
      const { msg, ...options } =
        typeof load === 'string' ? { msg: load } : isObject(load) ? (load as any) : {};
      if (this.loadMask?.isLoadMask) {
        Object.assign(this.loadMask, options);
      } else {
        this.loadMask = create('Dova.LoadMask', {
          ...(targetEl ? { useTargetEl: true } : {}),
          ...options,
          target: this,
        });
      }
      this.loadMask.msg = msg ?? usualMsg(this.loadMask);
      if (this.loadMask.isVisible()) {
        this.loadMask.syncMaskState();
      } else {
        this.loadMask.show();
      }
    } else if (this.loadMask?.isLoadMask) {
      this.loadMask.hide();
      this.loadMask.msg = usualMsg(this.loadMask);
    }
    return this.loadMask;
  },
};
