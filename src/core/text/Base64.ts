import { utility } from '../registry';

/**
 * Text as Base64. Line ends become line feeds, and each half of a surrogate pair is written on its own, as peers hold
 * such texts. Reading also takes the standard form of these characters.
 */
export const Base64 = utility('Dova.util.Base64', {
  encode(text: string): string {
    const input = text.replaceAll('\r\n', '\n');
    let bytes = '';
    for (let i = 0; i < input.length; i++) {
      const unit = input.charCodeAt(i);
      if (unit < 128) {
        bytes += String.fromCharCode(unit);
      } else if (unit < 2048) {
        bytes += String.fromCharCode(192 | (unit >> 6), 128 | (unit & 63));
      } else {
        bytes += String.fromCharCode(224 | (unit >> 12), 128 | ((unit >> 6) & 63), 128 | (unit & 63));
      }
    }
    return btoa(bytes);
  },

  decode(base64: string): string {
    // Fill marks may stand within the text too, where encoded texts were joined.
    const bytes = base64
      .replace(/[^A-Za-z0-9+/=]/g, '')
      .split('=')
      .map((part) => atob(part.length % 4 === 1 ? part.slice(0, -1) : part))
      .join('');
    const next = (index: number) => bytes.charCodeAt(index) & 63;
    let text = '';
    for (let i = 0; i < bytes.length; ) {
      const first = bytes.charCodeAt(i);
      if (first < 128) {
        text += String.fromCharCode(first);
        i += 1;
      } else if (first < 224) {
        text += String.fromCharCode(((first & 31) << 6) | next(i + 1));
        i += 2;
      } else if (first < 240) {
        text += String.fromCharCode(((first & 15) << 12) | (next(i + 1) << 6) | next(i + 2));
        i += 3;
      } else {
        const point = ((first & 7) << 18) | (next(i + 1) << 12) | (next(i + 2) << 6) | next(i + 3);
        text += point <= 0x10ffff ? String.fromCodePoint(point) : '\ufffd';
        i += 4;
      }
    }
    return text;
  },
});
