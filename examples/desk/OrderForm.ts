import { Dova, define, FormPanel, type FormPanelOptions } from '../../src';
import { actions, toButton } from './actions';
import { save, tellTrouble } from './changes';
import { deliveryFields, orderFields } from './orderFields';
import { lines, Order } from './stores';

/** The order that is open: shown, checked and saved. */
export class OrderForm extends FormPanel {
  static {
    define(this, 'Desk.OrderForm', {
      wtype: 'orderform',
      trackResetOnLoad: true,
      fieldDefaults: { labelWidth: 76, labelSeparator: '', msgTarget: 'under' },
      layout: 'fit',
      items: {
        wtype: 'tabpanel',
        border: false,
        defaults: {
          border: false,
          layout: 'anchor',
          scrollable: 'y',
          bodyPadding: '12 var(--inset)',
          defaults: { anchor: '100%', margin: '0 0 8 0' },
        },
        items: [
          { title: 'Order', items: orderFields },
          { title: 'Delivery', items: deliveryFields },
        ],
      },
      defaultButton: 'save',
      fbar: {
        // Each button is a stop of the Tab key.
        enableFocusableContainer: false,
        items: [
          '->',
          { text: 'Discard', handler: 'onDiscard', bind: { disabled: '{!order}' } },
          { ...toButton(actions.save), iconCls: null, ui: 'primary', reference: 'save' },
        ],
      },
    });
  }

  getOrder(): Order | null {
    return this.lookupViewModel()?.get('order') ?? null;
  }

  /** Shows an order, and what the server is doing with it or has against it. */
  open(order: Order | null): void {
    this.lookupViewModel()?.set({ order, title: order?.getName() ?? 'Order' });
    lines.setFilters({ property: 'order', value: order?.id ?? null });
    this.form.loadRecord(order ?? new Order());
    // Nobody has had a chance yet to fill in a new one.
    this.form.clearInvalid();
    this.setDisabled(!order);
    this.setLoading(order?.isSending ? 'Saving …' : false);
    if (order?.errors) {
      this.form.markInvalid(order.errors);
      this.focusError();
    }
  }

  /** Opens another order once the changes of this one are saved, or may go. Answers whether it has. */
  async openNext(order: Order): Promise<boolean> {
    const mayLeave = !this.hasChanges() || (await this.askForChanges());
    if (mayLeave) {
      this.open(order);
    }
    return mayLeave;
  }

  hasChanges(): boolean {
    const order = this.getOrder();
    return !!order && !order.isSending && (order.dirty || this.form.isDirty());
  }

  private askForChanges(): Promise<boolean> {
    return new Promise((resolve) => {
      Dova.Msg.show({
        title: 'Save the changes?',
        message: `${this.getOrder()?.getName()} has some that are not saved.`,
        icon: Dova.Msg.WARNING,
        buttons: { yes: 'Save', no: 'Throw away', cancel: 'Go back' },
        callback: (button) => {
          if (button === 'no') {
            this.getOrder()?.reject();
          }
          resolve(button === 'no' || (button === 'yes' && this.save()));
        },
      });
    });
  }

  discard(): void {
    this.getOrder()?.reject();
    this.open(this.getOrder());
  }

  /** Sends the changes. Answers whether they are right as far as one can tell here. */
  save(): boolean {
    const order = this.getOrder();
    if (!order || !this.form.isValid()) {
      this.focusError();
      return false;
    }
    this.form.updateRecord(order);
    if (order.dirty || order.phantom) {
      this.send(order);
    }
    return true;
  }

  /** People may go on with another order meanwhile. */
  private async send(order: Order): Promise<void> {
    const saving = save(order);
    this.setLoading('Saving …');
    const isSaved = await saving;
    if (this.destroyed) {
      return;
    }
    const isOpen = this.getOrder() === order;
    if (isOpen) {
      this.open(order);
    }
    if (!isSaved && !(isOpen && Object.keys(order.errors ?? {}).length)) {
      tellTrouble(`${order.getName()} is not saved.`, {
        text: isOpen ? 'Try again' : 'Show',
        go: () => (isOpen ? this.send(order) : this.openNext(order)),
      });
    }
  }

  private focusError(): void {
    const { items } = this.form.getFields();
    items.find((field) => field.hasActiveError())?.focus();
  }
}

declare module '../../src/component/widgets' {
  interface Widgets {
    orderform: { type: OrderForm; options: FormPanelOptions };
  }
}
