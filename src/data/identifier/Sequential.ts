import { define } from '../../core/class/define';
import { Generator } from './Generator';

/** Counts. */
export class Sequential extends Generator {
  static {
    define(this, 'Dova.data.identifier.Sequential', {
      alias: 'data.identifier.sequential',
      config: { seed: 1, increment: 1, prefix: null },
    });
  }

  declare getSeed: () => number;
  declare getIncrement: () => number;
  /** Text in front of the numbers. */
  declare getPrefix: () => string | null;
  declare private next?: number;

  override generate(): number | string {
    const value = this.next ?? this.getSeed();
    const prefix = this.getPrefix();
    this.next = value + this.getIncrement();
    return prefix === null ? value : prefix + value;
  }
}

/** Counts down, into numbers that no server gives. */
export class Negative extends Sequential {
  static {
    define(this, 'Dova.data.identifier.Negative', {
      alias: 'data.identifier.negative',
      config: { seed: -1, increment: -1 },
    });
  }
}
