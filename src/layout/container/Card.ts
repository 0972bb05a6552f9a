import { define } from '../../core/class/define';
import { isNumber, resumeLayouts, suspendLayouts } from '../../core/lang';
import { DovaElement } from '../../dom/DovaElement';
import type { ContainerLayoutOptions } from '../types';
import { Fit } from './Fit';

/** Shows one of its items at a time. */
export class Card extends Fit {
  static {
    define(this, 'Dova.layout.container.Card', {
      alias: 'layout.card',
      alternateClassName: 'Dova.layout.CardLayout',
      type: 'card',
      hideInactive: true,
      /** Renders cards when they are first shown. */
      deferredRender: false,
    });
  }

  /** The card shown: a component once it has been looked up. Null for none, undefined to ask the owner. */
  declare activeItem: any;
  declare hideInactive: boolean;
  declare deferredRender: boolean;

  // ---- Rendering

  override getRenderTree(): any[] | undefined {
    const card = this.getActiveItem();
    if (!card) {
      return undefined;
    }
    if (card.hasListeners.beforeactivate && card.fireEvent('beforeactivate', card) === false) {
      this.activeItem = null;
      this.owner.activeItem = null;
      return undefined;
    }
    if (card.hasListeners.activate) {
      card.on('boxready', () => card.fireEvent('activate', card), null, { single: true });
    }
    return this.deferredRender ? this.getItemsRenderTree([card]) : super.getRenderTree();
  }

  override renderChildren(): void {
    if (this.deferredRender) {
      const card = this.getActiveItem();
      this.renderItems(card ? [card] : [], this.getRenderTarget());
    } else {
      super.renderChildren();
    }
  }

  override isValidParent(item: any, target: any): boolean {
    return super.isValidParent(item, target);
  }

  override configureItem(item: any): void {
    if (item !== this.getActiveItem() && !item.hidden) {
      item.setHiddenState(true);
      item.hiddenByLayout = true;
      if (item.rendered) {
        item.el.hide();
      }
    }
    super.configureItem(item);
  }

  override onAdd(item: any, index?: number): void {
    super.onAdd(item, index);
    this.setItemHideMode(item);
  }

  override onRemove(item: any, destroying?: boolean): void {
    super.onRemove(item, destroying);
    this.resetItemHideMode(item);
    if (item === this.activeItem) {
      this.activeItem = undefined;
    }
  }

  /** Hidden cards keep their size and place, out of view. */
  setItemHideMode(item: any): void {
    item.originalHideMode = item.hideMode;
    this.applyHideMode(item, 'offsets');
  }

  resetItemHideMode(item: any): void {
    this.applyHideMode(item, item.originalHideMode);
    delete item.originalHideMode;
  }

  private applyHideMode(item: any, hideMode: string): void {
    item.hideMode = hideMode;
    if (item.rendered && !item.destroyed) {
      item.el.setVisibilityMode((DovaElement as any)[hideMode.toUpperCase()]);
    }
  }

  // ---- The active card

  getActiveItem(): any {
    const { activeItem, owner } = this;
    const card = this.parseActiveItem(activeItem === undefined ? owner.activeItem : activeItem);
    if (card && owner.items.contains(card)) {
      this.activeItem = card;
    }
    return card ?? null;
  }

  /** The card that a component, an index, an id or item id stands for; nothing given stands for the first. */
  parseActiveItem(value: any): any {
    if (value?.isComponent) {
      return value;
    }
    if (isNumber(value) || value === undefined) {
      return this.getLayoutItems()[value ?? 0] ?? null;
    }
    return (value && this.owner.getComponent(value)) || null;
  }

  /** Shows another card. Answers it, or false when there is nothing to do or somebody is against it. */
  setActiveItem(given: any): any {
    const { owner } = this;
    const card = this.parseActiveItem(given);
    if (card && !owner.contains(card)) {
      suspendLayouts();
      try {
        owner.add(card);
      } finally {
        resumeLayouts();
      }
    }
    const active = this.getActiveItem();
    // One that takes the place of a card removed hasn't been shown yet.
    const isShown = !owner.rendered || (!!active?.rendered && !active.hidden);
    const previous = isShown ? active : null;
    if (
      !card ||
      card === previous ||
      card.fireEvent('beforeactivate', card, previous) === false ||
      previous?.fireEvent('beforedeactivate', previous, card) === false
    ) {
      return false;
    }
    if (!owner.rendered) {
      this.activeItem = card;
    } else if (!this.switchTo(card, previous)) {
      return false;
    }
    if (!this.activeItem) {
      return null;
    }
    card.fireEvent('activate', card, previous);
    return card;
  }

  /** Hides the one and shows the other; answers false when the first refuses to go. */
  private switchTo(card: any, previous: any): boolean {
    suspendLayouts();
    try {
      const target = this.getRenderTarget();
      if (!card.rendered) {
        this.renderItem(card, target, this.owner.items.length);
      } else if (!this.isValidParent(card, target)) {
        // A light widget has its element from the start.
        this.moveItem(card, target);
      }
      let heldFocus = false;
      if (previous && this.hideInactive) {
        heldFocus = !!previous.containsFocus;
        previous.hide();
        if (!previous.hidden) {
          return false;
        }
        previous.hiddenByLayout = true;
        previous.fireEvent('deactivate', previous, card);
      }
      if (card.hidden) {
        card.show();
      }
      this.activeItem = card.hidden ? null : card;
      if (heldFocus && !card.hidden) {
        card.defaultFocus ||= ':focusable';
        card.focus();
      }
    } finally {
      resumeLayouts(true);
    }
    return true;
  }

  getAnimation(card: any, owner: any): any {
    const { cardSwitchAnimation } = card;
    return cardSwitchAnimation === false ? false : (cardSwitchAnimation ?? owner.cardSwitchAnimation);
  }

  private getNeighbor(step: 1 | -1, wrap?: boolean): any {
    const items = this.getLayoutItems();
    const index = items.indexOf(this.getActiveItem()) + step;
    return items[wrap ? (index + items.length) % items.length : index] ?? false;
  }

  getNext(wrap?: boolean): any {
    return this.getNeighbor(1, wrap);
  }

  getPrev(wrap?: boolean): any {
    return this.getNeighbor(-1, wrap);
  }

  next(_animate?: any, wrap?: boolean): any {
    return this.setActiveItem(this.getNext(wrap));
  }

  prev(_animate?: any, wrap?: boolean): any {
    return this.setActiveItem(this.getPrev(wrap));
  }
}

export interface CardLayoutOptions extends ContainerLayoutOptions {
  /** Renders cards when they are first shown. */
  deferredRender: boolean;
}

declare module '../types' {
  interface Layouts {
    card: CardLayoutOptions;
  }
}
