import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { inOtherBrowser } from './test/browsers/provider.js';
import { testServer } from './test/server/plugin.js';
import { ensureChromium } from './tools/chromium.js';
import { frameworkInOneFile } from './tools/framework.js';

const inChromium = () =>
  playwright({
    actionTimeout: 60_000,
    launchOptions: {
      executablePath: ensureChromium(),
      // Layouts reckon with scroll bars, so tests must have them.
      ignoreDefaultArgs: ['--hide-scrollbars'],
      args: [
        '--disable-quic',
        '--no-first-run',
        '--disable-background-networking',
        '--disable-component-update',
        // Who plays many series of a random test needn't wait for frames.
        ...(process.env.VITE_SEEDS ? ['--disable-frame-rate-limit', '--disable-gpu-vsync'] : []),
      ],
    },
  });

// DOVA_BROWSER names another one.
const { DOVA_BROWSER: browser = 'chromium' } = process.env;

/** The overlay that tells of a broken file would take the clicks of the other files' tests. */
const withoutOverlay = {
  name: 'dova-without-overlay',
  // The runner turns the whole of `hmr` off, which leaves the overlay on.
  config: () => ({ server: { hmr: { overlay: false } } }),
};

export default defineConfig({
  plugins: [frameworkInOneFile(), testServer(), withoutOverlay],
  test: {
    include: ['test/**/*.test.ts'],
    setupFiles: ['test/support/setup.ts'],
    // Generous, as only a failure waits so long: a busy machine must not be one.
    testTimeout: browser === 'chromium' ? 300_000 : 60_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: browser === 'chromium' ? 30_000 : 10_000 } },
    reporters: process.env.DOVA_REPORTER ? [process.env.DOVA_REPORTER] : ['default'],
    browser: {
      enabled: true,
      connectTimeout: 300_000,
      headless: true,
      provider: browser === 'chromium' ? inChromium() : inOtherBrowser(browser),
      screenshotFailures: false,
      viewport: { width: 1000, height: 700 },
      instances: [{ browser }],
    },
  },
});
