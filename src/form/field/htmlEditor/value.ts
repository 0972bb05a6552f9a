import { markup } from '../../../core/text/markup';
import type { DovaElement } from '../../../dom/DovaElement';
import { Field } from '../Field';
import type { HtmlEditor } from '../HtmlEditor';

interface State {
  /** Has the value as markup. It is sent with forms, and shown to edit the source. */
  textareaEl: DovaElement;
  /** What the text area held after it was last written or read: browsers turn line breaks into their own. */
  textareaText: string;
  /** Whether something has happened in the frame since it was last read. */
  frameChanged: boolean;
  /** A value that was written into the frame, and the markup that the browser has made of it. */
  pushed: { value: string; markup: string };
  /** Whether listeners are hearing of a sync. They may ask for the value. */
  isSyncing: boolean;
}

export type Value = typeof value & State;

const toText = (given: unknown): string => (given == null ? '' : String(given));

/** Markup as nodes of the frame's document, without those that would lead it to another page. */
export function parseMarkup(doc: Document, markup: string): DocumentFragment {
  const block = doc.createElement('div');
  block.innerHTML = markup;
  for (const node of block.querySelectorAll('meta[http-equiv]')) {
    node.remove();
  }
  const range = doc.createRange();
  range.selectNodeContents(block);
  return range.extractContents();
}

/** The value's way between the text area and the frame. */
export const value = {
  getValue(this: HtmlEditor): string {
    if (!this.sourceEditMode) {
      this.syncValue();
    }
    return this.readTextarea();
  },

  /** Writes the value where it differs from what is there, of which the last key may be a moment old. */
  setValue(this: HtmlEditor, given: unknown): HtmlEditor {
    const text = toText(given);
    if (text !== this.getValue()) {
      this.writeTextarea(text);
      this.pushValue();
      Field.prototype.setValue.call(this, text);
    }
    return this;
  },

  isEqual(this: HtmlEditor, a: unknown, b: unknown): boolean {
    return this.isEqualAsString(a, b);
  },

  /** The value, with what people have typed into the source. */
  readTextarea(this: HtmlEditor): string {
    const text: string | undefined = this.textareaEl?.dom?.value;
    if (text !== undefined && text !== this.textareaText) {
      this.textareaText = text;
      this.value = text;
    }
    return this.value;
  },

  writeTextarea(this: HtmlEditor, text: string): void {
    const dom = this.textareaEl?.dom;
    this.value = text;
    if (dom) {
      dom.value = text;
      this.textareaText = dom.value;
    } else {
      this.inputCmp.renderData['value'] = text;
    }
  },

  // ---- From the frame

  /** Brings what people have written in the frame to the text area. */
  syncValue(this: HtmlEditor): void {
    if (!this.initialized || this.isSyncing) {
      return;
    }
    const former = this.readTextarea();
    // The observer hears of changes only when the running code has ended.
    if (this.frameObserver?.takeRecords().length) {
      this.frameChanged = true;
    }
    const markup = this.frameChanged ? this.readFrame() : former;
    this.isSyncing = true;
    try {
      if (this.fireEvent('beforesync', this, markup) === false || this.destroyed) {
        return;
      }
      this.frameChanged = false;
      if (markup !== former) {
        this.writeTextarea(markup);
      }
      this.fireEvent('sync', this, markup);
    } finally {
      this.isSyncing = false;
    }
    if (markup !== former && !this.destroyed) {
      this.checkChange();
    }
  },

  /** The value that the frame shows. Untouched, it is as it was given, however the browser writes it. */
  readFrame(this: HtmlEditor): string {
    const { pushed } = this;
    const markup = this.readFrameMarkup();
    if (markup === pushed.markup) {
      return pushed.value;
    }
    // What held the place of an empty text may stand anywhere in what was typed.
    const text = this.cleanHtml(pushed.value ? markup : markup.replace(pushed.markup, ''));
    return text === '<br>' ? '' : text;
  },

  /** The markup of the frame, in a block that is aligned as the body is. */
  readFrameMarkup(this: HtmlEditor): string {
    const { innerHTML, style } = (this.frameDoc as Document).body;
    const [alignment] = this.textAlignRE.exec(`${style.cssText};`) ?? [];
    return alignment ? markup`<div style="${alignment}">${innerHTML}</div>` : innerHTML;
  },

  /** Markup without what the browser or the editor has added for itself. */
  cleanHtml(this: HtmlEditor, markup: unknown): string {
    const text = String(markup).replace(this.safariNonsenseRE, '');
    const filler = Number(this.defaultValue.replace(this.nonDigitsRE, ''));
    return text.charCodeAt(0) === filler ? text.slice(1) : text;
  },

  // ---- To the frame

  /** Shows the text area's value in the frame. */
  pushValue(this: HtmlEditor): void {
    if (!this.initialized) {
      return;
    }
    const text = this.readTextarea();
    const markup = text || (this.activated ? '' : this.defaultValue);
    if (this.fireEvent('beforepush', this, markup) === false || !this.initialized) {
      return;
    }
    const doc = this.frameDoc as Document;
    const body = doc.body.cloneNode() as HTMLElement;
    const selection = doc.getSelection();
    body.style.textAlign = '';
    body.append(parseMarkup(doc, markup));
    // With a body of its own, no Ctrl+Z brings something of another text into this one.
    doc.body.replaceWith(body);
    if (this.hasFocus) {
      selection?.collapse(body, 0);
    } else {
      selection?.removeAllRanges();
    }
    this.frameObserver?.takeRecords();
    this.frameChanged = false;
    this.pushed = { value: text, markup: this.readFrameMarkup() };
    this.fireEvent('push', this, markup);
  },
};
