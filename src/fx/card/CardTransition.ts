/*
 * Animates the change from one item of a layout to another, and holds the layout back meanwhile.
 * `makeCardTransition` picks a class by its alias, and `onActiveItemChange` does the work: it
 * pauses the controller, moves or fades the items, and resumes the controller when the animation
 * ends. Style transitions leave the animating to two descriptions from CssAnimation, scrolling
 * ones to the translatable of an item. Without both an old and a new item they return early and
 * pause nothing.
 */
import { ClassManager } from '../../core/class/ClassManager';
import { create, define } from '../../core/class/define';
import { Evented } from '../../core/Evented';
import { Dova } from '../../core/namespace';
import { registerName } from '../../core/registry';
import { describeAnimation } from '../css/CssAnimation';

/** What holds the layout's next change back until the transition is over. */
interface TransitionController {
  pause(): void;
  resume(): void;
}

/** Shows one item of a layout in place of another. */
export class CardTransition extends Evented {
  static {
    define(this, 'Dova.fx.layout.card.Abstract', {
      config: { direction: 'left', duration: null, reverse: null, layout: null, elementBox: null },
    });
  }

  declare getDirection: () => string;
  declare getDuration: () => number | null;
  declare getReverse: () => boolean | null;

  /**
   * Does nothing, and so never pauses the controller: a plain CardTransition changes items without
   * an animation.
   */
  onActiveItemChange(_layout: any, _newItem: any, _oldItem: any, _controller: TransitionController): void {}
}

/** A transition by two animations that run beside each other. */
export class StyleTransition extends CardTransition {
  static {
    define(this, 'Dova.fx.layout.card.Style', { config: { inAnimation: {}, outAnimation: {} } });
  }

  declare getInAnimation: () => object;
  declare getOutAnimation: () => object;

  override onActiveItemChange(
    _layout: any,
    newItem: any,
    oldItem: any,
    controller: TransitionController,
  ): void {
    if (!newItem || !oldItem) {
      return;
    }
    // Only a missing duration becomes 300; a duration of 0 stays 0.
    const common = { direction: this.getDirection(), duration: this.getDuration() ?? 300 };
    // An item's own config may replace the common direction and duration, but not `element` or
    // `onEnd`, which come last.
    const prepare = (item: any, config: object, onEnd?: () => void) =>
      describeAnimation({ ...common, ...config, element: item.renderElement, onEnd });
    // Comes before the animations, so that the resume at their end can't precede it.
    controller.pause();
    // The new item has to be showing, since kinds such as Slide and Cube work out their distances
    // from the size of the element.
    newItem.show();
    // Only the end of the new item's animation resumes the controller; the old item's isn't waited
    // for.
    Dova.Animator.run([
      prepare(oldItem, this.getOutAnimation()),
      prepare(newItem, this.getInAnimation(), () => controller.resume()),
    ]);
  }
}

export class FadeTransition extends StyleTransition {
  static {
    define(this, 'Dova.fx.layout.card.Fade', {
      alias: 'fx.layout.card.fade',
      config: {
        reverse: null,
        inAnimation: { type: 'fade', easing: 'ease-out' },
        outAnimation: { type: 'fade', easing: 'ease-out', out: true },
      },
    });
  }
}

/**
 * The transition's direction, "left" by default, is passed on to both animations and so replaces
 * the "right" that the cube animation has by itself.
 */
export class CubeTransition extends StyleTransition {
  static {
    define(this, 'Dova.fx.layout.card.Cube', {
      alias: 'fx.layout.card.cube',
      config: { reverse: null, inAnimation: { type: 'cube' }, outAnimation: { type: 'cube', out: true } },
    });
  }
}

/** A transition that moves items over each other. */
export class ScrollTransition extends CardTransition {
  static {
    define(this, 'Dova.fx.layout.card.Scroll', { config: { duration: 150, easing: 'ease-out' } });
  }

  declare getEasing: () => string;
  declare controller: TransitionController;

  /** Where an item lies that is out of sight. */
  calculateXY({
    width,
    height,
  }: {
    width: number;
    height: number;
  }): Record<'left' | 'top' | 'x' | 'y', number> {
    // With 400 by 300, "left" gives [400, 0]: the item lies to the right and comes in leftwards.
    // "up" gives [0, 300], below. Unknown directions count as "left".
    const [x, y] = { left: [width, 0], right: [-width, 0], up: [0, height], down: [0, -height] }[
      this.getDirection()
    ] ?? [width, 0];
    return { left: x as number, top: y as number, x: x as number, y: y as number };
  }

  protected get animation(): object {
    return { easing: { type: this.getEasing() }, duration: this.getDuration() };
  }
}

/**
 * The z-index goes to the parent of the item's element, so it orders items only if each has a
 * parent of its own.
 */
const raise = (item: any) =>
  item.renderElement.dom.parentNode.style.setProperty('z-index', '100', 'important');
const lower = (item: any) => item.renderElement.dom.parentNode.style.removeProperty('z-index');

/** The new item moves in over the old one. */
export class ScrollCover extends ScrollTransition {
  static {
    define(this, 'Dova.fx.layout.card.ScrollCover', { alias: 'fx.layout.card.scrollcover' });
  }

  override onActiveItemChange(
    layout: any,
    newItem: any,
    oldItem: any,
    controller: TransitionController,
  ): void {
    this.controller = controller;
    if (!newItem || !oldItem) {
      return;
    }
    const { left, top } = this.calculateXY(layout.container.innerElement.getSize());
    const { style } = newItem.renderElement.dom;
    // Keeps the new item from flashing up in its final place; it becomes visible when the movement
    // starts.
    style.setProperty('visibility', 'hidden', 'important');
    newItem.setTranslatable(true);
    oldItem.setTranslatable(true);
    // An earlier transition may have left the old item moved away, as ScrollReveal does.
    oldItem.getTranslatable().translate(0, 0);
    const translatable = newItem.getTranslatable();
    translatable.translate(left, top);
    raise(newItem);
    newItem.show();
    // Listens before the movement starts, so that neither event is missed. `single` drops the
    // listeners after use, or they would pile up with each change.
    translatable.on({
      animationstart: () => style.removeProperty('visibility'),
      animationend: () => {
        lower(newItem);
        controller.resume();
      },
      single: true,
    });
    translatable.translateAnimated(0, 0, this.animation);
    controller.pause();
  }
}

/** The old item moves away from over the new one. */
export class ScrollReveal extends ScrollTransition {
  static {
    define(this, 'Dova.fx.layout.card.ScrollReveal', { alias: 'fx.layout.card.scrollreveal' });
  }

  override onActiveItemChange(
    layout: any,
    newItem: any,
    oldItem: any,
    controller: TransitionController,
  ): void {
    this.controller = controller;
    if (!newItem || !oldItem) {
      return;
    }
    const { x, y } = this.calculateXY(layout.container.innerElement.getSize());
    // The old item has to lie on top, as the new one is shown in its final place beneath it from
    // the start.
    raise(oldItem);
    // Both start from 0, 0; an item that was itself revealed away earlier would otherwise still be
    // out of sight.
    for (const item of [oldItem, newItem]) {
      item.setTranslatable(true);
      item.getTranslatable().translate(0, 0);
    }
    newItem.show();
    const translatable = oldItem.getTranslatable();
    translatable.on({
      animationend: () => {
        lower(oldItem);
        controller.resume();
      },
      single: true,
    });
    // Leaves by the side opposite to where a new item would come in: for "left" and a width of 400
    // it goes to -400.
    translatable.translateAnimated(-x, -y, this.animation);
    controller.pause();
  }
}

/** The transition of a type, or of a config with one. */
export function makeCardTransition(given?: any): CardTransition | null {
  if (!given) {
    return null;
  }
  const { type, ...config } = typeof given === 'string' ? { type: given } : given;
  const alias = `fx.layout.card.${type}`;
  // Comes after the given settings, so `elementBox` is false whatever the config says.
  const settings = { ...config, elementBox: false };
  // An unknown type isn't an error: it gives the plain transition, which changes items at once.
  return ClassManager.getByAlias(alias) ? create(alias, settings) : new CardTransition(settings);
}

registerName(
  'Dova.fx.layout.Card',
  class Card {
    /**
     * `new` hands out the object that a constructor returns, so callers get the transition itself
     * instead of a Card.
     */
    constructor(config?: any) {
      // biome-ignore lint/correctness/noConstructorReturn: the name stands for all kinds of transitions.
      return makeCardTransition(config) as object;
    }
  },
);
