import { Base } from '../class/Base';
import { define } from '../class/define';
import { emptyFn } from '../lang';

/** What schedulables ask of the scheduler they belong to. */
export interface SchedulerLike {
  add(item: Schedulable): void;
  remove(item: Schedulable): void;
  scheduleItem(item: Schedulable): void;
  unscheduleItem(item: Schedulable): void;
}

/** Something that reacts, once, to any number of changes. */
export class Schedulable extends Base {
  static {
    define(this, 'Dova.util.Schedulable', { isSchedulable: true, scheduled: false });
  }

  declare readonly isSchedulable: true;
  declare scheduled: boolean;
  /** Set before the base constructor runs. */
  declare scheduler?: SchedulerLike | null;
  declare name?: string;
  declare id?: string;

  /** Called on all items whose turn it is, before the first of them reacts. */
  beforeReact?(): void;
  /** Called by the scheduler when it is this item's turn. */
  react?(): void;
  onSchedule?(): void;

  override construct(): void {
    this.getScheduler()?.add(this);
  }

  getFullName(): string | undefined {
    return this.name ?? this.id;
  }

  getScheduler(): SchedulerLike | null | undefined {
    return this.scheduler;
  }

  schedule(): void {
    const scheduler = this.getScheduler();
    if (!this.scheduled && scheduler) {
      this.scheduled = true;
      this.onSchedule?.();
      scheduler.scheduleItem(this);
    }
  }

  unschedule(): void {
    if (this.scheduled) {
      this.getScheduler()?.unscheduleItem(this);
      this.scheduled = false;
    }
  }

  /** For subclasses that other items must run after. */
  sort(): void {}

  override destroy(): void {
    this.getScheduler()?.remove(this);
    this.scheduler = null;
    this.schedule = emptyFn;
    this.react = emptyFn;
    super.destroy();
  }
}
