import { isArray, isPlainObject } from '../lang';
import { registerName } from '../registry';

export interface ObjectTemplateOptions {
  /** Names of members that are taken over without filling. */
  excludeProperties?: readonly string[] | Record<string, unknown>;
}

/** A record whose texts like "{name}" are filled from data. */
export class ObjectTemplate {
  private readonly excluded: ReadonlySet<string>;

  constructor(
    private readonly template: unknown,
    { excludeProperties = [] }: ObjectTemplateOptions = {},
  ) {
    this.excluded = new Set(isArray(excludeProperties) ? excludeProperties : Object.keys(excludeProperties));
  }

  static create(template: unknown, options?: ObjectTemplateOptions): ObjectTemplate {
    return template instanceof ObjectTemplate ? template : new ObjectTemplate(template, options);
  }

  apply(data: Record<string, unknown>): any {
    return this.fill(this.template, data);
  }

  private fill(value: unknown, data: Record<string, unknown>): unknown {
    if (typeof value === 'string') {
      // A text that is one slot takes the value as it is, whatever its type.
      const whole = value.match(/^\{([\p{ID_Continue}.-]+)\}$/u)?.[1];
      return whole === undefined
        ? value.replace(/\{([\p{ID_Continue}.-]+)\}/gu, (_match, name: string) =>
            String(read(data, name) ?? ''),
          )
        : read(data, whole);
    }
    if (isArray(value)) {
      return value.map((each) => this.fill(each, data));
    }
    if (!isPlainObject(value)) {
      return value;
    }
    const filled: Record<string, unknown> = {};
    for (const name of Object.keys(value)) {
      filled[name] = this.excluded.has(name) ? value[name] : this.fill(value[name], data);
    }
    return filled;
  }
}

const read = (data: any, path: string) => path.split('.').reduce((value, name) => value?.[name], data);

registerName('Dova.util.ObjectTemplate', ObjectTemplate);
