import english from '../locale/en';
import type { LocalePack } from '../locale/pack';
import { applyLocale } from '../src';

const packs = import.meta.glob<LocalePack>(['../locale/*.ts', '!**/pack.ts'], { import: 'default' });

/** All languages, by name. */
export async function loadLanguages(): Promise<LocalePack[]> {
  const languages = await Promise.all(Object.values(packs).map((load) => load()));
  return languages.sort((a, b) => a.name.localeCompare(b.name));
}

/** The code of the language chosen last, which `theme.js` may have taken from the address. */
export const chosenLanguage = (): string => window.localStorage.getItem('dova-locale') ?? english.code;

/** Gives a language to all that the examples make from now on. */
export function speak(language: LocalePack): void {
  window.localStorage.setItem('dova-locale', language.code);
  // What a pack leaves out is English, and not in the language spoken before.
  applyLocale(english);
  applyLocale(language);
}
