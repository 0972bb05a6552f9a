import { registerName } from './registry';

/** A version such as "7.1.0.42", compared number by number. */
export class Version {
  readonly version: string;
  readonly parts: readonly number[];

  constructor(version: string | number | Version) {
    this.version = String(version);
    // What follows the numbers, as in "7.1-beta2", doesn't count.
    this.parts = (this.version.match(/\d+(?:[._]\d+)*/)?.[0] ?? '').split(/[._]/).map(Number);
  }

  static from(version: string | number | Version): Version {
    return version instanceof Version ? version : new Version(version);
  }

  /** -1, 0 or 1 as `a` is before, the same as, or after `b`. Missing numbers count as 0. */
  static compare(a: string | number | Version, b: string | number | Version): number {
    const left = Version.from(a).parts;
    const right = Version.from(b).parts;
    for (let i = 0; i < Math.max(left.length, right.length); i++) {
      const difference = (left[i] ?? 0) - (right[i] ?? 0);
      if (difference) {
        return Math.sign(difference);
      }
    }
    return 0;
  }

  getMajor(): number {
    return this.parts[0] ?? 0;
  }

  /** The numbers without dots, as they stand in names of flags. */
  getShortVersion(): string {
    return this.parts.join('');
  }

  isLessThan(other: string | number | Version): boolean {
    return Version.compare(this, other) < 0;
  }

  equals(other: string | number | Version): boolean {
    return Version.compare(this, other) === 0;
  }

  toString(): string {
    return this.version;
  }
}

registerName('Dova.Version', Version);
