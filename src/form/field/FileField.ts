import { define } from '../../core/class/define';
import type { Listeners } from '../../core/Observable';
import type { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import type { Trigger } from '../trigger/Trigger';
import type { FileButton, FileButtonOptions } from './FileButton';
import type { InputData } from './inputMarkup';
import { TextField, type TextFieldEvents, type TextFieldOptions } from './TextField';

export interface FileFieldOptions extends TextFieldOptions {
  listeners: Listeners<TextFieldEvents<FileField>> | null;
  buttonText: string;
  /** Shows the button without the name of the file. */
  buttonOnly: boolean;
  /** Pixels between the two. */
  buttonMargin: number;
  buttonConfig: Partial<FileButtonOptions> | null;
  /** Kinds of files that people are offered: ".pdf,image/*". */
  accept: string | null;
  /** False keeps the file chosen once the server has it. */
  clearOnSubmit: boolean;
}

export interface FileField extends Omit<FileFieldOptions, keyof TextFieldOptions> {}

/** Lets people choose a file, which goes to the server with the form. */
export class FileField extends TextField {
  static {
    define(this, 'Dova.form.field.File', {
      alternateClassName: ['Dova.form.FileUploadField', 'Dova.ux.form.FileUploadField', 'Dova.form.File'],
      wtype: ['filefield', 'fileuploadfield'],
      triggers: { filebutton: { type: 'component', hideOnReadOnly: false, preventMouseDown: false } },
      buttonText: 'Browse...',
      buttonOnly: false,
      buttonMargin: 3,
      buttonConfig: null,
      accept: null,
      clearOnSubmit: true,
      readOnly: true,
      editable: false,
      submitValue: false,
      emptyText: undefined,
      needArrowKeys: false,
      triggerNoEditCls: '',
      extraFieldBodyCls: 'w-form-file-wrap',
      inputCls: 'w-form-text-file',
      duringFileSelect: false,
    });
  }

  declare button: FileButton;
  /** The browser's input, which holds the file. */
  declare fileInputEl: DovaElement;
  /** While the name of a chosen file is taken over: nothing else is a change. */
  declare duringFileSelect: boolean;

  constructor(options?: Partial<FileFieldOptions>) {
    super(options as Partial<TextFieldOptions>);
  }

  override applyTriggers(triggers: Record<string, any>): Record<string, Trigger> | undefined {
    const { filebutton } = triggers;
    if (!filebutton) {
      return triggers;
    }
    const { id, ui, disabled, tabIndex, buttonOnly, buttonText, accept } = this;
    const component = {
      wtype: 'filebutton',
      ownerCt: this,
      id: `${id}-button`,
      ui,
      disabled,
      tabIndex,
      text: buttonText,
      style: buttonOnly ? '' : `${this.getButtonMarginProp()}${this.buttonMargin}px`,
      accept,
      inputName: this.getName(),
      ariaAttributes: { 'aria-labelledby': `${id}-labelTextEl ${id}-button-btnInnerEl` },
      ...this.buttonConfig,
    };
    return super.applyTriggers({ ...triggers, filebutton: { ...filebutton, component } });
  }

  getButtonMarginProp(): string {
    return 'margin-left:';
  }

  // ---- Rendering

  override getSubTplData(renderData: Record<string, any>): InputData {
    return { ...super.getSubTplData(renderData), tabIdx: -1 };
  }

  override onRender(container?: any, position?: any): void {
    super.onRender(container, position);
    const { inputEl, inputWrap } = this;
    this.button = this.getTrigger('filebutton').component;
    this.fileInputEl = this.button.fileInputEl;
    this.button.on('change', this.onFileChange, this);
    // Only the file is sent.
    inputEl.dom.name = '';
    inputEl.on({ focus: this.onInputFocus, mousedown: this.onInputMouseDown, scope: this });
    if (this.buttonOnly) {
      inputWrap.setDisplayed(false);
      this.triggerWrap.setStyle('width', 'auto');
    }
  }

  // ---- Choosing

  onFileChange(_button: FileButton, _event: DovaEvent, value: string): void {
    this.duringFileSelect = true;
    try {
      // Browsers put a folder before the name that nobody has.
      super.setValue(value.replace(/^C:\\fakepath\\/i, ''));
    } finally {
      this.duringFileSelect = false;
    }
  }

  override didValueChange(): boolean {
    return this.duringFileSelect;
  }

  /** Programs can't choose files. */
  override setValue(_value?: unknown): this {
    return this;
  }

  override setEmptyText(): this {
    return this;
  }

  override reset(): void {
    // A listener that takes the file may have called.
    this.duringFileSelect = false;
    if (this.rendered) {
      this.button.reset(true);
      this.fileInputEl = this.button.fileInputEl;
    }
    super.setValue(null);
    super.reset();
    this.lastValue = this.getValue();
    this.checkDirty();
  }

  // ---- Sending

  /** No such field sends its text. One that is told so itself doesn't send its file either. */
  override isFileUpload(): boolean {
    return !this.disabled && (this.submitValue || !Object.hasOwn(this, 'submitValue'));
  }

  /** Lends the input with the file, until `restoreInput`. */
  override extractFileInput(): HTMLInputElement {
    if (!this.rendered) {
      const input = document.createElement('input');
      return Object.assign(input, { type: 'file', name: this.getName(), className: 'w-hidden-display' });
    }
    const { dom } = this.fileInputEl;
    this.button.reset();
    this.fileInputEl = this.button.fileInputEl;
    return dom;
  }

  restoreInput(input: HTMLInputElement): void {
    if (this.rendered) {
      this.button.restoreInput(input);
      this.fileInputEl = this.button.fileInputEl;
    }
  }

  // ---- The focus, which the button has

  onInputFocus(): void {
    if (this.selectOnFocus) {
      this.inputEl.dom.select();
    }
    this.focus();
  }

  onInputMouseDown(event: DovaEvent): void {
    event.preventDefault();
    this.focus();
  }

  override getFocusEl(): FileButton {
    return this.button;
  }

  override getFocusClsEl(): null {
    return null;
  }

  // ---- States

  override onShow(...args: any[]): void {
    super.onShow(...args);
    this.button.updateLayout();
  }

  override onDisable(): void {
    super.onDisable();
    this.button.disable();
  }

  override onEnable(): void {
    super.onEnable();
    this.button.enable();
  }
}

declare module '../../component/widgets' {
  interface Widgets {
    filefield: { type: FileField; options: FileFieldOptions };
    fileuploadfield: Widgets['filefield'];
  }
}
