/*
 * Turns the selected records into markup and finds the way back from an element to its record. The
 * area is first written with empty lists; writeTags then fills in the tags, the list for assistive
 * technology and the sentence, and has to run again when the records change. Marking a tag only
 * toggles a class, without new markup. Tags are tied to records by their place among
 * getValueRecords, so both must have the same order.
 */
import { Dova } from '../../core/namespace';
import { htmlEncode, StringUtil } from '../../core/StringUtil';
import { Format } from '../../core/text/Format';
import { markup } from '../../core/text/markup';
import { XTemplate } from '../../core/text/XTemplate';
import type { Model } from '../../data/model/Model';
import { fly } from '../../dom/lookups';
import type { InputData } from './inputMarkup';
import type { TagField } from './TagField';

export type TagMarkup = typeof tagMarkup;

/** What the selected records look like: tags for the eye, a list and a sentence for assistive technology. */
export const tagMarkup = {
  /** The text of a record's tag. */
  getTagLabel(this: TagField, record: Model): string {
    // The label comes back unencoded. Code that puts it into markup has to encode it, as
    // getItemLabel and the two writers below do.
    const tpl = XTemplate.getTpl(this, 'labelTpl');
    return tpl ? tpl.apply(record.data) : String(record.get(this.displayField) ?? '');
  },

  getTagTip(this: TagField, record: Model): string {
    return XTemplate.getTpl(this, 'tipTpl')?.apply(record.data) ?? '';
  },

  /** Markup of the application's own gets functions for what the field knows. */
  applyTagTpl(this: TagField, name: string, records: readonly Model[]): string {
    // The functions are set on the template itself, anew before each use, so they see the records
    // and the field of this call.
    const tpl = XTemplate.getTpl(this, name) as XTemplate;
    // Records are found by the identity of their data object. A template has to hand on the very
    // object it was given: for a copy nothing is found, and asking for its label or tip throws.
    const recordOf = (data: unknown) => records.find((record) => record.data === data) as Model;
    return Object.assign(tpl, {
      isSelected: (record: Model) => this.selectionModel.isSelected(record),
      getItemLabel: (data: unknown) => htmlEncode(this.getTagLabel(recordOf(data))),
      getTip: (data: unknown) => htmlEncode(this.getTagTip(recordOf(data))),
    }).apply(records, this);
  },

  getMultiSelectItemMarkup(this: TagField): string {
    return this.applyTagTpl('multiSelectItemTpl', this.getValueRecords());
  },

  getAriaListMarkup(this: TagField): string {
    return this.applyTagTpl('ariaListItemTpl', this.getValueRecords());
  },

  /** A sentence that names records, as plain text. */
  getAriaSelectedText(this: TagField, records: readonly Model[] = this.getValueRecords()): string {
    // An application's template is used for an empty selection too; the text for none selected
    // serves only without one.
    if (this.ariaSelectedItemTpl) {
      return this.applyTagTpl('ariaSelectedItemTpl', records);
    }
    return records.length
      ? StringUtil.format(this.ariaSelectedText, this.listLabels(records))
      : this.ariaNoneSelectedText;
  },

  listLabels(this: TagField, records: readonly Model[]): string {
    return records.map((record) => this.getTagLabel(record)).join(', ');
  },

  // ---- Into the document

  writeTags(this: TagField): void {
    // Before rendering there are no elements to fill, so a call then does nothing.
    if (this.rendered && this.itemList) {
      this.applyMultiselectItemMarkup();
      this.applyAriaListMarkup();
      this.applyAriaSelectedText();
    }
  },

  applyMultiselectItemMarkup(this: TagField): void {
    // Tags are taken out one by one because the input sits in the same list. Replacing the whole
    // content would lose its focus and the text being typed.
    for (const tag of this.getTags()) {
      tag.remove();
    }
    // New tags go in right before the input's item, with those still waiting for an answer last,
    // next to the input.
    this.inputElCt.dom.insertAdjacentHTML(
      'beforebegin',
      this.getMultiSelectItemMarkup() + this.getLateMarkup(),
    );
    this.autoSize();
  },

  applyAriaListMarkup(this: TagField): void {
    this.ariaList.dom.innerHTML = this.getAriaListMarkup();
  },

  applyAriaSelectedText(this: TagField): void {
    this.selectedText.dom.textContent = this.getAriaSelectedText();
  },

  /** Marks the tags that are selected, and shows the last of them where the field can't show all. */
  markTags(this: TagField): void {
    const last = this.selectionModel.getLastSelected();
    for (const tag of this.getTags()) {
      const record = this.getRecordByListItemNode(tag);
      // A waiting tag has no record, and the leading test makes that a plain false, so the class
      // is taken off.
      tag.classList.toggle(this.tagSelectedCls, !!record && this.selectionModel.isSelected(record));
      if (record && record === last) {
        fly(tag, '_tag').scrollIntoView(this.listWrapper, false);
      }
    }
  },

  // ---- Back from elements to records

  getTags(this: TagField): HTMLElement[] {
    return [...this.itemList.dom.querySelectorAll(this.tagItemSelector)];
  },

  getRecordByListItemNode(this: TagField, node: HTMLElement): Model | undefined {
    // The attribute holds the place at the time of writing: "2" is the third record. Tags without
    // it, such as waiting ones, give -1 and so undefined. After a change of the value, the tags
    // must be rewritten before this is asked, or it answers with a neighbour.
    return this.getValueRecords()[Number(node.getAttribute('data-selectionIndex') ?? -1)];
  },

  getAriaListNode(this: TagField, record: Model | null | undefined): HTMLElement | null {
    // Looks for the attribute that writeTagOptions gives each option, so the two have to change
    // together.
    return record ? this.ariaList.dom.querySelector(`[data-recordid="${record.internalId}"]`) : null;
  },
};

/** The tags. */
export function writeTagItems(out: string[], records: readonly Model[], field: TagField): void {
  const { tagItemCls, tagItemTextCls, tagItemCloseCls, tagSelectedCls, selectionModel } = field;
  // This is joined directly to a class name below, so it has to be empty or begin with a blank.
  const childElCls = field._getChildElCls();
  // The index becomes what getRecordByListItemNode reads, so the records must be passed whole and
  // in the order of getValueRecords.
  records.forEach((record, index) => {
    const selectedCls = selectionModel.isSelected(record) ? ` ${tagSelectedCls}` : '';
    const tip = field.tipTpl ? markup` data-qtip="${field.getTagTip(record)}"` : '';
    out.push(
      markup`<li data-selectionIndex="${index}" data-recordId="${record.internalId}" role="presentation" class="${tagItemCls}${childElCls}${selectedCls}"${tip}>`,
      markup`<div role="presentation" class="${tagItemTextCls}">${htmlEncode(field.getTagLabel(record))}</div>`,
      markup`<div role="presentation" class="${tagItemCloseCls}${childElCls}"></div></li>`,
    );
  });
}

/** The same for assistive technology. */
export function writeTagOptions(out: string[], records: readonly Model[], field: TagField): void {
  // Each option counts as selected because it belongs to the value, whether or not its tag is
  // marked.
  for (const record of records) {
    const { internalId } = record;
    out.push(
      markup`<li id="${field.id}-${internalId}" role="option" class="w-tagfield-arialist-item" aria-selected="true" data-recordid="${internalId}">`,
      `${htmlEncode(field.getTagLabel(record))}</li>`,
    );
  }
}

/** The area that holds the tags and, behind them, the input. */
export function writeTagArea(out: string[], data: InputData): void {
  const { $comp: field, cmpId, id, ui, typeCls, childElCls, inputCls = '' } = data;
  const listCls = `${field.stacked === true ? ' w-tagfield-stacked' : ''}${field.multiSelect ? '' : ' w-tagfield-singleselect'}`;
  const label = field.ariaSelectedListLabel;
  const optional = { name: data.name, size: 1, tabindex: data.tabIdx };
  // Only null and undefined are dropped, so a tab index of 0 is kept.
  const attributes = Object.fromEntries(Object.entries(optional).filter(([, value]) => value != null));
  // The input gets no value attribute, as values are shown by tags. Its item is the only one in
  // the list at first, and later tags are inserted before it. The role's attributes go on the
  // wrapper, whatever ariaEl names.
  out.push(
    markup`<div id="${cmpId}-listWrapper" data-ref="listWrapper" class="w-tagfield ${data.fieldCls} ${typeCls} ${typeCls}-${ui}${childElCls}"`,
    Format.attributes(data.ariaElAttributes),
    // Tags that scroll would be a tab stop of their own in Firefox.
    Dova.isGecko ? ' tabindex="-1"' : '',
    markup`><span id="${cmpId}-selectedText" data-ref="selectedText" class="w-hidden-clip"></span>`,
    markup`<ul id="${cmpId}-itemList" data-ref="itemList" role="presentation" class="w-tagfield-list${listCls}${childElCls}">`,
    markup`<li id="${cmpId}-inputElCt" data-ref="inputElCt" role="presentation" class="w-tagfield-input${childElCls}">`,
    markup`<input id="${id}" data-ref="inputEl" type="${data.type}"${Format.attributes(attributes)}`,
    data.disabled ? ' disabled="disabled"' : '',
    data.readOnly ? ' readonly="readonly"' : '',
    Format.attributes(data.inputElAriaAttributes),
    markup` class="w-tagfield-input-field ${inputCls}${childElCls}" autocomplete="off"></li></ul>`,
    markup`<ul id="${cmpId}-ariaList" data-ref="ariaList" role="listbox"${label ? markup` aria-label="${label}"` : ''}`,
    `${field.multiSelect ? ' aria-multiselectable="true"' : ''} class="w-tagfield-arialist w-hidden-clip"></ul></div>`,
  );
}
