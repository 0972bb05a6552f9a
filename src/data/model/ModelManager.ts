import { utility } from '../../core/registry';
import type { ModelClass, Values } from './Model';
import { Schema } from './Schema';

/** Older names for what the schema and the models do. */
export const ModelManager = utility(
  'Dova.data.ModelManager',
  {
    create(data: Values, model?: string | ModelClass, id?: unknown): any {
      const entity = Schema.lookupEntity(model ?? data.name);
      return entity?.createWithId(id, data);
    },

    each(fn: (model: ModelClass) => unknown, scope?: any): void {
      Schema.instance.eachEntity(fn, scope);
    },

    get: (name: string | ModelClass): ModelClass | undefined => Schema.lookupEntity(name),
    getModel: (name: string | ModelClass): ModelClass | undefined => Schema.lookupEntity(name),
    getCount: (): number => Schema.instance.entityCount,
    isRegistered: (name: string): boolean => !!Schema.lookupEntity(name),
  },
  'Dova.ModelMgr',
);
