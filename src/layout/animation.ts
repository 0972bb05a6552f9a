import { Anim } from '../fx/Anim';
import type { ContextEntry } from './ContextEntry';

/** Shows the change that a run made to an owner, and to the items beside it, as a movement. */
export function animateRun(entry: ContextEntry): void {
  const { target, animatePolicy, ownerCtContext } = entry;
  const names = Object.keys(animatePolicy ?? {});
  const affected = ownerCtContext ? ownerCtContext.items : [entry];
  const moves = affected.flatMap((each) => {
    const from: Record<string, number> = {};
    const to: Record<string, number> = {};
    for (const name of names) {
      const [old, now] = [each.lastBoxBefore?.[name], each.props[name]];
      if (typeof old === 'number' && typeof now === 'number' && old !== now) {
        const property = name === 'x' ? 'left' : name === 'y' ? 'top' : name;
        from[property] = old;
        to[property] = now;
      }
    }
    return Object.keys(to).length ? [{ each, from, to }] : [];
  });
  const layouts = entry.layouts;
  const end = () => {
    target.$layoutAnim = undefined;
    if (!target.destroyed) {
      for (const layout of layouts) {
        layout.redoLayout(entry);
      }
      if (entry.isCollapsingOrExpanding === 1) {
        target.afterCollapse(true);
      } else if (entry.isCollapsingOrExpanding === 2) {
        target.afterExpand(true);
      }
    }
  };
  for (const layout of layouts) {
    layout.undoLayout(entry);
  }
  if (!moves.length) {
    end();
    return;
  }
  let left = moves.length;
  const animations = moves.map(
    ({ each, from, to }) =>
      new Anim({
        ...target.getAnimationProps(),
        target: each.el,
        from,
        to,
        callback: () => {
          if (--left === 0) {
            end();
          }
        },
      }),
  );
  target.$layoutAnim = {
    jumpToEnd() {
      for (const animation of animations) {
        animation.jumpToEnd();
      }
    },
  };
}
