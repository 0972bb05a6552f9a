import type { Component } from '../../component/Component';
import type { Container } from '../../container/Container';
import { define } from '../../core/class/define';
import { isNumber } from '../../core/lang';
import type { ContextEntry } from '../ContextEntry';
import type { SizeModelPair, SizePolicy } from '../types';
import { type AutoEntry, AutoLayout, type AutoLayoutOptions } from './AutoLayout';
import type { ContainerSize } from './ContainerLayout';

/** An item's size for a size of its owner. */
export type AnchorFunction = (ownerSize: number) => number;

export interface AnchorSpec {
  /** What the functions were made from. */
  anchor: string;
  right: AnchorFunction | null;
  bottom: AnchorFunction | null;
}

const sideRe = /^(?:r|right|b|bottom)$/i;

/**
 * Reads one part of an anchor: "75%", "-50" for all but 50 pixels, or a side, which keeps the gap that the configured
 * sizes of item and owner have.
 */
export function parseAnchor(
  part: string | undefined,
  size: number,
  reference: number,
): AnchorFunction | null {
  if (!part || part === 'none') {
    return null;
  }
  if (sideRe.test(part)) {
    const gap = reference - size;
    return (ownerSize) => ownerSize - gap;
  }
  if (part.includes('%')) {
    const share = Number.parseFloat(part.replace('%', '')) / 100;
    return (ownerSize) => Math.floor(ownerSize * share);
  }
  const offset = Number.parseInt(part, 10);
  return Number.isNaN(offset) ? null : (ownerSize) => ownerSize + offset;
}

/** An item with what the layout has read from its `anchor`. */
interface Anchored extends Component {
  readonly items?: unknown;
  anchorSpec?: AnchorSpec;
}

/** What the layout notes of its owner. */
export interface AnchorEntry extends AutoEntry {
  childItems: (ContextEntry & { readonly target: Anchored })[];
  /** Which sizes of items depend on the container's: 1 widths, 2 heights. */
  anchorDimensions: number;
}

/** Stacks the items and sizes them by the container's size. */
export class Anchor extends AutoLayout {
  static {
    define(this, 'Dova.layout.container.Anchor', {
      alias: 'layout.anchor',
      alternateClassName: 'Dova.layout.AnchorLayout',
      type: 'anchor',
      defaultAnchor: '100%',
      manageOverflow: true,
      setsItemSize: true,
    });
  }

  declare owner: Container & {
    /** The size that the items' own sizes were made for. */
    anchorSize?: number | { width?: number; height?: number };
  };
  declare defaultAnchor: string;

  override getItemSizePolicy(item: Anchored, ownerSizeModel?: SizeModelPair): SizePolicy {
    const { right, bottom } = this.getAnchorSpec(item);
    const { width, height } = ownerSizeModel ?? this.owner.getSizeModel();
    const [setsWidth, setsHeight] = [!!right && !width.shrinkWrap, !!bottom && !height.shrinkWrap];
    return {
      readsWidth: setsWidth ? 0 : 1,
      readsHeight: setsHeight ? 0 : 1,
      setsWidth: setsWidth ? 1 : 0,
      setsHeight: setsHeight ? 1 : 0,
    };
  }

  parseAnchor(part: string | undefined, size: number, reference: number): AnchorFunction | null {
    return parseAnchor(part, size, reference);
  }

  override configureItem(item: Anchored): void {
    super.configureItem(item);
    item.anchorSpec = undefined;
  }

  /** What an item's anchor asks for. Read when it is used: defaults of fields come while they are rendered. */
  protected getAnchorSpec(item: Anchored): AnchorSpec {
    const anchor = item.anchor || (item.items && !isNumber(item.width) ? this.defaultAnchor : '');
    if (item.anchorSpec?.anchor !== anchor) {
      const { anchorSize, initialConfig = {} } = this.owner;
      const { width, height } = anchorSize ? asSize(anchorSize) : initialConfig;
      const [right, bottom] = String(anchor).split(' ');
      const own = item.initialConfig;
      item.anchorSpec = {
        anchor,
        right: this.parseAnchor(right, own.width, width),
        bottom: this.parseAnchor(bottom, own.height, height),
      };
    }
    return item.anchorSpec as AnchorSpec;
  }

  override beginLayoutCycle(ownerContext: AnchorEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    let dimensions = 0;
    for (const { target, widthModel, heightModel } of ownerContext.childItems) {
      const { right, bottom } = this.getAnchorSpec(target);
      dimensions |= (right && widthModel?.calculated ? 1 : 0) | (bottom && heightModel?.calculated ? 2 : 0);
      if (dimensions === 3) {
        break;
      }
    }
    ownerContext.anchorDimensions = dimensions;
  }

  override calculateItems(ownerContext: AnchorEntry, size: ContainerSize): boolean {
    const { childItems, anchorDimensions } = ownerContext;
    if (!anchorDimensions) {
      return true;
    }
    for (const item of childItems) {
      const { right, bottom } = this.getAnchorSpec(item.target);
      const margins = item.getMarginInfo();
      if (right && size.gotWidth && item.widthModel.calculated) {
        item.setWidth(this.adjustWidthAnchor(right(size.width) - margins.width, item));
      }
      if (bottom && size.gotHeight && item.heightModel.calculated) {
        item.setHeight(this.adjustHeightAnchor(bottom(size.height) - margins.height, item));
      }
    }
    return (!(anchorDimensions & 1) || !!size.gotWidth) && (!(anchorDimensions & 2) || !!size.gotHeight);
  }

  adjustWidthAnchor(width: number, _item: ContextEntry): number {
    return width;
  }

  adjustHeightAnchor(height: number, _item: ContextEntry): number {
    return height;
  }
}

const asSize = (size: any) => (isNumber(size) ? { width: size, height: undefined } : size);

export interface AnchorLayoutOptions extends AutoLayoutOptions {
  /** For items that say nothing of it: widths and heights as a share ("100% 50%") or less some pixels ("-20"). */
  defaultAnchor: string;
}

declare module '../types' {
  interface Layouts {
    anchor: AnchorLayoutOptions;
  }
}
