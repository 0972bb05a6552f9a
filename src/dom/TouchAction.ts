import { utility } from '../core/registry';
import { type ElementLike, getDom } from './lookups';

/** Which gestures the browser may handle itself; an absent one it may. */
export interface TouchActions {
  panX?: boolean;
  panY?: boolean;
  pinchZoom?: boolean;
  doubleTapZoom?: boolean;
}

const bits = { panX: 1, panY: 2, pinchZoom: 4, doubleTapZoom: 8 } as const;
const names = Object.keys(bits) as (keyof typeof bits)[];
const words = { panX: 'pan-x', panY: 'pan-y', pinchZoom: 'pinch-zoom', doubleTapZoom: 'double-tap-zoom' };
const all = 15;

const objectValues = Array.from(
  { length: all + 1 },
  (_, flags) =>
    Object.fromEntries(names.map((name) => [name, !!(flags & bits[name])])) as Required<TouchActions>,
);

const cssValues = objectValues.map((actions, flags) => {
  const allowed = names.filter((name) => actions[name]).map((name) => words[name]);
  return flags === 0 ? 'none' : flags === 7 ? 'manipulation' : flags === all ? '' : allowed.join(' ');
});

/** Tells the browser which touch gestures on an element it may take for itself. */
export const TouchAction = utility('Dova.dom.TouchAction', {
  attributeName: 'data-dovaTouchAction',
  cssProp: 'touch-action',
  cssValues,
  objectValues,

  set(target: ElementLike, given: number | TouchActions): void {
    const node = getDom(target);
    const flags = TouchAction.getFlags(given);
    // Browsers have no word for zooming by a double tap, and ignore a value that holds an unknown one.
    const css = (cssValues[flags] as string).replace(/ ?double-tap-zoom/, '');
    node.style.setProperty(TouchAction.cssProp, css || (flags === all ? '' : 'none'));
    if (flags === all) {
      node.removeAttribute(TouchAction.attributeName);
    } else {
      node.setAttribute(TouchAction.attributeName, String(flags));
    }
  },

  get(target: ElementLike): Required<TouchActions> | null {
    const flags = TouchAction.lookupFlags(getDom(target));
    return flags === null ? null : (objectValues[flags] as Required<TouchActions>);
  },

  getFlags: (given: number | TouchActions): number =>
    typeof given === 'number'
      ? given
      : names.reduce((flags, name) => (given[name] === false ? flags : flags | bits[name]), 0),

  lookupFlags(node: any): number | null {
    const value = node?.getAttribute?.(TouchAction.attributeName);
    return value ? Number(value) : null;
  },
});
