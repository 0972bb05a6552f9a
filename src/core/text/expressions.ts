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
  /\s*(?:(\d+(?:\.\d+)?)|("(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*')|([A-Za-z_$][\w$]*)|(===|!==|==|!=|<=|>=|&&|\|\||\?\?|\?\.|[-+*/%!<>?:.,()[\]]))/y;

/** Binary operators by how tightly they bind, the loosest first. */
const binary: Record<string, (a: any, b: any) => unknown>[] = [
  // biome-ignore lint/suspicious/noDoubleEquals: templates are written with it
  { '==': (a, b) => a == b, '!=': (a, b) => a != b, '===': (a, b) => a === b, '!==': (a, b) => a !== b },
  { '<': (a, b) => a < b, '>': (a, b) => a > b, '<=': (a, b) => a <= b, '>=': (a, b) => a >= b },
  { '+': (a, b) => a + b, '-': (a, b) => a - b },
  { '*': (a, b) => a * b, '/': (a, b) => a / b, '%': (a, b) => a % b },
];

const constants: Record<string, unknown> = { true: true, false: false, null: null, undefined };

/** Names with a meaning of their own. All others are members of the current values. */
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

class NotSupported extends Error {}

/**
 * Turns an expression into a function without generating code: members, calls, literals, comparison, logic and
 * arithmetic. Answers nothing for what goes beyond that.
 */
export function parseExpression(text: string): Evaluate | undefined {
  try {
    return new Parser(text).parse();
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

  constructor(text: string) {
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
    /** The object that a call has as its receiver. */
    let owner: Evaluate | undefined;
    for (;;) {
      const before = value;
      if (this.take('.') || this.take('?.')) {
        const optional = this.tokens[this.position - 1] === '?.';
        const name = this.tokens[this.position++] ?? '';
        if (!/^[A-Za-z_$]/.test(name)) {
          throw new NotSupported();
        }
        owner = before;
        value = optional ? (scope) => before(scope)?.[name] : (scope) => before(scope)[name];
      } else if (this.take('[')) {
        const key = this.conditional();
        this.expect(']');
        owner = before;
        value = (scope) => before(scope)[key(scope)];
      } else if (this.take('(')) {
        const args = this.list(')');
        const receiver = owner;
        owner = undefined;
        value = (scope) =>
          before(scope).apply(
            receiver?.(scope),
            args.map((arg) => arg(scope)),
          );
      } else {
        return value;
      }
    }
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
    if (Object.hasOwn(known, token)) {
      return known[token] as Evaluate;
    }
    if (
      !/^[A-Za-z_$]/.test(token) ||
      /^(?:new|typeof|function|var|let|const|in|instanceof|return|delete|void)$/.test(token)
    ) {
      throw new NotSupported();
    }
    return (scope) => scope.values?.[token];
  }
}

function readString(token: string): string {
  const inner = token.slice(1, -1);
  const escapes: Record<string, string> = { n: '\n', t: '\t', r: '\r' };
  return inner.replace(/\\(.)/g, (_match, character: string) => escapes[character] ?? character);
}
