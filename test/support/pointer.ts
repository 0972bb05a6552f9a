import { cdp } from 'vitest/browser';

type At = [x: number, y: number] | { dom: Element };

const session = () => cdp() as unknown as { send(method: string, params: object): Promise<void> };

/** A point of this page, or the middle of an element, in the tab's own coordinates. */
function place(at: At): { x: number; y: number } {
  const frame = (window.frameElement as Element).getBoundingClientRect();
  const [x, y] = Array.isArray(at) ? at : middle(at);
  return { x: frame.left + x, y: frame.top + y };
}

function middle({ dom }: { dom: Element }): [number, number] {
  const { left, top, width, height } = dom.getBoundingClientRect();
  return [left + width / 2, top + height / 2];
}

async function send(type: string, at: At, buttons: number, modifiers = 0): Promise<void> {
  const button = type === 'mouseMoved' && !buttons ? 'none' : 'left';
  await session().send('Input.dispatchMouseEvent', {
    type,
    ...place(at),
    button,
    buttons,
    clickCount: 1,
    modifiers,
  });
}

/** The mouse, step by step. `ctrl` holds that key down. */
export const mouse = {
  press: (at: At, { ctrl = false } = {}): Promise<void> => send('mousePressed', at, 1, ctrl ? 2 : 0),
  move: (at: At, { pressed = true } = {}): Promise<void> => send('mouseMoved', at, pressed ? 1 : 0),
  release: (at: At): Promise<void> => send('mouseReleased', at, 0),
};

/** A finger, step by step. */
export const finger = {
  press: (at: At): Promise<void> =>
    session().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place(at)] }),
  move: (at: At): Promise<void> =>
    session().send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [place(at)] }),
  release: (): Promise<void> =>
    session().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }),
  async tap(at: At): Promise<void> {
    await finger.press(at);
    await finger.release();
  },
};
