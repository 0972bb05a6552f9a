import {
  Ajax,
  Container,
  type ContainerEvents,
  type ContainerOptions,
  Dova,
  type DovaEvent,
  DragZone,
  DropZone,
  define,
  type GridPanel,
  History,
  type Item,
  type Listeners,
  type Model,
  Provider,
  type RouteAction,
  StateManager,
  type Store,
  type TreeNode,
  type TreeStore,
  type TreeViewEvents,
  View,
  ViewController,
  XTemplate,
} from '../../src';

/** What a step tells, beside what all containers do. */
export interface StepEvents extends ContainerEvents {
  done: [step: Step, values: Record<string, unknown>];
}

export interface StepOptions extends ContainerOptions {
  /** Names of what is asked for. */
  questions: string[];
  listeners: Listeners<StepEvents> | null;
}

/** One step of several, with a field for each question. */
export class Step extends Container {
  static {
    define(this, 'Shop.Step', { wtype: 'step' });
  }

  declare questions: string[];

  override initComponent(): void {
    super.initComponent();
    this.add(
      this.questions.map((name): Item => ({ wtype: 'textfield', name, fieldLabel: name, allowBlank: false })),
    );
  }

  finish(): void {
    const fields = this.query('[isFormField]').filter((field) => !field.up('[isFormField]'));
    const wrong = fields.find((field) => !field.isValid());
    if (wrong) {
      wrong.focus();
    } else {
      const values = fields.map((field) => [field.name, field.getValue()]);
      this.fireEvent('done', this, Object.fromEntries(values));
    }
  }
}

declare module '../../src/component/widgets' {
  interface Widgets {
    step: { type: Step; options: StepOptions };
  }
}

/** Two lists, of which the second one has only what belongs to the choice in the first. */
export const place: Item[] = [
  {
    wtype: 'combobox',
    reference: 'country',
    fieldLabel: 'Country',
    store: ['Austria', 'Germany'],
    forceSelection: true,
    selectOnFocus: true,
    listeners: { select: (country) => country.nextSibling().setValue(null) },
  },
  {
    wtype: 'combobox',
    fieldLabel: 'City',
    store: {
      fields: ['name', 'country'],
      data: [
        ['Graz', 'Austria'],
        ['Linz', 'Austria'],
        ['Trier', 'Germany'],
      ],
    },
    displayField: 'name',
    queryMode: 'local',
    forceSelection: true,
    selectOnFocus: true,
    bind: {
      filters: { property: 'country', value: '{country.value}', operator: '=' },
      disabled: '{!country.value}',
    },
  },
];

/** Days as cards. Orders that are dropped on one are due then. */
export class Week extends View {
  static {
    define(this, 'Shop.Week', {
      wtype: 'week',
      tpl: '<tpl for="."><div class="day">{date:date("l, j F")}</div></tpl>',
      itemSelector: '.day',
    });
  }

  declare private dropZone: DropZone;

  override afterRender(): void {
    super.afterRender();
    const isOver = (day: HTMLElement) => this.getRecord(day).get('date') < new Date();
    this.dropZone = new DropZone(this.el, {
      ddGroup: 'orders',
      getTargetFromEvent: (event: DovaEvent) => event.getTarget('.day'),
      onNodeOver: (day: HTMLElement) => (isOver(day) ? 'w-dd-drop-nodrop' : 'w-dd-drop-ok'),
      onNodeDrop: (
        day: HTMLElement,
        _source: unknown,
        _event: unknown,
        { records }: { records: Model[] },
      ) => {
        for (const order of isOver(day) ? [] : records) {
          order.set('due', this.getRecord(day).get('date'));
        }
        return !isOver(day);
      },
    });
  }

  override doDestroy(): void {
    this.dropZone.destroy();
    super.doDestroy();
  }
}

/** Lets parts of cells be dragged: what a renderer has given the class "part". */
export function dragParts(grid: GridPanel): void {
  const view = (grid.normalGrid ?? grid).getView();
  const zone = new DragZone(view.el, {
    ddGroup: 'orders',
    getDragData(event: DovaEvent) {
      const part = event.getTarget('.part');
      return part && { ddel: part, text: part.textContent, records: [view.getRecord(part)] };
    },
  });
  grid.on('destroy', zone.destroy, zone);
}

/** Reads what is in closed folders, however deep. */
const readBelow = (nodes: readonly TreeNode[]): Promise<unknown> =>
  Promise.all(
    nodes.map(async (node) => {
      if (!node.isLeaf() && !node.isLoaded() && !node.phantom) {
        const store = node.getTreeStore() as TreeStore;
        await new Promise<void>((done) => {
          // Also if it is being read already. Where that fails, the copy doesn't come.
          store.whenNodeLoaded(node, done, () => {});
          store.load({ node, keepsChanges: true });
        });
      }
      await readBelow(node.childNodes);
    }),
  );

/** For the view of a tree: a copy brings what is in folders that nobody has opened yet. */
export const copyWhole: Listeners<TreeViewEvents> = {
  beforedrop(_row, { copy, records }, _target, _position, handlers) {
    if (copy) {
      handlers.wait = true;
      readBelow((records as TreeNode[]).filter(({ isNode }) => isNode)).then(() => handlers.processDrop());
    }
  },
};

/** Shows the order that the page's address names. Whoever has changed one is asked first. */
export class OrderController extends ViewController {
  static {
    define(this, 'Shop.OrderController', {
      alias: 'controller.order',
      address: '',
      config: { routes: { 'order/:id': { before: 'askFirst', action: 'showOrder' } } },
    });
  }

  declare address: string;

  askFirst(_id: string, route: RouteAction): void {
    const orders: Store = this.getViewModel().get('orders');
    if (History.getToken() === this.address || !orders.hasChanges()) {
      route.resume();
      return;
    }
    Dova.Msg.confirm('Leave the order?', 'It has changes that are not saved.', (answer: string) => {
      if (answer === 'yes') {
        orders.reload();
        route.resume();
      } else {
        route.stop();
        History.add(this.address);
      }
    });
  }

  showOrder(id: string): void {
    this.address = History.getToken();
    this.getViewModel().set('order', this.getViewModel().get('orders').getById(id));
  }
}

const table = new XTemplate(
  '<table><tpl for="."><tr><td>{id}<td>{customer:htmlEncode}<td>{due:date("j M Y")}</tpl></table>',
);

/** Prints all orders of a store, in a page of their own. */
export function print(orders: Store): void {
  const page = window.open() as Window;
  page.document.body.innerHTML = table.apply(orders.getRange().map(({ data }) => data));
  page.print();
}

/** Keeps what people arrange on the server. */
export class ServerProvider extends Provider {
  static {
    define(this, 'Shop.ServerProvider', {});
  }

  override set(name: string, value: unknown): void {
    super.set(name, value);
    Ajax.request({ url: `/arrangements/${name}`, method: 'PUT', jsonData: value });
  }

  override clear(name: string): void {
    super.clear(name);
    Ajax.request({ url: `/arrangements/${name}`, method: 'DELETE' });
  }
}

/** Fetches what is kept. Components read it while they are made, so the application starts afterwards. */
export async function fetchArrangements(): Promise<void> {
  const provider = new ServerProvider();
  Object.assign(provider.state, await (await fetch('/arrangements')).json());
  StateManager.setProvider(provider);
}
