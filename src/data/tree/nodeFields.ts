import type { Field, FieldOptions } from '../field/Field';
import { type FieldTypes, typeOf } from '../field/Types';
import type { ModelClass } from '../model/Model';

/** Ids of parents are read as all ids are, but the root's may be a text beside numbers, and removed nodes have none. */
function convertParentId(this: Field, value: unknown): unknown {
  const id = value == null ? null : typeOf(this.type).convert?.call(this, value);
  return Number.isNaN(id) ? value : id;
}

/** The fields of tree nodes. All but `parentId` and `leaf` are the tree's own business and never sent anywhere. */
function makeNodeFields(idType: keyof FieldTypes, idAllowsNull: boolean): FieldOptions[] {
  const own = (name: string, type: keyof FieldTypes, defaultValue: unknown) => ({
    name,
    type,
    defaultValue,
    persist: false,
    convert: null,
  });
  return [
    {
      name: 'parentId',
      type: idType,
      defaultValue: null,
      allowNull: idAllowsNull,
      convert: typeOf(idType).convert ? convertParentId : null,
    },
    own('index', 'int', -1),
    own('depth', 'int', 0),
    own('expanded', 'bool', false),
    own('expandable', 'bool', true),
    own('checked', 'auto', null),
    { name: 'leaf', type: 'bool', defaultValue: false },
    own('cls', 'string', ''),
    own('iconCls', 'string', ''),
    own('icon', 'string', ''),
    own('glyph', 'string', ''),
    own('root', 'boolean', false),
    own('isLast', 'boolean', false),
    own('isFirst', 'boolean', false),
    own('allowDrop', 'boolean', true),
    own('allowDrag', 'boolean', true),
    own('loaded', 'boolean', false),
    own('loading', 'boolean', false),
    own('href', 'string', ''),
    own('hrefTarget', 'string', ''),
    own('qtip', 'string', ''),
    own('qtitle', 'string', ''),
    own('qshowDelay', 'int', 0),
    own('children', 'auto', null),
    { name: 'visible', type: 'boolean', defaultValue: true, persist: false },
    { name: 'text', type: 'string', persist: false },
  ];
}

/** What a model lacks to be one of nodes. Of its own fields it says itself what they are, but for a missing default. */
export function findMissingFields(model: ModelClass): FieldOptions[] {
  const idField = model.getField(model.prototype.idProperty);
  const fields = makeNodeFields(
    (idField?.type ?? 'auto') as keyof FieldTypes,
    idField?.getAllowNull() ?? true,
  );
  return fields.flatMap((field) => {
    const { defaultValue } = field;
    const own = model.getField(field.name);
    if (!own) {
      return [field];
    }
    return defaultValue === undefined || own.defaultValue !== undefined
      ? []
      : [{ ...own.config, defaultValue }];
  });
}
