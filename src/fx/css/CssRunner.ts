/*
 * Plays described animations with the browser's own CSS engine, either as keyframe rules or as
 * transitions. What run is given becomes plain data through describeAnimation; the base class
 * turns style records into CSS text and writes them inline by element id. The keyframes runner
 * keeps its records from run until the animationend event, which clears them, while the transition
 * runner keeps none and finishes by a timer. Loading the module also registers a runner name and
 * defines a shared animator on Dova.
 */
import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import { id as makeId } from '../../core/lang';
import { Dova } from '../../core/namespace';
import { registerName } from '../../core/registry';
import { StyleSheets } from '../../dom/CSS';
import { get } from '../../dom/lookups';
import { type AnimationData, describeAnimation } from './CssAnimation';

type Styles = Record<string, any>;

/**
 * Looked up without the axis letter, so rotateX and rotateZ share one entry; a function missing
 * here gets no unit.
 */
const units: Record<string, string> = { rotate: 'deg', skew: 'deg', translate: 'px', scale: '' };

/** Hands animations to the browser through style sheets. */
export class CssRunner extends Base {
  static {
    define(this, 'Dova.fx.runner.Css', { vendorPrefix: '' });
  }

  declare vendorPrefix: string;
  declare private sheet?: CSSStyleSheet;

  override construct(): void {}

  getStyleSheet(): CSSStyleSheet {
    // Made on first use and then kept, so that rules are removed from the same sheet they were
    // added to.
    this.sheet ??= StyleSheets.createStyleSheet('');
    return this.sheet;
  }

  /** Writes styles to elements by their ids. */
  applyStyles(stylesById: Record<string, Styles>): void {
    for (const id of Object.keys(stylesById)) {
      // An id that finds no element leaves this undefined, and its styles are skipped without an
      // error.
      const style = get(id)?.dom.style as CSSStyleDeclaration | undefined;
      const styles = stylesById[id] as Styles;
      for (const name of Object.keys(styles)) {
        style?.setProperty(this.formatName(name), this.formatValue(styles[name], name));
      }
    }
  }

  formatName(name: string): string {
    return name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
  }

  /** A value as style sheets have it: lengths in pixels, transforms from a record of their functions. */
  formatValue(value: any, name = ''): string {
    // An empty string makes setProperty remove the property, which is how the transition is
    // cleared after a run.
    if (value === null || value === undefined) {
      return '';
    }
    if (typeof value === 'object') {
      // For example, { rotateZ: 45, translateX: 10, scale: 2 } gives "rotateZ(45deg)
      // translateX(10px) scale(2)". The order of the entries counts, as CSS applies transform
      // functions in sequence.
      return Object.entries(value)
        .map(([fn, amount]) => `${fn}(${amount}${units[fn.replace(/[XYZ]$/, '')] ?? ''})`)
        .join(' ');
    }
    // The words may stand anywhere in the name: marginLeft with 5 gives "5px", while opacity with
    // 0.5 stays "0.5".
    return typeof value === 'number' && /width|height|left|top|right|bottom|margin|padding/i.test(name)
      ? `${value}px`
      : String(value);
  }

  cssText(styles: Styles): string {
    return Object.keys(styles)
      .map((name) => `${this.formatName(name)}:${this.formatValue(styles[name], name)}`)
      .join(';');
  }
}

/** Runs animations as keyframes. */
export class CssAnimationRunner extends CssRunner {
  static {
    define(this, 'Dova.fx.runner.CssAnimation', { uniqueId: 0, listenersAttached: false });
  }

  /** Element id to animation name to its data. */
  declare runningAnimationsMap: Record<string, Record<string, AnimationData>>;
  declare elementEndStates: Record<string, Styles>;
  /** Animation name to element id. */
  declare animationElementMap: Record<string, string>;
  declare uniqueId: number;
  declare listenersAttached: boolean;

  override construct(): void {
    // Maps without a prototype: names from the page's events are looked up in them and must not
    // find something inherited, such as toString.
    this.runningAnimationsMap = Object.create(null);
    this.elementEndStates = Object.create(null);
    this.animationElementMap = Object.create(null);
  }

  attachListeners(): void {
    this.listenersAttached = true;
    // Both events bubble, so one pair of listeners on the window is enough; the handlers pick out
    // their own animations by name.
    window.addEventListener('animationstart', (event) => this.onAnimationStart(event));
    window.addEventListener('animationend', (event) => this.onAnimationEnd(event));
  }

  generateAnimationId(): string {
    this.uniqueId++;
    return `animation-${this.uniqueId}`;
  }

  run(given: any): void {
    if (!this.listenersAttached) {
      this.attachListeners();
    }
    const styles: Record<string, Styles> = {};
    for (const each of [given].flat()) {
      const animation = describeAnimation(each);
      const id = makeId(animation.getElement().dom);
      const name = animation.getName() || this.generateAnimationId();
      const data = animation.getData();
      this.animationElementMap[name] = id;
      this.addKeyframesRule(name, data.states);
      this.runningAnimationsMap[id] ??= Object.create(null) as Record<string, AnimationData>;
      const running = this.runningAnimationsMap[id];
      running[name] = data;
      // Rebuilt from what is still recorded for the element, because dropping a name from
      // animation-name would cancel an animation under way. A second animation for the same id in
      // one call replaces this entry with a longer list.
      styles[id] = animationStyles(running);
      if (data.preserveEndState) {
        this.elementEndStates[id] = data.states['100%'] ?? {};
      }
    }
    this.applyStyles(styles);
  }

  addKeyframesRule(name: string, states: Record<string, Styles>): void {
    const sheet = this.getStyleSheet();
    // The rule goes in empty at the end of the sheet; its frames are then appended one by one,
    // such as "100%{opacity:0}".
    const index = sheet.insertRule(`@${this.vendorPrefix}keyframes ${name}{}`, sheet.cssRules.length);
    const rule = sheet.cssRules[index] as CSSKeyframesRule;
    for (const key of Object.keys(states)) {
      rule.appendRule(`${key}{${this.cssText(states[key] as Styles)}}`);
    }
  }

  removeKeyframesRule(name: string): void {
    const sheet = this.getStyleSheet();
    const index = Array.from(sheet.cssRules).findIndex((rule) => (rule as CSSKeyframesRule).name === name);
    // deleteRule throws for an index that does not exist, so a name without a rule is passed over.
    if (index >= 0) {
      sheet.deleteRule(index);
    }
  }

  onAnimationStart({ animationName }: AnimationEvent): void {
    // The page has animations of its own.
    const id = this.animationElementMap[animationName];
    if (!id) {
      return;
    }
    const endState = this.elementEndStates[id];
    if (endState) {
      // Keyframes override inline styles while they run, so the end state can be written now and
      // shows once they stop. Its record is then dropped, so that it is written once.
      this.applyStyles({ [id]: endState });
      delete this.elementEndStates[id];
    }
    const { before } = this.runningAnimationsMap[id]?.[animationName] ?? {};
    if (before) {
      this.applyStyles({ [id]: before });
    }
  }

  onAnimationEnd({ animationName, target }: AnimationEvent): void {
    const id = this.animationElementMap[animationName];
    const data = id && this.runningAnimationsMap[id]?.[animationName];
    if (!data) {
      return;
    }
    const scope = data.scope ?? this;
    // Both callbacks run while the animation is still recorded and before its closing styles are
    // written.
    data.onBeforeEnd?.call(scope, target as Element);
    data.onEnd?.call(scope, target as Element);
    delete this.animationElementMap[animationName];
    delete this.runningAnimationsMap[id]?.[animationName];
    if (data.after) {
      this.applyStyles({ [id]: data.after });
    }
    this.removeKeyframesRule(animationName);
  }
}

/** The styles that run an element's animations beside each other. */
function animationStyles(running: Record<string, AnimationData>): Styles {
  const all = Object.values(running);
  // Object.keys and Object.values share one order, so the nth duration belongs to the nth name:
  // 500 and 300 give "500ms, 300ms".
  const list = (read: (data: AnimationData) => unknown) => all.map(read).join(', ');
  return {
    'animation-name': Object.keys(running).join(', '),
    'animation-duration': list(({ duration }) => `${duration}ms`),
    'animation-timing-function': list(({ easing }) => easing),
    'animation-delay': list(({ delay }) => `${delay}ms`),
    'animation-direction': list(({ direction }) => direction),
    'animation-iteration-count': list(({ iteration }) => iteration),
  };
}

/** Runs animations as transitions from their first state to their last. */
export class CssTransitionRunner extends CssRunner {
  static {
    define(this, 'Dova.fx.runner.CssTransition', {});
  }

  run(given: any): void {
    for (const each of [given].flat()) {
      const animation = describeAnimation(each);
      const element = animation.getElement();
      const id = makeId(element.dom);
      const { states, duration, easing, delay, before, after, onBeforeEnd, onEnd, scope } =
        animation.getData();
      const last = states['100%'] as Styles;
      // With transitions off, the first state applies at once; its values win over those in
      // before.
      this.applyStyles({ [id]: { ...before, ...states['0%'], transition: 'none' } });
      // Reading a measure makes the browser take the first state in.
      void element.dom.offsetWidth;
      const names = Object.keys(last).map((name) => this.formatName(name));
      // A transition needs the hyphenated names: marginLeft over 250 ms becomes "margin-left 250ms
      // ease 0ms".
      const transition = names.map((name) => `${name} ${duration}ms ${easing} ${delay}ms`).join(', ');
      this.applyStyles({ [id]: { ...last, transition } });
      // The timer ends the run even where no value changes and the browser fires no transitionend.
      // A duration of 250 and a delay of 100 end it after 350 ms.
      setTimeout(() => {
        if (element.dom) {
          onBeforeEnd?.call(scope ?? this, element.dom);
          this.applyStyles({ [id]: { ...after, transition: null } });
          onEnd?.call(scope ?? this, element.dom);
        }
      }, duration + delay);
    }
  }
}

registerName(
  'Dova.fx.Runner',
  class Runner {
    constructor() {
      // biome-ignore lint/correctness/noConstructorReturn: the name stands for whichever runner is the best.
      return new CssTransitionRunner();
    }
  },
);

let animator: CssTransitionRunner | undefined;
Object.defineProperty(Dova, 'Animator', {
  get: () => {
    // Created at the first read and shared by later ones.
    animator ??= new CssTransitionRunner();
    return animator;
  },
  configurable: true,
});
