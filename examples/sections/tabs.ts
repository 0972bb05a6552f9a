import './demo.scss';
import { Container, type TabPanelOptions, widget } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Buttons and menus';
export const order = 3;
export const title = 'Tabs';
export const summary =
  'Cards with a tab for each, on any side. The arrow keys lead from tab to tab, and Delete closes one.';

/** Texts begin below the first letter of the first tab, wherever the theme has that. */
const inset = '12 var(--w-inset)';

const months = ['January', 'February', 'March', 'April', 'May', 'June', 'July', 'August', 'September'];

const lines = [
  { article: 'Floor lamp, brass', count: 18 },
  { article: 'Floor lamp, black', count: 4 },
];

/** Every kind of tab. */
const order20431 = (): Partial<TabPanelOptions> => ({
  height: 140,
  activeTab: 2,
  items: [
    { title: 'Order', iconCls: 'w-icon-document', html: 'Hotel Adler, 22 floor lamps' },
    { title: 'Delivery', iconCls: 'w-icon-truck', html: 'Gate 4, before 10:00' },
    {
      title: 'Lines',
      wtype: 'grid',
      bodyPadding: 0,
      store: { fields: ['article', 'count'], data: lines },
      columns: [
        { text: 'Article', dataIndex: 'article', flex: 1 },
        { wtype: 'numbercolumn', text: 'Count', dataIndex: 'count', format: '0', align: 'end' },
      ],
    },
    { title: 'History', html: 'Ordered on 27 February, by telephone' },
    { title: 'Note', closable: true, html: 'Ring twice, the bell is faint.' },
    { title: 'Another note', closable: true, html: 'Closed on Mondays.' },
    { title: 'Invoice', disabled: true },
  ],
});

const sides: Partial<TabPanelOptions>[] = [
  { tabPosition: 'bottom', items: months.slice(0, 3).map((name) => ({ title: name, html: name })) },
  { tabPosition: 'left', items: ['Lines', 'Notes'].map((name) => ({ title: name, html: name })) },
  { tabPosition: 'right', items: ['Lines', 'Notes'].map((name) => ({ title: name, html: name })) },
];

/** Too many for the bar: they scroll, or those without room stand in a menu. */
const crowded: Partial<TabPanelOptions>[] = [
  {},
  { tabBar: { layout: { type: 'hbox', overflowHandler: 'menu' } } },
  { title: '2026', tabBarHeaderPosition: 1, tabBar: { flex: 4 } },
];

/** Tab panels side by side, as many to a row as there is room for. */
const row = (panels: Partial<TabPanelOptions>[]) =>
  widget('container', {
    layout: 'column',
    defaults: {
      plugins: 'responsive',
      responsiveConfig: { 'width < 900': { columnWidth: 1 }, 'width >= 900': { columnWidth: 1 / 3 } },
    },
    items: panels.map((options) => ({
      wtype: 'tabpanel' as const,
      height: 140,
      margin: '0 8 12 0',
      defaults: { bodyPadding: inset },
      ...options,
    })),
  });

export function render(host: HTMLElement) {
  const page = new Container({
    renderTo: host,
    cls: 'demo-canvas',
    layout: { type: 'vbox', align: 'stretch' },
    items: [
      widget('tabpanel', { margin: '0 8 12 0', defaults: { bodyPadding: inset }, ...order20431() }),
      row(sides),
      row(
        crowded.map((options) => ({
          ...options,
          items: months.map((name) => ({ title: name, html: name })),
        })),
      ),
    ],
  });
  const observer = new ResizeObserver(() => page.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    page.destroy();
  };
}
