import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { Identifiable } from './Identifiable';

/** Adds behaviour to one component. */
export class Plugin extends Base {
  static {
    define(this, 'Dova.plugin.Abstract', {
      alternateClassName: 'Dova.AbstractPlugin',
      mixins: { identifiable: Identifiable },
      $configPrefixed: false,
      $configStrict: false,
      isPlugin: true,
      disabled: false,
      getState: null,
      applyState: null,
    });
  }

  declare readonly isPlugin: true;
  /** The component. */
  declare cmp: any;
  declare ptype: string;
  declare id?: string;
  declare disabled: boolean;
  declare setCmpCalled?: boolean;
  /** Plug-ins that keep state define these. */
  declare getState: ((hostState: any) => any) | null;
  declare applyState: ((state: any, all: any) => void) | null;

  override construct(config?: any): void {
    super.construct(config);
    const alias = this.self.$aliases?.find((each: string) => each.startsWith('plugin.'));
    if (!this.ptype && alias) {
      this.ptype = alias.slice('plugin.'.length);
    }
  }

  init(_host: any): void {}

  setCmp(host: any): void {
    this.cmp = host;
  }

  getCmp(): any {
    return this.cmp;
  }

  enable(): void {
    this.disabled = false;
  }

  disable(): void {
    this.disabled = true;
  }

  /** An equal plug-in for another component. */
  clonePlugin(): any {
    const { cmp, ...config } = this.initialConfig ?? {};
    return new this.self(config);
  }

  override destroy(): void {
    this.cmp = null;
    super.destroy();
  }
}
