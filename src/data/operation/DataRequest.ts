import { Base } from '../../core/class/Base';
import { define } from '../../core/class/define';
import type { Model } from '../model/Model';
import type { Action, Operation } from './Operation';

/** What a server proxy sends for an operation. */
export class DataRequest extends Base {
  static {
    define(this, 'Dova.data.Request', {
      $configStrict: false,
      isDataRequest: true,
      config: {
        action: null,
        operation: null,
        proxy: null,
        records: null,
        params: null,
        jsonData: null,
        xmlData: null,
        url: null,
        method: null,
        headers: null,
        timeout: null,
        withCredentials: false,
        callback: null,
        scope: null,
        disableCaching: false,
        callbackKey: null,
        args: null,
        directFn: null,
        rawRequest: null,
      },
    });
  }

  declare readonly isDataRequest: true;
  declare getAction: () => Action;
  declare getOperation: () => Operation;
  declare getRecords: () => Model[] | null;
  declare getParams: () => Record<string, any>;
  declare setParams: (params: Record<string, any>) => this;
  declare getJsonData: () => any;
  declare setJsonData: (data: unknown) => this;
  declare getXmlData: () => string | null;
  declare setXmlData: (text: string) => this;
  declare getUrl: () => string;
  declare setUrl: (url: string) => this;
  declare getRawRequest: () => any;
  declare setRawRequest: (request: unknown) => this;

  /** Sets a parameter beside the others. */
  setParam(name: string, value: unknown): this {
    return this.setParams({ ...this.getParams(), [name]: value });
  }
}
