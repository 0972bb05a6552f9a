import './demo.scss';
import { Container, DatePicker, DateUtil, Dova, Format, type FormPanel, Store, TimeField } from '../../src';
import { chosenLanguage, loadLanguages, speak } from '../locale';
import type { Section } from '../section';

export const group: Section['group'] = 'Foundation';
export const order = 3;
export const title = 'Languages';
export const summary =
  'Texts, dates and numbers of the widgets in each language pack. Choose one, and all examples are shown in it; an application loads its own before it makes its widgets.';

const visits = Array.from({ length: 45 }, (_, id) => ({ id }));

function createWidgets(host: HTMLElement): Container {
  const today = new Date();
  const isWide = host.offsetWidth >= 500;
  const store = new Store({
    fields: ['id'],
    pageSize: 20,
    autoLoad: true,
    proxy: { type: 'memory', enablePaging: true, data: visits },
  });
  const written = [
    DateUtil.format(today, 'l'),
    DateUtil.format(today, DatePicker.prototype.monthYearFormat),
    Format.date(today),
    DateUtil.format(today, TimeField.prototype.format),
    Format.currency(1234.5),
  ];
  return new Container({
    renderTo: host,
    maxWidth: 720,
    defaults: { margin: '0 0 12 0' },
    items: [
      { wtype: 'component', html: written.map(Format.htmlEncode).join(' · ') },
      {
        wtype: 'container',
        layout: isWide ? { type: 'hbox', align: 'top' } : 'auto',
        items: [
          { wtype: 'datepicker', margin: '0 24 16 0' },
          {
            wtype: 'form',
            flex: 1,
            border: false,
            cls: 'demo-bare',
            defaults: { anchor: '100%', labelAlign: 'top', msgTarget: 'under' },
            items: [
              { wtype: 'textfield', fieldLabel: 'Name', allowBlank: false },
              {
                wtype: 'datefield',
                fieldLabel: 'Date',
                value: today,
                maxValue: DateUtil.add(today, 'd', -1),
              },
              { wtype: 'numberfield', fieldLabel: 'Number', value: 1234.5, maxValue: 100 },
            ],
            listeners: { afterrender: (form) => (form as FormPanel).getForm().isValid() },
          },
        ],
      },
      {
        wtype: 'pagingtoolbar',
        cls: 'demo-bar',
        store,
        displayInfo: true,
      },
      {
        wtype: 'button',
        text: 'Message',
        handler: () =>
          Dova.Msg.show({
            title: 'Message',
            message: 'Shall it be sent?',
            buttons: Dova.Msg.YESNOCANCEL,
            icon: Dova.Msg.QUESTION,
          }),
      },
    ],
  });
}

export function render(host: HTMLElement) {
  host.innerHTML = `<p><label>Language <select class="demo-button"></select></label></p><div></div>`;
  const select = host.querySelector('select') as HTMLSelectElement;
  const place = host.querySelector('div') as HTMLElement;
  let widgets = createWidgets(place);
  loadLanguages().then((languages) => {
    select.append(...languages.map(({ code, name }) => new Option(name, code)));
    select.value = chosenLanguage();
    select.addEventListener('change', () => {
      widgets.destroy();
      speak(languages[select.selectedIndex] as (typeof languages)[0]);
      widgets = createWidgets(place);
    });
  });
  return () => widgets.destroy();
}
