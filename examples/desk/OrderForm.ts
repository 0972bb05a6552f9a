import { define, FormPanel, type FormPanelOptions } from '../../src';
import { actions, toButton } from './actions';
import { deliveryFields, orderFields } from './orderFields';
import { Order } from './stores';

/** The order that is open. Its fields are bound to it, as the cells of the list are: what changes here changes there. */
export class OrderForm extends FormPanel {
  static {
    define(this, 'Desk.OrderForm', {
      wtype: 'orderform',
      fieldDefaults: { labelWidth: 76, labelSeparator: '', msgTarget: 'under' },
      layout: 'fit',
      items: [
        {
          wtype: 'tabpanel',
          border: false,
          // Fields follow the order from when they are rendered.
          deferredRender: false,
          defaults: {
            border: false,
            layout: 'anchor',
            scrollable: 'y',
            bodyPadding: '12 var(--w-inset)',
            defaults: { anchor: '100%', margin: '0 0 8 0' },
          },
          items: [
            { title: 'Order', items: orderFields },
            { title: 'Delivery', items: deliveryFields },
          ],
        },
      ],
      defaultButton: 'save',
      fbar: {
        // Each button is a stop of the Tab key.
        enableFocusableContainer: false,
        items: [
          '->',
          { text: 'Discard', handler: 'onDiscard', bind: { disabled: '{!order}' } },
          {
            ...toButton(actions.save),
            iconCls: null,
            ui: 'primary',
            reference: 'save',
            bind: { text: '{saveText}', disabled: '{!changes}' },
          },
        ],
      },
    });
  }

  getOrder(): Order | null {
    return this.lookupViewModel()?.get('order') ?? null;
  }

  open(order: Order | null): void {
    const model = this.lookupViewModel();
    model?.set('order', order);
    model?.notify();
    this.refresh();
  }

  /** Shows the order as it is, without what couldn't become part of it, and what the server has against it. */
  refresh(): void {
    const order = this.getOrder();
    this.lookupViewModel()?.set('title', order?.getName() ?? 'Order');
    this.setDisabled(!order);
    this.setLoading(!!order?.isSending && 'Saving …');
    this.form.loadRecord(order ?? new Order());
    // Nobody has had a chance yet to fill in a new one.
    this.form.clearInvalid();
    if (order?.errors && (order.dirty || order.phantom)) {
      this.form.markInvalid(order.errors);
      this.focusError();
    }
  }

  /** Whether the order has taken everything that was typed. Otherwise the focus goes where it hasn't. */
  hasPassedOn(): boolean {
    const order = this.getOrder();
    const fields = this.form.getFields().items;
    const left = fields.find(
      (field) => !field.isValid() && !order?.isEqual(field.getValue() || null, order.get(field.name) || null),
    );
    if (order && left) {
      left.focus();
    }
    return !order || !left;
  }

  focusError(): void {
    const field = this.form.getFields().items.find((each) => each.hasActiveError());
    const tab = field?.up('panel');
    tab?.up('tabpanel').setActiveTab(tab);
    field?.focus();
  }
}

declare module '../../src/component/widgets' {
  interface Widgets {
    orderform: { type: OrderForm; options: FormPanelOptions };
  }
}
