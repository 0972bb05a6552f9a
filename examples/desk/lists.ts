import {
  type ConfigOf,
  define,
  KeyNav,
  TreeItem,
  TreeList,
  type TreeListOptions,
  type TreeNode,
  TreeStore,
} from '../../src';
import { carriers, customers, daysFromToday, warehouses } from './samples';

interface List {
  name: string;
  /** What the orders of the list have in common. */
  filters?: object[];
  iconCls?: string;
  expanded?: boolean;
  leaf?: boolean;
  selectable?: boolean;
  children?: List[];
}

const list = (name: string, property?: string, value?: unknown, operator = '='): List => ({
  name,
  leaf: true,
  filters: property ? [{ property, operator, value }] : [],
});

const branch = (name: string, iconCls: string, children: List[], expanded = false): List => ({
  name,
  iconCls,
  children,
  expanded,
  selectable: false,
});

const all: List[] = [
  branch(
    'Orders',
    'w-icon-document',
    [
      list('All orders'),
      list('New', 'state', 'New'),
      list('In the warehouse', 'state', ['Picking', 'Packed', 'Waiting'], 'in'),
      list('Sent today', 'sent', daysFromToday(0), '>='),
    ],
    true,
  ),
  branch(
    'Customers',
    'w-icon-user',
    customers.map(({ customer }) => list(customer, 'customer', customer)),
  ),
  branch(
    'Carriers',
    'w-icon-truck',
    carriers.map((name) => list(name, 'carrier', name)),
  ),
  branch(
    'Warehouses',
    'w-icon-box',
    warehouses.map((name) => list(name, 'warehouse', name)),
    true,
  ),
];

/** All lists of orders, as a tree. */
export const lists = new TreeStore({ fields: ['name', 'count'], root: { expanded: true, children: all } });

/** A list with the number of its orders. */
export class ListItem extends TreeItem {
  static {
    define(this, 'Desk.ListItem', { wtype: 'desklistitem', textProperty: '' });
  }

  override construct(config?: object): void {
    super.construct(config);
    this.element.dom.role = 'treeitem';
    this.itemContainer.dom.role = 'group';
  }

  override doNodeUpdate(node: TreeNode): void {
    super.doNodeUpdate(node);
    const { name, count } = node.data;
    this.setText(
      count == null ? name : `<span class="desk-count">${count.toLocaleString('en')}</span>${name}`,
    );
  }
}

/** Tree lists are for the pointer. This one is for the keyboard as well: arrows lead through it, Enter chooses. */
export class Lists extends TreeList {
  static {
    define(this, 'Desk.Lists', { wtype: 'desklists', config: { defaults: { wtype: 'desklistitem' } } });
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
    desklists: { type: Lists; options: TreeListOptions };
  }
}

/** The lists to choose from. */
export const listPanel: ConfigOf<'panel'> = {
  wtype: 'panel',
  reference: 'lists',
  title: 'Lists',
  ui: 'light',
  scrollable: 'y',
  items: [
    {
      wtype: 'desklists',
      store: lists,
      bind: { selection: '{list}' },
      listeners: { selectionchange: 'showList' },
    },
  ],
};
