/**
 * Builds one table of key names and their numeric codes from computed runs and a list of single
 * keys, along with types that spell out the same names. The runs rely on consecutive codes, so a
 * name's place in its list decides its number.
 */
const digits = Object.fromEntries(
  ['ZERO', 'ONE', 'TWO', 'THREE', 'FOUR', 'FIVE', 'SIX', 'SEVEN', 'EIGHT', 'NINE'].map((name, index) => [
    name,
    48 + index,
  ]),
);
const letters = Object.fromEntries(
  Array.from({ length: 26 }, (_, index) => [String.fromCharCode(65 + index), 65 + index]),
);
/**
 * The index is added to 96, so `NUM_THREE` is 99, while `THREE` from the main row is 51.
 */
const numberPad = Object.fromEntries(
  Array.from({ length: 10 }, (_, index) => [
    `NUM_${['ZERO', 'ONE', 'TWO', 'THREE', 'FOUR', 'FIVE', 'SIX', 'SEVEN', 'EIGHT', 'NINE'][index]}`,
    96 + index,
  ]),
);
/**
 * The index starts at 0 and the name at 1: `F1` is 112 and `F12` is 123.
 */
const functionKeys = Object.fromEntries(
  Array.from({ length: 12 }, (_, index) => [`F${index + 1}`, 112 + index]),
);

/**
 * `ENTER` and `RETURN` share 13, so a code can't be turned back into one certain name.
 */
const named = {
  BACKSPACE: 8,
  TAB: 9,
  NUM_CENTER: 12,
  ENTER: 13,
  RETURN: 13,
  SHIFT: 16,
  CTRL: 17,
  ALT: 18,
  PAUSE: 19,
  CAPS_LOCK: 20,
  ESC: 27,
  SPACE: 32,
  PAGE_UP: 33,
  PAGE_DOWN: 34,
  END: 35,
  HOME: 36,
  LEFT: 37,
  UP: 38,
  RIGHT: 39,
  DOWN: 40,
  PRINT_SCREEN: 44,
  INSERT: 45,
  DELETE: 46,
  CONTEXT_MENU: 93,
  NUM_MULTIPLY: 106,
  NUM_PLUS: 107,
  NUM_MINUS: 109,
  NUM_PERIOD: 110,
  NUM_DIVISION: 111,
} as const;

type Digit = 'ZERO' | 'ONE' | 'TWO' | 'THREE' | 'FOUR' | 'FIVE' | 'SIX' | 'SEVEN' | 'EIGHT' | 'NINE';
/**
 * Takes one letter off at a time: 'ABC' becomes 'A' | 'B' | 'C'. The empty rest gives `never`,
 * which adds nothing to the union.
 */
type LettersOf<Text> = Text extends `${infer Letter}${infer Rest}` ? Letter | LettersOf<Rest> : never;
type KeyName =
  | keyof typeof named
  | LettersOf<'ABCDEFGHIJKLMNOPQRSTUVWXYZ'>
  | Digit
  | `NUM_${Digit}`
  | `F${1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9 | 10 | 11 | 12}`;

export type KeyCodes = Readonly<Record<KeyName, number>>;

/** Codes of keys by their names. */
export const keyCodes: typeof named & Record<string, number> = {
  ...digits,
  ...letters,
  ...numberPad,
  ...functionKeys,
  ...named,
};

/** Words for modifier keys and the members of an event that tell of them. */
export const keyFlags = { CTRL: 'ctrlKey', ALT: 'altKey', META: 'metaKey', SHIFT: 'shiftKey' } as const;
