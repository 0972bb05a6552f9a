/** What a box plot shows of a list of numbers. */
export interface BoxStatistics {
  quartiles: [lower: number, median: number, upper: number];
  leftWhisker: number;
  rightWhisker: number;
  leftOutlier?: number;
  rightOutlier?: number;
}

export interface BoxOptions {
  /** The numbers are the statistics themselves, in their order from left to right. */
  raw: boolean;
  showOutliers: boolean;
  /** How many times the distance of the quartiles a number may lie outside them without being an outlier. */
  outlierRange: number;
}

/** The first, second or third quartile of sorted numbers. */
export function findQuartile(sorted: readonly number[], quarter: number): number {
  const { length } = sorted;
  // Counted from 1. Between two places the mean of both counts.
  const isOdd = length % 2 === 1;
  const place = quarter === 2 ? (length + 1) / 2 : (length * quarter + (isOdd ? quarter : 2)) / 4;
  const at = (each: number) => sorted[Math.min(Math.max(each, 1), length) - 1] as number;
  return (at(Math.floor(place)) + at(Math.ceil(place))) / 2;
}

/** Null where numbers are missing. */
export function describeBox(
  values: readonly (number | null)[],
  { raw, showOutliers, outlierRange }: BoxOptions,
): BoxStatistics | null {
  const numbers = values.filter((value) => value !== null);
  if (raw) {
    const hasOutliers = showOutliers && values.length > 5;
    const [leftWhisker, lower, median, upper, rightWhisker] = numbers.slice(hasOutliers ? 1 : 0);
    return rightWhisker === undefined || numbers.length < values.length
      ? null
      : {
          quartiles: [lower as number, median as number, upper as number],
          leftWhisker: leftWhisker as number,
          rightWhisker,
          ...(hasOutliers && { leftOutlier: numbers[0], rightOutlier: numbers[6] }),
        };
  }
  if (!numbers.length) {
    return null;
  }
  const sorted = numbers.toSorted((a, b) => a - b);
  const [lower, median, upper] = [1, 2, 3].map((quarter) => findQuartile(sorted, quarter)) as [
    number,
    number,
    number,
  ];
  const quartiles: BoxStatistics['quartiles'] = [lower, median, upper];
  const [first, last] = [sorted[0] as number, sorted.at(-1) as number];
  if (!showOutliers) {
    return { quartiles, leftWhisker: first, rightWhisker: last };
  }
  const reach = (upper - lower) * outlierRange;
  return {
    quartiles,
    // Where the quartiles are equal, there is nothing between them and the outliers.
    leftWhisker: reach ? (sorted.find((value) => value > lower - reach) as number) : lower,
    rightWhisker: reach ? (sorted.findLast((value) => value < upper + reach) as number) : upper,
    leftOutlier: first,
    rightOutlier: last,
  };
}
