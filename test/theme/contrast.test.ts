/*
 * Turns on forced colours in the browser and checks by computed backgrounds that a state is still
 * visible. Ticked and empty boxes must differ, and the marked parts of three widgets must stand
 * out from the background.
 */
import { expect, onTestFinished, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { GridPanel, widget } from '../../src';
import { inChromium } from '../support/browser';
import '../../theme/base/index.scss';

const session = () => cdp() as unknown as { send(method: string, params: object): Promise<void> };
const setForcedColors = (value: 'active' | 'none') =>
  session().send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] });
test.runIf(inChromium)('where the system sets the colours, states can still be told', async () => {
  await setForcedColors('active');
  // The emulation belongs to the page, so it is taken back even if an expectation fails.
  onTestFinished(() => setForcedColors('none'));
  const grid = new GridPanel({
    renderTo: document.body,
    width: 300,
    height: 120,
    store: { fields: ['paid'], data: [{ paid: true }, { paid: false }] },
    columns: [{ wtype: 'checkcolumn', dataIndex: 'paid' }],
  });
  const read = (element: Element, pseudo?: string) => getComputedStyle(element, pseudo).backgroundColor;
  // The mark is drawn in the pseudo-element. Boxes come in document order, so the paid row is
  // first.
  const [paid, open] = [...grid.el.dom.querySelectorAll('.w-grid-checkcolumn')].map((box) =>
    read(box, '::after'),
  );
  expect(paid).not.toBe(open);
  expect(open).toBe('rgba(0, 0, 0, 0)');

  const canvas = read(grid.el.dom);
  const bar = widget('progressbar', { renderTo: document.body, value: 0.5, width: 100 });
  const slider = widget('slider', { renderTo: document.body, value: 50, width: 100 });
  const picker = widget('datepicker', { renderTo: document.body, value: new Date(2026, 2, 3) });
  for (const [{ el }, selector] of [
    [bar, '.w-progress-bar'],
    [slider, '.w-slider-thumb'],
    [picker, '.w-datepicker-selected > .w-datepicker-date'],
  ] as const) {
    const part = el.dom.querySelector(selector) as Element;
    // The selector goes into both arrays so that a failure tells which part it was.
    expect([selector, read(part)]).not.toEqual([selector, canvas]);
    expect([selector, read(part)]).not.toEqual([selector, 'rgba(0, 0, 0, 0)']);
  }
});
