import { resumeLayouts, suspendLayouts } from '../core/lang';
import { Dova } from '../core/namespace';
import { type RunnableTask, TaskManager } from '../core/TaskRunner';
import type { Model } from '../data/model/Model';
import { AnimationQueue } from '../fx/AnimationQueue';
import type { AbstractView } from './AbstractView';

/** Changes of one record that views haven't drawn yet. */
interface RecordChange {
  /** What the first of them was. */
  operation?: string;
  record: Model;
  /** The changed fields, each with its value at the first change. */
  data: Record<string, unknown>;
  views: AbstractView[];
}

let isWaiting = false;

/** The changes that wait to be drawn, shared by all views. */
export const updateQueue = {
  /** Milliseconds that changes are collected for. */
  updateDelay: 200,
  /** By the `internalId` of the record. */
  changeQueue: {} as Record<string, RecordChange>,
  flushQueueTask: null as RunnableTask | null,

  /** Has a change drawn together with others. Those that come meanwhile don't put it off. */
  queueRecordChange(
    view: AbstractView,
    _store: unknown,
    record: Model,
    operation?: string,
    names?: readonly string[] | null,
  ): void {
    const { changeQueue } = updateQueue;
    changeQueue[record.internalId] ??= { operation, record, data: {}, views: [] };
    const { data, views } = changeQueue[record.internalId] as RecordChange;
    if (!views.includes(view)) {
      views.push(view);
    }
    for (const name of names ?? Object.keys(record.data)) {
      if (!(name in data)) {
        data[name] = record.data[name];
      }
    }
    if (!isWaiting) {
      isWaiting = true;
      updateQueue.flushQueueTask ??= TaskManager.newTask({
        run: () => updateQueue.onFlushTick(),
        interval: updateQueue.updateDelay,
        repeat: 1,
      });
      updateQueue.flushQueueTask.start(updateQueue.updateDelay);
    }
  },

  onFlushTick(): void {
    AnimationQueue.start(updateQueue.flushChangeQueue);
  },

  /** Draws what has been collected, unless the page is scrolling. */
  flushChangeQueue(): void {
    AnimationQueue.stop(updateQueue.flushChangeQueue);
    if (Dova.isScrolling) {
      updateQueue.flushQueueTask?.start();
      return;
    }
    const changes = Object.values(updateQueue.changeQueue);
    isWaiting = false;
    updateQueue.changeQueue = {};
    suspendLayouts();
    try {
      for (const { views, record, operation, data } of changes) {
        for (const view of views) {
          drawChange(view, record, operation, Object.keys(data));
        }
      }
    } finally {
      resumeLayouts(true);
    }
  },
};

/** What goes wrong in one view doesn't keep the others from drawing theirs. */
function drawChange(view: AbstractView, record: Model, operation: string | undefined, names: string[]): void {
  if (!view.destroyed) {
    try {
      view.handleUpdate(view.dataSource, record, operation, names);
    } catch (error) {
      reportError(error);
    }
  }
}
