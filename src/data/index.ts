import '../core';
import './identifier/Sequential';
import './identifier/Uuid';
import './model/ModelManager';
import './model/Session';
import './proxy/Ajax';
import './proxy/Direct';
import './proxy/JsonP';
import './proxy/WebStorage';
import './operation/Batch';
import './store/EmptyStore';
import './validator/Bound';
import './validator/FormatValidator';
import './validator/ListValidator';
import './validator/Presence';

export { BufferedStore } from './buffered/BufferedStore';
export { PageMap } from './buffered/PageMap';
export { Field, type FieldOptions } from './field/Field';
export { type FieldTypes, Types } from './field/Types';
export { Model } from './model/Model';
export { Schema } from './model/Schema';
export { Operation } from './operation/Operation';
export { DataProxy } from './proxy/DataProxy';
export { Memory } from './proxy/Memory';
export { Reader } from './reader/Reader';
export { ResultSet } from './reader/ResultSet';
export { Store } from './store/Store';
export { StoreManager } from './store/StoreManager';
export { DirectStore, JsonPStore, JsonStore, XmlStore } from './store/storePresets';
export { NodeInterface } from './tree/NodeInterface';
export { TreeModel } from './tree/TreeModel';
export { TreeStore } from './tree/TreeStore';
export type { TreeNode } from './tree/types';
export type {
  FieldConfig,
  FilterConfig,
  Proxies,
  ProxyConfig,
  ReaderConfig,
  Readers,
  SorterConfig,
  StoreConfig,
  StoreEvents,
  Stores,
  WriterConfig,
  Writers,
} from './types';
export { Validator } from './validator/Validator';
export { Writer } from './writer/Writer';
