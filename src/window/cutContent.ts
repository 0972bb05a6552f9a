import { resumeLayouts, suspendLayouts } from '../core/lang';

export interface Axes {
  x: boolean;
  y: boolean;
}

/** Lower than this, what scrolls is of no use to people. */
const leastView = 100;

/** Sizes of styles and texts can differ by less than a pixel. */
const tolerance = 1;

/** Whether some of a container's content is out of sight, and nothing else leads there. */
function isCutOff(container: any, name: 'Width' | 'Height'): boolean {
  const { innerCt, overflowHandler } = container.layout;
  return (
    !overflowHandler &&
    [container.getOverflowEl(), innerCt].some(
      (element) => element && element.dom[`scroll${name}`] - element.dom[`client${name}`] > tolerance,
    )
  );
}

/** Raises what scrolls in too little height. Answers whether it could. */
function raise(part: any): boolean {
  const { clientHeight, scrollHeight } = part.getScrollable().getElement().dom;
  const height = part.getHeight() + Math.min(scrollHeight, leastView) - clientHeight;
  if (part.floating || height <= Math.max(part.getHeight(), part.minHeight ?? 0)) {
    return false;
  }
  part.setMinHeight(height);
  return true;
}

/** Mends the innermost parts first: it may be enough for those around them. */
function reveal(part: any, axes: Axes): boolean {
  let isChanged = false;
  for (const item of part.isTablePanel ? [] : part.getRefItems()) {
    if (item.isContainer && item.rendered && !item.floating && !item.hidden && !item.collapsed) {
      isChanged = reveal(item, axes) || isChanged;
    }
  }
  if (isChanged) {
    return true;
  }
  const scroller = part.getScrollable();
  const [x, y] = [!!scroller?.getX(), !!scroller?.getY()];
  const [needsX, needsY] = [
    axes.x && !x && isCutOff(part, 'Width'),
    axes.y && !y && isCutOff(part, 'Height'),
  ];
  if (needsX || needsY) {
    part.setScrollable({ x: x || needsX, y: y || needsY });
    return true;
  }
  return y && raise(part);
}

/** Lets people scroll to what a container has become too small for, wherever in it that is. */
export function revealContent(container: any, axes: Axes): void {
  suspendLayouts();
  try {
    reveal(container, axes);
  } finally {
    resumeLayouts(true);
  }
}
