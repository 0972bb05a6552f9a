import { DovaElement } from './DovaElement';
import { fromPoint } from './elementGeometry';
import { maskIframes, unmaskIframes } from './elementMask';
import { createElement } from './elementStructure';
import { addUnits, normalize, parseBox, parseStyles, unitizeBox } from './elementStyles';
import { getActiveElement } from './elementTabOrder';
import { getDom } from './lookups';
import { pageSize } from './pageSize';

/** The deepest node that contains both; with the flag one of them may be it. */
export function getCommonAncestor(first: any, second: any, allowSelf?: boolean): any {
  const [a, b] = [getDom(first), getDom(second)];
  let node = allowSelf ? a : a?.parentNode;
  while (node && !(node.contains(b) && (allowSelf || node !== b))) {
    node = node.parentNode;
  }
  return node ?? null;
}

const statics = {
  create: createElement,
  fromPoint,
  getActiveElement,
  getCommonAncestor,
  maskIframes,
  unmaskIframes,
  normalize,
  addUnits,
  parseBox,
  parseStyles,
  unitizeBox,
  ...pageSize,
};

Object.assign(DovaElement, statics);
type Statics = typeof statics;
declare module './DovaElement' {
  namespace DovaElement {
    const create: Statics['create'];
    const fromPoint: Statics['fromPoint'];
    const getActiveElement: Statics['getActiveElement'];
    const getCommonAncestor: Statics['getCommonAncestor'];
    const normalize: Statics['normalize'];
    const parseBox: Statics['parseBox'];
    const unitizeBox: Statics['unitizeBox'];
    const getViewportWidth: Statics['getViewportWidth'];
    const getViewportHeight: Statics['getViewportHeight'];
  }
}
