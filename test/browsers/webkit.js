import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { ensureProgram } from '../../tools/programs.js';

const getFreePort = () =>
  new Promise((resolve) => {
    const server = createServer().listen(0, '127.0.0.1', () => {
      const { port } = server.address();
      server.close(() => resolve(port));
    });
  });

/** The small browser that comes with the engine. Debian keeps it beside that, in the folder of the machine's kind. */
const findBrowser = () =>
  readdirSync('/usr/lib')
    .map((folder) => `/usr/lib/${folder}/webkit2gtk-4.1/MiniBrowser`)
    .find((file) => existsSync(file));

/** Starts a WebKit of its own, on a screen that nobody sees, and answers what it can be told. */
export async function openWebKit() {
  const driver = ensureProgram('WebKitWebDriver', 'webkit2gtk-driver', 'xvfb');
  const screen = spawn(ensureProgram('Xvfb', 'xvfb'), ['-displayfd', '3', '-screen', '0', '1600x1300x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const display = await new Promise((resolve) => screen.stdio[3].once('data', resolve));
  // Layouts reckon with scroll bars, so tests must have them.
  const settings = mkdtempSync(join(tmpdir(), 'dova-webkit-'));
  mkdirSync(join(settings, 'gtk-3.0'));
  writeFileSync(join(settings, 'gtk-3.0/settings.ini'), '[Settings]\ngtk-overlay-scrolling=false\n');
  const port = await getFreePort();
  const server = spawn(driver, [`--port=${port}`], {
    stdio: 'ignore',
    env: {
      ...process.env,
      DISPLAY: `:${String(display).trim()}`,
      XDG_CONFIG_HOME: settings,
      // Its sandbox doesn't start in a container.
      WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: '1',
    },
  });

  const send = async (method, path, body) => {
    const response = await fetch(`http://127.0.0.1:${port}/${path}`, {
      method,
      body: body && JSON.stringify(body),
    });
    const { value } = await response.json();
    if (!response.ok) {
      throw new Error(value.message || value.error);
    }
    return value;
  };
  while (!(await send('GET', 'status').catch(() => null))) {
    await wait(50);
  }
  const { sessionId } = await send('POST', 'session', {
    capabilities: {
      alwaysMatch: {
        browserName: 'MiniBrowser',
        'webkitgtk:browserOptions': { binary: findBrowser(), args: ['--automation'] },
      },
    },
  });
  const post = (path, body) => send('POST', `session/${sessionId}/${path}`, body);
  await post('window/rect', { x: 0, y: 0, width: 1600, height: 1300 });

  return {
    open: (url) => post('url', { url }),
    run: (script, args) => post('execute/async', { script, args }),
    perform: (actions) => post('actions', { actions }),
    // Whatever button is down, the driver lets go of the left one.
    holdsOtherButtons: true,
    doubleClickTime: 600,
    async close() {
      await send('DELETE', `session/${sessionId}`).catch(() => {});
      server.kill();
      screen.kill();
      rmSync(settings, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}
