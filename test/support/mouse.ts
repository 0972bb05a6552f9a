import { cdp } from 'vitest/browser';

/** Presses the mouse in the middle of an element, moves it in a few steps and lets it go, after `before` if given. */
export async function drag(
  element: any,
  dx: number,
  dy: number,
  before?: () => Promise<unknown>,
): Promise<void> {
  const session = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  const frame = (window.frameElement as Element).getBoundingClientRect();
  const { left, top, width, height } = element.dom.getBoundingClientRect();
  const [startX, startY] = [frame.left + left + width / 2, frame.top + top + height / 2];
  const send = (type: string, part: number) =>
    session.send('Input.dispatchMouseEvent', {
      type,
      x: startX + dx * part,
      y: startY + dy * part,
      button: 'left',
      buttons: 1,
      clickCount: 1,
    });
  await send('mousePressed', 0);
  for (const part of [0.25, 0.5, 1]) {
    await send('mouseMoved', part);
  }
  await before?.();
  await send('mouseReleased', 1);
}
