import { ComponentManager } from '../../component/ComponentManager';
import { Dova } from '../../core/namespace';
import { asap } from '../../core/timers';
import { getActiveElement } from '../../dom/elementTabOrder';
import { getDoc } from '../../dom/lookups';
import { DovaEvent } from '../../event/DovaEvent';
import { BaseField } from './BaseField';
import type { TextField } from './TextField';

export type TextFocus = typeof textFocus;

/** The node that a press has just reached: the browser puts the caret where the pointer is. */
let pressed: EventTarget | null = null;

window.addEventListener(
  'mousedown',
  ({ target }) => {
    pressed = target;
    asap(() => {
      pressed = null;
    });
  },
  { capture: true, passive: true },
);

const windowOf = (component: any) => (component?.isWindow ? component : component?.up('[isWindow]'));

/** Where the caret is while people enter and leave a text. */
export const textFocus = {
  onFocus(this: TextField, event: DovaEvent): void {
    const { inputEl } = this;
    BaseField.prototype.onFocus.call(this, event);
    if (this.destroyed || !this.hasFocus) {
      return;
    }
    if (pressed !== inputEl.dom) {
      this.settleCaret();
    }
    this.hadFocus = true;
    this.showFocus(true, event);
  },

  onBlur(this: TextField, event: DovaEvent): void {
    const dialog = windowOf(ComponentManager.fromElement(event.relatedTarget));
    this.isInterrupted = !!this.draft && !!dialog && dialog !== windowOf(this);
    BaseField.prototype.onBlur.call(this, event);
    if (!this.destroyed) {
      this.showFocus(false, event);
    }
  },

  showFocus(this: TextField, on: boolean, event: DovaEvent): void {
    this.toggleCls(this.fieldFocusCls, on);
    this.triggerWrap?.toggleCls(this.triggerWrapFocusCls, on);
    this.inputWrap?.toggleCls(this.inputWrapFocusCls, on);
    this.invokeTriggers(on ? 'onFieldFocus' : 'onFieldBlur', [event]);
    if (this.emptyText) {
      this.autoSize();
    }
  },

  /**
   * Selects the text or puts the caret behind it, unless the code that has focused the field selects something itself.
   * Who comes back finds the caret where it was.
   */
  settleCaret(this: TextField): void {
    const { dom } = this.inputEl;
    const { selectionStart, selectionEnd } = dom;
    // The Tab key selects the text.
    const isTab = DovaEvent.forwardTab !== undefined;
    if (this.isInterrupted && !isTab) {
      // A message that came up by itself is no reason to begin anew.
      return;
    }
    const isFresh = isTab || (!this.hadFocus && selectionStart === selectionEnd);
    if (!this.selectOnFocus && !isFresh) {
      return;
    }
    const start = this.selectOnFocus ? 0 : Number.MAX_VALUE;
    if (Dova.isSafari && (this.selectOnFocus || !this.isCaretSet)) {
      // Once this event is over, Safari selects the whole text or what was selected, unless the caret has a place already.
      this.selectText(start);
    }
    this.isCaretSet = false;
    queueMicrotask(() => {
      const isUntouched = dom.selectionStart === selectionStart && dom.selectionEnd === selectionEnd;
      if (!this.destroyed && !this.isCaretSet && isUntouched && getActiveElement() === dom) {
        this.selectText(start);
      }
    });
  },

  /** The click that focuses the field would undo the selection when the button comes up. */
  onMouseDown(this: TextField): void {
    if (!this.hasFocus) {
      // What was selected when people left may still be, unseen, and would look as if they had drawn over it.
      getSelection()?.removeAllRanges();
      getDoc().on('mouseup', this.onFirstMouseUp, this, { single: true, translate: false });
    }
  },

  onFirstMouseUp(this: TextField, event: DovaEvent): void {
    const dom = this.inputEl?.dom;
    const drawn = dom ? dom.selectionEnd - dom.selectionStart : 0;
    // Who has drawn over a part of the text wants that part.
    if (!this.destroyed && this.selectOnFocus && dom && (!drawn || drawn === dom.value.length)) {
      event.preventDefault();
      this.selectText();
    }
  },

  /** Selects a part of the text, by default from the start and to the end. */
  selectText(this: TextField, start = 0, end = Number.MAX_VALUE): void {
    const dom = this.inputEl?.dom;
    const length = dom?.value.length;
    this.isCaretSet = true;
    if (length) {
      if (dom.selectionStart === null) {
        // Some types of inputs only know all or nothing.
        dom.select();
      } else {
        dom.setSelectionRange(Math.min(start, length), Math.min(end, length));
      }
    }
  },
};
