/*
 * Gives the Persian names, formats and widget texts as one plain object, the default export, which
 * `examples/theme.js` imports when the locale is `fa` and passes to `speak`. Nothing runs here
 * except `rtl`, which wraps some of the texts while the module loads. It puts a right-to-left
 * isolate (U+2067) before the text and the mark that ends it (U+2069) behind. Both marks are
 * invisible but stay in the string, so a wrapped text is two characters longer than it looks and
 * does not equal the bare one.
 */
import type { LocalePack } from './pack';

/** Keeps words, marks and Latin letters in their order on pages that run from left to right. */
const rtl = (text: string) => `\u2067${text}\u2069`;

/**
 * `months` starts with January and `days` with Sunday, the order in which `Date` counts both from
 * 0, so index 6 is Saturday and an entry must not be moved. `Y/m/d` writes 5 March 2024 as
 * 2024/03/05, and the separators write 1234.5 as 1.234,5. Numbers in braces are places for values:
 * in the `invalidText` of the date field {0} is the rejected input and {1} the format asked for.
 * They must survive a new wording, though their order in the sentence is free. `satisfies` checks
 * the shape but keeps the object's own, narrower type.
 */
export default {
  code: 'fa',
  name: 'فارسی',
  months: [
    'ژانویه',
    'فوریه',
    'مارس',
    'آپریل',
    'می',
    'ژوئن',
    'جولای',
    'آگوست',
    'سپتامبر',
    'اکتبر',
    'نوامبر',
    'دسامبر',
  ],
  days: ['یکشنبه', 'دوشنبه', 'سه شنبه', 'چهارشنبه', 'پنجشنبه', 'جمعه', 'شنبه'],
  dateFormat: 'Y/m/d',
  numbers: { thousandSeparator: '.', decimalSeparator: ',', currencySign: '﷼' },
  texts: {
    'tab.Tab': {
      closeText: 'بستن این زبانه',
    },
    'window.MessageBox': {
      buttonText: { ok: 'تایید', cancel: 'بازگشت', yes: 'بله', no: 'خیر' },
    },
    'toolbar.Paging': {
      beforePageText: 'صفحه',
      afterPageText: 'از {0}',
      firstText: 'صفحه اول',
      prevText: 'صفحه قبل',
      nextText: 'صفحه بعد',
      lastText: 'صفحه آخر',
      refreshText: 'بازخوانی',
      displayMsg: 'نمایش {0} - {1} of {2}',
      emptyMsg: 'داده‌ای برای نمایش نیست',
    },
    'view.AbstractView': {
      loadingText: rtl('در حال بارگذاری...'),
    },
    'view.View': {
      emptyText: '',
    },
    'form.field.Base': {
      invalidText: 'مقدار این فیلد معتبر نیست',
    },
    'form.field.Text': {
      blankText: 'این فیلد الزامی است',
      minLengthText: 'کمترین طول این فیلد {0} است',
      maxLengthText: 'بیشترین طول این فیلد {0} است',
      regexText: '',
      emptyText: null,
    },
    'form.field.Number': {
      minText: 'کمترین مقدار این فیلد {0} است',
      maxText: 'بیشترین مقدار این فیلد {0} است',
      nanText: rtl('{0} عدد معتبری نیست'),
    },
    'form.field.Date': {
      disabledDaysText: 'غیرفعال',
      disabledDatesText: 'غیرفعال',
      minText: 'تاریخ این فیلد باید بعد از {0} باشد',
      maxText: 'تاریخ این فیلد باید قبل از {0} باشد',
      invalidText: rtl('{0} تاریخ معتبری نیست - قالب درست {1} است'),
    },
    'form.field.VTypes': {
      emailText: rtl('این فیلد باید نشانی ایمیل باشد، مانند "user@example.com"'),
      urlText: rtl('این فیلد باید نشانی وب باشد، مانند "https://www.example.com"'),
      alphaText: 'این فیلد فقط می‌تواند شامل حروف و _ باشد',
      alphanumText: 'این فیلد فقط می‌تواند شامل حروف، ارقام و _ باشد',
    },
    'form.field.HtmlEditor': {
      createLinkText: rtl('نشانی پیوند را وارد کنید:'),
      buttonTips: {
        bold: [rtl('پررنگ (Ctrl+B)'), 'متن انتخاب‌شده را پررنگ می‌کند'],
        italic: [rtl('مورب (Ctrl+I)'), 'متن انتخاب‌شده را مورب می‌کند'],
        underline: [rtl('زیرخط (Ctrl+U)'), 'زیر متن انتخاب‌شده خط می‌کشد'],
        increasefontsize: ['بزرگ‌تر', 'اندازه قلم را بزرگ می‌کند'],
        decreasefontsize: ['کوچک‌تر', 'اندازه قلم را کوچک می‌کند'],
        backcolor: ['رنگ زمینه', 'رنگ زمینه متن انتخاب‌شده را عوض می‌کند'],
        forecolor: ['رنگ قلم', 'رنگ متن انتخاب‌شده را عوض می‌کند'],
        justifyleft: ['چپ‌چین', 'متن را چپ‌چین می‌کند'],
        justifycenter: ['وسط‌چین', 'متن را وسط‌چین می‌کند'],
        justifyright: ['راست‌چین', 'متن را راست‌چین می‌کند'],
        insertunorderedlist: ['فهرست نشانه‌دار', 'فهرستی نشانه‌دار آغاز می‌کند'],
        insertorderedlist: ['فهرست شماره‌دار', 'فهرستی شماره‌دار آغاز می‌کند'],
        createlink: ['پیوند', 'متن انتخاب‌شده را به پیوند تبدیل می‌کند'],
        sourceedit: ['کد منبع', 'به ویرایش کد منبع می‌رود'],
      },
    },
    'picker.Date': {
      todayText: 'امروز',
      todayTip: '{0} (Spacebar)',
      minText: 'این تاریخ قبل از اولین تاریخ مجاز است',
      maxText: 'این تاریخ بعد از آخرین تاریخ مجاز است',
      nextText: 'ماه بعد (Control + Right)',
      prevText: 'ماه قبل (Control+Left)',
      monthYearText: 'یک ماه را انتخاب کنید (Control+Up/Down برای انتقال در سال)',
    },
    'picker.Month': {
      okText: '\u00a0OK\u00a0',
      cancelText: 'Cancel',
    },
    'grid.header.Container': {
      sortAscText: 'مرتب‌سازی صعودی',
      sortDescText: 'مرتب‌سازی نزولی',
      columnsText: 'ستون‌ها',
    },
    'grid.locking.Lockable': { lockText: 'قفل کردن ستون', unlockText: 'باز کردن قفل ستون' },
    'grid.property.HeaderContainer': { nameText: 'نام', valueText: 'مقدار' },
    'grid.plugin.DragDrop': { dragText: '{0} رکورد انتخاب شده' },
  },
} satisfies LocalePack;
