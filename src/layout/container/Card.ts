import type { Component } from '../../component/Component';
import type { Container } from '../../container/Container';
import { define } from '../../core/class/define';
import { isNumber, resumeLayouts, suspendLayouts } from '../../core/lang';
import { DovaElement } from '../../dom/DovaElement';
import type { RenderTarget } from '../Layout';
import type { ContainerLayoutOptions } from '../types';
import { Fit } from './Fit';

/** An item with what the layout keeps there. */
interface CardItem extends Component {
  originalHideMode?: HideMode;
  defaultFocus?: unknown;
  cardSwitchAnimation?: unknown;
}

type HideMode = Component['hideMode'];

/** Whether more than the layout keeps a card out of sight. */
export const isBarred = ({ hidden, hiddenByLayout }: Component): boolean => hidden && !hiddenByLayout;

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

  declare owner: Container & {
    activeItem?: Component | string | number | null;
    onCardAllowed?(item: Component, allowed: boolean): void;
  };
  /** The card shown: a component once it has been looked up. Null for none, undefined to ask the owner. */
  // biome-ignore lint/plugin/declared-any: a component, or what it is found by
  declare activeItem: any;
  /** A card that was shown while another one was open: it takes the place of that once that is hidden. */
  declare private awaited?: CardItem | null;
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

  override isValidParent(item: CardItem, target: RenderTarget): boolean {
    return super.isValidParent(item, target);
  }

  override configureItem(item: CardItem): void {
    if (item !== this.getActiveItem() && !item.hidden) {
      this.toggleByLayout(item, false);
    }
    super.configureItem(item);
  }

  override onAdd(item: CardItem, index?: number): void {
    super.onAdd(item, index);
    this.setItemHideMode(item);
    if (item.rendered && !item.hidden && item !== this.getActiveItem()) {
      this.toggleByLayout(item, false);
    }
  }

  /** @internal Hears that a card may be seen, or not. Answers whether that was all, as for one that isn't open. */
  allowItem(item: CardItem, allowed: boolean): boolean {
    const { awaited, owner } = this;
    const active = this.getActiveItem();
    if (allowed && active?.hidden && item !== active) {
      owner.setActiveItem(item);
      return false;
    }
    if (!allowed && item === active && awaited && !isBarred(awaited)) {
      owner.setActiveItem(awaited);
    }
    if (allowed ? item === active : item.rendered && !item.hidden) {
      return false;
    }
    if (allowed === isBarred(item)) {
      item.setHiddenState(true);
      item.hiddenByLayout = allowed;
      if (owner.onCardAllowed) {
        owner.onCardAllowed(item, allowed);
      } else if (allowed) {
        this.awaited = item;
      }
    }
    return true;
  }

  /** Shows or hides a card without telling anybody. */
  private toggleByLayout(item: CardItem, on: boolean): void {
    item.setHiddenState(!on);
    item.hiddenByLayout = !on;
    if (item.rendered) {
      item.el[on ? 'show' : 'hide']();
      item.setAriaState?.('hidden', !on);
    }
  }

  override onRemove(item: CardItem, destroying?: boolean): void {
    super.onRemove(item, destroying);
    if (item.hiddenByLayout && !destroying) {
      this.toggleByLayout(item, true);
    }
    this.resetItemHideMode(item);
    if (item === this.activeItem) {
      this.activeItem = undefined;
    }
    if (item === this.awaited) {
      this.awaited = null;
    }
  }

  /** Hidden cards keep their size and place, out of view. */
  setItemHideMode(item: CardItem): void {
    item.originalHideMode = item.hideMode;
    this.applyHideMode(item, 'offsets');
  }

  resetItemHideMode(item: CardItem): void {
    this.applyHideMode(item, item.originalHideMode!);
    delete item.originalHideMode;
  }

  private applyHideMode(item: CardItem, hideMode: HideMode): void {
    item.hideMode = hideMode;
    if (item.rendered && !item.destroyed) {
      // One that is hidden is so in the other way from now on.
      item.el.show();
      item.el.setVisibilityMode(DovaElement[hideMode.toUpperCase() as 'DISPLAY']);
      item.el.setVisible(!item.hidden);
    }
  }

  // ---- The active card

  getActiveItem(): CardItem | null {
    const { activeItem, owner } = this;
    const card = this.parseActiveItem(activeItem === undefined ? owner.activeItem : activeItem);
    if (card && owner.items.contains(card)) {
      this.activeItem = card;
    }
    return card ?? null;
  }

  /** The card that a component, an index, an id or item id stands for; nothing given stands for the first. */
  parseActiveItem(value: any): CardItem | null {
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
    // A card that takes the place of a removed one hasn't been shown yet.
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
  private switchTo(card: CardItem, previous: CardItem | null): boolean {
    this.awaited = null;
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

  getAnimation(card: CardItem, owner: any): any {
    const { cardSwitchAnimation } = card;
    return cardSwitchAnimation === false ? false : (cardSwitchAnimation ?? owner.cardSwitchAnimation);
  }

  private getNeighbor(step: 1 | -1, wrap?: boolean): any {
    const items = this.getLayoutItems();
    const index = items.indexOf(this.getActiveItem()!) + step;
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
