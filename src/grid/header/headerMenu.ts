import { ComponentManager } from '../../component/ComponentManager';
import { DelayedTask } from '../../core/DelayedTask';
import type { DovaEvent } from '../../event/DovaEvent';
import { Menu } from '../../menu/Menu';
import { isKeyEvent } from '../../menu/MenuItem';
import type { Column } from '../column/Column';
import type { HeaderContainer } from './HeaderContainer';

/** The one menu of all headers. */
export interface HeaderMenuPopup extends Menu {
  /** The column that it is open for. */
  activeHeader: Column;
}

interface State {
  /** Made when the first header opens it. */
  menu?: HeaderMenuPopup | null;
  /** Brings the open list of columns up to date. */
  menuTask?: DelayedTask;
}

export type HeaderMenu = typeof headerMenu & State;

/** The check items of a menu, and of those below it, by the ids of their columns. */
function findCheckItems(menu: Menu | null | undefined): Map<string, any> {
  const items: any[] = menu?.query('menucheckitem[headerId]') ?? [];
  return new Map(items.map((item) => [item.headerId, item]));
}

/** The menu of the headers: it sorts by a column, and shows and hides them all. */
export const headerMenu = {
  getMenu(this: HeaderContainer): HeaderMenuPopup {
    if (!this.menu) {
      const { grid } = this.view ?? {};
      this.menu = new Menu({
        hideOnParentHide: false,
        items: this.getMenuItems(),
        listeners: { beforeshow: this.beforeMenuShow, hide: this.onMenuHide, scope: this },
      }) as HeaderMenuPopup;
      this.fireEvent('menucreate', this, this.menu);
      grid?.ownerGrid.fireEvent('headermenucreate', grid, this.menu, this);
    }
    return this.menu;
  },

  /** What the menu starts with. Others add to it, for each header container of its own. */
  getMenuItems(this: HeaderContainer): any[] {
    const sorting = [
      {
        itemId: 'ascItem',
        text: this.sortAscText,
        iconCls: this.menuSortAscCls,
        handler: this.onSortAscClick,
        scope: this,
      },
      {
        itemId: 'descItem',
        text: this.sortDescText,
        iconCls: this.menuSortDescCls,
        handler: this.onSortDescClick,
        scope: this,
      },
    ];
    return [...(this.sortable ? sorting : []), ...this.getColumnEntries()];
  },

  /** The entry with the list of the columns, and the line in front of it. */
  getColumnEntries(this: HeaderContainer): any[] {
    const menu = this.enableColumnHide ? this.getColumnMenu(this) : null;
    if (!menu) {
      return [];
    }
    const line = { wtype: 'menuseparator', itemId: 'columnItemSeparator' };
    const entry = {
      itemId: 'columnItem',
      text: this.columnsText,
      iconCls: this.menuColsIcon,
      menu,
      hideOnClick: false,
    };
    return this.sortable ? [line, entry] : [entry];
  },

  /** A check item for each column of a header container that can be hidden; null when there is none. */
  getColumnMenu(this: HeaderContainer, headerCt: HeaderContainer): any[] | null {
    const columns: Column[] = headerCt.items.items.filter((each: Column) => each.isColumn && each.hideable);
    const items = columns.map((column) => {
      const menu = column.isGroupHeader ? this.getColumnMenu(column) : null;
      return {
        wtype: 'menucheckitem',
        text: column.menuText || column.text,
        checked: !column.hidden,
        hideOnClick: false,
        headerId: column.id,
        checkHandler: this.onColumnCheckChange,
        scope: this,
        ...(menu ? { menu } : {}),
      };
    });
    return items.length ? items : null;
  },

  /** The list of the columns, once the menu is there. */
  getHeaderMenu(this: HeaderContainer): Menu | null {
    return this.menu?.child('#columnItem')?.menu ?? null;
  },

  getMenuItemForHeader(this: HeaderContainer, menu: Menu | null, column: Column | null): any {
    return (column && findCheckItems(menu).get(column.id)) ?? null;
  },

  // ---- Opening and closing

  /** The way to the menu was clicked: that closes the menu if it is open already. */
  onHeaderTriggerClick(this: HeaderContainer, column: Column, event: DovaEvent, target: any): void {
    if (
      column.fireEvent('headertriggerclick', this, column, event, target) === false ||
      this.fireEvent('headertriggerclick', this, column, event, target) === false ||
      this.destroyed
    ) {
      return;
    }
    const { activeMenu } = column;
    if (!activeMenu) {
      this.showMenuBy(event, target, column);
    } else if (isKeyEvent(event)) {
      activeMenu.focus();
    } else {
      activeMenu.hide();
    }
  },

  /** Opens the menu for a column, below an element. */
  showMenuBy(this: HeaderContainer, event: DovaEvent | null, target: any, column: Column): void {
    const menu = this.getMenu();
    menu.hide();
    menu.activeHeader = column;
    // While the focus is in the menu, it is in the column as well.
    menu.setOwnerCmp(column, true);
    column.setMenuActive(menu);
    menu.child('#ascItem')?.setDisabled(!column.sortable);
    menu.child('#descItem')?.setDisabled(!column.sortable);
    menu.autoFocus = isKeyEvent(event);
    menu.showBy(target, 'tl-bl?');
    if (!menu.isVisible()) {
      this.onMenuHide(menu);
    }
  },

  hideMenu(this: HeaderContainer): void {
    this.menu?.hide();
  },

  beforeMenuShow(this: HeaderContainer, menu: HeaderMenuPopup): void {
    if (!menu.child('#columnItem')) {
      menu.insert(this.sortable ? 2 : 0, this.getColumnEntries());
    }
    this.updateMenuDisabledState(menu);
  },

  onMenuHide(this: HeaderContainer, menu: HeaderMenuPopup): void {
    const { activeHeader } = menu;
    if (activeHeader && !activeHeader.destroyed) {
      activeHeader.setMenuActive(false);
    }
  },

  // ---- Choosing

  onSortAscClick(this: HeaderContainer): void {
    this.menu?.activeHeader.sort('ASC');
  },

  onSortDescClick(this: HeaderContainer): void {
    this.menu?.activeHeader.sort('DESC');
  },

  onColumnCheckChange(this: HeaderContainer, item: any, checked: boolean): void {
    const column: Column | undefined = ComponentManager.get(item.headerId);
    if (column?.rendered) {
      column[checked ? 'show' : 'hide']();
    } else if (column) {
      column.hidden = !checked;
    }
  },

  // ---- Keeping up with the columns

  /** Lets people hide all columns but the last one. */
  updateMenuDisabledState(this: HeaderContainer, menu?: Menu): void {
    for (const [id, item] of findCheckItems(menu ?? this.menu)) {
      const column: Column | undefined = ComponentManager.get(id);
      const isFree = !column || column.hidden || column.isHideable();
      if (!item.menu) {
        item.setDisabled(!isFree);
      } else if (isFree) {
        item.enableCheckChange();
      } else {
        // The columns below it can still be reached.
        item.disableCheckChange();
      }
    }
  },

  /** A column was shown or hidden: its check item follows. */
  syncMenuItem(this: HeaderContainer, column: Column, visible: boolean): void {
    const list = this.getHeaderMenu();
    this.getMenuItemForHeader(list, column)?.setChecked(visible, true);
    if (list?.isVisible()) {
      this.menuTask ??= new DelayedTask(this.updateMenuDisabledState, this);
      this.menuTask.delay(50);
    }
  },

  /** The columns are others now: the next time the menu opens, it gets a new list of them. */
  discardColumnsMenu(this: HeaderContainer): void {
    this.menu?.child('#columnItemSeparator')?.destroy();
    this.menu?.child('#columnItem')?.destroy();
  },
};
