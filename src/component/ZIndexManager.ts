import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { Collection } from '../core/collection';
import { id as makeId } from '../core/lang';
import { onInternalReady } from '../core/ready';
import { registerName } from '../core/registry';
import { fly, get, getBody } from '../dom/lookups';
import { GlobalEvents } from '../event/GlobalEvents';
import { restoreTabStops } from './tabStops';

/** All managers, which hear through one listener of components that come and go. */
const managers = new Set<ZIndexManager>();

for (const event of ['show', 'beforehide']) {
  GlobalEvents.on(event, (component: any) => {
    for (const manager of managers) {
      manager.onComponentShowHide(component);
    }
  });
}

const rank = ({ alwaysOnTop }: any) => Number(alwaysOnTop) || 0;

/** The elements of a component and of all that floats for it. */
const elementsOf = ({ el, floatingDescendants }: any): any[] => [
  el,
  ...(floatingDescendants?.zIndexStack.getRange() ?? []).flatMap(elementsOf),
];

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
  declare zIndexStack: Collection;
  declare zseed: number;
  declare front: any;
  declare sortCount: number;
  declare container: any;
  declare targetEl: any;
  declare mask: any;
  declare maskTarget: any;
  /** The component that the cover lies below. */
  declare private modal?: any;
  /** Tab stops that the cover has taken: the page's under the manager itself, those of covered components under them. */
  declare private coveredStops?: Map<object, HTMLElement[]>;
  declare hidingAll: boolean;
  declare private tempHidden?: any[];
  declare private focusRestoreElement?: any;
  declare private resizeListeners?: { destroy(): void };

  override construct(container?: any): void {
    this.id = makeId(null, 'zindex-mgr-');
    this.zIndexStack = new Collection({
      sorters: [
        { sorterFn: (a: any, b: any) => rank(a) - rank(b) || a.getActiveCounter() - b.getActiveCounter() },
      ],
      filters: [{ filterFn: (component: any) => component.isVisible() }],
    });
    this.zIndexStack.addObserver(this as never);
    managers.add(this);
    const base = this.getNextZSeed();
    if (container?.isComponent) {
      this.resizeListeners = container.on('resize', this.onContainerResize, this, { destroyable: true });
      const index = container.rendered ? Number(container.el.getStyle('z-index')) : Number.NaN;
      this.zseed = Number.isNaN(index) ? base : index + 10;
      this.container = container;
      this.targetEl = container.getTargetEl?.() ?? container.el;
    } else {
      this.zseed = base;
      onInternalReady(() => {
        this.targetEl = container ? get(container) : getBody();
        this.resizeListeners = GlobalEvents.on('resize', this.onContainerResize, this, {
          // Behind the layouts that follow the page's size.
          onFrame: true,
          destroyable: true,
        });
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

  register(component: any): void {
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

  private onComponentRender(component: any): void {
    if (component.isVisible() && component.toFrontOnShow) {
      this.onComponentShowHide(component);
    }
  }

  unregister(component: any): void {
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

  get(component: any): any {
    return component?.isComponent ? component : this.all.get(component);
  }

  getActive(): any {
    return this.front;
  }

  /** Called after each sort of the stack: gives the places, and tells who is in front now. */
  onCollectionSort(): number {
    const { front: former } = this;
    const wasVisible = !former || former.isVisible();
    let index = this.zseed;
    let front: any = null;
    let modal: any = null;
    this.sortCount++;
    for (const component of this.zIndexStack.getRange()) {
      if (!component.destroying && !component.destroyed && component.el?.dom) {
        index = component.setZIndex(index);
        if (!component.hidden) {
          front = component.activatable === false ? front : component;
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
      if (modal === this.modal) {
        this.syncModalMask(modal);
      } else {
        this.showModalMask(modal);
      }
    } else if (!modal) {
      this.hideModalMask();
    }
    return index;
  }

  onComponentUpdate(component: any): void {
    if (this.all.contains(component)) {
      this.refresh(component);
    }
  }

  /** Brings one component's place in the stack up to date. */
  private refresh(component: any): void {
    const { sortCount, zIndexStack } = this;
    zIndexStack.itemChanged(component);
    if (this.sortCount === sortCount) {
      this.onCollectionSort();
    }
  }

  onComponentShowHide(component: any): void {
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

  /** Answers whether the component has come to the front by this. */
  bringToFront(given: any, preventFocus?: boolean): boolean {
    const component = this.get(given);
    // One that is never active comes to the front all the same.
    const isFront = () =>
      component === (component.activatable === false ? this.zIndexStack.last() : this.front);
    if (!component || isFront()) {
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

  sendToBack(given: any): any {
    const component = this.get(given);
    component?.setActiveCounter(0);
    return component ?? null;
  }

  getBy(fn: (component: any) => unknown, scope?: any): any[] {
    return this.zIndexStack.getRange().filter((each) => fn.call(scope ?? each, each));
  }

  each(fn: (component: any) => unknown, scope?: any): void {
    this.eachBottomUp(fn, scope);
  }

  eachBottomUp(fn: (component: any) => unknown, scope?: any): void {
    this.zIndexStack.getRange().every((each) => fn.call(scope ?? each, each) !== false);
  }

  eachTopDown(fn: (component: any) => unknown, scope?: any): void {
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

  /** Takes the whole stack out of sight for a while. */
  hide(): void {
    const { activeElement } = document;
    this.focusRestoreElement = undefined;
    this.tempHidden = this.zIndexStack.getRange();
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

  showModalMask(component: any): void {
    const target = component.floatParent?.el ?? component.container;
    if (!this.mask) {
      this.mask = getBody().createChild({
        role: 'presentation',
        cls: 'w-mask w-border-box',
      });
      this.mask.setVisibilityMode(2);
      this.mask.skipGarbageCollection = true;
      this.mask.on({ mousedown: this.onMaskMouseDown, click: this.onMaskClick, scope: this });
    } else {
      this.hideModalMask();
    }
    this.maskTarget = target;
    this.modal = component;
    this.syncModalMask(component);
  }

  syncModalMask(component: any): void {
    const { mask } = this;
    mask.setStyle('z-index', Number(component.el.dom.style.zIndex) - 4);
    mask.show();
    this.placeMask();
    this.coverTabStops(component);
  }

  /** Takes what the cover lies over out of the tab order, and gives back what has come to lie above it. */
  private coverTabStops(modal: any): void {
    const { maskTarget } = this;
    const stack = this.zIndexStack.getRange();
    const place = stack.indexOf(modal);
    this.coveredStops ??= new Map();
    const stops = this.coveredStops;
    if (!stops.has(this)) {
      const floating = stack.flatMap(elementsOf);
      const page = maskTarget
        .findTabbableElements({ skipSelf: true, includeSaved: true })
        .filter((node: Node) => !floating.some((el) => el?.dom?.contains(node)));
      stops.set(
        this,
        page.flatMap((node: Node) => fly(node, '_cover').saveTabbableState({ skipChildren: true })),
      );
    }
    stack.forEach((component, index) => {
      if (index >= place) {
        restoreTabStops(stops.get(component));
        stops.delete(component);
      } else if (!stops.has(component)) {
        const covered = elementsOf(component).filter((el) => el?.dom && maskTarget.contains(el));
        stops.set(
          component,
          covered.flatMap((el) => el.saveTabbableState()),
        );
      }
    });
  }

  /** On the page the cover stays with the window, whatever the page's size is or gets. */
  private placeMask(): void {
    const { mask, maskTarget } = this;
    const isPage = maskTarget.dom === document.body;
    mask.toggleCls('w-mask-fixed', isPage);
    if (isPage) {
      mask.setStyle({ left: '', top: '', width: '', height: '' });
    } else {
      mask.setBox(maskTarget.getBox());
    }
  }

  hideModalMask(): void {
    if (this.maskTarget) {
      for (const stops of this.coveredStops?.values() ?? []) {
        restoreTabStops(stops);
      }
      this.coveredStops = undefined;
      this.maskTarget = null;
      this.modal = undefined;
      this.mask.hide();
    }
  }

  private onMaskMouseDown(event: any): void {
    this.front?.focus();
    event.preventDefault();
  }

  private onMaskClick(): void {
    const { modal } = this;
    if (modal && modal.fireEvent('maskclick', modal) !== false) {
      modal[modal.maskClickAction ?? 'focus']?.();
    }
  }

  private onContainerResize(): void {
    if (this.maskTarget) {
      this.placeMask();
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
    this.resizeListeners?.destroy();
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
