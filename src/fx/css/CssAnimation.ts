/*
 * Describes animations as plain data: states by percentage, with timing and callbacks.
 * `describeAnimation` chooses a class by its type, and the config's `from` and `to` become State
 * objects. Each kind's `getData` first writes its own start and end into these two and then calls
 * the base method, which reads them; the other order would give out the states without them. Kinds
 * that depend on size measure the element at that moment, so it must be set and laid out by then.
 */
import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import { factory } from '../../core/class/Factory';
import { registerName } from '../../core/registry';
import type { DovaElement } from '../../dom/DovaElement';
import { get } from '../../dom/lookups';
import { State } from './State';

/** An animation as the browser is told to run it. */
export interface AnimationData {
  states: Record<string, Record<string, any>>;
  duration: number;
  easing: string;
  delay: number;
  /**
   * Not the side an element moves to: `getData` puts "normal" here whatever the config's
   * `direction` is.
   */
  direction: string;
  iteration: number | string;
  preserveEndState: boolean;
  before?: Record<string, any> | null;
  after?: Record<string, any> | null;
  onBeforeEnd?: ((this: any, node: Element) => unknown) | null;
  onEnd?: ((this: any, node: Element) => unknown) | null;
  scope?: unknown;
}

/**
 * A State that is given is kept, not copied, so what the kinds set later is written into the
 * caller's own object.
 */
const toState = (value: any) => (value instanceof State ? value : new State(value));

/** Describes an animation that style sheets run. */
export class CssAnimation extends Base {
  static {
    define(this, 'Dova.fx.animation.Abstract', {
      isAnimation: true,
      $configPrefixed: false,
      config: {
        name: '',
        element: null,
        before: null,
        from: {},
        to: {},
        after: null,
        states: {},
        duration: 300,
        easing: 'linear',
        iteration: 1,
        /** Where it goes: "left", "right", "up" or "down". */
        direction: 'normal',
        out: false,
        delay: 0,
        preserveEndState: false,
        onBeforeEnd: null,
        onEnd: null,
        scope: null,
      },
    });
  }

  declare name: string;
  declare element: DovaElement;
  declare before: Record<string, any> | null;
  declare after: Record<string, any> | null;
  declare from: State;
  declare to: State;
  declare states: Record<string, any>;
  declare duration: number;
  declare easing: string;
  declare delay: number;
  declare direction: string;
  declare out: boolean;
  declare iteration: number;
  declare preserveEndState: boolean;
  declare onBeforeEnd: AnimationData['onBeforeEnd'];
  declare onEnd: AnimationData['onEnd'];
  declare scope: unknown;
  declare getElement: () => DovaElement;
  declare setElement: (element: DovaElement | Node | string) => void;
  declare getName: () => string;

  applyElement(element: DovaElement | Node | string): DovaElement {
    return get(element);
  }

  applyFrom(from: any): State {
    return toState(from);
  }

  applyTo(to: any): State {
    return toState(to);
  }

  getData(): AnimationData {
    const { duration, easing, delay, iteration, preserveEndState, before, after, onBeforeEnd, onEnd, scope } =
      this;
    // States in between are merged between the two ends: a "0%" among them replaces `from`, while
    // a "100%" gives way to `to`.
    return {
      states: { '0%': this.from.getData(), ...this.states, '100%': this.to.getData() },
      duration,
      easing,
      delay,
      direction: 'normal',
      iteration,
      preserveEndState,
      before,
      after,
      onBeforeEnd,
      onEnd,
      scope,
    };
  }
}

const offsets: Record<string, [x: number, y: number]> = {
  left: [1, 0],
  right: [-1, 0],
  up: [0, 1],
  down: [0, -1],
};

/** Moves an element in from one side, or out to it. */
export class Slide extends CssAnimation {
  static {
    define(this, 'Dova.fx.animation.Slide', {
      alias: ['animation.slide', 'animation.slideIn'],
      config: { direction: 'left' },
    });
  }

  override getData(): AnimationData {
    // Unknown directions, such as the base class's "normal", count as "left".
    const [x, y] = offsets[this.direction] ?? [1, 0];
    const { width, height } = this.element.getSize();
    // For "left" and 400 by 300, `away` is 400 to the right and `opposite` 400 to the left. Coming
    // in runs from 400 to 0, going out from 0 to -400, so both move leftwards.
    const away = { translateX: x * width, translateY: y * height };
    const opposite = { translateX: -away.translateX, translateY: -away.translateY };
    const home = { translateX: 0, translateY: 0 };
    this.from.set('transform', this.out ? home : away);
    this.to.set('transform', this.out ? opposite : home);
    return super.getData();
  }
}

/**
 * Shares all of Slide's work; a type of "slideOut" equals "slide" with `out` set.
 */
export class SlideOut extends Slide {
  static {
    define(this, 'Dova.fx.animation.SlideOut', { alias: 'animation.slideOut', config: { out: true } });
  }
}

export class Fade extends CssAnimation {
  static {
    define(this, 'Dova.fx.animation.Fade', { alias: ['animation.fade', 'animation.fadeIn'] });
  }

  override getData(): AnimationData {
    // Replaces any opacity given in `from` or `to`; other properties set there are a matter of
    // State. Going in runs from 0 to 1, going out from 1 to 0.
    this.from.set('opacity', this.out ? 1 : 0);
    this.to.set('opacity', this.out ? 0 : 1);
    return super.getData();
  }
}

export class FadeOut extends Fade {
  static {
    define(this, 'Dova.fx.animation.FadeOut', {
      alias: 'animation.fadeOut',
      config: { out: true, before: {} },
    });
  }
}

/** Uncovers an element from one side. */
export class Wipe extends CssAnimation {
  static {
    define(this, 'Dova.fx.animation.Wipe', { alias: 'animation.wipeIn', config: { direction: 'left' } });
  }

  override getData(): AnimationData {
    // The insets are top, right, bottom and left. For "left" the left inset shrinks from 100% to
    // 0, so the element appears at its right edge and is uncovered leftwards.
    const covered: Record<string, string> = {
      left: 'inset(0 0 0 100%)',
      right: 'inset(0 100% 0 0)',
      up: 'inset(100% 0 0 0)',
      down: 'inset(0 0 100% 0)',
    };
    // The open shape is an inset of zeros and not "none", because browsers can blend two insets
    // but not an inset and "none".
    const [open, shut] = ['inset(0 0 0 0)', covered[this.direction] ?? covered.left];
    this.from.set('clip-path', this.out ? open : shut);
    this.to.set('clip-path', this.out ? shut : open);
    return super.getData();
  }
}

export class WipeOut extends Wipe {
  static {
    define(this, 'Dova.fx.animation.WipeOut', { config: { out: true } });
  }
}

/** Turns an element like the side of a cube. */
export class Cube extends CssAnimation {
  static {
    define(this, 'Dova.fx.animation.Cube', {
      alias: 'animation.cube',
      config: { before: {}, after: {}, direction: 'right', out: false },
    });
  }

  override getData(): AnimationData {
    const { from, to, out, direction, element } = this;
    // The element going out turns about its far corner and the one coming in about its near one,
    // so that they meet like two sides of a cube.
    const origin = out ? '100% 100%' : '0% 0%';
    const flat = { rotateY: 0, translateZ: 0 };
    // Both ends start out flat, and only one is turned below. For "up" and "down" neither is, so
    // nothing moves.
    from.set({ opacity: 1, transform: flat });
    to.set({ opacity: 1, transform: flat });
    if (direction === 'left' || direction === 'right') {
      // With a width of 400, coming in starts at 90 degrees and a depth of 400 and ends flat;
      // going out starts flat and ends at -90.
      const turned = { opacity: 0.5, transform: { rotateY: out ? -90 : 90, translateZ: element.getWidth() } };
      (out ? to : from).set(turned);
    }
    // New objects are made, so the given `before` and `after` aren't written to, but the origin
    // set here wins over theirs.
    this.before = { ...this.before, 'transform-origin': origin };
    this.after = { ...this.after, 'transform-origin': null };
    return super.getData();
  }
}

/** A description from a config whose `type` names the kind. */
export function describeAnimation(config: any): CssAnimation {
  // A mere string is a type: "fade" means the same as `{ type: 'fade' }`.
  const { type, ...rest } = typeof config === 'string' ? { type: config } : config;
  // A finished animation is returned as it is. Without a type no alias is set, and CssAnimation is
  // the class handed along.
  return config.isInstance
    ? config
    : factory(type ? { ...rest, alias: `animation.${type}` } : rest, CssAnimation);
}

registerName('Dova.fx.Animation', describeAnimation);
