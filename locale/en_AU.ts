/*
 * Turns the English pack into the Australian one, with the day before the month.
 */
import en from './en';
import type { LocalePack } from './pack';

/**
 * Spreads are shallow, so each changed section spreads its own English entries again.
 */
export default {
  ...en,
  code: 'en_AU',
  name: 'English (Australia)',
  dateFormat: 'd/m/Y',
  defaultDateFormat: 'd/m/Y',
  texts: {
    ...en.texts,
    'form.field.Date': {
      ...en.texts['form.field.Date'],
      altFormats: 'd/m/y|d/m/Y|d-m-y|d-m-Y|d/m|d-m|dm|dmy|dmY|d|Y-m-d',
    },
    'grid.property.HeaderContainer': {
      ...en.texts['grid.property.HeaderContainer'],
      dateFormat: 'j/m/Y',
    },
  },
} satisfies LocalePack;
