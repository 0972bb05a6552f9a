import { define } from '../core/class/define';
import { join } from '../core/class/join';
import type { Listeners } from '../core/Observable';
import type { Model } from '../data/model/Model';
import type { Store } from '../data/store/Store';
import { fly, get, getDom } from '../dom/lookups';
import { markNode } from '../dom/nodeClasses';
import { Region } from '../dom/Region';
import type { DovaEvent } from '../event/DovaEvent';
import { AbstractView, type AbstractViewEvents, type AbstractViewOptions } from './AbstractView';
import { type ContainerHooks, emptyHooks, type ItemArgs, type ItemHooks } from './itemHooks';
import { type ItemNode, isControlEvent } from './items';

type ItemEvent<V> = [view: V, record: any, item: HTMLElement, index: number, event: DovaEvent];
type ContainerEvent<V> = [view: V, event: DovaEvent];
/** Input that items tell of. */
export type InputName =
  | 'mousedown'
  | 'mouseup'
  | 'click'
  | 'dblclick'
  | 'contextmenu'
  | 'longpress'
  | 'keydown'
  | 'keyup'
  | 'keypress';
type ItemEvents<V> = Record<`${'before' | ''}item${InputName | 'mouseenter' | 'mouseleave'}`, ItemEvent<V>>;
type ContainerEvents<V> = Record<
  `${'before' | ''}container${InputName | 'mouseover' | 'mouseout'}`,
  ContainerEvent<V>
>;

/** Subclasses say which view it is that listeners get. */
export interface ViewEvents<V = View> extends AbstractViewEvents<V>, ItemEvents<V>, ContainerEvents<V> {
  highlightitem: [view: V, item: HTMLElement];
  unhighlightitem: [view: V, item: HTMLElement];
}

export interface ViewOptions extends AbstractViewOptions {
  listeners: Listeners<ViewEvents> | null;
}

export interface View extends ItemHooks, ContainerHooks {}

/** Names of hooks and events by the type of the browser's event. */
const eventMap: Record<string, string> = {
  mousedown: 'MouseDown',
  mouseup: 'MouseUp',
  click: 'Click',
  dblclick: 'DblClick',
  contextmenu: 'ContextMenu',
  longpress: 'LongPress',
  mouseover: 'MouseOver',
  mouseout: 'MouseOut',
  mouseenter: 'MouseEnter',
  mouseleave: 'MouseLeave',
  keydown: 'KeyDown',
  keyup: 'KeyUp',
  keypress: 'KeyPress',
  focus: 'Focus',
};

const touchEventMap: Record<string, string> = {
  touchstart: 'mousedown',
  touchend: 'mouseup',
  tap: 'click',
  doubletap: 'dblclick',
};

/** Shows records as items that hear of clicks, keys and the pointer. */
export class View extends AbstractView {
  static {
    join(this, emptyHooks);
    define(this, 'Dova.view.View', {
      alternateClassName: 'Dova.DataView',
      wtype: 'dataview',
      inheritableStatics: { EventMap: eventMap, TouchEventMap: touchEventMap },
      keyEventRe: /^key/,
    });
  }

  declare static readonly EventMap: Record<string, string>;
  declare static readonly TouchEventMap: Record<string, string>;

  declare readonly keyEventRe: RegExp;
  /** The item that the pointer was last told to be over. */
  declare mouseOverItem?: HTMLElement | null;
  declare private lastPress?: { record: Model | null; at: string } | null;
  /** The item with `overItemCls`. */
  declare highlightedItem?: HTMLElement | null;
  /** Finds what the pointer enters and leaves, where that isn't the whole item. */
  declare dataRowSelector?: string;

  constructor(options?: Partial<ViewOptions>) {
    super(options);
  }

  override afterRender(): void {
    super.afterRender();
    const { handleEvent } = this;
    this.mon(this.el, {
      click: handleEvent,
      longpress: handleEvent,
      mousedown: handleEvent,
      mouseup: handleEvent,
      dblclick: handleEvent,
      contextmenu: handleEvent,
      keydown: handleEvent,
      keyup: handleEvent,
      keypress: handleEvent,
      mouseover: this.handleMouseOver,
      mouseout: this.handleMouseOut,
      scope: this,
    });
  }

  getTargetSelector(): string {
    return this.dataRowSelector ?? this.getItemSelector();
  }

  // ---- From the browser's events to those of items

  private itemAt(node: any): HTMLElement | null {
    const selector = this.getTargetSelector();
    const item = selector ? node?.closest?.(selector) : null;
    return item && this.el.contains(item) ? item : null;
  }

  handleMouseOver(event: DovaEvent): void {
    const item = this.itemAt(event.target);
    if (this.destroyed) {
      return;
    }
    if (!item) {
      this.handleEvent(event);
    } else if (item !== this.mouseOverItem) {
      this.mouseOverItem = item;
      this.handleEvent(Object.assign(event, { newType: 'mouseenter', item }));
    }
  }

  handleMouseOut(event: DovaEvent): void {
    const selector = this.getTargetSelector();
    const left = selector ? event.target.closest?.(selector) : null;
    const entered = selector ? event.relatedTarget?.closest?.(selector) : null;
    if (this.destroyed || (left && left === entered)) {
      return;
    }
    // Views may lie within each other's items.
    const owner = left ? (this.self as typeof View).getBoundView(left) : null;
    if (owner) {
      owner.handleEvent(Object.assign(event, { newType: 'mouseleave', item: left }));
      owner.mouseOverItem = null;
    } else {
      this.handleEvent(event);
    }
  }

  /** Takes an event of the element; `newType` makes it one of entering or leaving its item. */
  handleEvent(event: DovaEvent): void {
    if (this.disabled || event.getTarget('.w-mask', this.el)) {
      // Nothing below a cover can be meant.
      return;
    }
    const isField = !!fly(event.target, '_view')?.isInputField?.();
    const selector = this.getItemSelector();
    if (!event.newType) {
      event.item = selector ? event.getTarget(selector, this.el) : null;
      this.followPress(event);
    }
    event.isInputFieldEvent = isField;
    event.view = this;
    event.record = event.item ? this.getRecord(event.item) : undefined;
    if (this.processUIEvent(event) !== false && !this.destroyed) {
      this.processSpecialEvent(event);
    }
    if (this.keyEventRe.test(event.type) && !isField && !isControlEvent(event)) {
      // Such keys would scroll.
      if (event.getKey() === event.SPACE || event.isNavKeyPress(true)) {
        event.preventDefault();
      }
    }
    // Others hear of the event too.
    event.newType = undefined;
    event.view = null;
  }

  /** A press may end an entry elsewhere that moves the item: the click is meant for it all the same. */
  private followPress(event: DovaEvent): void {
    const { type, item } = event;
    // Clicks know only whole pixels.
    const place = () => event.getXY().map(Math.floor).join();
    if (type === 'mousedown') {
      this.lastPress = item ? { record: this.getRecord(item), at: place() } : null;
    } else if (type === 'click' && !item && this.lastPress?.at === place()) {
      event.item = this.getNode(this.lastPress.record);
    }
  }

  /** Calls the hooks and fires the events; false when one of them was against it. */
  processUIEvent(event: DovaEvent): boolean | undefined {
    if (!document.body.contains(event.target)) {
      return undefined;
    }
    const { item, record } = event;
    const { EventMap, TouchEventMap } = this.self as typeof View;
    const given = (item && event.newType) || event.type;
    const type = TouchEventMap[given] ?? given;
    const name = EventMap[type];
    if (!item) {
      return (
        this.processContainerEvent(event) !== false &&
        this.goesOn('container', type, name, [event], [this, event])
      );
    }
    if (!record) {
      return false;
    }
    const index = this.indexInStore ? this.indexInStore(record) : this.indexOf(item);
    event.recordIndex = index;
    const args: ItemArgs = [record, item, index, event];
    return (
      this.processItemEvent(record, item, index, event) !== false &&
      this.goesOn('item', type, name, args, [this, ...args])
    );
  }

  private goesOn(
    place: 'item' | 'container',
    type: string,
    name: string | undefined,
    hookArgs: readonly unknown[],
    eventArgs: unknown[],
  ): boolean {
    const call = (prefix: string) => {
      const hook = (this as any)[`${prefix}${place === 'item' ? 'Item' : 'Container'}${name}`];
      return hook?.apply(this, hookArgs) !== false && !this.destroyed;
    };
    return (
      call('onBefore') &&
      this.fireEventArgs(`before${place}${type}`, eventArgs) &&
      !this.destroyed &&
      call('on') &&
      (this.fireEventArgs(`${place}${type}`, eventArgs) || true)
    );
  }

  processItemEvent(_record: any, _item: HTMLElement, _index: number, _event: DovaEvent): unknown {
    return undefined;
  }

  processContainerEvent(_event: DovaEvent): unknown {
    return undefined;
  }

  processSpecialEvent(_event: DovaEvent): unknown {
    return undefined;
  }

  // ---- The item under the pointer

  onItemMouseEnter(_record: any, item: HTMLElement, _index: number, _event: DovaEvent): unknown {
    if (this.trackOver) {
      this.highlightItem(item);
    }
    return undefined;
  }

  onItemMouseLeave(_record: any, _item: HTMLElement, _index: number, _event: DovaEvent): unknown {
    if (this.trackOver) {
      this.clearHighlight();
    }
    return undefined;
  }

  highlightItem(item: any): void {
    this.setHighlightedItem(getDom(item));
  }

  clearHighlight(): void {
    this.setHighlightedItem(null);
  }

  setHighlightedItem(item?: HTMLElement | null): void {
    const { highlightedItem, overItemCls = '' } = this;
    if ((item ?? null) === (highlightedItem ?? null)) {
      return;
    }
    if (highlightedItem) {
      markNode(highlightedItem, overItemCls, false);
      this.fireEvent('unhighlightitem', this, highlightedItem);
    }
    this.highlightedItem = item ?? null;
    if (item) {
      markNode(item, overItemCls, true);
      this.fireEvent('highlightitem', this, item);
    }
  }

  override fireItemMutationEvent(event: string, ...args: any[]): boolean {
    if (event === 'itemremove') {
      const nodes: ItemNode[] = args[2];
      if (this.highlightedItem && nodes.includes(this.highlightedItem)) {
        this.clearHighlight();
      }
      if (this.mouseOverItem && nodes.includes(this.mouseOverItem)) {
        this.mouseOverItem = null;
      }
    }
    return super.fireItemMutationEvent(event, ...args);
  }

  override handleUpdate(
    store: Store,
    record: Model,
    operation?: string,
    names?: string[] | null,
    details?: any,
  ): ItemNode | undefined {
    const old = this.viewReady ? this.getNode(record) : null;
    const node = super.handleUpdate(store, record, operation, names, details);
    if (old && this.mouseOverItem === old && node) {
      this.mouseOverItem = node;
    }
    if (old && this.highlightedItem === old) {
      this.setHighlightedItem(node);
    }
    return node;
  }

  // ---- Focus

  /** Scrolls an item into the view and focuses it. */
  focusNode(info: any): void {
    const node = get(this.getNode(info));
    if (!node) {
      return;
    }
    const { top, left, bottom, right } = node.getRegion();
    const { dom } = this.el;
    const region = this.el.getRegion();
    const view = new Region(
      region.top,
      region.left + dom.clientWidth,
      region.top + dom.clientHeight,
      region.left,
    );
    const distance = (start: number, end: number, from: number, to: number) =>
      start < from ? start - from : end > to ? end - to : 0;
    const [x, y] = [
      distance(left, right, view.left, view.right),
      distance(top, bottom, view.top, view.bottom),
    ];
    if (x || y) {
      this.scrollBy(x, y, false);
    }
    node.set({ tabindex: -1 });
    node.focus();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    dataview: { type: View; options: ViewOptions };
  }
}
