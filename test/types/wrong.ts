/**
 * What editors and the compiler must refuse, and what they must let pass. `npm run check` reads this file; it never
 * runs. An unused `@ts-expect-error` is an error, too.
 */
import {
  CellEditor,
  Component,
  type ComponentEvents,
  type ComponentOptions,
  Container,
  define,
  FormPanel,
  GridPanel,
  type Item,
  type Listeners,
  Model,
  Panel,
  type SpreadsheetModel,
  Store,
  TreeStore,
  Viewport,
  widget,
} from '../../src';

interface MeterEvents extends ComponentEvents {
  fill: [meter: Meter, share: number];
}

interface MeterOptions extends ComponentOptions {
  share: number;
  listeners: Listeners<MeterEvents> | null;
}

export interface Meter extends Omit<MeterOptions, keyof ComponentOptions> {
  getShare(): number;
}

/** An application's own component. */
export class Meter extends Component {
  constructor(options?: Partial<MeterOptions>) {
    super(options);
  }
}

declare module '../../src/component/widgets' {
  interface Widgets {
    typesmeter: { type: Meter; options: MeterOptions };
  }
}

/** The card that a layout begins with is an option only, so that others can call a member so. */
export class Steps extends Container {
  declare activeItem?: Panel;
}

declare const key: string;
declare const sheet: SpreadsheetModel;

/** What a class declares is checked as its options are. */
export class WrongMeter extends Meter {
  static {
    // @ts-expect-error a wrong default value
    define(this, 'Test.WrongMeter', { share: 'half' });
    // @ts-expect-error an unknown type key
    define(this, 'Test.WrongMeter', { plugins: [{ ptype: 'mousenter' }] });
    define(this, 'Test.WrongMeter', { share: 0.5, hidden: null, ownValue: 5, wtype: 'othermeter' });
  }
}

export class WrongModel extends Model {
  static {
    // @ts-expect-error an unknown type of field
    define(this, 'Test.WrongModel', { fields: [{ name: 'due', type: 'dat' }] });
    // @ts-expect-error an unknown type of proxy
    define(this, 'Test.WrongModel', { fields: ['id'], proxy: { type: 'ayax' } });
    define(this, 'Test.WrongModel', { fields: ['id'], proxy: { type: 'ajax', url: '/orders' } });
  }
}

export function wrong(): void {
  // @ts-expect-error an unknown option
  new Viewport({ layuot: 'border' });
  // @ts-expect-error
  new Panel({ layuot: 'border' });
  // @ts-expect-error an unknown type key
  widget('contianer');
  // @ts-expect-error
  widget({ wtype: 'contianer' });
  // @ts-expect-error
  widget({ wtype: 'panel', titel: 'Orders' });
  // @ts-expect-error an unknown layout
  new Container({ layout: 'boarder' });
  // @ts-expect-error a wrong value of a layout's option
  widget('container', { layout: { type: 'hbox', align: 'strech' } });
  // @ts-expect-error an option that another layout has
  widget('container', { layout: { type: 'hbox', columns: 2 } });
  // @ts-expect-error no handler
  widget('container', { listeners: { click: 5 } });
  // @ts-expect-error an unknown event
  widget('container', { listeners: { resized: () => {} } });
  // @ts-expect-error an argument that the event doesn't have
  widget('container', { listeners: { resize: (_view: Container, width: string) => width } });

  widget('container', {
    items: [
      // @ts-expect-error an option that this component doesn't have
      { wtype: 'component', title: 'Orders' },
      // @ts-expect-error
      { wtype: 'pannel' },
      // @ts-expect-error without a type key it is a panel
      { titel: 'Orders' },
      // @ts-expect-error any depth
      { title: 'Orders', items: [{ items: [{ wtype: 'container', layout: 'boarder' }] }] },
      // @ts-expect-error
      { region: 'middle' },
      // @ts-expect-error
      { wtype: 'typesmeter', share: 'half' },
    ],
  });

  // @ts-expect-error an unknown option
  new Store({ filds: ['id'] });
  // @ts-expect-error an unknown type of proxy
  new Store({ proxy: 'ayax' });
  // @ts-expect-error an option that this proxy doesn't have
  new Store({ proxy: { type: 'memory', url: '/orders' } });
  // @ts-expect-error an unknown type of field
  new Store({ fields: [{ name: 'id', type: 'itn' }] });
  // @ts-expect-error an unknown event
  new Store({ listeners: { loaded: () => {} } });

  // @ts-expect-error an option that readers don't have
  new Store({ proxy: { type: 'ajax', reader: { rootPropety: 'list' } } });
  // @ts-expect-error an option that sorters don't have
  new Store().sort({ propety: 'id' });

  new GridPanel({
    // @ts-expect-error an unknown plug-in
    plugins: ['celediting'],
    // @ts-expect-error an option that this feature doesn't have
    features: [{ ftype: 'grouping', groupHeader: '{name}' }],
    // @ts-expect-error an unknown mode
    selModel: { type: 'checkboxmodel', mode: 'MANY' },
    // @ts-expect-error a method that the grid's view doesn't have
    listeners: { itemclick: (view) => view.getNods() },
    // @ts-expect-error a view model's values stand in its data
    viewModel: { order: null },
    columns: [
      // @ts-expect-error an option that columns don't have
      { dataIndx: 'id' },
      // @ts-expect-error an unknown field
      { editor: 'numbrfield' },
      // @ts-expect-error an option that this field doesn't have
      { editor: { wtype: 'numberfield', minvalue: 1 } },
    ],
  });
  // @ts-expect-error the view is there before the listeners are
  new GridPanel({ listeners: { viewcreated: () => {} } });
  // @ts-expect-error an unknown method of a store
  new GridPanel().getStore().relod();
  // @ts-expect-error only cells and rows have records
  sheet.getSelected()?.getRecords();

  const view = new Container();
  // @ts-expect-error an unknown type key
  view.add({ wtype: 'pannel' });
  // @ts-expect-error an option that no component has
  view.add(0, [{ titel: 'Orders' }]);
  // @ts-expect-error calls in a row still know what they are about
  new Panel().show().setWidth(200).setHtlm('');

  // @ts-expect-error an unknown method
  widget('panel').setHtlm('');
  // @ts-expect-error
  new Component().setHtlm('');
  // @ts-expect-error
  new Panel().colapsed = true;
  // @ts-expect-error
  new Meter({ share: 0.5 }).getShare().setHtml('');
}

export function right(): void {
  widget('panel', { title: 'Orders', items: [{ wtype: 'container', flex: 1 }] }).collapse();
  new Viewport({
    layout: { type: 'border', padding: 5 },
    defaults: { split: true, title: 'Region' },
    items: [
      { region: 'north', title: 'Orders', collapsible: true },
      { region: 'center', wtype: 'container', layout: 'fit', items: [{ wtype: 'typesmeter', share: 0.5 }] },
      { region: 'south', items: new Meter() },
      new Panel({ region: 'west', width: 200 }),
      key === '' ? null : { region: 'east', width: '25%' },
      '@save',
      { wclass: 'Dova.panel.Panel' },
    ],
  });
  new Container({
    items: ['Mon', 'Tue'].map((html) => ({ wtype: 'component', html })),
    listeners: {
      resize: (_view, width, height) => width.toFixed() + height.toFixed(),
      show: { fn: (view) => view.getId(), single: true },
      // A handler may know what it is called with.
      hide: (view: Container) => view.items.length,
      click: { element: 'el', fn: 'onClick' },
      destroy: 'onDestroy',
      scope: 'controller',
    },
  });
  new Meter({ listeners: { fill: (_meter, share) => share.toFixed(), move: (meter, x) => meter.setX(x) } });

  new Store({
    fields: ['id', { name: 'due', type: 'date' }],
    proxy: { type: 'ajax', url: '/orders', reader: { rootProperty: 'list' } },
    sorters: ['due', { property: 'id', direction: 'DESC' }],
    filters: [{ property: 'id', operator: '>', value: 5 }, (order: any) => order.get('due')],
    listeners: { load: (_store, records, successful) => successful && records.length },
  });
  new GridPanel({
    plugins: [
      'gridfilters',
      { ptype: 'cellediting', clicksToEdit: 1, listeners: { edit: (plugin) => plugin } },
    ],
    features: [{ ftype: 'groupingsummary', groupHeaderTpl: ['{name:this.short}', { short: String }] }],
    selModel: 'cellmodel',
    viewModel: { data: { order: null } },
    columns: [
      { text: 'Order', editor: { allowBlank: false }, filter: 'number', locked: true },
      { wtype: 'datecolumn', text: 'Due', editor: 'datefield' },
      { text: 'State', editor: { field: { wtype: 'combobox', store: ['New'] }, autoSize: true } },
    ],
  });
  const selected = sheet.getSelected();
  if (selected?.isCells) {
    selected.getFirstRowIndex().toFixed();
  } else if (selected?.isRows) {
    selected.getRecords().map(({ id }) => id);
  } else {
    selected?.getColumns().map(({ dataIndex }) => dataIndex);
  }
  if (selected?.type === 'columns') {
    selected.getColumns();
  }
  new TreeStore({ root: { children: [] }, listeners: { nodeexpand: (node) => node.getId() } });

  const item = (html: string): Item => ({ wtype: 'component', html });
  new Container({ items: [item('a'), ...['b', 'c'].map(item)] });
  // Members that only the application knows
  new Container({ items: [{ wtype: 'component', ...{ orderNumber: 5 } }] });
  new Container({
    floating: true,
    alignOffset: [0, 4],
    constraintInsets: '4',
    bubbleEvents: 'save',
    pageX: 10,
  });
  // Keys that are known only when the code runs
  widget({ wtype: key, anything: 1 }).whatever();
  widget({ wclass: 'Orders.Grid', anything: 1 });

  // The arguments of handlers are known without a type key, and so are the options of fields in a form.
  new Panel({ tbar: [{ text: 'Close', handler: (button) => button.up('panel').close() }] });
  new FormPanel({ defaultType: 'textfield', items: [{ fieldLabel: 'Name' }, { title: 'More', items: [] }] });
  new FormPanel({ layout: 'card', activeItem: 1, items: [{ title: 'Who' }, { title: 'When' }] });
  new Panel({
    bbar: { wtype: 'pagingtoolbar', listeners: { change: (_toolbar, { pageCount }) => pageCount.toFixed() } },
    items: [
      { wtype: 'combobox', listeners: { change: (combo) => combo.getStore(), specialkey: (_, key) => key } },
      { wtype: 'button', menu: { wtype: 'datemenu', listeners: { select: (_, date) => date.getTime() } } },
      { wtype: 'treelist', store: { root: { children: [] } } },
      { wtype: 'breadcrumb', store: { root: { children: [] } } },
    ],
  });
  new GridPanel({
    columns: [{ editor: { wtype: 'datefield', listeners: { select: (_, date) => date.getTime() } } }],
  }).lock();
  widget('segmentedbutton').setAllowMultiple(true).setAllowDepress(true).setForceSelection(true);

  new Container().add({ wtype: 'panel' }).setTitle('Orders').show().collapse();
  new Container().add(0, { title: 'Orders' }, new Meter());

  const panel: Panel = widget({ wtype: 'panel', title: 'Orders' });
  panel.setTitle('All orders').setIconCls('orders').expand();
  // Who has made a panel scroll knows that there is a scroller.
  panel.getScrollable().scrollTo(null, 0);
  // Who has chosen an editor knows its field.
  new CellEditor({ field: 'combobox' }).field.getStore().clearFilter();
}
