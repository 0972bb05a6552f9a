import { isNumber } from '../../core/lang';
import type { ListenerHandle } from '../../core/Observable';
import type { DovaElement } from '../../dom/DovaElement';
import type { Column } from '../column/Column';
import type { LockingPanel } from '../locking/Lockable';
import type { TableView } from '../view/TableView';
import type { TablePanel } from './TablePanel';

interface EnsureVisibleOptions {
  /** Called with whether the row can be seen, the record and the row's element. */
  callback: (this: any, success: boolean, record: any, row?: HTMLElement | null) => unknown;
  scope: any;
  animate: any;
  highlight: any;
  select: boolean;
  focus: boolean;
  /** The column, or its visible index, to scroll to sideways. */
  column: Column | number;
}

interface State {
  /** Waits for the first layout. */
  ensureVisibleListener?: ListenerHandle | null;
  lhsMarker?: DovaElement;
  rhsMarker?: DovaElement;
}

export type ScrollingToRows = typeof scrollingToRows & State;

/** Bringing rows into view, and keeping the headers above their cells. */
export const scrollingToRows = {
  /** Scrolls to a record, given itself, by its id or by its index. */
  ensureVisible(this: TablePanel, given: any, options: Partial<EnsureVisibleOptions> = {}): void {
    const { view, store } = this;
    const { callback, scope, animate, highlight, select, focus } = options;
    if (this.lockable) {
      (this as unknown as LockingPanel).ensureLockedVisible(given, options);
      return;
    }
    this.ensureVisibleListener?.destroy();
    this.ensureVisibleListener = null;
    if (!view.componentLayoutCounter) {
      this.ensureVisibleListener = view.on({
        resize: () => this.ensureVisible(given, options),
        single: true,
        destroyable: true,
      });
      return;
    }
    const record = isNumber(given)
      ? view.dataSource.getAt(given)
      : given?.isModel
        ? given
        : store.getById(given);
    const row: HTMLElement | null = record ? view.getRow(record) : null;
    const isThere = record
      ? store.indexOf(record) >= 0
      : isNumber(given) && given >= 0 && given < view.dataSource.getCount();
    if (row) {
      const column = isNumber(options.column)
        ? this.getTopLevelVisibleColumnManager().getHeaderAtIndex(options.column)
        : options.column;
      const target = (column && view.getCell(row, column)) || row;
      view.getScrollable().scrollIntoView(target, !!column, animate, highlight);
      if (select) {
        view.getSelectionModel().select(record);
      }
      if (focus) {
        view.getNavigationModel().setPosition(view.getPosition(record, 0));
      }
      callback?.call(scope ?? this, true, record, row);
    } else if (isThere && view.bufferedRenderer) {
      // By its index a row is found whose record has yet to be loaded.
      view.bufferedRenderer.scrollTo(record ?? given, { ...options, scope: scope ?? this });
    } else {
      callback?.call(scope ?? this, false, null);
    }
  },

  scrollByDeltaY(this: TablePanel, delta: number, animate?: any): void {
    this.getView().scrollBy(0, delta, animate);
  },

  scrollByDeltaX(this: TablePanel, delta: number, animate?: any): void {
    this.getView().scrollBy(delta, 0, animate);
  },

  // ---- Headers and cells side by side

  /** Has the headers follow once columns have come, gone or moved. */
  delayScroll(this: TablePanel): void {
    const target = this.getScrollTarget();
    if (target) {
      this.scrollTask.delay(10, null, null, [target]);
    }
  },

  syncHorizontalScroll(this: TablePanel, source: TableView, setBody?: boolean): void {
    if (!this.rendered || this.destroyed) {
      return;
    }
    const x: number = source.getScrollX();
    if (setBody === true || x !== this.scrollXPos) {
      if (setBody === true) {
        this.getScrollTarget()?.setScrollX(x);
      }
      this.headerCt.setScrollX(x);
      this.scrollXPos = x;
    }
  },

  /** After a refresh the rows have forgotten how far they were scrolled. */
  onRestoreHorzScroll(this: TablePanel): void {
    const { scrollXPos } = this;
    if (scrollXPos) {
      this.getScrollTarget()?.setScrollX(scrollXPos);
      this.headerCt.setScrollX(scrollXPos);
    }
  },

  getScrollerOwner(this: TablePanel): TablePanel | null {
    return this.scrollerOwner ? this : this.up('[scrollerOwner]');
  },

  getScrollTarget(this: TablePanel): TableView | null {
    return this.getScrollerOwner()?.query('[isTableView]').at(-1) ?? null;
  },

  // ---- The lines that show a column's new edges

  getLhsMarker(this: TablePanel): DovaElement {
    this.lhsMarker ??= this.makeMarker();
    return this.lhsMarker;
  },

  getRhsMarker(this: TablePanel): DovaElement {
    this.rhsMarker ??= this.makeMarker();
    return this.rhsMarker;
  },

  makeMarker(this: TablePanel): DovaElement {
    return this.el.createChild({ role: 'presentation', cls: this.resizeMarkerCls });
  },
};
