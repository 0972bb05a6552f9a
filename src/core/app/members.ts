/** Records have their fields behind `get` and `set`. */
export const isRecord = (value: any): boolean => !!value?.isModel || !!value?.isEntity;

export const memberOf = (owner: any, member: string): any =>
  isRecord(owner) && member in owner.data ? owner.get(member) : owner?.[member];

export function setMember(owner: any, member: string, value: unknown): void {
  if (isRecord(owner)) {
    owner.set(member, value);
  } else if (owner) {
    owner[member] = value;
  }
}
