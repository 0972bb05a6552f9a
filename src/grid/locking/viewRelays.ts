import { resumeLayouts, suspendLayouts } from '../../core/lang';
import { viewUpdates } from '../../view/viewUpdates';
import type { TableView } from '../view/TableView';
import type { LockingView } from './LockingView';

export type ViewRelays = typeof viewRelays;

/** Calls the method of that name on both views, the locked one first. */
const onBoth = (name: string) =>
  function (this: LockingView, ...args: any[]): void {
    this.relayFn(name, args);
  };

/** What both views do together, in one layout: drawing, and following the store. */
export const viewRelays = {
  relayFn(this: LockingView, name: string, args: readonly any[]): void {
    this.callEach([this.lockedView, this.normalView], (view: any) => view[name](...args));
  },

  /** Has views act one after the other, each for itself: the next one may know nothing of a change yet. */
  callEach(this: LockingView, views: readonly TableView[], act: (view: TableView) => void): void {
    suspendLayouts();
    try {
      for (const view of views) {
        const { bufferedRenderer } = view;
        if (!view.destroyed && bufferedRenderer) {
          bufferedRenderer.withoutPartner(() => act(view));
        } else if (!view.destroyed) {
          act(view);
        }
      }
      this.lockedView.bufferedRenderer?.leadPartner();
      this.ownerGrid.evenOutSoon();
    } finally {
      resumeLayouts(true);
    }
  },

  onDataRefresh: onBoth('onDataRefresh'),
  onDataLoad: onBoth('onDataLoad'),
  onReplace: onBoth('onReplace'),
  onAdd: onBoth('onAdd'),
  onRemove: onBoth('onRemove'),
  onUpdate: onBoth('onUpdate'),
  onBeginUpdate: onBoth('onBeginUpdate'),
  onEndUpdate: onBoth('onEndUpdate'),
  onOwnerGridHide: onBoth('onOwnerGridHide'),
  onOwnerGridShow: onBoth('onOwnerGridShow'),
  onRowFocus: onBoth('onRowFocus'),
  onRowSelect: onBoth('onRowSelect'),
  onRowDeselect: onBoth('onRowDeselect'),
  refreshNode: onBoth('refreshNode'),
  addRowCls: onBoth('addRowCls'),
  removeRowCls: onBoth('removeRowCls'),
  addElListener: onBoth('addElListener'),
  enable: onBoth('enable'),
  disable: onBoth('disable'),

  // ---- Following the store

  getStoreListeners(this: LockingView): Record<string, any> {
    return {
      ...viewUpdates.getStoreListeners.call(this as any),
      priority: 1000,
      beforepageremove: this.beforePageRemove,
      rootchange: this.onRootChange,
    };
  },

  /** Keeps a page of a buffered store that one of the views needs. */
  beforePageRemove(this: LockingView, pageMap: any, page: number): false | undefined {
    const { lockedView, normalView } = this;
    return lockedView.beforePageRemove(pageMap, page) ?? normalView.beforePageRemove(pageMap, page);
  },

  onBindStore(this: LockingView, store: any): void {
    const { lockedView, normalView } = this;
    this.onRootChange(store.getRoot?.());
    this.navigationModel.setStore(store);
    if (normalView.componentLayoutCounter && !(lockedView.blockRefresh && normalView.blockRefresh)) {
      this.relayFn('doFirstRefresh', [store]);
    }
  },

  onUnbindStore(this: LockingView): void {
    this.onRootChange(null);
  },

  /** The view of a tree listens to its nodes. */
  onRootChange(this: LockingView, root: any): void {
    (this.lockedView as any).onRootChange?.(root ?? null);
  },

  /** Stands in for the normal view's `bindStore`: only the selection, which both views share, follows the store there. */
  subViewBindStore(this: LockingView, store: any, initial?: boolean): void {
    const { normalView, selModel, ownerGrid } = this;
    const isGoing = [normalView, ownerGrid].some((each) => each?.destroying || each?.destroyed);
    if (store && !isGoing) {
      selModel.bindStore(store, initial);
      selModel.bindComponent(normalView ?? ownerGrid.normalGrid?.view);
    }
  },

  // ---- Drawing

  refresh(this: LockingView): void {
    this.redraw((view) => view.refresh());
  },

  refreshView(this: LockingView): void {
    const { startIndex } = this.normalView.all;
    this.redraw((view) => view.refreshView(startIndex));
  },

  /** Draws the rows of both views, or of some, anew. They stay where they are scrolled to, and so does the focus. */
  redraw(this: LockingView, draw: (view: TableView) => void, views?: readonly TableView[]): void {
    const scroller = this.ownerGrid.getScrollable();
    const { y } = scroller.getPosition();
    this.callEach(views ?? [this.normalView, this.lockedView], draw);
    if (!scroller.destroyed && scroller.getPosition().y !== y) {
      // A half that was empty has looked for a place of its own.
      scroller.scrollTo(null, y);
    }
  },
};
