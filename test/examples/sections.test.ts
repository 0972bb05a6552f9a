import { expect, test } from 'vitest';
import type { Section } from '../../examples/section';

const sections = import.meta.glob<Section>('../../examples/sections/*.ts', { eager: true });

test.each(Object.entries(sections))('%s shows and cleans up after itself', (_file, section) => {
  const { title, summary, render } = section;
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
