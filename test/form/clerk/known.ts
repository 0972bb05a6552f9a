/**
 * Faults that are known, and that the clerk keeps clear of. Whoever mends one deletes its line, and he meets it again.
 * VITE_KNOWN=1 has him meet them all.
 */
const faults: Record<string, string> = {
  'times in a row editor': 'Enter right after a time has been typed saves the old one',
  'times saved from a cell': 'a shortcut while a time is typed saves the old one',
  'keys under a mask': 'people can go on typing, but neither shortcuts nor the keys of a list do anything',
  'looks into a list':
    'Tab takes the first item of a list in which the value is none, though nobody has chosen it',
  'news for a text typed again':
    'who types just what was there before loses against what others set meanwhile, in forms though not in cells',
  'news in an HTML editor': 'what is being typed is gone, and the caret at the beginning',
};

export const avoids = (condition: string): boolean => !import.meta.env.VITE_KNOWN && condition in faults;
