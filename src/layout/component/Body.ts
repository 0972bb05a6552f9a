/*
 * Converts between a component's outer size and that of its body element, which differ by the
 * component's frame and padding. The inherited calculate drives it: content sizes are enlarged on
 * the way out, given sizes reduced on the way in. The body's entry is fetched in beginLayout, and
 * the later steps depend on it.
 */
import { define } from '../../core/class/define';
import type { ContextEntry } from '../ContextEntry';
import { AutoComponentLayout } from './Auto';

/** For components whose content lies in a `body` element of their own. */
export class BodyComponentLayout extends AutoComponentLayout {
  static {
    define(this, 'Dova.layout.component.Body', { alias: 'layout.body', type: 'body' });
  }

  override beginLayout(ownerContext: ContextEntry): void {
    super.beginLayout(ownerContext);
    // ComponentLayout reads this entry too: the height of wrapping content waits for the body's
    // width to be in the document.
    ownerContext.bodyContext = ownerContext.getEl('body');
  }

  override beginLayoutCycle(ownerContext: ContextEntry, firstCycle?: boolean): void {
    // Read ahead of the super call, so that they are the models of the cycle before; without one,
    // nothing is released.
    const { lastWidthModel, lastHeightModel } = this;
    super.beginLayoutCycle(ownerContext, firstCycle);
    // A size from when the component's own was given would pass for that of the content.
    if (lastWidthModel?.fixed && ownerContext.widthModel.auto) {
      ownerContext.bodyContext.release('width');
    }
    if (lastHeightModel?.fixed && ownerContext.heightModel.auto) {
      ownerContext.bodyContext.release('height');
    }
  }

  /** What surrounds the body inside the component. */
  private surroundings(ownerContext: ContextEntry): { width: number; height: number } {
    const [frame, padding] = [ownerContext.getFrameInfo(), ownerContext.getPaddingInfo()];
    return { width: frame.width + padding.width, height: frame.height + padding.height };
  }

  override calculateOwnerWidthFromContentWidth(ownerContext: ContextEntry, contentWidth: number): number {
    return contentWidth + this.surroundings(ownerContext).width;
  }

  override calculateOwnerHeightFromContentHeight(ownerContext: ContextEntry, contentHeight: number): number {
    return contentHeight + this.surroundings(ownerContext).height;
  }

  override publishInnerWidth(ownerContext: ContextEntry, width: number): void {
    // With surroundings of 12, an outer width of 200 leaves 188, and one of 8 leaves 0 instead of
    // -4.
    ownerContext.bodyContext.setWidth(Math.max(0, width - this.surroundings(ownerContext).width));
  }

  override publishInnerHeight(ownerContext: ContextEntry, height: number): void {
    ownerContext.bodyContext.setHeight(Math.max(0, height - this.surroundings(ownerContext).height));
  }
}
