import type { DovaElement } from './DovaElement';
import { Shadow, type ShadowOptions, Shim } from './underlays';

export interface ElementUnderlays {
  shadow?: Shadow | null;
  shim?: Shim | null;
  preventSync?: boolean;
  enableShadow(options?: ShadowOptions | null, isVisible?: boolean): void;
  disableShadow(): void;
  enableShim(options?: { fixed?: boolean } | null, isVisible?: boolean): any;
  disableShim(): void;
  syncUnderlays(): void;
  setUnderlaysVisible(visible: boolean): void;
  beforeAnimate(): void;
  afterAnimate(): void;
  dropUnderlays(): void;
}

/** The shadow below an element, and the shim that keeps plug-ins and frames from showing through. */
export const elementUnderlays: ElementUnderlays & ThisType<DovaElement> = {
  enableShadow(options, isVisible) {
    this.shadow ??= new Shadow(this);
    this.shadow.enable(options ?? {});
    if (isVisible ?? this.isVisible()) {
      this.shadow.show();
    } else {
      this.shadow.hide();
    }
  },

  disableShadow() {
    if (this.shadow) {
      this.shadow.hide();
      this.shadow.disabled = true;
    }
  },

  enableShim(options, isVisible) {
    this.shim ??= new Shim(this);
    this.shim.disabled = false;
    this.shim.fixed = options?.fixed ?? this.shim.fixed;
    if (isVisible) {
      this.shim.show();
    }
    return this.shim;
  },

  disableShim() {
    if (this.shim) {
      this.shim.hide();
      this.shim.disabled = true;
    }
  },

  syncUnderlays() {
    if (!this.preventSync) {
      this.shadow?.realign();
      this.shim?.realign();
    }
  },

  setUnderlaysVisible(visible) {
    for (const underlay of [this.shadow, this.shim]) {
      if (visible) {
        underlay?.show();
      } else {
        underlay?.hide();
      }
    }
  },

  beforeAnimate() {
    if (this.shadow && !this.shadow.disabled && !this.shadow.animate) {
      this.shadow.hide();
    }
  },

  afterAnimate() {
    if (this.shadow && !this.shadow.disabled && !this.shadow.animate && this.dom && this.isVisible()) {
      this.shadow.show();
    }
  },

  dropUnderlays() {
    this.shadow?.hide();
    this.shim?.hide();
    this.shadow = null;
    this.shim = null;
  },
};
