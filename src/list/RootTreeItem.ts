import { define } from '../core/class/define';
import type { TreeNode } from '../data/tree/types';
import { AbstractTreeItem } from './AbstractTreeItem';

/** The item of the root node, of which only those below it can be seen. */
export class RootTreeItem extends AbstractTreeItem {
  static {
    define(this, 'Dova.list.RootTreeItem', {
      isRootListItem: true,
      element: { reference: 'element', tag: 'ul', cls: 'w-treelist-root-container' },
    });
  }

  /** Items on the top level have a tool each, in the same order. */
  override insertItem(item: AbstractTreeItem, before?: AbstractTreeItem | null): void {
    const node = item.getNode() as TreeNode;
    const tool = item.getToolElement();
    this.element.dom.insertBefore(item.getPlace(), before?.getPlace() ?? null);
    if (tool) {
      tool.isTool = true;
      tool.dom.setAttribute('data-recordId', node.internalId);
      this.getOwner()?.toolsElement.dom.insertBefore(tool.dom, before?.getToolElement()?.dom ?? null);
    }
  }

  override removeItem(item: AbstractTreeItem): void {
    item.getPlace().remove();
    item.getToolElement()?.dom.remove();
  }
}
