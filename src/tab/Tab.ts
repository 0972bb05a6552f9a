import { Button, type ButtonEvents, type ButtonOptions } from '../button/Button';
import { define } from '../core/class/define';
import { destroy } from '../core/lang';
import type { ListenerHandle, Listeners } from '../core/Observable';
import { StringUtil } from '../core/StringUtil';
import { Format } from '../core/text/Format';
import type { DovaElement } from '../dom/DovaElement';
import { get } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import type { Side } from '../layout/component/dockAxes';
import { flushChanges } from '../panel/members/flushChanges';
import type { Rotation } from '../panel/Title';
import { settleEdit } from '../panel/Tool';
import type { TabBar } from './TabBar';

export interface TabEvents extends ButtonEvents {
  /** The tab has become the active one of its bar. */
  activate: [tab: Tab];
  deactivate: [tab: Tab];
  beforeclose: [tab: Tab];
  close: [tab: Tab];
}

export interface TabOptions extends ButtonOptions {
  listeners: Listeners<TabEvents> | null;
  /** The component that the tab stands for. */
  card: any;
  /** Wins over the card's title. */
  title: string | null;
  closable: boolean;
  /** What assistive technology reads for the small button that closes the tab. */
  closeText: string;
  active: boolean;
  /** "default" reads upwards on the left and downwards on the right. */
  rotation: Rotation | 'default';
  /** The side of its owner that the bar is on. */
  tabPosition: Side;
  tabBar: TabBar | null;
}

export interface Tab extends Omit<TabOptions, keyof ButtonOptions | 'closeText'> {
  getRotation(): Rotation | 'default';
  setRotation(rotation: Rotation | 'default'): this;
  getTabPosition(): Side;
  setTabPosition(side: Side): this;
}

const sides: readonly Side[] = ['top', 'right', 'bottom', 'left'];
const defaultRotations: Record<Side, Rotation> = { top: 0, right: 1, bottom: 0, left: 2 };
const rotationClasses = ['', 'w-tab-rotate-right', 'w-tab-rotate-left'] as const;
/** Quarter turns back, from the side that the tab is on to the one that its text sees it on. */
const turnsBack = [0, 3, 1] as const;
/** Pixels by which an icon widens the least width of a tab. */
const iconWidth = 25;

/** Stands for one card of several, and shows it when it is clicked. */
export class Tab extends Button {
  static {
    define(this, 'Dova.tab.Tab', {
      wtype: 'tab',
      config: { rotation: 'default', tabPosition: 'top' },
      childEls: ['closeEl'],
      keyMap: { scope: 'this', DELETE: 'onDeleteKey' },
      isTab: true,
      baseCls: 'w-tab',
      ariaRole: 'tab',
      tabIndex: -1,
      scale: false,
      closable: true,
      closeText: 'removable',
      active: false,
      overCls: 'w-tab-over',
      closeElOverCls: 'w-tab-close-btn-over',
      closeElPressedCls: 'w-tab-close-btn-pressed',
      _btnWrapCls: 'w-tab-wrap',
      _btnCls: 'w-tab-button',
      _baseIconCls: 'w-tab-icon-el',
      _glyphCls: 'w-tab-glyph',
      _innerCls: 'w-tab-inner',
      _textCls: 'w-tab-text',
      _noTextCls: 'w-tab-no-text',
      _hasIconCls: 'w-tab-icon',
      _pressedCls: 'w-tab-pressed',
      _disabledCls: 'w-tab-disabled',
      _activeCls: 'w-tab-active',
      _closableCls: 'w-tab-closable',
    });
  }

  declare readonly isTab: true;
  declare closeText: string;
  declare closeEl?: DovaElement | null;
  declare closeElOverCls: string;
  declare closeElPressedCls: string;
  declare _activeCls: string;
  declare _closableCls: string;
  /** @internal The bar's listeners. */
  declare barListeners?: ListenerHandle | null;
  /** @internal Whether the bar is closing the tab, and takes it out itself. */
  declare isClosing?: boolean;
  declare private rotationCls?: string;
  /** How long the bar lets the tab be, along its text. */
  declare private limits?: { min: number | null; max: number | null };
  /** The side that the text sees the tab on. */
  declare private _positionCls?: Side;

  constructor(options?: Partial<TabOptions>) {
    super(options);
  }

  override initComponent(): void {
    if (this.card) {
      this.setCard(this.card);
    }
    super.initComponent();
  }

  /** Makes the tab stand for a card, and look like it where it has no look of its own. */
  setCard(card: any): void {
    // One kind of icon drives out another, so all are read first.
    const { title, iconCls, icon, glyph } = this;
    const { iconAlign = card.iconAlign, textAlign = card.textAlign } = this.initialConfig;
    this.card = card;
    if (iconAlign) {
      this.setIconAlign(iconAlign);
    }
    if (textAlign) {
      this.setTextAlign(textAlign);
    }
    this.setText(title ?? card.title);
    this.setIconCls(iconCls || card.iconCls);
    this.setIcon(icon || card.icon);
    this.setGlyph(glyph || card.glyph);
  }

  override onAdded(container: any, position?: number, instanced?: boolean): void {
    super.onAdded(container, position, instanced);
    this.syncRotationAndPosition();
  }

  // ---- Rendering

  override beforeRender(): void {
    super.beforeRender();
    const { active } = this;
    this.ariaRenderAttributes = { ...this.ariaRenderAttributes, 'aria-selected': !!active };
    this.toggleCls(this._activeCls, !!active);
    this.toggleCls(this._closableCls, !!this.closable);
    this.initLimits();
  }

  /** Takes over the limits that the bar or its panel has for tabs. They hold along the text. */
  private initLimits(): void {
    const { tabBar } = this;
    const min = tabBar?.minTabWidth ?? tabBar?.tabPanel?.minTabWidth;
    const max = tabBar?.maxTabWidth ?? tabBar?.tabPanel?.maxTabWidth;
    this.limits = {
      min: min && this.minWidth == null ? min + (this.iconCls ? iconWidth : 0) : null,
      max: max && this.maxWidth == null ? max : null,
    };
    this.holdLimits(this.getActualRotation() > 0);
  }

  /** Sets the limits, or lets go of them, for text that is turned or level. */
  private holdLimits(isTurned: boolean, hold = true): void {
    const { min, max } = this.limits ?? {};
    if (min) {
      this[isTurned ? 'setMinHeight' : 'setMinWidth'](hold ? min : null);
    }
    if (max) {
      this[isTurned ? 'setMaxHeight' : 'setMaxWidth'](hold ? max : null);
    }
  }

  override getTemplateArgs(): Record<string, any> {
    return { ...super.getTemplateArgs(), closeText: this.closable ? this.closeText : undefined };
  }

  override wrapPrimaryEl(node: any): void {
    this.el = get(node);
    super.wrapPrimaryEl(node);
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    this.reserveWidth(this.getText());
  }

  override updateText(text: string, old?: string | null): void {
    if (this.rendered) {
      this.reserveWidth(text);
    }
    super.updateText(text, old);
  }

  /** Tells the style sheet the text, which keeps room for its bold letters: an active tab is as wide as before. */
  private reserveWidth(text: string | null): void {
    this.btnInnerEl.dom.dataset.text = StringUtil.htmlDecode(Format.stripTags(text ?? ''));
  }

  // ---- Its side

  updateRotation(): void {
    this.syncRotationAndPosition();
  }

  updateTabPosition(): void {
    this.syncRotationAndPosition();
  }

  /** 1 for text that reads downwards, 2 for upwards. */
  getActualRotation(): Rotation {
    const { rotation, tabPosition } = this;
    return rotation === 'default' ? defaultRotations[tabPosition] : rotation;
  }

  private syncRotationAndPosition(): void {
    if (this.isConfiguring) {
      return;
    }
    const { rotationCls, _positionCls: formerPosition, rendered } = this;
    const rotation = this.getActualRotation();
    const turned = rotationClasses[rotation];
    const position = sides[(sides.indexOf(this.tabPosition) + turnsBack[rotation]) % 4] as Side;
    if (turned !== rotationCls) {
      this.rotationCls = turned;
      this.removeCls(rotationCls);
      this.addCls(turned);
      this.holdLimits(!!rotationCls, false);
      this.holdLimits(!!turned);
      if (rendered) {
        // What the layout has written was for the other direction.
        this.el.setStyle({ width: '', height: '' });
        this.lastBox = null;
        this.componentLayout.lastComponentSize = null;
        this.updateLayout();
      }
    }
    if (position !== formerPosition) {
      this._positionCls = position;
      if (formerPosition) {
        this.removeClsWithUI(formerPosition);
      }
      this.addClsWithUI(position);
      if (rendered) {
        this.updateFrame();
      }
    }
  }

  override getFramingInfoCls(): string {
    return `${this.baseCls}-${this.ui}-${this._positionCls}`;
  }

  // ---- The active tab

  /** Called by the bar. */
  activate(suppressEvent?: boolean): void {
    this.setActiveState(true, suppressEvent);
  }

  deactivate(suppressEvent?: boolean): void {
    this.setActiveState(false, suppressEvent);
  }

  private setActiveState(active: boolean, suppressEvent?: boolean): void {
    const { card } = this;
    this.active = active;
    this.toggleCls(this._activeCls, active);
    this.ariaEl.dom?.setAttribute('aria-selected', String(active));
    if (card?.rendered) {
      card.ariaEl.set({ 'aria-expanded': active });
    } else if (card) {
      card.ariaRenderAttributes = { ...card.ariaRenderAttributes, 'aria-expanded': active };
    }
    if (suppressEvent !== true) {
      this.fireEvent(active ? 'activate' : 'deactivate', this);
    }
  }

  // ---- Closing

  setClosable(closable = true): void {
    const { card, rendered, btnWrap } = this;
    const isClosable = !!closable;
    if (isClosable === this.closable) {
      return;
    }
    this.closable = isClosable;
    if (card) {
      card.closable = isClosable;
    }
    this.toggleCls(this._closableCls, isClosable);
    if (!rendered) {
      return;
    }
    if (isClosable) {
      this.closeEl = btnWrap.insertSibling(
        { tag: 'span', id: `${this.id}-closeEl`, cls: `${this.baseCls}-close-btn`, html: this.closeText },
        'after',
      );
    } else {
      this.closeEl = destroy(this.closeEl);
    }
    this.updateLayout();
  }

  /** Closes the tab, and with it the card, unless somebody is against it. */
  onCloseClick(): void {
    flushChanges(this.card);
    if (this.fireEvent('beforeclose', this) === false || this.destroyed) {
      return;
    }
    if (this.tabBar) {
      this.tabBar.closeTab(this);
    } else {
      this.fireClose();
    }
  }

  fireClose(): void {
    this.fireEvent('close', this);
  }

  // ---- The pointer

  /** Called by the bar before it does what a click asks for. */
  beforeClick(isCloseClick?: boolean): void {
    if (isCloseClick) {
      settleEdit();
    } else {
      this.focus();
    }
  }

  private isOnClose({ target }: DovaEvent): boolean {
    return !!this.closeEl && target === this.closeEl.dom;
  }

  override onMouseOver(event: DovaEvent): void {
    super.onMouseOver(event);
    this.closeEl?.toggleCls(this.closeElOverCls, !this.disabled && this.isOnClose(event));
  }

  override onMouseOut(event: DovaEvent): void {
    super.onMouseOut(event);
    this.closeEl?.removeCls(this.closeElOverCls);
  }

  override onMouseDown(event: DovaEvent): void {
    super.onMouseDown(event);
    if (this.isOnClose(event)) {
      // The focus has no business with a tab that goes.
      event.preventDefault();
      this.closeEl?.addCls(this.closeElPressedCls);
    }
  }

  override onMouseUp(event: DovaEvent): void {
    super.onMouseUp(event);
    this.closeEl?.removeCls(this.closeElPressedCls);
  }

  // ---- Keys

  override onEnterKey(event: DovaEvent): void {
    const { tabBar, el } = this;
    if (tabBar) {
      event.stopEvent();
      tabBar.onClick(event, el.dom);
    }
  }

  onDeleteKey(event: DovaEvent): void {
    if (this.closable) {
      event.stopEvent();
      this.onCloseClick();
    }
  }
}

declare module '../component/widgets' {
  interface Widgets {
    tab: { type: Tab; options: TabOptions };
  }
}
