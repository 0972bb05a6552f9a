import type { Model } from '../data/model/Model';
import { fly } from '../dom/lookups';
import type { RecordedNode } from '../dom/nodeRecords';
import type { DovaEvent } from '../event/Event';

/** An item's element. It knows its record even when that has left the store. */
export interface ItemNode extends HTMLElement {
  _dovaRecord?: Model;
}

/** Ties items to their records. */
export function linkRecords(nodes: ArrayLike<ItemNode>, records: readonly Model[]): void {
  for (let i = 0; i < nodes.length; i++) {
    (nodes[i] as ItemNode)._dovaRecord = records[i];
  }
}

/** The records of items whose elements are about to go, or have gone. */
export const linkedRecords = (nodes: readonly ItemNode[]): Model[] =>
  nodes.map(({ _dovaRecord }) => _dovaRecord).filter((record) => record !== undefined);

/** Adds classes to an item's element, or removes them, without a wrapper for each of thousands. */
export function markNode(node: ItemNode, classes: string, on: boolean): void {
  for (const name of classes.split(' ')) {
    if (name) {
      node.classList.toggle(name, on);
    }
  }
  const { _dovaData } = node as RecordedNode;
  if (_dovaData) {
    _dovaData.isSynchronized = false;
  }
}

/** Whether a key goes to something in an item that takes the focus itself, such as a link or a button. */
export function isControlEvent({ target, item }: DovaEvent): boolean {
  return (
    !!item &&
    target !== item &&
    fly(target, '_view').findTabbableElements({ skipChildren: true, includeSaved: true }).length > 0
  );
}
