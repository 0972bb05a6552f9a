/*
 * Handles keys, clicks and the caret for a field whose values stand as tags before its input. Two
 * selections are at work: selectionModel holds the tags that are marked, while a value is removed
 * by deselecting its record in pickerSelectionModel. Keys reach the tags only while the input is
 * empty, and preventKeyUpEvent carries over from a handled press to its release, which is then
 * swallowed. Listeners may destroy the field, hence the checks of destroyed after some calls.
 */
import { StringUtil } from '../../core/StringUtil';
import type { Model } from '../../data/model/Model';
import type { DovaEvent } from '../../event/DovaEvent';
import { keyCodes } from '../../event/keyCodes';
import { holdsControl } from '../../event/textKeys';
import type { TagField } from './TagField';

export type TagKeys = typeof tagKeys;

const { A, BACKSPACE, DELETE, ENTER, LEFT, RIGHT } = keyCodes;

/** The key code that stands for keys which an input method has taken. */
const TAKEN = 229;

/** What keys and pointer do to the tags. */
export const tagKeys = {
  onKeyDown(this: TagField, event: DovaEvent): any {
    const { inputEl, picker, selectionModel } = this;
    const key = event.getKey();
    const hasText = !!inputEl.dom.value;
    const { isComposing, repeat: isRepeated } = event.browserEvent;
    const isTaken = isComposing || key === TAKEN;
    // While an input method is composing, Backspace and the arrows belong to its unfinished text,
    // so they mustn't move or remove tags.
    if (this.destroyed || this.readOnly || this.disabled || !this.editable || isTaken) {
      return undefined;
    }
    // Who holds the key down to erase a text doesn't mean the tags before it.
    this.isErasing = hasText || (isRepeated && !!this.isErasing);
    if (!hasText && !this.isErasing && this.valueCollection.length && this.onTagKey(event, key)) {
      // With Ctrl+A, the control key may come up before A does. Keeping the code of A swallows
      // that release too and goes on waiting until A itself comes up; with true, the next release
      // ends the waiting, whichever key it is.
      this.preventKeyUpEvent = key === A ? A : true;
      event.stopEvent();
      return false;
    }
    if (this.isExpanded && picker.highlightedItem && key === ENTER) {
      // The list takes the item.
      this.preventKeyUpEvent = true;
    }
    if (this.enableKeyEvents) {
      this.fireEvent('keydown', this, event);
    }
    // An ordinary key starts a text, so marks on tags are dropped. Otherwise a later Backspace in
    // the emptied input would remove the tag marked earlier instead of the last one.
    if (!event.isSpecialKey() && !event.hasModifier() && !this.destroyed) {
      selectionModel.deselectAll();
    }
    return undefined;
  },

  /** Moves among the tags, or removes some; true when the key means them. */
  onTagKey(this: TagField, event: DovaEvent, key: number): boolean {
    const { selectionModel } = this;
    const records = this.getValueRecords();
    const last = records.length - 1;
    const selected = selectionModel.getLastSelected();
    const position = selected ? records.indexOf(selected) : -1;
    // Position is -1 when no tag is marked: Backspace then takes the last tag, while Delete does
    // nothing here. Left on the first tag and Shift+Right on the last one match no branch, so the
    // key keeps its usual effect.
    if ((key === BACKSPACE && this.clearOnBackspace) || (key === DELETE && position >= 0)) {
      this.removeByKey(position);
    } else if (key === LEFT && position < 0) {
      selectionModel.select(records[last]);
    } else if (key === LEFT && position > 0) {
      selectionModel.select(records[position - 1], event.shiftKey);
    } else if (key === RIGHT && position >= 0 && position < last) {
      selectionModel.select(records[position + 1], event.shiftKey);
    } else if (key === RIGHT && position === last && !event.shiftKey) {
      selectionModel.deselectAll();
    } else if (key === A && holdsControl(event)) {
      selectionModel.selectAll();
    } else {
      return false;
    }
    return true;
  },

  /** Removes the selected tags, or the last one, and selects the one that is next. */
  removeByKey(this: TagField, position: number): void {
    const { selectionModel, pickerSelectionModel } = this;
    const records = this.getValueRecords();
    const selected: Model[] = selectionModel.getSelection();
    const removed = selected.length ? selected : records.slice(-1);
    const labels = this.listLabels(removed);
    selectionModel.deselectAll();
    // Nobody is asked about keys.
    pickerSelectionModel.deselect(removed, true);
    if (this.destroyed) {
      return;
    }
    this.announce(this.ariaDeselectedText, labels);
    const left = this.getValueRecords();
    // With one marked tag, the one that moves into its place is next: removing B at 1 from A, B, C
    // leaves A, C and marks C. Removing C at 2 gives min(2, 1) = 1, so B. After several, or none
    // marked, it is the last one left. An emptied field gives undefined, and nothing is marked.
    const next = selected.length === 1 ? left[Math.min(position, left.length - 1)] : left.at(-1);
    if (next) {
      selectionModel.select(next);
    }
  },

  onKeyUp(this: TagField, event: DovaEvent): any {
    const { preventKeyUpEvent } = this;
    if (preventKeyUpEvent) {
      event.stopEvent();
      if (preventKeyUpEvent === true || preventKeyUpEvent === event.getKey()) {
        this.preventKeyUpEvent = false;
      }
      return false;
    }
    this.fireEvent('keyup', this, event);
    return undefined;
  },

  /** Tells assistive technology of what a key has done. */
  announce(this: TagField, sentence: string, names: string): void {
    if (this.ariaErrorEl) {
      this.ariaErrorEl.dom.textContent = StringUtil.format(sentence, names);
    }
  },

  // Closing an open list comes first and leaves the marks alone; only with the list closed does
  // Esc take them off.
  onEsc(this: TagField, event: DovaEvent): void {
    this.doQueryTask.cancel();
    if (this.isExpanded) {
      this.collapse();
    } else {
      this.selectionModel.deselectAll();
    }
    event.stopEvent();
  },

  // ---- The pointer

  /** Keeps the focus in the input, where a press sets the caret. */
  onItemMouseDown(this: TagField, event: DovaEvent): void {
    if (event.target !== this.inputEl.dom) {
      event.preventDefault();
    }
  },

  onItemListClick(this: TagField, event: DovaEvent): void {
    const { inputEl, selectionModel } = this;
    const tag = event.getTarget(this.tagItemSelector);
    const isInText = event.target === inputEl.dom && !!inputEl.dom.value;
    event.stopPropagation();
    if (this.readOnly || this.disabled || isInText) {
      return;
    }
    // The close element lies inside its tag, so a click on it finds both. Tested second, it would
    // only toggle the mark.
    if (tag && event.getTarget(this.tagItemCloseSelector)) {
      this.removeByListItemNode(tag);
    } else if (tag) {
      this.toggleSelectionByListItemNode(tag, event.shiftKey);
    } else {
      selectionModel.deselectAll();
    }
    if (this.destroyed) {
      return;
    }
    // Focus would bring up the on-screen keyboard, which a tap on a tag doesn't call for. A tap
    // beside the tags still focuses the input.
    if (!tag || event.pointerType !== 'touch') {
      inputEl.dom.focus();
    }
    if (!tag && this.triggerOnClick) {
      this.onTriggerClick(event);
    }
  },

  toggleSelectionByListItemNode(this: TagField, node: HTMLElement, keepExisting?: boolean): void {
    const { selectionModel } = this;
    const record = this.getRecordByListItemNode(node);
    // Tags still waiting for an answer have no record, so a click on them changes no mark.
    if (record && selectionModel.isSelected(record)) {
      selectionModel.deselect(record);
    } else if (record) {
      selectionModel.select(record, keepExisting);
    }
  },

  removeByListItemNode(this: TagField, node: HTMLElement): void {
    const record = this.getRecordByListItemNode(node);
    if (record) {
      this.pickerSelectionModel.deselect(record);
      if (!this.destroyed && this.valueCollection.length) {
        this.fireSelect();
      }
    }
  },

  // ---- The caret

  getCursorPosition(this: TagField): number {
    return this.inputEl.dom.selectionStart;
  },

  // A bare caret has equal ends, such as 3 and 3, and doesn't count as selected text.
  hasSelectedText(this: TagField): boolean {
    const { selectionStart, selectionEnd } = this.inputEl.dom;
    return selectionStart !== selectionEnd;
  },
};
