import { define } from '../../core/class/define';
import { Factoryable } from '../../core/class/Factoryable';
import { isDevelopment } from '../../core/development';
import { Evented } from '../../core/Evented';
import { isArray, isString } from '../../core/lang';
import type { Field } from '../field/Field';
import { Model, type ModelClass } from '../model/Model';
import { Rows } from '../model/Rows';
import { Schema } from '../model/Schema';
import { getSentValue } from '../operation/onTheWay';
import type { TreeStore } from '../tree/TreeStore';
import type { TreeNode } from '../tree/types';
import type { ReaderConfig } from '../types';
import { type Accessor, accessorFor } from './paths';
import { ResultSet } from './ResultSet';
import { checkRoot } from './rootCheck';

export type Extractor = [name: string, read: Accessor];

export interface ExtractOptions {
  /** The kind of records to make: a model or its name. */
  model?: string | ModelClass | null;
  /** Makes a record from its data. */
  recordCreator?: (data: any, model: ModelClass) => any;
  /** The new or changed records that it answers, if it is the answer to a save. */
  sent?: readonly Model[] | null;
  /** Whether the rows are nobody else's, so that records may keep them. */
  ownsRows?: boolean;
  /** False for rows that have all values under the names of their fields. */
  isMapped?: boolean;
}

/** Whether the server has answered a value that was entered as it got it. People may have gone on since. */
function repeatsEntered(record: Model, field: Field, answered: unknown): boolean {
  const { name } = field;
  const sent = getSentValue(record, name) ?? null;
  const saved = record.isModified(name) ? record.modified?.[name] : record.data[name];
  const isEntered = record.phantom || !record.isEqual(sent, saved ?? null);
  return isEntered && record.isEqual(sent, field.read(answered, record) ?? null);
}

/** Whether an answer is the new node itself. Some servers answer the folder above it, with all that is in there. */
function isNewNode(answer: any, children: unknown, sent: readonly Model[]): boolean {
  const [node] = sent as readonly TreeNode[];
  const tree = node?.getTreeStore?.() as TreeStore | undefined;
  const isOther = (row: any) => {
    const known = tree?.getNodeById(row?.[node.idProperty]);
    return !!known && !sent.includes(known);
  };
  return !!tree && ![answer, ...(isArray(children) ? children : [])].some(isOther);
}

/** Makes records of what a server or a storage answers. */
export class Reader extends Evented {
  static {
    define(this, 'Dova.data.reader.Reader', {
      alias: 'reader.base',
      mixins: { factoryable: Factoryable },
      factoryConfig: { type: 'reader' },
      isReader: true,
      type: 'base',
      $configStrict: false,
      config: {
        model: null,
        rootProperty: '',
        totalProperty: 'total',
        successProperty: 'success',
        messageProperty: 'message',
        typeProperty: null,
        transform: null,
      },
    });
  }

  declare static create: (config: ReaderConfig, defaultType?: string) => Reader;

  declare readonly isReader: true;
  declare type: string;
  declare getModel: () => ModelClass | null;
  declare setModel: (model: string | ModelClass | null) => this;
  declare getRootProperty: () => string | Accessor;
  declare setRootProperty: (path: string | Accessor) => this;
  declare getTotalProperty: () => string | Accessor | null;
  declare getSuccessProperty: () => string | Accessor | null;
  declare getMessageProperty: () => string | Accessor | null;
  declare getTypeProperty: () => string | Accessor | null;
  declare getTransform: () => ((data: any) => any) | null;
  /** What was read last. */
  declare rawData: any;
  /** For each model: the fields whose values have to be looked for, and how. */
  declare private extractors: Map<ModelClass, Extractor[]> | null;

  override construct(config: any = {}): void {
    const { type: _type, root, ...options } = config;
    super.construct(root === undefined ? options : { rootProperty: root, ...options });
    this.initialConfig = config;
  }

  applyModel(model: string | ModelClass | null): ModelClass | null {
    return Schema.lookupEntity(model) ?? null;
  }

  updateModel(): void {
    this.buildExtractors(true);
  }

  /** Finds out anew where the fields' values are. */
  buildExtractors(force?: boolean): void {
    if (force || !this.extractors) {
      this.extractors = new Map();
    }
  }

  protected extractorsOf(model: ModelClass): Extractor[] {
    this.buildExtractors();
    let found = this.extractors?.get(model);
    if (!found) {
      found = this.createExtractors(model.getFields());
      this.extractors?.set(model, found);
    }
    return found;
  }

  /** Values are in the row under their fields' names, unless these say otherwise. */
  protected createExtractors(fields: readonly Field[]): Extractor[] {
    return fields.flatMap(({ name, mapping }) => (mapping == null ? [] : [[name, accessorFor(mapping)]]));
  }

  // ---- Reading

  /** Records from an answer, or from data. What can't be read is a failure, not an error. */
  read(response: any, options?: ExtractOptions): ResultSet {
    const isText = typeof response?.responseText === 'string';
    try {
      const data = isText ? this.getResponseData(response) : response;
      return this.readRecords(data, { ownsRows: isText, ...options });
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      if (isDevelopment) {
        console.warn(`An answer can't be read: ${message}`);
      }
      this.fireEvent('exception', this, response, message);
      return new ResultSet({ records: [], success: false, message });
    }
  }

  /** The data in an answer; throws when there is none to understand. */
  getResponseData(response: any): any {
    return response;
  }

  readRecords(given: any, options: ExtractOptions = {}): ResultSet {
    const data = this.getTransform()?.call(this, given) ?? given;
    this.rawData = data;
    if (this.hasListeners.rawdata) {
      this.fireEvent('rawdata', data);
    }
    const success = this.readValue(data, this.getSuccessProperty());
    const total = Number(this.readValue(data, this.getTotalProperty()) ?? Number.NaN);
    const root = options.sent ? this.findSaved(data, options, options.sent) : this.getRoot(data);
    const isSuccess = !['false', '0'].includes(String(success));
    if (isDevelopment && isSuccess) {
      checkRoot(root, this.modelOf(options).getFields());
    }
    const records = isSuccess && root ? this.extractData(root, options) : [];
    return new ResultSet({
      records,
      success: isSuccess,
      total: Number.isNaN(total) ? undefined : total,
      message: this.readValue(data, this.getMessageProperty()) ?? null,
    });
  }

  /** A value that stands beside the records. */
  protected readValue(data: any, path: string | Accessor | null): any {
    return path && data && !isArray(data) ? accessorFor(path)(data) : undefined;
  }

  /** The list of rows in the data. */
  getRoot(data: any): any {
    const path = this.getRootProperty();
    return path && data && !isArray(data) ? accessorFor(path)(data) : data;
  }

  /** What an answer to a save says of the rows. */
  private findSaved(data: any, options: ExtractOptions, sent: readonly Model[]): unknown {
    const id = data?.[this.modelOf(options).idProperty];
    const found = this.getRoot(data);
    const isRow = found === undefined || (id != null && isNewNode(data, found, sent));
    const saved = (isRow && this.findSavedRow(data, options, sent)) || found;
    const tellsOfSave = id == null || this.readValue(data, this.getSuccessProperty()) !== undefined;
    const message = this.getMessageProperty();
    // A column may be called like the message that all went well.
    return tellsOfSave && saved === data && isString(message) && isString(data?.[message])
      ? { ...data, [message]: undefined }
      : saved;
  }

  /** The row in an answer to a save that has nothing around it, or the id alone of a new one. */
  private findSavedRow(data: any, options: ExtractOptions, sent: readonly Model[]): unknown {
    const model = this.modelOf(options);
    const about = [this.getSuccessProperty(), this.getMessageProperty()];
    const names = Object.keys(data ?? {}).filter((name) => !about.includes(name));
    if (!names.length) {
      return undefined;
    }
    try {
      const { [model.idProperty]: id, ...values } = this.extractRecordData(data, { model });
      if (id == null) {
        return undefined;
      }
      const known = model.getFields().filter(({ name }) => values[name] !== undefined);
      // Functions make values of whatever there is.
      const told = known.filter(({ mapping }) => typeof mapping !== 'function');
      const entered = told.filter((field) =>
        sent.some((record) => repeatsEntered(record, field, values[field.name])),
      );
      if (!sent[0]?.phantom) {
        // Some servers answer what the row was, or what was sent, with nothing in all other columns.
        const isNews = (name: string) =>
          data[name] && data[name] !== id && !entered.some((field) => field.name === name);
        return entered.length && names.some(isNews) ? data : undefined;
      }
      if (entered.length || (told.length && known.length > 1)) {
        return data;
      }
      // One more value may tell of the request, such as its state. Beside a success, some servers answer the number of the row
      // to records with ids of their own.
      const isMeant = Object.keys(data).length === 1 || !sent[0].hasLastingId();
      const [first = '', ...others] = names;
      return isMeant && !others.length && data[first] === id ? { [first]: id } : undefined;
    } catch {
      // A function that maps a field may need what only rows have.
      return undefined;
    }
  }

  /** Rows of a root; one alone needn't be in a list. */
  getRows(root: any): any[] {
    return isArray(root) ? root : [root];
  }

  extractData(root: any, options: ExtractOptions = {}): any[] {
    const { recordCreator } = options;
    const model = this.modelOf(options);
    const typeProperty = this.getTypeProperty();
    if (root.length >= Rows.many && !typeProperty && !recordCreator && this.readsRows(model)) {
      const rows = Rows.from(root, model, options.ownsRows);
      if (rows) {
        return rows.toList();
      }
    }
    return this.getRows(root).map((row) => {
      if (row instanceof Model) {
        return row;
      }
      const type = typeProperty ? this.getChildType(model.schema, row, typeProperty) : undefined;
      const data = this.extractRecordData(row, { ...options, model: type ?? model });
      return recordCreator ? recordCreator(data, type ?? model) : (type ?? model).load(data);
    });
  }

  /** Whether rows hold the values of the model's fields as they are. */
  private readsRows(model: ModelClass): boolean {
    return this.extractRecordData === Reader.prototype.extractRecordData && !this.extractorsOf(model).length;
  }

  /** The field values of one row. */
  extractRecordData(row: any, options: ExtractOptions = {}): Record<string, any> {
    const model = this.modelOf(options);
    const data = isArray(row) ? model.readColumns(row) : options.ownsRows ? row : { ...row };
    for (const [name, read] of options.isMapped === false ? [] : this.extractorsOf(model)) {
      data[name] = read(row);
    }
    return data;
  }

  /** The kind of records to make. */
  protected modelOf({ model }: ExtractOptions): ModelClass {
    return Schema.lookupEntity(model) ?? this.getModel() ?? (Model as ModelClass);
  }

  /** The model that a row names itself. */
  getChildType(schema: Schema, row: any, typeProperty: string | Accessor): ModelClass | undefined {
    const name = this.readValue(row, typeProperty);
    return name ? schema.getEntity(name) : undefined;
  }
}
