/*
 * Opens and closes groups and tells of it. A single group goes through `doCollapseExpand`, several
 * through `toggleAll`. Both let the data source change the rows while layouts are suspended, and
 * run `afterCollapseExpand` for this half and its locking partner only afterwards. Listeners may
 * destroy the feature on the way, hence the repeated checks of `destroyed`. Clicks and keys both
 * end in `onGroupClick`.
 */
import { resumeLayouts, suspendLayouts } from '../../core/lang';
import type { Model } from '../../data/model/Model';
import type { DovaEvent } from '../../event/DovaEvent';
import type { TableView } from '../view/TableView';
import type { Grouping } from './Grouping';

/** The value that a group's records have in common. */
type GroupName = string | number;

/**
 * True scrolls to the row and focuses it, an object is passed on as options, and false or
 * undefined leaves the scroll position alone.
 */
type Focus = boolean | Record<string, any> | undefined;

/** Opening and closing groups, in code and by the pointer. */
export const groupToggling = {
  isExpanded(this: Grouping, groupName: GroupName): boolean {
    return !this.getMetaGroup(groupName).isCollapsed;
  },

  // Looks at the meta groups in the cache. If there are none, this and `isAllCollapsed` are both
  // true.
  isAllExpanded(this: Grouping): boolean {
    return [...this.metaGroupCache.values()].every(({ isCollapsed }) => !isCollapsed);
  },

  isAllCollapsed(this: Grouping): boolean {
    return [...this.metaGroupCache.values()].every(({ isCollapsed }) => isCollapsed);
  },

  // A record without a group counts as not collapsed.
  isInCollapsedGroup(this: Grouping, record: Model): boolean {
    const group = this.getGroup(record);
    return !!group && this.getMetaGroup(group).isCollapsed;
  },

  // ---- One group

  /** Opens a group. With `focus`, which can be options of `ensureVisible`, its first row is brought into sight. */
  expand(this: Grouping, groupName: GroupName, focus?: Focus): void {
    this.doCollapseExpand(false, groupName, focus);
  },

  collapse(this: Grouping, groupName: GroupName, focus?: Focus): void {
    this.doCollapseExpand(true, groupName, focus);
  },

  // Does nothing, and fires no event, without a data source, for an unknown group, or when the
  // group is already in the wanted state.
  doCollapseExpand(this: Grouping, isCollapsed: boolean, given: GroupName, focus?: Focus): void {
    const { dataSource } = this;
    const partner = this.lockingPartner as Grouping | undefined;
    const group = this.getGroup(given);
    if (!dataSource || !group || this.getMetaGroup(group).isCollapsed === isCollapsed) {
      return;
    }
    // The name given can be a number. Events and later lookups use the group's own key.
    const groupName = group.getGroupKey();
    const options = focus === true ? { focus } : focus || undefined;
    // Stays set while listeners of both halves run, and is cleared even if one of them throws.
    this.isExpandingOrCollapsing = true;
    try {
      suspendLayouts();
      try {
        dataSource[isCollapsed ? 'collapseGroup' : 'expandGroup'](group);
      } finally {
        resumeLayouts(true);
      }
      if (!this.destroyed) {
        this.afterCollapseExpand(isCollapsed, groupName, options);
        // The partner scrolls as well but never takes the focus, which can be in one half only.
        partner?.afterCollapseExpand(isCollapsed, groupName, options && { ...options, focus: false });
      }
    } finally {
      this.isExpandingOrCollapsing = false;
    }
  },

  afterCollapseExpand(this: Grouping, isCollapsed: boolean, groupName: string, focus?: Focus): void {
    const { view, grid, dataSource } = this;
    view.fireEvent(
      isCollapsed ? 'groupcollapse' : 'groupexpand',
      view,
      this.getHeaderNode(groupName),
      groupName,
    );
    // Looked up again by name after the event, since a listener may have destroyed the feature or
    // changed the groups.
    const group = !this.destroyed && focus ? this.getGroup(groupName) : null;
    if (group && dataSource) {
      const options = focus === true ? { focus } : (focus as object);
      // The records of a closed group are no longer rows, so its placeholder is brought into
      // sight, without focus.
      if (isCollapsed) {
        grid.ensureVisible(dataSource.getGroupPlaceholder(group), { ...options, focus: false });
      } else {
        grid.ensureVisible(group.first(), options);
      }
    }
  },

  // ---- Several at once

  expandAll(this: Grouping): void {
    this.toggleAll(() => false, true);
  },

  collapseAll(this: Grouping): void {
    this.toggleAll(() => true, true);
  },

  /** Opens and closes groups with one drawing of the rows. Tells of those that change, or of all. */
  toggleAll(this: Grouping, isToCollapse: (groupName: string) => boolean, tellsOfAll?: boolean): void {
    const { dataSource } = this;
    if (!dataSource) {
      return;
    }
    const told: [groupName: string, isCollapsed: boolean][] = [];
    for (const [groupName, metaGroup] of this.metaGroupCache) {
      const isCollapsed = isToCollapse(groupName);
      // Compared before the state is overwritten. With A open and B and C closed, a Ctrl click on
      // B tells that A closed and B opened, and says nothing of C.
      if (tellsOfAll || metaGroup.isCollapsed !== isCollapsed) {
        told.push([groupName, isCollapsed]);
      }
      metaGroup.isCollapsed = isCollapsed;
    }
    suspendLayouts();
    try {
      // Called once, after all states are set, so the rows are built from the final state.
      dataSource.onDataChanged();
    } finally {
      resumeLayouts(true);
    }
    for (const [groupName, isCollapsed] of told) {
      if (!this.destroyed) {
        this.afterCollapseExpand(isCollapsed, groupName);
        (this.lockingPartner as Grouping | undefined)?.afterCollapseExpand(isCollapsed, groupName);
      }
    }
  },

  // ---- Pointer and keys

  onGroupMousedown(
    this: Grouping,
    _view: TableView,
    _header: HTMLElement,
    _groupName: string,
    event: DovaEvent,
  ): void {
    // A mouse press would otherwise start a text selection or move the focus. Other pointers keep
    // their default.
    if (event.pointerType === 'mouse') {
      event.preventDefault();
    }
  },

  /** Opens or closes a group. With the Ctrl key it is the only open one then. */
  onGroupClick(
    this: Grouping,
    _view: TableView,
    _header: HTMLElement,
    groupName: string,
    event: DovaEvent,
  ): void {
    if (!this.collapsible) {
      return;
    }
    if (event.ctrlKey) {
      this.toggleAll((each) => each !== groupName);
      this.showTitle(groupName);
    } else {
      // The present state is the wanted one turned round: an expanded group gives true, which
      // means collapse.
      this.doCollapseExpand(this.isExpanded(groupName), groupName);
    }
  },

  /** Brings the title of an open group into sight. */
  showTitle(this: Grouping, groupName: string): void {
    // The first record is brought into sight before the title's node is asked for. The listeners
    // called by `toggleAll` may have destroyed the feature by now.
    const first = this.destroyed ? null : this.getGroup(groupName)?.first();
    if (first) {
      this.grid.ensureVisible(first);
      this.view.scrollElIntoView(this.getHeaderNode(groupName));
    }
  },

  // Keys pressed outside a group's title give no name and are ignored. With Ctrl held, a key acts
  // like a Ctrl click.
  onGroupKey(this: Grouping, _key: unknown, event: DovaEvent): void {
    const groupName = this.getGroupName(event.target);
    if (groupName !== undefined) {
      this.onGroupClick(this.view, event.target, groupName, event);
    }
  },
};
