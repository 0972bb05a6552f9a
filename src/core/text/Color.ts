import { registerName } from '../registry';

/** A colour that can be made lighter or darker. */
export class Color {
  constructor(
    public r: number,
    public g: number,
    public b: number,
  ) {}

  /** The colour of "#f44", "#3366cc" or "rgb(1, 2, 3)"; null for other texts. */
  static fromString(text: string): Color | null {
    const hex = text.trim().match(/^#?([0-9a-f]{3}|[0-9a-f]{6})$/i)?.[1];
    if (hex) {
      const long = hex.length === 3 ? hex.replace(/./g, '$&$&') : hex;
      const value = Number.parseInt(long, 16);
      return new Color(value >> 16, (value >> 8) & 255, value & 255);
    }
    const rgb = text.match(/^\s*rgba?\(\s*(\d+)[\s,]+(\d+)[\s,]+(\d+)/i);
    return rgb ? new Color(Number(rgb[1]), Number(rgb[2]), Number(rgb[3])) : null;
  }

  /** Changes this colour's lightness by a share of the whole range. */
  lighten(amount: number): this {
    const channels = [this.r, this.g, this.b];
    const lightness = (Math.max(...channels) + Math.min(...channels)) / 510;
    const target = Math.min(1, Math.max(0, lightness + amount));
    const mix = (channel: number) => {
      const share = channel / 255;
      const moved =
        target >= lightness
          ? lightness === 1
            ? 1
            : share + (1 - share) * ((target - lightness) / (1 - lightness))
          : share * (target / lightness);
      return Math.round(moved * 255);
    };
    [this.r, this.g, this.b] = channels.map(mix) as [number, number, number];
    return this;
  }

  darken(amount: number): this {
    return this.lighten(-amount);
  }

  toHex(): string {
    return `#${((this.r << 16) | (this.g << 8) | this.b).toString(16).padStart(6, '0')}`;
  }

  toString(): string {
    return this.toHex();
  }
}

registerName('Dova.util.Color', Color);
