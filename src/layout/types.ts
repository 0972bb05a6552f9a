import type { ContextEntry } from './ContextEntry';
import type { SizeModel } from './SizeModel';

/** What a layout does with an item's size: whether it sets it, and whether it reads it first. */
export interface SizePolicy {
  readsWidth: 0 | 1;
  readsHeight: 0 | 1;
  setsWidth: 0 | 1;
  setsHeight: 0 | 1;
}

export interface SizeModelPair {
  width: SizeModel;
  height: SizeModel;
}

/** Widths of four edges, and the sums of those that face each other. */
export interface Edges {
  top: number;
  right: number;
  bottom: number;
  left: number;
  width: number;
  height: number;
}

/** Where a component was after its last run, and how large. */
export interface LastBox {
  x?: number;
  y?: number;
  width?: number;
  height?: number;
  /** Whether it says nothing any more. */
  invalid?: boolean;
}

/** Handed on to the callbacks, with whatever else the caller puts in. */
export interface InvalidateOptions {
  widthModel?: SizeModel;
  heightModel?: SizeModel;
  state?: object;
  /** Called before the entry starts anew; it may change the size models. */
  before?(entry: ContextEntry, options: InvalidateOptions): void;
  after?(entry: ContextEntry, options: InvalidateOptions): void;
}

/** What a component tells the layout of its owner. */
export interface LayoutItemOptions {
  /** Share of the room that is left along the line of a box or border layout. */
  flex: number | null;
  region: 'north' | 'south' | 'west' | 'east' | 'center';
  /** Puts a splitter beside the item, or one with options. */
  split: boolean | object;
  /** The side of a panel at which a docked item lies. */
  dock: 'top' | 'right' | 'bottom' | 'left';
  /** Order among docked items or regions: lower docks lie further out, higher regions reach the corners. */
  weight: number | null;
  /** Width and height of an anchor layout's item: "100% -20". */
  anchor: string;
  /** Share of a column layout's width, from 0 to 1. */
  columnWidth: number;
  colspan: number;
  rowspan: number;
  /** Class of the item's cell in a table layout. */
  cellCls: string;
  tdAttrs: Record<string, any>;
}

/** What every layout of a container can be configured with. */
export interface ContainerLayoutOptions {
  itemCls: string | string[];
  targetCls: string;
}

/**
 * What the layouts of containers can be configured with, by type. Each adds its own beside its class:
 *
 *     declare module '../types' {
 *       interface Layouts { hbox: BoxLayoutOptions }
 *     }
 */
export interface Layouts {
  container: ContainerLayoutOptions;
}

/** A layout by its type, or with options. Without a type they are for the one that the container's class has. */
export type LayoutConfig =
  | keyof Layouts
  | { [K in keyof Layouts]: { type: K } & Partial<Layouts[K]> }[keyof Layouts]
  | ({ type?: undefined } & object & { [K in keyof Layouts]: Partial<Layouts[K]> }[keyof Layouts])
  | { readonly isLayout: true };
