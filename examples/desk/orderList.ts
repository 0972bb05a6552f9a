import { type ConfigOf, Format, type Model, StringUtil } from '../../src';
import { actions, listActions, toButton, toIcon, toMenuItem } from './actions';
import { inputs } from './orderFields';
import { type Order, orders, states } from './stores';

const money = {
  width: 116,
  align: 'end',
  formatter: 'number("0,000.00")',
  summaryType: 'sum',
  summaryFormatter: 'number("0,000.00")',
} as const;

/** New orders have no number yet. */
const showNumber = (id: number | string) => (typeof id === 'number' ? String(id) : 'New');

const countOrders = (count: number) => (count === 1 ? '1 order' : `${Format.number(count, '0,000')} orders`);

/** Titles of groups say it already. */
const showCount = (count: number, _sums: unknown, _field: string, { record }: { record: any }) =>
  record.ownerGroup === undefined ? countOrders(count) : '';

/** What renderers answer is markup, so they encode what people have typed. A tip is markup in an attribute. */
function showWithNote(text: string, cell: { tdAttr: string }, order: Model): string {
  const { htmlEncode } = StringUtil;
  cell.tdAttr = order.get('note') ? `data-qtip="${htmlEncode(htmlEncode(order.get('note')))}"` : '';
  return htmlEncode(text);
}

function showState(state: string): string {
  const text = StringUtil.htmlEncode(state);
  return `<span class="desk-state desk-state-${text}">${text}</span>`;
}

/** For the button that stands where no orders are. */
const onHelp = { element: 'el', delegate: '.desk-help', fn: 'onHelp' };

const grid: ConfigOf<'grid'> = {
  wtype: 'grid',
  itemId: 'grid',
  reference: 'grid',
  border: false,
  store: orders,
  selModel: { mode: 'MULTI' },
  viewConfig: { listeners: { click: onHelp } },
  features: [
    {
      ftype: 'groupingsummary',
      hideGroupedHeader: true,
      groupHeaderTpl: [
        '{name:this.orNone} <span class="w-grid-group-note">{rows.length:this.countOrders}</span>',
        { countOrders, orNone: (name: string) => name || 'None yet' },
      ],
    },
    { ftype: 'summary', dock: 'bottom' },
  ],
  plugins: [{ ptype: 'cellediting' }, { ptype: 'gridfilters' }],
  columns: [
    { text: 'Order', dataIndex: 'id', width: 68, renderer: showNumber, summaryRenderer: () => 'Total' },
    {
      text: 'Customer',
      dataIndex: 'customer',
      flex: 1,
      minWidth: 140,
      renderer: showWithNote,
      editor: inputs.customer,
      filter: 'list',
    },
    {
      text: 'Reference',
      dataIndex: 'reference',
      flex: 1,
      minWidth: 92,
      renderer: showWithNote,
      editor: inputs.reference,
      filter: 'string',
      summaryType: 'count',
      summaryRenderer: showCount,
    },
    {
      text: 'Due',
      dataIndex: 'due',
      width: 128,
      formatter: 'date("j M Y")',
      editor: inputs.due,
      filter: 'date',
    },
    {
      text: 'State',
      dataIndex: 'state',
      width: 88,
      renderer: showState,
      editor: inputs.state,
      filter: { type: 'list', options: states },
    },
    { wtype: 'checkcolumn', text: 'Call', dataIndex: 'call', width: 52, groupable: false, hidden: true },
    {
      text: 'Parcels',
      dataIndex: 'parcels',
      width: 68,
      align: 'end',
      editor: inputs.parcels,
      summaryType: 'sum',
      summaryFormatter: 'number("0,000")',
    },
    {
      text: 'Amount in €',
      columns: [
        { text: 'Net', dataIndex: 'net', ...money },
        { text: 'Open', dataIndex: 'open', ...money, editor: inputs.open },
      ],
    },
  ],
  listeners: {
    selectionchange: 'onSelectionChange',
    beforeedit: (_plugin, { record }) => !(record as Order).isSending,
    itemcontextmenu: 'onContextMenu',
  },
  keyMap: { DELETE: 'onDelete' },
};

/** The same orders as cards, in a column for each state. */
const board: ConfigOf<'dataview'> = {
  wtype: 'dataview',
  itemId: 'board',
  reference: 'board',
  cls: 'desk-board',
  scrollable: true,
  store: orders,
  itemSelector: '.desk-card',
  tpl: [
    '<tpl for=".">',
    '<div class="desk-card desk-card-{state:htmlEncode}"><strong>{id:this.showNumber}</strong> {customer:htmlEncode}',
    '<div>{due:date("j M")} <span class="desk-state desk-state-{state:htmlEncode}">{state:htmlEncode}</span></div></div>',
    '</tpl>',
    { showNumber },
  ],
  listeners: { selectionchange: 'onSelectionChange', itemcontextmenu: 'onContextMenu', click: onHelp },
  keyMap: { DELETE: 'onDelete' },
};

/** The chosen list of orders. */
export const orderList: ConfigOf<'panel'> = {
  wtype: 'panel',
  reference: 'list',
  layout: 'card',
  items: [grid, board],
  bind: { title: '{list.name:htmlEncode}' },
  tools: [
    { type: 'refresh', tooltip: 'Fetch the list again', callback: 'onRefresh' },
    { type: 'maximize', tooltip: 'Only the list', callback: 'onMaximize' },
  ],
  tbar: {
    enableOverflow: true,
    items: [
      {
        wtype: 'splitbutton',
        ui: 'primary',
        ...toButton(actions.add),
        arrowTooltip: 'More ways',
        menu: [{ ...toMenuItem(actions.copy), text: 'From the chosen one' }],
      },
      toButton(actions.edit),
      toIcon(actions.copy),
      toIcon(listActions.remove),
      '-',
      toIcon(actions.customer),
      '->',
      {
        wtype: 'segmentedbutton',
        ariaLabel: 'View',
        value: 'grid',
        items: [
          { iconCls: 'w-icon-list', tooltip: 'List', ariaLabel: 'List', value: 'grid' },
          { iconCls: 'w-icon-board', tooltip: 'Board', ariaLabel: 'Board', value: 'board' },
        ],
        listeners: { change: 'onViewChange' },
      },
      {
        wtype: 'textfield',
        reference: 'search',
        width: 176,
        emptyText: 'Customer or city',
        ariaLabel: 'Customer or city',
        triggers: { search: { cls: 'w-form-search-trigger', handler: 'showList' } },
        listeners: { change: { fn: 'showList', buffer: 300 } },
      },
    ],
  },
};

/** Opens at the order that the pointer or the focus is on. */
export const orderMenu: ConfigOf<'menu'> = {
  wtype: 'menu',
  reference: 'orderMenu',
  ariaLabel: 'Order',
  autoFocus: true,
  items: [
    toMenuItem(actions.edit),
    toMenuItem(actions.copy),
    toMenuItem(actions.customer),
    '-',
    toMenuItem(listActions.remove),
  ],
};
