// Loads the built files as pages do, the script with its style sheet and the module, and uses them.
import { chromium } from 'playwright';
import { preview } from 'vite';
import { ensureChromium } from './chromium.js';

const pages = {
  script: '<link rel="stylesheet" href="/dova.css"><script src="/dova.js"></script>',
  module: '<script type="module">import { Dova } from "/dova.mjs"; window.Dova = Dova;</script>',
};

/** Runs in the page: what it answers is wrong. */
function misbehaviour(styled) {
  const { Dova } = window;
  Dova.define('My.Greeter', {
    config: { name: 'you' },
    greet: function () {
      return `Hello ${this.getName()}`;
    },
  });
  const greeting = Dova.create('My.Greeter', { name: 'Dova' }).greet();
  if (greeting !== 'Hello Dova') {
    return `A class of the page answers "${greeting}"`;
  }
  document.body.className = 'w-hidden-display';
  const { display } = getComputedStyle(document.body);
  return styled && display !== 'none' ? 'The style sheet has no effect' : '';
}

const server = await preview({ configFile: false, preview: { port: 0 }, logLevel: 'error' });
const browser = await chromium.launch({ executablePath: ensureChromium() });
const problems = [];
for (const [kind, head] of Object.entries(pages)) {
  const page = await browser.newPage();
  const report = (text) => problems.push(`${kind}: ${text}`);
  page.on('pageerror', (error) => report(error));
  page.on('console', (message) => message.type() === 'error' && report(message.text()));
  page.on('requestfailed', (request) => report(`no answer for ${request.url()}`));
  await page.route('**/page.html', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<!doctype html><link rel="icon" href="data:,">${head}<body></body>`,
    }),
  );
  await page.goto(new URL('/page.html', server.resolvedUrls.local[0]).href);
  const problem = await page.evaluate(misbehaviour, kind === 'script').catch(String);
  if (problem) {
    report(problem);
  }
}
await browser.close();
await server.close();
console.log(problems.length ? problems.join('\n') : 'The built files work in a page');
process.exit(problems.length ? 1 : 0);
