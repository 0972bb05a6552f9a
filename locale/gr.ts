/*
 * Offers the Greek pack of `el_GR` under the code `gr`, with some texts of its own.
 */
import greek from './el_GR';
import type { LocalePack } from './pack';

/**
 * `language` is `el`, the ISO 639 code for Greek. The DragDrop section is replaced whole; the
 * other two keep what they do not name.
 */
export default {
  ...greek,
  code: 'gr',
  language: 'el',
  name: 'Ελληνικά (gr)',
  texts: {
    ...greek.texts,
    'form.field.VTypes': {
      ...greek.texts['form.field.VTypes'],
      emailText: 'Αυτό το πεδίο πρέπει να είναι e-mail address της μορφής "user@example.gr"',
    },
    'picker.Date': {
      ...greek.texts['picker.Date'],
      todayTip: '{0} (Spacebar)',
      nextText: 'Επόμενος μήνας (Control+Right)',
      prevText: 'Προηγούμενος μήνας (Control+Left)',
      monthYearText: 'Επιλέξτε μήνα (Control+Up/Down για άλλο έτος)',
    },
    'grid.plugin.DragDrop': { dragText: '{0} επιλεγμένη(ες) σειρά(ές)' },
  },
} satisfies LocalePack;
