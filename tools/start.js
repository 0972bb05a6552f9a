// Serves and opens the examples, with live reload.
import { ensurePackages } from './install.js';

ensurePackages();
const { createServer } = await import('vite');
const { frameworkInOneFile } = await import('./framework.js');
const server = await createServer({
  configFile: false,
  plugins: [frameworkInOneFile()],
  server: { port: Number(process.env.PORT ?? 5173), open: false },
});
await server.listen();

// The first visit would wait for these. What is wrong with one of them shows in the page.
const entries = ['page.scss?direct', 'main.ts', 'desk/app.ts'].map((entry) => `/examples/${entry}`);
await Promise.allSettled(
  [...entries, '/theme/base/index.scss?direct'].map((entry) => server.transformRequest(entry)),
);
await server.waitForRequestsIdle();

const hasDisplay = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
if (hasDisplay) {
  server.config.server.open = '/examples/';
  server.openBrowser();
}
console.log(`\n  Examples: ${new URL('/examples/', server.resolvedUrls.local[0])}\n`);
