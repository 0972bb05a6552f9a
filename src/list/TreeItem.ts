/*
 * Draws one tree node as a list element with its own row, a nested list for the items below and a
 * tool that is kept apart from both. Setters end in update hooks that mostly switch style classes,
 * while expanding and collapsing come in from the list as node events, set the state, tell
 * listeners and then animate the nested list or lay out at once. While an item floats, a
 * placeholder holds its position, so code that places items goes by `getPlace()` and not by the
 * element.
 */
import { define } from '../core/class/define';
import type { TreeNode } from '../data/tree/types';
import type { DovaElement } from '../dom/DovaElement';
import { removeNode } from '../dom/lookups';
import { markNode } from '../dom/nodeClasses';
import type { DovaEvent } from '../event/DovaEvent';
import type { Anim } from '../fx/Anim';
import { AbstractTreeItem, type TreeItemOptions } from './AbstractTreeItem';
import type { TreeList } from './TreeList';

/**
 * Typed by merging with the class, which has no bodies for these; they belong to the config
 * entries of the same names.
 */
export interface TreeItem {
  getRowCls(): string | null;
  setRowCls(cls: string | null): this;
  getRowClsProperty(): string;
}

/** One line of a tree list, with the lines below it. */
export class TreeItem extends AbstractTreeItem {
  static {
    define(this, 'Dova.list.TreeItem', {
      wtype: 'treelistitem',
      config: { rowCls: null, rowClsProperty: 'rowCls' },
      element: {
        reference: 'element',
        tag: 'li',
        cls: 'w-treelist-item',
        children: [
          {
            reference: 'rowElement',
            cls: 'w-treelist-row',
            children: [
              {
                reference: 'wrapElement',
                cls: 'w-treelist-item-wrap',
                children: [
                  { reference: 'iconElement', cls: 'w-treelist-item-icon' },
                  { reference: 'textElement', cls: 'w-treelist-item-text' },
                  { reference: 'expanderElement', cls: 'w-treelist-item-expander' },
                ],
              },
            ],
          },
          { reference: 'itemContainer', tag: 'ul', cls: 'w-treelist-container' },
          { reference: 'toolElement', cls: 'w-treelist-item-tool' },
        ],
      },
    });
  }

  declare rowElement: DovaElement;
  declare wrapElement: DovaElement;
  declare iconElement: DovaElement;
  declare textElement: DovaElement;
  declare expanderElement: DovaElement;
  declare itemContainer: DovaElement;
  declare toolElement: DovaElement;

  /** Running animations. */
  declare expanding?: Anim | null;
  declare collapsing?: Anim | null;
  /** Keeps the item's place while it floats. */
  declare placeholder?: HTMLElement | null;
  /** Whether the item was open before it was floated. */
  declare private wasExpanded?: boolean;
  /**
   * True only while `unfloat()` collapses the node, so that `nodeCollapse()` skips its animation.
   */
  declare private preventAnimation?: boolean;

  /**
   * The tool leaves the item's element here, before the parent inserts the item. The root item
   * then puts the tools of the top level into the list's tool strip; deeper ones stay out of the
   * document but still get their classes.
   */
  override construct(config?: any): void {
    super.construct(config);
    this.partNodes.toolElement?.remove();
  }

  // ---- What it shows

  override updateNode(node: TreeNode | null): void {
    if (node) {
      this.setDepth(node.getDepth(), this.getIndent());
    }
    super.updateNode(node);
  }

  /**
   * During configuration the node may not be there yet, and `updateNode()` applies the indent
   * itself. Later changes go on to the items below, level by level.
   */
  override updateIndent(indent: number | null): void {
    const node = this.isConfiguring ? null : this.getNode();
    if (node) {
      this.setDepth(node.getDepth(), indent);
      super.updateIndent(indent);
    }
  }

  override refreshDepth(): void {
    this.setDepth((this.getNode() as TreeNode).getDepth(), this.getIndent());
    super.refreshDepth();
  }

  /**
   * The top level has depth 1 and no margin. With an indent of 22, depth 3 gives (3 - 1) * 22 =
   * 44px. A result of 0, as with a null indent, clears the inline margin.
   */
  private setDepth(depth: number, indent: number | null): void {
    const margin = (depth - 1) * (indent ?? 0);
    (this.partNodes.wrapElement as HTMLElement).style.marginLeft = margin ? `${margin}px` : '';
  }

  override doNodeUpdate(node: TreeNode): void {
    super.doNodeUpdate(node);
    const rowClsProperty = this.getRowClsProperty();
    if (rowClsProperty) {
      this.setRowCls(node.data[rowClsProperty]);
    }
  }

  updateText(text: string | null): void {
    const node = this.partNodes.textElement as HTMLElement;
    // Reading markup takes its time.
    node[/[<&]/.test(String(text)) ? 'innerHTML' : 'textContent'] = text ?? '';
  }

  /**
   * A class name marks the item as having an icon, null hides the icon, and '' sets neither mark.
   */
  updateIconCls(iconCls: string | null, old?: string | null): void {
    this.replaceIn(['iconElement', 'toolElement'], iconCls, old);
    this.mark('w-treelist-item-with-icon', !!iconCls);
    this.mark('w-treelist-item-hide-icon', iconCls === null);
  }

  updateRowCls(rowCls: string | null, old?: string | null): void {
    this.replaceIn(['rowElement'], rowCls, old);
  }

  private replaceIn(parts: readonly string[], cls?: string | null, old?: string | null): void {
    for (const part of parts) {
      const node = this.partNodes[part] as HTMLElement;
      // The old class goes first, so that one named by both old and new is still there at the end.
      markNode(node, old ?? '', false);
      markNode(node, cls ?? '', true);
    }
  }

  updateLeaf(leaf: boolean): void {
    this.mark('w-treelist-item-leaf', leaf);
  }

  updateLoading(loading: boolean): void {
    this.mark('w-treelist-item-loading', loading);
  }

  updateExpandable(): void {
    this.syncExpandCls();
  }

  updateExpanded(): void {
    this.syncExpandCls();
  }

  /**
   * Depends on both values, so either setter has to call it. An item that can't expand is marked
   * neither expanded nor collapsed, whatever its state.
   */
  private syncExpandCls(): void {
    const [isExpandable, isExpanded] = [this.getExpandable(), this.getExpanded()];
    this.mark('w-treelist-item-expandable', isExpandable);
    this.mark('w-treelist-item-expanded', isExpandable && isExpanded);
    this.mark('w-treelist-item-collapsed', isExpandable && !isExpanded);
  }

  private mark(cls: string, on: boolean): void {
    markNode(this.element.dom, cls, on);
  }

  /**
   * 1 marks the item alone, 2 its row as well; 0 and null take both marks away.
   */
  updateOver(over: number | null): void {
    this.mark('w-treelist-item-over', !!over);
    markNode(this.partNodes.rowElement as HTMLElement, 'w-treelist-row-over', over === 2);
  }

  override updateSelected(selected: boolean): void {
    super.updateSelected(selected);
    this.mark('w-treelist-item-selected', selected);
    this.markTool();
  }

  updateSelectedParent(selected: boolean): void {
    this.mark('w-treelist-item-selected-parent', selected);
    this.markTool();
  }

  /** Where only tools are shown, one stands for all that is below. */
  private markTool(): void {
    // Both flags are read each time, so clearing one keeps the mark while the other still holds.
    const isSelected = this.getSelected() || this.getSelectedParent();
    markNode(this.partNodes.toolElement as HTMLElement, 'w-treelist-item-selected', isSelected);
  }

  // ---- Items below

  override getPlace(): HTMLElement {
    // A floating item's element is inside the floater, where siblings can't be placed next to it.
    return this.placeholder ?? super.getPlace();
  }

  override getToolElement(): DovaElement {
    return this.toolElement;
  }

  override insertItem(item: AbstractTreeItem, before?: AbstractTreeItem | null): void {
    (this.partNodes.itemContainer as HTMLElement).insertBefore(item.getPlace(), before?.getPlace() ?? null);
  }

  override removeItem(item: AbstractTreeItem): void {
    item.getPlace().remove();
  }

  // ---- Opening

  override nodeExpand(node: TreeNode): void {
    const owner = this.getOwner() as TreeList;
    // Both animations work on the height of the same container, so the opposite one has to finish
    // first.
    this.stopAnimation(this.collapsing);
    super.nodeExpand(node);
    owner.fireEvent('itemexpand', owner, this);
    // A listener may have destroyed the item, which also clears its owner; hence the local
    // `owner`.
    if (this.destroyed) {
      return;
    }
    // Measured after the state is set, as an element that isn't displayed has height 0. No items,
    // no animation or a floating item all lead straight to the layout.
    const height = this.getFloated() || !owner.getAnimation() ? 0 : this.measureItems();
    if (height) {
      this.expanding = this.runAnimation({ from: { height: 0 }, to: { height } }, () => {
        this.expanding = null;
        owner.updateLayout();
      });
    } else {
      owner.updateLayout();
    }
  }

  override nodeCollapse(node: TreeNode, collapsingForExpand?: boolean): void {
    const owner = this.getOwner() as TreeList;
    this.stopAnimation(this.expanding);
    // Measured before the state changes, while the items still take up room.
    const height = this.preventAnimation || !owner.getAnimation() ? 0 : this.measureItems();
    super.nodeCollapse(node, collapsingForExpand);
    owner.fireEvent('itemcollapse', owner, this);
    if (this.destroyed) {
      return;
    }
    // The layout that follows the other one's expanding is enough.
    const finish = () => collapsingForExpand || owner.updateLayout();
    if (height) {
      // The collapsed class is already set, so an inline display keeps the items visible while
      // they shrink. `runAnimation()` clears it at the end.
      this.itemContainer.setStyle('display', 'block');
      this.collapsing = this.runAnimation({ from: { height }, to: { height: 0 } }, () => {
        this.collapsing = null;
        finish();
      });
    } else {
      finish();
    }
  }

  private measureItems(): number {
    return (this.partNodes.itemContainer as HTMLElement).offsetHeight;
  }

  /** Animates the items below, and hands their size back to the document at the end. */
  runAnimation(config: object, done?: () => void): Anim | undefined {
    // `destroy()` ends animations after the item is gone, and then nothing here may be touched.
    const afteranimate = () => {
      if (!this.destroyed) {
        this.itemContainer.setStyle({ display: '', height: '' });
        done?.();
      }
    };
    // The listeners come last, so that the list's animation options can't replace them.
    return this.itemContainer.addAnimation({
      ...config,
      ...(this.getOwner()?.getAnimation() || {}),
      listeners: { afteranimate },
    });
  }

  stopAnimation(animation?: Anim | null): void {
    animation?.jumpToEnd();
  }

  // ---- Beside its tool

  override updateFloated(floated: boolean | null): void {
    if (floated) {
      this.float();
    } else if (this.placeholder) {
      this.unfloat();
    }
    super.updateFloated(floated);
    this.mark('w-treelist-item-floated', !!floated);
  }

  private float(): void {
    const { dom } = this.element;
    // A shallow copy keeps classes and `data-recordId`, so the list still finds this item from it.
    // The id must differ, and the component id must not appear twice.
    const placeholder = dom.cloneNode(false) as HTMLElement;
    placeholder.id += '-placeholder';
    placeholder.removeAttribute('data-componentid');
    dom.before(placeholder);
    this.placeholder = placeholder;
    // Read before the item is opened. Only the item opens here; its node keeps its own state.
    this.wasExpanded = this.getExpanded();
    this.setExpanded(true);
    this.floater = this.getOwner()?.createFloater(this);
  }

  private unfloat(): void {
    const { floater, placeholder, wasExpanded } = this;
    const node = this.getNode();
    this.placeholder = null;
    this.floater = null;
    this.setExpanded(!!wasExpanded);
    // The node was opened while the item floated, though the item was closed before. Collapsing it
    // brings the two in line again.
    if (!wasExpanded && node?.isExpanded()) {
      this.preventAnimation = true;
      try {
        node.collapse();
      } finally {
        this.preventAnimation = false;
      }
    }
    // The item leaves the floater and takes its place back before the floater is destroyed.
    floater?.remove(this, false);
    placeholder?.replaceWith(this.element.dom);
    floater?.destroy();
  }

  // ---- Clicks

  override isToggleEvent({ target }: DovaEvent): boolean {
    const { expanderElement, itemContainer } = this.partNodes as Record<string, HTMLElement>;
    // With `expanderOnly` the target must be the expander itself. Otherwise anything outside the
    // nested list counts, the tool included.
    return this.getOwner()?.getExpanderOnly() ? target === expanderElement : !itemContainer?.contains(target);
  }

  override isSelectionEvent(event: DovaEvent): boolean {
    const owner = this.getOwner() as TreeList;
    // Only a toggling click under `expanderOnly` can fail to select, and does so unless
    // `selectOnExpander` is set. Without `expanderOnly`, a click on the row both toggles and
    // selects.
    return !this.isToggleEvent(event) || !owner.getExpanderOnly() || owner.getSelectOnExpander();
  }

  override destroy(): void {
    if (!this.destroyed && !this.destroying) {
      // Taken beforehand, because the fields are cleared and the animations end only after the
      // item is destroyed.
      const { expanding, collapsing, partNodes } = this;
      this.expanding = null;
      this.collapsing = null;
      super.destroy();
      expanding?.end();
      collapsing?.end();
      // The tool stands elsewhere.
      removeNode(partNodes.toolElement);
    }
  }
}

/**
 * For type checks only. The list's `defaults` name this `wtype`, so its items are of this class
 * unless told otherwise.
 */
declare module '../component/widgets' {
  interface Widgets {
    treelistitem: { type: TreeItem; options: TreeItemOptions };
  }
}
