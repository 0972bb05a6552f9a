/*
 * Supplies the Slovak names, formats and widget texts as a single object literal. It takes nothing
 * from another pack, so a text changed elsewhere does not reach it. The default export is what
 * `examples/theme.js` imports for `locale=sk` and gives to `speak`; the type import is gone at run
 * time and serves the `satisfies` check alone.
 */
import type { LocalePack } from './pack';

/**
 * `altFormats` ends with `d. m. Y`, so 05. 03. 2024 is listed beside the closed 05.03.2024 of
 * `dateFormat`. The bars part the formats, and the spaces within one belong to it, so they must
 * not be trimmed away. In the paging bar `displayMsg` takes the first record as {0}, the last as
 * {1} and the total as {2}: the second page of 25 out of 60 reads `Zobrazujem 26 - 50 z 60`.
 * Months run from January and days from Sunday, which matches `getMonth()` and `getDay()` of
 * `Date`.
 */
export default {
  code: 'sk',
  name: 'Slovenčina',
  months: [
    'Január',
    'Február',
    'Marec',
    'Apríl',
    'Máj',
    'Jún',
    'Júl',
    'August',
    'September',
    'Október',
    'November',
    'December',
  ],
  days: ['Nedeľa', 'Pondelok', 'Utorok', 'Streda', 'Štvrtok', 'Piatok', 'Sobota'],
  dateFormat: 'd.m.Y',
  numbers: { thousandSeparator: '.', decimalSeparator: ',', currencySign: '€' },
  texts: {
    'tab.Tab': {
      closeText: 'Zatvoriť túto kartu',
    },
    'window.MessageBox': {
      buttonText: { ok: 'OK', cancel: 'Zrušiť', yes: 'Áno', no: 'Nie' },
    },
    'toolbar.Paging': {
      beforePageText: 'Strana',
      afterPageText: 'z {0}',
      firstText: 'Prvá strana',
      prevText: 'Predchádzajúca strana',
      nextText: 'Ďalšia strana',
      lastText: 'Posledná strana',
      refreshText: 'Obnoviť',
      displayMsg: 'Zobrazujem {0} - {1} z {2}',
      emptyMsg: 'Žiadne údaje',
    },
    'view.AbstractView': {
      loadingText: 'Nahrávam...',
    },
    'view.View': {
      emptyText: '',
    },
    'form.field.Base': {
      invalidText: 'Hodnota v tomto poli je nesprávna',
    },
    'form.field.Text': {
      blankText: 'Toto pole je povinné',
      minLengthText: 'Minimálna dĺžka tohto poľa je {0}',
      maxLengthText: 'Maximálna dĺžka tohto poľa je {0}',
      regexText: '',
      emptyText: null,
    },
    'form.field.Number': {
      minText: 'Minimálna hodnota tohto poľa je {0}',
      maxText: 'Maximálna hodnota tohto poľa je {0}',
      nanText: '{0} nie je platné číslo',
    },
    'form.field.Date': {
      altFormats: 'd/m/Y|d/m/y|d-m-Y|d-m-y|d.m.y|d.m.|d.m|d/m|d-m|dm|dmy|dmY|d|Y-m-d|d. m. Y',
      disabledDaysText: 'Nedostupné',
      disabledDatesText: 'Nedostupné',
      minText: 'Dátum v tomto poli musí byť po {0}',
      maxText: 'Dátum v tomto poli musí byť pred {0}',
      invalidText: '{0} nie je platný dátum - musí byť vo formáte {1}',
    },
    'form.field.VTypes': {
      emailText: 'Toto pole musí byť e-mailová adresa vo formáte "pouzivatel@domena.sk"',
      urlText: 'Toto pole musí byť webová adresa vo formáte "https://www.domena.sk"',
      alphaText: 'Toto pole môže obsahovať iba písmená a znak _',
      alphanumText: 'Toto pole môže obsahovať iba písmená, číslice a znak _',
    },
    'picker.Date': {
      todayText: 'Dnes',
      todayTip: '{0} (Medzerník)',
      minText: 'Tento dátum je pred najskorším povoleným',
      maxText: 'Tento dátum je po najneskoršom povolenom',
      nextText: 'Ďalší mesiac (Control+Doprava)',
      prevText: 'Predchádzajúci mesiac (Control+Doľava)',
      monthYearText: 'Vyberte mesiac (rok mení Control+Hore/Dole)',
    },
    'grid.header.Container': {
      sortAscText: 'Zoradiť vzostupne',
      sortDescText: 'Zoradiť zostupne',
      columnsText: 'Stĺpce',
    },
    'grid.locking.Lockable': { lockText: 'Ukotviť stĺpec', unlockText: 'Uvoľniť stĺpec' },
    'grid.property.HeaderContainer': { nameText: 'Názov', valueText: 'Hodnota' },
    'grid.plugin.DragDrop': { dragText: '{0} označených riadkov' },
  },
} satisfies LocalePack;
