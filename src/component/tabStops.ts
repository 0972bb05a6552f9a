import { fly } from '../dom/lookups';

/** Gives back the tab stops that a save has answered, and no others: other covers may hold those around them. */
export function restoreTabStops(stops: readonly Node[] = []): void {
  for (const node of stops) {
    fly(node, '_tabStops')?.restoreTabbableState(false, true);
  }
}
