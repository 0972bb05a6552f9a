import { Cache } from '../core/Cache';
import { isArray, isString } from '../core/lang';
import { markup } from '../core/text/markup';
import type { Template } from '../core/text/Template';
import { type TemplateSource, XTemplate } from '../core/text/XTemplate';
import type { Model } from '../data/model/Model';
import type { AbstractView } from './AbstractView';

/** Templates by their text: compiling one takes as long as applying it to many records. */
const compiled = new Cache({ miss: (text: string) => new XTemplate(text).compile() });

/** Options that change how a text is read. */
const readingOptions = ['disableFormats', 'strict', 'definitions'];

/** The texts and the options of what was given for one item. */
function readItemTpl(given: any): [text: string, options: Record<string, any>] {
  if (isArray(given)) {
    const last = given.at(-1);
    return isString(last) ? [given.join(''), {}] : [given.slice(0, -1).join(''), last ?? {}];
  }
  if (isString(given)) {
    return [given, {}];
  }
  const { html, render: _render, ...options } = given;
  return [html, options];
}

/**
 * The template of all items from what one shows. `tag` begins each item's element. The template writes what says which
 * record an item shows, so that no later pass has to.
 */
export function makeItemsTemplate(tag: string, given: TemplateSource): Template {
  const [text, options] = readItemTpl(given);
  const [name] = tag.split(' ');
  const whole = `<tpl for="."><${tag}{[this.describeItem(xindex)]}>${text}</${name}></tpl>`;
  const template: Template = readingOptions.some((each) => each in options)
    ? new XTemplate(whole, options).compile()
    : Object.assign(Object.create(compiled.get(whole)), options);
  return Object.assign(template, { describesItems: true });
}

/** The template of a data view from that of one item. */
export function makeViewTemplate({ itemCls, itemAriaRole, focusable, itemTpl }: AbstractView): Template {
  const focus = focusable ? ' tabindex="-1"' : '';
  return makeItemsTemplate(markup`div class="${itemCls}" role="${itemAriaRole}"${focus}`, itemTpl);
}

/** Applies a view's template, which may ask for the records that the data are of. */
export function applyViewTemplate(view: AbstractView, records: readonly Model[], startIndex: number): string {
  const { tpl } = view;
  const data = view.collectData(records, startIndex);
  if (!tpl) {
    return '';
  }
  if (tpl.describesItems) {
    const before = tpl.describeItem;
    tpl.describeItem = (xindex: number) => {
      const internalId = records[xindex - 1]?.internalId;
      const id = view.hasItemIds ? markup` id="${view.id}-${internalId}"` : '';
      return markup`${id} data-recordIndex="${startIndex + xindex - 1}" data-recordId="${internalId}" data-boundView="${view.id}"`;
    };
    try {
      return tpl.apply(data);
    } finally {
      tpl.describeItem = before;
    }
  }
  return tpl.apply(data);
}
