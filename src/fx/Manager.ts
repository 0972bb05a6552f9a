import { tell } from '../core/lang';
import { utility } from '../core/registry';
import { get } from '../dom/lookups';
import type { Anim } from './Anim';
import { AnimationQueue } from './AnimationQueue';
import { ComponentTarget } from './target/ComponentTarget';
import { CompositeTarget } from './target/CompositeTarget';
import { ElementTarget } from './target/ElementTarget';
import type { Target } from './target/Target';

/** Animations by target, running ones first. */
const queues = new Map<string, Anim[]>();
const defaults = new Map<string, Record<string, any>>();

const queueOf = (id: string) => queues.get(id) ?? [];

function runFrame(): void {
  const time = performance.now();
  for (const animation of [...queues.values()].flat()) {
    if (animation.running && !animation.ended) {
      // One that fails takes no others along.
      tell(animation.tick, animation, [time]);
    }
  }
}

/** Lets a target's animations follow each other, and drives those that run. */
export const Manager = utility('Dova.fx.Manager', {
  createTarget(target: any): Target {
    return target.isAnimTarget
      ? target
      : target.isComponent
        ? new ComponentTarget(target)
        : target.isComposite
          ? new CompositeTarget(target)
          : new ElementTarget(get(target));
  },

  getFxDefaults: (id: string): Record<string, any> => defaults.get(id) ?? {},

  setFxDefaults(id: string, config: Record<string, any>): void {
    if (config.delay || Object.keys(config).length > 1) {
      defaults.set(id, config);
    } else {
      defaults.delete(id);
    }
  },

  /** Starts an animation now, or after those that its target has. */
  queueFx(animation: Anim): void {
    const { id } = animation.animTarget;
    const queue = queueOf(id);
    const mustWait = !animation.concurrent && queue.some((each) => !each.concurrent);
    queues.set(id, [...queue, animation]);
    AnimationQueue.start(runFrame);
    if (!mustWait) {
      animation.start(performance.now());
    }
  },

  /** Whether an animation keeps others off the target. */
  hasFxBlock: (id: string): boolean => queueOf(id).some((each) => each.block),

  removeAnim(animation: Anim): void {
    const { id } = animation.animTarget;
    const rest = queueOf(id).filter((each) => each !== animation);
    if (rest.length) {
      queues.set(id, rest);
      const next = rest.find((each) => !each.concurrent);
      // One that has ended may still be telling of it.
      if (next && !next.running && !next.ended) {
        next.start(performance.now());
      }
    } else {
      queues.delete(id);
      if (!queues.size) {
        AnimationQueue.stop(runFrame);
      }
    }
  },

  /** Ends a target's animations; those that wait never start. */
  stopAnimation(id: string): void {
    const running = queues.get(id)?.filter((each) => each.running);
    if (running?.length) {
      queues.set(id, running);
      for (const animation of running) {
        animation.end();
      }
    } else if (running) {
      queues.delete(id);
    }
  },
});
