/*
 * Renders a text with an optional icon beside it and keeps both current when their configs change.
 * The first rendering writes text and icon as one string, with the classes for alignment and
 * rotation added just before. After that the update methods patch the existing elements and ask
 * for a new layout where the size may differ. Until the title is rendered they leave the DOM
 * alone, since rendering reads the current values anyway. Icon elements are made only once an icon
 * is set.
 */
import { Component, type ComponentOptions } from '../component/Component';
import { drawIcon, type Icon, toGlyph } from '../component/icon';
import { define } from '../core/class/define';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import { DomHelper } from '../dom/DomHelper';
import type { DovaElement } from '../dom/DovaElement';
import type { Glyph } from '../dom/Glyph';
import { isInFront, isStacked, type Side } from '../layout/component/dockAxes';

export type TextAlign = 'left' | 'center' | 'right';
/** 0 as it is read, 1 turned by 90 degrees, 2 by 270. */
export type Rotation = 0 | 1 | 2;

export interface TitleOptions extends ComponentOptions {
  /** Markup. */
  text: string | null;
  textAlign: TextAlign;
  icon: string | null;
  iconCls: string | null;
  glyph: Glyph | string | number | null;
  /** On which side of the text the icon stands. */
  iconAlign: Side;
  rotation: Rotation;
  textElRole: string | null;
  noWrap: boolean;
}

/** A title's icon, as the title, its header and its panel let it be changed. */
export interface TitleIcon {
  getIcon(): string | null;
  setIcon(icon: string | null): this;
  getIconCls(): string | null;
  setIconCls(iconCls: string | null): this;
  getGlyph(): Glyph | null;
  setGlyph(glyph: Glyph | string | number | null): this;
  getIconAlign(): Side;
  setIconAlign(align: Side): this;
}

/**
 * Merges with the class below, so that the config values and their accessors are typed there. It
 * adds no code: the class body holds only the apply and update steps.
 */
export interface Title extends TitleIcon, Omit<TitleOptions, keyof ComponentOptions> {
  textEl: DovaElement;
  /** There as long as there is an icon. */
  iconWrapEl: DovaElement;
  iconEl: DovaElement;
  getText(): string;
  setText(text: string | null): this;
  getTextAlign(): TextAlign;
  setTextAlign(align: TextAlign): this;
  getRotation(): Rotation;
  setRotation(rotation: Rotation): this;
}

/**
 * Indexed by `Rotation`, so the order matters: rotation 1 picks `w-title-rotate-right`, 2 picks
 * `w-title-rotate-left`.
 */
const rotationCls = ['w-title-rotate-none', 'w-title-rotate-right', 'w-title-rotate-left'] as const;

/** The text at the top of a panel, with its icon. */
export class Title extends Component {
  static {
    define(this, 'Dova.panel.Title', {
      wtype: 'title',
      isTitle: true,
      config: {
        text: '&#160;',
        textAlign: 'left',
        icon: null,
        iconCls: null,
        glyph: null,
        iconAlign: 'left',
        rotation: 0,
      },
      baseCls: 'w-title',
      ariaRole: 'presentation',
      autoEl: { unselectable: 'on' },
      textElRole: 'presentation',
      tabIndex: 0,
      noWrap: true,
      childEls: ['textEl', 'iconWrapEl', 'iconEl'],
      renderTpl: new XTemplate({
        fn(out: string[], { $comp }: any) {
          $comp.writeContent(out);
        },
      }),
    });
  }

  declare readonly isTitle: true;

  constructor(options?: Partial<TitleOptions>) {
    super(options);
  }

  /**
   * One of the three is enough. An empty string counts as no icon, just as null does.
   */
  private hasIcon(): boolean {
    return !!(this.icon || this.iconCls || this.glyph);
  }

  /** @internal Called by the template. */
  writeContent(out: string[]): void {
    const { id, ui, text, textElRole, iconAlign } = this;
    // Without an icon this is an empty string, so pushing it adds nothing and no icon elements
    // exist after rendering.
    const icon = this.hasIcon() ? this.getIconMarkup() : '';
    if (isInFront(iconAlign)) {
      out.push(icon);
    }
    // The text goes in unencoded because it is markup. The opening tag is closed in the role line,
    // with or without a role.
    out.push(
      markup`<div id="${id}-textEl" data-ref="textEl" class="w-title-text w-title-text-${ui} w-title-item"`,
      ' unselectable="on"',
      textElRole ? markup` role="${textElRole}">` : '>',
      text as string,
      '</div>',
    );
    if (!isInFront(iconAlign)) {
      out.push(icon);
    }
  }

  private getIconMarkup(): string {
    // Used for the first rendering and for an icon added later, so both give the same elements.
    // The `data-ref` values must match the names in `childEls`. A title with the id `title-7` gets
    // `title-7-iconWrapEl` and `title-7-iconEl`.
    const { id, ui, iconAlign, iconCls, glyph } = this;
    return DomHelper.markup({
      id: `${id}-iconWrapEl`,
      'data-ref': 'iconWrapEl',
      role: 'presentation',
      cls: `w-title-icon-wrap w-title-icon-wrap-${ui} w-title-icon-${iconAlign} w-title-item`,
      children: {
        id: `${id}-iconEl`,
        'data-ref': 'iconEl',
        role: 'presentation',
        unselectable: 'on',
        cls: ['w-title-icon', `w-title-icon-${ui}`, iconCls, glyph && 'w-title-glyph']
          .filter(Boolean)
          .join(' '),
      },
    });
  }

  override onAdded(container: any, position?: number, instanced?: boolean): void {
    // Lets the container's theme reach the title: a `baseCls` of `w-header` and a `ui` of `light`
    // add `w-header-title` and `w-header-title-light`.
    this.addCls([`${container.baseCls}-title`, `${container.baseCls}-title-${container.ui}`]);
    super.onAdded(container, position, instanced);
  }

  override beforeRender(): void {
    super.beforeRender();
    this.addCls([`w-title-align-${this.textAlign}`, rotationCls[this.rotation]]);
    this.toggleCls('w-title-stacked', isStacked(this.iconAlign));
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    // An icon given by `iconCls` alone needs no drawing, as its class is already in the markup.
    if (this.icon || this.glyph) {
      drawIcon(this.iconEl, this as Icon);
    }
  }

  override getFocusEl(): any {
    return this.el;
  }

  // ---- Changes

  applyText(text: string | null): string {
    // Null and the empty string both become a non-breaking space, so the text element is not left
    // without content.
    return text || '&#160;';
  }

  updateText(text: string): void {
    if (this.rendered) {
      this.textEl.setHtml(text);
      this.updateLayout();
    }
  }

  updateTextAlign(align: TextAlign, old?: TextAlign): void {
    if (this.rendered) {
      // Only the class of the old value is taken off, so `old` must be the one now on the element.
      this.el.replaceCls(`w-title-align-${old}`, `w-title-align-${align}`);
    }
  }

  updateRotation(rotation: Rotation, old: Rotation): void {
    if (this.rendered) {
      this.el.replaceCls(rotationCls[old], rotationCls[rotation]);
      // Position and size set for the old direction are cleared and the remembered sizes dropped
      // before the layout runs, so that it doesn't build on measurements of the other direction.
      this.el.setStyle({ top: '', right: '', left: '', width: '', height: '' });
      this.lastBox = null;
      this.componentLayout.lastComponentSize = null;
      // The theme has another one for each direction.
      this.restoreMargin();
      this.updateLayout();
    }
  }

  applyGlyph(glyph: Glyph | string | number | null, old: Glyph | null): Glyph | null {
    return toGlyph(glyph, old);
  }

  updateIcon(icon: string | null, old: string | null): void {
    // True only when an icon appears or goes: null to `a.png` gives true, `a.png` to `b.png` gives
    // false and so no new layout.
    this.syncIcon(!icon !== !old);
  }

  updateIconCls(iconCls: string | null, old: string | null): void {
    // The old class is handed on for `drawIcon`, as the element may still carry it.
    this.syncIcon(!iconCls !== !old, old);
  }

  updateGlyph(glyph: Glyph | null, old: Glyph | null): void {
    this.syncIcon(!glyph !== !old);
    // Must follow `syncIcon`, which may just have made the element. Before rendering, or with no
    // icon so far, there is none to mark.
    this.iconEl?.toggleCls('w-title-glyph', !!glyph);
  }

  private syncIcon(hasChangedKind: boolean, oldCls?: string | null): void {
    if (!this.rendered) {
      return;
    }
    // The first icon after a rendering without one: its markup is inserted on the side `iconAlign`
    // asks for, then the references are looked up so that `iconEl` can be used below.
    if (!this.iconEl && this.hasIcon()) {
      const position = isInFront(this.iconAlign) ? 'afterbegin' : 'beforeend';
      this.el.dom.insertAdjacentHTML(position, this.getIconMarkup());
      this.cacheRefEls();
      this.attachChildEls(this.el);
    }
    if (this.iconEl) {
      drawIcon(this.iconEl, this as Icon, oldCls);
      // An icon that is taken away is hidden, not removed, so the next one finds its elements in
      // place.
      this.iconWrapEl.setDisplayed(this.hasIcon());
    }
    if (hasChangedKind) {
      this.updateLayout();
    }
  }

  updateIconAlign(align: Side, old: Side): void {
    const { iconWrapEl, el } = this;
    if (iconWrapEl) {
      iconWrapEl.replaceCls(`w-title-icon-${old}`, `w-title-icon-${align}`);
      el.toggleCls('w-title-stacked', isStacked(align));
      // Both calls move the existing node rather than copy it, so the references to the icon
      // elements stay valid.
      el.dom[isInFront(align) ? 'prepend' : 'append'](iconWrapEl.dom);
      this.updateLayout();
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    title: { type: Title; options: TitleOptions };
  }
}
