import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';

const installed = 'node_modules/.package-lock.json';

/** Installs the npm packages when they are missing or older than the lock file. */
export function ensurePackages() {
  const time = (file) => (existsSync(file) ? statSync(file).mtimeMs : 0);
  if (time(installed) && time(installed) >= time('package-lock.json')) {
    return;
  }
  console.log('Installing packages …');
  const { status } = spawnSync('npm', ['ci', '--no-fund', '--no-audit', '--loglevel=error'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    env: { ...process.env, PLAYWRIGHT_SKIP_BROWSER_DOWNLOAD: '1' },
  });
  if (status !== 0) {
    process.exit(1);
  }
}
