/*
 * Leaves the sizing of buttons alone and sees to the element around each one when the owner is
 * vertical. That row comes about in two ways: as markup when the items are described together, or
 * by wrapping the element after an item is rendered or moved singly. A row is known by its class
 * alone, and both the lookup of an item's outer element and the removal rely on that.
 */
import type { SegmentedButton } from '../../button/SegmentedButton';
import type { Component } from '../../component/Component';
import { define } from '../../core/class/define';
import { getDom } from '../../dom/lookups';
import type { RenderTarget } from '../Layout';
import type { ContainerLayoutOptions } from '../types';
import { ContainerLayout } from './ContainerLayout';

/** Leaves the buttons of a segmented button to the style sheet. In a column each one has a row around it. */
export class SegmentedButtonLayout extends ContainerLayout {
  static {
    define(this, 'Dova.layout.container.SegmentedButton', {
      alias: 'layout.segmentedbutton',
      type: 'segmentedbutton',
      needsItemSize: false,
      setsItemSize: false,
      _btnRowCls: 'w-segmented-button-row',
    });
  }

  declare owner: SegmentedButton;
  declare _btnRowCls: string;

  override getItemsRenderTree(items: readonly Component[], cache?: Record<string, any>): any[] | undefined {
    const trees = super.getItemsRenderTree(items, cache);
    return this.owner.vertical ? trees?.map((tree) => ({ cls: this._btnRowCls, cn: tree })) : trees;
  }

  override renderItem(item: Component, target: RenderTarget, position?: number): void {
    super.renderItem(item, target, position);
    this.wrapItem(item);
  }

  override moveItem(item: Component, target: RenderTarget, position?: number): void {
    super.moveItem(item, target, position);
    this.wrapItem(item);
  }

  /**
   * Looks at the parent first, so that an item which has its row already doesn't get a second one
   * inside it.
   */
  private wrapItem({ el }: Component): void {
    if (this.owner.vertical && !this.isRow(el.dom.parentNode)) {
      el.wrap({ cls: this._btnRowCls });
    }
  }

  private isRow(node: any): boolean {
    return !!node?.classList?.contains(this._btnRowCls);
  }

  override getItemLayoutEl(item: Component): any {
    const node = getDom(item.el ?? item);
    return this.isRow(node?.parentNode) ? node.parentNode : super.getItemLayoutEl(item);
  }

  override onRemove(item: Component, destroying?: boolean): void {
    const row = item.el?.dom?.parentNode;
    if (this.isRow(row)) {
      // The button takes the place of its row, so no empty row stays behind. This goes by the
      // parent found in the DOM and not by `vertical`.
      row.replaceWith(item.el.dom);
    }
    super.onRemove(item, destroying);
  }
}

declare module '../types' {
  interface Layouts {
    segmentedbutton: ContainerLayoutOptions;
  }
}
