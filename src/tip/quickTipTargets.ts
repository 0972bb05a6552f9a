import { isArray, id as makeId } from '../core/lang';
import type { Fly } from '../dom/Fly';
import { getDom } from '../dom/lookups';
import type { AnchorSide } from '../dom/Region';

/** What a quick tip says of one element, and how it shows. What is missing is up to the quick tip. */
export interface QuickTipTarget {
  /** Markup. */
  text?: string | null;
  title?: string | null;
  width?: number | null;
  cls?: string | null;
  /** Puts the tip beside the element: "tl-bl". */
  align?: string | null;
  /** The side of the tip that the arrow is on. */
  anchor?: AnchorSide | null;
  /** What the arrow points at, if not the element. */
  alignTarget?: any;
  /** False keeps the tip until a press elsewhere or another tip. */
  autoHide?: boolean;
  /** Milliseconds. */
  showDelay?: number | string | null;
  hideDelay?: number | string | null;
  dismissDelay?: number | string | null;
  hideAction?: 'hide' | 'fadeOut' | null;
  /** The element, while it is the active one. */
  el?: Fly;
}

/** A target for registration. */
export interface QuickTipRegistration extends QuickTipTarget {
  /** An element, its id, or a list of them. */
  target?: any;
}

/** Names of the attributes that say what a tip says; each comes after the namespace. */
export interface TagConfig {
  namespace: string;
  attribute: string;
  title: string;
  width: string;
  cls: string;
  align: string;
  anchor: string;
  anchorTarget: string;
  showDelay: string;
  hideAction: string;
  hide: string;
  /** The whole name of the one with the text. */
  attr?: string;
}

export const defaultTagConfig: TagConfig = {
  namespace: 'data-',
  attribute: 'qtip',
  title: 'qtitle',
  width: 'qwidth',
  cls: 'qclass',
  align: 'qalign',
  anchor: 'anchor',
  anchorTarget: 'anchorTarget',
  showDelay: 'qshowDelay',
  hideAction: 'hideAction',
  hide: 'hide',
};

/** The name of the attribute with the text. */
export function textAttributeOf(tags: TagConfig): string {
  tags.attr ??= tags.namespace + tags.attribute;
  return tags.attr;
}

/** What an element's attributes say, besides the text. */
export function readAttributes(node: Element, tags: TagConfig): QuickTipTarget {
  const read = (name: keyof TagConfig) => node.getAttribute(tags.namespace + tags[name]);
  const hide = read('hide');
  return {
    title: read('title'),
    width: Number(read('width')) || null,
    cls: read('cls'),
    align: read('align'),
    anchor: read('anchor') as AnchorSide | null,
    alignTarget: read('anchorTarget'),
    showDelay: read('showDelay'),
    hideAction: read('hideAction') === 'fadeOut' ? 'fadeOut' : null,
    autoHide: hide !== 'user' && hide !== 'false',
  };
}

/** Registered targets by the id of their element. */
export class Registrations extends Map<string, QuickTipRegistration> {
  /** Files configs, or lists of them, for each element that they name. */
  register(...configs: (QuickTipRegistration | QuickTipRegistration[])[]): void {
    for (const config of configs.flat()) {
      const { target } = config;
      for (const each of isArray(target) ? target : [target]) {
        if (each) {
          // An id may be that of an element to come.
          this.set(typeof each === 'string' ? each : makeId(getDom(each)), config);
        }
      }
    }
  }

  unregister(element: any): void {
    this.delete(typeof element === 'string' ? element : getDom(element)?.id);
  }
}
