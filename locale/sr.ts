/*
 * Holds Serbian in Latin script; its counterpart in Cyrillic is `sr_RS.ts`. Neither spreads the
 * other, so a change of format or wording that is meant for both has to be made twice. The object
 * is the default export, which `examples/theme.js` picks by `locale=sr` and hands to `speak`.
 */
import type { LocalePack } from './pack';

/**
 * `altFormats` is not the same list as in the Cyrillic pack, so compare the two before copying one
 * over the other. Each entry is a whole pattern between bars: 05/03 fits `d/m`, 050324 fits `dmy`
 * and 05032024 fits `dmY`. With `startDay` 1 the week begins with `Ponedeljak`, the second entry
 * of `days`, as 0 is Sunday. The numbered places in braces may move within a sentence but must
 * keep their numbers, because the number says which value goes there.
 */
export default {
  code: 'sr',
  name: 'Srpski (latinica)',
  months: [
    'Januar',
    'Februar',
    'Mart',
    'April',
    'Maj',
    'Jun',
    'Jul',
    'Avgust',
    'Septembar',
    'Oktobar',
    'Novembar',
    'Decembar',
  ],
  days: ['Nedelja', 'Ponedeljak', 'Utorak', 'Sreda', 'Četvrtak', 'Petak', 'Subota'],
  dateFormat: 'd.m.Y',
  startDay: 1,
  numbers: { thousandSeparator: '.', decimalSeparator: ',', currencySign: 'Дин.' },
  texts: {
    'tab.Tab': {
      closeText: 'Zatvori ovu karticu',
    },
    'window.MessageBox': {
      buttonText: { ok: 'U redu', cancel: 'Odustani', yes: 'Da', no: 'Ne' },
    },
    'toolbar.Paging': {
      beforePageText: 'Strana',
      afterPageText: 'od {0}',
      firstText: 'Prva strana',
      prevText: 'Prethodna strana',
      nextText: 'Sledeća strana',
      lastText: 'Poslednja strana',
      refreshText: 'Osveži',
      displayMsg: 'Prikazano {0} - {1} od {2}',
      emptyMsg: 'Nema podataka za prikaz',
    },
    'view.AbstractView': {
      loadingText: 'Učitavanje...',
    },
    'view.View': {
      emptyText: 'Ne postoji ni jedan slog',
    },
    'form.field.Base': {
      invalidText: 'Vrednost u ovom polju nije ispravna',
    },
    'form.field.Text': {
      blankText: 'Ovo polje je obavezno',
      minLengthText: 'Najmanja dužina ovog polja je {0}',
      maxLengthText: 'Najveća dužina ovog polja je {0}',
      regexText: '',
      emptyText: null,
    },
    'form.field.Number': {
      minText: 'Najmanja vrednost ovog polja je {0}',
      maxText: 'Najveća vrednost ovog polja je {0}',
      nanText: '{0} nije ispravan broj',
    },
    'form.field.Date': {
      altFormats: 'd.m.y|d/m/Y|d-m-y|d-m-Y|d/m|d-m|dm|dmy|dmY|d|Y-m-d',
      disabledDaysText: 'Nedostupno',
      disabledDatesText: 'Nedostupno',
      minText: 'Datum u ovom polju mora biti posle {0}',
      maxText: 'Datum u ovom polju mora biti pre {0}',
      invalidText: '{0} nije ispravan datum - mora biti u obliku {1}',
    },
    'form.field.VTypes': {
      emailText: 'Ovo polje treba da bude e-mail adresa u obliku "korisnik@domen.rs"',
      urlText: 'Ovo polje treba da bude veb-adresa u obliku "https://www.domen.rs"',
      alphaText: 'Ovo polje može da sadrži samo slova i znak _',
      alphanumText: 'Ovo polje može da sadrži samo slova, cifre i znak _',
    },
    'picker.Date': {
      todayText: 'Danas',
      todayTip: '{0} (Razmaknica)',
      minText: 'Ovaj datum je pre najranijeg dozvoljenog',
      maxText: 'Ovaj datum je posle najkasnijeg dozvoljenog',
      nextText: 'Sledeći mesec (Control+Desno)',
      prevText: 'Prethodni mesec (Control+Levo)',
      monthYearText: 'Izaberite mesec (Control+Gore/Dole menja godinu)',
    },
    'grid.header.Container': {
      sortAscText: 'Poređaj rastuće',
      sortDescText: 'Poređaj opadajuće',
      columnsText: 'Kolone',
    },
  },
} satisfies LocalePack;
