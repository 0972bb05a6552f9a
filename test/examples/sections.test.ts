import { expect, test } from 'vitest';
import type { Section } from '../../examples/section';

const sections = import.meta.glob<Section>('../../examples/sections/*.ts');

test.each(Object.entries(sections))('%s shows and cleans up after itself', async (_file, load) => {
  const { title, summary, render } = await load();
  const host = document.body.appendChild(document.createElement('div'));
  const leave = render(host);
  try {
    expect([title, summary].every(Boolean)).toBe(true);
    expect(host.offsetHeight).toBeGreaterThan(0);
  } finally {
    leave?.();
    host.remove();
  }
});
