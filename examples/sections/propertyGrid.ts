import { Format, PropertyGrid } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Grids';
export const order = 8;
export const title = 'Properties';
export const summary =
  'An object is edited in place: each property by a field for its kind of value. A click or Enter begins, Esc drops what was typed.';

export function render(host: HTMLElement) {
  const label = {
    text: 'Handle with care',
    width: 62,
    height: 29,
    framed: true,
    printedOn: new Date(2026, 2, 9),
    orientation: 'Landscape',
    colour: '#1f6feb',
  };
  const object = document.createElement('pre');
  object.className = 'demo-answer';
  const tell = () => {
    object.textContent = JSON.stringify(label, null, 2);
  };
  tell();

  const grid = new PropertyGrid({
    renderTo: host,
    title: 'Label',
    width: Math.min(400, host.offsetWidth),
    nameColumnWidth: 160,
    source: label,
    sourceConfig: {
      text: { displayName: 'Text' },
      width: {
        displayName: 'Width (mm)',
        editor: { wtype: 'numberfield', minValue: 10, maxValue: 102, selectOnFocus: true },
      },
      height: {
        displayName: 'Height (mm)',
        editor: { wtype: 'numberfield', minValue: 10, maxValue: 150, selectOnFocus: true },
      },
      framed: {
        displayName: 'Frame',
        renderer: (framed) => (framed ? 'Yes' : 'No'),
        editor: {
          wtype: 'combobox',
          editable: false,
          store: [
            [true, 'Yes'],
            [false, 'No'],
          ],
        },
      },
      printedOn: { displayName: 'Printed on', renderer: (date) => Format.date(date) },
      orientation: {
        displayName: 'Orientation',
        editor: { wtype: 'combobox', editable: false, store: ['Landscape', 'Portrait'] },
      },
      colour: { displayName: 'Colour' },
    },
    listeners: { propertychange: tell },
  });
  host.append(object);

  return () => grid.destroy();
}
