import './ListTree';
import { type ConfigOf, TreeStore } from '../../src';
import { carriers, customers, daysFromToday, warehouses } from './samples';

interface List {
  name: string;
  /** What the orders of the list have in common. */
  filters?: object[];
  iconCls?: string;
  expanded?: boolean;
  leaf?: boolean;
  selectable?: boolean;
  children?: List[];
}

const list = (name: string, property?: string, value?: unknown, operator = '='): List => ({
  name,
  leaf: true,
  filters: property ? [{ property, operator, value }] : [],
});

const branch = (name: string, iconCls: string, children: List[], expanded = false): List => ({
  name,
  iconCls,
  children,
  expanded,
  selectable: false,
});

const all: List[] = [
  branch(
    'Orders',
    'w-icon-document',
    [
      list('All orders'),
      list('New', 'state', 'New'),
      list('In the warehouse', 'state', ['Picking', 'Packed', 'Waiting'], 'in'),
      list('Sent today', 'sent', daysFromToday(0), '>='),
    ],
    true,
  ),
  branch(
    'Customers',
    'w-icon-user',
    customers.map(({ customer }) => list(customer, 'customer', customer)),
  ),
  branch(
    'Carriers',
    'w-icon-truck',
    carriers.map((name) => list(name, 'carrier', name)),
  ),
  branch(
    'Warehouses',
    'w-icon-box',
    warehouses.map((name) => list(name, 'warehouse', name)),
    true,
  ),
];

/** All lists of orders, as a tree. */
export const lists = new TreeStore({ fields: ['name', 'count'], root: { expanded: true, children: all } });

/** The lists to choose from. */
export const listPanel: ConfigOf<'panel'> = {
  wtype: 'panel',
  reference: 'lists',
  cls: 'desk-lists',
  title: 'Lists',
  ui: 'light',
  scrollable: 'y',
  items: [
    {
      wtype: 'listtree',
      store: lists,
      animation: { duration: 150 },
      bind: { selection: '{list}' },
      listeners: { selectionchange: 'showList' },
    },
  ],
};
