import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import type { BoundList } from '../../view/BoundList';
import type { ContextEntry } from '../ContextEntry';
import { measure } from '../measure';
import { AutoComponentLayout } from './AutoComponentLayout';

/** What the layout notes of its owner. */
interface BoundListEntry extends ContextEntry {
  readonly target: BoundList;
  /** Where the list floats in the page. */
  savedXY?: [x: number, y: number];
  toolbarContext?: ContextEntry | null;
  listContext: ContextEntry;
}

/** Sizes the list of a picker: the part that scrolls, and a paging tool bar below it. */
export class BoundListLayout extends AutoComponentLayout {
  static {
    define(this, 'Dova.layout.component.BoundList', { alias: 'layout.boundlist', type: 'component' });
  }

  declare owner: BoundList;
  /** Where the list was scrolled to when the run began. */
  declare scrollPos?: { left: number; top: number } | null;

  override getLayoutItems(): Component[] {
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

  override beginLayout(ownerContext: BoundListEntry): void {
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
    ownerContext.listContext = ownerContext.getEl('listWrap')!;
  }

  override measureContentWidth({ listContext }: BoundListEntry): number {
    return measure(listContext.el, 'width');
  }

  override measureContentHeight({ listContext }: BoundListEntry): number {
    return measure(listContext.el, 'height');
  }

  override calculateOwnerHeightFromContentHeight(
    ownerContext: BoundListEntry,
    contentHeight: number,
  ): number {
    return (
      super.calculateOwnerHeightFromContentHeight(ownerContext, contentHeight) +
      this.getToolbarHeight(ownerContext)
    );
  }

  override publishInnerHeight(ownerContext: BoundListEntry, height: number): void {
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
  private getToolbarHeight({ toolbarContext }: BoundListEntry): number {
    return toolbarContext ? (toolbarContext.getProp('height') ?? Number.NaN) : 0;
  }

  override finishedLayout(ownerContext: BoundListEntry): void {
    super.finishedLayout(ownerContext);
    this.restore(ownerContext);
  }

  override abandonLayout(ownerContext: BoundListEntry): void {
    super.abandonLayout(ownerContext);
    this.restore(ownerContext);
  }

  /** Puts the list back where it was, as far as it was scrolled. */
  private restore({ savedXY, target }: BoundListEntry): void {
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
