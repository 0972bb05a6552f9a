/*
 * Turns selector text into lists of steps and runs them over trees of components. Parsing goes
 * through a cache keyed by the selector, and what comes out is shared, so no later code may change
 * a step. A query walks each list forwards, with the components found by one step as the starting
 * points of the next. The check of a single component walks the same list backwards, from the last
 * step up through the owners. A negated part calls that check again, with its own text as the
 * selector.
 */
import { Cache } from '../core/Cache';
import { registeredNames, utility } from '../core/registry';

type Test = (component: any) => unknown;
type Pick = (components: any[]) => any[];

/** Components that pass all tests, then what the picks leave of them. */
interface Step {
  /** Only direct relatives of those found before. */
  direct: boolean;
  /** Goes up instead of down: to the nearest owner that passes the tests, without tests to all, nearest first. */
  up?: boolean;
  tests: Test[];
  picks: Pick[];
}

/**
 * One list of steps for each part between commas: "panel > button, field" gives two steps and then
 * one.
 */
type Alternatives = Step[][];

const operators: Record<string, (value: string, wanted: string) => boolean> = {
  '=': (value, wanted) => value === wanted,
  '!=': (value, wanted) => value !== wanted,
  '^=': (value, wanted) => value.startsWith(wanted),
  '$=': (value, wanted) => value.endsWith(wanted),
  '*=': (value, wanted) => value.includes(wanted),
  '~=': (value, wanted) => value.split(/[\s,]+/).includes(wanted),
};

const tokens: [pattern: RegExp, read: (step: Step, match: RegExpMatchArray) => void][] = [
  [/^\*/, () => {}],
  [/^#([\w-]+)/, ({ tests }, [, id]) => tests.push((each) => each.getItemId?.() === id || each.id === id)],
  [
    /^\[\s*([\w-]+)\s*(?:([!^$*~]?=)\s*(?:"([^"]*)"|'([^']*)'|([^\]]*?)))?\s*\]/,
    ({ tests }, [, name = '', operator, ...values]) => {
      // At most one of the three groups for quoted and bare values has matched, so the first
      // defined one counts, even when it is an empty string.
      const wanted = values.find((value) => value !== undefined) ?? '';
      const compare = operator ? operators[operator] : undefined;
      // Values are compared as text, so [pressed=true] fits the boolean true, and a missing member
      // counts as "undefined". Without an operator the member just has to be truthy.
      tests.push(compare ? (each) => compare(String(each[name]), wanted) : (each) => each[name]);
    },
  ],
  [
    /^\{\s*([\w$]+)\s*(\(\s*([^)]*)\))?\s*\}/,
    ({ tests }, [, name = '', isCall, argument]) => {
      // All between the parentheses is one argument: true and false become booleans, quotes are
      // stripped, and a number stays text, so {isAt(3)} passes "3". Empty parentheses pass
      // nothing.
      const args = argument
        ? [argument === 'true' || (argument !== 'false' && argument.replace(/^["']|["']$/g, ''))]
        : [];
      tests.push(isCall ? (each) => each[name]?.(...args) : (each) => each[name]);
    },
  ],
  [/^:first(?:-child)?\b/, ({ picks }) => picks.push((all) => all.slice(0, 1))],
  [/^:last(?:-child)?\b/, ({ picks }) => picks.push((all) => all.slice(-1))],
  [/^:focusable\b(?:\(\))?/, ({ tests }) => tests.push((each) => each.isFocusable?.())],
  [/^:canfocus\b(?:\(([^)]*)\))?/, ({ tests }) => tests.push((each) => each.focusable && each.canFocus?.())],
  [
    /^:visible(?:\((\w*)\))?/,
    ({ tests }, [, deep]) => tests.push((each) => each.isVisible?.(deep === 'true')),
  ],
  [
    /^\.?([\w-]+)(?:\(true\))?/,
    ({ tests }, [all, name = '']) => {
      const shallow = all.endsWith('(true)');
      tests.push((each) => each.isWType?.(name, shallow));
    },
  ],
];

/** The end of a part in parentheses that begins at the index. */
function closingOf(text: string, start: number): number {
  let depth = 0;
  for (let i = start; i < text.length; i++) {
    depth += text[i] === '(' ? 1 : text[i] === ')' ? -1 : 0;
    // The start has to be the opening parenthesis itself; at any other character the depth is
    // still zero and the search ends at once.
    if (!depth) {
      return i;
    }
  }
  return text.length;
}

function parse(selector: string): Alternatives {
  const alternatives: Alternatives = [[]];
  let rest = selector.trim();
  let direct = false;
  let step: Step | null = null;
  while (rest) {
    const gap = rest.match(/^\s*(>>?|,)\s*|^\s+/);
    if (gap) {
      step = null;
      // Both a space and ">>" mean any depth; just a single ">" limits the next step to direct
      // items.
      direct = gap[1] === '>';
      if (gap[1] === ',') {
        alternatives.push([]);
      }
      rest = rest.slice(gap[0].length);
      continue;
    }
    if (!step) {
      step = { direct, tests: [], picks: [] };
      // A step after "^^" may follow without a gap, so the flag must not carry over to it.
      direct = false;
      (alternatives.at(-1) as Step[]).push(step);
    }
    if (rest.startsWith('^^')) {
      step.up = true;
      // Ends the step, so that in "form^^button" the button gets one of its own.
      step = null;
      rest = rest.slice(2);
      continue;
    }
    if (rest.startsWith(':not(')) {
      const end = closingOf(rest, 4);
      const inner = rest.slice(5, end);
      // The inner text may be a whole selector with commas and owners. It is parsed when the test
      // first runs, so a mistake in it throws then and not here.
      step.tests.push((each) => !ComponentQuery.is(each, inner));
      rest = rest.slice(end + 1);
      continue;
    }
    const found = tokens
      .map(([pattern, read]) => [rest.match(pattern), read] as const)
      .find(([match]) => match);
    if (!found?.[0]) {
      throw new SyntaxError(`"${selector}" is no selector for components, from "${rest}" on`);
    }
    found[1](step, found[0]);
    rest = rest.slice(found[0][0].length);
  }
  return alternatives;
}

const parsed = new Cache({ maxSize: 200, miss: parse });
const read = (selector: string): Alternatives => parsed.get(selector);

const below = (component: any, deep: boolean): any[] => component.getRefItems?.(deep) ?? [];
const passes = (component: any, { tests }: Step) => tests.every((test) => test(component));

function ownersOf(component: any, step: Step): any[] {
  const owners: any[] = [];
  for (let owner = component.getRefOwner?.(); owner; owner = owner.getRefOwner?.()) {
    if (passes(owner, step)) {
      owners.push(owner);
    }
  }
  // With tests, as in "form^^", the nearest match is enough; a bare "^^" keeps all owners for the
  // next step to search.
  return step.tests.length ? owners.slice(0, 1) : owners;
}

function find(steps: Step[], roots: any[], includesRoots: boolean): any[] {
  let found = roots;
  steps.forEach((step, index) => {
    if (step.up) {
      found = found.flatMap((each) => ownersOf(each, step));
      return;
    }
    const candidates = new Set<any>();
    for (const each of found) {
      // Roots can match the first step themselves, but not after a leading ">", which asks for
      // their items.
      if (index === 0 && includesRoots && !step.direct) {
        candidates.add(each);
      }
      for (const item of below(each, !step.direct)) {
        candidates.add(item);
      }
    }
    const matches = [...candidates].filter((each) => passes(each, step));
    // Items were gathered owner by owner. If panel A holds panel B and then c, and B holds b,
    // "panel > *" gathers B, c, b; sorting by place in the whole tree has to come before the
    // picks, which go by position.
    if (step.direct && found.length > 1 && matches.length > 1) {
      // One of their owners may lie in another.
      const places = new Map(roots.flatMap((root) => below(root, true)).map((each, place) => [each, place]));
      matches.sort((one, other) => (places.get(one) ?? 0) - (places.get(other) ?? 0));
    }
    found = step.picks.reduce((left, pick) => pick(left), matches);
  });
  return found;
}

/** Whether a component ends a chain of steps that lead down to it. */
function ends(component: any, steps: Step[]): boolean {
  const last = steps.at(-1);
  if (!last || !passes(component, last)) {
    // An empty list of steps accepts any component; a failed test rejects it.
    return !last;
  }
  if (last.picks.length) {
    // Picks need something to choose from: the second of two matching buttons in a container fails
    // ":first", since only the first one is left.
    const siblings = component.ownerCt ? below(component.ownerCt, false) : [component];
    const matching = siblings.filter((each) => passes(each, last));
    if (!last.picks.reduce((left, pick) => pick(left), matching).includes(component)) {
      return false;
    }
  }
  const outer = steps.slice(0, -1);
  // What comes before an upward step is not checked, so for "form^^button" being a button is
  // enough.
  if (!outer.length || outer.at(-1)?.up) {
    return true;
  }
  // Farther owners are tried when a nearer one fits its step but not the steps before it. After
  // ">" only the nearest owner counts.
  for (let owner = component.getRefOwner?.(); owner; owner = last.direct ? null : owner.getRefOwner?.()) {
    if (ends(owner, outer)) {
      return true;
    }
  }
  return false;
}

/**
 * Finds components by selectors such as "panel > button[pressed]:not([hidden])". One that begins with "form^^" starts
 * below the nearest owner that is a form, with a mere "^^" below the nearest that leads to a match.
 */
export const ComponentQuery = utility('Dova.ComponentQuery', {
  /** Matches below a component, or among a list of them and below; without a root among all there are. */
  query(selector: string, root?: any): any[] {
    const isList = Array.isArray(root);
    const roots = root
      ? isList
        ? root
        : [root]
      : registeredNames
          .get('Dova.ComponentManager')
          .getAll()
          .filter((each: any) => !each.getRefOwner?.());
    // A single root is left out of its own results, while the members of a list can match.
    const found = read(selector).flatMap((steps) => find(steps, roots, !root || isList));
    // A component that fits several alternatives stays once, at its first place; results follow
    // the order of the alternatives.
    return [...new Set(found)];
  },

  is(component: any, selector?: string | null): boolean {
    return !selector || read(selector).some((steps) => ends(component, steps));
  },
});
