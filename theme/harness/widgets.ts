// Every component, in every look and state that it has.
import type { DovaRoot } from '../../src/core/namespace';
import type { Entry } from './harness';

declare const Dova: DovaRoot;

const cities = ['Bremen', 'Kassel', 'Trier'];
const march = new Date(2026, 2, 3);
const text = 'Gate 4, before 10:00';
const icon = 'w-icon-truck';

const entry = (wtype: string, config: object = {}, more: Partial<Entry> = {}): Entry => ({
  wtype,
  config,
  ...more,
});
const inLooks = (wtype: string, ...looks: string[]) => looks.map((ui) => ({ wtype, ui }));

// ---- Buttons: a bar of all states for each look

const buttonStates = [
  { text: 'Rest' },
  { text: 'Hover', cls: 'w-btn-over' },
  { text: 'Focus', cls: 'w-btn-focus' },
  { text: 'On', enableToggle: true, pressed: true },
  { text: 'Off', disabled: true },
];
const allStates = (wtype: string, more: object): Entry => ({
  wtype: 'container',
  config: {
    defaultType: wtype,
    defaults: { margin: '0 4 4 0', ...more },
    items: buttonStates,
  },
});

/** Texts within lists aren't replaced, so each look has its own entry. */
const buttons = [
  'default',
  'primary',
  'plain',
  'default-toolbar',
  'plain-toolbar',
  'primary-toolbar',
].flatMap((ui) => [
  allStates('button', { ui }),
  allStates('button', { ui, iconCls: icon }),
  allStates('splitbutton', { ui, menu: [{ text: 'Order' }] }),
]);

const scales = ['small', 'medium', 'large'].map((scale) => ({
  config: { text: '{ui}', iconCls: 'w-icon-check', scale, iconAlign: scale === 'large' ? 'top' : 'left' },
}));

// ---- Fields

const fields: [string, object][] = [
  ['textfield', { value: 'Hotel Adler' }],
  ['textfield', { emptyText: 'Customer' }],
  ['textarea', { value: text, height: 80 }],
  ['numberfield', { value: 22 }],
  ['combobox', { value: 'Kassel', store: cities }],
  ['tagfield', { value: ['Bremen', 'Trier'], store: cities }],
  ['datefield', { value: march, format: 'j M Y' }],
  ['timefield', { value: '10:30', format: 'H:i' }],
  ['filefield', {}],
  ['displayfield', { value: '27 February, by telephone' }],
  ['checkboxfield', { boxLabel: 'Call first', checked: true }],
  ['checkboxfield', { boxLabel: 'Call first' }],
  ['radiofield', { boxLabel: 'Parcel', checked: true }],
  ['slider', { value: 40, width: 260 }],
];
const wrong = {
  validator: () => 'Not known here',
  listeners: { afterrender: (field: any) => field.validate() },
};
const fieldStates = {
  Rest: {},
  'Read only': { readOnly: true },
  Disabled: { disabled: true },
  Invalid: wrong,
};

/** All fields in one state. */
const fieldEntries = Object.entries(fieldStates).map(([fieldLabel, state]) =>
  entry('form', {
    title: fieldLabel,
    bodyPadding: '12 var(--w-inset)',
    defaults: { anchor: '100%', labelWidth: 80, ...state },
    items: fields.map(([wtype, config]) => ({ wtype, fieldLabel, ...config })),
  }),
);

const choices = ['Parcel', 'Freight', 'Letter'].map((boxLabel, index) => ({
  boxLabel,
  name: 'way',
  inputValue: index,
  checked: !index,
}));

// ---- Panels and menus

const bar = (more: object = {}) => ({
  wtype: 'toolbar',
  items: [{ text: 'Plan', iconCls: 'w-icon-calendar' }, '-', { text: 'Print' }, '->', 'Text'],
  ...more,
});
const panel = { title: '{ui}', iconCls: icon, height: 130, bodyPadding: '12 var(--w-inset)', html: text };
const closing = {
  tools: [{ type: 'refresh' }, { type: 'pin', disabled: true }],
  closable: true,
  collapsible: true,
};
const panels = [
  { config: panel },
  { config: { ...panel, ...closing, border: true, dockedItems: [bar(), bar({ dock: 'bottom' })] } },
  { config: { ...panel, headerPosition: 'left' } },
  { config: { ...panel, headerPosition: 'bottom', frame: true } },
  { config: { ...panel, ...closing, collapsed: true } },
  {
    config: {
      height: 130,
      bodyPadding: '12 var(--w-inset)',
      html: text,
      buttons: [{ text: 'Discard' }, { text: 'Save', ui: 'primary' }],
    },
  },
];

const menuItems = [
  { text: 'Open', iconCls: 'w-icon-folder-open' },
  { text: 'Hover', iconCls: 'w-icon-copy', cls: 'w-menu-item-active' },
  { text: 'Send to', menu: [{ text: 'Bremen' }] },
  { text: 'Delete', iconCls: 'w-icon-delete', disabled: true },
  '-',
  { text: 'Net prices', checked: true },
  { text: 'Weights', checked: false },
];
const still = { floating: false, hidden: false };

// ---- Lists

const articles = {
  fields: ['article', 'ordered', 'paid', 'due', 'sales'],
  data: [
    { article: 'Floor lamp, black', ordered: 12, paid: true, due: march, sales: [3, 5, 4, 7] },
    { article: 'Desk lamp, brass', ordered: 6, paid: false, due: march, sales: [6, 2, 3, 1] },
    { article: 'Coat rack, oak', ordered: 4, paid: true, due: march, sales: [1, 2, 6, 7] },
  ],
};
const grid = {
  height: 150,
  store: articles,
  columns: [
    { wtype: 'rownumberer' },
    { text: 'Article', dataIndex: 'article', flex: 1 },
    { wtype: 'numbercolumn', text: 'Ordered', dataIndex: 'ordered', format: '0', width: 70, align: 'end' },
    { wtype: 'checkcolumn', text: 'Paid', dataIndex: 'paid', width: 50 },
  ],
};
const columnKinds = {
  ...grid,
  columns: [
    { wtype: 'templatecolumn', text: 'Template', tpl: '<b>{ordered}</b>', width: 70 },
    { wtype: 'booleancolumn', text: 'Boolean', dataIndex: 'paid', width: 70 },
    { wtype: 'datecolumn', text: 'Date', dataIndex: 'due', format: 'j M', width: 70 },
    {
      wtype: 'widgetcolumn',
      text: 'Widget',
      dataIndex: 'sales',
      width: 80,
      widget: { wtype: 'sparklineline' },
    },
    {
      wtype: 'actioncolumn',
      text: 'Action',
      width: 80,
      items: [
        { iconCls: 'w-icon-edit', tooltip: 'Edit' },
        { iconCls: 'w-icon-delete', tooltip: 'Delete' },
      ],
    },
  ],
};
const root = {
  text: 'Stock',
  expanded: true,
  children: [
    { text: 'Bremen', expanded: true, children: [{ text: 'Hall A', leaf: true, checked: true }] },
    { text: 'Kassel', children: [{ text: 'Hall B', leaf: true }] },
  ],
};

const tabs = [
  { title: 'Order', iconCls: 'w-icon-document', html: text, bodyPadding: '12 var(--w-inset)' },
  { title: 'Note', closable: true },
  { title: 'Invoice', disabled: true },
];
const side = { height: 110, layout: { type: 'hbox', align: 'stretch' } };
const values = [3, -2, 5, 4, -1, 7, 6];
const sparklines = ['line', 'bar', 'discrete', 'tristate', 'pie', 'bullet', 'box'];

Dova.theme.addShortcuts({ button: scales, panel: panels });
Dova.theme.addManifest(
  buttons,
  inLooks('button', 'default', 'primary', 'default-toolbar'),
  entry('cycle', { showText: true, menu: { items: [{ text: 'Dense' }, { text: 'Wide' }] } }),
  entry('segmentedbutton', { items: [{ text: 'Day', pressed: true }, { text: 'Week' }, { text: 'Month' }] }),
  entry('segmentedbutton', { vertical: true, items: [{ text: 'Day', pressed: true }, { text: 'Week' }] }),
  entry('buttongroup', {
    title: 'Open',
    columns: 3,
    items: [{ text: 'Orders' }, { text: 'Stock' }, { text: 'Routes' }],
  }),

  entry('toolbar', bar()),
  entry('toolbar', bar({ ui: 'footer' })),
  entry('toolbar', bar({ vertical: true, width: 120, height: 150 })),
  entry('pagingtoolbar', { store: articles }),
  entry('breadcrumb', { store: { type: 'tree', root }, selection: 'root' }),
  entry('menubar', {
    items: [{ text: 'File' }, { text: 'View', cls: 'w-menu-item-active' }, { text: 'Help' }],
  }),
  entry('menu', { floating: true, items: menuItems }),
  entry('menu', { ...still, plain: true, items: [{ text: 'Plain' }, { text: 'Disabled', disabled: true }] }),
  entry('colormenu', still),
  entry('datemenu', still),

  inLooks('panel', 'default', 'light'),
  entry('panel', {
    title: 'Accordion',
    layout: 'accordion',
    height: 160,
    items: [{ title: 'One', html: text }, { title: 'Two' }],
  }),
  entry('window', {
    floating: true,
    hidden: false,
    title: 'Window',
    width: 300,
    height: 140,
    bodyPadding: '12 var(--w-inset)',
    html: text,
    closable: true,
    maximizable: true,
    buttons: [{ text: 'OK', ui: 'primary' }],
  }),
  entry('tabpanel', { height: 110, items: tabs }),
  entry('tabpanel', { height: 110, tabPosition: 'bottom', items: tabs }),
  entry('tabpanel', { height: 220, tabPosition: 'left', items: tabs }),
  entry('tabpanel', { height: 110, plain: true, items: tabs }),
  entry('container', {
    ...side,
    items: [
      { flex: 1, wtype: 'panel' },
      { wtype: 'splitter', collapsible: true },
      { flex: 1, wtype: 'panel' },
    ],
  }),
  entry('dashboard', {
    height: 150,
    parts: { note: { viewTemplate: { title: 'Part', html: text } } },
    defaultContent: [
      { type: 'note', columnIndex: 0 },
      { type: 'note', columnIndex: 1 },
    ],
  }),
  entry('tooltip', { floating: true, title: 'Brinkmann', html: 'Net 30 days, before 10:00' }),
  entry('tip', { floating: true, html: 'Print the list' }),
  entry('toast', {
    floating: true,
    html: 'Saved.',
    align: 'br',
    autoClose: false,
    iconCls: 'w-icon-success',
  }),

  fieldEntries,
  entry('fieldset', {
    title: 'Invoice',
    checkboxToggle: true,
    items: [{ wtype: 'textfield', fieldLabel: 'Name' }],
  }),
  entry('fieldcontainer', {
    fieldLabel: 'Period',
    width: 400,
    layout: 'hbox',
    items: [
      { wtype: 'datefield', flex: 1 },
      { wtype: 'datefield', flex: 1 },
    ],
  }),
  entry('checkboxgroup', { fieldLabel: 'Ways', width: 400, items: choices }),
  entry('radiogroup', { fieldLabel: 'Way', width: 400, items: choices }),
  entry('htmleditor', {
    value: 'Dear Ms Yılmaz, <b>12 lamps</b> are on their way.',
    height: 130,
    width: 400,
  }),
  entry('multislider', { values: [20, 70], width: 260 }),
  entry('sliderwidget', { value: 40, width: 260 }),
  entry('slider', { vertical: true, value: 40, height: 100 }),

  entry('datepicker', { value: march }),
  entry('monthpicker', { value: march }),
  entry('timepicker', {
    floating: false,
    format: 'H:i',
    height: 110,
    minValue: new Date(2026, 2, 3, 9),
    maxValue: new Date(2026, 2, 3, 11),
  }),
  entry('colorpicker', { value: '993300' }),
  entry('boundlist', { floating: false, store: cities.map((name) => [name]), displayField: 'field1' }),

  entry('grid', { title: 'Grid', ...grid, selModel: { type: 'checkboxmodel' }, bbar: bar() }),
  entry('grid', { ...columnKinds, columnLines: true }),
  entry('grid', {
    ...grid,
    columns: [
      { text: 'Article', dataIndex: 'article', width: 120, locked: true },
      { text: 'Ordered', dataIndex: 'ordered', width: 160, align: 'end' },
      { wtype: 'datecolumn', text: 'Due', dataIndex: 'due', width: 200 },
    ],
  }),
  entry('grid', {
    ...grid,
    store: [],
    viewConfig: { emptyText: 'No article matches', deferEmptyText: false },
  }),
  entry(
    'grid',
    { ...grid, selModel: { type: 'spreadsheet', checkboxSelect: true }, columnLines: true },
    {
      setup(component, container) {
        component.render(container);
        component.getSelectionModel().selectCells([3, 0], [4, 1]);
      },
    },
  ),
  entry(
    'grid',
    {
      ...grid,
      plugins: 'rowediting',
      columns: [
        { text: 'Article', dataIndex: 'article', flex: 1, editor: 'textfield' },
        { text: 'Ordered', dataIndex: 'ordered', width: 70, align: 'end', editor: 'numberfield' },
        { wtype: 'checkcolumn', text: 'Paid', dataIndex: 'paid', width: 50, editor: 'checkbox' },
      ],
    },
    {
      setup(component, container) {
        component.render(container);
        component.editingPlugin.startEdit(1, 0);
      },
    },
  ),
  entry('propertygrid', { source: { article: 'Floor lamp', ordered: 12, paid: true, due: march } }),
  entry('treepanel', { title: 'Tree', height: 150, root }),
  entry('treepanel', { height: 150, root, lines: false, useArrows: true, rootVisible: false }),
  entry('treelist', { store: { type: 'tree', root } }),
  entry('dataview', { store: articles, itemSelector: 'p', tpl: '<tpl for="."><p>{article}</p></tpl>' }),
  entry('multiselector', { title: 'Packs the order', height: 110 }),

  entry(
    'panel',
    { title: 'Loading', height: 130 },
    {
      setup(component, container) {
        component.render(container);
        component.setLoading(true);
      },
    },
  ),
  entry('panel', {
    height: 160,
    layout: 'border',
    items: [
      { region: 'west', title: 'West', width: 120, split: true, collapsible: true },
      { region: 'center', title: 'Centre' },
    ],
  }),
  entry('progressbar', { value: 0.36, text: '36% sent' }),
  entry('progress', { value: 0.36, width: 200 }),
  sparklines.map((kind) => entry(`sparkline${kind}`, { values, width: 120, height: 24 })),
  entry('image', {
    src: 'data:image/svg+xml,%3Csvg xmlns=%22http://www.w3.org/2000/svg%22%3E%3Ccircle cx=%2212%22 cy=%2212%22 r=%2210%22/%3E%3C/svg%3E',
    alt: '',
    width: 24,
    height: 24,
  }),
  entry('component', { html: text }),
);
