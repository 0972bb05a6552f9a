import { isArray } from '../../core/lang';
import type { Field } from '../field/Field';
import type { Model, ModelClass } from './Model';

type Id = string | number;

export interface RowsUser {
  onRecordMade(record: Model): void;
}

/** Every list whose rows might be the data of records elsewhere. */
let lists: WeakRef<Rows>[] = [];

const rowsOf = new WeakMap<readonly Model[], Rows>();

/** Ids are the same as texts and as numbers: "5" is 5. */
function keyOf(id: Id): Id {
  if (typeof id === 'number' || !/^[-\d]/.test(id)) {
    return id;
  }
  const number = Number(id);
  return String(number) === id ? number : id;
}

/** Rows that become records one by one, when somebody asks for them. Their number, order and ids never change. */
export class Rows {
  /** With fewer rows than this, their records are made at once. */
  static readonly many = 1000;

  /** The stores that have the records, those too that are still to be made. */
  private readonly users = new Set<RowsUser>();
  private readonly made = new Map<number, Model>();
  /** The same records, in the order in which they came. */
  private readonly list: Model[] = [];
  /** Whether fields may be read from the rows, by name. */
  private readonly readable = new Map<string, boolean>();
  /** Records made later have data that can't be among the rows. */
  private readonly newest: number;

  private constructor(
    private readonly rows: any[],
    private readonly model: ModelClass,
    /** Places by id; null where the ids are ascending numbers. */
    private readonly places: Map<Id, number> | null,
    /** Whether records may keep the rows, because nobody else has them. */
    private readonly isOwner: boolean,
  ) {
    this.newest = model.getNewestId();
    if (!isOwner) {
      lists.push(new WeakRef(this));
    }
  }

  /** Null where records must be made at once: of rows without ids of their own, or in a way that the model decides. */
  static from(given: readonly any[], model: ModelClass, isOwner = false): Rows | null {
    const { idProperty } = model.prototype;
    const idField = model.getField(idProperty) as Field;
    const isIdActive = !!idField.convert || idField.defaultValue !== undefined;
    if (!model.isPlain()) {
      return null;
    }
    let last = Number.NEGATIVE_INFINITY;
    let isAscending = true;
    // By places, which a page that has only just begun goes through faster.
    for (let place = 0; place < given.length; place++) {
      const row = given[place];
      if (!row || typeof row !== 'object' || row.isModel || isArray(row)) {
        return null;
      }
      const id = row[idProperty];
      const isNumber = typeof id === 'number';
      const isId = isNumber ? Number.isFinite(id) : id && typeof id === 'string';
      if (!isId || (isIdActive && idField.read(id, null) !== id)) {
        return null;
      }
      isAscending &&= isNumber && id > last;
      last = id;
    }
    const places = isAscending ? null : new Map<Id, number>();
    if (places) {
      given.forEach((row, place) => {
        places.set(keyOf(row[idProperty]), place);
      });
      if (places.size < given.length) {
        return null;
      }
    }
    return new Rows(given.slice(), model, places, isOwner);
  }

  /**
   * To be called before a record's data changes in place. Where the same object is still a row, for a record to come,
   * that row becomes a copy.
   */
  static part(record: Model): void {
    for (const ref of lists) {
      const list = ref.deref();
      if (!list) {
        lists = lists.filter((each) => each.deref());
      }
      list?.part(record);
    }
  }

  /** Tells of each record that is made, and of those there are. */
  addUser(user: RowsUser): void {
    for (const record of this.getMade()) {
      user.onRecordMade(record);
    }
    this.users.add(user);
  }

  removeUser(user: RowsUser): void {
    this.users.delete(user);
    if (!this.users.size) {
      this.dismiss();
    }
  }

  /** Nobody will change the rows any more. */
  private dismiss(): void {
    lists = lists.filter((each) => each.deref() !== this);
  }

  private part(record: Model): void {
    const { data, internalId } = record;
    if (internalId > this.newest) {
      return;
    }
    const place = this.find(data[this.model.prototype.idProperty]);
    if (place >= 0 && this.rows[place] === data && this.made.get(place) !== record) {
      this.rows[place] = { ...data };
    }
  }

  get length(): number {
    return this.rows.length;
  }

  /** The place of the row with an id, or -1. */
  find(id: any): number {
    const { places, rows } = this;
    if (typeof id !== 'string' && typeof id !== 'number') {
      return -1;
    }
    const key = keyOf(id);
    if (places) {
      return places.get(key) ?? -1;
    }
    const { idProperty } = this.model.prototype;
    // Most ids are counted without gaps.
    const guess = (key as number) - rows[0]?.[idProperty];
    if (rows[guess]?.[idProperty] === key) {
      return guess;
    }
    let start = 0;
    let end = rows.length;
    while (start < end) {
      const middle = (start + end) >> 1;
      if (rows[middle][idProperty] < key) {
        start = middle + 1;
      } else {
        end = middle;
      }
    }
    return rows[start]?.[idProperty] === key ? start : -1;
  }

  /** The record's place, when it is one of these. */
  placeOf(record: any): number {
    const place = this.find(record?.id);
    return place >= 0 && this.made.get(place) === record ? place : -1;
  }

  /** The record of a row, the same one each time. */
  at(place: number): Model {
    let record = this.made.get(place);
    if (!record) {
      const row = this.rows[place];
      record = this.model.load(this.isOwner ? row : { ...row });
      this.keep(place, record);
      for (const user of this.users) {
        user.onRecordMade(record);
      }
      if (this.made.size === this.rows.length) {
        this.dismiss();
      }
    }
    return record;
  }

  /** Has records that there are already stand for the rows with their ids, once `refresh` has given them the new values. */
  adopt(records: readonly Model[], refresh: (record: Model, row: Model) => void): void {
    for (const record of records) {
      const place = this.find(record.id);
      if (place >= 0 && !this.made.has(place)) {
        refresh(record, this.model.load({ ...this.rows[place] }));
        this.keep(place, record);
      }
    }
  }

  private keep(place: number, record: Model): void {
    this.rows[place] = record.data;
    this.made.set(place, record);
    this.list.push(record);
  }

  /** The records as a list that makes each one when it is read. */
  toList(): Model[] {
    let isWhole = false;
    const whole = (target: Model[]) => {
      if (!isWhole) {
        isWhole = true;
        this.rows.forEach((_row, place) => {
          target[place] = this.at(place);
        });
      }
      return target;
    };
    const list = new Proxy<Model[]>(new Array(this.length), {
      get: (target, name) => {
        const place = isWhole || typeof name === 'symbol' ? -1 : Number(name);
        return Number.isInteger(place) && place >= 0 && place < this.length
          ? this.at(place)
          : target[name as unknown as number];
      },
      has: (target, name) => Reflect.has(whole(target), name),
      ownKeys: (target) => Reflect.ownKeys(whole(target)),
      getOwnPropertyDescriptor: (target, name) => Reflect.getOwnPropertyDescriptor(whole(target), name),
      defineProperty: (target, name, property) => Reflect.defineProperty(whole(target), name, property),
      deleteProperty: (target, name) => Reflect.deleteProperty(whole(target), name),
    });
    rowsOf.set(list, this);
    return list;
  }

  /** The rows of such a list. */
  static of(list: readonly Model[]): Rows | undefined {
    return rowsOf.get(list);
  }

  /** The records that exist already, in the order of the rows, or in any, which is quicker. */
  getMade(inAnyOrder?: boolean): readonly Model[] {
    if (inAnyOrder) {
      return this.list;
    }
    const places = [...this.made.keys()].sort((a, b) => a - b);
    return places.map((place) => this.made.get(place) as Model);
  }

  /** The values at a place: those of the record where there is one. */
  dataAt(place: number): any {
    return this.rows[place];
  }

  /** Whether all rows hold a field's values as records would, neither converted nor filled with a default. */
  canRead(name: string): boolean {
    let can = this.readable.get(name);
    if (can === undefined) {
      const field = this.model.getField(name);
      can =
        !field ||
        (!field.convert && field.defaultValue === undefined) ||
        this.rows.every((row, place) => this.made.has(place) || field.read(row[name], null) === row[name]);
      this.readable.set(name, can);
    }
    return can;
  }
}
