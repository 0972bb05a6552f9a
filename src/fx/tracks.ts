import { addUnits } from '../dom/elementStyles';
import { type Curve, Easing } from './easing';
import type { Target, Update, ValueList } from './target/Target';

/** Properties by the percentage of the time at which they are reached: 50 or "50%". */
export type Keyframes = Record<string, Record<string, any>>;

/** A value that can be between two others: numbers with one unit, or a colour's components. */
interface Amount {
  parts: number[];
  unit: string;
  isColor?: boolean;
}

interface Stop {
  at: number;
  value: any;
}

/** The way of one property of one element. */
interface Track {
  element: any;
  name: string;
  stops: Stop[];
}

const unitless =
  /^(?:x|y|width|height|scrollTop|scrollLeft|opacity|share|z-?index|font-?weight|line-?height|flex|order)$/i;

function parseColor(text: string): Amount | null {
  const hex = text.match(/^#?([\da-f]{3}|[\da-f]{6})$/i)?.[1];
  if (hex) {
    const full = hex.length === 3 ? [...hex].map((digit) => digit + digit).join('') : hex;
    const parts = [0, 2, 4].map((start) => Number.parseInt(full.slice(start, start + 2), 16));
    return { parts: [...parts, 1], unit: '', isColor: true };
  }
  const components = text.match(/^rgba?\(([^)]+)\)$/i)?.[1]?.split(/[\s,/]+/);
  return components ? { parts: [...components.map(Number), 1].slice(0, 4), unit: '', isColor: true } : null;
}

function parse(name: string, value: any): Amount | null {
  if (typeof value === 'number') {
    return { parts: [value], unit: unitless.test(name) ? '' : 'px' };
  }
  const text = String(value).trim();
  if (/colou?r$/i.test(name)) {
    return parseColor(text);
  }
  const [, number, unit = ''] = text.match(/^([+-]?[\d.]+)([a-z%]*)$/i) ?? [];
  return number === undefined ? null : { parts: [Number(number)], unit };
}

function write({ parts, unit, isColor }: Amount): any {
  if (isColor) {
    const [red, green, blue, alpha] = parts as [number, number, number, number];
    return `rgba(${Math.round(red)}, ${Math.round(green)}, ${Math.round(blue)}, ${alpha})`;
  }
  return unit ? `${parts[0]}${unit}` : parts[0];
}

/** The value at a share of the way between two others. What can't be between changes at the end. */
function between(name: string, from: any, to: any, share: number): any {
  const [start, end] = [parse(name, from), parse(name, to)];
  if (!end || share >= 1) {
    return end?.isColor ? write(end) : typeof to === 'number' && !unitless.test(name) ? addUnits(to) : to;
  }
  const parts = end.parts.map((part, index) => {
    const first = start?.parts[index] ?? 0;
    return first + (part - first) * share;
  });
  return write({ ...end, parts });
}

/** Finds out where everything starts, and where it goes by when. */
export function makeTracks(target: Target, from: Record<string, any>, keyframes: Keyframes): Track[] {
  const tracks = new Map<string, Track[]>();
  const frames = Object.entries(keyframes)
    .map(([percentage, properties]) => ({ at: Number.parseFloat(percentage) / 100, properties }))
    .sort((a, b) => a.at - b.at);
  let former = 0;
  for (const { at, properties } of frames) {
    for (const name of Object.keys(properties)) {
      const value = properties[name];
      if (value === undefined || value === null) {
        continue;
      }
      if (!tracks.has(name)) {
        const list = target.getAttr(name, from[name]).map(([element, start]) => ({
          element,
          name,
          stops: [{ at: 0, value: start }],
        }));
        tracks.set(name, list);
      }
      for (const { element, stops } of tracks.get(name) as Track[]) {
        const last = (stops.at(-1) as Stop).value;
        // A property waits until the frame before the one that names it.
        if (former > (stops.at(-1) as Stop).at) {
          stops.push({ at: former, value: last });
        }
        stops.push({ at, value: inUnitsOf(target, element, name, last, value) });
      }
    }
    former = at;
  }
  return [...tracks.values()].flat();
}

/** A way between "13px" and "200%" exists only in pixels. */
function inUnitsOf(target: Target, element: any, name: string, from: any, to: any): any {
  const [start, end] = [parse(name, from), parse(name, to)];
  return start && end?.unit && start.unit !== end.unit && start.parts[0]
    ? target.resolve(element, name, to)
    : to;
}

/** What the elements look like at a share of the time. */
export function updateAt(
  tracks: readonly Track[],
  time: number,
  curve: Curve = Easing.linear as Curve,
): Update {
  const attrs: Record<string, ValueList> = {};
  for (const { element, name, stops } of tracks) {
    const next = stops.findIndex(({ at }) => at > time);
    const index = next < 0 ? stops.length - 1 : Math.max(next, 1);
    const [from, to] = [stops[index - 1] ?? stops[index], stops[index]] as [Stop, Stop];
    const share = next < 0 || to.at === from.at ? 1 : (time - from.at) / (to.at - from.at);
    attrs[name] ??= [];
    attrs[name].push([element, between(name, from.value, to.value, share >= 1 ? 1 : curve(share))]);
  }
  return { attrs };
}
