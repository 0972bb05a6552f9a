/*
 * Holds Serbian in Cyrillic script as a pack complete in itself, not as changes to the Latin
 * `sr.ts`. `examples/theme.js` accepts word characters alone in a locale, and the underscore is
 * one, so `locale=sr_RS` leads to this module, whose default export goes to `speak`. With a hyphen
 * in its place the test would fail and no pack would be imported.
 */
import type { LocalePack } from './pack';

/**
 * The same key can mean different things in different sections. `minText` of the number and date
 * fields has the place {0} for the limit, while in `picker.Date` it is a full sentence without
 * one, so texts cannot be copied between sections unread. `months` begins with January and `days`
 * with Sunday; `startDay` 1 therefore picks `Понедељак` as the first day of the week without any
 * change to the list.
 */
export default {
  code: 'sr_RS',
  name: 'Српски (ћирилица)',
  months: [
    'Јануар',
    'Фебруар',
    'Март',
    'Април',
    'Мај',
    'Јун',
    'Јул',
    'Август',
    'Септембар',
    'Октобар',
    'Новембар',
    'Децембар',
  ],
  days: ['Недеља', 'Понедељак', 'Уторак', 'Среда', 'Четвртак', 'Петак', 'Субота'],
  dateFormat: 'd.m.Y',
  startDay: 1,
  numbers: { thousandSeparator: '.', decimalSeparator: ',', currencySign: 'Дин.' },
  texts: {
    'tab.Tab': {
      closeText: 'Затвори ову картицу',
    },
    'window.MessageBox': {
      buttonText: { ok: 'У реду', cancel: 'Одустани', yes: 'Да', no: 'Не' },
    },
    'toolbar.Paging': {
      beforePageText: 'Страна',
      afterPageText: 'од {0}',
      firstText: 'Прва страна',
      prevText: 'Претходна страна',
      nextText: 'Следећа страна',
      lastText: 'Последња страна',
      refreshText: 'Освежи',
      displayMsg: 'Приказано {0} - {1} од {2}',
      emptyMsg: 'Нема података за приказ',
    },
    'view.AbstractView': {
      loadingText: 'Учитавање...',
    },
    'view.View': {
      emptyText: '',
    },
    'form.field.Base': {
      invalidText: 'Вредност у овом пољу није исправна',
    },
    'form.field.Text': {
      blankText: 'Ово поље је обавезно',
      minLengthText: 'Најмања дужина овог поља је {0}',
      maxLengthText: 'Највећа дужина овог поља је {0}',
      regexText: '',
      emptyText: null,
    },
    'form.field.Number': {
      minText: 'Најмања вредност овог поља је {0}',
      maxText: 'Највећа вредност овог поља је {0}',
      nanText: '{0} није исправан број',
    },
    'form.field.Date': {
      altFormats: 'd.m.y|d/m/Y|d/m/y|d-m-Y|d-m-y|d.m.|d.m|d/m|d-m|dm|dmy|dmY|d|Y-m-d',
      disabledDaysText: 'Недоступно',
      disabledDatesText: 'Недоступно',
      minText: 'Датум у овом пољу мора бити после {0}',
      maxText: 'Датум у овом пољу мора бити пре {0}',
      invalidText: '{0} није исправан датум - мора бити у облику {1}',
    },
    'form.field.VTypes': {
      emailText: 'Ово поље треба да буде e-mail адреса у облику "user@example.com"',
      urlText: 'Ово поље треба да буде URL адреса у облику "https://www.example.com"',
      alphaText: 'Ово поље може да садржи само слова и знак _',
      alphanumText: 'Ово поље може да садржи само слова, цифре и знак _',
    },
    'picker.Date': {
      todayText: 'Данас',
      todayTip: '{0} (Размакница)',
      minText: 'Овај датум је пре најранијег дозвољеног',
      maxText: 'Овај датум је после најкаснијег дозвољеног',
      nextText: 'Следећи месец (Control+Десно)',
      prevText: 'Претходни месец (Control+Лево)',
      monthYearText: 'Изаберите месец (Control+Горе/Доле мења годину)',
    },
    'grid.header.Container': {
      sortAscText: 'Поређај растуће',
      sortDescText: 'Поређај опадајуће',
      columnsText: 'Колоне',
    },
  },
} satisfies LocalePack;
