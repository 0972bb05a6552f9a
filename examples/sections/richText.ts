import './demo.scss';
import { Container, Dova, DovaWindow, type HtmlEditor } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Fields';
export const order = 3;
export const title = 'Text with formatting';
export const summary =
  'Letters as people expect to write them. The last button shows the markup, which can be edited, too.';

const letter =
  'Dear Ms Yılmaz,<div><br></div><div><b>12 lamps</b> are on their way. They arrive</div>' +
  '<ul><li>on Tuesday, 3 March</li><li>at gate 4, <i>before</i> 10:00</li></ul>';

/** Wherever the window goes, the text stays, with the caret in it. */
function openWindow(): void {
  new DovaWindow({
    title: 'Note to the driver',
    width: 340,
    height: 220,
    minWidth: 220,
    layout: 'fit',
    bodyPadding: '4 var(--w-inset) 12',
    defaultFocus: 'htmleditor',
    items: [{ wtype: 'htmleditor', ariaLabel: 'Note', value: 'Ring twice, <u>the bell is faint</u>.' }],
  }).show();
}

export function render(host: HTMLElement) {
  const showMarkup = ({ value }: HtmlEditor) => page.down('#markup').update(Dova.htmlEncode(value));

  const page = new Container({
    renderTo: host,
    items: [
      {
        wtype: 'tabpanel',
        height: 260,
        maxWidth: 760,
        defaults: { layout: 'fit', bodyPadding: '12 var(--w-inset)' },
        items: [
          {
            title: 'Letter',
            items: [
              {
                wtype: 'htmleditor',
                ariaLabel: 'Letter',
                value: letter,
                listeners: { change: showMarkup, initialize: showMarkup },
              },
            ],
          },
          {
            title: 'Reminder',
            items: [{ wtype: 'htmleditor', ariaLabel: 'Reminder', value: 'Have the lamps arrived?' }],
          },
        ],
      },
      { wtype: 'component', cls: 'demo-caption', margin: '16 0 0 0', html: 'What is saved' },
      { wtype: 'component', itemId: 'markup', maxWidth: 760, margin: '0 0 16 0', ariaRole: 'note' },
      {
        wtype: 'container',
        layout: 'column',
        defaults: { margin: '0 20 16 0', width: 260, height: 140, labelAlign: 'top', labelSeparator: '' },
        items: [
          {
            wtype: 'htmleditor',
            fieldLabel: 'With little room',
            value: 'The rest is in the menu.',
          },
          {
            wtype: 'htmleditor',
            fieldLabel: 'Read-only',
            readOnly: true,
            value: 'Links <a href="https://example.org/">can be followed</a>.',
          },
        ],
      },
      { wtype: 'button', text: 'Write in a window', handler: openWindow },
    ],
  });
  const observer = new ResizeObserver(() => page.updateLayout());
  observer.observe(host);
  return () => {
    observer.disconnect();
    page.destroy();
  };
}
