import { expect } from 'vitest';
import { userEvent } from 'vitest/browser';

/**
 * Where the focus is: "b place" for a cell, "button in b place" for something inside it, the title of a header, or the
 * text of what lies outside the grid.
 */
export function focusIn({ view }: any): string {
  const active = document.activeElement as HTMLElement;
  const cell = view.el.contains(active) ? active.closest<HTMLElement>(view.cellSelector) : null;
  if (!cell) {
    const title = active.querySelector('.w-column-header-text-inner') ?? active;
    return active === view.el.dom ? 'view' : (title.textContent as string);
  }
  const place = `${view.getRecord(cell).id} ${view.getHeaderByCell(cell).itemId}`;
  return active === cell ? place : `${active.tagName.toLowerCase()} in ${place}`;
}

/** Presses keys, and tells where the focus has to be after each step. */
export async function press(grid: any, steps: readonly (readonly [keys: string, focus: string])[]) {
  for (const [keys, expected] of steps) {
    await userEvent.keyboard(keys);
    expect(focusIn(grid), keys).toBe(expected);
  }
}
