import { isString } from '../../core/lang';
import { registeredNames, registerName } from '../../core/registry';
import type { ModelClass } from './Model';

/** Knows the kinds of records by their names. */
export class Schema {
  /** The one that all models belong to. */
  static readonly instance = new Schema();

  /** The model of a name; a model is answered as it is. */
  static lookupEntity(given: string | ModelClass | null | undefined): ModelClass | undefined {
    return isString(given) ? Schema.instance.getEntity(given) : (given ?? undefined);
  }

  private readonly entities = new Map<string, ModelClass>();

  get entityCount(): number {
    return this.entities.size;
  }

  addEntity(name: string, model: ModelClass): void {
    this.entities.set(name, model);
  }

  getEntity(name: string): ModelClass | undefined {
    const other = registeredNames.get(name);
    return this.entities.get(name) ?? (other?.prototype?.isModel ? other : undefined);
  }

  eachEntity(fn: (model: ModelClass) => unknown, scope?: any): void {
    for (const model of [...this.entities.values()]) {
      fn.call(scope ?? this, model);
    }
  }
}

registerName('Dova.data.schema.Schema', Schema);
