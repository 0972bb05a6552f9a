/** Flags by name, also by the name in lower case; called with a name it answers that flag. */
export type Flags = ((name: string) => boolean) & { [name: string]: boolean };

export function createFlags(): Flags {
  const flags = ((name: string) => flags[name] === true) as Flags;
  return flags;
}

export function enterFlag(flags: Flags, name: string, value: boolean): void {
  flags[name] = value;
  flags[name.toLowerCase()] = value;
}
