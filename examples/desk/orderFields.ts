import type { Item } from '../../src';
import { carriers, customers } from './samples';
import { states } from './stores';

/** What people may write of an order, in the form as in the cells of the list. */
export const inputs = {
  customer: {
    wtype: 'combobox',
    store: { fields: ['customer', 'city', 'email'], data: customers },
    displayField: 'customer',
    queryMode: 'local',
    forceSelection: true,
    allowBlank: false,
    selectOnFocus: true,
    typeAhead: true,
  },
  email: {
    wtype: 'textfield',
    allowBlank: false,
    vtype: 'email',
    vtypeText: 'It looks like “name@place.de”.',
  },
  reference: { wtype: 'textfield', maxLength: 40 },
  state: { wtype: 'combobox', store: states, editable: false },
  parcels: {
    wtype: 'numberfield',
    minValue: 1,
    maxValue: 99,
    allowBlank: false,
    allowDecimals: false,
    selectOnFocus: true,
  },
  open: { wtype: 'numberfield', minValue: 0, allowBlank: false, selectOnFocus: true },
  due: { wtype: 'datefield', allowBlank: false, format: 'j M Y', selectOnFocus: true },
  carrier: { wtype: 'combobox', store: carriers, editable: false },
  city: { wtype: 'textfield', allowBlank: false },
  note: { wtype: 'textarea', grow: true },
} satisfies Record<string, Item>;

const field = (name: keyof typeof inputs, fieldLabel: string): Item => ({
  ...inputs[name],
  name,
  fieldLabel,
  bind: `{order.${name}}`,
});

/** What can be said of an order, tab by tab. */
export const orderFields: Item[] = [
  field('customer', 'Customer'),
  field('email', 'E-mail'),
  field('reference', 'Reference'),
  field('parcels', 'Parcels'),
  field('due', 'Due'),
  {
    wtype: 'radiogroup',
    fieldLabel: 'Send as',
    columns: [84, 84],
    simpleValue: true,
    bind: '{order.kind}',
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
      { name: 'several', boxLabel: 'In several deliveries', bind: '{order.several}' },
      { name: 'call', boxLabel: 'Call before delivery', bind: '{order.call}' },
    ],
  },
  field('carrier', 'Carrier'),
];

export const deliveryFields: Item[] = [field('state', 'State'), field('city', 'City'), field('note', 'Note')];
