import type { DovaEvent } from './DovaEvent';

/** Keys that edit text or move in it: with Ctrl or held down for that, alone, and only where there are several lines. */
const shortcuts = /^([acvxyz]|Arrow.*|Home|End|Backspace|Delete|Enter|Control|Meta|Shift|Alt)$/i;
const singleKeys = /^(.|ArrowLeft|ArrowRight|Home|End|Backspace|Delete)$/u;
const lineKeys = /^(ArrowUp|ArrowDown|PageUp|PageDown|Enter)$/;

const otherInputs = /^(button|checkbox|color|file|image|radio|range|reset|submit)$/;

/** Whether people can type where an event comes from. */
export const isTyping = ({ target }: DovaEvent): boolean =>
  target?.tagName === 'TEXTAREA' ||
  !!target?.isContentEditable ||
  (target?.tagName === 'INPUT' && !otherInputs.test(target.type));

/** Whether a key means something to the text of the field that it is pressed in. */
export function isTextKey(event: DovaEvent): boolean {
  const { altKey, ctrlKey, metaKey, target } = event;
  const key: string = event.browserEvent.key ?? '';
  return (ctrlKey || metaKey) && !altKey
    ? shortcuts.test(key)
    : singleKeys.test(key) || (target.tagName !== 'INPUT' && lineKeys.test(key));
}
