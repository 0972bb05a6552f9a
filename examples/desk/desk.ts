import './desk.scss';
import { DateUtil, type DovaEvent, Format, StringUtil, widget } from '../../src';
import { type Order, orders } from './orders';

const total = ({ quantity, price }: Order) => quantity * price;
const date = (text: string) => DateUtil.format(new Date(`${text}T00:00`), 'j M Y');

const row = (order: Order) => `
  <tr data-number="${order.number}">
    <td>${order.number}</td><td>${StringUtil.htmlEncode(order.customer)}</td><td>${order.city}</td>
    <td class="number">${Format.currency(total(order), '€ ')}</td><td>${date(order.due)}</td>
    <td><span class="desk-state desk-state-${order.state}">${order.state}</span></td>
  </tr>`;

const table = (shown: Order[]) => `
  <table>
    <thead><tr><th>Order</th><th>Customer</th><th>City</th><th class="number">Total</th><th>Due</th><th>State</th></tr></thead>
    <tbody>${shown.map(row).join('')}</tbody>
  </table>`;

const field = (label: string, value: string, type = 'text') => ({
  cls: 'desk-field',
  html: `<label><span>${label}</span><input type="${type}" value="${StringUtil.htmlEncode(value)}"></label>`,
});

const fact = (label: string, value: string) => `<dt>${label}</dt><dd>${StringUtil.htmlEncode(value)}</dd>`;

const views = [
  { name: 'All orders', test: () => true },
  { name: 'New', test: ({ state }: Order) => state === 'new' },
  { name: 'In the warehouse', test: ({ state }: Order) => state === 'picking' || state === 'packed' },
  { name: 'Sent', test: ({ state }: Order) => state === 'sent' },
];

/** Lists orders, shows one and edits it: regions around a center, with boxes and cards inside them. */
export function createDesk(options: object): any {
  const desk = widget({
    wtype: 'container',
    cls: 'desk plain',
    layout: 'border',
    defaultType: 'component',
    ...options,
    items: [
      {
        region: 'north',
        wtype: 'container',
        defaultType: 'component',
        cls: 'desk-bar',
        height: 44,
        layout: { type: 'hbox', align: 'middle', padding: '0 12' },
        items: [
          { html: '<strong>Order desk</strong>' },
          { flex: 1 },
          {
            itemId: 'search',
            flex: 3,
            maxWidth: 240,
            html: '<input type="search" placeholder="Customer or city" aria-label="Search">',
          },
        ],
      },
      {
        region: 'west',
        itemId: 'views',
        wtype: 'container',
        defaultType: 'component',
        split: true,
        width: 180,
        minWidth: 120,
        cls: 'desk-views',
        layout: { type: 'vbox', align: 'stretch', padding: 8, overflowHandler: 'scroller' },
        items: views.map(({ name }, index) => ({
          autoEl: 'button',
          cls: 'desk-view',
          html: `${name} <span>${orders.filter(views[index]?.test as never).length}</span>`,
        })),
      },
      {
        region: 'center',
        itemId: 'orders',
        wtype: 'panel',
        title: 'All orders',
        layout: 'card',
        items: [
          { wtype: 'component', itemId: 'list', scrollable: true, cls: 'desk-list', html: table(orders) },
          {
            wtype: 'panel',
            itemId: 'form',
            border: false,
            scrollable: true,
            bodyPadding: 12,
            layout: { type: 'form', labelWidth: 110 },
            defaultType: 'component',
            fbar: [
              { text: 'Discard', itemId: 'discard' },
              { text: 'Save', itemId: 'save', ui: 'primary' },
            ],
          },
        ],
      },
      {
        region: 'east',
        itemId: 'details',
        wtype: 'panel',
        title: 'Order',
        split: true,
        margin: '0 4 0 0',
        width: '18%',
        minWidth: 160,
        height: 220,
        cls: 'desk-details',
        bodyPadding: 12,
        scrollable: true,
        html: 'Choose an order.',
        fbar: [{ text: 'Edit', itemId: 'edit', ui: 'primary', disabled: true }],
      },
      {
        region: 'south',
        wtype: 'container',
        defaultType: 'component',
        height: 32,
        layout: { type: 'hbox', align: 'middle', padding: '0 12' },
        items: [
          { itemId: 'count', flex: 1, html: '' },
          { itemId: 'sent', wtype: 'progressbar', width: 180 },
        ],
      },
    ],
  });
  wire(desk);
  return desk;
}

function wire(desk: any): void {
  const list = desk.down('#list');
  const cards = desk.down('#orders');
  const details = desk.down('#details');
  const edit = desk.down('#edit');
  const form = desk.down('#form');
  const search = desk.down('#search').el.down('input');
  const buttons = desk.down('#views').items.items;
  let view = views[0] as (typeof views)[number];
  let chosen: Order | undefined;

  // A narrow screen has what stands at the sides above and below the list.
  const arrange = () => {
    const isNarrow = desk.getWidth() < 640;
    const menu = desk.down('#views');
    menu.setRegion(isNarrow ? 'north' : 'west');
    menu.layout.setVertical(!isNarrow);
    menu.updateLayout();
    details.setRegion(isNarrow ? 'south' : 'east');
  };
  const linesOf = (): HTMLElement[] => [...list.el.dom.querySelectorAll('tr[data-number]')];
  const isChosen = (line: HTMLElement) => Number(line.dataset.number) === chosen?.number;
  // One line takes the tab key; the arrow keys go on from there.
  const mark = () => {
    const lines = linesOf();
    const current = lines.find(isChosen);
    for (const line of lines) {
      line.setAttribute('aria-selected', String(line === current));
      line.tabIndex = line === (current ?? lines[0]) ? 0 : -1;
    }
  };
  const refresh = () => {
    const text = search.dom.value.toLowerCase();
    const shown = orders.filter(
      (order) => view.test(order) && `${order.customer} ${order.city}`.toLowerCase().includes(text),
    );
    cards.setTitle(view.name);
    list.update(table(shown));
    mark();
    desk.down('#count').update(`${shown.length} of ${orders.length} orders`);
    const sent = orders.filter(({ state }) => state === 'sent').length / orders.length;
    desk.down('#sent').updateProgress(sent, `${Math.round(sent * 100)}% sent`);
    for (const [index, button] of buttons.entries()) {
      button.el.dom.setAttribute('aria-pressed', String(views[index] === view));
    }
  };
  const choose = (order: Order) => {
    chosen = order;
    details.setTitle(`Order ${order.number}`);
    details.update(
      `<dl>${fact('Customer', order.customer)}${fact('City', order.city)}${fact(
        'Article',
        order.article,
      )}${fact('Quantity', String(order.quantity))}${fact('Due', date(order.due))}</dl>`,
    );
    edit.enable();
    mark();
  };
  const chooseLine = (line?: HTMLElement) => {
    const order = orders.find(({ number }) => number === Number(line?.dataset.number));
    if (order) {
      choose(order);
      line?.focus();
    }
  };
  const move = (event: DovaEvent, step: number) => {
    event.preventDefault();
    const lines = linesOf();
    chooseLine(lines[lines.indexOf(document.activeElement as HTMLElement) + step]);
  };
  const save = () => {
    const values = [...form.el.dom.querySelectorAll('input')].map((input: HTMLInputElement) => input.value);
    const [customer = '', city = '', article = '', quantity, due = ''] = values;
    Object.assign(chosen as Order, { customer, city, article, quantity: Number(quantity), due });
    cards.setActiveItem(list);
    refresh();
    choose(chosen as Order);
  };
  const showForm = () => {
    const { customer, city, article, quantity, due } = chosen as Order;
    form.removeAll();
    form.add([
      field('Customer', customer),
      field('City', city),
      field('Article', article),
      field('Quantity', String(quantity), 'number'),
      field('Due', due, 'date'),
    ]);
    cards.setActiveItem(form);
    form.el.down('input').focus();
  };

  search.on('input', refresh);
  edit.on('click', showForm);
  desk.down('#save').on('click', save);
  desk.down('#discard').on('click', () => cards.setActiveItem(list));
  list.el.on('click', (_event: unknown, target: HTMLElement) => {
    chooseLine(target.closest<HTMLElement>('tr[data-number]') ?? undefined);
  });
  list.setKeyMap({
    UP: (event: DovaEvent) => move(event, -1),
    DOWN: (event: DovaEvent) => move(event, 1),
    ENTER: () => chosen && showForm(),
  });
  for (const [index, button] of buttons.entries()) {
    button.el.on('click', () => {
      view = views[index] as typeof view;
      cards.setActiveItem(list);
      refresh();
    });
  }
  desk.on('resize', arrange);
  arrange();
  refresh();
}
