import { isObject, resumeLayouts, suspendLayouts } from '../core/lang';
import type { DovaElement } from '../dom/DovaElement';
import type { Tool } from '../panel/Tool';
import type { DovaWindow } from './DovaWindow';

interface State {
  /** Whether the window fills its container. */
  maximized?: boolean;
  maximizing: boolean;
  /** What to come back to: null is a size that the layout decides on. */
  restoreSize: { width: number | string | null; height: number | string | null } | null;
  restorePos: [x: number, y: number] | null;
  /** Whether these two come from saved state. */
  hasSavedRestore: boolean;
  /** @internal The tool that maximizes and restores. */
  maximizeTool?: Tool;
}

export type Maximizing = typeof maximizing & State;

const maximizedCls = 'w-window-maximized';
const containerCls = 'w-window-maximized-ct';

/** The windows that fill an element. */
const fillers = new WeakMap<DovaElement, Set<DovaWindow>>();

/** Filling the container, and coming back from there. */
export const maximizing = {
  maximizedCls,

  /** Makes the window fill its container. With `initial` it does so as it is rendered, and nobody is told. */
  maximize(this: DovaWindow, animate?: boolean | object, initial?: boolean): DovaWindow {
    if (this.maximized || this.maximizing) {
      return this;
    }
    if (!this.rendered) {
      this.maximized = true;
      return this;
    }
    this.maximizing = true;
    // A collapse that is under way would go on in the maximized window.
    this.$layoutAnim?.jumpToEnd();
    this.expand(false);
    if (!this.hasSavedRestore) {
      const { width, height, x, y, hidden } = this;
      this.restoreSize = { width: width ?? null, height: height ?? null };
      this.restorePos = initial || hidden ? [x ?? 0, y ?? 0] : this.getPosition(true);
    }
    this.toggleMaximizedParts(true);
    const animation = !initial && (animate || this.animateTarget);
    const finish = () => {
      if (!this.destroying && !this.destroyed) {
        this.maximizing = false;
        this.maximized = true;
        this.syncPageListeners();
        if (!initial) {
          this.fireEvent('maximize', this);
        }
      }
    };
    if (animation) {
      const callback = () => {
        finish();
        // The page may have got another size meanwhile.
        this.onPageResize();
      };
      this.fitContainer({ ...(isObject(animate) ? animate : {}), callback });
    } else {
      this.fitContainer();
      finish();
    }
    return this;
  },

  /** Gives the window the size and the place back that it had. */
  restore(this: DovaWindow, animate?: boolean | object): DovaWindow {
    const { restoreSize, restorePos } = this;
    if (!this.rendered) {
      this.maximized = false;
    }
    if (!this.maximized || !restoreSize || !restorePos) {
      return this;
    }
    this.hasSavedRestore = false;
    this.restoreSize = null;
    this.restorePos = null;
    this.toggleMaximizedParts(false);
    const finish = () => {
      if (!this.destroying && !this.destroyed) {
        this.maximized = false;
        this.setSize(restoreSize);
        this.setPosition(restorePos);
        if (this.el.shadow) {
          this.el.enableShadow(null, true);
        }
        this.syncPageListeners();
        this.keepInReach();
        this.fireEvent('restore', this);
      }
    };
    if (animate || this.animateTarget) {
      const [from, local] = [this.getXY(), this.getPosition(true)];
      const [x, y] = [restorePos[0] + from[0] - local[0], restorePos[1] + from[1] - local[1]];
      this.setBox({ ...restoreSize, x, y }, { ...(isObject(animate) ? animate : {}), callback: finish });
    } else {
      finish();
    }
    return this;
  },

  toggleMaximize(this: DovaWindow): DovaWindow {
    return this.maximized ? this.restore() : this.maximize();
  },

  /** What looks or works differently in a maximized window. */
  toggleMaximizedParts(this: DovaWindow, on: boolean): void {
    const { header, maximizeTool, collapseTool, el } = this;
    suspendLayouts();
    try {
      if (maximizeTool) {
        maximizeTool.setType(on ? 'restore' : 'maximize');
        maximizeTool.setTooltip(on ? this.restoreToolText : this.maximizeToolText);
      }
      collapseTool?.setVisible(!on && !!this.collapsible);
      if (header?.isHeader && this.draggable) {
        header[on ? 'removeCls' : 'addCls'](`${header.headerCls}-draggable`);
      }
    } finally {
      resumeLayouts(true);
    }
    if (on) {
      el.disableShadow();
    }
    el[on ? 'addCls' : 'removeCls'](maximizedCls);
    this.toggleMoving(!on);
    this.syncFilledContainer();
  },

  /** Lets people drag and resize the window, or not. */
  toggleMoving(this: DovaWindow, on: boolean): void {
    if (!on) {
      this.dd?.cancelDrag();
    }
    for (const part of [this.dd, this.resizer]) {
      part?.[on ? 'enable' : 'disable']();
    }
  },

  /** Marks the container exactly as long as a visible window fills it. */
  syncFilledContainer(this: DovaWindow): void {
    const container: DovaElement | undefined = this.floatParent?.getTargetEl() ?? this.container;
    if (!container?.dom) {
      return;
    }
    const windows = fillers.get(container) ?? new Set();
    const fills = !this.hidden && !this.destroying && this.hasCls(maximizedCls);
    if (fills === windows.has(this)) {
      return;
    }
    windows[fills ? 'add' : 'delete'](this);
    fillers.set(container, windows);
    container.toggleCls(containerCls, windows.size > 0);
  },
};
