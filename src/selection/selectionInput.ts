import type { BufferedStore } from '../data/buffered/BufferedStore';
import type { Model } from '../data/model/Model';
import type { DovaEvent } from '../event/DovaEvent';
import { keyCodes } from '../event/keyCodes';
import { holdsControl } from '../event/textKeys';
import type { SelectionModel } from './SelectionModel';
import type { Navigation } from './types';

export type SelectionInput = typeof selectionInput;

const { A, SPACE, UP, DOWN, LEFT, RIGHT, PAGE_UP, PAGE_DOWN, HOME, END } = keyCodes;

/** Keys that lead to another record. */
const moves = new Set<number>([UP, DOWN, LEFT, RIGHT, PAGE_UP, PAGE_DOWN, HOME, END]);

/** What keys and pointers do to a selection. */
export const selectionInput = {
  /** Selects as a click on the record would. */
  selectWithEvent(this: SelectionModel, record: Model, event: DovaEvent): void {
    const isSelected = this.isSelected(record);
    if (this.selectionMode === 'MULTI') {
      this.selectWithEventMulti(record, event, isSelected);
    } else if (this.selectionMode === 'SIMPLE') {
      this.selectWithEventSimple(record, event, isSelected);
    } else {
      this.selectWithEventSingle(record, event, isSelected);
    }
    if (!this.destroyed && !event.shiftKey) {
      this.setSelectionStart(this.isSelected(record) ? record : null);
    }
  },

  selectWithEventMulti(this: SelectionModel, record: Model, event: DovaEvent, isSelected: boolean): void {
    const { shiftKey } = event;
    const ctrlKey = holdsControl(event);
    const anchor = shiftKey ? this.getSelectionStart() : null;
    if (anchor) {
      this.selectFromAnchor(anchor, record, ctrlKey);
    } else if (ctrlKey) {
      this.toggle(record, isSelected);
    } else if (!isSelected) {
      this.doSelect(record);
    } else if (!shiftKey && this.getCount() > 1 && this.allowDeselect) {
      this.doDeselect(this.getSelection().filter(({ id }) => id !== record.id));
    }
  },

  selectWithEventSimple(this: SelectionModel, record: Model, _event: DovaEvent, isSelected: boolean): void {
    this.toggle(record, isSelected);
  },

  selectWithEventSingle(this: SelectionModel, record: Model, event: DovaEvent, isSelected: boolean): void {
    if (isSelected && this.allowDeselect && (holdsControl(event) || this.toggleOnClick)) {
      this.doDeselect(record);
    } else {
      this.doSelect(record);
    }
  },

  toggle(this: SelectionModel, record: Model, isSelected: boolean): void {
    if (!isSelected) {
      this.doSelect(record, true);
    } else if (this.allowDeselect) {
      this.doDeselect(record);
    }
  },

  /** Selects a range, whose beginning stays the beginning of the next one, as soon as all its rows are here. */
  selectFromAnchor(this: SelectionModel, anchor: Model, record: Model, keepExisting: boolean): void {
    const select = () => {
      this.selectRange(anchor, record, keepExisting);
      if (!this.destroyed) {
        this.setSelectionStart(anchor);
        if (this.isSelected(record)) {
          this.lastSelected = record;
        }
      }
    };
    const store = this.store as unknown as BufferedStore;
    if (store?.isBufferedStore) {
      // Whatever is selected meanwhile counts, not this.
      const count = ++this.changeCount;
      store.fetchRange(...this.normalizeRowRange(anchor, record), () => {
        if (!this.destroyed && this.changeCount === count) {
          select();
        }
      });
    } else {
      select();
    }
  },

  /** Whether an event leaves the selection as it is, although it has moved the focus. */
  vetoSelection(this: SelectionModel, event: DovaEvent): boolean {
    if (event.stopSelection) {
      return true;
    }
    return event.type !== 'keydown' && event.button !== 0
      ? this.ignoreRightMouseSelection || this.isSelected(event.record)
      : event.type === 'mousedown';
  },

  /** Called before a navigation changes anything. */
  onBeforeNavigate(_navigation: Navigation): void {},

  onNavigate(this: SelectionModel, navigation: Navigation): void {
    const { keyEvent, record, recordIndex, previousRecord } = navigation;
    if (!record || this.vetoSelection(keyEvent)) {
      return;
    }
    this.onBeforeNavigate(navigation);
    const ctrlKey = holdsControl(keyEvent) || !!navigation.ctrlKey;
    if (this.selectionMode === 'MULTI') {
      const start = this.getSelectionStart();
      // A range that begins here has nothing to do with the record that had the focus before.
      if (!start || (start !== record && !this.isSelected(previousRecord))) {
        this.setSelectionStart(previousRecord);
      }
      const anchor = keyEvent.shiftKey ? this.getSelectionStart() : null;
      if (navigation.selectionStart) {
        this.setSelectionStart(navigation.selectionStart);
      }
      this.navigateMulti(record, keyEvent, ctrlKey, anchor);
    } else if (this.selectionMode === 'SIMPLE') {
      if (ctrlKey && keyEvent.getCharCode() === A) {
        this.selectEverything();
      } else {
        this.toggle(record, this.isSelected(record));
      }
    } else {
      this.navigateSingle(record, keyEvent, ctrlKey);
    }
    if (!this.destroyed && !keyEvent.shiftKey && this.isSelected(record)) {
      this.setSelectionStart(record);
      this.selectionStartIdx = recordIndex;
    }
  },

  navigateMulti(
    this: SelectionModel,
    record: Model,
    event: DovaEvent,
    ctrlKey: boolean,
    anchor: Model | null,
  ): void {
    const key = event.getCharCode();
    if (ctrlKey && key === A) {
      this.selectEverything();
    } else if (anchor) {
      this.selectFromAnchor(anchor, record, ctrlKey);
    } else if (key === SPACE) {
      if (this.isSelected(record)) {
        this.toggle(record, true);
      } else {
        this.doSelect(record, ctrlKey);
      }
    } else if (!key) {
      this.selectWithEvent(record, event);
    } else if (!ctrlKey) {
      this.doSelect(record);
    }
  },

  navigateSingle(this: SelectionModel, record: Model, event: DovaEvent, ctrlKey: boolean): void {
    const key = event.getCharCode();
    if (ctrlKey) {
      return;
    }
    if (!key || key === SPACE) {
      this.selectWithEvent(record, event);
    } else if (moves.has(key)) {
      this.doSelect(record);
    }
  },

  selectEverything(this: SelectionModel): void {
    const last = this.store.getCount() - 1;
    this.updateSet(!this.isRangeSelected(0, last), () => this.selectRange(0, last));
  },
};
