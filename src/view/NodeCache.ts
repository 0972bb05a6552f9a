import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { isArray, isNumber } from '../core/lang';
import type { Model } from '../data/model/Model';
import { CompositeElementLite } from '../dom/CompositeElement';
import type { DovaElement } from '../dom/DovaElement';
import { Fly } from '../dom/Fly';
import { getDom, removeNode } from '../dom/lookups';
import type { AbstractView } from './AbstractView';
import { type ItemNode, linkedRecords } from './items';

type Position = number | ItemNode | DovaElement;

/** Calls a method of the element wrapper for every node of the cache. */
export interface NodeCache extends Pick<DovaElement, 'set' | 'addCls' | 'removeCls'> {}

/** The elements of a run of records, which may begin anywhere in the store, by the records' indexes. */
export class NodeCache extends Base {
  static {
    define(this, 'Dova.view.NodeCache', {});
  }

  /** Shared by all caches, to remove many nodes in one step. */
  static readonly range = document.createRange();

  declare view: AbstractView | null;
  /** Elements by the index of their record. */
  declare elements: Record<number, ItemNode>;
  declare startIndex: number;
  /** The last index, -1 where there is none. */
  declare endIndex: number;
  declare count: number;
  declare el: Fly;

  override construct(view: AbstractView): void {
    this.view = view;
    this.el = new Fly();
    this.clear();
  }

  // ---- Reading

  getCount(): number {
    return this.count;
  }

  /** The node of an index, or the wrapper that all of them share. */
  item(index: number, asNode?: boolean): any {
    const node = this.elements[index];
    return node ? (asNode ? node : this.el.attach(node)) : null;
  }

  first(asNode?: boolean): any {
    return this.item(this.startIndex, asNode);
  }

  last(asNode?: boolean): any {
    return this.item(this.endIndex, asNode);
  }

  /** The nodes from one index up to, not including, another. */
  slice(start = this.startIndex, end = this.endIndex + 1): ItemNode[] {
    const nodes: ItemNode[] = [];
    for (let index = Math.max(start, this.startIndex); index < Math.min(end, this.endIndex + 1); index++) {
      nodes.push(this.elements[index] as ItemNode);
    }
    return nodes;
  }

  indexOf(target: ItemNode | DovaElement): number {
    const at = this.slice().indexOf(getDom(target));
    return at < 0 ? -1 : this.startIndex + at;
  }

  invoke(name: string, args: readonly unknown[]): this {
    for (const node of this.slice()) {
      (this.el.attach(node) as any)[name](...args);
    }
    return this;
  }

  sumHeights(): number {
    return this.slice().reduce((sum, node) => sum + node.getBoundingClientRect().height, 0);
  }

  // ---- Changing

  /** Takes nodes from an index on; the nodes skipped are left out. */
  fill(nodes: ArrayLike<ItemNode>, startIndex = 0, skip = 0): this {
    return this.hold(Array.from(nodes).slice(skip), startIndex, false);
  }

  clear(removeDom?: boolean): void {
    if (removeDom) {
      removeRun(this.slice());
    }
    this.elements = {};
    this.startIndex = 0;
    this.endIndex = -1;
    this.count = 0;
  }

  insert(index: number, nodes: ArrayLike<ItemNode>): this {
    const held = this.slice();
    held.splice(Math.max(0, index - this.startIndex), 0, ...Array.from(nodes));
    return this.hold(held, this.count ? Math.min(this.startIndex, index) : index);
  }

  replaceElement(given: Position, replacement: ItemNode, updateDom?: boolean): this {
    const index = this.placeOf(given);
    const old = this.elements[index];
    if (old) {
      if (updateDom) {
        old.parentNode?.insertBefore(replacement, old);
        removeNode(old);
        this.view?.writeIndex(replacement, index);
      }
      this.elements[index] = replacement;
    }
    return this;
  }

  /** Takes out the nodes from one index to another, both included, and answers them. */
  removeRange(start = this.startIndex, end = this.endIndex, removeDom?: boolean): ItemNode[] {
    const removed = this.slice(start, end + 1);
    if (removed.length) {
      if (removeDom) {
        removeRun(removed);
      }
      const gone = new Set(removed);
      this.hold(
        this.slice().filter((node) => !gone.has(node)),
        this.startIndex,
      );
    }
    return removed;
  }

  removeElement(given: Position | readonly Position[], removeDom?: boolean): this {
    const positions = isArray(given) ? given : [given];
    const gone = new Set(positions.map((each) => this.elements[this.placeOf(each)]));
    const held = this.slice();
    const left = held.filter((node) => !gone.has(node));
    if (left.length < held.length) {
      if (removeDom) {
        for (const node of gone) {
          removeNode(node);
        }
      }
      this.hold(left, this.startIndex);
    }
    return this;
  }

  /** Gives all nodes other indexes, since records have come or gone in front of them. */
  moveBlock(shift: number): void {
    if (shift) {
      this.hold(this.slice(), this.startIndex + shift);
    }
  }

  /** Removes nodes from the start (1) or from the end of the run. */
  clip(side: number, count: number): void {
    const start = side === 1 ? this.startIndex : this.endIndex - count + 1;
    const nodes = this.cut(start, count);
    this.tell('itemremove', linkedRecords(nodes), start, nodes);
  }

  /**
   * Moves the run: towards the start of the store (-1) or its end (1). Draws records on that side and removes so many
   * nodes on the other. Answers the new nodes.
   */
  scroll(records: readonly Model[], direction: number, removeCount: number): ItemNode[] {
    const view = this.view as AbstractView;
    if (removeCount) {
      this.clip(direction, removeCount);
    }
    if (!records.length) {
      return [];
    }
    const index = direction === -1 ? this.startIndex - records.length : this.endIndex + 1;
    const { fragment, children } = view.bufferRender(records, index);
    const container: HTMLElement = getDom(view.getNodeContainer());
    container.insertBefore(fragment, direction === -1 ? container.firstChild : null);
    for (const [position, node] of children.entries()) {
      this.elements[index + position] = node;
    }
    this.startIndex = Math.min(this.startIndex, index);
    this.endIndex = Math.max(this.endIndex, index + children.length - 1);
    this.count = this.endIndex - this.startIndex + 1;
    this.tell('itemadd', records, index, children);
    view.lookupViewModel()?.notify();
    return children;
  }

  /** Takes nodes at one end of the run out of it and out of the document. */
  private cut(start: number, count: number): ItemNode[] {
    const nodes = this.slice(start, start + count);
    removeRun(nodes);
    for (let index = start; index < start + count; index++) {
      delete this.elements[index];
    }
    if (start === this.startIndex) {
      this.startIndex += count;
    } else {
      this.endIndex -= count;
    }
    this.count -= nodes.length;
    return nodes;
  }

  private tell(event: string, records: readonly Model[], index: number, nodes: ItemNode[]): void {
    this.view?.fireItemMutationEvent(event, records, index, nodes, this.view);
  }

  private placeOf(position: Position): number {
    return isNumber(position) ? position : this.indexOf(position as ItemNode);
  }

  /** Holds nodes from an index on, each of which then says its own. */
  private hold(nodes: readonly ItemNode[], startIndex: number, stamp = true): this {
    this.elements = {};
    this.startIndex = nodes.length ? startIndex : 0;
    this.endIndex = this.startIndex + nodes.length - 1;
    this.count = nodes.length;
    nodes.forEach((node, position) => {
      const index = this.startIndex + position;
      this.elements[index] = node;
      if (stamp && node.getAttribute('data-recordIndex') !== String(index)) {
        this.view?.writeIndex(node, index);
      }
    });
    return this;
  }

  override destroy(): void {
    if (!this.destroyed) {
      this.el.detach();
      this.view = null;
      super.destroy();
    }
  }
}

/** Removes neighbouring nodes in one step. */
function removeRun(nodes: readonly ItemNode[]): void {
  const [first, last] = [nodes[0], nodes.at(-1)];
  if (first?.isConnected && last?.isConnected) {
    NodeCache.range.setStartBefore(first);
    NodeCache.range.setEndAfter(last);
    NodeCache.range.deleteContents();
  } else {
    for (const node of nodes) {
      node.remove();
    }
  }
}

CompositeElementLite.importElementMethods(NodeCache);
