import {
  type BasicForm,
  Dova,
  type DovaEvent,
  define,
  getWin,
  type Model,
  type TreeNode,
  ViewController,
} from '../../src';
import { remove, save, tellTrouble, undo } from './changes';
import { lists } from './lists';
import { notArrived, notFound, nothing } from './notices';
import { daysFromToday } from './samples';
import { countOrders, type Line, lines, Order, orders } from './stores';
import { askForSplit, showKeys } from './windows';

/** What happens at the desk. */
export class DeskController extends ViewController {
  static {
    define(this, 'Desk.Controller', { alias: 'controller.desk' });
  }

  override init(view: any): void {
    view.mon(orders, 'load', this.onLoad, this);
    view.mon(getWin(), 'beforeunload', this.onBeforeUnload, this);
    this.getViewModel().set('list', lists.findNode('name', 'In the warehouse'));
  }

  // ---- The list

  /** Another list has been chosen, or something is sought in it. */
  showList(): void {
    const text = this.lookup('search').getValue();
    const search = text ? [{ property: 'search', value: text, anyMatch: true }] : [];
    orders.setFilters([...this.getViewModel().get('list').data.filters, ...search]);
    this.lookup('lists').slideOutFloatedPanel();
  }

  onClearSearch(): void {
    this.lookup('search').setValue('').focus();
  }

  onRefresh(): void {
    orders.reload();
  }

  onLoad(_store: unknown, _records: unknown, isDone: boolean): void {
    const isSearch = !!this.lookup('search').getValue();
    this.lookup('grid').setEmptyText(!isDone ? notArrived : isSearch ? notFound : nothing);
    if (!isDone) {
      // Other orders than the title says would be worse than none.
      orders.loadRecords([]);
      this.lookup('pages').updateBarInfo();
      return;
    }
    lists.getRoot()?.cascade((node: TreeNode) => {
      if (node.isLeaf()) {
        node.set('count', countOrders(node.data['filters']), { commit: true });
      }
    });
    const order = this.getOrder();
    if (!order) {
      this.select(orders.first());
    } else if (!this.hasChanges()) {
      this.show(orders.getById(order.id) ?? order);
    }
  }

  /** The buttons that stand where no orders are say by their value what they do. */
  onHelp(_event: unknown, button: HTMLButtonElement): void {
    this[button.value as 'onAdd' | 'onClearSearch' | 'onRefresh']();
  }

  onViewChange(_button: unknown, view: string): void {
    this.lookup('list').getLayout().setActiveItem(view);
  }

  // ---- The open order

  private getOrder(): Order | null {
    return this.getViewModel().get('order');
  }

  private getForm(): BasicForm {
    return this.lookup('form').getForm();
  }

  private hasChanges(): boolean {
    const order = this.getOrder();
    return !!order && !order.isSending && (order.dirty || this.getForm().isDirty());
  }

  onSelectionChange(_source: unknown, chosen: Order[]): void {
    const order = chosen.at(-1);
    if (order && order.id !== this.getOrder()?.id) {
      this.open(order);
    }
  }

  /** Shows an order once the one before it is saved, or its changes may go. */
  async open(order: Order): Promise<void> {
    if (!this.hasChanges() || (await this.askForChanges())) {
      this.show(order);
    } else {
      this.select(this.getOrder());
    }
  }

  private askForChanges(): Promise<boolean> {
    const order = this.getOrder() as Order;
    return new Promise((resolve) => {
      Dova.Msg.show({
        title: 'Save the changes?',
        message: `${order.getName()} has some that are not saved.`,
        icon: Dova.Msg.WARNING,
        buttons: { yes: 'Save', no: 'Throw away', cancel: 'Go back' },
        callback: (button) => {
          if (button === 'no') {
            order.reject();
          }
          resolve(button === 'no' || (button === 'yes' && this.onSave()));
        },
      });
    });
  }

  private show(order: Order): void {
    this.getViewModel().set({ order, title: order.getName() });
    lines.setFilters({ property: 'order', value: order.id });
    this.getForm().loadRecord(order);
    this.showProgress(order);
    this.select(order);
  }

  /** List and board each have a selection of their own, and one may have others beside the order. */
  private select(order: Order | null): void {
    for (const view of [this.lookup('grid'), this.lookup('board')]) {
      const model = view.getSelectionModel();
      if (order && orders.contains(order) && !model.isSelected(order)) {
        model.select(order);
      }
    }
  }

  /** The server is at work, or has something against the order. */
  private showProgress(order: Order): void {
    this.lookup('form').setLoading(order.isSending ? 'Saving …' : false);
    if (order.errors) {
      this.getForm().markInvalid(order.errors);
      this.focusError();
    }
  }

  private focusError(): void {
    this.getForm()
      .getFields()
      .findBy((field) => field.hasActiveError())
      ?.focus();
  }

  onEdit(): void {
    this.lookup('form').expand();
    this.lookup('form').down('field').focus(true);
  }

  onBackToList(): void {
    this.lookup('list').getLayout().getActiveItem().focus();
  }

  onAdd(): void {
    this.open(new Order({ due: daysFromToday(3) })).then(() => this.onEdit());
  }

  onCopy(): void {
    const { id, ...data } = (this.getOrder() as Order).data;
    this.open(new Order({ ...data, state: 'New', sent: null, due: daysFromToday(3) })).then(() =>
      this.onEdit(),
    );
  }

  onCustomerSelect(_field: unknown, { data }: Model): void {
    this.getForm().setValues({ email: data['email'], city: data['city'] });
  }

  /** Sends the changes. Answers whether they were right as far as one can tell here. */
  onSave(): boolean {
    const form = this.getForm();
    const order = this.getOrder();
    if (!order || !form.isValid()) {
      this.focusError();
      return false;
    }
    form.updateRecord();
    if (order.dirty || order.phantom) {
      this.save(order);
    }
    return true;
  }

  private async save(order: Order): Promise<void> {
    const saving = save(order);
    this.showProgress(order);
    const isSaved = await saving;
    if (this.destroyed) {
      return;
    }
    const isOpen = this.getOrder() === order;
    if (isOpen) {
      this.show(order);
    }
    if (!isSaved && !(isOpen && Object.keys(order.errors ?? {}).length)) {
      tellTrouble(
        `${order.getName()} is not saved.`,
        isOpen
          ? { text: 'Try again', go: () => this.save(order) }
          : { text: 'Show', go: () => this.open(order) },
      );
    }
  }

  onDiscard(): void {
    const order = this.getOrder() as Order;
    order.reject();
    this.show(order);
  }

  onDelete(): void {
    const chosen: Order[] = this.lookup('grid').getSelection();
    const what = chosen.length > 1 ? `${chosen.length} orders` : `order ${chosen[0]?.id}`;
    Dova.Msg.show({
      title: `Delete ${what}?`,
      message: 'The warehouse stops picking at once.',
      icon: Dova.Msg.WARNING,
      buttons: { yes: 'Delete', no: 'Keep' },
      callback: (button) => button === 'yes' && remove(chosen),
    });
  }

  onBeforeUnload(event: any): void {
    if (this.hasChanges()) {
      event.preventDefault();
    }
  }

  // ---- Beside it

  onCustomer(): void {
    const card = this.lookup('customer');
    card.setVisible(!card.isVisible());
  }

  onCustomerOrders(): void {
    this.getViewModel().set('list', lists.findNode('name', this.getOrder()?.get('customer')));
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

  onMaximize(): void {
    const others = ['lists', 'lines', 'form'].map((name) => this.lookup(name));
    const isAlone = others.every((each) => each.getCollapsed());
    for (const each of others) {
      each.toggleCollapse(isAlone);
    }
  }

  onContextMenu(_view: unknown, _order: Order, _row: unknown, _index: number, event: DovaEvent): void {
    event.preventDefault();
    this.lookup('orderMenu').showAt(event.getXY());
  }

  onSearchKey(): void {
    this.lookup('search').focus(true);
  }

  onKeys(): void {
    showKeys();
  }

  onUndo(): void {
    undo();
  }
}
