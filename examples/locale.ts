import type { LocalePack } from '../locale/pack';
import { applyLocale } from '../src';

const packs = import.meta.glob<LocalePack>(['../locale/*.ts', '!**/pack.ts'], {
  eager: true,
  import: 'default',
});
const english = packs['../locale/en.ts'] as LocalePack;

export const languages = Object.values(packs).sort((a, b) => a.name.localeCompare(b.name));

/** The language chosen last, which `theme.js` may have taken from the address. */
export const chosenLanguage = (): LocalePack =>
  packs[`../locale/${window.localStorage.getItem('dova-locale')}.ts`] ?? english;

/** Gives a language to all that the examples make from now on. */
export function speak(language: LocalePack): void {
  window.localStorage.setItem('dova-locale', language.code);
  // What a pack leaves out is English, and not in the language spoken before.
  applyLocale(english);
  applyLocale(language);
}

if (chosenLanguage() !== english) {
  speak(chosenLanguage());
}
