/*
 * Adds animation methods to DovaElement, from the plain queueing of an animation to ready-made
 * effects. Effects go through animate and addAnimation, which build an Anim and hand it to the
 * Manager; their preparation and cleanup sit in internal beforeanimate and afteranimate listeners.
 * Frame, slide and switchOff queue a carrier animation that holds the place in the queue while a
 * second animation does the visible work, and each of the two ends the other. Nodes are captured
 * at the call and wrapped anew at each step, since a shared wrapper may have moved on by then.
 */
import { join } from '../core/class/join';
import { isObject, id as makeId } from '../core/lang';
import { CompositeElementLite } from '../dom/CompositeElement';
import { DovaElement } from '../dom/DovaElement';
import { fly, get, getBody } from '../dom/lookups';
import { Anim } from './Anim';
import { animationConfig } from './Animate';
import { Animator } from './Animator';
import { Manager } from './Manager';
import { ElementTarget } from './target/ElementTarget';

type Options = Record<string, any>;
export type ElementEffects = typeof elementEffects;

type Anchor = 't' | 'l' | 'r' | 'b' | 'tl' | 'bl' | 'br' | 'tr';

/** Which way each anchor lies from the element. */
const ways: Record<Anchor, [x: number, y: number]> = {
  t: [0, -1],
  l: [-1, 0],
  r: [1, 0],
  b: [0, 1],
  tl: [-1, -1],
  bl: [-1, 1],
  br: [1, 1],
  tr: [1, -1],
};

/**
 * Read inline before puff and switchOff change the element's box, and written back once it is
 * hidden.
 */
const savedStyles = ['width', 'height', 'left', 'right', 'top', 'bottom', 'position', 'z-index'];

/** A wrapper of the node for a step of an effect, when the one that began it may point elsewhere. */
const at = (dom: any) => fly(dom, '_anim');

/** How long the animation lasts that frames an effect of others; it is ended with them. */
const frameDuration = (duration?: number, otherwise = 1000) =>
  duration ? Math.max(duration, 500) * 2 : otherwise;

/**
 * Shared by the effects that leave the element hidden: useDisplay picks the display style,
 * otherwise hide() decides how.
 */
function hideAfter(dom: any, useDisplay?: boolean): void {
  if (useDisplay) {
    at(dom).setDisplayed(false);
  } else {
    at(dom).hide();
  }
}

/** Animations and the ready-made effects. */
export const elementEffects = {
  isAnimate: true,

  /** The config of an animation from options; true gives an empty one, and what is falsy false. */
  anim(this: DovaElement, options?: any): any {
    if (!isObject(options)) {
      return options ? {} : false;
    }
    // Stopping comes first, before the defaults are read and the new animation is built.
    if (options.stopAnimation) {
      this.stopAnimation();
    }
    const id = makeId(this.dom);
    // Options win over the stored defaults. Resetting the delay right after the read makes a pause
    // count for one animation: after pause(500), the next one waits 500 ms and the one after it
    // does not.
    const filled = { ...Manager.getFxDefaults(id), ...(options as Options) };
    Manager.setFxDefaults(id, { delay: 0 });
    return { ...animationConfig(this.dom, filled), userConfig: options };
  },

  animate(this: DovaElement, options?: any): DovaElement {
    this.addAnimation(options);
    return this;
  },

  /** Queues an animation and answers it; nothing when another one keeps it off. */
  addAnimation(this: DovaElement, options: any): Anim | undefined {
    const { dom } = this;
    // makeId gives the node an id if it has none, as the Manager keeps its records by id. A
    // blocked animation is dropped, not queued for later.
    if (Manager.hasFxBlock(makeId(dom))) {
      return undefined;
    }
    // The caller's listeners are kept apart from those of the effect, so that passing some does
    // not replace the preparation and cleanup an effect relies on.
    const { listeners, internalListeners, autoEnd, ...rest } = isObject(options)
      ? (options as Options)
      : ({} as Options);
    const animation = new Anim({ ...this.anim(rest), listeners: internalListeners });
    animation.on('beforeanimate', () => at(dom)?.beforeAnimate(), null, { single: true });
    // A callback may have taken the node out of the document by now, and then there is nothing
    // left to tidy up.
    animation.on('afteranimate', () => dom.isConnected && at(dom).afterAnimate(), null, { single: true });
    if (listeners) {
      animation.on(listeners);
    }
    // Listeners are attached before this line, so that none misses an animation that starts at
    // once. For the same reason autoEnd jumps to the end only after queueing.
    Manager.queueFx(animation);
    if (autoEnd) {
      animation.jumpToEnd();
    }
    return animation;
  },

  stopAnimation(this: DovaElement): DovaElement {
    // Reads the attribute instead of calling makeId, so asking to stop does not give an id to a
    // node that never had one.
    const id = this.dom?.getAttribute?.('id');
    if (id) {
      Manager.stopAnimation(id);
    }
    return this;
  },

  /** Whether a running animation keeps others off. */
  hasFxBlock(this: DovaElement): boolean {
    return Manager.hasFxBlock(this.dom?.getAttribute?.('id') ?? '');
  },

  anchorAnimX(this: DovaElement, anchor: string): void {
    // Pins the edge opposite to the anchor: "l" sets right to 0px, anything else sets left.
    this.setStyle(anchor === 'l' ? 'right' : 'left', '0px');
  },

  fadeIn(this: DovaElement, options?: Options): DovaElement {
    const { dom } = this;
    return this.animate({
      opacity: 1,
      ...options,
      internalListeners: {
        beforeanimate(animation: Anim) {
          const element = at(dom);
          // Visibility has to be tested before the element is shown below. A hidden one starts
          // from opacity 0 unless the caller gave another start; a visible one keeps its start as
          // it is.
          if (!element.isVisible()) {
            animation.from = { opacity: 0, ...animation.from };
          }
          if (element.isStyle('display', 'none')) {
            element.setDisplayed(true);
          } else {
            element.show();
          }
        },
      },
    });
  },

  fadeOut(this: DovaElement, options: Options = {}): DovaElement {
    const { dom } = this;
    return this.animate({
      opacity: 0,
      ...options,
      internalListeners: {
        afteranimate(animation: Anim) {
          // A caller may fade to another opacity: with { opacity: 0.25 } the element stays shown
          // and keeps that value. After a full fade it is hidden first, and then its opacity is
          // cleared, ready for the next show.
          if (dom.isConnected && animation.to.opacity === 0) {
            hideAfter(dom, options.useDisplay);
            at(dom).clearOpacity();
          }
        },
      },
    });
  },

  /** Sends ripples out from the element. */
  frame(this: DovaElement, color = '#C3DAF9', count = 1, options: Options = {}): DovaElement {
    const { dom } = this;
    const { duration, callback, scope } = options;
    return this.animate({
      duration: frameDuration(duration, 2000),
      callback,
      scope,
      internalListeners: {
        beforeanimate(carrier: Anim) {
          // Measured when the animation starts, not when it is queued, so earlier animations in
          // the queue have already moved the element.
          const { x, y, width, height } = at(dom).show().getBox();
          const proxy = getBody().createChild({
            id: `${dom.id}-anim-proxy`,
            role: 'presentation',
            style: {
              position: 'absolute',
              'pointer-events': 'none',
              'box-sizing': 'border-box',
              'z-index': 35000,
              border: `0px solid ${color}`,
            },
          });
          // The ripple grows by 20 pixels on each side around the same centre: a box 100 wide at x
          // 50 becomes 140 wide at x 30. With border-box sizing the growing border stays inside
          // that width.
          const ripple = new Anim({
            target: proxy,
            duration: duration || 1000,
            iterations: count,
            from: { top: y, left: x, borderWidth: 0, opacity: 1, height, width },
            to: {
              top: y - 20,
              left: x - 20,
              borderWidth: 10,
              opacity: 0,
              height: height + 40,
              width: width + 40,
            },
            // Destroys the proxy, then ends the carrier so that the queue can go on.
            callback() {
              proxy.destroy();
              carrier.end();
            },
          });
          // The other direction: a carrier that is ended early takes the ripple with it.
          carrier.on('afteranimate', () => ripple.end());
        },
      },
    });
  },

  /** A style's colour as hex digits, or the default where it has none. */
  getColor(this: DovaElement, name: string, defaultValue: any, prefix = '#'): any {
    const value: string = this.getStyle(name);
    if (!value || /transparent|inherit/.test(value)) {
      return defaultValue;
    }
    let digits = value.replace('#', '');
    if (value.startsWith('r')) {
      // For example, "rgb(255, 0, 10)" gives 255, 0 and 10, and then "ff000a". The split also
      // takes the form with spaces and a slash before the alpha. A colour with alpha 0 counts as
      // having none.
      const [red, green, blue, alpha] = value
        .slice(value.indexOf('(') + 1)
        .split(/[\s,/]+/)
        .map(Number.parseFloat);
      if (alpha === 0) {
        return defaultValue;
      }
      digits = [red, green, blue]
        .map((part) =>
          Math.round(part as number)
            .toString(16)
            .padStart(2, '0'),
        )
        .join('');
    } else if (digits.length === 3) {
      // Short hex is doubled digit by digit: "abc" becomes "aabbcc".
      digits = [...digits].map((digit) => digit + digit).join('');
    }
    const color = prefix + digits;
    // Six digits pass with or without a "#" before them; a result of five characters or fewer
    // gives the default.
    return color.length > 5 ? color.toLowerCase() : defaultValue;
  },

  /** Lets the element drift away while it fades. */
  ghost(this: DovaElement, anchor: Anchor = 'b', options: Options = {}): DovaElement {
    const { dom } = this;
    let positioning: object;
    return this.animate({
      duration: 500,
      easing: 'ease-out',
      ...options,
      internalListeners: {
        beforeanimate(carrier: Anim) {
          const element = at(dom);
          const { width, height } = element.getSize();
          const [x, y] = element.getXY();
          // The inline position is saved before the drift starts and put back after the element is
          // hidden.
          positioning = element.getStyle(['left', 'top', 'position', 'z-index'], true);
          carrier.to = { opacity: 0 };
          // A corner moves along both axes: for "br", a box of 100 by 40 at (10, 20) goes to x 110
          // and y 60. A side moves along one axis only.
          if (/[tb]/.test(anchor)) {
            carrier.to.y = anchor.includes('t') ? y - height : y + height;
          }
          if (/[lr]/.test(anchor)) {
            carrier.to.x = anchor.includes('l') ? x - width : x + width;
          }
        },
        afteranimate() {
          if (dom.isConnected) {
            at(dom).hide().clearOpacity().setPositioning(positioning);
          }
        },
      },
    });
  },

  /** Lights the element up for a moment. */
  highlight(this: DovaElement, color = 'ffff9c', options: Options = {}): DovaElement {
    const { dom } = this;
    const { attr = 'backgroundColor', endColor, to } = options;
    let inline: string;
    // attr and endColor are options of this effect, so they are blanked after the spread and do
    // not reach the animation as values. The end colour is read now, without "#", in the same form
    // as the default start colour.
    return this.animate({
      duration: 1000,
      easing: 'ease-in',
      ...options,
      attr: undefined,
      endColor: undefined,
      from: { [attr]: color },
      to: to ?? { [attr]: endColor ?? this.getColor(attr, 'ffffff', '') },
      internalListeners: {
        beforeanimate() {
          // Only the inline colour is saved. Writing it back, often as an empty string, lets the
          // style sheet's colour apply again.
          inline = dom.style[attr];
          at(dom).clearOpacity().show();
        },
        afteranimate() {
          dom.style[attr] = inline;
        },
      },
    });
  },

  /** Lets the element grow and dissolve. */
  puff(this: DovaElement, options: Options = {}): DovaElement {
    const { dom } = this;
    const { useDisplay, callback, scope, remove, duration = 500, easing = 'ease-out' } = options;
    // Box and styles are read at the call, not when the animation starts.
    const { x, y, width, height } = this.getBox();
    const styles = this.getStyle([...savedStyles, 'font-size', 'opacity'], true);
    return this.animate({
      duration,
      easing,
      remove,
      internalListeners: {
        beforeanimate(carrier: Anim) {
          at(dom).clearOpacity().show();
          // Moving back by half the size keeps the centre in place while the size doubles: 100
          // wide at x 50 becomes 200 wide at x 0, with the centre at 100 both times.
          carrier.to = {
            width: width * 2,
            height: height * 2,
            x: x - width / 2,
            y: y - height / 2,
            opacity: 0,
            fontSize: '200%',
          };
        },
        afteranimate(carrier: Anim) {
          if (dom.isConnected) {
            hideAfter(dom, useDisplay);
            at(dom).setStyle(styles);
            // Called here and not handed to the Anim, so that the element is hidden and has its
            // styles back by then.
            callback?.call(scope ?? carrier, carrier, carrier.startTime);
          }
        },
      },
    });
  },

  /** Uncovers the element from a side or a corner. */
  slideIn(this: DovaElement, anchor: Anchor = 't', options: Options = {}, slideOut = false): DovaElement {
    const { dom } = this;
    // Callback and listeners are left to the inner animation in slide. The carrier's duration is
    // only a frame around it: 800 gives 1600, 200 gives 1000, and none gives 1000.
    return this.animate({
      duration: frameDuration(options.duration),
      remove: options.remove,
      internalListeners: { beforeanimate: (carrier: Anim) => slide(dom, carrier, anchor, options, slideOut) },
    });
  },

  slideOut(this: DovaElement, anchor: Anchor = 't', options?: Options): DovaElement {
    return this.slideIn(anchor, options, true);
  },

  /** Lets the element collapse like the picture of an old screen. */
  switchOff(this: DovaElement, options: Options = {}): DovaElement {
    const { dom } = this;
    const { duration = 500, easing = 'ease-in', useDisplay, callback, scope, remove } = options;
    return this.animate({
      duration: frameDuration(duration),
      callback,
      scope,
      remove,
      internalListeners: {
        beforeanimate(carrier: Anim) {
          const element = at(dom);
          // Clipping keeps the content from spilling out as the box shrinks. It is undone by
          // unclip, as overflow is not among the saved styles.
          element.clearOpacity().clip();
          const styles = element.getStyle(savedStyles, true);
          const { x, y, width, height } = element.getBox();
          // Fades a little, flattens to a line at mid-height, then shrinks to a point: a box of
          // 200 by 100 at (0, 0) has y 50 at 66% and x 100 at the end.
          const collapse = new Animator({
            target: dom,
            duration,
            easing,
            // This animation runs within the carrier, not after it.
            concurrent: true,
            keyframes: {
              33: { opacity: 0.3 },
              66: { height: 1, y: y + height / 2 },
              100: { width: 1, x: x + width / 2 },
            },
            callback() {
              if (dom.isConnected) {
                hideAfter(dom, useDisplay);
                at(dom).clearOpacity().unclip().setStyle(styles);
              }
              carrier.end();
            },
          });
          carrier.on('afteranimate', () => collapse.end());
        },
      },
    });
  },

  /** Remembers how far the element's content is scrolled; answers a function that brings it back. */
  cacheScrollValues(this: DovaElement): () => void {
    const { dom } = this;
    // Nodes at zero are left out, so the returned function does not touch what was unscrolled at
    // the time.
    const scrolled = [dom, ...dom.querySelectorAll('*')]
      .filter(({ scrollTop, scrollLeft }) => scrollTop || scrollLeft)
      .map((node) => ({ node, top: node.scrollTop, left: node.scrollLeft }));
    return () => {
      for (const { node, top, left } of scrolled) {
        node.scrollTop = top;
        node.scrollLeft = left;
      }
    };
  },

  /** @deprecated Delays the next animation. */
  pause(this: DovaElement, milliseconds: number): DovaElement {
    // Stored as a default under the element's id; the next call of anim uses it up.
    Manager.setFxDefaults(makeId(this.dom), { delay: milliseconds });
    return this;
  },

  /** @deprecated */
  scale(this: DovaElement, width: number, height: number, options?: Options): DovaElement {
    return this.animate({ ...options, width, height });
  },

  /** @deprecated */
  shift(this: DovaElement, options: Options): DovaElement {
    return this.animate(options);
  },
};

/**
 * Slides the element out of an edge of its own box, or back. It stays where it is in the document, so that frames in it
 * go on, the focus stays, and layouts may run meanwhile.
 */
function slide(dom: any, carrier: Anim, anchor: Anchor, options: Options, slideOut: boolean): void {
  const element = at(dom);
  if (!slideOut) {
    // Must come before the measuring below, since an element without display has no size.
    element.fixDisplay();
    element.show().setStyle('visibility', '');
  }
  const [x, y] = ways[anchor];
  const { translate, clipPath } = dom.style;
  const styles: Record<string, string> = { translate, clipPath };
  for (const [name, way, content] of [
    ['width', x, dom.scrollWidth],
    ['height', y, dom.scrollHeight],
  ] as const) {
    // The shift is a percentage of the element's own size and would be nothing for an empty box.
    // Such a box gets the size of its content for the slide, and its inline size joins the styles
    // to restore.
    if (way && !dom.getBoundingClientRect()[name]) {
      styles[name] = dom.style[name];
      dom.style[name] = `${content}px`;
    }
  }
  // The method set on this one target replaces the inherited setElVal, so the animated "share"
  // reaches it instead of being written as a style.
  const target = Object.assign(new ElementTarget(get(dom)), {
    /** Moves a share of the element over the edge, where it is cut off. */
    setElVal(_element: unknown, _name: string, share: number) {
      // The clip path moves along with the element, so cutting the same share keeps the rest
      // inside the original box. For "t" at 0.25 the shift is "0% -25%" and the top inset 25%; the
      // far negative insets leave the other sides, shadows included, uncut.
      const cut = (isEdge: boolean) => (isEdge ? `${share * 100}%` : '-9999px');
      dom.style.translate = `${x * share * 100}% ${y * share * 100}%`;
      dom.style.clipPath = `inset(${cut(y < 0)} ${cut(x > 0)} ${cut(y > 0)} ${cut(x < 0)})`;
    },
  });
  const { listeners, callback, scope, duration = 500, easing = 'ease-out' } = options;
  const inner = new Anim({
    target,
    duration,
    easing,
    from: { share: slideOut ? 0 : 1 },
    to: { share: slideOut ? 1 : 0 },
    callback,
    scope,
    paused: true,
    // This animation runs within the carrier, not after it.
    concurrent: true,
  });
  // Runs for both directions: a slide out hides the element before its inline styles return, and
  // then the carrier is ended.
  inner.on('afteranimate', () => {
    if (slideOut && dom.isConnected) {
      hideAfter(dom, options.useDisplay);
    }
    Object.assign(dom.style, styles);
    carrier.end();
  });
  if (listeners) {
    inner.on(listeners);
  }
  // Ending the carrier early ends the slide too, and its handler above restores the inline styles.
  carrier.on('afteranimate', () => inner.end());
  Manager.queueFx(inner);
}

// The effects have to be on DovaElement before composites import its methods.
join(DovaElement, elementEffects);
CompositeElementLite.importElementMethods();

/**
 * Types only: it tells the compiler of the methods joined above and adds nothing at run time.
 */
declare module '../dom/DovaElement' {
  interface DovaElement extends ElementEffects {}
}
