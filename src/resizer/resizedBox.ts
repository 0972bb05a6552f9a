import { NumberUtil } from '../core/NumberUtil';
import type { DovaElement } from '../dom/DovaElement';
import type { BoxLike } from '../dom/Region';

/** The names of handles, by the letters that options use. */
export const handleNames = {
  n: 'north',
  s: 'south',
  e: 'east',
  w: 'west',
  ne: 'northeast',
  nw: 'northwest',
  se: 'southeast',
  sw: 'southwest',
} as const;

export type HandleName = (typeof handleNames)[keyof typeof handleNames];

/** The element of a handle. */
export type HandleElement = DovaElement & { region: HandleName };

export interface ResizeLimits {
  minWidth: number;
  maxWidth: number;
  minHeight: number;
  maxHeight: number;
  /** Sizes are multiples of these; 0 for any size. */
  widthIncrement: number;
  heightIncrement: number;
}

export interface ResizeGesture {
  start: BoxLike;
  handle: HandleName;
  /** How far the handle has been dragged. */
  offset: readonly [x: number, y: number];
  /** Where it is now: at corners that decides which side a kept ratio follows. */
  pointer: readonly [x: number, y: number];
  keepsRatio: boolean;
}

/** The box that a dragged handle makes of another one. The edges and corners across from the handle stay. */
export function resizedBox(gesture: ResizeGesture, limits: ResizeLimits): BoxLike {
  const { start, handle, offset, pointer, keepsRatio } = gesture;
  const { minWidth, maxWidth, minHeight, maxHeight, widthIncrement, heightIncrement } = limits;
  const [isNorth, isSouth] = [handle.startsWith('north'), handle.startsWith('south')];
  const [isWest, isEast] = [handle.endsWith('west'), handle.endsWith('east')];
  const wider = isWest ? -offset[0] : isEast ? offset[0] : 0;
  const higher = isNorth ? -offset[1] : isSouth ? offset[1] : 0;
  let width = NumberUtil.snap(start.width + wider, widthIncrement, minWidth, maxWidth);
  let height = NumberUtil.snap(start.height + higher, heightIncrement, minHeight, maxHeight);
  if (keepsRatio && start.width && start.height) {
    const ratio = start.width / start.height;
    const isCorner = (isNorth || isSouth) && (isWest || isEast);
    const x = pointer[0] - (isWest ? start.x + start.width : start.x);
    const y = pointer[1] - (isNorth ? start.y + start.height : start.y);
    if (isCorner ? Math.abs(x) > ratio * Math.abs(y) : isWest || isEast) {
      height = NumberUtil.constrain(Math.round(width / ratio), minHeight, maxHeight);
    } else {
      width = NumberUtil.constrain(Math.round(height * ratio), minWidth, maxWidth);
    }
  }
  return {
    x: isWest ? start.x + start.width - width : start.x,
    y: isNorth ? start.y + start.height - height : start.y,
    width,
    height,
  };
}
