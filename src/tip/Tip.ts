import { define } from '../core/class/define';
import type { DovaElement } from '../dom/DovaElement';
import { getDoc } from '../dom/lookups';
import { type AlignedRegion, type AnchorSide, Point, type Region } from '../dom/Region';
import { Panel, type PanelOptions } from '../panel/Panel';

export interface TipOptions extends PanelOptions {
  /** Keeps the tip at least 5 pixels inside what can be seen of the page. */
  constrainPosition: boolean;
}

export interface Tip extends Omit<TipOptions, keyof PanelOptions> {}

/** Pixels between a tip and the edge of the page. */
const pageMargin = 5;

/** A small panel above the page that says something about what it stands beside. */
export class Tip extends Panel {
  static {
    define(this, 'Dova.tip.Tip', {
      alternateClassName: 'Dova.Tip',
      wtype: 'tip',
      config: { minWidth: 40, maxWidth: 500 },
      baseCls: 'w-tip',
      floating: true,
      hidden: true,
      autoRender: true,
      constrainPosition: true,
      // A title may be longer than the text.
      shrinkWrapDock: 2,
      // The style sheet draws it.
      shadow: false,
      activatable: false,
      focusOnToFront: false,
      maskOnDisable: false,
      alwaysFramed: true,
      frameHeader: false,
      closeAction: 'hide',
      simpleDrag: true,
      // People drag the tip itself.
      ghost: null,
    });
  }

  /** The arrow, in tips that have one. */
  declare anchorEl?: DovaElement;
  declare private anchorCls?: string;
  /** Whether the place of the tip was given, so that nothing else decides about it. */
  declare protected isPlaced?: boolean;

  constructor(options?: Partial<TipOptions>) {
    super(options);
  }

  override initComponent(): void {
    this.constrain ||= this.constrainPosition;
    super.initComponent();
  }

  /** A tip stays in the page, not in the component that it floats for. */
  override initFloatConstrain(): void {}

  /** The region that the tip has to stay in. */
  protected getInside(): Region | null {
    return this.constrainPosition
      ? getDoc().getViewRegion().adjust(pageMargin, -pageMargin, -pageMargin, pageMargin)
      : null;
  }

  /** Shows the tip with its top left corner at a point of the page. */
  override showAt(x: any, y?: any): this {
    const [left, top] = Array.isArray(x) ? x : [x, y];
    this.isPlaced = true;
    try {
      super.showAt(left, top);
    } finally {
      this.isPlaced = false;
    }
    if (this.isVisible()) {
      const align = this.convertPositionSpec('tl-tl');
      const target = new Point(left, top);
      this.doAlignment(this.getRegion().alignTo({ align, target, overlap: true, inside: this.getInside() }));
    }
    return this;
  }

  /** Moves the tip, and its arrow to where the region has it. */
  doAlignment(region: AlignedRegion): void {
    const { anchorEl } = this;
    const { anchor } = region;
    // Letters are sharp on whole pixels only.
    const [x, y] = [Math.round(region.x), Math.round(region.y)];
    this.setPagePosition(x, y);
    if (!anchorEl) {
      return;
    }
    this.showAnchor(anchor?.position);
    if (anchor) {
      const isAtSide = anchor.align % 2 === 1;
      anchorEl.setStyle({
        left: isAtSide ? '' : `${anchor.x - x}px`,
        top: isAtSide ? `${anchor.y - y}px` : '',
      });
    }
  }

  /** Shows the arrow on a side of the tip, or hides it. */
  protected showAnchor(side?: AnchorSide): void {
    const { anchorEl, anchorCls } = this;
    this.anchorCls = side && `w-tip-anchor-${side}`;
    anchorEl?.replaceCls(anchorCls, this.anchorCls);
    anchorEl?.setDisplayed(!!side);
  }
}

declare module '../component/widgets' {
  interface Widgets {
    tip: { type: Tip; options: TipOptions };
  }
}
