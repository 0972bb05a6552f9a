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

const wanted = process.argv.slice(2);
const files = readdirSync('bench', { recursive: true })
  .map((file) => file.replaceAll('\\', '/'))
  .filter(
    (file) => file.endsWith('.bench.ts') && (!wanted.length || wanted.some((part) => file.includes(part))),
  );

const server = await createServer({ configFile: false, logLevel: 'error', server: { port: 0, hmr: false } });
await server.listen();
const browser = await chromium.launch({
  executablePath,
  args: ['--js-flags=--expose-gc', '--enable-precise-memory-info'],
  ignoreDefaultArgs: ['--hide-scrollbars'],
});
for (const file of files) {
  const page = await browser.newPage({ viewport: { width: 1200, height: 800 } });
  page.on('console', (message) => message.type() !== 'debug' && console.log(message.text()));
  page.on('pageerror', (error) => {
    console.error(error);
    process.exitCode = 1;
  });
  await page.goto(`${server.resolvedUrls.local[0]}bench/index.html`);
  console.log(`\n${file}`);
  await page.evaluate((path) => import(path), `/bench/${file}`);
  await page.close();
}
await browser.close();
await server.close();
