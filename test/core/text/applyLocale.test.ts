import { expect, test } from 'vitest';
import {
  applyLocale,
  ComboBox,
  DateField,
  DatePicker,
  DateUtil,
  Dova,
  define,
  Format,
  GridPanel,
  HtmlEditor,
  LoadMask,
  type Locale,
  PagingToolbar,
  Store,
} from '../../../src';

declare module '../../../src/core/text/LocaleTexts' {
  interface LocaleTexts {
    'my.Later'?: { greeting: string };
  }
}

const swedish: Locale = {
  code: 'sv',
  name: 'Svenska',
  months: 'januari februari mars april maj juni juli augusti september oktober november december'.split(' '),
  days: 'söndag måndag tisdag onsdag torsdag fredag lördag'.split(' '),
  shortDays: 'sön mån tis ons tor fre lör'.split(' '),
  dayInitials: 'Sö Må Ti On To Fr Lö'.split(' '),
  halves: ['fm', 'em'],
  daySuffixes: [':a', ':e'],
  dateFormat: 'Y-m-d',
  startDay: 1,
  numbers: {
    thousandSeparator: ' ',
    decimalSeparator: ',',
    currencySign: 'kr',
    currencyAtEnd: true,
    currencySpacer: ' ',
  },
  texts: {
    'view.AbstractView': { loadingText: 'Laddar...' },
    'toolbar.Paging': { emptyMsg: 'Inget att visa', refreshText: 'Uppdatera' },
    'window.MessageBox': { buttonText: { ok: 'OK', cancel: 'Avbryt', yes: 'Ja', no: 'Nej' } },
    'form.field.HtmlEditor': { buttonTips: { bold: ['Fet (Ctrl+B)', 'Gör texten fet.'] } },
    'form.field.VTypes': { alphaText: 'Bara bokstäver' },
    'form.field.Number': { minText: 'Minst {0}', maxText: 'Högst {0}' },
    'data.validator.Presence': { message: 'Måste finnas' },
    'my.Later': { greeting: 'Hej' },
  },
};

const plain: Locale = {
  code: 'xx',
  name: 'Plain',
  months: 'Ab Bc Cd De Ef Fg Gh Hi Ij Jk Kl Lm'.split(' '),
  days: 'Su Mo Tu We Th Fr Sa'.split(' '),
  dateFormat: 'd.m.Y',
  numbers: { thousandSeparator: '.', decimalSeparator: ',', currencySign: '€' },
  texts: { 'toolbar.Paging': { emptyMsg: 'Nothing' } },
};

const morning = new Date(2024, 2, 1, 9, 5);
const evening = new Date(2024, 2, 2, 21, 5);

test('a language reaches dates, numbers and what is made from then on', () => {
  const defaults = { ...ComboBox.prototype.defaultListConfig };
  applyLocale(swedish);
  for (const [date, text] of [
    [morning, 'fre 1:a mars 2024 9:05 fm'],
    [evening, 'lör 2:e mars 2024 9:05 em'],
  ] as const) {
    expect(DateUtil.format(date, 'D jS F Y g:i a')).toBe(text);
    expect(DateUtil.parse(text, 'D jS F Y g:i a')).toEqual(date);
  }
  expect(DateUtil.parse('9:05 PM', 'g:i a')?.getHours()).toBe(21);
  expect(Format.currency(1234.5)).toBe('1 234,50 kr');

  const field = new DateField({ value: morning });
  expect([field.getRawValue(), field.startDay]).toEqual(['2024-03-01', 1]);
  expect(new DateField({ format: 'd/m', value: morning }).getRawValue()).toBe('01/03');
  const picker = new DatePicker({ renderTo: document.body });
  const heads = [...picker.el.dom.querySelectorAll('.w-datepicker-column-header-inner')] as HTMLElement[];
  expect(heads.map(({ textContent }) => textContent)).toEqual('Må Ti On To Fr Lö Sö'.split(' '));

  expect(new PagingToolbar().refreshText).toBe('Uppdatera');
  expect(new PagingToolbar({ refreshText: 'Igen' }).refreshText).toBe('Igen');
  // One word does for all places that need it.
  expect(LoadMask.prototype.msg).toBe('Laddar...');
  const { RowEditor, column, filters } = Dova.grid;
  expect([
    RowEditor.prototype.cancelBtnText,
    filters.filter.Boolean.prototype.yesText,
    column.Boolean.prototype.trueText,
    Dova.create('Dova.data.validator.Range', { min: 1.5, max: 3 }).validate(9),
  ]).toEqual(['Avbryt', 'Ja', 'Ja', 'Minst 1,5 – Högst 3']);
  expect(ComboBox.prototype.defaultListConfig).toEqual({ ...defaults, loadingText: 'Laddar...' });
  expect(HtmlEditor.prototype.buttonTips.bold).toEqual({
    title: 'Fet (Ctrl+B)',
    text: 'Gör texten fet.',
    cls: 'w-html-editor-tip',
  });
  expect(Dova.form.field.VTypes.alphaText).toBe('Bara bokstäver');
  expect(Dova.create('Dova.data.validator.Presence').validate(null)).toBe('Måste finnas');
  expect(Dova.create('Dova.data.validator.Presence', { message: 'Namn?' }).validate(null)).toBe('Namn?');
});

test('date filters show days in the language, and send them in a format that servers read', () => {
  applyLocale({ ...swedish, dateFormat: 'd.m.Y' });
  const grid = new GridPanel({
    renderTo: document.body,
    store: { fields: [{ name: 'due', type: 'date' }] },
    columns: [{ dataIndex: 'due', filter: 'date' }],
    plugins: ['gridfilters'],
  });
  const { filter } = grid.getColumns()[0] as any;
  filter.createMenu();
  expect([filter.getPicker('lt').format, filter.getServerFormat()]).toEqual(['d.m.Y', 'Y-m-d']);
});

test('texts are sorted by the alphabet of the language', () => {
  const names = () =>
    new Store({
      fields: ['name'],
      sorters: 'name',
      data: 'Zorn Ärla ek Ask Åberg'.split(' ').map((name) => ({ name })),
    })
      .collect('name')
      .join(' ');
  applyLocale(swedish);
  expect(names()).toBe('Ask ek Zorn Åberg Ärla');
  applyLocale({ ...plain, language: 'de' });
  expect(names()).toBe('Åberg Ärla Ask ek Zorn');
});

test('a class that is loaded later gets its texts then', () => {
  applyLocale(swedish);
  define('Dova.my.Later', { greeting: 'Hello' });
  expect(Dova.create('Dova.my.Later').greeting).toBe('Hej');
});

test('a second language replaces all tables, but only the texts that it names', () => {
  applyLocale(swedish);
  applyLocale(plain);
  expect(DateUtil.format(evening, 'D jS M Y g:i A')).toBe('Sa 2nd Cd 2024 9:05 PM');
  expect(DateUtil.parse('2nd Cd 2024', 'jS M Y')).toEqual(new Date(2024, 2, 2));
  expect(DateUtil.getMonthNumber('mars')).toBeUndefined();
  expect(Format.currency(1234.5)).toBe('€1.234,50');
  expect(Format.date(morning)).toBe('01.03.2024');
  const picker = new DatePicker();
  expect([picker.startDay, picker.getDayInitial('Mo')]).toEqual([0, 'M']);
  // Days come first in what is typed, too.
  expect(new DateField().parseDate('5/4/24')).toEqual(new Date(2024, 3, 5));
  const { emptyMsg, refreshText } = new PagingToolbar();
  expect([emptyMsg, refreshText]).toEqual(['Nothing', 'Uppdatera']);
});
