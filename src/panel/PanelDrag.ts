import { ComponentManager } from '../component/ComponentManager';
import { define } from '../core/class/define';
import { DragDropManager } from '../dd/DragDropManager';
import { DragSource, type DragSourceOptions } from '../dd/DragSource';
import { StatusProxy } from '../dd/StatusProxy';
import { get } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { noHandles } from './members/ghost';
import type { Panel } from './Panel';

/** What a draggable panel's `draggable` can hold. */
export interface PanelDragOptions extends DragSourceOptions {
  /** False leaves it to the target to move the panel. By default it goes where its place holder stands. */
  moveOnDrag: boolean;
}

/** The title of a dragged panel, beside the pointer. */
export class PanelProxy extends StatusProxy {
  static {
    define(this, 'Dova.panel.DragProxy', {});
  }

  override getProxy(): any {
    return this.el;
  }
}

/** Keeps a place in the document: at first the one of the dragged panel. */
export class PanelPlaceholder {
  private element: any;
  /** The element's styles in the place of the panel. */
  private homeStyle = '';

  constructor(private readonly panel: Panel) {}

  getProxy(): any {
    return this.element;
  }

  show(): void {
    const { dom } = this.panel.el;
    const { position, left, top, margin, float } = getComputedStyle(dom);
    const { width, height } = this.panel.getSize();
    const node = document.createElement('div');
    node.className = 'w-panel-dd-spacer';
    Object.assign(node.style, { position, left, top, margin, float });
    dom.before(node);
    this.element = get(node);
    this.element.setSize(width, height);
    this.homeStyle = node.style.cssText;
  }

  /** Puts it back to where the panel was. */
  moveHome(): void {
    const { dom } = this.element;
    dom.style.cssText = this.homeStyle;
    this.panel.el.dom.before(dom);
  }

  moveProxy(parent: any, before: any): void {
    parent.insertBefore(this.element.dom, before ?? null);
  }

  hide(): void {
    this.element?.destroy();
    this.element = null;
  }
}

/** Drags a panel by its header, to whatever takes panels. */
export class PanelDrag extends DragSource {
  static {
    define(this, 'Dova.panel.DD', { moveOnDrag: true, isEnding: false });
  }

  declare panel: Panel;
  declare moveOnDrag: boolean;
  declare panelProxy: PanelPlaceholder;
  declare private isEnding: boolean;
  /** Whether the panel has left its place. */
  declare private isLifted?: boolean;

  constructor(panel: Panel, options?: Partial<PanelDragOptions>);
  constructor(...args: any[]) {
    super(...args);
  }

  override construct(panel: Panel, options?: Partial<PanelDragOptions>): void {
    this.panel = panel;
    this.dragData = { panel };
    this.panelProxy = new PanelPlaceholder(panel);
    super.construct(panel.el, options);
    if (panel.header?.isHeader) {
      this.setHandleElId(panel.header.el.dom);
    }
  }

  protected override createProxy(): PanelProxy {
    return new PanelProxy({});
  }

  override acceptsPress(event: DovaEvent): boolean {
    return super.acceptsPress(event) && !event.getTarget(noHandles, this.el);
  }

  override onInitDrag(x: number, y: number): void {
    const { panel } = this;
    this.proxy.update(panel.getTitle() ?? '&#160;');
    this.isLifted = true;
    this.panelProxy.show();
    panel.beginDrag();
    panel.el.setStyle('display', 'none');
    this.onStartDrag(x, y);
  }

  /** The panel is back in its place, or in a new one, before anything could fly there. */
  override getRepairXY(): false {
    return false;
  }

  override onValidDrop(target: any, event?: DovaEvent, id?: string): void {
    super.onValidDrop(target, event, id);
    if (this.moveOnDrag) {
      this.movePanel();
    }
  }

  /** Puts the panel into the container that its place holder has been moved to. */
  private movePanel(): void {
    const { panel, panelProxy } = this;
    const { dom } = panelProxy.getProxy();
    const container = ComponentManager.fromElement(dom.parentNode);
    if (!container?.isContainer || container.layout.getRenderTarget().dom !== dom.parentNode) {
      return;
    }
    const next = container.items.findBy(
      ({ el }: any) => !!(dom.compareDocumentPosition(el.dom) & Node.DOCUMENT_POSITION_FOLLOWING),
    );
    panelProxy.hide();
    panel.el.setStyle('display', '');
    if (next !== panel) {
      container.moveBefore(panel, next ?? null);
    }
  }

  override b4EndDrag(): void {
    this.isEnding = true;
  }

  /** Called when a drag ends; by others, ends the one that is under way. */
  override endDrag(event?: DovaEvent): void {
    if (!this.isEnding) {
      if (DragDropManager.dragCurrent === this) {
        DragDropManager.cancelDrag(event);
      }
      return;
    }
    this.isEnding = false;
    try {
      super.endDrag(event);
    } finally {
      this.release();
    }
  }

  private release(): void {
    const { panel } = this;
    if (this.isLifted) {
      this.isLifted = false;
      this.panelProxy.hide();
      if (!panel.destroyed && !panel.destroying) {
        panel.el.setStyle('display', '');
        panel.endDrag();
        // Whatever was laid out meanwhile has found it without a size.
        panel.updateLayout();
      }
    }
  }

  override destroy(): void {
    super.destroy();
    this.release();
  }
}
