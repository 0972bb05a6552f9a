import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import type { Component } from './Component';
import { Identifiable } from './Identifiable';

type State = Record<string, any>;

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
  /** The component. Plug-ins that are for one class of them declare it anew. */
  declare cmp: Component;
  declare ptype: string;
  declare id?: string;
  declare disabled: boolean;
  declare setCmpCalled?: boolean;
  /** Plug-ins that keep state define these. */
  declare getState: ((hostState: State) => State | null | undefined) | null;
  declare applyState: ((state: State, all: State) => void) | null;

  override construct(config?: any): void {
    super.construct(config);
    const alias = this.self.$aliases?.find((each: string) => each.startsWith('plugin.'));
    if (!this.ptype && alias) {
      this.ptype = alias.slice('plugin.'.length);
    }
  }

  init(_host: Component): void {}

  setCmp(host: Component): void {
    this.cmp = host;
  }

  getCmp(): Component {
    return this.cmp;
  }

  /** Names of methods in listeners stand for those of the component's controller. */
  resolveListenerScope(scope?: any): any {
    return this.cmp ? this.cmp.resolveSatelliteListenerScope(this, scope) : (scope ?? this);
  }

  enable(): void {
    this.disabled = false;
  }

  disable(): void {
    this.disabled = true;
  }

  /** An equal plug-in for another component. */
  clonePlugin(): this {
    const { cmp, ...config } = this.initialConfig ?? {};
    return new this.self(config);
  }

  override destroy(): void {
    this.cmp = null as never;
    super.destroy();
  }
}
