import type { Section } from '../section';

export const group: Section['group'] = 'Screens';
export const order = 2;
export const title = 'Your first application';
export const summary =
  'A list that comes over HTTP, a detail with an address of its own, and a width that outlives the visit.';
export { default as source } from '../first/app?raw';

export function render(host: HTMLElement) {
  const address = '/examples/first/index.html';
  host.innerHTML = `<iframe class="page-frame" src="${address}" title="Customers"></iframe>
    <p><a href="${address}">Open it in a window of its own</a></p>`;
}
