import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import { Factoryable } from '../../core/class/Factoryable';
import type { Model } from '../model/Model';
import type { DataRequest } from '../operation/DataRequest';
import type { WriterConfig } from '../types';

type Transform = (this: Writer, data: any[], request: DataRequest) => any[];

/** Puts records into a request. */
export class Writer extends Base {
  static {
    define(this, 'Dova.data.writer.Writer', {
      alias: 'writer.base',
      mixins: { factoryable: Factoryable },
      factoryConfig: { type: 'writer' },
      isWriter: true,
      type: 'base',
      $configStrict: false,
      config: {
        writeAllFields: false,
        allowSingle: true,
        encode: false,
        rootProperty: null,
        transform: null,
      },
    });
  }

  declare static create: (config: WriterConfig, defaultType?: string) => Writer;

  declare readonly isWriter: true;
  declare type: string;
  /** Whether unchanged values are sent as well. */
  declare getWriteAllFields: () => boolean;
  /** Whether one record is sent as such, not in a list. */
  declare getAllowSingle: () => boolean;
  /** Whether the records go into a parameter, not into the body. */
  declare getEncode: () => boolean;
  declare getRootProperty: () => string | null;
  declare getTransform: () => Transform | null;

  override construct(config: any = {}): void {
    const { type: _type, ...options } = config;
    super.construct(options);
  }

  write(request: DataRequest): DataRequest {
    const list = (request.getRecords() ?? []).map((record) => {
      const data = this.getRecordData(record);
      // An id changed here may be that of another record there.
      return record.phantom ? data : { ...data, [record.idProperty]: record.getSavedId() };
    });
    return this.writeRecords(request, list);
  }

  /** Puts the data of the records into the request. */
  writeRecords(request: DataRequest, _data: any[]): DataRequest {
    return request;
  }

  protected transformData(data: any[], request: DataRequest): any[] {
    return this.getTransform()?.call(this, data, request) ?? data;
  }

  /** The values to send for a record: its id and what has changed, or everything of a new one. */
  getRecordData(record: Model): Record<string, any> {
    const { idProperty, phantom } = record;
    const isWhole = phantom || this.getWriteAllFields();
    const data: Record<string, any> = {};
    for (const field of record.getSavedFields()) {
      const { name } = field;
      const isSent = name === idProperty ? record.hasLastingId() : isWhole || record.isModified(name);
      const value = record.data[name];
      if (isSent && value !== undefined) {
        data[name] = field.serialize(value);
      } else if (isSent && record.isModified(name)) {
        // Texts have no word for what is undefined, and would leave it out.
        data[name] = null;
      }
    }
    return data;
  }
}
