// Packs what `npm run build` has written, installs the package in a folder of its own, and uses it as applications
// do: the script with its style sheet, with a theme and a language, the module by its name, and the types.
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, realpathSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { createServer } from 'vite';
import { ensureChromium } from './chromium.js';
import { runTool } from './run.js';

const folder = realpathSync(mkdtempSync(join(tmpdir(), 'dova-package-')));
process.on('exit', () => rmSync(folder, { recursive: true, force: true }));

const run = (command, args, cwd) =>
  spawnSync(command, args, { cwd, encoding: 'utf8', shell: process.platform === 'win32' });
const packed = run('npm', ['pack', '--json', '--ignore-scripts', '--pack-destination', folder]);
const [{ filename }] = Object.values(JSON.parse(packed.stdout));
run('tar', ['-xf', filename], folder);
mkdirSync(join(folder, 'node_modules'));
renameSync(join(folder, 'package'), join(folder, 'node_modules/dova'));

const files = {
  'script.html': `
    <link rel="stylesheet" href="/node_modules/dova/dist/dova.css">
    <script src="/node_modules/dova/dist/dova.js"></script>
    <script src="/node_modules/dova/dist/locale-de.js"></script>
    <body><script>var first = Dova.create('Dova.Component', { renderTo: document.body });</script>
    <script src="/node_modules/dova/dist/dova.js"></script>`,
  'theme.html': `
    <link rel="stylesheet" href="/node_modules/dova/dist/dova-osprey.css">
    <script src="/node_modules/dova/dist/dova.js"></script>
    <script src="/node_modules/dova/dist/dova-osprey.js"></script>
    <script src="/node_modules/dova/dist/locale-de-debug.js"></script>`,
  'module.html': '<script type="module" src="/module.js"></script>',
  'module.js': `
    import { Dova } from 'dova';
    import 'dova/dova-osprey.css';
    import 'dova/dova-osprey.js';
    import 'dova/locale/de';
    window.Dova = Dova;`,
  'bundles.html': '<script type="module" src="/bundles.js"></script>',
  'bundles.js': `
    import * as one from '/node_modules/dova/dist/dova.mjs';
    import * as other from '/node_modules/dova/dist/dova.mjs?other';
    import 'dova/dova.css';
    window.heard = [];
    for (const [name, { Button, ComboBox, ComponentQuery, Store }] of Object.entries({ one, other })) {
      const hear = (what) => ({ text: name + what, handler: () => heard.push(name + what) });
      new Store({ storeId: name });
      new ComboBox({ renderTo: document.body, store: name, pageSize: 5 });
      const [list] = ComponentQuery.query('combobox');
      list.expand();
      list.collapse();
      new Button({ renderTo: document.body, ...hear(' saves') });
      new Button({ renderTo: document.body, ...hear(' opens'), menu: [hear(' deletes')] });
    }`,
  'types.ts': `
    import 'dova/dova.css';
    import german from 'dova/locale/de';
    import { AjaxProxy, applyLocale, Component, Container, type DataRequest, define, widget } from 'dova';
    applyLocale({ ...german, code: 'de_CH', texts: { 'tab.Tab': { closeText: 'Weg' } } });
    // @ts-expect-error
    applyLocale({ ...german, texts: { 'tab.Tab': { clsoeText: 'Weg' } } });
    class Greeting extends Component {
      static { define(this, 'My.Greeting', { wtype: 'greeting' }); }
      greet(): string { return 'Hello'; }
    }
    export class RestProxy extends AjaxProxy {
      override buildUrl(request: DataRequest): string { return super.buildUrl(request) + '/1'; }
    }
    declare module 'dova' {
      interface Widgets { greeting: { type: Greeting; options: { html: string } } }
    }
    export const text: string = widget('greeting', { html: 'Dova' }).greet();
    export const box: Container = widget('container', { items: [{ wtype: 'greeting', html: 'Dova' }] });
    // @ts-expect-error
    widget('greting');
    export const dress = async () => {
      await import('dova/dova-marlin.css');
      await import('dova/dova-marlin.js');
    };`,
  'tsconfig.json': JSON.stringify({
    compilerOptions: {
      target: 'ES2022',
      module: 'NodeNext',
      lib: ['ES2024', 'DOM', 'DOM.Iterable'],
      strict: true,
      exactOptionalPropertyTypes: true,
      noEmit: true,
      types: [],
    },
    files: ['types.ts'],
  }),
  'package.json': '{ "type": "module" }',
};
for (const [name, text] of Object.entries(files)) {
  writeFileSync(join(folder, name), name.endsWith('.html') ? `<!doctype html>${text}<body></body>` : text);
}

/** Runs in the page: what it answers is wrong. */
function misbehaviour(splitterSize) {
  const { Dova, first } = window;
  if (first && Dova.getCmp(first.id) !== first) {
    return 'A part of the page that brings the script once more hides what is there';
  }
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
  const { size } = Dova.create('Dova.resizer.Splitter');
  if (size !== splitterSize) {
    return `A splitter has ${size} pixels`;
  }
  const month = Dova.Date.format(new Date(2024, 2, 1), 'F');
  if (month !== 'März') {
    return `The German pack writes "${month}"`;
  }
  const warnings = [];
  console.warn = (text) => warnings.push(text);
  const proxy = Object.assign(Dova.create('Dova.data.proxy.Ajax'), {
    doRequest(operation) {
      this.processResponse(true, operation, null, { responseText: '{ "success": true }' });
    },
  });
  const store = Dova.create('Dova.data.Store', { fields: ['name'], proxy });
  const [row] = store.add({});
  for (const name of ['Hotel Adler', 'Hotel Post']) {
    row.set('name', name);
    store.sync();
  }
  if (!warnings.join().includes('its answers bring no "id"')) {
    return 'Nobody hears that the server will not find what is changed';
  }
  document.body.className = 'w-hidden-display';
  return getComputedStyle(document.body).display === 'none' ? '' : 'The style sheet has no effect';
}

const problems = [];
if (!runTool('typescript', ['--project', folder])) {
  problems.push('types: see above');
}
try {
  createRequire(join(folder, 'package.json')).resolve('dova');
} catch (error) {
  problems.push(`require: ${error.message}`);
}
const server = await createServer({
  configFile: false,
  root: folder,
  logLevel: 'error',
  server: { port: 0, hmr: false },
  optimizeDeps: { noDiscovery: true },
});
await server.listen();
const browser = await chromium.launch({ executablePath: ensureChromium() });
const open = async (name) => {
  const page = await browser.newPage();
  const report = (text) => problems.push(`${name}: ${text}`);
  page.on('pageerror', (error) => report(error));
  page.on('console', (message) => message.type() === 'error' && report(message.text()));
  page.on('requestfailed', (request) => report(`no answer for ${request.url()}`));
  await page.route('**/favicon.ico', (route) => route.fulfill({ body: '' }));
  await page.goto(new URL(`/${name}.html`, server.resolvedUrls.local[0]).href);
  return { page, report };
};
for (const [name, splitterSize] of Object.entries({ script: 5, theme: 10, module: 10 })) {
  const { page, report } = await open(name);
  const problem = await page.evaluate(misbehaviour, splitterSize).catch(String);
  if (problem) {
    report(problem);
  }
}
// Bundles may each bring a Dova of their own into a page.
const { page, report } = await open('bundles');
const texts = ['one saves', 'one opens', 'one deletes', 'other saves', 'other opens', 'other deletes'];
for (const text of texts) {
  await page.getByText(text).click().catch(report);
}
const heard = await page.evaluate(() => window.heard.join()).catch(String);
if (heard !== texts.join()) {
  report(`one click each is heard as ${heard}`);
}
await browser.close();
await server.close();
console.log(
  problems.length ? problems.join('\n') : 'The package works: script, theme, module, styles and types',
);
process.exit(problems.length ? 1 : 0);
