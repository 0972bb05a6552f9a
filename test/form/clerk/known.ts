/**
 * Faults that are known, and that the clerk keeps clear of. Whoever mends one deletes its line, and he meets it again.
 * VITE_KNOWN=1 has him meet them all.
 */
const faults: Record<string, string> = {
  'keys under a mask': 'people can go on typing, but neither shortcuts nor the keys of a list do anything',
  'news for a text typed again':
    'who types just what was there before loses against what others set meanwhile, in forms though not in cells',
};

export const avoids = (condition: string): boolean => !import.meta.env.VITE_KNOWN && condition in faults;
