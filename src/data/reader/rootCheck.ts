import { isObject } from '../../core/lang';
import type { Field } from '../field/Field';

/** Warns of rows in a list somewhere within an answer, which by itself would be one record without values. */
export function checkRoot(root: any, fields: readonly Field[]): void {
  if (!isObject(root) || fields.some(({ name, mapping }) => name in root || mapping != null)) {
    return;
  }
  const name = Object.keys(root).find((key) => isObject(root[key]?.[0]));
  if (name) {
    console.warn(
      `An answer has its records in "${name}": the proxy's reader needs { rootProperty: '${name}' }`,
    );
  }
}
