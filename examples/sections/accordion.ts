import './demo.scss';
import { Container, type Item, type PanelOptions } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Panels and windows';
export const title = 'Accordion';
export const summary =
  'Panels share one column. A click on a title opens its panel, as Enter does; the arrow keys go from title to title.';

const order: Partial<PanelOptions>[] = [
  {
    title: 'Customer',
    iconCls: 'w-icon-user',
    html: 'Hotel Adler<br>Am Markt 4<br>34117 Kassel',
  },
  {
    title: 'Delivery',
    iconCls: 'w-icon-truck',
    html: 'Gate 4, before 10:00.<br>Two boxes, 18 kg.',
  },
  { title: 'Invoice', collapsed: true, iconCls: 'w-icon-edit', html: '2,838.00 €, due on 3 March.' },
  { title: 'Notes', collapsed: true, iconCls: 'w-icon-info', html: 'Call first.' },
];

const accordion = (panelTitle: string, layout: object): Item => ({
  title: panelTitle,
  height: 360,
  margin: '0 8 12 0',
  plugins: 'responsive',
  responsiveConfig: { 'width < 900': { columnWidth: 1 }, 'width >= 900': { columnWidth: 0.5 } },
  layout: { type: 'accordion', ...layout },
  defaults: { bodyPadding: '8 var(--w-inset)' },
  items: order,
});

export function render(host: HTMLElement) {
  const view = new Container({
    renderTo: host,
    cls: 'demo-canvas',
    layout: 'column',
    items: [accordion('One open panel', {}), accordion('Several', { multi: true })],
  });
  const observer = new ResizeObserver(() => view.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    view.destroy();
  };
}
