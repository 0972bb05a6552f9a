export type Accessor = (data: any) => any;

const accessors = new Map<string, Accessor>();

/** Reads a value by a path such as "customer.address[0].city"; a member of that whole name comes first. */
export function accessorFor(path: string | number | Accessor): Accessor {
  if (typeof path === 'function') {
    return path;
  }
  const key = String(path);
  if (!/[.[]/.test(key)) {
    return (data) => data?.[key];
  }
  let accessor = accessors.get(key);
  if (!accessor) {
    const steps = key.match(/[^.[\]]+/g) ?? [];
    accessor = (data) =>
      data && Object.hasOwn(data, key) ? data[key] : steps.reduce((value, step) => value?.[step], data);
    accessors.set(key, accessor);
  }
  return accessor;
}
