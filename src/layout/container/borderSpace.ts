export interface Wanted {
  size: number;
  /** What it doesn't go below. */
  least: number;
}

/** Whole sizes that fit into the room together: the largest give first. */
export function shrinkToFit(wanted: readonly Wanted[], room: number): number[] {
  const cutTo = (limit: number) => wanted.map(({ size, least }) => Math.max(Math.min(size, limit), least));
  const fits = (sizes: readonly number[]) => sizes.reduce((sum, size) => sum + size, 0) <= room;
  let [low, high] = [0, Math.max(...wanted.map(({ size }) => size))];
  if (fits(cutTo(high))) {
    return cutTo(high);
  }
  while (high - low > 1) {
    const middle = (low + high) >> 1;
    if (fits(cutTo(middle))) {
      low = middle;
    } else {
      high = middle;
    }
  }
  return cutTo(low);
}
