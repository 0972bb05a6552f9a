import { htmlEncode } from '../../core/StringUtil';
import { markup } from '../../core/text/markup';
import { ComboBox } from './ComboBox';
import type { LateEntry } from './LateEntry';
import type { TagField } from './TagField';

export type LateTags = typeof lateTags;

/** Texts that wait beside the input for a server to say what they are, so that people can go on with the next one. */
export const lateTags = {
  getLateTags(this: TagField): LateEntry[] {
    return this.lateEntries.filter(({ place }) => place === 'tag');
  },

  keepEntry(this: TagField, entry: LateEntry): void {
    if (entry.state === 'open') {
      entry.place = 'tag';
      this.lateEntries = [...this.lateEntries, entry];
      this.showLate();
    } else {
      ComboBox.prototype.keepEntry.call(this, entry);
    }
  },

  forgetEntries(this: TagField, place?: LateEntry['place']): void {
    const hadTags = this.getLateTags().length > 0;
    ComboBox.prototype.forgetEntries.call(this, place);
    if (hadTags && place !== 'input') {
      this.showLate();
    }
  },

  showLate(this: TagField): void {
    this.writeTags();
    this.refreshEmptyText();
  },

  getLateMarkup(this: TagField): string {
    const { tagItemCls, tagItemTextCls } = this;
    const write = ({ text }: LateEntry) =>
      markup`<li role="presentation" class="${tagItemCls} w-tagfield-item-late">` +
      markup`<div role="presentation" class="${tagItemTextCls}">${htmlEncode(text)}</div></li>`;
    return this.getLateTags().map(write).join('');
  },

  takeAnswer(this: TagField, entry: LateEntry): void {
    const { state, next } = entry;
    const record = entry.record ?? (this.createNewOnBlur && state === 'unknown' ? entry.text : null);
    const tags = this.getLateTags();
    if (record || !(this.forceSelection || state === 'failed')) {
      entry.place = null;
      this.showLate();
    }
    if (record) {
      this.enter(record, tags.slice(0, tags.indexOf(entry)), next);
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
    const wrong = this.getLateTags().find(({ state }) => state !== 'open');
    if (wrong && !this.hasFocus && !this.getTypedText()) {
      this.takeBack(wrong);
      this.showLate();
    }
  },
};
