import { Anim } from '../fx/Anim';
import type { Panel } from '../panel/Panel';
import type { ContextEntry } from './ContextEntry';

/** What a run has changed and shows as a movement. */
export interface LayoutAnimation {
  /** Of the component whose layout wants it. */
  entry: ContextEntry;
  /** The components that move, each with the box that it had before. */
  moving: { each: ContextEntry; before: Record<string, any> }[];
}

/** Notes the boxes from before the run, if one of the component's layouts wants to show the change. */
export function prepareAnimation(entry: ContextEntry): LayoutAnimation | undefined {
  for (const layout of entry.layouts) {
    const policy = layout.getAnimatePolicy(entry);
    if (policy) {
      entry.animatePolicy = policy;
      // A component layout changes the component, which its neighbours make room for; the other one the items.
      const neighbors = entry.ownerCtContext ? entry.ownerCtContext.contents : [entry];
      const affected = layout.isComponentLayout ? neighbors : entry.contents;
      // The component's own record may hold the size that it is to have after expanding.
      const moving = affected.flatMap((each) => (each.el.lastBox ? [{ each, before: each.el.lastBox }] : []));
      return { entry, moving };
    }
  }
  return undefined;
}

export function animateRun({ entry, moving }: LayoutAnimation): void {
  const { animatePolicy, layouts } = entry;
  // A panel that collapses, or a container whose layout moves its items.
  const target = entry.target as Panel;
  const names = Object.keys(animatePolicy ?? {});
  const moves = moving.flatMap(({ each, before }) => {
    const from: Record<string, number> = {};
    const to: Record<string, number> = {};
    for (const name of names) {
      const [old, now] = [before[name], each.props[name]];
      if (typeof old === 'number' && typeof now === 'number' && old !== now) {
        const property = name === 'x' ? 'left' : name === 'y' ? 'top' : name;
        from[property] = old;
        to[property] = now;
      }
    }
    return Object.keys(to).length && !each.target.destroyed ? [{ each, from, to }] : [];
  });
  const end = () => {
    target.$layoutAnim = undefined;
    if (!target.destroyed && !target.destroying) {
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
