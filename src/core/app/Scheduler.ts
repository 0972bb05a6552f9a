import { Base } from '../class/Base';
import { define } from '../class/define';
import { resumeLayouts, suspendLayouts, tell } from '../lang';
import type { Schedulable, SchedulerLike } from '../text/Schedulable';

/** Called before bindings are told of changes; the element layer fires its global event here. */
export const bindHook: { beforeNotify?: () => void } = {};

/** How often one notification may cause the next before that counts as endless. */
const cycleLimit = 100;

/** Runs what waits for data, all of it together, after the code that changed the data. */
export class Scheduler extends Base implements SchedulerLike {
  static {
    define(this, 'Dova.app.bind.Scheduler', { timer: 0, notifying: false, passes: 1 });
  }

  declare private scheduled: Set<Schedulable>;
  declare private timer: number;
  declare private notifying: boolean;
  /** The number of the run that is going on, or else of the next one. */
  declare passes: number;

  override construct(): void {
    this.scheduled = new Set();
  }

  add(_item: Schedulable): void {}

  remove(item: Schedulable): void {
    this.scheduled.delete(item);
  }

  scheduleItem(item: Schedulable): void {
    this.scheduled.add(item);
    if (!this.timer && !this.notifying) {
      this.timer = window.setTimeout(() => this.notify());
    }
  }

  unscheduleItem(item: Schedulable): void {
    this.scheduled.delete(item);
  }

  /** Runs what is scheduled now, and what that schedules. */
  notify(): void {
    clearTimeout(this.timer);
    this.timer = 0;
    if (this.notifying || !this.scheduled.size) {
      return;
    }
    this.notifying = true;
    // One layout for all that the bindings change.
    suspendLayouts();
    try {
      bindHook.beforeNotify?.();
      for (let cycle = 0; this.scheduled.size; cycle++) {
        if (cycle === cycleLimit) {
          const names = [...this.scheduled].map((item) => item.getFullName()).join(', ');
          this.scheduled.clear();
          throw new Error(`These bindings keep changing each other: ${names}`);
        }
        const items = [...this.scheduled];
        this.scheduled.clear();
        for (const item of items) {
          item.scheduled = false;
          if (!item.destroyed) {
            tell(item.beforeReact, item);
          }
        }
        for (const item of items) {
          if (!item.destroyed) {
            tell(item.react, item);
          }
        }
      }
    } finally {
      this.notifying = false;
      this.passes++;
      resumeLayouts(true);
    }
  }

  override destroy(): void {
    clearTimeout(this.timer);
    this.scheduled.clear();
    super.destroy();
  }
}
