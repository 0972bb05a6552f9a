import { expect, test } from 'vitest';
import existingServers from '../../docs/existing-servers.md?raw';
import grids from '../../docs/grids.md?raw';
import otherLibraries from '../../docs/other-libraries.md?raw';
import screens from '../../docs/screens.md?raw';
import sharedData from '../../docs/shared-data.md?raw';
import existingServersSource from './existingServers?raw';
import gridsSource from './grids?raw';
import otherLibrariesSource from './otherLibraries?raw';
import screensSource from './screens?raw';
import sharedDataSource from './sharedData?raw';

test.each([
  { name: 'servers that are there already', guide: existingServers, source: existingServersSource },
  { name: 'grids', guide: grids, source: gridsSource },
  { name: 'other libraries', guide: otherLibraries, source: otherLibrariesSource },
  { name: 'screens', guide: screens, source: screensSource },
  { name: 'shared data', guide: sharedData, source: sharedDataSource },
])('the guide to $name shows the code that is tested', ({ guide, source }) => {
  const code = source
    .replace(/\.\.\/\.\.\/src\/(component\/widgets|data\/types)/, 'dova')
    .replace("'../../src'", "'dova'")
    .replaceAll('/test-server/', '/');
  const blocks = [...guide.matchAll(/```ts\n(.*?)```/gs)].map(([, block = '']) => block);
  expect(blocks.length).toBeGreaterThan(1);
  expect(blocks.filter((block) => !code.includes(block))).toEqual([]);
});
