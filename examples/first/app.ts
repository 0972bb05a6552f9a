import {
  application,
  Component,
  type ComponentOptions,
  define,
  LocalStorageProvider,
  type Model,
  StateManager,
  Store,
  ViewController,
  Viewport,
} from '../../src';

// What people arrange is kept from one visit to the next.
StateManager.setProvider(new LocalStorageProvider({ prefix: 'customers-' }));

const customers = new Store({
  fields: ['id', 'name', 'city', 'phone', 'orders', { name: 'since', type: 'date' }],
  sorters: 'name',
  proxy: { type: 'ajax', url: 'customers.json' },
});

export interface CustomerListOptions extends ComponentOptions {
  store: Store;
  /** Id of the customer whose link is marked. */
  current: number | null;
}

/** Customers as links. Says so while they are on their way, and when they haven't arrived. */
export class CustomerList extends Component {
  static {
    define(this, 'Shop.CustomerList', {
      wtype: 'customerlist',
      config: { current: null },
      cls: 'customer-list',
      scrollable: true,
      tpl: '<tpl for="."><a href="#customer/{id}">{name:htmlEncode} <span>{city:htmlEncode}</span></a></tpl>',
      listeners: { click: { element: 'el', delegate: 'button', fn: 'load', scope: 'this' } },
    });
  }

  declare store: Store;
  declare getCurrent: () => number | null;

  override afterRender(): void {
    super.afterRender();
    this.mon(this.store, 'load', this.onLoad, this);
    this.load();
  }

  load(): void {
    this.setLoading('Fetching the customers …');
    this.store.load();
  }

  onLoad(store: Store, _records: Model[], successful: boolean): void {
    this.setLoading(false);
    if (successful) {
      this.setData(store.getRange().map((record) => record.data));
      this.updateCurrent(this.getCurrent());
    } else {
      this.update('<p role="alert">The customers have not arrived.</p><button>Try again</button>');
    }
  }

  updateCurrent(id: number | null): void {
    for (const link of this.el?.dom.querySelectorAll('a') ?? []) {
      link.toggleAttribute('aria-current', link.hash === `#customer/${id}`);
    }
  }
}

declare module '../../src/component/widgets' {
  interface Widgets {
    customerlist: { type: CustomerList; options: CustomerListOptions };
  }
}

/** Shows the customer that the page's address names. */
export class CustomerController extends ViewController {
  static {
    define(this, 'Shop.CustomerController', {
      alias: 'controller.customers',
      config: { routes: { 'customer/:id': 'showCustomer' } },
    });
  }

  declare customerId?: number;

  override init(view: Component): void {
    // Ends with the view.
    view.mon(customers, 'load', this.refresh, this);
  }

  showCustomer(id: string): void {
    this.customerId = Number(id);
    this.refresh();
  }

  refresh(): void {
    this.getViewModel().set('customer', customers.getById(this.customerId));
  }
}

application({
  name: 'Shop',
  launch: () =>
    new Viewport({
      layout: { type: 'border', padding: 4 },
      controller: 'customers',
      viewModel: { data: { customer: null } },
      items: [
        {
          region: 'west',
          wtype: 'panel',
          title: 'Customers',
          width: 240,
          split: true,
          stateId: 'list',
          stateful: { width: true },
          plugins: {
            ptype: 'responsive',
            responsiveConfig: {
              'width < 600': { region: 'north', height: 250 },
              'width >= 600': { region: 'west' },
            },
          },
          layout: 'fit',
          items: [{ wtype: 'customerlist', store: customers, bind: { current: '{customer.id}' } }],
        },
        {
          region: 'center',
          wtype: 'panel',
          cls: 'customer',
          bodyPadding: '12 var(--w-inset)',
          bind: { title: '{customer.name:htmlEncode}', data: '{customer}' },
          tpl: [
            '<tpl if="id">',
            '<dl><dt>City<dd>{city:htmlEncode}<dt>Phone<dd>{phone:htmlEncode}',
            '<dt>Customer since<dd>{since:date("F Y")}</dl>',
            '<tpl else>Choose a customer.</tpl>',
          ],
        },
      ],
    }),
});
