/*
 * Names the hooks that a view can have called for pointer, key and focus events, and supplies a
 * do-nothing function for each name. The two interfaces give the signatures: hooks for items get
 * the record, its element and its index, those for events beside the items just the event. The
 * loop at the end builds the same names from word lists and fills `emptyHooks` with them as the
 * module loads, so a caller can call any of these hooks without first asking whether it is there.
 */
import { emptyFn } from '../core/lang';
import type { Model } from '../data/model/Model';
import type { DovaEvent } from '../event/DovaEvent';

/** What the hooks of items get. False from one keeps the event from going on. */
export type ItemArgs = [record: Model, item: HTMLElement, index: number, event: DovaEvent];
export type ContainerArgs = [event: DovaEvent];

/** Called for events on items, those with "Before" first. */
export interface ItemHooks {
  /**
   * The return type is `unknown` so that a hook may answer false or nothing at all.
   */
  onBeforeItemMouseDown(...args: ItemArgs): unknown;
  onBeforeItemMouseUp(...args: ItemArgs): unknown;
  onBeforeItemClick(...args: ItemArgs): unknown;
  onBeforeItemDblClick(...args: ItemArgs): unknown;
  onBeforeItemContextMenu(...args: ItemArgs): unknown;
  onBeforeItemLongPress(...args: ItemArgs): unknown;
  onBeforeItemKeyDown(...args: ItemArgs): unknown;
  onBeforeItemKeyUp(...args: ItemArgs): unknown;
  onBeforeItemKeyPress(...args: ItemArgs): unknown;
  onBeforeItemMouseEnter(...args: ItemArgs): unknown;
  onBeforeItemMouseLeave(...args: ItemArgs): unknown;
  onBeforeItemFocus(...args: ItemArgs): unknown;
  onItemMouseDown(...args: ItemArgs): unknown;
  onItemMouseUp(...args: ItemArgs): unknown;
  onItemClick(...args: ItemArgs): unknown;
  onItemDblClick(...args: ItemArgs): unknown;
  onItemContextMenu(...args: ItemArgs): unknown;
  onItemLongPress(...args: ItemArgs): unknown;
  onItemKeyDown(...args: ItemArgs): unknown;
  onItemKeyUp(...args: ItemArgs): unknown;
  onItemKeyPress(...args: ItemArgs): unknown;
  onItemFocus(...args: ItemArgs): unknown;
}

/** Called for events beside the items. */
export interface ContainerHooks {
  /**
   * Compared with items, containers have mouse over and out in place of enter and leave, and no
   * focus hooks.
   */
  onBeforeContainerMouseDown(...args: ContainerArgs): unknown;
  onBeforeContainerMouseUp(...args: ContainerArgs): unknown;
  onBeforeContainerMouseOver(...args: ContainerArgs): unknown;
  onBeforeContainerMouseOut(...args: ContainerArgs): unknown;
  onBeforeContainerClick(...args: ContainerArgs): unknown;
  onBeforeContainerDblClick(...args: ContainerArgs): unknown;
  onBeforeContainerContextMenu(...args: ContainerArgs): unknown;
  onBeforeContainerLongPress(...args: ContainerArgs): unknown;
  onBeforeContainerKeyDown(...args: ContainerArgs): unknown;
  onBeforeContainerKeyUp(...args: ContainerArgs): unknown;
  onBeforeContainerKeyPress(...args: ContainerArgs): unknown;
  onContainerMouseDown(...args: ContainerArgs): unknown;
  onContainerMouseUp(...args: ContainerArgs): unknown;
  onContainerMouseOver(...args: ContainerArgs): unknown;
  onContainerMouseOut(...args: ContainerArgs): unknown;
  onContainerClick(...args: ContainerArgs): unknown;
  onContainerDblClick(...args: ContainerArgs): unknown;
  onContainerContextMenu(...args: ContainerArgs): unknown;
  onContainerLongPress(...args: ContainerArgs): unknown;
  onContainerKeyDown(...args: ContainerArgs): unknown;
  onContainerKeyUp(...args: ContainerArgs): unknown;
  onContainerKeyPress(...args: ContainerArgs): unknown;
}

/**
 * The events that items and containers share; a name added here gives four hooks, two for each
 * place.
 */
const common = [
  'MouseDown',
  'MouseUp',
  'Click',
  'DblClick',
  'ContextMenu',
  'LongPress',
  'KeyDown',
  'KeyUp',
  'KeyPress',
];

/** All hooks, none of which does anything by itself. */
export const emptyHooks: Record<string, () => void> = {};
// `as const` keeps each entry a pair, so that `place` is typed as text and `names` as a list.
for (const [place, names] of [
  ['Item', [...common, 'MouseEnter', 'MouseLeave', 'Focus']],
  ['Container', [...common, 'MouseOver', 'MouseOut']],
] as const) {
  for (const name of names) {
    // For example, 'Item' and 'Click' give `onItemClick` and `onBeforeItemClick`. The keys are
    // plain strings to the compiler, which therefore doesn't compare them with the interfaces: a
    // new hook has to be added in both places.
    emptyHooks[`on${place}${name}`] = emptyFn;
    emptyHooks[`onBefore${place}${name}`] = emptyFn;
  }
}
