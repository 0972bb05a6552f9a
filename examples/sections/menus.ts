import './demo.scss';
import { Container, Menu, type MenuOptions, widget } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Buttons and menus';
export const order = 2;
export const title = 'Menus';
export const summary =
  'Menus of a bar, of buttons and below the pointer. What a tool bar has no room for goes into a menu, too.';

type Items = MenuOptions['items'];
type Handler = (item: { text: string }) => void;

const file = (handler: Handler): Items => [
  { text: 'New order', iconCls: 'w-icon-add', handler },
  { text: 'Open…', iconCls: 'w-icon-folder-open', handler },
  {
    text: 'Send to',
    iconCls: 'w-icon-truck',
    menu: [
      { text: 'Bremen', handler },
      { text: 'Kassel', menu: ['Hall A', 'Hall B'].map((text) => ({ text, handler })) },
    ],
  },
  '-',
  { text: 'Print', iconCls: 'w-icon-print', handler },
  { text: 'Delete', iconCls: 'w-icon-delete', disabled: true },
];

/** Check items stand alone, or exclude each other as a group. */
const view = (): Items => [
  { text: 'Net prices', checked: true },
  { text: 'Weights', checked: false },
  '-',
  'Rows',
  ...['Dense', 'Roomy'].map((text, index) => ({
    text,
    group: 'rows',
    checked: !index,
    hideOnClick: false,
  })),
];

const tools = (handler: Handler) => [
  { text: 'Plan', iconCls: 'w-icon-calendar', handler },
  { text: 'Print', iconCls: 'w-icon-print', handler },
  '-',
  {
    text: 'Export',
    iconCls: 'w-icon-download',
    menu: ['As a table', 'As a text'].map((text) => ({ text, handler })),
  },
  { text: 'Follow', iconCls: 'w-icon-bell', enableToggle: true },
  { wtype: 'segmentedbutton' as const, value: 0, items: ['Day', 'Week', 'Month'].map((text) => ({ text })) },
];

export function render(host: HTMLElement) {
  const message = widget('component', { cls: 'demo-caption', html: 'Nothing chosen yet.' });
  const choose: Handler = ({ text }) => message.update(`Chosen: ${text}`);
  const contextMenu = new Menu({ items: file(choose), autoFocus: true });

  const page = new Container({
    renderTo: host,
    layout: { type: 'vbox', align: 'stretch' },
    defaults: { margin: '0 0 20 0' },
    items: [
      {
        wtype: 'menubar',
        cls: 'demo-bar',
        items: [
          { text: 'File', menu: file(choose) },
          { text: 'View', menu: view() },
          { text: 'Help', menu: [{ text: 'Keys' }, { text: 'About' }] },
        ],
      },
      {
        wtype: 'container',
        layout: 'hbox',
        defaults: { margin: '0 8 0 0' },
        items: [
          { wtype: 'button', text: 'Order', menu: file(choose) },
          {
            wtype: 'splitbutton',
            text: 'New',
            ui: 'primary',
            arrowTooltip: 'More kinds',
            menu: file(choose),
          },
          {
            wtype: 'cycle',
            showText: true,
            prependText: 'Rows: ',
            items: [{ text: 'dense' }, { text: 'roomy' }],
          },
        ],
      },
      {
        wtype: 'component',
        cls: 'demo-box',
        height: 100,
        html: 'Click here with the right button.',
        listeners: {
          contextmenu: {
            element: 'el',
            fn(event) {
              event.preventDefault();
              contextMenu.showAt(event.getXY());
            },
          },
        },
      },
      {
        wtype: 'container',
        layout: { type: 'hbox', align: 'stretch' },
        items: [
          {
            wtype: 'toolbar',
            cls: 'demo-bar',
            enableOverflow: true,
            width: Math.min(300, host.offsetWidth - 120),
            items: tools(choose),
          },
          {
            wtype: 'component',
            cls: 'demo-caption',
            flex: 1,
            split: true,
            padding: '5 8',
            html: 'Drag the edge.',
          },
        ],
      },
      message,
    ],
  });
  const observer = new ResizeObserver(() => page.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    contextMenu.destroy();
    page.destroy();
  };
}
