import { DelayedTask } from '../../../core/DelayedTask';
import { destroy } from '../../../core/lang';
import { Dova } from '../../../core/namespace';
import type { DovaElement } from '../../../dom/DovaElement';
import { fly } from '../../../dom/lookups';
import { DovaEvent } from '../../../event/DovaEvent';
import { keyCodes } from '../../../event/keyCodes';
import { FocusPublisher } from '../../../event/publisher/FocusPublisher';
import { isTextKey } from '../../../event/textKeys';
import type { HtmlEditor } from '../HtmlEditor';

interface State {
  /** The frame. */
  iframeEl: DovaElement;
  /** Whether the frame is ready. It isn't for a moment whenever it has moved in the page. */
  initialized: boolean;
  /** The document that is prepared, or being so. */
  frameDoc: Document | null;
  /** Ends the listening to it. */
  frameListening: AbortController | null;
  frameObserver: MutationObserver | null;
  startTask: DelayedTask | null;
  toolbarTask: DelayedTask | null;
  /** Whether the editor itself is moving the focus into the frame. */
  isEnteringFrame: boolean;
}

export type Frame = typeof frame & State;

/** What the text in the frame has from the text area, which the theme dresses. */
const sharedStyles = [
  'font-size',
  'font-family',
  'line-height',
  'background-image',
  'background-repeat',
  'background-color',
  'color',
];

/** After these the tool bar may have something else to show. */
const toolbarEvents = ['mousedown', 'dblclick', 'click', 'keyup'];

/** The page hears of these as if they had taken place on the frame. */
const relayedEvents = [
  'pointerdown',
  'pointermove',
  'pointerup',
  'pointercancel',
  'mousedown',
  'mousemove',
  'mouseup',
  'click',
  'dblclick',
];

/** The typefaces that the page brings along, which no frame has by itself. */
function fontFaces(): string {
  let faces = '';
  for (const sheet of document.styleSheets) {
    // Addresses count from the sheet.
    const complete = (_: string, path: string) => `url("${new URL(path, sheet.href ?? document.baseURI)}")`;
    try {
      for (const rule of sheet.cssRules) {
        if (rule instanceof CSSFontFaceRule) {
          faces += rule.cssText.replace(/url\("(.*?)"\)/g, complete);
        }
      }
    } catch {
      // The sheets of other sites can't be read.
    }
  }
  return faces;
}

/** The frame with the document that people write in. */
export const frame = {
  getWin(this: HtmlEditor): (Window & typeof globalThis) | null {
    return this.iframeEl?.dom?.contentWindow ?? null;
  },

  getDoc(this: HtmlEditor): Document | null {
    return this.iframeEl?.dom?.contentDocument ?? null;
  },

  getEditorBody(this: HtmlEditor): HTMLElement | null {
    const doc = this.getDoc();
    return doc?.body ?? doc?.documentElement ?? null;
  },

  /**
   * The empty document. No script runs in it, whatever the value holds; listeners and commands from outside do.
   * Links, which can be followed while the editor is read-only, don't take the text's place.
   */
  getDocMarkup(this: HtmlEditor): string {
    return (
      '<!DOCTYPE html><html><head>' +
      `<meta http-equiv="Content-Security-Policy" content="script-src 'none'"><base target="_blank"><style>` +
      'html{box-sizing:border-box;height:100%;padding:5px}' +
      `body{box-sizing:border-box;min-height:100%;margin:0;border:0;padding:${this.iframePad}px;` +
      `direction:${this.getInherited().rtl ? 'rtl' : 'ltr'};background:#fff;cursor:text;overflow-wrap:break-word}` +
      '</style></head><body></body></html>'
    );
  },

  /** Called once the frame is there, and each time it has loaded: moved in the page, it comes up empty. */
  startFrame(this: HtmlEditor): void {
    const { dom } = this.iframeEl;
    const doc = this.getDoc();
    if (doc && doc === this.frameDoc) {
      return;
    }
    this.syncValue();
    this.releaseFrame();
    if (doc) {
      this.frameDoc = doc;
      doc.open();
      doc.write(this.getDocMarkup());
      doc.close();
      this.startTask ??= new DelayedTask(this.initEditor, this);
      this.startTask.delay(10);
    } else if (dom.contentWindow) {
      // Something in the text has led to another site.
      dom.src = Dova.SSL_SECURE_URL;
    }
  },

  initEditor(this: HtmlEditor): void {
    const doc = this.getDoc();
    if (this.destroying || this.destroyed || !doc || doc !== this.frameDoc) {
      return;
    }
    this.dressFrame(doc);
    this.listenToFrame(doc);
    this.initialized = true;
    this.pushValue();
    if (this.destroyed) {
      return;
    }
    this.setReadOnly(this.readOnly);
    const { activeElement } = document;
    if (this.hasFocus && (activeElement === this.inputEl.dom || activeElement === document.body)) {
      // The former document took it along.
      this.inputEl.focus();
    }
    this.fireEvent('initialize', this);
  },

  /**
   * Gives the text the looks that the theme has for the text area. They stand in a style sheet: what the body has as
   * its own, browsers write into the text with the first command.
   */
  dressFrame(this: HtmlEditor, doc: Document): void {
    const computed = getComputedStyle(this.textareaEl.dom);
    const styles = sharedStyles.map((name) => `${name}:${computed.getPropertyValue(name)};`).join('');
    const accent = computed.getPropertyValue('--w-accent-color') || 'revert';
    const { CSSStyleSheet: Sheet } = this.getWin() as typeof globalThis;
    const sheet = new Sheet();
    // Strict pages drop the style element, but not what it says here.
    sheet.replaceSync(
      `${fontFaces()}${doc.head.textContent}` +
        `body{${styles}background-attachment:fixed}a:any-link{color:${accent}}`,
    );
    doc.adoptedStyleSheets = [sheet];
  },

  listenToFrame(this: HtmlEditor, doc: Document): void {
    const listening = new AbortController();
    const listen = (target: EventTarget, names: string[], listener: (event: any) => void) => {
      for (const name of names) {
        target.addEventListener(name, listener, { signal: listening.signal });
      }
    };
    this.frameListening = listening;
    this.toolbarTask ??= new DelayedTask(this.updateToolbar, this);
    listen(doc, toolbarEvents, () => this.toolbarTask?.delay(100));
    listen(doc, ['mousedown'], () => this.focusFrame(true));
    listen(doc, relayedEvents, (event) => this.relayEvent(event));
    listen(doc, ['keydown'], (event) => this.onFrameKeyDown(event));
    listen(doc.defaultView as Window, ['focus'], (event) => this.onFrameFocus(event));
    listen(doc.defaultView as Window, ['blur'], (event) => this.onFrameBlur(event));
    this.frameObserver = new MutationObserver(() => {
      this.frameChanged = true;
      this.syncValue();
    });
    this.frameObserver.observe(doc, {
      attributes: true,
      characterData: true,
      childList: true,
      subtree: true,
    });
  },

  releaseFrame(this: HtmlEditor): void {
    this.initialized = false;
    this.frameListening?.abort();
    this.frameObserver?.disconnect();
    this.frameListening = null;
    this.frameObserver = null;
    this.frameDoc = null;
  },

  destroyEditor(this: HtmlEditor): void {
    const { dom } = this.inputEl;
    if (this.hasFocus && dom) {
      // Frames that are taken out of the page don't tell.
      this.tellFocus(new FocusEvent('blur'), dom, document.body);
    }
    this.releaseFrame();
    this.startTask = destroy(this.startTask);
    this.toolbarTask = destroy(this.toolbarTask);
  },

  // ---- Design mode

  setDesignMode(this: HtmlEditor, mode: unknown): void {
    const doc = this.getDoc();
    if (doc) {
      const isOn = !this.readOnly && !this.disabled && /on|true/i.test(String(mode));
      const selection = doc.getSelection();
      const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = selection ?? {};
      doc.designMode = isOn ? 'on' : 'off';
      if (Dova.isGecko && anchorNode && focusNode) {
        // Firefox has put the caret at the start.
        selection?.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
      } else if (Dova.isGecko && !this.hasFocus) {
        selection?.removeAllRanges();
      }
    }
  },

  getDesignMode(this: HtmlEditor): string {
    return this.getDoc()?.designMode.toLowerCase() ?? '';
  },

  // ---- Pointer, keys and focus, of which the page hears nothing by itself

  relayEvent(this: HtmlEditor, browserEvent: MouseEvent): void {
    const { dom } = this.iframeEl;
    const { left, top } = dom.getBoundingClientRect();
    const event = new DovaEvent(browserEvent);
    event.xy = [
      window.scrollX + left + dom.clientLeft + event.clientX,
      window.scrollY + top + dom.clientTop + event.clientY,
    ];
    event.injectEvent(dom);
  },

  /** Keys that mean nothing to the text are for the page, too, whose handlers may keep them from the browser. */
  onFrameKeyDown(this: HtmlEditor, event: KeyboardEvent): void {
    const { key, ctrlKey, altKey, metaKey } = event;
    if (isTextKey(new DovaEvent(event))) {
      return;
    }
    if (ctrlKey || altKey || metaKey || /^(?:F\d+|Escape|Insert)$/.test(key)) {
      if (!this.iframeEl.dom.dispatchEvent(new KeyboardEvent(event.type, event))) {
        event.preventDefault();
      } else if (Dova.isGecko || Dova.isSafari) {
        this.applyCommand(event);
      }
    } else if (event.keyCode === keyCodes.TAB) {
      // In design mode some browsers keep the key to themselves.
      this.setDesignMode('off');
      setTimeout(() => this.setDesignMode('on'));
    }
  },

  /** Gives the text the focus, also where the browser does it only in part. */
  focusFrame(this: HtmlEditor, preventScroll = false): void {
    const { dom } = this.iframeEl;
    const { activeElement } = document;
    if (activeElement !== dom) {
      // Most browsers tell the page of this way into a frame, and where the focus has been.
      const former = Dova.isGecko ? activeElement : null;
      this.isEnteringFrame = true;
      // Firefox only tells that the focus is gone, as if nothing had it any more.
      fly(former)?.suspendFocusEvents();
      try {
        dom.focus({ preventScroll });
      } finally {
        this.isEnteringFrame = false;
        fly(former)?.resumeFocusEvents();
      }
      if (!this.hasFocus) {
        this.tellFocus(new FocusEvent('focus'), activeElement, dom);
      }
    }
    this.focusBody();
  },

  focusBody(this: HtmlEditor): void {
    const body = this.getEditorBody();
    const selection = this.getDoc()?.getSelection();
    body?.focus({ preventScroll: true });
    if (Dova.isGecko && body && !selection?.rangeCount) {
      // Without a caret, Firefox takes no keys.
      selection?.collapse(body, 0);
    }
  },

  onFrameFocus(this: HtmlEditor, event: FocusEvent): void {
    if (!this.isEnteringFrame) {
      this.focusBody();
      this.tellFocus(event, document.body, this.iframeEl.dom);
    }
  },

  /** Waits for the page to say where the focus goes. Who only moves on to the tool bar hasn't left the editor. */
  onFrameBlur(this: HtmlEditor, event: FocusEvent): void {
    const tell = (to: EventTarget | null) => {
      clearTimeout(timer);
      window.removeEventListener('focusin', onFocusIn, true);
      if (this.hasFocus && !this.destroyed && !this.getDoc()?.hasFocus()) {
        this.tellFocus(event, this.iframeEl.dom, to);
      }
    };
    const onFocusIn = ({ target }: FocusEvent) => tell(target);
    const timer = setTimeout(tell, 0, document.body);
    window.addEventListener('focusin', onFocusIn, true);
  },

  tellFocus(event: FocusEvent, from: EventTarget | null, to: EventTarget | null): void {
    FocusPublisher.instance.processFocusIn(new DovaEvent(event), from, to);
  },
};
