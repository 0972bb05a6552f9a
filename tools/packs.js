import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { runnerImport } from 'vite';

/** Pages that declare no character set must read the scripts, too. */
const toAscii = (text) =>
  text.replace(/[^\n -~]/g, (character) => `\\u${character.charCodeAt().toString(16).padStart(4, '0')}`);

/** The files of a language pack: two scripts for pages, one of them to read, and a module that imports the built one. */
export async function filesOfPack(code) {
  const { module } = await runnerImport(`./locale/${code}.ts`, { configFile: false, logLevel: 'error' });
  const call = (space) => toAscii(`applyLocale(${JSON.stringify(module.default, null, space)});\n`);
  return {
    [`locale-${code}.js`]: `Dova.${call()}`,
    [`locale-${code}-debug.js`]: `Dova.${call(2)}`,
    [`locale/${code}.js`]: `import { applyLocale } from '../dova.mjs';\n${call()}`,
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
  // Types for all the modules: they export nothing.
  writeFileSync(`${folder}/locale/pack.d.ts`, 'export {};\n');
  return sources.length;
}
