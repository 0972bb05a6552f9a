import { server } from 'vitest/browser';

/**
 * For tests of what only Chromium has or lets them do: `test.runIf(inChromium)(…)`. Among that are fingers that do more
 * than tap or drag: WebKit has a mouse in their place, and Firefox misses some of their presses.
 */
export const inChromium = server.browser === 'chromium';
export const inWebKit = server.browser === 'webkit';
