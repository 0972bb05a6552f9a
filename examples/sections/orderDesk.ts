import type { Section } from '../section';

export const group: Section['group'] = 'Screens';
export const order = 1;
export const title = 'Order desk';
export const summary =
  'A whole application: orders in groups with their sums, changed in their cells or in a form, and saved to a moody server.';
export { default as source } from '../desk/desk?raw';

export function render(host: HTMLElement) {
  const address = '/examples/desk/index.html';
  host.innerHTML = `<iframe class="page-frame" src="${address}" title="Order desk"></iframe>
    <p><a href="${address}">Open it in a window of its own</a></p>`;
}
