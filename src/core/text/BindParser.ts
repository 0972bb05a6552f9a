import { raise } from '../lang';
import { registerName } from '../registry';
import { htmlEncode } from '../StringUtil';
import { Format, makesMarkup } from './Format';
import { readArguments } from './literals';

/** Reads chains of formatters, such as `number("0.0"):htmlEncode`. */
export class BindParser {
  private static readonly free: BindParser[] = [];
  private text = '';

  /** A parser for the text, to be handed back with `release`. */
  static fly(text: string): BindParser {
    const parser = BindParser.free.pop() ?? new BindParser();
    parser.text = text;
    return parser;
  }

  release(): void {
    BindParser.free.push(this);
  }

  /**
   * A function that passes a value through the formatters; those named "this.…" belong to the scope. For markup what
   * comes out is encoded, unless one of them has done that.
   */
  compileFormat(forMarkup = false): (value: unknown, scope?: any) => unknown {
    const steps = [...this.text.matchAll(/([\w.]+)(?:\(((?:"[^"]*"|'[^']*'|[^)"'])*)\))?/g)].map(
      ([, name = '', args]) => ({
        ofScope: name.startsWith('this.'),
        name: name.replace(/^this\./, ''),
        args: readArguments(args),
      }),
    );
    const encodes = forMarkup && !steps.some(({ ofScope, name }) => !ofScope && makesMarkup(name));
    return (value, scope) => {
      let result = value;
      for (const { ofScope, name, args } of steps) {
        const owner = (ofScope ? scope : Format) as Record<string, (...all: unknown[]) => unknown>;
        result = owner[name] ? owner[name](result, ...args) : raise(`No formatter named "${name}"`);
      }
      return encodes && result != null ? htmlEncode(result) : result;
    };
  }
}

registerName('Dova.app.bind.Parser', BindParser);
