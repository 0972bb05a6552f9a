import { isNumber, resumeLayouts, suspendLayouts } from '../core/lang';
import type { Model } from '../data/model/Model';
import { getDom } from '../dom/lookups';
import type { AbstractView } from './AbstractView';
import type { ItemNode } from './items';
import { updateQueue } from './updateQueue';

export type ViewUpdates = typeof viewUpdates;

/** Redrawing only what has changed. */
export const viewUpdates = {
  getStoreListeners(this: AbstractView, _store?: any): Record<string, any> {
    return {
      refresh: this.onDataRefresh,
      clear: this.onDataRefresh,
      load: this.onDataLoad,
      replace: this.onReplace,
      add: this.onAdd,
      remove: this.onRemove,
      update: this.onUpdate,
      beginupdate: this.onBeginUpdate,
      endupdate: this.onEndUpdate,
    };
  },

  /** Whether items can be changed one by one. What a refresh still owed will draw needs no update. */
  isUpdatable(this: AbstractView): boolean {
    return this.rendered && !this.refreshNeeded && !this.destroying;
  },

  // ---- Batches

  onBeginUpdate(this: AbstractView): void {
    this.updateSuspendCounter++;
    suspendLayouts();
  },

  onEndUpdate(this: AbstractView): void {
    // The view may have been bound after the batch began.
    if (this.updateSuspendCounter) {
      this.updateSuspendCounter--;
      try {
        this.finishUpdate();
      } finally {
        resumeLayouts(true);
      }
    }
  },

  /** Ends the batches of a store that is heard no more. */
  leaveUpdates(this: AbstractView): void {
    while (this.updateSuspendCounter) {
      this.updateSuspendCounter--;
      resumeLayouts(true);
    }
  },

  /** Does once what several changes need; within a batch it waits for the end. */
  finishUpdate(this: AbstractView): void {
    if (this.updateSuspendCounter || this.destroyed) {
      return;
    }
    this.writeStaleIndexes();
    this.releaseFocus();
    this.wasRedrawn = false;
    if (this.refreshSizePending) {
      this.refreshSizePending = false;
      this.refreshSize(true);
    }
  },

  /** Items from an index on have moved. */
  noteMoved(this: AbstractView, index: number): void {
    this.staleIndex = Math.min(this.staleIndex ?? index, index);
    this.refreshSizePending = true;
  },

  writeStaleIndexes(this: AbstractView): void {
    const { staleIndex } = this;
    if (staleIndex !== undefined) {
      this.staleIndex = undefined;
      this.updateIndexes(staleIndex);
    }
  },

  // ---- Records that come

  onAdd(this: AbstractView, _store: any, records: Model[], index: number): void {
    // When everything has just been drawn, these records are among it.
    if (!this.isUpdatable() || (this.wasRedrawn && this.getNodeByRecord(records[0]))) {
      return;
    }
    let nodes: ItemNode[];
    if (this.all.getCount()) {
      nodes = this.doAdd(records, index);
      this.markSelected(records);
      this.noteMoved(index + records.length);
    } else {
      this.redraw();
      nodes = this.all.slice();
    }
    this.fireItemMutationEvent('itemadd', records, index, nodes, this);
    this.finishUpdate();
  },

  /** Draws records at an index. */
  doAdd(this: AbstractView, records: readonly Model[], index: number): ItemNode[] {
    const { all } = this;
    const { fragment, children } = this.bufferRender(records, index);
    const first = all.startIndex ?? 0;
    if (!all.getCount() || index >= first + all.getCount()) {
      this.appendNodes(fragment);
    } else {
      const next = all.elements[Math.max(index, first)] as ItemNode;
      next.parentNode?.insertBefore(fragment, next);
    }
    all.insert(index, children);
    return children;
  },

  appendNodes(this: AbstractView, fragment: DocumentFragment): void {
    const { all } = this;
    const last = all.elements[(all.startIndex ?? 0) + all.getCount() - 1] as ItemNode | undefined;
    if (last && !this.nodeContainerSelector) {
      last.after(fragment);
    } else {
      const container: HTMLElement = getDom(this.getNodeContainer());
      container.insertBefore(fragment, this.guardIn(container));
    }
  },

  /** Marks new items whose records are selected already. */
  markSelected(this: AbstractView, records: readonly Model[]): void {
    const model = this.getSelectionModel();
    if (this.refreshSelmodelOnRefresh !== false && model.hasSelection()) {
      for (const record of records) {
        if (model.isSelected(record)) {
          model.paint(record, true);
        }
      }
    }
  },

  /** Draws everything in the middle of a batch, whose further changes may be part of that. */
  redraw(this: AbstractView): void {
    this.refresh();
    this.wasRedrawn = true;
  },

  // ---- Records that go

  onRemove(this: AbstractView, _store: any, records: Model[], index: number): void {
    const { all } = this;
    if (!this.isUpdatable() || !all.getCount()) {
      return;
    }
    if (!this.dataSource.getCount()) {
      // Which tells of the items that go.
      this.redraw();
      this.refreshSizePending = true;
      this.finishUpdate();
      return;
    }
    const nodes: ItemNode[] = [];
    for (let i = records.length - 1; i >= 0; i--) {
      const record = records[i] as Model;
      const place = this.placeOf(record, index + i);
      if (place >= 0) {
        const node = all.elements[place] as ItemNode;
        nodes.unshift(node);
        this.holdFocus([node]);
        this.doRemove(record, place);
      }
    }
    if (nodes.length) {
      this.fireItemMutationEvent('itemremove', records, index, nodes, this);
      this.noteMoved(index);
    }
    this.finishUpdate();
  },

  doRemove(this: AbstractView, _record: Model, index: number): void {
    this.all.removeElement(index, true);
  },

  /** Records have taken the places of others. */
  onReplace(this: AbstractView, _store: any, startIndex: number, removed: Model[], added: Model[]): void {
    const { all } = this;
    if (!this.isUpdatable()) {
      return;
    }
    if (!all.getCount() || !this.dataSource.getCount()) {
      this.redraw();
      if (added.length) {
        this.fireItemMutationEvent('itemadd', added, startIndex, all.slice(), this);
      }
      this.finishUpdate();
      return;
    }
    const from = startIndex + added.length;
    const nodes = added.length ? this.doAdd(added, startIndex) : [];
    let gone: ItemNode[] = [];
    if (removed.length) {
      this.holdFocus(all.slice(from, from + removed.length));
      gone = all.removeRange(from, from + removed.length - 1, true);
    }
    this.markSelected(added);
    this.noteMoved(from);
    if (gone.length) {
      this.fireItemMutationEvent('itemremove', removed, startIndex, gone, this);
    }
    if (nodes.length) {
      this.fireItemMutationEvent('itemadd', added, startIndex, nodes, this);
    }
    this.finishUpdate();
  },

  // ---- Records that change

  onUpdate(
    this: AbstractView,
    store: any,
    record: Model,
    operation?: string,
    names?: string[] | null,
    details?: any,
  ): void {
    if (details?.filtered || !this.getNodeByRecord(record)) {
      return;
    }
    if (this.throttledUpdate) {
      updateQueue.queueRecordChange(this, store, record, operation, names);
    } else {
      this.handleUpdate(store, record, operation, names, details);
    }
  },

  /** Draws a record's item anew, and answers it. */
  handleUpdate(
    this: AbstractView,
    _store: any,
    record: Model,
    _operation?: string,
    _names?: string[] | null,
    _details?: any,
  ): ItemNode | undefined {
    const { all, dataSource } = this;
    const old = this.viewReady && this.isUpdatable() ? this.getNodeByRecord(record) : null;
    const index = old ? dataSource.indexOf(record) : -1;
    if (!old || index < 0) {
      return undefined;
    }
    const [node] = this.bufferRender([record], index).children;
    if (!node) {
      return undefined;
    }
    this.holdFocus([old]);
    all.replaceElement(this.placeOf(record, index), node, true);
    this.refreshSizePending = true;
    this.getSelectionModel().onUpdate(record);
    if (this.hasListeners.itemupdate) {
      this.fireEvent('itemupdate', record, index, node, this);
    }
    this.finishUpdate();
    return node;
  },

  /** Draws the item of a record, or of an index in the store, anew. */
  refreshNode(this: AbstractView, given: Model | number): void {
    const record = isNumber(given) ? this.store.getAt(given) : given;
    if (record) {
      this.onUpdate(this.dataSource, record);
    }
  },
};
