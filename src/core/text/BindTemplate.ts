import { Base } from '../class/Base';
import { define } from '../class/define';
import { raise } from '../lang';
import { htmlEncode } from '../StringUtil';
import { Format, makesMarkup } from './Format';
import { readArguments } from './literals';

type Apply = (this: FormatSlot, value: unknown, scope?: any) => unknown;

/** A formatter with its literal arguments. */
export interface FormatSlot {
  fmt: string | null;
  /** The formatter's owner; absent for those of the scope given when the template is applied. */
  scope?: any;
  /** The first place is the value's. */
  args: unknown[];
  format: Apply;
}

interface Slot extends Partial<FormatSlot> {
  token: string | null;
  index: number | null;
  /** Where the value stands in the list of tokens. */
  pos: number;
  not: boolean;
}

const slotPattern =
  /\{(!)?(?:(\d+)|([\p{ID_Start}_][\p{ID_Continue}\-.]*))(?::([a-z_.]+)(?:\(((?:"[^"]*"|'[^']*'|[^)"'])*)\))?)?\}/giu;

function callFormatter(this: FormatSlot, value: unknown, scope?: any): unknown {
  const owner = this.scope ?? scope;
  const name = this.fmt as string;
  return owner?.[name] ? owner[name](value, ...this.args.slice(1)) : raise(`No formatter named "${name}"`);
}

/** A short text bound to data: it tells which values it needs and takes them in that order. */
export class BindTemplate extends Base {
  static {
    define(this, 'Dova.app.bind.Template', {});
  }

  declare text: string;
  declare tokens?: string[];
  declare buffer: (string | undefined)[];
  declare slots: (Slot | undefined)[];

  override construct(text: string): void {
    this.text = text;
  }

  getTokens(): string[] {
    return this.tokens ?? this.parse();
  }

  /** The text with the values. For markup what formatters answer is encoded. */
  apply(values: readonly unknown[], scope?: any, forMarkup = false): string {
    this.getTokens();
    return this.buffer
      .map((text, index) => text ?? textOf(this.slots[index] as Slot, values, scope, forMarkup))
      .join('');
  }

  /** Cuts the text into pieces and slots. */
  parse(): string[] {
    const tokens: string[] = [];
    this.tokens = tokens;
    this.buffer = [];
    this.slots = [];
    let end = 0;
    for (const match of this.text.matchAll(slotPattern)) {
      const [whole, not, index, name, formatter, args] = match;
      if (match.index > end) {
        this.buffer.push(this.text.slice(end, match.index));
      }
      end = match.index + whole.length;
      const token = name ?? String(index);
      if (!tokens.includes(token)) {
        tokens.push(token);
      }
      const slot: Slot = {
        token: name ?? null,
        index: index === undefined ? null : Number(index),
        pos: tokens.indexOf(token),
        not: !!not,
        ...(formatter ? makeFormat(formatter, args) : { fmt: null }),
      };
      this.slots[this.buffer.length] = slot;
      this.buffer.push(undefined);
    }
    if (end < this.text.length) {
      this.buffer.push(this.text.slice(end));
    }
    return tokens;
  }

  parseArgs(text?: string): unknown[] {
    return [undefined, ...readArguments(text)];
  }

  parseFormat(text: string): FormatSlot {
    const [, name, args] = text.match(/^([^(]+)\((.*)\)$/s) ?? [];
    return { fmt: name ?? text, scope: Format, args: this.parseArgs(args), format: callFormatter };
  }
}

function makeFormat(name: string, args?: string): FormatSlot {
  const ofScope = name.startsWith('this.');
  return {
    fmt: ofScope ? name.slice(5) : name,
    scope: ofScope ? undefined : Format,
    args: [undefined, ...readArguments(args)],
    format: callFormatter,
  };
}

function textOf(slot: Slot, values: readonly unknown[], scope: any, forMarkup: boolean): string {
  let value = values[slot.pos] ?? '';
  if (slot.not) {
    value = !value;
  }
  if (slot.format) {
    value = slot.format.call(slot as FormatSlot, value, scope) ?? '';
    if (forMarkup && !makesMarkup(slot.fmt as string)) {
      value = htmlEncode(value);
    }
  }
  return String(value);
}
