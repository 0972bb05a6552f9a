// Writes dist/: the script for a page, the module with its types, and for each theme a complete style sheet and the
// script that changes defaults.
import { cpSync, existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { ensurePackages } from './install.js';
import { runTool } from './run.js';

ensurePackages();
const { build } = await import('vite');
const { compile } = await import('sass');
const { buildPacks } = await import('./packs.js');

/** A part of a page may bring the script once more, while components of the first one are there. */
const onlyOnce =
  "if (globalThis.Dova?.Component && document.querySelector('.w-border-box')) return globalThis.Dova;";

const bundle = (entry, format, fileName) =>
  build({
    configFile: false,
    logLevel: 'warn',
    // The module leaves it to the application's own tools to say whether this is development.
    define: format === 'es' ? { 'import.meta.env.DEV': 'import.meta.env?.DEV' } : {},
    build: {
      target: 'es2022',
      sourcemap: true,
      emptyOutDir: false,
      lib: { entry, formats: [format], name: 'Dova', fileName: () => fileName },
      rolldownOptions: { output: { intro: fileName === 'dova.js' ? onlyOnce : '' } },
    },
  });

/** Declarations name files in full, since not every module resolution guesses the ending. */
function completeImports(folder) {
  const complete = (file, path) => {
    const target = join(dirname(file), path);
    return existsSync(`${target}.d.ts`) ? `${path}.js` : `${path}/index.js`;
  };
  for (const name of readdirSync(folder, { recursive: true }).filter((entry) => entry.endsWith('.d.ts'))) {
    const file = join(folder, name);
    const text = readFileSync(file, 'utf8').replace(
      /\b(from |import |import\(|declare module )(['"])(\.[^'"]*)\2/g,
      (_, before, quote, path) => before + quote + complete(file, path) + quote,
    );
    writeFileSync(file, text);
  }
}

rmSync('dist', { recursive: true, force: true });
await bundle('src/global.ts', 'iife', 'dova.js');
await bundle('src/index.ts', 'es', 'dova.mjs');
const writeSheet = (source, file) =>
  writeFileSync(`dist/${file}`, compile(source, { style: 'compressed' }).css);
writeSheet('theme/base/index.scss', 'dova.css');
const themes = readdirSync('theme').filter((folder) => existsSync(`theme/${folder}/theme.json`));
for (const folder of themes) {
  const text = readFileSync(`theme/${folder}/theme.json`, 'utf8');
  const { sass, overrides, resources } = JSON.parse(text.replace(/\$\{package\.dir\}/g, `theme/${folder}`));
  writeSheet(sass.src, `dova-${folder}.css`);
  await bundle(overrides, 'iife', `dova-${folder}.js`);
  if (resources) {
    cpSync(resources.path, 'dist/resources', { recursive: true });
  }
}
// Says to TypeScript that sheets and scripts of themes can be imported, and give nothing.
writeFileSync('dist/theme.d.ts', 'export {};\n');
const packCount = await buildPacks('dist');
if (!runTool('typescript', ['--project', 'tools/types.json'])) {
  process.exit(1);
}
completeImports('dist/types');
console.log(
  `Built dist/: dova.js, dova.mjs with its types, dova.css, the themes ${themes.join(' and ')}, and ${packCount} language packs`,
);
