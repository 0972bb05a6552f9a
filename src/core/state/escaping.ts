const kept = /[^A-Za-z0-9@*_+\-./]/g;

/** Escapes a text as cookies and stored state hold it: `%20`, and `%u20AC` beyond one byte. */
export function escapeText(text: string): string {
  return text.replace(kept, (character) => {
    const code = character.charCodeAt(0);
    const hex = code.toString(16).toUpperCase();
    return code < 256 ? `%${hex.padStart(2, '0')}` : `%u${hex.padStart(4, '0')}`;
  });
}

export function unescapeText(text: string): string {
  return text.replace(/%u([0-9a-f]{4})|%([0-9a-f]{2})/gi, (_match, long?: string, short?: string) =>
    String.fromCharCode(Number.parseInt((long ?? short) as string, 16)),
  );
}
