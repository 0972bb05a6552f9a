/** The field whose entry is being told at this moment. */
let teller: object | null = null;

/**
 * Tells of something that people have entered in a field. What listeners change because of that, such as the choices
 * of another field, follows from the entry. Without a field it is the program that speaks, whatever has made it do so.
 */
export function tellEntry<T>(field: object | null | undefined, tell: () => T): T {
  const before = teller;
  teller = field ?? null;
  try {
    return tell();
  } finally {
    teller = before;
  }
}

/** The field whose entry has led to what happens now, if there is one. */
export const getTeller = (): object | null => teller;
