import type { FilterFn, FilterOptions } from '../core/collection/Filter';
import type { SorterOptions } from '../core/collection/Sorter';
import type { Compare } from '../core/collection/types';
import type { BufferedStoreOptions } from './buffered/BufferedStore';
import type { FieldOptions } from './field/Field';
import type { ModelClass } from './model/Model';
import type { DataRequest } from './operation/DataRequest';
import type { Operation } from './operation/Operation';
import type { ProxyOptions } from './proxy/DataProxy';
import type { ServerOptions } from './proxy/Server';
import type { Accessor } from './reader/paths';
import type { Reader } from './reader/Reader';
import type { LocalStoreOptions } from './store/Store';
import type { TreeStoreOptions } from './tree/TreeStore';
import type { Writer } from './writer/Writer';

/** What handlers of a store's events get. */
export interface StoreEvents {
  beforeload: [store: any, operation: Operation];
  /** Tree stores name the node whose children have come. */
  load: [store: any, records: any[], successful: boolean, operation: Operation, node?: any];
  datachanged: [store: any];
  refresh: [store: any];
  add: [store: any, records: any[], index: number];
  remove: [store: any, records: any[], index: number, isMove: boolean];
  update: [store: any, record: any, operation: string, names: readonly string[] | null, details: any];
  replace: [store: any, index: number, oldRecords: any[], newRecords: any[]];
  clear: [store: any];
  beginupdate: [store: any];
  endupdate: [store: any];
  idchanged: [store: any, record: any, oldId: any, newId: any];
  beforesort: [store: any, sorters: any[]];
  sort: [store: any, sorters: any[]];
  filterchange: [store: any, filters: any[]];
  groupchange: [store: any, grouper: any];
  exception: [proxy: any, response: any, operation: Operation];
}

/** Those of the nodes come here, too. */
export interface TreeStoreEvents extends StoreEvents {
  rootchange: [root: any, old: any];
  nodebeforeappend: [parent: any, node: any];
  nodeappend: [parent: any, node: any, index: number];
  nodebeforeinsert: [parent: any, node: any, before: any];
  nodeinsert: [parent: any, node: any, before: any];
  nodebeforeremove: [parent: any, node: any, isMove: boolean];
  noderemove: [parent: any, node: any, isMove: boolean, context: any];
  nodebeforemove: [node: any, oldParent: any, parent: any, index: any];
  nodemove: [node: any, oldParent: any, parent: any, index: number];
  nodebeforeexpand: [node: any];
  nodeexpand: [node: any, children: any[]];
  nodebeforecollapse: [node: any];
  nodecollapse: [node: any, children: any[]];
  nodesort: [node: any, children: any[]];
}

export interface BufferedStoreEvents extends StoreEvents {
  beforeprefetch: [store: any, operation: Operation];
  prefetch: [store: any, records: any[], successful: boolean, operation: Operation];
  totalcountchange: [total: number];
  guaranteedrange: [records: any[], start: number, end: number, options: any];
  cachemiss: [store: any, start: number, end: number];
  cachefilled: [store: any, start: number, end: number];
  pageadd: [pages: any, page: number, records: any[]];
  beforepageremove: [pages: any, page: number, records: any[]];
  pageremove: [pages: any, page: number, records: any[]];
}

/** A field: its name, or more about it. */
export type FieldConfig = string | FieldOptions;

/** A field to sort by, a function that compares records, or options. */
export type SorterConfig = string | Compare | Partial<SorterOptions>;

/** A function that says which records stay, or options: `{ property: 'city', value: 'Bremen' }`. */
export type FilterConfig = FilterFn | Partial<FilterOptions>;

/** What readers of every type can be configured with. Paths lead into what the server answers: "answer.orders". */
export interface ReaderOptions {
  /** Where the rows are, unless the answer is the list itself. */
  rootProperty: string | Accessor;
  /** Where it says how many there are on all pages. */
  totalProperty: string | Accessor | null;
  /** Where it says false when the server refuses. */
  successProperty: string | Accessor | null;
  /** Where it says why. */
  messageProperty: string | Accessor | null;
  /** Where a row names its model, if there are several. */
  typeProperty: string | Accessor | null;
  /** Changes the answer before it is read. */
  transform: ((this: Reader, data: any) => any) | null;
  model: string | ModelClass;
  /** The field with the ids, for a store that has `fields` and no model. */
  idProperty: string;
}

/** Options of readers by type. An application's own readers add theirs. */
export interface Readers {
  json: ReaderOptions;
  xml: ReaderOptions & { record: string };
}

export type ReaderConfig =
  | keyof Readers
  | { [K in keyof Readers]: { type: K } & Partial<Readers[K]> }[keyof Readers]
  | ({ type?: undefined } & Partial<ReaderOptions>)
  | { readonly isReader: true };

/** What writers of every type can be configured with. */
export interface WriterOptions {
  /** Sends all values of a record, not only those that have changed. */
  writeAllFields: boolean;
  /** Sends one record as such, not in a list. */
  allowSingle: boolean;
  /** Puts the records into a parameter, which `rootProperty` names, and not into the body. */
  encode: boolean;
  rootProperty: string | null;
  transform: ((this: Writer, data: any[], request: DataRequest) => any[]) | null;
}

/** Options of writers by type. An application's own writers add theirs. */
export interface Writers {
  json: WriterOptions;
  xml: WriterOptions & {
    documentRoot: string | null;
    defaultDocumentRoot: string;
    header: string;
    record: string;
  };
}

export type WriterConfig =
  | keyof Writers
  | { [K in keyof Writers]: { type: K } & Partial<Writers[K]> }[keyof Writers]
  | ({ type?: undefined } & Partial<WriterOptions>)
  | { readonly isWriter: true };

/** Options of proxies by type. An application's own proxies add theirs. */
export interface Proxies {
  memory: ProxyOptions & { data: any; enablePaging: boolean };
  ajax: ServerOptions & {
    headers: Record<string, string> | null;
    withCredentials: boolean;
    /** HTTP methods: `{ read: 'GET', … }`. */
    actionMethods: Record<string, string>;
  };
  jsonp: ServerOptions & { callbackKey: string; recordParam: string; autoAppendParams: boolean };
  direct: ServerOptions & {
    directFn: any;
    paramOrder: string | string[] | null;
    paramsAsHash: boolean;
    metadata: object | null;
  };
  /** Under the key `id` of the browser's storage. */
  localstorage: ProxyOptions & { id: string };
  sessionstorage: ProxyOptions & { id: string };
}

export type ProxyConfig =
  | keyof Proxies
  | { [K in keyof Proxies]: { type: K } & Partial<Proxies[K]> }[keyof Proxies]
  | { readonly isProxy: true };

/** Options of stores by type. */
export interface Stores {
  store: LocalStoreOptions;
  json: LocalStoreOptions;
  xml: LocalStoreOptions;
  jsonp: LocalStoreOptions;
  /** Options of the proxy and its reader may stand among the store's own. */
  direct: LocalStoreOptions &
    Proxies['direct'] & { root: string; rootProperty: string; totalProperty: string; idProperty: string };
  tree: TreeStoreOptions;
  buffered: BufferedStoreOptions;
}

/** What components take for a store: its id, a config, the store itself, or plain rows. */
export type StoreConfig =
  | string
  | { readonly isStore: true }
  | { [K in keyof Stores]: { type: K } & Partial<Stores[K]> }[keyof Stores]
  | ({ type?: undefined } & Partial<LocalStoreOptions>)
  | readonly (string | number | boolean | readonly unknown[])[];

/** The same for those that show a tree. */
export type TreeStoreConfig =
  string | { readonly isTreeStore: true } | ({ type?: 'tree' } & Partial<TreeStoreOptions>);
