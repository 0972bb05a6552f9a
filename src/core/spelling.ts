/** The letters in which two names differ, and how many are the same before and behind them. */
function compare(name: string, other: string): { wrong: string; right: string; start: number; end: number } {
  const length = Math.min(name.length, other.length);
  let start = 0;
  while (start < length && name[start] === other[start]) {
    start++;
  }
  let end = 0;
  while (end < length - start && name.at(-1 - end) === other.at(-1 - end)) {
    end++;
  }
  return {
    wrong: name.slice(start, name.length - end),
    right: other.slice(start, other.length - end),
    start,
    end,
  };
}

/**
 * Whether a name is another one mistyped: two letters have changed places, or one inside is wrong, missing or too much.
 * Words that only begin or end otherwise may well be meant.
 */
export function isMistyped(name: string, meant: string): boolean {
  if (name.toLowerCase() === meant.toLowerCase()) {
    return true;
  }
  const length = Math.min(name.length, meant.length);
  if (length < 5 || Math.abs(name.length - meant.length) > 1) {
    return false;
  }
  const { wrong, right, start, end } = compare(name, meant);
  const hasSwapped = wrong.length === 2 && wrong[0] === right[1] && wrong[1] === right[0];
  const isMissing = wrong.length + right.length === 1;
  const isWrong = length > 5 && wrong.length < 2 && right.length < 2;
  return start > 0 && (hasSwapped || (end > 0 && (isMissing || isWrong)));
}

/** Ends a message about a name that there isn't: with the one that is nearest, or with all if they are few. */
export function suggest(name: string, known: readonly string[]): string {
  const distance = (each: string) => {
    const { wrong, right } = compare(name.toLowerCase(), each.toLowerCase());
    return Math.max(wrong.length, right.length);
  };
  const [nearest = ''] = known.toSorted((a, b) => distance(a) - distance(b));
  if (name.length > 2 && distance(nearest) < 3) {
    return `. Is "${nearest}" what you mean?`;
  }
  return known.length && known.length < 20 ? `. There are: ${known.toSorted().join(', ')}` : '';
}
