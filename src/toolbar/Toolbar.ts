import type { Button, ButtonOptions } from '../button/Button';
import { FocusableContainer } from '../component/FocusableContainer';
import type { Items } from '../component/widgets';
import { Container, type ContainerOptions } from '../container/Container';
import { define } from '../core/class/define';
import { isString } from '../core/lang';
import type { DovaEvent } from '../event/DovaEvent';
import { isBeside } from '../layout/component/dockAxes';
import { ToolbarSeparator } from './items';

export interface ToolbarOptions extends Omit<ContainerOptions, 'items'> {
  /** Also texts: "-" for a line, " " for a gap, "->" pushes what follows to the far end; others are shown. */
  items: Items<ButtonOptions>;
  /** Whether the items stand in a column; a tool bar at the side of its owner's does without being told. */
  vertical: boolean;
  /** Lists the items that don't fit in a menu. */
  enableOverflow: boolean;
  /** What else to do when items don't fit, as the box layouts know it. */
  overflowHandler: string | object | null;
  /** Looks of buttons and fields that have none of their own. */
  defaultButtonUI: string;
  defaultFieldUI: string;
  /** The same for tool bars with the look "footer". */
  defaultFooterButtonUI: string;
  defaultFooterFieldUI: string;
  /** Whether an open menu follows the pointer from button to button. */
  trackMenus: boolean;
  /** False makes each item a stop of the Tab key. */
  enableFocusableContainer: boolean;
}

export interface Toolbar extends Omit<ToolbarOptions, keyof ContainerOptions>, FocusableContainer {
  /** Read by the overflow menu for its button; themes set it. */
  usePlainButtons?: boolean;
  /** @internal */
  ignoreBorderManagement?: boolean;
}

type Shortcuts = Record<string, string | object>;

/** Lines up buttons, fields, texts and what parts them. It is one stop of the Tab key. */
export class Toolbar extends Container {
  static {
    define(this, 'Dova.toolbar.Toolbar', {
      alternateClassName: 'Dova.Toolbar',
      wtype: 'toolbar',
      mixins: { focusablecontainer: FocusableContainer },
      isToolbar: true,
      baseCls: 'w-toolbar',
      itemCls: 'w-toolbar-item',
      ariaRole: 'toolbar',
      defaultType: 'button',
      layout: null,
      enableOverflow: false,
      overflowHandler: null,
      defaultButtonUI: 'default-toolbar',
      defaultFieldUI: 'default',
      defaultFooterButtonUI: 'default',
      defaultFooterFieldUI: 'default',
      trackMenus: true,
    });
  }

  /** Items given as texts. Any other text is shown as it is. */
  static readonly shortcuts: Shortcuts = { '-': 'tbseparator', ' ': 'tbspacer' };
  static readonly shortcutsHV: Record<'horizontal' | 'vertical', Shortcuts> = {
    horizontal: { '->': { wtype: 'tbfill', height: 0 } },
    vertical: { '->': { wtype: 'tbfill', width: 0 } },
  };

  declare readonly isToolbar: true;
  /** The button whose menu is open. */
  declare activeMenuBtn?: Button | null;

  constructor(options?: Partial<ToolbarOptions>) {
    super(options as Partial<ContainerOptions>);
  }

  override initComponent(): void {
    const { dock, layout, enableOverflow } = this;
    this.vertical ??= isBeside(dock);
    if (!layout?.isLayout) {
      const given = isString(layout) ? { type: layout } : layout;
      this.layout = {
        ...(this.vertical ? { type: 'vbox', align: 'stretchmax' } : { type: 'hbox', align: 'middle' }),
        ...given,
      };
      const overflowHandler = this.overflowHandler ?? (enableOverflow ? 'menu' : null);
      if (overflowHandler) {
        this.layout.overflowHandler = overflowHandler;
      }
    }
    if (this.vertical) {
      this.addClsWithUI('vertical');
    }
    if (this.ui === 'footer') {
      this.ignoreBorderManagement = true;
    }
    super.initComponent();
  }

  // ---- Items

  override lookupComponent(item: any): any {
    if (!isString(item) || item.startsWith('@')) {
      return super.lookupComponent(item);
    }
    const { shortcuts, shortcutsHV } = Toolbar;
    const shortcut = shortcutsHV[this.vertical ? 'vertical' : 'horizontal'][item] ?? shortcuts[item];
    const config = isString(shortcut)
      ? { wtype: shortcut }
      : { ...(shortcut ?? { wtype: 'tbtext', text: item }) };
    return super.lookupComponent(this.applyDefaults(config));
  }

  override applyDefaults(item: any): any {
    return isString(item) ? item : super.applyDefaults(item);
  }

  override onBeforeAdd(item: any): unknown {
    const isFooter = this.ui === 'footer';
    const buttonUI = isFooter ? this.defaultFooterButtonUI : this.defaultButtonUI;
    const fieldUI = isFooter ? this.defaultFooterFieldUI : this.defaultFieldUI;
    if (item.isSegmentedButton) {
      if (!item.rendered && item.getDefaultUI() === 'default' && !item.initialConfig.defaultUI) {
        item.setDefaultUI(buttonUI);
      }
    } else if (item instanceof ToolbarSeparator) {
      item.setUI(this.vertical ? 'vertical' : 'horizontal');
    } else if ((item.isButton || item.isFormField) && item.ui === 'default' && !Object.hasOwn(item, 'ui')) {
      item.ui = item.isButton ? buttonUI : fieldUI;
    }
    return super.onBeforeAdd(item);
  }

  override onAdd(item: any, index?: number): void {
    if (item.needArrowKeys && this.enableFocusableContainer) {
      // With such a child among them, each child is a tab stop.
      this.enableFocusableContainer = false;
      this.ariaRole = 'group';
      if (this.rendered) {
        this.ariaEl.dom.setAttribute('role', this.ariaRole);
        this.initFocusableContainer();
      }
    }
    super.onAdd(item, index);
    this.trackMenu(item);
  }

  override onRemove(item: any, destroying: boolean): void {
    super.onRemove(item, destroying);
    this.trackMenu(item, true);
  }

  override getRefItems(deep?: boolean): any[] {
    const items = super.getRefItems(deep);
    const { overflowHandler } = this.layout ?? {};
    const menu = deep && overflowHandler?.type === 'menu' ? overflowHandler.menu : null;
    return menu ? [...items, ...menu.getRefItems(deep)] : items;
  }

  override getChildItemsToDisable(): any[] {
    return [...new Set([...(this.items?.items ?? []), ...super.getChildItemsToDisable()])];
  }

  // ---- Menus that follow the pointer

  trackMenu(item: any, remove?: boolean): void {
    if (this.trackMenus && (item.menu || remove)) {
      this[remove ? 'mun' : 'mon'](item, {
        mouseover: this.onButtonOver,
        menushow: this.onButtonMenuShow,
        menuhide: this.onButtonMenuHide,
        scope: this,
      });
    }
  }

  onButtonOver(button: Button, event: DovaEvent): void {
    const { activeMenuBtn: active } = this;
    // A finger is over a button only as it clicks, which opens the menu by itself.
    if (active && active !== button && event.pointerType !== 'touch') {
      active.hideMenu();
      button.focus();
      if (button.menu) {
        // The menu may have hidden a moment ago, when the pointer went the other way.
        button.menu.lastHide = 0;
      }
      button.showMenu(event);
      this.activeMenuBtn = button.hasVisibleMenu() ? button : null;
    }
  }

  onButtonMenuShow(button: Button): void {
    this.activeMenuBtn = button;
  }

  onButtonMenuHide(): void {
    this.activeMenuBtn = null;
  }
}

declare module '../component/widgets' {
  interface Widgets {
    toolbar: { type: Toolbar; options: ToolbarOptions };
  }
}
