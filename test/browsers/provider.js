import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { playwright } from '@vitest/browser-playwright';
import { openFirefox } from './firefox.js';
import { keyCodes } from './keys.js';
import { openWebKit } from './webkit.js';

const script = `
  const [name, args, done] = arguments;
  const { inPage } = document.querySelector('iframe[data-vitest]').contentWindow;
  Promise.resolve()
    .then(() => inPage[name](...args))
    .then((value) => done({ value }), (error) => done({ error: String(error) }));
`;
const buttons = { left: 0, middle: 1, right: 2 };

/** A tab with the tests, with as much of the usual provider's page as its commands ask for. */
class Page {
  constructor(browser, size) {
    this.browser = browser;
    this.size = size;
    this.lastClick = { x: -1, y: -1, time: 0 };
    this.keyboard = {
      down: (key) => this.press('keyDown', key),
      up: (key) => this.press('keyUp', key),
      insertText: (text) => this.type(text),
      press: (keys) => this.holding(keys.split('+').slice(0, -1), () => this.type(keys.split('+').pop())),
    };
  }

  async call(name, ...args) {
    const { value, error } = await this.browser.run(script, [name, args]);
    if (error) {
      throw new Error(error);
    }
    return value;
  }

  press(type, key) {
    const actions = [{ type, value: keyCodes[key] ?? key }];
    return this.browser.perform([{ type: 'key', id: 'keys', actions }]);
  }

  async type(key) {
    await this.press('keyDown', key);
    await this.press('keyUp', key);
  }

  async holding(keys, act) {
    for (const key of keys) {
      await this.press('keyDown', key);
    }
    await act();
    for (const key of keys) {
      await this.press('keyUp', key);
    }
  }

  /** What the mouse does. */
  point(...actions) {
    return this.browser.perform([{ type: 'pointer', id: 'mouse', actions }]);
  }

  touch(actions, finger = 0) {
    const parameters = { pointerType: 'touch' };
    return this.browser.perform([{ type: 'pointer', id: `finger ${finger}`, parameters, actions }]);
  }

  /** Some tests move the mouse or fingers step by step, and name the steps as Chromium does. */
  async send(method, { type, x, y, button, modifiers, touchPoints, text, deltaX = 0, deltaY = 0 }) {
    // The mouse can't leave the tab.
    const within = (place, size) => Math.round(Math.min(Math.max(place, 0), size - 1));
    const [width, height] = this.size;
    const to = (point) => ({ x: within(point.x, width), y: within(point.y, height), duration: 0 });
    const move = (point) => ({ type: 'pointerMove', ...to(point) });
    switch (type ?? method) {
      case 'mousePressed':
        this.lastClick = { x, y, time: Date.now() };
        return this.holding(modifiers === 2 ? ['Control'] : [], () =>
          this.point(move({ x, y }), { type: 'pointerDown', button: buttons[button] }),
        );
      case 'mouseMoved':
        return this.point(move({ x, y }));
      case 'mouseReleased':
        return this.point(move({ x, y }), { type: 'pointerUp', button: buttons[button] });
      case 'mouseWheel':
        // The driver of WebKit leaves out a turn that is like the last one of the same wheel.
        this.turns = (this.turns ?? 0) + 1;
        return this.browser.perform([
          {
            type: 'wheel',
            id: `wheel ${this.turns}`,
            actions: [{ type: 'scroll', ...to({ x, y }), deltaX, deltaY }],
          },
        ]);
      case 'touchStart':
        // All but the last finger are down already.
        this.fingers = touchPoints.length;
        // What a finger touches is looked up in the last layout, which may be older than the page.
        await this.evaluate(() => document.body.offsetTop);
        return this.touch([move(touchPoints.at(-1)), { type: 'pointerDown', button: 0 }], this.fingers - 1);
      case 'touchMove':
        return this.touch([move(touchPoints[0])]);
      case 'touchEnd':
        return Promise.all(
          Array.from({ length: this.fingers }, (_, finger) =>
            this.touch([{ type: 'pointerUp', button: 0 }], finger),
          ),
        );
      case 'Input.insertText':
        return this.call('insertText', text);
      default:
        throw new Error(`${method} is for Chromium only`);
    }
  }

  // What commands do to an element:

  locator(selector) {
    const click = async (count, { button = 'left', modifiers = [], delay = 0, ...options } = {}) => {
      let [x, y] = await this.call('locate', selector, options);
      const { lastClick } = this;
      if (x === lastClick.x && y === lastClick.y) {
        // Some drivers tell nothing of a mouse that stays where it is.
        x++;
      }
      if (count && Math.hypot(x - lastClick.x, y - lastClick.y) < 10) {
        // It would be the second half of a double click.
        await wait(lastClick.time + (this.browser.doubleClickTime ?? 0) - Date.now());
      }
      this.lastClick = { x, y, time: Date.now() };
      if (count && button !== 'left' && this.browser.holdsOtherButtons) {
        await this.point({ type: 'pointerMove', x, y, duration: 0 });
        await this.call('pressButton', selector, buttons[button], options);
        return;
      }
      const presses = Array.from({ length: count }, () => [
        { type: 'pointerDown', button: buttons[button] },
        { type: 'pause', duration: delay },
        { type: 'pointerUp', button: buttons[button] },
      ]);
      const move = { type: 'pointerMove', x, y, duration: 0 };
      await this.holding(modifiers, () => this.point(move, ...presses.flat()));
    };
    return {
      click: (options) => click(options?.clickCount ?? 1, options),
      dblclick: (options) => click(2, options),
      hover: (options) => click(0, options),
      clear: () => this.call('fill', selector, ''),
      fill: (text) => this.call('fill', selector, text),
      focus: () => this.call('focus', selector),
      selectText: () => this.call('selectText', selector),
      selectOption: (values) => this.call('selectOption', selector, values),
      setInputFiles: (files) =>
        this.call(
          'setInputFiles',
          selector,
          files.map(({ buffer, ...file }) => ({ ...file, base64: buffer.toString('base64') })),
        ),
    };
  }

  /** Commands hand over functions that are to run in the frame of the test. */
  evaluate(act) {
    return this.call('run', String(act));
  }
}

const browsers = { firefox: openFirefox, webkit: openWebKit };

/**
 * Runs the tests in another browser than the usual one: its own page and commands, below those of the usual provider.
 * Each test file that runs at the same time has a browser for itself.
 */
export function inOtherBrowser(name) {
  const usual = playwright();
  return {
    ...usual,
    providerFactory(project) {
      const provider = usual.providerFactory(project);
      const pages = new Map();
      return Object.assign(provider, {
        initScripts: [...provider.initScripts, fileURLToPath(new URL('inPage.js', import.meta.url))],
        getPage: (id) => pages.get(id),
        getCommandsContext(id) {
          const page = pages.get(id);
          return { page, iframe: page, frame: async () => page };
        },
        async openPage(id, url) {
          await pages.get(id)?.browser.close();
          const browser = await browsers[name]();
          const size = await browser.run('arguments[0]([innerWidth, innerHeight])', []);
          pages.set(id, new Page(browser, size));
          await browser.open(url);
        },
        getCDPSession: async (id) => pages.get(id),
        close: () => Promise.all([...pages.values()].map(({ browser }) => browser.close())),
      });
    },
  };
}
