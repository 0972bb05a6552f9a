import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { fly } from '../dom/lookups';

/** Remembers computed styles that are the same wherever the object reads them. */
export class StyleCacher extends Base {
  static {
    define(this, 'Dova.mixin.StyleCacher', { mixinId: 'stylecacher' });
  }

  declare private $styleCache?: Record<string, string>;

  getCachedStyle(element: any, name: string): string {
    this.$styleCache ??= Object.create(null) as Record<string, string>;
    // An element outside the document has no computed styles yet, which says nothing of later ones.
    this.$styleCache[name] ||= fly(element, '_styleCacher').getStyle(name);
    return this.$styleCache[name];
  }
}
