import '../core';
import './identifier/Sequential';
import './identifier/Uuid';
import './model/ModelManager';
import './model/Session';
import './proxy/Direct';
import './proxy/JsonP';
import './proxy/WebStorage';
import './operation/Batch';
import './store/EmptyStore';
import './validator/Bound';
import './validator/FormatValidator';
import './validator/ListValidator';
import './validator/Presence';

export { BufferedStore, type BufferedStoreOptions } from './buffered/BufferedStore';
export { PageMap } from './buffered/PageMap';
export { Field, type FieldOptions } from './field/Field';
export { type FieldTypes, Types } from './field/Types';
export { Model, type ModelClass, type SetOptions } from './model/Model';
export { Schema } from './model/Schema';
export type { DataRequest } from './operation/DataRequest';
export { Operation, type OperationOptions } from './operation/Operation';
export { Ajax as AjaxProxy } from './proxy/Ajax';
export { DataProxy, type ProxyOptions } from './proxy/DataProxy';
export { Memory } from './proxy/Memory';
export type { ServerOptions } from './proxy/Server';
export { Reader } from './reader/Reader';
export { ResultSet } from './reader/ResultSet';
export type { LoadOptions } from './store/ProxyStore';
export type { SyncOptions } from './store/Save';
export { type LocalStoreOptions, Store } from './store/Store';
export { StoreManager } from './store/StoreManager';
export { DirectStore, JsonPStore, JsonStore, XmlStore } from './store/storePresets';
export { NodeInterface } from './tree/NodeInterface';
export { TreeModel } from './tree/TreeModel';
export { TreeStore, type TreeStoreOptions } from './tree/TreeStore';
export type { TreeNode } from './tree/types';
export type {
  BufferedStoreEvents,
  FieldConfig,
  FilterConfig,
  Proxies,
  ProxyConfig,
  ReaderConfig,
  ReaderOptions,
  Readers,
  SorterConfig,
  StoreConfig,
  StoreEvents,
  Stores,
  TreeStoreConfig,
  TreeStoreEvents,
  WriterConfig,
  WriterOptions,
  Writers,
} from './types';
export { Validator } from './validator/Validator';
export { Writer } from './writer/Writer';
