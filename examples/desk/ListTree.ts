import {
  type AbstractTreeItem,
  define,
  Format,
  KeyNav,
  StringUtil,
  TreeItem,
  TreeList,
  type TreeListOptions,
  type TreeNode,
} from '../../src';

/** A list with the number of its orders. */
export class ListItem extends TreeItem {
  static {
    define(this, 'Desk.ListItem', { wtype: 'listtreeitem', textProperty: '' });
  }

  override construct(config?: object): void {
    super.construct(config);
    this.element.dom.role = 'treeitem';
    this.itemContainer.dom.role = 'group';
  }

  override doNodeUpdate(node: TreeNode): void {
    super.doNodeUpdate(node);
    const { name, count } = node.data;
    const number = count == null ? '' : `<span class="desk-count">${Format.number(count, '0,000')}</span>`;
    this.setText(number + StringUtil.htmlEncode(name));
    this.tellState();
  }

  override updateExpanded(): void {
    super.updateExpanded();
    this.tellState();
  }

  override updateSelected(selected: boolean): void {
    super.updateSelected(selected);
    this.tellState();
  }

  private tellState(): void {
    const { dom } = this.element;
    dom.ariaExpanded = this.getExpandable() ? String(this.getExpanded()) : null;
    dom.ariaSelected = String(this.getSelected());
  }
}

/** Tree lists are for the pointer. This one is for the keyboard as well: arrows lead through it, Enter chooses. */
export class ListTree extends TreeList {
  static {
    define(this, 'Desk.ListTree', { wtype: 'listtree', config: { defaults: { wtype: 'listtreeitem' } } });
  }

  declare private keys: KeyNav;

  override construct(config?: object): void {
    super.construct(config);
    const { element } = this;
    Object.assign(element.dom, { role: 'tree', tabIndex: 0, ariaLabel: 'Lists' });
    element.on({ focus: () => this.move(0), blur: () => this.setOverItem(null) });
    this.keys = new KeyNav(element, {
      defaultEventAction: 'stopEvent',
      up: () => this.move(-1),
      down: () => this.move(1),
      left: () => this.getOverItem()?.collapse(),
      right: () => this.getOverItem()?.expand(),
      enter: () => this.setSelection(this.getOverItem()?.getNode()),
    });
  }

  override createRootItem(root: TreeNode): void {
    super.createRootItem(root);
    (this.rootItem as AbstractTreeItem).element.dom.role = 'none';
  }

  /** Goes on from the marked item, or from the selected one, over those that can be seen. */
  private move(step: number): void {
    const { element } = this;
    const items: HTMLElement[] = [...element.dom.querySelectorAll('[role=treeitem]')];
    const shown = items.filter(({ offsetParent }) => offsetParent);
    const item = this.getOverItem() ?? this.getItem(this.getSelection());
    const next = shown[Math.max(0, shown.indexOf(item?.element.dom as HTMLElement)) + step];
    if (next) {
      this.setOverItem(this.itemMap?.[next.dataset['recordid'] as string] ?? null);
      element.dom.setAttribute('aria-activedescendant', next.id);
      next.scrollIntoView({ block: 'nearest' });
    }
  }

  override destroy(): void {
    this.keys.destroy();
    super.destroy();
  }
}

declare module '../../src/component/widgets' {
  interface Widgets {
    listtree: { type: ListTree; options: TreeListOptions };
  }
}
