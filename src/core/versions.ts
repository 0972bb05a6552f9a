import { Dova, extendRoot } from './namespace';
import { Version } from './Version';

export const frameworkVersion = '0.1.0';

/** Package and browser names with their versions. */
export const versions: Record<string, Version> = Object.create(null);
const levels: Record<string, Version> = Object.create(null);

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

export function getCompatVersion(name = 'core'): Version {
  return levels[name] ?? versions[name] ?? Version.from(frameworkVersion);
}

/** Whether the application asks for a version of the package at or below the given one. */
export function isCompatible(name: string, level: string | number): boolean {
  const asked = levels[name];
  return !!asked && Version.compare(asked, level) <= 0;
}

/** Versions and levels as the application's manifest lists them. */
export function readManifest(manifest: unknown): void {
  const { packages, compatibility } = (typeof manifest === 'object' && manifest ? manifest : {}) as {
    packages?: Record<string, { version: string }>;
    compatibility?: string | Record<string, string>;
  };
  for (const [name, { version }] of Object.entries(packages ?? {})) {
    if (version) {
      setVersion(name, version);
    }
  }
  const asked = typeof compatibility === 'string' ? { core: compatibility } : compatibility;
  for (const [name, version] of Object.entries(asked ?? {})) {
    setCompatVersion(name, version);
  }
  if (!packages?.dova) {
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
