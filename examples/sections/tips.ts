import './tips.scss';
import { Container, StringUtil, ToolTip, widget } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Panels and windows';
export const order = 3;
export const title = 'Tips';
export const summary = 'Rest the mouse on anything here: it has something to say.';

/** What a tip says is markup. */
const said = {
  Text: 'Sends the order to Bremen',
  'With a title': { title: 'Brinkmann Elektro', text: 'Net 30 days<br>Gate 4, before 10:00' },
  'At once': { text: 'No waiting', showDelay: 0 },
  'Until you press': { text: 'It stays while you read.', autoHide: false, anchor: 'top' },
};

const sides = ['top', 'right', 'bottom', 'left'] as const;

const orders = [
  { customer: 'Hotel Adler', note: 'Ring twice, the bell is faint.' },
  { customer: 'Radhaus Süd', note: 'Closed on Mondays.' },
  { customer: 'Weingut Lenz', note: 'Leave it with the neighbours.' },
];

export function render(host: HTMLElement) {
  const page = new Container({
    renderTo: host,
    defaults: { margin: '0 0 20 0' },
    items: [
      {
        wtype: 'container',
        defaultType: 'button',
        defaults: { margin: '0 8 8 0' },
        items: Object.entries(said).map(([text, tooltip]) => widget('button', { text, tooltip })),
      },
      {
        wtype: 'container',
        defaults: { margin: '0 8 8 0' },
        items: sides.map((anchor) =>
          widget('button', { text: `Arrow: ${anchor}`, tooltip: { text: 'This one', anchor } }),
        ),
      },
      {
        wtype: 'component',
        cls: 'demo-notes',
        html: orders
          .map(({ customer }) => `<div class="demo-note">${StringUtil.htmlEncode(customer)}</div>`)
          .join(''),
      },
    ],
  });

  // One tip for all rows, which asks for its text when it shows.
  const notes = new ToolTip({
    target: page.items.last(),
    delegate: '.demo-note',
    trackMouse: true,
    listeners: {
      hovertarget(tip, _current, row) {
        const index = [...(row.parentElement as Element).children].indexOf(row);
        tip.update(StringUtil.htmlEncode(orders[index]?.note));
      },
    },
  });
  return () => {
    notes.destroy();
    page.destroy();
  };
}
