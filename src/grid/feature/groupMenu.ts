import type { Grouper } from '../../core/collection/Grouper';
import { resumeLayouts, suspendLayouts } from '../../core/lang';
import type { MenuCheckItem } from '../../menu/MenuCheckItem';
import type { Column } from '../column/Column';
import type { Grouping } from './Grouping';

export interface GroupMenuState {
  /** What the store was grouped by before the groups were switched off. */
  lastGrouper: Grouper | null;
  /** The column that is hidden because the rows are grouped by it. */
  prunedHeader: Column | null;
  blockRefresh?: boolean;
}

/** Grouping by a column, and switching groups off and on, in the menu of the headers and in code. */
export const groupMenu = {
  /** Adds the feature's items to the menu, for this header container alone. */
  injectGroupingMenu(this: Grouping): void {
    const { headerCt } = this.view;
    const { showMenuBy } = headerCt;
    const { updateMenuItems } = this;
    headerCt.getMenuItems = this.getMenuItems();
    headerCt.showMenuBy = (event, target, column) => {
      updateMenuItems.call(this, column);
      showMenuBy.call(headerCt, event, target, column);
    };
  },

  getMenuItems(this: Grouping): () => any[] {
    const { headerCt } = this.view;
    const { getMenuItems } = headerCt;
    return () => [
      ...getMenuItems.call(headerCt),
      { wtype: 'menuseparator' },
      {
        itemId: 'groupMenuItem',
        iconCls: 'w-group-by-icon',
        text: this.groupByText,
        handler: this.onGroupMenuItemClick,
        scope: this,
      },
      ...(this.enableNoGroups
        ? [
            {
              wtype: 'menucheckitem',
              itemId: 'groupToggleMenuItem',
              text: this.showGroupsText,
              checked: !this.disabled && this.getGridStore().isGrouped(),
              checkHandler: this.onGroupToggleMenuItemClick,
              scope: this,
            },
          ]
        : []),
    ];
  },

  /** Shows what can be done with a column. */
  updateMenuItems(this: Grouping, column: Column): void {
    const menu = this.view.headerCt.getMenu();
    const isGrouped = this.getGridStore().isGrouped();
    menu.down('#groupMenuItem')?.setDisabled(!this.isGroupable(column));
    const toggle = menu.down('#groupToggleMenuItem');
    toggle?.setChecked(isGrouped, true);
    toggle?.setDisabled(!isGrouped && !this.lastGrouper);
  },

  isGroupable(this: Grouping, column: Column): boolean {
    const { headerCt } = this.view;
    return column.groupable !== false && !!column.dataIndex && headerCt.getVisibleGridColumns().length > 1;
  },

  onGroupMenuItemClick(this: Grouping): void {
    const { view } = this;
    const { dataIndex } = view.headerCt.getMenu().activeHeader;
    if (this.disabled) {
      this.lastGrouper = null;
      this.block();
      try {
        this.enable();
      } finally {
        this.unblock();
      }
    }
    view.isGrouping = true;
    this.getGridStore().group(this.getGrouper(dataIndex as string) ?? dataIndex);
  },

  onGroupToggleMenuItemClick(this: Grouping, _item: MenuCheckItem, checked: boolean): void {
    this[checked ? 'enable' : 'disable']();
  },

  block(this: Grouping, fromPartner?: boolean): void {
    this.setBlocked(true, fromPartner);
  },

  unblock(this: Grouping, fromPartner?: boolean): void {
    this.setBlocked(false, fromPartner);
  },

  setBlocked(this: Grouping, isBlocked: boolean, fromPartner?: boolean): void {
    this.blockRefresh = this.view.blockRefresh = isBlocked;
    if (!fromPartner) {
      (this.lockingPartner as Grouping | undefined)?.setBlocked(isBlocked, true);
    }
  },

  // ---- The column that the rows are grouped by

  /** Hides it, if it is to be hidden, and shows the one that was hidden before, in whichever half. */
  pruneGroupedHeader(this: Grouping): void {
    if (!this.hideGroupedHeader) {
      return;
    }
    const column = this.getGroupedHeader();
    const { prunedHeader: former } = this;
    suspendLayouts();
    try {
      for (const feature of [this, this.lockingPartner as Grouping | undefined]) {
        if (feature) {
          feature.prunedHeader = column;
        }
      }
      if (former && former !== column && !former.destroyed) {
        former.show();
      }
      if (column?.rendered) {
        column.hide();
      }
    } finally {
      resumeLayouts(true);
    }
  },

  getGroupedHeader(this: Grouping, field: string | null = this.getGroupField()): Column | null {
    const partner = this.lockingPartner;
    for (const view of field ? [this.view, partner?.view] : []) {
      const column = view?.headerCt.getGridColumns().find(({ dataIndex }) => dataIndex === field);
      if (column) {
        return column;
      }
    }
    return null;
  },

  /** The check item of a column in the list of columns. */
  getMenuItem(this: Grouping, dataIndex: string): any {
    const { headerCt } = this.view;
    const column = headerCt.getGridColumns().find((each) => each.dataIndex === dataIndex);
    return column ? headerCt.getMenuItemForHeader(headerCt.getMenu(), column) : null;
  },

  /** Titles are as wide as all columns together. */
  onColumnHideShow(this: Grouping): void {
    const { view } = this;
    const { menu } = view.headerCt;
    const count = view.getGridColumns().length;
    if (menu?.activeHeader && !menu.activeHeader.destroyed) {
      menu.down('#groupMenuItem')?.setDisabled(!this.isGroupable(menu.activeHeader));
    }
    if (view.rendered && count) {
      for (const cell of view.el.query<HTMLTableCellElement>(`td.${this.ctCls}`)) {
        cell.colSpan = count;
      }
    }
  },
};
