import { define } from '../../core/class/define';
import { isDate, isObject, isPrimitive, toList } from '../../core/lang';
import { Model, type Values } from '../../data/model/Model';
import { Reader } from '../../data/reader/Reader';
import { ResultSet } from '../../data/reader/ResultSet';
import { Store } from '../../data/store/Store';
import type { PropertyGrid } from './PropertyGrid';

/** A property of an object. Its name is the record's id. */
export class PropertyRecord extends Model {
  static {
    define(this, 'Dova.grid.property.Property', {
      alternateClassName: 'Dova.PropGridProperty',
      fields: [{ name: 'name', type: 'string' }, { name: 'value' }],
      idProperty: 'name',
    });
  }

  /** From a name and a value, or from both in an object. */
  override construct(given?: Values | string, value?: unknown): void {
    if (isObject(given)) {
      super.construct(given, value);
    } else {
      super.construct({ name: given, value });
    }
  }
}

/** Makes a record of each property that can be edited. */
export class PropertyReader extends Reader {
  static {
    define(this, 'Dova.grid.property.Reader', {
      config: { totalProperty: null, successProperty: null, messageProperty: null },
    });
  }

  // Whatever its properties are called, the object is data and no server's answer.
  override read(source: Values): ResultSet {
    return this.readRecords(source);
  }

  override readRecords(source: Values): ResultSet {
    this.rawData = source;
    const records = Object.keys(source)
      .filter((name) => this.isEditableValue(source[name]))
      .map((name) => PropertyRecord.load({ name, value: source[name] }));
    return new ResultSet({ records, total: records.length });
  }

  isEditableValue(value: unknown): boolean {
    return value === null || isPrimitive(value) || isDate(value);
  }
}

/** The properties of an object. What changes through the methods here changes in the object too. */
export class PropertyStore extends Store {
  static {
    define(this, 'Dova.grid.property.Store', {
      alternateClassName: 'Dova.grid.PropertyStore',
      remoteSort: true,
    });
  }

  declare grid: PropertyGrid | null;
  declare source: Values;

  constructor(grid: PropertyGrid | null, source?: Values) {
    super(grid as never, source);
  }

  override construct(grid: PropertyGrid | null, source: Values = {}): void {
    this.grid = grid;
    this.source = source;
    const reader = new PropertyReader({ model: PropertyRecord });
    super.construct({
      model: PropertyRecord,
      proxy: { type: 'memory', reader },
      data: source,
      autoDestroy: true,
    });
  }

  getReader(): PropertyReader {
    return this.getProxy().getReader() as PropertyReader;
  }

  /** The object is at hand, so nobody has to wait for it. */
  override scheduleLoad(options?: object): void {
    this.load(options);
  }

  getSource(): Values {
    return this.source;
  }

  setSource(source: Values): void {
    this.source = source;
    this.suspendEvents();
    try {
      this.getProxy().setData(source);
      this.load();
    } finally {
      this.resumeEvents();
    }
    this.announceAll();
  }

  /** The record of a property. */
  getRec(name: string): PropertyRecord | null {
    return this.getById(name);
  }

  /** The value of a property: by its name, or by the index of its row. */
  getProperty(key: string | number): unknown {
    const record = typeof key === 'number' ? this.getAt(key) : this.getRec(key);
    return record?.get('value') ?? null;
  }

  /** Sets a value. A property that isn't there yet is added if `create` is true. */
  setValue(name: string, value: unknown, create?: boolean): void {
    const { source } = this;
    const record = this.getRec(name);
    if (record) {
      record.set('value', value);
      // Unless a listener was against it.
      if (record.isEqual(record.get('value'), value)) {
        source[name] = value;
        if (record.dirty) {
          record.commit();
        }
      }
    } else if (create) {
      source[name] = value;
      this.add(new PropertyRecord(name, value));
    }
  }

  /** Takes names of properties, too. */
  override remove(given: any): void {
    const { source } = this;
    const records = toList(given).flatMap((each) => (each.isModel ? each : (this.getRec(each) ?? [])));
    super.remove(records);
    for (const { id } of records) {
      delete source[id];
    }
  }
}
