import { define } from '../core/class/define';
import { Factoryable } from '../core/class/Factoryable';
import { isElement, isNumber } from '../core/lang';
import { type ListenerHandle, Observable } from '../core/Observable';
import { StoreHolder } from '../core/StoreHolder';
import type { Model } from '../data/model/Model';

import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';
import { getScrollbarSize } from '../dom/pageSize';
import type { DovaEvent } from '../event/DovaEvent';
import { KeyNav, type KeyNavOptions } from '../event/KeyNav';

import type { Navigation } from '../selection/types';
import type { AbstractView } from './AbstractView';
import { type ItemSource, isControlEvent } from './items';

export interface NavigationModel extends Pick<StoreHolder, 'bindStore' | 'getStore' | 'setStore'> {}

/** Keeps the item that has the focus, and moves it by keys and pointer. Its event "navigate" tells of such moves. */
export class NavigationModel extends Observable {
  static {
    define(this, 'Dova.view.NavigationModel', {
      alias: 'view.navigation.default',
      mixins: { storeholder: StoreHolder, factoryable: Factoryable },
      factoryConfig: { defaultType: 'default' },
      store: null,
      focusCls: 'w-view-item-focused',
    });
  }

  declare store: ItemSource | null;
  declare focusCls: string;
  declare view?: AbstractView | null;
  /** Hears the view's keys. Models of several views have a list of them. */
  // biome-ignore lint/plugin/declared-any: one or several
  declare keyNav?: any;
  declare viewListeners?: ListenerHandle[];
  declare disabled?: boolean;

  declare record: Model | null | undefined;
  /** Index of the record in the view's data source. */
  declare recordIndex: number | null | undefined;
  /** Wrapper of the item's element; in tables the row itself. */
  // biome-ignore lint/plugin/declared-any: an element or a row
  declare item: any;
  declare previousRecord: Model | null | undefined;
  declare previousRecordIndex: number | null | undefined;
  declare previousItem: NavigationModel['item'];
  /** The record that had the focus last, which gets it when the view does again. */
  declare lastFocused?: Model | null;
  declare lastFocusedIndex?: number | null;

  override construct(): void {
    super.construct();
  }

  // ---- The view

  bindComponent(view: AbstractView): void {
    if (view !== this.view) {
      this.view = view;
      this.bindView(view);
    }
  }

  bindView(view: AbstractView): void {
    const { dataSource } = view;
    this.initKeyNav(view);
    if (dataSource && !dataSource.isEmptyStore) {
      this.bindStore(dataSource);
    }
    const listeners = { ...this.getViewListeners(view), scope: this, destroyable: true };
    this.viewListeners = [...(this.viewListeners ?? []), view.on(listeners) as ListenerHandle];
  }

  getViewListeners(_view?: AbstractView): Record<string, any> {
    return {
      containermousedown: this.onContainerMouseDown,
      itemmousedown: this.onItemMouseDown,
      itemclick: this.onItemClick,
      // First of all, so that the focus stays in a menu which a listener opens.
      itemcontextmenu: { fn: this.onItemMouseDown, priority: 1000 },
    };
  }

  initKeyNav(view: AbstractView): void {
    this.keyNav = new KeyNav({
      target: view,
      eventName: 'itemkeydown',
      ignoreInputFields: true,
      defaultEventAction: 'stopEvent',
      processEvent: this.processViewEvent,
      scope: this,
      ...this.getKeyBindings(),
    });
  }

  getKeyBindings(): KeyNavOptions {
    return {
      up: this.onKeyUp,
      down: this.onKeyDown,
      left: this.onKeyLeft,
      right: this.onKeyRight,
      pageUp: this.onKeyPageUp,
      pageDown: this.onKeyPageDown,
      home: this.onKeyHome,
      end: this.onKeyEnd,
      space: this.onKeySpace,
      enter: this.onKeyEnter,
      A: { command: true, handler: this.onSelectAllKeyPress },
    };
  }

  /** The key event to handle, or nothing to leave it to others. Runs with the key navigator as `this`. */
  processViewEvent(
    _view: AbstractView,
    _record: Model,
    _item: HTMLElement,
    _index: number,
    event: DovaEvent,
  ): DovaEvent | undefined {
    return isControlEvent(event) ? undefined : event;
  }

  addKeyBindings(bindings: KeyNavOptions): void {
    this.keyNav.addBindings(bindings);
  }

  enable(): void {
    this.keyNav.enable();
    this.disabled = false;
  }

  disable(): void {
    this.keyNav.disable();
    this.disabled = true;
  }

  // ---- The pointer

  /** Keeps a press on a scroll bar from taking the focus. */
  onContainerMouseDown(view: AbstractView, event: DovaEvent): void {
    if (getScrollbarSize().width && !view.el.getClientRegion().contains(event.getPoint())) {
      event.preventDefault();
      (view as any).lastFocused = 'scrollbar';
    }
  }

  onItemMouseDown(
    _view: AbstractView,
    _record: Model,
    _item: HTMLElement,
    index: number,
    event: DovaEvent,
  ): void {
    if (event.shiftKey && !event.isInputFieldEvent) {
      // Shift means the records, not the text between the presses.
      event.preventDefault();
    }
    if (event.pointerType !== 'touch') {
      this.setPosition(index);
    }
  }

  onItemClick(view: AbstractView, record: Model, _item: HTMLElement, _index: number, event: DovaEvent): void {
    if (record === this.record) {
      this.fireNavigateEvent(event);
    } else if (view.dataSource.indexOf(record) >= 0) {
      // Listeners before may have moved it, or removed it.
      this.setPosition(record, event);
    }
  }

  // ---- The position

  /**
   * Moves to an index, a record or an item; null leaves them all. With an event "navigate" tells of the move, unless
   * that is prevented. `passive` moves the mark alone and leaves the focus where it is.
   */
  setPosition(
    position: any,
    keyEvent?: DovaEvent | null,
    suppressEvent?: boolean,
    preventNavigation?: boolean,
    passive?: boolean,
  ): void {
    const view = this.view as AbstractView;
    const [record, index] = this.resolvePosition(view, position);
    if (record === (this.record ?? null)) {
      this.recordIndex = index;
      this.focusPosition(index, passive);
      return;
    }
    const isLastFocused = record === this.lastFocused;
    this.item?.removeCls(this.focusCls);
    this.previousRecord = this.record;
    this.previousRecordIndex = this.recordIndex;
    this.previousItem = this.item;
    this.record = record;
    this.recordIndex = index;
    if (record) {
      this.focusPosition(index, passive);
    } else if (!passive) {
      this.item = null;
    }
    if (!suppressEvent) {
      const model = view.getSelectionModel();
      model.fireEvent('focuschange', model, this.previousRecord ?? null, record);
    }
    if (keyEvent && !preventNavigation && !isLastFocused && !this.destroyed) {
      this.fireNavigateEvent(keyEvent);
    }
  }

  private resolvePosition(view: AbstractView, position: any): [record: Model | null, index: number | null] {
    const { dataSource, all } = view;
    if (position == null || !dataSource || !all.getCount()) {
      return [null, null];
    }
    if (isNumber(position)) {
      const record = dataSource.getAt(position);
      return record ? [record, position] : [null, null];
    }
    if (position.isModel) {
      const index = dataSource.indexOfId(position.id);
      return index < 0 ? [dataSource.getAt(0), 0] : [dataSource.getAt(index), index];
    }
    const record = isElement(position) || position.isElement ? view.getRecord(position) : null;
    return record ? [record, dataSource.indexOf(record)] : [null, null];
  }

  focusPosition(given: number | Model | null | undefined, passive?: boolean): void {
    const { all, dataSource } = this.view as AbstractView;
    const index = isNumber(given) || !given ? given : dataSource.indexOf(given);
    const node = index == null || index < 0 ? null : all.elements[index];
    if (node) {
      // A wrapper of its own: that of the list goes on to other nodes.
      this.item = get(node);
      // First of all, since the view asks for it as soon as the focus arrives.
      this.lastFocused = this.record;
      this.lastFocusedIndex = this.recordIndex;
      this.focusItem(this.item, passive);
    } else {
      this.item = null;
      this.record = index == null || index < 0 ? this.record : null;
    }
  }

  focusItem(item: DovaElement, passive?: boolean): void {
    item.addCls(this.focusCls);
    if (!passive) {
      item.focus();
    }
  }

  getPosition(_skipCheck?: boolean): any {
    return this.record ? (this.getRecordIndex() ?? null) : null;
  }

  /** The index as it is now: records may have come or gone in front of this one. */
  getRecordIndex(): number | null | undefined {
    const { record, view } = this;
    const index = record ? (view?.dataSource?.indexOf(record) ?? -1) : -1;
    if (index >= 0) {
      this.recordIndex = index;
    }
    return this.recordIndex;
  }

  getRecord(): any {
    return this.record;
  }

  getItem(): any {
    return this.item;
  }

  getLastFocused(): any {
    const { lastFocused, view } = this;
    const record = lastFocused && view?.dataSource?.getById(lastFocused.id);
    return record && (view?.dataSource.indexOf(record) ?? -1) >= 0 ? record : null;
  }

  // ---- Keys

  private step(event: DovaEvent, by: number): void {
    const count = (this.view as AbstractView).all.getCount();
    if (count) {
      this.setPosition(((this.getRecordIndex() ?? -1) + by + count) % count, event);
    }
  }

  onKeyUp(event: DovaEvent): unknown {
    this.step(event, -1);
    return undefined;
  }

  onKeyDown(event: DovaEvent): unknown {
    this.step(event, 1);
    return undefined;
  }

  onKeyRight(event: DovaEvent): unknown {
    return this.onKeyDown(event);
  }

  onKeyLeft(event: DovaEvent): unknown {
    return this.onKeyUp(event);
  }

  onKeyPageDown(_event: DovaEvent): unknown {
    return undefined;
  }

  onKeyPageUp(_event: DovaEvent): unknown {
    return undefined;
  }

  onKeyHome(event: DovaEvent): unknown {
    this.setPosition(0, event);
    return undefined;
  }

  onKeyEnd(event: DovaEvent): unknown {
    this.setPosition((this.view as AbstractView).all.getCount() - 1, event);
    return undefined;
  }

  onKeySpace(event: DovaEvent): unknown {
    this.fireNavigateEvent(event);
    return undefined;
  }

  /** Counts as a click on the item. */
  onKeyEnter(event: DovaEvent): unknown {
    const { record, item, recordIndex } = event;
    event.stopEvent();
    this.view?.fireEvent('itemclick', this.view, record, item, recordIndex, event);
    return undefined;
  }

  onSelectAllKeyPress(event: DovaEvent): unknown {
    this.fireNavigateEvent(event);
    return undefined;
  }

  fireNavigateEvent(keyEvent: DovaEvent): void {
    const navigation: Navigation = {
      navigationModel: this,
      keyEvent,
      previousRecordIndex: this.previousRecordIndex ?? null,
      previousRecord: this.previousRecord ?? null,
      previousItem: this.previousItem ?? null,
      recordIndex: this.getRecordIndex() ?? null,
      record: this.record ?? null,
      item: this.item ?? null,
    };
    this.fireEvent('navigate', navigation);
  }

  override destroy(): void {
    if (!this.destroyed) {
      this.bindStore(null);
      for (const listener of this.viewListeners ?? []) {
        listener.destroy();
      }
      this.keyNav?.destroy();
      super.destroy();
    }
  }
}
