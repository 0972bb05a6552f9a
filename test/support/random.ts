/** Numbers that look random and are the same in each run. */
export function numbersFrom(seed: number): (below: number) => number {
  let last = seed;
  return (below) => {
    last = (Math.imul(last, 1103515245) + 12345) & 0x7fffffff;
    return (last >> 8) % below;
  };
}

/** The series that random tests play: VITE_SEEDS=7 names another one, VITE_SEEDS=100-400 many of them. */
export function getSeeds(usual: string): number[] {
  const [first = 1, last = first] = (import.meta.env.VITE_SEEDS ?? usual).split('-').map(Number);
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}
