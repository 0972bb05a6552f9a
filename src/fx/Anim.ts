import { define } from '../core/class/define';
import { tell } from '../core/lang';
import { Observable } from '../core/Observable';
import { type Curve, curveOf } from './easing';
import { Manager } from './Manager';
import type { Target } from './target/Target';
import { type Keyframes, makeTracks, updateAt } from './tracks';

type Callback = (this: any, animation: Anim, startTime: number) => unknown;

export interface AnimOptions {
  /** An element, a composite of elements or a component. */
  target: any;
  /** Where properties start; absent ones start as they are. */
  from: Record<string, any>;
  to: Record<string, any>;
  keyframes?: Keyframes;
  duration: number;
  easing: string | Curve;
  delay: number;
  iterations: number;
  alternate: boolean;
  /** Removes the target at the end. */
  remove: boolean;
  callback?: Callback;
  scope?: any;
  /** Made without being started. */
  paused: boolean;
  /** Keeps others off the target meanwhile. */
  block: boolean;
  /** Doesn't wait for the target's other animations. */
  concurrent: boolean;
  userConfig?: object;
}

export interface Anim extends AnimOptions {}

/** Changes properties of a target over time. */
export class Anim extends Observable {
  static {
    define(this, 'Dova.fx.Anim', {
      isAnimation: true,
      duration: 250,
      easing: 'ease',
      delay: 0,
      iterations: 1,
      alternate: false,
      remove: false,
      paused: false,
      block: false,
      concurrent: false,
      running: false,
      ended: false,
    });
  }

  declare animTarget: Target;
  declare running: boolean;
  declare ended: boolean;
  declare startTime: number;
  declare private tracks: ReturnType<typeof makeTracks>;

  /** How long animations last that don't say so. */
  static get duration(): number {
    return Anim.prototype.duration;
  }

  static set duration(milliseconds: number) {
    Anim.prototype.duration = milliseconds;
  }

  override construct(config: Partial<AnimOptions>): void {
    this.from = {};
    this.to = {};
    super.construct(config);
    this.animTarget = Manager.createTarget(this.target);
    if (!this.paused) {
      Manager.queueFx(this);
    }
  }

  isAnimated(): boolean {
    return this.running;
  }

  /** Called by the manager when the animation's turn has come. */
  start(time: number): void {
    this.startTime = time + this.delay;
    this.running = true;
    if (!this.delay) {
      this.begin();
    }
  }

  private begin(): void {
    if (this.fireEvent('beforeanimate', this) === false) {
      this.end();
    } else if (!this.ended) {
      try {
        this.tracks = makeTracks(this.animTarget, this.from, this.keyframes ?? { 100: this.to });
        this.show(0);
      } catch (error) {
        // What can't begin would fail in each frame, and keep others waiting.
        this.end();
        throw error;
      }
    }
  }

  /** Shows the state at a time of the frame clock. */
  tick(time: number): void {
    if (time < this.startTime) {
      return;
    }
    if (!this.tracks) {
      this.begin();
    }
    if (this.ended) {
      return;
    }
    const passed = this.duration ? (time - this.startTime) / this.duration : this.iterations;
    if (passed >= this.iterations) {
      this.jumpToEnd();
    } else {
      const round = Math.floor(passed);
      this.show(this.isReversed(round) ? 1 - (passed - round) : passed - round);
    }
  }

  private isReversed(round: number): boolean {
    return this.alternate && round % 2 === 1;
  }

  private show(share: number): void {
    this.animTarget.setAttr([updateAt(this.tracks, share, curveOf(this.easing))]);
  }

  /** Goes straight to the end state. */
  jumpToEnd(): void {
    if (this.ended) {
      return;
    }
    if (!this.tracks) {
      this.running = true;
      this.begin();
    }
    if (this.tracks && !this.ended) {
      this.show(this.isReversed(this.iterations - 1) ? 0 : 1);
    }
    this.end();
  }

  /** Finishes now, as it is. */
  end(): void {
    if (this.ended) {
      return;
    }
    this.ended = true;
    this.running = false;
    this.fireEvent('afteranimate', this, this.startTime);
    tell(this.callback, this.scope ?? this, [this, this.startTime]);
    Manager.removeAnim(this);
    if (this.remove) {
      this.animTarget.remove();
    }
  }

  stop(): void {
    this.end();
  }
}
