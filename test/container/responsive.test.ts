import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Panel, Viewport } from '../../src';

const { innerWidth, innerHeight } = window;
afterEach(() => page.viewport(innerWidth, innerHeight));

test('rules set options when they begin to hold, and leave alone what people change afterwards', async () => {
  const view = new Viewport({
    layout: 'border',
    items: [
      {
        title: 'Lists',
        itemId: 'lists',
        width: 200,
        height: 100,
        collapsible: true,
        animCollapse: false,
        plugins: {
          ptype: 'responsive',
          responsiveConfig: {
            'width < 600': { region: 'north', collapsed: true },
            'width >= 600': { region: 'west', collapsed: false },
          },
        },
      },
      { region: 'center' },
    ],
  });
  const lists = view.down('#lists') as Panel;
  const look = () => [lists.region, !!lists.getCollapsed()];
  const resize = async (width: number) => {
    await page.viewport(width, innerHeight);
    // Rules are asked in the next frame.
    await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    return look();
  };
  expect(look()).toEqual(['west', false]);
  lists.collapse();
  expect(await resize(700)).toEqual(['west', true]);
  lists.expand();
  expect(await resize(500)).toEqual(['north', true]);
  lists.expand();
  expect(await resize(400)).toEqual(['north', false]);
  expect(lists.getWidth()).toBe(400);
});

test('a panel can start collapsed by a rule', () => {
  const panel = new Panel({
    renderTo: document.body,
    title: 'Lists',
    height: 200,
    collapsible: true,
    plugins: { ptype: 'responsive', responsiveConfig: { 'width > 0': { collapsed: true } } },
  });
  expect([panel.getCollapsed(), panel.getHeight() < 50]).toEqual(['top', true]);
});
