import { type ConfigOf, Dova, DovaWindow, Format, StringUtil } from '../../src';
import { actions, listActions, nameKey } from './actions';
import { getAllOrders, type Line } from './stores';

const inset = '4 var(--w-inset) 12';

/** What a customer owes for all orders together. */
const showOpen = (name: string) => {
  const theirs = getAllOrders().filter((order) => order.get('customer') === name);
  const sum = theirs.reduce((open, order) => open + order.get('open'), 0);
  return `${Format.number(sum, '0,000.00')} €`;
};

/** Stays open beside the list, and shows the customer of whatever order is chosen. It is where it was the last time. */
export const customerCard: ConfigOf<'window'> = {
  wtype: 'window',
  reference: 'customer',
  stateful: true,
  stateId: 'customer',
  closeAction: 'hide',
  constrain: true,
  width: 260,
  height: 190,
  bodyPadding: inset,
  bodyCls: 'desk-facts',
  scrollable: 'y',
  bind: { title: '{order.customer:htmlEncode}', data: '{order}' },
  tpl: [
    '<dl><dt>City<dd>{city:htmlEncode}<dt>E-mail<dd>{email:htmlEncode}',
    '<dt>Not yet paid<dd>{customer:this.showOpen}</dl>',
    { showOpen },
  ],
  buttons: [{ text: 'Their orders', handler: 'onCustomerOrders' }],
};

/** Asks what becomes of changes that would get lost: "yes" saves them, "no" gives them up. */
export function askForChanges(count: number): Promise<string> {
  return new Promise((resolve) => {
    Dova.Msg.show({
      title: 'Save the changes?',
      message: `${count > 1 ? `${count} orders have` : 'One order has'} some that are not saved.`,
      icon: Dova.Msg.WARNING,
      buttons: { yes: 'Save', no: 'Throw away', cancel: 'Go back' },
      callback: resolve,
    });
  });
}

/** Asks how much of a line that is short goes today. */
export function askForSplit(line: Line, send: (count: number) => void): void {
  const { article, ordered, inStock } = line.data;
  const dialog = new DovaWindow({
    title: 'Split the delivery',
    modal: true,
    resizable: false,
    width: 340,
    bodyPadding: inset,
    defaultFocus: 'numberfield',
    defaultButton: 'send',
    referenceHolder: true,
    layout: { type: 'vbox', align: 'stretch' },
    viewModel: { data: { today: inStock } },
    items: [
      {
        wtype: 'component',
        margin: '0 0 8 0',
        html: StringUtil.htmlEncode(`Only ${inStock} of ${ordered} are in stock: ${article}.`),
      },
      {
        wtype: 'numberfield',
        fieldLabel: 'Send today',
        labelSeparator: '',
        minValue: 1,
        maxValue: inStock,
        bind: '{today}',
      },
    ],
    buttons: [
      { text: 'Wait for all', handler: () => dialog.close() },
      {
        ui: 'primary',
        reference: 'send',
        bind: { text: 'Send {today} today' },
        handler() {
          send(dialog.getViewModel().get('today'));
          dialog.close();
        },
      },
    ],
  });
  dialog.show();
}

export function showKeys(): void {
  const keys = Object.values({ ...listActions, ...actions }).map(
    ({ key, text }) => `<dt><kbd>${nameKey(key)}</kbd><dd>${text}`,
  );
  new DovaWindow({
    title: 'Keys',
    modal: true,
    resizable: false,
    bodyPadding: inset,
    bodyCls: 'desk-facts',
    html: `<dl>${keys.join('')}</dl>`,
  }).show();
}
