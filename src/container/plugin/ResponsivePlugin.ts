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
  declare cmp: any;
  [option: string]: any;

  override construct({ cmp, ...given }: any): void {
    const { responsiveConfig, responsiveFormulas } = cmp;
    this.cmp = cmp;
    this.initConfig({ responsiveConfig, responsiveFormulas, ...given });
    cmp.setConfig(this.takeResponsiveChanges());
  }

  init(_component?: any): void {}

  override updateResponsiveState(): void {
    this.cmp.setConfig(this.takeResponsiveChanges());
  }

  override destroy(): void {
    this.destroyResponsive();
    this.cmp = null;
    super.destroy();
  }
}
