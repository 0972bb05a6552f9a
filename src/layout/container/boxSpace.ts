/** An item that gets a share of the free room. */
export interface Flexed {
  flex: number;
  min?: number | null;
  max?: number | null;
}

/** Sums of binary fractions end a little above whole numbers; that isn't worth a pixel. */
const up = (value: number) => Math.ceil(value - 1e-6);

/**
 * Shares out room by flex. Each share is rounded; what rounding and an item's limits leave over, or take, is the
 * matter of the items after it.
 */
export function shareByFlex(room: number, items: readonly Flexed[], round = Math.floor): number[] {
  let [left, flexes] = [room, items.reduce((sum, { flex }) => sum + flex, 0)];
  return items.map(({ flex, min, max }) => {
    const share = round((flex / flexes) * left);
    const size = Math.max(Math.min(share, max ?? share), min ?? 0);
    left = Math.max(0, left - size);
    flexes -= flex;
    return size;
  });
}

/** Sizes for fractions of a length. Their sum is rounded up, so that all together never exceed it by more than that. */
export function shareByFraction(length: number, fractions: readonly number[]): number[] {
  let [sum, taken] = [0, 0];
  return fractions.map((fraction) => {
    sum += fraction;
    const size = up(length * sum) - taken;
    taken += size;
    return size;
  });
}

/** Those whose share a limit will cut come first, so that others can have what they leave. */
export function compareFlexed(a: Flexed, b: Flexed): number {
  const [maxA, maxB] = [a.max ?? Number.POSITIVE_INFINITY, b.max ?? Number.POSITIVE_INFINITY];
  const byFlex = Number.isFinite(Math.min(maxA, maxB)) ? b.flex - a.flex : a.flex - b.flex;
  // Two infinite ones differ by NaN, which is no difference.
  return maxA - maxB || (b.min ?? 0) - (a.min ?? 0) || byFlex;
}

/** Where a line starts that leaves room free, or lacks some. */
export function startOfLine(pack: { center?: boolean; end?: boolean }, before: number, room: number): number {
  if (pack.center) {
    return Math.max(0, before + room / 2);
  }
  return pack.end ? before + room : before;
}
