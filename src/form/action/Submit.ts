import { define } from '../../core/class/define';
import { Ajax, type HttpResponse } from '../../core/http/Connection';
import { coerce, isString } from '../../core/lang';
import { ObjectUtil } from '../../core/ObjectUtil';
import type { Reader } from '../../data/reader/Reader';
import type { AnyField } from '../AnyField';
import { awaitAnswer } from '../field/LateEntry';
import { encodeErrors, readErrors } from '../formValues';
import { Action } from './Action';

/** A form element for the browser, with what it has borrowed. */
interface BuiltForm {
  formEl: HTMLFormElement;
  uploadFields: AnyField[];
  uploadEls: HTMLInputElement[];
}

/** Sends a form's values and marks the fields that the server refuses. */
export class Submit extends Action {
  static {
    define(this, 'Dova.form.action.Submit', {
      alternateClassName: 'Dova.form.Action.Submit',
      alias: 'formaction.submit',
      type: 'submit',
    });
  }

  /** The fields that files were taken from, with those files. */
  declare private sentFiles?: Map<AnyField, FileList | null>;

  /** What people have entered counts, also if a server still has to say what it means. */
  override run(): void {
    const { form } = this;
    this.isRunning = awaitAnswer(form.getFields().items, () => this.isFormAlive() && this.run());
    if (this.isRunning) {
      return;
    }
    if (this.clientValidation === false || form.isValid()) {
      this.isRunning = true;
      this.doSubmit();
    } else {
      this.failureType = Action.CLIENT_INVALID;
      form.afterAction(this, false);
    }
  }

  doSubmit(): void {
    const { form, headers } = this;
    const isJson = !!(this.jsonSubmit || form.jsonSubmit);
    const options = { ...this.createCallback(), url: this.getUrl(), method: this.getMethod(), headers };
    if (!form.hasUpload(isJson)) {
      // Sent as a form: what people have entered doesn't belong into the address of a PUT.
      const formEl = isJson ? undefined : document.createElement('form');
      Ajax.request({ ...options, form: formEl, [isJson ? 'jsonData' : 'params']: this.getParams(isJson) });
      return;
    }
    const built = this.buildForm();
    try {
      // Nothing else carries files.
      Ajax.request({ ...options, method: 'POST', form: built.formEl, isUpload: true });
    } finally {
      this.cleanup(built);
    }
  }

  override getParams(useDataValues?: boolean): Record<string, any> {
    const includeEmptyText = this.submitEmptyText !== false;
    const values = this.form.getValues(false, false, includeEmptyText, !!useDataValues, true);
    return { ...values, ...super.getParams() };
  }

  // ---- For files, and where the browser sends the form

  /** A form element of the page with all values, and with the inputs that hold the files. */
  buildForm(): BuiltForm {
    const uploadFields = this.form.getFields().items.filter((field) => field.isFileUpload());
    const formEl = document.createElement('form');
    const { target } = this;
    const attributes = {
      role: 'presentation',
      action: this.getUrl() ?? '',
      method: this.getMethod(),
      target: isString(target) ? target : (target?.getAttribute('name') ?? '_self'),
      ...(uploadFields.length ? { enctype: 'multipart/form-data' } : {}),
    };
    for (const [name, value] of Object.entries(attributes)) {
      formEl.setAttribute(name, value);
    }
    formEl.style.display = 'none';
    // Lists come as one pair for each value.
    for (const [name, value] of new URLSearchParams(ObjectUtil.toQueryString(this.getParams()))) {
      const input = document.createElement('input');
      formEl.append(Object.assign(input, { type: 'hidden', name, value }));
    }
    document.body.append(formEl);
    const uploadEls = uploadFields.map((field) => field.extractFileInput());
    formEl.append(...uploadEls);
    return { formEl, uploadFields, uploadEls };
  }

  /** Gives the fields their inputs back, and takes the form element away. */
  cleanup({ formEl, uploadFields, uploadEls }: BuiltForm): void {
    this.sentFiles = new Map(uploadFields.map((field, index) => [field, uploadEls[index]?.files ?? null]));
    uploadFields.forEach((field, index) => {
      field.restoreInput(uploadEls[index]);
    });
    formEl.remove();
  }

  /** Empties the fields whose files have arrived. Somebody may have chosen others since. */
  clearSentFiles(): void {
    for (const [field, files] of this.sentFiles ?? []) {
      if (field.clearOnSubmit && !field.destroyed && field.fileInputEl?.dom.files === files) {
        field.reset();
      }
    }
  }

  // ---- The answer

  override onSuccess(response: any): void {
    const result = this.processResponse(response);
    const success = result === true || coerce(result?.success, true);
    if (!success) {
      this.refuse(result);
    } else if (this.isFormAlive()) {
      this.clearSentFiles();
    }
    this.end(success);
  }

  /** Many servers refuse values by a status such as 422. What they say of no field here can't be seen in the form. */
  override onFailure(response?: HttpResponse): void {
    const result = response && this.readJson(response);
    const names = [...readErrors(result?.errors).keys()];
    if (names.length) {
      const isSeen = this.isFormAlive() && names.some((name) => this.form.findField(name));
      this.failureType = isSeen ? Action.SERVER_INVALID : Action.CONNECT_FAILURE;
      this.result = result;
      this.refuse(result);
    }
    super.onFailure(response);
  }

  /** The server doesn't take the values, and may say why. */
  private refuse(result: any): void {
    if (result?.errors && this.isFormAlive()) {
      this.form.markInvalid(encodeErrors(result.errors));
    }
    this.failureType ??= Action.SERVER_INVALID;
  }

  override handleResponse(response: HttpResponse): any {
    const { errorReader } = this.form;
    const result = errorReader ? readWith(errorReader, response) : this.readJson(response);
    if (!result) {
      this.failureType = Action.CONNECT_FAILURE;
    }
    return result ?? { success: false, errors: [] };
  }
}

/** What a reader makes of the answer: whether it was a success, and the errors as data. Null if it can't read it. */
function readWith(reader: Reader, response: HttpResponse): { success: boolean; errors: any[] | null } | null {
  reader.rawData = null;
  const { success, records } = reader.read(response);
  if (!reader.rawData) {
    return null;
  }
  // Readers take no records from the answer of a failure, but here these say what has failed.
  const root = success || records?.length ? null : reader.getRoot?.(reader.rawData);
  const found = root ? reader.extractData(root) : records;
  return { success, errors: found?.length ? found.map(({ data }: any) => data) : null };
}

/** Sends the form as browsers do: the answer takes the place of the page. */
export class StandardSubmit extends Submit {
  static {
    define(this, 'Dova.form.action.StandardSubmit', { alias: 'formaction.standardsubmit' });
  }

  override doSubmit(): void {
    const built = this.buildForm();
    // A field may bear the method's name.
    HTMLFormElement.prototype.submit.call(built.formEl);
    this.cleanup(built);
    // Nobody will tell of the answer.
    this.clearSentFiles();
    this.isRunning = false;
  }
}
