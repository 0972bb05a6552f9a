import { Base } from './class/Base';
import { define } from './class/define';
import { apply, tell } from './lang';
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
}

/** A task that knows its runner. */
export interface RunnableTask extends Task {}

export class RunnableTask {
  declare runner: TaskRunner;

  constructor(runner: TaskRunner, config: Task) {
    apply(this, config);
    this.runner = runner;
  }

  start(interval?: number): this {
    this.interval = interval ?? this.interval;
    return this.runner.start(this);
  }

  stop(): this {
    return this.runner.stop(this);
  }

  restart(interval?: number): this {
    this.stop();
    return this.start(interval);
  }

  destroy(): void {
    this.stop();
  }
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
    task.taskRunCount = 0;
    task.taskStartTime = now();
    task.taskDueTime = task.taskStartTime + (task.interval || 0);
    if (!this.tasks.includes(task)) {
      this.tasks.push(task);
    }
    this.arm(task.taskDueTime);
    return task;
  }

  stop<T extends Task>(task: T): T {
    const index = this.tasks.indexOf(task);
    if (index >= 0) {
      this.tasks.splice(index, 1);
      if (!this.tasks.length) {
        this.disarm();
      }
      tell(task.onStop, task.scope ?? task, [task]);
    }
    return task;
  }

  newTask(config: Task): RunnableTask {
    return new RunnableTask(this, config);
  }

  override destroy(): void {
    this.tasks = [];
    this.disarm();
    super.destroy();
  }

  /**
   * Sees to it that the one timer fires by then. One that fires earlier is left alone: it finds nothing due and is set
   * anew, which costs less than a new timer each time that a task is put off.
   */
  private arm(due: number): void {
    if (this.timerId === null || due < this.timerTime) {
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
    // Timers may fire a little early; a task due within the same millisecond is due.
    const time = now() + 1;
    const isDue = (task: Task) => (task.taskDueTime as number) <= time;
    let idle = false;
    for (const task of this.tasks.filter(isDue)) {
      // The tasks before it may have stopped it or put it off.
      if (this.tasks.includes(task) && isDue(task)) {
        idle ||= task.fireIdleEvent !== false;
        try {
          this.runTask(task);
        } catch (error) {
          // Seen like any uncaught error, without keeping the other tasks from running.
          reportError(error);
        }
      }
    }
    for (const task of this.tasks) {
      this.arm(task.taskDueTime as number);
    }
    if (idle) {
      idleHook.fire?.();
    }
  }

  private runTask(task: Task): void {
    const count = (task.taskRunCount as number) + 1;
    task.taskRunCount = count;
    try {
      task.run.apply(task.scope ?? task, (task.args ?? [count]) as unknown[]);
    } finally {
      // A task may have stopped or restarted itself.
      if (this.tasks.includes(task) && task.taskRunCount === count) {
        const time = now();
        if (count === task.repeat || time - (task.taskStartTime as number) >= (task.duration ?? Infinity)) {
          this.stop(task);
        } else {
          task.taskDueTime = time + (task.interval || 0);
        }
      }
    }
  }
}

/** The runner that the whole page shares. */
export const TaskManager = new TaskRunner();
registerName('Dova.util.TaskManager', TaskManager);
registerName('Dova.TaskManager', TaskManager);
