import type { Bag } from '../core/collection/Bag';
import type { Collection } from '../core/collection/Collection';
import type { Model } from '../data/model/Model';
import type { DovaEvent } from '../event/DovaEvent';
import type { CellContext } from '../grid/CellContext';
import type { Column } from '../grid/column/Column';
import type { SpreadsheetModelOptions } from '../grid/selection/SpreadsheetModel';
import type { TableView } from '../grid/view/TableView';
import type { CheckboxModelOptions } from './CheckboxModel';
import type { DataViewModelOptions } from './DataViewModel';
import type { TreeModelOptions } from './TreeModel';

/**
 * SINGLE: one record at most. SIMPLE: each click takes a record in or out. MULTI: a click selects one alone, Ctrl and
 * Shift select more.
 */
export type SelectionMode = 'SINGLE' | 'SIMPLE' | 'MULTI';

/** Options of selection models by type. An application's own add theirs. */
export interface SelectionModelTypes {
  dataviewmodel: DataViewModelOptions;
  rowmodel: DataViewModelOptions;
  cellmodel: DataViewModelOptions;
  checkboxmodel: CheckboxModelOptions;
  treemodel: TreeModelOptions;
  spreadsheet: SpreadsheetModelOptions;
}

/** A selection model, its config, or its type. Without a type it is what the view has by default. */
export type SelectionModelConfig =
  | keyof SelectionModelTypes
  | {
      [K in keyof SelectionModelTypes]: { type: K } & Partial<SelectionModelTypes[K]>;
    }[keyof SelectionModelTypes]
  | ({ type?: undefined } & Partial<DataViewModelOptions>)
  | { readonly isSelectionModel: true };

/** The selected records by id: a bag, or a collection where their order counts. */
export type SelectedSet = Bag<Model> | Collection<Model>;

/**
 * A move that somebody made by key or pointer: the one argument of a navigation model's event "navigate", which a
 * selection model turns into changes of the selection. Records and indexes are null where there was no position.
 */
export interface Navigation {
  navigationModel: any;
  /** The key or pointer event. */
  keyEvent: DovaEvent;
  record: Model | null;
  /** Index in the view's data source. */
  recordIndex: number | null;
  /** Wrapper of the item's element. */
  item: any;
  previousRecord: Model | null;
  previousRecordIndex: number | null;
  previousItem: any;
  /** Where ranges begin from now on. Without it they begin where they did. */
  selectionStart?: Model | null;
  /** Counts as if Ctrl were held. */
  ctrlKey?: boolean;

  // Of cells
  view?: TableView;
  position?: CellContext | null;
  previousPosition?: CellContext | null;
  column?: Column;
  columnIndex?: number;
  previousColumn?: Column;
  previousColumnIndex?: number;
  cell?: any;
  previousCell?: any;
}

/** Events of selection models, which views fire as well. Those "before" a change are against it by answering false. */
export interface SelectionEvents {
  beforeselect: [model: any, record: any, index: number];
  select: [model: any, record: any, index: number];
  beforedeselect: [model: any, record: any, index: number];
  deselect: [model: any, record: any, index: number];
  /** Once for each operation that has changed the selection. */
  selectionchange: [model: any, records: any[]];
  focuschange: [model: any, former: any, record: any];
  /** The record selected last is another object now, because the store was loaded anew. */
  lastselectedchanged: [model: any, records: any[], former: any];
}
