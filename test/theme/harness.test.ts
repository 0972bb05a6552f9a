/*
 * Feeds the theme harness with a small sample component and looks at what it puts on the page.
 * Entries and shortcuts are registered first, then render builds the containers and marks the
 * targets, which the helpers below collect. The theme object is shared by the tests, so its lists
 * are emptied before each one. Two further tests cover the handover to the picture tool and the
 * loading of style sheets.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Component, Dova, define } from '../../src';
import '../../theme/harness/harness';

const { theme } = Dova;

/** Tells the harness what has become of its options. */
class Sample extends Component {
  /**
   * The bold element gives selectors something to find: "b" matches, "i" doesn't.
   */
  static {
    define(this, 'Test.Sample', { wtype: 'sample', html: '<b>text</b>' });
  }
}

const containers = () => [...document.querySelectorAll('.widget-container')];
const marked = () => [...document.querySelectorAll('.w-slicer-target')];

beforeEach(() => {
  theme._manifest.length = 0;
  theme._shortcuts = {};
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

afterEach(() => {
  for (const container of containers()) {
    container.remove();
  }
  vi.restoreAllMocks();
  // Done here so that fake timers don't outlast a test that fails.
  vi.useRealTimers();
});

test('a component with a look is shown once for each shortcut of its type', () => {
  theme.addShortcuts({
    sample: [{ config: { cls: 'a-{ui} b-{ui}' } }, { config: { ui: 'own' }, delegate: 'b' }],
  });
  // The first look contains "$&", which has a meaning of its own in replacement strings and must
  // come through unchanged.
  theme.addManifest(
    [{ wtype: 'sample', ui: 'li$&ght' }],
    { wtype: 'widget.sample', ui: 'dark', config: { ui: 'kept', parentCls: 'around' }, over: true },
    { wtype: 'sample', config: { overCls: 'over' }, over: true },
  );
  theme.render();
  const shown = marked().map((node) => Dova.ComponentManager.fromElement(node));
  // Two entries with a look times two shortcuts make four, and the entry without one is shown
  // once. In the second entry the look in config beats "dark".
  expect(shown.map(({ ui }: Sample) => ui)).toEqual(['li$&ght', 'own', 'kept', 'own', 'default']);
  expect(shown[0].el.dom.className).toContain('a-li$&ght b-li$&ght');
  expect(marked().map(({ localName }) => localName)).toEqual(['div', 'b', 'div', 'b', 'div']);
  expect(containers()[2]?.className).toContain('around');
  expect(shown[4].hasCls('over')).toBe(true);
  expect(theme.currentWidget).toBeNull();
});

test('what floats stands in its container, without shadow; a selector without match marks nothing', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  theme.addManifest(
    { wtype: 'sample', config: { floating: true, height: 40 } },
    { wtype: 'sample', delegate: 'i', config: { parentCls: 'around' } },
  );
  theme.render();
  const [first] = marked();
  expect(marked()).toHaveLength(1);
  expect(Dova.ComponentManager.fromElement(first).floating).toEqual({ shadow: false });
  // A floating element doesn't stretch its parent, so the container must be given the 40 pixels.
  expect(containers()[0]?.getBoundingClientRect().height).toBe(40);
  expect(first?.getBoundingClientRect().top).toBe(containers()[0]?.getBoundingClientRect().top);
  expect(warn).toHaveBeenCalledOnce();
});

test.each([
  [3000, 1],
  [11_000, 0],
])('the tool for pictures is called once, if it comes in time: after %i ms', (delay, calls) => {
  vi.useFakeTimers();
  const handOver = vi.fn();
  // Left over from the case before on the shared theme, so it is cleared.
  theme.generateStart = undefined;
  theme.generateSlicerManifest();
  vi.advanceTimersByTime(delay);
  vi.stubGlobal('generateSlicerManifest', handOver);
  // Leaves ample time for a second call, which must not come.
  vi.advanceTimersByTime(20_000);
  vi.unstubAllGlobals();
  expect(handOver).toHaveBeenCalledTimes(calls);
});

test('style sheets come without prefixed gradients, error pages not at all', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const call = vi.fn();
  const before = document.querySelectorAll('style').length;
  const css = 'p { background-image: -webkit-linear-gradient(top, red, blue); color: red; }';
  await theme.loadCss('/test-server/missing', call);
  expect([call.mock.calls.length, error.mock.calls.length]).toEqual([0, 1]);
  expect(document.querySelectorAll('style')).toHaveLength(before);
  await theme.loadCss(`data:text/css,${encodeURIComponent(css)}`, call);
  expect(call).toHaveBeenCalledOnce();
  const added = [...document.querySelectorAll('style')].at(-1);
  // The prefixed declaration goes as a whole and leaves the two spaces around it.
  expect(added?.textContent).toBe('p {  color: red; }');
  added?.remove();
});
