import { Dova, type DovaEvent, define, getWin, type Model, type TreeNode, ViewController } from '../../src';
import { remove, tellTrouble, undo } from './changes';
import { lists } from './lists';
import { notArrived, notFound, nothing } from './notices';
import type { OrderForm } from './OrderForm';
import { daysFromToday } from './samples';
import { countOrders, type Line, lines, Order, orders } from './stores';
import { askForSplit, showKeys } from './windows';

/** What happens at the desk. Buttons, menus and keys name its methods. */
export class DeskController extends ViewController {
  static {
    define(this, 'Desk.Controller', { alias: 'controller.desk', place: 0 });
  }

  /** Where in the list orders were deleted last. */
  declare private place: number;

  override init(view: any): void {
    view.mon(orders, 'load', this.onLoad, this);
    view.mon(getWin(), 'beforeunload', this.onBeforeUnload, this);
    const model = this.getViewModel();
    model.bind('{order}', this.select, this);
    model.set('list', lists.findNode('name', 'In the warehouse'));
  }

  private getForm(): OrderForm {
    return this.lookup('form');
  }

  private getOrder(): Order {
    return this.getViewModel().get('order');
  }

  // ---- The list

  /** Another list has been chosen, or something is sought in it. */
  showList(): void {
    const text = this.lookup('search').getValue();
    const search = text ? [{ property: 'search', value: text, anyMatch: true }] : [];
    orders.setFilters([...this.getViewModel().get('list').data.filters, ...search]);
    this.lookup('lists').slideOutFloatedPanel();
  }

  onLoad(_store: unknown, _records: unknown, isDone: boolean): void {
    const isSearch = !!this.lookup('search').getValue();
    const notice = !isDone ? notArrived : isSearch ? notFound : nothing;
    this.lookup('grid').setEmptyText(notice);
    this.lookup('board').setEmptyText(`<div class="w-grid-empty">${notice}</div>`);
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
    if (!this.getForm().hasChanges()) {
      const order = this.getOrder();
      const isGone = !order || order.crudState === 'D';
      const next = isGone ? (orders.getAt(this.place) ?? orders.last()) : (orders.getById(order.id) ?? order);
      this.getForm().open(next as Order);
    }
  }

  async onSelectionChange(_source: unknown, chosen: Order[]): Promise<void> {
    const order = chosen.at(-1);
    if (order && order.id !== this.getOrder()?.id && !(await this.getForm().openNext(order))) {
      this.select(this.getOrder());
    }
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

  onRefresh(): void {
    orders.reload();
  }

  onSearch(): void {
    this.lookup('search').focus(true);
  }

  onClearSearch(): void {
    this.lookup('search').setValue('').focus();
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
    // The order before it may have changes, which people are asked about first.
    if (!Dova.Msg.isVisible()) {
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

  // ---- The open order

  onEdit(): void {
    this.getForm().expand();
    this.getForm().down('field').focus(true);
  }

  onBackToList(): void {
    this.lookup('list').getLayout().getActiveItem().focus();
  }

  private async add(data: object): Promise<void> {
    if (await this.getForm().openNext(new Order({ ...data, due: daysFromToday(3) }))) {
      this.onEdit();
    }
  }

  onAdd(): void {
    this.add({});
  }

  /** Another order of the same customer. */
  onCopy(): void {
    const { customer, city, email, kind, several, call, carrier, note } = this.getOrder().data;
    this.add({ customer, city, email, kind, several, call, carrier, note });
  }

  onCustomerSelect(_field: unknown, { data }: Model): void {
    this.getForm().getForm().setValues({ email: data['email'], city: data['city'] });
  }

  onSave(): void {
    this.getForm().save();
  }

  onUndo(): void {
    undo();
  }

  onDiscard(): void {
    this.getForm().discard();
  }

  onDelete(): void {
    const chosen: Order[] = this.lookup('grid').getSelection();
    const what = chosen.length > 1 ? `${chosen.length} orders` : `order ${chosen[0]?.id}`;
    Dova.Msg.show({
      title: `Delete ${what}?`,
      message: 'The warehouse stops picking at once.',
      icon: Dova.Msg.WARNING,
      buttons: { yes: 'Delete', no: 'Keep' },
      callback: (button) => {
        if (button === 'yes') {
          this.place = Math.min(...chosen.map((order) => orders.indexOf(order)));
          remove(chosen);
        }
      },
    });
  }

  onBeforeUnload(event: DovaEvent): void {
    if (this.getForm().hasChanges()) {
      event.preventDefault();
    }
  }

  // ---- Beside it

  onCustomer(): void {
    const card = this.lookup('customer');
    card.setVisible(!card.isVisible());
  }

  onCustomerOrders(): void {
    this.getViewModel().set('list', lists.findNode('name', this.getOrder().get('customer')));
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
