import { Base } from '../../core/class/Base';
import { ClassManager } from '../../core/class/ClassManager';
import { define } from '../../core/class/define';
import type { AnyClass, ClassBody } from '../../core/class/types';
import { isString, ownDate } from '../../core/lang';
import { Field, type FieldOptions, isEqual } from '../field/Field';
import { Types, written } from '../field/Types';
import { Generator } from '../identifier/Generator';
import type { Operation } from '../operation/Operation';
import { isOnTheWay, noteAnswered, noteOnTheWay, onceAnswered, type Sent } from '../operation/onTheWay';
import type { DataProxy } from '../proxy/DataProxy';
import { ResultSet } from '../reader/ResultSet';
import type { ProxyStore } from '../store/ProxyStore';
import type { FieldConfig, ProxyConfig } from '../types';
import { Rows } from './Rows';
import { Schema } from './Schema';

export type Values = Record<string, any>;
export type CrudState = 'C' | 'R' | 'U' | 'D';
type Fields = readonly (string | Field | FieldOptions | Record<string, any>)[];

export interface SetOptions {
  /** The stores aren't told. */
  silent?: boolean;
  /** The new values count as saved. */
  commit?: boolean;
  /** False for values that a record has held already, which aren't to be converted again. */
  convert?: boolean;
}

/** What a kind of record declares. */
export interface ModelDeclarations {
  fields: readonly FieldConfig[];
  /** Name of the field with the id. */
  idProperty: string;
  /** Where records are loaded from and saved to. */
  proxy: ProxyConfig;
  /** How new records get their ids: the type of a generator, or its config. */
  identifier: string | object;
}

/** A store or a view model, which may have a method for each change. */
type Joined = Record<string, any>;

/** What records of a class need to know of its fields. */
interface Plan {
  age: number;
  fields: Field[];
  byName: Record<string, Field>;
  /** Names of the declared fields. */
  declared: string[];
  /** Fields whose values are converted, or have a default. */
  active: Field[];
  /** Names that every object answers to, such as "constructor": data without them must say so. */
  inherited: string[];
  /** Whether a record is the same whenever it is made of its row. */
  isPlain: boolean;
}

export type ModelClass = AnyClass & typeof Model;

/** Whether a value can be sent. An object of the page may refer to itself, as a marker does by its map. */
function isWritable(value: unknown): boolean {
  try {
    JSON.stringify(value);
    return true;
  } catch {
    return false;
  }
}

/** Changes when fields are added to a class that may have subclasses. */
let age = 0;
let lastInternalId = 0;
/** What was given an id here may be kept, and come back on another day. No two visits give the same. */
const madeUpStart = `Record-${Date.now().toString(36)}-`;
/** Set while a record takes over a row that is nobody else's. */
let takesRow = false;

/** One row of data, which knows what has changed since it was saved. */
export class Model extends Base {
  static {
    define(this, 'Dova.data.Model', {
      isModel: true,
      isEntity: true,
      idProperty: 'id',
      phantom: false,
      dirty: false,
      erasing: false,
      modified: null,
      crudState: 'R',
      crudStateWas: null,
      schema: Schema.instance,
    });
    Object.defineProperty(this, 'idProperty', {
      get(this: ModelClass) {
        return this.prototype.idProperty;
      },
    });
  }

  /** What a change was, as stores tell it. */
  static readonly EDIT = 'edit';
  static readonly COMMIT = 'commit';
  static readonly REJECT = 'reject';
  static readonly schema = Schema.instance;
  declare static readonly idProperty: string;
  declare static readonly $declarations: ModelDeclarations;
  declare private static $ownFields?: Field[];
  declare private static $plan?: Plan;
  declare private static $identifier?: { config: unknown; generator?: Generator } | null;
  // biome-ignore lint/plugin/declared-any: a proxy, its type or its config
  declare private static $proxyConfig?: any;
  declare private static $proxy?: DataProxy | null;

  declare readonly isModel: true;
  declare readonly isEntity: true;
  declare readonly isNode?: boolean;
  declare readonly idProperty: string;
  declare readonly schema: Schema;
  /** The values by field. Written directly, they change without anybody being told. */
  declare data: Values;
  // biome-ignore lint/plugin/declared-any: ids of any type
  declare id: any;
  /** Never changes, and no other record has it. */
  declare readonly internalId: number;
  /** Whether the record exists only here. */
  declare phantom: boolean;
  /** Whether a value differs from the saved one. */
  declare dirty: boolean;
  /** The saved values of changed fields. */
  declare modified: Values | null;
  /** Created, read, updated or dropped. */
  declare crudState: CrudState;
  declare crudStateWas: CrudState | null;
  declare erasing: boolean;
  /** Stores that the record is in; one alone stands without a list. */
  declare private stores?: Joined | Joined[];
  /** While edits are grouped: the values before them. */
  declare private beforeEdit?: Values | null;
  // Notes on moves between stores. Models of applications may have members called `heir` or `isMoved`.
  /** The store whose removals are meant for the server, once the record has been in several, or has left one. */
  declare $homeStore?: ProxyStore;
  /** Whether the record has been taken out there, and has come into no other store since. */
  declare $isAway?: boolean;
  /** Whether the record is still to come to its home. */
  declare $isExpected?: boolean;
  /** Whether the server doesn't know yet that another list of its place has it now. */
  declare $isMoved?: boolean;
  /** The store whose load has put other rows in the record's place, and where that saved it. */
  declare $former?: { store: ProxyStore; place: readonly unknown[] | null };
  /** What a removed record has become in another place. */
  declare $heir?: Model;
  /** What stands for the record in the places that it has left, with the values that it had then. */
  declare $standIns?: Map<Model, Values>;
  // Marks that views leave on records.
  declare isNonData?: boolean;
  declare isSummary?: boolean;
  declare isCollapsedPlaceholder?: boolean;
  declare groupKey?: string;
  /** Key of the group that a summary is of. */
  declare ownerGroup?: string;

  // ---- The class

  static onClassExtended(cls: ModelClass, body: ClassBody): void {
    const { fields, proxy, identifier } = body as { fields?: Fields; proxy?: any; identifier?: unknown };
    delete body.fields;
    delete body.proxy;
    delete body.identifier;
    const own = {
      $ownFields: fields?.map((each) => Field.from(each as FieldOptions)),
      $proxyConfig: proxy,
      $identifier: identifier && { config: identifier },
    };
    const idProperty = (proxy ?? cls.$proxyConfig)?.reader?.idProperty;
    const hasIdField = () =>
      own.$ownFields?.some(({ name }) => name === 'id') ||
      (Object.getPrototypeOf(cls) as ModelClass).getPlan().declared.includes('id');
    // A class without fields may only say where its subclasses are loaded from.
    if (fields && isString(idProperty) && cls.idProperty === 'id' && !hasIdField()) {
      body.idProperty ??= idProperty;
    }
    for (const [key, value] of Object.entries(own)) {
      if (value !== undefined) {
        Object.defineProperty(cls, key, { value, writable: true, configurable: true });
      }
    }
    if (cls.$className) {
      Schema.instance.addEntity(cls.$className, cls);
    }
  }

  private static getPlan(): Plan {
    if (!Object.hasOwn(this, '$plan') || this.$plan?.age !== age) {
      const byName: Record<string, Field> = Object.create(null);
      // In the order in which they are given, which isn't that of an object's keys: numbers come first there.
      const declared: string[] = [];
      const classes: ModelClass[] = [];
      for (let each = this as ModelClass; each?.prototype; each = Object.getPrototypeOf(each)) {
        classes.unshift(each);
      }
      for (const each of classes) {
        for (const field of (Object.hasOwn(each, '$ownFields') && each.$ownFields) || []) {
          if (!byName[field.name]) {
            declared.push(field.name);
          }
          byName[field.name] = field;
        }
      }
      const { idProperty } = this.prototype;
      byName[idProperty] ??= new Field({ name: idProperty });
      const fields = [...new Set([...declared, idProperty])].map((name) => byName[name] as Field);
      const active = fields.filter(({ convert, defaultValue }) => convert || defaultValue !== undefined);
      const inherited = fields.map(({ name }) => name).filter((name) => name in Object.prototype);
      const isPlain =
        !inherited.length &&
        active.every(({ config }) => !config.convert) &&
        this.prototype.construct === Model.prototype.construct &&
        this.load === Model.load;
      this.$plan = { age, fields, byName, declared, active, inherited, isPlain };
    }
    return this.$plan as Plan;
  }

  /** The internal id of the record that was made last. */
  static getNewestId(): number {
    return lastInternalId;
  }

  /** Whether stores may put off making records, since neither the class nor its fields do anything of their own. */
  static isPlain(): boolean {
    return this.getPlan().isPlain;
  }

  static getFields(): Field[] {
    return this.getPlan().fields;
  }

  static getField(name: string): Field | undefined {
    return this.getPlan().byName[name];
  }

  /** The values in a row of columns, which come in the order of the fields. */
  static readColumns(row: readonly unknown[]): Values {
    return Object.fromEntries(this.getPlan().declared.map((name, index) => [name, row[index]]));
  }

  /** Adds fields, which all records of the class have from then on. */
  static addFields(fields: Fields): void {
    const own = (Object.hasOwn(this, '$ownFields') && this.$ownFields) || [];
    const added = fields.map((each) => Field.from(each as FieldOptions));
    // Those that are replaced keep their places, by which rows of columns are read.
    const byName = new Map([...own, ...added].map((field) => [field.name, field]));
    Object.defineProperty(this, '$ownFields', {
      value: [...byName.values()],
      writable: true,
      configurable: true,
    });
    age++;
  }

  static createWithId(id: unknown, data?: Values): Model {
    return new this(data, id);
  }

  /** A record of a row that the server has. The row itself becomes the record's data. */
  static load(row: Values): Model {
    takesRow = written.isRow = true;
    try {
      return new this(row);
    } finally {
      takesRow = written.isRow = false;
    }
  }

  /**
   * What makes the ids of new records, which are then meant to stay. Null when the class names no generator.
   * Subclasses share it, since their records may stand in one store.
   */
  static getIdentifier(): Generator | null {
    const { $identifier } = this;
    if (!$identifier) {
      return null;
    }
    $identifier.generator ??= Generator.create($identifier.config);
    return $identifier.generator;
  }

  /** The proxy that the class is configured with. */
  static getProxy(): DataProxy | null {
    if (!Object.hasOwn(this, '$proxy')) {
      const given = this.$proxyConfig;
      const config = isString(given) ? { type: given } : given;
      const proxy =
        !config || config.isProxy
          ? (config ?? null)
          : ClassManager.instantiateByAlias(`proxy.${config.type ?? 'ajax'}`, { model: this, ...config });
      Object.defineProperty(this, '$proxy', { value: proxy, writable: true, configurable: true });
    }
    return this.$proxy ?? null;
  }

  static setProxy(proxy: unknown): void {
    Object.defineProperty(this, '$proxyConfig', { value: proxy, writable: true, configurable: true });
    delete this.$proxy;
  }

  // ---- The record

  /** From values, and an id or a session if there is one. The values are copied. */
  override construct(given: Values = {}, second?: any): void {
    const isRead = takesRow;
    takesRow = false;
    const model = this.self as ModelClass;
    const { idProperty } = this;
    const data: Values = isRead ? given : { ...given };
    this.data = data;
    (this as { internalId: number }).internalId = ++lastInternalId;
    if (second !== undefined && second !== null && !second.isSession) {
      data[idProperty] = second;
    }
    const id = data[idProperty];
    // Rows may have an empty id, such as the choice of nothing in a list. New records want one of their own.
    const needsId = id === undefined || id === null || (id === '' && !isRead);
    const { active, inherited } = model.getPlan();
    for (const name of inherited) {
      if (!Object.hasOwn(data, name)) {
        data[name] = undefined;
      }
    }
    for (const field of active) {
      const { name } = field;
      if (needsId && name === idProperty) {
        continue;
      }
      const before = data[name];
      const value = field.read(before, this);
      if (value !== before) {
        data[name] = value;
        if (isRead && value instanceof Date && field.convert === Types.DATE.convert) {
          field.example = before;
        }
      }
    }
    if (needsId) {
      data[idProperty] = this.makeId();
      if (!isRead) {
        this.phantom = true;
        this.crudState = 'C';
      }
    }
    this.id = data[idProperty];
    // Here from the start, since one added later takes much more room.
    this.stores = undefined;
  }

  private makeId(): unknown {
    return (this.self as ModelClass).getIdentifier()?.generate() ?? this.getMadeUpId();
  }

  getId(): any {
    return this.id;
  }

  /** The id that the record was saved under, which may have been changed since. */
  getSavedId(): any {
    const { idProperty } = this;
    return this.isModified(idProperty) ? this.modified?.[idProperty] : this.id;
  }

  /** Whether the id is meant to stay. That of a new record is made up, unless it was typed or its model says how it is made. */
  hasLastingId(): boolean {
    return !this.phantom || this.isModified(this.idProperty) || !!(this.self as ModelClass).getIdentifier();
  }

  get(name: string): any {
    // Whoever changes a date in place sets it afterwards, and the record has to see the difference.
    const value = ownDate(this.data[name]);
    // A field added since has its default.
    return value === undefined ? this.getField(name)?.defaultValue : value;
  }

  /** A value for people and servers, to whom an id that was made up here means nothing. */
  getGiven(name: string): any {
    return name === this.idProperty && this.hasMadeUpId() ? null : this.get(name);
  }

  private getMadeUpId(): string {
    return madeUpStart + this.internalId;
  }

  private hasMadeUpId(): boolean {
    return this.id === this.getMadeUpId();
  }

  getField(name: string): Field | undefined {
    return (this.self as ModelClass).getField(name);
  }

  getFields(): Field[] {
    return (this.self as ModelClass).getFields();
  }

  /**
   * The fields that are saved, the id among them. What else the record has is saved where there are no others, and where
   * a value that it came with has been changed. Others may be notes of the page, such as other records.
   */
  getSavedFields(): Field[] {
    const isSaved = ({ name, persist }: Field) => persist || name === this.idProperty;
    const own = this.getFields();
    const isFree = own.filter(isSaved).every(({ name }) => this.isGivenField(name));
    // A row that has come from a list with fewer fields has those of its new one, too.
    const home = (this.$homeStore ?? this.findStore())?.getModel?.().getFields() ?? [];
    const fields = new Map([...home, ...own].map((field) => [field.name, field]));
    const isValue = (value: unknown) =>
      ![value].flat().some((each) => each === undefined || each instanceof Base) && isWritable(value);
    const isCorrected = (name: string) => isValue(this.modified?.[name]) && isValue(this.data[name]);
    const others = Object.keys(this.data).filter(
      (name) => !fields.has(name) && (isFree || (!this.phantom && isCorrected(name))),
    );
    return [...[...fields.values()].filter(isSaved), ...others.map((name) => new Field({ name }))];
  }

  /** Whether each record has the field, also where nobody has named any. */
  isGivenField(name: string): boolean {
    return name === this.idProperty;
  }

  isEqual(a: unknown, b: unknown): boolean {
    return isEqual(a, b);
  }

  isModified(name: string): boolean {
    return !!this.modified && Object.hasOwn(this.modified, name);
  }

  /** Sets a value, or several. Answers the names of the fields that have changed, or null. */
  set(name: string, value: unknown, options?: SetOptions): string[] | null;
  set(values: Values, options?: SetOptions): string[] | null;
  set(first: string | Values, second?: any, third?: SetOptions): string[] | null {
    const values = isString(first) ? { [first]: second } : first;
    const options: SetOptions = (isString(first) ? third : second) ?? {};
    const { data, idProperty, id: oldId } = this;
    const changed: string[] = [];
    for (const name of Object.keys(values)) {
      const field = this.getField(name);
      const isConverted = !field?.convert || options.convert === false;
      const given = values[name];
      const value = this.keepsId(name, given)
        ? this.getSavedId()
        : isConverted
          ? given
          : field.convert?.(given, this);
      const before = data[name];
      if (name !== '__proto__' && !isEqual(before, value)) {
        if (!changed.length) {
          Rows.part(this);
        }
        changed.push(name);
        data[name] = value;
        this.noteChange(name, before, value, options.commit);
      }
    }
    if (!changed.length) {
      return null;
    }
    this.updateState();
    if (changed.includes(idProperty)) {
      this.id = data[idProperty];
      this.callJoined('onIdChanged', [oldId, this.id]);
    }
    if (!this.beforeEdit && !options.silent) {
      this.callJoined('afterEdit', [changed]);
    }
    return changed;
  }

  /**
   * Whether a record stays with its id. Forms have an empty one for a new record, or that which it has got here. To a saved
   * one an id that was made up here, as for its copy, means nothing.
   */
  private keepsId(name: string, given: unknown): boolean {
    if (name !== this.idProperty) {
      return false;
    }
    return this.phantom || this.hasMadeUpId()
      ? ['', null, undefined, this.getSavedId()].includes(given)
      : String(given).startsWith(madeUpStart);
  }

  private noteChange(name: string, before: unknown, value: unknown, commit?: boolean): void {
    const { modified, beforeEdit } = this;
    if (beforeEdit && !Object.hasOwn(beforeEdit, name)) {
      beforeEdit[name] = before;
    }
    const isKnown = this.isModified(name);
    if (modified && isKnown && (commit || isEqual(modified[name], value))) {
      delete modified[name];
      if (!Object.keys(modified).length && !this.$isMoved) {
        this.modified = null;
      }
    } else if (!isKnown && !commit) {
      this.modified ??= {};
      this.modified[name] = before;
    }
  }

  /** Brings `dirty` and the record's state up to date. */
  private updateState(): void {
    this.dirty = this.modified !== null;
    if (this.crudState !== 'D') {
      this.setCrudState(this.phantom ? 'C' : this.dirty ? 'U' : 'R');
    }
  }

  private setCrudState(state: CrudState): void {
    if (state !== this.crudState) {
      this.crudStateWas = this.crudState;
      this.crudState = state;
    }
  }

  /** Until `endEdit`, stores aren't told of changes. */
  beginEdit(): void {
    this.beforeEdit ??= {};
  }

  /** Tells the stores once of all that has changed since `beginEdit`. */
  endEdit(silent?: boolean): void {
    const { beforeEdit, data } = this;
    if (beforeEdit) {
      this.beforeEdit = null;
      const changed = Object.keys(beforeEdit).filter((name) => !isEqual(beforeEdit[name], data[name]));
      if (changed.length && !silent) {
        this.callJoined('afterEdit', [changed]);
      }
    }
  }

  /** The values as they are now are the saved ones. */
  commit(silent?: boolean): void {
    const names = this.modified && Object.keys(this.modified);
    this.modified = null;
    this.$isMoved = false;
    this.phantom = false;
    this.updateState();
    if (!silent) {
      this.callJoined('afterCommit', [names]);
    }
  }

  /** Goes back to the saved values. */
  reject(silent?: boolean): void {
    const { modified, idProperty, id: oldId } = this;
    Rows.part(this);
    Object.assign(this.data, modified);
    // Where a record is isn't among its values.
    this.modified = this.$isMoved ? {} : null;
    this.updateState();
    if (modified && Object.hasOwn(modified, idProperty)) {
      this.id = this.data[idProperty];
      this.callJoined('onIdChanged', [oldId, this.id]);
    }
    if (!silent) {
      this.callJoined('afterReject');
    }
  }

  /** An equal record under another id, which is made when none is given. */
  copy(id?: unknown, session?: unknown): any {
    const { [this.idProperty]: _id, ...data } = this.data;
    const copy = new this.self(data, id ?? session);
    // As they are here: converting them once more might change them.
    Object.assign(copy.data, data);
    return copy;
  }

  /** A record that is what this one is: saved or new, with the same id and the same changes. */
  makeStandIn(): this {
    const { id, data, phantom, dirty, modified, crudState, erasing } = this;
    return Object.assign(this.copy(id), {
      id,
      data: { ...data },
      phantom,
      dirty,
      modified: modified && { ...modified },
      crudState,
      erasing,
    });
  }

  /** Goes on as the record that has stood in for this one, with what has been changed here since. */
  replaceStandIn(standIn: Model, before: Values): void {
    const { data, idProperty } = this;
    const names = Object.keys(data).filter(
      (name) => name !== idProperty && !isEqual(data[name], before[name]),
    );
    const changes = Object.fromEntries(names.map((name) => [name, data[name]]));
    this.phantom = standIn.phantom;
    this.takeState(standIn.data, standIn.modified);
    this.set(changes, { convert: false });
  }

  /** Becomes a new record with an id of its own. It counts as changed, so that nobody takes it for an empty one. */
  startAnew(): void {
    this.phantom = true;
    this.takeState({ [this.idProperty]: this.makeId() }, {});
  }

  /** Has the next save send the record to its new list, though nothing in it may have changed. */
  countAsMoved(): void {
    this.$isMoved = true;
    this.modified ??= {};
    this.updateState();
    this.callJoined('afterEdit', [null]);
  }

  private takeState(values: Values, modified: Values | null): void {
    const { idProperty, id: oldId } = this;
    Rows.part(this);
    Object.assign(this.data, values);
    this.id = this.data[idProperty];
    this.modified = modified && { ...modified };
    this.erasing = false;
    this.updateState();
    if (this.id !== oldId) {
      this.callJoined('onIdChanged', [oldId, this.id]);
    }
    this.callJoined('afterEdit', [null]);
  }

  /** The values as an object of their own. */
  getData(withAssociated?: boolean | { associated?: boolean }): Values {
    const isWhole = typeof withAssociated === 'object' ? withAssociated.associated : withAssociated;
    return isWhole ? { ...this.data, ...this.getAssociatedData() } : { ...this.data };
  }

  getAssociatedData(): Values {
    return {};
  }

  getProxy(): DataProxy | null {
    return (this.self as ModelClass).getProxy();
  }

  // ---- Stores

  join(store: Joined): void {
    const { stores } = this;
    if (!stores) {
      this.stores = store;
    } else if (![stores].flat().includes(store)) {
      this.keepHome();
      this.stores = [stores, store].flat();
    }
  }

  /** The record is about to come into one more store: the first one saves it. */
  keepHome(): void {
    this.$homeStore ??= this.findStore() ?? undefined;
  }

  unjoin(store: Joined): void {
    const { stores } = this;
    if (stores === store) {
      this.stores = undefined;
    } else if (Array.isArray(stores)) {
      const rest = stores.filter((each) => each !== store);
      this.stores = rest.length > 1 ? rest : rest[0];
    }
  }

  isJoined(): boolean {
    return !!this.stores;
  }

  getStores(): ProxyStore[] {
    return [this.stores].flat().filter((each) => each?.isStore) as ProxyStore[];
  }

  /** The store that the record is in, or the first of several. */
  findStore(): ProxyStore | null {
    return this.getStores()[0] ?? null;
  }

  /** Calls a method on all stores that the record is in, with the record in front of the arguments. */
  callJoined(name: string, args: readonly unknown[] = []): void {
    const { stores } = this;
    if (Array.isArray(stores)) {
      for (const store of stores) {
        store[name]?.(this, ...args);
      }
    } else {
      (stores as Joined | undefined)?.[name]?.(this, ...args);
    }
    if (name === 'afterEdit') {
      this.$former?.store.afterLateEdit(this, args[0] as string[] | null);
    }
  }

  // ---- The end

  /** Takes the record out of use. */
  drop(): void {
    if (this.crudState !== 'D') {
      this.setCrudState('D');
      this.callJoined('afterDrop');
    }
  }

  /** Whether the record's own proxy can destroy it. */
  canErase(): boolean {
    return (!this.phantom || isOnTheWay(this)) && !!this.getProxy();
  }

  /** The server has the record no longer. Where it has been put back since, it is a new one. */
  noteDestroyed(): void {
    const others = this.$isAway ? this.getStores() : [];
    if (!others.length) {
      this.phantom = true;
      this.updateState();
      this.callJoined('afterEdit', [null]);
    } else if (others.every((store) => store.getProxy().takesAsTheyAre())) {
      // Only lists in the page go on with it. Wherever it is put from there, it is new.
      [this.$homeStore] = others;
    }
  }

  /**
   * Drops the record and has its proxy destroy it, after the answer when it is being saved. Answers the operation, if
   * there is something to do. Without a proxy, and when the operation fails, the store's next save does it.
   */
  erase(options: object = {}): Operation | null {
    const proxy = this.getProxy();
    this.erasing = this.canErase();
    this.drop();
    if (!this.erasing || !proxy) {
      return null;
    }
    const sent: Sent = { record: this };
    let isSent = false;
    const end = () => {
      const { record } = sent;
      record.erasing = false;
      if (operation.wasSuccessful()) {
        record.noteDestroyed();
      } else if (record.$isAway) {
        record.$homeStore?.noteRemoval(record);
      }
      noteAnswered(isSent ? [sent] : []);
    };
    const operation: Operation = proxy.createOperation('destroy', {
      ...options,
      records: [this],
      internalCallback: end,
      onAbort: end,
    });
    onceAnswered(this, () => {
      if (this.phantom) {
        // The server never got the record.
        operation.finish(new ResultSet({ records: [] }));
      } else if (!operation.aborted) {
        isSent = true;
        noteOnTheWay([sent]);
        try {
          operation.execute();
        } catch (error) {
          operation.setException(error);
          operation.finish(null);
          throw error;
        }
      }
    });
    return operation;
  }
}
