import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { runnerImport } from 'vite';

/** Pages that declare no character set must read the scripts, too. */
const toAscii = (text) =>
  text.replace(/[^\n -~]/g, (character) => `\\u${character.charCodeAt().toString(16).padStart(4, '0')}`);

/** The files of a language pack: two scripts for pages, one of them to read, and a module that also gives the data. */
export async function filesOfPack(code) {
  const { module } = await runnerImport(`./locale/${code}.ts`, { configFile: false, logLevel: 'error' });
  const write = (space) => toAscii(JSON.stringify(module.default, null, space));
  return {
    [`locale-${code}.js`]: `Dova.applyLocale(${write()});\n`,
    [`locale-${code}-debug.js`]: `Dova.applyLocale(${write(2)});\n`,
    [`locale/${code}.js`]: `import { applyLocale } from '../dova.mjs';
const locale = ${write()};
applyLocale(locale);
export default locale;
`,
  };
}

/** Writes all language packs, and tells how many there are. */
export async function buildPacks(folder) {
  mkdirSync(`${folder}/locale`, { recursive: true });
  const sources = readdirSync('locale').filter((file) => file !== 'pack.ts');
  for (const source of sources) {
    for (const [file, text] of Object.entries(await filesOfPack(source.replace('.ts', '')))) {
      writeFileSync(`${folder}/${file}`, text);
    }
  }
  const types =
    "import type { Locale } from '../types/index.js';\ndeclare const locale: Locale;\nexport default locale;\n";
  writeFileSync(`${folder}/locale/pack.d.ts`, types);
  return sources.length;
}
