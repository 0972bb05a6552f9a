import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { resumeLayouts, suspendLayouts } from '../core/lang';
import { Dova } from '../core/namespace';
import { pageSize } from '../dom/pageSize';
import { GlobalEvents } from '../event/GlobalEvents';

type Formula = (context: Record<string, any>) => unknown;

const compiled = new Map<string, Formula>();

/** What rules speak of: the window's size and direction, and the platform's tags. */
function contextNow(): Record<string, any> {
  const [width, height] = [pageSize.getViewportWidth(), pageSize.getViewportHeight()];
  return {
    ...Dova.platformTags,
    width,
    height,
    landscape: width > height,
    portrait: width <= height,
    wide: width > height,
    tall: width <= height,
  };
}

type Token = string;

/** Reads rules such as "width < 800 && !phone": names, numbers and the usual signs. */
function compile(rule: string): Formula {
  const known = compiled.get(rule);
  if (known) {
    return known;
  }
  const tokens: Token[] = rule.match(/\|\||&&|[<>=!]=|[<>!()]|[\w.-]+/g) ?? [];
  let index = 0;
  const value = (): Formula => {
    const token = tokens[index++] ?? '';
    if (token === '!') {
      const inner = value();
      return (context) => !inner(context);
    }
    if (token === '(') {
      const inner = either();
      index++;
      return inner;
    }
    return /^-?[\d.]+$/.test(token) ? () => Number(token) : (context) => context[token];
  };
  const signs: Record<string, (a: any, b: any) => boolean> = {
    '<': (a, b) => a < b,
    '>': (a, b) => a > b,
    '<=': (a, b) => a <= b,
    '>=': (a, b) => a >= b,
    '==': (a, b) => a === b,
    '!=': (a, b) => a !== b,
  };
  const comparison = (): Formula => {
    const left = value();
    const sign = signs[tokens[index] ?? ''];
    if (!sign) {
      return left;
    }
    index++;
    const right = value();
    return (context) => sign(left(context), right(context));
  };
  const both = (): Formula => {
    const parts = [comparison()];
    while (tokens[index] === '&&') {
      index++;
      parts.push(comparison());
    }
    return (context) => parts.every((part) => part(context));
  };
  const either = (): Formula => {
    const parts = [both()];
    while (tokens[index] === '||') {
      index++;
      parts.push(both());
    }
    return (context) => parts.some((part) => part(context));
  };
  const formula = either();
  compiled.set(rule, formula);
  return formula;
}

const responders = new Set<Responsive>();

GlobalEvents.on(
  'resize',
  () => {
    suspendLayouts();
    try {
      for (const responder of [...responders]) {
        responder.updateResponsiveState();
      }
    } finally {
      resumeLayouts(true);
    }
  },
  null,
  { onFrame: true },
);

export interface ResponsiveOptions {
  /** Values of other options by rule: `{ 'width < 800 && !phone': { region: 'north' } }`. */
  responsiveConfig: Record<string, Record<string, any>> | null;
  /** Names for use in rules. */
  responsiveFormulas: Record<string, string | ((context: any) => unknown)> | null;
}

export interface Responsive {
  getResponsiveConfig(): ResponsiveOptions['responsiveConfig'];
  getResponsiveFormulas(): ResponsiveOptions['responsiveFormulas'];
}

/** Gives configs other values as the window changes. */
export class Responsive extends Base {
  static {
    define(this, 'Dova.mixin.Responsive', {
      mixinId: 'responsive',
      config: { responsiveConfig: null, responsiveFormulas: null },
    });
  }

  /** What the rules said last. */
  declare responsiveState?: Record<string, any>;

  updateResponsiveConfig(rules: object | null): void {
    if (rules) {
      responders.add(this);
    } else {
      responders.delete(this);
    }
  }

  /** The config values of all rules that hold now, later ones over earlier ones. */
  getResponsiveState(): Record<string, any> {
    return stateOf(this.getResponsiveConfig(), this.getResponsiveFormulas());
  }

  /** What the rules say now and didn't say when they were last asked. People may have changed the rest since. */
  takeResponsiveChanges(): Record<string, any> {
    const state = this.getResponsiveState();
    const former = this.responsiveState ?? {};
    this.responsiveState = state;
    return Object.fromEntries(Object.entries(state).filter(([name, value]) => value !== former[name]));
  }

  updateResponsiveState(): void {
    this.applyResponsiveChanges(this);
  }

  /** Gives a component what the rules say anew. Some options are read by the layout around it only. */
  applyResponsiveChanges(component: any): void {
    const changes = this.takeResponsiveChanges();
    if (Object.keys(changes).length) {
      component.setConfig(changes);
      if (component.rendered) {
        component.updateLayout({ isRoot: false });
      }
    }
  }

  destroyResponsive(): void {
    responders.delete(this);
  }
}

function stateOf(
  rules: Record<string, any> | null,
  formulas: Record<string, any> | null,
): Record<string, any> {
  const context = contextNow();
  for (const name of Object.keys(formulas ?? {})) {
    const formula = (formulas as Record<string, any>)[name];
    context[name] = typeof formula === 'function' ? formula(context) : compile(formula)(context);
  }
  const state = {};
  for (const rule of Object.keys(rules ?? {})) {
    if (compile(rule)(context)) {
      Object.assign(state, rules?.[rule]);
    }
  }
  return state;
}
