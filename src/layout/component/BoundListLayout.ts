import { define } from '../../core/class/define';
import type { ContextEntry } from '../ContextEntry';
import { measure } from '../measure';
import { AutoComponentLayout } from './AutoComponentLayout';

/** Sizes the list of a picker: the part that scrolls, and a paging tool bar below it. */
export class BoundListLayout extends AutoComponentLayout {
  static {
    define(this, 'Dova.layout.component.BoundList', { alias: 'layout.boundlist', type: 'component' });
  }

  /** Where the list was scrolled to when the run began. */
  declare scrollPos?: { left: number; top: number } | null;

  override getLayoutItems(): any[] {
    const { pagingToolbar } = this.owner;
    return pagingToolbar ? [pagingToolbar] : [];
  }

  /** The tool bar is rendered along with the list, and stays where that has put it. */
  override isValidParent(): boolean {
    return true;
  }

  override finishRender(): void {
    this.finishRenderItems(this.getRenderTarget(), this.getLayoutItems());
  }

  override beginLayout(ownerContext: ContextEntry): void {
    const { owner } = this;
    const { scrollLeft, scrollTop } = owner.listWrap.dom;
    this.scrollPos = { left: scrollLeft, top: scrollTop };
    super.beginLayout(ownerContext);
    if (owner.floating) {
      // At the edge of the window it would be measured too narrow.
      ownerContext.savedXY = owner.el.getXY();
      owner.el.setXY([0, -9999]);
    }
    ownerContext.toolbarContext = owner.pagingToolbar && ownerContext.context.getCmp(owner.pagingToolbar);
    ownerContext.listContext = ownerContext.getEl('listWrap');
  }

  override measureContentWidth({ listContext }: ContextEntry): number {
    return measure(listContext.el, 'width');
  }

  override measureContentHeight({ listContext }: ContextEntry): number {
    return measure(listContext.el, 'height');
  }

  override calculateOwnerHeightFromContentHeight(ownerContext: ContextEntry, contentHeight: number): number {
    return (
      super.calculateOwnerHeightFromContentHeight(ownerContext, contentHeight) +
      this.getToolbarHeight(ownerContext)
    );
  }

  override publishInnerHeight(ownerContext: ContextEntry, height: number): void {
    const toolbarHeight = this.getToolbarHeight(ownerContext);
    if (Number.isNaN(toolbarHeight)) {
      this.done = false;
    } else {
      ownerContext.listContext.setHeight(
        Math.max(0, height - ownerContext.getFrameInfo().height - toolbarHeight),
      );
    }
  }

  /** NaN as long as the tool bar hasn't been laid out. */
  private getToolbarHeight({ toolbarContext }: ContextEntry): number {
    return toolbarContext ? (toolbarContext.getProp('height') ?? Number.NaN) : 0;
  }

  override finishedLayout(ownerContext: ContextEntry): void {
    super.finishedLayout(ownerContext);
    this.restore(ownerContext);
  }

  override abandonLayout(ownerContext: ContextEntry): void {
    super.abandonLayout(ownerContext);
    this.restore(ownerContext);
  }

  /** Puts the list back where it was, as far as it was scrolled. */
  private restore({ savedXY, target }: ContextEntry): void {
    const { scrollPos } = this;
    this.scrollPos = null;
    if (savedXY) {
      target.el.setXY(savedXY);
    }
    if (scrollPos) {
      Object.assign(target.listWrap.dom, { scrollLeft: scrollPos.left, scrollTop: scrollPos.top });
    }
  }
}
