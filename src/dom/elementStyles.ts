import { isFunction, isString } from '../core/lang';
import type { Animated } from '../fx/Animate';
import type { DovaElement } from './DovaElement';
import { type NodeRecord, recordOf } from './nodeRecords';

export type ElementStyles = typeof elementStyles;

export interface StyleHook {
  /** The name on a node's style object. */
  name: string;
  get?: (node: any, element: any, inline: boolean, style: any) => any;
  set?: (node: any, value: any, element: any) => void;
}

type Styles = Record<string, any>;

const normalized: Record<string, string> = Object.create(null);

/** A style property's name as style objects have it. */
export function normalize(name: string): string {
  normalized[name] ??=
    name === 'float'
      ? 'cssFloat'
      : name.replace(/^-ms-/, 'ms-').replace(/-([a-z])/gi, (_match, letter: string) => letter.toUpperCase());
  return normalized[name];
}

/** A number with "px"; texts as they are. */
export const addUnits = (value: any, units = 'px'): string =>
  value === '' || value == null || value === 'auto'
    ? (value ?? '')
    : isString(value)
      ? value
      : `${value}${units}`;

/** Four sides from a number or from a text as in style sheets. */
export function parseBox(value: any): { top: number; right: number; bottom: number; left: number } {
  if (value && typeof value === 'object') {
    const { top = 0, right = 0, bottom = 0, left = 0 } = value;
    return { top, right, bottom, left };
  }
  const parts = String(value ?? 0)
    .trim()
    .split(/\s+/)
    .map((part) => Number.parseFloat(part) || 0);
  const [top = 0, right = top, bottom = top, left = right] = parts;
  return { top, right, bottom, left };
}

/** Sides as a text for a style. */
export function unitizeBox(value: any): string {
  if (isString(value) && /[a-z%]/i.test(value)) {
    return value
      .trim()
      .split(/\s+/)
      .map((part) => (/^-?[\d.]+$/.test(part) ? `${part}px` : part))
      .join(' ');
  }
  const { top, right, bottom, left } = parseBox(value);
  return `${top}px ${right}px ${bottom}px ${left}px`;
}

/** The styles that a CSS text lists. */
export function parseStyles(text: string | null | undefined): Styles {
  const styles: Styles = {};
  // A semicolon within quotes or parentheses, as in a data address, ends nothing.
  for (const [, name, value] of (text ?? '').matchAll(
    /([\w-]+)\s*:\s*((?:"[^"]*"|'[^']*'|\([^)]*\)|[^;"'(])+)/g,
  )) {
    styles[name as string] = (value as string).trim();
  }
  return styles;
}

const sideNames = { t: 'top', r: 'right', b: 'bottom', l: 'left' } as const;
type Side = keyof typeof sideNames;

/** The sum of a property over sides named by letters. */
function sumSides(element: DovaElement, sides: string, propertyOf: (side: string) => string): number {
  const names = [...sides].map((letter) => propertyOf(sideNames[letter as Side]));
  const values = element.getStyle(names) as Styles;
  return names.reduce((sum, name) => sum + (Number.parseFloat(values[name]) || 0), 0);
}

const styleHooks: Record<string, StyleHook> = Object.create(null);

/** How an element reads and writes a property. Those of a theme, such as "--w-row-height", have no name on style objects. */
function hookFor({ styleHooks: hooks }: DovaElement, name: string): StyleHook {
  hooks[name] ??= name.startsWith('--')
    ? {
        name,
        get: (_node, _element, _inline, style) => style.getPropertyValue(name),
        set: (node, value) => node.style.setProperty(name, value),
      }
    : { name: normalize(name) };
  return hooks[name];
}

/** Hooks for an element whose text runs upwards or downwards: its sides stand for others. */
function rotatedHooks(turned: Record<string, string>): Record<string, StyleHook> {
  const hooks: Record<string, StyleHook> = Object.create(styleHooks);
  hooks.width = { name: 'height' };
  hooks.height = { name: 'width' };
  for (const property of ['margin', 'padding', 'border']) {
    for (const [side, other] of Object.entries(turned)) {
      const suffix = property === 'border' ? '-width' : '';
      const name = normalize(`${property}-${other}${suffix}`);
      hooks[`${property}-${side}${suffix}`] = { name };
      hooks[normalize(`${property}-${side}${suffix}`)] = { name };
    }
  }
  return hooks;
}

/** Reading and writing styles. */
export const elementStyles = {
  styleHooks,
  verticalStyleHooks90: rotatedHooks({ top: 'left', right: 'top', bottom: 'right', left: 'bottom' }),
  verticalStyleHooks270: rotatedHooks({ top: 'right', right: 'bottom', bottom: 'left', left: 'top' }),

  /** One value, or with a list of names a record of them; all from one look at the computed style. */
  getStyle(this: DovaElement, names: string | readonly string[], inline = false): any {
    const { dom } = this;
    const single = isString(names);
    if (!dom?.style) {
      return single ? '' : {};
    }
    const style = inline ? dom.style : getComputedStyle(dom);
    const read = (name: string) => {
      const hook = hookFor(this, name);
      return hook.get ? hook.get(dom, this, inline, style) : style[hook.name];
    };
    if (single) {
      return read(names as string);
    }
    const values: Styles = {};
    for (const name of names) {
      values[name] = read(name);
    }
    return values;
  },

  setStyle(this: DovaElement, names: string | Styles, value?: any): DovaElement {
    const { dom } = this;
    if (!dom?.style) {
      return this;
    }
    const styles = isString(names) ? { [names]: value } : names;
    for (const name of Object.keys(styles)) {
      const hook = hookFor(this, name);
      const given = styles[name] ?? '';
      if (hook.set) {
        hook.set(dom, given, this);
      } else {
        dom.style[hook.name] = given;
      }
    }
    return this;
  },

  isStyle(this: DovaElement, name: string, value: unknown): boolean {
    return this.getStyle(name) === value;
  },

  applyStyles(
    this: DovaElement,
    given: string | Styles | (() => string | Styles) | null | undefined,
  ): DovaElement {
    const styles = isFunction(given) ? given.call(this) : given;
    return styles ? this.setStyle(isString(styles) ? parseStyles(styles) : styles) : this;
  },

  getBorderWidth(this: DovaElement, sides: string): number {
    return sumSides(this, sides, (side) => `border-${side}-width`);
  },

  getPadding(this: DovaElement, sides: string): number {
    return sumSides(this, sides, (side) => `padding-${side}`);
  },

  /** The sum of the sides' margins; without sides a record of all four. */
  getMargin(this: DovaElement, sides?: string): any {
    if (sides) {
      return sumSides(this, sides, (side) => `margin-${side}`);
    }
    const values = this.getStyle(['margin-top', 'margin-right', 'margin-bottom', 'margin-left']);
    const read = (side: string) => Number.parseFloat(values[`margin-${side}`]) || 0;
    return { top: read('top'), right: read('right'), bottom: read('bottom'), left: read('left') };
  },

  /** Border and padding of each end. */
  getBorderPadding(this: DovaElement): { beforeX: number; afterX: number; beforeY: number; afterY: number } {
    const edge = (side: string) => this.getBorderWidth(side) + this.getPadding(side);
    return { beforeX: edge('l'), afterX: edge('r'), beforeY: edge('t'), afterY: edge('b') };
  },

  setOpacity(this: DovaElement, opacity: number | string | null, animate?: Animated): DovaElement {
    if (!this.dom) {
      return this;
    }
    if (animate) {
      const options = typeof animate === 'object' ? animate : { duration: 350, easing: 'ease-in' };
      return this.animate({ ...options, to: { opacity } });
    }
    return this.setStyle('opacity', opacity);
  },

  clearOpacity(this: DovaElement): DovaElement {
    return this.setOpacity('');
  },

  /** Hides what overflows, until `unclip`. */
  clip(this: DovaElement): DovaElement {
    const record = recordOf(this.dom);
    if (!record.isClipped) {
      record.isClipped = true;
      record.originalClip = this.getStyle(
        ['overflow', 'overflowX', 'overflowY'],
        true,
      ) as NodeRecord['originalClip'];
      this.setStyle({ overflow: 'hidden', overflowX: 'hidden', overflowY: 'hidden' });
    }
    return this;
  },

  unclip(this: DovaElement): DovaElement {
    const record = recordOf(this.dom);
    if (record.isClipped) {
      record.isClipped = false;
      const { overflow = '', overflowX = '', overflowY = '' } = record.originalClip ?? {};
      this.setStyle({ overflow });
      if (overflowX || overflowY) {
        this.setStyle({ overflowX, overflowY });
      }
    }
    return this;
  },

  /** Turns width and height round for a text that runs upwards (270) or downwards (90). */
  setVertical(this: DovaElement, angle: 90 | 270, cls?: string): void {
    const { prototype } = this.self;
    Object.assign(this, {
      vertical: true,
      verticalCls: cls,
      getWidth: prototype.getHeight,
      getHeight: prototype.getWidth,
      styleHooks: angle === 270 ? prototype.verticalStyleHooks270 : prototype.verticalStyleHooks90,
    });
    this.addCls(cls);
  },

  setHorizontal(this: DovaElement): void {
    this.removeCls(this.verticalCls);
    for (const name of ['vertical', 'verticalCls', 'getWidth', 'getHeight', 'styleHooks']) {
      delete (this as any)[name];
    }
  },
};
