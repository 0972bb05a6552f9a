import type { DovaElement } from '../dom/DovaElement';
import { Glyph } from '../dom/Glyph';

/** What an icon can be; components that have one are such a record themselves. */
export interface Icon {
  /** Address of an image. */
  icon?: string | null;
  /** Class for which the style sheet has an icon. */
  iconCls?: string | null;
  /** Character of an icon font. */
  glyph?: Glyph | null;
}

/**
 * Shows an icon on its element, in place of what was there. The class can stand in the markup from the start;
 * an image and a glyph are drawn once the element is there, as strict pages drop styles from markup:
 *
 *     if (this.icon || this.glyph) drawIcon(this.iconEl, this); // rendered
 *     drawIcon(this.iconEl, this, oldIconCls); // changed later
 */
export function drawIcon(element: DovaElement, { icon, iconCls, glyph }: Icon, oldCls?: string | null): void {
  const { dom } = element;
  element.replaceCls(oldCls, iconCls);
  element.toggleCls('w-icon-drawn', !!(icon || glyph));
  dom.style.backgroundImage = icon ? `url("${icon.replace(/["\\\n\r\f]/g, escapeCharacter)}")` : '';
  dom.style.fontFamily = glyph?.fontFamily ?? '';
  dom.textContent = glyph?.character ?? '';
}

/** As style sheets write it within quotes. */
const escapeCharacter = (character: string): string => `\\${character.charCodeAt(0).toString(16)} `;

/** The glyph that a config stands for; the old one when it is the same, so that `applyGlyph` tells no change. */
export function toGlyph(value?: Glyph | string | number | null, old?: Glyph | null): Glyph | null {
  if (!value) {
    return null;
  }
  const glyph = value instanceof Glyph ? value : new Glyph(value);
  return old && glyph.isEqual(old) ? old : glyph;
}
