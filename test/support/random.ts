/** Numbers that look random and are the same in each run. */
export function numbersFrom(seed: number): (below: number) => number {
  let last = seed;
  return (below) => {
    last = (Math.imul(last, 1103515245) + 12345) & 0x7fffffff;
    return (last >> 8) % below;
  };
}
