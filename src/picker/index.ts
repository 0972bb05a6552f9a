export { ColorPicker, type ColorPickerEvents, type ColorPickerOptions } from './ColorPicker';
export { DatePicker, type DatePickerEvents, type DatePickerOptions } from './DatePicker';
export {
  MonthPicker,
  type MonthPickerEvents,
  type MonthPickerOptions,
  type MonthValue,
} from './MonthPicker';
export { TimePicker, type TimePickerOptions } from './TimePicker';
