import { create, define } from '../core/class/define';
import { isObject, resumeLayouts, suspendLayouts } from '../core/lang';
import { Dova } from '../core/namespace';
import { Panel, type PanelOptions } from '../panel/Panel';
import type { ViewRecord } from './arrangement';
import type { Dashboard } from './Dashboard';
import type { Part } from './Part';

export interface DashboardPanelOptions extends PanelOptions {
  /** Lets the panel fade out when it closes. */
  animateClose: boolean;
  /** Covers the panel while its content loads; or options of the cover. */
  loadMask: any;
}

export interface DashboardPanel extends Omit<DashboardPanelOptions, keyof PanelOptions | 'loadMask'> {}

/** One view of a dashboard: people move it, collapse it, close it, and drag its lower edge. */
export class DashboardPanel extends Panel {
  static {
    define(this, 'Dova.dashboard.Panel', {
      wtype: 'dashboard-panel',
      cls: 'w-dashboard-panel',
      anchor: '100%',
      layout: 'fit',
      frame: true,
      closable: true,
      collapsible: true,
      animCollapse: true,
      titleCollapse: true,
      stateful: true,
      draggable: { moveOnDrag: false },
      animateClose: true,
      loadMask: true,
      minHeight: 90,
      resizable: true,
      resizeHandles: 's',
    });
  }

  declare dashboard?: Dashboard;
  /** What has made the panel, and the record that it was made from. */
  declare part?: Part | null;
  declare partConfig?: ViewRecord;
  /** Position of the panel's column, as it was last saved. */
  declare columnIndex?: number;
  /** Set while the panel goes from one column to another. */
  declare isMoving?: boolean;
  declare private isFading?: boolean;
  declare private isLoading?: boolean;

  constructor(options?: Partial<DashboardPanelOptions>) {
    super(options);
  }

  // ---- Loading

  override onAdd(item: any, index?: number): void {
    super.onAdd(item, index);
    this.mon(item, {
      // Other listeners may still prevent the load.
      beforeload: { fn: this.onItemBeforeLoad, priority: -1000 },
      load: this.onItemLoad,
      exception: this.endLoading,
      scope: this,
    });
  }

  override afterRender(): void {
    super.afterRender();
    if (this.isLoading) {
      this.getLoadMask()?.show();
    }
  }

  getLoadMask(): any {
    const { loadMask } = this;
    if (this.rendered && loadMask && !loadMask.isLoadMask) {
      this.loadMask = create('Dova.LoadMask', { ...(isObject(loadMask) ? loadMask : {}), target: this });
    }
    return this.loadMask?.isLoadMask ? this.loadMask : null;
  }

  private onItemBeforeLoad(): void {
    this.isLoading = true;
    this.getLoadMask()?.show();
  }

  private onItemLoad(): void {
    this.endLoading();
    const title = this.items.first()?.getTitle?.();
    if (title) {
      this.setTitle(title);
    }
  }

  private endLoading(): void {
    this.isLoading = false;
    this.getLoadMask()?.hide();
  }

  // ---- Size and state

  /** The place is the dashboard's matter. */
  override setBox({ width, height }: any): this {
    return this.setSize(width, height);
  }

  override getState(): Record<string, any> | null {
    const state = super.getState();
    if (this.collapsed) {
      return state;
    }
    const height = this.rendered ? this.getHeight() : (this.height ?? this.minHeight ?? 100);
    return this.addPropertyToState(state, 'height', height);
  }

  // ---- Closing

  override doClose(): void {
    if (!this.animateClose || !this.rendered || !Dova.enableFx) {
      this.finishClose();
    } else if (!this.isFading) {
      this.isFading = true;
      this.el.animate({ to: { opacity: 0 }, callback: this.finishClose, scope: this });
    }
  }

  private finishClose(): void {
    this.isFading = false;
    if (this.destroyed || this.destroying) {
      return;
    }
    suspendLayouts();
    try {
      super.doClose();
    } finally {
      resumeLayouts(true);
    }
    if (!this.destroyed && this.closeAction === 'hide') {
      this.el.setStyle('opacity', '');
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    'dashboard-panel': { type: DashboardPanel; options: DashboardPanelOptions };
  }
}
