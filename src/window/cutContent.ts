import type { Container } from '../container/Container';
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
function isCutOff(container: Container, name: 'Width' | 'Height'): boolean {
  const { innerCt, overflowHandler } = container.layout;
  return (
    !overflowHandler &&
    [container.getOverflowEl(), innerCt].some(
      (element) => element && element.dom[`scroll${name}`] - element.dom[`client${name}`] > tolerance,
    )
  );
}

/** Raises what scrolls in too little height, if that is what others have left it. Answers whether it could. */
function raise(part: any, raised: Set<any>): boolean {
  const { clientHeight, scrollHeight } = part.getScrollable().getElement().dom;
  const height = part.getHeight() + Math.min(scrollHeight, leastView) - clientHeight;
  const isOwn = !part.getSizeModel().height.calculated || (!!part.minHeight && !raised.has(part));
  if (isOwn || part.floating || height <= Math.max(part.getHeight(), part.minHeight ?? 0)) {
    return false;
  }
  raised.add(part);
  part.setMinHeight(height);
  return true;
}

/** Mends the innermost parts first: it may be enough for those around them. */
function reveal(part: any, axes: Axes, raised: Set<any>): boolean {
  let isChanged = false;
  for (const item of part.isTablePanel ? [] : part.getRefItems()) {
    if (item.isContainer && item.rendered && !item.floating && !item.hidden && !item.collapsed) {
      // What lies in a part with a height of its own is as high on any page.
      const y = axes.y && !item.getSizeModel().height.configured;
      isChanged = reveal(item, { ...axes, y }, raised) || isChanged;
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
  return axes.y && y && raise(part, raised);
}

/** Lets people scroll to what a container has become too small for, wherever in it that is, and notes what it raises. */
export function revealContent(container: Container, axes: Axes, raised: Set<any>): void {
  suspendLayouts();
  try {
    reveal(container, axes, raised);
  } finally {
    resumeLayouts(true);
  }
}
