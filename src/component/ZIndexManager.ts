import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { Collection } from '../core/collection';
import { id as makeId } from '../core/lang';
import { onInternalReady } from '../core/ready';
import { registerName } from '../core/registry';
import type { DovaElement } from '../dom/DovaElement';
import { layCover, liftCover } from '../dom/elementMask';
import { getActiveElement } from '../dom/elementTabOrder';
import { fly, get, getBody } from '../dom/lookups';
import { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import { FocusPublisher } from '../event/publisher/FocusPublisher';
import type { Component } from './Component';
import { ComponentManager } from './ComponentManager';
import { restoreTabStops } from './tabStops';

/** All managers, which hear through one listener of components that come and go. */
const managers = new Set<ZIndexManager>();

for (const event of ['show', 'beforehide']) {
  GlobalEvents.on(event, (component: Component) => {
    for (const manager of managers) {
      manager.onComponentShowHide(component);
    }
  });
}

const rank = ({ alwaysOnTop }: Component) => Number(alwaysOnTop) || 0;

/** Whether a component has been called to the front later. What stays on top lies there, whoever is active. */
const isNewer = (component: Component, other: Component | null): boolean =>
  component.activatable !== false && (!other || component.getActiveCounter() >= other.getActiveCounter());

/** The elements of a component and of all that floats for it. */
const elementsOf = ({ el, floatingDescendants }: Component): DovaElement[] => [
  el,
  ...(floatingDescendants?.zIndexStack.getRange() ?? []).flatMap(elementsOf),
];

/** What a modal component keeps people from. */
const ownerElOf = ({ floatParent, container }: Component): DovaElement => floatParent?.el ?? container;

/** What people can answer by: a window with nothing but a text, a progress bar and a cross only asks them to wait. */
const answers = ':canfocus:not(tool):not(progressbar)';

/** The lowest modal component above a node that people have to answer first. */
export function findModalAbove(node: Node): Component | undefined {
  const owns = (each: Component | null) => !!each && (each.owns(node) || each.el.contains(node));
  // What others put into the page lies in the element of a viewport, and is none of its parts.
  const isOurs = !!ComponentManager.fromElement(node, document.body);
  // What floats for a component lies below all that this lies below.
  for (const { zIndexStack } of isOurs ? [...managers].reverse() : []) {
    const stack = zIndexStack.getRange();
    // The editor of a cell lies no higher than that.
    const above = stack.slice(stack.findLastIndex((each: any) => !each.isCellEditor && owns(each)) + 1);
    const modal = above.find((each: any) => each.modal && !each.destroying && each.down?.(answers));
    if (modal && (ownerElOf(modal).contains(node) || owns(modal.floatParent))) {
      return modal;
    }
  }
  return undefined;
}

/**
 * What lies below a modal component can't get the focus as long as that is open, and gets it when that goes. Nobody hears
 * that the focus was away for a moment, so nothing opens, ends or is saved by it.
 */
function keepFocusAbove(event: FocusEvent): void {
  const node = event.target as HTMLElement;
  const modal = findModalAbove(node);
  if (!modal) {
    return;
  }
  const { body } = document;
  const former = (event.relatedTarget ?? body) as HTMLElement;
  const hadFocus = former !== body && !findModalAbove(former) && fly(former, '_modal').isFocusable();
  const below = get(node);
  const fromComponent = ComponentManager.fromElement(node);
  event.stopImmediatePropagation();
  modal.noteOrigin(Object.assign(new DovaEvent(event), { relatedTarget: node, fromComponent }));
  below.suspendFocusEvents();
  try {
    (hadFocus ? former : (modal as any)).focus();
  } finally {
    below.resumeFocusEvents();
  }
  if (!hadFocus) {
    FocusPublisher.instance.processFocusIn(new DovaEvent(event), former, getActiveElement());
  }
}

window.addEventListener('focusin', keepFocusAbove, true);

/** Keeps floating components in order, knows which is in front, and covers the page below a modal one. */
export class ZIndexManager extends Base {
  static {
    define(this, 'Dova.ZIndexManager', {
      alternateClassName: 'Dova.WindowGroup',
      front: null,
      sortCount: 0,
      zseed: 0,
    });
  }

  static zBase = 9000;
  static activeCounter = 0;

  declare id: string;
  /** Registered components; those that can't be seen are filtered out. */
  declare zIndexStack: Collection<Component>;
  declare zseed: number;
  declare front: Component | null;
  declare sortCount: number;
  /** The component whose floating descendants these are; the page's have none. */
  declare container?: Component;
  declare targetEl: DovaElement;
  declare mask: DovaElement;
  /** What the cover lies over, while there is one. */
  declare maskTarget: DovaElement;
  /** The component that the cover lies below. */
  declare private modal?: Component;
  /** What gives back what is covered, and its tab stops: the page's under the manager itself, else by component. */
  declare private covered?: Map<object, (() => void)[]>;
  declare hidingAll: boolean;
  declare private tempHidden?: Component[];
  declare private focusRestoreElement?: HTMLElement;

  override construct(container?: any): void {
    this.id = makeId(null, 'zindex-mgr-');
    this.zIndexStack = new Collection({
      sorters: [
        {
          sorterFn: (a: Component, b: Component) =>
            rank(a) - rank(b) || a.getActiveCounter() - b.getActiveCounter(),
        },
      ],
      filters: [{ filterFn: (component: Component) => component.isVisible() }],
    });
    this.zIndexStack.addObserver(this as never);
    managers.add(this);
    const base = this.getNextZSeed();
    if (container?.isComponent) {
      const index = container.rendered ? Number(container.el.getStyle('z-index')) : Number.NaN;
      this.zseed = Number.isNaN(index) ? base : index + 10;
      this.container = container;
      this.targetEl = container.getTargetEl?.() ?? container.el;
    } else {
      this.zseed = base;
      onInternalReady(() => {
        this.targetEl = container ? get(container) : getBody();
      });
    }
  }

  getId(): string {
    return this.id;
  }

  getNextZSeed(): number {
    ZIndexManager.zBase += 10_000;
    return ZIndexManager.zBase;
  }

  /** Stacks anew from a place on; answers the next free one. */
  setBase(base: number): number {
    this.zseed = base;
    return this.onCollectionSort();
  }

  /** Stacks everything anew, from the page up. */
  stackAll(): void {
    const above = this.container?.zIndexManager;
    if (above) {
      above.stackAll();
    } else {
      this.onCollectionSort();
    }
  }

  register(component: Component): void {
    const { zIndexManager } = component;
    if (zIndexManager === this) {
      return;
    }
    zIndexManager?.unregister(component);
    component.zIndexManager = this;
    if (!component.rendered) {
      component.on('afterrender', this.onComponentRender, this, { single: true });
    }
    this.zIndexStack.add(component);
  }

  private onComponentRender(component: Component): void {
    if (component.isVisible() && component.toFrontOnShow) {
      this.onComponentShowHide(component);
    }
  }

  unregister(component: Component): void {
    if (component.zIndexManager === this) {
      component.zIndexManager = null;
      component.un('afterrender', this.onComponentRender, this);
      this.zIndexStack.remove(component);
      this.onCollectionSort();
    }
  }

  private get all(): Collection {
    return this.zIndexStack.getSource() ?? this.zIndexStack;
  }

  get(component: any): Component | undefined {
    return component?.isComponent ? component : this.all.get(component);
  }

  getActive(): Component | null {
    return this.front;
  }

  /** Called after each sort of the stack: gives the places, and tells who is in front now. */
  onCollectionSort(): number {
    const { front: former } = this;
    const wasVisible = !former || former.isVisible();
    let index = this.zseed;
    let front: Component | null = null;
    let modal: Component | null = null;
    this.sortCount++;
    for (const component of this.zIndexStack.getRange()) {
      if (!component.destroying && !component.destroyed && component.el?.dom) {
        index = component.setZIndex(index);
        if (!component.hidden) {
          front = isNewer(component, front) ? component : front;
          modal = component.modal ? component : modal;
        }
      }
    }
    // Set first: becoming active moves the focus, which sorts again.
    this.front = front;
    if (front !== former) {
      if (former && !former.destroying && !former.destroyed) {
        former.setActive(false);
      }
      if (front && this.front === front) {
        const mayFocus = front.modal || (front.focusOnToFront && !front.preventFocusOnActivate);
        front.setActive(true, wasVisible && mayFocus && front.isFocusable(true));
      }
    }
    if (modal && this.front === front) {
      this.showModalMask(modal);
    } else if (!modal) {
      this.hideModalMask();
    }
    return index;
  }

  onComponentUpdate(component: Component): void {
    if (this.all.contains(component)) {
      this.refresh(component);
    }
  }

  /** Brings one component's place in the stack up to date. */
  private refresh(component: Component): void {
    const { sortCount, zIndexStack } = this;
    zIndexStack.itemChanged(component);
    if (this.sortCount === sortCount) {
      this.onCollectionSort();
    }
  }

  onComponentShowHide(component: Component): void {
    if (!component.floating || this.hidingAll || !this.all.contains(component)) {
      return;
    }
    this.tempHidden = this.tempHidden?.filter((each) => each !== component);
    if (component.isVisible() && component.toFrontOnShow) {
      component.setActiveCounter(++ZIndexManager.activeCounter);
    } else {
      this.refresh(component);
    }
  }

  /** Whether people can use a component where it is. What they open from a modal one stays above it meanwhile. */
  isInPlace(component: Component): boolean {
    return component === this.front || component === this.modal;
  }

  /** Whether all that floats here lies behind, together with what it floats in. */
  private isBehind(): boolean {
    const { container } = this;
    const above = container?.zIndexManager;
    return !!above && (!above.isInPlace(container!) || above.isBehind());
  }

  /** Gives the focus, too, unless the component is in front already. Answers whether it has come there by this. */
  bringToFront(given: any, preventFocus?: boolean): boolean {
    const component = this.get(given);
    // One that is never active comes to the front all the same.
    const isFront = () =>
      component === (component?.activatable === false ? this.zIndexStack.last() : this.front);
    if (!component || isFront()) {
      if (component?.activatable && component.focusOnToFront && !preventFocus && this.isBehind()) {
        // What it floats in comes up, too.
        component.updateActiveCounter();
        component.focusFromOutside();
      }
      return false;
    }
    const { preventFocusOnActivate } = component;
    component.preventFocusOnActivate = preventFocus;
    try {
      component.setActiveCounter(++ZIndexManager.activeCounter);
    } finally {
      component.preventFocusOnActivate = preventFocusOnActivate;
    }
    return isFront();
  }

  sendToBack(given: any): Component | null {
    const component = this.get(given);
    component?.setActiveCounter(0);
    return component ?? null;
  }

  getBy(fn: (component: Component) => unknown, scope?: any): Component[] {
    return this.zIndexStack.getRange().filter((each) => fn.call(scope ?? each, each));
  }

  each(fn: (component: Component) => unknown, scope?: any): void {
    this.eachBottomUp(fn, scope);
  }

  eachBottomUp(fn: (component: Component) => unknown, scope?: any): void {
    this.zIndexStack.getRange().every((each) => fn.call(scope ?? each, each) !== false);
  }

  eachTopDown(fn: (component: Component) => unknown, scope?: any): void {
    this.zIndexStack
      .getRange()
      .reverse()
      .every((each) => fn.call(scope ?? each, each) !== false);
  }

  hideAll(): void {
    this.hidingAll = true;
    try {
      for (const component of this.zIndexStack.getRange()) {
        component.hide();
      }
    } finally {
      this.hidingAll = false;
    }
    this.front = null;
    this.zIndexStack.getFilters().notify('endupdate');
    this.hideModalMask();
  }

  /** Takes the whole stack out of sight for a while, but for what lies in its container, such as the editor of a cell. */
  hide(): void {
    const activeElement = document.activeElement as HTMLElement;
    this.focusRestoreElement = undefined;
    this.tempHidden = this.getBy(({ el }) => !this.container?.el.contains(el));
    for (const component of this.tempHidden) {
      if (component.el.contains(activeElement)) {
        this.focusRestoreElement = activeElement;
      }
      component.el.hide();
      component.hidden = true;
      component.pendingShow = true;
    }
  }

  show(): void {
    for (const component of this.tempHidden ?? []) {
      component.hidden = false;
      if (component.pendingShow) {
        component.pendingShow = null;
        component.el.show();
        component.setPosition(component.x, component.y);
        component.onFloatShow();
      } else {
        component.hide();
      }
    }
    this.tempHidden = undefined;
    this.focusRestoreElement?.focus();
    this.focusRestoreElement = undefined;
  }

  // ---- The cover below a modal component

  showModalMask(component: Component): void {
    // What another modal component covers stays covered below the next one.
    const target = this.zIndexStack
      .getRange()
      .filter(({ modal }) => modal)
      .map(ownerElOf)
      .reduce((widest, each) => (each.contains(widest) ? each : widest), ownerElOf(component));
    if (!this.mask) {
      this.mask = getBody().createChild({ role: 'presentation', cls: 'w-mask w-border-box' });
      this.mask.setVisibilityMode(2);
      this.mask.skipGarbageCollection = true;
      this.mask.on({ mousedown: this.onMaskMouseDown, click: this.onMaskClick, scope: this });
    }
    if (component !== this.modal || target !== this.maskTarget) {
      this.hideModalMask();
      this.maskTarget = target;
      this.modal = component;
      layCover(this.mask, target);
    }
    this.syncModalMask(component);
  }

  syncModalMask(component: Component): void {
    const { mask, maskTarget } = this;
    // What floats for a component lies beside it in the page, above all that is in it.
    const isInside = maskTarget.contains(component.el);
    mask.setStyle('z-index', isInside ? Number(component.el.dom.style.zIndex) - 4 : '');
    mask.show();
    this.coverBelow(component);
  }

  /** Keeps people from what lies below, and from the owners of other modal components. Gives back all else. */
  private coverBelow(modal: Component): void {
    const { maskTarget } = this;
    const stack = this.zIndexStack.getRange();
    const place = stack.indexOf(modal);
    this.covered ??= new Map();
    const { covered } = this;
    if (!covered.has(this)) {
      const floating = stack.flatMap(elementsOf);
      const stops = maskTarget
        .findTabbableElements({ skipSelf: true, includeSaved: true })
        .filter((node: Node) => !floating.some((el) => el?.dom?.contains(node)))
        .flatMap((node: Node) => fly(node, '_cover').saveTabbableState({ skipChildren: true }));
      covered.set(this, [() => restoreTabStops(stops)]);
    }
    const cover = (el: DovaElement) => {
      if (maskTarget.contains(el)) {
        const stops = el.saveTabbableState();
        return () => restoreTabStops(stops);
      }
      el.mask();
      return () => el.unmask();
    };
    const below = new Map<object, DovaElement[]>();
    stack.forEach((component, index) => {
      const { floatParent } = component;
      if (index < place && (maskTarget.contains(component.el) || modal.floatParent?.isAncestor(component))) {
        below.set(component, elementsOf(component));
      }
      if (component.modal && floatParent?.el && !maskTarget.contains(floatParent.el)) {
        below.set(floatParent, [floatParent.el]);
      }
    });
    for (const each of covered.keys()) {
      if (each !== this && !below.has(each)) {
        this.uncover(each);
      }
    }
    for (const [each, elements] of below) {
      if (!covered.has(each)) {
        covered.set(each, elements.filter((el) => el?.dom).map(cover));
      }
    }
  }

  private uncover(each: object): void {
    for (const giveBack of this.covered?.get(each) ?? []) {
      giveBack();
    }
    this.covered?.delete(each);
  }

  /** Whether a modal component lies above another one. */
  isCovered(component: Component): boolean {
    return !!this.covered?.has(component);
  }

  hideModalMask(): void {
    if (this.maskTarget) {
      for (const each of [...(this.covered?.keys() ?? [])]) {
        this.uncover(each);
      }
      this.maskTarget = null as never;
      this.modal = undefined;
      this.mask.hide();
      liftCover(this.mask);
      getBody().appendChild(this.mask);
    }
  }

  private onMaskMouseDown(event: DovaEvent): void {
    this.front?.focusFromOutside();
    event.preventDefault();
  }

  private onMaskClick(): void {
    const { modal } = this;
    if (modal && modal.fireEvent('maskclick', modal) !== false) {
      const { maskClickAction = 'focus' } = modal as { maskClickAction?: string };
      // Who types in it goes on there.
      if (maskClickAction !== 'focus' || !ComponentManager.getActiveComponent()?.up?.(modal)) {
        (modal as any)[maskClickAction]?.();
      }
    }
  }

  override destroy(): void {
    managers.delete(this);
    for (const component of this.all.getRange()) {
      component.zIndexManager = null;
      if (component.isVisible()) {
        component.destroy();
      }
    }
    this.hideModalMask();
    this.mask?.destroy();
    this.zIndexStack.destroy();
    super.destroy();
  }
}

/** Orders floating components that belong to no other. */
export const WindowManager = new ZIndexManager();
registerName('Dova.WindowManager', WindowManager);
registerName('Dova.WindowMgr', WindowManager);
