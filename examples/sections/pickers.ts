import './demo.scss';
import './pickers.scss';
import { type Component, Container, DateUtil, type Item, widget } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Fields';
export const order = 4;
export const title = 'Pickers';
export const summary =
  'Days, months and colours. Arrow keys move among days, with Ctrl among months and years; Enter chooses.';

/** From today on, but not on Sundays, nor on Christmas Day of any year. */
const deliveries = {
  minDate: new Date(),
  minText: 'This day is over',
  disabledDays: [0],
  disabledDaysText: 'No deliveries on Sundays',
  // In which `disabledDates` are written. Each language has another one.
  format: 'Y-m-d',
  disabledDates: ['12-25$'],
  disabledDatesText: 'Closed at Christmas',
  startDay: 1,
};

export function render(host: HTMLElement) {
  const message = widget('component', { cls: 'demo-caption', html: 'Nothing chosen yet.' });
  const tell = (_picker: Component, chosen: Date | string) => {
    message.update(
      `Chosen: ${typeof chosen === 'string' ? `#${chosen}` : DateUtil.format(chosen, 'l, j F Y')}`,
    );
  };
  const example = (caption: string, item: Item): Item => ({
    wtype: 'container',
    cls: 'demo-picker',
    shrinkWrap: true,
    items: [{ wtype: 'component', cls: 'demo-caption', html: caption }, item],
  });

  const page = new Container({
    renderTo: host,
    items: [
      {
        wtype: 'container',
        items: [
          example('Date', { wtype: 'datepicker', listeners: { select: tell }, ...deliveries }),
          example('Month', {
            wtype: 'monthpicker',
            value: new Date(),
            listeners: {
              okclick: (_picker, [month, year]) =>
                message.update(`Chosen: ${DateUtil.monthNames[month ?? 0]} ${year}`),
            },
          }),
          example('Colour', { wtype: 'colorpicker', value: '3366FF', listeners: { select: tell } }),
        ],
      },
      {
        wtype: 'container',
        defaults: { margin: '0 8 16 0' },
        items: [
          {
            wtype: 'button',
            text: 'Delivery',
            iconCls: 'w-icon-calendar',
            menu: { wtype: 'datemenu', ...deliveries, listeners: { select: tell } },
          },
          {
            wtype: 'button',
            text: 'Colour of the label',
            menu: { wtype: 'colormenu', listeners: { select: tell } },
          },
        ],
      },
      message,
    ],
  });
  return () => page.destroy();
}
