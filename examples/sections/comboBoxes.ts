import { define, FormPanel, Memory, ResultSet, Store } from '../../src';
import type { Section } from '../section';

export const group: Section['group'] = 'Fields';
export const order = 2;
export const title = 'Combo boxes';
export const summary =
  'Type a few letters, or press Down; Enter or Tab chooses. Nothing you type gets lost, however late the server answers.';

const kinds = 'Hotel Weingut Tischlerei Radhaus Praxis Gasthof Elektro Kita Bäckerei'.split(' ');
const names = 'Adler Brinkmann Lenz Sonnenhof Süd Voss Yilmaz Petersen Krüger Ott'.split(' ');
const towns = 'Bremen Kassel Trier Ulm Kiel Köln Jena Aachen Passau Emden Fulda'.split(' ');
const pick = (list: string[], index: number) => list[index % list.length];

const customers = Array.from({ length: 10_000 }, (_, index) => ({
  id: index + 1,
  text: `${pick(kinds, index)} ${pick(names, index >> 1)}, ${pick(towns, index >> 2)} ${index + 1}`,
}));

let isAway = false;

/** Answers after half a second or two, so that earlier questions may be answered later. */
class SlowServer extends Memory {
  static {
    define(this, 'Desk.SlowServer', { alias: 'proxy.slowserver', isSynchronous: false });
  }

  override read(operation: any): any {
    const { params, start = 0, limit = 20 } = operation;
    const words: string[] = (params?.query ?? '').toLowerCase().split(' ');
    setTimeout(
      () => {
        if (isAway) {
          this.reportFailure(operation, 'No connection');
          return;
        }
        // A saved value is looked up by its id.
        const found = customers.filter(({ id, text }) =>
          params?.id ? String(id) === params.id : words.every((word) => text.toLowerCase().includes(word)),
        );
        const { records } = this.getReader().readRecords(found.slice(start, start + limit));
        operation.finish(new ResultSet({ records, total: found.length }));
      },
      500 + Math.random() * 1500,
    );
    return operation;
  }
}

const articles = [
  'Lamp',
  'Desk lamp',
  'Floor lamp',
  'Rack',
  'Coat rack',
  'Shelf',
  'Shelf board',
  'Door stop',
];

export function render(host: HTMLElement) {
  isAway = false;
  const form = new FormPanel({
    renderTo: host,
    border: false,
    cls: 'demo-bare',
    maxWidth: 440,
    fieldDefaults: { labelWidth: 100, labelSeparator: '', msgTarget: 'under' },
    defaults: { anchor: '100%' },
    items: [
      {
        wtype: 'combobox',
        name: 'customer',
        fieldLabel: 'Customer',
        emptyText: 'Name or town',
        store: new Store({
          fields: ['id', 'text'],
          proxy: new SlowServer(),
          autoDestroy: true,
        }),
        valueField: 'id',
        value: 4711,
        autoLoadOnValue: true,
        forceSelection: true,
        selectOnFocus: true,
        minChars: 2,
        queryDelay: 200,
        pageSize: 20,
        listConfig: { emptyText: 'No customer of that name' },
      },
      {
        wtype: 'checkbox',
        boxLabel: 'The server is away',
        margin: '0 0 16 105',
        submitValue: false,
        handler: (_box, checked) => {
          isAway = checked;
        },
      },
      {
        wtype: 'combobox',
        name: 'carrier',
        fieldLabel: 'Carrier',
        store: ['Alpenkurier', 'Nordfracht', 'Stadtbote', 'Own van'],
        value: 'Nordfracht',
        selectOnFocus: true,
        typeAhead: true,
      },
      {
        wtype: 'tagfield',
        name: 'articles',
        fieldLabel: 'Articles',
        store: articles,
        value: ['Lamp', 'Rack'],
        anyMatch: true,
        filterPickList: true,
      },
      {
        wtype: 'tagfield',
        name: 'marks',
        fieldLabel: 'Marks',
        emptyText: 'Your own words, with commas',
        store: ['fragile', 'heavy', 'urgent'],
        createNewOnEnter: true,
        createNewOnBlur: true,
      },
      {
        wtype: 'timefield',
        name: 'time',
        fieldLabel: 'Delivery',
        format: 'H:i',
        minValue: '8:00',
        maxValue: '18:00',
        value: '10:30',
        selectOnFocus: true,
      },
      { wtype: 'displayfield', itemId: 'sent', fieldLabel: 'To be sent', margin: '16 0 0 0' },
    ],
  });
  const showValues = () => {
    const values = form.getForm().getValues();
    const texts = Object.entries(values).map(([name, value]) => `${name} ${value || '–'}`);
    form.down('#sent').setValue(texts.join(' · '));
  };
  for (const field of form.query('textfield')) {
    field.on('change', showValues);
  }
  showValues();
  return () => form.destroy();
}
