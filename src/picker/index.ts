export { ColorPicker, type ColorPickerEvents, type ColorPickerOptions } from './Color';
export { DatePicker, type DatePickerEvents, type DatePickerOptions } from './Date';
export {
  MonthPicker,
  type MonthPickerEvents,
  type MonthPickerOptions,
  type MonthValue,
} from './Month';
export { TimePicker, type TimePickerOptions } from './TimePicker';
