// Runs all checks: types, lint and format, and the tests in a browser. Arguments choose folders of tests.
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { ensureChromium } from './chromium.js';
import { ensurePackages } from './install.js';
import { runTool } from './run.js';

ensurePackages();
process.env.DOVA_CHROMIUM = ensureChromium();

const folder = 'node_modules/.dova';
const details = `${folder}/vitest.json`;
mkdirSync(folder, { recursive: true });
rmSync(details, { force: true });

const results = { passed: 0, failed: 0 };
const count = (ok) => {
  results[ok ? 'passed' : 'failed']++;
};

console.log('Types …');
count(runTool('typescript', ['--pretty']));
console.log('Lint and format …');
count(runTool('@biomejs/biome', ['check', '--error-on-warnings', '--log-level=warn']));
console.log('Tests …');
const ok = runTool('vitest', [
  'run',
  '--reporter=dot',
  '--reporter=json',
  `--outputFile.json=${details}`,
  ...process.argv.slice(2),
]);
try {
  const { numPassedTests, numFailedTests, numFailedTestSuites } = JSON.parse(readFileSync(details, 'utf8'));
  results.passed += numPassedTests;
  results.failed += numFailedTests || (ok ? 0 : Math.max(1, numFailedTestSuites));
} catch {
  results.failed++;
}
writeFileSync(`${folder}/results.json`, JSON.stringify(results));
console.log(`${results.passed} passed, ${results.failed} failed`);
process.exitCode = results.failed ? 1 : 0;
