import type { Component } from '../component/Component';
import { htmlEncode } from '../core/StringUtil';
import { Format } from '../core/text/Format';
import { markup } from '../core/text/markup';
import type { TextField } from './field/TextField';
import type { Labelable } from './Labelable';

/** Members of a field that add markup to its frame: markup, or templates that get the frame's data. */
export const frameInsertions = [
  'beforeBodyEl',
  'afterBodyEl',
  'beforeLabelTpl',
  'afterLabelTpl',
  'beforeSubTpl',
  'afterSubTpl',
  'beforeLabelTextTpl',
  'afterLabelTextTpl',
  'labelAttrTpl',
] as const;

/** What the frame is written from. Styles follow once it is there: strict pages drop them from markup. */
export interface FrameData extends Record<string, any> {
  id: string;
  inputId: string;
  fieldLabel: string;
  labelCls: string;
  labelStyle: string;
  labelInnerStyle: string;
  bodyStyle: string;
  growCls: string;
  extraFieldBodyCls: string;
  renderError: boolean;
  errorWrapExtraCls: string;
  errorWrapStyle: string;
  /** Id of the element that a tip about errors points at. */
  tipAnchorTarget: string;
  renderAriaElements: boolean;
  ariaStatus: string;
  ariaHelp?: string;
}

type Host = Component & Labelable;

/** Fields whose width follows from what is in them. */
type Sized = Partial<Pick<TextField, 'defaultBodyWidth' | 'grow' | 'growCls'>>;

const sides = new Set(['side', 'under']);

/** Data of the frame around a field's own markup, as its options say. */
export function getFrameData(field: Host & Sized): FrameData {
  const { id, labelAlign, labelPad, labelWidth, msgTarget, autoFitErrors, defaultBodyWidth, ariaHelp } =
    field;
  const isTop = labelAlign === 'top';
  const isSide = msgTarget === 'side';
  let labelCls = field.labelClsExtra ?? '';
  let labelStyle = '';
  let labelInnerStyle = '';
  if (isTop) {
    labelCls += ` ${field.topLabelCls}`;
    if (labelPad) {
      labelInnerStyle = `padding-bottom:${labelPad}px;`;
    }
    if (isSide && !autoFitErrors) {
      labelCls += ` ${field.topLabelSideErrorCls}`;
    }
  } else {
    if (labelAlign === 'right') {
      labelCls += ` ${field.rightLabelCls}`;
    }
    if (labelPad) {
      labelStyle = `${field.getHorizontalPaddingStyle()}${labelPad}px;`;
    }
    labelStyle += `width:${labelWidth + (labelPad || 0)}px;`;
    labelInnerStyle = `width:${labelWidth}px`;
  }
  let errorWrapExtraCls = '';
  if (sides.has(msgTarget)) {
    errorWrapExtraCls = isSide ? field.errorWrapSideCls : field.errorWrapUnderCls;
    if (!isSide && !isTop && field.hasVisibleLabel()) {
      errorWrapExtraCls += ` ${field.errorWrapUnderSideLabelCls}`;
    }
  }
  return {
    id,
    inputId: field.getInputId(),
    fieldLabel: field.getFieldLabel(),
    labelCls,
    labelStyle: labelStyle + (field.labelStyle ?? ''),
    labelInnerStyle,
    bodyStyle: defaultBodyWidth ? `min-width:${defaultBodyWidth}px;max-width:${defaultBodyWidth}px;` : '',
    growCls: (field.grow && field.growCls) || '',
    extraFieldBodyCls: field.extraFieldBodyCls,
    renderError: sides.has(msgTarget),
    errorWrapExtraCls,
    errorWrapStyle: isSide && !autoFitErrors ? 'visibility:hidden' : 'display:none',
    tipAnchorTarget: `${id}-inputEl`,
    renderAriaElements: !!field.renderAriaElements,
    ariaStatus: '',
    ariaHelp: ariaHelp ? htmlEncode(ariaHelp) : undefined,
  };
}

const twin = (cls: string, ui: string) => (cls ? `${cls} ${cls}-${ui}` : '');

/** The label, the body with the field's own markup, and the places for messages. */
export function writeFrame(out: string[], data: FrameData): void {
  const { id, ui, childElCls, fieldLabel } = data;
  const field: Host = data.$comp;
  const target = field.getLabelTarget() ?? '';
  const insert = (name: (typeof frameInsertions)[number]) => data[name] ?? '';
  out.push(
    insert('beforeLabelTpl'),
    markup`<label id="${id}-labelEl" data-ref="labelEl" class="${twin(field.labelCls, ui)} ${data.labelCls}${childElCls} w-unselectable"`,
    target && markup` for="${target}"`,
    insert('labelAttrTpl') && ` ${insert('labelAttrTpl')}`,
    markup`><span class="${twin(field.labelInnerCls, ui)}">`,
    insert('beforeLabelTextTpl'),
    markup`<span id="${id}-labelTextEl" data-ref="labelTextEl" class="${field.labelTextCls}">`,
    fieldLabel && fieldLabel + (field.labelSeparator ?? ''),
    '</span>',
    insert('afterLabelTextTpl'),
    '</span></label>',
    insert('afterLabelTpl'),
    markup`<div id="${id}-bodyEl" data-ref="bodyEl" role="presentation" class="${twin(field.baseBodyCls, ui)} ${twin(field.fieldBodyCls, ui)} ${data.growCls} ${data.extraFieldBodyCls}${childElCls}">`,
    insert('beforeBodyEl'),
    insert('beforeSubTpl'),
    field.getSubTplMarkup(data),
    insert('afterSubTpl'),
    insert('afterBodyEl'),
  );
  if (data.renderAriaElements) {
    if (data.ariaHelp) {
      out.push(
        markup`<span id="${id}-ariaHelpEl" data-ref="ariaHelpEl" class="w-hidden-offsets">${data.ariaHelp}</span>`,
      );
    }
    out.push(
      markup`<span id="${id}-ariaStatusEl" data-ref="ariaStatusEl" aria-hidden="true" class="w-hidden-offsets">${data.ariaStatus}</span>`,
      markup`<span id="${id}-ariaErrorEl" data-ref="ariaErrorEl" aria-live="assertive" class="w-hidden-clip"></span>`,
    );
  }
  out.push('</div>');
  if (data.renderError) {
    const kindCls = field.msgTarget === 'side' ? field.invalidIconCls : field.invalidUnderCls;
    out.push(
      markup`<div id="${id}-errorWrapEl" data-ref="errorWrapEl" class="${twin(field.errorWrapCls, ui)} ${data.errorWrapExtraCls}">`,
      markup`<div id="${id}-errorEl" data-ref="errorEl" role="presentation" class="${field.errorMsgCls} ${twin(kindCls, ui)}"`,
      Format.attributes({ 'data-anchorTarget': data.tipAnchorTarget }),
      '></div></div>',
    );
  }
}

/** Brings the styles of the data to the elements. */
export function styleFrame(field: Host, data: FrameData): void {
  const { labelEl, bodyEl, errorWrapEl } = field;
  if (labelEl) {
    labelEl.dom.style.cssText = data.labelStyle;
    labelEl.dom.firstElementChild.style.cssText = data.labelInnerStyle;
  }
  if (data.bodyStyle) {
    bodyEl.dom.style.cssText = data.bodyStyle;
  }
  if (errorWrapEl) {
    errorWrapEl.dom.style.cssText = data.errorWrapStyle;
  }
}
