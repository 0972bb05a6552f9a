/** Its texts are listed by class in `src/core/text/LocaleTexts.ts`. */
export type { Locale as LocalePack } from '../src';
