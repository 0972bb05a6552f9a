/*
 * Draws a frame of up to nine parts round a component where the browser has no rounded borders.
 * `getFrameInfo` reads the sizes from a computed style and keeps them in a cache that components
 * share. `getFrameRenderData` turns them into template values, so it needs the sizes to be read
 * first. The templates write the parts and call back into the component for what stands in the
 * body. `updateFrame` goes the same way for a rendered component, but keeps its live body element.
 */
import { Dova } from '../core/namespace';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';
import type { Edges } from '../layout/types';
import type { Component } from './Component';

/** What a theme says of a frame, in pixels; see `parseFrameInfo`. */
export interface FrameInfo extends Edges {
  table: boolean;
  vertical: boolean;
  border: Edges;
  padding: Edges;
}

/** Reads a theme's code such as "dh-5-5-5-5-1-1-1-1-0-0-0-0": form and direction, then frame, border and padding. */
export function parseFrameInfo(code: string): FrameInfo | false {
  // A computed font family may come in quotes, so they go first. The code
  // "dh-5-5-5-5-1-1-1-1-0-0-0-0" leaves "dh" as the kind and twelve numbers.
  const [kind = '', ...numbers] = code.replace(/["']/g, '').split('-');
  // An ordinary font name, found where the theme has no code for the class, has too few parts and
  // so means no frame.
  if (numbers.length < 12) {
    return false;
  }
  // Takes four numbers in the order top, right, bottom, left and adds their sums: 5-6-7-8 gives a
  // width of 14 and a height of 12.
  const sides = (start: number) => {
    const [top = 0, right = 0, bottom = 0, left = 0] = numbers
      .slice(start, start + 4)
      .map((each) => Number.parseInt(each, 10));
    return { top, right, bottom, left, width: left + right, height: top + bottom };
  };
  return {
    table: kind[0] === 't',
    vertical: kind[1] === 'v',
    ...sides(0),
    border: sides(4),
    padding: sides(8),
  };
}

/**
 * A stored false counts as an answer too, so a class without a frame is measured only once.
 */
const frameInfoCache: Record<string, FrameInfo | false> = Object.create(null);
/**
 * One element serves every call, so a style must be read before the next call changes its class.
 */
let styleProxy: any;

/** A frame's template, into which the component in it writes the rest. */
interface FrameTemplate extends XTemplate {
  applyRenderTpl(out: string[], values: any): void;
  renderTabGuard?(out: string[], values: any, position: 'before' | 'after'): void;
}

/** The nine parts of a frame, which draw rounded corners where styles can't. */
function frameTemplate(isTable: boolean): XTemplate {
  return new XTemplate({
    fn(this: FrameTemplate, out: string[], values: any) {
      const { fgid, frameCls, baseCls, ui, uiCls, frameElCls, frameBodyCls, mcStyle } = values;
      // For the part "tl", base class "w-btn" and ui "default" this gives "w-frame-tl w-btn-tl
      // w-btn-default-tl", and one more for each of `uiCls`. `frameElCls` is joined on without a
      // space, so a value has to begin with one.
      const classes = (part: string) =>
        [
          `${frameCls}-${part}`,
          `${baseCls}-${part}`,
          `${baseCls}-${ui}-${part}`,
          ...(uiCls ?? []).map((each: string) => `${baseCls}-${ui}-${each}-${part}`),
        ].join(' ') + frameElCls;
      const tag = isTable ? 'td' : 'div';
      const open = (part: string) => {
        const name = part.toUpperCase();
        out.push(
          markup`<${tag} id="${fgid}${name}" data-ref="frame${name}" class="${classes(part)}" role="presentation">`,
        );
      };
      const close = () => out.push(`</${tag}>`);
      const body = () => {
        const style = isTable && mcStyle ? markup` style="${mcStyle}"` : '';
        out.push(
          markup`<${tag} id="${fgid}Body" data-ref="frameBody" class="${frameBodyCls} ${classes('mc')}"${style} role="presentation">`,
        );
        // The component writes its own content between the tags of the body. `setupFramingTpl`
        // must have given the template this method before.
        this.applyRenderTpl(out, values);
        close();
      };
      const row = (side: 't' | 'm' | 'b', middle: () => void) => {
        const ends = [values.left && `${side}l`, values.right && `${side}r`].filter(Boolean) as string[];
        if (isTable) {
          out.push('<tr role="presentation">');
          if (values.left) {
            open(`${side}l`);
            close();
          }
          middle();
          if (values.right) {
            open(`${side}r`);
            close();
          }
          out.push('</tr>');
        } else {
          // Blocks nest where table cells stand side by side: the left end holds the right end,
          // which holds the middle. The closing tags are alike, so their order doesn't matter.
          ends.forEach(open);
          middle();
          ends.forEach(close);
        }
      };
      const edge = (side: 't' | 'b') =>
        row(side, () => {
          open(`${side}c`);
          close();
        });
      this.renderTabGuard?.(out, values, 'before');
      if (isTable) {
        out.push(
          markup`<table id="${fgid}Table" data-ref="frameTable" class="${frameCls} ${Dova.plainTableCls}" cellpadding="0" role="presentation">`,
        );
      }
      // An edge without a size gets no row, while the middle row is drawn in any case, as it holds
      // the body.
      if (values.top) {
        edge('t');
      }
      row('m', body);
      if (values.bottom) {
        edge('b');
      }
      if (isTable) {
        out.push('</table>');
      }
      this.renderTabGuard?.(out, values, 'after');
    },
  });
}

export const frameTpl = frameTemplate(false);
export const frameTableTpl = frameTemplate(true);

/** Frames for components where the browser draws no rounded borders itself. */
export const framing = {
  frameCls: 'w-frame',
  frameInfoCache,

  getFramingInfoCls(this: Component): string {
    return `${this.baseCls}-${this.ui}`;
  },

  getStyleProxy(cls: string): any {
    if (!styleProxy) {
      const node = document.createElement('div');
      node.setAttribute('role', 'presentation');
      node.style.cssText = 'position:absolute;top:-10000px';
      // Computed styles need an element that is in the document.
      document.body.append(node);
      styleProxy = get(node);
      styleProxy.skipGarbageCollection = true;
    }
    styleProxy.dom.className = cls;
    return styleProxy;
  },

  /** The frame that the theme has for the component; false when styles draw it. */
  getFrameInfo(this: Component): FrameInfo | false {
    if (Dova.supports.CSS3BorderRadius || !this.frame) {
      return false;
    }
    const key = `${this.getFramingInfoCls()}-frameInfo`;
    // The class named by the key carries the code as its font family. `??=` measures only when
    // nothing is stored, and false is not nothing.
    frameInfoCache[key] ??= parseFrameInfo(getComputedStyle(this.getStyleProxy(key).dom).fontFamily);
    // When the theme has no frame, this turns `frame` off, and later calls end at the first check.
    this.frame = !!frameInfoCache[key];
    this.frameSize = frameInfoCache[key];
    return frameInfoCache[key];
  },

  getFrameRenderData(this: Component): Record<string, any> {
    const { id, ui, uiCls, baseCls, layoutTargetCls, tabGuard, height } = this;
    const frame = this.frameSize as FrameInfo;
    const { top, left, right, bottom } = frame;
    // The sides become mere flags for the template. With `_syncFrameHeight`, a height of 100 and a
    // frame of 5 above and 5 below, the body gets "height:90px".
    return {
      $comp: this,
      id,
      fgid: `${id}-frame`,
      ui,
      uiCls,
      baseCls,
      frameCls: this.frameCls,
      frameBodyCls: layoutTargetCls ?? '',
      hasTabGuard: tabGuard,
      top: !!top,
      left: !!left,
      right: !!right,
      bottom: !!bottom,
      mcStyle: this._syncFrameHeight && height ? `height:${(height as number) - frame.height}px` : '',
      frameElCls: '',
    };
  },

  getFrameTpl(this: Component, table: boolean): any {
    return this.getTpl(table ? 'frameTableTpl' : 'frameTpl');
  },

  initFramingTpl(this: Component, table: boolean): any {
    const tpl = this.getFrameTpl(table);
    // The method doubles as the mark of a template that is set up, so this happens once for each.
    if (!tpl.applyRenderTpl) {
      this.setupFramingTpl(tpl);
    }
    return tpl;
  },

  // The functions find their component as `$comp` in the values instead of holding one, so a
  // template can serve several components.
  setupFramingTpl(tpl: any): void {
    tpl.applyRenderTpl = (out: string[], values: any) => values.$comp.doApplyRenderTpl(out, values);
    tpl.renderTabGuard = (out: string[], values: any, position: string) => {
      if (values.hasTabGuard) {
        values.$comp.layout?.doRenderTabGuard?.(out, values, position);
        if (values.renderData) {
          values.renderData.$skipTabGuards = true;
        }
      }
    };
  },

  /** Draws the frame anew, round the same body. */
  updateFrame(this: Component): void {
    if (Dova.supports.CSS3BorderRadius || !this.frame || !this.rendered) {
      return;
    }
    const { el } = this;
    const frameBody = this.frameBody as DovaElement;
    const fresh = document.createElement('div');
    const info = this.getFrameInfo();
    if (!info) {
      return;
    }
    // Tab guards stand outside the frame and stay where they are, so the new markup must not bring
    // a second pair.
    const data = { ...this.getFrameRenderData(), hasTabGuard: false };
    fresh.innerHTML = this.initFramingTpl(info.table).apply(data);
    // Climbs from the body to the child of `el` that holds it; without side parts in a frame of
    // blocks, that is the body itself.
    let old = frameBody.dom;
    while (old.parentNode !== el.dom) {
      old = old.parentNode;
    }
    // Only the class of the new body is used; the element and whatever was written into it give
    // way to the live one.
    const body = fresh.querySelector('[data-ref="frameBody"]') as HTMLElement;
    frameBody.dom.className = body.className;
    frameBody.synchronize();
    frameBody.dom.style.width = '';
    frameBody.dom.style.height = '';
    const place = document.createComment('');
    // The mark must be set before the body moves: where `old` is the body itself, it would no
    // longer be a child of `el` afterwards.
    el.dom.insertBefore(place, old);
    // Takes the live body out of the old frame, so that destroying the old parts below doesn't
    // take it along.
    body.replaceWith(frameBody.dom);
    // Members are emptied for parts that the new frame lacks as well, so that none points to a
    // destroyed element.
    for (const name of ['frameTable', 'TL', 'TC', 'TR', 'ML', 'MR', 'BL', 'BC', 'BR']) {
      const member = name === 'frameTable' ? name : `frame${name}`;
      (this as any)[member]?.destroy();
      (this as any)[member] = null;
    }
    for (const node of [...fresh.querySelectorAll('[data-ref]')]) {
      const name = node.getAttribute('data-ref') as string;
      if (name !== 'frameBody') {
        (this as any)[name] = get(node);
      }
    }
    place.replaceWith(...fresh.childNodes);
  },
};
