import type { ButtonOptions } from '../../button/Button';
import type { Component } from '../../component/Component';
import { widget } from '../../component/widgets';
import type { Binding } from '../../core/app/Binding';
import { define } from '../../core/class/define';
import { join } from '../../core/class/join';
import { isBoolean, id as makeId } from '../../core/lang';
import { Dova } from '../../core/namespace';
import type { Listeners } from '../../core/Observable';
import { htmlEncode } from '../../core/StringUtil';
import { Format } from '../../core/text/Format';
import { markup } from '../../core/text/markup';
import { type TemplateSource, XTemplate } from '../../core/text/XTemplate';
import type { DovaElement } from '../../dom/DovaElement';
import type { DovaEvent } from '../../event/DovaEvent';
import { FieldContainer, type FieldContainerEvents, type FieldContainerOptions } from '../FieldContainer';
import type { Insertion } from '../Labelable';
import { BaseField } from './BaseField';
import { Field, type FieldEvents, type FieldOptions } from './Field';
import { type Commands, commands } from './htmlEditor/commands';
import type { FontList } from './htmlEditor/FontList';
import { type Frame, frame } from './htmlEditor/frame';
import { type ButtonTip, buttonTips, type Toolbar, toolbar } from './htmlEditor/toolbar';
import { type Value, value } from './htmlEditor/value';

/** Names of members that add markup to the input area. */
const areaInsertions = [
  'beforeTextAreaTpl',
  'afterTextAreaTpl',
  'beforeIFrameTpl',
  'afterIFrameTpl',
  'iframeAttrTpl',
  'inputAttrTpl',
] as const;

export interface HtmlEditorEvents
  extends Omit<FieldContainerEvents, keyof FieldEvents>,
    FieldEvents<HtmlEditor> {
  /** The frame is ready, for the first time or after it has moved in the page. */
  initialize: [editor: HtmlEditor];
  /** People have got into the text for the first time. */
  activate: [editor: HtmlEditor];
  /** Before the markup of the frame becomes the value; false keeps it from that. */
  beforesync: [editor: HtmlEditor, markup: string];
  sync: [editor: HtmlEditor, markup: string];
  /** Before the value gets into the frame; false keeps it from that. */
  beforepush: [editor: HtmlEditor, markup: string];
  push: [editor: HtmlEditor, markup: string];
  editmodechange: [editor: HtmlEditor, sourceEditMode: boolean];
}

export interface HtmlEditorOptions
  extends Omit<FieldContainerOptions, 'items' | 'layout' | 'listeners'>,
    Omit<FieldOptions, 'value'>,
    Record<(typeof areaInsertions)[number], Insertion> {
  listeners: Listeners<HtmlEditorEvents> | null;
  /** Markup. */
  value: string | null;
  readOnly: boolean;
  /** Stands in an empty frame until people get there. */
  defaultValue: string;
  /** Pixels around the text. */
  iframePad: number;
  textareaCls: string;
  /** The text area and the frame. */
  componentTpl: TemplateSource;
  enableFont: boolean;
  /** Bold, italic, underlined. */
  enableFormat: boolean;
  enableFontSize: boolean;
  enableColors: boolean;
  enableAlignments: boolean;
  enableLinks: boolean;
  enableLists: boolean;
  enableSourceEdit: boolean;
  fontFamilies: readonly string[];
  /** By default the font that the theme gives the text. */
  defaultFont: string | null;
  /** Names the list of fonts for those who don't see it. */
  fontText: string;
  createLinkText: string;
  defaultLinkValue: string;
  /** Tips by command. */
  buttonTips: Record<string, ButtonTip>;
  /** Options for all buttons. */
  buttonDefaults: Partial<ButtonOptions> | null;
  defaultButtonUI: string;
}

export interface HtmlEditor
  extends Omit<HtmlEditorOptions, keyof FieldContainerOptions | keyof FieldOptions>,
    Field,
    Commands,
    Frame,
    Toolbar,
    Value {
  value: string;
  getValue(): string;
  setValue(value: unknown): this;
  isEqual(a: unknown, b: unknown): boolean;
}

/** A text that people format as they write it. Its value is markup. */
export class HtmlEditor extends FieldContainer {
  static {
    join(this, frame, value, commands, toolbar);
    define(this, 'Dova.form.field.HtmlEditor', {
      alternateClassName: 'Dova.form.HtmlEditor',
      wtype: 'htmleditor',
      mixins: { field: Field },
      publishes: 'value',
      twoWayBindable: 'value',
      defaultBindProperty: 'value',
      componentLayout: 'htmleditor',
      // The tool bar makes do with any width.
      shrinkWrap: 2,
      focusable: true,
      hideMode: 'offsets',
      maskOnDisable: true,
      stretchInputElFixed: true,
      extraFieldBodyCls: 'w-html-editor-wrap',
      containerElCls: 'w-html-editor-container',
      invalidCls: 'w-form-invalid',
      textareaCls: 'w-htmleditor-textarea',
      iframePad: 3,
      defaultValue: '&#8203;',
      subTplInsertions: areaInsertions,
      textAlignRE: /text-align:(.*?);/i,
      safariNonsenseRE: /\sclass="(?:Apple-style-span|Apple-tab-span|khtml-block-placeholder)"/gi,
      nonDigitsRE: /\D/g,
      reStripQuotes: /^['"]+|['"]+$/g,
      enableFont: true,
      enableFormat: true,
      enableFontSize: true,
      enableColors: true,
      enableAlignments: true,
      enableLinks: true,
      enableLists: true,
      enableSourceEdit: true,
      fontFamilies: ['Arial', 'Courier New', 'Tahoma', 'Times New Roman', 'Verdana'],
      defaultFont: null,
      fontText: 'Font',
      createLinkText: 'Please enter the URL for the link:',
      defaultLinkValue: 'http://',
      buttonTips,
      buttonDefaults: null,
      defaultButtonUI: 'default-toolbar',
      initialized: false,
      activated: false,
      sourceEditMode: false,
      frameChanged: false,
      isSyncing: false,
      isEnteringFrame: false,
      textareaText: '',
      pushed: { value: '', markup: '' },
      componentTpl: new XTemplate({ fn: writeArea }),
    });
  }

  declare subTplInsertions: readonly string[];
  declare textAlignRE: RegExp;
  declare safariNonsenseRE: RegExp;
  declare nonDigitsRE: RegExp;
  declare reStripQuotes: RegExp;
  /** Whether people have been in the text. */
  declare activated: boolean;
  /** Whether the markup is edited as such. */
  declare sourceEditMode: boolean;
  /** The component with frame and text area. */
  declare inputCmp: Component & Pick<Frame & Value, 'iframeEl' | 'textareaEl'>;
  /** The one of the two that shows. */
  declare inputEl: DovaElement;

  /** What the text was before the writing that goes on, if any does. */
  declare private valueBefore?: string;
  /** Whether the record has got another value since, which hasn't been shown. */
  declare private hasNews?: boolean;

  constructor(options?: Partial<HtmlEditorOptions>) {
    super(options as Partial<FieldContainerOptions>);
  }

  override initComponent(): void {
    this.value = String(this.value ?? '');
    this.items = [this.createToolbar(), this.createInputCmp()] as never;
    this.layout = { type: 'vbox', align: 'stretch' };
    super.initComponent();
    this.initField();
  }

  // ---- Rendering

  createInputCmp(): HtmlEditor['inputCmp'] {
    const { id, name, ariaLabel } = this;
    this.inputCmp = widget('component', {
      id: `${id}-inputCmp`,
      cls: 'w-html-editor-input',
      flex: 1,
      renderTpl: this.getTpl('componentTpl'),
      renderData: this.getInsertionRenderData(
        {
          id: `${id}-inputCmp`,
          name,
          textareaCls: `${this.textareaCls} w-hidden`,
          value: this.value,
          iframeName: makeId(),
          iframeSrc: Dova.SSL_SECURE_URL,
          iframeCls: 'w-htmleditor-iframe',
          areaAttributes: ariaLabel
            ? { 'aria-label': ariaLabel }
            : { 'aria-labelledby': `${id}-labelTextEl` },
        },
        this.subTplInsertions,
      ),
      listeners: { afterrender: this.onInputRender, scope: this },
    }) as HtmlEditor['inputCmp'];
    this.inputCmp.addChildEl('iframeEl');
    this.inputCmp.addChildEl('textareaEl');
    return this.inputCmp;
  }

  /** Takes the elements over before anybody asks which one has the focus. */
  private onInputRender(): void {
    const { iframeEl, textareaEl } = this.inputCmp;
    this.iframeEl = iframeEl;
    this.textareaEl = textareaEl;
    this.inputEl = iframeEl;
    this.textareaText = textareaEl.dom.value;
    for (const { dom } of [iframeEl, textareaEl]) {
      dom.setAttribute('data-componentid', this.id);
    }
    // The frame alone having it isn't enough to write.
    iframeEl.focus = () => this.focusFrame() as never;
    if (Dova.isSafari) {
      // Safari takes the focus from no frame by itself.
      iframeEl.blur = () => {
        if (this.hasFocus) {
          window.focus();
          iframeEl.dom.blur();
        }
        return iframeEl;
      };
    }
    iframeEl.on('load', this.startFrame, this);
    textareaEl.on('input', this.checkChange, this);
  }

  override afterRender(): void {
    // First, since one that is disabled takes its tab stops away now.
    this.leadTabToText();
    super.afterRender();
    const { textareaEl, defaultFont } = this;
    if (defaultFont) {
      textareaEl.setStyle('fontFamily', defaultFont);
    }
    if (this.enableFont) {
      this.initFonts();
    }
    this.startFrame();
  }

  /** Tab passes the tool bar on its way into the text. Shift+Tab stops there on its way back. */
  private leadTabToText(): void {
    const guard: DovaElement = this.containerEl.insertFirst({ tag: 'span', cls: 'w-tab-guard', tabindex: 0 });
    guard.on('focusenter', () => this.focus());
    this.on({
      focusenter: () => guard.saveTabbableState(),
      focusleave: () => guard.restoreTabbableState(),
    });
  }

  /** Lists the fonts together with the one that the text has. */
  private initFonts(): void {
    const list: FontList = this.toolbar.getComponent('fontSelect');
    const [family = ''] = getComputedStyle(this.textareaEl.dom).fontFamily.split(',');
    const name = family.replace(this.reStripQuotes, '');
    this.defaultFont = name.charAt(0).toUpperCase() + name.slice(1) || null;
    list.fill();
    this.fontSelect = list.selectEl;
  }

  override getMaskTarget(): DovaElement {
    return this.bodyEl;
  }

  // ---- States

  setReadOnly(readOnly: boolean): void {
    this.readOnly = !!readOnly;
    if (this.textareaEl) {
      this.textareaEl.dom.readOnly = this.readOnly;
    }
    const body = this.initialized && this.getEditorBody();
    if (body) {
      this.setDesignMode('on');
      body.style.cursor = this.readOnly ? 'default' : 'text';
      this.disableItems(this.readOnly || this.sourceEditMode || !this.activated);
    }
  }

  override onDisable(): void {
    super.onDisable();
    this.clearInvalid();
    // Keys could still write under the mask.
    this.setDesignMode('off');
  }

  override enable(silent?: boolean, fromParent?: boolean): this {
    super.enable(silent, fromParent);
    this.setDesignMode('on');
    return this;
  }

  /** Shows the markup to be edited, or the text again. Without a flag it changes from one to the other. */
  toggleSourceEdit(flag?: unknown): void {
    const isSource = isBoolean(flag) ? flag : !this.sourceEditMode;
    const { iframeEl, textareaEl } = this;
    if (isSource) {
      this.syncValue();
    }
    this.sourceEditMode = isSource;
    this.toolbar.getComponent('sourceedit')?.toggle(isSource);
    if (isSource) {
      this.disableItems(true);
    } else {
      if (this.initialized) {
        this.disableItems(!!this.readOnly);
      }
      this.pushValue();
    }
    const [shown, hidden] = isSource ? [textareaEl, iframeEl] : [iframeEl, textareaEl];
    this.inputEl = shown;
    shown.removeCls('w-hidden');
    textareaEl.set({ tabindex: isSource ? null : -1 });
    // While the other still shows, so that the focus stays in the editor.
    shown.focus();
    hidden.addCls('w-hidden');
    this.fireEvent('editmodechange', this, isSource);
    if (!this.destroyed) {
      this.updateLayout();
    }
  }

  // ---- Checks

  isValid(): boolean {
    return !!this.disabled || BaseField.prototype.validateValue.call(this as never, this.getValue());
  }

  markInvalid(errors: string | readonly string[]): void {
    this.setActiveErrors(errors);
  }

  clearInvalid(): void {
    this.unsetActiveError();
  }

  // ---- Focus

  override getFocusEl(): DovaElement {
    return this.inputEl;
  }

  override getFocusClsEl(): DovaElement {
    return this.containerEl;
  }

  /** Page and frame may both tell of a move. */
  override onFocus(event: DovaEvent): void {
    if (!this.hasFocus) {
      this.valueBefore = this.getValue();
    }
    super.onFocus(event);
  }

  override onBlur(event: DovaEvent): void {
    if (this.hasFocus) {
      super.onBlur(event);
      if (!this.destroyed) {
        this.endWriting();
      }
    }
  }

  /** What has been written since the record was saved counts. Else the record's news do. */
  private endWriting(): void {
    const { value: binding } = this.getBind() ?? {};
    this.valueBefore = this.getValue();
    if (this.hasNews && binding) {
      this.hasNews = false;
      if (this.isDirty()) {
        this.publishValue();
      } else {
        super.onBindNotify('value', binding.getValue(), binding);
      }
    }
  }

  /** While people write, news of their record wait. */
  override onBindNotify(name: string, value: unknown, binding: Binding): void {
    const isNews = name === 'value' && !!binding.place?.owner?.isModel && !binding.isRenewed;
    if (isNews && this.hasFocus && this.getValue() !== this.valueBefore) {
      this.hasNews = true;
    } else {
      super.onBindNotify(name, value, binding);
    }
  }

  afterBind(name: string): void {
    Field.prototype.afterBind.call(this, name);
    if (name === 'value') {
      this.valueBefore = this.getValue();
    }
  }

  /** Another record comes: what is written belongs to the one before. */
  override beforeBindMove(name: string): void {
    if (name === 'value') {
      this.endWriting();
    }
  }

  /** The record's own value is about to take the place of what is written. */
  afterBindReject(name: string): void {
    if (name === 'value') {
      this.hasNews = false;
      this.valueBefore = this.getValue();
    }
  }

  override doDestroy(): void {
    if (this.rendered) {
      this.destroyEditor();
    }
    this.cleanupField();
    super.doDestroy();
  }
}

function writeArea(out: string[], data: Record<string, any>): void {
  const { id, name, value: text, areaAttributes } = data;
  const extra = (attributes: string) => (attributes ? ` ${attributes}` : '');
  out.push(
    data['beforeTextAreaTpl'],
    markup`<textarea id="${id}-textareaEl" data-ref="textareaEl" tabindex="-1"`,
    Format.attributes({ name, ...areaAttributes }),
    extra(data['inputAttrTpl']),
    // The parser drops the first line break.
    markup` class="${data['textareaCls']}" autocomplete="off">\n${htmlEncode(text)}</textarea>`,
    data['afterTextAreaTpl'],
    data['beforeIFrameTpl'],
    markup`<iframe id="${id}-iframeEl" data-ref="iframeEl" name="${data['iframeName']}" frameborder="0"`,
    Format.attributes(areaAttributes),
    extra(data['iframeAttrTpl']),
    markup` src="${data['iframeSrc']}" class="${data['iframeCls']}"></iframe>`,
    data['afterIFrameTpl'],
  );
}

declare module '../../component/widgets' {
  interface Widgets {
    htmleditor: { type: HtmlEditor; options: HtmlEditorOptions };
  }
}
