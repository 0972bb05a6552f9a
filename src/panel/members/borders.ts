import type { ProtoElement } from '../../component/ProtoElement';
import { isFunction, isNumber, isString } from '../../core/lang';
import { parseStyles } from '../../dom/elementStyles';
import type { Panel } from '../Panel';

export type Borders = typeof borders;

/** The lines around a panel and its body, and the styles of the body. */
export const borders = {
  /** Finds out which borders a framed panel has. Themes put their own way in its place. */
  initBorderProps(this: Panel): void {
    const { frame, border } = this;
    if (frame && border) {
      this.bodyBorder ??= false;
      if (!this.bodyBorder) {
        this.manageBodyBorders = true;
      }
    }
  },

  /** Called before the body is rendered. */
  initBodyStyles(this: Panel): void {
    const { bodyPadding } = this;
    if (bodyPadding != null) {
      const padding = this.getLayout().managePadding
        ? 0
        : this.unitizeBox(bodyPadding === true ? 5 : bodyPadding);
      this.getProtoBody().setStyle('padding', padding);
    }
    this.initBodyBorder();
  },

  initBodyBorder(this: Panel): void {
    const { frame, bodyBorder } = this;
    if (frame && bodyBorder) {
      this.bodyBorder = isNumber(bodyBorder) ? bodyBorder : 1;
      this.getProtoBody().setStyle('border-width', this.unitizeBox(this.bodyBorder));
    }
  },

  /** The width of a border as styles take it. */
  getBorderWidth(this: Panel, border: unknown): string | 0 {
    return !border ? 0 : border === true ? '1px' : this.unitizeBox(border);
  },

  /** Changes the panel's border: none, the theme's own, or a width. */
  setBorder(this: Panel, border: number | string | boolean, target?: any): void {
    if (target) {
      if (border !== true) {
        target.setStyle('border-width', this.getBorderWidth(border));
      }
      return;
    }
    const { header, rendered, bodyBorder } = this;
    const width = this.getBorderWidth(border);
    this.border = border;
    if (header?.isHeader) {
      header.setBorder(width);
    } else if (header) {
      this.header = { ...header, border: width };
    }
    if (rendered) {
      this.el.setStyle('border-width', border === true ? '' : width);
      if (bodyBorder !== false) {
        this.body.setStyle('border-width', border === true ? '' : width);
      }
      this.updateLayout();
    }
  },

  // ---- The body's classes and styles; until it is rendered its stand-in takes them

  addBodyCls(this: Panel, cls: string | string[]): Panel {
    ((this.rendered ? this.body : this.getProtoBody()) as ProtoElement).addCls(cls);
    return this;
  },

  removeBodyCls(this: Panel, cls: string | string[]): Panel {
    ((this.rendered ? this.body : this.getProtoBody()) as ProtoElement).removeCls(cls);
    return this;
  },

  setBodyStyle(this: Panel, given: any, value?: any): Panel {
    const target = (this.rendered ? this.body : this.getProtoBody()) as ProtoElement;
    const style = isFunction(given) ? given() : given;
    target.setStyle(value === undefined && isString(style) ? parseStyles(style) : style, value);
    return this;
  },
};
