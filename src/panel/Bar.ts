import { Container, type ContainerOptions } from '../container/Container';
import { define } from '../core/class/define';
import { isObject, resumeLayouts, suspendLayouts } from '../core/lang';
import { isBeside, type Side } from '../layout/component/dockAxes';

export interface BarOptions extends ContainerOptions {
  /** Whether the items stand in a column; a bar with a side follows that. */
  vertical: boolean;
  dock: Side;
  /** Shows its direction even where an owner would see to that. */
  forceOrientation: boolean;
}

export interface Bar extends Omit<BarOptions, keyof ContainerOptions> {
  dock: Side;
}

/** A row of items along the edge of its owner, or a column at its side. */
export class Bar extends Container {
  static {
    define(this, 'Dova.panel.Bar', { vertical: false });
  }

  constructor(options?: Partial<BarOptions>) {
    super(options);
  }

  override initComponent(): void {
    if (this.dock) {
      this.vertical = isBeside(this.dock);
    } else {
      this.dock = this.vertical ? 'left' : 'top';
    }
    const { layout } = this;
    this.layout = { ...this.getLayoutConfig(this.vertical), ...(isObject(layout) ? layout : {}) };
    super.initComponent();
  }

  private getLayoutConfig(vertical: boolean): { type: string; align: string; alignRoundingMethod: string } {
    return {
      type: vertical ? 'vbox' : 'hbox',
      align: 'middle',
      alignRoundingMethod: vertical ? 'ceil' : 'floor',
    };
  }

  /** The classes that show the direction and the side. */
  private getOrientationCls(): string[] {
    return [this.vertical ? 'vertical' : 'horizontal', this.dock];
  }

  private initOrientation(): void {
    this.vertical = this.dock ? isBeside(this.dock) : this.vertical;
    this.addClsWithUI(this.getOrientationCls());
  }

  override onAdded(container: any, position?: number, instanced?: boolean): void {
    this.initOrientation();
    super.onAdded(container, position, instanced);
  }

  override onRemoved(destroying?: boolean): void {
    if (!destroying) {
      this.removeClsWithUI(this.getOrientationCls());
    }
    super.onRemoved(destroying);
  }

  override beforeRender(): void {
    if (this.forceOrientation || !this.ownerCt) {
      this.initOrientation();
    }
    super.beforeRender();
  }

  override setDock(dock: Side): this {
    if (dock === this.dock) {
      return this;
    }
    suspendLayouts();
    try {
      this.removeClsWithUI(this.getOrientationCls());
      super.setDock(dock);
      this.initOrientation();
      const { vertical } = this;
      const { alignRoundingMethod } = this.getLayoutConfig(vertical);
      this.getLayout().setConfig({ vertical, alignRoundingMethod });
    } finally {
      resumeLayouts(true);
    }
    return this;
  }
}
