// Runs all checks: types, lint and format, and the tests in a browser. Arguments choose folders of tests.
// In another browser than the usual one (--browser=firefox) it only runs the tests.
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ensureChromium } from './chromium.js';
import { ensurePackages } from './install.js';
import { runTool } from './run.js';

ensurePackages();
const [option] = process.argv.filter((argument) => argument.startsWith('--browser='));
const folders = process.argv.slice(2).filter((argument) => argument !== option);
if (option) {
  process.env.DOVA_BROWSER = option.split('=')[1];
} else {
  process.env.DOVA_CHROMIUM = ensureChromium();
}

// Of its own, since there may be other runs at the same time.
const folder = mkdtempSync(join(tmpdir(), 'dova-tests-'));
process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
const details = join(folder, 'results.json');

const results = { passed: 0, failed: 0 };
const check = (title, name, args) => {
  console.log(`${title} …`);
  const ok = runTool(name, args);
  results[ok ? 'passed' : 'failed']++;
};
if (!option) {
  check('Types', 'typescript', []);
  check('Lint and format', '@biomejs/biome', ['check', '--error-on-warnings', '--log-level=warn']);
}

console.log('Tests …');
const ok = runTool('vitest', [
  'run',
  '--reporter=minimal',
  '--reporter=json',
  `--outputFile.json=${details}`,
  ...folders,
]);
const { failed } = results;
try {
  const { numPassedTests, numFailedTests, testResults } = JSON.parse(readFileSync(details, 'utf8'));
  // A file that can't be loaded has no tests to fail.
  const broken = testResults.filter(
    ({ status, assertionResults }) =>
      status === 'failed' && !assertionResults.some((test) => test.status === 'failed'),
  );
  results.passed += numPassedTests;
  results.failed += numFailedTests + broken.length;
} catch {
  // The run ended before it could write its results.
}
if (!ok && results.failed === failed) {
  results.failed++;
}
if (process.env.DOVA_RESULTS) {
  writeFileSync(process.env.DOVA_RESULTS, `${results.passed} ${results.failed}\n`);
}
console.log(`${results.passed} passed, ${results.failed} failed`);
process.exitCode = results.failed ? 1 : 0;
