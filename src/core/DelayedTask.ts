import { Base } from './class/Base';
import { define } from './class/define';
import type { Callback } from './timers';

/** A call that can be put off again and again before it happens. */
export class DelayedTask extends Base {
  static {
    define(this, 'Dova.util.DelayedTask', { id: null, cancelOnDelay: true });
  }

  /** The pending timer. */
  declare id: number | null;
  declare fn?: Callback | null;
  declare scope?: unknown;
  declare args?: readonly unknown[] | null;
  declare cancelOnDelay: boolean;

  /** With `cancelOnDelay` false a pending call keeps its time, and `delay` only changes what is called. */
  override construct(
    fn?: Callback | null,
    scope?: unknown,
    args?: readonly unknown[] | null,
    cancelOnDelay?: boolean | null,
  ): void {
    this.fn = fn;
    this.scope = scope;
    this.args = args;
    this.cancelOnDelay = cancelOnDelay !== false;
  }

  /** Schedules the call; what is given replaces what was held. */
  delay(milliseconds: number, fn?: Callback | null, scope?: unknown, args?: readonly unknown[] | null): void {
    this.fn = fn ?? this.fn;
    this.scope = scope ?? this.scope;
    this.args = args ?? this.args;
    if (this.cancelOnDelay) {
      this.cancel();
    }
    this.id ??= window.setTimeout(() => {
      this.id = null;
      this.fn?.apply(this.scope, (this.args ?? []) as unknown[]);
    }, milliseconds);
  }

  cancel(): void {
    if (this.id !== null) {
      clearTimeout(this.id);
      this.id = null;
    }
  }

  override destroy(): void {
    this.cancel();
    super.destroy();
  }
}
