import { define } from '../core/class/define';
import { Mixin } from '../core/class/Mixin';

/** Switches some configs to other values, and back. */
export class ConfigState extends Mixin {
  static {
    define(this, 'Dova.mixin.ConfigState', { mixinConfig: { id: 'configstate' }, alternateStateConfig: '' });
  }

  /** Name of the config that holds the other values. */
  declare alternateStateConfig: string;
  /** The values in whose place the others stand now. */
  declare capturedConfigState?: Record<string, unknown>;

  toggleConfigState(alternate: boolean): void {
    const values = this.getConfig(this.alternateStateConfig);
    if (!values) {
      return;
    }
    if (alternate) {
      this.capturedConfigState ??= Object.fromEntries(
        Object.keys(values).map((name) => [name, this.getConfig(name)]),
      );
      this.setConfig(values);
    } else if (!this.isConfiguring && this.capturedConfigState) {
      this.setConfig(this.capturedConfigState);
      this.capturedConfigState = undefined;
    }
  }
}
