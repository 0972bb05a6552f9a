import { registerName } from '../core/registry';
import { type ElementLike, getDom } from './lookups';

const fontStyles = [
  'fontSize',
  'fontStyle',
  'fontWeight',
  'fontFamily',
  'lineHeight',
  'textTransform',
  'letterSpacing',
  'wordSpacing',
  'fontVariant',
] as const;

let shared: HTMLElement | undefined;

/** Measures texts as they would look in an element. */
export class TextMetrics {
  private readonly probe: HTMLElement;

  constructor(target: ElementLike, width?: number) {
    this.probe = makeProbe();
    this.bind(target, width);
  }

  /** The size of markup in an element's font; with a width it wraps. */
  static measure(target: ElementLike, markup: string, width?: number): { width: number; height: number } {
    shared ??= makeProbe();
    return measureWith(shared, target, markup, width);
  }

  private bind(target: ElementLike, width?: number): void {
    prepare(this.probe, getDom(target), width);
  }

  getSize(markup: string): { width: number; height: number } {
    this.probe.innerHTML = markup;
    return sizeOf(this.probe);
  }

  getWidth(markup: string): number {
    return this.getSize(markup).width;
  }

  getHeight(markup: string): number {
    return this.getSize(markup).height;
  }

  destroy(): void {
    this.probe.remove();
  }
}

function makeProbe(): HTMLElement {
  const probe = document.createElement('div');
  probe.setAttribute('role', 'presentation');
  probe.setAttribute('aria-hidden', 'true');
  probe.style.cssText = 'position:absolute;inset-inline-start:-10000px;top:-10000px;visibility:hidden';
  document.body.append(probe);
  return probe;
}

function prepare(probe: HTMLElement, node: Element, width?: number): void {
  const style = getComputedStyle(node);
  for (const name of fontStyles) {
    probe.style[name] = style[name];
  }
  probe.style.width = width ? `${width}px` : 'auto';
  probe.style.whiteSpace = width ? 'normal' : 'nowrap';
}

// Rounded up, since a text that lacks a fraction of a pixel wraps.
const sizeOf = (probe: HTMLElement) => {
  const { width, height } = probe.getBoundingClientRect();
  return { width: Math.ceil(width), height: Math.ceil(height) };
};

function measureWith(probe: HTMLElement, target: ElementLike, markup: string, width?: number) {
  prepare(probe, getDom(target), width);
  probe.innerHTML = markup;
  const size = sizeOf(probe);
  probe.innerHTML = '';
  return size;
}

registerName('Dova.util.TextMetrics', TextMetrics);
