/*
 * Makes the British pack from the Australian one, with pounds as currency.
 */
import australian from './en_AU';
import type { LocalePack } from './pack';

export default {
  ...australian,
  code: 'en_GB',
  name: 'English (United Kingdom)',
  numbers: { ...australian.numbers, currencySign: '£' },
} satisfies LocalePack;
