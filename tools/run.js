import { spawnSync } from 'node:child_process';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';

const require = createRequire(import.meta.url);

/** Runs the command-line tool of an installed package; answers whether it succeeded. */
export function runTool(name, args, options = {}) {
  const file = require.resolve(`${name}/package.json`);
  const { bin } = require(file);
  const command = name.split('/').pop();
  const path = typeof bin === 'string' ? bin : (bin[command] ?? Object.values(bin)[0]);
  return (
    spawnSync(process.execPath, [join(dirname(file), path), ...args], { stdio: 'inherit', ...options })
      .status === 0
  );
}
