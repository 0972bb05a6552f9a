/** What has changed below the pointer since the last look. */
export interface TargetChanges<T> {
  entered: T[];
  /** Those that the pointer was over before, too. */
  over: T[];
  left: T[];
}

/** Compares the targets that the pointer was over with those that it is over now. */
export function compareTargets<T>(before: readonly T[], now: readonly T[]): TargetChanges<T> {
  const stays = (target: T) => before.includes(target);
  return {
    entered: now.filter((target) => !stays(target)),
    over: now.filter(stays),
    left: before.filter((target) => !now.includes(target)),
  };
}

/** The topmost first. Those at one height keep their order. */
export const sortByHeight = <T extends { zIndex: number }>(targets: T[]): T[] =>
  targets.sort((a, b) => b.zIndex - a.zIndex);
