import { define } from '../../core/class/define';
import { Reader } from './Reader';

export class JsonReader extends Reader {
  static {
    define(this, 'Dova.data.reader.Json', {
      alias: 'reader.json',
      alternateClassName: 'Dova.data.JsonReader',
      type: 'json',
    });
  }

  override getResponseData({ responseText }: { responseText: string }): any {
    return responseText ? JSON.parse(responseText) : null;
  }
}
