import { cdp } from 'vitest/browser';

/** Moves a finger over the points of the page, from pressing it down to lifting it. */
export async function touch(...points: [x: number, y: number][]): Promise<void> {
  const session = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  const { left, top } = (window.frameElement as Element).getBoundingClientRect();
  let type = 'touchStart';
  for (const [x, y] of points) {
    await session.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: left + x, y: top + y }] });
    type = 'touchMove';
  }
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
