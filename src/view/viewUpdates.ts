import { isNumber, resumeLayouts, suspendLayouts } from '../core/lang';
import type { Model } from '../data/model/Model';
import { getDom } from '../dom/lookups';
import type { AbstractView } from './AbstractView';
import type { ItemNode, ItemSource } from './items';
import { updateQueue } from './updateQueue';

export type ViewUpdates = typeof viewUpdates;

/** Redrawing only what has changed. */
export const viewUpdates = {
  getStoreListeners(this: AbstractView, _store?: unknown): Record<string, any> {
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

  /** Does once what several changes need, when the outermost of them and the batch are done. */
  finishUpdate(this: AbstractView): void {
    if (this.isChanging() || this.destroyed) {
      return;
    }
    this.writeStaleIndexes();
    this.returnFocus();
    this.wasRedrawn = false;
    if (this.refreshSizePending && !this.destroyed) {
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

  onAdd(this: AbstractView, _store: ItemSource, records: Model[], index: number): void {
    // When everything has just been drawn, these records are among it.
    if (!this.isUpdatable() || (this.wasRedrawn && this.getNodeByRecord(records[0]))) {
      return;
    }
    this.changeRows(() => {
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
    }, []);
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

  onRemove(this: AbstractView, _store: ItemSource, records: Model[], index: number): void {
    const { all } = this;
    if (!this.isUpdatable() || !all.getCount()) {
      return;
    }
    if (!this.dataSource.getCount()) {
      this.changeRows(() => {
        // Which tells of the items that go.
        this.redraw();
        this.refreshSizePending = true;
      });
      return;
    }
    const places = records.map((record, i) => this.placeOf(record, index + i)).filter((place) => place >= 0);
    const nodes = places.map((place) => all.elements[place] as ItemNode);
    if (nodes.length) {
      this.changeRows(() => {
        for (const node of nodes.toReversed()) {
          this.doRemove(node._dovaRecord as Model, all.indexOf(node));
        }
        this.fireItemMutationEvent('itemremove', records, index, nodes, this);
        this.noteMoved(index);
      }, nodes);
    }
  },

  doRemove(this: AbstractView, _record: Model, index: number): void {
    this.all.removeElement(index, true);
  },

  /** Records have taken the places of others. */
  onReplace(
    this: AbstractView,
    _store: ItemSource,
    startIndex: number,
    removed: Model[],
    added: Model[],
  ): void {
    const { all } = this;
    if (!this.isUpdatable()) {
      return;
    }
    if (!all.getCount() || !this.dataSource.getCount()) {
      this.changeRows(() => {
        this.redraw();
        if (added.length) {
          this.fireItemMutationEvent('itemadd', added, startIndex, all.slice(), this);
        }
      });
      return;
    }
    const from = startIndex + added.length;
    const gone = all.slice(startIndex, startIndex + removed.length);
    this.changeRows(() => {
      const nodes = added.length ? this.doAdd(added, startIndex) : [];
      if (gone.length) {
        all.removeRange(from, from + removed.length - 1, true);
      }
      this.markSelected(added);
      this.noteMoved(from);
      if (gone.length) {
        this.fireItemMutationEvent('itemremove', removed, startIndex, gone, this);
      }
      if (nodes.length) {
        this.fireItemMutationEvent('itemadd', added, startIndex, nodes, this);
      }
    }, gone);
  },

  // ---- Records that change

  onUpdate(
    this: AbstractView,
    store: ItemSource,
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
    _store: ItemSource,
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
    return this.changeRows(() => {
      all.replaceElement(this.placeOf(record, index), node, true);
      this.refreshSizePending = true;
      this.getSelectionModel().onUpdate(record);
      if (this.hasListeners.itemupdate) {
        this.fireEvent('itemupdate', record, index, node, this);
      }
      return node;
    }, [old]);
  },

  /** Draws the item of a record, or of an index in the store, anew. */
  refreshNode(this: AbstractView, given: Model | number): void {
    const record = isNumber(given) ? this.store.getAt(given) : given;
    if (record) {
      this.onUpdate(this.dataSource, record);
    }
  },
};
