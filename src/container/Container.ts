import { Component, type ComponentEvents, type ComponentOptions } from '../component/Component';
import { ComponentManager } from '../component/ComponentManager';
import { ComponentQuery } from '../component/ComponentQuery';
import { layoutQueue } from '../component/members/layoutRequests';
import { Queryable } from '../component/Queryable';
import type { ConfigOf, Item, ItemDefaults, Items, Widgets } from '../component/widgets';
import { define } from '../core/class/define';
import { ItemCollection } from '../core/collection/MixedCollection';
import {
  clone,
  isArray,
  isFunction,
  isNumber,
  isObject,
  isString,
  merge,
  raise,
  resumeLayouts,
  suspendLayouts,
} from '../core/lang';
import type { Listeners } from '../core/Observable';
import { XTemplate } from '../core/text/XTemplate';
import type { DovaElement } from '../dom/DovaElement';
import { getActiveElement } from '../dom/elementTabOrder';
import { getDetachedBody, getDom } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { createLayout } from '../layout/Layout';
import type { LayoutConfig } from '../layout/types';
import { Action } from './Action';
import { ContainerReferences } from './ContainerReferences';

/** What handlers of a container's events get, beside those of any component. */
export interface ContainerEvents extends ComponentEvents {
  beforeadd: [container: Container, item: any, index: number];
  add: [container: Container, item: any, index: number];
  beforeremove: [container: Container, item: any];
  remove: [container: Container, item: any];
  childmove: [container: Container, item: any, from: number, to: number];
  afterlayout: [container: Container, layout: any];
}

export interface ContainerOptions extends ComponentOptions {
  items: Items;
  /** Values for all items that lack them. */
  defaults: ItemDefaults | ((item: any) => object);
  /** Type key of items that name none. */
  defaultType: string;
  /** The same for items made from actions. */
  defaultActionType: string;
  layout: LayoutConfig;
  /** The card that the layout "card" begins with: its index, its id, or itself. Null for none. */
  activeItem: Component | string | number | null;
  actions: Record<string, any> | null;
  /** Whether removed items are destroyed. */
  autoDestroy: boolean;
  /** Whether elements of items that are removed and kept leave the document. */
  detachOnRemove: boolean;
  /** Classes for every item. */
  itemCls: string | string[];
  defaultFocus: string;
  /** Elements at both ends that can send the focus round. */
  tabGuard: boolean;
  tabGuardBeforeIndex: number;
  tabGuardAfterIndex: number;
  referenceHolder: boolean;
  listeners: Listeners<ContainerEvents> | null;
}

export interface Container
  extends Omit<ContainerOptions, keyof ComponentOptions | 'items' | 'layout' | 'activeItem'>,
    Queryable,
    ContainerReferences {
  tabGuard: boolean;
  /** The layout, once the items are made. */
  layout: any;
  getActions(): Record<string, Action> | null;
  setActions(actions: Record<string, any> | null): this;
}

/** An item, or several, and before them perhaps the index. Items without a type key may have options of any kind. */
type Added =
  Item<ItemDefaults> | null | undefined | number | readonly (Item<ItemDefaults> | null | undefined)[];

const guardNames = { before: 'tabGuardBeforeEl', after: 'tabGuardAfterEl' } as const;

const toLayoutConfig = (given: any) => (isString(given) ? { type: given } : given);

/** An item that may be collapsed, which each layout does in its own way. */
interface Collapsible extends Component {
  enterLayout?(): void;
  leaveLayout?(): void;
}

/** What the layout lets a container's template write. */
export interface ContainerTemplate {
  renderContainer(out: string[], values: any): void;
  renderTabGuard(out: string[], values: any, position: 'before' | 'after'): void;
}

/** Holds other components and has a layout place them. */
export class Container extends Component {
  static {
    define(this, 'Dova.container.Container', {
      alternateClassName: ['Dova.Container', 'Dova.AbstractContainer'],
      wtype: 'container',
      mixins: { queryable: Queryable, container: ContainerReferences },
      config: { actions: null },
      baseCls: 'w-container',
      ariaRole: 'presentation',
      defaultType: 'panel',
      layout: 'auto',
      autoDestroy: true,
      detachOnRemove: true,
      layoutCounter: 0,
      removingAll: false,
      tabGuardElements: guardNames,
      tabGuardTpl: new XTemplate(
        '<span id="{id:htmlEncode}-{tabGuardEl}" data-ref="{tabGuardEl}" class="w-tab-guard w-tab-guard-{tabGuard}"></span>',
      ),
      renderTpl: new XTemplate({
        fn(this: ContainerTemplate, out: string[], values: any) {
          if (values.hasTabGuard) {
            this.renderTabGuard(out, values, 'before');
          }
          this.renderContainer(out, values);
          if (values.hasTabGuard) {
            this.renderTabGuard(out, values, 'after');
          }
        },
      }),
    });
  }

  declare readonly isContainer: true;
  declare items: ItemCollection;
  declare floatingItems?: ItemCollection;
  declare layoutCounter: number;
  declare removingAll: boolean;
  declare private constructing?: boolean;
  declare $initingItems?: boolean;
  declare destroyAfterRemoving?: boolean;
  declare preventChildDisable?: boolean;
  declare layoutTargetCls?: string;
  /** There if `tabGuard` is on. */
  declare tabGuardBeforeEl: DovaElement;
  declare tabGuardAfterEl: DovaElement;
  declare tabGuardElements: Record<'before' | 'after', string>;
  /** How many nodes of the container's own stand before those of the items. */
  declare itemNodeOffset?: number;
  onTabGuardFocusEnter?(event: DovaEvent): void;

  constructor(options?: Partial<ContainerOptions>) {
    super(options);
  }

  override initComponent(): void {
    super.initComponent();
    this.getLayout();
    this.constructing = true;
    try {
      this.initItems();
      if (this.disabled) {
        this.disabled = false;
        this.disable(true);
      }
    } finally {
      this.constructing = false;
    }
  }

  initItems(): void {
    const items = this.items as any;
    this.items = new ItemCollection();
    if (items) {
      this.$initingItems = true;
      try {
        this.add(isArray(items) ? items : [items]);
      } finally {
        this.$initingItems = false;
      }
    }
  }

  // ---- Making items

  prepareItems(given: any, withDefaults?: boolean): any[] {
    const items = (isArray(given) ? given : [given]).filter((item) => item != null);
    return items.map((each) => {
      const item = withDefaults ? this.applyDefaults(each) : each;
      if (item.isComponent) {
        const component = this.lookupComponent(item);
        component.instanced = true;
        return component;
      }
      const isMarked = isObject(item);
      if (isMarked) {
        (item as any).$initParent = this;
      }
      try {
        const component = this.lookupComponent(item);
        if (component?.$initParent) {
          // From here on the component finds its owner by being an item.
          component.$initParent = undefined;
        }
        return component;
      } finally {
        if (isMarked) {
          delete (item as any).$initParent;
        }
      }
    });
  }

  lookupComponent(item: any): any {
    if (item.isComponent) {
      return item;
    }
    if (isString(item)) {
      if (!item.startsWith('@')) {
        return ComponentManager.get(item) ?? raise(`"${this.id}": no component has the id "${item}"`);
      }
      const name = item.slice(1);
      const action = this.getAction(name) ?? raise(`"${this.id}": no action named "${name}"`);
      const wtype = this.defaultActionType ?? this.defaultType;
      const component = ComponentManager.create({ ...action.initialConfig, wtype });
      action.addComponent(component);
      component.instanced = true;
      return component;
    }
    return ComponentManager.create(item, this.defaultType);
  }

  /** Fills in what an item lacks; its own values win. */
  applyDefaults(given: any): any {
    const { defaults } = this;
    // What layouts add for themselves isn't the application's.
    if (!defaults || given.synthetic) {
      return given;
    }
    const values = isFunction(defaults) ? defaults.call(this, given) : defaults;
    // The id of a component, or a text that `lookupComponent` will know what to make of.
    const item = isString(given) ? (ComponentManager.get(given) ?? given) : given;
    if (isString(item)) {
      return item;
    }
    return item.isComponent
      ? item.setConfig(values, null, { defaults: true, strict: false })
      : this.self.getConfigurator().merge(this, clone(values), item);
  }

  // ---- Adding and removing

  /** Adds items, at an index if that comes first. Answers what was added: one item, or a list for a list. */
  add<K extends keyof Widgets>(item: ConfigOf<K>): Widgets[K]['type'];
  add(...given: Added[]): any;
  add(...given: any[]): any {
    if (this.destroyed) {
      return undefined;
    }
    const at = isNumber(given[0]) ? (given.shift() as number) : undefined;
    const isList = isArray(given[0]) || given.length > 1;
    const items = isArray(given[0]) ? given[0] : given;
    const suspends = this.rendered;
    if (suspends) {
      suspendLayouts();
    }
    const added: any[] = [];
    let position = at;
    try {
      let hasAdded = false;
      for (const item of this.prepareItems(items, true)) {
        const { instanced } = item;
        delete item.instanced;
        if (item.floating) {
          this.addFloating(item, instanced);
        } else if (this.addItem(item, position, instanced)) {
          hasAdded = true;
          // The layout may have added a splitter on either side.
          const next = this.items.indexOf(item) + 1;
          position = at === undefined ? undefined : next + (this.items.getAt(next) === item.splitter ? 1 : 0);
        }
        added.push(item);
      }
      if (hasAdded) {
        this.updateLayout();
      }
    } finally {
      if (suspends) {
        resumeLayouts(true);
      }
    }
    return isList ? added : added[0];
  }

  private addFloating(item: Component, instanced?: boolean): void {
    this.floatingItems ??= new ItemCollection();
    this.floatingItems.add(item);
    item.onAdded(this, this.items.length, instanced);
    if (this.hasListeners.add) {
      this.fireEvent('add', this, item, this.items.length);
    }
  }

  private addItem(item: Component, at: number | undefined, instanced?: boolean): boolean {
    const position = Math.min(at ?? this.items.length, this.items.length);
    if (
      (this.hasListeners.beforeadd && this.fireEvent('beforeadd', this, item, position) === false) ||
      this.onBeforeAdd(item) === false
    ) {
      return false;
    }
    if (this.items.containsKey(item.getItemId())) {
      // Two siblings with one item id: the second is known by its own id.
      this.items.insert(position, item.id, item);
    } else {
      this.items.insert(position, item);
    }
    item.onAdded(this, position, instanced);
    this.onAdd(item, position);
    this.layout.onAdd(item, position);
    if (item.rendered) {
      (item as Collapsible).enterLayout?.();
    }
    if (this.hasListeners.add) {
      this.fireEvent('add', this, item, position);
    }
    return true;
  }

  onBeforeAdd(item: Component): unknown {
    return this.takeOver(item);
  }

  /** @internal Takes an item from where it was. Answers false if it has to stay there. */
  takeOver(item: Component): boolean {
    const { ownerCt } = item;
    if (!ownerCt || ownerCt === this) {
      return true;
    }
    ownerCt.remove(item, false);
    return !ownerCt.items?.contains(item);
  }

  onAdd(_item: Component, _index?: number): void {}
  onRemove(_item: Component, _destroying?: boolean): void {}
  onMove(_item: Component, _from: number, _to: number): void {}

  insert(index: number, item: any): any {
    return item?.isComponent && this.items.contains(item) ? this.move(item, index) : this.add(index, item);
  }

  move(given: any, to: number): any {
    const { items } = this;
    const from = isNumber(given) ? given : items.indexOf(given);
    const item = items.getAt(from);
    if (from === to) {
      return item;
    }
    const key = items.keys[from] as string;
    if (items.removeAt(from) === false) {
      return false;
    }
    const place = Math.min(to, items.length);
    items.insert(place, key, item);
    this.onMove(item, from, place);
    if (this.hasListeners.childmove) {
      this.fireEvent('childmove', this, item, from, place);
    }
    this.updateLayout();
    return item;
  }

  /** Moves an item in front of another, or to the end, without taking the focus from it. */
  moveBefore(item: Component, before: Component | null | undefined): Component {
    if (item === before) {
      return item;
    }
    const active = getActiveElement(true);
    const holdsFocus = !!item.el?.dom && item.el.contains(active);
    if (holdsFocus) {
      active.suspendFocusEvents();
    }
    item.isLayoutMoving = true;
    try {
      this.layout.moveItemBefore(item, before);
    } finally {
      item.isLayoutMoving = false;
      if (holdsFocus) {
        active.focus();
        active.resumeFocusEvents();
      }
    }
    return item;
  }

  moveAfter(item: Component, after: Component | null | undefined): Component {
    const index = after ? this.layout.getMoveAfterIndex(after) : 0;
    return this.moveBefore(item, this.items.getAt(index));
  }

  remove(given: any, options?: boolean | { destroy?: boolean; detach?: boolean }): any {
    if (this.destroying || this.destroyed) {
      return undefined;
    }
    const item = this.getComponent(given);
    if (!item) {
      return undefined;
    }
    const vetoed = this.hasListeners.beforeremove && this.fireEvent('beforeremove', this, item) === false;
    // An item that is being destroyed can't be kept.
    if (!vetoed || item.destroying) {
      this.doRemove(item, options);
      if (this.hasListeners.remove) {
        this.fireEvent('remove', this, item);
      }
      if (this.destroyAfterRemoving) {
        this.destroy();
      } else if (!this.destroying && !item.floating) {
        if (item.destroying && item.rendered && !item.preserveElOnDestroy) {
          // Its element is the last to go, and takes up no more room.
          item.el.setStyle('display', 'none');
        }
        this.updateLayout();
      }
    }
    return item;
  }

  doRemove(item: Component, options?: boolean | { destroy?: boolean; detach?: boolean }): void {
    const { layout } = this;
    const { destroy = false, detach = false } = isObject(options)
      ? options
      : { destroy: (options as boolean) ?? this.autoDestroy, detach: this.detachOnRemove };
    const destroying = !!item.destroying || destroy;
    const isFloating = !!this.floatingItems?.contains(item);
    (isFloating ? (this.floatingItems as ItemCollection) : this.items).remove(item);
    if (!isFloating) {
      if (layout.running) {
        layoutQueue.cancelLayout(item, destroying);
      }
      if (!destroying && item.rendered) {
        (item as Collapsible).leaveLayout?.();
      }
      layout.onRemove(item, destroying);
    }
    if (!item.destroyed) {
      item.onRemoved(destroying);
    }
    this.onRemove(item, destroying);
    if (destroying) {
      if (!item.destroying) {
        item.goesWith = this.destroying ? this : null;
        item.destroy();
      }
    } else if (!this.destroyed) {
      if (!isFloating) {
        layout.afterRemove(item);
      }
      if (detach && item.rendered) {
        this.detachComponent(item);
      }
    }
  }

  /** Keeps an element that may be shown again where it isn't collected. */
  detachComponent(item: Component): void {
    getDetachedBody().dom.appendChild(item.el.dom);
  }

  removeAll(options?: boolean | { destroy?: boolean; detach?: boolean }): any[] {
    const items = [...(this.items?.items ?? []), ...(this.floatingItems?.items ?? [])];
    const removed: any[] = [];
    suspendLayouts();
    this.removingAll = true;
    try {
      for (const item of items) {
        this.remove(item, options);
        if (item.ownerCt !== this) {
          removed.push(item);
        }
      }
    } finally {
      this.removingAll = false;
      resumeLayouts(items.length > 0);
    }
    return removed;
  }

  // ---- Finding items

  getComponent(given: any): any {
    if (given?.isComponent) {
      return this.contains(given) ? given : undefined;
    }
    const key = isObject(given) ? (given as any).itemId : given;
    return this.items?.get(key) ?? (isNumber(key) ? undefined : this.floatingItems?.get(key));
  }

  contains(component: Component, deep?: boolean): boolean {
    const isItem = !!this.items?.contains(component) || !!this.floatingItems?.contains(component);
    return isItem || (!!deep && this.getRefItems().some((item) => item.contains?.(component, true)));
  }

  override getRefItems(deep?: boolean): any[] {
    const items = [...(this.items?.items ?? []), ...(this.floatingItems?.items ?? [])];
    // The bar of a collapsed region has that region, too, and is found with its panel.
    return deep
      ? items.flatMap((item) =>
          item.placeholderFor?.placeholder === item ? [] : [item, ...(item.getRefItems?.(true) ?? [])],
        )
      : items;
  }

  getChildByElement(element: any, deep?: boolean): any {
    const node = getDom(element);
    const item = this.getRefItems().find(({ el }) => el?.dom?.contains(node));
    return (item && deep && item.getChildByElement?.(node, true)) || (item ?? null);
  }

  nextChild(item: Component, selector?: string): any {
    const rest = this.items.items.slice(this.items.indexOf(item) + 1);
    return this.items.contains(item)
      ? (rest.find((each) => ComponentQuery.is(each, selector)) ?? null)
      : null;
  }

  prevChild(item: Component, selector?: string): any {
    const rest = this.items.items.slice(0, Math.max(this.items.indexOf(item), 0)).reverse();
    return rest.find((each) => ComponentQuery.is(each, selector)) ?? null;
  }

  /** Calls a function for the container and everything below, until it answers false. */
  cascade(fn: (...args: any[]) => unknown, scope?: any, args: any[] = []): any {
    if (fn.apply(scope ?? this, [...args, this]) !== false) {
      for (const item of this.items.items.slice()) {
        if (item.cascade) {
          item.cascade(fn, scope, args);
        } else {
          fn.apply(scope ?? item, [...args, item]);
        }
      }
    }
    return this;
  }

  // ---- Actions

  applyActions(given: Record<string, any> | null): Record<string, Action> | null {
    return (
      given &&
      Object.fromEntries(
        Object.entries(given).map(([name, each]) => [name, each.isAction ? each : new Action(each)]),
      )
    );
  }

  /** The action of that name, here or with the nearest owner that has one. */
  getAction(name: string): Action | null {
    let owner = this.getRefOwner();
    while (owner && !owner.getAction) {
      // A button, which a menu belongs to.
      owner = owner.getRefOwner?.();
    }
    return this.getActions()?.[name] ?? owner?.getAction(name) ?? null;
  }

  // ---- The layout

  getLayout(): any {
    if (!this.layout?.isLayout) {
      this.setLayout(this.layout);
    }
    return this.layout;
  }

  setLayout(given: any): void {
    const former = this.layout?.isLayout ? this.layout : null;
    const inherited = this.self.prototype.layout;
    let config = toLayoutConfig(given);
    if (!config?.isLayout) {
      const { type, ...rest } = config ?? {};
      if (former && (!type || type === former.type || former.self.$aliases?.includes(`layout.${type}`))) {
        former.setConfig(rest);
        this.updateLayoutIfRendered();
        return;
      }
      const planned = former ? null : toLayoutConfig(this.layout);
      if (planned && (!type || type === planned.type)) {
        config = { ...planned, ...config };
      }
      config = isString(inherited) ? { type: inherited, ...config } : merge({}, inherited, config);
    }
    const layout = createLayout(this, config);
    if (former && former !== layout) {
      this.replaceLayout(former, layout);
    } else {
      this.layout = layout;
      layout.setOwner(this);
    }
    this.updateLayoutIfRendered();
  }

  /** Hands the items, and what else the container shows, from one layout to another. */
  private replaceLayout(former: any, layout: any): void {
    const host = this.rendered ? this.getTargetEl() : null;
    const isGuard = (node: any) => !!node.classList?.contains('w-tab-guard');
    const contents = document.createDocumentFragment();
    suspendLayouts();
    try {
      for (const item of [...(this.items?.items ?? [])]) {
        // Splitters and the like go with what they were there for.
        if (!item.destroyed) {
          if (host && item.rendered) {
            item.leaveLayout?.();
          }
          former.onRemove(item);
          former.afterRemove(item);
        }
      }
      if (host) {
        contents.append(...[...former.getRenderTarget().dom.childNodes].filter((node) => !isGuard(node)));
      }
      former.destroy();
      this.layout = layout;
      layout.setOwner(this);
      if (host) {
        for (const node of [...host.dom.childNodes]) {
          if (!isGuard(node)) {
            node.remove();
          }
        }
        this.renderLayout(host, contents);
      }
      for (const item of [...(this.items?.items ?? [])]) {
        layout.onAdd(item, this.items.indexOf(item));
        if (item.rendered) {
          layout.configureItem(item);
          item.el.setLocalXY(item.x ?? null, item.y ?? null).setVisible(!item.hidden);
          item.enterLayout?.();
        }
      }
    } finally {
      resumeLayouts();
    }
  }

  private renderLayout(host: any, contents: DocumentFragment): void {
    const { layout } = this;
    const end = host.dom.querySelector(':scope > .w-tab-guard-after');
    const out: string[] = [];
    layout.initLayout();
    this.applyTargetCls(layout.targetCls);
    host.addCls(layout.targetCls);
    layout.getRenderTpl().applyOut({ ...layout.getRenderData(), $skipContent: true }, out);
    if (end) {
      end.insertAdjacentHTML('beforebegin', out.join(''));
    } else {
      host.dom.insertAdjacentHTML('beforeend', out.join(''));
    }
    this.cacheRefEls();
    layout.cacheElements();
    const target = layout.getRenderTarget().dom;
    target.insertBefore(contents, end?.parentNode === target ? end : null);
  }

  private updateLayoutIfRendered(): void {
    if (this.rendered) {
      this.updateLayout();
    }
  }

  setActiveItem(item: any): any {
    return this.getLayout().setActiveItem(item);
  }

  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
    for (const item of this.floatingItems?.items.slice() ?? []) {
      if (!item.rendered && item.autoShow) {
        item.show();
      } else if (!item.rendered && item.pendingShow) {
        item.syncHidden();
      }
    }
  }

  afterLayout(layout: any): void {
    this.layoutCounter++;
    if (this.hasListeners.afterlayout) {
      this.fireEvent('afterlayout', this, layout);
    }
  }

  resetItemMargins(): void {
    for (const item of this.items.items) {
      item.restoreMargin();
    }
  }

  override onPosition(x?: number, y?: number): void {
    super.onPosition(x, y);
    this.repositionFloatingItems();
  }

  override onResize(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.onResize(width, height, oldWidth, oldHeight);
    this.repositionFloatingItems();
  }

  repositionFloatingItems(): void {
    for (const item of this.floatingItems?.items ?? []) {
      if (item.el && !item.hidden) {
        item.setPosition(item.x, item.y);
      }
    }
  }

  // ---- Rendering

  override beforeRender(): void {
    const layout = this.getLayout();
    this.preventChildDisable = true;
    try {
      super.beforeRender();
    } finally {
      this.preventChildDisable = false;
    }
    if (!layout.initialized) {
      layout.initLayout();
    }
    this.applyTargetCls(layout.targetCls);
  }

  applyTargetCls(cls?: string): void {
    this.layoutTargetCls = cls;
  }

  override setupRenderTpl(tpl: any): void {
    super.setupRenderTpl(tpl);
    this.getLayout().setupRenderTpl(tpl);
  }

  override initRenderData(): Record<string, any> {
    return { ...super.initRenderData(), $layout: this.layout };
  }

  override finishRenderChildren(): void {
    super.finishRenderChildren();
    this.getLayout().finishRender();
  }

  override getContentTarget(): any {
    return this.getLayout().getContentTarget();
  }

  getDefaultContentTarget(): any {
    return this.el;
  }

  // ---- Owners and inherited state

  override lookupReference(name: string): any {
    return ContainerReferences.prototype.lookupReference.call(this, name);
  }

  override setupReference(reference: string): string {
    return ContainerReferences.prototype.setupReference.call(this, reference);
  }

  override onAdded(container: any, position?: number, instanced?: boolean): void {
    super.onAdded(container, position, instanced);
    this.containerOnAdded(container, instanced);
  }

  override onRemoved(destroying?: boolean): void {
    this.containerOnRemoved(destroying);
    super.onRemoved(destroying);
  }

  override initInheritedState(state: any, inner: any): void {
    if ((this as any).collapsed) {
      state.collapsed = true;
    }
    super.initInheritedState(state, inner);
    this.initContainerInheritedState(state, inner);
    if (this.layout?.isLayout) {
      this.layout.initInheritedState?.(state, inner);
    }
  }

  // ---- Enabling and focus

  getChildItemsToDisable(): any[] {
    return this.query('[isFormField],[isFocusableContainer],button');
  }

  override disable(silent?: boolean, fromParent?: boolean): any {
    const wasDisabled = this.disabled;
    super.disable(silent, fromParent);
    if (!fromParent && !this.preventChildDisable && !wasDisabled) {
      for (const item of this.getChildItemsToDisable()) {
        item.disable(silent, true);
      }
    }
    return this;
  }

  override enable(silent?: boolean, fromParent?: boolean): any {
    const wasDisabled = this.disabled;
    super.enable(silent, fromParent);
    if (wasDisabled && !this.disabled) {
      for (const item of this.getChildItemsToDisable()) {
        // Items below an inner container that is still disabled stay disabled.
        if (!item.getInheritedConfig('disabled')) {
          item.enable(silent, true);
        }
      }
    }
    return this;
  }

  /** The first match of `defaultFocus` that can have the focus now. */
  getDefaultFocus(): any {
    const { defaultFocus } = this;
    return (defaultFocus && this.query(defaultFocus).find((each: Component) => each.canFocus?.())) || null;
  }

  override getFocusEl(): any {
    return this.getDefaultFocus() ?? (this.focusable ? this.getTargetEl() : null);
  }

  /** Makes the guards at both ends tab stops when there is something to reach between them. */
  initTabGuards(on = true): void {
    const { tabGuardBeforeEl: before, tabGuardAfterEl: after } = this;
    if (!this.rendered || !this.tabGuard || !before || !after) {
      return;
    }
    const stops = this.el
      .findTabbableElements({ skipSelf: true })
      .filter((node: any) => node !== before.dom && node !== after.dom);
    const isNeeded = on !== false && stops.length > 0;
    before.set({ tabindex: isNeeded ? (this.tabGuardBeforeIndex ?? 0) : undefined });
    after.set({ tabindex: isNeeded ? (this.tabGuardAfterIndex ?? 0) : undefined });
    if (this.onTabGuardFocusEnter) {
      for (const guard of [before, after]) {
        if (!guard.hasListeners.focusenter) {
          guard.on('focusenter', this.onTabGuardFocusEnter, this);
        }
      }
    }
  }

  // ---- The end

  override doDestroy(): void {
    for (const name of ['items', 'floatingItems'] as const) {
      const collection = this[name];
      while (collection?.length) {
        this.doRemove(collection.first(), true);
      }
      collection?.destroy();
    }
    const { layout } = this;
    super.doDestroy();
    this.items = null as never;
    this.floatingItems = undefined;
    if (layout?.isLayout) {
      layout.destroy();
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    container: { type: Container; options: ContainerOptions };
  }
}
