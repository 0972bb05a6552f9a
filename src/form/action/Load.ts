import { define } from '../../core/class/define';
import { Ajax, type HttpResponse } from '../../core/http/Connection';
import { JsonUtil } from '../../core/JsonUtil';
import { Action } from './Action';

/** Fetches values for a form's fields: `{ success: true, data: { … } }`. */
export class Load extends Action {
  static {
    define(this, 'Dova.form.action.Load', {
      alternateClassName: 'Dova.form.Action.Load',
      alias: 'formaction.load',
      type: 'load',
    });
  }

  override run(): void {
    this.isRunning = true;
    Ajax.request({
      ...this.createCallback(),
      url: this.getUrl(),
      method: this.getMethod(),
      headers: this.headers,
      params: this.getParams(),
    });
  }

  /** The form's own method is the one by which it is sent. */
  override getMethod(): string {
    return (this.method ?? 'GET').toUpperCase();
  }

  override onSuccess(response: any): void {
    const result = this.processResponse(response);
    const success = !!result?.success && !!result.data;
    if (!success) {
      this.failureType = Action.LOAD_FAILURE;
    } else if (this.isFormAlive()) {
      this.form.clearInvalid();
      this.form.setValues(result.data);
    }
    this.end(success);
  }

  override handleResponse(response: HttpResponse): any {
    const { reader } = this.form;
    if (reader) {
      const { success, records } = reader.read(response);
      return { success, data: records?.[0]?.data ?? null };
    }
    return JsonUtil.decode(response.responseText, true) ?? { success: false };
  }
}
