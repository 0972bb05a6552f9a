import { define } from '../../core/class/define';
import { Ajax, type HttpResponse } from '../../core/http/Connection';
import type { Reader } from '../../data/reader/Reader';
import type { AnyField } from '../AnyField';
import { Action } from './Action';

interface Entry {
  value: unknown;
  /** As it is typed, which needn't be a value yet. */
  text: string | null;
}

/** Fetches values for a form's fields: `{ success: true, data: { … } }`. */
export class Load extends Action {
  static {
    define(this, 'Dova.form.action.Load', {
      alternateClassName: 'Dova.form.Action.Load',
      alias: 'formaction.load',
      type: 'load',
    });
  }

  /** What the fields had when the values were asked for. */
  declare private entriesBefore?: Map<AnyField, Entry>;
  /** Names whose values came with the answer to a later load. */
  declare private outdated?: string[];

  override run(): void {
    this.begin();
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
      this.failureType ??= Action.LOAD_FAILURE;
    } else if (this.isFormAlive()) {
      const changed = this.getChangedEntries();
      const values = Object.entries(result.data).filter(([name]) => !this.outdated?.includes(name));
      this.form.clearInvalid();
      this.form.setValues(Object.fromEntries(values));
      for (const [field, { value, text }] of changed) {
        if (!field.destroyed) {
          field.setValue(value);
          if (text && (field.hasFocus || value === text || value === null)) {
            // People are in the middle of the text, or have left one that stands for no value.
            field.draft = field.hasFocus ? { before: String(field.getRawValue()) } : null;
            field.setRawValue(text);
          }
        }
      }
      this.tellOthers(Object.keys(result.data), changed);
    }
    this.end(success);
  }

  override end(success: boolean): void {
    if (this.isFormAlive()) {
      this.form.loads.delete(this);
    }
    super.end(success);
  }

  /** @internal */
  begin(): void {
    const { form } = this;
    this.isRunning = true;
    this.outdated = [];
    this.entriesBefore = new Map(form.getFields().items.map((field) => [field, readEntry(field)]));
    form.loads.add(this);
  }

  /** Has the form look as if all answers came in the order in which they were asked for. */
  private tellOthers(names: string[], changed: Map<AnyField, Entry>): void {
    const loads = [...this.form.loads] as Load[];
    const place = loads.indexOf(this);
    for (const [index, { outdated, entriesBefore = new Map() }] of loads.entries()) {
      if (index < place) {
        outdated?.push(...names);
        continue;
      }
      for (const field of entriesBefore.keys()) {
        if (!field.destroyed && !changed.has(field)) {
          // What the other load has brought is nothing that people have entered.
          entriesBefore.set(field, readEntry(field));
        }
      }
    }
  }

  /** What people have entered while they waited: it isn't lost to values that come later. */
  private getChangedEntries(): Map<AnyField, Entry> {
    const changed = new Map<AnyField, Entry>();
    for (const [field, before] of this.entriesBefore ?? []) {
      if (!field.destroyed && !field.readOnly) {
        const now = readEntry(field);
        const isTyped = now.text !== before.text && (field.hasFocus || now.value === null);
        if (isTyped || !field.isEqual(now.value, before.value)) {
          changed.set(field, now);
        }
      }
    }
    return changed;
  }

  override handleResponse(response: HttpResponse): any {
    const { reader } = this.form;
    const result = reader ? readWith(reader, response) : this.readJson(response);
    if (!result) {
      this.failureType = Action.CONNECT_FAILURE;
    }
    return result ?? { success: false };
  }
}

const readEntry = (field: AnyField): Entry => ({
  value: field.getValue(),
  text: field.isTextInput ? field.getRawValue() : null,
});

/** What a reader makes of the answer; null if it can't read it. */
function readWith(reader: Reader, response: HttpResponse): { success: boolean; data: any } | null {
  reader.rawData = null;
  const { success, records } = reader.read(response);
  return reader.rawData && { success, data: records?.[0]?.data ?? null };
}
