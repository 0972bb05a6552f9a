import type { Item } from '../../src';
import { carriers, customers } from './samples';

/** What can be said of an order, tab by tab. */
export const orderFields: Item[] = [
  {
    wtype: 'combobox',
    name: 'customer',
    fieldLabel: 'Customer',
    store: { fields: ['customer', 'city', 'email'], data: customers },
    displayField: 'customer',
    queryMode: 'local',
    forceSelection: true,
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

export const deliveryFields: Item[] = [
  { wtype: 'textfield', name: 'city', fieldLabel: 'City', allowBlank: false },
  { wtype: 'textarea', name: 'note', fieldLabel: 'Note', grow: true },
];
