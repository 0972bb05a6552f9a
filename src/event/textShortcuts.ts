import type { DovaEvent } from './Event';

const keys = /^([acvxyz]|Arrow.*|Home|End|Backspace|Delete)$/i;

/** Whether a key with Ctrl edits a text or moves in it. Any other is the application's, such as one that saves. */
export const isTextShortcut = (event: DovaEvent): boolean => keys.test(event.browserEvent.key);
