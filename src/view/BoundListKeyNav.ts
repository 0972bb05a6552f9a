import { define } from '../core/class/define';
import type { Model } from '../data/model/Model';
import type { DovaElement } from '../dom/DovaElement';
import { fly } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import { KeyNav } from '../event/KeyNav';
import type { BoundList } from './BoundList';
import { isControlEvent } from './items';
import { NavigationModel } from './NavigationModel';

export interface BoundListKeyNav {
  view?: BoundList | null;
}

/**
 * Moves the highlight of a field's list by the keys that are typed in the field, which keeps the focus. Nothing is
 * selected before one of those that say so.
 */
export class BoundListKeyNav extends NavigationModel {
  static {
    define(this, 'Dova.view.BoundListKeyNav', {
      alias: 'view.navigation.boundlist',
      navigateOnSpace: true,
    });
  }

  /** Whether Space selects; fields in which people type turn that off. */
  declare navigateOnSpace: boolean;
  /** Keys typed in the field, heard only while the list is open. */
  declare fieldKeyNav?: KeyNav | null;
  /** Whether people have gone to what stands out. When the list opens, and after each choice, something does by itself. */
  declare private isAimed?: boolean;

  // ---- Where keys come from

  override initKeyNav(view: BoundList): void {
    const { pickerField: field } = view;
    if (!this.keyNav) {
      super.initKeyNav(view);
      this.addKeyBindings({ esc: this.onKeyEsc });
    }
    if (field && !field.rendered) {
      this.mon(field, 'render', () => this.initKeyNav(view), this, { single: true });
    } else if (field) {
      this.fieldKeyNav = new KeyNav({
        target: field.inputEl,
        forceKeyDown: true,
        priority: 1001,
        disabled: true,
        scope: this,
        ...this.getKeyBindings(),
        tab: this.onKeyTab,
      });
    }
  }

  override getViewListeners(view: BoundList): Record<string, any> {
    return { ...super.getViewListeners(view), containerkeydown: this.onContainerKeyDown };
  }

  override processViewEvent(
    view: BoundList,
    _record: Model,
    _item: HTMLElement,
    _index: number,
    event: DovaEvent,
  ): DovaEvent | undefined {
    if (event.getKey() === event['ESC']) {
      if (fly(event.target, '_view').isInputField()) {
        // Keys of input fields are left to them, but for this one.
        event.target = event.target.parentNode as HTMLElement;
      }
      return event;
    }
    return event.within(view.listWrap) && !isControlEvent(event) ? event : undefined;
  }

  /** Keys typed beside the items, such as in the number of a page. */
  onContainerKeyDown(_view: BoundList, event: DovaEvent): void {
    if (event.getKey() === event['ESC']) {
      this.onKeyEsc();
      event.stopEvent();
    }
  }

  override enable(): void {
    super.enable();
    this.fieldKeyNav?.enable();
    this.isAimed = false;
  }

  override disable(): void {
    super.disable();
    this.fieldKeyNav?.disable();
  }

  // ---- The highlight, which stands for the position

  override focusItem(item: DovaElement): void {
    const { view } = this;
    if (view) {
      view.highlightItem(item);
      item.scrollIntoView(view.listWrap, false);
    }
  }

  /** The record that stands out. The pointer may have moved the highlight since the last key. */
  getHighlighted(): Model | null {
    const { highlightedItem } = this.view as BoundList;
    const record = highlightedItem ? this.view?.getRecord(highlightedItem) : null;
    if (record && record !== this.record) {
      this.setPosition(record);
    }
    return record;
  }

  /** Leaves the focus in the field. */
  override onItemMouseDown(
    view: BoundList,
    record: Model,
    item: HTMLElement,
    index: number,
    event: DovaEvent,
  ): void {
    super.onItemMouseDown(view, record, item, index, event);
    if (event.pointerType === 'mouse' || view.pickerField) {
      event.preventDefault();
    }
  }

  override onContainerMouseDown(view: BoundList, event: DovaEvent): void {
    if (view.pickerField && event.within(view.listWrap)) {
      event.preventDefault();
    }
  }

  // ---- Keys

  private moveHighlight(event: DovaEvent, by: number): void {
    const { all, highlightedItem } = this.view as BoundList;
    this.isAimed = true;
    const count = all.getCount();
    const index = highlightedItem ? all.indexOf(highlightedItem) : -1;
    if (count) {
      this.setPosition(index < 0 ? (by < 0 ? count - 1 : 0) : (index + by + count) % count);
    }
    event.preventDefault();
  }

  override onKeyUp(event: DovaEvent): unknown {
    this.moveHighlight(event, -1);
    return undefined;
  }

  override onKeyDown(event: DovaEvent): unknown {
    this.moveHighlight(event, 1);
    return undefined;
  }

  /** Left and Right move the caret in the field. */
  override onKeyLeft(_event: DovaEvent): unknown {
    return true;
  }

  override onKeyRight(_event: DovaEvent): unknown {
    return true;
  }

  /** Whether keys such as Home mean the text that is being typed, not the list. */
  private isForText(): boolean {
    return !!this.view?.pickerField?.isTyping?.();
  }

  override onKeyHome(event: DovaEvent): unknown {
    this.isAimed = true;
    return this.isForText() || super.onKeyHome(event);
  }

  override onKeyEnd(event: DovaEvent): unknown {
    this.isAimed = true;
    return this.isForText() || super.onKeyEnd(event);
  }

  override onSelectAllKeyPress(event: DovaEvent): unknown {
    return this.isForText() || super.onSelectAllKeyPress(event);
  }

  override onKeySpace(event: DovaEvent): unknown {
    if (this.navigateOnSpace && this.getHighlighted()) {
      super.onKeySpace(event);
      this.isAimed = false;
    }
    return true;
  }

  override onKeyEnter(event: DovaEvent): unknown {
    const { pickerField: field } = this.view as BoundList;
    const model = (this.view as BoundList).getSelectionModel();
    const count = model.getCount();
    event.stopEvent();
    this.selectHighlighted(event);
    if (field && !field.destroyed) {
      if (!model.destroyed && model.getCount() === count) {
        field.collapse();
      }
      field.fireEvent('specialkey', field, event, { fromBoundList: true });
    }
    return false;
  }

  onKeyTab(event: DovaEvent): unknown {
    const { view } = this;
    const field = view?.pickerField;
    if (field && view.isVisible()) {
      if (field.selectOnTab && (this.takesByItself() || this.isAimed || this.isForText())) {
        this.selectHighlighted(event);
      }
      field.collapse();
    }
    return true;
  }

  /** Whether Tab takes what stands out by itself. Where there are several values, that would add to them. */
  protected takesByItself(): boolean {
    return !this.view?.pickerField?.multiSelect;
  }

  onKeyEsc(): void {
    this.view?.pickerField?.collapse();
  }

  selectHighlighted(event: DovaEvent): void {
    const view = this.view as BoundList;
    const record = this.getHighlighted();
    const model = view.getSelectionModel();
    // Typing the name of a selected item doesn't deselect it, nor does another Enter.
    const isToggling = event.getKey() !== event['TAB'] && !!this.isAimed && !this.isForText();
    this.isAimed = false;
    if (!record || (!isToggling && model.isSelected(record))) {
      return;
    }
    const index = this.getRecordIndex() ?? 0;
    model.selectWithEvent(record, event);
    // A field may filter out what has been chosen.
    if (!this.destroyed && !view.destroyed && view.store.indexOf(record) < 0) {
      this.setPosition(Math.min(index, view.store.getCount() - 1));
    }
  }

  override destroy(): void {
    if (!this.destroyed) {
      this.fieldKeyNav?.destroy();
      super.destroy();
    }
  }
}

/** For fields that show what is selected beside their input: Space selects as long as nothing is typed. */
export class TagKeyNav extends BoundListKeyNav {
  static {
    define(this, 'Dova.view.TagKeyNav', { alias: 'view.navigation.tagfield' });
  }

  protected override takesByItself(): boolean {
    return false;
  }

  override onKeySpace(event: DovaEvent): unknown {
    const field = this.view?.pickerField;
    if (!field?.isExpanded || field.inputEl.dom.value) {
      return true;
    }
    field.preventKeyUpEvent = true;
    this.navigateOnSpace = true;
    super.onKeySpace(event);
    event.stopEvent();
    return false;
  }
}
