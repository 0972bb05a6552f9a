/*
 * Holds the names, formats and widget texts for Chinese in traditional characters as one plain
 * object. `examples/theme.js` imports the default export for `locale=zh_TW` and passes it to
 * `speak`. The type import is used by `satisfies` alone and leaves nothing at run time.
 */
import type { LocalePack } from './pack';

/**
 * Every name in `days` begins with the same two characters, so `dayInitials` gives the third,
 * which tells the days apart. `halves` has the morning first and the afternoon second. The year
 * leads in `dateFormat`, and the date picker writes the units out: `Y年m月` gives 2024年03月.
 * `beforePageText` and `afterPageText` enclose the page number, as in 第2頁，共5頁 with {0} as 5, so
 * neither can be reworded alone.
 */
export default {
  code: 'zh_TW',
  name: '繁體中文',
  months: [
    '一月',
    '二月',
    '三月',
    '四月',
    '五月',
    '六月',
    '七月',
    '八月',
    '九月',
    '十月',
    '十一月',
    '十二月',
  ],
  days: ['星期日', '星期一', '星期二', '星期三', '星期四', '星期五', '星期六'],
  dayInitials: ['日', '一', '二', '三', '四', '五', '六'],
  halves: ['上午', '下午'],
  dateFormat: 'Y/m/d',
  numbers: { thousandSeparator: ',', decimalSeparator: '.', currencySign: '¥' },
  texts: {
    'tab.Tab': {
      closeText: '關閉此頁籤',
    },
    'window.MessageBox': {
      buttonText: { ok: '確定', cancel: '取消', yes: '是', no: '否' },
    },
    'toolbar.Paging': {
      beforePageText: '第',
      afterPageText: '頁，共{0}頁',
      firstText: '第一頁',
      prevText: '上一頁',
      nextText: '下一頁',
      lastText: '最後頁',
      refreshText: '重新整理',
      displayMsg: '顯示{0} - {1}筆,共{2}筆',
      emptyMsg: '沒有任何資料',
    },
    'view.AbstractView': {
      loadingText: '讀取中...',
    },
    'view.View': {
      emptyText: '',
    },
    'form.field.Base': {
      invalidText: '此欄位的值不正確',
    },
    'form.field.Text': {
      blankText: '此欄位為必填',
      minLengthText: '此欄位最少要輸入 {0} 個字',
      maxLengthText: '此欄位最多輸入 {0} 個字',
      regexText: '',
      emptyText: null,
    },
    'form.field.Number': {
      minText: '此欄位的數值必須大於或等於 {0}',
      maxText: '此欄位的數值必須小於或等於 {0}',
      nanText: '{0} 不是正確的數字',
    },
    'form.field.Date': {
      altFormats: 'y/m/d|Y-m-d|y-m-d|m/d|m-d|md|ymd|Ymd|d',
      disabledDaysText: '無法使用',
      disabledDatesText: '無法使用',
      minText: '此欄位的日期必須在 {0} 之後',
      maxText: '此欄位的日期必須在 {0} 之前',
      invalidText: '{0} 不是正確的日期格式 - 必須像是 「 {1} 」 這樣的格式',
    },
    'form.field.VTypes': {
      emailText: '此欄位必須輸入像 "user@example.com" 這樣的 E-Mail 格式',
      urlText: '此欄位必須輸入像 "https://www.example.com" 這樣的網址格式',
      alphaText: '此欄位只能輸入英文字母和 _',
      alphanumText: '此欄位只能輸入英文字母、數字和 _',
    },
    'picker.Date': {
      monthYearFormat: 'Y年m月',
      ariaTitleDateFormat: 'Y年m月d日',
      todayText: '今天',
      todayTip: '{0} (Spacebar)',
      minText: '此日期早於最早可選的日期',
      maxText: '此日期晚於最晚可選的日期',
      nextText: '下個月 (Ctrl+右方向鍵)',
      prevText: '上個月 (Ctrl+左方向鍵)',
      monthYearText: '選擇月份 (Ctrl+上/下方向鍵選擇年份)',
    },
    'picker.Month': {
      okText: '确定',
      cancelText: '取消',
    },
    'grid.header.Container': {
      sortAscText: '遞增排序',
      sortDescText: '遞減排序',
      columnsText: '欄位',
    },
  },
} satisfies LocalePack;
