import { Button, type ButtonEvents, type ButtonOptions } from '../../button/Button';
import { define } from '../../core/class/define';
import { destroy } from '../../core/lang';
import type { Listeners } from '../../core/Observable';
import { Format } from '../../core/text/Format';
import { markup } from '../../core/text/markup';
import type { DovaElement } from '../../dom/DovaElement';
import { getActiveElement } from '../../dom/elementTabOrder';
import { get } from '../../dom/lookups';
import type { DovaEvent } from '../../event/DovaEvent';

export interface FileButtonEvents extends Omit<ButtonEvents, 'change'> {
  /** People have chosen a file, or none. */
  change: [button: FileButton, event: DovaEvent, value: string];
}

export interface FileButtonOptions extends ButtonOptions {
  listeners: Listeners<FileButtonEvents> | null;
  /** Name of the input: by default the button's id. */
  inputName: string;
  inputCls: string;
  /** Kinds of files that people are offered, as the input's attribute has them. */
  accept: string | null;
}

export interface FileButton extends Omit<FileButtonOptions, keyof ButtonOptions> {}

/** A button under the browser's own input for files, which opens the dialog. */
export class FileButton extends Button {
  static {
    define(this, 'Dova.form.field.FileButton', {
      wtype: 'filebutton',
      childEls: ['fileInputEl'],
      cls: 'w-form-file-btn',
      inputCls: 'w-form-file-input',
      autoEl: { tag: 'div', unselectable: 'on' },
      preventDefault: false,
      tabIndex: undefined,
      keyMap: null,
      ariaEl: 'fileInputEl',
      accept: null,
      useTabGuards: false,
      promptCalled: false,
    });
  }

  declare fileInputEl: DovaElement;
  /** For browsers of the past, in which the input was two tab stops. */
  declare readonly useTabGuards: boolean;
  /** Whether a press has just asked for the dialog. */
  declare promptCalled: boolean;

  constructor(options?: Partial<FileButtonOptions>) {
    super(options as Partial<ButtonOptions>);
  }

  // ---- The input

  override getTemplateArgs(): Record<string, any> {
    return {
      ...super.getTemplateArgs(),
      inputCls: this.inputCls,
      inputName: this.inputName || this.id,
      tabIndex: this.tabIndex ?? null,
      accept: this.accept || null,
      role: this.ariaRole,
    };
  }

  override getAfterMarkup(values: Record<string, any>): string {
    const { id, childElCls, inputCls, inputName, accept, tabIndex } = values;
    // The browser says itself what the input is.
    const { role: _role, ...attributes } = values['ariaAttributes'] ?? {};
    return (
      markup`<input id="${id}-fileInputEl" data-ref="fileInputEl" class="${inputCls}${childElCls}" type="file" size="1"` +
      markup` name="${inputName}" unselectable="on"` +
      (accept ? markup` accept="${accept}"` : '') +
      (tabIndex === null ? '' : markup` tabindex="${tabIndex}"`) +
      `${Format.attributes(attributes)}>`
    );
  }

  override afterRender(): void {
    super.afterRender();
    this.listenToInput();
  }

  private listenToInput(): void {
    this.fileInputEl.on({
      mousedown: this.handlePrompt,
      keydown: this.handlePrompt,
      change: this.fireChange,
      focusleave: this.onFileBlur,
      scope: this,
    });
  }

  fireChange(event: DovaEvent): void {
    this.fireEvent('change', this, event, this.fileInputEl.dom.value);
  }

  /** Makes an empty input like the first one. A temporary one leaves the id to the one that will be back. */
  createFileInput(isTemporary?: boolean): void {
    const former = this.fileInputEl?.dom;
    const dom = document.createElement('input');
    if (former) {
      for (const { name, value } of former.attributes) {
        if (!isTemporary || name !== 'id') {
          dom.setAttribute(name, value);
        }
      }
    }
    dom.disabled = this.disabled;
    this.el.dom.append(dom);
    this.takeInput(dom);
    // A cover may have taken the former input's tab stop. It won't give it back to this one.
    this.fileInputEl.restoreTabbableState();
    this.listenToInput();
  }

  private takeInput(dom: HTMLInputElement): void {
    this.fileInputEl = get(dom);
    this.fileInputEl.component = this;
    this.ariaEl = this.fileInputEl;
    this.focusEl = this.fileInputEl;
  }

  /** Puts an empty input in the place of the present one, which goes, or may come back by `restoreInput`. */
  reset(remove?: boolean): void {
    const former = this.fileInputEl;
    // Ids must not stand in the document twice.
    former.dom.remove();
    this.createFileInput(!remove);
    if (remove) {
      former.destroy();
    }
  }

  /** Takes an input back that was lent. */
  restoreInput(input: any): void {
    destroy(this.fileInputEl);
    this.el.dom.append(input.dom ?? input);
    this.takeInput(input.dom ?? input);
  }

  // ---- The focus

  /** Notes whether the press or the key will open the dialog. */
  handlePrompt(event: DovaEvent): void {
    const key = event.type === 'keydown' ? event.getKey() : null;
    this.promptCalled = key === null || key === event['SPACE'] || key === event['ENTER'];
  }

  /** While the dialog has the focus, the input is still the active element, and nobody has left it. */
  onFileBlur(event: DovaEvent): void {
    const { promptCalled } = this;
    this.promptCalled = false;
    if (promptCalled && getActiveElement() === this.fileInputEl.dom) {
      event.stopEvent();
    }
  }

  /** The field around the button has the focus together with it. */
  override onFocus(event: DovaEvent): void {
    const { ownerCt } = this;
    super.onFocus(event);
    if (ownerCt?.isFormField && !ownerCt.hasFocus) {
      ownerCt.onFocus(event);
    }
  }

  override onBlur(event: DovaEvent): void {
    const { ownerCt } = this;
    super.onBlur(event);
    if (ownerCt?.isFormField && ownerCt.hasFocus) {
      ownerCt.onBlur(event);
    }
  }

  override getFocusEl(): DovaElement {
    return this.fileInputEl;
  }

  override getFocusClsEl(): DovaElement {
    return this.el;
  }

  // ---- States

  override onDisable(): void {
    super.onDisable();
    this.fileInputEl.dom.disabled = true;
  }

  override onEnable(): void {
    super.onEnable();
    this.fileInputEl.dom.disabled = false;
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    filebutton: { type: FileButton; options: FileButtonOptions };
  }
}
