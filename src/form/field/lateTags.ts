import { htmlEncode } from '../../core/StringUtil';
import { markup } from '../../core/text/markup';
import type { Model } from '../../data/model/Model';
import { ComboBox } from './ComboBox';
import type { LateEntry } from './comboQueries';
import type { TagField } from './TagField';

export type LateTags = typeof lateTags;

/** Texts that wait beside the input for a server to say what they are, so that people can go on with the next one. */
export const lateTags = {
  keepEntry(this: TagField, entry: LateEntry): void {
    this.showLate([...this.lateEntries, entry]);
  },

  getLateEntries(this: TagField): LateEntry[] {
    return [...this.lateEntries, ...ComboBox.prototype.getLateEntries.call(this)];
  },

  forgetEntries(this: TagField): void {
    ComboBox.prototype.forgetEntries.call(this);
    if (this.lateEntries.length) {
      this.showLate([]);
    }
  },

  showLate(this: TagField, entries: LateEntry[]): void {
    this.lateEntries = entries;
    this.writeTags();
    this.refreshEmptyText();
  },

  getLateMarkup(this: TagField): string {
    const { tagItemCls, tagItemTextCls, lateEntries } = this;
    const write = ({ text }: LateEntry) =>
      markup`<li role="presentation" class="${tagItemCls} w-tagfield-item-late">` +
      markup`<div role="presentation" class="${tagItemTextCls}">${htmlEncode(text)}</div></li>`;
    return lateEntries.map(write).join('');
  },

  takeAnswer(this: TagField, entry: LateEntry, record: Model | null): void {
    const { lateEntries } = this;
    const index = lateEntries.indexOf(entry);
    if (record || !(this.forceSelection || entry.hasFailed)) {
      this.showLate(lateEntries.toSpliced(index, 1));
    }
    if (record) {
      this.enter(record, lateEntries.slice(0, index), entry.next);
    }
    if (!this.destroyed) {
      this.takeWrongBack();
    }
    if (this.validateOnBlur && !this.destroyed && !this.hasFocus && !this.getOpenEntries().length) {
      this.validate();
    }
  },

  /** Adds a value. Those that have been entered before it, but are still to come, will stand before it. */
  enter(this: TagField, part: any, earlier: readonly LateEntry[], next?: unknown): void {
    const { parts } = this;
    const place = parts.findIndex((each) => this.toValue(each) === next);
    for (const each of earlier) {
      each.next = each.next === next ? this.toValue(part) : each.next;
    }
    this.settle(parts.toSpliced(place < 0 ? parts.length : place, 0, part));
  },

  /** A text that nobody knows goes back into the input, to be put right, as soon as people have left that empty. */
  takeWrongBack(this: TagField): void {
    const wrong = this.lateEntries.find(({ isOver }) => isOver);
    if (wrong && !this.hasFocus && !this.getTypedText()) {
      this.showLate(this.lateEntries.filter((each) => each !== wrong));
      this.takeBack(wrong);
    }
  },
};
