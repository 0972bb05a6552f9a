import {
  type Component,
  Container,
  type DovaEvent,
  define,
  Format,
  GridClipboard,
  GridPanel,
  type GridPanelOptions,
  Model,
  Store,
  StringUtil,
  TSV,
  toast,
} from '../../src';

/** An order, as the server has it. */
export class Order extends Model {
  static {
    define(this, 'Shop.Order', {
      fields: [
        { name: 'id', type: 'int' },
        { name: 'customer', type: 'string' },
        { name: 'state', type: 'string' },
        { name: 'due', type: 'date', dateFormat: 'Y-m-d' },
        { name: 'pieces', type: 'int' },
        { name: 'net', type: 'float' },
        { name: 'carrier', type: 'int', allowNull: true },
        { name: 'lines', defaultValue: [] },
      ],
      proxy: { type: 'ajax', url: '/test-server/orders', reader: { rootProperty: 'orders' } },
    });
  }
}

export const createStore = () =>
  new Store({ model: Order, pageSize: 0, sorters: 'due', groupField: 'state', autoLoad: true });

/** Fetches one order alone, for a link such as `#order/7`. */
export function loadOrder(id: number, show: (order: Model | null) => void): void {
  const store = new Store({ model: Order, pageSize: 0 });
  store.load({ params: { id }, callback: () => show(store.getById(id)) });
}

/** All carriers. */
const carriers = new Store({
  fields: ['id', 'name'],
  pageSize: 0,
  proxy: { type: 'ajax', url: '/test-server/carriers' },
  autoLoad: true,
});

const nameOf = (id: number | null): string => carriers.getById(id)?.get('name') ?? '';

/** A field that holds the id of one, and shows the name. */
const carrierField = {
  wtype: 'combobox',
  store: carriers,
  queryMode: 'local',
  valueField: 'id',
  displayField: 'name',
  forceSelection: true,
  selectOnFocus: true,
} as const;

/** Orders in groups, with a number that stays in sight. */
export class OrderGrid extends GridPanel {
  static {
    define(this, 'Shop.OrderGrid', {
      wtype: 'ordergrid',
      title: 'Orders',
      emptyText: 'There are no such orders.',
      plugins: ['gridfilters', { ptype: 'cellediting', clicksToEdit: 1 }],
      features: [{ ftype: 'groupingsummary', groupHeaderTpl: '{name}' }],
      columns: [
        { text: 'No.', dataIndex: 'id', width: 72, locked: true },
        { text: 'Customer', dataIndex: 'customer', width: 200, filter: 'string', editor: 'textfield' },
        {
          text: 'State',
          dataIndex: 'state',
          filter: 'list',
          editor: {
            wtype: 'combobox',
            store: ['New', 'Packed', 'Shipped'],
            forceSelection: true,
            selectOnFocus: true,
          },
        },
        {
          wtype: 'datecolumn',
          text: 'Due',
          dataIndex: 'due',
          width: 130,
          editor: { wtype: 'datefield', selectOnFocus: true },
        },
        {
          text: 'Pieces',
          dataIndex: 'pieces',
          align: 'end',
          summaryType: 'sum',
          editor: { wtype: 'numberfield', minValue: 1, selectOnFocus: true },
        },
        {
          wtype: 'numbercolumn',
          text: 'Net €',
          dataIndex: 'net',
          align: 'end',
          summaryType: 'sum',
          summaryFormatter: 'number("0,000.00")',
        },
        {
          text: 'Carrier',
          dataIndex: 'carrier',
          width: 140,
          renderer: (id) => StringUtil.htmlEncode(nameOf(id)),
          sorter: { property: 'carrier', transform: nameOf },
          filter: { type: 'list', store: carriers, labelField: 'name' },
          editor: carrierField,
        },
      ],
      tbar: [{ text: 'Save', iconCls: 'w-icon-check', handler: 'save' }],
      defaultListenerScope: true,
    });
  }

  override initComponent(): void {
    super.initComponent();
    this.mon(carriers, { load: this.showNames, update: this.showNames, scope: this });
  }

  /** The carriers may come after the orders, or get other names. */
  showNames(): void {
    this.getStore().sort();
    this.getView().refresh();
  }

  save(): void {
    this.getStore().sync({
      callback(operations, successful) {
        const reason = operations.map((each) => each.getError()).find((error) => typeof error === 'string');
        toast(successful ? 'Saved.' : StringUtil.htmlEncode(`Not saved. ${reason ?? 'Try again later.'}`));
      },
    });
  }
}

declare module '../../src/component/widgets' {
  interface Widgets {
    ordergrid: { type: OrderGrid; options: GridPanelOptions };
    linegrid: { type: LineGrid; options: GridPanelOptions };
  }
}

/** For editors: Enter does what Tab does. */
export const enterGoesOn = {
  specialkey(_field: unknown, event: DovaEvent) {
    if (event.getKey() !== event.ENTER) {
      return true;
    }
    event.stopEvent();
    event.target.dispatchEvent(new KeyboardEvent('keydown', { keyCode: event.TAB, bubbles: true }));
    return false;
  },
};

/** For the last editor of a row: Tab leads from the last row to a new one. */
export const tabAddsRow = {
  specialkey(field: Component, event: DovaEvent) {
    const { record, store } = field.up().context;
    if (event.getKey() === event.TAB && !event.shiftKey && record === store.last()) {
      store.add({});
    }
  },
};

/** A clipboard for grids that are to get the rows which are pasted. */
export class RowClipboard extends GridClipboard {
  static {
    define(this, 'Shop.RowClipboard', {});
  }

  override putTextData(text: string, format: string): void {
    const store = this.cmp.getStore();
    const first = store.indexOf(this.cmp.getNavigationModel().getPosition()?.record);
    const room = store.getCount() - Math.max(first, 0);
    store.add(
      TSV.decode(text)
        .slice(room)
        .map(() => ({})),
    );
    super.putTextData(text, format);
  }
}

/** All articles. They are the list of the combo box, too. */
export const articles = new Store({
  fields: ['id', 'name', 'price'],
  pageSize: 0,
  proxy: { type: 'ajax', url: '/test-server/articles' },
  autoLoad: true,
});

/** For the store of the lines: the price comes along with the article. */
export const articleBringsPrice = {
  update(_store: unknown, line: Model, operation: string, names?: readonly string[] | null) {
    // What a colleague has changed comes with its price, and is saved already.
    const isOwn = line.isModified('article') || line.isModified('price');
    if (operation === 'edit' && isOwn && names?.includes('article') && !names.includes('price')) {
      line.set('price', articles.getById(line.get('article'))?.get('price') ?? null);
    }
  },
};

/** Saves one order, and leaves the others for later. */
export function saveAlone(order: Model): void {
  const store = new Store({ model: Order });
  store.add(order);
  store.sync({ callback: () => store.destroy() });
}

/** Undoes all that isn't saved. */
export function undoAll(store: Store): void {
  store.batch(() => {
    store.add(...(store.removed ?? []));
    for (const record of store.getUpdatedRecords()) {
      record.reject();
    }
    store.remove(store.getNewRecords());
  });
}

export const createScreen = (): Container =>
  new Container({
    layout: { type: 'border', padding: 4 },
    viewModel: true,
    items: [
      { region: 'center', wtype: 'ordergrid', reference: 'orders', store: createStore() },
      {
        region: 'east',
        wtype: 'form',
        width: 280,
        split: true,
        bodyPadding: '12 var(--w-inset)',
        defaults: { anchor: '100%' },
        bind: { title: 'Order {orders.selection.id}', disabled: '{!orders.selection}' },
        items: [
          { wtype: 'textfield', fieldLabel: 'Customer', bind: '{orders.selection.customer}' },
          { wtype: 'datefield', fieldLabel: 'Due', selectOnFocus: true, bind: '{orders.selection.due}' },
          { ...carrierField, fieldLabel: 'Carrier', bind: '{orders.selection.carrier}' },
        ],
      },
    ],
  });

/** A line of an order. Its id is made here, so that it stays the same over a save. */
export class Line extends Model {
  static {
    define(this, 'Shop.Line', {
      identifier: 'uuid',
      fields: ['article', { name: 'pieces', type: 'int' }, { name: 'price', type: 'float' }],
    });
  }

  getNet(): number {
    return this.get('pieces') * this.get('price');
  }
}

/** The lines of an order, which are saved with it. */
export class LineGrid extends GridPanel {
  static {
    define(this, 'Shop.LineGrid', {
      wtype: 'linegrid',
      config: { lines: null },
      twoWayBindable: 'lines',
      store: { model: Line },
      sortableColumns: false,
      viewConfig: { markDirty: false },
      plugins: [{ ptype: 'cellediting', clicksToEdit: 1 }, { wclass: 'Shop.RowClipboard' }],
      features: ['summary'],
      columns: [
        { text: 'Article', dataIndex: 'article', flex: 1, editor: 'textfield' },
        {
          text: 'Pieces',
          dataIndex: 'pieces',
          align: 'end',
          editor: { wtype: 'numberfield', selectOnFocus: true },
        },
        {
          text: 'Price €',
          dataIndex: 'price',
          align: 'end',
          editor: { wtype: 'numberfield', selectOnFocus: true, listeners: tabAddsRow },
        },
        {
          text: 'Net €',
          align: 'end',
          renderer: (_value, _cell, line) => Format.number(line.getNet(), '0,000.00'),
          summaryType: (lines: Line[]) => lines.reduce((sum, line) => sum + line.getNet(), 0),
          summaryFormatter: 'number("0,000.00")',
        },
      ],
      tbar: [{ text: 'Add', iconCls: 'w-icon-add', handler: 'addLine' }],
      defaultListenerScope: true,
    });
  }

  declare setLines: (lines: object[]) => this;

  override initComponent(): void {
    super.initComponent();
    this.mon(this.getStore(), { update: this.keepLines, remove: this.keepLines, scope: this });
  }

  /** What the order has to know: all lines but new ones that nobody has filled in. */
  readLines(): object[] {
    const lines = this.getStore().getRange();
    return lines.filter((line) => !line.phantom || line.modified).map((line) => line.getData());
  }

  keepLines(): void {
    this.setLines(this.readLines());
  }

  updateLines(lines: object[] | null): void {
    // Some databases give the names within a line back in another order.
    const names = Line.getFields().map(({ name }) => name);
    if (JSON.stringify(lines, names) !== JSON.stringify(this.readLines(), names)) {
      this.getStore().loadData(lines ?? []);
    }
    this.publishState('lines', lines);
  }

  addLine(): void {
    this.findPlugin('cellediting')?.startEdit(this.getStore().add({})[0], 0);
  }
}
