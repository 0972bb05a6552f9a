import { Container } from '../container/Container';
import type { DovaElement } from '../dom/DovaElement';
import { getDoc, getDom } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import type { AbstractTreeItem } from './AbstractTreeItem';
import type { TreeList } from './TreeList';

export type TreeListFloating = typeof treeListFloating;

/** Milliseconds that the pointer may be away from a tool and what it shows. */
const leaveDelay = 300;

/** The narrow form: the icons of the topmost nodes, each of which shows its branch beside it. */
export const treeListFloating = {
  updateMicro(this: TreeList, micro: boolean): void {
    if (!micro) {
      this.unfloatAll();
    }
    this.element.toggleCls(this.microCls, micro);
  },

  onToolStripMouseOver(this: TreeList, event: DovaEvent): void {
    const item = this.getItemAt(event);
    // A finger is over a tool only as it clicks, which would close the item again.
    if (item && event.pointerType !== 'touch') {
      this.floatItem(item, true);
    }
  },

  onToolStripClick(this: TreeList, event: DovaEvent): void {
    const item = this.getItemAt(event);
    if (item && item === this.activeFloater) {
      this.unfloatAll();
    } else if (item) {
      this.floatItem(item, false);
    }
  },

  floatItem(this: TreeList, item: AbstractTreeItem, byHover: boolean): void {
    if (item.getFloated()) {
      return;
    }
    this.unfloatAll();
    this.activeFloater = item;
    this.floatedByHover = byHover;
    item.setFloated(true);
    if (byHover) {
      const elements = [item.getToolElement() as DovaElement, (item.floater ?? item).el as DovaElement];
      [this.toolMouseListeners, this.floaterMouseListeners] = elements.map((element) => ({
        element,
        listeners: element.monitorMouseLeave(leaveDelay, this.checkForMouseLeave, this),
      }));
    } else {
      GlobalEvents.on('mousedown', this.checkForOutsideClick, this);
    }
  },

  /** What an item is shown in while it floats. */
  createFloater(this: TreeList, item: AbstractTreeItem): Container {
    const ui = this.getUi();
    const tool = item.getToolElement() as DovaElement;
    const looks = [this.expanderFirstCls, this.expanderOnlyCls].filter((cls) => this.element.hasCls(cls));
    const { expandedWidth } = this;
    const { left, right } = tool.getRegion();
    const floater = new Container({
      renderTo: document.body,
      floating: true,
      shadow: false,
      ownerCmp: this,
      cls: [
        'w-treelist',
        'w-unselectable',
        ui ? `${this.uiPrefix}${ui}` : '',
        'w-treelist-floater',
        ...looks,
      ].join(' '),
      // As wide as the list was, wider for long texts, and never over the tools.
      minWidth: expandedWidth ? expandedWidth - tool.getWidth() : null,
      maxWidth: Math.max(left, getDoc().getViewRegion().right - right),
    });
    floater.add(item);
    floater.show();
    floater.el.on('click', this.onClick, this);
    floater.alignTo(tool, 'tr?');
    return floater;
  },

  /** The pointer has left the tool or the floating item for a while. */
  checkForMouseLeave(this: TreeList, event: DovaEvent): void {
    const { activeFloater } = this;
    const target = event.relatedTarget;
    const isInside =
      !!activeFloater &&
      (getDom(activeFloater.getToolElement()).contains(target) || activeFloater.element.dom.contains(target));
    if (!isInside) {
      this.unfloatAll();
    }
  },

  checkForOutsideClick(this: TreeList, event: DovaEvent): void {
    const { activeFloater } = this;
    // A press on the tool is followed by a click, which closes the item.
    const insides = activeFloater
      ? [activeFloater.element, activeFloater.getToolElement() as DovaElement]
      : [];
    if (!insides.some((element) => element.dom.contains(event.target))) {
      this.unfloatAll();
    }
  },

  unfloatAll(this: TreeList): void {
    const { activeFloater, toolMouseListeners, floaterMouseListeners } = this;
    if (!activeFloater) {
      return;
    }
    this.activeFloater = null;
    for (const monitor of [toolMouseListeners, floaterMouseListeners]) {
      // What waits for its time must not close the next one.
      monitor?.listeners.mouseenter?.();
      monitor?.element.un(monitor.listeners);
    }
    this.toolMouseListeners = null;
    this.floaterMouseListeners = null;
    GlobalEvents.un('mousedown', this.checkForOutsideClick, this);
    activeFloater.setFloated(false);
  },
};
