import { Dova } from '../../../core/namespace';
import { defer } from '../../../core/timers';
import { resolveTextNode } from '../../../event/DovaEvent';
import { keyCodes } from '../../../event/keyCodes';
import { holdsControl } from '../../../event/textKeys';
import type { HtmlEditor } from '../HtmlEditor';
import { parseMarkup } from './value';

export type Commands = typeof commands;

const { B, I, U } = keyCodes;
const formatKeys: Record<number, string> = { [B]: 'bold', [I]: 'italic', [U]: 'underline' };

/** How many characters stand before the caret; none where something is selected. */
function countBeforeCaret(doc: Document): number {
  const { focusNode, focusOffset, isCollapsed } = doc.getSelection() as Selection;
  if (!focusNode || !isCollapsed) {
    return 0;
  }
  const range = doc.createRange();
  range.setStart(doc.body, 0);
  range.setEnd(focusNode, focusOffset);
  return range.toString().length;
}

function placeCaret(doc: Document, before: number): void {
  const texts = doc.createTreeWalker(doc.body, NodeFilter.SHOW_TEXT);
  let left = before;
  for (let text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null) {
    if (left <= text.length) {
      doc.getSelection()?.collapse(text, left);
      return;
    }
    left -= text.length;
  }
}

/** Whether something stands before the caret in its line. */
function isInLine(selection: Selection): boolean {
  const range = selection.getRangeAt(0);
  selection.collapseToStart();
  selection.modify('extend', 'backward', 'lineboundary');
  const isInside = !selection.isCollapsed;
  selection.removeAllRanges();
  selection.addRange(range);
  return isInside;
}

/** What can be done to the text. */
export const commands = {
  relayBtnCmd(this: HtmlEditor, button: { getItemId(): string }): void {
    this.relayCmd(button.getItemId());
  },

  /** Runs a command of the browser once the press that asks for it is over, so that the text has the focus. */
  relayCmd(this: HtmlEditor, command: string, option?: string | number): void {
    defer(() => {
      if (this.initialized && !this.destroyed) {
        this.focusFrame();
        this.execCmd(command, option);
        this.updateToolbar();
      }
    }, 10);
  },

  execCmd(this: HtmlEditor, command: string, option?: string | number): void {
    const doc = this.getDoc();
    if (doc) {
      const before = countBeforeCaret(doc);
      // The ground behind a text can be coloured by a style alone. All else has tags of its own.
      doc.execCommand('styleWithCSS', false, String(command === 'hilitecolor'));
      doc.execCommand(command, false, option === undefined ? undefined : String(option));
      // Some browsers make lists of new nodes, and leave the caret at the start of the line.
      if (/list$/i.test(command) && countBeforeCaret(doc) < before) {
        placeCaret(doc, before);
      }
    }
    this.syncValue();
  },

  /** Formats the text with Ctrl and a letter, for browsers that don't by themselves, or not with each of them. */
  applyCommand(this: HtmlEditor, event: KeyboardEvent): void {
    const command = formatKeys[event.keyCode];
    const isMeant = holdsControl(event) && !event.altKey && !event.shiftKey;
    if (command && isMeant && this.getDesignMode() === 'on') {
      event.preventDefault();
      this.execCmd(command);
    }
  },

  /** Makes the text larger or smaller by one of the seven sizes. */
  adjustFont(this: HtmlEditor, button: { getItemId(): string }): void {
    const step = button.getItemId() === 'increasefontsize' ? 1 : -1;
    const size = Number.parseInt(this.getDoc()?.queryCommandValue('FontSize') || '2', 10);
    this.relayCmd('FontSize', Math.min(Math.max(size + step, 1), 7));
  },

  createLink(this: HtmlEditor): void {
    const address = window.prompt(this.createLinkText, this.defaultLinkValue);
    if (address && !/^https?:\/\/$/.test(address)) {
      this.relayCmd('createlink', address);
    }
  },

  /**
   * Puts markup in the place of what is selected, and the caret behind it. In a text where nobody has been yet it goes to
   * the end.
   */
  insertAtCursor(this: HtmlEditor, markup: string): void {
    const doc = this.getDoc();
    const text = this.getValue();
    if (this.sourceEditMode) {
      this.textareaEl.focus();
      document.execCommand('insertText', false, markup);
    } else if (this.initialized && doc) {
      const selection = doc.getSelection() as Selection;
      const isFirst = !selection.rangeCount;
      this.focusFrame();
      if (!text || isFirst) {
        selection.selectAllChildren(doc.body);
      }
      if (text && isFirst) {
        selection.collapseToEnd();
        if (Dova.isGecko) {
          // Firefox would write behind the last paragraph, not at its end.
          selection.modify('move', 'backward', 'character');
          selection.modify('move', 'forward', 'character');
        }
      }
      const block = doc.createElement('div');
      block.append(parseMarkup(doc, markup));
      const isBlock = /^(?:P|DIV)$/.test(block.firstChild?.nodeName ?? '');
      if (text && isBlock && !Dova.isGecko && isInLine(selection)) {
        // Browsers other than Firefox would add the paragraph to the line.
        doc.execCommand('insertParagraph');
      }
      // Unlike a change of the nodes, this can be taken back.
      this.execCmd('insertHTML', block.innerHTML);
      // In what can't be changed, nobody could go on.
      const locked = resolveTextNode(selection.focusNode)?.closest('[contenteditable=false]');
      if (locked) {
        selection.collapse(locked.parentNode, [...locked.parentNode.childNodes].indexOf(locked) + 1);
      }
    } else {
      this.setValue(text + markup);
      return;
    }
    this.deferFocus();
  },

  deferFocus(this: HtmlEditor): void {
    this.focus(false, true);
  },

  /** Selects all of the text, as a focus that asks for it does. */
  selectText(this: HtmlEditor): void {
    this.getDoc()?.execCommand('selectAll');
  },
};
