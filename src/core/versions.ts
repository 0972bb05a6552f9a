import { Dova, extendRoot } from './namespace';
import { Version } from './Version';

export const frameworkVersion = '0.1.0';

/** What of the manifest tells of versions. */
interface Manifest {
  packages?: Record<string, { version?: string }>;
  /** One level for the framework, or levels by package. */
  compatibility?: string | Record<string, string>;
}

/** Package and browser names with their versions. */
export const versions: Record<string, Version> = Object.create(null);
const levels: Record<string, Version> = Object.create(null);

/** Names of the framework's own packages: a level asked for "core" holds for them all. */
const ownPackages = ['core', 'dova', 'dovakit'];

export function setVersion(name: string, version: string | number | Version): void {
  versions[name] = Version.from(version);
}

export function getVersion(name = 'core'): Version | undefined {
  return versions[name];
}

/** Records the older version of a package that the application was written for. */
export function setCompatVersion(name: string, version: string | number | Version): void {
  levels[name] = Version.from(version);
}

const askedLevel = (name: string): Version | undefined =>
  levels[name] ?? (ownPackages.includes(name) ? levels.core : undefined);

/** The version whose ways the application asks for: the package's own unless an older one is recorded. */
export function getCompatVersion(name = 'core'): Version {
  return askedLevel(name) ?? versions[name] ?? Version.from(frameworkVersion);
}

/** Whether the application asks for a version of the package at or below the given one. */
export function isCompatible(name: string, level: string | number): boolean {
  const asked = askedLevel(name);
  return !!asked && Version.compare(asked, level) <= 0;
}

/** Records versions and levels as the application's manifest lists them. */
export function readManifest(manifest?: Manifest | string | null): void {
  const { packages = {}, compatibility = {} } = typeof manifest === 'string' ? {} : (manifest ?? {});
  for (const [name, { version }] of Object.entries(packages)) {
    if (version) {
      setVersion(name, version);
    }
  }
  const asked = typeof compatibility === 'string' ? { core: compatibility } : compatibility;
  for (const [name, version] of Object.entries(asked)) {
    setCompatVersion(name, version);
  }
  if (!packages.dova) {
    setVersion('dova', frameworkVersion);
    setVersion('core', frameworkVersion);
  }
}

const members = { versions, setVersion, getVersion, setCompatVersion, getCompatVersion };
extendRoot(members);
type Members = typeof members;
declare module './namespace' {
  interface DovaRoot extends Members {}
}
readManifest(Dova.manifest);
