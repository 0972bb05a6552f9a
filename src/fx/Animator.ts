import { define } from '../core/class/define';
import { Anim } from './Anim';

/** An animation by way of several states. */
export class Animator extends Anim {
  static {
    define(this, 'Dova.fx.Animator', { isAnimator: true });
  }
}
