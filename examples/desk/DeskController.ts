import {
  Dova,
  type DovaEvent,
  define,
  getWin,
  type Panel,
  type Toast,
  type TreeNode,
  ViewController,
} from '../../src';
import { remove, save, tellTrouble, undo } from './changes';
import { lists } from './lists';
import { notArrived, notFound, nothing } from './notices';
import type { OrderForm } from './OrderForm';
import { customers, daysFromToday } from './samples';
import { getAllOrders, getChangedOrders, type Line, lines, Order, orders, toTest } from './stores';
import { askForChanges, askForSplit, showKeys } from './windows';

/** What happens at the desk. Buttons, menus and keys name its methods. */
export class DeskController extends ViewController {
  static {
    define(this, 'Desk.Controller', { alias: 'controller.desk' });
  }

  /** What was told of changes that the server hasn't taken. */
  declare private unsaved?: Toast;

  override init(view: any): void {
    view.mon(orders, 'load', this.onLoad, this);
    view.mon(orders, 'update', this.onOrderUpdate, this, { delay: 1 });
    view.mon(orders, 'remove', this.onOrdersRemove, this);
    view.mon(orders, 'filterchange', this.onFilterChange, this);
    view.mon(orders, { datachanged: this.count, update: this.count, scope: this, buffer: 50 });
    view.mon(lines, 'load', this.onLinesLoad, this);
    view.mon(getWin(), 'beforeunload', this.onBeforeUnload, this);
    this.getViewModel().set('list', lists.findNode('name', 'In the warehouse'));
    orders.load();
  }

  private getForm(): OrderForm {
    return this.lookup('form');
  }

  private getOrder(): Order | null {
    return this.getForm().getOrder();
  }

  /** On a narrow page there is room for one region beside the orders. */
  onOpenAside(opened: Panel): void {
    for (const region of window.innerWidth < 700 ? opened.ownerCt.query('> panel[collapsible]') : []) {
      if (region !== opened && !region.collapsed) {
        region.collapse();
      }
    }
  }

  /** Who is typing in a region keeps it, though the page has got narrower. */
  onCloseAside(panel: Panel): boolean {
    const active = document.activeElement;
    return !(active?.matches('input, textarea') && panel.el.dom.contains(active));
  }

  // ---- The list

  /** Another list has been chosen, or something is sought in it. */
  showList(): void {
    const text: string = this.lookup('search').getValue().toLowerCase();
    const isListed = toTest(this.getViewModel().get('list').data.filters);
    const isSought = ({ data }: Order) => `${data['customer']} ${data['city']}`.toLowerCase().includes(text);
    orders.addFilter({ id: 'list', filterFn: (order: Order) => isListed(order) && isSought(order) });
    this.lookup('lists').slideOutFloatedPanel();
  }

  /** Besides that of the list there are those of the columns. */
  onFilterChange(): void {
    const isNarrowed = !!this.lookup('search').getValue() || orders.getFilters().length > 1;
    this.showNotice(isNarrowed ? notFound : nothing);
  }

  private showNotice(notice: string): void {
    this.lookup('grid').setEmptyText(notice);
    this.lookup('board').setEmptyText(`<div class="w-grid-empty">${notice}</div>`);
  }

  onLoad(_store: unknown, _records: unknown, isDone: boolean): void {
    if (!isDone) {
      this.showNotice(notArrived);
      orders.loadData([]);
    } else {
      this.showList();
    }
    this.show(orders.getById(this.getOrder()?.id) ?? this.lookup('grid').getView().dataSource.getAt(0));
  }

  onLinesLoad(_store: unknown, _lines: unknown, isDone: boolean): void {
    this.lookup('lines').setEmptyText(isDone ? 'There are no lines.' : 'The lines did not arrive.');
    if (!isDone) {
      // Better none than those of another order
      lines.loadData([]);
    }
  }

  /** Says how many orders there are in the lists, and how many have changes. */
  private count(): void {
    const all = getAllOrders();
    lists.getRoot()?.cascade((node: TreeNode) => {
      if (node.isLeaf()) {
        node.set('count', all.filter(toTest(node.data['filters'])).length, { commit: true });
      }
    });
    const changes = getChangedOrders().length;
    this.getViewModel().set({
      changes,
      saveText: changes > 1 ? `Save ${changes} orders` : 'Save',
    });
  }

  /** The address comes with the customer. */
  onOrderUpdate(_store: unknown, order: Order, action: string, names: string[] | null): void {
    const known = customers.find(({ customer }) => customer === order.get('customer'));
    if (action === 'edit' && names?.join() === 'customer' && known) {
      order.set(known);
      // It has gone to another group.
      this.lookup('grid').ensureVisible(order);
    }
  }

  /** The open order may have been deleted. What follows it takes its place. */
  onOrdersRemove(_store: unknown, removed: Order[], index: number): void {
    const order = this.getOrder();
    if (order && removed.includes(order) && !orders.getAll().contains(order)) {
      this.show(orders.getAt(index) ?? orders.last());
    }
  }

  onSelectionChange(_source: unknown, chosen: Order[]): void {
    const order = chosen.at(-1);
    if (order && order !== this.getOrder()) {
      this.open(order);
    }
  }

  /** Shows an order beside the list, if what was typed for the one before is all right. */
  private open(order: Order): boolean {
    const mayLeave = this.getForm().hasPassedOn();
    this.show(mayLeave ? order : this.getOrder());
    return mayLeave;
  }

  private show(order: Order | null | undefined): void {
    if (order !== this.getOrder()) {
      this.getForm().open(order ?? null);
      lines.setFilters({ property: 'order', operator: '=', value: order?.id ?? null });
    }
    this.select(order ?? null);
  }

  /** List and board each have a selection of their own, and one may have others beside the open order. */
  private select(order: Order | null): void {
    for (const view of [this.lookup('grid'), this.lookup('board')]) {
      const model = view.getSelectionModel();
      if (!order || !orders.contains(order)) {
        model.deselectAll();
      } else if (!model.isSelected(order)) {
        model.select(order);
      }
    }
  }

  async onRefresh(): Promise<void> {
    const changed = getChangedOrders();
    const answer = changed.length ? await askForChanges(changed.length) : 'no';
    if (answer === 'no' || (answer === 'yes' && (await this.onSave()))) {
      orders.reload();
    }
  }

  onSearch(): void {
    const search = this.lookup('search');
    if (search.isVisible()) {
      search.focus(true);
    } else {
      // Where the tool bar has no room for it, its menu has.
      const { menuTrigger } = search.ownerLayout.overflowHandler;
      menuTrigger.showMenu();
      menuTrigger.menu.down('textfield').focus(true);
    }
  }

  onClearSearch(): void {
    this.lookup('grid').clearFilters();
    this.lookup('search').setValue('');
    this.onSearch();
  }

  /** The buttons that stand where no orders are say by their value what they do. */
  onHelp(_event: unknown, button: HTMLButtonElement): void {
    this[button.value as 'onAdd' | 'onClearSearch' | 'onRefresh']();
  }

  onViewChange(_button: unknown, view: string): void {
    this.lookup('list').getLayout().setActiveItem(view);
  }

  onContextMenu(view: any, order: Order, _row: unknown, _index: number, event: DovaEvent): void {
    const model = view.getSelectionModel();
    event.preventDefault();
    if (!model.isSelected(order)) {
      model.select(order);
    }
    // Unless something has to be put right first
    if (model.isSelected(order)) {
      this.lookup('orderMenu').showAt(event.getXY());
    }
  }

  /** Leaves the list alone on the screen, or brings the rest back. */
  onMaximize(): void {
    const others = ['lists', 'lines', 'form'].map((name) => this.lookup(name));
    const isAlone = others.every((each) => each.getCollapsed());
    for (const each of others) {
      each.setCollapsed(!isAlone);
    }
  }

  /** Closes all groups, or opens them again. */
  onFold(): void {
    const groups = this.lookup('grid').getView().findFeature('groupingsummary');
    groups[groups.isAllCollapsed() ? 'expandAll' : 'collapseAll']();
  }

  // ---- The open order

  onEdit(): void {
    this.getForm().expand();
    this.getForm().down('field').focus(true);
  }

  onBackToList(): void {
    this.lookup('list').getLayout().getActiveItem().focus();
  }

  /** Adds an order, and shows a list that it is in. */
  private add(data: object): void {
    const [order] = orders.add(new Order({ ...data, due: daysFromToday(3) })) as [Order];
    if (!orders.contains(order)) {
      this.onClearSearch();
      this.getViewModel().set('list', lists.findNode('name', 'New'));
    }
    if (this.open(order)) {
      this.lookup('grid').ensureVisible(order);
      this.onEdit();
    }
  }

  onAdd(): void {
    this.add({});
  }

  /** Another order of the same customer. */
  onCopy(): void {
    const { customer, city, email, kind, several, call, carrier, note } = this.getOrder()?.data ?? {};
    this.add({ customer, city, email, kind, several, call, carrier, note });
  }

  /** Saves all changes. Answers whether that was possible. */
  async onSave(): Promise<boolean> {
    const form = this.getForm();
    const order = this.getOrder();
    this.lookup('grid').editingPlugin.completeEdit();
    this.getViewModel().notify();
    if (!form.getForm().isValid()) {
      form.focusError();
      return false;
    }
    if (order) {
      // Fields wait a moment for more to be typed before they pass it on.
      form.getForm().updateRecord(order);
    }
    const changed = getChangedOrders();
    const unfinished = changed.find((each) => !each.isComplete());
    if (unfinished) {
      this.show(unfinished);
      form.getForm().isValid();
      form.focusError();
      return false;
    }
    this.unsaved?.close();
    const saving = save(changed);
    form.refresh();
    const left = await saving;
    if (!form.destroyed && changed.includes(this.getOrder() as Order)) {
      form.refresh();
    }
    if (left.length) {
      const [first] = left;
      this.unsaved = tellTrouble(
        `${left.length > 1 ? `${left.length} orders are` : `${first?.getName()} is`} not saved.`,
        {
          text: 'Try again',
          go: () => this.onSave(),
        },
      );
    }
    return !left.length;
  }

  onUndo(): void {
    undo();
  }

  /** Gives the open order the values back that it was saved with. */
  onDiscard(): void {
    const order = this.getOrder();
    if (order?.phantom) {
      remove([order]);
    } else {
      order?.reject();
      this.getForm().refresh();
    }
  }

  /** Deletes what is chosen in the list or on the board, whichever people see. */
  onDelete(): void {
    const chosen: Order[] = this.lookup('list').getLayout().getActiveItem().getSelection();
    if (!chosen.length) {
      return;
    }
    const what = chosen.length > 1 ? `${chosen.length} orders` : (chosen[0] as Order).getName().toLowerCase();
    Dova.Msg.show({
      title: `Delete ${what}?`,
      message: 'The warehouse stops picking at once.',
      icon: Dova.Msg.WARNING,
      buttons: { yes: 'Delete', no: 'Keep' },
      callback: (button) => button === 'yes' && remove(chosen),
    });
  }

  onBeforeUnload(event: DovaEvent): void {
    if (getChangedOrders().length) {
      event.preventDefault();
    }
  }

  // ---- Beside it

  onCustomer(): void {
    const card = this.lookup('customer');
    card.setVisible(!card.isVisible());
  }

  onCustomerOrders(): void {
    const list = lists.findNode('name', this.getOrder()?.get('customer'));
    if (list) {
      this.getViewModel().set('list', list);
    }
  }

  onSplit(...given: [view: any, row: number, column: number, item: any, event: any, line: Line]): void {
    const line = given[5];
    askForSplit(line, (today) => {
      line.set({ today });
      lines.sync({
        callback: (_operations, isSaved) => {
          if (!isSaved) {
            line.reject();
            tellTrouble('The delivery is not split.', {
              text: 'Try again',
              go: () => this.onSplit(...given),
            });
          }
        },
      });
    });
  }

  onKeys(): void {
    showKeys();
  }
}
