/*
 * Carries the Slovenian names, formats and widget texts as plain data that is built once, when the
 * module loads. `examples/theme.js` imports the default export for `locale=sl` and passes it to
 * `speak`. The texts are grouped by class, so the same key can have another wording in another
 * section.
 */
import type { LocalePack } from './pack';

/**
 * `startDay` counts in the order of `days`: 0 is `Nedelja`, so 1 starts the week with
 * `Ponedeljek`. The list itself must still begin with Sunday, since moving Monday to the front
 * would give the days wrong names. `beforePageText` and `afterPageText` stand on either side of
 * the page number, so they must read as one phrase: page 2 with {0} as 5 gives `Stran 2 od 5`.
 * Separators write 1234.5 as 1.234,5, and `d.m.Y` writes 5 March 2024 as 05.03.2024.
 */
export default {
  code: 'sl',
  name: 'Slovenščina',
  months: [
    'Januar',
    'Februar',
    'Marec',
    'April',
    'Maj',
    'Junij',
    'Julij',
    'Avgust',
    'September',
    'Oktober',
    'November',
    'December',
  ],
  days: ['Nedelja', 'Ponedeljek', 'Torek', 'Sreda', 'Četrtek', 'Petek', 'Sobota'],
  dateFormat: 'd.m.Y',
  startDay: 1,
  numbers: { thousandSeparator: '.', decimalSeparator: ',', currencySign: '€' },
  texts: {
    'tab.Tab': {
      closeText: 'Zapri ta zavihek',
    },
    'window.MessageBox': {
      buttonText: { ok: 'V redu', cancel: 'Prekliči', yes: 'Da', no: 'Ne' },
    },
    'toolbar.Paging': {
      beforePageText: 'Stran',
      afterPageText: 'od {0}',
      firstText: 'Prva stran',
      prevText: 'Prejšnja stran',
      nextText: 'Naslednja stran',
      lastText: 'Zadnja stran',
      refreshText: 'Osveži',
      displayMsg: 'Prikazujem {0} - {1} od {2}',
      emptyMsg: 'Ni podatkov za prikaz',
    },
    'view.AbstractView': {
      loadingText: 'Nalagam...',
    },
    'view.View': {
      emptyText: '',
    },
    'form.field.Base': {
      invalidText: 'Vrednost v tem polju ni veljavna',
    },
    'form.field.Text': {
      blankText: 'To polje je obvezno',
      minLengthText: 'Najmanjša dolžina tega polja je {0}',
      maxLengthText: 'Največja dolžina tega polja je {0}',
      regexText: '',
      emptyText: null,
    },
    'form.field.Number': {
      minText: 'Najmanjša vrednost tega polja je {0}',
      maxText: 'Največja vrednost tega polja je {0}',
      nanText: '{0} ni veljavna številka',
    },
    'form.field.Date': {
      altFormats: 'd.m.y|d/m/Y|d/m/y|d-m-Y|d-m-y|d.m.|d.m|d/m|d-m|dm|dmy|dmY|d|Y-m-d',
      disabledDaysText: 'Onemogočeno',
      disabledDatesText: 'Onemogočeno',
      minText: 'Datum v tem polju mora biti po {0}',
      maxText: 'Datum v tem polju mora biti pred {0}',
      invalidText: '{0} ni veljaven datum - vpišite ga v obliki {1}',
    },
    'form.field.VTypes': {
      emailText: 'To polje mora biti e-poštni naslov v obliki "uporabnik@domena.si"',
      urlText: 'To polje mora biti spletni naslov v obliki "https://www.domena.si"',
      alphaText: 'To polje lahko vsebuje samo črke in _',
      alphanumText: 'To polje lahko vsebuje samo črke, številke in _',
    },
    'picker.Date': {
      todayText: 'Danes',
      todayTip: '{0} (Preslednica)',
      minText: 'Ta datum je pred najzgodnejšim dovoljenim',
      maxText: 'Ta datum je po najpoznejšem dovoljenem',
      nextText: 'Naslednji mesec (Control+Desno)',
      prevText: 'Prejšnji mesec (Control+Levo)',
      monthYearText: 'Izberite mesec (leto zamenja Control+Gor/Dol)',
    },
    'grid.header.Container': {
      sortAscText: 'Razvrsti naraščajoče',
      sortDescText: 'Razvrsti padajoče',
      columnsText: 'Stolpci',
    },
  },
} satisfies LocalePack;
