// Serves and opens the examples, with live reload.
import { ensurePackages } from './install.js';

ensurePackages();
const { createServer } = await import('vite');
const hasDisplay = process.platform !== 'linux' || !!(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
const server = await createServer({
  configFile: false,
  server: { port: Number(process.env.PORT ?? 5173), open: hasDisplay ? '/examples/' : false },
});
await server.listen();
console.log(`\n  Examples: ${new URL('/examples/', server.resolvedUrls.local[0])}\n`);
