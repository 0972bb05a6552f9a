import { type ChartRange, findBounds, isPresent, toNumber } from './chartValues';

type Value = number | null;

/** Bars, and where they stand. */
export interface BarPlan {
  stacked: boolean;
  /** The parts of each bar; where none are stacked, one. */
  bars: Value[][];
  /** The value from which bars rise and hang, and its row. */
  axis: number;
  axisRow: number;
  range: number;
  height: number;
}

export interface BarPart {
  /** Place of the part in its bar. */
  index: number;
  value: number;
  top: number;
  height: number;
}

/** Parts of a stack, given as a list or as "1:2:3". */
function splitStack(value: unknown): Value[] | null {
  if (Array.isArray(value)) {
    return value.map(toNumber);
  }
  return typeof value === 'string' && value.includes(':') ? value.split(':').map(toNumber) : null;
}

const add = (numbers: readonly number[]) => numbers.reduce((sum, number) => sum + number, 0);

export function planBars(
  values: readonly unknown[],
  { min, max, clip }: ChartRange,
  canvasHeight: number,
  zeroAxis: boolean,
): BarPlan {
  const stacks = values.map(splitStack);
  const stacked = stacks.some(Boolean);
  const limit = (value: Value) =>
    clip && value != null ? Math.max(min ?? value, Math.min(max ?? value, value)) : value;
  const bars = stacked
    ? stacks.map((parts) => parts?.map(limit) ?? [])
    : values.map((value) => [limit(toNumber(value))]);
  const numbers = bars.flat().filter(isPresent);
  if (!numbers.length) {
    return { stacked, bars, axis: 0, axisRow: canvasHeight, range: 0, height: canvasHeight };
  }
  const [low, high] = findBounds(numbers, { min, max, clip });
  const axis = zeroAxis && low <= 0 && high >= 0 ? 0 : !zeroAxis || low > 0 ? low : high;
  const { range, top } = stacked ? measureStacks(stacks, bars, high) : { range: high - low, top: high };
  let height = canvasHeight - (zeroAxis && low < 0 ? 2 : 1);
  let axisRow = canvasHeight;
  if (low < axis) {
    axisRow = range > 0 ? ((top - axis) / range) * canvasHeight : canvasHeight;
    if (!Number.isInteger(axisRow)) {
      height -= 2;
      axisRow = Math.ceil(axisRow);
    }
  }
  return { stacked, bars, axis, axisRow, range, height };
}

/** How far the highest stack rises and the deepest hangs, and the value at the top. */
function measureStacks(stacks: readonly (Value[] | null)[], bars: Value[][], high: number) {
  const given = stacks.flatMap((parts) => parts ?? []).filter(isPresent);
  const [lowest, highest] = findBounds(given, { min: null, max: null, clip: false });
  const isMixed = lowest < 0 && highest > 0;
  const ups: number[] = [];
  const downs: number[] = [];
  const totals: number[] = [];
  for (const bar of bars) {
    const parts = bar.filter(isPresent);
    const isDown = (part: number) => isMixed && part < 0;
    totals.push(add(parts.filter((part) => part > 0)));
    downs.push(add(parts.filter(isDown).map(Math.abs)));
    ups.push(
      add(
        parts
          .filter((part) => !isDown(part))
          .map((part) => (isMixed ? part : Math.abs(part - (part < 0 ? highest : lowest)))),
      ),
    );
  }
  const range = Math.max(...ups) + Math.max(...downs);
  return { range, top: high >= 0 ? Math.max(...totals) : high };
}

/** The parts of a bar that are to be seen, stacked away from the axis. */
export function placeParts(
  bar: readonly Value[],
  { stacked, axis, axisRow, range, height: full }: BarPlan,
): BarPart[] {
  const isFlat = bar.every((value) => value == null || value === axis);
  const parts: BarPart[] = [];
  let [above, below] = [axisRow, axisRow];
  for (const [index, value] of bar.entries()) {
    if (value == null || (stacked && value === axis && (!isFlat || parts.length))) {
      continue;
    }
    const height = range > 0 ? Math.floor((full * Math.abs(value - axis)) / range) + 1 : 1;
    let top = below;
    if (value < axis || (value === axis && above === 0)) {
      below += height;
    } else {
      above -= height;
      top = above;
    }
    parts.push({ index, value, top, height });
  }
  return parts;
}
