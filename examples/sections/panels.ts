import './demo.scss';
import { Container, type Item, type PanelOptions, type ToolOptions } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Panels and windows';
export const order = 1;
export const title = 'Panels';
export const summary =
  'Titles, tools and bars on every side. Panels collapse to a bar, and regions slide out over the others.';

/** Texts begin below the first letter of the title, wherever the theme has that. */
const inset = '12 var(--w-inset)';

/** What the pointer and the keyboard do to tools; here it stays. */
const tools: Partial<ToolOptions>[] = [
  { type: 'refresh', tooltip: 'At rest' },
  { type: 'settings', tooltip: 'Under the pointer', cls: 'w-tool-over' },
  { type: 'pin', tooltip: 'Pressed', cls: 'w-tool-pressed' },
  { type: 'maximize', tooltip: 'With the focus', cls: 'demo-focus' },
  { type: 'help', tooltip: 'Disabled', disabled: true },
];

const bars = (): Item => ({
  title: 'Deliveries',
  iconCls: 'w-icon-truck',
  tools,
  collapsible: true,
  closable: true,
  tbar: [
    { text: 'Plan', iconCls: 'w-icon-calendar' },
    { text: 'Print', iconCls: 'w-icon-print' },
    '-',
    { iconCls: 'w-icon-more', tooltip: 'More' },
  ],
  buttons: [{ text: 'Discard' }, { text: 'Save', ui: 'primary' }],
  html: 'Title, icons and text begin on one line.',
});

/** Headers on all sides, and what they can say. */
const headers: Partial<PanelOptions>[] = [
  { title: 'Left', headerPosition: 'left', iconCls: 'w-icon-box' },
  {
    title: 'Right',
    headerPosition: 'right',
    titleRotation: 2,
    tools: [{ type: 'search', tooltip: 'Search' }],
  },
  { title: 'Below, in the middle', headerPosition: 'bottom', titleAlign: 'center' },
  { title: 'Icon at the end', iconCls: 'w-icon-info', iconAlign: 'right', titleAlign: 'right' },
  { title: 'With a frame', frame: true, tools: [{ type: 'plus', tooltip: 'Add' }] },
  { html: 'No title, no header.' },
];

/** The ways in which a panel gives up its room. */
const collapsing: Partial<PanelOptions>[] = [
  { title: 'To its header', collapsed: true },
  { title: 'To the left', collapseDirection: 'left' },
  { title: 'By a click on the title', titleCollapse: true, hideCollapseTool: true },
];

const regions = (): Item => ({
  wtype: 'container',
  layout: 'border',
  height: 300,
  defaults: { bodyPadding: inset, collapsible: true, split: true },
  items: [
    { region: 'west', title: 'Warehouses', width: 180, html: 'Bremen<br>Kassel<br>Trier' },
    {
      region: 'east',
      title: 'Details',
      width: 200,
      collapsed: true,
      html: 'Slides out at a click on the bar, and back when the pointer leaves.',
    },
    { region: 'south', title: 'Lines', height: 90, collapseMode: 'mini', html: 'Collapses to a line.' },
    {
      region: 'center',
      title: 'Orders',
      collapsible: false,
      split: false,
      html: 'The others leave the rest.',
    },
  ],
});

/** Panels side by side, as many to a row as there is room for. */
const row = (panels: Partial<PanelOptions>[], columns: number): Item => ({
  wtype: 'container',
  layout: 'column',
  margin: '0 0 4 0',
  defaults: {
    height: 120,
    margin: '0 8 8 0',
    bodyPadding: inset,
    html: 'Text',
    plugins: 'responsive',
    responsiveConfig: { 'width < 900': { columnWidth: 1 }, 'width >= 900': { columnWidth: 1 / columns } },
  },
  items: panels,
});

export function render(host: HTMLElement) {
  const view = new Container({
    renderTo: host,
    cls: 'demo-canvas',
    layout: { type: 'vbox', align: 'stretch' },
    defaults: { margin: '0 8 12 0' },
    items: [
      { bodyPadding: inset, ...(bars() as object) },
      row(headers, 3),
      row(
        collapsing.map((options) => ({ collapsible: true, ...options })),
        3,
      ),
      regions(),
    ],
  });
  const observer = new ResizeObserver(() => view.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    view.destroy();
  };
}
