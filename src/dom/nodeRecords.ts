import type { DovaElement } from './Element';

/** What wrappers and flyweights of one node must all see. Hangs on the node itself. */
export interface NodeRecord {
  /** Whether `classMap` and `classList` are what the class attribute says. */
  isSynchronized?: boolean;
  classMap?: Record<string, true>;
  classList?: string[];
  [field: string]: any;
}

/** A document node, the document or the window, as the element layer marks it. */
export type RecordedNode = (Node | Window) & { _dovaData?: NodeRecord | null };

/** Wrappers by the id of their node. */
export const elementCache: Record<string, DovaElement> = Object.create(null);

export function recordOf(node: RecordedNode): NodeRecord {
  return (node._dovaData ??= {});
}
