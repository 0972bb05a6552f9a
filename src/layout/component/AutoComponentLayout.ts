/*
 * Works out a component's outer size from its measured content, or hands a known outer size
 * inwards, width before height. Each pass of calculate measures, publishes what it found on the
 * entry and leaves done false while a value is missing. A size that meets a min or max limit moves
 * the entry to a constrained size model, and a limited width can make the measured height stale.
 * For components with items, a met height limit waits in heightLimit until settle applies it.
 */
import { define } from '../../core/class/define';
import type { ContextEntry } from '../ContextEntry';
import { SizeModel } from '../SizeModel';
import { ComponentLayout } from './ComponentLayout';

/** Lets a component be as large as its content, where nobody says otherwise. */
export class AutoComponentLayout extends ComponentLayout {
  static {
    define(this, 'Dova.layout.component.Auto', {
      alias: 'layout.autocomponent',
      type: 'autocomponent',
      setWidthInDom: false,
      setHeightInDom: false,
      waitForOuterWidthInDom: false,
      waitForOuterHeightInDom: false,
    });
  }

  /** Whether the size counts only once it is in the document. */
  declare waitForOuterWidthInDom: boolean;
  declare waitForOuterHeightInDom: boolean;

  /** Sizes inner elements by the component's own; subclasses define it. */
  publishInnerWidth?(ownerContext: ContextEntry, width: number): void;
  publishInnerHeight?(ownerContext: ContextEntry, height: number): void;

  override calculate(ownerContext: ContextEntry): void {
    const measured = this.measureAutoDimensions(ownerContext);
    // Kept from before publishing, since publishOwnerWidth may put another model on the entry; the
    // comparison below recognises a met limit by this copy.
    const { widthModel, heightModel } = ownerContext;
    if (measured.gotWidth) {
      if (widthModel.shrinkWrap) {
        this.publishOwnerWidth(ownerContext, measured.contentWidth);
        if (ownerContext.widthModel !== widthModel && this.mustMeasureAgain(ownerContext, widthModel)) {
          this.done = false;
          return;
        }
      } else {
        // The model is natural here, so measured.width is already the outer width, found by the
        // document.
        this.publishInnerWidth?.(ownerContext, measured.width);
      }
    } else if (!widthModel.auto && this.publishInnerWidth) {
      const width = this.waitForOuterWidthInDom
        ? ownerContext.getDomProp('width')
        : ownerContext.getProp('width');
      if (width === undefined) {
        this.done = false;
      } else {
        this.publishInnerWidth(ownerContext, width);
      }
    }
    if (measured.gotHeight) {
      if (heightModel.shrinkWrap) {
        this.publishOwnerHeight(ownerContext, measured.contentHeight);
      } else {
        this.publishInnerHeight?.(ownerContext, measured.height);
      }
    } else if (!heightModel.auto && this.publishInnerHeight) {
      const height = this.waitForOuterHeightInDom
        ? ownerContext.getDomProp('height')
        : ownerContext.getProp('height');
      if (height === undefined) {
        this.done = false;
      } else {
        this.publishInnerHeight(ownerContext, height);
      }
    }
    // Covers the sizes that content or document decide; a given size that is missing has cleared
    // done above.
    if (!measured.gotAll) {
      this.done = false;
    }
  }

  /** Whether the height, which was measured in another width than the limits leave, says nothing any more. */
  private mustMeasureAgain(ownerContext: ContextEntry, formerModel: SizeModel): boolean {
    if (isAdjustable(ownerContext, formerModel)) {
      // The cycle goes on.
      if (!ownerContext.heightModel.shrinkWrap) {
        // The height doesn't come from the content, so the same pass can go on to it.
        return false;
      }
      // While the old value stays in props, raw content isn't measured again. Once it is gone, the
      // next pass waits for the limited width to be in the document, unless the owner has noWrap,
      // and measures there.
      delete ownerContext.props.contentHeight;
      ownerContext.context.queueLayout(this);
    }
    // If nothing was queued, publishOwnerWidth has already invalidated the entry, and this pass
    // must not publish its height.
    return true;
  }

  calculateOwnerWidthFromContentWidth(ownerContext: ContextEntry, contentWidth: number): number {
    return contentWidth + ownerContext.getFrameInfo().width;
  }

  calculateOwnerHeightFromContentHeight(ownerContext: ContextEntry, contentHeight: number): number {
    return contentHeight + ownerContext.getFrameInfo().height;
  }

  publishOwnerWidth(ownerContext: ContextEntry, contentWidth: number): void {
    const { owner } = this;
    const width = this.calculateOwnerWidthFromContentWidth(ownerContext, contentWidth);
    // NaN has to leave before the limits are compared: it equals nothing, itself included, so it
    // would pass for a met limit and select constrainedMin.
    if (Number.isNaN(width)) {
      this.done = false;
      return;
    }
    const limited = limit(width, owner.minWidth, owner.maxWidth);
    if (limited === width) {
      ownerContext.setWidth(width, this.setWidthInDom);
      return;
    }
    // A content width of 480 with a frame of 20 makes 500: a maxWidth of 400 gives 400 and
    // constrainedMax, a minWidth of 600 gives 600 and constrainedMin.
    const widthModel = limited < width ? SizeModel.constrainedMax : SizeModel.constrainedMin;
    if (isAdjustable(ownerContext, ownerContext.widthModel)) {
      ownerContext.widthModel = widthModel;
    } else {
      ownerContext.invalidate({ widthModel });
    }
    // Written whatever setWidthInDom says, since the content by itself would lead to another
    // width.
    ownerContext.setWidth(limited, true);
  }

  publishOwnerHeight(ownerContext: ContextEntry, contentHeight: number): void {
    const { owner } = this;
    const height = this.calculateOwnerHeightFromContentHeight(ownerContext, contentHeight);
    // BoundListLayout, for one, yields NaN until its tool bar has a height.
    if (Number.isNaN(height)) {
      this.done = false;
      return;
    }
    const limited = limit(height, owner.minHeight, owner.maxHeight);
    // Cleared on each publishing, so that a limit met by an earlier height can't reach settle.
    ownerContext.heightLimit = undefined;
    if (limited === height) {
      ownerContext.setHeight(height, this.setHeightInDom);
      return;
    }
    const heightModel = limited < height ? SizeModel.constrainedMax : SizeModel.constrainedMin;
    if (!ownerContext.hasRawContent) {
      // Items may still grow or shrink, so this isn't written yet.
      ownerContext.heightLimit = heightModel;
      ownerContext.setHeight(limited, false);
      return;
    }
    if (isAdjustable(ownerContext, ownerContext.heightModel)) {
      ownerContext.heightModel = heightModel;
    } else {
      ownerContext.invalidate({ heightModel });
    }
    ownerContext.setHeight(limited, true);
  }

  /** Tells a container layout the limit that its owner's height has met. */
  override settle(ownerContext: ContextEntry): boolean {
    const { heightLimit, heightModel, props } = ownerContext;
    ownerContext.heightLimit = undefined;
    if (super.settle(ownerContext)) {
      return true;
    }
    if (!heightLimit || !heightModel.shrinkWrap) {
      return false;
    }
    // Already limited by publishOwnerHeight, but not written to the element until now.
    const { height } = props;
    ownerContext.invalidate({ heightModel: heightLimit });
    ownerContext.setHeight(height, true);
    return true;
  }
}

/** Whether a limit may take a size's place within the cycle. Items have been arranged for the size that they asked for. */
const isAdjustable = ({ layouts }: ContextEntry, model: SizeModel) =>
  !!model.calculatedFromShrinkWrap && layouts.length === 1;

/**
 * The minimum wins over a smaller maximum: 120 with min 150 and max 100 becomes 100, then 150.
 * Without a minimum the result is at least 0.
 */
const limit = (value: number, min?: number | null, max?: number | null) =>
  Math.max(Math.min(value, max ?? value), min ?? 0);
