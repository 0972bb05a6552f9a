import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { Dova, extendRoot } from '../core/namespace';

/** A character of an icon font. */
export class Glyph extends Base {
  static {
    define(this, 'Dova.Glyph', { isGlyph: true });
  }

  declare readonly isGlyph: true;
  declare glyphConfig: unknown;
  declare codepoint: number;
  declare character: string;
  declare fontFamily?: string;

  override construct(value?: string | number): void {
    if (value) {
      this.setGlyph(value);
    }
  }

  /** The value when it is a glyph, else one shared glyph set to it. */
  static fly(value: any): Glyph {
    shared ??= new Glyph();
    return value?.isGlyph ? value : shared.setGlyph(value);
  }

  /** Takes a code point, or a text such as "f101@Icons": hexadecimal unless it is written in decimal digits. */
  setGlyph(value: string | number): this {
    const [code = '', family] = String(value).split('@');
    this.glyphConfig = value;
    this.codepoint =
      (/^\d+$/.test(code) ? Number(code) : Number.parseInt(`0${code}`, 16)) ||
      (code.codePointAt(0) as number);
    this.character = String.fromCodePoint(this.codepoint);
    this.fontFamily = family ?? Dova._glyphFontFamily;
    return this;
  }

  getStyle(): Record<string, string | undefined> {
    return { 'font-family': this.fontFamily };
  }

  isEqual(other?: Glyph | null): boolean {
    return !!other?.isGlyph && other.codepoint === this.codepoint && other.fontFamily === this.fontFamily;
  }
}

let shared: Glyph | undefined;

const members = {
  /** Sets the icon font of glyphs that name none. */
  setGlyphFontFamily(family: string): void {
    Dova._glyphFontFamily = family;
  },
};
extendRoot(members);
type Members = typeof members;
declare module '../core/namespace' {
  interface DovaRoot extends Members {}
}
