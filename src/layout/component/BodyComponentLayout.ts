import { define } from '../../core/class/define';
import type { ContextEntry } from '../ContextEntry';
import { AutoComponentLayout } from './AutoComponentLayout';

/** For components whose content lies in a `body` element of their own. */
export class BodyComponentLayout extends AutoComponentLayout {
  static {
    define(this, 'Dova.layout.component.Body', { alias: 'layout.body', type: 'body' });
  }

  override beginLayout(ownerContext: ContextEntry): void {
    super.beginLayout(ownerContext);
    ownerContext.bodyContext = ownerContext.getEl('body')!;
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
    // In a width that the document has found, the body fills it by itself.
    const isWritten = !ownerContext.widthModel.natural;
    ownerContext.bodyContext!.setWidth(Math.max(0, width - this.surroundings(ownerContext).width), isWritten);
  }

  override publishInnerHeight(ownerContext: ContextEntry, height: number): void {
    ownerContext.bodyContext!.setHeight(Math.max(0, height - this.surroundings(ownerContext).height));
  }
}
