import { expect, test } from 'vitest';
import grids from '../../docs/grids.md?raw';
import screens from '../../docs/screens.md?raw';
import sharedData from '../../docs/shared-data.md?raw';
import gridsSource from './grids?raw';
import screensSource from './screens?raw';
import sharedDataSource from './sharedData?raw';

test.each([
  { name: 'grids', guide: grids, source: gridsSource },
  { name: 'screens', guide: screens, source: screensSource },
  { name: 'shared data', guide: sharedData, source: sharedDataSource },
])('the guide to $name shows the code that is tested', ({ guide, source }) => {
  const code = source
    .replace('../../src/component/widgets', 'dova')
    .replace("'../../src'", "'dova'")
    .replaceAll('/test-server/', '/');
  const blocks = [...guide.matchAll(/```ts\n(.*?)```/gs)].map(([, block = '']) => block);
  expect(blocks.length).toBeGreaterThan(2);
  expect(blocks.filter((block) => !code.includes(block))).toEqual([]);
});
