import type { ConfigOf, Item } from '../../src';
import { actions, toButton } from './actions';
import { carriers, customers } from './samples';

const order: Item[] = [
  {
    wtype: 'combobox',
    name: 'customer',
    fieldLabel: 'Customer',
    store: { fields: ['customer', 'city', 'email'], data: customers },
    displayField: 'customer',
    allowBlank: false,
    selectOnFocus: true,
    typeAhead: true,
    listeners: { select: 'onCustomerSelect' },
  },
  {
    wtype: 'textfield',
    name: 'email',
    fieldLabel: 'E-mail',
    allowBlank: false,
    vtype: 'email',
    vtypeText: 'It looks like “name@place.de”.',
  },
  { wtype: 'numberfield', name: 'parcels', fieldLabel: 'Parcels', minValue: 1, maxValue: 99 },
  { wtype: 'datefield', name: 'due', fieldLabel: 'Due', allowBlank: false, format: 'j M Y' },
  {
    wtype: 'radiogroup',
    fieldLabel: 'Send as',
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
      { name: 'several', boxLabel: 'In several deliveries' },
      { name: 'call', boxLabel: 'Call before delivery' },
    ],
  },
  {
    wtype: 'combobox',
    name: 'carrier',
    fieldLabel: 'Carrier',
    store: carriers,
    forceSelection: true,
    editable: false,
  },
];

const delivery: Item[] = [
  { wtype: 'textfield', name: 'city', fieldLabel: 'City', allowBlank: false },
  { wtype: 'textarea', name: 'note', fieldLabel: 'Note', grow: true },
];

/** The order that is open. */
export const orderForm: ConfigOf<'form'> = {
  wtype: 'form',
  reference: 'form',
  bind: { title: '{title}' },
  trackResetOnLoad: true,
  fieldDefaults: { labelWidth: 76, labelSeparator: '', msgTarget: 'under' },
  layout: 'fit',
  items: [
    {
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
        { title: 'Order', items: order },
        { title: 'Delivery', items: delivery },
      ],
    },
  ],
  defaultButton: 'save',
  keyMap: { ESC: 'onBackToList' },
  fbar: {
    // Each button is a stop of the Tab key.
    enableFocusableContainer: false,
    items: [
      '->',
      { text: 'Discard', handler: 'onDiscard', bind: { disabled: '{!order}' } },
      { ...toButton(actions.save), iconCls: null, ui: 'primary', reference: 'save' },
    ],
  },
};
