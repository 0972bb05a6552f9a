import { Base } from './class/Base';
import { define } from './class/define';
import { apply } from './lang';
import { registerName } from './registry';
import type { Callback } from './timers';

/** Something to do every so often. */
export interface Task {
  /** Gets `args`, or else the number of runs so far. */
  run: Callback;
  /** Milliseconds between runs. */
  interval: number;
  scope?: unknown;
  args?: readonly unknown[];
  /** How often it runs at most. */
  repeat?: number;
  /** Milliseconds after which it stops. */
  duration?: number;
  onStop?: Callback;
  /** False: its runs are not followed by the global "idle" event. */
  fireIdleEvent?: boolean;
  taskRunCount?: number;
  taskStartTime?: number;
  taskDueTime?: number;
  stopped?: boolean;
}

/** A task that knows its runner. */
export interface RunnableTask extends Task {
  start(interval?: number): this;
  stop(): this;
  restart(interval?: number): this;
  destroy(): void;
}

/** What follows handled events and tasks; the element layer fires its global "idle" event here. */
export const idleHook: { fire?: () => void } = {};

const now = () => performance.now();

/** Runs tasks periodically with one timer for all of them. */
export class TaskRunner extends Base {
  static {
    define(this, 'Dova.util.TaskRunner', { timerId: null });
  }

  declare private tasks: Task[];
  declare private timerId: number | null;
  declare private timerTime: number;

  override construct(config?: object): void {
    apply(this, config);
    this.tasks = [];
  }

  /** Starts a task, or its time and count anew. The first run comes after one interval. */
  start<T extends Task>(task: T): T {
    const time = now();
    task.taskRunCount = 0;
    task.taskStartTime = time;
    task.taskDueTime = time + task.interval;
    task.stopped = false;
    if (!this.tasks.includes(task)) {
      this.tasks.push(task);
    }
    this.arm();
    return task;
  }

  stop<T extends Task>(task: T): T {
    const index = this.tasks.indexOf(task);
    if (index >= 0) {
      this.tasks.splice(index, 1);
      task.stopped = true;
      task.onStop?.call(task.scope ?? task, task);
    }
    return task;
  }

  stopAll(): void {
    for (const task of this.tasks.slice()) {
      this.stop(task);
    }
  }

  newTask(config: Task): RunnableTask {
    const runner = this;
    return {
      ...config,
      start(interval) {
        this.interval = interval ?? this.interval;
        return runner.start(this);
      },
      stop() {
        return runner.stop(this);
      },
      restart(interval) {
        runner.stop(this);
        return this.start(interval);
      },
      destroy() {
        runner.stop(this);
      },
    };
  }

  override destroy(): void {
    this.tasks = [];
    this.disarm();
    super.destroy();
  }

  /** Keeps one timer, for the task that is due first. */
  private arm(): void {
    const due = Math.min(...this.tasks.map((task) => task.taskDueTime as number));
    if (due === Number.POSITIVE_INFINITY) {
      this.disarm();
    } else if (this.timerId === null || due !== this.timerTime) {
      this.disarm();
      this.timerTime = due;
      this.timerId = window.setTimeout(() => this.runDueTasks(), Math.max(0, due - now()));
    }
  }

  private disarm(): void {
    if (this.timerId !== null) {
      clearTimeout(this.timerId);
      this.timerId = null;
    }
  }

  private runDueTasks(): void {
    this.timerId = null;
    const time = now();
    // Timers may fire a little early; a task due within the same millisecond is due.
    const due = this.tasks.filter((task) => (task.taskDueTime as number) <= time + 1);
    const errors: unknown[] = [];
    let idle = false;
    for (const task of due) {
      if (!task.stopped) {
        idle ||= task.fireIdleEvent !== false;
        try {
          this.runTask(task);
        } catch (error) {
          errors.push(error);
        }
      }
    }
    if (!this.destroyed) {
      this.arm();
    }
    if (idle) {
      idleHook.fire?.();
    }
    for (const error of errors) {
      reportError(error);
    }
  }

  private runTask(task: Task): void {
    const started = task.taskStartTime;
    task.taskRunCount = (task.taskRunCount as number) + 1;
    const count = task.taskRunCount;
    try {
      task.run.apply(task.scope ?? task, (task.args ?? [count]) as unknown[]);
    } finally {
      // A task may have stopped or restarted itself.
      if (!task.stopped && task.taskStartTime === started) {
        const time = now();
        const over = task.duration !== undefined && time - (started as number) >= task.duration;
        if (over || count === task.repeat) {
          this.stop(task);
        } else {
          task.taskDueTime = time + task.interval;
        }
      }
    }
  }
}

/** The runner that the whole page shares. */
export const TaskManager = new TaskRunner();
registerName('Dova.util.TaskManager', TaskManager);
registerName('Dova.TaskManager', TaskManager);
