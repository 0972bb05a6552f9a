import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome'];
const mac = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';

function canRun(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** The Chromium to test with: the one named by DOVA_CHROMIUM, else the first on the path. */
function findChromium() {
  const { DOVA_CHROMIUM: named, PATH = '' } = process.env;
  const onPath = PATH.split(delimiter).flatMap((folder) => names.map((name) => join(folder, name)));
  return (named ? [named] : [...onPath, mac]).find(canRun);
}

/** Installs Debian's package where that is possible without asking. */
function installChromium() {
  if (process.getuid?.() !== 0 || spawnSync('apt-get', ['--version']).status !== 0) {
    return;
  }
  console.log('Installing Chromium …');
  const options = {
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    stdio: ['ignore', 'ignore', 'inherit'],
  };
  spawnSync('apt-get', ['update', '-qq'], options);
  spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'], options);
}

/** Finds a Chromium, or installs one. Without any there is nothing to go on with. */
export function ensureChromium() {
  const { DOVA_CHROMIUM: named } = process.env;
  if (!named && !findChromium()) {
    installChromium();
  }
  const found = findChromium();
  if (!found) {
    console.error(
      `The tests run in a browser, and none was found${named ? ` at ${named}` : ''}. Install Chromium or Chrome, or set DOVA_CHROMIUM to the path of one.`,
    );
    process.exit(1);
  }
  return found;
}
