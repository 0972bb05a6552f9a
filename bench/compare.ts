export interface Measurement {
  /** The framework's way. */
  ours: () => unknown;
  /** The least hand-written code that does the same visible work. */
  reference: () => unknown;
  /** Runs before each of them, without being measured. */
  prepare?: () => void;
  /** How often both run, in turns. */
  rounds?: number;
  /** The ratio to aim at. */
  aim?: number;
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] as number;

function time(run: () => unknown): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}

/** Milliseconds that the page is busy with a piece of work and the frame that shows it. */
export function timeFrame(run: () => unknown): Promise<number> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((done) => {
    requestAnimationFrame(() => {
      const start = performance.now();
      port1.onmessage = () => done(performance.now() - start);
      run();
      port2.postMessage(null);
    });
  });
}

/** Runs both ways in turns and prints the median times with their ratio. */
export function compare(name: string, { ours, reference, prepare, rounds = 15, aim }: Measurement): void {
  prepare?.();
  ours();
  prepare?.();
  reference();
  const times = { ours: [] as number[], reference: [] as number[] };
  for (let i = 0; i < rounds; i++) {
    prepare?.();
    times.ours.push(time(ours));
    prepare?.();
    times.reference.push(time(reference));
  }
  report(name, times, aim);
}

/** Prints the median times of both ways with their ratio. */
export function report(name: string, times: { ours: number[]; reference: number[] }, aim?: number): void {
  const [a, b] = [median(times.ours), median(times.reference)];
  const goal = aim ? ` (aim ${aim})` : '';
  console.log(
    `  ${name}: ${a.toFixed(2)} ms, by hand ${b.toFixed(2)} ms, ratio ${(a / b).toFixed(2)}${goal}`,
  );
}

/** Kilobytes that a piece of work leaves on the heap while its result is held. */
export function retained(make: () => unknown): number {
  const page = globalThis as unknown as { gc(): void; performance: { memory: { usedJSHeapSize: number } } };
  page.gc();
  const before = page.performance.memory.usedJSHeapSize;
  const held = make();
  page.gc();
  const after = page.performance.memory.usedJSHeapSize;
  return held ? (after - before) / 1024 : 0;
}
