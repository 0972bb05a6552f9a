import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { ensureProgram, findProgram } from '../../tools/programs.js';

const settings = {
  'marionette.port': 0,
  'remote.events.async.enabled': false,
  // Layouts reckon with scroll bars, so tests must have them.
  'widget.gtk.overlay-scrollbars.enabled': false,
  'dom.w3c_touch_events.enabled': 1,
  // Each of several windows has the focus.
  'focusmanager.testmode': true,
};

/** Starts a Firefox of its own, and answers what it can be told. */
export async function openFirefox() {
  const binary = findProgram('firefox') ?? ensureProgram('firefox-esr', 'firefox-esr');
  const profile = mkdtempSync(join(tmpdir(), 'dova-firefox-'));
  const lines = Object.entries(settings).map(
    ([name, value]) => `user_pref(${JSON.stringify(name)}, ${JSON.stringify(value)});`,
  );
  writeFileSync(join(profile, 'user.js'), lines.join('\n'));
  const args = ['--marionette', '--headless', '--no-remote', '--profile', profile];
  const firefox = spawn(binary, [...args, '--width', '1600', '--height', '1300'], { stdio: 'ignore' });

  const portFile = join(profile, 'MarionetteActivePort');
  while (!existsSync(portFile) || !readFileSync(portFile, 'utf8')) {
    await wait(50);
  }
  const socket = connect(Number(readFileSync(portFile, 'utf8')), '127.0.0.1').setNoDelay(true);

  const waiting = new Map();
  let received = Buffer.alloc(0);
  socket.on('data', (data) => {
    received = Buffer.concat([received, data]);
    // Each message is told with its length: 12:[1,7,null,{}]
    for (;;) {
      const colon = received.indexOf(':');
      const end = colon + 1 + Number(received.subarray(0, colon));
      if (colon < 0 || received.length < end) {
        return;
      }
      const message = JSON.parse(received.subarray(colon + 1, end).toString());
      received = received.subarray(end);
      if (Array.isArray(message)) {
        const [, id, error, result] = message;
        const { resolve, reject } = waiting.get(id);
        waiting.delete(id);
        error ? reject(new Error(error.message)) : resolve(result);
      }
    }
  });

  let last = 0;
  const send = (command, parameters = {}) =>
    new Promise((resolve, reject) => {
      waiting.set(++last, { resolve, reject });
      const message = JSON.stringify([0, last, `WebDriver:${command}`, parameters]);
      socket.write(`${Buffer.byteLength(message)}:${message}`);
    });
  await send('NewSession');

  return {
    open: (url) => send('Navigate', { url }),
    run: async (script, args) => (await send('ExecuteAsyncScript', { script, args })).value,
    perform: (actions) => send('PerformActions', { actions }),
    async close() {
      firefox.kill('SIGKILL');
      socket.destroy();
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}
