import type { Model } from '../data/model/Model';
import { getActiveElement } from '../dom/elementTabOrder';
import { fly, getDom } from '../dom/lookups';
import type { AbstractView } from './AbstractView';
import { type ItemNode, linkedRecords } from './items';

interface State {
  /** How many changes of the items are being made, one inside the other. */
  changeDepth: number;
  /** The item that gets the focus when they are done. */
  keptItem?: KeptItem | null;
}

interface KeptItem {
  record: Model;
  index: number;
  /** The records below it, of which the first one left takes its place if its own has gone. */
  heirs: Model[];
  hadFocus: boolean;
}

export type ViewFocus = typeof viewFocus & State;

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
    // Something inside an item that was focused keeps the focus.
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

  // ---- While items change

  /**
   * Items change only in here. If some of the given ones have the focus, or without a list any of them, the view itself
   * has it until the outermost change is made. Then it goes back to the record, or to the one in its place.
   */
  changeRows<T>(this: AbstractView, change: () => T, nodes?: readonly ItemNode[]): T {
    this.changeDepth++;
    try {
      this.takeFocusFrom(nodes);
      return change();
    } finally {
      this.changeDepth--;
      this.finishUpdate();
    }
  },

  isChanging(this: AbstractView): boolean {
    return this.changeDepth + this.updateSuspendCounter > 0;
  },

  takeFocusFrom(this: AbstractView, nodes?: readonly ItemNode[]): void {
    const navigation = this.getNavigationModel();
    const record = navigation.getRecord();
    const item = navigation.getItem()?.dom;
    const active = getActiveElement();
    if (this.keptItem || !record || nodes?.every((node) => node !== item && !node.contains(active))) {
      return;
    }
    const index = navigation.getRecordIndex() ?? 0;
    // What stands beside the items isn't drawn anew.
    const hadFocus = getDom(this.getTargetEl()).contains(active);
    this.keptItem = { record, index, heirs: linkedRecords(this.all.slice(index + 1)), hadFocus };
    if (hadFocus) {
      focusQuietly(this, this.el.dom);
    }
  },

  returnFocus(this: AbstractView): void {
    const { keptItem, all } = this;
    const navigation = this.getNavigationModel();
    this.keptItem = null;
    // Listeners may have moved it.
    if (keptItem && navigation.getRecord() === keptItem.record) {
      const { record, index, heirs, hadFocus } = keptItem;
      const last = (all.startIndex ?? 0) + all.getCount() - 1;
      const next = last < 0 ? null : (firstShown(this, [record, ...heirs]) ?? Math.min(index, last));
      navigation.setPosition(next, null, false, true, next !== null);
      if (hadFocus && getActiveElement() === this.el.dom) {
        const item = navigation.getItem();
        if (item) {
          focusQuietly(this, item.dom);
        }
        this.itemFocused = !!item;
        this.syncTabStops();
      }
    }
    this.leaveOwnElement();
  },

  /** Hands the focus on when the view itself has it, though there are items now. */
  leaveOwnElement(this: AbstractView, _from?: Element | null): void {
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
