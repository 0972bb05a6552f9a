import { afterEach } from 'vitest';
import { get } from '../../src';

/** Shows markup in the page until the test ends, and answers the element around it. */
export function show(markup: string): any {
  document.body.innerHTML = `<div id="stage">${markup}</div>`;
  return get('stage');
}

afterEach(() => {
  get('stage')?.destroy();
  document.body.innerHTML = '';
});
