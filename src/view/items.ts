import type { Model } from '../data/model/Model';
import { fly } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';

/** An item's element. It knows its record even when that has left the store. */
export interface ItemNode extends HTMLElement {
  _dovaRecord?: Model;
}

/** The selector of elements that have all of some classes. */
export const selectorOf = (classes: string): string => `.${classes.trim().split(/\s+/).join('.')}`;

/** Ties items to their records. */
export function linkRecords(nodes: ArrayLike<ItemNode>, records: readonly Model[]): void {
  for (let i = 0; i < nodes.length; i++) {
    (nodes[i] as ItemNode)._dovaRecord = records[i];
  }
}

/** The records of items whose elements are about to go, or have gone. */
export const linkedRecords = (nodes: readonly ItemNode[]): Model[] =>
  nodes.map(({ _dovaRecord }) => _dovaRecord).filter((record) => record !== undefined);

/** Whether a key goes to something in an item that takes the focus itself, such as a link or a button. */
export function isControlEvent({ target, item }: DovaEvent): boolean {
  return (
    !!item &&
    target !== item &&
    fly(target, '_view').findTabbableElements({ skipChildren: true, includeSaved: true }).length > 0
  );
}
