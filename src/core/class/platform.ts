import { Dova, extendRoot } from '../namespace';

/**
 * Evaluates a rule over platform tags, such as `tablet && !rtl`. A tag that isn't set counts as false.
 *
 *     or := and ('||' and)*    and := not ('&&' not)*    not := '!' not | '(' or ')' | tag
 */
export function matchesPlatform(rule: string, tags: Record<string, unknown>): boolean {
  const tokens = rule.match(/&&|\|\||[!()]|[^\s!()&|]+/g) ?? [];
  let next = 0;

  const not = (): boolean => {
    const token = tokens[next++];
    if (token === '!') {
      return !not();
    }
    if (token === '(') {
      const result = or();
      next++;
      return result;
    }
    return !!tags[token as string];
  };
  // Both sides are always read, since the tokens behind them have to be passed.
  const and = (): boolean => {
    let result = not();
    while (tokens[next] === '&&') {
      next++;
      result = not() && result;
    }
    return result;
  };
  const or = (): boolean => {
    let result = and();
    while (tokens[next] === '||') {
      next++;
      result = and() || result;
    }
    return result;
  };
  return or();
}

/** The keys of a `platformConfig` block that hold here, in their order. */
export function selectedRules(block: object | undefined): string[] {
  return Object.keys(block ?? {}).filter((rule) => matchesPlatform(rule, Dova.platformTags ?? {}));
}

extendRoot({ getPlatformConfigKeys: selectedRules });
