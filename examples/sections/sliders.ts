import './demo.scss';
import { Container, StringUtil, widget } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Fields';
export const order = 5;
export const title = 'Sliders';
export const summary =
  'Numbers on a track: drag a thumb, click the track, or use the arrow keys, Page Up and Home.';

const euros = ({ value }: { value: number }) => `${value} €`;

/** Light sliders, as grids have them in every row. */
const stock = [
  { article: 'Floor lamp, black', share: 80 },
  { article: 'Desk lamp, brass', share: 35 },
  { article: 'Coat rack, oak', share: 10 },
];

export function render(host: HTMLElement) {
  const page = new Container({
    renderTo: host,
    viewModel: { data: { discount: 30 } },
    items: [
      {
        wtype: 'container',
        layout: 'form',
        maxWidth: 420,
        margin: '0 0 20 0',
        defaults: { labelSeparator: '' },
        items: [
          // The view model gets the value when the thumb is let go.
          {
            wtype: 'slider',
            fieldLabel: 'Discount',
            bind: '{discount}',
            tipText: ({ value }) => `${value}%`,
          },
          { wtype: 'slider', fieldLabel: 'Parcels', value: 20, maxValue: 100, increment: 10 },
          {
            wtype: 'multislider',
            fieldLabel: 'Price',
            values: [200, 700],
            maxValue: 1000,
            increment: 25,
            tipText: euros,
          },
          { wtype: 'slider', fieldLabel: 'Weight', value: 55, disabled: true },
        ],
      },
      { wtype: 'component', cls: 'demo-caption', bind: 'A discount of {discount} per cent.' },
      {
        wtype: 'container',
        layout: 'hbox',
        margin: '20 0 0 0',
        defaults: { margin: '0 24 0 0' },
        items: [40, 65, 80].map((value, index) =>
          widget('slider', { vertical: true, height: 140, value, ariaLabel: `Bay ${index + 1}` }),
        ),
      },
      {
        wtype: 'container',
        layout: { type: 'table', columns: 2 },
        margin: '20 0 0 0',
        items: stock.flatMap(({ article, share }) => [
          widget('component', {
            cls: 'demo-caption',
            html: StringUtil.htmlEncode(article),
            margin: '0 16 0 0',
          }),
          widget('sliderwidget', { value: share, width: 160, ariaLabel: article }),
        ]),
      },
    ],
  });
  return () => page.destroy();
}
