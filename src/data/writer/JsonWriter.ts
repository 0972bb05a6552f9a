/*
 * Puts the records' data into a request, as JSON text in a parameter or as the data of the JSON
 * body.
 */
import { define } from '../../core/class/define';
import { raise } from '../../core/lang';
import type { DataRequest } from '../operation/DataRequest';
import { Writer } from './Writer';

export class JsonWriter extends Writer {
  static {
    define(this, 'Dova.data.writer.Json', {
      alias: 'writer.json',
      alternateClassName: 'Dova.data.JsonWriter',
      type: 'json',
    });
  }

  override writeRecords(request: DataRequest, records: any[]): DataRequest {
    const list = this.transformData(records, request);
    // The length counts after the transform, and an empty list stays a list.
    const data = this.getAllowSingle() && list.length === 1 ? list[0] : list;
    const root = this.getRootProperty();
    if (this.getEncode()) {
      return root
        ? request.setParam(root, JSON.stringify(data))
        : raise('A writer that encodes needs a "rootProperty", the name of the parameter');
    }
    // With a root, JSON data already in the request stays, except under the same key.
    return request.setJsonData(root ? { ...request.getJsonData(), [root]: data } : data);
  }
}
