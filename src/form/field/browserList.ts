import { Dova } from '../../core/namespace';
import type { DovaElement } from '../../dom/DovaElement';

/** Chromium has nothing to offer for it: neither addresses nor what has been entered before. */
const unknown = 'one-time-code';

/** Writes a hint for the browser, unless the application has given its own. */
function hint(input: Element, text: string): void {
  if (['off', 'off ', unknown].includes(input.getAttribute('autocomplete') ?? '')) {
    input.setAttribute('autocomplete', text);
  }
}

const toggle = (_event: unknown, input: Element) =>
  hint(input, input.getAttribute('autocomplete') === 'off' ? 'off ' : 'off');
const offerNothing = (_event: unknown, input: Element) => hint(input, unknown);
const turnOff = (_event: unknown, input: Element) => hint(input, 'off');

/**
 * Browsers lay their list of addresses over a picker in spite of "off", and take its keys. Firefox closes it when the hint
 * changes. Chromium asks at each click what there is to offer, and has to find "off" again before anything is entered, or
 * it remembers the entry.
 */
export function keepBrowserListAway(inputEl: DovaElement): void {
  inputEl.on(
    Dova.isGecko
      ? { pointerdown: toggle, keydown: toggle }
      : { pointerdown: offerNothing, pointerup: turnOff, blur: turnOff },
  );
}
