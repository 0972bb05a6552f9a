/** An item that gets a share of the free room. */
export interface Flexed {
  flex: number;
  min?: number | null;
  max?: number | null;
}

/** Sums of binary fractions end a little above whole numbers; that isn't worth a pixel. */
const up = (value: number) => Math.ceil(value - 1e-6);
/** Nor when they end a little below. */
export const down = (value: number) => Math.floor(value + 1e-6);

/**
 * Shares out room by flex. Items whose limits cut their share are served first. Each share is rounded; what rounding
 * leaves over is the matter of the items after it.
 */
export function shareByFlex(room: number, items: readonly Flexed[], round = down): number[] {
  const held = holdAtLimits(room, items);
  let left = room;
  let flexes = 0;
  items.forEach((item, index) => {
    left -= held[index] ?? 0;
    flexes += held[index] === undefined ? item.flex : 0;
  });
  return items.map((item, index) => {
    const size = held[index] ?? limit(item, round((item.flex / flexes) * Math.max(0, left)));
    if (held[index] === undefined) {
      left -= size;
      flexes -= item.flex;
    }
    return size;
  });
}

const limit = ({ min, max }: Flexed, size: number) => Math.max(Math.min(size, max ?? size), min ?? 0);

/** The sizes of the items that get more or less than their share, whatever the others get. */
function holdAtLimits(room: number, items: readonly Flexed[]): (number | undefined)[] {
  const held: (number | undefined)[] = items.map(() => undefined);
  if (items.every(({ min, max }) => !min && max == null)) {
    return held;
  }
  let [left, isSettled] = [room, false];
  while (!isSettled) {
    const open = items.flatMap((item, index) => (held[index] === undefined ? [{ item, index }] : []));
    const flexes = open.reduce((sum, { item }) => sum + item.flex, 0);
    const cut = open.map(({ item, index }) => {
      const share = (item.flex / flexes) * Math.max(0, left);
      return { index, size: limit(item, share), by: limit(item, share) - share };
    });
    // Those that lack room tell what the others can have, and the other way round.
    const total = cut.reduce((sum, { by }) => sum + by, 0);
    const decided = cut.filter(({ by }) => (total < 0 ? by < 0 : total > 0 ? by > 0 : by !== 0));
    for (const { index, size } of decided) {
      held[index] = size;
      left -= size;
    }
    isSettled = !decided.length || total === 0;
  }
  return held;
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
