import type { Component } from '../component/Component';
import type { Container } from '../container/Container';
import { Base } from '../core/class/Base';
import { ClassManager } from '../core/class/ClassManager';
import { define } from '../core/class/define';
import { Factoryable } from '../core/class/Factoryable';
import { emptyFn, isArray, id as makeId, raise, resumeLayouts, suspendLayouts } from '../core/lang';
import type { DovaElement } from '../dom/DovaElement';
import { getActiveElement } from '../dom/elementTabOrder';
import { get, getDom } from '../dom/lookups';
import type { ContextEntry } from './ContextEntry';
import { SizeModel } from './SizeModel';
import type { SizeModelPair, SizePolicy } from './types';

const autoSizePolicy: SizePolicy = Object.freeze({
  readsWidth: 1,
  readsHeight: 1,
  setsWidth: 0,
  setsHeight: 0,
});

/** Makes a container's layout. A type that doesn't exist is told with the container. */
export function createLayout(owner: { id: string }, config: any): Layout {
  const { type } = config;
  if (type && !config.isLayout && !ClassManager.getByAlias(`layout.${type}`)) {
    raise(`"${owner.id}": there is no "layout" of the type "${type}"`);
  }
  return Layout.create(config);
}

/** Where items are rendered to. */
export type RenderTarget = DovaElement | HTMLElement | null;

export interface Layout {
  /** Called for each cycle before any layout begins it, while size models may still change. */
  beforeLayoutCycle?(ownerContext: ContextEntry): void;
  /** Finds out sizes and places as far as they are known, and says by `done` whether that was all. */
  calculate(ownerContext: ContextEntry): void;
  /** Called when all layouts are done: a last look at the document. */
  completeLayout?(ownerContext: ContextEntry): void;
  /** Called when the run is over. */
  notifyOwner?(ownerContext: ContextEntry): void;
}

/** Sizes and places what belongs to its owner. */
export class Layout extends Base {
  static {
    define(this, 'Dova.layout.Layout', {
      mixins: { factoryable: Factoryable },
      factoryConfig: { type: 'layout' },
      $configPrefixed: false,
      $configStrict: false,
      isLayout: true,
      initialized: false,
      running: false,
      done: false,
      pending: false,
      needsItemSize: true,
      setsItemSize: true,
      leavesItemsToDom: false,
      autoSizePolicy,
      sizeModels: SizeModel.sizeModels,
    });
    Object.assign(this, { sizeModels: SizeModel.sizeModels });
  }

  declare static create: (config: any, defaultType?: string) => any;

  declare readonly isLayout: true;
  declare type: string;
  declare id: string;
  declare owner: Component;
  declare initialized: boolean;
  declare running: boolean;
  /** Set before each calculation; a layout that lacks something sets it to false. */
  declare done: boolean;
  declare pending: boolean;
  declare calcCount: number;
  declare layoutCount: number;
  declare triggerCount: number;
  declare blockCount: number;
  /** @internal How often other size models have made void what the layout had read. */
  declare modelChanges: number;
  declare ownerContext: ContextEntry | null;
  declare needsItemSize: boolean;
  declare setsItemSize: boolean;
  /** Whether the document arranges the items, so that their sizes depend on each other's. */
  declare leavesItemsToDom: boolean;
  declare autoSizePolicy: SizePolicy;
  declare sizeModels: Record<string, SizeModel>;
  declare lastWidthModel?: SizeModel;
  declare lastHeightModel?: SizeModel;
  declare animatePolicy?: Record<string, boolean> | null;
  declare itemCls?: string | string[];
  declare targetCls?: string;
  declare readonly isComponentLayout?: boolean;

  override construct(config?: any, ..._more: any[]): void {
    const { type, ...rest } = config ?? {};
    this.id = makeId(null, `${this.type}-`);
    this.layoutCount = 0;
    this.modelChanges = 0;
    this.initConfig(rest);
  }

  // ---- A run

  /** Called by the context when the layout begins to take part in a run. */
  start(ownerContext: ContextEntry): void {
    this.ownerContext = ownerContext;
    this.running = true;
    this.done = false;
    this.pending = false;
    this.calcCount = 0;
    this.triggerCount = 0;
    this.blockCount = 0;
  }

  beginLayout(_ownerContext: ContextEntry): void {}

  beginLayoutCycle(ownerContext: ContextEntry, _firstCycle?: boolean): void {
    const { widthModel, heightModel, context } = ownerContext;
    const { lastWidthModel, lastHeightModel } = this;
    const changed =
      (lastWidthModel && widthModel !== lastWidthModel) ||
      (lastHeightModel && heightModel !== lastHeightModel);
    this.lastWidthModel = widthModel;
    this.lastHeightModel = heightModel;
    if (changed) {
      // What was read under the old models says nothing any more.
      context.clearTriggers(this, false);
      context.clearTriggers(this, true);
      this.triggerCount = 0;
    }
  }

  /**
   * Called when nothing moves any more, for inner containers first: the time to change what depends on final sizes.
   * Answers whether something starts anew.
   */
  settle(_ownerContext: ContextEntry): boolean {
    return false;
  }

  finishedLayout({ widthModel, heightModel }: ContextEntry): void {
    this.lastWidthModel = widthModel;
    this.lastHeightModel = heightModel;
    this.ownerContext = null;
  }

  /** Leaves a run that will not be finished. */
  abandonLayout(_ownerContext: ContextEntry): void {
    this.running = false;
    this.pending = false;
    this.ownerContext = null;
  }

  redoLayout(_ownerContext: ContextEntry): void {}
  undoLayout(_ownerContext: ContextEntry): void {}

  getAnimatePolicy(_ownerContext: ContextEntry): Record<string, boolean> | null | undefined {
    return this.animatePolicy;
  }

  isRunning(): boolean {
    return !!this.ownerContext;
  }

  // ---- Items

  getItemSizePolicy(_item: Component, _ownerSizeModel?: SizeModelPair): SizePolicy {
    return this.autoSizePolicy;
  }

  isItemBoxParent(_itemContext: ContextEntry): boolean {
    return false;
  }

  /** Whether an item can be laid out without its owner. */
  isItemLayoutRoot(item: Component): boolean {
    const { width, height } = item.getSizeModel();
    if (!item.componentLayout?.lastComponentSize && (width.calculated || height.calculated)) {
      return false;
    }
    return !width.shrinkWrap && !height.shrinkWrap;
  }

  isItemShrinkWrap(item: Component): number | boolean {
    return item.shrinkWrap;
  }

  getLayoutItems(): Component[] {
    return [];
  }

  /** The element that the items go into. */
  getRenderTarget(): DovaElement | null {
    return null;
  }

  getTarget(): DovaElement | null {
    return null;
  }

  /** Descriptions of the elements of items not rendered yet; those in the cache aren't made again. */
  getItemsRenderTree(items: readonly Component[], cache: Record<string, any> = {}): any[] | undefined {
    if (!items.length) {
      return undefined;
    }
    const trees: any[] = [];
    for (const item of items) {
      if (!item.rendered) {
        if (!(item.id in cache)) {
          this.configureItem(item);
          cache[item.id] = item.getRenderTree();
        }
        if (cache[item.id]) {
          trees.push(cache[item.id]);
        }
      }
    }
    return trees;
  }

  finishRender(): void {}

  finishRenderItems(_target: RenderTarget, items: readonly Component[]): void {
    items.forEach((item, index) => {
      if (item.rendering) {
        item.finishRender(index);
      }
    });
  }

  renderChildren(): void {
    this.renderItems(this.getLayoutItems(), this.getRenderTarget());
  }

  /** Renders new items and brings the others into their order. */
  renderItems(items: readonly Component[], target: RenderTarget): void {
    if (!items.length) {
      return;
    }
    let isSuspended = false;
    const suspend = () => {
      if (!isSuspended) {
        isSuspended = true;
        suspendLayouts();
      }
    };
    try {
      let position = 0;
      for (const item of items) {
        if (!item.rendered) {
          suspend();
          this.renderItem(item, target, position);
        } else if (item.ignoreDomPosition) {
          continue;
        } else if (!this.isValidParent(item, target, position)) {
          suspend();
          this.moveItem(item, target, position);
        } else if (item.ownerLayout !== this) {
          this.configureItem(item);
        }
        position++;
      }
    } finally {
      if (isSuspended) {
        resumeLayouts(true);
      }
    }
  }

  isValidParent(item: Component, target: RenderTarget, position?: number): boolean {
    const parent = getDom(target);
    let node = getDom(item.el ?? item);
    if (!node || !parent) {
      return false;
    }
    if (node.parentNode !== parent) {
      node = this.getItemLayoutEl(item);
    }
    return typeof position === 'number'
      ? parent.childNodes[this.getPositionOffset(position)] === node
      : node.parentNode === parent;
  }

  /** The item's element, or the wrapper that a resizer has put around it. */
  getItemLayoutEl(item: Component): any {
    const node = getDom(item.el ?? item);
    const parent = node?.parentNode;
    return typeof parent?.className === 'string' && parent.className.includes('w-resizable-wrap')
      ? parent
      : node;
  }

  getPositionOffset(position: number): number {
    return position;
  }

  configureItem(item: Component): void {
    item.ownerLayout = this;
  }

  renderItem(item: Component, target: RenderTarget, position?: number): void {
    if (!item.rendered) {
      this.configureItem(item);
      item.render(target, position === undefined ? undefined : this.getPositionOffset(position));
    }
  }

  /** Moves an item's element without taking the focus from it. */
  moveItem(item: Component, given: RenderTarget, position?: number): void {
    const target = getDom(given);
    const active = getActiveElement(true);
    const holdsFocus = item.el.contains(active);
    const before =
      typeof position === 'number' ? (target.childNodes[this.getPositionOffset(position)] ?? null) : null;
    if (holdsFocus) {
      active.suspendFocusEvents();
    }
    try {
      target.insertBefore(this.getItemLayoutEl(item), before);
      item.container = get(given);
      this.configureItem(item);
      if (item.rendering) {
        item.finishRender();
      }
    } finally {
      if (holdsFocus) {
        active.focus();
        active.resumeFocusEvents();
      }
    }
  }

  /** An item's content has changed: lays the owner out. Answers false when that is left to the item. */
  onContentChange(_item?: Component, _context?: any): boolean {
    this.owner.updateLayout();
    return true;
  }

  initLayout(): void {
    this.initialized = true;
  }

  setOwner(owner: Component): void {
    this.owner = owner;
  }

  onAdd(item: Component, _index?: number): void {
    item.ownerLayout = this;
  }

  onRemove(_item: Component, _destroying?: boolean): void {}
  onDestroy(): void {}

  /** The classes that an item has while it is in this layout. */
  protected getItemClasses(item: Component & { isFieldLabelable?: boolean }): string[] {
    const classes = [this.itemCls ?? [], (this.owner as Container).itemCls ?? []].flat();
    return item.isFieldLabelable ? [...classes, `w-${this.type}-form-item`] : classes;
  }

  afterRemove(item: Component): void {
    if (item.rendered) {
      item.removeCls(this.getItemClasses(item));
    }
    item.ownerLayout = null;
  }

  afterCollapse(item: Component, animated?: boolean): void {
    if (animated) {
      this.onContentChange(item);
    }
  }

  afterExpand(item: Component, animated?: boolean): void {
    if (animated) {
      this.onContentChange(item);
    }
  }

  /** Sorts by `weight`, the highest first. Equal ones keep their order, or take the opposite one when so marked. */
  sortWeightedItems<Item extends { weight?: number | null }>(
    items: Item[],
    reverseProperty: keyof Item,
  ): void {
    const places = new Map(items.map((item, index) => [item, index]));
    items.sort((a, b) => {
      const byWeight = (b.weight || 0) - (a.weight || 0);
      const byPlace = (places.get(a) as number) - (places.get(b) as number);
      return byWeight || (a[reverseProperty] ? -byPlace : byPlace);
    });
  }

  override destroy(): void {
    if (this.targetCls) {
      const target = this.getTarget();
      if (target?.dom) {
        target.removeCls(isArray(this.targetCls) ? this.targetCls.join(' ') : this.targetCls);
      }
    }
    if (this.onDestroy !== emptyFn) {
      this.onDestroy();
    }
    super.destroy();
  }
}
