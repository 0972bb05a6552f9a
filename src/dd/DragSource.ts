import { define } from '../core/class/define';
import { Dova } from '../core/namespace';
import type { DovaElement } from '../dom/DovaElement';
import { get, getDoc } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { DDProxy } from './DD';
import type { DragDrop, DragDropOptions, TargetInfo } from './DragDrop';
import { DragDropManager } from './DragDropManager';
import type { DropTarget } from './DropTarget';
import { Registry } from './Registry';
import { ScrollManager } from './ScrollManager';
import { type DragProxy, StatusProxy } from './StatusProxy';

/** What is dragged: `ddel` is shown beside the pointer, and targets may leave notes of their own. */
export type DragData = Record<string, any>;

export interface DragSourceOptions extends DragDropOptions {
  ddGroup: string;
  /** The same by its other name. */
  group: string;
  /** What is shown beside the pointer, in place of a status proxy. */
  proxy: DragProxy;
  /** Lets a refused proxy fly back. */
  animRepair: boolean;
  /** Scrolls the element while something is dragged near its edges. */
  containerScroll: boolean;
  /** The same for another element. */
  scrollEl: DovaElement | null;
  dragText: string;
  dropAllowed: string;
  dropNotAllowed: string;
  /** The element's data, where that is always the same. */
  dragData: DragData;
}

export interface DragSource extends Omit<DragSourceOptions, keyof DragDropOptions | 'proxy' | 'dragData'> {}

/** Where the note stands, from the pointer. */
const proxyOffset = [12, 20] as const;

/** What is shown of an element that stays where it is. */
function copyOf(node: Element): Element {
  const copy = node.cloneNode(true) as Element;
  for (const each of [copy, ...copy.querySelectorAll('[id]')]) {
    each.removeAttribute('id');
  }
  return copy;
}

/** Gives data to what it is dropped on, and shows meanwhile whether that would be accepted. */
export class DragSource extends DDProxy {
  static {
    define(this, 'Dova.dd.DragSource', {
      dropAllowed: 'w-dd-drop-ok',
      dropNotAllowed: 'w-dd-drop-nodrop',
      animRepair: true,
      containerScroll: false,
      dragging: false,
      deltaX: -proxyOffset[0],
      deltaY: -proxyOffset[1],
    });
  }

  declare el: DovaElement;
  declare dragData: DragData | null;
  /** True from the start of a drag until its end, or until the proxy is back. */
  declare dragging: boolean;
  declare private ownProxy?: DragProxy;
  declare private isRepairing?: boolean;
  declare private scrolledEl?: DovaElement | null;

  constructor(element?: any, config?: Partial<DragSourceOptions> & Record<string, any>);
  constructor(...args: any[]) {
    super(...args);
  }

  override construct(element: any, config?: any): void {
    Object.assign(this, config);
    this.el = get(element);
    super.construct(element, this.ddGroup ?? this.group, config);
    this.scrolledEl = this.scrollEl ?? (this.containerScroll ? this.el : null);
    if (this.scrolledEl) {
      ScrollManager.register(this.scrolledEl);
    }
  }

  /** Made when it is first asked for: most sources of a page are never dragged. */
  get proxy(): any {
    this.ownProxy ??= this.createProxy();
    return this.ownProxy;
  }

  set proxy(proxy: DragProxy) {
    this.ownProxy = proxy;
  }

  protected createProxy(): DragProxy {
    return new StatusProxy({ animRepair: this.animRepair && Dova.enableFx });
  }

  override getDragEl(): any {
    return this.proxy.el?.dom ?? null;
  }

  // ---- Hooks for subclasses

  /** The data of what is pressed; nothing where there is nothing to drag. */
  getDragData(_event: DovaEvent): DragData | false | null | undefined {
    return this.dragData;
  }

  /** False refuses the press. */
  onBeforeDrag(_data: DragData, _event: DovaEvent): unknown {
    return true;
  }

  onInitDrag(x: number, y: number): unknown {
    const { ddel } = this.dragData as DragData;
    if (ddel) {
      this.proxy.update(ddel.isConnected ? copyOf(ddel) : ddel);
    }
    this.onStartDrag(x, y);
    return true;
  }

  onStartDrag(_x: number, _y: number): void {}

  /** The place in the page that a refused proxy goes back to. */
  getRepairXY(_event?: DovaEvent, _data?: DragData | null): readonly number[] | false | null | undefined {
    return [DragDropManager.startX, DragDropManager.startY];
  }

  onValidDrop(_target: DropTarget, _event?: DovaEvent, _id?: string): void {
    this.proxy.hide(true);
  }

  afterRepair(): void {
    this.dragging = false;
  }

  // ---- The drag

  override handleMouseDown(event: DovaEvent): void {
    this.endRepair();
    if (!this.acceptsPress(event)) {
      return;
    }
    const data = this.getDragData(event);
    if (data && this.onBeforeDrag(data, event) !== false) {
      this.dragData = data;
      super.handleMouseDown(event);
    }
  }

  override b4StartDrag(_x: number, _y: number): void {
    this.dragging = true;
    this.proxy.setStatus();
  }

  override startDrag(x: number, y: number): void {
    this.onInitDrag(x, y);
    if (!this.destroyed) {
      this.proxy.show();
    }
  }

  protected override moveDragEl(pointerX: number, pointerY: number): void {
    const node = this.getDragEl();
    if (!node) {
      return;
    }
    const { x, y } = this.getTargetCoord(pointerX, pointerY);
    const { right, bottom } = getDoc().getViewRegion();
    // Beyond the edge it would make the page larger.
    get(node).setXY([Math.min(x, right - node.offsetWidth), Math.min(y, bottom - node.offsetHeight)]);
  }

  /** The target that the manager tells of, if it is one that can be asked. */
  private findTarget(about: TargetInfo): DropTarget | null {
    const target: any =
      typeof about === 'string'
        ? DragDropManager.getDDById(about)
        : DragDropManager.getBestMatch(about as DragDrop[]);
    return target?.isNotifyTarget ? target : null;
  }

  override onDragEnter(event: DovaEvent, about: TargetInfo): void {
    this.showAnswer(this.findTarget(about)?.notifyEnter(this, event, this.dragData as DragData));
  }

  override onDragOver(event: DovaEvent, about: TargetInfo): void {
    this.showAnswer(this.findTarget(about)?.notifyOver(this, event, this.dragData as DragData));
  }

  private showAnswer(status: string | undefined): void {
    if (!this.destroyed) {
      this.proxy.setStatus(status);
    }
  }

  override onDragOut(event: DovaEvent | undefined, about: TargetInfo): void {
    for (const each of typeof about === 'string' ? [about] : about.map((target) => [target])) {
      this.findTarget(each)?.notifyOut(this, event, this.dragData as DragData);
    }
    // The target that the pointer is over now has answered already.
    if (!Object.keys(DragDropManager.dragOvers).length) {
      this.showAnswer(undefined);
    }
  }

  override onDragDrop(event: DovaEvent | undefined, about: TargetInfo): void {
    const target = this.findTarget(about);
    const isAccepted = target?.notifyDrop(this, event as DovaEvent, this.dragData as DragData);
    if (this.destroyed) {
      return;
    }
    if (target && isAccepted) {
      this.dragging = false;
      this.onValidDrop(target, event, target.id);
    } else {
      this.onInvalidDrop(event);
    }
  }

  override onInvalidDrop(event?: DovaEvent): void {
    this.isRepairing = true;
    const xy = this.destroying ? null : this.getRepairXY(event, this.dragData);
    this.proxy.repair(xy, this.onRepaired, this);
  }

  private onRepaired(): void {
    this.isRepairing = false;
    try {
      this.afterRepair();
    } finally {
      this.dragging = false;
    }
  }

  /** A proxy on its way back must be there before anything else is dragged. */
  private endRepair(): void {
    if (this.isRepairing) {
      this.proxy.stop?.();
    }
  }

  override b4EndDrag(): void {}

  override endDrag(event?: DovaEvent): void {
    if (this.dragging && !this.isRepairing) {
      // No target was asked: the source was locked meanwhile, say.
      this.onInvalidDrop(event);
    }
  }

  override destroy(): void {
    const { scrolledEl } = this;
    super.destroy();
    this.endRepair();
    this.ownProxy?.destroy?.();
    if (scrolledEl) {
      ScrollManager.unregister(scrolledEl);
    }
  }
}

/** Drags the parts of its element, each with data of its own. */
export class DragZone extends DragSource {
  static {
    define(this, 'Dova.dd.DragZone', {});
  }

  override getDragData(event: DovaEvent): DragData | false | null | undefined {
    return Registry.getFromEvent(event);
  }
}
