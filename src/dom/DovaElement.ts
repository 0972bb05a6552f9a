import type { Component } from '../component/Component';
import type { Widget } from '../component/Widget';
import { define } from '../core/class/define';
import { join } from '../core/class/join';
import { supports } from '../core/env/environment';
import { id as makeId } from '../core/lang';
import { Observable } from '../core/Observable';
import { type ElementClasses, elementClasses } from './elementClasses';
import { type ElementContent, elementContent } from './elementContent';
import { type ElementConveniences, elementConveniences } from './elementConveniences';
import { type ElementGeometry, elementGeometry } from './elementGeometry';
import { type ElementListeners, elementListeners } from './elementListeners';
import { type ElementMask, elementMask, liftCover } from './elementMask';
import { type ElementSizes, elementSizes } from './elementSizes';
import { type ElementStructure, elementStructure } from './elementStructure';
import { type ElementStyles, elementStyles } from './elementStyles';
import { type ElementTabOrder, elementTabOrder } from './elementTabOrder';
import { type ElementUnderlays, elementUnderlays } from './elementUnderlays';
import { type ElementVisibility, elementVisibility } from './elementVisibility';
import { get, getDom, getElementById, idOf, isGarbage, takeOut, wrappers } from './lookups';
import { elementCache, listening, type NodeRecord, type RecordedNode, recordOf } from './nodeRecords';
import { Positionable } from './Positionable';

type Blocks = ElementClasses &
  ElementContent &
  ElementConveniences &
  ElementGeometry &
  ElementMask &
  ElementSizes &
  ElementStructure &
  ElementStyles &
  ElementTabOrder &
  ElementUnderlays &
  ElementVisibility &
  Omit<ElementListeners, 'createEventListeners' | 'doAddListener' | 'doRemoveListener'> &
  Omit<Positionable, keyof Observable>;

export interface DovaElement extends Blocks {}

/** Wraps one document node, the document or the window, and gives it the framework's element members. */
export class DovaElement extends Observable {
  static {
    join(
      this,
      elementClasses,
      elementContent,
      elementConveniences,
      elementGeometry,
      elementListeners,
      elementMask,
      elementSizes,
      elementStructure,
      elementStyles,
      elementTabOrder,
      elementUnderlays,
      elementVisibility,
    );
    define(this, 'Dova.dom.Element', {
      alternateClassName: 'Dova.Element',
      mixins: { positionable: Positionable },
      isElement: true,
      isFly: false,
      skipGarbageCollection: false,
    });
  }

  static readonly cache = elementCache;
  /** Whether listeners go to the document by default. */
  static useDelegatedEvents = true;
  static readonly VISIBILITY = 1;
  static readonly DISPLAY = 2;
  static readonly OFFSETS = 3;
  static readonly CLIP = 4;
  static readonly selectableCls = 'w-selectable';
  static readonly unselectableCls = 'w-unselectable';
  static readonly tabbableSavedCounterAttribute = 'data-tabindex-counter';
  static readonly tabbableSavedValueAttribute = 'data-tabindex-value';
  static tabbableSelector = `a[href],button,iframe,input,select,summary,textarea,[tabindex]${
    supports.CSS3NegationSelector ? ':not([tabindex="-1"])' : ''
  },[contenteditable="true"],[data-tabindex-counter]`;

  /** The wrapped node; null after collection. */
  // biome-ignore lint/plugin/declared-any: nodes of any kind
  declare dom: any;
  declare id: string;
  /** The wrapper itself, so that code for components works on elements too. */
  declare el: DovaElement;
  declare readonly isElement: true;
  declare readonly isFly: boolean;
  /** The component whose element this is. */
  declare component?: Component | Widget | null;
  /** Class of an element that stands upright. */
  declare verticalCls?: string;
  /** Position and size as the last layout has left them, for those that one has placed. */
  declare lastBox?: Record<string, any>;
  /** The sizes that stand in the element's styles because a layout has written them. */
  declare writtenSizes?: { width?: boolean; height?: boolean };
  /** How the element scrolls while something is dragged to its edge, where that isn't as usual. */
  declare ddScrollConfig?: object;
  /** Keeps the wrapper in use while its node is outside the document. */
  declare skipGarbageCollection: boolean;

  override construct(target: any): void {
    const node = getDom(target);
    if (!node) {
      this.dom = null;
      return;
    }
    this.dom = node;
    this.id = idOf(node) || makeId(node, 'dova-element-');
    this.el = this;
    elementCache[this.id] = this;
  }

  /** The record that all wrappers of the node share. With `peek` none is made. */
  getData(peek?: boolean): NodeRecord | null {
    return this.dom ? (peek ? ((this.dom as RecordedNode)._dovaData ?? null) : recordOf(this.dom)) : null;
  }

  getById(id: string, asDom?: boolean): any {
    const node = getElementById(id);
    return asDom ? node : get(node);
  }

  /** Lets the node go without touching the document. */
  collect(): void {
    const { dom, id } = this;
    this.removeAnchor();
    if (!this.isFly) {
      this.clearListeners();
      this.clearManagedListeners();
      // A newer wrapper may have taken the id.
      if (elementCache[id] === this) {
        delete elementCache[id];
      }
      this.destroyed = true;
      this.el = null as never;
    }
    this.dropUnderlays();
    if (dom) {
      (dom as RecordedNode)._dovaData = null;
      this.dom = null;
    }
  }

  /** Removes the node from the document, unless one around it is about to be removed, and lets it go. */
  override destroy(goesWithOwner?: boolean): void {
    const { dom } = this;
    if (!dom) {
      return;
    }
    if (this.isAnimate) {
      this.stopAnimation();
    }
    this.removeAnchor();
    const { maskEl, maskMsg } = this.getData(true) ?? {};
    if (!goesWithOwner && dom !== dom.window && dom.nodeType !== 9) {
      takeOut(dom);
    }
    if (this.dom === dom) {
      this.collect();
    }
    if (maskEl) {
      liftCover(maskEl);
      maskEl.destroy();
    }
    maskMsg?.destroy();
  }

  isGarbage(): boolean {
    return isGarbage(this.dom);
  }
}

wrappers.make = (node) => {
  const former = (node as RecordedNode)._dovaData?.[listening];
  if (!former || former.dom !== node) {
    return new DovaElement(node);
  }
  // The node has another id now, and its listeners still.
  if (elementCache[former.id] === former) {
    delete elementCache[former.id];
  }
  DovaElement.prototype.construct.call(former, node);
  return former;
};
