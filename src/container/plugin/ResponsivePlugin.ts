import type { Component } from '../../component/Component';
import { Responsive } from '../../component/Responsive';
import { define } from '../../core/class/define';

/** Changes a component's options with the window, for components whose class can't. */
export class ResponsivePlugin extends Responsive {
  static {
    define(this, 'Dova.plugin.Responsive', {
      alias: 'plugin.responsive',
      $configStrict: false,
      id: 'responsive',
      isPlugin: true,
    });
  }

  declare readonly isPlugin: true;
  declare id: string;
  declare cmp: Component;
  [option: string]: any;

  override construct({ cmp, ...given }: any): void {
    const { responsiveConfig, responsiveFormulas } = cmp;
    this.cmp = cmp;
    this.initConfig({ responsiveConfig, responsiveFormulas, ...given });
    this.applyResponsiveChanges(cmp);
  }

  init(_component?: Component): void {}

  override updateResponsiveState(): void {
    this.applyResponsiveChanges(this.cmp);
  }

  override destroy(): void {
    this.destroyResponsive();
    this.cmp = null as never;
    super.destroy();
  }
}
