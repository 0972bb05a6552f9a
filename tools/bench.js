// Runs the measurements below bench/ in a browser. Arguments choose files by a part of their name.
import { readdirSync } from 'node:fs';
import { ensureChromium } from './chromium.js';
import { ensurePackages } from './install.js';

ensurePackages();
const executablePath = ensureChromium();
// Without the checks that development adds.
process.env.NODE_ENV = 'production';
const { createServer } = await import('vite');
const { chromium } = await import('playwright');
const { frameworkInOneFile } = await import('./framework.js');

const wanted = process.argv.slice(2);
const files = readdirSync('bench', { recursive: true })
  .map((file) => file.replaceAll('\\', '/'))
  .filter(
    (file) => file.endsWith('.bench.ts') && (!wanted.length || wanted.some((part) => file.includes(part))),
  );

const server = await createServer({
  configFile: false,
  logLevel: 'error',
  plugins: [frameworkInOneFile()],
  server: { port: 0, hmr: false },
});
await server.listen();
const browser = await chromium.launch({
  executablePath,
  args: ['--js-flags=--expose-gc', '--enable-precise-memory-info'],
  ignoreDefaultArgs: ['--hide-scrollbars'],
});
const openPage = async () => {
  const page = await browser.newPage({ viewport: { width: 1200, height: 800 } });
  page.on('console', (message) => message.type() !== 'debug' && console.log(message.text()));
  page.on('pageerror', (error) => {
    console.error(error);
    process.exitCode = 1;
  });
  await page.goto(`${server.resolvedUrls.local[0]}bench/index.html`);
  return page;
};

/** Times an action that a file exports, in a page where nothing has run before: compiling counts. */
async function timeFirst(path, name, way) {
  const page = await openPage();
  const run = async ([path, name, way]) => (await import(path)).firstActions[name][way]();
  const time = await page.evaluate(run, [path, name, way]);
  await page.close();
  return time;
}

for (const file of files) {
  console.log(`\n${file}`);
  const path = `/bench/${file}`;
  const page = await openPage();
  const actions = await page.evaluate(async (path) => {
    const { firstActions = {} } = await import(path);
    return Object.entries(firstActions).map(([name, { aim }]) => ({ name, aim }));
  }, path);
  for (const { name, aim } of actions) {
    const times = { ours: [], reference: [] };
    for (let round = 0; round < 7; round++) {
      for (const way of ['ours', 'reference']) {
        times[way].push(await timeFirst(path, name, way));
      }
    }
    const report = async (args) => (await import('/bench/compare.ts')).report(...args);
    await page.evaluate(report, [name, times, aim]);
  }
  await page.close();
}
await browser.close();
await server.close();
