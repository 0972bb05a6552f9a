import type { Model } from '../data/model/Model';
import { fly, removeNode } from '../dom/lookups';
import type { AbstractView } from './AbstractView';
import type { ItemNode } from './items';

/** What becomes of the items when a view draws its records anew. */
export interface Renewal {
  /** Those that it will have: new ones, and some that are there. */
  nodes: ItemNode[];
  leaving: ItemNode[];
}

const heldStop = '[data-tabindex-counter]';

/** What an item was drawn with, whoever has taken its links out of the tab order. */
function contentOf(item: ItemNode): ChildNode[] {
  if (!item.querySelector(heldStop)) {
    return [...item.childNodes];
  }
  const copy = item.cloneNode(true) as HTMLElement;
  while (copy.querySelector(heldStop)) {
    fly(copy, '_view').restoreTabbableState(true);
  }
  return [...copy.childNodes];
}

/** Whether items have the same in them. Their own attributes tell of the view: of its selection, say. */
function lookAlike(one: ItemNode, other: ItemNode): boolean {
  const [some, others] = [contentOf(one), contentOf(other)];
  return some.length === others.length && some.every((node, i) => node.isEqualNode(others[i] as Node));
}

/**
 * Draws records, and finds the items that would look the same as they do. They had better stay: a text in them may be
 * selected, a link focused, a button pressed. Answers nothing if all records are new.
 */
export function planRenewal(view: AbstractView, records: readonly Model[]): Renewal | null {
  const shown = new Set<Model | undefined>(records);
  const items = view.all.slice();
  const former = items.filter(({ _dovaRecord }) => shown.has(_dovaRecord));
  if (!former.length) {
    return null;
  }
  const moved = new Set<Model | undefined>();
  let place = 0;
  const nodes = view.bufferRender(records, 0).children.map((node) => {
    while (place < former.length && moved.has(former[place]?._dovaRecord)) {
      place++;
    }
    const item = former[place];
    if (item?._dovaRecord !== node._dovaRecord) {
      moved.add(node._dovaRecord);
      return node;
    }
    place++;
    return lookAlike(item as ItemNode, node) ? (item as ItemNode) : node;
  });
  const staying = new Set(nodes);
  return { nodes, leaving: items.filter((item) => !staying.has(item)) };
}

/** Puts the new items among those that stay, which aren't touched. */
export function renewItems(view: AbstractView, { nodes, leaving }: Renewal): void {
  const last = view.all.slice().at(-1) as ItemNode;
  const parent = last.parentNode as ParentNode;
  let next = last.nextSibling;
  for (const node of nodes.toReversed()) {
    if (node.parentNode !== parent) {
      parent.insertBefore(node, next);
    }
    next = node;
  }
  for (const item of leaving) {
    removeNode(item);
    item.remove();
  }
  view.all.fill(nodes);
  view.staleIndex = 0;
}
