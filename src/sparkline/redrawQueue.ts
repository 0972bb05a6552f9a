import type { Sparkline } from './Sparkline';

let waiting = new Set<Sparkline>();
let isFrameAsked = false;

/** Charts that wait for the next frame, in which each is drawn once, however much of it has changed. */
export const redrawQueue = {
  add(chart: Sparkline): void {
    waiting.add(chart);
    if (!isFrameAsked) {
      isFrameAsked = true;
      requestAnimationFrame(redrawQueue.process);
    }
  },

  remove(chart: Sparkline): void {
    waiting.delete(chart);
  },

  /** Draws what waits. A chart that fails stops no other, and what is changed meanwhile waits for the next frame. */
  process(): void {
    const charts = waiting;
    waiting = new Set();
    isFrameAsked = false;
    for (const chart of charts) {
      try {
        chart.redraw();
      } catch (error) {
        reportError(error);
      }
    }
  },
};
