import './columnTypes.scss';
import { GridPanel, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 2;
export const title = 'Kinds of columns';
export const summary =
  'Numbers, dates, texts from templates, check boxes, charts, buttons and icons. Press F2 in a cell to reach what is in it, Tab to go on from there.';

const customers = [
  ['Brinkmann Elektro', 'Kassel'],
  ['Kita Sonnenhof', 'Bremen'],
  ['Hotel Adler', 'Fulda'],
  ['Radhaus Süd', 'Kassel'],
  ['Tischlerei Voss', 'Göttingen'],
  ['Praxis Dr. Yilmaz', 'Bremen'],
  ['Weingut <Lenz>', 'Rüdesheim'],
];

const orders = Array.from({ length: 2000 }, (_, index) => {
  const [customer, town] = customers[(index * 5) % customers.length] as [string, string];
  return {
    id: 20417 + index,
    customer,
    town,
    due: new Date(2026, 2, 2 + (index % 9)),
    net: 24.8 + ((index * 37) % 41) * 61.3,
    express: index % 4 === 1,
    paid: index % 3 === 0,
    sent: ((index * 7) % 11) / 10,
    sales: Array.from({ length: 12 }, (_month, month) => ((index * 7 + month * month * 5) % 13) + month),
  };
});

export function render(host: HTMLElement) {
  const store = new Store({
    fields: [
      'id',
      'customer',
      'town',
      { name: 'due', type: 'date' },
      { name: 'net', type: 'float' },
      { name: 'express', type: 'bool' },
      { name: 'paid', type: 'bool' },
      { name: 'sent', type: 'float' },
      'sales',
    ],
    data: orders,
  });
  const note = document.createElement('p');
  note.className = 'demo-answer';
  note.setAttribute('role', 'status');
  const tell = (text: string) => {
    note.textContent = text;
  };

  const grid = new GridPanel({
    renderTo: host,
    title: 'Orders',
    height: 480,
    store,
    columns: [
      { wtype: 'rownumberer', width: 40 },
      {
        wtype: 'templatecolumn',
        text: 'Customer',
        dataIndex: 'customer',
        flex: 1,
        minWidth: 180,
        // Templates write markup, so what people have typed is encoded.
        tpl: '{customer:htmlEncode} <span class="demo-town">{town:htmlEncode}</span>',
      },
      { wtype: 'datecolumn', text: 'Due', dataIndex: 'due', width: 72, format: 'j M' },
      { wtype: 'numbercolumn', text: 'Net €', dataIndex: 'net', width: 88, align: 'end' },
      {
        wtype: 'booleancolumn',
        text: 'By',
        dataIndex: 'express',
        width: 72,
        trueText: 'Express',
        falseText: 'Post',
      },
      {
        wtype: 'widgetcolumn',
        text: 'Sales',
        dataIndex: 'sales',
        width: 104,
        // There are only as many charts as rows in sight.
        widget: {
          wtype: 'sparklineline',
          lineColor: getComputedStyle(host).getPropertyValue('--w-accent-color'),
        },
      },
      { wtype: 'checkcolumn', text: 'Paid', dataIndex: 'paid', width: 96, headerCheckbox: true },
      {
        wtype: 'widgetcolumn',
        text: 'Sent',
        dataIndex: 'sent',
        width: 104,
        widget: { wtype: 'progress', textTpl: '{percent}%' },
      },
      {
        wtype: 'widgetcolumn',
        width: 88,
        widget: {
          wtype: 'button',
          text: 'Pack',
          bind: { disabled: '{!record.paid}' },
          handler(button: any) {
            const record = button.getWidgetRecord();
            record.set('sent', Math.min(1, record.get('sent') + 0.1));
          },
        },
      },
      {
        wtype: 'actioncolumn',
        width: 64,
        items: [
          {
            iconCls: 'w-icon-mail',
            tooltip: 'Remind of the invoice',
            isDisabled: (_view, _row, _column, _item, record) => record.get('paid'),
            handler: (_view, _row, _column, _item, _event, record) =>
              tell(`${record.get('customer')} gets a letter.`),
          },
          {
            iconCls: 'w-icon-delete',
            tooltip: 'Cancel the order',
            handler(_view, _row, _column, _item, _event, record) {
              store.remove(record);
              tell(`Order ${record.id} is cancelled.`);
            },
          },
        ],
      },
    ],
  });
  host.append(note);
  const observer = new ResizeObserver(() => grid.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    grid.destroy();
    store.destroy();
  };
}
