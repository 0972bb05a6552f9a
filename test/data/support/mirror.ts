import { expect } from 'vitest';

/** Random numbers that are the same in every run. */
export function makeRandom(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (state * 1103515245 + 12345) % 2147483648;
    return Math.floor((state / 2147483648) * below);
  };
}

/**
 * A list that knows of a store only what "add", "remove", "clear" and "refresh" tell, and must equal it after each of
 * them, whenever `isTold` answers that nothing is held back.
 */
export function mirror(
  store: any,
  isTold: () => boolean = () => true,
): { list: any[]; events: string[]; check(step?: string): void } {
  const list: any[] = store.getRange();
  const events: string[] = [];
  const show = (records: any[]) => records.map((record) => record.getId()).join(' ');
  const check = (step = events.at(-1)) => {
    if (isTold()) {
      expect(show(list), step).toBe(show(store.getRange()));
    }
  };
  store.on({
    add(_store: any, records: any[], index: number) {
      events.push(`add ${index}: ${show(records)}`);
      list.splice(index, 0, ...records);
      check();
    },
    remove(_store: any, records: any[], index: number, isMove: boolean) {
      events.push(`${isMove ? 'move' : 'remove'} ${index}: ${show(records)}`);
      const removed = show(list.splice(index, records.length));
      expect(isTold() ? removed : show(records), 'removed').toBe(show(records));
      check();
    },
    clear() {
      events.push('clear');
      list.length = 0;
      check();
    },
    refresh() {
      events.push('refresh');
      list.splice(0, list.length, ...store.getRange());
    },
  });
  return { list, events, check };
}
