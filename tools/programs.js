import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

export function canRun(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** The first of some programs that is on the path. */
export function findProgram(...names) {
  const { PATH = '' } = process.env;
  return PATH.split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name)))
    .find(canRun);
}

/** Installs Debian's packages where that is possible without asking. */
export function installPackages(title, ...packages) {
  if (process.getuid?.() !== 0 || spawnSync('apt-get', ['--version']).status !== 0) {
    return;
  }
  console.log(`Installing ${title} …`);
  const options = {
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    stdio: ['ignore', 'ignore', 'inherit'],
  };
  spawnSync('apt-get', ['update', '-qq'], options);
  spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...packages], options);
}

/** Finds a program, or installs it with all that it needs. Without it there is nothing to go on with. */
export function ensureProgram(name, ...packages) {
  if (!findProgram(name)) {
    installPackages(packages.join(', '), ...packages);
  }
  const found = findProgram(name);
  if (!found) {
    console.error(`The tests need ${name}, which isn't on the path. Debian has it in ${packages[0]}.`);
    process.exit(1);
  }
  return found;
}
