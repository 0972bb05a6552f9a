import { isNumber } from '../core/lang';
import type { Model } from '../data/model/Model';
import { fly, getDom, removeNode } from '../dom/lookups';
import type { AbstractView } from './AbstractView';
import { planRenewal, renewItems } from './itemRenewal';
import { type ItemNode, type ItemSource, linkedRecords, linkRecords } from './items';
import { applyViewTemplate } from './itemTemplate';

export type ViewRefresh = typeof viewRefresh;

/** What a table panel wants to do before the listeners of its view. */
const panelHooks: Record<string, string> = {
  refresh: 'onViewRefresh',
  itemremove: 'onItemRemove',
  itemadd: 'onItemAdd',
};

/** Puts markup at the end of an element, in front of a child when one is given, and answers the new nodes. */
function insertMarkup(parent: Element, markup: string, before: Element | null): ChildNode[] {
  let node = (before ? before.previousSibling : parent.lastChild) as ChildNode | null;
  if (before) {
    before.insertAdjacentHTML('beforebegin', markup);
  } else {
    parent.insertAdjacentHTML('beforeend', markup);
  }
  const added: ChildNode[] = [];
  node = node ? node.nextSibling : parent.firstChild;
  while (node && node !== before) {
    added.push(node);
    node = node.nextSibling;
  }
  return added;
}

/** Drawing all items. */
export const viewRefresh = {
  eventLifecycleMap: panelHooks,

  // ---- When

  /** Draws the store's records for the first time, unless it is loading: then they are drawn as they arrive. */
  doFirstRefresh(this: AbstractView, store: ItemSource, noDefer?: boolean): void {
    if (this.deferInitialRefresh && !noDefer) {
      setTimeout(() => this.destroyed || this.doFirstRefresh(store, true), 1);
    } else {
      this.applyFirstRefresh(store);
    }
  },

  // Other classes borrow this method and the one above.
  applyFirstRefresh(this: AbstractView, store: ItemSource): void {
    if (store && viewRefresh.deferRefreshForLoad(store)) {
      this.refreshNeeded = true;
    } else if (store) {
      this.refresh();
    }
  },

  deferRefreshForLoad(store: ItemSource): boolean {
    return store.isLoading();
  },

  /** Draws everything now, or as soon as it can be seen. */
  refreshView(this: AbstractView, startIndex?: number): void {
    const moving = this.up('[isCollapsingOrExpanding]');
    // The layout that expands a panel is to find in it what it will show.
    const isExpanding = moving?.isCollapsingOrExpanding === 2 && this.isLayoutBeginning;
    const isBlocked =
      this.blockRefresh ||
      !this.rendered ||
      this.up('[collapsed]') ||
      (moving && !isExpanding) ||
      this.up('[hidden]');
    if (isBlocked) {
      this.refreshNeeded = true;
      if (moving) {
        this.mon(moving, { expand: this.refreshIfNeeded, scope: this, single: true });
      }
    } else if (this.bufferedRenderer) {
      this.bufferedRenderer.refreshView(startIndex);
    } else {
      this.refresh();
    }
  },

  refreshIfNeeded(this: AbstractView): void {
    if (this.refreshNeeded) {
      this.refreshView();
    }
  },

  onDataRefresh(this: AbstractView, store: ItemSource): void {
    const { preserveScrollOnRefresh, lastRefreshLoadCount = Number.POSITIVE_INFINITY } = this;
    if (store.loadCount > lastRefreshLoadCount) {
      this.preserveScrollOnRefresh = this.preserveScrollOnReload;
    }
    try {
      this.refreshView();
    } finally {
      this.preserveScrollOnRefresh = preserveScrollOnRefresh;
      this.lastRefreshLoadCount = store.loadCount;
    }
  },

  /** A load is over. One that has failed brings no "refresh", though the view may be waiting for one. */
  onDataLoad(this: AbstractView): void {
    if (this.refreshNeeded && this.componentLayoutCounter) {
      this.refreshView();
    }
  },

  // ---- How

  refresh(this: AbstractView): void {
    if (!this.rendered || this.destroying || this.destroyed) {
      return;
    }
    if (!this.hasListeners.beforerefresh || this.fireEvent('beforerefresh', this)) {
      this.refreshing = true;
      try {
        this.drawAll();
      } finally {
        this.refreshing = false;
        this.cleanupData();
      }
    }
    if (!this.destroyed) {
      this.addTabGuard();
    }
  },

  drawAll(this: AbstractView): void {
    const { all } = this;
    const count = all.getCount();
    const staysInPlace = this.refreshCounter && count && this.preserveScrollOnRefresh;
    const [x, y] = staysInPlace ? [this.getScrollX(), this.getScrollY()] : [0, 0];
    let records: Model[] = this.getViewRange();
    const startIndex = all.startIndex ?? 0;
    // Who hears of the refresh may add listeners to all items: each is to be a new one.
    const mayStay = this.itemTpl && count && !this.hasListeners.refresh;
    const renewal = mayStay ? planRenewal(this, records) : null;
    this.refreshNeeded = true;
    this.changeRows(() => {
      if (this.refreshCounter && !renewal) {
        this.clearViewEl();
      }
      if (this.destroyed) {
        return;
      }
      this.refreshCounter++;
      if (renewal) {
        renewItems(this, renewal);
      } else {
        if (this.bufferedRenderer) {
          // Its range goes by the rows that were there.
          all.startIndex = startIndex;
        } else {
          // Listeners may have changed the store, which is drawn as it is now.
          records = this.getViewRange();
        }
        this.writeItems(records, startIndex);
      }
      this.refreshNeeded = false;
      this.tellGone(renewal?.leaving ?? []);
      if (this.refreshSelmodelOnRefresh !== false && !this.destroyed) {
        this.getSelectionModel().refresh();
      }
      if (!this.destroyed) {
        this.refreshSize(all.getCount() !== count);
        // Listeners may put something into the items that takes the focus.
        this.fireItemMutationEvent('refresh', this, records);
      }
    }, renewal?.leaving);
    if (this.destroyed) {
      return;
    }
    if (x || y) {
      this.scrollTo(x, y);
    }
    if (!this.viewReady) {
      this.viewReady = true;
      this.fireEvent('viewready', this);
    }
    this.refreshing = false;
    this.bufferedRenderer?.refreshSize();
  },

  writeItems(this: AbstractView, records: readonly Model[], startIndex: number): void {
    const { all } = this;
    const target: HTMLElement = getDom(this.getTargetEl());
    const written = insertMarkup(target, applyViewTemplate(this, records, startIndex), this.guardIn(target));
    if (records.length) {
      this.collectNodes(target);
      const nodes = all.slice();
      linkRecords(nodes, records);
      this.describeNodes(nodes, records, startIndex);
      if (this.itemFocused) {
        this.toggleChildrenTabbability(false);
      }
    } else {
      this.addEmptyText();
      all.clear();
    }
    this.frameNodes = written.filter((node) => !(node as ItemNode)._dovaRecord);
    this.staleIndex = undefined;
  },

  /** The tab guard, if it lies in the element: it stays the last there. */
  guardIn(this: AbstractView, parent: HTMLElement): HTMLElement | null {
    const guard = this.tabGuardEl?.dom;
    return guard?.parentNode === parent ? guard : null;
  },

  /** Removes the items and what the template has written around them, which can be kept for items to come. */
  clearViewEl(this: AbstractView, keepBody?: boolean): void {
    const { all } = this;
    this.tellGone(all.slice());
    if (this.destroyed) {
      return;
    }
    all.clear(true);
    for (const node of [...(this.emptyNodes ?? []), ...((!keepBody && this.frameNodes) || [])]) {
      removeNode(node);
      node.remove();
    }
    this.emptyNodes = undefined;
    this.emptyEl = null;
    if (!keepBody) {
      this.frameNodes = undefined;
    }
  },

  /** Tells of items that go, or have gone. */
  tellGone(this: AbstractView, nodes: ItemNode[]): void {
    if (nodes.length) {
      this.fireItemMutationEvent('itemremove', linkedRecords(nodes), this.all.startIndex ?? 0, nodes, this);
    }
  },

  addEmptyText(this: AbstractView): void {
    const { emptyText, store } = this;
    const isDue = !this.deferEmptyText || this.refreshCounter > 1 || store?.isLoaded?.();
    if (emptyText && isDue && !store?.isLoading()) {
      const target: HTMLElement = getDom(this.getTargetEl());
      this.emptyNodes = insertMarkup(target, emptyText, this.guardIn(target));
      this.emptyEl = this.emptyNodes[0] ?? null;
    }
  },

  /** Has the view laid out where its size follows its items, or in any case. */
  refreshSize(this: AbstractView, force?: boolean): void {
    const { width, height } = this.getSizeModel();
    // The layout that draws the items measures them too.
    if (!this.isLayoutBeginning && (force || width.shrinkWrap || height.shrinkWrap)) {
      this.updateLayout();
    }
  },

  /** Fires one of the events that tell which items have come and gone; a table panel hears of it first. */
  fireItemMutationEvent(this: AbstractView, event: string, ...args: any[]): boolean {
    const hook = this.eventLifecycleMap[event];
    if (hook) {
      (this.ownerGrid as any)?.[hook]?.(...args);
    }
    return this.fireEventArgs(event, args);
  },

  // ---- Data and nodes

  /** The records to show. */
  getViewRange(this: AbstractView): Model[] {
    return this.dataSource?.getRange() ?? [];
  },

  /** What the template gets for some records, the first of which has the index. */
  collectData(this: AbstractView, records: readonly Model[], startIndex: number): any {
    return records.map((record, position) => this.prepareData(record.data, startIndex + position, record));
  },

  prepareData(data: Record<string, any>, _index: number, record: Model): Record<string, any> {
    const associated = record.getAssociatedData();
    // The record's own data must not get what belongs to others.
    return Object.keys(associated).length ? Object.assign(Object.create(data), associated) : data;
  },

  cleanupData(): void {},

  /** Draws records outside the document. */
  bufferRender(
    this: AbstractView,
    records: readonly Model[],
    index: number,
  ): { fragment: DocumentFragment; children: ItemNode[] } {
    const { renderBuffer } = this;
    renderBuffer.innerHTML = applyViewTemplate(this, records, index);
    const children = [...renderBuffer.querySelectorAll<ItemNode>(this.getItemSelector() || 'none')];
    const fragment = document.createDocumentFragment();
    for (const node of children) {
      fragment.appendChild(node);
    }
    renderBuffer.textContent = '';
    this.cleanupData();
    if (this.itemFocused) {
      for (const node of children) {
        fly(node, '_view').saveTabbableState({ skipSelf: true, includeHidden: true });
      }
    }
    linkRecords(children, records);
    this.describeNodes(children, records, index);
    return { fragment, children };
  },

  /** The element that holds the items. */
  getNodeContainer(this: AbstractView): any {
    const target = this.getTargetEl();
    return this.nodeContainerSelector ? target.down(this.nodeContainerSelector) : target;
  },

  collectNodes(this: AbstractView, target: HTMLElement): void {
    const { all } = this;
    all.fill(target.querySelectorAll(this.getItemSelector() || 'none'), all.startIndex ?? 0);
  },

  /** Says at items which record they show, where the template hasn't done so. */
  describeNodes(
    this: AbstractView,
    nodes: readonly ItemNode[],
    records: readonly Model[],
    startIndex: number,
  ): void {
    if (this.tpl?.describesItems || !nodes.length || nodes[0]?.hasAttribute('data-boundView')) {
      return;
    }
    const { id, itemAriaRole, focusable } = this;
    nodes.forEach((node, position) => {
      node.setAttribute('role', itemAriaRole);
      node.setAttribute('data-recordIndex', String(startIndex + position));
      node.setAttribute('data-recordId', String(records[position]?.internalId));
      node.setAttribute('data-boundView', id);
      if (focusable) {
        node.setAttribute('tabindex', '-1');
      }
    });
  },

  writeIndex(item: HTMLElement, index: number): void {
    item.setAttribute('data-recordIndex', String(index));
  },

  /** Writes the items' indexes, from one position to another. */
  updateIndexes(this: AbstractView, start = 0, end?: number): void {
    const { all } = this;
    const first = all.startIndex ?? 0;
    const last = isNumber(end) ? end : first + all.getCount() - 1;
    for (let index = Math.max(start, first); index <= last; index++) {
      const item = all.elements[index];
      if (item) {
        this.writeIndex(item, index);
      }
    }
  },
};
