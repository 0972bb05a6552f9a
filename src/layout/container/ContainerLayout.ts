import type { Component } from '../../component/Component';
import { ElementContainer } from '../../component/ElementContainer';
import type { Container } from '../../container/Container';
import { define } from '../../core/class/define';
import { XTemplate } from '../../core/text/XTemplate';
import { DomHelper } from '../../dom/DomHelper';
import type { DovaElement } from '../../dom/DovaElement';
import { getScrollbarSize } from '../../dom/pageSize';
import type { ContextEntry } from '../ContextEntry';
import { Layout } from '../Layout';
import { measure } from '../measure';

/** The room that a container offers its items. */
export interface ContainerSize {
  width: number;
  height: number;
  /** How many dimensions don't follow from the items. */
  needed: number;
  got: number;
  gotAll: boolean;
  gotWidth?: boolean;
  gotHeight?: boolean;
}

/** What every container layout notes of its owner. */
export interface ContainerEntry extends ContextEntry {
  readonly target: Container;
  /** The element that the items lie in, and the one whose padding surrounds them. */
  targetContext: ContextEntry;
  paddingContext: ContextEntry;
  /** What scroll bars take of the room. */
  overflowAdjust: { width: number; height: number };
}

/** An item with what it had before its layout set that for the time being. */
interface LayoutItem extends Component {
  ownMembers?: Record<string, any>;
}

/** What scroll bars take where there are none. */
export const noBars = { width: 0, height: 0 };

export interface ContainerLayout extends ElementContainer {}

/** Renders a container's items and sizes them. */
export class ContainerLayout extends Layout {
  static {
    define(this, 'Dova.layout.container.Container', {
      alias: 'layout.container',
      alternateClassName: 'Dova.layout.ContainerLayout',
      mixins: { elementCt: ElementContainer },
      type: 'container',
      animatePolicy: null,
      activeItemCount: 0,
      renderTpl: new XTemplate({
        fn(this: any, out: string[], values: any) {
          this.renderBody(out, values);
        },
      }),
      usesContainerWidth: true,
      usesContainerHeight: true,
      usesWidth: true,
      usesHeight: true,
    });
  }

  declare owner: Container;
  declare activeItemCount: number;
  declare usesContainerWidth: boolean;
  declare usesContainerHeight: boolean;
  /** Set when the items go into an element of the layout's own. */
  declare createsInnerCt?: boolean;
  /** Whether the document leaves out what is in the container when it looks for its width. */
  declare private isContained?: boolean;
  declare private isBarHeld?: boolean;

  /** Starts anew when scroll bars have come or gone that matter to the layout. Answers whether it did. */
  calculateOverflow?(ownerContext: ContainerEntry): boolean;

  beginCollapse(_panel?: Component): void {}
  beginExpand(_panel?: Component): void {}

  // ---- Rendering

  /** Lets a template call what its layout writes. Classes share their templates, so the layout is the one at work. */
  setupRenderTpl(tpl: any): void {
    tpl.renderBody = (out: string[], values: any) => values.$layout.doRenderBody(out, values);
    tpl.renderItems = (out: string[], values: any) => values.$layout.doRenderItems(out, values);
    tpl.renderContainer = (out: string[], values: any) => values.$comp.layout.doRenderContainer(out);
    tpl.renderTabGuard = (out: string[], values: any, position: 'before' | 'after') =>
      values.$comp.layout.doRenderTabGuard(out, values, position);
  }

  doRenderContainer(out: string[]): void {
    this.getRenderTpl().applyOut(this.getRenderData(), out);
  }

  doRenderBody(out: string[], values: any): void {
    this.doRenderItems(out, values);
    if (!values.$skipContent) {
      this.owner.doRenderContent(out, values);
    }
  }

  doRenderItems(out: string[], _values: any): void {
    DomHelper.generateMarkup(this.getRenderTree() ?? [], out);
  }

  doRenderTabGuard(out: string[], values: any, position: 'before' | 'after'): void {
    const { owner } = this;
    if (!values.$skipTabGuards && owner.tabGuard) {
      const tabGuardEl = owner.tabGuardElements[position];
      owner.addChildEl(tabGuardEl);
      owner.getTpl('tabGuardTpl').applyOut({ id: owner.id, tabGuard: position, tabGuardEl }, out);
    }
  }

  getRenderTpl(): any {
    const tpl = XTemplate.getTpl(this, 'renderTpl') as any;
    if (!tpl.renderBody) {
      this.setupRenderTpl(tpl);
    }
    return tpl;
  }

  getRenderData(): Record<string, any> {
    const { owner } = this;
    return { $comp: owner, $layout: this, ownerId: owner.id };
  }

  /** Descriptions of the items' elements. Making them may add more items. */
  getRenderTree(): any[] | undefined {
    const { items } = this.owner;
    const cache = {};
    let generation: number;
    let tree: any[] | undefined;
    do {
      generation = items.generation;
      tree = this.getItemsRenderTree(this.getLayoutItems(), cache);
    } while (items.generation !== generation);
    return tree;
  }

  override renderChildren(): void {
    const { items } = this.owner;
    let generation: number;
    do {
      generation = items.generation;
      this.renderItems(this.getPlacedItems(), this.getRenderTarget());
    } while (items.generation !== generation);
  }

  override finishRender(): void {
    this.cacheElements();
    this.finishRenderItems(this.getRenderTarget(), this.getLayoutItems());
  }

  cacheElements(): void {
    this.attachChildEls(this.owner.el, this.owner);
  }

  override configureItem(item: Component): void {
    super.configureItem(item);
    item.addCls(this.getItemClasses(item));
  }

  // ---- Elements

  override getTarget(): DovaElement {
    return this.owner.getTargetEl();
  }

  override getRenderTarget(): DovaElement {
    return this.owner.getTargetEl();
  }

  getElementTarget(): DovaElement {
    return this.getRenderTarget();
  }

  /** Where the container's own content goes. */
  getContentTarget(): DovaElement {
    return this.owner.getDefaultContentTarget();
  }

  override getPositionOffset(position: number): number {
    return this.createsInnerCt ? position : position + (this.owner.itemNodeOffset ?? 0);
  }

  // ---- Items

  override getLayoutItems(): Component[] {
    return this.owner.items?.items ?? [];
  }

  /** The items whose elements have a place among those of the layout. Not all of them are laid out in each run. */
  getPlacedItems(): Component[] {
    return this.getLayoutItems();
  }

  private getItemsInPlace(test: (item: Component) => boolean): Component[] {
    const target = this.getRenderTarget();
    const placed = this.getPlacedItems();
    const items = this.getLayoutItems();
    let position = 0;
    return placed.filter((item) => {
      const isInPlace =
        item.rendered && this.isValidParent(item, target, item.ignoreDomPosition ? undefined : position);
      position += item.ignoreDomPosition ? 0 : 1;
      return isInPlace && test(item) && (items === placed || items.includes(item));
    });
  }

  getVisibleItems(): Component[] {
    return this.getItemsInPlace((item) => !item.hidden && !item.floated);
  }

  getRenderedItems(): Component[] {
    return this.getItemsInPlace(() => true);
  }

  moveItemBefore(item: Component, before?: Component): void {
    const { owner } = this;
    if (item !== before) {
      const { items } = owner;
      const from = items.indexOf(item);
      const to = before ? items.indexOf(before) : items.length;
      owner.insert(from >= 0 && from < to ? to - 1 : to, item);
    }
  }

  getMoveAfterIndex(item: Component): number {
    return this.owner.items.indexOf(item) + 1;
  }

  override onAdd(item: Component, index?: number): void {
    if (!item.liquidLayout) {
      this.activeItemCount++;
    }
    super.onAdd(item, index);
    if (item.rendered) {
      // An item that comes back may stand in its place already, where nothing else configures it.
      item.addCls(this.getItemClasses(item));
    }
  }

  override onRemove(item: LayoutItem, destroying?: boolean): void {
    if (!item.liquidLayout) {
      this.activeItemCount--;
    }
    const own = destroying ? {} : item.ownMembers;
    for (const name in own) {
      if (own[name] === undefined) {
        delete (item as Record<string, any>)[name];
      } else {
        (item as Record<string, any>)[name] = own[name];
      }
    }
    item.ownMembers = undefined;
    super.onRemove(item, destroying);
  }

  /** Sets members of an item for as long as it is in this layout. */
  protected lend(item: LayoutItem, members: Record<string, any>): void {
    const target = item as Record<string, any>;
    item.ownMembers ??= {};
    for (const name in members) {
      if (!(name in item.ownMembers)) {
        item.ownMembers[name] = Object.hasOwn(item, name) ? target[name] : undefined;
      }
      target[name] = members[name];
    }
  }

  // ---- A run

  override beginLayout(ownerContext: ContainerEntry): void {
    super.beginLayout(ownerContext);
    ownerContext.targetContext = ownerContext.getEl('getTarget', this)!;
    ownerContext.paddingContext = ownerContext.targetContext;
    ownerContext.overflowAdjust = noBars;
    this.cacheChildItems(ownerContext);
  }

  cacheChildItems(ownerContext: ContainerEntry): void {
    if (this.needsItemSize || this.setsItemSize) {
      const { contents, context, childItems } = ownerContext;
      // When a run begins, the items that take part are the visible ones, and in their places.
      ownerContext.childItems = childItems
        ? this.getVisibleItems().map((item) => context.getCmp(item))
        : contents.filter(({ target }) => !target.floated);
      ownerContext.visibleItems = ownerContext.childItems.map(({ target }) => target);
    }
  }

  override beginLayoutCycle(ownerContext: ContainerEntry, firstCycle?: boolean): void {
    super.beginLayoutCycle(ownerContext, firstCycle);
    if (firstCycle) {
      ownerContext.consumersContainerWidth += Number(this.usesContainerWidth);
      ownerContext.consumersContainerHeight += Number(this.usesContainerHeight);
    }
    this.containWidths(ownerContext);
    if (!ownerContext.isBoxParent) {
      const { widthModel, heightModel, overflowAdjust } = ownerContext;
      this.holdBars(widthModel.shrinkWrap, heightModel.shrinkWrap, !!overflowAdjust.width);
    }
  }

  /** Keeps the widths that this layout writes out of the one that the document finds for an item of another. */
  private containWidths({ widthModel, isBoxParent, childItems, el }: ContainerEntry): void {
    const isContained =
      widthModel.natural &&
      !!this.owner.ownerLayout &&
      (isBoxParent || !!childItems?.some((item) => item.widthModel.calculated));
    if (isContained !== !!this.isContained) {
      this.isContained = isContained;
      el.setStyle('contain', isContained ? 'inline-size' : '');
    }
  }

  /**
   * Keeps scroll bars away that a container doesn't need once it is as large as its content: they would be measured.
   * One that it does need is told beforehand, as Firefox leaves no room for it otherwise.
   */
  private holdBars(x: boolean, y: boolean, isLow = false): void {
    const { owner, isBarHeld } = this;
    const { overflowX, overflowY } = owner.scrollFlags ?? {};
    if (isBarHeld || ((x || y) && (overflowX === 'auto' || overflowY === 'auto'))) {
      this.isBarHeld = x || y;
      const held = y ? 'hidden' : x && isLow && 'scroll';
      owner.getOverflowEl()?.setStyle({
        'overflow-x': x && overflowX === 'auto' ? 'hidden' : overflowX,
        'overflow-y': (overflowY === 'auto' && held) || overflowY,
      });
    }
  }

  /** Does so where other bars show than the layout has reckoned with: they take room, or add to what the content needs. */
  protected adjustToBars(ownerContext: ContainerEntry, overflowX: string, overflowY: string): boolean {
    const { widthModel, heightModel, overflowAdjust } = ownerContext;
    const bars = getScrollbarSize();
    const { dom } = this.owner.getOverflowEl() as DovaElement;
    // What follows from the content has room for it, were it not for the other bar.
    const isLow = !heightModel.shrinkWrap && overflowY === 'auto' && dom.scrollHeight > dom.clientHeight;
    const isNarrow = !widthModel.shrinkWrap && overflowX === 'auto' && dom.scrollWidth > dom.clientWidth;
    const [width, height] = [isLow ? bars.width : 0, isNarrow ? bars.height : 0];
    const isSame = width === overflowAdjust.width && height === overflowAdjust.height;
    if (isSame || !ownerContext.mayLookAgain()) {
      return false;
    }
    ownerContext.overflowAdjust = { width, height };
    ownerContext.measureAgain();
    return true;
  }

  override finishedLayout(ownerContext: ContainerEntry): void {
    super.finishedLayout(ownerContext);
    this.holdBars(false, false);
  }

  override abandonLayout(ownerContext: ContainerEntry): void {
    super.abandonLayout(ownerContext);
    this.holdBars(false, false);
  }

  override calculate(ownerContext: ContainerEntry): void {
    const { widthModel, heightModel, el, props, context } = ownerContext;
    if (context.mustWriteFirst(this)) {
      // There may be no room yet, which texts would wrap for.
      this.done = false;
      return;
    }
    if (widthModel.shrinkWrap && props.contentWidth === undefined) {
      ownerContext.setContentWidth(measure(el, 'width'));
    }
    if (heightModel.shrinkWrap && props.contentHeight === undefined) {
      ownerContext.setContentHeight(measure(el, 'height'));
    }
  }

  getContainerSize(ownerContext: ContainerEntry, inDom?: boolean): ContainerSize {
    const { targetContext: target, paddingContext } = ownerContext;
    const frame = target.getFrameInfo();
    const padding = paddingContext.getPaddingInfo();
    const size = { needed: 0, got: 0 } as ContainerSize;
    for (const [name, model, got] of [
      ['width', ownerContext.widthModel, 'gotWidth'],
      ['height', ownerContext.heightModel, 'gotHeight'],
    ] as const) {
      if (!model.shrinkWrap) {
        size.needed++;
        const value = inDom ? target.getDomProp(name) : target.getProp(name);
        size[got] = typeof value === 'number';
        if (size[got]) {
          size.got++;
          size[name] = Math.max(0, value - frame[name] - padding[name]);
        }
      }
    }
    size.gotAll = size.got === size.needed;
    return size;
  }

  /** Which scroll bars contents need: 1 the horizontal one, 2 the vertical one. */
  getScrollbarsNeeded(width: number, height: number, contentWidth: number, contentHeight: number): number {
    const bars = getScrollbarSize();
    const hasHeight = typeof height === 'number';
    if (!bars.width) {
      return 0;
    }
    let needed = hasHeight && height < contentHeight ? 2 : 0;
    if (typeof width === 'number' && width - (needed ? bars.width : 0) < contentWidth) {
      needed |= 1;
      if (!(needed & 2) && hasHeight && height - bars.height < contentHeight) {
        needed |= 2;
      }
    }
    return needed;
  }

  override notifyOwner(): void {
    this.owner.afterLayout(this);
  }

  override destroy(): void {
    ElementContainer.prototype.destroy.call(this as never);
    super.destroy();
  }
}
