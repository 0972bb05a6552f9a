/*
 * Turns the loose options of a caller into the config of an Anim, and lets components start and
 * stop such animations. `animate` sends its options through `animationConfig`, makes a paused Anim
 * of the result and hands it to the Manager, which starts it or lets it wait its turn.
 */
import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { Anim, type AnimOptions } from './Anim';
import { Manager } from './Manager';

/** Options that tell how to animate; all others are properties to change. */
const optionNames = new Set([
  'to',
  'from',
  'remove',
  'alternate',
  'keyframes',
  'iterations',
  'listeners',
  'internalListeners',
  'target',
  'paused',
  'callback',
  'scope',
  'duration',
  'easing',
  'concurrent',
  'block',
  'stopAnimation',
  'delay',
  'autoEnd',
  'userConfig',
  'useDisplay',
  'preserveScroll',
]);

/** Whether a change goes on before people's eyes, or how: `{ duration: 200 }`. */
export type Animated = boolean | Record<string, any> | null;

/** The config of an animation from what a caller asks for. */
export function animationConfig(
  target: any,
  options: Record<string, any>,
): Partial<AnimOptions> & { listeners?: object } {
  const {
    remove,
    alternate = false,
    duration = Anim.duration,
    easing = 'ease',
    callback,
    listeners,
  } = options;
  const { iterations = 1, scope, block, concurrent, delay = 0, keyframes, from = {} } = options;
  const to: Record<string, any> = {};
  // The nested `to` comes second and so wins: `{ x: 5, to: { x: 9 } }` gives an x of 9. Option
  // names are left out of both.
  for (const source of [options, options.to ?? {}]) {
    for (const name of Object.keys(source)) {
      if (!optionNames.has(name)) {
        to[name] = source[name];
      }
    }
  }
  // Paused, because an Anim otherwise queues itself when it is made, and `animate` would then put
  // it in the queue a second time.
  return {
    target,
    remove,
    alternate,
    duration,
    easing,
    callback,
    listeners,
    iterations,
    scope,
    block,
    concurrent,
    delay,
    paused: true,
    keyframes,
    from,
    userConfig: options,
    to,
  };
}

/** Animating, for components. */
export class Animate extends Base {
  static {
    define(this, 'Dova.util.Animate', { mixinId: 'animate', isAnimate: true });
  }

  declare readonly isAnimate: true;
  declare id: string;

  animate(options: Record<string, any>): this {
    // While a blocking animation is queued under this id, running or waiting, the request is
    // dropped and its callback isn't called.
    if (!Manager.hasFxBlock(this.id)) {
      Manager.queueFx(new Anim(animationConfig(this, options)));
    }
    return this;
  }

  stopAnimation(): this {
    Manager.stopAnimation(this.id);
    return this;
  }
}
