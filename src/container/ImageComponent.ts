import { Component, type ComponentOptions } from '../component/Component';
import { define } from '../core/class/define';
import { Dova } from '../core/namespace';
import type { DovaElement } from '../dom/DovaElement';
import { Glyph } from '../dom/Glyph';

export interface ImageOptions extends ComponentOptions {
  src: string | null;
  /** A character of an icon font in place of an image. */
  glyph: string | number | null;
  alt: string;
  title: string;
  imgCls: string;
}

interface NaturalSize {
  width: number;
  height: number;
  aspect: number;
}

export interface ImageComponent extends Omit<ImageOptions, keyof ComponentOptions | 'glyph'> {
  getSrc(): string | null;
  setSrc(src: string | null): this;
  getGlyph(): Glyph | null;
  setGlyph(glyph: ImageOptions['glyph']): this;
}

/** Shows an image, or a character of an icon font. */
export class ImageComponent extends Component {
  static {
    define(this, 'Dova.Img', {
      wtype: ['image', 'imagecomponent'],
      config: { src: null, glyph: null },
      autoEl: 'img',
      baseCls: 'w-img',
      alt: '',
      title: '',
      imgCls: '',
      maskOnDisable: false,
    });
  }

  /** The image element: the component's own, or one inside it. */
  declare imgEl?: DovaElement | null;
  declare glyph: Glyph | null;
  declare private naturalSize?: NaturalSize;

  constructor(options?: Partial<ImageOptions>) {
    super(options);
  }

  applySrc(src: string | null): string | null {
    return src && Dova.resolveResource(src);
  }

  override getElConfig(): Record<string, any> {
    const { autoEl, glyph, alt, title, imgCls, src, id } = this;
    if (glyph) {
      this.autoEl = 'div';
    }
    const config = (super.getElConfig as any)();
    this.autoEl = autoEl;
    if (glyph) {
      config.style = [config.style, `font-family:${glyph.fontFamily}`].filter(Boolean).join(';');
      config.html = glyph.character;
      config.role = 'img';
      config.alt = alt;
      return config;
    }
    const isOwn = config.tag === 'img';
    const image = isOwn ? config : { tag: 'img', id: `${id}-img` };
    if (imgCls) {
      image.cls = [image.cls, imgCls].flat().filter(Boolean).join(' ');
    }
    image.src = src || Dova.BLANK_IMAGE_URL;
    image.alt = alt || '';
    if (title) {
      image.title = title;
    }
    if (!isOwn) {
      config.cn = [image];
    }
    return config;
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    this.imgEl = this.el.dom.nodeName === 'IMG' || this.glyph ? this.el : this.el.getById(`${this.id}-img`);
    if (!this.glyph) {
      const onArrival = this.onImageArrival;
      this.imgEl?.on({ load: onArrival, error: onArrival, scope: this, delegated: false });
    }
  }

  /** Only now the image has a size, or a text that stands for it. */
  private onImageArrival(): void {
    const { width, height } = this.getSizeModel();
    this.naturalSize = undefined;
    if (width.auto || height.auto) {
      this.updateLayout();
    }
  }

  private setAttribute(name: 'alt' | 'title', value?: string): void {
    this[name] = value || '';
    this.imgEl?.dom.setAttribute(name, this[name]);
  }

  getTitle(): string {
    return this.title;
  }

  setTitle(title?: string): void {
    this.setAttribute('title', title);
  }

  getAlt(): string {
    return this.alt;
  }

  setAlt(text?: string): void {
    this.setAttribute('alt', text);
  }

  /** The size of the image itself; measured once for each. */
  getNaturalSize(): NaturalSize | undefined {
    const { imgEl } = this;
    if (!this.naturalSize && imgEl) {
      const { dom } = imgEl;
      let [width, height] = [dom.naturalWidth, dom.naturalHeight];
      if (!width) {
        const { style } = dom;
        const former = [style.width, style.height];
        [style.width, style.height] = ['auto', 'auto'];
        [width, height] = [dom.width, dom.height];
        [style.width, style.height] = former;
      }
      this.naturalSize = { width, height, aspect: width / height };
    }
    return this.naturalSize;
  }

  updateSrc(src: string | null): void {
    if (this.imgEl && !this.glyph) {
      this.imgEl.dom.src = src || Dova.BLANK_IMAGE_URL;
    }
  }

  applyGlyph(glyph: any, old?: Glyph | null): Glyph | null | undefined {
    if (!glyph || glyph.isGlyph) {
      return glyph || null;
    }
    const value = new Glyph(glyph);
    return old?.codepoint === value.codepoint && old.fontFamily === value.fontFamily ? old : value;
  }

  updateGlyph(glyph: Glyph | null): void {
    if (this.rendered && glyph) {
      this.el.dom.textContent = glyph.character;
      this.el.setStyle(glyph.getStyle());
    }
  }

  override afterComponentLayout(width: number, height: number, oldWidth?: number, oldHeight?: number): void {
    super.afterComponentLayout(width, height, oldWidth, oldHeight);
    const { calculated, configured } = this.getSizeModel().height;
    if (this.glyph && height && (calculated || configured)) {
      this.el.setStyle({ 'line-height': `${height}px`, 'font-size': `${height}px` });
    }
  }

  override doDestroy(): void {
    if (this.imgEl && this.imgEl !== this.el) {
      this.imgEl.destroy();
    }
    this.imgEl = null;
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    image: { type: ImageComponent; options: ImageOptions };
    imagecomponent: Widgets['image'];
  }
}
