import { Plugin } from '../../component/Plugin';
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import type { DelayedTask } from '../../core/DelayedTask';
import { Dova } from '../../core/namespace';
import type { ListenerHandle } from '../../core/Observable';
import type { Scroller } from '../../scroll/Scroller';
import type { TablePanel } from '../panel/TablePanel';
import type { TableView } from '../view/TableView';
import { type BlockPlacement, blockPlacement } from './blockPlacement';
import { type BlockRefresh, blockRefresh } from './blockRefresh';
import { type BlockSize, blockSize } from './blockSize';
import { type PartnerRows, partnerRows } from './partnerRows';
import { type RowExchange, rowExchange } from './rowExchange';
import { type ScrollHandling, scrollHandling } from './scrollHandling';
import { type ScrollRange, scrollRange } from './scrollRange';
import { type ScrollToRow, scrollToRow } from './scrollToRow';
import { type StoreChanges, storeChanges } from './storeChanges';

export interface BufferedRendererOptions {
  /** How near to an edge of the rows drawn the visible ones may come before others are drawn. */
  numFromEdge: number;
  /** Rows kept behind the visible ones, away from where the user scrolls, and ahead of them. */
  trailingBufferZone: number;
  leadingBufferZone: number;
  /** False draws rows that are here a millisecond later. */
  synchronousRender: boolean;
  /** Milliseconds without further scrolling before rows that aren't here are asked for. */
  scrollToLoadBuffer: number;
  /** How many rows are drawn; follows the height of the view. */
  viewSize: number;
  /** Height of a row for all that isn't measured, itself measured once there are rows. */
  rowHeight: number;
  /** Whether rows can differ in height; follows the view. */
  variableRowHeight: boolean;
}

export interface BufferedRenderer
  extends BufferedRendererOptions,
    BlockPlacement,
    BlockRefresh,
    BlockSize,
    PartnerRows,
    RowExchange,
    ScrollHandling,
    ScrollRange,
    ScrollToRow,
    StoreChanges {}

/**
 * Has a table view draw only the rows around those that can be seen. They are one block, which stands where it belongs
 * in a range as high as all rows would be.
 */
export class BufferedRenderer extends Plugin {
  static {
    join(
      this,
      blockPlacement,
      blockRefresh,
      blockSize,
      partnerRows,
      rowExchange,
      scrollHandling,
      scrollRange,
      scrollToRow,
      storeChanges,
    );
    define(this, 'Dova.grid.plugin.BufferedRenderer', {
      alias: 'plugin.bufferedrenderer',
      isBufferedRenderer: true,
      scrollerCls: 'w-grid-buffered',
      lockableScope: 'both',
      numFromEdge: 2,
      trailingBufferZone: 10,
      leadingBufferZone: 20,
      synchronousRender: true,
      scrollToLoadBuffer: 200,
      viewSize: 100,
      rowHeight: 21,
      bodyTop: 0,
      scrollHeight: 0,
      scrollTop: 0,
      position: 0,
      lastScrollDirection: 1,
      loadId: 0,
      jumpId: 0,
      rangeOffset: 0,
      skipNextRefreshSize: false,
      refreshing: false,
      teleported: false,
      doNotMirror: false,
      needsPointerEventsFix: false,
      preservePointerEvents: false,
    });
  }

  declare readonly isBufferedRenderer: true;
  declare readonly lockableScope: 'both';
  /** Class of the element that scrolls. */
  declare scrollerCls: string;
  declare view: TableView;
  declare grid: TablePanel;
  /** Where the rows come from: the view's data source, which may be a store of any kind. */
  // biome-ignore lint/plugin/declared-any: stores of any class
  declare store: any;
  /** Scrolls the rows up and down; of a locked panel the one of both halves. */
  declare scroller: Scroller;
  declare private listeners: ListenerHandle[];
  declare private storeListeners?: ListenerHandle | null;

  // Named tasks, made when they are first needed
  declare loadTask?: DelayedTask;
  declare renderTask?: DelayedTask;

  override init(grid: TablePanel): void {
    const { view } = grid;
    const owner = view.ownerGrid;
    this.grid = grid;
    this.view = view;
    this.scroller = view.lockingPartner ? owner.getScrollable() : view.getScrollable();
    this.needsPointerEventsFix = !!Dova.isWebKit;
    if (grid.isTree || owner.isTree) {
      view.blockRefresh = false;
      Object.assign(view, { animate: false });
      if (view.initialConfig?.loadMask === undefined) {
        view.loadMask = true;
      }
    }
    view.bufferedRenderer = this;
    view.preserveScrollOnRefresh = true;
    this.bindStore(view.dataSource);
    if (view.rowHeight) {
      this.rowHeight = view.rowHeight;
    }
    this.position = 0;
    this.listeners = [
      view.on({
        refresh: this.onViewRefresh,
        columnschanged: this.checkVariableRowHeight,
        boxready: this.onViewBoxReady,
        itemmousedown: this.onViewItemMouseDown,
        scope: this,
        destroyable: true,
      }),
      this.scroller.on({
        scroll: this.onViewScroll,
        elementscrollend: this.onViewScrollEnd,
        // The browser tells nothing of an element that has been hidden meanwhile.
        scrollend: this.onViewScrollEnd,
        scope: this,
        destroyable: true,
      }) as ListenerHandle,
    ];
  }

  // ---- Store

  bindStore(store: any): void {
    if (this.store?.isFeatureStore || !store) {
      return;
    }
    this.unbindStore();
    this.store = store;
    this.storeListeners = store.on({
      groupchange: this.onStoreGroupChange,
      clear: this.onStoreClear,
      // Last of all, when no other listener has stopped the load.
      beforeload: { fn: this.onBeforeStoreLoad, priority: -1000 },
      load: this.onStoreLoad,
      prefetch: this.onStorePrefetch,
      totalcountchange: this.onTotalChange,
      scope: this,
      destroyable: true,
    });
    this.returnToTop();
    this.setBodyTop(0);
    delete (this as Partial<BufferedRendererOptions>).viewSize;
    delete (this as Partial<BufferedRendererOptions>).rowHeight;
    if (store.isBufferedStore) {
      store.setViewSize(this.viewSize);
    }
  }

  unbindStore(): void {
    this.storeListeners?.destroy();
    this.storeListeners = null;
    this.store = null;
  }

  override destroy(): void {
    this.cancelLoad();
    this.renderTask?.cancel();
    this.unbindStore();
    for (const listener of this.listeners ?? []) {
      listener.destroy();
    }
    cancelAnimationFrame(this.unseenRequest ?? 0);
    if (this.view?.bufferedRenderer === this) {
      this.view.bufferedRenderer = null;
    }
    super.destroy();
  }
}
