/*
 * Draws a button, as a link element unless configured otherwise, and turns clicks and keys into
 * toggling, a menu and a handler call. Markup is built as strings from `getTemplateArgs` through
 * `renderParts`; after that `onRender` binds the listeners. A click goes to `onClick`, which
 * toggles, then may show the menu, then calls the handler, and each step may destroy the button,
 * so `destroyed` is checked in between. `pressed` is shared by the class name, the ARIA attribute
 * and the published state, and `toggle` keeps them together. Look, menu, link and pointer
 * behaviour are joined in from `members`.
 */
import { Component, type ComponentEvents, type ComponentOptions } from '../component/Component';
import { drawIcon } from '../component/icon';
import { Queryable } from '../component/Queryable';
import { setTip, type Tip } from '../component/tip';
import type { ItemHandler } from '../component/widgets';
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import { callback, destroy, isObject, isString, tell } from '../core/lang';
import type { Listeners } from '../core/Observable';
import { StringUtil } from '../core/StringUtil';
import { Format } from '../core/text/Format';
import { markup } from '../core/text/markup';
import { XTemplate } from '../core/text/XTemplate';
import { DomHelper } from '../dom/DomHelper';
import type { DovaElement } from '../dom/DovaElement';
import type { Glyph } from '../dom/Glyph';
import { ClickRepeater, type ClickRepeaterOptions } from '../event/ClickRepeater';
import type { DovaEvent } from '../event/DovaEvent';
import type { Side } from '../layout/component/dockAxes';
import type { Menu, MenuGiven } from '../menu/Menu';
import { ButtonElement } from './ButtonElement';
import { ButtonManager } from './Manager';
import { type Link, link } from './members/link';
import { type Look, look } from './members/look';
import { type ButtonMenu, buttonMenu } from './members/menu';
import { type Pointer, pointer } from './members/pointer';

/** A function, or the name of a method of `scope` or of the view controller. */
type Handler<Args extends unknown[]> = string | ((this: any, ...args: Args) => unknown) | null;

/** What handlers of a button's events get, beside those of any component. */
export interface ButtonEvents extends ComponentEvents {
  /**
   * A listener that returns false keeps `handler` from being called.
   */
  click: [button: Button, event: DovaEvent];
  /**
   * Returning false cancels the change. It fires for each request to a toggle button, even one for
   * the state it already has.
   */
  beforetoggle: [button: Button, pressed: boolean];
  toggle: [button: Button, pressed: boolean];
  menushow: [button: Button, menu: any];
  menuhide: [button: Button, menu: any];
  menutriggerover: [button: Button, menu: any, event: DovaEvent];
  menutriggerout: [button: Button, menu: any, event: DovaEvent];
  mouseover: [button: Button, event: DovaEvent];
  mouseout: [button: Button, event: DovaEvent];
  textchange: [button: Button, old: string, text: string];
  iconchange: [button: Button, old: string, icon: string];
  /**
   * The new glyph comes before the old one here, the other way round than in `textchange` and
   * `iconchange`.
   */
  glyphchange: [button: Button, glyph: string | number | null, old: string | number | null];
}

export interface ButtonOptions extends ComponentOptions {
  listeners: Listeners<ButtonEvents> | null;
  /** Markup. Texts that people have typed must be encoded. */
  text: string | null;
  /** Address of an image. */
  icon: string | null;
  iconCls: string | null;
  glyph: Glyph | string | number | null;
  /**
   * "left" and "top" write the icon before the text in the markup, the other sides after it.
   */
  iconAlign: Side;
  textAlign: 'left' | 'center' | 'right';
  scale: string | false;
  /** Called after a click with the button and the event. */
  handler: ItemHandler;
  scope: any;
  /** An event of the main element that counts as a click. */
  clickEvent: string;
  /** Whether clicks keep the browser from doing what it would; links are followed unless this is set. */
  preventDefault: boolean;
  /**
   * False leaves out the listeners for over, out, down and move; clicks are bound all the same.
   */
  handleMouseEvents: boolean;
  /** Clicks again and again while the button is held. */
  repeat: boolean | Partial<ClickRepeaterOptions>;
  tooltip: Tip;
  /** "title" for the browser's own tips. */
  tooltipType: string;
  /** Application value. */
  value: any;

  pressed: boolean;
  /**
   * Without this `toggle` and `setPressed` do nothing. A `toggleGroup` that is a string turns it
   * on.
   */
  enableToggle: boolean;
  /** Of the buttons with the same group at most one is pressed. */
  toggleGroup: string | null;
  /** False keeps a pressed button pressed when it is clicked again. */
  allowDepress: boolean;
  toggleHandler: Handler<[button: any, pressed: boolean]>;

  /** A menu, a config of one, a list of its items, or a menu's id. */
  menu: MenuGiven;
  /** Stands for the text in the menu of a tool bar that has no room for the button. */
  overflowText: string;
  menuAlign: string;
  showEmptyMenu: boolean;
  /** Whether the menu goes with the button. */
  destroyMenu: boolean;
  arrowVisible: boolean;
  arrowAlign: 'right' | 'bottom';
  arrowCls: string;
  arrowTooltip: Tip;

  href: string | null;
  /**
   * Copied over `href` when the component is set up, so it wins if both are given.
   */
  url: string | null;
  hrefTarget: string;
  /** Added to the link; `params` win. */
  baseParams: Record<string, any> | null;
  params: Record<string, any> | null;
}

/**
 * Merges with the class below, so the joined members and the accessors are known to the type
 * though the class body does not write them. `glyph` and `menu` are taken out of the options
 * because the button declares them again with narrower types than a config may have.
 */
export interface Button
  extends Omit<ButtonOptions, keyof ComponentOptions | 'glyph' | 'menu'>,
    Look,
    ButtonMenu,
    Link,
    Pointer,
    Queryable {
  onMouseDown(event: DovaEvent): void;
  updateText(text: string, old?: string | null): void;
  getText(): string | null;
  setText(text?: string | null): this;
  getGlyph(): Glyph | null;
  setGlyph(glyph?: Glyph | string | number | null): this;
  getIconAlign(): Side;
  setIconAlign(side: Side): this;
  getTextAlign(): string;
  setTextAlign(align: string): this;
  getArrowVisible(): boolean;
  setArrowVisible(visible: boolean): this;
  /** Adds markup after the button's inner elements; for subclasses. */
  getAfterMarkup?(values: Record<string, any>): string;
}

/** Does something when it is clicked, opens a menu, leads to another page or stays pressed. */
export class Button extends Component {
  /**
   * Runs once, when the class is evaluated, so members and defaults are in place before the first
   * button is made.
   */
  static {
    join(this, look, buttonMenu, link, pointer);
    define(this, 'Dova.button.Button', {
      alternateClassName: 'Dova.Button',
      wtype: 'button',
      mixins: { queryable: Queryable },
      config: { text: null, glyph: null },
      cachedConfig: { iconAlign: 'left', textAlign: 'center', arrowVisible: true },
      defaultBindProperty: 'text',
      publishes: 'pressed',
      twoWayBindable: 'pressed',
      childEls: ['btnEl', 'btnWrap', 'btnInnerEl', 'btnIconEl'],
      keyMap: { scope: 'this', SPACE: 'onEnterKey', ENTER: 'onEnterKey', DOWN: 'onDownKey' },
      isButton: true,
      focusable: true,
      ariaRole: 'button',
      tabIndex: 0,
      autoEl: { tag: 'a', hidefocus: 'on', unselectable: 'on' },
      frame: true,
      shrinkWrap: 3,
      liquidLayout: true,
      _syncFrameHeight: true,
      maskOnDisable: false,
      hidden: false,
      disabled: false,
      split: false,
      menu: null,
      pressed: false,
      enableToggle: false,
      scale: 'small',
      allowedScales: ['small', 'medium', 'large'],
      menuAlign: 'tl-bl?',
      showEmptyMenu: false,
      destroyMenu: true,
      arrowAlign: 'right',
      arrowCls: 'arrow',
      clickEvent: 'click',
      preventDefault: true,
      handleMouseEvents: true,
      tooltipType: 'qtip',
      hrefTarget: '_blank',
      overMenuTrigger: false,
      pressedWithMenu: false,
      baseCls: 'w-btn',
      overCls: 'w-btn-over',
      _btnWrapCls: 'w-btn-wrap',
      _btnCls: 'w-btn-button',
      _baseIconCls: 'w-btn-icon-el',
      _glyphCls: 'w-btn-glyph',
      _innerCls: 'w-btn-inner',
      _textCls: 'w-btn-text',
      _noTextCls: 'w-btn-no-text',
      _hasIconCls: 'w-btn-icon',
      _pressedCls: 'w-btn-pressed',
      _disabledCls: 'w-btn-disabled',
      _menuActiveCls: 'w-btn-menu-active',
      _arrowElCls: 'w-btn-arrow-el',
      _focusCls: 'w-btn-focus',
      _arrowFocusCls: 'w-arrow-focus',
      elClsMap: {
        btnEl: '_btnCls',
        btnWrap: '_btnWrapCls',
        btnIconEl: '_baseIconCls',
        btnInnerEl: '_innerCls',
      },
      renderTpl: new XTemplate({
        // Leaves the markup to the component itself, so a subclass changes it by overriding
        // `renderParts` and can keep this template.
        fn(out: string[], values: any) {
          out.push(values.$comp.renderParts(values));
        },
      }),
    });
  }

  /**
   * `declare` emits no field. A plain field could be set to undefined after `super()` returns and
   * so hide the defaults and the values that the config has just set.
   */
  declare readonly isButton: true;
  declare isSplitButton?: boolean;
  declare glyph: Glyph | null;
  /** The menu, if there is one. */
  declare menu: Menu;
  declare btnWrap: DovaElement;
  declare btnEl: DovaElement;
  declare btnInnerEl: DovaElement;
  declare btnIconEl: DovaElement;
  /** Whether the button has an arrow. */
  declare split: boolean;
  declare allowedScales: readonly string[];
  declare repeater?: ClickRepeater | null;
  declare configuredWithPreventDefault: boolean;
  declare overMenuTrigger: boolean;
  /** Says what the small button for closing does, where there is one. */
  declare closeText?: string;
  /** Whether the menu was open when the button went down. */
  declare pressedWithMenu: boolean;
  declare menuListeners: { destroy(): void } | null;
  declare elClsMap: Record<'btnEl' | 'btnWrap' | 'btnIconEl' | 'btnInnerEl', keyof Button & `_${string}`>;
  declare _btnWrapCls: string;
  declare _btnCls: string;
  declare _baseIconCls: string;
  declare _glyphCls: string;
  declare _innerCls: string;
  declare _textCls: string;
  declare _noTextCls: string;
  declare _hasIconCls: string;
  declare _pressedCls: string;
  declare _disabledCls: string;
  declare _menuActiveCls: string;
  declare _arrowElCls: string;
  declare _focusCls: string;
  declare _arrowFocusCls: string;

  constructor(options?: Partial<ButtonOptions>) {
    super(options);
  }

  override initComponent(): void {
    const { menu, url, html, toggleGroup } = this;
    this.addCls('w-unselectable');
    super.initComponent();
    if (menu) {
      this.setMenu(menu, false, true);
    }
    if (url) {
      // Comes before the check of `href` below, so a button with only a `url` is treated as a link
      // too.
      this.href = url;
    }
    // Asks the config as given, because `this.preventDefault` is true by default and cannot tell
    // whether somebody chose it. With just an `href` it becomes false and the link is followed;
    // with `preventDefault: true` beside it, it stays true.
    this.configuredWithPreventDefault = 'preventDefault' in (this.initialConfig ?? {});
    if (this.href && !this.configuredWithPreventDefault) {
      this.preventDefault = false;
    }
    if (toggleGroup && isString(toggleGroup)) {
      this.enableToggle = true;
    }
    // `html` stands in for a missing text and is then cleared, so the same content is not held in
    // two places.
    if (html && !this.text) {
      this.text = DomHelper.markup(html);
      this.html = undefined as never;
    }
  }

  // ---- Rendering

  override beforeRender(): void {
    super.beforeRender();
    // A button that starts out pressed gets its class directly: `toggle` would see no change of
    // state and add nothing.
    if (this.pressed) {
      this.addCls(this._pressedCls);
    }
  }

  override wrapPrimaryEl(node: any): void {
    // Set before the call to super, which gets only the node. An element that is already wrapped
    // is kept.
    this.el = this.el?.isElement ? this.el : new ButtonElement(node);
    super.wrapPrimaryEl(node);
  }

  override getElConfig(): Record<string, any> {
    const config = super.getElConfig();
    // Link attributes are added for the tag `a` alone; with another tag in `autoEl` there are
    // none.
    return config.tag === 'a' ? Object.assign(config, this.getAnchorAttributes()) : config;
  }

  override getAriaRenderAttributes(): Record<string, any> {
    const attributes = super.getAriaRenderAttributes();
    if (!this.ariaStaticRoles[this.ariaRole]) {
      if (this.menu && !this.isSplitButton) {
        Object.assign(attributes, this.getMenuAria());
      }
      // Written just for toggle buttons, since `aria-pressed`, even when false, presents a button
      // as a toggle.
      if (this.enableToggle) {
        attributes['aria-pressed'] = !!this.pressed;
      }
    }
    return attributes;
  }

  override initRenderData(): Record<string, any> {
    // The button's values come last and win over inherited ones of the same name.
    return { ...super.initRenderData(), ...this.getTemplateArgs() };
  }

  /** What `renderParts` writes. Subclasses may add to it. */
  getTemplateArgs(): Record<string, any> {
    const { text, glyph, iconAlign, arrowVisible } = this;
    // A missing text becomes a non-breaking space together with the class for buttons without
    // text. While the button is disabled `tabIndex` is null, whatever was configured.
    return {
      text: text || '&#160;',
      textCls: text ? this._textCls : this._noTextCls,
      textAlignCls: `${this._btnCls}-${this.textAlign}`,
      iconCls: this.iconCls || '',
      iconStateCls: this.getIconStateCls().join(' '),
      iconBeforeText: iconAlign === 'left' || iconAlign === 'top',
      glyph: glyph?.character ?? '',
      glyphCls: this._glyphCls,
      splitCls: arrowVisible ? this.getSplitCls() : '',
      btnWrapCls: this._btnWrapCls,
      btnCls: this._btnCls,
      baseIconCls: this._baseIconCls,
      innerCls: this._innerCls,
      arrowElCls: this._arrowElCls,
      closeText: this.closeText,
      tabIndex: this.disabled ? null : this.tabIndex,
    };
  }

  /** The markup inside the main element. */
  renderParts(values: Record<string, any>): string {
    // The `id` and `data-ref` of each part are built from the names in `childEls`, so both must be
    // renamed together. `childElCls` is joined on without a space and has to bring its own.
    const { id, ui, btnCls, innerCls, textCls, iconStateCls, textAlignCls, childElCls, closeText } = values;
    const icon = this.renderIcon(values);
    const text = markup`<span id="${id}-btnInnerEl" data-ref="btnInnerEl" unselectable="on" class="${innerCls} ${innerCls}-${ui}${childElCls}">${values.text}</span>`;
    const content =
      markup`<span id="${id}-btnEl" data-ref="btnEl" role="presentation" unselectable="on"` +
      markup` class="${btnCls} ${btnCls}-${ui} ${textCls} ${iconStateCls} ${textAlignCls}${childElCls}">` +
      `${values.iconBeforeText ? icon + text : text + icon}</span>`;
    const after = this.getAfterMarkup?.(values) ?? '';
    // Only null and undefined leave the closing element out. It stands outside the wrap, after
    // what `getAfterMarkup` adds.
    const close =
      closeText == null
        ? ''
        : markup`<span id="${id}-closeEl" data-ref="closeEl" class="${this.baseCls}-close-btn">${closeText && ` ${closeText}`}</span>`;
    return this.renderWrap(values, content) + after + close;
  }

  renderWrap({ id, ui, btnWrapCls, splitCls, childElCls }: Record<string, any>, content: string): string {
    return (
      markup`<span id="${id}-btnWrap" data-ref="btnWrap" role="presentation" unselectable="on"` +
      markup` class="${btnWrapCls} ${btnWrapCls}-${ui} ${splitCls}${childElCls}">${content}</span>`
    );
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    const { el, tooltip, repeat, clickEvent, width, height } = this;
    // Needs `btnIconEl`, so it has to follow the markup and the inherited work.
    if (this.icon || this.glyph) {
      drawIcon(this.btnIconEl, this);
    }
    // Compares with null so that a size of 0 counts as given.
    if (el instanceof ButtonElement && (width != null || height != null)) {
      el.syncParts({ width, height });
    }
    if (tooltip) {
      // Before rendering the tip is just a stored value; the setter is called again now that there
      // is an element for it.
      this.setTooltip(tooltip);
    }
    if (this.handleMouseEvents) {
      // `mousemove` is bound only if there is an arrow or a menu at this moment.
      el.on({
        mouseover: this.onMouseOver,
        mouseout: this.onMouseOut,
        mousedown: this.onMouseDown,
        ...(this.split || this.menu ? { mousemove: this.onMouseMove } : undefined),
        scope: this,
      });
    }
    if (repeat) {
      // Takes the place of the plain listener, as both together would handle one click twice.
      // `repeat: true` means the repeater's own defaults, and `clickEvent` is not used then.
      this.repeater = new ClickRepeater(el, isObject(repeat) ? repeat : {});
      this.repeater.on('click', (_repeater: ClickRepeater, event: DovaEvent) => this.onClick(event));
    } else {
      el.on(clickEvent, this.onClick, this);
    }
    // Undone in `doDestroy`, which for that reason unregisters only buttons that were rendered.
    ButtonManager.register(this);
  }

  // ---- Clicks and keys

  /** Does what a click does. */
  click(event?: DovaEvent): void {
    // Without an event there is nothing to prevent and no mouse button to check, but a disabled
    // button still does nothing.
    this.onClick(event);
  }

  onClick(event?: DovaEvent): void {
    // Must come before the check for `disabled`, or the browser would follow the link of a
    // disabled button.
    this.doPreventDefault(event);
    // 0 is the main mouse button, so middle and right clicks end here.
    if (this.disabled || (event && event.button > 0)) {
      return;
    }
    // Toggling first means that the menu and the handler already find the new `pressed`.
    this.doToggle();
    if (!this.destroyed) {
      this.maybeShowMenu(event);
    }
    if (!this.destroyed) {
      this.fireHandler(event);
    }
  }

  doPreventDefault(event?: DovaEvent): void {
    if (this.preventDefault || (this.disabled && this.getHref())) {
      event?.preventDefault();
    }
  }

  fireHandler(event?: DovaEvent): void {
    // Listeners can stop the handler by returning false or by destroying the button.
    if (this.fireEvent('click', this, event) !== false && !this.destroyed) {
      callback(this.handler, this.scope, [this, event], 0, this, this);
    }
  }

  /**
   * Both SPACE and ENTER lead here through `keyMap`. The key event takes the place of a click
   * event, so a handler may get either.
   */
  onEnterKey(event: DovaEvent): void {
    // Links are followed by the browser.
    if (!this.getHref()) {
      event.stopEvent();
      this.onClick(event);
    }
  }

  onDownKey(event: DovaEvent): void {
    // Opens the menu directly: nothing is toggled and neither "click" nor the handler follows.
    if (this.menu && !this.disabled) {
      event.stopEvent();
      this.showMenu(event);
    }
  }

  override onFocusLeave(event: DovaEvent): void {
    super.onFocusLeave(event);
    if (!this.destroyed) {
      this.hideMenu();
    }
  }

  setHandler(...[handler, ...scope]: [handler: Button['handler'], scope?: any]): this {
    this.handler = handler;
    // Counts the arguments instead of testing the value: `setHandler(fn)` keeps the old scope,
    // while `setHandler(fn, undefined)` clears it.
    if (scope.length) {
      this.scope = scope[0];
    }
    return this;
  }

  // ---- Pressed state

  doToggle(): void {
    // Only the value false holds a pressed button down; undefined allows release. This guards
    // clicks alone, so `setPressed(false)` still releases it.
    if (this.allowDepress !== false || !this.pressed) {
      this.toggle();
    }
  }

  /** Presses or releases a toggle button; without a state it changes. With `suppress` only "beforetoggle" fires. */
  toggle(state: boolean = !this.pressed, suppress?: boolean): this {
    const pressed = !!state;
    // "beforetoggle" is asked before the states are compared: `toggle(true)` on a pressed button
    // fires it and then changes nothing.
    if (!this.enableToggle || this.fireEvent('beforetoggle', this, pressed) === false || this.destroyed) {
      return this;
    }
    if (pressed !== !!this.pressed) {
      // The state, the class and the attribute are set before anyone is told, so listeners see a
      // finished change.
      this.pressed = pressed;
      this.toggleCls(this._pressedCls, pressed);
      // Before rendering there is no element to write to; `getAriaRenderAttributes` reads
      // `pressed` later.
      if (this.rendered) {
        this.ariaEl.dom.setAttribute('aria-pressed', pressed);
      }
      // Suppressing leaves out `toggleHandler` and the published state as well as the event.
      if (!suppress) {
        this.tellToggle(pressed);
      }
    }
    return this;
  }

  /**
   * Listeners come first, then the handler, then bindings. Either of the first two may destroy the
   * button, which ends the chain.
   */
  private tellToggle(pressed: boolean): void {
    this.fireEvent('toggle', this, pressed);
    if (!this.destroyed) {
      tell(this.toggleHandler, this.scope, [this, pressed], this);
    }
    if (!this.destroyed) {
      this.publishState('pressed', pressed);
    }
  }

  setPressed(pressed = true): this {
    // Goes through `toggle`, so "beforetoggle" can refuse it. Without an argument it presses.
    return this.toggle(pressed);
  }

  getPressed(): boolean {
    return this.pressed;
  }

  // ---- Others

  getValue(): any {
    return this.value;
  }

  setTooltip(tip?: Tip): this {
    this.tooltip = tip ?? null;
    if (this.rendered) {
      setTip(this.el, tip, this.tooltipType);
      this.syncLabel();
    }
    return this;
  }

  /** An icon alone is known by its tip. */
  syncLabel(): void {
    const { text, tooltip, ariaLabel, ariaAttributes } = this;
    if (!ariaLabel && !ariaAttributes?.['aria-label']) {
      // Tags go before entities are decoded, so `<b>Save &amp; close</b>` gives "Save & close". In
      // the other order an encoded `&lt;` could become part of a tag and be stripped. A label set
      // by the application is left alone.
      const label = !text && isString(tooltip) ? StringUtil.htmlDecode(Format.stripTags(tooltip)) : null;
      this.ariaEl.set({ 'aria-label': label });
    }
  }

  override getRefItems(deep?: boolean): any[] {
    const { menu } = this;
    // A menu that is still a bare config has no `isMenu` and is not listed. With `deep` its own
    // items follow it.
    return menu?.isMenu ? [menu, ...(deep ? menu.getRefItems(deep) : [])] : [];
  }

  override onDisable(): void {
    super.onDisable();
    // The hover class is taken off here so that it does not stay on a disabled button.
    this.removeOverCls();
    this.addCls(this._disabledCls);
    this.syncAnchor(false);
  }

  override onEnable(): void {
    super.onEnable();
    this.removeCls(this._disabledCls);
    this.syncAnchor(true);
  }

  override doDestroy(): void {
    const { menu } = this;
    if (this.rendered) {
      if (this.tooltip) {
        // Takes the tip off while the element still exists, so it must stay ahead of the call to
        // super.
        this.setTooltip(null);
      }
      ButtonManager.unregister(this);
    }
    this.repeater = destroy(this.repeater);
    // A menu that is to live on just loses its owner, and only if that is this button; one that
    // has passed to another owner keeps it.
    if (menu && this.destroyMenu) {
      this.menu = destroy(menu) as never;
    } else if (menu?.ownerCmp === this) {
      menu.ownerCmp = null;
    }
    super.doDestroy();
  }
}

declare module '../component/widgets' {
  interface Widgets {
    /**
     * Types the `wtype` "button" for configs. The key must equal the one given to `define`;
     * nothing of this exists at run time.
     */
    button: { type: Button; options: ButtonOptions };
  }
}
