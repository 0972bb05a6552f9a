/*
 * Makes Canadian French from `fr`, with weeks that start on Sunday and dollars.
 */
import fr from './fr';
import type { LocalePack } from './pack';

/**
 * The DragDrop section replaces the French one whole.
 */
export default {
  ...fr,
  code: 'fr_CA',
  name: 'Français (Canada)',
  startDay: 0,
  numbers: { ...fr.numbers, currencySign: '$' },
  texts: { ...fr.texts, 'grid.plugin.DragDrop': { dragText: '{0} ligne(s) sélectionné(s)' } },
} satisfies LocalePack;
