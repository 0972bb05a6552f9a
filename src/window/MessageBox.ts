import { layoutQueue } from '../component/members/layoutRequests';
import type { WaitOptions } from '../container/ProgressBar';
import { define } from '../core/class/define';
import { isNumber, isObject, resumeLayouts, suspendLayouts, tell } from '../core/lang';
import { Dova } from '../core/namespace';
import type { ListenerHandle } from '../core/Observable';
import { onInternalReady } from '../core/ready';
import { get } from '../dom/lookups';
import { pageSize } from '../dom/pageSize';
import type { DovaEvent } from '../event/DovaEvent';
import { GlobalEvents } from '../event/GlobalEvents';
import { keyCodes } from '../event/keyCodes';
import { keyRules } from '../event/pageKeys';
import { isTyping } from '../event/textKeys';
import type { TextField } from '../form/field/TextField';
import { DovaWindow, type WindowOptions } from './DovaWindow';
import { type ButtonId, buttonIds, createParts, createPrompt, type MessageBoxParts } from './messageBoxParts';

type Texts = Partial<Record<ButtonId, string>>;

/** Between two keys of a text, in milliseconds. Who stops for longer has had time to look up. */
const typingPause = 500;

let typedAt = Number.NEGATIVE_INFINITY;
/** Whether the text that somebody types goes nowhere, since a question has taken the focus. */
let isAstray = false;

keyRules.question = (event) => {
  // Browsers that fill in a field send keys without a name.
  const { key = '', timeStamp, target } = event;
  const isText = key.length === 1 && !event.ctrlKey && !event.altKey && !event.metaKey;
  const isGoingOn = timeStamp - typedAt < typingPause;
  if (isTyping(event)) {
    isAstray = false;
  } else if (
    isGoingOn &&
    (isText || (isAstray && key === 'Enter')) &&
    (target as HTMLElement).closest?.('.w-message-box')
  ) {
    isAstray = true;
    event.preventDefault();
  } else {
    return false;
  }
  if (isText) {
    typedAt = timeStamp;
  }
  return isAstray;
};

/** Gets the button's id, the text that was asked for, and the options of the call. Closing the box answers "cancel". */
type Answer =
  | string
  | ((this: any, button: ButtonId, value: string | undefined, options: Partial<MessageOptions>) => unknown);

/** What one use of the message box can ask for. Texts are markup: what people have typed must be encoded. */
export interface MessageOptions {
  title: string | null;
  message: string;
  /** The same as `message`. */
  msg: string;
  /** Class of the icon in the title. */
  iconCls: string | null;
  /** Class of the icon beside the message: `INFO`, `WARNING`, `QUESTION`, `ERROR` or another. */
  icon: string;
  /** The sum of `OK`, `YES`, `NO` and `CANCEL`, or the buttons' texts by their ids. */
  buttons: number | Texts;
  /** Texts for this time. The buttons named here show, too. */
  buttonText: Texts;
  buttonTips: Texts;
  callback: Answer;
  /** The same as `callback`. */
  fn: Answer;
  scope: any;
  width: number;
  height: number;
  minWidth: number;
  maxWidth: number;
  minHeight: number;
  maxHeight: number;
  modal: boolean;
  /** False leaves people no way out but the buttons. */
  closable: boolean;
  /** Asks for a line of text. */
  prompt: boolean;
  /** Asks for several. */
  multiline: boolean;
  value: string;
  defaultTextHeight: number;
  progress: boolean;
  progressText: string;
  /** Shows that something goes on; with options of that. */
  wait: boolean | Partial<WaitOptions>;
  waitConfig: Partial<WaitOptions>;
  defaultFocus: any;
  animateTarget: any;
  /** True drags a copy, not the box itself. */
  proxyDrag: boolean;
  cls: string;
  maskClickAction: string;
}

export interface MessageBoxOptions extends WindowOptions {
  buttonText: Record<ButtonId, string>;
  defaultMinWidth: number;
  defaultMaxWidth: number;
  defaultMinHeight: number;
  defaultMaxHeight: number;
  defaultTextHeight: number;
  minProgressWidth: number;
  minPromptWidth: number;
  baseIconCls: string;
}

export interface MessageBox extends Omit<MessageBoxOptions, keyof WindowOptions> {
  readonly OK: 1;
  readonly YES: 2;
  readonly NO: 4;
  readonly CANCEL: 8;
  readonly OKCANCEL: 9;
  readonly YESNO: 6;
  readonly YESNOCANCEL: 14;
  readonly INFO: string;
  readonly WARNING: string;
  readonly QUESTION: string;
  readonly ERROR: string;
  readonly buttonIds: readonly ButtonId[];
  titleText: Record<'confirm' | 'prompt' | 'wait' | 'alert', string>;
}

type Given = string | Partial<MessageOptions> | null | undefined;

const blank = '&#160;';

/** What follows on people's answer. */
export const answerOf = ({ callback, fn }: Partial<MessageOptions>) => callback ?? fn;

/** Tells people something, or asks them. One box of the page serves for all: `Dova.Msg`. */
export class MessageBox extends DovaWindow {
  static {
    define(this, 'Dova.window.MessageBox', {
      wtype: 'messagebox',
      OK: 1,
      YES: 2,
      NO: 4,
      CANCEL: 8,
      OKCANCEL: 9,
      YESNO: 6,
      YESNOCANCEL: 14,
      INFO: 'w-message-box-info',
      WARNING: 'w-message-box-warning',
      QUESTION: 'w-message-box-question',
      ERROR: 'w-message-box-error',
      buttonIds,
      buttonText: { ok: 'OK', yes: 'Yes', no: 'No', cancel: 'Cancel' },
      titleText: { confirm: 'Confirm', prompt: 'Prompt', wait: 'Loading...', alert: 'Attention' },
      config: { title: blank, iconCls: '', minWidth: null, minHeight: null, scrollable: true },
      cls: 'w-message-box',
      closeAction: 'hide',
      resizable: false,
      constrain: true,
      layout: { type: 'vbox', align: 'stretch' },
      shrinkWrapDock: true,
      ariaRole: 'alertdialog',
      defaultMinWidth: 250,
      defaultMaxWidth: 600,
      defaultMinHeight: 110,
      defaultMaxHeight: 500,
      defaultTextHeight: 75,
      minProgressWidth: 250,
      minPromptWidth: 250,
      baseIconCls: 'w-message-box-icon',
    });
  }

  /** The options of the current use. */
  declare cfg: Partial<MessageOptions>;
  /** Read by the manager of floating components. */
  declare preventFocusOnActivate?: boolean;
  declare private parts?: MessageBoxParts;
  /** The fields made so far, and the one that people are asked to fill. */
  declare private fields: { line?: TextField; lines?: TextField };
  declare private field?: TextField | null;
  declare private iconShown?: string;
  /** Waits for layouts to resume. */
  declare private deferredShow?: ListenerHandle | null;

  constructor(options?: Partial<MessageBoxOptions>) {
    super(options as Partial<WindowOptions>);
  }

  override initComponent(): void {
    this.cfg = {};
    this.fields = {};
    for (const name of ['MinWidth', 'MaxWidth', 'MinHeight', 'MaxHeight'] as const) {
      const limit = this[`m${name.slice(1)}` as 'minWidth'] ?? this[`default${name}`];
      this[`default${name}`] = limit;
      this[`set${name}`](limit);
    }
    super.initComponent();
    this.on('close', () => this.answer('cancel'));
  }

  /** The parts are made when the box is first used. */
  private getParts(): MessageBoxParts {
    if (!this.parts) {
      this.parts = createParts(this);
      const { content, progressBar, toolbar } = this.parts;
      this.add([content, progressBar]);
      this.addDocked(toolbar);
    }
    return this.parts;
  }

  // ---- Ways to ask

  alert(title: Given, message?: string, fn?: Answer, scope?: any): this {
    const { OK: buttons, minWidth } = this;
    return this.show(
      isObject(title)
        ? (title as object)
        : { title: title as string, message, fn, scope, buttons, minWidth: minWidth as number },
    );
  }

  confirm(title: Given, message?: string, answer?: Answer, scope?: any): this {
    const { YESNO: buttons, QUESTION: icon } = this;
    return this.show(
      isObject(title)
        ? (title as object)
        : { title: title as string, icon, message, buttons, callback: answer, scope },
    );
  }

  prompt(
    title: Given,
    message?: string,
    answer?: Answer,
    scope?: any,
    multiline?: boolean,
    value?: string,
  ): this {
    const { OKCANCEL: buttons, minPromptWidth: minWidth } = this;
    return this.show(
      isObject(title)
        ? (title as object)
        : {
            prompt: true,
            title: title as string,
            minWidth,
            message,
            buttons,
            callback: answer,
            scope,
            multiline,
            value,
          },
    );
  }

  /** Keeps people waiting, until `hide` is called. */
  wait(message: Given, title?: string, waitConfig?: Partial<WaitOptions>): this {
    const { minProgressWidth: minWidth } = this;
    return this.show(
      isObject(message)
        ? (message as object)
        : {
            title,
            message: message as string,
            closable: false,
            wait: true,
            modal: true,
            minWidth,
            waitConfig,
          },
    );
  }

  /** Shows how far something has come, as `updateProgress` will tell. */
  progress(title: Given, message?: string, progressText?: string): this {
    return this.show(
      isObject(title) ? (title as object) : { title: title as string, message, progress: true, progressText },
    );
  }

  updateProgress(value: number, progressText?: string, message?: string): this {
    this.getParts().progressBar.updateProgress(value, progressText);
    if (message) {
      this.updateText(message);
    }
    return this;
  }

  updateText(html: string): void {
    this.getParts().message.update(html);
  }

  /** Shows an icon beside the message; without a class none. */
  override setIcon(cls?: string | null, width?: number, height?: number): this {
    const { icon } = this.getParts();
    icon.removeCls(this.iconShown);
    this.iconShown = cls ?? undefined;
    if (cls) {
      icon.show();
      icon.setSize(width, height);
      icon.addCls('w-dlg-icon', cls);
    } else {
      icon.removeCls('w-dlg-icon');
      icon.hide();
    }
    return this;
  }

  // ---- One use

  override show(given?: Partial<MessageOptions> | null): this {
    const options = given ?? {};
    const { cfg } = this;
    // People may be about to cancel what only tells how far it has come.
    const isNews = options !== cfg && this.isVisible() && !(cfg.progress && options.progress);
    if (options !== cfg && (this.deferredShow || this.isVisible())) {
      this.dropQuestion(options);
      if (this.destroyed) {
        return this;
      }
    }
    this.dropDeferredShow();
    this.cfg = options;
    if (layoutQueue.layoutSuspendCount) {
      this.deferredShow = GlobalEvents.on('resumelayouts', () => this.show(options), null, {
        single: true,
        destroyable: true,
      });
      return this;
    }
    this.reconfigure(options);
    if (this.isVisible()) {
      this.stackButtons();
      this.center();
    }
    super.show();
    if (isNews && !this.preventFocusOnActivate) {
      this.focus();
    }
    if (this.pendingShow) {
      // For the time when its owner shows.
      this.pendingShow = [options];
    }
    return this;
  }

  /**
   * Whoever has asked what another message takes the place of has an answer, too: unless the question goes on, or was
   * none. Nobody has cancelled what the box said to be under way.
   */
  private dropQuestion(next: Partial<MessageOptions>): void {
    const { cfg } = this;
    this.removeCls(cfg.cls);
    this.cfg = {};
    if (!cfg.progress && !cfg.wait && answerOf(cfg) !== answerOf(next)) {
      this.call(cfg, 'cancel', this.field?.getValue());
    }
  }

  private dropDeferredShow(): void {
    this.deferredShow?.destroy();
    this.deferredShow = null;
  }

  private reconfigure(options: Partial<MessageOptions>): void {
    const { title, iconCls, wait, width, height } = options;
    const header: any = this.header?.isHeader ? null : this.header;
    suspendLayouts();
    try {
      const parts = this.getParts();
      this.setMinWidth(options.minWidth ?? this.defaultMinWidth);
      this.setMinHeight(options.minHeight ?? this.defaultMinHeight);
      this.limitToPage();
      this.setSize(width ?? null, height ?? null);
      if ('maskClickAction' in options) {
        this.maskClickAction = options.maskClickAction as string;
      } else {
        delete (this as Partial<this>).maskClickAction;
      }
      this.animateTarget = options.animateTarget;
      this.modal = options.modal !== false;
      this.liveDrag = !options.proxyDrag;
      this.setTitle((title ?? header?.title ?? this.title) || blank);
      this.setIconCls(iconCls ?? header?.iconCls ?? this.iconCls);
      if (!this.rendered) {
        // The header gets its tools now, for all uses.
        this.setClosable(true);
        this.doAutoRender();
      }
      this.setClosable(options.closable !== false && !wait);
      this.addCls(options.cls);
      this.showHeader(options);
      this.setIcon(options.icon);
      this.showMessage(options, parts);
      this.showPrompt(options, parts);
      this.showProgress(options, parts);
      const button = this.showButtons(options, parts);
      this.defaultFocus = parts.progressBar.hidden
        ? (this.field ?? options.defaultFocus ?? button)
        : parts.progressBar;
      this.preventFocusOnActivate = !button && !this.field;
    } finally {
      resumeLayouts(true);
    }
  }

  private limitToPage(): void {
    const { maxWidth = this.defaultMaxWidth, maxHeight = this.defaultMaxHeight } = this.cfg;
    this.setMaxWidth(Math.min(maxWidth, pageSize.getViewportWidth()));
    this.setMaxHeight(Math.min(maxHeight, pageSize.getViewportHeight()));
  }

  /** @internal */
  override onPageResize(): void {
    if (!this.destroyed && !this.maximized) {
      this.limitToPage();
      this.setStacked(false);
      this.stackButtons();
      this.center();
    }
    super.onPageResize();
  }

  private showHeader({ title, iconCls }: Partial<MessageOptions>): void {
    const { header, closable } = this;
    if (header) {
      header.tools.close?.setVisible(closable);
      header.setVisible(closable || title != null || !!iconCls);
    }
  }

  private showMessage(options: Partial<MessageOptions>, { message }: MessageBoxParts): void {
    const text = options.message ?? options.msg;
    message.setVisible(!!text);
    if (text) {
      message.update(text);
    }
    // A field has the message as its label.
    const describes = text && !options.prompt && !options.multiline;
    this.ariaEl.set({ 'aria-describedby': describes ? message.id : undefined });
  }

  private showPrompt(options: Partial<MessageOptions>, { prompts }: MessageBoxParts): void {
    const { fields } = this;
    const { prompt, multiline, value, defaultTextHeight } = options;
    const kind = multiline ? 'lines' : prompt ? 'line' : null;
    if (kind && !fields[kind]) {
      fields[kind] = prompts.add(createPrompt(this, !!multiline));
    }
    fields.line?.setVisible(kind === 'line');
    fields.lines?.setVisible(kind === 'lines');
    this.field = kind && fields[kind];
    this.field?.setValue(value ?? '');
    if (multiline) {
      this.field?.setHeight(defaultTextHeight ?? this.defaultTextHeight);
    }
  }

  private showProgress(options: Partial<MessageOptions>, { progressBar }: MessageBoxParts): void {
    const { progress, progressText, wait, waitConfig } = options;
    progressBar.setVisible(!!progress || !!wait);
    if (progress || wait) {
      progressBar.reset();
      // The text of last time. Without a new one the bar says how far it has come, which nobody knows while waiting.
      Object.assign(progressBar, { text: '', autoText: !wait });
      progressBar.updateProgress(0, progressText ?? (wait ? '' : undefined));
    }
    if (wait) {
      progressBar.wait(isObject(wait) ? wait : waitConfig);
    }
  }

  /** Shows the buttons that are asked for, and answers the first. */
  private showButtons(options: Partial<MessageOptions>, { buttons, toolbar }: MessageBoxParts): any {
    const { buttonTips } = options;
    const isNamed = isObject(options.buttons);
    const own: Texts = (isNamed ? (options.buttons as Texts) : options.buttonText) ?? {};
    const flags = isNumber(options.buttons) ? options.buttons : 0;
    const shown = buttonIds.filter((id, index) => {
      const button = buttons[id];
      const text = own[id] ?? this.buttonText[id];
      if (text !== undefined) {
        button.setText(text);
      }
      button.setTooltip(buttonTips?.[id] ?? null);
      const isShown = !!(flags & (1 << index)) || Object.hasOwn(own, id);
      button.setVisible(isShown);
      return isShown;
    });
    toolbar.setVisible(shown.length > 0);
    this.setStacked(false);
    return shown[0] && buttons[shown[0]];
  }

  override onShow(animateTarget?: any, whenShown?: any, scope?: any): void {
    super.onShow(animateTarget, whenShown, scope);
    this.stackButtons();
    this.center();
  }

  /** Puts buttons below each other that are too wide to stand side by side. */
  private stackButtons(): void {
    const { toolbar } = this.getParts();
    const last = toolbar.items.items.findLast(({ hidden }: any) => !hidden);
    if (last && last.el.getRight() > toolbar.el.getRight()) {
      this.setStacked(true);
    }
  }

  private setStacked(isStacked: boolean): void {
    const { toolbar } = this.getParts();
    const layout = toolbar.getLayout();
    if (layout.vertical !== isStacked) {
      layout.setConfig({ vertical: isStacked, align: isStacked ? 'stretch' : 'middle' });
      toolbar.updateLayout();
    }
  }

  override hide(animateTarget?: any, whenHidden?: any, scope?: any): this {
    this.dropDeferredShow();
    this.parts?.progressBar.reset();
    this.removeCls(this.cfg.cls);
    return super.hide(animateTarget, whenHidden, scope);
  }

  // ---- The answer

  /** @internal */
  onButton(button: { itemId: string }, event?: DovaEvent): void {
    if (event?.browserEvent?.repeat) {
      // The key may be down since before the question came.
      return;
    }
    if (event?.type === 'keydown' && !event.isSpecialKey()) {
      // What shows next would else hear of the key that is still down.
      get(event.target).on('keyup', (up: DovaEvent) => this.onButton(button, up), null, { single: true });
    } else if (this.isVisible()) {
      this.answer(button.itemId as ButtonId);
    }
  }

  /** @internal Enter in a line of text is a click on the button that agrees. */
  onPromptKey(_field: unknown, event: DovaEvent): void {
    const { ok, yes } = this.getParts().buttons;
    const button = [ok, yes].find(({ hidden }) => !hidden);
    if (button && (event.getKey() === keyCodes.ENTER || event.getKey() === 10)) {
      event.stopEvent();
      this.onButton(button, event);
    }
  }

  private answer(button: ButtonId): void {
    const { cfg, field } = this;
    const value = field?.getValue();
    field?.reset();
    this.hide();
    this.call(cfg, button, value);
  }

  private call(cfg: Partial<MessageOptions>, button: ButtonId, value: unknown): void {
    tell(answerOf(cfg), cfg.scope, [button, value, cfg], this);
  }

  override onEsc(event: DovaEvent): void {
    if (this.closable) {
      super.onEsc(event);
    }
  }

  override doDestroy(): void {
    this.dropDeferredShow();
    super.doDestroy();
  }
}

// Made when somebody first asks for it: most pages never do.
let shared: MessageBox | undefined;
const sharedBox = {
  configurable: true,
  get: (): MessageBox => {
    if (!shared || shared.destroyed) {
      shared = new MessageBox();
    }
    return shared;
  },
  set: (box: MessageBox) => {
    shared = box;
  },
};
onInternalReady(() => Object.defineProperties(Dova, { MessageBox: sharedBox, Msg: sharedBox }));

declare module '../core/namespace' {
  interface DovaRoot {
    /** The message box of the page. */
    MessageBox: MessageBox;
    Msg: MessageBox;
  }
}

declare module '../component/widgets' {
  interface Widgets {
    messagebox: { type: MessageBox; options: MessageBoxOptions };
  }
}
