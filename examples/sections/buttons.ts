import './demo.scss';
import { type ButtonOptions, Component, Container, widget } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Buttons and menus';
export const order = 1;
export const title = 'Buttons';
export const summary = 'Buttons of every kind in all their states, alone and on tool bars.';

/** What the pointer and the keyboard do to buttons; here it stays. */
const states = {
  Rest: {},
  Hover: { cls: 'w-btn-over' },
  Focus: { cls: 'w-btn-focus demo-focus' },
  Pressed: { pressed: true, enableToggle: true },
  Disabled: { disabled: true },
};

type Kind = Partial<ButtonOptions> & { wtype?: 'splitbutton' };

const kinds: Record<string, Kind> = {
  Default: { text: 'Discard' },
  Primary: { ui: 'primary', text: 'Save' },
  'On tool bars': { ui: 'default-toolbar', iconCls: 'w-icon-edit', text: 'Edit' },
  'With a menu': {
    iconCls: 'w-icon-download',
    text: 'Export',
    menu: [{ text: 'As a sheet' }, { text: 'As a letter' }],
  },
  'Icon alone': { ui: 'default-toolbar', iconCls: 'w-icon-print', tooltip: 'Print', ariaLabel: 'Print' },
  Split: {
    wtype: 'splitbutton',
    ui: 'primary',
    iconCls: 'w-icon-add',
    text: 'New',
    arrowTooltip: 'More kinds',
    menu: [{ text: 'Order' }, { text: 'Customer' }],
  },
};

const days = [{ text: 'Day' }, { text: 'Week' }, { text: 'Month' }];
const caption = (html = '') => new Component({ cls: 'demo-caption', html });

const make = ({ wtype, ...kind }: Kind, state: Partial<ButtonOptions>) =>
  widget(wtype ?? 'button', { ...kind, ...state });

/** A line for each kind, with a column for each state. */
const table = () => ({
  layout: { type: 'table' as const, columns: 6 },
  defaults: { margin: '0 20 8 0' },
  items: [
    ...['', ...Object.keys(states)].map(caption),
    ...Object.entries(kinds).flatMap(([name, kind]) => [
      caption(name),
      ...Object.values(states).map((state) => make(kind, state)),
    ]),
  ],
});

/** The same where there is no room for columns: one state below the other. */
const list = () => ({
  defaults: { margin: '0 8 8 0' },
  items: Object.entries(states).flatMap(([name, state]) => [
    caption(name),
    ...Object.values(kinds).map((kind) => make(kind, state)),
  ]),
});

/** The same button in each scale. */
const scales = (options: Partial<ButtonOptions>) =>
  ['small', 'medium', 'large'].map((scale) =>
    widget('button', { ...options, scale, iconAlign: scale === 'large' ? 'top' : 'left' }),
  );

export function render(host: HTMLElement) {
  const message = widget('tbtext', { text: 'No changes' });
  const view = new Container({
    renderTo: host,
    layout: { type: 'vbox', align: 'stretch' },
    defaults: { margin: '0 0 20 0' },
    items: [
      { wtype: 'container', ...(host.offsetWidth < 700 ? list() : table()) },
      {
        wtype: 'container',
        defaults: { margin: '0 8 8 0' },
        items: [
          ...scales({ text: 'Copy', iconCls: 'w-icon-copy' }),
          ...scales({ text: 'Save', iconCls: 'w-icon-check', ui: 'primary' }),
        ],
      },
      {
        wtype: 'container',
        layout: 'hbox',
        defaults: { margin: '0 20 0 0' },
        items: [
          { wtype: 'segmentedbutton', value: 0, items: days },
          { wtype: 'segmentedbutton', allowMultiple: true, vertical: true, value: [0, 1], items: days },
        ],
      },
      {
        wtype: 'toolbar',
        cls: 'demo-bar',
        overflowHandler: 'scroller',
        items: [
          { text: 'Plan', iconCls: 'w-icon-calendar', handler: () => message.setText('Planned') },
          { text: 'Print', iconCls: 'w-icon-print', handler: () => message.setText('Printed') },
          '-',
          { wtype: 'segmentedbutton', value: 0, items: days },
          {
            wtype: 'cycle',
            showText: true,
            items: [
              { text: 'List', iconCls: 'w-icon-list' },
              { text: 'Board', iconCls: 'w-icon-board' },
              { text: 'Chart', iconCls: 'w-icon-chart' },
            ],
          },
          '->',
          message,
          { text: 'Save', ui: 'primary', handler: () => message.setText('Saved') },
        ],
      },
    ],
  });
  const observer = new ResizeObserver(() => view.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    view.destroy();
  };
}
