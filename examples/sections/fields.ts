import './demo.scss';
import './fields.scss';
import { Component, Container, type TextField, widget } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Fields';
export const order = 1;
export const title = 'Fields';
export const summary =
  'Texts, numbers and notes in all their states, and a form that says at once what is wrong.';

const isWrong = () => 'Not known here';

/** What pointer, keyboard and program do to fields; here it stays. */
const states = {
  Rest: {},
  Hover: { cls: 'demo-hover' },
  Focus: {
    listeners: { afterrender: (field: TextField) => field.triggerWrap.addCls(field.triggerWrapFocusCls) },
  },
  'Read-only': { readOnly: true },
  Disabled: { disabled: true },
  Invalid: { validator: isWrong, listeners: { afterrender: (field: TextField) => field.validate() } },
};

/** Triggers of the application's own. */
const clear = {
  cls: 'w-form-clear-trigger',
  tooltip: 'Clear',
  handler: (field: TextField) => field.setValue(''),
};
const search = { cls: 'w-form-search-trigger', tooltip: 'Search', weight: 1 };

const kinds = {
  Text: { wtype: 'textfield', value: 'Hotel Adler' },
  Empty: { wtype: 'textfield', emptyText: 'Customer', validateBlank: true },
  Number: { wtype: 'numberfield', value: 22 },
  'Combo box': { wtype: 'combobox', value: 'Kassel', store: ['Bremen', 'Kassel', 'Trier'] },
  Date: { wtype: 'datefield', value: new Date(2026, 2, 3), format: 'j M Y' },
  Time: {
    wtype: 'timefield',
    value: '10:30',
    format: 'H:i',
    triggers: { clear: { ...clear, weight: -1 } },
  },
  Triggers: { wtype: 'textfield', value: 'Kassel', triggers: { clear, search } },
  Note: { wtype: 'textarea', value: 'Gate 4, before 10:00.' },
} as const;

const caption = (html = '') => new Component({ cls: 'demo-caption', html });

const table = () =>
  widget('container', {
    layout: { type: 'table', columns: 7 },
    scrollable: 'x',
    defaults: { margin: '0 10 8 0' },
    items: [
      ...['', ...Object.keys(states)].map(caption),
      ...Object.entries(kinds).flatMap(([name, kind]) => [
        caption(name),
        ...Object.entries(states).map(([state, options]) =>
          widget({ ...kind, ...options, width: 136, ariaLabel: `${name}, ${state}` }),
        ),
      ]),
    ],
  });

/** Everything in it can be done without a mouse: arrow keys count, Tab goes on, Enter in a note ends a line. */
const form = () =>
  widget('container', {
    layout: 'form',
    maxWidth: 420,
    defaults: { labelSeparator: '', msgTarget: 'under' },
    items: [
      { wtype: 'textfield', fieldLabel: 'Name', allowBlank: false, value: 'Jonas Petersen' },
      {
        wtype: 'textfield',
        fieldLabel: 'Postcode',
        value: '4873',
        maskRe: /\d/,
        regex: /^\d{5}$/,
        regexText: 'A postcode has five digits.',
        listeners: { afterrender: (field: TextField) => field.validate() },
      },
      { wtype: 'textfield', fieldLabel: 'E-mail', vtype: 'email', emptyText: 'user@example.com' },
      { wtype: 'numberfield', fieldLabel: 'Parcels', value: 3, minValue: 1, maxValue: 12 },
      { wtype: 'textarea', fieldLabel: 'Note', grow: true, emptyText: 'Grows with its lines' },
    ],
  });

export function render(host: HTMLElement) {
  const view = new Container({
    renderTo: host,
    layout: { type: 'vbox', align: 'stretch' },
    defaults: { margin: '0 0 20 0' },
    items: [table(), form()],
  });
  const observer = new ResizeObserver(() => view.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    view.destroy();
  };
}
