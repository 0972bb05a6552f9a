import { Dova } from '../core/namespace';
import type { DovaEvent } from './DovaEvent';

/** Keys that edit text or move in it: with Ctrl or held down for that, alone, and only where there are several lines. */
const shortcuts = /^([acvxyz]|Arrow.*|Home|End|Backspace|Delete|Control|Meta|Shift|Alt)$/i;
const singleKeys = /^(.|ArrowLeft|ArrowRight|Home|End|Backspace|Delete)$/u;
const plainKeys = /^[a-z\d]$/i;
const lineKeys = /^(ArrowUp|ArrowDown|PageUp|PageDown|Enter)$/;

interface Modifiers {
  button?: number;
  ctrlKey: boolean;
  metaKey: boolean;
}

const otherInputs = /^(button|checkbox|color|file|image|radio|range|reset|submit)$/;

/** What has the focus within a web component, which keeps its parts to itself; any other element is that itself. */
export function innermost(node: any): any {
  const inner = node?.shadowRoot?.activeElement;
  return inner ? innermost(inner) : node;
}

/** Whether people can type where an event comes from. */
export function isTyping(event: { target?: any }): boolean {
  const target = innermost(event.target);
  return (
    target?.tagName === 'TEXTAREA' ||
    !!target?.isContentEditable ||
    (target?.tagName === 'INPUT' && !otherInputs.test(target.type))
  );
}

/** Whether a key means something to the text of the field that it is pressed in. */
export function isTextKey(event: DovaEvent): boolean {
  const { altKey, ctrlKey, metaKey, target } = event;
  const key: string = event.browserEvent.key ?? '';
  if (altKey !== (ctrlKey || metaKey)) {
    // Macs write signs with Alt, though no plain letters. Both together are AltGr, which writes.
    return altKey ? singleKeys.test(key) && !plainKeys.test(key) : shortcuts.test(key);
  }
  return singleKeys.test(key) || (innermost(target).tagName !== 'INPUT' && lineKeys.test(key));
}

/**
 * Whether Ctrl is held to choose, or for a command. Command has its place on a Mac, where Ctrl makes a click that of the
 * right button.
 */
export function holdsControl({ button, ctrlKey, metaKey }: Modifiers): boolean {
  return Dova.isMac ? metaKey || (ctrlKey && !button) : ctrlKey;
}

/** Whether a key may run something around the text, for which that has to count. Alt with an arrow opens lists. */
export function isCommandKey(event: DovaEvent): boolean {
  const { altKey, ctrlKey, metaKey } = event;
  const key: string = event.browserEvent.key ?? '';
  const isCombination = altKey !== (ctrlKey || metaKey);
  return !isTextKey(event) && (isCombination ? /^(?!Alt|Arrow)/ : /^(Enter|Escape|F\d+)$/).test(key);
}
