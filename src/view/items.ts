import type { Model } from '../data/model/Model';
import { fly } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';

/** An item's element. It knows its record even when that has left the store. */
export interface ItemNode extends HTMLElement {
  _dovaRecord?: Model;
}

/** The items' elements: a plain list, or in grids those of a run of records by their indexes. */
export interface ItemNodes {
  elements: Record<number, ItemNode>;
  startIndex?: number;
  getCount(): number;
  last(): any;
  slice(start?: number, end?: number): ItemNode[];
  indexOf(node: HTMLElement): number;
  fill(nodes: ArrayLike<ItemNode>, startIndex?: number): unknown;
  insert(index: number, nodes: readonly ItemNode[]): unknown;
  replaceElement(index: number, node: ItemNode, updateDom?: boolean): unknown;
  removeElement(index: number, removeDom?: boolean): unknown;
  removeRange(start: number, end: number, removeDom?: boolean): ItemNode[];
  clear(removeDom?: boolean): void;
}

/** Where the items come from: a store, or what a feature of a grid has made from one. */
export interface ItemSource {
  readonly isEmptyStore?: boolean;
  readonly isBufferedStore?: boolean;
  readonly isFeatureStore?: boolean;
  getCount(): number;
  /** How often a store has been loaded. */
  readonly loadCount: number;
  getTotalCount(): number;
  getAt(index: number | undefined): any;
  getRange(start?: number, end?: number, options?: object): any[];
  getById(id: unknown): any;
  getByInternalId(internalId: unknown): any;
  indexOf(record: Model | null | undefined): number;
  indexOfId(id: unknown): number;
  contains(record: Model | null | undefined): boolean;
  isLoading(): boolean;
  isLoaded(): boolean;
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
