import './forms.scss';
import {
  define,
  type FormAction,
  type FormPanel,
  type Item,
  type Model,
  Panel,
  Store,
  SubmitAction,
} from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Fields';
export const order = 2;
export const title = 'Forms';
export const summary =
  'Orders are read from records, checked while you type, and sent to a server that may be slow, refuse them or be away.';

const orders = [
  {
    id: 20431,
    customer: 'Hotel Adler',
    email: 'kueche@hotel-adler.de',
    quantity: 22,
    kind: 'parcel',
    several: true,
    ordered: '27 Feb, by telephone',
    note: 'Gate 4, before 10:00.',
  },
  {
    id: 20446,
    customer: 'Weingut Lenz',
    email: 'hof@weingut-lenz.de',
    quantity: 9,
    kind: 'freight',
    call: true,
    ordered: '1 Mar, online',
    invoice: true,
    payer: 'Lenz & Söhne',
  },
  { id: 20452, customer: 'Brinkmann Elektro', email: '', quantity: 12, kind: '', ordered: '2 Mar, online' },
];

const names = 'id customer email quantity kind several call note ordered invoice payer payerTown'.split(' ');

const fields: Item[] = [
  { wtype: 'textfield', name: 'customer', fieldLabel: 'Customer', allowBlank: false },
  { wtype: 'textfield', name: 'email', fieldLabel: 'E-mail', allowBlank: false, vtype: 'email' },
  { wtype: 'numberfield', name: 'quantity', fieldLabel: 'Quantity', minValue: 1, maxValue: 99 },
  {
    wtype: 'radiogroup',
    fieldLabel: 'Send as',
    allowBlank: false,
    blankText: 'Choose one of the two.',
    columns: [84, 84],
    items: [
      { name: 'kind', boxLabel: 'Parcel', inputValue: 'parcel' },
      { name: 'kind', boxLabel: 'Freight', inputValue: 'freight' },
    ],
  },
  {
    wtype: 'checkboxgroup',
    fieldLabel: 'Options',
    columns: 1,
    items: [
      { name: 'several', boxLabel: 'In several deliveries', uncheckedValue: 'off' },
      { name: 'call', boxLabel: 'Call before delivery', uncheckedValue: 'off' },
    ],
  },
  { wtype: 'textarea', name: 'note', fieldLabel: 'Note', grow: true },
  { wtype: 'filefield', name: 'list', fieldLabel: 'Packing list', accept: '.pdf' },
  { wtype: 'displayfield', name: 'ordered', fieldLabel: 'Ordered' },
  {
    wtype: 'fieldset',
    title: 'Somebody else pays',
    checkboxToggle: true,
    checkboxName: 'invoice',
    defaults: { anchor: '100%' },
    items: [
      { wtype: 'textfield', name: 'payer', fieldLabel: 'Name' },
      { wtype: 'textfield', name: 'payerTown', fieldLabel: 'Town' },
    ],
  },
];

/** The server of this page answers at once, so that the line has to be slow. */
export class SlowSubmit extends SubmitAction {
  static {
    define(this, 'Desk.SlowSubmit', { alias: 'formaction.slowsubmit' });
  }

  override doSubmit(): void {
    setTimeout(() => this.isFormAlive() && super.doSubmit(), 1500);
  }
}

const servers = {
  answers: { text: 'Answers', url: 'forms/saved.json' },
  slow: { text: 'Is slow', url: 'forms/saved.json', action: 'slowsubmit' },
  refuses: { text: 'Refuses', url: 'forms/refused.json' },
  away: { text: 'Is away', url: 'forms/nowhere' },
};

const failures: Record<string, string> = {
  client: 'Not sent: some values are missing or wrong.',
  server: 'Not saved: the server refuses some values.',
  connect: 'No connection. Nothing is lost, try again.',
};

export function render(host: HTMLElement) {
  const isNarrow = host.offsetWidth < 600;
  const store = new Store({ fields: names, data: orders });

  const panel = new Panel({
    renderTo: host,
    height: 640,
    layout: 'border',
    tbar: {
      // Buttons without room stand in a menu.
      overflowHandler: 'menu',
      items: [
        { wtype: 'component', html: 'Server', margin: '0 8' },
        {
          wtype: 'segmentedbutton',
          itemId: 'server',
          value: 'answers',
          items: Object.entries(servers).map(([value, { text }]) => ({ value, text })),
        },
      ],
    },
    items: [
      {
        wtype: 'dataview',
        itemId: 'orders',
        region: isNarrow ? 'north' : 'west',
        width: 200,
        cls: 'demo-orders',
        ariaLabel: 'Orders',
        store,
        itemTpl: '<span>{id}</span> {customer:htmlEncode}',
        listeners: {
          // Nobody loses what has been typed.
          beforeselect: () => !form.isDirty() || tell('warning', 'Save or discard what you have changed.'),
          select: (_view: unknown, record: Model) => load(record),
        },
      },
      {
        wtype: 'form',
        itemId: 'form',
        region: 'center',
        title: 'Order',
        border: false,
        bodyPadding: '12 var(--w-inset)',
        scrollable: 'y',
        trackResetOnLoad: true,
        fieldDefaults: { labelWidth: 84, labelSeparator: '', msgTarget: 'under' },
        defaults: { anchor: '100%', maxWidth: 440 },
        items: fields,
        defaultButton: 'save',
        referenceHolder: true,
        fbar: [
          { wtype: 'component', itemId: 'status', cls: 'demo-status', ariaRole: 'status', flex: 1 },
          { text: 'Discard', handler: () => load(form.getRecord() as Model) },
          { text: 'Save', ui: 'primary', reference: 'save', handler: () => save() },
        ],
      },
    ],
  });
  const formPanel = panel.down('#form') as FormPanel;
  const form = formPanel.getForm();

  function tell(icon = '', text = ''): false {
    const status = panel.down('#status');
    status.update(text && `<span class="w-icon w-icon-${icon}"></span>${text}`);
    return false;
  }

  function load(record: Model): void {
    form.loadRecord(record);
    formPanel.setTitle(`Order ${record.getId()}`);
    tell();
  }

  function save(): void {
    const { url, action = 'submit' } = servers[panel.down('#server').getValue() as keyof typeof servers] as {
      url: string;
      action?: string;
    };
    tell();
    form.doAction(action, {
      url,
      // Which order it is: no field says so.
      params: { id: form.getRecord()?.getId() },
      waitMsg: 'Saving …',
      success() {
        const record = form.getRecord() as Model;
        form.updateRecord();
        record.commit();
        load(record);
        tell('success', 'Saved.');
      },
      failure(_form: unknown, { failureType }: FormAction) {
        tell('error', failures[failureType as string]);
        form
          .getFields()
          .findBy((field) => field.hasActiveError())
          ?.focus();
      },
    });
  }

  panel.down('#orders').setSelection(store.first());
  const observer = new ResizeObserver(() => panel.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    panel.destroy();
    store.destroy();
  };
}
