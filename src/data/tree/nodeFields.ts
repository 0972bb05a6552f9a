import type { Field } from '../field/Field';
import { typeOf } from '../field/Types';

/** Ids of parents are read as all ids are, but the root's may be a text beside numbers, and removed nodes have none. */
function convertParentId(this: Field, value: unknown): unknown {
  const id = value == null ? null : typeOf(this.type).convert?.call(this, value);
  return Number.isNaN(id) ? value : id;
}

/** The fields of tree nodes. All but `parentId` and `leaf` are the tree's own business and never sent anywhere. */
export function makeNodeFields(idType: string, idAllowsNull: boolean): Record<string, unknown>[] {
  const own = (name: string, type: string, defaultValue: unknown) => ({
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
