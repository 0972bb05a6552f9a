/*
 * Holds the Vietnamese names, formats and widget texts as plain data. The month and day names are
 * constants of their own, as the object uses each list twice, for the full and for the short
 * names. `examples/theme.js` imports the default export for `locale=vn` and passes it to `speak`.
 */
import type { LocalePack } from './pack';

// There are no shorter ones.
const months = [
  'Tháng 1',
  'Tháng 2',
  'Tháng 3',
  'Tháng 4',
  'Tháng 5',
  'Tháng 6',
  'Tháng 7',
  'Tháng 8',
  'Tháng 9',
  'Tháng 10',
  'Tháng 11',
  'Tháng 12',
];
/**
 * Sunday comes first, and the other names count from two: `Thứ hai`, the second day, is Monday at
 * index 1, and `Thứ bảy`, the seventh, is Saturday at index 6.
 */
const days = ['Chủ nhật', 'Thứ hai', 'Thứ ba', 'Thứ tư', 'Thứ năm', 'Thứ sáu', 'Thứ bảy'];

/**
 * `vi` is the ISO 639 code of the language, whereas `vn` matches the name of the file. Full and
 * short names are the same arrays, not copies, so a change made in place to one shows in the
 * other. `dayInitials` runs beside `days`: `CN` for `Chủ nhật`, then `T2` to `T7`, since first
 * letters alone would give six days the same `T`. `d/m/Y` writes 5 March 2024 as 05/03/2024, and
 * `j/m/Y` in the property grid writes 5/03/2024.
 */
export default {
  code: 'vn',
  language: 'vi',
  name: 'Tiếng Việt',
  months,
  shortMonths: months,
  days,
  shortDays: days,
  dayInitials: ['CN', 'T2', 'T3', 'T4', 'T5', 'T6', 'T7'],
  dateFormat: 'd/m/Y',
  numbers: { thousandSeparator: '.', decimalSeparator: ',', currencySign: '₫' },
  texts: {
    'tab.Tab': {
      closeText: 'Đóng thẻ này',
    },
    'window.MessageBox': {
      buttonText: { ok: 'Đồng ý', cancel: 'Hủy bỏ', yes: 'Có', no: 'Không' },
    },
    'toolbar.Paging': {
      beforePageText: 'Trang',
      afterPageText: 'of {0}',
      firstText: 'Trang đầu',
      prevText: 'Trang trước',
      nextText: 'Trang sau',
      lastText: 'Trang cuối',
      refreshText: 'Tải lại',
      displayMsg: 'Hiển thị {0} - {1} của {2}',
      emptyMsg: 'Không có dữ liệu',
    },
    'view.AbstractView': {
      loadingText: 'Đang tải...',
    },
    'view.View': {
      emptyText: '',
    },
    'form.field.Base': {
      invalidText: 'Giá trị của ô này không hợp lệ',
    },
    'form.field.Text': {
      blankText: 'Ô này cần phải nhập giá trị',
      minLengthText: 'Chiều dài tối thiểu của ô này là {0}',
      maxLengthText: 'Chiều dài tối đa của ô này là {0}',
      regexText: '',
      emptyText: null,
    },
    'form.field.Number': {
      minText: 'Giá trị nhỏ nhất của ô này là {0}',
      maxText: 'Giá trị lớn nhất của ô này là  {0}',
      nanText: '{0} không phải là số hợp lệ',
    },
    'form.field.Date': {
      disabledDaysText: 'Không chọn được',
      disabledDatesText: 'Không chọn được',
      minText: 'Ngày trong ô này phải sau ngày {0}',
      maxText: 'Ngày trong ô này phải trước ngày {0}',
      invalidText: '{0} không phải là ngày hợp lệ - phải có dạng {1}',
    },
    'form.field.VTypes': {
      emailText: 'Ô này phải là địa chỉ thư điện tử có dạng "ten@example.com"',
      urlText: 'Ô này phải là địa chỉ web có dạng "https://www.example.com"',
      alphaText: 'Ô này chỉ được chứa chữ cái và _',
      alphanumText: 'Ô này chỉ được chứa chữ cái, chữ số và _',
    },
    'picker.Date': {
      todayText: 'Hôm nay',
      todayTip: '{0} (Spacebar - Phím trắng)',
      minText: 'Ngày này trước ngày sớm nhất được phép',
      maxText: 'Ngày này sau ngày muộn nhất được phép',
      nextText: 'Tháng sau (Control+Right)',
      prevText: 'Tháng trước (Control+Left)',
      monthYearText: 'Chọn một tháng (Control+Up/Down để thay đổi năm)',
    },
    'grid.header.Container': {
      sortAscText: 'Sắp xếp tăng dần',
      sortDescText: 'Sắp xếp giảm dần',
      columnsText: 'Các cột',
    },
    'grid.locking.Lockable': { lockText: 'Khóa cột', unlockText: 'Mở khóa cột' },
    'grid.property.HeaderContainer': { nameText: 'Tên', valueText: 'Giá trị', dateFormat: 'j/m/Y' },
    'grid.plugin.DragDrop': { dragText: '{0} dòng được chọn' },
  },
} satisfies LocalePack;
