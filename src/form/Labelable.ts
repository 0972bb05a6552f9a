import type { Component } from '../component/Component';
import { define } from '../core/class/define';
import { Mixin } from '../core/class/Mixin';
import type { AnyClass } from '../core/class/types';
import { isArray } from '../core/lang';
import { countInterest } from '../core/Observable';
import { StringUtil } from '../core/StringUtil';
import { markup } from '../core/text/markup';
import type { Template } from '../core/text/Template';
import { XTemplate } from '../core/text/XTemplate';
import { DovaElement } from '../dom/DovaElement';
import { parseBox } from '../dom/elementStyles';
import { get } from '../dom/lookups';
import { afterPress } from '../event/press';
import { destroyErrorTip, initErrorTip, toPlainText } from './errorTip';
import { type FrameData, frameInsertions, getFrameData, styleFrame, writeFrame } from './labelFrame';

/** Markup, or a template for it. */
export type Insertion = string | Template | null;

type Insertions = Record<(typeof frameInsertions)[number], Insertion>;

export interface LabelableOptions extends Insertions {
  /** Markup. Texts that people have typed must be encoded. */
  fieldLabel: string | null;
  labelAlign: 'left' | 'top' | 'right';
  /** Pixels, without the pad. */
  labelWidth: number;
  /** Pixels between the label and what it names. */
  labelPad: number | null;
  /** Ends each label. */
  labelSeparator: string;
  labelStyle: string;
  labelClsExtra: string;
  hideLabel: boolean;
  hideEmptyLabel: boolean;
  /** Leaves the label's "for" attribute out. */
  skipLabelForAttribute: boolean;
  /** Where messages show: "qtip", "title", "under", "side", "none", or in the element with that id. */
  msgTarget: 'qtip' | 'title' | 'under' | 'side' | 'none' | (string & {});
  /** With messages at the side: they take no room while there are none. */
  autoFitErrors: boolean;
  /** Checks don't mark the field. */
  preventMark: boolean;
  /** Turns the list of messages into what is shown. */
  activeErrorsTpl: Template | string | string[];
  /** Help that only assistive technology reads. */
  ariaHelp: string;
  /** What is announced: "{0}" stands for the messages, "{1}" for the label. */
  ariaErrorText: string;
  fieldBodyCls: string;
}

type Host = Component & Labelable;

interface ErrorData {
  errors: string[];
  listCls: string;
}

export interface Labelable extends LabelableOptions {}

/** Gives a component a label, and a place for what is wrong with its value. */
export class Labelable extends Mixin {
  static {
    define(this, 'Dova.form.Labelable', {
      mixinConfig: {
        id: 'labelable',
        before: { beforeRender: 'beforeLabelRender' },
        after: { onRender: 'onLabelRender' },
      },
      config: {
        childEls: [
          'labelEl',
          'labelTextEl',
          'bodyEl',
          'errorWrapEl',
          'errorEl',
          'ariaErrorEl',
          'ariaStatusEl',
          'ariaHelpEl',
        ],
      },
      platformConfig: { 'phone || tablet': { msgTarget: 'side' } },
      isLabelable: true,
      isFieldLabelable: true,
      labelAlign: 'left',
      labelWidth: 100,
      labelPad: 5,
      labelSeparator: ':',
      hideLabel: false,
      hideEmptyLabel: true,
      msgTarget: 'qtip',
      msgTargets: { qtip: true, title: true, under: true, side: true, none: true },
      autoFitErrors: true,
      preventMark: false,
      ariaErrorText: 'Input error. {0}.',
      noWrap: true,
      fieldBodyCls: '',
      extraFieldBodyCls: '',
      lastActiveError: '',
      formItemCls: 'w-form-item',
      labelCls: 'w-form-item-label',
      topLabelCls: 'w-form-item-label-top',
      rightLabelCls: 'w-form-item-label-right',
      labelInnerCls: 'w-form-item-label-inner',
      labelTextCls: 'w-form-item-label-text',
      topLabelSideErrorCls: 'w-form-item-label-top-side-error',
      noLabelCls: 'w-form-item-no-label',
      baseBodyCls: 'w-form-item-body',
      errorWrapCls: 'w-form-error-wrap',
      errorWrapSideCls: 'w-form-error-wrap-side',
      errorWrapUnderCls: 'w-form-error-wrap-under',
      errorWrapUnderSideLabelCls: 'w-form-error-wrap-under-side-label',
      errorMsgCls: 'w-form-error-msg',
      invalidIconCls: 'w-form-invalid-icon',
      invalidUnderCls: 'w-form-invalid-under',
      invalidCls: 'w-form-invalid',
      labelableInsertions: frameInsertions,
      labelableRenderTpl: new XTemplate({ fn: writeFrame }),
      htmlActiveErrorsTpl: new XTemplate({
        fn(out: string[], { errors, listCls }: ErrorData) {
          if (errors.length) {
            out.push(
              markup`<ul class="${listCls}">`,
              ...errors.map((each: string) => `<li>${each}</li>`),
              '</ul>',
            );
          }
        },
      }),
      plaintextActiveErrorsTpl: new XTemplate({
        fn: (out: string[], { errors }: ErrorData) => void out.push(errors.join('\n')),
      }),
      ariaActiveErrorsTpl: new XTemplate({
        fn: (out: string[], { errors }: ErrorData) => void out.push(errors.join('. ')),
      }),
      // Owners hear of the messages of all fields below them.
      bubbling: { errorchange: true },
      onClassMixedIn(host: AnyClass) {
        countInterest(host, 'errorchange', 1);
      },
    });
  }

  static readonly initTip = initErrorTip;
  static readonly destroyTip = destroyErrorTip;

  declare readonly isLabelable: true;
  declare readonly isFieldLabelable: true;
  declare labelEl: DovaElement;
  declare labelTextEl: DovaElement;
  /** What the label stands for. */
  declare bodyEl: DovaElement;
  /** There, with the next, for messages at the side or below. */
  declare errorWrapEl: DovaElement;
  declare errorEl: DovaElement;
  /** There, with the next two, if `renderAriaElements` is on. */
  declare ariaErrorEl: DovaElement;
  declare ariaStatusEl: DovaElement;
  declare ariaHelpEl: DovaElement;
  /** Messages, in their order; absent while there are none. */
  declare activeErrors?: string[];
  /** The same as markup, as `activeErrorsTpl` writes it. */
  declare activeError?: string;
  declare lastActiveError: string;
  /** Room around the whole, label included: what `padding` asks for. */
  declare extraMargins?: { top: number; right: number; bottom: number; left: number };
  /** Whether texts for assistive technology are written along. */
  declare renderAriaElements?: boolean;
  declare noWrap: boolean;
  declare extraFieldBodyCls: string;
  declare msgTargets: Record<string, true>;
  declare labelableInsertions: readonly string[];
  declare labelableRenderTpl: XTemplate;
  declare htmlActiveErrorsTpl: XTemplate;
  declare plaintextActiveErrorsTpl: XTemplate;
  declare ariaActiveErrorsTpl: XTemplate;
  declare formItemCls: string;
  declare labelCls: string;
  declare topLabelCls: string;
  declare rightLabelCls: string;
  declare labelInnerCls: string;
  declare labelTextCls: string;
  declare topLabelSideErrorCls: string;
  declare noLabelCls: string;
  declare baseBodyCls: string;
  declare errorWrapCls: string;
  declare errorWrapSideCls: string;
  declare errorWrapUnderCls: string;
  declare errorWrapUnderSideLabelCls: string;
  declare errorMsgCls: string;
  declare invalidIconCls: string;
  declare invalidUnderCls: string;
  declare invalidCls: string;
  /** Data of the frame, until its elements are there. */
  declare frameData?: FrameData | null;

  /** To be called by the host's `initComponent`. */
  initLabelable(this: Host): void {
    const { padding, formItemCls } = this;
    if (padding) {
      this.extraMargins = parseBox(padding);
      this.padding = undefined as never;
    }
    this.activeErrorsTpl ??=
      this.msgTarget === 'title' ? this.plaintextActiveErrorsTpl : this.htmlActiveErrorsTpl;
    this.addCls(`${formItemCls} ${formItemCls}-${this.ui}`);
  }

  // ---- The frame

  /** Data for the frame's template; the host adds it to its own. */
  getLabelableRenderData(this: Host): FrameData {
    const data = getFrameData(this);
    this.frameData = data;
    return this.getInsertionRenderData(data, this.labelableInsertions);
  }

  /** Adds the output of templates that the component has under the names. */
  getInsertionRenderData<T extends Record<string, any>>(this: Host, data: T, names: readonly string[]): T {
    for (const name of names) {
      const held = (this as Record<string, any>)[name];
      (data as Record<string, any>)[name] = !held
        ? ''
        : typeof held === 'string'
          ? held
          : this.getTpl(name).apply({ ...this.renderData, $comp: this, ui: this.ui, ...data });
    }
    return data;
  }

  beforeLabelRender(this: Host): void {
    const { fieldDefaults } = this.getInherited();
    if (fieldDefaults) {
      this.setFieldDefaults(fieldDefaults);
    }
    if (!this.hasVisibleLabel()) {
      this.addCls(this.noLabelCls);
    }
  }

  onLabelRender(this: Host): void {
    const { frameData, errorWrapEl, extraMargins, el, activeErrors } = this;
    if (frameData) {
      styleFrame(this, frameData);
      this.frameData = null;
    }
    if (this.labelAlign === 'top' || this.msgTarget === 'under') {
      // Labels above and messages below wrap where the field ends.
      this.noWrap = false;
    }
    errorWrapEl?.setVisibilityMode(
      this.msgTarget === 'side' && !this.autoFitErrors ? DovaElement.VISIBILITY : DovaElement.DISPLAY,
    );
    if (extraMargins) {
      const margins = el.getMargin();
      for (const side of ['top', 'right', 'bottom', 'left'] as const) {
        if (extraMargins[side]) {
          el.setStyle(`margin-${side}`, `${margins[side] + extraMargins[side]}px`);
        }
      }
    }
    if (activeErrors) {
      // These messages came before there was a place for them.
      this.activeError = undefined;
      this.setActiveErrors(activeErrors);
    }
  }

  /** Takes over values that the component hasn't been given itself. */
  setFieldDefaults(this: Host, defaults: Record<string, unknown>): void {
    for (const name in defaults) {
      if (!Object.hasOwn(this, name)) {
        this.setConfig(name, defaults[name]);
      }
    }
  }

  /** The host's own markup within the body. */
  getSubTplMarkup(_data: FrameData): string {
    return '';
  }

  getInputId(): string {
    return '';
  }

  /** The id of the element that the label names, and that a click on it reaches. */
  getLabelTarget(): string | null {
    // For readers an empty label would take the place of the hint.
    const isEmpty = !this.fieldLabel && !this.labelClsExtra;
    return isEmpty || this.skipLabelForAttribute ? null : this.getInputId() || null;
  }

  /** The style that holds the pad of a label beside the body. */
  getHorizontalPaddingStyle(): string {
    return 'padding-right:';
  }

  // ---- The label

  getFieldLabel(this: Host): string {
    return this.trimLabelSeparator();
  }

  /** The label without the separator, should it end with one already. */
  trimLabelSeparator(this: Host): string {
    const { labelSeparator } = this;
    const label = this.fieldLabel ?? '';
    return labelSeparator && label.endsWith(labelSeparator) ? label.slice(0, -labelSeparator.length) : label;
  }

  setFieldLabel(this: Host, label?: string | null): void {
    this.fieldLabel = label || '';
    if (!this.rendered) {
      return;
    }
    this.labelEl.set({ for: this.getLabelTarget() });
    const isHidden = !label && this.hideEmptyLabel;
    if (isHidden) {
      this.addCls(this.noLabelCls);
    } else {
      this.labelTextEl.setHtml(this.trimLabelSeparator() + (this.labelSeparator || ''));
      this.toggleCls(this.noLabelCls, this.hideLabel);
    }
    if (this.labelAlign !== 'top') {
      this.errorWrapEl?.toggleCls(this.errorWrapUnderSideLabelCls, !isHidden);
    }
    this.updateLayout();
  }

  setHideLabel(this: Host, hide: boolean): void {
    if (hide !== this.hideLabel) {
      this.hideLabel = hide;
      this.syncLabelCls();
    }
  }

  setHideEmptyLabel(this: Host, hide: boolean): void {
    if (hide !== this.hideEmptyLabel) {
      this.hideEmptyLabel = hide;
      if (!this.hideLabel) {
        this.syncLabelCls();
      }
    }
  }

  /** Shows or hides the label as the options say. */
  syncLabelCls(this: Host): void {
    if (this.rendered) {
      this.toggleCls(this.noLabelCls, !this.hasVisibleLabel());
      this.updateLayout();
    }
  }

  hasVisibleLabel(this: Host): boolean {
    return !this.hideLabel && !(this.hideEmptyLabel && !this.getFieldLabel());
  }

  // ---- Messages

  hasActiveError(): boolean {
    return !!this.activeError;
  }

  getActiveError(): string {
    return this.activeError ?? '';
  }

  getActiveErrors(): string[] {
    return this.activeErrors ?? [];
  }

  setActiveError(this: Host, message: string | string[]): void {
    this.setActiveErrors(message);
  }

  /** Shows messages where `msgTarget` says. They are markup: what people have typed must be encoded in them. */
  setActiveErrors(this: Host, given?: string | readonly string[] | null): void {
    const errors = (isArray(given) ? [...given] : given ? [given] : []) as string[];
    const before = this.activeError;
    const data = { fieldLabel: this.fieldLabel, errors, listCls: 'w-list-plain' };
    const activeError: string = this.getTpl('activeErrorsTpl').apply(data);
    this.activeErrors = errors;
    this.activeError = activeError;
    this.renderActiveError();
    if (!this.rendered || this.destroyed || this.activeError !== activeError) {
      return;
    }
    this.writeErrorTarget(activeError);
    if (this.msgTarget !== 'title') {
      this.announceErrors(toPlainText(this.getTpl('ariaActiveErrorsTpl').apply(data)));
    }
    if (activeError !== before) {
      afterPress(this.syncErrorWrap, this);
    }
  }

  unsetActiveError(this: Host): void {
    const { msgTarget } = this;
    if (!this.hasActiveError()) {
      return;
    }
    this.activeError = undefined;
    this.activeErrors = undefined;
    this.renderActiveError();
    if (!this.rendered || this.destroyed || this.hasActiveError()) {
      return;
    }
    if (msgTarget === 'qtip' || msgTarget === 'title') {
      const attribute = msgTarget === 'title' ? 'title' : 'data-errorqtip';
      this.getActionEl().dom.removeAttribute(attribute);
    } else if (!this.msgTargets[msgTarget]) {
      get(msgTarget)?.setHtml('');
    }
    if (msgTarget !== 'title') {
      this.announceErrors('');
    }
    afterPress(this.syncErrorWrap, this);
  }

  /** Brings the messages to the attribute or the element that is to show them. */
  writeErrorTarget(this: Host, activeError: string): void {
    const { msgTarget } = this;
    if (msgTarget === 'title') {
      this.getActionEl().dom.setAttribute('title', toPlainText(activeError));
    } else if (msgTarget === 'qtip' || msgTarget === 'side') {
      const target = msgTarget === 'side' ? this.errorEl : this.getActionEl();
      target?.dom.setAttribute('data-errorqtip', activeError);
      initErrorTip();
    } else if (!this.msgTargets[msgTarget]) {
      get(msgTarget)?.setHtml(activeError);
    }
  }

  /** Tells assistive technology of the messages, as plain text. */
  announceErrors(this: Host, text: string): void {
    const { ariaErrorEl, ariaStatusEl } = this;
    if (ariaErrorEl) {
      const label = toPlainText(this.getFieldLabel());
      const announced = text && StringUtil.format(this.ariaErrorText, text, label);
      if (ariaErrorEl.dom.textContent !== announced) {
        ariaErrorEl.dom.textContent = announced;
      }
    }
    if (ariaStatusEl) {
      // Firefox goes on telling a text that is removed, but not one that is replaced.
      ariaStatusEl.dom.textContent = text || ' ';
    }
  }

  /** Gives the messages their room, or takes it away. */
  syncErrorWrap(this: Host): void {
    const { errorWrapEl } = this;
    if (errorWrapEl) {
      const visible = this.getActiveErrors().length > 0;
      errorWrapEl.setVisible(visible);
      if (this.msgTarget === 'side' && this.autoFitErrors) {
        this.labelEl?.toggleCls(this.topLabelSideErrorCls, visible);
      }
      this.updateLayout();
    }
  }

  /** Tells of messages that have changed, and marks the component. */
  renderActiveError(this: Host): void {
    const activeError = this.getActiveError();
    if (activeError !== this.lastActiveError) {
      this.lastActiveError = activeError;
      this.fireEvent('errorchange', this, activeError);
    }
    if (this.rendered && !this.destroyed && !this.preventMark) {
      this.toggleInvalidCls(this.hasActiveError());
      afterPress(this.writeErrors, this);
    }
  }

  writeErrors(this: Host): void {
    this.errorEl?.setHtml(this.getActiveError());
  }

  toggleInvalidCls(this: Host, isInvalid: boolean): void {
    if (this.invalidCls) {
      this.toggleCls(this.invalidCls, isInvalid);
    }
  }
}
