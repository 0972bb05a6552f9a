import { canRun, findProgram, installPackages } from './programs.js';

const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome'];
const mac = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';

/** The Chromium to test with: the one named by DOVA_CHROMIUM, else the first on the path. */
function findChromium() {
  const { DOVA_CHROMIUM: named } = process.env;
  return named ? [named].find(canRun) : (findProgram(...names) ?? [mac].find(canRun));
}

/** Finds a Chromium, or installs one. Without any there is nothing to go on with. */
export function ensureChromium() {
  const { DOVA_CHROMIUM: named } = process.env;
  if (!named && !findChromium()) {
    installPackages('Chromium', 'chromium');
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
