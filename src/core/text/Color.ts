import { registerName } from '../registry';

let canvas: OffscreenCanvasRenderingContext2D | undefined;

/** How the browser writes a colour: "#rrggbb", or "rgba(…)" when one can see through it. */
function plainColor(text: string, before: string): string {
  canvas ??= new OffscreenCanvas(1, 1).getContext('2d') as OffscreenCanvasRenderingContext2D;
  canvas.fillStyle = before;
  canvas.fillStyle = text;
  return canvas.fillStyle;
}

/** A colour that can be made lighter or darker. */
export class Color {
  constructor(
    public r: number,
    public g: number,
    public b: number,
  ) {}

  /** The colour that a style sheet's text names, such as "#f44" or "steelblue"; null for other texts. */
  static fromString(text: string): Color | null {
    const plain = plainColor(text, '#000000');
    // A text that is no colour leaves the one before.
    if (plain !== plainColor(text, '#ffffff')) {
      return null;
    }
    const channels = plain.startsWith('#')
      ? plain.match(/[\da-f]{2}/g)?.map((pair) => Number.parseInt(pair, 16))
      : plain
          .match(/^rgba\((\d+), (\d+), (\d+)/)
          ?.slice(1)
          .map(Number);
    return channels ? new Color(...(channels as [number, number, number])) : null;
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

  toHex(): string {
    return `#${((this.r << 16) | (this.g << 8) | this.b).toString(16).padStart(6, '0')}`;
  }

  toString(): string {
    return this.toHex();
  }
}

registerName('Dova.util.Color', Color);
