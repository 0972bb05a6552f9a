import { define } from '../../core/class/define';
import { isNumber } from '../../core/lang';
import type { ContextEntry } from '../ContextEntry';
import type { SizePolicy } from '../types';
import { AutoLayout, type AutoLayoutOptions } from './AutoLayout';
import type { ContainerSize } from './ContainerLayout';

/** An item's size for a size of its owner. */
export type AnchorFunction = (ownerSize: number) => number;

export interface AnchorSpec {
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

  declare defaultAnchor: string;

  override getItemSizePolicy(item: any, ownerSizeModel?: any): SizePolicy {
    const { right, bottom }: Partial<AnchorSpec> = item.anchorSpec ?? {};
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

  override configureItem(item: any): void {
    super.configureItem(item);
    const { anchorSize, initialConfig = {} } = this.owner;
    if (!item.anchor && item.items && !isNumber(item.width)) {
      item.anchor = this.defaultAnchor;
    }
    if (item.anchor) {
      const { width, height } = anchorSize ? asSize(anchorSize) : initialConfig;
      const [right, bottom] = String(item.anchor).split(' ');
      const own = item.initialConfig;
      item.anchorSpec = {
        right: this.parseAnchor(right, own.width, width),
        bottom: this.parseAnchor(bottom, own.height, height),
      };
    }
  }

  override beginLayoutCycle(ownerContext: ContextEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    let dimensions = 0;
    for (const { target, widthModel, heightModel } of ownerContext.childItems as ContextEntry[]) {
      const { right, bottom } = target.anchorSpec ?? {};
      dimensions |= (right && widthModel?.calculated ? 1 : 0) | (bottom && heightModel?.calculated ? 2 : 0);
      if (dimensions === 3) {
        break;
      }
    }
    ownerContext.anchorDimensions = dimensions;
  }

  override calculateItems(ownerContext: ContextEntry, size: ContainerSize): boolean {
    const { childItems, anchorDimensions } = ownerContext;
    if (!anchorDimensions) {
      return true;
    }
    for (const item of childItems as ContextEntry[]) {
      const { right, bottom } = item.target.anchorSpec ?? {};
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
