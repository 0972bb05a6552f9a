import { htmlEncode } from '../StringUtil';

/** Which values of a template stand in quotes. */
const quotes = new WeakMap<TemplateStringsArray, readonly boolean[]>();

function findQuotes(parts: TemplateStringsArray): readonly boolean[] {
  let isOpen = false;
  const found = parts.map((part) => {
    isOpen = isOpen !== (part.split('"').length % 2 === 0);
    return isOpen;
  });
  quotes.set(parts, found);
  return found;
}

/**
 * Writes markup with values in it. Those in quotes are texts: a class, an id or an address stays one whatever stands in
 * it. The others are markup themselves.
 *
 *     markup`<span id="${id}" class="${iconCls}">${html}</span>`
 */
export function markup(parts: TemplateStringsArray, ...values: unknown[]): string {
  const isQuoted = quotes.get(parts) ?? findQuotes(parts);
  let text = parts[0] as string;
  for (let i = 0; i < values.length; i++) {
    text += (isQuoted[i] ? htmlEncode(values[i]) : String(values[i])) + parts[i + 1];
  }
  return text;
}
