/** Splits an argument text at the commas that stand outside quotes. */
function splitArguments(text: string): string[] {
  return text.match(/(?:"[^"]*"|'[^']*'|[^,"']|["'])+|(?<=,)(?=,|$)/g) ?? [];
}

/** The value that a literal denotes. A bare word is its own text; nothing is ever run. */
function readLiteral(text: string): unknown {
  const trimmed = text.trim();
  switch (trimmed) {
    case 'true':
      return true;
    case 'false':
      return false;
    case 'null':
      return null;
  }
  if (/^-?\d+(?:\.\d+)?$/.test(trimmed)) {
    return Number(trimmed);
  }
  const quoted = trimmed.match(/^(?:"([^"]*)"|'([^']*)')$/);
  return quoted ? (quoted[1] ?? quoted[2]) : trimmed;
}

/** The literal arguments of a formatter, as in `number("0,000.00")`. */
export function readArguments(text: string | undefined): unknown[] {
  return text?.trim() ? splitArguments(text).map(readLiteral) : [];
}
