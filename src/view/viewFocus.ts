import { emptyFn } from '../core/lang';
import type { Model } from '../data/model/Model';
import { getActiveElement } from '../dom/elementTabOrder';
import { fly, getDom } from '../dom/lookups';
import type { AbstractView } from './AbstractView';
import { type ItemNode, linkedRecords } from './items';

export type ViewFocus = typeof viewFocus;

/** Focuses a node without telling components, and without scrolling. */
function focusQuietly(view: AbstractView, node: HTMLElement): void {
  view.el.suspendFocusEvents();
  try {
    node.focus({ preventScroll: true });
  } finally {
    view.el.resumeFocusEvents();
  }
}

/** The first of some records that a view still shows. A load may bring another object for the same record. */
export function firstShown(
  { dataSource }: AbstractView,
  records: (Model | null | undefined)[],
): Model | null {
  for (const record of records) {
    const current = record && (dataSource.getById?.(record.id) ?? record);
    if (current && dataSource.indexOf(current) >= 0) {
      return current;
    }
  }
  return null;
}

/** A view is one stop of the Tab key, whose focus is on one of its items. */
export const viewFocus = {
  /** The last stop in the view: who comes back from behind it gets to the last item. */
  addTabGuard(this: AbstractView): void {
    this.tabGuardEl ??= this.el.createChild({
      cls: 'w-tab-guard w-tab-guard-after',
      tabindex: this.tabIndex,
      // All that a list may have beside its options.
      role: this.ariaRole === 'listbox' ? 'group' : null,
    });
  },

  /** Hands the focus on to an item: that of the element focused, else the one that had it last, else the first. */
  focusItems(this: AbstractView, target?: any, event?: any): void {
    const navigation = this.getNavigationModel();
    const isGuard = !!target && target === this.tabGuardEl?.dom;
    const item = isGuard ? null : this.getNode(target);
    const position = isGuard
      ? this.all.getCount() - 1
      : ((item && this.getRecord(item)) ?? navigation.getLastFocused() ?? 0);
    // Whoever focuses something in an item means that, not the item.
    navigation.setPosition(position, event, false, true, !!item && item !== target);
    this.itemFocused = navigation.getPosition() !== null;
    this.syncTabStops();
  },

  /** While an item has the focus the view's own stops are none, so that Tab leaves the view; nor is a disabled view. */
  syncTabStops(this: AbstractView): void {
    const tabIndex = this.itemFocused || this.disabled ? -1 : this.tabIndex;
    for (const element of [this.el, this.tabGuardEl]) {
      element?.dom?.setAttribute('tabindex', tabIndex);
    }
  },

  /** Takes what can be focused in the items out of the tab order, or gives it back. */
  toggleChildrenTabbability(this: AbstractView, enable: boolean): void {
    const target = fly(this.getTargetEl(), '_view');
    if (enable) {
      target.restoreTabbableState(true);
    } else {
      target.saveTabbableState({ skipSelf: true, includeSaved: false, excludeRoot: this.tabGuardEl });
    }
  },

  // ---- While items are drawn anew

  /**
   * Remembers which item has the focus, which goes to the view meanwhile. Answers a function that gives it back to the
   * record, or to the one in its place.
   */
  saveFocusState(this: AbstractView): () => void {
    const navigation = this.getNavigationModel();
    const record = navigation.getRecord();
    const index = navigation.getRecordIndex() ?? 0;
    if (!record) {
      return emptyFn;
    }
    const heirs = linkedRecords(this.all.slice(index + 1));
    // What stands beside the items isn't drawn anew.
    const isInside = getDom(this.getTargetEl()).contains(getActiveElement());
    if (isInside) {
      focusQuietly(this, this.el.dom);
    }
    return () => {
      // Listeners may have moved it.
      if (this.destroyed || navigation.destroyed || navigation.getRecord() !== record) {
        return;
      }
      const { all } = this;
      const last = (all.startIndex ?? 0) + all.getCount() - 1;
      if (last < 0) {
        navigation.setPosition(null, null, false, true);
      } else {
        navigation.setPosition(
          firstShown(this, [record, ...heirs]) ?? Math.min(index, last),
          null,
          false,
          true,
          true,
        );
      }
      const item = navigation.getItem();
      if (isInside && getActiveElement() === this.el.dom) {
        if (item) {
          focusQuietly(this, item.dom);
        }
        this.itemFocused = !!item;
        this.syncTabStops();
      }
    };
  },

  /** Saves the focus if one of the nodes has it, until all changes of the batch are made. */
  holdFocus(this: AbstractView, nodes?: readonly ItemNode[]): void {
    if (!this.restoreFocus) {
      const active = getActiveElement();
      const item = this.getNavigationModel().getItem()?.dom;
      if (!nodes || nodes.some((node) => node === item || node.contains(active))) {
        const restore = this.saveFocusState();
        this.restoreFocus = restore === emptyFn ? null : restore;
      }
    }
  },

  releaseFocus(this: AbstractView): void {
    const { restoreFocus } = this;
    if (!this.updateSuspendCounter) {
      this.restoreFocus = null;
      restoreFocus?.();
      this.leaveOwnElement();
    }
  },

  /** Hands the focus on when the view itself has it, though there are items now. */
  leaveOwnElement(this: AbstractView): void {
    if (this.itemFocused === undefined || !this.all.getCount() || getActiveElement() !== this.el.dom) {
      return;
    }
    const item = this.getNavigationModel().getItem()?.dom;
    if (item?.isConnected) {
      focusQuietly(this, item);
    } else {
      this.focusItems();
    }
  },
};
