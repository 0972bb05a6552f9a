/** What an expression of a template can see. */
export interface Scope {
  values: any;
  parent: any;
  xindex: number;
  xcount: number;
  /** The current name inside a loop over an object. */
  key?: string;
  out: unknown[];
  template: any;
}

export type Evaluate = (scope: Scope) => any;

const tokenPattern =
  /\s*(?:(\d+(?:\.\d+)?)|("(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*')|([\p{ID_Start}_$][\p{ID_Continue}$]*)|(===|!==|==|!=|<=|>=|&&|\|\||\?\?|\?\.|[-+*/%!<>?:.,()[\]]))/uy;

/** Binary operators by how tightly they bind, the loosest first. */
const binary: Record<string, (a: any, b: any) => unknown>[] = [
  // biome-ignore lint/suspicious/noDoubleEquals: templates are written with it
  { '==': (a, b) => a == b, '!=': (a, b) => a != b, '===': (a, b) => a === b, '!==': (a, b) => a !== b },
  { '<': (a, b) => a < b, '>': (a, b) => a > b, '<=': (a, b) => a <= b, '>=': (a, b) => a >= b },
  { '+': (a, b) => a + b, '-': (a, b) => a - b },
  { '*': (a, b) => a * b, '/': (a, b) => a / b, '%': (a, b) => a % b },
];

const constants: Record<string, unknown> = { true: true, false: false, null: null, undefined };

/** Names with a meaning of their own. */
const known: Record<string, Evaluate> = {
  values: (scope) => scope.values,
  parent: (scope) => scope.parent,
  xindex: (scope) => scope.xindex,
  xcount: (scope) => scope.xcount,
  xkey: (scope) => scope.key,
  out: (scope) => scope.out,
  this: (scope) => scope.template,
  Dova: () => (globalThis as { Dova?: unknown }).Dova,
  Math: () => Math,
};

/** What the language itself has for conditions, beside the members of the values. */
export const builtIns =
  /^(?:Array|BigInt|Boolean|Date|Intl|JSON|Number|Object|RegExp|String|isFinite|isNaN|parseFloat|parseInt)$/;

class NotSupported extends Error {}

/** What names without a meaning of their own stand for: members of the current values, or the page's globals. */
export type FreeNames = 'values' | 'page';

/**
 * Turns an expression into a function without generating code: members, calls, literals, comparison, logic and
 * arithmetic. Answers nothing for what goes beyond that.
 */
export function parseExpression(text: string, freeNames: FreeNames): Evaluate | undefined {
  try {
    return new Parser(text, freeNames).parse();
  } catch (error) {
    if (error instanceof NotSupported) {
      return undefined;
    }
    throw error;
  }
}

class Parser {
  private readonly tokens: string[] = [];
  private position = 0;

  constructor(
    text: string,
    private readonly freeNames: FreeNames,
  ) {
    tokenPattern.lastIndex = 0;
    const end = text.trimEnd().length;
    while (tokenPattern.lastIndex < end) {
      const match = tokenPattern.exec(text);
      if (!match) {
        throw new NotSupported();
      }
      this.tokens.push(match[0].trim());
    }
  }

  parse(): Evaluate {
    const result = this.conditional();
    if (this.position < this.tokens.length) {
      throw new NotSupported();
    }
    return result;
  }

  private take(token: string): boolean {
    if (this.tokens[this.position] === token) {
      this.position++;
      return true;
    }
    return false;
  }

  private expect(token: string): void {
    if (!this.take(token)) {
      throw new NotSupported();
    }
  }

  private conditional(): Evaluate {
    const test = this.or();
    if (!this.take('?')) {
      return test;
    }
    const yes = this.conditional();
    this.expect(':');
    const no = this.conditional();
    return (scope) => (test(scope) ? yes(scope) : no(scope));
  }

  private or(): Evaluate {
    let left = this.and();
    for (;;) {
      const before = left;
      if (this.take('||')) {
        const right = this.and();
        left = (scope) => before(scope) || right(scope);
      } else if (this.take('??')) {
        const right = this.and();
        left = (scope) => before(scope) ?? right(scope);
      } else {
        return left;
      }
    }
  }

  private and(): Evaluate {
    let left = this.operation(0);
    while (this.take('&&')) {
      const before = left;
      const right = this.operation(0);
      left = (scope) => before(scope) && right(scope);
    }
    return left;
  }

  private operation(level: number): Evaluate {
    const operators = binary[level];
    if (!operators) {
      return this.unary();
    }
    let left = this.operation(level + 1);
    for (;;) {
      const token = this.tokens[this.position] ?? '';
      const operator = Object.hasOwn(operators, token) ? operators[token] : undefined;
      if (!operator) {
        return left;
      }
      this.position++;
      const before = left;
      const right = this.operation(level + 1);
      left = (scope) => operator(before(scope), right(scope));
    }
  }

  private unary(): Evaluate {
    if (this.take('!')) {
      const value = this.unary();
      return (scope) => !value(scope);
    }
    if (this.take('-')) {
      const value = this.unary();
      return (scope) => -value(scope);
    }
    return this.members();
  }

  private members(): Evaluate {
    let value = this.primary();
    /** After "?." an absent object makes the rest of the chain absent. */
    let isOptional = false;
    for (;;) {
      const before = value;
      if (this.take('(')) {
        const args = this.list(')');
        value = (scope) => before(scope)(...args.map((arg) => arg(scope)));
        continue;
      }
      const key = this.memberKey();
      if (!key) {
        return value;
      }
      isOptional ||= key.isOptional;
      const { read } = key;
      // A method is called in the same step, so that its object is evaluated once.
      const args = this.take('(') ? this.list(')') : undefined;
      const step = args
        ? (object: any, scope: Scope) => object[read(scope)](...args.map((arg) => arg(scope)))
        : (object: any, scope: Scope) => object[read(scope)];
      value = isOptional
        ? (scope) => {
            const object = before(scope);
            return object == null ? undefined : step(object, scope);
          }
        : (scope) => step(before(scope), scope);
    }
  }

  private memberKey(): { read: Evaluate; isOptional: boolean } | undefined {
    if (this.take('[')) {
      const read = this.conditional();
      this.expect(']');
      return { read, isOptional: false };
    }
    const isOptional = this.take('?.');
    if (!isOptional && !this.take('.')) {
      return undefined;
    }
    const name = this.tokens[this.position++] ?? '';
    if (!/^[\p{ID_Start}_$]/u.test(name)) {
      throw new NotSupported();
    }
    return { read: () => name, isOptional };
  }

  private list(end: string): Evaluate[] {
    const items: Evaluate[] = [];
    if (!this.take(end)) {
      do {
        items.push(this.conditional());
      } while (this.take(','));
      this.expect(end);
    }
    return items;
  }

  private primary(): Evaluate {
    const token = this.tokens[this.position++];
    if (token === undefined) {
      throw new NotSupported();
    }
    if (token === '(') {
      const inner = this.conditional();
      this.expect(')');
      return inner;
    }
    if (token === '[') {
      const items = this.list(']');
      return (scope) => items.map((item) => item(scope));
    }
    if (/^\d/.test(token)) {
      const value = Number(token);
      return () => value;
    }
    if (/^["']/.test(token)) {
      const value = readString(token);
      return () => value;
    }
    if (Object.hasOwn(constants, token)) {
      const value = constants[token];
      return () => value;
    }
    // Conditions have no use for the output, so `out` is a member of the values there.
    if (Object.hasOwn(known, token) && !(token === 'out' && this.freeNames === 'values')) {
      return known[token] as Evaluate;
    }
    if (
      !/^[\p{ID_Start}_$]/u.test(token) ||
      /^(?:new|typeof|function|var|let|const|in|instanceof|return|delete|void)$/.test(token)
    ) {
      throw new NotSupported();
    }
    if (this.freeNames === 'values') {
      const isUsed = /^[(.]$/.test(this.tokens[this.position] ?? '');
      return isUsed && builtIns.test(token)
        ? (scope) => scope.values?.[token] ?? (globalThis as Record<string, unknown>)[token]
        : (scope) => scope.values?.[token];
    }
    if (!(token in globalThis)) {
      // Scripts may have declared it in a way that only code can see.
      throw new NotSupported();
    }
    return () => (globalThis as Record<string, unknown>)[token];
  }
}

function readString(token: string): string {
  const inner = token.slice(1, -1);
  const escapes: Record<string, string> = { n: '\n', t: '\t', r: '\r' };
  return inner.replace(
    /\\(?:u([\da-f]{4})|x([\da-f]{2})|(.))/gi,
    (_match, long?: string, short?: string, character = '') =>
      long || short
        ? String.fromCharCode(Number.parseInt((long ?? short) as string, 16))
        : (escapes[character] ?? character),
  );
}
