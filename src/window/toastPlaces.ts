import { parseAlignment, type Region } from '../dom/Region';

export type ToastAlign = 't' | 'b' | 'l' | 'r' | 'tl' | 'tr' | 'bl' | 'br';

export interface ToastAlignment {
  /** The way from the anchor's edge inwards. */
  paddingFactorX: number;
  paddingFactorY: number;
  /** Points that toasts at the same place have in common. */
  siblingAlignment: string;
  /** Where the first toast comes from: just outside the anchor. */
  anchorAlign: string;
  useXAxis?: boolean;
}

const alignment = (
  paddingFactorX: number,
  paddingFactorY: number,
  point: ToastAlign,
  from: string,
  useXAxis?: boolean,
): ToastAlignment => ({
  paddingFactorX,
  paddingFactorY,
  siblingAlignment: `${point}-${point}`,
  anchorAlign: `${from}-${point}`,
  useXAxis,
});

export const alignmentProps: Record<ToastAlign, ToastAlignment> = {
  br: alignment(-1, -1, 'br', 'tr'),
  bl: alignment(1, -1, 'bl', 'tl'),
  tr: alignment(-1, 1, 'tr', 'br'),
  tl: alignment(1, 1, 'tl', 'bl'),
  b: alignment(0, -1, 'b', 't', false),
  t: alignment(0, 1, 't', 'b', false),
  l: alignment(1, 0, 'l', 'r', true),
  r: alignment(-1, 0, 'r', 'l', true),
};

/** Where toasts in a corner come from when they stand side by side. */
export const sidewaysAligns: Partial<Record<ToastAlign, string>> = {
  br: 'bl-br',
  bl: 'br-bl',
  tr: 'tl-tr',
  tl: 'tr-tl',
};

export interface ToastBox extends ToastAlignment {
  align: ToastAlign;
  width: number;
  height: number;
  /** Pixels to the next toast, and to the anchor's edges. */
  spacing: number;
  paddingX: number;
  paddingY: number;
}

/** Where the toasts of one place come to rest: the first at the edge of the anchor, each further one behind the last. */
export function restingPlaces(anchor: Region, toasts: readonly ToastBox[]): [x: number, y: number][] {
  const places: [number, number][] = [];
  toasts.forEach((toast, index) => {
    const { width, height, align, spacing, siblingAlignment, useXAxis } = toast;
    const before = toasts[index - 1];
    const [beforeX, beforeY] = places[index - 1] ?? [anchor.left, anchor.top];
    const { mine, theirs } = parseAlignment(siblingAlignment);
    let x = beforeX + (before ?? anchor).width * theirs[0] - width * mine[0];
    let y = beforeY + (before ?? anchor).height * theirs[1] - height * mine[1];
    if (!before) {
      x += toast.paddingX * toast.paddingFactorX;
      y += toast.paddingY * toast.paddingFactorY;
    } else if (useXAxis) {
      x = align.endsWith('l') ? beforeX + before.width + before.spacing : beforeX - width - spacing;
    } else {
      y = align.startsWith('t')
        ? beforeY + before.height + before.spacing
        : beforeY - height - before.spacing;
    }
    places.push([Math.round(x), Math.round(y)]);
  });
  return places;
}
