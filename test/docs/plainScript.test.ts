import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import guide from '../../docs/plain-script.md?raw';
import * as modules from '../../src';

const { Dova } = modules as any;

/** What a name such as "Dova.grid.Panel" stands for in a page. */
const find = (name: string) => name.split('.').reduce((place, part) => place?.[part], { Dova } as any);

test('the names of the guide mean the same in modules and in pages', () => {
  const rows = [...guide.matchAll(/^\| (`.*?) +\| (`.*?) +\|$/gm)];
  const namesIn = (cell = '') => [...cell.matchAll(/`(.*?)`/g)].map(([, name = '']) => name);
  const pairs = rows.flatMap(([, inModule, inPage]) => {
    const inPages = namesIn(inPage);
    return namesIn(inModule).map((name, index) => [name, inPages[index] ?? '']);
  });
  expect(pairs.length).toBeGreaterThan(15);
  const wrong = pairs.filter(([name = '', page = '']) => {
    const meant = (modules as any)[name];
    return !meant || !(find(page) === meant || find(page) instanceof meant);
  });
  expect(wrong).toEqual([]);
});

test('the scripts of the guide make a grid, change number fields and hear keys', async () => {
  const scripts = [...guide.matchAll(/```js\n(.*?)```/gs)].map(([, script]) => script).join('\n');
  const screen = new Function('Dova', `${scripts}\nreturn screen;`)(Dova);
  await userEvent.dblClick(document.querySelectorAll('.w-grid-cell')[1] as Element);
  await userEvent.keyboard('12,5{Enter}');
  expect(screen.down('ordergrid').getStore().getAt(0).get('weight')).toBe(12.5);
  await userEvent.keyboard('{Control>}s{/Control}');
  await expect.poll(() => document.querySelector('.w-toast')?.textContent).toContain('Saved.');
  for (const toast of Dova.ComponentQuery.query('toast')) {
    toast.destroy();
  }
});
