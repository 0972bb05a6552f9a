import type { Button } from '../../../button/Button';
import { widget } from '../../../component/widgets';
import { define } from '../../../core/class/define';
import type { Menu } from '../../../menu/Menu';
import type { Toolbar } from '../../../toolbar/Toolbar';
import type { BoxEntry } from '../Box';
import { BoxOverflow } from './BoxOverflow';
import { describeEntry, syncEntry } from './menuEntries';

/** Hides the items that a line has no room for, and lists them in the menu of a button at its end. */
export class BoxOverflowMenu extends BoxOverflow {
  static {
    define(this, 'Dova.layout.container.boxOverflow.Menu', {
      alternateClassName: 'Dova.layout.boxOverflow.Menu',
      alias: ['box.overflow.Menu', 'box.overflow.menu'],
      type: 'menu',
      menuCls: 'w-box-menu',
      noItemsMenuText: '<div class="w-toolbar-no-items" role="menuitem">(None)</div>',
      /** What assistive technology calls the button. */
      triggerText: 'More',
      triggerTotalWidth: 0,
    });
  }

  declare menuCls: string;
  declare noItemsMenuText: string;
  declare triggerText: string;
  /** The items that are hidden for want of room, in their order. */
  declare menuItems: any[];
  declare menu: Menu;
  declare menuTrigger: Button;
  /** How much of the line the button takes. */
  declare triggerTotalWidth: number;
  declare private triggerHeight: number;
  /** The items that the run at work has found no room for. */
  declare private overflowing: any[];

  override construct(config?: any): void {
    this.menuItems = [];
    this.overflowing = [];
    super.construct(config);
  }

  // ---- The button

  override getSuffixConfig(): Record<string, any> {
    const { layout, menuCls, triggerText } = this;
    const owner = layout.owner as Toolbar;
    this.menu = widget('menu', { listeners: { beforeshow: this.beforeMenuShow, scope: this } });
    this.menuTrigger = widget('button', {
      id: `${owner.id}-menu-trigger`,
      cls: [`${menuCls}-after`, 'w-toolbar-item'],
      plain: owner.usePlainButtons,
      ownerCt: owner,
      ownerLayout: layout,
      iconCls: `w-${this.getOwnerType(owner)}-more-icon`,
      ui: owner.defaultButtonUI ?? 'default',
      ariaLabel: triggerText,
      ariaRole: owner.ariaRole === 'menubar' ? 'menuitem' : 'button',
      menu: this.menu,
      showEmptyMenu: true,
      arrowVisible: false,
      hidden: true,
    } as object);
    return this.menuTrigger.getRenderTree() as Record<string, any>;
  }

  override getOverflowCls(direction: string): string {
    return `${this.menuCls}-body-${direction}`;
  }

  /** Binds the button once its element is there. */
  captureChildElements(): void {
    if (this.menuTrigger.rendering) {
      this.menuTrigger.finishRender();
    }
  }

  private measureTrigger(): void {
    const { menuTrigger, layout } = this;
    const { getWidth, parallelMargins } = layout.names;
    const { el, hidden } = menuTrigger;
    el.show();
    const width = el[getWidth]();
    this.triggerTotalWidth = width && width + el.getMargin(parallelMargins);
    this.triggerHeight = el.getHeight();
    el.setVisible(!hidden);
  }

  showTrigger({ innerCtContext }: BoxEntry): void {
    const { menuTrigger, layout, triggerHeight } = this;
    menuTrigger.show();
    if (layout.horizontal) {
      menuTrigger.setLocalY(Math.round((innerCtContext.props.height - triggerHeight) / 2));
    }
  }

  hideTrigger(): void {
    const { menuTrigger } = this;
    if (menuTrigger?.rendered && !menuTrigger.hidden) {
      menuTrigger.hideMenu();
      menuTrigger.hide();
    }
  }

  // ---- A run of the layout: all items are measured, then those that don't fit are hidden

  /** Lets the layout see the items that the last run has hidden. Nobody is told, as they may be hidden again. */
  override beforeItems(): void {
    this.captureChildElements();
    this.menuItems = this.menuItems.filter((item) => isWanted(item));
    for (const item of this.menuItems) {
      setShown(item, true);
    }
  }

  override handleOverflow(ownerContext: BoxEntry): { reservedSpace: number } {
    const { x, width } = this.layout.names;
    const { childItems, state } = ownerContext;
    if (!this.triggerTotalWidth) {
      this.measureTrigger();
    }
    const { triggerTotalWidth } = this;
    const available = state.boxPlan!.targetSize[width] - triggerTotalWidth;
    const fitting = childItems.filter(({ props }) => props[x] + props[width] <= available);
    while (fitting.length && isSeparator(fitting.at(-1)!.target)) {
      // There is nothing left that it could part.
      fitting.pop();
    }
    this.overflowing = childItems.filter((item) => !fitting.includes(item)).map(({ target }) => target);
    return { reservedSpace: triggerTotalWidth };
  }

  override clearOverflow(): void {
    this.overflowing = [];
  }

  override finishedLayout(ownerContext: BoxEntry): void {
    const { owner } = this.layout;
    const { menuItems: former, overflowing } = this;
    this.menuItems = overflowing;
    // What changes here is part of this run.
    owner.suspendLayouts();
    try {
      for (const item of former) {
        setShown(item, false);
        if (!overflowing.includes(item)) {
          this.clearItem(item);
          item.show();
        }
      }
      for (const item of overflowing) {
        item.hide();
        // Hiding the item now for another reason takes this mark away.
        item.pendingShow = true;
      }
      if (overflowing.length) {
        this.showTrigger(ownerContext);
      } else {
        this.hideTrigger();
      }
    } finally {
      owner.resumeLayouts();
    }
    super.finishedLayout(ownerContext);
  }

  override onRemove(item: any): void {
    if (this.menuItems.includes(item)) {
      this.menuItems = this.menuItems.filter((each) => each !== item);
      if (isWanted(item) && !item.destroying) {
        setShown(item, true);
        this.clearItem(item);
      }
    }
    forgetEntry(item);
  }

  /** One item less in the menu may leave room for the others. */
  override onAllow(item: any, allowed: boolean): void {
    const { owner, running } = this.layout;
    if (!allowed && !running && this.menuItems.includes(item)) {
      owner.updateLayout();
    }
  }

  /** Gives an item back the menu that its entry has borrowed. */
  clearItem(item: any): void {
    if (item.menu && item.setMenu) {
      item.setMenu(item.menu, false);
    }
    item.pendingShow = null;
  }

  // ---- The menu

  beforeMenuShow(menu: any): void {
    menu.suspendLayouts();
    try {
      for (const entry of menu.removeAll(false)) {
        if (!entry.masterComponent) {
          entry.destroy();
        }
      }
      this.addComponents(menu, this.menuItems.filter(isWanted));
      if (!menu.items.length) {
        menu.add(this.noItemsMenuText);
      }
    } finally {
      menu.resumeLayouts();
    }
  }

  /** Adds entries for a list of items, and lines between groups. */
  private addComponents(menu: any, items: readonly any[]): void {
    let previous: any = null;
    for (const item of items) {
      const isLine = isSeparator(item);
      if (isLine ? !previous || isSeparator(previous) : isGap(item)) {
        continue;
      }
      if (previous && !isLine && !isSeparator(previous) && (isGroup(item) || isGroup(previous))) {
        menu.add('-');
      }
      this.addComponentToMenu(menu, item);
      previous = item;
    }
  }

  addComponentToMenu(menu: any, item: any): void {
    if (isSeparator(item)) {
      menu.add('-');
    } else if (isGroup(item)) {
      this.addComponents(
        menu,
        item.items.items.filter(({ hidden }: any) => !hidden),
      );
    } else if (!isGap(item)) {
      menu.add(item.overflowClone ?? this.makeEntry(menu, item));
      syncEntry(item, item.overflowClone);
    }
  }

  private makeEntry(menu: any, item: any): any {
    const config = this.createMenuConfig(item, !item.menu || !!item.isSplitButton);
    const isItem = item.isButton || item.isMenuItem || item.isCheckbox;
    const entry = isItem ? menu.lookupComponent(config) : new item.self(config);
    item.overflowClone = entry;
    item.overflowListeners = item.on({
      textchange: this.onButtonAttrChange,
      iconchange: this.onButtonAttrChange,
      glyphchange: this.onButtonAttrChange,
      toggle: this.onButtonToggle,
      change: this.onComponentStatusChange,
      enable: this.onComponentStatusChange,
      disable: this.onComponentStatusChange,
      destroy: forgetEntry,
      scope: this,
      destroyable: true,
    });
    return entry;
  }

  createMenuConfig(item: any, hideOnClick?: boolean): Record<string, any> {
    return describeEntry(item, hideOnClick);
  }

  onButtonAttrChange(button: any): void {
    this.onComponentStatusChange(button);
  }

  onButtonToggle(button: any): void {
    this.onComponentStatusChange(button);
  }

  onComponentStatusChange(item: any): void {
    if (item.overflowClone) {
      syncEntry(item, item.overflowClone);
    }
  }

  override destroy(): void {
    const { owner } = this.layout;
    for (const item of owner.destroying ? [] : this.menuItems) {
      setShown(item, isWanted(item));
      this.clearItem(item);
    }
    for (const item of owner.query?.('[overflowClone]') ?? []) {
      forgetEntry(item);
    }
    this.menuTrigger?.destroy();
    super.destroy();
  }
}

const isGap = (item: any): boolean => item.isWType('tbfill') || item.isWType('tbspacer');
const isSeparator = (item: any): boolean => item.isWType('tbseparator') || item.isWType('menuseparator');
/** Entries stand for single things, so those of a group are listed one by one. */
const isGroup = (item: any): boolean => !!item.isContainer && !item.isFormField;
/** Whether an item is hidden only for want of room. */
const isWanted = (item: any): boolean => item.hidden && !!item.pendingShow;

function setShown(item: any, shown: boolean): void {
  item.setHiddenState(!shown);
  item.el.setVisible(shown);
}

function forgetEntry(item: any): void {
  if (item.overflowClone) {
    item.overflowListeners.destroy();
    item.overflowClone.destroy();
    item.overflowClone = null;
  }
}
