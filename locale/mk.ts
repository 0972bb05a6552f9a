/*
 * Holds the Macedonian names, formats and widget texts as one plain object. `examples/theme.js`
 * builds the path of the module from the locale, so the file's name has to match `locale=mk`; it
 * takes the default export and hands it to `speak`. `form.field.HtmlEditor`, which `ko.ts` covers,
 * has no section here, and both satisfy `LocalePack`, so a pack may leave a class out.
 */
import type { LocalePack } from './pack';

/**
 * The day comes first in `dateFormat` and, but for `Y-m-d`, in each of the `altFormats`, which are
 * parted by upright bars. So 5 March 2024 is written 05.03.2024, while 05/03 fits `d/m` and 0503
 * fits `dm`. The points in dates have nothing to do with `thousandSeparator`, by which 1234.5
 * reads 1.234,5. In the `invalidText` of the date field {0} stands for the rejected input and {1}
 * for the format, and both must be kept in a new wording.
 */
export default {
  code: 'mk',
  name: 'Македонски',
  months: [
    'Јануари',
    'Февруари',
    'Март',
    'Април',
    'Мај',
    'Јуни',
    'Јули',
    'Август',
    'Септември',
    'Октомври',
    'Ноември',
    'Декември',
  ],
  days: ['Недела', 'Понеделник', 'Вторник', 'Среда', 'Четврток', 'Петок', 'Сабота'],
  dateFormat: 'd.m.Y',
  numbers: { thousandSeparator: '.', decimalSeparator: ',', currencySign: 'ден' },
  texts: {
    'tab.Tab': {
      closeText: 'Затвори tab',
    },
    'window.MessageBox': {
      buttonText: { ok: 'Во ред', cancel: 'Откажи', yes: 'Да', no: 'Не' },
    },
    'toolbar.Paging': {
      beforePageText: 'Страница',
      afterPageText: 'од {0}',
      firstText: 'Прва страница',
      prevText: 'Претходна страница',
      nextText: 'Следна страница',
      lastText: 'Последна страница',
      refreshText: 'Освежи',
      displayMsg: 'Прикажани {0} - {1} од {2}',
      emptyMsg: 'Нема податоци за приказ',
    },
    'view.AbstractView': {
      loadingText: 'Се вчитува...',
    },
    'view.View': {
      emptyText: '',
    },
    'form.field.Base': {
      invalidText: 'Вредноста во ова поле не е исправна',
    },
    'form.field.Text': {
      blankText: 'Ова поле е задолжително',
      minLengthText: 'Најмалата должина на ова поле е {0}',
      maxLengthText: 'Најголемата должина на ова поле е {0}',
      regexText: '',
      emptyText: null,
    },
    'form.field.Number': {
      minText: 'Најмалата вредност на ова поле е {0}',
      maxText: 'Најголемата вредност на ова поле е {0}',
      nanText: '{0} не е исправен број',
    },
    'form.field.Date': {
      altFormats: 'd.m.y|d/m/Y|d/m/y|d-m-Y|d-m-y|d.m.|d.m|d/m|d-m|dm|dmy|dmY|d|Y-m-d',
      disabledDaysText: 'Недостапно',
      disabledDatesText: 'Недостапно',
      minText: 'Датумот во ова поле мора да биде по {0}',
      maxText: 'Датумот во ова поле мора да биде пред {0}',
      invalidText: '{0} не е исправен датум - мора да биде во формат {1}',
    },
    'form.field.VTypes': {
      emailText: 'Ова поле треба да биде адреса за е-пошта во формат "user@example.com"',
      urlText: 'Ова поле треба да биде веб-адреса во формат "https://www.example.com"',
      alphaText: 'Ова поле може да содржи само букви и _',
      alphanumText: 'Ова поле може да содржи само букви, бројки и _',
    },
    'picker.Date': {
      todayText: 'Денес',
      todayTip: '{0} (Spacebar)',
      minText: 'Овој датум е пред најраниот дозволен',
      maxText: 'Овој датум е по најдоцниот дозволен',
      nextText: 'Следен месец (Control+Десно)',
      prevText: 'Претходен месец (Control+Лево)',
      monthYearText: 'Изберете месец (Control+Горе/Долу ја менува годината)',
    },
    'grid.header.Container': {
      sortAscText: 'Подреди растечки',
      sortDescText: 'Подреди опаѓачки',
      columnsText: 'Колони',
    },
    'grid.locking.Lockable': { lockText: 'Заклучи колона', unlockText: 'Отклучи колона' },
    'grid.property.HeaderContainer': { nameText: 'Име', valueText: 'Вредност' },
    'grid.plugin.DragDrop': { dragText: '{0} избрани редици' },
  },
} satisfies LocalePack;
