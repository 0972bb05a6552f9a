import type { Anim } from '../fx/Anim';
import type { DovaElement } from './DovaElement';
import type { ElementEventListeners } from './ElementEventListeners';

/** Key of the wrapper with listeners. Each Dova in the page has its own. */
export const listening = Symbol('listening');

/** What wrappers and flyweights of one node must all see. Hangs on the node itself. */
export interface NodeRecord {
  /** The id of a document or window other than the page's. */
  id?: string;
  /** The class attribute that `classMap` and `classList` were read from. */
  classText?: string;
  classMap?: Record<string, true>;
  classList?: string[];
  visibilityMode?: number;
  isVisible?: boolean;
  /** Lets the element appear or vanish bit by bit. */
  fading?: Anim | null;
  originalDisplay?: string;
  isClipped?: boolean;
  originalClip?: { overflow: string; overflowX: string; overflowY: string };
  maskEl?: DovaElement | null;
  maskMsg?: DovaElement | null;
  /** How many masks hold the content's tab stops. */
  maskCount?: number;
  /** What the mask has taken the focus from. */
  focusUnderMask?: HTMLElement | null;
  isCleaned?: boolean;
  /** Whether moves of the focus to and from the node stay untold. */
  isFocusSuspended?: boolean;
  loader?: any;
  _anchor?: { fn?: () => void; scroll?: boolean };
  [listening]?: DovaElement;
}

/** A document node, the document or the window, as the element layer marks it. */
export type RecordedNode = EventTarget & { _dovaData?: NodeRecord | null };

/** Wrappers by the id of their node. */
export const elementCache: Record<string, DovaElement> = Object.create(null);

export function recordOf(node: RecordedNode): NodeRecord {
  return (node._dovaData ??= {});
}

/** The listeners that a node's element has for an event. */
export function listenersAt(node: EventTarget, event: string): ElementEventListeners | undefined {
  return (node as RecordedNode)._dovaData?.[listening]?.events?.[event] as ElementEventListeners | undefined;
}
