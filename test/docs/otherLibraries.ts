import type { Component, Item } from '../../src';

/** A chart, a map or an editor of another library. */
export const drawn = (draw: (element: HTMLElement) => { resize(): void; dispose(): void }) =>
  ({
    wtype: 'component',
    listeners: {
      boxready(component) {
        const drawing = draw(component.el.dom);
        component.on({ resize: () => drawing.resize(), destroy: () => drawing.dispose() });
      },
    },
  }) satisfies Item;

/** Lays a component out anew whenever its first element gets another size. */
export function followSize(component: Component): void {
  const { dom } = component.el;
  const follow = () => component.destroyed || component.updateLayout();
  const sizes = new ResizeObserver(() => requestAnimationFrame(follow));
  const watch = () => dom.firstElementChild && sizes.observe(dom.firstElementChild);
  // It may come later, or make way for another one.
  new MutationObserver(watch).observe(dom, { childList: true });
  watch();
  component.on('destroy', () => sizes.disconnect());
}
