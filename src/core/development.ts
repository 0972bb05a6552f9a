import { Dova } from './namespace';

/**
 * Whether mistakes are looked for that take time to find. Sources served one by one do so, and the built module in an
 * application's own development server; the built script does when the page's manifest has `debug`.
 */
export const isDevelopment: boolean = !!(import.meta.env?.DEV || Dova.manifest?.debug);
