// Writes dist/: the script for a page, the module with its types, and the style sheet.
import { readdirSync, rmSync, writeFileSync } from 'node:fs';
import { ensurePackages } from './install.js';
import { runTool } from './run.js';

ensurePackages();
const { build } = await import('vite');
const { compile } = await import('sass');

const bundle = (entry, formats, fileName, clean) =>
  build({
    configFile: false,
    logLevel: 'warn',
    build: {
      target: 'es2022',
      emptyOutDir: clean,
      sourcemap: true,
      lib: { entry, formats, name: 'Dova', fileName: () => fileName },
    },
  });

await bundle('src/global.ts', ['iife'], 'dova.js', true);
await bundle('src/index.ts', ['es'], 'dova.mjs', false);
rmSync('dist/types', { recursive: true, force: true });
if (!runTool('typescript', ['--project', 'tools/types.json'])) {
  process.exit(1);
}
writeFileSync('dist/dova.css', compile('theme/base/index.scss', { style: 'compressed' }).css);
console.log(
  readdirSync('dist')
    .filter((name) => name.startsWith('dova'))
    .join('  '),
);
