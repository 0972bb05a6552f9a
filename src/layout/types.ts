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

export interface InvalidateOptions {
  widthModel?: SizeModel;
  heightModel?: SizeModel;
  state?: Record<string, any>;
  /** Called before the entry starts anew; it may change the size models. */
  before?: (entry: ContextEntry, options: InvalidateOptions) => void;
  after?: (entry: ContextEntry, options: InvalidateOptions) => void;
  [key: string]: any;
}
