// Loads the built script and style sheet as a page does, and uses them.
import { chromium } from 'playwright';
import { preview } from 'vite';
import { ensureChromium } from './chromium.js';

const server = await preview({
  configFile: false,
  preview: { port: 0 },
  logLevel: 'error',
  build: { outDir: 'dist' },
});
const browser = await chromium.launch({ executablePath: ensureChromium() });
const page = await browser.newPage();
const problems = [];
page.on('pageerror', (error) => problems.push(String(error)));
page.on('requestfailed', (request) => problems.push(`Missing: ${request.url()}`));
page.on('response', (response) => {
  if (response.status() >= 400 && !response.url().endsWith('favicon.ico')) {
    problems.push(`${response.status()}: ${response.url()}`);
  }
});

await page.route('**/page.html', (route) =>
  route.fulfill({
    contentType: 'text/html',
    body: '<!doctype html><link rel="stylesheet" href="/dova.css"><script src="/dova.js"></script><body></body>',
  }),
);
await page.goto(new URL('/page.html', server.resolvedUrls.local[0]).href);
const result = await page.evaluate(() => {
  const { Dova } = window;
  Dova.define('My.Greeter', {
    config: { name: 'you' },
    greet: function () {
      return `Hello ${this.getName()}`;
    },
  });
  return Dova.create('My.Greeter', { name: 'Dova' }).greet();
});
if (result !== 'Hello Dova') {
  problems.push(`Unexpected result: ${result}`);
}
await browser.close();
await server.close();
for (const problem of problems) {
  console.error(problem);
}
console.log(problems.length ? 'The build does not work in a page' : 'The build works in a page');
process.exit(problems.length ? 1 : 0);
