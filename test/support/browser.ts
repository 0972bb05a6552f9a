import { server } from 'vitest/browser';

/** For tests of what only Chromium has or lets them do: `test.runIf(inChromium)(…)`. */
export const inChromium = server.browser === 'chromium';
export const inWebKit = server.browser === 'webkit';

/** The fingers of a test are a mouse in WebKit. */
export const hasFingers = !inWebKit;
